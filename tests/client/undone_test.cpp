// Things that happen to an actor and end again, such as a ride, a death or another shape, happen in pairs and in
// each order. Whenever one of them has ended, the actor must look as it did before.
#include <set>

#include "actor/kinds/monster_object.h"
#include "client/play.h"
#include "combat/buff.h"
#include "engine/interface/graphic.h"
#include "engine/physics/physics.h"
#include "engine/show/renderer.h"
#include "hud/bars/hp_bar_manager.h"
#include "kit/enter_scene.h"
#include "messages/skills.h"
#include "net/manager.h"
#include "view/effects/setting_mgr.h"

namespace {

// Near gives this id to the one extra actor that a test brings into view, and the events and
// LookOf find the actor by it.
constexpr i64 kOther = 77;
constexpr int kHastened = 502, kPolymorphed = 515;

// Tests fill `events` for one actor, then HappenInPairs plays them in nested and overlapping order
// and compares text snapshots taken by LookOf. Most events are messages handed straight to the
// client, so the sample server doesn't know of them. The events keep references to the record of
// their actor, which must therefore outlive them.
class Undone : public Play {
protected:
    struct Event {
        std::string name;
        std::function<void(bool begins)> happen;
        // HappenInPairs reads this to begin the outer event again before it compares. A death
        // during a ride ends the ride, so the ride is begun once more after the revival.
        std::set<std::string> ends = {};  // names of the events that it also ends
    };
    using Look = std::map<std::string, std::string>;  // by name of a part or value

    void SetUp() override {
        Play::SetUp();
        Rest();
        world.With([](sample::GameWorld& w) {
            // A cast that never hits keeps monsters from walking and attacking.
            for (auto& [id, object] : w.objects) object.casts = 1, object.strikes = 1e9;
        });
        SettingMgr::Instance()->SetPicSetting(2);  // with shadows
    }

    // ---- what players see of an actor and its health bar, and what scripts read

    static void AddParts(Look& look, const engine::Node& tree, const std::string& prefix) {
        // Inactive parts are left out, so a part that is switched off shows up as a missing entry.
        tree.EachBelow([&](engine::Node& node) {
            const engine::SceneObject& part = *node.Owner();
            if (!part.Active()) return;
            // The scale is rounded to whole percents, so 1.004 and 1 both give 100 and tiny
            // deviations don't count as a change.
            std::string line = engine::Format("[size {0}", std::lround(node.localScale().x * 100));
            for (const auto& renderer : part.GetAll<engine::Renderer>())
                line += renderer->enabled() ? " visible" : " invisible";
            if (auto* skin = part.Get<engine::SkinnedRenderer>()) line += " " + skin->OwnMaterial()->shader->name;
            for (const auto& collider : part.GetAll<engine::Collider>())
                line += collider->enabled() ? " solid" : " not solid";
            if (const auto* text = part.Get<engine::Text>()) line += " '" + text->text + "'";
            if (const auto* image = part.Get<engine::Image>())
                line += engine::Format(" {0} {1}", image->sprite ? image->sprite->name : "", image->fillAmount);
            // Parts with the same name share an entry. Appending keeps them all, each in its own
            // brackets; an assignment would keep only the last one.
            look[prefix + (&node == &tree ? "" : part.name)] += line + "]";
        });
    }
    // An actor that is out of view has a look, too. This lets other events be compared while
    // "leaving" is under way.
    static Look LookOf(i64 id) {
        CActorObject* actor = Seen(id);
        if (!actor) return {{"actor", "gone"}};
        const BaseAttr& attr = *actor->m_BaseAttr;
        Look look{{"state", engine::ToText(int(actor->curActorState()))},
                  {"health", engine::Format("{0} of {1}", actor->curHp(), actor->maxHp())},
                  {"name", attr.Name},
                  {"speed", engine::ToText(attr.Speed())},
                  {"rides", engine::ToText(actor->IsRiding())}};
        // The entry exists only while some buff is unfinished. Difference treats a missing entry
        // like an empty one.
        for (const auto& buff : actor->GetBufflist())
            if (!buff->bFinished) look["buffs"] += engine::ToText(buff->mBuffType) + " ";
        AddParts(look, *actor->node(), "model/");
        if (HPBar* bar = HPBarManager::Instance()->GetCurObjBar(id)) AddParts(look, *bar->node(), "bar/");
        return look;
    }
    // Takes copies because it adds to both maps. First `before` gets an empty line for each name
    // that only `now` has, so that the second loop meets the names of both. A part that has
    // appeared is then reported as "" before and its line now. An empty result means that the
    // looks are equal.
    static std::string Difference(Look before, Look now) {
        for (const auto& [name, line] : now) before.try_emplace(name);
        std::string difference;
        for (const auto& [name, line] : before)
            if (now[name] != line)
                difference += engine::Format("\n  {0}: \"{1}\", now \"{2}\"", name, line, now[name]);
        return difference;
    }

