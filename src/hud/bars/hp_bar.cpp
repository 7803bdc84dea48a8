/*
 * Shows an actor's name, health, title, buff icons and speech in a bar that follows a node of the
 * actor. `Init` binds the bar, works out what the map allows and writes the name; the `Change...`
 * methods then alter single parts and rely on the flags that `Init` has set. On a tick the bar
 * reads the actor's health itself, moves the trail, refreshes buff icons and ends speech that has
 * run out; the late tick places it. Colours of other players are decided in `ColorsOf`, which
 * works on plain values alone.
 */
#include "hud/bars/hp_bar.h"

#include <cmath>

#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "assets/atlas_manager.h"
#include "combat/buff.h"
#include "core/common_tools.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "features/growth/title_mgr.h"
#include "features/social/chat_markup.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "handlers/role_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/over_point.h"

using chat_markup::PlainName;
using engine::Clock;
using engine::Format;
using engine::Vec3;

namespace {

std::string Doc(int id) { return LocalizeDocument::GetDoc(id); }

// 13 is not in the list, so a range check from 11 to 16 would change the result.
bool IsCamp(int faction) {
    return faction == 11 || faction == 12 || faction == 14 || faction == 15 || faction == 16;
}

// Parts are either components, which know their object, or nodes, which reach it through `Owner`.
// A missing part is skipped.
template <class T>
void SetVisible(const engine::Ref<T>& part, bool visible) {
    if (!part) return;
    if constexpr (std::is_base_of_v<engine::Component, T>)
        part->object()->SetActive(visible);
    else
        part->Owner()->SetActive(visible);
}

void ShowIcon(engine::Image& image, const std::string& icon) {
    image.sprite = AtlasManager::Instance()->GetSprite(icon);
    image.object()->SetActive(true);
}

// True for actors whose names come from tables: markup in them is kept. Names of players are shown as plain text.
bool IsOfTheWorld(ActorType type) { return type == AT_NPC || type == AT_MONSTER || type == AT_BOSS; }

bool IsPlayer(ActorType type) { return type == AT_LOCAL_PLAYER || type == AT_REMOTE_PLAYER; }

// Id 0 means no title and gives an empty table, which callers test like a missing row.
LuaTable TitleRow(int id) {
    return id != 0 ? VRN_LuaDataConfig::Instance()->GetRowData("t_title", id) : LuaTable();
}

LuaTable MapRow() { return ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->GetCurSceneID()); }

}  // namespace

// The order of the tests is their priority: camps come first, then a war of guilds, the red state,
// and at last whether the player can be attacked.
PlayerColors ColorsOf(const PlayerSight& player) {
    // When both players belong to camps, nothing but the camps counts; PK modes and states are
    // ignored.
    if (IsCamp(player.ownFaction) && IsCamp(player.faction)) {
        if (player.ownFaction == player.faction) return {HPBar::YellowRgb, false};
        return {HPBar::RedRgb, true};
    }
    const bool grey = player.state == PKStateType::PK_STATE_GRAY;
    // This comes before the test for the team, so a team mate from another guild is red as well.
    if (player.ownMode == PKModeType::PK_MODE_GUILD && !player.inOwnGuild && player.guildsFight)
        return {HPBar::RedRgb, true};
    if (player.state == PKStateType::PK_STATE_RED) return {HPBar::RedRgb, true};
    if (!player.canBeAttacked) {
        const char* name = grey ? HPBar::GreyRgb : player.inOwnTeam ? HPBar::GreenRgb : HPBar::NormalRgb;
        // A grey stranger who can't be attacked gets a red strip, while a grey member of the own
        // team or guild keeps the other one.
        return {name, grey && !player.inOwnTeam && !player.inOwnGuild};
    }
    // The player can be attacked here. The name is grey just for a grey player seen in
    // PK_MODE_EVIL, and the strip is red either way.
    return {player.ownMode == PKModeType::PK_MODE_EVIL && grey ? HPBar::GreyRgb : HPBar::RedRgb, true};
}

// ---- the actor

