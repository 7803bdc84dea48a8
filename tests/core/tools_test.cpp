#include "actor/player_data.h"
#include "assets/sg_utils.h"
#include "core/core_entry.h"
#include "core/game_time_mgr.h"
#include "core/main_handler.h"
#include "core/md5.h"
#include "core/small_components.h"
#include "core/ui_sorting_order.h"
#include "engine/interface/canvas_group.h"
#include "engine/interface/input.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "engine/objects/scene.h"
#include "engine/services/host_bridge.h"
#include "engine/show/renderer.h"
#include "handlers/player_util.h"
#include "kit/client.h"
#include "kit/wait.h"
#include "lua/script_fn.h"
#include "messages/items.h"
#include "sample_servers/http_server.h"
#include "script/lua_mgr.h"
#include "view/effects/setting_mgr.h"
#include "world/player_display_mgr.h"

namespace {

using engine::Bytes;
using engine::Vec3;

TEST(Texts, EndAtTheFirstZero) {
    EXPECT_EQ(CommonTools::BytesToString(Bytes{'A', 'B', 0, 'C'}), "AB");
    EXPECT_EQ(CommonTools::BytesToString(Bytes{'A', 'B'}), "AB");
    EXPECT_EQ(CommonTools::BytesToString(Bytes{0, 'A'}), "");
    EXPECT_EQ(CommonTools::BytesToString({}), "");

    const Bytes fields{'A', 'B', 'C', 'D', 'E', 0, 'F', 0};
    EXPECT_EQ(CommonTools::BytesToString2(fields, 0, 4), "");  // no closing 0
    EXPECT_EQ(CommonTools::BytesToString2(fields, 4, 4), "E");
    EXPECT_EQ(CommonTools::BytesToString2(fields, 6, 100), "F");
    EXPECT_EQ(CommonTools::BytesToString2(fields, -1, 4), "");
    EXPECT_EQ(CommonTools::BytesToString2(fields, 8, 4), "");
}

TEST(Texts, InvalidUtf8IsReplaced) {
    const std::pair<std::string, std::string> cases[] = {
        {"\xE4\xB8\xAD\xF0\x9F\x98\x80", "\xE4\xB8\xAD\xF0\x9F\x98\x80"},
        {"a\xFFz", "a\uFFFDz"},
        {"\xE4\xB8", "\uFFFD"},                  // an incomplete character
        {"\xC0\xAF", "\uFFFD\uFFFD"},            // longer than necessary, which is invalid
        {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},  // a surrogate
        {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},
    };
    for (auto& [in, out] : cases) EXPECT_EQ(CommonTools::BytesToString(Bytes(in.begin(), in.end())), out);
}

TEST(Texts, EventsWithoutARecordAreRecognised) {
    EventParameter event;
    EXPECT_TRUE(CommonTools::IsEventMsgNull(nullptr) && CommonTools::IsEventMsgNull(&event));
    event.msgParameter = std::make_shared<MsgData_sPickUpItem>();
    EXPECT_FALSE(CommonTools::IsEventMsgNull(&event));
}

TEST(Texts, EncodingTwiceRestoresTheText) {
    std::string text = "key = value";
    CommonTools::TextDecode(text);
    EXPECT_NE(text, "key = value");
    EXPECT_EQ(CommonTools::TextDecode(text), "key = value");
}

TEST(Texts, ThePlatformMaySetOtherKeys) {
    auto host = std::make_unique<engine::RecordingHost>();
    std::map<std::string, std::string> settings{{"luaKey", "7"}, {"codeKey", "8"}, {"textEncode", "0"}};
    host->answers["GetMetaData"] = [&](const engine::HostValues& args) {
        return engine::HostValue(settings[engine::HostAs<std::string>(args[1])]);
    };
    engine::SetHost(std::move(host));
    const auto keys = [] {
        CommonTools::ReadKeys();
        return std::tuple(CommonTools::luaKey, CommonTools::codeKey, CommonTools::textEncode);
    };
    EXPECT_EQ(keys(), std::tuple(7, 8, false));
    settings.clear();
    EXPECT_EQ(keys(), std::tuple(7, 8, false));
    settings = {{"luaKey", "90"}, {"codeKey", "60"}, {"textEncode", "1"}};
    EXPECT_EQ(keys(), std::tuple(0x5A, 0x3C, true));
    engine::SetHost(nullptr);
}

TEST(Texts, PvpPostfixIsPutBeforeTheNumber) {
    const std::pair<const char*, const char*> cases[] = {{"a_01", "a_pvp_01"}, {"a_1", "a_pvp_1"},
                                                         {"abc", "abc_pvp"},   {"a_b", "a_b_pvp"},
                                                         {"a_", "a__pvp"},     {"", ""}};
    for (auto& [path, variant] : cases) EXPECT_EQ(CommonTools::AddPvpPostfix(path), variant);
}

class Tools : public Client {};

TEST_F(Tools, SetLayerChangesNamedNodesAndEffects) {
    engine::SceneObject* root = engine::NewObject("root");
    engine::SceneObject* body = engine::NewObject("body", root->node());
    engine::SceneObject* effect = engine::NewObject("Effect_fire", body->node());
    CommonTools::SetLayer(root, 7, {"body", "Effect_fire"});
    EXPECT_EQ(root->layer, 0);
    EXPECT_EQ(body->layer, 7);
    EXPECT_EQ(effect->layer, engine::LayerOf("effect"));

    effect->layer = 1;
    const engine::Value scriptsPass[] = {root, 3, {}};  // without a list of names it changes nothing
    engine::CallMethod({}, engine::Classes().Find("CommonTools")->All("SetLayer"), scriptsPass, 3);
    EXPECT_EQ(root->layer, 0);
    EXPECT_EQ(effect->layer, 1);

    CommonTools::SetLayer(root, 9);
    for (const engine::SceneObject* object : {root, body, effect}) EXPECT_EQ(object->layer, 9);
    for (const bool shown : {false, true}) {
        CommonTools::SetlayerUI(root, shown);
        EXPECT_EQ(CommonTools::IsUIActive(body->node()), shown);
    }
    CommonTools::SetTag(body, "shield");
    CommonTools::SetTagActive(root, "shield", false);
    EXPECT_TRUE(root->ActiveSelf() && effect->ActiveSelf() && !body->ActiveSelf());
}

TEST_F(Tools, HiddenNodesStayActive) {
    engine::SceneObject* object = engine::NewObject("panel");
    engine::Node* node = object->node();
    node->SetLocalPosition({1, 2, 3});
    EXPECT_TRUE(CommonTools::IsRenderActive(node));
    CommonTools::SetRenderActive(node, false);
    EXPECT_FALSE(CommonTools::IsRenderActive(node));
    EXPECT_EQ(node->localPosition().x, 1);
    CommonTools::SetRenderActive(node, true);
    EXPECT_EQ(node->localPosition(), Vec3(1, 2, 0));
    for (const bool shown : {false, true}) {
        CommonTools::SetActiveEx(node, shown);
        EXPECT_EQ(node->localScale(), Vec3(shown ? 1 : 0));
        EXPECT_TRUE(object->Active());
    }
    const auto* group = CommonTools::SetCanvasGroupState(object, false, true);
    EXPECT_EQ(group->alpha, 0);
    for (const bool shown : {true, false}) {
        CommonTools::SetSubRenderActive(node, shown);
        EXPECT_EQ(std::pair(CommonTools::IsRenderActive(node), group->alpha), std::pair(shown, shown ? 1.0f : 0));
    }
    CommonTools::LocalPosZToZero(node);
    EXPECT_EQ(node->localPosition(), Vec3(1, 2, 0));
}

TEST_F(Tools, ServerUnitsAreConverted) {
    EXPECT_EQ(CommonTools::ServerPosToClient(1500, -2500), Vec3(1.5000001f, 0, -2.5f));
    EXPECT_NEAR(CommonTools::ServerDirToClient(1570).y, 89.954, 0.001);
}

TEST_F(Tools, TemplateLoaderSetsTheDrawingOrder) {
    ShipFile("ui/title.sceneobject", R"({"name": "title", "children": [
        {"name": "a", "components": [{"class": "MeshRenderer"},
            {"class": "VRN_UISortingOrder", "fields": {"m_Order": 5}}]},
        {"name": "b", "components": [{"class": "VRN_UISortingOrder", "fields": {"m_Order": 3}}]},
        {"name": "c", "components": [{"class": "VRN_UISortingOrder", "fields": {"m_Order": 9}}]}]})");
    engine::SceneObject* parent = engine::NewObject("parent");
    parent->layer = 7;
    auto orders = [&](int order, bool same) {
        engine::SceneObject* made = CommonTools::TemplateLoader("ui/title", parent, order, same);
        EXPECT_EQ(made->layer, 7);
        std::vector<int> orders;
        for (const auto& part : made->AllBelow<VRN_UISortingOrder>()) orders.push_back(part->m_Order);
        const auto* shape = made->AllBelow<engine::Renderer>().at(0).Get();
        EXPECT_EQ(shape->sortingOrder, order > 0 ? orders[0] : 0);
        return orders;
    };
    EXPECT_EQ(orders(100, false), (std::vector{102, 100, 106}));
    EXPECT_EQ(orders(100, true), (std::vector{100, 100, 100}));
    EXPECT_EQ(orders(0, false), (std::vector{5, 3, 9}));
    EXPECT_EQ(CommonTools::AddSubChild(parent->node(), "ui/title")->name, "title");
    EXPECT_EQ(CommonTools::AddSubChild(parent->node(), "ui/missing"), nullptr);
}

