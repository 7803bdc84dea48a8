#pragma once
#include "engine/objects/single.h"

namespace engine {
template <class T>
class Class;
}

// Adapts the graphics to the phone. The first use reads the quality levels from the scripts, which must be running
// then.
class SettingMgr : public engine::Single<SettingMgr> {
public:
    void Init() { InitDeviceQuality(); }
    void InitDeviceQuality();

    int PicSetting() const { return qualityLv; }
    void SetPicSetting(int level);                      // the graphics quality; 1 is low
    int ActorDisplayNum() const { return displayNum; }  // how many other players show their models
    void SetActorDisplayNum(int count);

    void SetScreenResolution();
    void setDesignContentScale(int level);  // 0 scales the screen's size to 75 %, other levels to 100 %
    int GetPhoneQuality() const;            // 1 (low) to 3 (high), depending on the memory

    int ScreenWidth = 1136;
    int ScreenHeight = 640;

    static void Describe(engine::Class<SettingMgr>& c);

private:
    void SetQuality(int level);
    int qualityLv = 0;
    int displayNum = 0;
};