    // ---- events

    static CActorObject* Seen(i64 id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }
    template <class Record>
    static void Receive(const Record& record) {  // as if the server had sent it
        // Skips the connection and the sample server: the record is packed and given directly to
        // the client's handler.
        CoreEntry::netMgr()->Reconnect()->netClientThread->Handle(Record::kId, sample::Pack(record));
    }
    template <class Begin, class End>
    static void Receive(bool begins, const Begin& begin, const End& end) {
        begins ? Receive(begin) : Receive(end);
    }
    // `type` selects what changes, and `value` is its new state: 6 goes with 1 or 0 for a ride, 4
    // with the id of a weapon.
    static void Show(i64 player, int type, int value) {
        MsgData_sPlayerShowChanged change;
        change.RoleID = player, change.Type = type, change.Value = value;
        Receive(change);
    }

    static void Buff(i64 id, int row, bool begins) {
        MsgData_sAddBuffer begin;
        MsgData_sDelBuffer end;
        // Both messages must name the same target, instance and template, so that the end removes
        // the very buff that began.
        begin.TargetID = end.TargetID = id;
        begin.BufferInstanceID = end.BufferInstanceID = 1;
        begin.BufferTemplateID = end.BufferTemplateID = row;
        begin.Life = 100000;
        Receive(begins, begin, end);
    }