TEST_F(Tools, CoordinatesAreReadFromText) {
    auto vector = [](std::string text) { return VRN_sgUtils::StringToVector3(Bytes(text.begin(), text.end())); };
    EXPECT_EQ(vector("(1.5,2,3)"), Vec3(1.5f, 2, 3));
    EXPECT_EQ(vector(std::string("\0\0001,2,3\0\0", 9)), Vec3(1, 2, 3)) << "a field of fixed size";
    EXPECT_EQ(vector("(1,2)"), Vec3(0));
    EXPECT_EQ(vector("1,x,3"), Vec3(0));
    EXPECT_FALSE(VRN_sgUtils::RandomMatch(0));
    EXPECT_TRUE(VRN_sgUtils::RandomMatch(1));
}

TEST_F(Tools, ScriptsSetUpASharedObjectOnce) {
    ShipScript("made = ''");
    LuaMgr::Instance();
    for (int i = 0; i < 2; ++i)
        LuaMgr::DoString("VRN_sgUtils.GetOrCreate('shared', function(object) made = made .. object.name end)");
    EXPECT_EQ(ScriptGlobals().Get<std::string>("made"), "shared");
}

TEST_F(Tools, TheScriptsChooseTheGraphicsQuality) {
    ShipScript(R"(QualityManager = {
        GetQuality = function() return 2 end,
        GetDisplayNum = function() return 7 end,
        GetMaxNum = function() error("broken") end,
        GetMaxRadius = function() return 44 end,
    })");
    ExpectErrors(1);
    EXPECT_EQ(SettingMgr::Instance()->PicSetting(), 2);
    EXPECT_EQ(VRN_PlayerDisplayMgr::MAX_SHOW_NUM, 7);
    EXPECT_EQ(VRN_PlayerDisplayMgr::MAX_VISIBLE_RADUIS, 44);
    EXPECT_EQ(VRN_PlayerDisplayMgr::MAX_VISIBLE_NUM, 30);
    EXPECT_EQ(SettingMgr::Instance()->ActorDisplayNum(), 7);
    LuaMgr::DoString("SettingMgr.Instance.ActorDisplayNum = 12");
    EXPECT_EQ(SettingMgr::Instance()->ActorDisplayNum(), 12);
    EXPECT_EQ(VRN_PlayerDisplayMgr::MAX_SHOW_NUM, 12);
    VRN_PlayerDisplayMgr::MAX_SHOW_NUM = 10;
    VRN_PlayerDisplayMgr::MAX_VISIBLE_RADUIS = 30;
}

