/*
 * Runs the script host with small Lua scripts that the tests write to a temporary folder, and at
 * the end with the scripts in the resources folder. Start creates the LuaMgr, which runs main.lua,
 * and defines note and disposed, through which scripts report back to the fixture. The tests then
 * follow the life of the shared environment, the script components, calls from native code into
 * scripts, texts, numbers in words and the start-up stages. Scripts are written first, and the
 * assets folder is set again afterwards. StagesTest adds a clock that scripts can advance.
 */
#include "core/common_setting.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/main_handler.h"
#include "engine/interface/rect_node.h"
#include "engine/interface/widgets.h"
#include "engine/services/assets.h"
#include "engine/services/files.h"
#include "handlers/role_mgr.h"
#include "kit/temp_folder.h"
#include "kit/world.h"
#include "script/bag_data_lua.h"
#include "script/localize_document.h"
#include "script/lua_behaviour.h"
#include "script/lua_mgr.h"
#include "script/num_get_string.h"
#include "start/lua_stages.h"

using engine::Value;

namespace {

// Uses the test's own scripts instead of those in `resources`.
struct LuaHostTest : World {
    void SetUp() override {
        World::SetUp();
        Write("Lua/main.lua", "runs = (runs or 0) + 1");
        // Tests that don't call Start leave disposed undefined, so the script checks for it first.
        Write("Lua/Dispose.lua", "if disposed then disposed() end");
        WriteScrambled("Data/UpSetting.text", "resversion = 1.0.0");
        engine::Assets::SetFolder(folder.Path());
    }
    void TearDown() override {
        // The base class comes first, because objects that it destroys can still run scripts from
        // the test's folder. Then the folder goes back to resources, since the setting outlives
        // the test.
        World::TearDown();
        engine::Assets::SetFolder("resources");
    }
    void Write(const std::string& path, std::string text) {
        // ASSERT_TRUE needs a void function and leaves just this one: after a failure the calling
        // test goes on, already marked as failed.
        ASSERT_TRUE(engine::WriteFileAtomically(folder / path, text));
    }
    void WriteScrambled(const std::string& path, std::string text) { Write(path, CommonTools::TextDecode(text)); }
    void Start() {
        engine::Assets::SetFolder(folder.Path());
        // main.lua runs as soon as the manager exists, before note and disposed are defined, so it
        // can't call them.
        ASSERT_TRUE(LuaMgr::Instance());
        ScriptGlobals().Set("disposed", std::function<void()>([this] { ++disposals; }));
        ScriptGlobals().Set("note", std::function<void(std::string)>([this](std::string s) { notes += s + " "; }));
    }
    template <class T>
    T Global(const char* name) {
        return ScriptGlobals().GetPath<T>(name);
    }
    LuaBehaviour* NewBehaviour(const char* path, bool active = true) {
        auto* object = engine::NewObject("panel");
        // The script is loaded when the object becomes active, so the object stays inactive until
        // LuaPath is set. With active false it is left that way, and the script isn't loaded yet.
        object->SetActive(false);
        auto* behaviour = object->Add<LuaBehaviour>();
        behaviour->LuaPath = path;
        if (active) object->SetActive(true);
        return behaviour;
    }
    kit::TempFolder folder;
    int disposals = 0;
    std::string notes;
};

TEST_F(LuaHostTest, AllManagersShareOneEnvironment) {
    Start();
    Write("Lua/other.lua", "return ...");
    engine::Assets::SetFolder(folder.Path());
    // require passes the module name to the chunk, which returns its arguments, so the first of
    // the two results is that name.
    EXPECT_EQ(LuaMgr::DoString("return require 'Lua/other', 5").at(0).As<std::string>(), "Lua/other");
    LuaEnv* env = LuaMgr::GetLuaEnv();
    engine::NewObject("second")->Add<LuaMgr>();
    EXPECT_EQ(LuaMgr::GetLuaEnv(), env);
    // The second manager joins the environment without running main.lua again, or runs would be 2.
    EXPECT_EQ(Global<int>("runs"), 1);
}

TEST_F(LuaHostTest, RunsScrambledScripts) {
    // Start isn't used: IS_Lua has to be loaded before the manager is created, since it decides
    // between the scripts in Bin/Lua and those in Lua.
    WriteScrambled("Bin/Lua/main.lua", "scrambled = true");
    WriteScrambled("Bin/Lua/Dispose.lua", "");
    WriteScrambled("Data/CommonSetting.text", "IS_Lua = 1\n");
    engine::Assets::SetFolder(folder.Path());
    CommonSetting::Instance()->ReLoadClientSettingData();
    ASSERT_TRUE(LuaMgr::IsLuaBin());
    LuaMgr::Instance();
    EXPECT_TRUE(Global<bool>("scrambled"));
    // A missing global reads as 0. The plain main.lua would have set runs to 1.
    EXPECT_EQ(Global<int>("runs"), 0);
}

TEST_F(LuaHostTest, ScriptsMayBeginWithTheMarkOfSomeEditors) {
    // The UTF-8 byte order mark. The hex escape ends at r because r is no hex digit; a word
    // beginning with a to f would be taken into it.
    Write("Lua/main.lua", "\xEF\xBB\xBFruns = 1");
    Start();
    EXPECT_EQ(Global<int>("runs"), 1);
}

TEST_F(LuaHostTest, GlobalsOfAFailingEntryScriptRemain) {
    Write("Lua/main.lua", "before = 1 error('broken')");
    engine::Assets::SetFolder(folder.Path());
    ExpectErrors(1);
    LuaMgr::Instance();
    // Lua undoes nothing when a chunk fails, so what was assigned before the error remains.
    EXPECT_EQ(Global<int>("before"), 1);
}

TEST_F(LuaHostTest, CollectsGarbageOncePerSecondOfGameTime) {
    Start();
    // The inner table is held only by a table with weak values, so Lua may collect it once no
    // native handle refers to it.
    LuaMgr::DoString("weak = setmetatable({{}}, {__mode = 'v'})");
    // Takes a native handle to the inner table, lets it go and runs a full Lua collection. The
    // reference behind a released handle remains until the manager's own collection, so until then
    // the table survives.
    auto Dropped = [&] {
        { LuaTable held = Global<LuaTable>("weak").Get<LuaTable>(1); }
        LuaMgr::DoString("collectgarbage()");
        return !Global<LuaTable>("weak").GetOr<LuaTable>(1);
    };
    EXPECT_FALSE(Dropped());
    Step(1, 0.5);
    EXPECT_FALSE(Dropped());  // collects only after more than one second
    // Now 1.5 seconds have passed. Dropped isn't used for the last check, because it would take a
    // new handle and so keep the table alive.
    Step(0.5, 0.5);
    LuaMgr::DoString("collectgarbage()");
    EXPECT_FALSE(Global<LuaTable>("weak").GetOr<LuaTable>(1));
}

TEST_F(LuaHostTest, TheEnvironmentOutlivesTheLastScriptComponent) {
    Write("Lua/a.lua", "function OnRemove() note('remove') end");
    Start();
    // A native handle that outlives the environment and has to be empty afterwards.
    LuaFunction held = Global<LuaFunction>("note");
    auto* a = NewBehaviour("Lua/a.lua");
    auto* neverLoaded = engine::NewObject("empty")->Add<LuaBehaviour>();
    auto* inactive = NewBehaviour("Lua/a.lua", false);
    inactive->object()->SetActive(false);
    // Loads the script although the object is inactive, so this component gets OnRemove too.
    inactive->GetEnvTable();
    // The manager goes with the root, but the environment stays as long as a component with a
    // loaded script exists. Dispose.lua runs when a, the last of them, is destroyed.
    engine::DestroyNow(CoreEntry::CoreRootObj().Get());
    EXPECT_TRUE(LuaMgr::GetLuaEnv());
    engine::DestroyNow(neverLoaded->object());
    engine::DestroyNow(inactive->object());
    EXPECT_EQ(disposals, 0);
    engine::DestroyNow(a->object());
    EXPECT_EQ(disposals, 1);
    EXPECT_EQ(notes, "remove remove ");
    EXPECT_FALSE(LuaMgr::GetLuaEnv());
    EXPECT_FALSE(held);
    EXPECT_FALSE(ScriptGlobals());
    Step();
}

TEST_F(LuaHostTest, TheEnvironmentIsDestroyedEvenIfTheShutdownScriptFails) {
    Write("Lua/Dispose.lua", "error('no')");
    Start();
    ExpectErrors(1);
    // No script component exists here, so destroying the root ends the environment at once, in
    // spite of the error.
    engine::DestroyNow(CoreEntry::CoreRootObj().Get());
    EXPECT_FALSE(LuaMgr::GetLuaEnv());
}

// ---- script components

TEST_F(LuaHostTest, ComponentsCallTheFunctionsOfTheirScript) {
    Write("Lua/UI/panel.lua", R"(
        own = 1
        function OnWake() note('wake') end
        function OnBegin() note('begin') end
        function OnTick() note('tick') end
        function OnActivate() note('activate') end
        function OnDeactivate() note('deactivate') end
        function OnRemove() note('remove') error('last') end
    )");
    Start();
    // Backslashes in the path lead to the same file as slashes.
    auto* behaviour = NewBehaviour("Lua\\UI\\panel.lua");
    EXPECT_EQ(notes, "wake activate ");
    Step();
    // exchange returns the notes and empties them. OnBegin waits for the first frame, unlike
    // OnWake and OnActivate, which ran on activation.
    EXPECT_EQ(std::exchange(notes, ""), "wake activate begin tick ");
    EXPECT_EQ(Global<int>("own"), 0);  // the script's variables aren't visible to other scripts
    EXPECT_EQ(behaviour->GetEnvTable().Get<int>("own"), 1);
    EXPECT_EQ(behaviour->GetEnvTable().Get<LuaBehaviour*>("self"), behaviour);
    int index = behaviour->Index();
    EXPECT_EQ(NewBehaviour("Lua/UI/panel.lua")->Index(), index + 1);
    notes.clear();
    ExpectErrors(2);  // from both panels: the second one is destroyed at the end of the test
    engine::DestroyNow(behaviour->object());
    // note runs before the error in OnRemove, and the error doesn't stop the destruction.
    EXPECT_EQ(notes, "deactivate remove ");
}

TEST_F(LuaHostTest, AnInactiveObjectLoadsItsScriptOnDemand) {
    Write("Lua/a.lua",
          "function OnWake() note('wake') end function OnActivate() note('on') end"
          " function OnDeactivate() note('off') end");
    Start();
    auto* behaviour = NewBehaviour("Lua/a.lua", false);
    // GetEnvTable activates the object for a moment to load the script and then restores its
    // state, hence on and off. The later activation calls OnActivate but not OnWake again.
    EXPECT_TRUE(behaviour->GetEnvTable());
    EXPECT_EQ(notes, "wake on off ");
    EXPECT_FALSE(behaviour->object()->ActiveSelf());
    behaviour->object()->SetActive(true);
    EXPECT_EQ(notes, "wake on off on ");
}

TEST_F(LuaHostTest, ComponentsDoNothingWhenTheirScriptIsMissingOrFails) {
    Write("Lua/bad.lua", "function OnWake() note('no') end error('top')");
    Start();
    LogMgr::EnableLog = true;
    auto* missing = NewBehaviour("Lua/none.lua");
    LogMgr::EnableLog = false;
    EXPECT_EQ(log.back().text, "luaScript is null. Path:Lua/none.lua");
    auto* empty = NewBehaviour("  ");
    EXPECT_FALSE(missing->GetEnvTable());
    EXPECT_FALSE(empty->GetEnvTable());
    ExpectErrors(1);
    auto* bad = NewBehaviour("Lua/bad.lua");
    // The table exists although the script failed. OnWake was defined before the error, but it
    // isn't called after a failed load, so notes stays empty.
    EXPECT_TRUE(bad->GetEnvTable());
    EXPECT_NE(log.back().text.find("Lua.Lua.bad:1: top"), std::string::npos) << log.back().text;
    Step();
    EXPECT_EQ(notes, "");
}

TEST_F(LuaHostTest, ScriptsUseInjectedObjectsAsGlobals) {
    Write("Lua/a.lua", "function OnTick() note('own') end");
    Start();
    LuaMgr::DoString("function OnBegin() note('global') end");
    auto* root = engine::NewObject("root");
    root->SetActive(false);
    auto* child = engine::NewObject("button", root->node());
    auto* other = engine::NewObject("button", root->node());
    auto* behaviour = root->Add<LuaBehaviour>();
    behaviour->LuaPath = "Lua/a.lua";
    auto Inject = [&](const char* name, engine::SceneObject* value) {
        auto injection = std::make_shared<InjectionObj>();
        injection->name = name;
        injection->value = value;
        behaviour->Injections.push_back(injection);
    };
    // Spaces around a name are removed. An empty name stands for the object's own name, here
    // button for both, and the later injection replaces the earlier one. An entry without an
    // object is accepted.
    Inject(" first ", child);
    Inject("", child);
    Inject("", other);
    Inject("none", nullptr);
    // The copy is made before either script is loaded. Its injections refer to the copy's own
    // children and not to those of root.
    auto* copy = engine::Instantiate(root);
    root->SetActive(true);
    EXPECT_EQ(behaviour->GetEnvTable().Get<engine::SceneObject*>("first"), child);
    EXPECT_EQ(behaviour->GetEnvTable().Get<engine::SceneObject*>("button"), other);
    EXPECT_EQ(copy->Get<LuaBehaviour>()->GetEnvTable().Get<engine::SceneObject*>("first"),
              copy->node()->ChildAt(0)->Owner());
    // The script has no OnBegin of its own, so the global one is found. The copy was made while
    // root was inactive and stays inactive, so just one component adds notes.
    Step();
    EXPECT_EQ(notes, "global own ");
}

TEST_F(LuaHostTest, ScriptsReceiveTheirIndexInAScrollList) {
    Write("Lua/a.lua", "self.mCellCallBack = function(go, index) note(go.name .. index) end");
    Start();
    auto* behaviour = NewBehaviour("Lua/a.lua");
    behaviour->object()->Send("ScrollCellIndex", {Value(4)});
    EXPECT_EQ(notes, "panel4 ");
    EXPECT_EQ(behaviour->GetPath(), "panel");
}

// ---- native code calls script functions

TEST_F(LuaHostTest, FunctionsAreLookedUpWhenTheirBindingSays) {
    Start();
    // EachCall looks the name up for each call, the default at the first call that finds it, and
    // AtOnce right here, while Some doesn't exist yet. That is why atOnce still gives -1 later.
    ScriptFn<int(int)> eachCall{"Some.Get", Bind::EachCall}, lazy{"Some.Get"}, atOnce{"Some.Get", Bind::AtOnce};
    ScriptMethod<int(int)> method{"Some", "Member"};
    // Or returns the given value for a missing function, while a plain call throws. Neither
    // failure is remembered, so lazy works once Some.Get exists.
    EXPECT_EQ(lazy.Or(-1, 1), -1);
    EXPECT_THROW(lazy(1), engine::NullReference);
    LuaMgr::DoString(
        "Some = {base = 10, Get = function(i) return i end}"
        "function Some:Member(i) return self.base + i end");
    EXPECT_EQ(eachCall.Or(-1, 1), 1);
    EXPECT_EQ(lazy(1), 1);
    EXPECT_EQ(atOnce.Or(-1, 1), -1);
    // ScriptMethod passes Some as self: 10 + 5.
    EXPECT_EQ(method.Or(-1, 5), 15);
    LuaMgr::DoString("function Some.Get(i) return i * 2 end");
    EXPECT_EQ(eachCall(1), 2);
    // lazy keeps the function it found, while eachCall already gets the new one. Forget makes it
    // look again.
    EXPECT_EQ(lazy(1), 1);
    lazy.Forget();
    EXPECT_EQ(lazy(1), 2);
}

TEST_F(LuaHostTest, NativeCodeReadsTheScriptsBag) {
    Start();
    BagDataLua bag;
    // Without ModelManager the getters give 0 or an empty text, and the request has no effect.
    EXPECT_EQ(bag.GetItemNumber(1, 2), 0);
    EXPECT_EQ(bag.GetEquipName(1), "");
    bag.SendUseItemRequest(1, 2, 3, 4);
    LuaMgr::DoString(R"(ModelManager = {BagDataModel = {factor = 3,
        GetItemNumber = function(self, bag, pos) return (bag + pos) * self.factor end,
        GetItemInfoByUID = function(self, uid) return {UID = uid} end,
        SendUseItemRequest = function(self, ...) note(table.concat({...}, ',')) end,
        GetBuyPotionID = function() return 77 end}})");
    // The model is passed as self: (1 + 2) * 3.
    EXPECT_EQ(bag.GetItemNumber(1, 2), 9);
    // A double holds 53 significant bits and would lose the final 1, so the ID must pass through
    // Lua as a 64-bit integer.
    EXPECT_EQ(bag.GetItemInfoByUID((1LL << 60) + 1).Get<std::int64_t>("UID"), (1LL << 60) + 1);
    EXPECT_FALSE(bag.GetPotion());
    EXPECT_EQ(bag.GetBuyPotionID(), 77);
    bag.SendUseItemRequest(1, 2, 3, 4);
    EXPECT_EQ(notes, "1,2,3,4 ");
    // Functions that are first called after a replacement of the model still come from the old one.
    LuaMgr::DoString(
        "local old = ModelManager.BagDataModel; function old:GetEquipName(pos) return 'old' .. pos end"
        " ModelManager.BagDataModel = {GetEquipName = function() return 'new' end}");
    EXPECT_EQ(bag.GetEquipName(3), "old3");
}

