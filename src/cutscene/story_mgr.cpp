/*
 * Finds actors for the clips of cutscenes and sequences and makes them stand, walk or pose. A clip
 * gets its actor from `Actor` and passes it on to `Place`, `Walk` or `ChangeState`. Walking and
 * posing go through `Order`, which lets the local player carry them out later, while `Place` acts
 * at once and drops what is still pending. The id of the current cutscene, from PlotAniMgr, ties
 * these steps together: it decides whether server moves are held and whether a late order still
 * counts.
 */
#include "cutscene/story_mgr.h"

#include "actor/actor_object_mgr.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/player_object.h"
#include "combat/air_motion.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/cs_converter.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/objects/class.h"
#include "engine/services/log.h"
#include "engine/show/timeline.h"
#include "handlers/net_logic_game.h"
#include "lua/script_fn.h"
#include "navigation/movers/server_player_move.h"
#include "view/effects/entity_shadow.h"
#include "world/move_msg_hub.h"

using engine::Vec2;
using engine::Vec3;

// Height is judged more loosely than the horizontal distance: an offset of (0.05, 0.8, 0) counts
// as arrived, (0.05, 1.2, 0) and (0.2, 0, 0) don't.
bool StoryMgr::IsMoveTo(Vec3 pos0, Vec3 pos1) {
    constexpr float kNear = 0.1f, kHeight = 1;
    const Vec3 way = pos1 - pos0;
    return engine::Length(way) <= kNear ||
           (engine::Length(Vec3(way.x, 0, way.z)) <= kNear && std::abs(way.y) <= kHeight);
}

CActorObject* StoryMgr::Actor(int configID, std::string_view error) {
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByConfigID(configID);
    if (!actor)
        engine::LogError(engine::Format(error, configID));
    else if (PlotAniMgr::Instance()->CurID())
        VRN_MoveMsgHub::Instance()->Hold(actor->serverID);
    return actor;
}

namespace {

// `order` returns false when the actor can't do it now. The local player then does it after the cast.
void Order(CActorObject& actor, const std::function<bool(CActorObject&)>& order) {
    auto* player = dynamic_cast<CPlayerObject*>(&actor);
    if (!player) return void(order(actor));
    // The function may run later, so it keeps its own copy of the order and the id of the scene it
    // was given in. An order given in scene 7 does nothing once the current id is another.
    player->TakeOrder([order, scene = PlotAniMgr::Instance()->CurID()] {
        const auto& now = CoreEntry::gActorMgr()->MainPlayer;  // a morph may have replaced the player's actor
        return now && PlotAniMgr::Instance()->CurID() == scene && order(*now);
    });
}

}  // namespace

Vec3 StoryMgr::OnGround(const engine::Node& place) {
    const Vec3 at = place.position();
    return {at.x, CommonTools::GetTerrainHeight(at), at.z};
}

void StoryMgr::Place(CActorObject& actor, int configID, const engine::Node& place) {
    const Vec3 at = OnGround(place);
    // Movement has to end before the position is set, or what is left of it would go on from the
    // new place.
    actor.StopMove(false);  // also drops an order that the player hasn't carried out yet
    VRN_IMoveBase::EndWalk(*actor.object());
    EndPulls(actor);  // a dash, for example, would carry it away again
    actor.SetPosition(at);
    actor.node()->SetEulerAngles(place.eulerAngles());
    // Only id 0, the local player, goes on from here. For a place at (10, 0, 20) the move starts
    // from (9, 0, 19), before both points are converted and cut to whole numbers.
    if (configID != 0) return;
    // Requests a short move that ends at the new place, so that the server gets the player's position.
    const Vec2 from = CSConverter::ConvertToServerPosition(at - Vec3(1, 0, 1));
    const Vec2 to = CSConverter::ConvertToServerPosition(at);
    NetLogicGame::Instance()->SendReqMoveTo(engine::TruncToInt(from.x), engine::TruncToInt(from.y),
                                            engine::TruncToInt(to.x), engine::TruncToInt(to.y));
}

// An NPC is prepared with setAutoMove and still takes the order below; another actor with a
// ServerPlayerMove gets the target's x and z directly, and the method returns early.
void StoryMgr::Walk(CActorObject& actor, Vec3 target) {
    if (auto* npc = dynamic_cast<CNpcObject*>(&actor))
        npc->setAutoMove();
    else if (auto* mover = actor.Get<ServerPlayerMove>())  // takes no orders by `MoveToPos`
        return mover->OnMonsterMoveTo({target.x, target.z});
    Order(actor, [target](CActorObject& walker) { return walker.MoveToPos(target, true); });
}

void StoryMgr::ChangeState(CActorObject& actor, bool isLoop, const std::string& animation) {
    const StateRequest request = NewState(isLoop ? AS_STORY_PLAY_ANIM_LOOP : AS_STORY_PLAY_ANIM);
    request->animInStory = animation;
    Order(actor, [request](CActorObject& poser) { return poser.RequestChangeState(request); });
}

void StoryMgr::LetGo(CActorObject* actor) {
    const ACTOR_STATE state = actor ? actor->curActorState() : AS_NONE;
    // An actor that has left the story states, for instance by dying, is left alone.
    if (state == AS_STORY_STAND || state == AS_STORY_PLAY_ANIM || state == AS_STORY_PLAY_ANIM_LOOP)
        actor->RequestChangeState(AS_STAND);
}

void StoryMgr::ShowShadows(bool shown) {
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors())
        if (actor && actor->m_blodShadow) actor->m_blodShadow->SetActive(shown);
}

void StoryMgr::FollowQuests(bool on) {
    ScriptFn<void()>(on ? "ConfigData.TaskConfig.AutoTaskContinue" : "ConfigData.TaskConfig.AutoTaskStop").Try();
}

bool StoryMgr::PlayClip(engine::ClipPlayer& player, const std::string& name, engine::ClipWrap wrap) {
    const auto clip = player.Find(name);
    if (!clip) return false;
    clip->wrap = wrap;
    return player.Play(name);
}

void StoryMgr::TellLack(const engine::TimelineClip& clip, std::string_view what) {
    const engine::ClassData* kind = engine::Classes().ClassOf(clip);
    engine::LogError(engine::Format("{0} on \"{1}\": {2}", kind ? kind->name : "A clip", clip.object()->name,
                                    std::string(what)));
}

void StoryMgr::TellWalk(const engine::TimelineClip& clip, const char* what, const engine::SceneObject& who) {
    const engine::Timeline* timeline = clip.timeline();
    engine::LogWarning(engine::Format("{0} {1}, time {2}", who.name, what, timeline ? timeline->time : 0));
}