TEST_F(Tools, ScriptFunctionsMayBeDefinedLater) {
    ShipScript("");
    EXPECT_EQ(CommonTools::GetDefaultModelId(4, 12), 0);
    EXPECT_FALSE(CommonTools::CanCollectByNumLimit(7));
    CommonTools::ShowAssetLoadInfo("Hut", false);
    LuaMgr::DoString(R"(Common = {
        GetDefaultModelId = function(kind, id) return kind * 1000 + id end,
        CanCollectByNumLimit = function(id) return id == 7 end,
        ShowAssetLoadInfo = function(path, isScene) loads = path .. tostring(isScene) end})");
    EXPECT_EQ(CommonTools::GetDefaultModelId(4, 12), 4012);
    EXPECT_TRUE(CommonTools::CanCollectByNumLimit(7));
    CommonTools::ShowAssetLoadInfo("Field", true);
    EXPECT_EQ(ScriptGlobals().Get<std::string>("loads"), "Fieldtrue");

    EXPECT_TRUE(LuaMgr::DoString("return CommonTools.GetMateName()").at(0).IsNone());
    LuaMgr::DoString("Common.GetMateName = function() return '' end");
    EXPECT_EQ(LuaMgr::DoString("return CommonTools.GetMateName()").at(0).As<std::string>(), "") << "an empty name";

    ScriptMethod<int()> size{"Bag", "Size"};
    LuaMgr::DoString("Bag = {}");
    EXPECT_FALSE(size);
    LuaMgr::DoString("Bag = {size = 3, Size = function(self) return self.size end}");
    EXPECT_EQ(size.Or(0), 3);
}

