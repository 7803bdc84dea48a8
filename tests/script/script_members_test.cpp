#include <sstream>

#include "engine/objects/class.h"
#include "kit/world.h"

namespace {

// The members that scripts use: "name" can be read, "name=" can also be written, and "name()" is a function.
struct Members {
    const char* name;
    const char* ofObjects;
    const char* ofClass;  // static members
};
constexpr Members kScriptsUse[] = {
    // ---- the hub, events, log, settings and tools
    {"CoreEntry", "",
     "CoreRootObj gEventMgr gLogMgr= gTimeMgr= Helper gGameMgr= gAutoAIMgr gActorMgr gEntityMgr gSceneLoader "
     "gBuffMgr gCameraMgr= gAudioMgr gGameDBMgr gSkillMgr= gBaseTool gMainPanelMgr gLuaMgr gResLoader "
     "gSceneObjMgr gSceneMgr gMorphMgr gObjPoolMgr= gGameObjPoolMgr gBehaviourTreeSystem= netMgr gUIAdapterInfo "
     "SoundEffectMgr gMonsterPoolMgr gJoystickMgr gMainHandler gPlayerDisplayerMgr gAutoPathFindMgr m_bInitUI= "
     "m_bUseDistort= m_bUseExEff= mAutoTarget= GameStart= g_CurrentSceneMusic= cfg_bMusicToggle= cfg_bEaxToggle= "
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
     "ConsoleError() ConsoleWarning() ThreadLog() StartSaveLog() StopSaveLog() LogCallback() GetLosShow()"},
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
     "SetRenderActive() SetSubRenderActive() IsRenderActive() LocalPosZToZero() AddCanvasGroup() "
     "SetCanvasGroupState() SetLayer() SetlayerUI() IsUIActive() SetTag() SetTagActive() IsNull() "
     "ShowAssetLoadInfo() GetDefaultModelId() GetDefaultModelPath() SetFlyTextRootPos() SetFlyTextCurveParams() "
     "SetFlyTextCurveParamsOffest() CanCollectByNumLimit() GetDebugTraceback() GetLuaGameEventName() "
     "GetMateName() TemplateIsReady() GetTemplateUnfinishAssetBundles() SceneIsReady() "
     "GetSceneUnfinishAssetBundles() GetABReadyNum() TopDownloadAsset() Md5Sum() AddPvpPostfix() LoadModel() "
     "LoadWeapon_PVP() LoadWeapon() LoadWing_PVP() LoadWing() SetMainLayer() SetStatuMaterial() AddSubChild() "
     "AddSubChildEx() RemoveSubChildEx() TemplateLoader() ScreenPointToLocalPoint() ServerPosToClient() "
     "ServerDirToClient() ServerValueToClient() GetTerrainHeight()"},
    {"VRN_BaseTool",
     "GetIntQueueValue() PointInFunXZ() IsPointInCircleXZ() IsPointInRectangleXZ() IsInTriangle() TriangleArea() "
     "IsCircleInRectangleXZ() GetDistanceInXZ() GetGroundPoint() IsGroundDown() IsAboveTheGround() "
     "GetLineReachablePos() GetWallHitPoint() GetMonsterHitPoint() GetActorRaycast() CanMoveToPos() IsWallPoint() "
     "FindChildTransform() SetPosition() SetLocalPosition() ResetTransform() CopyTransform() FormatColor() "
     "FromatColorComponent() CheckValid()",
     "instance"},
    {"FpsCaculate", "interval= lastTime= frames= fps=", ""},
    {"SceneObjectList", "objectList= GetObjectList()", ""},

