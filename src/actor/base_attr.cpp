/*
 * Fills an actor's attributes from the server's enter messages or from the local player's data,
 * and translates attribute numbers into texts and server numbers into attributes. Each Init method
 * writes its share of one BaseAttr and leaves the other values as they were. The functions at the
 * end don't touch the attributes: they forward to Lua functions through ScriptFn.
 */
#include "actor/base_attr.h"

#include <algorithm>

#include "actor/player_data.h"
#include "core/common_tools.h"
#include "core/missing_content.h"
#include "core/ui_util.h"
#include "engine/services/text.h"
#include "lua/script_fn.h"
#include "messages/scene.h"
#include "script/localize_document.h"
#include "world/look_parts.h"

using std::int64_t;

namespace {

constexpr int kFirstName = 1701;

// There are two runs of texts: attributes 0 to 23 have 1701 to 1724, and Palsy to HuiXinDamage, 26
// to 31, have 1725 to 1730. CurHP, number 11, thus has text 1712. For others, such as Vertigo, 0
// means no text. A new attribute in the middle of EACH_BASE_ATTR would shift these numbers.
int NameText(int t) {
    using T = BaseAttrType;
    if (t >= T::Unkonw && t <= T::DamageDecrease) return kFirstName + t;
    if (t >= T::Palsy && t <= T::HuiXinDamage) return 1725 + t - T::Palsy;
    return 0;
}

// Maps the server's numbers to attributes, sorted by the server's number. Values that aren't attributes are left
// out.
struct StatType {
    int stat;
    int attr;
};
// The order must be kept when entries are added, because GetBasicAttrTypeFromStatType does a
// binary search.
constexpr StatType kStatTypes[] = {
    {2, BaseAttrType::Prof},
    {3, BaseAttrType::Gender},
    {4, BaseAttrType::VIPLevel},
    {6, BaseAttrType::Level},
    {7, BaseAttrType::Exp},
    {19, BaseAttrType::CurHP},
    {20, BaseAttrType::MaxHP},
    {28, BaseAttrType::Attack},
    {29, BaseAttrType::Defence},
    {30, BaseAttrType::Hit},
    {31, BaseAttrType::Dodge},
    {32, BaseAttrType::Crit},
    {33, BaseAttrType::Toughness},
    {35, BaseAttrType::Speed},
    {36, BaseAttrType::CritRatio},
    {37, BaseAttrType::CritRatioDecrease},
    {38, BaseAttrType::Impale},
    {39, BaseAttrType::ParryValue},
    {40, BaseAttrType::DamageIncrease},
    {41, BaseAttrType::DamageDecrease},
    {42, BaseAttrType::ParryProb},
    {46, BaseAttrType::Power},
    {48, BaseAttrType::DefenceIgnore},
    {50, BaseAttrType::PKValue},
    {52, BaseAttrType::HuiXinRatio},
    {53, BaseAttrType::HuiXinDamage},
    {61, BaseAttrType::Cross1v1Score},
    {64, BaseAttrType::Cross1v1Stage},
    {80, BaseAttrType::JingJieLevel},
    {81, BaseAttrType::JingJieExp},
    {101, BaseAttrType::Vertigo},
    {102, BaseAttrType::DefVertigo},
    {105, BaseAttrType::ShenWei},
    {109, BaseAttrType::Palsy},
    {110, BaseAttrType::PalsyResist},
    {111, BaseAttrType::WorldLevelExpAdd},
};

std::string PlayerName(std::span<const std::uint8_t> text) {
    return PlayerData::GetPlayerName(UiUtil::GetNetString(text));
}

}  // namespace

// ---- filling the set from messages and from the player's data

void BaseAttr::InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes) {
    SetSpeed(CommonTools::ServerValueToClient(static_cast<float>(mes.Speed)));
    SetBasicAttrValue(BaseAttrType::MaxHP, mes.MaxHp);
    SetBasicAttrValue(BaseAttrType::CurHP, mes.CurHp);
}

