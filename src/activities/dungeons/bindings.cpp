/*
 * Offers the classes that run the dungeons to scripts. FubenTimeDown and ResLevelData each bring
 * their own Describe, while RegisterDungeons begins FubenMsgMgr itself and lets DescribeFlows fill
 * it in. The same registry then goes on to RegisterDungeonModels, so that one call covers the
 * flows and the models.
 */
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/fuben_time_down.h"
#include "activities/dungeons/res_level_data.h"
#include "features/described.h"
#include "messages/dungeons.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"

void FubenTimeDown::Describe(engine::Class<FubenTimeDown>& c) {
    c.Name("FubenTimeDown").Base<engine::Component>();
    c.StaticField("instance", &FubenTimeDown::instance);
    // MEMBERS offers members under their C++ names, so renaming one of them also changes what
    // scripts have to write.
    MEMBERS(c, Field, delTime, bStart, list);
    MEMBERS(c, Method, LoadModel);
}

void ResLevelData::Describe(engine::Class<ResLevelData>& c) {
    using R = ResLevelData;
    c.Name("ResLevelData");
    MEMBERS(c, Field, FirstTime);
    // These lines give scripts names without the C++ prefix. InitShowUI is the one among them
    // without kRead, so scripts can set it too.
    c.Field("InitShowUI", &R::mInitShowUI);
    c.Field("IsInit", &R::mIsInit, engine::kRead);
    c.Field("VeilList", &R::mVeilList, engine::kRead);
    c.Field("StageInfo", &R::mStageInfo, engine::kRead);
    c.Field("CurID", &R::mCurID, engine::kRead);
    c.Field("EnterTime", &R::m_EnterTime, engine::kRead);
    MEMBERS(c, Method, RegisterNetMsg, InitConfig, GetChapterNumber, GetChapterBuyNumber, SubChapterNumber,
            AddChapterBuyNumber, GetStageInfo, GetMainConfig, GetChapterConfig, GetOpenCond, GetCurStageLv,
            RefreshCurStageLv, GetCfgAllNum, GetAllNum, MainRedMark, SendInitRequest, SendFightRequest,
            SendQuitRequest, SendSweepRequest, SendBuyNumberRequest);
}

namespace {

void DescribeFlows(engine::Class<FubenMsgMgr> c) {
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, StaticField, bLoadFirstUI);
    MEMBERS(c, Field, FbType, FirstEnter, curFbId, curTime, fabaoInfo, rideInfo, monsterList, questRsp,
            resultDateTime);
    // Read-only, unlike the fields listed above it.
    c.Field("EnterTime", &FubenMsgMgr::m_EnterTime, engine::kRead);
    MEMBERS(c, Method, GetGroupInfo, GetFabaoTopInfo, AddMonster);
    MEMBERS(c, Method, Send_CS_DungeonGroup, Send_CS_LingShouMuDiInfo, Send_CS_ResetLingShouMuDi,
            Send_CS_ChallLingShouMuDi, Send_CS_ScanLingShouMuDi, Send_CS_LingShouMuDiQuit,
            Send_CS_HunLingXianYuInfo, Send_CS_ResetHunLingXianYu, Send_CS_ChallHunLingXianYu,
            Send_CS_ScanHunLingXianYu, Send_CS_HunLingXianYuQuit, Send_CS_HunLingXianYuGetAward,
            Send_CS_EnterDungeonQuest, Send_CS_QuitDungeonQuest);
    // Similar names are separate handlers here: OnLingShouMuDiReset and OnResetLingShouMuDi both
    // have to stay in the list.
    LISTENERS(c, OnGroupUpdate, OnLingShouMuDiInfo, OnChallLingShouMuDi, OnChallLingShouMuDiResult,
              OnLingShouMuDiReset, OnLingShouMuDiSwap, OnHunlingXianYuInfo, OnChallHunLingXianYu,
              OnEnterDungeonResult, OnDungeonQuestUpdate, OnResetLingShouMuDi, OnResetHunLingXianYu);
    // No handler stands both here and among the listeners above.
    IGNORED(c, OnLingShouMuDiQuit, OnLingShouMuDiGetAward, OnChallHunLingXianYuResult, OnHunLingXianYuQuit,
            OnHunLingXianYuGetAward, OnHunLingXianYuMonsterInfo, OnScanLingShouMuDiResult,
            OnScanHunLingXianYuResult);
}

}  // namespace

void RegisterDungeonModels(engine::Registry& registry);  // bindings_models.cpp

void RegisterDungeons(engine::Registry& registry) {
    DescribeFlows(registry.Begin<FubenMsgMgr>("FubenMsgMgr"));
    registry.Add<FubenTimeDown>();
    registry.Add<ResLevelData>();
    RegisterDungeonModels(registry);
}
