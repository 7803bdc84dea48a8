#pragma once
#include <algorithm>
#include <map>
#include <thread>

#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "client/installed.h"
#include "core/core_entry.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/services/text.h"
#include "features/social/chat_data.h"
#include "hud/bars/hp_bar.h"
#include "hud/drops/drop_tip_mgr.h"
#include "kit/wait.h"
#include "messages/appearance.h"
#include "navigation/maps/map_mgr.h"
#include "sample_servers/game_world.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"

using sample::GameObject;

constexpr int kQingyun = 1001, kRidge = 1002, kArena = 1003, kCamp = 1004;

// A copy of the sample game whose content tests can change.
struct GameCopy {
    GameCopy() { fs::copy(kit::ProjectFile("resources"), game.Path(), fs::copy_options::recursive); }
    void Edit(const char* file, std::initializer_list<std::pair<std::string_view, std::string_view>> changes) {
        std::string text = engine::ReadFile(game / file).value();
        for (const auto& [from, to] : changes) text.replace(text.find(from), from.size(), to);
        engine::WriteFileAtomically(game / file, text);
    }
    kit::TempFolder game;
};

// Plays whole games: the sample player (resources/Lua/Play/) plays by itself, against a game server in this
// process. The test advances the clocks of the client and the server.
class Play : public Installed {
protected:
    explicit Play(const fs::path& game = kit::ProjectFile("resources"))
        : Installed(game), world(sample::GameContent(game)) {}
    void SetUp() override {
        World::SetUp();
        Replace("Data/ServerList.xml", "18081", std::to_string(world.server.Port()));
        // In test mode the client reads its content from this folder and downloads nothing.
        Replace("Data/UpSetting.text", "IsTestMode = 0", "IsTestMode = 1");
        // The test's clock runs much faster than real time, so a heartbeat's answer seems to take long. Without a
        // longer timeout, the client would close the connection.
        Replace("Data/CommonSetting.text", "HEART_BEAT_TIMEOUT = 3", "HEART_BEAT_TIMEOUT = 40");
        Replace("Data/CommonSetting.text", "HEART_BEAT_LOST_MAX = 3", "HEART_BEAT_LOST_MAX = 1");
        engine::Prefs::Forget();
        Start();
    }
    void Stop() override {
        Installed::Stop();
        ClearLog();
    }
    // Switches the sample player off, for tests that control the player themselves. Call it in `SetUp`, before the
    // scripts load. It returns when the player is in the first map and the cutscene there is over.
    void Rest() {
        Replace("Lua/Play/AutoPlay.lua", "AutoPlay:Update()", "AutoPlay:Rests()");
        const auto isFree = [&] {
            return IsInMap(kQingyun) && Player()->curActorState() == AS_STAND && !PlotAniMgr::Instance()->CurID();
        };
        ASSERT_TRUE(Until(isFree, 60)) << Lines();
    }

    // Returns false when the condition uses an object that is gone: a map change may remove the player at any
    // time.
    template <class F>
    static bool Holds(F&& condition) {
        try {
            return condition();
        } catch (const engine::NullReference&) {
            return false;
        }
    }
    // Lets the game run until the condition holds. Returns false after that many seconds of the test's clock.
    template <class F>
    bool Until(F&& done, double seconds, double dt = 0) {
        if (dt == 0) dt = FrameFor(seconds);
        for (double passed = 0; passed < seconds; passed += dt) {
            if (Holds(done)) return true;
            Run(dt);
        }
        return false;
    }
    // Lets the game run for so many seconds of the test's clock.
    void Wait(double seconds, double dt = 0) {
        if (dt == 0) dt = FrameFor(seconds);
        for (double passed = 0; passed < seconds; passed += dt) Run(dt);
    }
    static double FrameFor(double seconds) { return seconds < 120 ? 0.05 : 0.1; }  // saves time in long waits
    virtual void Run(double dt) {
        world.Advance(dt);
        const double begin = ThreadSeconds();
        Step(dt, dt);
        clientSeconds += ThreadSeconds() - begin;
        kit::WaitForThreads();  // for messages on their way
    }
    bool IsInMap(int map) {
        return MapMgr::Instance()->GetCurSceneID() == map && !MapMgr::Instance()->IsLoading && Body().map == map &&
               !Me().loads && Player();
    }

    // Returns the server's record of the local player: the player with the newest connection.
    sample::GamePlayer Me() {
        return world.With([](sample::GameWorld& w) {
            sample::GamePlayer newest;
            for (const auto& [id, player] : w.players)
                if (player.connection > newest.connection) newest = player;
            return newest;
        });
    }
    GameObject Body() {
        return world.With([id = Me().id](sample::GameWorld& w) {
            return w.objects.contains(id) ? w.objects.at(id) : GameObject();
        });
    }
    // The local player in the client. Null while there is none.
    static engine::Ref<CPlayerObject> Player() {
        if (!CoreEntry::gActorMgr()) return {};
        return CoreEntry::gActorMgr()->MainPlayer;
    }
    static const BaseAttr& Own() { return PlayerData::Instance()->BaseAttr; }