    // ---- scripts and content
    {"LuaBehaviour", "GetPath() GetEnvTable() Index LuaPath= Injections= mCellCallBack=", ""},
    {"LocalizeDocument", "ID= Param=", "PARAM_SP_CHAR= mGetDocCall= GetDoc()"},
    {"ABCommon", "",
     "NewPkgVersion= RootUrlVersion= RootUrlVersionFileName= ForceVersionFileName= IsEnableCDNFlag= "
     "CDNFlagContent= RootUrlCDNFlagFileName= StreamPath= RootUrl RemoteUrl ResVersion LocalVersionFilePath "
     "ForceVersionFilePath LocalVersion ForceVersion RootDir ABListPath LocalListPath WriteLocalVersion() "
     "WriteForceVersion() GetRandomUrl() GetAllDependencies() GetVersion()"},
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
     "WriteInt32() WriteUInt64() WriteInt64() WriteFloat() WriteDouble() WriteString() WriteBytes()",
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
     "Exts RoleNum SelectIndex= AccountGuid RoleName RoleID= IsReqEnter= EnterTime= RoleInfoList IsUpMode Init() "
     "RegisterNetMsg() GE_LOGIN_MSG() GE_SC_ROLE_INFO() GE_SC_CREATE_ROLE() OnCookieUpdate() SendReqCreateRole() "
     "EnterGame() SendReqEnterGame() GetRoleInfo() GetRoleInfoByGuid() GetCurrRoleCreateTime() RecordLevel()",
     "Instance"},
    {"RoleData", "serverID= faction= RegisterNetMsg()", "Instance"},
    {"PlayerData",
     "ShenBingId= ReviceHideLessTime= BindGold= UnbindGold= BindMoney= UnbindMoney= HonorMoney= LingZhi= "
     "CrossScore= GloryPoints= TradeGold= Job= Wing ZhenFa Faction Dress Weapon FashionWing FashionDress "
     "FashionWeapon FashionState Footprints FaBao Name BaseAttr RoleID Icon ServerGroup PathTarget CurPKMode "
     "SelfPK CurPKState DataIsInited TeleportFreeTime= IsInPortal= RideData BagData BagDataLua SkillData ChatData "
     "TeamData GuildData FriendData FashionData ResLevelData Task Npc Dungeon EquipMgr MagicKeyDataMgr "
     "LevelFuBenDataMgr BossFuBenDataMgr ExpFuBenDataMgr NeiGonginDataMgr MailDataMgr SecretDuplDataMgr "
     "TreasureFuBenDataMgr StoneData mShenBingMgr mShieldMgr mPerfusionMgr mTongJiMgr mTitleMgr FuncData "
     "mTreasureMgr mDailyMgr RegisterNetMsg() UnregisterNetMsg() OnUpdateAttr() OnShowChanged() SetDataInited() "
     "OnGameEventEnterScene() OnCleanupUserData() SendSetPKRuleRequest() SendUseAttrDanRequest() GetCurrency() "
     "SetCurrency() GetCurrencyByStatType() GetDressModelID() GetWeaponModelID() GetWingModelID() GetWeddingID() "
     "IsCanAttack() MoveToPos() MovoToMap() StopMove() GetPlayer()",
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
     "SetPosition() GetPosition() HideBlobShadow() ShowBlobShadow() GetBlobShadow() StealthSelf() "
     "SetMaterialShader() SetMaterialColor() Init() UnInit() Recover() NavigateTo() GetSelTarget() DoDamage() "
     "GetBoxColliderSize() GetCollider() GetColliderRadius() SetSpeed() HideSelf() ShowSelf() ForceToRevive() "
     "ForceToRebirth() RecycleObj()",
     ""},
    {"CActorObject",
     // parts and numbers of the actor
     "curHp= maxHp= mBaseAttr= Health AudioSource1 AudioSourceBody curCastSkillID= curBeHitSkillID "
     "IsRecoverHealth NormaAttackNum hitActorObject= ModelConfig IsInQiJue() SetQiJue() damageBebitParam "
     "dizzyParam limitParam sheepParam fearParam gEventMgr behitState mActorBase BelongType= BelongID= Faction= "
     "TeamType= IsUpperAndBasePart= UpperPart= BasePart= bHitTurn BodyType InInFight IsInAttack IsRiding IsWing "
     "IgnoredGravityMotion= CanBeControlledByInput= CanBeControlledByInputFromNormalAttack= IsMainPlayer() "
     "IsActorEndure() IsUseServerDeath() AutoPathFind= Visiable= IsRideAni= FootPrint= IsGod= SkillCDScale= "
     "NormalAttackSpeedScale= m_BuffDamageReduction= m_BuffDuelActor= m_BuffDamageTransfer= m_Player_atuostate= "
     "m_castSkillCDMap= bUserBehit= m_IsGod= "
     // targets and movement
     "UpdatePetAttr() UpdateAttr() OnUpdateOtherAttr() SelectTarget() AutoSelTarget() SetTarget() SetMoveSpeed() "
     "MoveToActor() MoveToPos() GetRestPathPos() CanArrived() MoveToDir() StopMove() GetSpeed() StartRevive() "
     "StopRevive() IsCanAttack() OnSelectTarget() SetVisiable() SetInvisiable() GetDeathDuration() ReqRideHorse() "
     "ChangePKStatus() OnExitState() LoadFootPrint() LoadFootPrintEffect() RecoverCollider() GetChildTransform() "
     "GetChestSocket() GetCenterSocket() CheckNormalAttackNum() GetBehaviorDeltaTime() OnPostInit() "
     "InitRigidbody() "
     // states and moves of the state machine
     "RequestChangeState() ChangeState() VRN_EnterState() GetActorState() TestCanDo() CanChangeState() CanMove() "
     "StateMove() mActorState curActorState GetCurState() GetCurStateToNumber() IsDeath() IsNonControl FaceTo() "
     "ProcessMoveDirWhenCannotMove() SetServerPosition() OnChangeDir() "
     // animation clips and sounds
     "PlayAction() StopAction() StopAll() IsPlayingAction() GetActionLength() SetActionSpeed() "
     "SetSkillActionSpeed() SetActionTime() IsHadAction() GetLeftActionTime() GetCurActionTime() "
     "GetCurPlayAction() PlaySound() PlaySound2() StopSound() StopSound2() IsPlayingSound() "
     // relations to other actors
     "IsSameCamp() IsSkillAim() IsAimActorType() CheckBelong() SetBuffDamageReduction() SetBuffDamageReduction0() "
     "SetBuffDuelActor() SetBuffDuelActorNull() SetBuffDamageTransfer() SetBuffDamageTransferNull() "
     "UpdateAutoState() SetAutostate() Recover() ClearAllSkillCD() ActRevive() "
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
     "AddShader() RemoveShader() CancelCollider() IsHitDownState() GetOwnObject() ResetBehit() "
     "PlayRigidbodyDeath() "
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
     // model and effects
     "IsLocalPlayer() ShowEffect() HideEffect() ShowHorse() HideHorse() ShowWing() HideWing() ShowMagic() "
     "HideMagic() SetToRecycle() SetToRecycleDelay() BeginRecycleSelf() EndRecycleSelf() HideBody() ShowBody() "
     "DisableInWorld() EnableInWorld() DisableAttachingEffect() EnableAttachingEffect() FallDown() DobehitedFly() "
     "FuckHorse() LoadMount() GetUpHorse() GetDownHorse() IsShowAnimation() DoRideAnimation() "
     "ResetRideAnimation() MountRun() SetShadow() ChangeWeapon() PlayWeaponAction() ChangeWing() ChangeClothes() "
     "ChangeFaBao() ChangeLord() ChangeMinglun() ChangeZhenFa() FootPrintStye() ChangeHeroTitle() ChangeFaction() "
     "ChangeMonsterBelong()",
     "MinChangeInterval BehitBrightenMaterial GetSkinnedMeshRenderer() SetBones() MeterialSet() "
     "GetMateialSetting() RecursiveFindChild()"},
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
     "DamageIncrease= DamageDecrease= Vertigo= DefVertigo= Palsy= PalsyResist= Speed= ShenWei= HuiXinRatio= "
     "HuiXinDamage= JingJieLevel= JingJieExp= Cross1v1Stage= Cross1v1Score= WorldLevelExpAdd Name= MateName Lord= "
     "GuildName= TeamID= GuildID= GroupId Wing= Dress= EquipStarMin= Weapon= FashionWing= FashionWeapon= "
     "FashionDress= FashionState= ShenBing= Footprints= HeroTitle= ZhenFa= Faction= LordSuitId= WeddingId= FaBao= "
     "TransferLevel= MinglunID= Attrs GetBasicAttrValue() SetBasicAttrValue() AddBasicAttrValue() "
     "ClearBasicAttr() GetUnitBit() SetUnitBit() InitMonsterAttr() InitOtherPlayerAttr() InitFromPlayerData()",
     "GetBasicAttrName() GetBasicAttrTypeFromStatType() GetTransferLevel() GetTransferSkillLv() "
     "GetTransferSkillID() GetMinglunModelID() SendActivityEnter()"},
    {"IActorState",
     "m_state= m_actor= CurParam= IsNonControl OnEnter() FrameUpdate() OnExit() CanMove() OnMove() CanShowSelf() "
     "CanChangeState() Reset() IsEndure() IsDeathEnd()",
     ""},
    {"StateParameter",
     "state= bParam= IsHitBack= skillID= AttackActor= HitActor= isComposeSkill= composeSkillDesc= animInStory= "
     "EntityObj=",
     "ANI_NAME_RUN ANI_NAME_RUN_ATTACK ANI_NAME_STAND ANI_NAME_STAND_ATTACK ANI_NAME_MOUNT_RUN "
     "ANI_NAME_MOUNT_STAND ANI_NAME_FLY_RUN ANI_NAME_FLY_STAND ANI_NAME_MOUNT_BEHIT ANI_NAME_FLY_BEHIT "
     "ANI_NAME_DIE ANI_SWITCH_LEAVE ANI_SWITCH_ENTER ANI_NAME_MOUNT_UP ANI_NAME_MOUNT_DOWN"},
    {"SkillFactionType", "", "FACTION_SELF FACTION_FRIEND FACTION_ENEMY FACTION_NEUTRAL"},
    {"BuffEffectType", "", "SCALE EFFECT REBORN LIMIT RECOVER STEALTH SHEEP MAT FEAR CHARM DISARM ATT ICE FLAG"},
    {"PKModeType", "",
     "PK_MODE_PEACE PK_MODE_TEAM PK_MODE_GUILD PK_MODE_SERVER PK_MODE_CAMP PK_MODE_EVIL PK_MODE_ALL "
     "PK_MODE_CUSTOM PK_MODE_ALLY"},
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
     "RemoveActorByEntityID() RemovePlayerActorByEntityID() RemoveMonsterActorByEntityID() "
     "RemoveNPCActorByEntityID() RemovePetActorByEntityID() ClearActor() OnClearnData() OnSwitchLineClear() "
     "AutoSelectTarget() AddBehitEffectTime() BehitEffectLimit()",
     ""},
    {"EntityMgr",
     "AddCollection() AddPortal() AddTrap() AddCamp() GetAllCollections() GetAllPortals() GetAllTraps() "
     "GetAllCamps() GetAllEntities() GetCollectionByServerID() GetPortalByServerID() GetTrapByServerID() "
     "GetCampByServerID() GetCollectionByConfigID() GetPortalByConfigID() RemoveCollectionByServerID() "
     "RemovePortalByServerID() RemoveTrapByServerID() RemoveCampByServerID() ClearObjs()",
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
    {"AutoPathFindMgr", "AutoMoveToPos() AutoFlyToPos() Finish() OnPathFindStateChange() GetNearPoint()", ""},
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
     "FinishEffect() AddEffect() RemoveEffect() Stacking() PauseBuff() ResumeBuff() Preload() ResetBuffState()",
     "OnBuffUpdateAll()"},
    {"BuffData", "TargetID= buffType= BufferInstanceID= Life= Count= Param=", ""},
    {"BuffMgr",
     "buffList= cacheBuff= TimeGap= AddBuff() RemoveBuff() UpdateBuff() CheckCacheBuff() OnSceneBegin()", ""},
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
     "ShowDialog() HideDialog() HideAllDialog() DestroyDialog() HasDialog() HasDialogShow() GetDialog() "
     "SetUIVisible() Open() OpenAsyn() Close() IsOpen() GetTopUI() IsHaveFullView() SetOtherUIRootState() "
     "UpdateCameraControl() UpdateCameraRotate() UpdateCameraFarNear() UpdateCameraFocus() UpdateMainPlayerPos()",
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
     "AutoNativeSize= Show= isPlaying= _index _state _stateCount Load() ReLoad() Play() Stop() SetShowObj()",
     ""},
    {"TransformAnimation",
     "MoveUnit= OriPosition= DestPostion= SetInitPos= CurveMoveX= CurveMoveY= CurveScaleX= CurveScaleY= "
     "CurveRotateZ= SetPos= PlayOnAwake= Loop= m_Count= m_Duration= m_IsPlaying= m_ControlT m_ControlRT "
     "InitPosition= Duration ResetInitPosition() Play() Evaluate()",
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
     "Rotate() TryFashion() TryGod() CancelTryFashion()"},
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

    // ---- items and equipment
    {"ItemInfo",
     "UID Count UseCount TodayUse CanUseVal Flag ID= Bag= Pos= TimeLimt= relativeTime= IsLock IsTradeLock CD "
     "Init() SetTimeLimit() GetTimeLimit() Copy() Pack() Uppack()",
     "GetItemInfoClass()"},
    {"BagInfo",
     "ID= BagType= Size= OpenLastTime= ItemInfos Init() Clear() AddItem() UpdateItem() DeleteItem() GetItemInfo() "
     "GetItemID() GetItemNumber() GetItemInfoById() GetItemListByID() GetItemByType() IsHaveEmptyGrid() "
     "GetEmptyNumber() IsCanPut()",
     ""},
    {"BagData",
     "RegisterNetMsg() GetBagInfo() GetItemInfo() GetItemNumber() GetItemInfoById() GetItemListByID() "
     "GetItemByType() IsCanPut() GetItemInfoByUID() GetItems() GetCDUseTime() GetEquipName() ShowEquipChange() "
     "SendQueryItemRequest() SendDiscardItemRequest() SendSwapItemRequest() SendUseItemRequest() "
     "SendSellItemRequest() SendPackItemRequest() SendExpandBagRequest() SendSplitItemRequest() "
     "SendFastSellRequest() SendFastSellRequestForLua() SendUseOptionalBox()",
     "Instance TriggerEventBagInfo() TriggerEventItemAdd() TriggerEventItemDel() TriggerEventItemUpdate() "
     "TriggerEventBagSize()"},
    {"ItemCfg", "ImageCfgs= TextCfgs=", ""},
    {"EquipPosInfo",
     "level= exp= starLevel= vip1= vip2= vip3= madness= red= group= lordLv= lordName= bless= Pack() Uppack() "
     "UpdateEquipInfo()",
     ""},
    {"EquipSuperVO", "uid= id= val=", ""},
    {"EquipNewSuperVO", "id= wash=", ""},
    {"EquipAttInfo",
     "uid= strenLvl= strenVal= attrAddLvl= groupId= groupId2= groupId2Bind= group2Level= superNum= isyuangu= "
     "godLevel= blessLevel= grades= Superitems= NewSuperitems= GetEquipSuperVO() AddEquipSuperVO() "
     "UpdateEquipSuperVO() GetEquipNewSuperVO() HasEquipNewSuperVO() GetNewSuperNum() AddEquipNewSuperVO() "
     "UpdateEquipNewSuperVO() UpdateEquipItemInfo() UpdateExtra() UpdateOtherHumanEquipVO() Pack() Uppack()",
     ""},
    {"EquipDataMgr",
     "selectstar= mEquipPosInfoData= mEquipAttinfo= PeiYangitems= ResisterMsg() GetEquipPosInfo() "
     "GetMinEqupStar() EquipAttrInfo() GetEquipAttrInfo() DelEquipAttrInfo() GetCurEquipAttInfo() "
     "IsEquipGroupListPos() GetEquipCurGroupNum() GetEquipStarModelID() GetFashionStar() Send_CS_EquipGroup() "
     "Send_CS_EquipGroupTwo() Send_CS_EquipSmelt() Send_CS_EquipGroupLvlUp() Send_CS_EquipGroupPeel() "
     "Send_CC_MyEquipSelectClick()",
     "Instance"},
    {"EquipTipInfo", "", "CacheWriter CacheReader ConvertWriterToString() InitCacheReader()"},
    {"CurrencyType", "", "CURRENCY_TYPE_NUMBER GetCurrencyTypeFromStatType()"},
    {"StoneData", "CurTabIndex= RegisterNetMsg() IsOpen() ReqInfo() ReqSlotOpen() ReqInset() ReqStoneLvup()", ""},
    {"ShopData", "", "SendShoppingRequest()"},
    {"FashionData",
     "Power= RegisterNetMsg() GetAllFashion() GetFashionInfo() GetTimeLimitFashion() SendDressRequest() "
     "SendSetStateRequest()",
     ""},

    // ---- growth
    {"RideData",
     "Stage StarProgress PillNum PillNumPercent RideID UpLevelNum FeatureRides RideState= Power= IsCanAdvance "
     "RegisterNetMsg() GetFeatureRideInfo() SendChangeRideStateRequest() SendLevelUpRequest() "
     "SendChangeRideRequest() OnInitData() OnAddRide()",
     "CheckMountDistance() TriggerEventRideInfo() TriggerEventRideStageChange() TriggerEventRideUseAttrDan() "
     "TriggerEventLevelUp() TriggerEventChangeID()"},
    {"FeatureRideInfo", "RideID= Time= Level= SetInfo()", ""},
    {"TranformMgr",
     "IsMorphing MorphModelID Scale MorphTime IsInMorph() SetInMorph() GetMorphWeaponScale() OnChangeBegin() "
     "OnChangeEnd() DoMorphingFinish() PreLoad()",
     ""},
    {"MagicKeyDataMgr",
     "MagicKeyInfo= GodInfosList= WashMaker= Power= ResisterMsg() OnUpdateMagicKeyInfo() "
     "OnReturnMagicKeyGodInfos() OnMagicKeyInsetSkill() OnMagicKeyWashInfo() OnAutoMseMagicKeySkill() "
     "OnUseMagicKeySkill() UpdateMagickeyInfo() AddGodInfoList() UpdateMagicKeyWashInfo() GetMagicKeyInfo() "
     "GetGodInfosList() GetGodInfoListById() GetGodInfoListNumById() GetGodInfoListByMagicKey() GetWashMaker() "
     "GetMasterMagicKey() GetMasterMagicKeyStar() GetUseMagicKeySkillID() GetMagickeySkillID() GetMagickeyModel() "
     "GetMagickeyModelByStar() GetMagickeyModelScale() GetMagickeyName()",
     "Instance"},
    {"cMagickeyinfo",
     "guid= magickeyID= wuxing= level= totalExp= starCount= starProgress= passiveskill1= passiveskill12= "
     "awakeCount= feisheng= feishengext= activeSkillID= FightPower= AttrType= AttrValue=",
     ""},
    {"cGodInfosList", "guid= wuxing= id= magicGuid=", ""},
    {"WashMaker", "MagicKeyMakeOrder= MagicKeyWashValue= MagicKeyMaxWashValue=", ""},
    {"TitleMgr",
     "info= SendType= SendStartVital= SendEndVital= curContValue= Power= GetTitleTable() GetCurLordText() "
     "GetCurVitalityCount() IsRewardGet() SendMsg() Send_CS_ContValue() Send_CS_GuanZhiInfo() "
     "Send_CS_GuanZhiLevelUp() Send_CS_HuoYueReward()",
     "Instance"},
    {"TreasureMgr",
     "Power= GetTitleTable() GetCurMsg() GetCurMapInfo() IsHaveSubmitItem() Send_CS_ZhenBaoGeSubmit() "
     "Send_CS_ZhenBaoGeSpeItem()",
     "Instance"},
    {"ShenBingMgr",
     "info= Power= GetShenBingModelId() GetShenBingSkinModelID() Send_CS_MagicWeaponLevelUp() "
     "Send_CS_MagicWeaponChangeModel()",
     "Instance SerialMaker() ParseUnitOfByte()"},
    {"ShieldMgr",
     "info= curId= Power= ReSet() GetShieldModelId() Send_CS_PiFengLevelUp() Send_CS_PiFengChangeModel()",
     "Instance"},
    {"PerfusionMgr", "typeValues= GetEnumTypeValue() SendUseAttrDanRequest()", "Instance"},
    {"NeiGonginset", "id= NodeId= Level=", ""},
    {"NeiGonginDataMgr", "Info= Power= ResisterMsg() GetInfo() GetID() UpdateInfo()", "Instance"},
    {"FunctionData",
     "functionOpenTime= NextOpenFunc RegisterNetMsg() UnregisterNetMsg() OnInit() OnFunctionOpen() "
     "IsFunctionOpen()",
     ""},

    // ---- friends, teams and guilds
    {"GuildData",
     "GuildInfo GuildID GuildName Notice MemberList EventList ApplysList UpdateMemberTime MasterInfo MasterID "
     "MasterName AidInfo TempAidAttr PrayState PrayInfos AllianceApplysList AllianceInfo RegisterNetMsg() "
     "ClearData() GetGuildAllMembersCount() GetGuildMemberOnlines() IsInGuild() GetMemberInfo() SetMemberPos() "
     "RemoveApplyInfo() RemoveAllianceApplyInfo() GetResNumber() GetGuildSkill() OnTanheQuery() OnTanhe() "
     "SendGuildListRequest() SendQueryGuildInfoRequest() SendQueryGuildMemberRequest() "
     "SendQueryGuildEventRequest() SendCreateGuildRequest() SendQuitGuildRequest() SendDismissGuildRequest() "
     "SendLevelUpGuildRequest() SendLevelUpGuildSkillRequest() SendChangePosRequest() SendChangeNoticeRequest() "
     "SendVerifyApplyRequest() SendVerifyOneApplyRequest() SendVerifyApplyRequestForLua() "
     "SendKickMemeberRequest() SendApplyGuildRequest() SendInviteRequest() SendInviteResultRequest() "
     "SendSetAutoVerifyRequest() SendQueryApplyListRequest() SendChangeLeaderRequest() SendContributeRequest() "
     "SendLevelUpMySkillRequest() SendSearchRequest() SendAidInfoRequest() SendAidBapRequest() SendAidOPRequest() "
     "SendAidLevelUpRequest() SendPrayInfoRequest() SendPrayOPRequest() SendGuildAllianceRequest() "
     "SendQueryAllianceApplysRequest() SendAllianceApplysVerifyRequest() SendQueryTanhe() SendTanhe()",
     "CompareMember()"},
    {"FriendData.RoleSimpleInfo", "ID= Server= Prof= Name= Level= Power=", ""},
    {"FriendData",
     "FriendList EnemyList BlackList RecentList FriendRewards RecommendList FindRole HaveReward AddApplyList "
     "RegisterNetMsg() GetRelationList() GetRelation() IsOnline() IsFriend() IsEnemy() IsInBlackList() "
     "CheckRecommendList() GetAddApplyInfo() GetFirstAddApplyInfo() RemoveFirstAddApplyInfo() "
     "RemoveAddApplyInfo() RefreshApplyList() SendFriendInfoRequest() SendAskRecommendListRequest() "
     "SendFindRequest() SendAddFriendRequest() SendAddRecommendRequest() SendAddRecommendRequestForLua() "
     "SendApproveRequest() SendApproveOnRequest() SendApproveRequestForLua() SendAddBlackRequest() "
     "SendRemoveRelationRequest() SendGetRewardRequest()",
     "CheckRelation() RemoveRelation() GetOnlineNumber() CompareFirend()"},
    {"MailItemVo", "itemid= itemcount=", ""},
    {"OpenMailResult", "contnet= items= GetContnet() GetItemCount()", ""},
    {"MailVo", "id= read= item= sendTime= leftTime= mailtitle= mailTxtId= openMail= GetTitle() GetSendTime()", ""},
    {"MailDataMgr",
     "Mail= ResisterMsg() UpdateMailVo() GetMailVo() GetMail() MainRed() IsCanEnclosure() IsHaveUnRead() "
     "IsOneEnclosure() ReSet()",
     "Instance"},
    {"ChatMessage",
     "Content ShowType SenderID ToID SenderName Text CfgId Channel SenderVIP ShowHeight= mChannel=", ""},
    {"RecentPrivateChatInfo", "RoleID= Prof= Name= GuildName= AddTime= Level= LastLoginTime=", ""},
    {"ChatData",
     "RecentPrivateChatList RegisterNetMsg() GetFastTalk() SetFastTalk() GetChannelSwitch() SetChannelSwitch() "
     "GetAutoSoundWifi() SetAutoSoundWifi() GetAutoSound4G() SetAutoSound4G() GetMessages() GetShowHeight() "
     "GetAllMessages() GetPrivateMessage() GetNewPrivateMsgCount() ClearNewPrivateMsgCount() "
     "GetRecentPrivateChat() AddRecentPrivateChat() TopRecentPrivateChat() SendChatMessageRequest() "
     "SendSetPrivateChatStateRequest() OnChatMessage() OnPrivateChatMessage() OnSystemNotice() OnNotice()",
     "MessageCacheSize= LastPrivateChatID= SpecialNoticeID CompareRecentPrivateChat() TriggerEventMessage() "
     "TriggerEventPrivateMessage() TriggerEventAddRecent() TriggerEventSystemNotice() TriggerEventNotice() "
     "GetSendMessage() ParseEmoji() ParseItem() ParsePosition() GetParamValue() ParseNotice() "
     "ParseSpecialNotice() ShowSystemNotice() ShowNotice()"},
    {"ChatInput", "AddExtraInfo() OnValueChange() GetSendText()", ""},
    {"TeamData.RequestJoinInfo", "RoleID= Server= Name= Prof= Level= Power=", ""},
    {"TeamData.InviteJoinInfo", "TeamID= Type= LeaderName=", ""},
    {"TeamData",
     "TeamID TargetID= PowerLimit= GloryLevelLimit= Members NearbyTeam NearbyRoles TargetTeam DungeonId "
     "CaptionLine RoleStatusList JoinRequestInfos AutoAgree= AutoTeam AutoTeamTimeStamp CaptainRoleID "
     "RegisterNetMsg() IsInTeam() GetTeamRole() IsSecretTeam() IsRobot() GetTeamStatus() GetJoinRequestInfo() "
     "RemoveJoinRequestInfo() GetInviteJoinInfo() GetNextInviteJoinInfo() RemoveFirstInviteJoinInfo() "
     "ClearInviteJoinInfo() GetInviteTime() SendTeamInfoRequest() SendCreateTeamRequest() "
     "SendCreateTeamRequest2() SendApplyRequest() SendInviteRequest() SendQuitRequest() SendTransferRequest() "
     "SendFireRequest() SendJoinApproveRequest() SendInviteApproveRequest() SendSettingRequest() "
     "SendNearbyTeamRequest() SendNearbyRoleRequest() SendReplyTeamDungeonRequest() SendEnterTeamDungeonRequest() "
     "SendSecreZhaomuRequest() SendTargetTeamRequest() SendSetAutoTeamRequest() SendAutoTeamRequest()",
     "SecretTeamType= TEAM_MEMBER_MAX"},

    // ---- quests, dungeons and activities
    {"OtherTaskData", "type= id= state=", ""},
    {"DailyActivyTaskData", "type= id= info= index=", ""},
    {"TaskMgr",
     "questList= curTypeTaskIds= curTaskMainId= npcList= otherQuestList= dailyActivyList= TaskRewardList= "
     "sweepReward DailyStoreExp bFinishFbQuest= lastRunTaskType= goPos= goMapId= IsWaitDialog= IsNoneOpen "
     "IsStandState GE_CLEANUP_USER_DATA() GE_JOYSTICK_DOWN() GetCurTaskMsg() GetCurTypeTaskId() "
     "GetCurTaskMainID() GetCurTaskFbId() CheckNpcWithTaskState() CheckNpcWithTaskId() IsHaveExpTask() "
     "bTaskRewardOpen() SetTaskRewardFalse() OpenDungeon() GetFinishLinkStr() OnDungeonActivyChange() "
     "Send_CS_QueryQuest() Send_CS_AcceptQuest() Send_CS_GiveUpQuest() Send_CS_FinishQuest() Send_CS_DailyDraw() "
     "Send_CS_DailyDrawConfirm() Send_CS_DailySweepFinish() Send_CS_AgainstQuestResult() "
     "Send_CS_AgainstSweepFinish() Send_CS_GuildQuestSweepFinish() Send_CS_DailyGetReward() "
     "Send_CS_AgainstGetReward() GetFinishLinkId() GetUnFinishLink() GetFinishLinkStrs() SetAutoTaskType() "
     "ResetAutoTaskType() GetLastRunTaskType() ChangeToTaskPos() ChangeToUnTaskPos() ResetTaskPos() "
     "GetTaskToPos() GetTaskToMapID() GetCurAutoTaskState() GetCurTargetMonsterId() GetCurTargetPos() "
     "GetCurTargetState() MoveToPos() GetNearPoint() MyPlayPos() LuaToCSharpWithCollectId() CheckCollectMsg() "
     "CheckCollectInScene() Send_CS_CollectData() OnStructResult()",
     "Instance RunTaskType= bRunAndTasking= curMsgData= bMainUITasking= bRunAndTaskingPart= LastClickTaskID= "
     "UseNewAutoAI= IsWildTask= bLoadSceneFinish= GetLayer() PlayCollectAnimation()"},
    {"TongJiMgr",
     "info= boxIds= NowTime= GetCurLeftTime() IsHaveBoxId() Send_CS_TongJiRefresh() Send_CS_AcceptTongJi() "
     "Send_CS_GetTongJiReward() Send_CS_GiveUpTongJi() Send_CS_GetTongJiBox() Send_CS_RefreshState()",
     "Instance"},
    {"DailyMsgMgr",
     "list= dailyTaskList= listNum= GetActivyData() GetDailyConfig() GetExpConfig() GetLessDailyNum() "
     "GetLevelUpValue() GetActiveNum() OnDailyActivy() GE_CLEANUP_USER_DATA()",
     "Instance"},
    {"NPCTools", "PlayerState OpenNpcTk() bInArea() bInAreaEx()", "Instance"},
    {"ArenaHistory", "ID= Time= Name=", ""},
    {"ArenaMgr",
     "ArenaFighters MeArenaInfo MeInfoTime ChallengeList ChallengeResult Records FightResult CurHP IsRankChange "
     "IsArenaFight= IsRankClick= ResigtNetMsg() OnFightUILoaded() DoFight() DoSkipFight() OnSkillDamage() "
     "GetAttackID() ChooseSkillID() IsInCDTime() SetSkillCastTime() SendReqArenaInfo() SendReqArenaList() "
     "SendReqChallenge() SendReqReward() SendReqRecord() SendReqBuyTimes() SendReqBuyCD() SendReqExitArena()",
     "Instance"},
    {"FubenMsgMgr",
     "FbType= FirstEnter= curFbId= curTime= fabaoInfo= rideInfo= monsterList= questRsp= resultDateTime= EnterTime "
     "Send_CS_DungeonGroup() Send_CS_LingShouMuDiInfo() Send_CS_ResetLingShouMuDi() Send_CS_ChallLingShouMuDi() "
     "Send_CS_ScanLingShouMuDi() Send_CS_LingShouMuDiQuit() Send_CS_HunLingXianYuInfo() "
     "Send_CS_ResetHunLingXianYu() Send_CS_ChallHunLingXianYu() Send_CS_ScanHunLingXianYu() "
     "Send_CS_HunLingXianYuQuit() Send_CS_HunLingXianYuGetAward() Send_CS_EnterDungeonQuest() "
     "Send_CS_QuitDungeonQuest() GetGroupInfo() GetFabaoTopInfo() AddMonster() OnResetLingShouMuDi() "
     "OnResetHunLingXianYu() OnScanLingShouMuDiResult() OnScanHunLingXianYuResult()",
     "Instance bLoadFirstUI="},
    {"FubenTimeDown", "delTime= bStart= list= LoadModel()", "instance="},
    {"ResLevelData",
     "IsInit InitShowUI= VeilList StageInfo CurID EnterTime FirstTime= RegisterNetMsg() InitConfig() "
     "GetChapterNumber() GetChapterBuyNumber() SubChapterNumber() AddChapterBuyNumber() GetStageInfo() "
     "GetMainConfig() GetChapterConfig() GetOpenCond() GetCurStageLv() RefreshCurStageLv() GetCfgAllNum() "
     "GetAllNum() MainRedMark() SendInitRequest() SendFightRequest() SendQuitRequest() SendSweepRequest() "
     "SendBuyNumberRequest()",
     ""},
    {"Stagevo", "Num= ID= State= TimeNum= MaxNum= Evaluate= RewardType= FinishTime=", ""},
    {"LevelFuBenDataMgr", "Stage EnterId= enterNum= ResisterMsg() GetStagevo() UpdateStagevo()", "Instance"},
    {"PersonalBossVO", "id= num= isfirst= remainTime= passFlag= leftNum= date= GetRemainTime()", ""},
    {"BossDropItem", "ItemID= Count=", ""},
    {"BossFuBenDataMgr",
     "Stage= EnterId= DropItem= ResisterMsg() GetStagevo() UpdateStagevo() OnDropItem() DropItemToString()",
     "Instance"},
    {"WaterDungeonInfo", "wave= exp= time= monster= buyCount= moreExp= moreReward= sweepCount= rightTime=", ""},
    {"ExpFuBenDataMgr", "Info= wave= monster= exp= lastExp= enterID= grade= ResisterMsg()", "Instance"},
    {"SecretDuplDataMgr",
     "tili= counts= vlaTag= vlaTagTeam= simpleMaxLayerCount= list= second= date= EnterLayer= EnterID= EnterTime= "
     "num= value= id= wave= preWave= rates= preRates= EnterTeamID= bSend= ResisterMsg() GetRemainTime() "
     "SendInitDataInfo() Release() InitData() onClearData()",
     "Instance"},
    {"TreasurebossInfo", "bossState= id= remainTimer= date= GetRemainTime()", ""},
    {"TreasureFuBenDataMgr",
     "EnterId= addedTimer= remainTime= date= BossInfo= monsterPostion= ResisterMsg() GetRemainTime() "
     "MoveToMonster()",
     "Instance"},

    // ---- labels over the scene
    {"HPBarManager", "IsHaveBossBar GetCurObjBar()", "Instance"},
    {"HPBar", "ShowDialog()", ""},
    {"FlyAttrManager", "FlyAttrRoot ShowAttrChange() ShowTextChange() GetFlyAttr() RemoveFlyAttr()",
     "ShowAttr= Templates= ShowAttrGap= GetShowAttr()"},
    {"ItemFlyAttr", "NameText= ValueText= AniCurve= Scroll= ChangeText= Effect= ShowType= mType= EffectGo= Init()",
     "ZhanliEffectPath="},
    {"FlyTextCurve",
     "PosXCurve= PosYCurve= ScaleCurve= AlphaCurve= GetAnimationPosX() GetAnimationPosY() GetAnimationScale() "
     "GetAnimationAlpha() GetAnimationTime()",
     ""},
    {"TipCurve", "PosUnit= PosXCurve= PosYCurve= ScaleCurve= AlphaCurve= GetAnimationTime()", ""},

    // ---- cutscenes and sounds
    {"PlotAniMgr",
     "CurID Init() RegisterGameEventListener() TryPlayerCutScene() SkipCutScene() IsHavePlay() SetHavePlay() "
     "IsHaveTaskSubmitAnimation() ChechSubmitTaskPlayAni() CheckDungeon() CheckDialoguePlayAni() "
     "PlayImageAnimation()",
     "Instance UI_PATH= PlayCutScene() GetDungeonID() SetJoystickEnable() TRIGGER_TIME_ONCE "
     "DUNGEON_TYPE_COMPLETE"},
    {"OpenDialogBehaviour",
     "windowName= configID= targetJob= action= markerToJumpTo= markerLabel= timeToJumpTo= isExecutedJumpFlag= "
     "SetJumpToTargetFrame()",
     ""},
    {"OpenLoadingBehaviour",
     "windowName= configID= action= markerToJumpTo= markerLabel= timeToJumpTo= isExecutedJumpFlag= "
     "jumpTargetFrame= SetJumpToTargetFrame()",
     ""},
    {"JumpToAction", "", "None Marker JumpToTime JumpToMarker MarkerAndJumpToMarker"},
    {"SoundMgr", "PlayUISound() PlayOneShot() IsPlaying()", "Volume= GetAudioPath()"},

    // ---- services of the phone
    {"SDKMgr",
     "SDKType bLoginStatus= IsSDK= clickTime= bFirstEnter= Init() Login() Logout() SetExtData() EnterUserCenter() "
     "Pay() Exit() GetExtName() IsSDKLogin() ShowExit() ShowExitConfirm() IsShowCF() ShowCFPanel() ShowCFFloat() "
     "HideCFFloat() TrackRechargeSuccessEvent()",
     "Instance"},
    {"EventLoggerMgr",
     "loggerList= Init() Logout() LogPaySuccess() OnEvent() Level_Begin() Level_Complete() Level_Fail() "
     "Item_Buy() Item_Get() Item_Use() Task_Begin() Coin_Use()",
     "Instance"},
    {"GalleryMgr",
     "Init() OpenPhotoAlbums() OpenCamera() UploadImage() OnUploadImage() DownloadImage() OnDownloadImage()",
     "Instance"},
    {"Submit_Type", "",
     "ST_REGISTER ST_LOGIN ST_CREATE ST_ENTER_GAME ST_LV ST_TUTORIAL_FINISH ST_ENTER_SCENE ST_EXIT"},
    {"AnalyticsEventType", "", "Player_Level Player_Buy TongjiTask Zhuangbei"},
    {"DAAccountType", "", "DA_Anonymous DA_Type10"},
    {"DAGender", "", "DA_UNKNOWN DA_MALE DA_FEMALE"},
    {"DATaskType", "", "DA_GuideLine DA_Other"},
    {"PlatformTool", "", "GetBatteryLevel() GetNetState() GetNetDelay() Restart() GetConfig()"},
    {"PlatformAgent", "",
     "GetConfig() GetBatteryLevel() GetBrand() GetModel() GetSecureID() GetDeveiceId() GetMac() GetDeveiceName() "
     "GetSystemVerison() GetSystemName() GetDeviceModel() GetDeveicType()"},
};

// Returns how the member differs from the expected form, or an empty text.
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

TEST_F(ScriptMembers, ExistInTheFormThatScriptsUse) {
    for (const Members& expected : kScriptsUse) {
        const engine::ClassData* data = engine::Classes().Find(expected.name);
        if (!data) {
            ADD_FAILURE() << expected.name << " isn't a known class";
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
