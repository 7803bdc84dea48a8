#pragma once
#include "engine/objects/single.h"

namespace engine {
template <class T>
class Class;
}

// How the picture adapts to the phone. The levels come from the scripts, which must run when this is first used.
class SettingMgr : public engine::Single<SettingMgr> {
public:
    void Init() { InitDeviceQuality(); }
    void InitDeviceQuality();

    int PicSetting() const { return qualityLv; }
    void SetPicSetting(int level);                      // 1 is the low quality
    int ActorDisplayNum() const { return displayNum; }  // other players that show their models
    void SetActorDisplayNum(int count);

    void SetScreenResolution();
    void setDesignContentScale(int level);  // 0: three quarters of the size in each direction
    int GetPhoneQuality() const;            // 1 to 3, by the memory

    int ScreenWidth = 1136;
    int ScreenHeight = 640;

    static void Describe(engine::Class<SettingMgr>& c);

private:
    int qualityLv = 0;
    int displayNum = 0;
};
