/*
 * Makes the growth models available to scripts. Each Describe function sets a model's script name
 * and lists what scripts may reach: fields, properties, methods and requests to be sent.
 * RegisterGrowth then fills the registry, starting with number types, going on to plain records
 * and ending with the models themselves. Nothing here keeps state of its own; calls go to the
 * models or to the Asks templates.
 */
#include <optional>

#include "engine/objects/class.h"
#include "features/described.h"
#include "features/fields.h"
#include "features/growth/function_data.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/nei_gongin_data_mgr.h"
#include "features/growth/numbers.h"
#include "features/growth/perfusion_mgr.h"
#include "features/growth/ride_data.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/shield_mgr.h"
#include "features/growth/title_mgr.h"
#include "features/growth/tranform_mgr.h"
#include "features/growth/treasure_mgr.h"
#include "handlers/ask.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/dungeons.h"
#include "messages/growth.h"
#include "messages/magic_keys.h"
#include "messages/scene.h"

using engine::Class;

void RideData::Describe(Class<RideData>& c) {
    c.Name("RideData");
    MEMBERS(c, ReadOnly, Stage, StarProgress, PillNum, PillNumPercent, RideID, UpLevelNum, FeatureRides);
    MEMBERS(c, Field, RideState, Power);
    MEMBERS(c, Property, IsCanAdvance);
    MEMBERS(c, Method, RegisterNetMsg, GetFeatureRideInfo, SendChangeRideStateRequest, OnInitData, OnAddRide);
    MEMBERS(c, Static, CheckMountDistance, TriggerEventRideInfo, TriggerEventRideStageChange,
            TriggerEventRideUseAttrDan, TriggerEventLevelUp, TriggerEventChangeID);
    // Requests like these aren't members of the model: each binds an instance of Asks for one
    // message type, with the types of the script's arguments after it. The script name is separate
    // text, so renaming the message type doesn't affect scripts, but changing the text does.
    c.Method("SendLevelUpRequest", &Asks<MsgData_cRideLvlUp, int, int>);
    c.Method("SendChangeRideRequest", &Asks<MsgData_cChangeRide, int>);
}

void TranformMgr::Describe(Class<TranformMgr>& c) {
    // The only class here that is described with a base. As a component it belongs to an object,
    // and so it has no Instance to offer.
    c.Name("TranformMgr").Base<engine::Component>();
    MEMBERS(c, Property, IsMorphing, MorphModelID, Scale, MorphTime);
    MEMBERS(c, Method, IsInMorph, GetMorphWeaponScale, OnChangeBegin, OnChangeEnd, DoMorphingFinish, PreLoad);
    c.Method("SetInMorph", &TranformMgr::SetInMorph, {-1});  // -1: a morph that no row describes
}

