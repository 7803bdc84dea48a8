#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "actor/base_attr.h"
#include "core/currency_type.h"
#include "core/event_mgr.h"
#include "engine/objects/single.h"
#include "engine/services/math.h"

namespace engine {
class Node;
}
class VRN_COtherPlayer;
struct MsgData_sClientAttr;
struct MsgData_sMeInfo;
struct MsgData_sModleFightChange;
struct MsgData_sSetPKRule;
struct MsgData_sTeleportFreeTime;
struct MsgData_sWorldLevel;

// MODEL(class, accessor): the models of the local player's features, which `PlayerData` owns.
#define EACH_PLAYER_MODEL(MODEL)                      \
    MODEL(RideData, RideData)                         \
    MODEL(BagData, BagData)                           \
    MODEL(BagDataLua, BagDataLua)                     \
    MODEL(SkillData, SkillData)                       \
    MODEL(ChatData, ChatData)                         \
    MODEL(TeamData, TeamData)                         \
    MODEL(GuildData, GuildData)                       \
    MODEL(FriendData, FriendData)                     \
    MODEL(FashionData, FashionData)                   \
    MODEL(ResLevelData, ResLevelData)                 \
    MODEL(EquipDataMgr, EquipMgr)                     \
    MODEL(MagicKeyDataMgr, MagicKeyDataMgr)           \
    MODEL(LevelFuBenDataMgr, LevelFuBenDataMgr)       \
    MODEL(BossFuBenDataMgr, BossFuBenDataMgr)         \
    MODEL(ExpFuBenDataMgr, ExpFuBenDataMgr)           \
    MODEL(NeiGonginDataMgr, NeiGonginDataMgr)         \
    MODEL(MailDataMgr, MailDataMgr)                   \
    MODEL(SecretDuplDataMgr, SecretDuplDataMgr)       \
    MODEL(TreasureFuBenDataMgr, TreasureFuBenDataMgr) \
    MODEL(StoneData, StoneData)                       \
    MODEL(FunctionData, FuncData)

// CURRENCY(name, number): the currencies, each with a getter and a setter.
#define EACH_CURRENCY(CURRENCY)                       \
    CURRENCY(BindGold, CURRENCY_TYPE_BIND_GOLD)       \
    CURRENCY(UnbindGold, CURRENCY_TYPE_UNBIND_GOLD)   \
    CURRENCY(BindMoney, CURRENCY_TYPE_BIND_MONEY)     \
    CURRENCY(UnbindMoney, CURRENCY_TYPE_UNBIND_MONEY) \
    CURRENCY(HonorMoney, CURRENCY_TYPE_HONOR_MONEY)   \
    CURRENCY(LingZhi, CURRENCY_TYPE_LingZhi_MONEY)    \
    CURRENCY(CrossScore, CURRENCY_TYPE_CROSS_SCORE)   \
    CURRENCY(GloryPoints, CURRENCY_TYPE_GLORY_POINTS) \
    CURRENCY(TradeGold, CURRENCY_TYPE_TRADE_GOLD)

#define MODEL(Type, name) class Type;
EACH_PLAYER_MODEL(MODEL)
#undef MODEL

// The local player's identity, attributes, looks and currencies, and the models of the player's features. The
// functions are in start/player_data.cpp and, for what the player does on a map, in handlers/player_in_world.cpp.
class PlayerData : public engine::Single<PlayerData> {
public:
    PlayerData();
    ~PlayerData() override;
    void Init();  // creates the models; they may already use `Instance()`