// ---- texts

TEST_F(LuaHostTest, TheScriptsProvideTexts) {
    Start();
    // Without Common.GetDoc the text is built from the number and the parameter, which is empty
    // here.
    EXPECT_EQ(LocalizeDocument::GetDoc(1414), "doc_1414_");
    EXPECT_EQ(LocalizeDocument::GetDoc(5, "a&b"), "doc_5_a&b");
    LuaMgr::DoString("Common = {GetDoc = function(id, param) return id .. '=' .. param end}");
    auto* object = engine::NewObject("label", std::make_unique<engine::RectNode>());
    object->SetActive(false);
    auto* text = object->Add<engine::Text>();
    text->text = "old";
    auto* document = object->Add<LocalizeDocument>();
    document->ID = 7;
    document->Param = "x";
    auto* plain = engine::Instantiate(object);
    plain->Get<LocalizeDocument>()->ID = 0;
    object->SetActive(true);
    plain->SetActive(true);
    EXPECT_EQ(text->text, "7=x");
    EXPECT_EQ(plain->Get<engine::Text>()->text, "old");
    LuaMgr::DoString("function Common.GetDoc() return 'new' end");
    // GetDoc keeps the function it found first. Destroying an object with a LocalizeDocument makes
    // it look again, even though plain still has one.
    EXPECT_EQ(LocalizeDocument::GetDoc(7, "x"), "7=x");
    engine::DestroyNow(object);
    EXPECT_EQ(LocalizeDocument::GetDoc(7, "x"), "new");
}

