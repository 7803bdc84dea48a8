#include "check_content/content_check.h"

#include <gtest/gtest.h>

#include <cstring>

#include "engine/services/files.h"
#include "kit/model.h"
#include "kit/project_file.h"
#include "kit/temp_folder.h"

namespace {

TEST(Samples, HaveNoMistakes) {
    EXPECT_EQ(ContentCheck(kit::ProjectFile("resources")).Run(), std::vector<std::string>());
}

// A change of the samples, and all that the check should then report: "" when the change is no mistake. Without
// `wrong` the file is deleted.
struct Change {
    const char *file, *right, *wrong, *report;
    friend void PrintTo(const Change& change, std::ostream* out) { *out << change.report; }
};

constexpr Change kWrongNames[] = {
    {"Scene/Story/Welcome.sceneobject", "\"markerToJumpTo\": \"again\"", "\"markerToJumpTo\": \"agin\"",
     "Scene/Story/Welcome.sceneobject: markerToJumpTo: there is no markerLabel \"agin\""},
    {"Lua/Config/t_maintask.lua", "kind = 2, ", "kind = 4, ",
     "t_maintask[2].questGoals: there is no row 2001 in t_collect"},
    {"Lua/Config/t_maintask.lua", "kind = 2, ", "",
     "t_maintask[2].kind: it is missing or empty, or a text without quotation marks"},
    {"Lua/Config/t_maintask.lua", "kind = 2, ", "kind = '2', ",
     "t_maintask[2].kind: it has to be a number, without quotation marks"},
    {"Lua/Config/t_maintask.lua", "{[10001] = 2}", "{10001}",
     "t_maintask[2].items: there is no item 1, or its number is missing. Two potions are {[10001] = 2}"},
    {"Lua/Config/t_maintask.lua", "{[10001] = 2}", "'10001,2'",
     "t_maintask[2].items: it has to be a list in braces"},
    {"Lua/Config/t_collect.lua", "{[10001] = 2}", "{['10001'] = 2}",
     "t_collect[4002].items: there is no item 10001, or its number is missing. Two potions are {[10001] = 2}"},
    {"Lua/Config/t_collect.lua", "{[10001] = 2}", "{[10001] = 0}",
     "t_collect[4002].items: there is no item 10001, or its number is missing. Two potions are {[10001] = 2}"},
    {"Lua/Config/t_maintask.lua", "[2] = {id = 2", "[1] = {id = 1",
     "t_maintask[1]: two rows have this number, and only the last one counts"},
    {"Lua/Config/t_dailytask.lua", "[101] = {id = 101", "[1] = {id = 1",
     "t_dailytask[1]: t_maintask[1] has this number, too"},
    {"Lua/Config/t_collect.lua", "distance = 2", "distance = 1",
     "t_collect[4001].distance: players can't go that near to everything. Use at least 2"},
    {"Lua/Config/t_monster.lua", "\nreturn monsters", "",
     "Lua/Config/t_monster can't be read: Lua/Config/t_monster returns nothing"},
    {"Lua/Config/t_monster.lua", "\nchief.rage", "\nchief.rag",
     "t_monster[2003].rag: the comment at the top of the table doesn't explain this column. Is it misspelt?"},
    {"Lua/Config/t_monster.lua", "\"boar\"", "boar",
     "Lua/Config/t_monster.lua: there is no boar\n"
     "t_monster[2002].name: it is missing or empty, or a text without quotation marks"},
    {"Lua/Config/t_consts.lua", "fval = 1.2,", "fval = 1,2,",
     "t_consts[3]: 2 belongs to no column. Are quotation marks missing, or is it a decimal comma?"},
    {"Lua/Config/t_map.lua", "\"ridge\", \"\")", "\"rigde\", \"\")",
     "t_map[1002].picture: there is no picture Map:rigde\n"
     "t_map[1002].res: there is no file Scene/allMap/field/rigde.scene"},
    {"Lua/Config/t_MainPanelUI.lua", "\"UIArenaFail\"", "\"UIArenaFails\"",
     "t_MainPanelUI: the client needs the panel UIArenaFail"},
    {"Lua/Config/tables.lua", "\"t_guildpos\", ", "", "tables.lua: t_guildpos isn't in the list"},
    {"Lua/Config/tables.lua", "\"t_door\", ", "",
     "t_map[1005].doors: there is no row 2 in t_door\n"
     "t_map[1005].doors: there is no row 3 in t_door\n"
     "t_map[1005].doors: there is no row 4 in t_door\n"
     "tables.lua: t_door isn't in the list"},
    {"Lua/Config/t_playerinfo.lua", "\n}",
     "[2] = {id = 2, name = 'Archer', dress = 20101, arm = 20001, attacks = {10101}, groups = {}}}",
     "t_equip[20001].vmesh2: Archer needs a model, too, or 0 if this profession never wears it\n"
     "t_equip[20002].vmesh2: Archer needs a model, too, or 0 if this profession never wears it\n"
     "t_equip[20101].vmesh2: Archer needs a model, too, or 0 if this profession never wears it\n"
     "t_fashion[21001].vmesh2: Archer needs a model, too, or 0 if this profession never wears it\n"
     "t_hero[1].model: each of the 2 professions needs a model, with \"#\" between them\n"
     "t_playerinfo[2].arm: t_equip[20001] has no vmesh2, the model for this profession\n"
     "t_playerinfo[2].dress: t_equip[20101] has no vmesh2, the model for this profession"},
    {"Lua/Config/t_camp.lua", "[1] = {id = 1", "[4] = {id = 4", "t_camp: the client needs the row 1"},
    {"Lua/Config/t_portal.lua", "limitLv = 1,", "limitLv = id == 1 and 30 or 1,",
     "t_portal[1].limitLv: there is no row 30 in t_levelup"},
    {"Lua/Config/t_portal.lua", "targetMap = map,", "",
     "t_portal[1].targetMap: it is missing or empty, or a text without quotation marks\n"
     "t_portal[2].targetMap: it is missing or empty, or a text without quotation marks\n"
     "t_portal[3].targetMap: it is missing or empty, or a text without quotation marks\n"
     "t_portal[4].targetMap: it is missing or empty, or a text without quotation marks"},
    {"Lua/Config/t_skill.lua", "Skill:whirl", "Skil:whirl", "t_skill[10201].icon: there is no picture Skil:whirl"},
    {"Lua/Config/documents.lua", "[1304]", "[1299]", "documents[1304]: the client needs this text"},
    {"Lua/Config/documents.lua", "level {0}", "level {1}",
     "documents[1304]: the client puts nothing in the place of {1}"},
    {"Lua/Config/documents.lua", "NewHp:king", "NewHp:könig", "documents[1419]: there is no picture NewHp:könig"},
    {"Data/InterfaceTexts.json", "of {1} MB", "of {2} MB",
     "Data/InterfaceTexts.json[12]: the client puts nothing in the place of {2}"},
    {"Data/InterfaceTexts.json", "\"9\"", "\"09\"", "Data/InterfaceTexts.json[9]: the client needs this text"},
    {"Lua/Main/UIRevive.lua", "GetUp =", "GetUP =", "A button of UIRevive: UIRevive has no part GetUP"},
    {"Lua/Main/UIRevive.lua", "self.ui.Note", "self.ui.Notes", "Lua/Main/UIRevive.lua: there is no Notes"},
    {"Lua/Main/UICommonTk.lua", "ui.OkText.text", "ui.OkText.txet", "Lua/Main/UICommonTk.lua: there is no txet"},
    // A text with two dashes is no comment.
    {"Lua/Main/UIRevive.lua", "self.ui.Note.text", R"(print('It\'s -- "' .. Clock.nwo) -- isn't it, Clock.then
    self.ui.Note.text)",
     "Lua/Main/UIRevive.lua: there is no Clock.nwo"},
    {"Lua/Main/UIRevive.lua", "self.ui.Note.text", R"(
    local icons, atlas = {}, AtlasManager.Instance
    for i = 1, 3 do icons[i] = atlas:GetSprite("Fair:flame_0" .. i) end
    icons[4], icons[5] = atlas:GetSprite "Fair:star", atlas:GetSprite("Fair:stra")
    self.ui.Note.text)",
     "Lua/Main/UIRevive.lua: there is no picture Fair:stra"},
    {"UI/Templates/Fair/UIShowroom.sceneobject", "Fair/ModelView", "Fair/ModelVeiw",
     "UI/Templates/Fair/UIShowroom.sceneobject: MagicKeyDrag.modelParentPath: there is no file "
     "UI/Templates/Fair/ModelVeiw.sceneobject"},
    {"Data/skill/SkillClassDisplayDesc.xml", "<repeate value", "<repeat value",
     "Data/skill/SkillClassDisplayDesc.xml: there is no element repeat. If another program needs it, say so in "
     "the "
     "file: <!-- elsewhere: repeat -->"},
    {"Data/MapData/1001_Info.xml", "angleY=", "angley=",
     "Data/MapData/1001_Info.xml: there is no attribute angley. If another program needs it, say so in the file: "
     "<!-- elsewhere: angley -->"},
    {"UI/Atlas/Icon/bag.svg", "</svg>", "", "UI/Atlas/Icon/bag.svg, line 8: Start-end tags mismatch"},
    {"Lua/Main/UIRevive.lua", "PlayerRevive()", "PlayerRevived()",
     "Lua/Main/UIRevive.lua: there is no PlayerRevived"},
    {"Lua/Main/UIRevive.lua", "ModelManager.PlayerModel", "ModelMgr.PlayerModel",
     "Lua/Main/UIRevive.lua: there is no ModelMgr"},
    {"Lua/Bag/Bag.lua", "function Bag:OnShow", "function Bag:Onshow",
     "Lua/Bag/Bag.lua: nobody uses Onshow. Panels can have OnShow, ShowInfo, OnHide, events, clicks, InitData"},
    {"Lua/Bag/Bag.lua", "\nreturn Bag", R"(
function Bag:OnShwo() self:OnTik() end
function Bag:OnTick() self:List("Wares", {}, self.OnTik) end
function Bag:Close() CoreEntry.gAudioMgr:PlayOneShot(3) end
function Bag:OnTik() MainPanelMgr.Instance.Open "Bag" return "Level " + self.ui.Frame.Text, self.ui.GetUp end
Bag.events.GE_PLAYER_LV = Bag.Refresh
Bag.click = {}
return Bag)",
     "Lua/Bag/Bag.lua: Bag has no part GetUp\n"
     "Lua/Bag/Bag.lua: Bag has no part Wares\n"
     "Lua/Bag/Bag.lua: Frame has no Text. Image has Get, rect, object, sprite, raycastTarget and 11 more.\n"
     "Lua/Bag/Bag.lua: all panels have a Close of their own. Choose another name\n"
     "Lua/Bag/Bag.lua: events: write [GameEvent.GE_PLAYER_LV] in place of GE_PLAYER_LV\n"
     "Lua/Bag/Bag.lua: join texts with \"..\", not with \"+\"\n"
     "Lua/Bag/Bag.lua: nobody uses OnShwo. Panels can have OnShow, ShowInfo, OnHide, events, clicks, InitData\n"
     "Lua/Bag/Bag.lua: nobody uses OnTick. Panels can have OnHide, clicks, AniCallFun, OnShow, events, InitData\n"
     "Lua/Bag/Bag.lua: nobody uses click. Panels can have clicks, AniCallFun, OnHide, InitData, ShowInfo, OnShow\n"
     "Lua/Bag/Bag.lua: there is no row 3 in t_audio\n"
     "Lua/Bag/Bag.lua: write MainPanelMgr.Instance:Open in place of MainPanelMgr.Instance.Open"},
    {"Lua/Fair/Plate.lua", "function OnTick", "function Ontick",
     "Lua/Fair/Plate.lua: nobody uses Ontick. Things on a map can have OnTick, OnActivate, OnWake, OnBegin, "
     "OnDeactivate, OnRemove"},
    {"Lua/Fair/Plate.lua", "function OnTick", "local function OnTick",
     "Lua/Fair/Plate.lua: nobody calls OnTick, because it is \"local\""},
    {"Lua/Quests.lua", "InitPlayerData", "InitPlayrData",
     "Lua/Quests.lua: nobody uses InitPlayrData. Models can have InitPlayerData, Update, RegisterNetMsg, Reset"},
    {"Lua/Config/t_buff.lua", "\"1.5\"}", "\"0\"}",
     "t_buff[511].buff_param: 0 is no size, so nobody would see it. 1 is the normal size"},
    {"Lua/Config/t_monster.lua", "wrestler.hit_sound = 4", "wrestler.hit_sound = 0",
     "t_monster[2004].scale: 0 is no size, so nobody would see it. 1 is the normal size"},
    {"Lua/Config/t_monster.lua", "20031,20032", "20031;20032",
     "t_monster[2003].skill_id: there is no row 20031;20032 in t_skill. Several values need \",\" between them"},
    {"Lua/Config/t_animation.lua", "monster = 2, ", "",
     "t_animation[4]: it never starts. It needs scene, quest, monster or dungeontype"},
    {"Scene/Story/Welcome.sceneobject", ", \"timeToJumpTo\": 2.5", "",
     "Scene/Story/Welcome.sceneobject: the OpenDialog at 1 seconds needs \"action\": 2 and a \"timeToJumpTo\" "
     "of at least 1.9, or the cutscene never goes on"},
    {"Scene/Story/Welcome.sceneobject", "\"action\": 3", "\"action\": 2",
     "Scene/Story/Welcome.sceneobject: a TimeMachineClip jumps to the marker \"again\" only with \"action\": 3"},
    {"Lua/Bag/Bag.lua", "touch.onDragBegin", "touch.onDragBegn",
     "Lua/Bag/Bag.lua: nobody calls onDragBegn. Is it onDragBegin?"},
    {"Lua/Fair/UIFigures.lua",
     "object).onDrag = ", "object).OnDrag = ", "Lua/Fair/UIFigures.lua: nobody calls OnDrag. Is it onDrag?"},
    {"Lua/Bag/Bag.lua", "touch.onDragBegin", "touch.onClick",
     "Lua/Bag/Bag.lua: nobody calls onClick. Is it onPointerClick?"},
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
local Tasks = {}
function Tasks.Refresh() self.count = 0 end
function Tasks.Count() return 0 end
function Tasks:Show() self.count = 1 end
local)",
     "Lua/Main/UIRevive.lua: function Tasks.Refresh uses self. Write \":\" instead of \".\""},
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
print("Effect/skill/attack/fx_blade", "Effect/skill/attack/fx_blaed", "Effect/Frame", "Effect/skill/attack/fx_" .. 1)
local)",
     "Lua/Main/UIRevive.lua: there is no file Effect/skill/attack/fx_blaed"},
    {"Lua/Config/t_skillaction.lua", "Action(20011, \"attack01\")", "Action(20011, \"attack01\", nil, 0, 2)",
     "t_skillaction[20011].skillWarning: only bosses mark the ground, and none has this skill. hpCount = 1 in "
     "t_monster makes a boss"},
    {"Lua/Config/t_model.lua", "type == 3 and \"NewHp:chief\" or",
     "type == 3 and id ~= 203 and \"NewHp:chief\" or",
     "t_model[203].head_icon: t_monster[2003] is a boss and needs a picture beside its health bar\n"
     "t_model[203].head_icon: t_monster[2004] is a boss and needs a picture beside its health bar"},
    {"Lua/Config/t_npc.lua", "open_dialog = 1", "open_dialog = 0",
     "t_npc[3001].open_dialog: it has to be 1, because the character is the finishNpc of a quest"},
    {"Lua/Bag/Bag.lua", "GE_BAG_INFO", "GE_COLLECTION_UPDATE",
     "Lua/Bag/Bag.lua: nobody fires GE_COLLECTION_UPDATE"},
    // Without `self`
    {"Lua/Main/UIRevive.lua", "self.ui.Note", "OnShow() ui.Note",
     "Lua/Main/UIRevive.lua: there is no OnShow\nLua/Main/UIRevive.lua: there is no ui"},
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
---[[ no long comment
function Pay(event, bill)
    local bag = CoreEntry.gBag
    done = bag
    if event == GameEvent.GE_BAG then CoreEntry.gActorMgr.MainPlayer:GetPositoin(PlayerData.Instance.CurHP) end
end --]]
function Count(ui) return bill, parts, ({ui:Get(NumberScrol), ui:Get("NumberScroll")})[1].Vlaue, ui:Get "NumberScrool" end
local)",
     "Lua/Main/UIRevive.lua: there is no CoreEntry.gActorMgr.MainPlayer:GetPositoin\n"
     "Lua/Main/UIRevive.lua: there is no CoreEntry.gBag\n"
     "Lua/Main/UIRevive.lua: there is no GameEvent.GE_BAG\n"
     "Lua/Main/UIRevive.lua: there is no NumberScrol\n"
     "Lua/Main/UIRevive.lua: there is no NumberScrool\n"
     "Lua/Main/UIRevive.lua: there is no PlayerData.Instance.CurHP\n"
     "Lua/Main/UIRevive.lua: there is no Vlaue\n"
     "Lua/Main/UIRevive.lua: there is no bill\n"
     "Lua/Main/UIRevive.lua: there is no parts"},
    {"UI/Templates/root/Panel.sceneobject", "Lua/Panel.lua", "Lua/Panel",
     "Lua/Panel.lua: there is no self\n"
     "Lua/Panel.lua: there is no timeLineBehaviour\n"
     "UI/Templates/root/Panel.sceneobject: PanelBase.LuaPath: there is no file Lua/Panel"},
    {"Lua/Main/UIMain.lua", "Open \"UIGamePad\"", "Open( \"UIGamePads\" )",
     "Lua/Main/UIMain.lua: there is no panel UIGamePads"},
    {"Lua/PlayerModel.lua", "panels:ShowDialog \"UIRevive\"", "panels:ShowDialog \"UIRevives\"",
     "Lua/PlayerModel.lua: there is no panel UIRevives"},
    {"Scene/Fair/ScenePanels.sceneobject", "\"UIChapter\"", "\"UIChapters\"",
     "Scene/Fair/ScenePanels.sceneobject: OpenLoading.windowName: there is no panel UIChapters"},
    {"Scene/Fair/ScenePanels.sceneobject", "\"WindowName\": \"UIRole\"", "\"WindowName\": \"UIRoles\"",
     "Scene/Fair/ScenePanels.sceneobject: OpenWindow.WindowName: there is no panel UIRoles"},
    {"Scene/Fair/ScenePanels.sceneobject", ", \"WondowName\": \"UIRole\"", "",
     "Scene/Fair/ScenePanels.sceneobject: CloseWindow.WondowName: it is missing or empty"},
    {"Lua/Fair/Bonfire.lua", "ShowTips \"You", "ShowTips You",
     "Lua/Fair/Bonfire can't be read: module Lua/Fair/Bonfire: Lua/Fair/Bonfire:3: syntax error near 'You'"},
    {"Scene/VRN_SceneStart.scene", "", nullptr, "Scene/VRN_SceneStart.scene: the client needs this file"},
    {"Data/ServerList.xml", "", nullptr, "Data/ServerList.xml: the client needs this file"},
    {"UI/Templates/FlyText/FlyText_Crit.sceneobject", "", nullptr,
     "UI/Templates/FlyText/FlyText_Crit.sceneobject: the client needs this file"},
    {"Data/UpSetting.text", "RootUrl =", "RootURL =", "Data/UpSetting.text.RootUrl: it is missing or empty"},
    {"Data/ServerList.xml", " port=\"18081\"", "", "Data/ServerList.xml: server.port: it is missing or empty"},
};
constexpr Change kFineChanges[] = {
    {"Lua/Config/t_maintask.lua", "\nreturn {", "\nreturn { --[[\n[1] = {id = 1},\n[1] = {id = 1}, ]]", ""},
    {"Lua/Config/t_maintask.lua", "thanks = \"The cough can come now. Thank you!\"", "", ""},
    {"Lua/Config/t_horse.lua", "{10002, 5}", "{\n[1] = 10002,\n[2] = 5}", ""},
    {"Lua/Config/t_monster.lua", "hp = hp, attack = attack, exp = exp, drop = drop", "", ""},
    {"Lua/Config/documents.lua", "[1406] = \"{0}", "[1406] = \"{3} {0}", ""},
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
-- self.ui.Old.text = Old.Text
function IsNear(Shop) return Shop.Open and CoreEntry.gActorMgr.MainPlayer:GetPosition().x < 9 end
local greeting = 'Come in.Please \'sit\' down'
local shop = {} shop.width, shop.height = 4, 3
print(shop.width + shop.height, greeting:upper())
local day = os.date "*t" print(day.wday, table.pack(day).n)
function Icon(panels) return panels:GetSprite "Default" end
function Leave() local panels = MainPanelMgr.Instance
panels:Open "UIMain" end
function Level() local PlayerData = PlayerData.Instance return PlayerData.BaseAttr.Level end
local)",
     ""},
    // Variables and members that scripts create later, keywords, labels, and an entry with a `ui` of its own
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
function Start() Race, _ENV.Best = {laps = 3}, 0 Race.ends = Clock.now + 5 end
function Laps() for i=1,3 do if not Race then goto done end ::done:: end return Race.laps, Race.ends end
function NewRow(node) return {ui = {price = node:DeepFindChild "Price"}, Fill = function(self, n) self.ui.price.text = n end} end
local)",
     ""},
    // One variable for an object of the client, and one for a table with functions of its own
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
function Watch(object) local touch = UIEventListener.Get(object) touch.onDrop, touch.enabled = nil, true end
function Race() local touch = {laps = 0} touch.onDrops = function() end touch.best = 3 touch.onDrops() end
local)",
     ""},
    // `Sound/hit/die01.sound` could name a recording in another format.
    {"Sound/hit/die01.mp3", "", nullptr, ""},
    {"UI/game.asset", "", nullptr, ""},  // the tab of the browser then has its usual title
    // Each name that only exists elsewhere needs the author's word.
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
-- elsewhere: VoiceChat, CoreEntry.gShop, headline
function Speak(news) return VoiceChat and VoiceChat.Speak(news.headline, news.author), CoreEntry.gShop end
local)",
     "Lua/Main/UIRevive.lua: there is no author"},
    {"Data/MapData/1001_Info.xml", "<root>", "<!-- elsewhere: rainfall --> <root> <point rainfall=\"3\"/>", ""},
    // Functions of the author's own with similar names, and keys of settings that look like paths
    {"Lua/Bag/Bag.lua", "\nreturn Bag", R"(
function Bag:Show() Prefs.SetInt("Sound/volume", 1) end
function Bag:OnHit() end
function Bag:Tick() end
function Bag:ShowInfoOf(id) end
return Bag)",
     ""},
    // A part that the script adds, a parameter `ui` with other parts, a number from a sum, and texts with quotes
    {"Lua/Bag/Bag.lua", "\nreturn Bag", R"(
function Bag:ShowPrice(ui, kind)
    self.ui.Count = self.ui.Frame
    self.ui.Count.object:SetActive(true)
    ui.Frame.text = [[The "golden" + "silver" mug, CoreEntry.gAudioMgr.PlayOneShot("clink")]]
    CoreEntry.gAudioMgr:PlayOneShot(100 + kind)
    CoreEntry.gAudioMgr.PlayOneShot(CoreEntry.gAudioMgr, kind)
end
return Bag)",
     ""},
    // The panel's clip lasts longer than the part of the cutscene that waits for the player.
    {"Scene/Story/Welcome.sceneobject", "\"duration\": 1,", "\"duration\": 4,", ""},
    // The check doesn't run this function.
    {"Lua/ModelManager.lua", "\nModelManager = ", R"(
Doors = setmetatable({}, {__index = function(_, name) error {name} end})
function Enter() return Doors.Close end
ModelManager = )",
     ""},
};
// Names of something else, and what the report proposes in place of each.
constexpr Change kHints[] = {
    {"Lua/Main/UIRevive.lua", "self.ui.Note.text", "print(Input.key) self.ui.Note.text",
     "there is no Input.key. Input has idle, pointer."},
    {"Lua/Main/UIRevive.lua", "self.ui.Note.text", "print(PlayerData.Instance.Gold) self.ui.Note.text",
     "there is no PlayerData.Instance.Gold. PlayerData has BindGold, "},
    {"Lua/Main/UIRevive.lua", "self.ui.Note.text", "print(GameEvent.GE_BAG) self.ui.Note.text",
     "there is no GameEvent.GE_BAG. GameEvent has GE_BAG_INFO, "},
    {"Lua/Main/UIRevive.lua", "ModelManager.PlayerModel", "ModelMgr.PlayerModel",
     "there is no ModelMgr. Is it ModelManager?"},
    {"Lua/Bag/Bag.lua", "function Bag:OnShow", "function Bag:Onshow",
     "If something else uses it, say so in the script: -- elsewhere: Onshow"},
};
constexpr Change kWrongMaps[] = {
    {"Lua/Config/t_maintask.lua", "1001,54,42", "1001,90,45",
     "t_maintask[2].place: there is no 2001 in Data/MapData/1001.xml near that place"},
    {"Lua/Config/t_maintask.lua", "1001,54,42", "1001,54,0,42",
     "t_maintask[2].place: it has to be a map, x and z in whole metres, like 1001,45,14"},
    {"Lua/Config/t_map.lua", "\"ridge\", \"\")", "\"ridge\", \"0,78,0,78,100,100,100,100,0\")",
     "t_maintask[5].place: nobody can attack 2003 there, because of t_map[1002].safearea\n"
     "t_tongjitask[2].place: nobody can attack 2003 there, because of t_map[1002].safearea"},
    {"Scene/allMap/field/qingyun.scene", "{\"template\": \"Scene/Props/offer\"},", "",
     "t_map[1001].res: players don't see who offers quests. The scene needs {\"template\": "
     "\"Scene/Props/offer\"}"},
    {"Scene/allMap/field/arena.scene", "\"tag\": \"MainCamera\", ", "",
     "Scene/allMap/field/arena.scene: players see nothing without a camera that has the tag \"MainCamera\""},
    {"Lua/Config/t_portal.lua", "Portal(2, 1001)", "Portal(2, 1002)",
     "Data/MapData/1002.xml: no portal leads to another map"},
    {"Lua/Config/t_map.lua", "camp.type = 9, 31", "camp.type = 9, 1",
     "Data/MapData/1004.xml: no portals lead there from the map 1001\n"
     "Data/MapData/1004.xml: no portal leads to another map"},
    {"Lua/Config/t_map.lua", "\narena.type,", "\narena.doors = '1' arena.type,",
     "t_door[1].pos_x: 33, 40 is inside a wall or outside of the map"},
    {"Scene/allMap/field/qingyun.scene", "[74, 2, 36]", "[74, 2, 46]",
     "Data/MapData/1001_grid.bytes doesn't fit the walls of Scene/allMap/field/qingyun.scene at 71, 33: run "
     "check_content with --write-grids"},
    {"Scene/Props/tent.sceneobject", "[4, 3, 3]", "[4, 3, 5]",
     "Data/MapData/1002_grid.bytes doesn't fit the walls of Scene/allMap/field/ridge.scene at 88, 46: run "
     "check_content with --write-grids\n"
     "Data/MapData/1004_grid.bytes doesn't fit the walls of Scene/allMap/field/camp.scene at 22, 44: run "
     "check_content with --write-grids"},
    {"Data/MapData/1004.xml", "x=\"22\" y=\"0\" z=\"50\"", "x=\"22\" y=\"0\" z=\"5\"",
     "Data/MapData/1004.xml: there is no way point in sight of 26, 48"},
    {"Data/MapData/1001.xml", "index=\"2\" x=\"52\"", "index=\"1\" x=\"52\"",
     "Data/MapData/1001.xml, id 2001, index 1: another entry of the same group has this index, too"},
    {"Data/MapData/1003.xml", "pointRalations=\"2\"", "pointRalations=\"\"",
     "Data/MapData/1003.xml: no links lead from point 1 to point 2"},
    {"Scene/allMap/field/arena.scene", "{\"children\": [", R"({"children": [
     {"name": "Hill", "layer": "ground", "components": [{"class": "HeightCollider", "fields": {
      "columns": 3, "heights": [0, 0, 0, 0, 1, 0, 0, 0]}}]},)",
     "Scene/allMap/field/arena.scene: Hill: 8 heights don't fill rows of 3"},
    {"Scene/allMap/field/arena.scene", "{\"children\": [", R"({"children": [
     {"name": "Hill", "layer": "ground", "components": [{"class": "HeightCollider", "fields": {
      "columns": 2, "heights": [0, 0, 0, 0], "colors": [[0, 1, 0], [1, 1, 0]], "paint": ["01", "02"]}}]},)",
     "Scene/allMap/field/arena.scene: Hill: \"paint\" needs 2 texts of 2 numbers of colours"},
};
constexpr Change kWrongCutscenes[] = {
    {"Scene/Story/Welcome.sceneobject", "\"start\": 6}", "\"start\": 5}",
     "Scene/Story/Welcome.sceneobject: Lin: players don't see this SetPositoinClip. It starts at 5.98, but the "
     "TimelineDestroy ends the cutscene at 5"},
    {"Scene/Story/Portal.sceneobject", "TimelineDestroy", "TimelineSound",
     "Scene/Story/Portal.sceneobject: the cutscene needs a TimelineDestroy, which ends it"},
    {"Scene/Story/Portal.sceneobject", "[{\"class\": \"Timeline\"}]", "[]",
     "Scene/Story/Portal.sceneobject: nothing plays, because the root needs \"components\": "
     "[{\"class\": \"Timeline\"}]"},
};
constexpr Change kWrongFiles[] = {
    {"Lua/Main/UIRevive.lua", "\nlocal", "\n-- \xfc\nlocal",
     "Lua/Main/UIRevive.lua, line 2: save the file in UTF-8"},
    {"UI/Sprites/NewCommonHP_Red.asset", "\"name\": \"NewCommonHP_Red\", ", "",
     "UI/Sprites/NewCommonHP_Red.asset: it needs \"name\": \"NewCommonHP_Red\""},
    {"Lua/Dispose.lua", "Reset()", "Rest()", "Lua/Dispose:2: attempt to call a nil value (method 'Rest')"},
    {"Scene/Fair/flame.mat", "Additive", "Addition",
     "Scene/Fair/flame.mat: its shader isn't in Shaders/shaders.json"},
};
constexpr Change kPanels[] = {
    {"UI/Templates/root/uUIRoot.sceneobject", "{\"class\": \"Camera\"", "]}]} // {\"class\": \"Camera\"",
     "UI/Templates/root/uUIRoot.sceneobject: players see no panels without a Camera"},
    {"UI/Templates/Main/UIRevive.sceneobject", "[132, 0]", "[540, 0]",
     "UIRevive, screen 1024 x 768: GetUp is partly outside\n"
     "UIRevive, screen 1920 x 1080: GetUp is partly outside"},
    // Outside of its frame
    {"UI/Templates/Main/UIMain.sceneobject", "{\"name\": \"Curtain\"",
     R"({"name": "Frame", "rect": {"size": [100, 100]}, "children": [
     {"name": "Sound", "rect": {"pos": [40, 0], "size": [40, 40]}, "components": [{"class": "Toggle"}]}]}, {"name": "Curtain")",
     "UIMain, screen 1024 x 768: Sound is partly outside\n"
     "UIMain, screen 1920 x 1080: Sound is partly outside\n"
     "UIMain, screen 2400 x 1080: Sound is partly outside"},
    {"UI/Templates/Main/UIMain.sceneobject", "{\"name\": \"Curtain\"", R"(
     {"name": "Shop", "rect": {"pos": [100, 290], "size": [60, 60]}, "components": [{"class": "Button"}]}, {"name": "Curtain")",
     "UIMain, screen 1024 x 768: Shop covers the health bar of a boss\n"
     "UIMain, screen 1920 x 1080: Shop covers the health bar of a boss\n"
     "UIMain, screen 2400 x 1080: Shop covers the health bar of a boss"},
    // The button that closes a dialog may lie on the corner of its frame.
    {"UI/Templates/Main/UIMain.sceneobject", "{\"name\": \"Curtain\"",
     R"({"name": "Frame", "rect": {"size": [100, 100]}, "children": [
     {"name": "Close", "rect": {"pos": [40, 0], "size": [40, 40]}, "components": [{"class": "Button"}]}]}, {"name": "Curtain")",
     ""},
    {"UI/Templates/Main/UIMain.sceneobject", "\"SayText\", \"rect\": {\"size\": [-20, 0]}",
     "\"SayText\", \"rect\": {\"size\": [20, 0]}",
     "UIMain, screen 1024 x 768: the text of Say is larger than the field\n"
     "UIMain, screen 1920 x 1080: the text of Say is larger than the field\n"
     "UIMain, screen 2400 x 1080: the text of Say is larger than the field"},
    // A button that fills the screen, behind and in front of the other one
    {"UI/Templates/Main/UIRevive.sceneobject", "\"children\": [", R"("children": [
     {"name": "Back", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}, "components": [{"class": "Button"}]},)",
     ""},
    {"UI/Templates/Main/UIRevive.sceneobject", "}}]}]}]}]}", R"(}}]}]}]},
     {"name": "Back", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}, "components": [{"class": "Button"}]}]})",
     "UIRevive, screen 1024 x 768: Back covers GetUp\n"
     "UIRevive, screen 1920 x 1080: Back covers GetUp\n"
     "UIRevive, screen 2400 x 1080: Back covers GetUp"},
    // The list hides its entries: the first would be at the place of GetUp, the others below the screen.
    {"UI/Templates/Main/UIRevive.sceneobject", "\"children\": [", R"("children": [
     {"name": "List", "rect": {"pos": [132, 0]}, "components": [
       {"class": "ScrollView", "fields": {"viewport": {"node": "List"}, "content": {"node": "List/Lines"}}}], "children": [
       {"name": "Lines", "rect": {}, "children": [
         {"name": "Buy", "rect": {"pos": [0, 228]}, "components": [{"class": "Button"}]},
         {"name": "Sell", "rect": {"pos": [0, -700]}, "components": [{"class": "Toggle"}]},
         {"name": "Swap", "rect": {"pos": [50, -700]}, "components": [{"class": "InputField"}]}]}]},)",
     "UIRevive, screen 1024 x 768: Swap covers Sell\n"
     "UIRevive, screen 1920 x 1080: Swap covers Sell\n"
     "UIRevive, screen 2400 x 1080: Swap covers Sell"},
};