void BaseAttr::InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& hes) {
    Name = PlayerName(hes.RoleName);
    GuildName = PlayerName(hes.GuildName);
    MateName = PlayerName(hes.MateName);
    SetProf(hes.Prof);
    SetLevel(hes.Level);
    SetGender(hes.Sex);
    SetSpeed(CommonTools::ServerValueToClient(static_cast<float>(hes.Speed)));
    SetMaxHP(hes.MaxHp);
    SetCurHP(hes.CurHp);
    CopyLook(*this, hes);
    TeamID = hes.TeamID;
    GuildID = hes.GuildID;
    // Of the titles in the message, just the first is kept.
    HeroTitle = hes.Title[0];
    GroupId = hes.GroupId;
}

void BaseAttr::InitFromPlayerData() {
    // The values are copied, so later changes in PlayerData don't reach this set by themselves.
    // GuildName, TeamID and the unit bits are among those not copied.
    const BaseAttr& own = PlayerData::Instance()->BaseAttr;
    mBasicAttrs = own.mBasicAttrs;
    Dress = own.Dress;
    EquipStarMin = own.EquipStarMin;
    Weapon = own.Weapon;
    ShenBing = own.ShenBing;
    FashionDress = own.FashionDress;
    FashionWeapon = own.FashionWeapon;
    FashionState = own.FashionState;
    Footprints = own.Footprints;
    Name = own.Name;
    Lord = own.Lord;
    // This one doesn't come from `own`, and it becomes empty when there is no mate name.
    MateName = CommonTools::GetMateName().value_or("");
    TransferLevel = own.TransferLevel;
}

// ---- names and numbers of attributes, and functions of the scripts

std::string BaseAttr::GetBasicAttrName(int t) {
    if (const int text = NameText(t)) return LocalizeDocument::GetDoc(text);
    // Vertigo, number 24, has no text of its own and gives text 1701 followed by "24".
    return LocalizeDocument::GetDoc(kFirstName) + engine::ToText(t);
}

int BaseAttr::GetBasicAttrTypeFromStatType(int type) {
    // lower_bound finds the first entry that isn't smaller, hence the check for equality: 5 lands
    // on the entry of 6 and gives Unkonw, while 19 gives CurHP. Above 111 it returns the end,
    // which must not be read.
    const auto found = std::ranges::lower_bound(kStatTypes, type, {}, &StatType::stat);
    return found != std::end(kStatTypes) && found->stat == type ? found->attr : BaseAttrType::Unkonw;
}

int BaseAttr::GetTransferLevel(int id) {
    // The static object is made on the first call and serves the later ones, as in the functions
    // below.
    static ScriptFn<int(int)> get{"ModelManager.TransformModel.GetLevel"};
    return get.Or(0, id);
}
int BaseAttr::GetTransferSkillLv(int64_t guid, int id) {
    static ScriptFn<int(int64_t, int)> get{"ModelManager.TransformModel.GetSkillLevel"};
    return get.Or(0, guid, id);
}
int BaseAttr::GetTransferSkillID(int64_t guid, int id) {
    static ScriptFn<int(int64_t, int)> get{"ModelManager.TransformModel.GetTranSkillID"};
    return get.Or(0, guid, id);
}
int BaseAttr::GetMinglunModelID(int id) {
    static ScriptFn<int(int)> get{"ConfigData.MingLunConfig.GetMinglunModelID"};
    return get.Or(0, id);
}
void BaseAttr::SendActivityEnter(int id, int param) {
    static ScriptFn<void(int, int)> send{"ModelManager.ActivityModel.SendActivityEnter"};
    // The getters above return 0 for a missing function. Here no result could show it, so it is
    // reported.
    if (!send) TellMissing("the scripts define no ModelManager.ActivityModel.SendActivityEnter");
    send.Try(id, param);
}