TEST(NumGetStringTest, WritesNumbersInChineseCharacters) {
    // At most two decimals count, and they follow without a decimal point: 12.05 is twelve, zero,
    // five, and 0.125 gives the digits 1 and 2. -0.004 counts as zero and isn't refused like -1.
    // 1e12 still has words; 1e13 and NAN share one message.
    const std::pair<double, const char*> kCases[] = {{0, "零"},
                                                     {1, "一"},
                                                     {10, "十"},
                                                     {15, "十五"},
                                                     {110, "一百一十"},
                                                     {105, "一百零五"},
                                                     {1000, "一仟"},
                                                     {10000, "一万"},
                                                     {100000, "一拾万"},
                                                     {100000000, "一亿"},
                                                     {100010000, "一亿零一万"},
                                                     {100500000, "一亿零五拾万"},
                                                     {12.05, "十二零五"},
                                                     {3.5, "三五"},
                                                     {0.05, "五"},
                                                     {0.5, "五"},
                                                     {-1, "不转换欠条"},
                                                     {0.004, "零"},
                                                     {-0.004, "零"},
                                                     {0.125, "一二"},
                                                     {1000000000000, "一万亿"},
                                                     {1e13, "很难想象谁会有这么多钱！"},
                                                     {NAN, "很难想象谁会有这么多钱！"}};
    for (auto& [number, words] : kCases) EXPECT_EQ(VRN_NumGetString::NumGetStr(number), words) << number;
    // The flag asks for units: 10 becomes 一拾 with them, while 1905 without them is read digit by
    // digit. A letter or too many digits, here 14, gives a message and not an exception.
    const std::tuple<const char*, bool, const char*> kDigits[] = {
        {"", true, ""},
        {"1905", false, "一九零五"},
        {"10", true, "一拾"},
        {"100500000", true, "一亿零五拾万"},
        {"1a", false, "转换错误！not a digit"},
        {"12345678901234", true, "转换错误！too many digits"}};
    for (auto& [digits, units, words] : kDigits)
        EXPECT_EQ(VRN_NumGetString::LowercaseGetCap(digits, units), words);
    // Reverses whole characters, not the bytes of their encoding.
    EXPECT_EQ(VRN_NumGetString::Reversion_Str("一二3"), "3二一");
}

