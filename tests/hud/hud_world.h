#pragma once
#include "core/core_entry.h"
#include "engine/interface/widgets.h"
#include "kit/actors.h"
#include "ui/panels/panel_mgr.h"

// A world with the sample templates of bars, texts and drops, and with two cameras: the camera of the scene looks
// forward from (0, 0, -10), that of the interface shows 1000 by 500 units.
template <class World>
class WithHud : public World {
protected:
    void SetUp() override {
        World::SetUp();
        for (const char* folder :
             {"UI/Templates/HPBar", "UI/Templates/FlyText", "UI/Templates/FixedFlyText", "UI/Templates/FlyAttr",
              "UI/Templates/Drop", "UI/Templates/root", "UI/Templates/Parts", "UI/Atlas", "UI/Sprites",
              "Effect/common", "Effect/skill/remain", "Effect/ui", "Effect/Clips", "Effect/Motions"})
            this->ShipSample(folder);
        engine::Device().SetScreenSize(1000, 500);
        scene = NewCamera("scene");
        scene->object()->tag = "MainCamera";
        scene->node()->SetPosition({0, 0, -10});
        interface = NewCamera("interface");
        interface->orthographic = true;
        interface->orthographicSize = 250;
        MainPanelMgr::Instance()->uiCamera = interface;
        CoreEntry::flags.cfg_bEaxToggle = false;  // no sounds: their files aren't in this world
    }
    void TearDown() override {
        CoreEntry::flags.cfg_bEaxToggle = true;
        World::TearDown();
    }
    static engine::Camera* NewCamera(const char* name) { return engine::NewObject(name)->Add<engine::Camera>(); }

    // Returns all visible components of a class: those on active objects with a scale above 0.
    template <class T>
    static std::vector<T*> Shown() {
        std::vector<T*> shown;
        engine::EachComponent([&](engine::Component& c) {
            if (auto* found = dynamic_cast<T*>(&c); found && found->node()->localScale().x > 0)
                shown.push_back(found);
        });
        return shown;
    }
    static std::string TextAt(const engine::Component& element, std::string_view path) {
        const engine::Node* node = element.node()->Child(path);
        return node ? node->Get<engine::Text>()->text : "no such part";
    }

    engine::Camera *scene = nullptr, *interface = nullptr;
};
