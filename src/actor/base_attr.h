#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>

#include "engine/objects/ref.h"
#include "engine/services/math.h"

namespace engine {
template <class T>
class Class;
}

struct MsgData_sSceneObjectEnterHuman;
struct MsgData_sSceneObjectEnterMonster;

// ATTR(name, type): the attributes, numbered from 1 in this order.
#define EACH_BASE_ATTR(ATTR)       \
    ATTR(Prof, int)                \
    ATTR(Gender, int)              \
    ATTR(VIPLevel, int)            \
    ATTR(Level, int)               \
    ATTR(Exp, std::int64_t)        \
    ATTR(PKValue, int)             \
    ATTR(Power, std::int64_t)      \
    ATTR(Attack, int)              \
    ATTR(Defence, int)             \
    ATTR(MaxHP, std::int64_t)      \
    ATTR(CurHP, std::int64_t)      \
    ATTR(Hit, float)               \
    ATTR(Dodge, float)             \
    ATTR(Crit, float)              \
    ATTR(Toughness, float)         \
    ATTR(CritRatio, float)         \
    ATTR(CritRatioDecrease, float) \
    ATTR(DefenceIgnore, float)     \
    ATTR(Impale, float)            \
    ATTR(ParryProb, float)         \
    ATTR(ParryValue, float)        \
    ATTR(DamageIncrease, float)    \
    ATTR(DamageDecrease, float)    \
    ATTR(Vertigo, float)           \
    ATTR(DefVertigo, float)        \
    ATTR(Palsy, float)             \
    ATTR(PalsyResist, float)       \
    ATTR(Speed, float)             \
    ATTR(ShenWei, float)           \
    ATTR(HuiXinRatio, float)       \
    ATTR(HuiXinDamage, float)      \
    ATTR(JingJieLevel, int)        \
    ATTR(JingJieExp, std::int64_t) \
    ATTR(Cross1v1Stage, int)       \
    ATTR(Cross1v1Score, int)       \
    ATTR(WorldLevelExpAdd, float)

// The numbers of the attributes, such as `BaseAttrType::CurHP`.
struct BaseAttrType {
#define ATTR(name, type) name,
    enum Type : int { Unkonw, EACH_BASE_ATTR(ATTR) Max };
#undef ATTR
};

// The attributes of one actor, the flags that the server sets on it, its names and the parts of its look.
// `PlayerData::BaseAttr` holds the local player's values as the server sent them; the player's actor has a copy.
class BaseAttr : public engine::Object, public std::enable_shared_from_this<BaseAttr> {
public:
    // Defines `Level()` and `SetLevel(7)` for each attribute. All values are stored as doubles; integers are
    // truncated.
#define ATTR(name, type)                                                     \
    type name() const { return Cut<type>(mBasicAttrs[BaseAttrType::name]); } \
    void Set##name(type value) { mBasicAttrs[BaseAttrType::name] = static_cast<double>(value); }
    EACH_BASE_ATTR(ATTR)
#undef ATTR

    // Access by number. Unknown numbers read as 0, and writing to them does nothing.
    double GetBasicAttrValue(int t) const { return IsAttr(t) ? mBasicAttrs[t] : 0; }
    void SetBasicAttrValue(int t, double v) {
        if (IsAttr(t)) mBasicAttrs[t] = v;
    }
    void AddBasicAttrValue(int t, double v) {
        if (IsAttr(t)) mBasicAttrs[t] += v;
    }
    void ClearBasicAttr() { mBasicAttrs.fill(0); }  // keeps flags, names and looks
    using Values = std::array<double, BaseAttrType::Max>;
    Values& Attrs() { return mBasicAttrs; }
    const Values& Attrs() const { return mBasicAttrs; }

    bool GetUnitBit(int bit) const { return IsBit(bit) && mUnitBits[bit]; }  // `bit` is 1 to 33
    void SetUnitBit(int bit, bool set) {
        if (IsBit(bit)) mUnitBits[bit] = set;
    }

    int WorldLevel = 0;
    std::string Name, MateName, GuildName;
    std::int64_t TeamID = 0, GuildID = 0;
    int GroupId = 0;
    int Lord = 0;  // official rank
    int Wing = 0, Dress = 0, EquipStarMin = 0, Weapon = 0;
    int FashionWing = 0, FashionWeapon = 0, FashionDress = 0, FashionState = 0;
    int ShenBing = 0, Footprints = 0, HeroTitle = 0, ZhenFa = 0, Faction = 0, LordSuitId = 0, WeddingId = 0;
    int FaBao = 0, TransferLevel = 0, MinglunID = 0;

    int Shown(int fashion) const { return FashionState == 0 ? fashion : 0; }  // 0 while fashion is hidden

    void InitMonsterAttr(const MsgData_sSceneObjectEnterMonster& mes);
    void InitOtherPlayerAttr(const MsgData_sSceneObjectEnterHuman& hes);
    void InitFromPlayerData();

    static std::string GetBasicAttrName(int t);
    static int GetBasicAttrTypeFromStatType(int type);  // from the server's number; 0 when it isn't an attribute

    // These call the scripts. They return 0 when the scripts lack the function.
    static int GetTransferLevel(int id);
    static int GetTransferSkillLv(std::int64_t guid, int id);
    static int GetTransferSkillID(std::int64_t guid, int id);  // the skill that replaces skill `id`
    static int GetMinglunModelID(int id);
    static void SendActivityEnter(int id, int param);

    static void Describe(engine::Class<BaseAttr>& c);

private:
    static constexpr int kBits = 34;
    static bool IsAttr(int t) { return t > 0 && t < BaseAttrType::Max; }
    static bool IsBit(int bit) { return bit > 0 && bit < kBits; }
    template <class T>
    static T Cut(double value) {
        if constexpr (std::is_same_v<T, float>)
            return static_cast<float>(value);
        else if constexpr (sizeof(T) == 8)
            return engine::TruncToInt64(value);
        else
            return engine::TruncToInt(value);
    }

    Values mBasicAttrs{};
    std::array<bool, kBits> mUnitBits{};
};