// Empties the parts that show examples in the template.
void HPBar::ClearExamples() {
    if (m_Actor.IsSet()) return;
    for (const auto& text : {NameText, MateNameText})
        if (text) text->text.clear();
    HideDialog();
    // The guild's label is not a field of the template but is found by its path. It may be
    // missing, so its users test it.
    const engine::Node* guild = node()->Child("Layout/GuildName");
    m_GuildName = guild ? guild->Get<engine::Text>() : nullptr;
    if (m_GuildName) m_GuildName->text.clear();
}

// Ties the bar to an actor and fills in its parts. The order matters: the name is built from the
// fields set here, and the title depends on the flags of `ShowMapParts`. An actor without
// attributes gets just a place and its health.
void HPBar::Init(engine::SceneObject* owner, float value, int, bool ani) {
    if (!owner) return;
    ClearExamples();
    // A bar that is requested again for the same actor keeps its node, because a mount may have changed it.
    const bool isSame = ani && m_Actor && m_Actor->object() == owner;
    // A bar that had to fall back on the owner's own node is not counted as placed, so it looks
    // for `E_top` again.
    const bool isPlaced = isSame && BindNode && BindNode != owner->node();
    if (!isPlaced) SetBindNode(owner, BIND_NAME);
    SetValue(value, ani);

    const CActorObject* actor = Actor();
    if (!actor || !actor->m_BaseAttr) return;
    const BaseAttr& attr = *actor->m_BaseAttr;
    // `OnTick` compares the actor's maximum with this value to tell a loss of health from a change
    // of the maximum.
    m_MaxHp = attr.MaxHP();
    self = actor->IsLocalPlayer();
    lordName = attr.Lord != 0 ? TitleMgr::Instance()->GetCurLordText(attr.Lord, true) : "";
    playerName = IsOfTheWorld(actor->m_ActorType) ? attr.Name : PlainName(attr.Name);
    const bool isPlayer = IsPlayer(actor->m_ActorType);
    playerLvl = attr.Level();

    ShowMapParts(isPlayer);
    // Needs `self`, `lordName`, `playerName` and `playerLvl`, which were set above.
    ShowName(*actor);
    if (isPlayer) {
        const bool isSeen = actor->mVisiable;  // a hidden player has a name, but no title
        // Without a row nothing has to be done, since `ShowMapParts` has already hidden the title.
        if (const LuaTable row = isSeen ? TitleRow(WornHeroTitle(*actor)) : LuaTable()) ChangeHeroTitle(row);
        // Fired last, when the name and the map's flags are in place for listeners that change the
        // bar.
        Fire(GE_CC_HP_INIT, [&](EventParameter& p) { p.longParameter = actor->serverID; });
    }
}

// A map shows either titles, or buffs, flags and the marks of killers.
void HPBar::ShowMapParts(bool isPlayer) {
    SetVisible(ImageHeroTitle, false);
    const LuaTable map = isPlayer ? MapRow() : LuaTable();
    // Zero is the value that turns titles on. For actors that aren't players the table is empty,
    // so both flags stay false.
    showTitle = map && map.GetOr<int>("showTitle") == 0;
    showBuff = map && !showTitle && map.GetOr<int>("showBuff") == 1 && BuffRT;
    if (BuffRT) {
        SetVisible(BuffRT, showBuff);
        for (const auto& icon : BuffImages) SetVisible(icon, false);
    }
    // Lets the next tick fill in the buff icons without waiting for the rest of the usual gap.
    buffTime = 0;
    SetVisible(FlagImage, false);
}