void MagicKeyDataMgr::Describe(Class<MagicKeyDataMgr>& c) {
    using M = MagicKeyDataMgr;
    c.Name("MagicKeyDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, Power, MagicKeyInfo, GodInfosList, WashMaker);
    MEMBERS(c, Method, ResisterMsg, GetMagicKeyInfo, GetGodInfosList, GetGodInfoListById, GetGodInfoListNumById,
            GetGodInfoListByMagicKey, GetWashMaker, GetMasterMagicKey, GetMasterMagicKeyStar,
            GetUseMagicKeySkillID, GetMagickeySkillID, GetMagickeyModel, GetMagickeyModelByStar,
            GetMagickeyModelScale, UpdateMagickeyInfo, AddGodInfoList, UpdateMagicKeyWashInfo);
    // The macro takes the address of each name, so each must be a member function of
    // MagicKeyDataMgr. IGNORED uses only the text of its name, so OnMagicKeyInsetSkill needs no
    // such member.
    LISTENERS(c, OnUpdateMagicKeyInfo, OnReturnMagicKeyGodInfos, OnMagicKeyWashInfo, OnAutoMseMagicKeySkill,
              OnUseMagicKeySkill);
    IGNORED(c, OnMagicKeyInsetSkill);
    // The name is overloaded, and a bare member pointer would be ambiguous; the cast picks one
    // version. Both go under the same script name and differ only in taking one or two ints.
    c.Method("GetMagickeyName", static_cast<std::string (M::*)(int)>(&M::GetMagickeyName));
    c.Method("GetMagickeyName", static_cast<std::string (M::*)(int, int)>(&M::GetMagickeyName));
}

void TitleMgr::Describe(Class<TitleMgr>& c) {
    c.Name("TitleMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, Power, info, SendType, SendStartVital, SendEndVital, curContValue);
    MEMBERS(c, Method, GetCurLordText, GetCurVitalityCount, IsRewardGet, Send_CS_GuanZhiLevelUp, SendMsg);
    // The lambda settles the signature that scripts see: one int, and a result returned by value
    // even if the method gives a reference.
    c.Method("GetTitleTable", [](TitleMgr& titles, int id) { return titles.GetTitleTable(id); });
    // Without types after the message, the request takes no arguments from the script, whereas the
    // last one below takes an int.
    c.Method("Send_CS_ContValue", &Asks<MsgData_cInterServiceContValue>);
    c.Method("Send_CS_GuanZhiInfo", &Asks<MsgData_cGuanZhiInfo>);
    c.Method("Send_CS_HuoYueReward", &Asks<MsgData_cHuoYueReward, int>);
}

void TreasureMgr::Describe(Class<TreasureMgr>& c) {
    c.Name("TreasureMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, Power);
    MEMBERS(c, Method, GetCurMsg, GetCurMapInfo, IsHaveSubmitItem, Send_CS_ZhenBaoGeSubmit);
    c.Method("GetTitleTable", [](TreasureMgr& treasures, int id) { return treasures.GetTitleTable(id); });
    c.Method("Send_CS_ZhenBaoGeSpeItem", &Asks<MsgData_cZhenBaoGeSpeItem, int, int>);
}

void ShenBingMgr::Describe(Class<ShenBingMgr>& c) {
    c.Name("ShenBingMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, Power, info);
    MEMBERS(c, Static, SerialMaker, ParseUnitOfByte);
    // The manager parameter has no name because the lookup doesn't use it. It is there so that
    // scripts can call this as a method of the manager; ShieldMgr does the same for its model
    // lookup.
    c.Method("GetShenBingModelId", [](ShenBingMgr&, int id) { return GetShenBingModelId(id); });
    c.Method("GetShenBingSkinModelID", [](ShenBingMgr&, int id) { return GetShenBingSkinModelID(id); });
    c.Method("Send_CS_MagicWeaponLevelUp", &Asks<MsgData_cMagicWeaponLevelUp, int>);
    c.Method("Send_CS_MagicWeaponChangeModel", &Asks<MsgData_cMagicWeaponChangeModel, int>);
}

void ShieldMgr::Describe(Class<ShieldMgr>& c) {
    c.Name("ShieldMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, Power, info, curId);
    MEMBERS(c, Method, ReSet);
    c.Method("GetShieldModelId", [](ShieldMgr&, int id) { return GetShieldModelId(id); });
    c.Method("Send_CS_PiFengLevelUp", &Asks<MsgData_cPiFengLevelUp, int, int>);
    c.Method("Send_CS_PiFengChangeModel", &Asks<MsgData_cPiFengChangeModel, int>);
}

void PerfusionMgr::Describe(Class<PerfusionMgr>& c) {
    c.Name("PerfusionMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, typeValues);
    MEMBERS(c, Method, GetEnumTypeValue);
    c.Method("SendUseAttrDanRequest", &Asks<MsgData_cUseAttrDan, int>);
}

void NeiGonginDataMgr::Describe(Class<NeiGonginDataMgr>& c) {
    c.Name("NeiGonginDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, Info, Power);
    MEMBERS(c, Method, ResisterMsg, GetInfo, GetID, UpdateInfo);
}

void FunctionData::Describe(Class<FunctionData>& c) {
    c.Name("FunctionData");
    MEMBERS(c, Field, functionOpenTime);
    MEMBERS(c, Property, NextOpenFunc);
    MEMBERS(c, Method, RegisterNetMsg, UnregisterNetMsg, OnInit, OnFunctionOpen, IsFunctionOpen);
}

void RegisterGrowth(engine::Registry& registry) {
// Has to be defined before the include, which reads the list under this name. The included text is
// expanded inside this function, so it can use `registry`.
#define NUMBERS "features/growth/numbers.def"
#include "core/describe_numbers.inc"
    // Gives the same constants to scripts under a second name. The result of Find is used without
    // a check, so AttrDanType must be in the registry before this line runs.
    registry.Begin<AttrDanEnumType>("AttrDanEnumType").Data().constants = registry.Find("AttrDanType")->constants;

    // Record takes the fields from the type's own field list, so a field added there needs no line
    // here.
    registry.Begin<cMagickeyinfo>("cMagickeyinfo").Record();
    registry.Begin<cGodInfosList>("cGodInfosList").Record();
    registry.Begin<WashMaker>("WashMaker").Record();
    registry.Begin<NeiGonginset>("NeiGonginset").Record();
    // Scripts can create this record themselves, and it is held by a shared pointer from the
    // start. SetInfo leaves the id alone: a ride made with (7, 100, 2) and then given SetInfo(50,
    // 3) still has RideID 7, with Time 50 and Level 3.
    registry.Begin<FeatureRideInfo>("FeatureRideInfo")
        .Record()
        .Constructor([](int id, std::int64_t time, int level) {
            const auto ride = std::make_shared<FeatureRideInfo>();
            ride->RideID = id;
            ride->Time = time;
            ride->Level = level;
            return ride;
        })
        .Method("SetInfo", [](FeatureRideInfo& ride, std::int64_t time, int level) {
            ride.Time = time;
            ride.Level = level;
        });

    // The classes added here are those with a Describe function above. A new model needs both,
    // while a plain record is described in place with Begin.
    registry.Add<RideData>();
    registry.Add<TranformMgr>();
    registry.Add<MagicKeyDataMgr>();
    registry.Add<TitleMgr>();
    registry.Add<TreasureMgr>();
    registry.Add<ShenBingMgr>();
    registry.Add<ShieldMgr>();
    registry.Add<PerfusionMgr>();
    registry.Add<NeiGonginDataMgr>();
    registry.Add<FunctionData>();
}