// Returns what the checks report after these changes of the samples.
std::vector<std::string> Mistakes(const std::vector<ContentCheck::Check>& checks,
                                  std::initializer_list<Change> changes) {
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    for (const auto& [file, right, wrong, report] : changes) {
        std::string text = engine::ReadFile(copy / file).value();
        const std::size_t place = text.find(right);
        EXPECT_NE(place, text.npos) << right;
        if (!wrong)
            std::filesystem::remove(copy / file);
        else if (place != text.npos)
            engine::WriteFileAtomically(copy / file, text.replace(place, std::strlen(right), wrong));
    }
    // An editor has locked a table.
    std::filesystem::create_symlink("lin@desk.4711", copy / "Lua/Config/.#t_skill.lua");
    return ContentCheck(copy.Path()).Run(checks);
}
// Returns the mistakes, each on a line, and without the advice about unknown names.
std::string Report(ContentCheck::Check check, std::initializer_list<Change> changes) {
    std::string lines;
    for (const std::string& line : Mistakes({check}, changes)) {
        const bool hasAdvice = line.find("say so in the script") != line.npos;
        const std::string advice = line.find("nobody uses") != line.npos ? ". If" : ". ";
        lines += (lines.empty() ? "" : "\n") + line.substr(0, hasAdvice ? line.find(advice) : line.npos);
    }
    return lines;
}