TEST_F(Tools, ValuesThatArentFunctionsCountAsMissing) {
    ShipScript("");
    LuaMgr::Instance();
    for (const char* other : {"5", "{}", "'text'", "true"}) {
        LuaMgr::DoString("Common = {GetDefaultModelId = " + std::string(other) + "}");
        EXPECT_EQ(CommonTools::GetDefaultModelId(4, 12), 0) << other;
        EXPECT_FALSE(ScriptGlobals().Get<LuaTable>("Common").Get<LuaFunction>("GetDefaultModelId")) << other;
    }
}

TEST_F(Tools, ScriptsCanCallTheBaseTool) {
    ShipScript("");
    ScriptGlobals();
    CoreEntry::CoreInit();
    const auto point = LuaMgr::DoString(
        "return CoreEntry.gAutoPathFindMgr:GetNearPoint(Vector3(0, 0, 0), Vector3(10, 0, 10), 2),"
        " CoreEntry.gBaseTool:GetDistanceInXZ(Vector3(0, 5, 0), Vector3(3, 9, 4))");
    EXPECT_EQ(point.at(0).As<engine::Vec3>(), engine::Vec3(8, 0, 8));
    EXPECT_EQ(point.at(1).As<float>(), 5);
}

TEST_F(Tools, WeakPhonesUseALowerResolution) {
    ShipScript("");
    struct Case {
        int memory, width, height, quality;
    };
    for (const Case& c : {Case{1666, 811, 1756, 1}, Case{1667, 1081, 2341, 2}, Case{2100, 1081, 2341, 2},
                          Case{2101, 1081, 2341, 3}}) {
        engine::Device() = {};
        engine::Device().memoryMegabytes = c.memory;
        engine::Device().nativeWidth = 1081;
        engine::Device().nativeHeight = 2341;
        for (int i = 0; i < 2; ++i) {  // a second call changes nothing
            SettingMgr::Instance()->SetScreenResolution();
            EXPECT_EQ(engine::Device().screenWidth, c.width);
            EXPECT_EQ(engine::Device().screenHeight, c.height);
            EXPECT_EQ(engine::GlobalProperties().GetInt("maximumLOD"), c.quality == 1 ? 500 : 1000);
        }
        EXPECT_EQ(SettingMgr::Instance()->GetPhoneQuality(), c.quality);
    }
}