// ---- start-up stages of the scripts

struct StagesTest : LuaHostTest {
    void SetUp() override {
        LuaHostTest::SetUp();
        Start();
        // work moves the fixture's clock forward, so a script can use up time without waiting and
        // the time budgets give the same result on each run.
        ScriptGlobals().Set("work", std::function<void(double)>([this](double seconds) { realTime += seconds; }));
        LuaMgr::DoString("calls = 0; function GetInitProgress() note('progress') return 0.5 end");
    }
    engine::RectNode* Rect(const char* name) {
        auto* node = engine::NewObject(name, std::make_unique<engine::RectNode>())->node();
        return static_cast<engine::RectNode*>(node);
    }
};

TEST_F(StagesTest, TheFirstStageCallsTheScriptsWithinATimeBudget) {
    LuaMgr::DoString(
        "function InitGame() calls = calls + 1 work(0.02) return calls == 4 end"
        " VideoPlayerManager = {PlayVideoAtBeginningGame = function() note('video') end}");
    auto* bar = engine::NewObject("bar")->Add<VRN_UILuaInit>();
    bar->Progress = Rect("fill");
    bar->Thumber = Rect("thumb");
    bar->ProgresXStart = 28;
    auto* stage = engine::NewObject("stage")->Add<LuaInit>();
    stage->InitUI = bar;
    Step();
    // Each call uses 0.02 seconds. After two calls, at 0.04, a third still fits; at 0.06 the stage
    // leaves the rest to the next frame.
    EXPECT_EQ(Global<int>("calls"), 3);
    EXPECT_EQ(notes, "progress ");
    // The bar starts at 28 and gains 800 at full progress: 28 + 0.5 * 800 = 428. The thumb later
    // stands at 28 + 800 = 828.
    EXPECT_FLOAT_EQ(bar->Progress->size().x, 428);
    EXPECT_FLOAT_EQ(bar->Progress->size().y, 14);
    Step();
    EXPECT_EQ(Global<int>("calls"), 4);
    Step();
    EXPECT_FLOAT_EQ(bar->Thumber->anchoredPosition().x, 828);
    // The end takes two more frames after the last call: the first shows the full bar, the second
    // plays the video and sets LuaInit.
    EXPECT_FALSE(VRN_FrameHelper::LuaInit);
    Step();
    EXPECT_EQ(notes, "progress video ");
    EXPECT_TRUE(VRN_FrameHelper::LuaInit);
}