class ChangedSamples : public testing::TestWithParam<std::tuple<ContentCheck::Check, Change>> {};
TEST_P(ChangedSamples, AreReportedWhenTheChangeIsAMistake) {
    const auto& [check, change] = GetParam();
    EXPECT_EQ(Report(check, {change}), change.report);
}
TEST(Samples, MayHaveTheNameThatTheAuthorMeant) {
    for (const Change& change : kHints) {
        const std::string mistake = Mistakes({&ContentCheck::Names}, {change}).at(0);
        EXPECT_NE(mistake.find(change.report), mistake.npos) << mistake;
    }
}
// One line for each mistake, though several checks read the scene.
TEST(Samples, MayHaveTheComponentsAndFieldsThatTheAuthorMeant) {
    const char* scene = "Scene/allMap/field/arena.scene";
    const auto found = Mistakes({&ContentCheck::Files, &ContentCheck::Names, &ContentCheck::Maps},
                                {{scene, "\"Light\"", "\"Ligth\"", ""}, {scene, "\"top\"", "\"Top\"", ""}});
    ASSERT_EQ(found.size(), 2u);
    EXPECT_TRUE(found[0].ends_with("Sun: no component class is named Ligth. Is it Light?")) << found[0];
    EXPECT_NE(found[1].find("there is no field Top. FogManager has top, "), std::string::npos) << found[1];
}
TEST(Samples, NeedThePanelsOfTheArenaOnlyWithAnArena) {
    const Change noPanel{"Lua/Config/t_MainPanelUI.lua", "\"UIArenaFail\"", "\"UIArenaFails\"", ""};
    const Change noArena{"Lua/Config/t_map.lua", "arena.type, camp.type = 9,", "arena.type, camp.type = 31,", ""};
    EXPECT_EQ(Report(&ContentCheck::Names, {noPanel, noArena}), "");
}

