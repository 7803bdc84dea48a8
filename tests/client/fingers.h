#pragma once
#include "client/play.h"
#include "engine/interface/input.h"
#include "ui/panels/panel_mgr.h"
#include "ui/widgets/reuse_table.h"

// The player is controlled by touch input alone. Constant touches keep the player from fighting back
// automatically.
class Fingers : public Play {
protected:
    using Play::Play;
    void SetUp() override {
        Play::SetUp();
        Rest();
    }
    void TearDown() override {
        Play::TearDown();
        engine::Input::Reset();
    }

    // Finger 0 moves the joystick.
    void Push(engine::Vec2 way) {
        engine::Input::FeedTouch(0, engine::TouchPhase::Moved, kStick + glm::normalize(way) * 90.0f);
    }
    bool SteerTo(engine::Vec3 goal, float near) {
        engine::Input::FeedTouch(0, engine::TouchPhase::Began, kStick);
        const bool arrived = Until(
            [&] {
                if (!Player()) return true;  // the player is changing maps
                const engine::Vec3 way = goal - Player()->GetPosition();
                if (engine::Length({way.x, 0, way.z}) < near) return true;
                const engine::Vec3 right = CoreEntry::gCameraMgr()->MainCamera()->node()->right();
                Push({engine::Dot(way, right), engine::Dot(way, engine::Cross(right, engine::kUp))});
                return false;
            },
            60);
        engine::Input::FeedTouch(0, engine::TouchPhase::Ended, kStick);
        Wait(0.2);
        return arrived;
    }
    // Finger 1 presses buttons and taps on the scene.
    void Hold(engine::Vec2 at) {
        engine::Input::FeedTouch(1, engine::TouchPhase::Began, at);
        Wait(0.1);
    }
    void Lift(engine::Vec2 at) {
        engine::Input::FeedTouch(1, engine::TouchPhase::Ended, at);
        Wait(0.1);
    }
    void Tap(engine::Vec2 at) {
        Hold(at);
        Lift(at);
    }
    static engine::Vec2 OnScreen(engine::Vec3 place) {
        return engine::Vec2(CoreEntry::gCameraMgr()->MainCamera()->WorldToScreen(place));
    }
    static engine::Vec2 Button(const char* path, const char* panel = "UIMain") {
        MainPanelMgr& panels = *MainPanelMgr::Instance();
        return engine::Vec2(
            panels.uiCamera->WorldToScreen(panels.GetPanel(panel)->node()->Child(path)->position()));
    }
    // Returns an entry in a panel's list; null when the list is shorter.
    static const engine::Node* Row(const std::string& panel, const std::string& list, int index) {
        const engine::Node* rows =
            MainPanelMgr::Instance()->GetPanel(panel)->node()->Child("Frame/" + list + "/Rows");
        return rows->Get<ReuseTable>()->GetItem(index);
    }
    // Returns the middle of an entry, or of a part of the entry.
    static engine::Vec2 Entry(const std::string& panel, const std::string& list, int index,
                              const char* part = "") {
        const engine::Node* node = Row(panel, list, index);
        if (*part) node = node->Child(part);
        const auto corners = node->AsRect()->WorldCorners();
        return engine::Vec2(MainPanelMgr::Instance()->uiCamera->WorldToScreen((corners[0] + corners[2]) / 2.0f));
    }
    void Press(const char* path, const char* panel = "UIMain") {
        ASSERT_TRUE(Until([&] { return MainPanelMgr::Instance()->IsShow(panel); }, 20)) << panel << "\n"
                                                                                        << Lines();
        Tap(Button(path, panel));
    }
    void RemoveMonsters() {
        world.With([](sample::GameWorld& w) {
            std::erase_if(w.objects, [](const auto& entry) { return entry.second.type == GameObject::Monster; });
        });
    }
    // Walks to the elder, opens the elder's panel and presses its button, which takes a quest or hands it in.
    void TalkToElder() {
        const CActorObject* elder = CoreEntry::gActorMgr()->GetActorByConfigID(3001);
        ASSERT_TRUE(elder);
        ASSERT_TRUE(SteerTo(elder->GetPosition() + engine::Vec3(2.5f, 0, 0), 0.5f)) << Lines();
        const auto isOpen = [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); };
        for (int tries = 0; tries < 5 && !isOpen(); ++tries) {  // a cutscene may be in the way
            Tap(OnScreen(elder->GetPosition() + engine::kUp));
            Until(isOpen, 2);
        }
        ASSERT_TRUE(isOpen()) << Lines();
        Tap(Button("Frame/Do", "NPCCommonTkPanel"));
    }
    static CActorObject* NearestMonster() {
        float anywhere = 1000;
        return Player()->GetNearestActor(CoreEntry::gActorMgr()->GetAllMonsterActors(), anywhere, false, 0);
    }
    static constexpr engine::Vec2 kStick{320, 270};
};