TEST_F(StagesTest, TheFirstStageGoesOnWithoutAProgressBar) {
    LuaMgr::DoString(
        "function InitGame() calls = calls + 1 work(0.06) return calls == 2 end"
        " function GetInitProgress() error 'no progress' end"
        " VideoPlayerManager = {PlayVideoAtBeginningGame = function() end}");
    engine::NewObject("stage")->Add<LuaInit>();
    // One call of 0.06 seconds uses up a frame, so InitGame finishes in the second. The failing
    // GetInitProgress is reported once, and the stage goes on.
    for (int i = 0; i < 4; ++i) Step();
    EXPECT_TRUE(VRN_FrameHelper::LuaInit);
    ExpectErrors(1);
}

TEST_F(StagesTest, TheFirstStageStopsWithAnErrorIfInitGameIsMissing) {
    ExpectErrors(2);  // names the function, and says that the update starts again
    engine::NewObject("stage")->Add<LuaInit>();
    Step(0.1);
    EXPECT_FALSE(VRN_FrameHelper::LuaInit);
}

TEST_F(StagesTest, EnteringTheGameAgainRestartsTheStage) {
    LuaMgr::DoString("function InitEnter() calls = calls + 1 work(0.06) return calls > 3 end");
    auto* bar = engine::NewObject("bar")->Add<VRN_UILuaEnter>();
    bar->m_Fill = Rect("fill");
    bar->m_Thumb = Rect("thumb");
    auto* stage = engine::NewObject("stage")->Add<LuaEnter>();
    stage->EnterUI = bar;
    ScriptGlobals().Set("stage", stage);
    LuaMgr::DoString("stage:DoLoad()");
    // This stage fills the bar up to 0.3, so a progress of 0.5 gives 0.15. DoLoad makes its first
    // call of InitEnter at once, without waiting for a frame.
    EXPECT_FLOAT_EQ(bar->m_Fill->size().x, 699 * 0.15f);
    LuaMgr::DoString("stage:DoLoad()");
    EXPECT_EQ(Global<int>("calls"), 2);
    Step();
    EXPECT_EQ(Global<int>("calls"), 3);  // the second DoLoad has replaced the first one's routine
    Step();
    Step();
    EXPECT_FLOAT_EQ(bar->m_Fill->size().x, 699 * 0.3f);
    // The fourth call has returned true and the bar has reached this stage's end, but the flag
    // follows a frame later.
    EXPECT_FALSE(LuaMgr::IsLuaInit());
    Step();
    EXPECT_TRUE(LuaMgr::IsLuaInit());
}