TEST(Samples, MayUseTheObjectsThatTemplatesGiveThem) {
    const Change gives{"UI/Templates/root/Panel.sceneobject", "\"LuaPath\"",
                       R"("Injections": [{"name": "Gong", "value": {"node": ""}}], "LuaPath")", ""};
    const Change uses{"Lua/Panel.lua", "\nlocal", "\nlocal layer = Gong.layer\nlocal", ""};
    EXPECT_EQ(Report(&ContentCheck::Names, {gives, uses}), "");
}

TEST(Samples, MayCallFunctionsOfThings) {
    const Change plate{"Lua/Fair/Plate.lua", "function OnTick", "function Reset() end\nfunction OnTick", ""};
    const Change lever{"Lua/Fair/Sign.lua", "\nOnRemove", R"(
function OnBegin() SceneObject.Find "Plate":Get(LuaBehaviour):GetEnvTable().Reset() end
OnRemove)",
                       ""};
    EXPECT_EQ(Report(&ContentCheck::Names, {plate, lever}), "");
}

TEST(Samples, MayNameButtonsLikeFunctionsOfTheClient) {
    const Change button{"UI/Templates/Main/UIRevive.sceneobject", "\"GetUp\"", "\"add\"", ""};
    const Change script{"Lua/Main/UIRevive.lua", "GetUp = function", "add = function", ""};
    EXPECT_EQ(Report(&ContentCheck::Names, {button, script}), "");
}