TEST_F(Tools, EachRoleHasItsOwnPreferences) {
    PlayerUtil::SetBool("AUTOAI_RELIVE", true);
    EXPECT_EQ(engine::Prefs::GetInt("0_AUTOAI_RELIVE"), 1);
    PlayerData::Instance()->RoleID = 123456789012345;
    EXPECT_FALSE(PlayerUtil::GetBool("AUTOAI_RELIVE", false));
    EXPECT_TRUE(PlayerUtil::GetBool("AUTOAI_RELIVE", true));
    PlayerUtil::SetInt("AUTOAI_RELIVE", 5);
    EXPECT_TRUE(PlayerUtil::GetBool("AUTOAI_RELIVE", false));
    EXPECT_TRUE(engine::Prefs::Has("123456789012345_AUTOAI_RELIVE"));
    PlayerUtil::SetFloat("VOLUME", 0.5f);
    EXPECT_EQ(PlayerUtil::GetFloat("VOLUME", 1), 0.5f);
    PlayerUtil::DeleteKey("AUTOAI_RELIVE");
    EXPECT_FALSE(PlayerUtil::HasKey("AUTOAI_RELIVE"));
    EXPECT_TRUE(engine::Prefs::Has("0_AUTOAI_RELIVE"));
    PlayerUtil::DeleteAll();
    EXPECT_FALSE(engine::Prefs::Has("0_AUTOAI_RELIVE"));
}

TEST_F(Tools, MoveFromToUsesWorldCoordinates) {
    engine::Node* parent = engine::NewObject("parent")->node();
    parent->SetPosition({100, 0, 0});
    engine::Node* node = engine::NewObject("child", parent)->node();
    CommonTools::MoveFromTo(node, {1, 0, 0}, {5, 0, 8}, 1);
    EXPECT_EQ(node->position(), Vec3(1, 0, 0));
    Step(0.5, 0.25);
    EXPECT_EQ(node->position(), Vec3(3, 0, 4));
    CommonTools::MoveFromTo(node, {0, 0, 0}, {0, 2, 0}, 0.5f);  // replaces the first movement
    Step(1, 0.25);
    EXPECT_EQ(node->position(), Vec3(0, 2, 0));
    CommonTools::MoveFromTo(node, {0, 0, 0}, {7, 0, 0}, 0);
    EXPECT_EQ(node->position(), Vec3(7, 0, 0));
}

TEST_F(Tools, DelayShowsItsObjectLater) {
    engine::SceneObject* object = engine::NewObject("late");
    object->Add<Delay>()->delayTime = 0.5f;
    Step();
    EXPECT_FALSE(object->Active());
    Step(0.3);
    EXPECT_FALSE(object->Active());
    Step(0.3);
    EXPECT_TRUE(object->Active());
}

TEST_F(Tools, AutoRemoveCountsGameTime) {
    engine::NewObject("short")->Add<VRN_AutoRemove>()->Delay = 0;
    engine::NewObject("long")->Add<VRN_AutoRemove>();
    Step();
    EXPECT_FALSE(engine::Find("short"));
    engine::Clock::SetScale(0);
    Step(3);
    EXPECT_TRUE(engine::Find("long"));
    engine::Clock::SetScale(1);
    Step(2.1);
    EXPECT_FALSE(engine::Find("long"));
}

TEST_F(Tools, SomePartsOfScenesTurn) {
    auto* turning = engine::NewObject("mill")->Add<VRN_RotateThis>();
    turning->speed = Vec3(0, 90, 0);
    for (const bool turns : {true, false}) {
        turning->isRoll = turns;
        Step(0.5);
        EXPECT_NEAR(turning->node()->eulerAngles().y, 45, 2);
    }
}

TEST_F(Tools, DevelopersSeeTheFrameRate) {
    auto* rate = engine::NewObject("rate")->Add<FpsCaculate>();
    for (const double frame : {0.02, 0.05}) {
        Step(1.2, frame);
        EXPECT_NEAR(std::stod(rate->Label().substr(4)), 1 / frame, 2) << rate->Label();
        EXPECT_EQ(engine::FindAny<engine::Text>()->text, rate->Label());
    }
    engine::DestroyNow(rate);
    Step();
    EXPECT_FALSE(engine::FindAny<engine::Text>());
}

