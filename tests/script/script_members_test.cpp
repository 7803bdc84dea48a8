#include <sstream>

#include "engine/objects/class.h"
#include "kit/world.h"

namespace {

// What the scripts rely on: "name" reads without a call, "name=" can be written, too, "name()" is called.
struct Members {
    const char* name;
    const char* ofObjects;
    const char* ofClass;  // need no object
};
constexpr Members kScriptsUse[] = {
    // ---- the hub, events, log, settings and tools
    {"CoreEntry", "",
     "CoreRootObj gEventMgr gLogMgr= gTimeMgr= Helper gGameMgr= gAutoAIMgr gActorMgr gEntityMgr gSceneLoader "
     "gBuffMgr "
     "gCameraMgr= gAudioMgr gGameDBMgr gSkillMgr= gBaseTool gMainPanelMgr gLuaMgr gResLoader gSceneObjMgr "
     "gSceneMgr "
     "gMorphMgr gObjPoolMgr= gGameObjPoolMgr gBehaviourTreeSystem= netMgr gUIAdapterInfo SoundEffectMgr "
     "gMonsterPoolMgr gJoystickMgr gMainHandler gPlayerDisplayerMgr gAutoPathFindMgr m_bInitUI= m_bUseDistort= "
     "m_bUseExEff= mAutoTarget= GameStart= g_CurrentSceneMusic= cfg_bMusicToggle= cfg_bEaxToggle= "
     "cfg_bQualityToggle= cfg_bPushToggles= cfg_bModelShowToggle= lastLoadSceneCompleteTime= bMusicToggle= "
     "bModelShow= bLoadSceneComplete= InFightScene= gCurrentMapDesc= LastMainCameraObject= CoreInit() InitUI() "
     "GetInitUI() enterFight() leaveFight() SetFrameRate() SetUIFrameRate() SetBattleFrameRate() IsMobaGamePlay() "
     "RecordMainCameraObject() GetMainCamera()"},
    {"EventMgr", "AddListener() RemoveListener() TriggerEvent() TriggerEventThread() OnLoadSceneRecycle()", ""},
    {"EventMgr.EventNode", "function= functionLua= removeOnLoadScene= IsEqual() Dispose()", ""},
    {"EventParameter",
     "intParameter= intParameter1= intParameter2= longParameter= longParameter1= longParameter2= stringParameter= "
     "floatParameter= goParameter= goParameter1= msgParameter= objParameter= objParameter1= objParameter2= "
     "autoRecycle= Reset()",
     "Get() Cache()"},
    {"LogMgr", "",
     "isDebug GMSwitch= DebugInfo= ShowAILog= EnableLog= init() LoginInit() SetLogSwitch() Log() LogWarning() "
     "LogError() LogAI() ErrorLog() WarningLog() DebugLog() WriteLog() SaveStackTrace() ConsoleLog() "
     "ConsoleError() "
     "ConsoleWarning() ThreadLog() StartSaveLog() StopSaveLog() LogCallback() GetLosShow()"},
    {"CommonSetting", "ReLoadClientSettingData() GetBoolValue() GetIntValue() GetFloatValue() GetStringValue()",
     "Instance"},
    {"UpSetting", "ReLoadClientSettingData() GetBoolValue() GetIntValue() GetFloatValue() GetStringValue()",
     "Instance"},
    {"SettingMgr",
     "PicSetting= ActorDisplayNum= ScreenWidth= ScreenHeight= SetScreenResolution() setDesignContentScale() "
     "GetPhoneQuality()",
     "Instance"},
    {"PlayerUtil", "",
     "CurRoleID GetRoleKey() HasKey() DeleteKey() GetFloat() GetInt() GetBool() GetString() SetFloat() SetInt() "
     "SetBool() SetString() Save() DeleteAll()"},
    {"CommonTools", "",
     "codeKey= luaKey= textEncode= TextDecode() BytesToString() BytesToString2() StringToBytes() StringToBytes2() "
     "DeepFindChild() FindComponentInParentDeepSearch() CleanUpChild() HideChild() SetActiveEx() "
     "SetRenderActive() "
     "SetSubRenderActive() IsRenderActive() LocalPosZToZero() AddCanvasGroup() SetCanvasGroupState() SetLayer() "
     "SetlayerUI() IsUIActive() SetTag() SetTagActive() IsNull() ShowAssetLoadInfo() GetDefaultModelId() "
     "GetDefaultModelPath() CanCollectByNumLimit() GetDebugTraceback() GetLuaGameEventName() GetMateName() "
     "TemplateIsReady() GetTemplateUnfinishAssetBundles() SceneIsReady() GetSceneUnfinishAssetBundles() "
     "GetABReadyNum() TopDownloadAsset() Md5Sum() AddPvpPostfix() LoadModel() LoadWeapon_PVP() LoadWeapon() "
     "LoadWing_PVP() LoadWing() SetMainLayer() SetStatuMaterial() AddSubChild() AddSubChildEx() "
     "RemoveSubChildEx() "
     "TemplateLoader() ScreenPointToLocalPoint() ServerPosToClient() ServerDirToClient() ServerValueToClient() "
     "GetTerrainHeight()"},
    {"VRN_BaseTool", "GetIntQueueValue()",
     "instance PointInFunXZ() IsPointInCircleXZ() IsPointInRectangleXZ() IsInTriangle() TriangleArea() "
     "IsCircleInRectangleXZ() GetDistanceInXZ() GetGroundPoint() IsGroundDown() IsAboveTheGround() "
     "GetLineReachablePos() GetWallHitPoint() GetMonsterHitPoint() GetActorRaycast() CanMoveToPos() IsWallPoint() "
     "FindChildTransform() SetPosition() SetLocalPosition() ResetTransform() CopyTransform() FormatColor() "
     "FromatColorComponent() CheckValid()"},
    {"FpsCaculate", "interval= lastTime= frames= fps=", ""},
    {"SceneObjectList", "objectList= GetObjectList()", ""},

    // ---- scripts and content
    {"LuaBehaviour", "GetPath() GetEnvTable() Index LuaPath= Injections= mCellCallBack=", ""},
    {"LocalizeDocument", "ID= Param=", "PARAM_SP_CHAR= mGetDocCall= GetDoc()"},
    {"ABCommon", "",
     "NewPkgVersion= RootUrlVersion= RootUrlVersionFileName= ForceVersionFileName= IsEnableCDNFlag= "
     "CDNFlagContent= "
     "RootUrlCDNFlagFileName= StreamPath= RootUrl RemoteUrl ResVersion LocalVersionFilePath ForceVersionFilePath "
     "LocalVersion ForceVersion RootDir ABListPath LocalListPath WriteLocalVersion() WriteForceVersion() "
     "GetRandomUrl() GetAllDependencies() GetVersion()"},
    {"ABUpdateMgr",
     "BeginUpdate() OnDownLoadVersion() CompareFile() ConfirmUpdate() UpdateProgress() GetTotalDownloadSize() "
     "GetCurrentDownloadSize() GetTotalDownloadNum() GetCurrentDownloadNum() IsPause() SetPause() SetContinue() "
     "TopDownloadAsset()",
     "Instance"},
    {"ResLoader", "LoadResource() Load() LoadLevel() LoadSceneAsync() LoadSceneObjectAsync()", ""},
    {"AtlasManager", "GetSprite() UIGrey RTMaterial RemoveCache() ClearCache()",
     "Instance PATH_UI_GREY= PATH_RT_MATERIAL="},

    // ---- the server
    {"NetWriteBuffer",
     "buff= pos= Data Length Reset() WriteUInt8() WriteInt8() WriteUInt16() WriteInt16() WriteUInt32() "
     "WriteInt32() "
     "WriteUInt64() WriteInt64() WriteFloat() WriteDouble() WriteString() WriteBytes()",
     "CacheBuff"},
    {"NetReadBuffer",
     "buff= pos= maxpos= Init() Reset() ReadUInt8() ReadInt8() ReadUInt16() ReadInt16() ReadUInt32() ReadInt32() "
     "ReadUInt64() ReadInt64() ReadFloat() ReadDouble() ReadString() ReadBytes()",
     "CacheBuff"},
    {"ServerList",
     "LoadServerList() ServersList ServerGroup IsSuccess LoadLocalList() LoadRemoteList() ReadServerList() "
     "GetRemoteCallback()",
     "Instance"},
    {"ServerData", "id= show= state= name= ip= port= group= advice= param=", ""},
    {"GroupData", "id= name= show= param=", ""},
    {"NetLogicGame",
     "IsCrossLinking= connectGame() ConnectCross() connectGameCross() ConnectBackByCrossEnd() AddConnectCB() "
     "RemoveConnectCB() GetNowConnectHost() GetNowConnectPort() onConnectedGame() onConnectedCloseGame() "
     "onConnectedError() OnObjEnterScene() OnAcceptQuestResult()",
     "Instance str2Bytes()"},
    {"RoleMgr",
     "IsLogin= ExpiredTime Cookie AccountIDBytes AccountId ServerId ServerName= ServerTime ForBiddenTime GUID "
     "Exts "
     "RoleNum SelectIndex= AccountGuid RoleName RoleID= IsReqEnter= EnterTime= RoleInfoList IsUpMode Init() "
     "RegisterNetMsg() GE_LOGIN_MSG() GE_SC_ROLE_INFO() GE_SC_CREATE_ROLE() OnCookieUpdate() SendReqCreateRole() "
     "EnterGame() SendReqEnterGame() GetRoleInfo() GetRoleInfoByGuid() GetCurrRoleCreateTime() RecordLevel()",
     "Instance"},
    {"RoleData", "serverID= faction= RegisterNetMsg()", "Instance"},
    {"PlayerData",
     "ShenBingId= ReviceHideLessTime= BindGold= UnbindGold= BindMoney= UnbindMoney= HonorMoney= LingZhi= "
     "CrossScore= "
     "GloryPoints= TradeGold= Job= Wing ZhenFa Faction Dress Weapon FashionWing FashionDress FashionWeapon "
     "FashionState Footprints FaBao Name BaseAttr RoleID Icon ServerGroup PathTarget CurPKMode SelfPK CurPKState "
     "DataIsInited TeleportFreeTime= IsInPortal= RideData BagData BagDataLua SkillData ChatData TeamData "
     "GuildData "
     "FriendData FashionData ResLevelData Task Npc Dungeon EquipMgr MagicKeyDataMgr LevelFuBenDataMgr "
     "BossFuBenDataMgr ExpFuBenDataMgr NeiGonginDataMgr MailDataMgr SecretDuplDataMgr TreasureFuBenDataMgr "
     "StoneData "
     "mShenBingMgr mShieldMgr mPerfusionMgr mTongJiMgr mTitleMgr FuncData mTreasureMgr mDailyMgr RegisterNetMsg() "
     "UnregisterNetMsg() OnUpdateAttr() OnShowChanged() SetDataInited() OnGameEventEnterScene() "
     "OnCleanupUserData() "
     "SendSetPKRuleRequest() SendUseAttrDanRequest() GetCurrency() SetCurrency() GetCurrencyByStatType() "
     "GetDressModelID() GetWeaponModelID() GetWingModelID() GetWeddingID() IsCanAttack() MoveToPos() MovoToMap() "
     "StopMove() GetPlayer()",
     "Instance LastNoteSwitchPKTime= GetPlayerName()"},
    {"OtherPlayerData",
     "VIPState= RoleID mBasicInfo BasicInfo DetailInfo MountInfo BodyToolInfo Prof RideID RegisterNetMsg() "
     "SendInfoQueryRequest() GetEquipID() GetDressModelID() GetWeaponModelID() GetWingModelID() "
     "GetOtherEquipPosInfo()",
     "Instance"},

    // ---- actors
    {"ActorType", "",
     "AT_NONE AT_LOCAL_PLAYER AT_MONSTER AT_BOSS AT_NPC AT_PVP_PLAYER AT_TRAP AT_BROKED AT_NON_ATTACK AT_AVATAR "
     "AT_REMOTE_PLAYER AT_SCENE_BUFF AT_MECHANICS AT_PET AT_ROBOT"},
    {"CEntity",
     "resid= ConfigID= entityid= EntityID ServerID= mActorType= enterAction= IsSimple thisSceneObject "
     "SetPosition() "
     "GetPosition() HideBlobShadow() ShowBlobShadow() GetBlobShadow() StealthSelf() SetMaterialShader() "
     "SetMaterialColor() Init() UnInit() Recover() NavigateTo() GetSelTarget() DoDamage() GetBoxColliderSize() "
     "GetCollider() GetColliderRadius() SetSpeed() HideSelf() ShowSelf() ForceToRevive() ForceToRebirth() "
     "RecycleObj()",
     ""},
    {"CActorObject",
     // its parts and numbers
     "curHp= maxHp= mBaseAttr= Health AudioSource1 AudioSourceBody curCastSkillID= curBeHitSkillID "
     "IsRecoverHealth "
     "NormaAttackNum hitActorObject= ModelConfig IsInQiJue() SetQiJue() damageBebitParam dizzyParam limitParam "
     "sheepParam fearParam gEventMgr behitState mActorBase BelongType= BelongID= Faction= TeamType= "
     "IsUpperAndBasePart= UpperPart= BasePart= bHitTurn BodyType InInFight IsInAttack IsRiding IsWing "
     "IgnoredGravityMotion= CanBeControlledByInput= CanBeControlledByInputFromNormalAttack= IsMainPlayer() "
     "IsActorEndure() IsUseServerDeath() AutoPathFind= Visiable= IsRideAni= FootPrint= IsGod= "
     // core
     "UpdatePetAttr() UpdateAttr() OnUpdateOtherAttr() SelectTarget() AutoSelTarget() SetTarget() SetMoveSpeed() "
     "MoveToActor() MoveToPos() GetRestPathPos() CanArrived() MoveToDir() StopMove() GetSpeed() StartRevive() "
     "StopRevive() IsCanAttack() OnSelectTarget() SetVisiable() SetInvisiable() GetDeathDuration() ReqRideHorse() "
     "ChangePKStatus() OnExitState() LoadFootPrint() LoadFootPrintEffect() RecoverCollider() GetChildTransform() "
     "GetChestSocket() GetCenterSocket() CheckNormalAttackNum() GetBehaviorDeltaTime() OnPostInit() "
     "InitRigidbody() "
     // states and moves
     "RequestChangeState() ChangeState() VRN_EnterState() GetActorState() TestCanDo() CanChangeState() CanMove() "
     "StateMove() mActorState curActorState GetCurState() GetCurStateToNumber() IsDeath() IsNonControl FaceTo() "
     "ProcessMoveDirWhenCannotMove() SetServerPosition() OnChangeDir() "
     // clips and sounds
     "PlayAction() StopAction() StopAll() IsPlayingAction() GetActionLength() SetActionSpeed() "
     "SetSkillActionSpeed() "
     "SetActionTime() IsHadAction() GetLeftActionTime() GetCurActionTime() GetCurPlayAction() PlaySound() "
     "PlaySound2() StopSound() StopSound2() IsPlayingSound() "
     // relations
     "IsSameCamp() IsSkillAim() IsAimActorType() CheckBelong() SetBuffDamageReduction() SetBuffDamageReduction0() "
     "SetBuffDuelActor() SetBuffDuelActorNull() SetBuffDamageTransfer() SetBuffDamageTransferNull() "
     "UpdateAutoState() "
     "SetAutostate() Recover() ClearAllSkillCD() ActRevive() "
     // casts
     "OnRunToAttack() OnCastSkill() CanCastSkill() CheckSkillTarget() CheckSkillChange() ChooseSkillTarget() "
     "DelayCastSkill() CastAnySkill() RunForAttack() SkillEnd() BreakSkillWhenAttack() BreakSkillWhenHit() "
     "OnShowSkillScope() OnHideSkillScope() GetAttackObj() GetSelTargetID() GetCurSkillDesc() IsHadLearnSkill() "
     "GetSkillAttackDist() IsInEndure() ComposeSkillCanCastSkill() CanChangeAttack() GetTargetFromSelector() "
     "SelectNpc() TurnAround() OnAttachAnimation() "
     // hits
     "OnSkillBeHit() OnDamage() DoSuck() DoBonce() OnHitBack() OnDead() Suicide() OnPlayBehitEfx() GetEffect() "
     "GetBehitEfxTransform() GetBehitEfxPosition() PreloadCommonObj() RecoverHealth() ResetRecoverHealth() "
     "SetBrightenShader() CancelBrightenShader() SetBrightenColor() CancleBrightenColor() ChangeShader() "
     "AddShader() "
     "RemoveShader() CancelCollider() IsHitDownState() GetOwnObject() ResetBehit() PlayRigidbodyDeath() "
     // control
     "OnEnterDizzy() OnEnterLimit() OnEnterSheep() OnEnterFear() SetTimerStateParam() OnResetTimerState() "
     "OnEnterDisarm() DisarmExitState() OnEnterCharm() CharmExitState() OnStealthState() IsInStealthState() "
     "CheckIfBossNotQiJue() CheckIfNotBossOrInQijue() "
     // cooldowns
     "IsInCoolDownTime() IsInClientCoolDownTime() QuerySkillCDOverTime() GetSkillCDBegin() SetCoolDownTime() "
     "GetSkillCDTime() SetShareCoolDownTime() IsInShareCDTime() QueryShareCDOverTime() UpdateShareCDOverTime() "
     "GetShareSkillCDBegin() GetShareSkillCDTime() "
     // buffs
     "GetBufflist() GetBuff() GetBuffWithCfgId() Addbuff() AddbuffWithTempParameter() SetFlyText() UpdateBuff() "
     "RemoveBuff() RemoveSpecialTypeBuff() ReplaceBuffWithType() ResetBuffState() BuffOnDie() BuffOnStealth() "
     "ClearBuff() "
     // curves and input
     "UseCurveData1() UseCurveData2() UseCurveData3() UseCurveData() ExitAnimationCurveMove() "
     "GetAnimationCurveLength() IsCanCurveMove() CanotCurveMove() CanCurveMove() GetNormalAttack() "
     "SwitchNormalAttack() GetNextNormalAttack() AddLimitParam() RemoveLimiParam() ForbidToUseSkill() "
     "AllowToUseSkill() ReqirueCanNotBeControlledByInput() ReleaseCanNotBeControlledByInput() "
     "ReqirueCanNotBeControlledByInputFromNormalAttack() ReleaseCanNotBeControlledByInputFromNormalAttack() "
     "SetBehaviorPause() "
     // looks
     "IsLocalPlayer() ShowEffect() HideEffect() ShowHorse() HideHorse() ShowWing() HideWing() ShowMagic() "
     "HideMagic() "
     "SetToRecycle() SetToRecycleDelay() BeginRecycleSelf() EndRecycleSelf() HideBody() ShowBody() "
     "DisableInWorld() "
     "EnableInWorld() DisableAttachingEffect() EnableAttachingEffect() FallDown() DobehitedFly() FuckHorse() "
     "LoadMount() GetUpHorse() GetDownHorse() IsShowAnimation() DoRideAnimation() ResetRideAnimation() MountRun() "
     "SetShadow() ChangeWeapon() PlayWeaponAction() ChangeWing() ChangeClothes() ChangeFaBao() ChangeLord() "
     "ChangeMinglun() ChangeZhenFa() FootPrintStye() ChangeHeroTitle() ChangeFaction() ChangeMonsterBelong()",
     "MinChangeInterval BehitBrightenMaterial GetSkinnedMeshRenderer() SetBones() MeterialSet() "
     "GetMateialSetting() "
     "RecursiveFindChild()"},
    {"CPlayerObject",
     "m_bWuDi= m_EditTest= m_bUseAI= m_CancelPlayerTargetDis= m_CancelMonsterTargetDis= m_SkillSelectDis= "
     "AUTO_PLAYER_TIME= m_auto_player_time= LoadIndex= SkillBindsDict= NavGate= PlayerAgent RideClip RunClip "
     "setMainPlayer() InitAutoMove() setAutoMove() MoveToPos() PlayerMoveToDir() PlayerStopMove() ShowMoveArrow() "
     "HideMoveArrow() InitPlayerPVPAgent() NeedAIMode() OnAccelerator() setAudioListenerEnabled() "
     "UpdateSelectTarget() GetNearestActor() FindTarget() AutoCancelTarget() CheckSkillTarget() ReBindSkill() "
     "RebindSkillButton() DoRevive() StartRide() ShowEquipChange() OnLevelUp() OnChangeGrphicQuality() "
     "OnSceneloaded() ShowEnterEfx() HideTaskEffect() OnTaskFinish() PlayerRunSound()",
     "EqupChangeEffect= IsInDungeon()"},
    {"VRN_COtherPlayer",
     "SkillBindsDict= LoadIndex= IsShowSkill NavGate= PKStatus InitAttr() InitPlayerPVPAgent() ShowModel() "
     "HideModel() HideModelEffect() ShowSkill() HideSkill() DoRevive() NeedAIMode() OnAccelerator() "
     "AutoCancelTarget() OnChangeGrphicQuality()",
     ""},
    {"CPetObject",
     "PetConfig= Starlevel= NavGate= VRN_PetAgent SetMaster() InitSpeed() InitPetAgent() NeedAIMode()", ""},
    {"CNpcObject",
     "LoadIndex= NPCType NavGate= PlayerAgent setAutoMove() InitAutoMove() UpdateSelectTarget() GetSelTarget() "
     "AutoSelTarget() AutoCancelTarget() DoRevive() NeedAIMode()",
     ""},
    {"CMonsterObject", "MonsterConfig ColliderType InitAttr() IsBoss()", ""},
    {"PLAYER_AUTO_STATE", "", "M_PLAYER_AUTO_TASK M_PLAYER_AUTO_GUAJI"},
    {"BaseAttr",
     "WorldLevel= Prof= Gender= VIPLevel= Level= Exp= PKValue= Power= Attack= Defence= MaxHP= CurHP= Hit= Dodge= "
     "Crit= Toughness= CritRatio= CritRatioDecrease= DefenceIgnore= Impale= ParryProb= ParryValue= "
     "DamageIncrease= "
     "DamageDecrease= Vertigo= DefVertigo= Palsy= PalsyResist= Speed= ShenWei= HuiXinRatio= HuiXinDamage= "
     "JingJieLevel= JingJieExp= Cross1v1Stage= Cross1v1Score= WorldLevelExpAdd Name= MateName Lord= GuildName= "
     "TeamID= GuildID= GroupId Wing= Dress= EquipStarMin= Weapon= FashionWing= FashionWeapon= FashionDress= "
     "FashionState= ShenBing= Footprints= HeroTitle= ZhenFa= Faction= LordSuitId= WeddingId= FaBao= "
     "TransferLevel= "
     "MinglunID= Attrs GetBasicAttrValue() SetBasicAttrValue() AddBasicAttrValue() ClearBasicAttr() GetUnitBit() "
     "SetUnitBit() InitMonsterAttr() InitOtherPlayerAttr() InitFromPlayerData()",
     "GetBasicAttrName() GetBasicAttrTypeFromStatType() GetTransferLevel() GetTransferSkillLv() "
     "GetTransferSkillID() "
     "GetMinglunModelID() SendActivityEnter()"},
    {"IActorState",
     "m_state= m_actor= CurParam= IsNonControl OnEnter() FrameUpdate() OnExit() CanMove() OnMove() CanShowSelf() "
     "CanChangeState() Reset() IsEndure() IsDeathEnd()",
     ""},
    {"StateParameter",
     "state= bParam= IsHitBack= skillID= AttackActor= HitActor= isComposeSkill= composeSkillDesc= animInStory= "
     "EntityObj=",
     "ANI_NAME_RUN ANI_NAME_RUN_ATTACK ANI_NAME_STAND ANI_NAME_STAND_ATTACK ANI_NAME_MOUNT_RUN "
     "ANI_NAME_MOUNT_STAND "
     "ANI_NAME_FLY_RUN ANI_NAME_FLY_STAND ANI_NAME_MOUNT_BEHIT ANI_NAME_FLY_BEHIT ANI_NAME_DIE ANI_SWITCH_LEAVE "
     "ANI_SWITCH_ENTER ANI_NAME_MOUNT_UP ANI_NAME_MOUNT_DOWN"},
    {"PKModeType", "",
     "PK_MODE_PEACE PK_MODE_TEAM PK_MODE_GUILD PK_MODE_SERVER PK_MODE_CAMP PK_MODE_EVIL PK_MODE_ALL "
     "PK_MODE_CUSTOM "
     "PK_MODE_ALLY"},
    {"OtherPlayerInfoType", "",
     "INFO_TYPE_BASIC INFO_TYPE_DETAIL INFO_TYPE_MOUNT INFO_TYPE_WUHUN INFO_TYPE_EQUIP INFO_TYPE_EQUIP_POS "
     "INFO_TYPE_SUPER_HOLE INFO_TYPE_BODY_TOOL INFO_TYPE_LZ INFO_TYPE_SB INFO_TYPE_EQUIP_NEW"},

    // ---- maps
    {"ActorObjectMgr",
     "MainPlayer= AddActorObj() GetActorByServerID() GetPlayerActorByServerID() GetMonsterActorByServerID() "
     "GetNPCActorByServerID() GetPetActorByServerID() GetActorByEntityID() GetPlayerActorByEntityID() "
     "GetMonsterActorByEntityID() GetNPCActorByEntityID() GetPetActorByEntityID() GetRobotActorByEntityID() "
     "GetActorByConfigID() GetBoss() GetAllActors() GetAllPlayerActors() GetAllMonsterActors() GetAllNPCActors() "
     "GetAllPetActors() GetAllRobotActors() RemoveActor() RemoveActorByServerID() RemovePlayerActorByServerID() "
     "RemoveMonsterActorByServerID() RemoveNPCActorByServerID() RemovePetActorByServerID() "
     "RemoveActorByEntityID() "
     "RemovePlayerActorByEntityID() RemoveMonsterActorByEntityID() RemoveNPCActorByEntityID() "
     "RemovePetActorByEntityID() ClearActor() OnClearnData() OnSwitchLineClear() AutoSelectTarget() "
     "AddBehitEffectTime() BehitEffectLimit()",
     ""},
    {"EntityMgr",
     "AddCollection() AddPortal() AddTrap() AddCamp() GetAllCollections() GetAllPortals() GetAllTraps() "
     "GetAllCamps() "
     "GetAllEntities() GetCollectionByServerID() GetPortalByServerID() GetTrapByServerID() GetCampByServerID() "
     "GetCollectionByConfigID() GetPortalByConfigID() RemoveCollectionByServerID() RemovePortalByServerID() "
     "RemoveTrapByServerID() RemoveCampByServerID() ClearObjs()",
     ""},
    {"ActorLoader",
     "CreateSceneObject() LoadPlayer() LoadOtherPlayer() LoadRobotPlayer() LoadPet() LoadBiaoChe() LoadPatrol() "
     "LoadMonster() LoadNPC() LoadCollection() LoadStaticObj() LoadTrap() LoadCamp() LoadMagicKey() "
     "RecycleMagicKey() LoadMinglun() ChangePlayerShow() ChangeOtherPlayerShow()",
     "GetClothesModelID() GetWingModelID() GetWeaponModelID() LoadModelObject()"},
    {"DoorObjectMgr",
     "Init() LoadDoors() GetDoor() RefreshSceneGrid() RotateAround() OnDoorTrigger() OnDoorTriggerChange() "
     "OnDoorTriggerState() OnDoorCondition() OnDoorDestroy()",
     "Instance"},
    {"CDoorObject",
     "ConfigID State DoorType Anlge Size Init() isInRange() OnEnter() OnConditon() Open() Close() OnAction() "
     "Recycle()",
     ""},
    {"StatusObject", "ConfigID= MdodelGo Init() ShowModel()", ""},
    {"MonsterLoaderMgr", "EnterID= InitMonterPool()", ""},
    {"MapMgr",
     "InMainCity= EnterMapId= EnterMapUId= BeautyLock Line= PlayerInitPos= PlayerInitDir CurMapType LastMapType "
     "CurMapConfigType EnterMapType= EnterType= IsLoading= IsSwtichMap IsSameMap enterType= crossType= FirstLoad= "
     "Init() DoEnterScene() EnterInitScene() EnterUpdateScene() EnterLoginScene() EnterRoleSelectScene() "
     "GetCurSceneID() GetCurMapUID() GetCurMapType() GetCrossFlag() IsCrossMap() IsPKMode() IsPKShow() "
     "IsInSafeArea() CheckMap()",
     "Instance mainCityMapName"},
    {"AutoPathFindMgr", "AutoMoveToPos() AutoFlyToPos() Finish() OnPathFindStateChange()", "GetNearPoint()"},
    {"JumpMark", "JumpCurve= Range= Stop()", ""},
    {"AutoFightAIMgr", "Config AutoFight= IsSuspend= LastOPTime ReloadConfig() MoorPhSetAuto()",
     "SuspendDelay= IsTouching()"},
    {"Settings",
     "KeepLifePercent= BuyPotion= Relive= AutoTeamAccpet= UseSpecialSkill= AutoStrikeBack StrikeBackGapWithIdle "
     "m_Relive=",
     "LoadSettings()"},

    // ---- skills and buffs
    {"Buff",
     "mAttack= mTarget= mBuffType= mBuffId= mLife= BuffLife= mCount= mParam= bFinished= TempParameter= effects "
     "desc= OnEnter() Update() IsFinished() OnExit() OnDie() OnStealth() ReplaceBuff() SetFinished() "
     "FinishEffect() "
     "AddEffect() RemoveEffect() Stacking() PauseBuff() ResumeBuff() ResetBuffState()",
     "OnBuffUpdateAll()"},
    {"BuffData", "TargetID= buffType= BufferInstanceID= Life= Count= Param=", ""},
    {"BuffMgr", "AddBuff() RemoveBuff() UpdateBuff() CheckCacheBuff() OnSceneBegin()", ""},
    {"SkillData",
     "Power= Skills= GetSkill() GetSkillLv() GetNormalAttack() GetSkillList() GetSkillCD() SendLearnRequest() "
     "SendLevelUpRequest() SendFastLevelUpRequest() RegisterNetMsg()",
     ""},
    {"VRN_SkillCastMgr",
     "CastSkill() ShowSkillScope() HideSkillScope() InCDCoolState() IsInCoolDownTime() InCDClientCoolState() "
     "IsInShareCDTime() GetSkillCDData() GetSkillCDTime() GetSkillCDBegin() QuerySkillCDOverTime() "
     "GetShareSkillCDTime() GetShareSkillCDBegin() QueryShareCDOverTime() GetGroup_cd_idBySkillID() "
     "GetCurSkillDesc() UpdateClientCDTime() OnMagicCastSkilll() OnMagicCollDown() OnSkillCDList() "
     "SetShareCoolDownTime() UpdateSkillCD() OnCleanupUserData() ClearSkillCD() Enable() Disable() UpdateCD() "
     "SetBtnSkillID() PressButton() PressingButton() PressedButton() IsPressButtonHandled() "
     "SetPressButtonHandled()",
     ""},

    // ---- cameras, panels and their parts
    {"VRN_CameraMgr",
     "MainCamera moveToTarget() moveToPlayer() FastMoveToTarget() _moveToTarget() _moveToPlayer() "
     "_FastMoveToTarget()",
     ""},
    {"FreeCameraMgr",
     "Init() ResetCamera() SetCameraControl() RestCameraControl() IsHorizontalOn IsVerticalOn IsScaleOn InitHeigh "
     "InitDistance InitAngle MinDistance MaxDistance MinHeight MaxHeight",
     "Instance"},
    {"ScreenInstance",
     "ScreenRate DefaultRate DefaultWidth DefaultHeight RealWidth RealHeight ScreenWidth ScreenHeight "
     "RealDivSreenWidth SreenDivRealWidth RealDivSreenHeight ScreenDivRealHeight",
     "Instance"},
    {"UIPanelConfig",
     "id= panelName= type= fullview= ignoreguide= cache= preload= templatePath= logicPath= subTypeLayer= "
     "enumLayerType= AnimationType=",
     ""},
    {"MainPanelMgr",
     "uiCamera= UIRoot3d= MaxSortOrder PreloadList CurPanelName JumpParam= Init() InitBase() Release() RegPanel() "
     "GetPanelConfig() HasPanel() IsPreload() LoadPanel() preLoad() GetPanel() GetLoadedPanel() isLoadedPanel() "
     "IsShow() ShowPanel() SetCurPanelName() ClearPanelNameStack() getCurPanelObj() OnChangePanel() "
     "ReturnPrePanel() HidePanel() CheckMaxCache() CheckDestroyMemery() DestroyPanel() HideAllPanel() "
     "ShowDialog() "
     "HideDialog() HideAllDialog() DestroyDialog() HasDialog() HasDialogShow() GetDialog() SetUIVisible() Open() "
     "OpenAsyn() Close() IsOpen() GetTopUI() IsHaveFullView() SetOtherUIRootState() UpdateCameraControl() "
     "UpdateCameraRotate() UpdateCameraFarNear() UpdateCameraFocus() UpdateMainPlayerPos()",
     "Instance gotoPanel() MaxCacheNumber= GetLayerSortOrder() GetUIScreenSize()"},
    {"PanelBase",
     "PanelName= Canvas= mCfg= Layer= DefaultSortOrder= SortOrder= LastShowTime= IsShown InMemoryTime= Show() "
     "Hide() OnShow() OnHide() OnReturnPrePanel() OnMsg() LoadLogic() AnimationDialogCallBack() ConnectStart() "
     "ConnectTimeOut() ConnectSuccess() Close() GetGuideWidget() AddSubObject() FindSubObject()",
     ""},
    {"TipAutoClose", "Note= Init()", "Show()"},
    {"GuideElement", "Name= Panel OnButtonClick() GetPosition()", ""},
    {"ObjectInstance", "Instance", ""},
    {"UIAnimationMgr", "PlayAnimation() PlayAni() StopAni()", "Instance"},
    {"UIAnimationPopup",
     "ScaleAnimation= AlphaAnimation= PosXAnimation= PosYAnimaton= AlphaObj= rectTransform= mDuration= "
     "mElapsedTime= bPlaying= CallBack= originalPos= Frame= scalerObj= scalerWidth= Loop= Play() Stop() "
     "GetAnimationTime() SetAnimationFrame()",
     ""},
    {"UIEventListener",
     "onDrag= onDrop= onMove= onPointerClick= onPointerClickSelf= onPointerDown= onPointerEnter= onPointerExit= "
     "onPointerUp= onScroll= onSelect= onSubmit= onUpdateSelected= onDragOut= onDragBegin=",
     "Get()"},
    {"OnButtonPressed", "delay= action= mgw=", ""},
    {"ToggleText", "Index= mText= mToggle= action= bClickSound= soundID= SetText() OnToggleClick()", ""},
    {"ReuseTable",
     "Count= AddItemUpdateListener() RemoveItemUpdateListener() RefreshAllItem() UpdateItem() GetItem() "
     "SetNormalized()",
     ""},
    {"ScrollUtil", "", "SetNormalized() SetHorizontalNormalized() SetVerticalNormalized()"},
    {"RichLable", "text= OnHrefClick= TextWidth TextHeight ImageHolder Rebuild()", ""},
    {"NumberScrollPower", "Value= TextShow= ScrollTime= Type= SetValue()", "GetPowerText()"},
    {"UIStar", "CurValue= SetCurValue() SetEffectCurValue()", ""},
    {"UIEquipStar", "CurValue= SetCurValue()", ""},
    {"MapPath", "PointSize= MiddleRatio= MaxGap= PointList= ClearPath() SetPath() SetPathForLua()", ""},
    {"SpriteAnimation",
     "SpriteName= StartIndex= Number= Frames= FrameGap= CycleGap= Delay= PlayOnAwake= Loop= LoopGapShow= "
     "AutoNativeSize= Show= isPlaying= Load() ReLoad() Play() Stop() SetShowObj()",
     ""},
    {"TransformAnimation",
     "MoveUnit= OriPosition= DestPostion= SetInitPos= CurveMoveX= CurveMoveY= CurveScaleX= CurveScaleY= "
     "CurveRotateZ= SetPos= PlayOnAwake= Loop= InitPosition= Duration ResetInitPosition() Play() Evaluate()",
     ""},

    // ---- views of models in panels
    {"MagicKeyDrag",
     "modelParentPath= CameraObj= mCarmera= modelParent= mStandActionName= preCreatureDisplayId= LoadParent() "
     "SetModel() SetModelDefault() SetModelEx() RemoveModel() SetCfgPosition() SetFixedCfgPosition() "
     "SetMagicKeyModelY() PlayAnimation() PlayAni() ShowSkillActionAnimation() ShowActionAnimation() SetWeapon() "
     "ShowWeapon() PlayWeaponAnimation() SetFootPrint() SetOutFootPrint() SetFootPrintModel() SetWing() "
     "SetWingModel() HideModelTran() FootprintTrailingAddPfx() FootprintTrailingAddPfx_new() AddPfx() SetNCAni() "
     "ShowSkill() ShowSkillEx() AddSkillEffect() OnDragEvent()",
     "AddCache() RemoveCache()"},
    {"PlayerModelShowInfo", "mCarmera= CameraT= ModelParent= ShowModel() ChangeWeapon()",
     "CurModeShow= TemplatePath= ShowPlayerModel() Refresh() SetCameraPosition() SetCameraRotation() "
     "SetWingVisible() HideModel() PlayAnimation() HangZhenFa() ShowSkill() ShowSkillEx() AddSkillEffect() "
     "Rotate() "
     "TryFashion() TryGod() CancelTryFashion()"},
    {"PlayerModelDrag", "IsOther= OnDragEvent() OnDrag()", ""},
    {"PlayerModelDragInfo", "IsOther= OnDragEvent() OnDrag() DelaySetRaw() OnEnable()", ""},
    {"OtherPlayerModelShow", "ModelParent= ShowModel()", "ShowOtherPlayerModel() HideModel() Rotate()"},
    {"RideModelShow",
     "mCarmera= mCurID= mRide= ModelParent= bFinishReturn= mStandActionName= mIdleActionName= mEnterActionName= "
     "ShowModel() SetCfgPosition() GetHorseModel()",
     "TemplatePath= CurModeShow= ShowRideModel() HideRideModel() Rotate() ShowEnterAnimation() "
     "ShowHorseActionAnimation()"},
    {"RideModelDrag", "OnDragEvent() OnDropEvent() DelaySetRaw() OnEnable()", ""},
    {"NpcCameraShow", "Show()", "ShowModel() DestroyNpcCamera()"},
    {"SecrectTreasure",
     "modelParentPath= modelParent= mStandActionName= SetModel() RemoveModel() SetMagicKeyModelY() "
     "ShowSkillActionAnimation() SetWeapon() ShowWeapon() SetWing() OnDragEvent()",
     "CameraObj= modelParentList= RoleModelList= LoadParent()"},
    {"RoleModelShow", "Path= mModelDragUI= standy= SetModel() Do3DModleStandbyAni() OnDragEvent() OnClickEvent()",
     ""},
    {"RoleDrag",
     "modelParentPath= CameraObj= modelParent= LoadParent() SetModel() findAction() OnDragEvent() OnClickEvent()",
     ""},
    {"RoleAniCtrl", "ShowAnimation()", "Instance"},
};

// Empty when the class has the member in this form.
std::string WhatIsWrong(const engine::ClassData& data, std::string_view member, bool ofClass) {
    const bool isCalled = member.ends_with("()"), isWritten = member.ends_with('=');
    const std::string name(member.substr(0, member.size() - (isCalled ? 2 : isWritten ? 1 : 0)));
    if (ofClass)
        for (const auto& [constant, value] : data.constants)
            if (constant == name) return isCalled || isWritten ? "is a constant" : "";
    const engine::Row* row = data.Find(name);
    if (!row) return "is missing";
    if (row->isStatic != ofClass) return ofClass ? "needs an object" : "needs no object";
    if ((row->kind == engine::RowKind::Method) != isCalled) return isCalled ? "isn't called" : "must be called";
    if (isCalled) return "";
    const bool canBeWritten = row->kind == engine::RowKind::Property
                                  ? row->setInvoke != nullptr
                                  : row->field->set && (row->access & engine::kWrite);
    return canBeWritten == isWritten ? "" : isWritten ? "can't be written" : "can be written";
}

class ScriptMembers : public World {};

TEST_F(ScriptMembers, AreThereInTheFormThatScriptsUse) {
    for (const Members& expected : kScriptsUse) {
        const engine::ClassData* data = engine::Classes().Find(expected.name);
        if (!data) {
            ADD_FAILURE() << expected.name << " is no class";
            continue;
        }
        for (const bool ofClass : {false, true}) {
            std::istringstream members(ofClass ? expected.ofClass : expected.ofObjects);
            for (std::string member; members >> member;)
                if (const std::string wrong = WhatIsWrong(*data, member, ofClass); !wrong.empty())
                    ADD_FAILURE() << expected.name << "." << member << " " << wrong;
        }
    }
}

}  // namespace