TEST(Samples, GetNewWalkGridsAfterAChangeOfWalls) {
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    const auto tent = copy / "Scene/Props/tent.sceneobject";
    std::string text = engine::ReadFile(tent).value();
    engine::WriteFileAtomically(tent, text.replace(text.find("[4, 3, 3]"), 9, "[4, 3, 5]"));
    std::filesystem::remove(copy / "Data/MapData/1003_grid.bytes");
    EXPECT_EQ(ContentCheck(copy.Path()).Run({&ContentCheck::Maps}).size(), 3u);
    EXPECT_TRUE(ContentCheck(copy.Path()).Run({&ContentCheck::WriteGrids}).empty());
    EXPECT_TRUE(ContentCheck(copy.Path()).Run({&ContentCheck::Maps}).empty());
}

// Also after a change of walls. Points that a designer has set stay.
TEST(Samples, GetNewWayPointsWhereTheListIsEmpty) {
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    const auto edit = [&](const char* file, std::string_view from, std::string_view to, std::string_view text) {
        std::string content = engine::ReadFile(copy / file).value();
        const std::size_t begin = content.find(from), end = content.find(to, begin) + to.size();
        engine::WriteFileAtomically(copy / file, content.replace(begin, end - begin, text));
    };
    const auto points = [&](const char* file) { return engine::ReadFile(copy / file).value(); };
    const std::string designed = points("Data/MapData/1002.xml");
    edit("Data/MapData/1004.xml", "<point>", "</point>", "<point/>");
    EXPECT_EQ(ContentCheck(copy.Path()).Run({&ContentCheck::Maps}),
              std::vector<std::string>{"Data/MapData/1004.xml: there are no way points. check_content writes them "
                                       "with --write-grids, if the list is <point/>"});
    std::string last;
    for (const char* size : {"[4, 3, 3]", "[4, 3, 5]"}) {
        edit("Scene/Props/tent.sceneobject", "[4, 3, ", "]", size);
        EXPECT_TRUE(ContentCheck(copy.Path()).Run({&ContentCheck::WriteGrids}).empty());
        EXPECT_TRUE(ContentCheck(copy.Path()).Run({&ContentCheck::Maps}).empty());
        EXPECT_NE(std::exchange(last, points("Data/MapData/1004.xml")), last);
    }
    const auto count = [](std::string_view text, std::string_view part) {
        int found = 0;
        for (std::size_t at = 0; (at = text.find(part, at)) != text.npos; ++at) ++found;
        return found;
    };
    EXPECT_EQ(count(points("Data/MapData/1004_Info.xml"), "VRN_WayPoint\""), count(last, "pointRalations=\""));
    EXPECT_EQ(points("Data/MapData/1002.xml"), designed);
}

