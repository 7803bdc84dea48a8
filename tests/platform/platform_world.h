#pragma once
#include "assets/update_settings.h"
#include "core/game_event.h"
#include "engine/services/host_bridge.h"
#include "kit/front_world.h"
#include "kit/rows.h"
#include "platform/sdk_mgr.h"

// A client on a simulated phone that records all calls.
class PlatformWorld : public FrontWorld {
protected:
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::DoString(kit::kRowScripts);
        auto made = std::make_unique<engine::RecordingHost>();
        host = made.get();
        engine::SetHost(std::move(made));
        phone = engine::NewObject("ThirdPartyObj");
        engine::Persist(phone.Get());
    }
    void TearDown() override {
        FrontWorld::TearDown();
        engine::SetHost(nullptr);
    }
    void StartChannel(const char* type = "15") {
        Ship("", std::string("useThirdPartyLogin = 1\nthirdPartyComponent = ") + type);
        UpSetting::Instance()->ReLoadClientSettingData();
        SDKMgr::Instance()->Init(phone.Get());
        Step();
    }
    // Returns the calls to the host since the last time: "doPay(6, 0) doExit()".
    std::string Asked() {
        std::string text;
        for (const auto& request : std::exchange(host->requests, {}))
            text += (text.empty() ? "" : " ") + request.Text();
        return text;
    }
    // Sends an answer of the host.
    void Answer(const char* method, const std::string& text) { phone->Send(method, {text}); }
    // Returns the channel's events since the last time, each with two parameters: "282:1,0 ".
    std::string Heard() {
        std::string text;
        for (const auto& heard : std::exchange(events, {}))
            if (heard.ge >= GE_THIRDPARTY_INIT && heard.ge <= GE_THIRDPARTY_PAY)
                text += engine::Format("{0}:{1},{2} ", heard.ge, heard.parameter.intParameter,
                                       heard.parameter.intParameter1);
        return text;
    }
    template <class Record>
    Record SentRecord() {
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, Record::kId);
        NetReadBuffer in;
        in.Init(request.body, 0, i32(request.body.size()));
        Record record;
        record.unpack(in);
        return record;
    }

    engine::RecordingHost* host = nullptr;
    engine::Ref<engine::SceneObject> phone;
};
