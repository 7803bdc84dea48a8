#pragma once
#include "client/play.h"
#include "engine/interface/text.h"
#include "ui/panels/panel_mgr.h"

// The local player does nothing by itself. Another player has no client: the test moves it on the server.
class Company : public Play {
protected:
    explicit Company(const fs::path& game = kit::ProjectFile("resources")) : Play(game) {}
    void SetUp() override {
        Play::SetUp();
        Rest();
    }
    template <class F>
    void Change(F&& change) {
        world.With([&](sample::GameWorld& w) { change(w, w.players[kOther], w.objects[kOther]); });
    }
    static std::string NoteOn(const char* panel) {  // "" while the panel is closed
        const PanelBase* shown = MainPanelMgr::Instance()->GetLoadedPanel(panel);
        return shown && shown->IsShown() ? shown->node()->DeepFindChild("Note")->Get<engine::Text>()->text : "";
    }
    void Join(int map, engine::Vec2 at) {
        Change([&](sample::GameWorld& w, sample::GamePlayer& other, GameObject& body) {
            other.id = body.id = kOther;
            other.loads = false;
            body.type = GameObject::Player;
            body.kind = 1;
            body.map = map;
            body.at = body.goal = at;
            body.speed = 5;
            w.SetStrength(other, body);
        });
    }
    // Returns how far the client's actor is from its place on the server.
    float Astray(i64 id) {
        const engine::Vec2 real = world.With([&](sample::GameWorld& w) { return w.objects.at(id).at; });
        const engine::Vec3 seen = Seen(id)->GetPosition();
        return glm::distance(real, engine::Vec2(seen.x, seen.z));
    }
    static CActorObject* Seen(i64 id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }
    static bool IsRunning(i64 id) {
        const ACTOR_STATE state = Seen(id)->curActorState();
        return state == AS_RUN || state == AS_RUN_ATTACK;
    }

    static constexpr i64 kOther = 77;
};