// ---- the scripts in `resources`

TEST(ShippedScriptsTest, DefineTheFunctionsThatTheClientCalls) {
    // Without a fixture, the test clears the single instances itself, before and after, and the
    // world at the end.
    engine::ResetSingles();
    engine::Assets::SetFolder("resources");
    for (const char* path : {"GetInitProgress", "InitEnter", "ModelManager.DoUpdate", "Common.GetDoc",
                             "ConfigData.ConstsConfig.GetNameConsts", "ConfigData.ItemConfig.GetItemCfg",
                             "Net.OnDispatchMsg", "Net.OnRegisterMsgType"})
        EXPECT_TRUE(ScriptGlobals().GetPath<LuaFunction>(path)) << path;
    EXPECT_GT(ScriptGlobals().GetPath<int>("ConfigData.ItemConfig.BagInitSize"), 0);
    EXPECT_GT(ScriptGlobals().GetPath<int>("ConfigData.ConstsConfig.NameToValue.mountDistance.val1"), 0);
    ScriptFn<bool()> initGame{"InitGame"};
    // Counts the calls of InitGame: if the third returns true, calls is 3. If the script never
    // finishes, the loop ends at 100 and the check below fails instead of the test hanging.
    int calls = 1;
    while (!initGame() && calls < 100) ++calls;
    EXPECT_GT(calls, 2);
    EXPECT_LT(calls, 100);
    EXPECT_EQ(LocalizeDocument::GetDoc(1304, "5"), "You need level 5");
    // The test creates no script component, so the environment ends with the root object.
    engine::DestroyNow(CoreEntry::CoreRootObj().Get());
    EXPECT_FALSE(LuaMgr::GetLuaEnv());
    engine::ResetWorld();
    engine::ResetSingles();
}

}  // namespace
