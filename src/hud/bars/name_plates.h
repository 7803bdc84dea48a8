#pragma once
#include "engine/interface/text.h"
#include "hud/hud_pool.h"

// The name over an object that players can collect.
class VRN_CollectionInfo : public HudElement {
public:
    static constexpr const char* BIND_NAME = "E_top";

    void Init(engine::SceneObject* owner);  // shows the object's own name
    void Init(engine::SceneObject* owner, const std::string& name);

    void OnLateTick() override { UpdatePosition(); }

    engine::Ref<engine::Text> NameText;  // set by the template

    static void Describe(engine::Class<VRN_CollectionInfo>& c);

private:
    void SetBindNode(engine::SceneObject& owner, const char* name);
    void UpdatePosition();
    engine::Ref<engine::Node> BindNode;
};

// Lines that the local player's pet says from time to time.
class VRN_TalkTipPet : public HudElement {
public:
    static constexpr const char* BIND_NAME = "E_top";

    void Init(engine::Node* owner);
    bool IsOver(const engine::Node& pet) const { return !BindNode || BindNode->IsBelow(&pet); }

    void OnTick() override;
    void OnLateTick() override;

    engine::Ref<engine::RectNode> RootRT;   // set by the template: the part that is shown and hidden
    engine::Ref<engine::Text> ContentText;  // set by the template: the line

    static void Describe(engine::Class<VRN_TalkTipPet>& c);

private:
    void SetTalk(bool state);
    static std::string GetRandomTalk();

    engine::Ref<engine::Node> BindNode;
    double lastTime = 0;  // when the last line started or ended
    bool bTalk = false;
    int talkGap = 0, talkDuration = 0;  // seconds
};