void HPBar::ShowName(const CActorObject& actor) {
    const engine::Node* strip = ValueImage ? ValueImage->node()->Parent() : nullptr;
    if (strip) strip->Owner()->SetActive(!self);  // the main panel shows the local player's health
    // Comes before the switch because the class is not limited to remote players. Such an actor of
    // another type gets its strip's colour here and its name below.
    if (const auto* player = dynamic_cast<const VRN_COtherPlayer*>(&actor)) InitPKStatus(*player);
    switch (actor.m_ActorType) {
        case AT_LOCAL_PLAYER:
            return InitPKStatus(PlayerData::Instance()->CurPKState);
        case AT_REMOTE_PLAYER:
            // The name was already written by `InitPKStatus` above.
            return;
        case AT_PET:
            return SetPetLevel(actor);
        default:
            break;
    }
    if (!NameText) return;
    if (actor.m_ActorType == AT_NPC)
        NameText->text = playerName;
    else if (actor.m_ActorType == AT_MONSTER || actor.m_ActorType == AT_BOSS)
        NameText->text = Format(Doc(1409), playerName, playerLvl, IsFriendly(actor) ? FriendColor : MonsterColor);
    else
        NameText->text =
            playerLvl < 1 ? playerName : Format(Doc(1410), playerName, playerLvl);  // patrols have none
}

// Names the pet together with its master. Without a master the pet's own name is shown; without
// the script function a text from the document table takes its place.
void HPBar::SetPetLevel(const CActorObject& actor) {
    const auto* pet = dynamic_cast<const CPetObject*>(&actor);
    if (!pet || !NameText) return;
    const auto name = pet->m_PetConfig.GetOr<std::string>("name");
    const CActorObject* master = pet->Master();
    if (!master) {
        NameText->text = name;
        return;
    }
    static ScriptFn<std::string(int, int, std::string)> describe{"ModelManager.HeroModel.GetHeroDesc",
                                                                 Bind::EachCall};
    const std::string masterName = master->m_BaseAttr ? PlainName(master->m_BaseAttr->Name) : "";
    NameText->text = describe ? describe(pet->m_PetConfig.GetOr<int>("id"), pet->m_starlevel, masterName)
                              : Format(Doc(1413), name, masterName);
}

// ---- names of players

void HPBar::SetNameTextValue(const char* rgb) {
    // There is no name until `Init` has found the actor's attributes; earlier calls change
    // nothing.
    if (playerName.empty() || !NameText) return;
    const bool cross = MapMgr::Instance()->IsCrossMap();
    const CActorObject* actor = Actor();
    std::string line, guild;
    if (self) {
        line = cross ? Format(Doc(1411), rgb, RoleMgr::Instance()->ServerId, playerName)
                     : Format(Doc(1412), rgb, playerName);
        guild = GuildData::Instance()->GuildName;
    } else {
        const BaseAttr* attr = actor ? actor->mBaseAttr() : nullptr;
        line = cross && attr ? Format(Doc(1421), playerName, playerLvl, rgb, attr->GroupId)
                             : Format(Doc(1409), playerName, playerLvl, rgb);
        if (attr) guild = attr->GuildName;
    }
    // A guild is shown in square brackets and without markup. No guild leaves the label empty,
    // without brackets.
    if (m_GuildName) m_GuildName->text = guild.empty() ? "" : "[" + PlainName(guild) + "]";
    NameText->text = lordName + " " + line;
}

void HPBar::SetHpImageType(bool isPk) {
    if (!ValueImage) return;
    ValueImage->sprite =
        AtlasManager::Instance()->GetSprite(isPk ? "NewHp:NewCommonHP_Red" : "NewHp:NewCommonHP_Green");
}

void HPBar::InitPKStatus(int status) {
    SetNameTextValue(status == PKStateType::PK_STATE_RED    ? RedRgb
                     : status == PKStateType::PK_STATE_GRAY ? GreyRgb
                                                            : YellowRgb);
}

// Gathers what `ColorsOf` needs from the local player, the map and the other player, then colours
// the name and the strip.
void HPBar::InitPKStatus(const VRN_COtherPlayer& player) {
    const int mapType = MapMgr::Instance()->CurMapConfigType();
    const PlayerData& own = *PlayerData::Instance();
    const PlayerColors colors = ColorsOf({.ownFaction = own.BaseAttr.Faction,
                                          .faction = player.mFaction,
                                          .ownMode = own.CurPKMode,
                                          .state = player.PKStatus(),
                                          .inOwnTeam = own.TeamData().IsInTeam(player.serverID),
                                          .inOwnGuild = own.GuildData().IsInGuild(player.serverID),
                                          .guildsFight = map_types::IsGuildWar(mapType),
                                          .canBeAttacked = own.IsCanAttack(player)});
    if (IsPlayer(player.m_ActorType)) SetNameTextValue(colors.name);  // carts have names of one colour
    SetHpImageType(colors.redStrip);
}

