/*
 * Shows or hides other players and their pets after loading, leaving and settings events, and on
 * some maps at intervals too. `isPvPMode`, read from the map when loading begins, chooses between
 * showing the nearest few and showing all or none. In both modes nobody is shown while
 * `bModelShow` is off. Players are refreshed before pets, because a pet takes its state from its
 * master.
 */
#include "world/player_display_mgr.h"

#include <algorithm>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "navigation/maps/map_mgr.h"
#include "world/actor_msg_mgr.h"

namespace {

constexpr double kRefreshEvery = 0.5;

// Hiding reverses the order of showing: the skill goes before the model.
void Show(VRN_COtherPlayer& player, bool shown) {
    if (shown) {
        player.ShowModel();
        player.ShowSkill();
    } else {
        player.HideSkill();
        player.HideModel();
    }
}

// Returns the players that may be hidden. Escort carts and patrols are always shown.
std::vector<engine::Ref<VRN_COtherPlayer>> OtherPlayers() {
    // A separate list of references, so showing or hiding players doesn't happen inside the actor
    // manager's own list. The cast drops actors of other classes.
    std::vector<engine::Ref<VRN_COtherPlayer>> players;
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPlayerActors())
        if (auto* player = dynamic_cast<VRN_COtherPlayer*>(actor.Get()); player && !player->m_IsBiaoche)
            players.push_back(player);
    return players;
}

}  // namespace

void VRN_PlayerDisplayMgr::OnBegin() {
    events_.On(GE_BEGIN_LOADSCENE, this, &VRN_PlayerDisplayMgr::OnSceneBegin);
    events_.On(GE_LOADSCENE_FINISH, this, &VRN_PlayerDisplayMgr::OnSceneFinish);
    events_.On(GE_CLEANUP_USER_DATA, this, &VRN_PlayerDisplayMgr::OnClearData);
    for (GameEvent ge : {GE_OTHERPLAYER_LOAD_OVER, GE_PET_LOAD_OVER, GE_OTHERPLAYER_LEAVE})
        events_.On(ge, this, &VRN_PlayerDisplayMgr::OnEvent);
    events_.On(GE_SETTING_ACTORDISPLAYNUM, this, &VRN_PlayerDisplayMgr::OnSetView);
}

void VRN_PlayerDisplayMgr::OnSceneBegin() { isPvPMode = MapMgr::Instance()->IsPKShow(); }

void VRN_PlayerDisplayMgr::OnTick() {
    const double now = engine::Clock::Now();
    // With a last refresh at 10.0, nothing happens at 10.5 yet, but it does at 10.6. Players move,
    // so the nearest ones have to be chosen again even without an event.
    if (!isSceneLoad || !isPvPMode || now - mLastTime <= kRefreshEvery) return;
    mLastTime = now;
    RefreshPlayers();
}

// Outside PvP mode a refresh is needed just while models are off, to hide those that have newly
// loaded.
void VRN_PlayerDisplayMgr::OnEvent() {
    if (isPvPMode)
        RefreshPlayers();
    else if (!CoreEntry::flags.bModelShow)
        RefreshPlayersInWildMap();
}

// Unlike `OnEvent`, this also refreshes when models are on, so that players hidden earlier come
// back.
void VRN_PlayerDisplayMgr::OnSetView() { isPvPMode ? RefreshPlayers() : RefreshPlayersInWildMap(); }

void VRN_PlayerDisplayMgr::RefreshPlayersInWildMap() {
    for (const auto& player : OtherPlayers())
        if (player) Show(*player, CoreEntry::flags.bModelShow);
    UpdatePets();
}

void VRN_PlayerDisplayMgr::RefreshPlayers() {
    const CPlayerObject* self = MainPlayer();
    // Without a local player there is no place to measure distances from.
    if (!self) return;
    if (!CoreEntry::flags.bModelShow) return RefreshPlayersInWildMap();
    ShowNearest(self->GetPosition());
    UpdatePets();
}

// Hides pets with their masters. A master without an actor has left sight, or waits beyond the limit, and its pet
// with it.
void VRN_PlayerDisplayMgr::UpdatePets() {
    const auto pets = CoreEntry::gActorMgr()->GetAllPetActors();
    for (const auto& actor : pets) {
        auto* pet = dynamic_cast<CPetObject*>(actor.Get());
        // A pet without a master id is left as it is.
        if (!pet || !pet->m_MasterServerID) continue;
        // In PvP mode, a master that has scene data but no actor is one that waits, so its pet is
        // hidden. Outside that mode such a pet depends on `bModelShow` alone.
        const bool waits = isPvPMode && CoreEntry::gSceneObjMgr()->GetEntityData(pet->m_MasterServerID);
        const CActorObject* master = pet->Master();
        pet->SetHidden(HiddenBy::DisplayLimit, master ? master->IsHiddenBy(HiddenBy::DisplayLimit)
                                                      : waits || !CoreEntry::flags.bModelShow);
    }
}

void VRN_PlayerDisplayMgr::ShowNearest(engine::Vec3 place) {
    std::vector<std::pair<float, engine::Ref<VRN_COtherPlayer>>> players;
    for (const auto& player : OtherPlayers())
        players.emplace_back(glm::distance(place, player->GetPosition()), player);
    // Equal distances keep their order, so the choice among them doesn't depend on the sort.
    std::stable_sort(players.begin(), players.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    // Counts towards `MAX_SHOW_NUM`. With a radius of 8 and a limit of 10, twelve players within
    // range give ten shown and the two farthest hidden. A player at exactly 8 is hidden.
    int shown = 0;
    for (const auto& [distance, player] : players) {
        const bool isNear =
            distance < float(std::min(MAX_SHOW_RADUIS, MAX_VISIBLE_RADUIS)) && shown < MAX_SHOW_NUM;
        if (isNear) ++shown;
        if (player) Show(*player, isNear);
    }
}