    // Events of all actors. `record` is what the server sends when the actor comes into view.
    template <class Record>
    void AddEvents(Record& record) {
        const i64 id = record.Guid;
        const auto buff = [id](bool begins) { Buff(id, kHastened, begins); };
        // Also keeps the health in the record up to date. If the actor leaves and returns during
        // its death, it enters with 0 health and must look dead again.
        const auto death = [&record, id](bool begins) {
            record.CurHp = begins ? 0 : record.MaxHp;
            MsgData_sObjDeadInfo begin;
            MsgData_sRevive end;
            begin.ID = end.RoleID = id;
            // The actor is revived where it stands. The y of the message is the z of the client's
            // position.
            if (const CActorObject* actor = Seen(id))
                end.PosX = actor->GetPosition().x, end.PosY = actor->GetPosition().z;
            Receive(begins, begin, end);
        };
        // Looks the actor up at each call instead of keeping a pointer, as it may have left the
        // scene in the meantime. Then nothing happens.
        const auto hiding = [id](bool begins) {
            if (CActorObject* actor = Seen(id)) begins ? actor->SetInvisiable() : actor->SetVisiable();
        };
        const auto stealth = [id](bool begins) {
            if (CActorObject* actor = Seen(id)) actor->OnStealthState(begins, false);
        };
        events.insert(
            events.end(),
            {{"buff", buff}, {"death", death, {"ride", "selection"}}, {"hiding", hiding}, {"stealth", stealth}});
    }
    void AddEventsOfPlayers(MsgData_sSceneObjectEnterHuman& record) {
        const i64 id = record.Guid;
        // The assignment stores the new state in the record and passes it on, so a player who
        // returns into view is still riding.
        const auto ride = [&record, id](bool begins) { Show(id, 6, record.Ride = begins); };
        const auto weapon = [&record, id](bool begins) { Show(id, 4, record.Weapon = begins ? 20002 : 20001); };
        const auto shape = [&record, id](bool begins) {
            record.ChangeID = begins;
            MsgData_sChangeBegin begin;
            MsgData_sChangeEnd end;
            begin.ID = end.ID = id;
            begin.ChangeID = end.ChangeID = 1;
            begin.ChangeTime = 100000;
            Receive(begins, begin, end);
        };
        events.insert(events.end(), {{"ride", ride}, {"weapon", weapon}, {"shape", shape, {"ride"}}});
    }
    // Adds the events that need an actor other than the local player. The return sends the record
    // as the other events have left it.
    template <class Record>
    void AddEventsOfOthers(Record& record) {
        const auto leaving = [&record](bool begins) {
            if (!begins) return kit::EnterScene(record);
            MsgData_sSceneObjectLeaveNotify leave;
            leave.ObjectID = u64(record.Guid), leave.ObjectType = record.ObjType;
            Receive(leave);
        };
        const auto selection = [id = record.Guid](bool begins) {
            Player()->SelectTarget(begins ? Seen(id) : nullptr);
        };
        // The record carries health, ride, weapon and shape back into view, but not these four, so
        // they count as ended.
        events.insert(events.end(), {{"leaving", leaving, {"buff", "hiding", "stealth", "selection"}},
                                     {"selection", selection}});
    }
    template <class Record>
    static Record Near(const GameObject& player, GameObject::Type type) {
        Record record;
        record.Guid = kOther;
        record.ObjType = u8(type);
        record.Mapid = MapMgr::Instance()->GetCurMapUID();
        // Messages hold positions in thousandths. A player at x = 12.5 gives 12500 + 3000 = 15500,
        // which is 3 units beside them.
        record.PosX = i32(player.at.x * 1000) + 3000, record.PosY = i32(player.at.y * 1000);
        record.Speed = 5000;
        // Full health matters: the end of "death" restores `MaxHp`, which must be the value from
        // before.
        record.CurHp = record.MaxHp = 100;
        return record;
    }

    // Tests each ordered pair in two ways: the second event begins and ends within the first, or
    // outlasts it. The look is compared with the one during the first event, or with the usual
    // one.
    void HappenInPairs(i64 id) {
        constexpr double kFrame = 0.1, kMoment = 0.2, kLong = 2;  // seconds; the longest clip ends within `kLong`
        const auto happen = [&](const Event& event, bool begins) {
            event.happen(begins);
            Wait(kMoment, kFrame);
        };
        const auto expect = [&](const Look& look, const std::string& what) {
            if (HasFailure()) return;  // a lasting fault would be reported after each pair
            Wait(kLong, kFrame);
            const std::string difference = Difference(look, LookOf(id));
            EXPECT_TRUE(difference.empty()) << "After " << what << ":" << difference;
        };
        Wait(kLong, kFrame);
        const Look usual = LookOf(id);
        for (const Event& first : events) {
            happen(first, true);
            Wait(kLong, kFrame);
            const Look between = LookOf(id);
            for (const Event& second : events) {
                if (&first == &second) continue;
                // A dead actor that comes out of its stealth stays hidden until it is revived.
                if (first.name == "death" && second.name == "stealth") continue;
                happen(second, true);
                happen(second, false);
                if (second.ends.contains(first.name)) happen(first, true);
                expect(between, second.name + " during " + first.name);
            }
            happen(first, false);
            expect(usual, first.name);
            for (const Event& second : events) {
                if (&first == &second) continue;
                // The order is: first begins, second begins, first ends, second ends. An event may
                // thus be told to end when the other has already ended it, such as a ride after a
                // death.
                for (const bool begins : {true, false})
                    for (const Event* event : {&first, &second}) happen(*event, begins);
                expect(usual, first.name + " that ended during " + second.name);
            }
        }
    }

