#pragma once
#include "engine/interface/rect_node.h"
#include "engine/objects/routine.h"
#include "lua/script_fn.h"

// A stage of starting the scripts. Calls a script function repeatedly, for a short time in each frame, until it
// returns true. Meanwhile a bar shows the progress.
class ScriptStage : public engine::Component {
public:
    virtual void InitEnd() = 0;   // called once, after the bar is full
    virtual void InitFailed() {}  // called instead after an error in the script function

protected:
    explicit ScriptStage(const char* readyFunction) : m_LuaInitCall(readyFunction) {}
    void Bind();
    engine::Routine InitProcess();
    virtual void ShowProgress(float progress) = 0;  // 0 to 1

private:
    ScriptFn<bool()> m_LuaInitCall;
    ScriptFn<float()> m_LuaGetInitProCall{"GetInitProgress"};
};

class VRN_UILuaInit : public engine::Component {
public:
    float ProgresXStart = 0;
    float ProgresXEnd = 828;
    engine::Ref<engine::RectNode> Progress;  // the filled part of the bar
    engine::Ref<engine::RectNode> Thumber;

    void OnWake() override { SetProgress(0); }
    void SetProgress(float v);
    static void Describe(engine::Class<VRN_UILuaInit>& c);
};

class VRN_UILuaEnter : public engine::Component {
public:
    engine::Ref<engine::RectNode> m_Fill;
    engine::Ref<engine::RectNode> m_Thumb;
    float m_MaxProgress = 699;

    void OnWake() override { SetProgress(0); }
    void SetProgress(float v);
    static void Describe(engine::Class<VRN_UILuaEnter>& c);
};

// Starts the scripts after the content update, then opens the login scene.
class LuaInit : public ScriptStage {
public:
    LuaInit() : ScriptStage("InitGame") {}
    engine::Ref<VRN_UILuaInit> InitUI;

    void OnBegin() override;
    void InitStart();
    void InitEnd() override;
    void InitFailed() override;
    static void Describe(engine::Class<LuaInit>& c);

protected:
    void ShowProgress(float progress) override;

private:
    static engine::Routine LookAgain();
    ScriptFn<void()> m_PlayVideoAtBeginningGameCall{"VideoPlayerManager.PlayVideoAtBeginningGame"};
};

// Prepares the scripts after the player has chosen a role, then enters the game.
class LuaEnter : public ScriptStage {
public:
    LuaEnter() : ScriptStage("InitEnter") {}
    engine::Ref<VRN_UILuaEnter> EnterUI;
    float m_Param = 0.3f;  // share of the bar that this stage fills

    void DoLoad();  // starts again from the beginning if it is already running
    void InitEnd() override;
    static void Describe(engine::Class<LuaEnter>& c);

protected:
    void ShowProgress(float progress) override;

private:
    engine::RoutineHandle m_Running;
    // The role for which the scripts began their steps; -1: several roles, because the scripts may go on with the
    // next step when they are started again.
    std::int64_t m_RoleID = 0;
};