// The camp alone decides the colours here. The local player's bar, actors that aren't players and
// factions that are no camps are left as they are.
void HPBar::ChangeFaction(int iCamp) {
    const CActorObject* actor = Actor();
    if (self || !actor || !IsPlayer(actor->m_ActorType) || !IsCamp(iCamp)) return;
    const bool enemy = iCamp != PlayerData::Instance()->BaseAttr.Faction;
    SetNameTextValue(enemy ? RedRgb : YellowRgb);
    SetHpImageType(enemy);
}

// The guild's label is written together with the name, so the colours are worked out again to get
// there.
void HPBar::UpdateGuild() {
    if (self)
        InitPKStatus(PlayerData::Instance()->CurPKState);
    else if (const auto* player = dynamic_cast<VRN_COtherPlayer*>(Actor()))
        InitPKStatus(*player);
}

// ---- titles, marks and speech

void HPBar::ChangeHeroTitle(const LuaTable& title) {
    if (!ImageHeroTitle || !showTitle) return;
    const auto icon = title.GetOr<std::string>("icon");
    if (icon.empty()) return SetVisible(ImageHeroTitle, false);
    ShowIcon(*ImageHeroTitle, icon);
    ImageHeroTitle->SetNativeSize();

    const auto effect = title.GetOr<std::string>("effect");
    // An effect with the same path is kept and used again. Another path, or none, destroys the old
    // effect, and clearing the reference lets the test below load the new one.
    if (TitleEffect && effect != TitleEffectPath) {
        engine::Destroy(TitleEffect.Get());
        TitleEffect = nullptr;
    }
    TitleEffectPath = effect;
    if (effect.empty()) return;
    if (!TitleEffect) TitleEffect = CommonTools::TemplateLoader(effect, ImageHeroTitle->object(), 0, false);
    if (TitleEffect) TitleEffect->SetActive(true);
}

// Uses the first buff image, which `UpdateBuff` leaves alone. Maps that don't show buffs ignore
// the call.
void HPBar::ChangeKiller(bool bShow, const std::string& icon) {
    if (!showBuff || BuffImages.empty() || !BuffImages[0]) return;
    if (bShow)
        ShowIcon(*BuffImages[0], icon);
    else
        SetVisible(BuffImages[0], false);
}

void HPBar::ChangeFlag(const std::string& flag) {
    if (showTitle || !FlagImage) return;
    if (flag.empty())
        SetVisible(FlagImage, false);
    else
        ShowIcon(*FlagImage, flag);
}

// A second call replaces the text and starts the time again.
void HPBar::ShowDialog(const std::string& dialogText, float time) {
    if (!DialogRT || !DialogText) return;
    DialogText->text = dialogText;
    SetVisible(DialogRT, true);
    DialogEndTime = Clock::Now() + time;
    DialogTimeOut = false;
}

void HPBar::HideDialog() {
    // Keeps `UpdateDialog` from hiding the speech again on later ticks.
    DialogTimeOut = true;
    SetVisible(DialogRT, false);
}

// ---- the health strip