    std::int64_t RoleID = 0;  // 0 until the server has sent it; also the server id of the player's actor
    int Icon = 0;
    int ShenBingId = 0;  // magic weapon whose model is shown
    int ServerGroup = 0;
    ::BaseAttr BaseAttr;
    int CurPKMode = 0;   // a `PKModeType`
    int SelfPK = 0;      // the player's own PK setting, sent back to the server with each change of the mode
    int CurPKState = 0;  // a `PKStateType`
    int TeleportFreeTime = 0;
    engine::Vec3 PathTarget;                       // destination of the last `MoveToPos`
    int ReviceHideLessTime = 0;                    // seconds left in the revival dialog
    static inline float LastNoteSwitchPKTime = 0;  // time of the last hint to change the PK mode, in real time

#define MODEL(Type, name) \
    ::Type& name() const { return *m##name; }
    EACH_PLAYER_MODEL(MODEL)
#undef MODEL

    void RegisterNetMsg();  // called after the choice of a role, just before the game is entered
    void UnregisterNetMsg();
    void ForgetLastRole();  // called before `RegisterNetMsg`: resets the models if they belong to another role

    // True when the server has loaded the player's data.
    bool DataIsInited() const { return mDataIsInited; }
    void SetDataInited() { mDataIsInited = true; }
    bool CanPlay() const;  // false, with an error in the log, until the player's identity and skills have arrived
    // True when the player has stepped into a portal within the last five seconds.
    bool IsInPortal() const;
    // True from then on until the player has changed maps, has left the portal, or was refused.
    bool AwaitsPortal() const { return m_isInPortal; }
    void SetIsInPortal(bool value);

    void OnUpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs);
    void OnShowChanged(int type, int value);

    std::int64_t GetCurrency(int type) const;  // `type` is a `CurrencyType`
    void SetCurrency(int type, std::int64_t num);
    std::int64_t GetCurrencyByStatType(int serverType) const;
#define CURRENCY(name, type)                                            \
    std::int64_t name() const { return mCurrency[CurrencyType::type]; } \
    void Set##name(std::int64_t value) { mCurrency[CurrencyType::type] = value; }
    EACH_CURRENCY(CURRENCY)
#undef CURRENCY

    // Model ids of the player's current look; 0 when there is none.
    int GetDressModelID() const;
    int GetWeaponModelID() const;
    int GetWingModelID() const;

    bool IsCanAttack(const VRN_COtherPlayer& player) const;
    void SendSetPKRuleRequest(int id);
    void SendUseAttrDanRequest(int type);
    static std::string GetPlayerName(std::string sname) { return sname; }

    // Walks to the point, across several maps if needed; map 0 is the current one. Returns false when the player
    // isn't on a map, or when the point is on the current map and blocked.
    bool MoveToPos(engine::Vec3 end, int mapId, int near);
    bool MovoToMap(int mapId);
    void StopMove();
    engine::Node* GetPlayer() const;  // null while the player is in no map

    static void Describe(engine::Class<PlayerData>& c);

private:
    void OnTeleportFreeTime(const MsgData_sTeleportFreeTime& msg);
    void OnInitData(const MsgData_sMeInfo& me);
    void OnInitWorldlevel(const MsgData_sWorldLevel& msg);
    void OnPowerChange(const MsgData_sModleFightChange& change);
    void OnSetPKRule(const MsgData_sSetPKRule& rule);
    void OnGameEventEnterScene() { mInit = true; }
    void OnCleanupUserData();

    void TakeLooks(const MsgData_sMeInfo& me);

    bool mDataIsInited = false;
    bool mIsTold = false;                    // the server has sent the player's identity
    bool mInit = false;                      // the player's actor has entered a map
    std::pair<int, std::int64_t> mModelsOf;  // the role that the models belong to: server, id
    std::int64_t mFightingRole = 0;          // the role whose auto-fight a lost connection has ended; 0: none
    bool m_isInPortal = false;
    double m_lastPortalTime = 0;
    std::array<std::int64_t, CurrencyType::CURRENCY_TYPE_NUMBER> mCurrency{};
#define MODEL(Type, name) std::unique_ptr<::Type> m##name;
    EACH_PLAYER_MODEL(MODEL)
#undef MODEL
    Listeners events_;
};