    // Checks that the client and the server agree about the local player.
    void ExpectAgreement() {
        // First wait until both sides are in the same map. The player may be changing maps, or may be in the
        // arena, where the client fights without the server.
        ASSERT_TRUE(Until([&] { return IsInMap(Body().map) && !Me().playsAlone; }, 120)) << Lines();
        ASSERT_TRUE(Until([&] { return Own().Exp() == i64(Me().exp) && Own().CurHP() == i64(Body().hp); }, 60))
            << Own().Exp() << " " << Me().exp << ", " << Own().CurHP() << " " << Body().hp;
        EXPECT_EQ(Own().Level(), Me().level);
        EXPECT_EQ(Own().MaxHP(), i64(Body().maxHp));
        ASSERT_TRUE(Player());
        const auto away = [&] {
            const engine::Vec3 at = Player() ? Player()->GetPosition() : engine::Vec3(0);
            return glm::distance(engine::Vec2(at.x, at.z), Body().at);
        };
        // The player may still be in a dash.
        EXPECT_TRUE(Until([&] { return away() < 3; }, 30)) << away() << "\n" << Lines();
        ASSERT_TRUE(Player());
        const engine::Vec3 at = Player()->GetPosition();
        EXPECT_EQ(Player()->serverID, Me().id);
        const CameraFollow* camera = VRN_CameraMgr::Follow();
        ASSERT_TRUE(camera);
        EXPECT_LT(engine::Distance(camera->mLastCameraPosition, at + engine::kUp), 1);
    }
    void Kill() { Kill(Me().id); }
    void Kill(std::int64_t id) {
        world.With([id](sample::GameWorld& w) {
            GameObject nobody;
            nobody.attack = 1e6;
            if (GameObject* body = w.Find(id)) w.Hit(nobody, *body, 0);
        });
    }
    template <class Record>
    void Tell(const Record& record) {
        world.With([&, id = Me().id](sample::GameWorld& w) { w.Tell(w.players.at(id), record); });
    }
    void Change(bool begins) {  // begins or ends the player's morph into another shape
        MsgData_sChangeBegin begin;
        begin.ID = Me().id, begin.ChangeID = 1, begin.ChangeTime = 10000;
        MsgData_sChangeEnd end;
        end.ID = begin.ID, end.ChangeID = 1;
        begins ? Tell(begin) : Tell(end);
    }
    void Send(int map) {
        world.With([map, id = Me().id](sample::GameWorld& w) {
            w.Send(w.players.at(id), map, w.content.maps.at(map).spawn);
        });
    }
    // Does nothing while the player changes maps or isn't in the game.
    void SendToTheOtherMap() {
        world.With([id = Me().id](sample::GameWorld& w) {
            const GameObject* body = w.Find(id);
            if (!body || w.players.at(id).loads) return;
            const int map = body->map == kQingyun ? kRidge : kQingyun;
            w.Send(w.players.at(id), map, w.content.maps.at(map).spawn);
        });
    }
    static bool IsOfLostLink(const engine::LogEntry& entry) {
        return entry.text.find("StartReconnect") != entry.text.npos || entry.text.starts_with("SenderThread, ");
    }
    // Checks that each health bar belongs to an actor in the scene, and each label to a drop.
    static void ExpectNothingStray() {
        engine::EachComponent([](engine::Component& component) {
            if (!component.enabled()) return;
            if (auto* bar = dynamic_cast<HPBar*>(&component)) {
                const CActorObject* actor = bar->Actor();
                EXPECT_TRUE(actor && CoreEntry::gActorMgr()->GetActorByServerID(actor->serverID) == actor)
                    << bar->NameText->text;
            } else if (auto* label = dynamic_cast<VRN_DropText*>(&component)) {
                EXPECT_TRUE(label->dropItemObj && label->dropItemObj->Active());
            }
        });
    }
    void ExpectErrorsOfLostLinks() { ExpectErrors(int(std::ranges::count_if(log, IsOfLostLink))); }
    static double ThreadSeconds() {
        timespec now{};
        ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
        return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
    }
    // Times a fixed piece of work. The machine's speed varies from hour to hour, so tests compare their times with
    // this one.
    static double SecondsOfSameWork() {
        const double begin = ThreadSeconds();
        std::map<int, int> numbers;
        for (int i = 0; i < 20000; ++i) numbers[i * 7919 % 20011] = i;
        return ThreadSeconds() - begin;
    }
    static int Components() {
        int count = 0;
        engine::EachComponent([&](engine::Component&) { ++count; });
        return count;
    }
    static bool IsInChat(std::string_view text) {
        return std::ranges::any_of(*PlayerData::Instance()->ChatData().all,
                                   [&](const auto& line) { return line->Text.find(text) != line->Text.npos; });
    }
    std::string Lines() {
        std::string lines = engine::Format(
            "The server has the player on map {0}, health {1}, {2}; the client on map {3}, loading {4}, dead "
            "{5}\n",
            Body().map, Body().hp, Me().loads ? "loading" : "there", MapMgr::Instance()->GetCurSceneID(),
            MapMgr::Instance()->IsLoading, Player() && Player()->IsDeath());
        const std::size_t start = lines.size();
        for (const auto& entry : log) lines += entry.text + "\n";
        return lines.substr(0, start) +
               lines.substr(std::max(start, lines.size() - std::min<std::size_t>(lines.size(), 4000)));
    }

    sample::GameWorld world;
    double clientSeconds = 0;  // the processor time of all frames
};
