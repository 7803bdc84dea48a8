#pragma once
#include "engine/interface/text.h"
#include "hud/hud_pool.h"

// The name over something to gather.
class VRN_CollectionInfo : public HudElement {
public:
    static constexpr const char* BIND_NAME = "E_top";

    void Init(engine::SceneObject* owner);  // with the name of what it is
    void Init(engine::SceneObject* owner, const std::string& name);
    void OnRecycle();  // from now on it belongs to nothing and says nothing

    void OnLateTick() override { UpdatePosition(); }

    engine::Ref<engine::Text> NameText;  // of the template

    static void Describe(engine::Class<VRN_CollectionInfo>& c);

private:
    void SetBindNode(engine::SceneObject& owner, const char* name);
    void UpdatePosition();
    engine::Ref<engine::Node> BindNode;
};

// What the local player's pet says from time to time.
class VRN_TalkTipPet : public HudElement {
public:
    static constexpr const char* BIND_NAME = "E_top";

    void Init(engine::Node* owner);
    bool IsOver(const engine::Node& pet) const { return !BindNode || BindNode->IsBelow(&pet); }
    void OnRecycle() { BindNode = nullptr; }

    void OnTick() override;
    void OnLateTick() override;

    engine::Ref<engine::RectNode> RootRT;   // of the template: what is seen of it …
    engine::Ref<engine::Text> ContentText;  // … and the line

    static void Describe(engine::Class<VRN_TalkTipPet>& c);

private:
    void SetTalk(bool state);
    static std::string GetRandomTalk();

    engine::Ref<engine::Node> BindNode;
    double lastTime = 0;  // when it began or ceased to talk
    bool bTalk = false;
    int talkGap = 0, talkDuration = 0;  // seconds
};