TEST(Samples, KeepTheRestOfAMapWhenItsListOfWayPointsEndsOddly) {
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    const auto file = copy / "Data/MapData/1004.xml";
    const std::string text = engine::ReadFile(file).value();
    const std::size_t begin = text.find("<point>"), end = text.find("</point>") + 8;
    const std::string before = text.substr(0, begin), after = text.substr(end);
    for (const auto& [list, isXml] : {std::pair("<point></point >", true), {"<point></piont>", false}}) {
        const std::string written = before + list + after;
        engine::WriteFileAtomically(file, written);
        ContentCheck(copy.Path()).Run({&ContentCheck::WriteGrids});
        const std::string now = engine::ReadFile(file).value();
        EXPECT_TRUE(now.starts_with(before) && now.ends_with(after)) << list;
        EXPECT_EQ(now == written, !isXml);
        EXPECT_EQ(ContentCheck(copy.Path()).Run({&ContentCheck::Names}).empty(), isXml);
    }
}

TEST(Samples, NameTheWallThatCutsOffAPlace) {
    const Change fence{"Scene/allMap/field/qingyun.scene", "{\"children\": [", R"({"children": [
     {"name": "Fence", "layer": "wall", "pos": [60, 1, 50], "components": [{"class": "BoxCollider", "fields": {
      "size": [1, 3, 100]}}]},)",
                       ""};
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    std::string scene = engine::ReadFile(copy / fence.file).value();
    scene.replace(scene.find(fence.right), std::strlen(fence.right), fence.wrong);
    engine::WriteFileAtomically(copy / fence.file, scene);
    EXPECT_TRUE(ContentCheck(copy.Path()).Run({&ContentCheck::WriteGrids}).empty());
    const auto found = ContentCheck(copy.Path()).Run({&ContentCheck::Maps});
    EXPECT_EQ(std::ranges::count_if(found, [](auto& line) { return line.find("no way leads to") != line.npos; }),
              1);
    EXPECT_TRUE(
        std::ranges::any_of(found, [](auto& line) { return line.ends_with("because of Fence at 60, 40"); }));
}