// Downloads, the server list and the scripts depend on it.
TEST_F(Tools, TheScriptsAreUpdatedOnEachMap) {
    ShipScript("updates = 0 ModelManager = {DoUpdate = function() updates = updates + 1 end}");
    LuaMgr::Instance();
    VRN_FrameHelper::Instance();
    VRN_FrameHelper::LuaInit = true;
    engine::RegisterScene("Field", [] {});
    for (int map = 1; map <= 3; ++map) {
        engine::LoadScene("Field");
        Step();
        LuaMgr::DoString("updates = 0");
        Step(0.1);
        EXPECT_EQ(ScriptGlobals().Get<int>("updates"), 5) << map;
    }
}

TEST_F(Tools, ScriptsReadTextsOfTheWeb) {
    sample::HttpServer web;
    web.Handle("/notice", {.body = "Welcome"});
    std::vector<std::optional<std::string>> texts;
    for (const char* page : {"/notice", "/missing"}) {
        const std::size_t before = texts.size();
        CommonTools::ReqWebText(web.Url(page), [&](std::optional<std::string> text) { texts.push_back(text); });
        kit::WaitFor([&] { return Step(), texts.size() > before; });
    }
    EXPECT_EQ(texts, (std::vector<std::optional<std::string>>{"Welcome", std::nullopt}));
}

TEST_F(Tools, HiddenChildrenAreDeactivated) {
    engine::SceneObject* parent = engine::NewObject("parent");
    for (const char* name : {"a", "b"}) engine::NewObject(name, parent->node());
    CommonTools::HideChild(parent->node());
    EXPECT_TRUE(parent->Active());
    for (const auto& child : parent->node()->Children()) EXPECT_FALSE(child->Owner()->Active());
}

// Signatures, which the servers check, replace each character beyond ASCII with a question mark.
TEST(Texts, HaveTheMd5OfTheirAsciiForm) {
    EXPECT_EQ(MD5SumTool::GetMD5(std::string()), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(MD5SumTool::GetMD5(std::string("abc")), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(MD5SumTool::GetMD5(std::string("é!中😀")), MD5SumTool::GetMD5(std::string("?!??")));
}

TEST_F(Tools, OnlyOneEffectAtATimeChangesTheClock) {
    EXPECT_TRUE(VRN_TimeScaleTool::SetValue(0.5f));
    EXPECT_FALSE(VRN_TimeScaleTool::SetValue(2));
    EXPECT_EQ(engine::Clock::Scale(), 0.5f);
    VRN_TimeScaleTool::ResetValue();
    EXPECT_EQ(engine::Clock::Scale(), 1);
    EXPECT_TRUE(VRN_TimeScaleTool::SetValue(2));
    VRN_TimeScaleTool::ResetValue();
}

TEST_F(Tools, IntKeeperDisguisesItsNumber) {
    for (int value : {0, 5, -7, 2147483647, -2147483647 - 1})
        for (int i = 0; i < 20; ++i) {
            VRN_IntKeeper keeper(value);
            EXPECT_EQ(keeper.Get(), value);
            EXPECT_NE(keeper.TempValue, value);
        }
    EXPECT_EQ(VRN_IntKeeper().Get(), 0);
}

TEST_F(Tools, PhonesCheckTheFirstFingerAndDesktopsThePointer) {
    using engine::Input;
    auto* screen = engine::NewObject("ui", std::make_unique<engine::RectNode>());
    screen->Add<engine::Canvas>();
    screen->Add<engine::Raycaster>();
    engine::NewObject("button", std::make_unique<engine::RectNode>(), screen->node())->Add<engine::Image>();
    const engine::Vec2 onButton{960, 540}, beside{10, 10};

    Input::FeedPointer(onButton);
    Step();
    EXPECT_TRUE(CommonTools::CheckGuiRaycastObjects());
    engine::Device().platform = engine::Platform::Android;
    EXPECT_FALSE(CommonTools::CheckGuiRaycastObjects());  // no finger is down

    Input::FeedTouch(7, engine::TouchPhase::Began, onButton);
    Input::FeedTouch(8, engine::TouchPhase::Began, beside);
    Input::FeedPointer(beside);
    Step();
    EXPECT_TRUE(CommonTools::CheckGuiRaycastObjects());
    engine::Device().platform = engine::Platform::Desktop;
    EXPECT_FALSE(CommonTools::CheckGuiRaycastObjects());
    Input::Reset();
}

}  // namespace
