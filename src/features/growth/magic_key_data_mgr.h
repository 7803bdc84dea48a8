#pragma once
#include <map>
#include <string>
#include <vector>

#include "features/fields.h"
#include "features/leftovers.h"
#include "script/config/row_getter.h"

struct MsgData_sGodInfosList;
struct MsgData_sMagicKeyWashInfo;
struct MsgData_sMagickeyinfo;
struct MsgData_sReturnMagicKeyGodInfos;
struct MsgData_sUpdateMagicKeyInfo;
struct MsgData_sWashMakeresult;

// A magic key that the player owns.
struct cMagickeyinfo : engine::Shared {
    // guid: uid of the key's item; magickeyID: its configuration; AttrType n and AttrValue n are one attribute.
    FIELDS((guid, i64), (magickeyID, i32), (wuxing, i32), (level, i32), (totalExp, f64), (starCount, i32),
           (starProgress, i32), (passiveskill1, i32), (passiveskill2, i32), (passiveskill3, i32),
           (passiveskill4, i32), (passiveskill5, i32), (passiveskill6, i32), (passiveskill7, i32),
           (passiveskill8, i32), (passiveskill9, i32), (passiveskill10, i32), (passiveskill11, i32),
           (passiveskill12, i32), (awakeCount, i32), (feisheng, i32), (feishengext, i32), (activeSkillID, i32),
           (FightPower, i32), (AttrType, std::array<i32, 3>), (AttrValue, std::array<i32, 3>))
};

// A god's soul in a magic key.
struct cGodInfosList : engine::Shared {
    // guid: uid of the soul's item; id: its configuration; magicGuid: the magic key that contains it.
    FIELDS((guid, i64), (wuxing, i32), (id, i32), (magicGuid, i64))
};

// The current and the highest wash value (result of re-rolling attributes) for one make order of magic keys.
struct WashMaker : engine::Shared {
    FIELDS((MagicKeyMakeOrder, i32), (MagicKeyWashValue, i32), (MagicKeyMaxWashValue, i32))
};

// The local player's magic keys. Those in the bag for magic keys are equipped. The key in its first slot is shown.
class MagicKeyDataMgr : public RoleModel {
public:
    MagicKeyDataMgr();
    static MagicKeyDataMgr* Instance();  // the instance of PlayerData

    int Power = 0;
    std::map<i64, std::shared_ptr<cMagickeyinfo>> MagicKeyInfo;
    std::map<i64, std::shared_ptr<cGodInfosList>> GodInfosList;
    std::vector<std::shared_ptr<::WashMaker>> WashMaker;

    void ResisterMsg();

    std::shared_ptr<cMagickeyinfo> GetMagicKeyInfo(i64 guid) const;
    std::shared_ptr<cGodInfosList> GetGodInfosList(i64 guid) const;
    std::shared_ptr<cGodInfosList> GetGodInfoListById(int id) const;
    int GetGodInfoListNumById(int id) const;
    std::shared_ptr<cGodInfosList> GetGodInfoListByMagicKey(i64 guid) const;
    std::shared_ptr<::WashMaker> GetWashMaker() const { return WashMaker.empty() ? nullptr : WashMaker.front(); }
    int GetMasterMagicKey() const;      // configuration of the shown key, or 0
    int GetMasterMagicKeyStar() const;  // stars of the shown key, or 0
    int GetUseMagicKeySkillID();        // ready skill of an equipped key with the highest priority, or 0

    // These take the configuration id of a magic key.
    int GetMagickeySkillID(int id) { return row(id).GetOr<int>("baseSkillID"); }
    int GetMagickeyModel(int id) { return row(id).GetOr<int>("model"); }
    int GetMagickeyModelByStar(int id, int star);
    double GetMagickeyModelScale(int id) { return row(id).GetOr<double>("scale", 1); }
    std::string GetMagickeyName(int id) { return row(id).GetOr<std::string>("nameIcon"); }
    std::string GetMagickeyName(int id, int star);

    void UpdateMagickeyInfo(const MsgData_sMagickeyinfo& key);
    void AddGodInfoList(const MsgData_sGodInfosList& soul);
    void UpdateMagicKeyWashInfo(const MsgData_sWashMakeresult& wash);

    void OnUpdateMagicKeyInfo(const MsgData_sUpdateMagicKeyInfo& keys);
    void OnReturnMagicKeyGodInfos(const MsgData_sReturnMagicKeyGodInfos& souls);
    void OnMagicKeyWashInfo(const MsgData_sMagicKeyWashInfo& washes);
    void OnAutoMseMagicKeySkill();
    void OnUseMagicKeySkill(EventArg event);  // shows the magic key of the actor that used the skill

    static void Describe(engine::Class<MagicKeyDataMgr>& c);

private:
    std::shared_ptr<cMagickeyinfo> Shown() const;

    RowGetter row{"ConfigData.MagicKeyConfig.GetMagicKeyDataNewCfg"};
    Leftovers leftovers_;
};