    std::vector<Event> events;
};

TEST_F(Undone, EventsOfTheLocalPlayer) {
    // This record never enters the scene. It only supplies the id and takes the changes that the
    // events store.
    MsgData_sSceneObjectEnterHuman own;
    own.Guid = Me().id;
    AddEvents(own);
    AddEventsOfPlayers(own);
    // Unlike the other events, this one goes through the sample server. A failed assertion leaves
    // only the lambda; HappenInPairs goes on but compares nothing more.
    const auto journey = [&](bool begins) {
        const int map = begins ? kRidge : kQingyun;
        Send(map);
        ASSERT_TRUE(Until([&] { return IsInMap(map); }, 30, 0.1)) << Lines();
    };
    // After a journey, the server sends what the player really holds.
    events.push_back({"journey", journey, {"buff", "death", "hiding", "stealth", "ride", "weapon"}});
    events.push_back({"title", [&](bool begins) { Show(own.Guid, begins ? 8 : 9, 1); }});
    HappenInPairs(own.Guid);
}

TEST_F(Undone, EventsOfAnotherPlayer) {
    auto other = Near<MsgData_sSceneObjectEnterHuman>(Body(), GameObject::Player);
    // Must be the weapon that the end of the "weapon" event gives back, or the usual look would
    // never return.
    other.Prof = 1, other.Weapon = 20001;
    kit::EnterScene(other);
    AddEvents(other);
    AddEventsOfPlayers(other);
    AddEventsOfOthers(other);
    // This isn't among the events that "leaving" ends: a player who returns during the limit must
    // still be hidden.
    events.push_back({"display limit", [](bool begins) { CoreEntry::SetModelShow(!begins); }});
    HappenInPairs(kOther);
}

TEST_F(Undone, BuffsShowNothingOfAHiddenPlayer) {
    auto other = Near<MsgData_sSceneObjectEnterHuman>(Body(), GameObject::Player);
    other.Prof = 1;
    kit::EnterScene(other);
    Wait(1);
    CoreEntry::SetModelShow(false);
    // Keeps only the parts of the model, because a buff may rightly change other entries, such as
    // the list of buffs.
    const auto model = [&] {
        Wait(1);
        Look look = LookOf(kOther);
        std::erase_if(look, [](const auto& part) { return !part.first.starts_with("model/"); });
        return look;
    };
    const Look usual = model();
    for (const int buff : {kHastened, kPolymorphed}) {
        Buff(kOther, buff, true);
        EXPECT_EQ(Difference(usual, model()), "") << buff;
        Buff(kOther, buff, false);
        Wait(1);
    }
    // The switch belongs to CoreEntry and not to this player, so it is set back.
    CoreEntry::SetModelShow(true);
}

TEST_F(Undone, PlayersHoldNoWeaponInAnotherShape) {
    MsgData_sSceneObjectEnterHuman own;
    own.Guid = Me().id;
    auto other = Near<MsgData_sSceneObjectEnterHuman>(Body(), GameObject::Player);
    other.Prof = 1;
    kit::EnterScene(other);
    for (auto* player : {&own, &other}) {
        // The search by name takes the first match. Without this, the second round would still use
        // the first player's events.
        events.clear();
        AddEventsOfPlayers(*player);
        const auto holdsWeaponAfter = [&](const char* event, bool begins) {
            std::ranges::find(events, event, &Event::name)->happen(begins);
            Wait(1, 0.1);
            return bool(Seen(player->Guid)->mRightWeapon);
        };
        // The order matters: the weapon is changed during the other shape, must stay out of sight,
        // and must be in the hand once the shape ends.
        EXPECT_FALSE(holdsWeaponAfter("shape", true));
        EXPECT_FALSE(holdsWeaponAfter("weapon", true));
        EXPECT_TRUE(holdsWeaponAfter("shape", false));
    }
}

TEST_F(Undone, EventsOfABoss) {
    auto boss = Near<MsgData_sSceneObjectEnterMonster>(Body(), GameObject::Monster);
    // A monster has no rides, weapons or shapes here, so it gets only the events of all actors and
    // of others.
    boss.ConfigID = 2003;
    kit::EnterScene(boss);
    AddEvents(boss);
    AddEventsOfOthers(boss);
    HappenInPairs(kOther);
}

}  // namespace
