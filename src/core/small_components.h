#pragma once
#include <string>
#include <vector>

#include "engine/interface/text.h"
#include "engine/objects/routine.h"

// Small components for scenes and templates.

// Hides its object, and shows it again after `delayTime` seconds.
class Delay : public engine::Component {
public:
    void OnBegin() override {
        object()->SetActive(false);
        Call<&Delay::DelayFunc>(delayTime);
    }
    void DelayFunc() { object()->SetActive(true); }

    float delayTime = 1;

    static void Describe(engine::Class<Delay>& c);
};

// Destroys its object after `Delay` seconds.
class VRN_AutoRemove : public engine::Component {
public:
    void OnTick() override;
    void Reset() { _count = 0; }

    float Delay = 2;

    static void Describe(engine::Class<VRN_AutoRemove>& c);

private:
    float _count = 0;
};

class VRN_RotateThis : public engine::Component {
public:
    void OnFixed() override;

    engine::Vec3 speed{0};  // degrees a second about the node's own axes
    bool isRoll = true;

    static void Describe(engine::Class<VRN_RotateThis>& c);
};

// Measures the frame rate, and shows it at the upper edge of the screen.
class FpsCaculate : public engine::Component {
public:
    void OnBegin() override;
    void OnTick() override;
    void OnRemove() override;
    std::string Label() const;  // "FPS:59.97"

    float interval = 0.5f;

    static void Describe(engine::Class<FpsCaculate>& c);

private:
    double lastTime = 0;
    int frames = 0;
    float fps = 0;
    engine::Ref<engine::Text> text_;
};

// Stores a number in disguise, so that a search of the memory for its value doesn't find it.
class VRN_IntKeeper : public engine::Shared {
public:
    VRN_IntKeeper() = default;
    explicit VRN_IntKeeper(int mValue) { Set(mValue); }
    static constexpr int MOD = 2;  // to test whether the stored number is odd
    void Set(int mValue);
    int Get() const;
    void SetTempValue(int tempValue, int randomValue) { TempValue = tempValue, RandomValue = randomValue; }

    int TempValue = 0;
    int RandomValue = 0;

    static void Describe(engine::Class<VRN_IntKeeper>& c);
};

class SceneObjectList : public engine::Component {
public:
    std::vector<engine::Ref<engine::SceneObject>>& GetObjectList() { return objectList; }
    std::vector<engine::Ref<engine::SceneObject>> objectList;

    static void Describe(engine::Class<SceneObjectList>& c);
};

// A test component for developers: downloads a text and logs it.
class Test : public engine::Component {
public:
    void OnWake() override { engine::Persist(object()); }
    engine::Routine DownLoadData();

    std::string GetUrlStr;

    static void Describe(engine::Class<Test>& c);
};

// These components only mark objects in scenes.
class TargetPlayerSpawnPoint : public engine::Component {
public:
    static void Describe(engine::Class<TargetPlayerSpawnPoint>& c);
};
class PPAssemblyLocator : public engine::Component {
public:
    static void Describe(engine::Class<PPAssemblyLocator>& c);
};
class player : public engine::Component {
public:
    static void Describe(engine::Class<player>& c);
};