void HPBar::SetValue(float v, bool ani) {
    constexpr float kTooSmallToSee = 0.001f;
    const float value = engine::Clamp01(v);
    // Skipped changes are not stored, so small losses add up until they can be seen: from 0.5, a
    // health of 0.4995 is ignored, but 0.4985 is drawn. Without `ani` the value is taken in any
    // case.
    if (ani && std::abs(value - m_CurValue) < kTooSmallToSee) return;
    m_CurValue = value;
    if (ValueImage) ValueImage->fillAmount = value;
    if (ani && m_MoveValue >= value) {
        // The loss is measured from where the trail is now, so a second hit includes what is left
        // of the first. With the default times a loss of 0.5 takes 0.5 * 0.2 + 0.3 = 0.4 seconds,
        // a speed of 1.25 bars per second.
        const float loss = m_MoveValue - value;
        m_AniSpeed = loss / std::max(0.001f, loss * AniTime + AniBaseTime);
        return;
    }
    // Reached without animation or when health has risen above the trail, which must not end below
    // the health.
    m_MoveValue = value;
    if (MoveImage) MoveImage->fillAmount = value;
}

void HPBar::UpdateHPShow() {
    if (m_CurValue >= m_MoveValue) return;
    // The lower limit keeps a long frame from carrying the trail past the current health.
    m_MoveValue = std::max(m_MoveValue - m_AniSpeed * float(Clock::Delta()), m_CurValue);
    if (MoveImage) MoveImage->fillAmount = m_MoveValue;
}

// ---- each frame

void HPBar::OnTick() {
    // No event reports a change of the maximum alone, for example by armour. The bar gets shorter or longer at
    // once then, because nobody was hurt.
    if (const CActorObject* actor = Actor(); actor && actor->mHealth) {
        // `exchange` stores the new maximum and returns the old one. If they differ, `ani` is
        // false and the trail jumps along.
        const bool isSameMaximum = std::exchange(m_MaxHp, actor->maxHp()) == actor->maxHp();
        SetValue(actor->mHealth->HPProgress(), isSameMaximum);
    }
    // Runs after `SetValue`, so the trail uses the speed of a loss found in this same tick.
    UpdateHPShow();
    UpdateBuff();
    UpdateDialog();
}

void HPBar::UpdateBuff() {
    constexpr double kGap = 0.5;
    constexpr int kShown = 2;  // a buff's "buff_type"
    const double now = Clock::Now();
    // The icons are refreshed at most twice a second.
    if (!showBuff || now - buffTime < kGap) return;
    const CActorObject* actor = Actor();
    if (!actor) return;
    buffTime = now;
    // Slot 0 belongs to the mark of a killer.
    std::size_t slot = 1;
    for (const auto& buff : actor->buffList) {
        // All slots are in use, so there are none left to hide below.
        if (slot >= BuffImages.size()) return;
        if (!buff->desc.GetOr<bool>("showIcon") || buff->desc.GetOr<int>("buff_type") != kShown) continue;
        if (BuffImages[slot]) ShowIcon(*BuffImages[slot], buff->desc.GetOr<std::string>("icon"));
        ++slot;
    }
    // Hides the icons of buffs that have ended since the last refresh.
    for (; slot < BuffImages.size(); ++slot) SetVisible(BuffImages[slot], false);
}

void HPBar::UpdateDialog() {
    if (!DialogTimeOut && Clock::Now() >= DialogEndTime) HideDialog();
}

// Changes the actor as well as the node, so `owner` should be the object that carries the actor.
// If the child is missing, the bar follows the owner's own node.
void HPBar::SetBindNode(engine::SceneObject* owner, const std::string& name) {
    if (!owner) return;
    m_Actor = owner->Get<CActorObject>();
    BindNode = owner->node()->Child(name);
    if (!BindNode) {
        engine::LogWarning(Format("{0} has no child {1}. Use self instead.", owner->name, name));
        BindNode = owner->node();
    }
    // Places the bar at once; otherwise it would stay at its old place until the next late tick.
    UpdatePosition();
}

void HPBar::UpdatePosition() {
    if (!BindNode) return;
    // Hides the bar of an actor in stealth, because it would give away the actor's position.
    const bool hides = m_Actor && m_Actor->IsInStealthState(nullptr) && !m_Actor->mVisiable;
    // The scale is written on each call, so a bar comes back by itself when stealth ends, and a
    // scale set elsewhere is lost.
    node()->SetLocalScale(hides ? Vec3(0) : Vec3(1));
    PlaceOverPoint(node(), BindNode->position());
}
