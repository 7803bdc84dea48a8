#pragma once
#include <string>

#include "ui/panels/panel_base.h"

// Tools for developers and game masters.

// A dialog with the server's times, the frame rate, and a field for commands, which are sent to the server as
// chat.
class VRN_UIGM : public PanelBase {
public:
    engine::Ref<engine::Button> Btn_ServerOpenTime, Btn_ServerCurrTime, Btn_FPS, Btn_Close, Bnt_Send;
    engine::Ref<engine::Text> ShowText;  // the output; cleared whenever the dialog is shown
    engine::Ref<engine::InputField> inputField;

    void OnClickServerOpenTime();
    void OnClickServerCurrTime();
    void OnClickFPS();
    void OnClickClose();
    void OnClickSend();

    void OnBegin() override;
    void OnShow() override;

    static void Describe(engine::Class<VRN_UIGM>& c);

private:
    void Add(const std::string& line);
    void AddTime(const char* label, std::int64_t stamp);
};

// Fires GE_FPS when the frame rate has changed. Works only while the GM switch (`LogMgr::GMSwitch`) is on.
class VRN_UIFPS : public engine::Component {
public:
    static inline float UpdateInterval = 0.5f;  // seconds between two measurements

    void OnBegin() override;
    void OnTick() override;

    static void Describe(engine::Class<VRN_UIFPS>& c);

private:
    double f_LastInterval = 0;
    int i_Frames = 0;
    float f_Fps = 0;
};
