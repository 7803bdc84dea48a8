#pragma once
#include <string>

#include "engine/show/clip_player.h"
#include "lua/lua_handle.h"

class CActorObject;

// Makes sure that a model has a clip, and returns false when there is none. Most clips aren't part of the model's
// template: they are separate files in the folder that the model's row names, or else in the model's own folder.
bool FindModelClip(engine::ClipPlayer& player, const LuaTable& modelRow, const std::string& name);
// The same for several clips of a model that may have no clips at all.
void FindModelClips(engine::SceneObject& model, const LuaTable& modelRow,
                    std::initializer_list<std::string> names);

// Plays the clips of one actor. They are loaded when first needed, and then stay on the model.
class VRN_AnimationMgr : public engine::Shared {
public:
    engine::Ref<CActorObject> m_AnimationActor;
    engine::Ref<engine::ClipPlayer> m_Animation;  // null: only a split model can play
    std::string m_curActionName;                  // the clip last played
    // Scripts set these for a split model: it plays its clips on the two parts instead.
    bool isUpperAndBasePart = false;
    engine::Ref<engine::Node> upperPart, basePart;

    void Init(CActorObject* actor);
    void PlayAction(const std::string& strAction, bool isCrossFade);
    void StopAction(const std::string& strAction);
    void StopAll();
    bool IsPlayingAction(const std::string& strAction) const;
    bool IsHadAction(const std::string& strAction);  // loads the clip if needed
    static bool IsHadAction(const std::string& strAction, engine::ClipPlayer* animation);
    bool AddAction(const std::string& strAction);

    // In seconds; 0 for missing clips.
    float GetActionLength(const std::string& strAction);  // loads the clip if needed
    float GetLeftActionTime(const std::string& strAction) const;
    float GetCurActionTime(const std::string& strAction) const;
    void SetActionSpeed(const std::string& strAction, float speed);
    void SetSkillActionSpeed(const std::string& strAction, float speed, const LuaTable& skillDesc);
    void SetActionTime(const std::string& strAction, float timeValue);
    const std::string& GetCurPlayAction() const { return m_curActionName; }

    static void Describe(engine::Class<VRN_AnimationMgr>& c);

private:
    std::shared_ptr<engine::ClipPlayer::State> Loaded(const std::string& strAction) const;
};
