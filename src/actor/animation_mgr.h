#pragma once
#include <string>

#include "engine/show/clip_player.h"
#include "lua/lua_handle.h"

class CActorObject;

// Loads a clip from the folder that the model's row names, or else from the model's own folder. Null when neither
// has it.
std::shared_ptr<engine::Clip> FindModelClip(const LuaTable& modelRow, const std::string& name);

// Plays the clips of one actor. Most clips aren't part of the model: they are loaded from the model's folder when
// first needed, and then stay on the model.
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
