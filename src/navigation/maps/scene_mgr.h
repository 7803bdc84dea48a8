#pragma once
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "engine/objects/routine.h"

namespace engine {
struct AudioClip;
class AudioSource;
}  // namespace engine

// Loads a map's scene and prepares it: objects, walk grid, player, music. Reached by `CoreEntry::gSceneMgr()`.
class VRN_SceneMgr : public engine::Component {
public:
    void OnWake() override;
    void OnRemove() override;

    void LoadScene(const std::string& nextScene);  // takes many frames, reported by GE_LOADSCENE_PROGRESS
    void StopLoading();                            // for when the player goes elsewhere meanwhile
    void LeaveScene();
    void LoadSceneObjects(int mapID);
    void LoadSceneFinish();  // finishes once both the scene and the player's data are there
    void LoadAudio();
    void PlayAudio();
    void LoadBirth();
    void DisableMesh();

    bool IsLoading() const { return mIsLoading; }
    bool IsSceneLoaded() const { return mSceneLoaded; }
    std::vector<engine::Ref<engine::SceneObject>> brokedObjArray() const { return m_brokedObjList; }
    void AddBroked(engine::SceneObject* go) { m_brokedObjList.push_back(go); }
    void RemoveBroked(engine::SceneObject* go) { std::erase(m_brokedObjList, engine::Ref(go)); }
    bool IsPlayerOnElevator() const { return false; }

    static void Describe(engine::Class<VRN_SceneMgr>& c);

private:
    void OnSceneLoaded(const std::string& scene);
    void OnInitDataLoaded() { LoadSceneFinish(); }
    void OnCleanData();
    engine::Routine LoadScene();
    void Fail(const std::string& why);

    std::vector<engine::Ref<engine::SceneObject>> m_brokedObjList;
    engine::RoutineHandle load_;
    bool mIsLoading = false;
    bool mSceneLoaded = false;
    std::string mNextScene;
    bool IsAsyncDone = false;  // the scene's package is loaded
    engine::Ref<engine::AudioSource> music_;
    std::shared_ptr<engine::AudioClip> sceneClip_;  // the clip that `music_` had before a map changed it
    Listeners events_;
};