TEST(Samples, MustBeAsTallAsTheirNamesAreHigh) {
    const Change low{"Model/wolf/wolf.sceneobject", "\"E_top\", \"pos\": [0, 1, 0]",
                     "\"E_top\", \"pos\": [0, 0.5, 0]", ""};
    const Change sunk{"Model/boar/boar.sceneobject", "{\"name\": \"Body\", ",
                      "{\"name\": \"Body\", \"pos\": [0, -0.3, 0], ", ""};
    const Change large{"Model/fox/fox.sceneobject", "{\"name\": \"Body\", ",
                       "{\"name\": \"Body\", \"scale\": [100, 100, 100], ", ""};
    const std::string report = Report(&ContentCheck::Models, {low, sunk, large});
    for (const char* line :
         {"Model/wolf/wolf.sceneobject: it reaches from 0 to 1.22 m, but its name is at 0.5 m. ",
          "Model/boar/boar.sceneobject: it reaches from -0.3 to 0.79 m, ",
          "Model/fox/fox.sceneobject: it reaches from 0 to 96.67 m, "})
        EXPECT_NE(report.find(line), report.npos) << line << "\n" << report;
}

TEST(Samples, MustNotBeTooHeavyForPhones) {
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    constexpr std::size_t kTriangles = 20001;
    kit::ModelMaker maker;
    maker.Add(std::vector<float>(kTriangles * 9), "VEC3", kTriangles * 3);
    const auto model = maker.Make(R"("scenes": [{"nodes": [0]}], "nodes": [{"name": "Walls", "mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}])");
    engine::WriteFileAtomically(copy / "Model/castle.glb", model);
    const std::string_view picture("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x08\0\0\0\x01\0", 24);
    engine::WriteFileAtomically(copy / "Model/wall.png", picture);
    engine::WriteFileAtomically(copy / "Model/wall.texture", std::string_view(R"({"image": "Model/wall"})"));
    auto found = ContentCheck(copy.Path()).Run({&ContentCheck::Models});
    std::ranges::sort(found);
    EXPECT_EQ(
        found,
        (std::vector<std::string>{
            "Model/castle.glb: 20001 triangles are too many for phones. Use at most 20000, or 1000 for "
            "figures that come in crowds",
            "Model/wall.texture: 2048 x 256 pixels are too many for phones. Make it 1024 x 1024 or smaller"}));
    engine::WriteFileAtomically(
        copy / "Model/tower.asset",
        std::string_view(R"({"kind": "mesh", "file": "model/Castle", "without": ["Walls"]})"));
    EXPECT_EQ(ContentCheck(copy.Path()).Run({&ContentCheck::Models}).size(), 1u);  // players don't see the walls
    engine::WriteFileAtomically(copy / "Scene/castle.sceneobject", std::string_view(R"({"components": [
        {"class": "MeshRenderer", "fields": {"mesh": {"asset": "Model/castle", "kind": "model"}}}]})"));
    engine::WriteFileAtomically(copy / "Model/wall.jpg", picture);
    // Here players see the walls, and they would get only one of the two pictures.
    EXPECT_EQ(ContentCheck(copy.Path()).Run({&ContentCheck::Models}).size(), 3u);
}

