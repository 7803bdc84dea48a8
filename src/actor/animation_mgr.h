#pragma once
#include <string>

#include "engine/show/clip_player.h"
#include "lua/lua_handle.h"

class CActorObject;

// From the model row's folder of clips, else from beside the model; none when neither has it.
std::shared_ptr<engine::Clip> FindModelClip(const LuaTable& modelRow, const std::string& name);

// The clips of one actor. Models come without most of their clips: a clip is loaded from the model's folder when
// it is first asked for, and then stays on the model.
class VRN_AnimationMgr : public engine::Shared {
public:
    engine::Ref<CActorObject> m_AnimationActor;
    engine::Ref<engine::ClipPlayer> m_Animation;  // none: nothing plays
    std::string m_curActionName;                  // the clip last played
    // Split models play their clips on both parts instead.
    bool isUpperAndBasePart = false;
    engine::Ref<engine::Node> upperPart, basePart;

    void Init(CActorObject* actor);
    void PlayAction(const std::string& strAction, bool isCrossFade);
    void StopAction(const std::string& strAction);
    void StopAll();
    bool IsPlayingAction(const std::string& strAction) const;
    bool IsHadAction(const std::string& strAction);  // loads it when needed
    static bool IsHadAction(const std::string& strAction, engine::ClipPlayer* animation);
    bool AddAction(const std::string& strAction);

    // Seconds; 0 for clips that aren't there.
    float GetActionLength(const std::string& strAction);  // loads it when needed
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