TEST(Samples, NameTheClipsForWhichAFigureOnlyStands) {
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    maker.Add({0, 1, 3}, "SCALAR", 3);
    const std::string animation = R"("channels": [{"sampler": 0, "target": {"node": 0, "path": "translation"}}],
        "samplers": [{"input": 1, "output": 0}])";
    engine::WriteFileAtomically(copy / "Model/wolf/fox.glb",
                                maker.Make(engine::Format(R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}],
        "animations": [{"name": "Idle", {0}}, {"name": "Gallop", {0}}])",
                                                          animation)));
    const auto report = [&](std::string_view animations) {
        engine::WriteFileAtomically(
            copy / "Model/wolf/body.asset",
            engine::Format(R"({"kind": "mesh", "file": "Model/wolf/fox"{0}})", animations));
        const auto found = ContentCheck(copy.Path()).Run({&ContentCheck::Figures});
        return found.size() == 1 ? found[0] : engine::Format("{0} mistakes", found.size());
    };
    const std::string some = report(R"(, "animations": {"stand": "Idle", "run": "Gallop"})");
    EXPECT_NE(some.find("Model/wolf/body.asset: the figure only stands during these clips: "), some.npos) << some;
    EXPECT_NE(some.find(R"("hit001")"), some.npos) << some;
    EXPECT_EQ(some.find(R"("run")"), some.npos) << some;
    EXPECT_EQ(some.find(R"("die001")"), some.npos) << some;  // it falls over
    EXPECT_TRUE(some.ends_with(R"(fox.glb has "Idle", "Gallop")")) << some;
    EXPECT_NE(report("").find(R"("run")"), std::string::npos);
    std::filesystem::copy_file(copy / "Model/wolf/body.asset", copy / "Model/bandit/chief_body.asset",
                               std::filesystem::copy_options::overwrite_existing);
    const auto found = ContentCheck(copy.Path()).Run({&ContentCheck::Figures});
    EXPECT_TRUE(found.at(0).starts_with("Model/bandit/chief_body.asset: weapons hang in the air")) << found[0];
}

// A kit's person, 3.2 m tall, who looks backwards.
TEST(Samples, ProposeAnotherSizeAndDirection) {
    const kit::TempFolder copy;
    std::filesystem::copy(kit::ProjectFile("resources"), copy.Path(), std::filesystem::copy_options::recursive);
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 0.1f, 3.2f, 0, 0.1f, 0, 0}, "VEC3", 3);
    const auto write = [&](const char* file, const std::string& forearm, const std::string& place) {
        const auto model = maker.Make(engine::Format(R"("scenes": [{"nodes": [0, 1, 6, 8]}], "nodes": [
            {"mesh": 0, "skin": 0}, {"name": "Chest", "children": [2, 4]},
            {"name": "Arm.L", "translation": [-1, 0, 0], "children": [3]}, {"name": "{0}.L"},
            {"name": "Arm.R", "translation": [1, 0, 0], "children": [5]}, {"name": "{0}.R"},
            {"name": "Leg.L", "children": [7]}, {"name": "Knee.L"}, {"name": "Leg.R", "children": [9]},
            {"name": "Knee.R"}], "skins": [{"joints": [1, 2, 3, 4, 5, 6, 7, 8, 9]}],
            "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}])",
                                                     forearm));
        engine::WriteFileAtomically(copy / "Model/kit.glb", model);
        engine::WriteFileAtomically(copy / file,
                                    engine::Format(R"({"kind": "mesh", "file": "Model/kit"{0}})", place));
        std::string report;
        for (const auto& line : ContentCheck(copy.Path()).Run({&ContentCheck::Models, &ContentCheck::Figures}))
            report += line + "\n";
        return report;
    };
    constexpr const char* kChief = "Model/bandit/chief_body.asset";
    const std::string wrong = write(kChief, "Elbow", "");
    for (const char* line : {R"(name is at 2.4 m. Write "scale": 0.75 beside its "file")",
                             R"(chief_body.asset: the figure looks backwards. Write "rot": [0, 180, 0])"})
        EXPECT_NE(wrong.find(line), wrong.npos) << line << "\n" << wrong;
    const std::string right = R"(, "scale": 0.75, "rot": [0, 180, 0])";
    EXPECT_EQ(write(kChief, "Elbow", right).find("Write "), std::string::npos);
    const std::string unknown = write(kChief, "Bone", right);
    EXPECT_NE(unknown.find(R"(no bone has a name such as "ForearmLeft", "ForearmRight")"), unknown.npos)
        << unknown;
    // Its animations don't fit others.
    std::filesystem::copy_file(copy / "Model/kit.glb", copy / "Model/moves.glb");
    engine::WriteFileAtomically(copy / "Model/moves.asset", R"({"kind": "mesh", "file": "Model/moves"})");
    const std::string borrowed = write(kChief, "Elbow", right + R"(, "animations": "Model/moves")");
    EXPECT_NE(borrowed.find("Model/moves.asset: the figure can't move like other people"), borrowed.npos)
        << borrowed;
    // The chief's body is a hat now. It has no arms, but follows the bone "Head".
    engine::WriteFileAtomically(copy / "Model/kit.glb", maker.Make(R"("scenes": [{"nodes": [0, 1]}],
        "nodes": [{"mesh": 0, "skin": 0}, {"name": "Head"}], "skins": [{"joints": [1]}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}])"));
    for (const std::string& line : ContentCheck(copy.Path()).Run({&ContentCheck::Figures}))
        EXPECT_EQ(line.find("can't move"), line.npos) << line;
    const std::string sword = write("Model/weapon/iron_blade.asset", "Elbow", "");
    EXPECT_NE(sword.find(R"(sword.sceneobject: the weapon is 3.2 m long. Write "scale": 0.34)"), sword.npos)
        << sword;
}

using testing::Combine, testing::Values, testing::ValuesIn;
INSTANTIATE_TEST_SUITE_P(Names, ChangedSamples, Combine(Values(&ContentCheck::Names), ValuesIn(kWrongNames)));
INSTANTIATE_TEST_SUITE_P(FineNames, ChangedSamples, Combine(Values(&ContentCheck::Names), ValuesIn(kFineChanges)));
INSTANTIATE_TEST_SUITE_P(Maps, ChangedSamples, Combine(Values(&ContentCheck::Maps), ValuesIn(kWrongMaps)));
INSTANTIATE_TEST_SUITE_P(Cutscenes, ChangedSamples,
                         Combine(Values(&ContentCheck::Cutscenes), ValuesIn(kWrongCutscenes)));
INSTANTIATE_TEST_SUITE_P(Files, ChangedSamples, Combine(Values(&ContentCheck::Files), ValuesIn(kWrongFiles)));
INSTANTIATE_TEST_SUITE_P(Panels, ChangedSamples, Combine(Values(&ContentCheck::Panels), ValuesIn(kPanels)));

}  // namespace
