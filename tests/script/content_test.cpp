#include <pugixml.hpp>

#include "core/core_entry.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "engine/objects/template_file.h"
#include "engine/services/device.h"
#include "engine/services/files.h"
#include "engine/services/json.h"
#include "engine/services/string_table.h"
#include "engine/services/text.h"
#include "engine/services/unicode.h"
#include "kit/sample_content.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/ui_adapter_info.h"
#include "ui/widgets/reuse_table.h"
#include "view/controls/skill_button.h"

namespace {

namespace fs = std::filesystem;
using engine::AssetKind;
using engine::Json;
using engine::Vec2;

// The content names only what is there.
class Content : public SampleContent {
protected:
    // Calls visit(path, text) for each file with one of these endings. The path is relative to `folder`.
    template <class Visit>
    static void EachFile(const fs::path& folder, std::initializer_list<std::string_view> endings, Visit visit) {
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (std::ranges::find(endings, entry.path().extension().string()) != endings.end())
                visit(entry.path().lexically_relative(folder).generic_string(),
                      engine::ReadFile(entry.path()).value());
    }
    // Calls visit(path, json) for each file that isn't damaged. `FilesCanBeRead` reports the others.
    template <class Visit>
    static void EachJson(const fs::path& folder, std::initializer_list<std::string_view> endings, Visit visit) {
        EachFile(folder, endings, [&](const std::string& file, const std::string& text) {
            Json json;
            try {
                json = Json::Parse(text);
            } catch (const std::exception&) {
                return;
            }
            visit(file, json);
        });
    }
    // Returns the texts of the files with one of these endings, by their path.
    static LuaTable Texts(const fs::path& folder, std::initializer_list<std::string_view> endings) {
        const LuaTable texts = LuaTable::New();
        EachFile(folder, endings, [&](const std::string& file, const std::string& text) {
            texts.Set(file, std::string(engine::WithoutMark(text)));
        });
        return texts;
    }
    // Returns the paths of all files, by the same paths in lower case.
    static LuaTable Files(const fs::path& folder) {
        const LuaTable files = LuaTable::New();
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            const std::string file = entry.path().lexically_relative(folder).generic_string();
            if (entry.is_regular_file()) files.Set(engine::ToLower(file), file);
        }
        return files;
    }
    // Returns the texts of the interface by their id. There are none when the file is missing.
    static LuaTable Phrases(const fs::path& folder) {
        const LuaTable phrases = LuaTable::New();
        EachJson(folder / "Data", {".json"}, [&](const std::string&, const Json& json) {
            for (const auto& [id, text] : json.Fields())
                if (text.If<std::string>()) phrases.Set(id, text.As<std::string>());
        });
        return phrases;
    }
    void FindWrongBytes();
    void FindMistakes();
};

// The table `parts` that content_checks.lua reads and describes.
struct Parts {
    LuaTable all = LuaTable::New();

    LuaTable Add(const std::string& file, const std::string& kind) {
        const LuaTable part = LuaTable::New(), fields = LuaTable::New();
        part.Set("file", file);
        part.Set("class", kind);
        part.Set("fields", fields);
        all.Set(std::int64_t(all.Count() + 1), part);
        return fields;
    }
    void AddElements(const std::string& file, pugi::xml_node parent) {
        for (const pugi::xml_node element : parent.children()) {
            AddElements(file, element);
            if (!element.first_attribute()) continue;  // a comment, a text or a group
            // The group tells what an item is.
            const bool isItem = std::string_view(element.name()) == "item";
            const LuaTable fields = Add(file, isItem ? parent.name() : element.name());
            for (const pugi::xml_attribute attribute : element.attributes())
                fields.Set(attribute.name(), std::string(attribute.value()));
        }
    }
    void AddComponents(const std::string& file, const Json& json) {
        if (const auto* items = json.If<Json::Array>()) {
            for (const Json& item : *items) AddComponents(file, item);
        } else if (json.If<Json::Object>()) {
            const Json *kind = json.Find("class"), *values = json.Find("fields");
            if (kind && values) {
                const LuaTable fields = Add(file, kind->As<std::string>());
                for (const auto& [name, value] : values->Fields())
                    if (const auto* text = value.If<std::string>())
                        fields.Set(name, *text);
                    else if (value.If<std::int64_t>())
                        fields.Set(name, value.Dump());
            }
            for (const auto& [name, inner] : json.Fields()) AddComponents(file, inner);
        }
    }
};

// Texts that aren't saved in UTF-8 would show wrong signs.
void Content::FindWrongBytes() {
    EachFile(Resources(), {".lua", ".xml", ".json", ".text", ".scene", ".sceneobject"},
             [&](const std::string& file, const std::string& text) {
                 const std::string valid = engine::ValidUtf8(text);
                 if (valid == text) return;
                 const auto line = 1 + std::count(text.begin(), std::ranges::mismatch(text, valid).in1, '\n');
                 mistakes.push_back(engine::Format("{0}, line {1}: save the file in UTF-8", file, line));
             });
}

void Content::FindMistakes() {
    FindWrongBytes();
    Parts parts;
    EachFile(Resources(), {".xml"}, [&](const std::string& file, const std::string& text) {
        pugi::xml_document document;
        const auto read = document.load_string(text.c_str());
        if (!read) {
            const auto line = 1 + std::count(text.begin(), text.begin() + read.offset, '\n');
            mistakes.push_back(engine::Format("{0}, line {1}: {2}", file, line, read.description()));
        }
        parts.AddElements(file, document.document_element());
    });
    EachJson(Resources(), {".scene", ".sceneobject"},
             [&](const std::string& file, const Json& json) { parts.AddComponents(file, json); });
    std::string names;
    for (const auto& data : engine::Classes().Everything()) {
        names += data->name + " ";
        for (const auto& row : data->rows) names += row.name + " ";
        for (const auto& [name, value] : data->constants) names += name + " ";
    }
    const fs::path ownSamples = kit::ProjectFile("resources");
    const LuaTable samples = LuaTable::New();
    samples.Set("files", Files(ownSamples));
    samples.Set("texts", Texts(ownSamples, {".lua", ".text"}));
    samples.Set("phrases", Phrases(ownSamples));
    ScriptGlobals().Set("files", Files(Resources()));
    ScriptGlobals().Set("phrases", Phrases(Resources()));
    ScriptGlobals().Set("source", Texts(kit::ProjectFile("src"), {".cpp", ".h", ".def", ".inc"}));
    ScriptGlobals().Set("names", names);
    ScriptGlobals().Set("texts", Texts(Resources(), {".lua"}));
    ScriptGlobals().Set("samples", samples);
    ScriptGlobals().Set("parts", parts.all);
    const auto checks = engine::ReadFile(kit::ProjectFile("tests/script/content_checks.lua"));
    for (const auto& mistake : LuaMgr::DoString(*checks).at(0).As<std::vector<std::string>>())
        mistakes.push_back(mistake);
}

TEST_F(Content, TablesNameWhatIsThere) { FindMistakes(); }

constexpr Change kMistakes[] = {
    {"Lua/Config/t_maintask.lua", "kind = 2, ", "kind = 4, ",
     "t_maintask[2].questGoals: there is no row 2001 in t_collect"},
    {"Lua/Config/t_maintask.lua", "kind = 2, ", "",
     "t_maintask[2].kind: it is missing or empty, or a text without quotation marks"},
    {"Lua/Config/t_maintask.lua", "kind = 2, ", "kind = '2', ",
     "t_maintask[2].kind: it has to be a number, without quotation marks"},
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
     "t_monster[2002].name: it is missing or empty, or a text without quotation marks"},
    {"Lua/Config/t_consts.lua", "fval = 1.2,", "fval = 1,2,",
     "t_consts[3]: 2 belongs to no column. Are quotation marks missing, or is it a decimal comma?"},
    {"Lua/Config/t_map.lua", "\"ridge\", \"\")", "\"rigde\", \"\")",
     "t_map[1002].res: there is no file Scene/allMap/field/rigde.scene"},
    {"Lua/Config/t_MainPanelUI.lua", "\"UIArenaFail\"", "\"UIArenaFails\"",
     "t_MainPanelUI: the client needs the panel UIArenaFail"},
    {"Lua/Config/tables.lua", "\"t_guildpos\", ", "", "tables.lua: t_guildpos isn't in the list"},
    {"Lua/Config/tables.lua", "\"t_door\", ", "",
     "t_map[1005].doors: there is no row 2 in t_door\n"
     "t_map[1005].doors: there is no row 3 in t_door\n"
     "t_map[1005].doors: there is no row 4 in t_door\n"
     "tables.lua: t_door isn't in the list"},
    {"Lua/Config/t_camp.lua", "[1] = {id = 1", "[4] = {id = 4", "t_camp: the client needs the row 1"},
    {"Lua/Config/t_portal.lua", "limitLv = 1,", "limitLv = id == 1 and 30 or 1,",
     "t_portal[1].limitLv: there is no row 30 in t_levelup"},
    {"Lua/Config/t_skill.lua", "Skill:whirl", "Skil:whirl", "t_skill[10201].icon: there is no picture Skil:whirl"},
    {"Lua/Config/documents.lua", "[1304]", "[1299]", "documents[1304]: the client needs this text"},
    {"Lua/Config/documents.lua", "level {0}", "level {1}",
     "documents[1304]: the client puts nothing in the place of {1}"},
    {"Lua/Config/documents.lua", "NewHp:king", "NewHp:könig", "documents[1419]: there is no picture NewHp:könig"},
    {"Data/InterfaceTexts.json", "of {1} MB", "of {2} MB",
     "Data/InterfaceTexts.json[12]: the client puts nothing in the place of {2}"},
    {"Data/InterfaceTexts.json", "\"9\"", "\"09\"", "Data/InterfaceTexts.json[9]: the client needs this text"},
    {"Lua/Main/UIRevive.lua", "GetUp =", "GetUP =", "A button of UIRevive: UIRevive has no part GetUP"},
    {"Lua/Main/UIRevive.lua", "ui.Note", "ui.Notes", "Lua/Main/UIRevive.lua: UIRevive has no part Notes"},
    {"Lua/Main/UIRevive.lua", "PlayerRevive()", "PlayerRevived()",
     "Lua/Main/UIRevive.lua: ModelManager.PlayerModel.PlayerRevived doesn't exist"},
    {"Lua/Main/UIRevive.lua", "\nlocal", "\nlocal player = PlayerData.Instance print(player.BindMony)\nlocal",
     "Lua/Main/UIRevive.lua: player.BindMony doesn't exist"},
    {"Lua/Main/UIRevive.lua", "ModelManager.PlayerModel", "ModelMgr.PlayerModel",
     "Lua/Main/UIRevive.lua: ModelMgr doesn't exist"},
    {"UI/Templates/root/Panel.sceneobject", "Lua/Panel.lua", "Lua/Panel",
     "UI/Templates/root/Panel.sceneobject: PanelBase.LuaPath: there is no file Lua/Panel"},
    {"Lua/Main/UIMain.lua", "Open \"UIRole\"", "Open \"UIRoles\"",
     "Lua/Main/UIMain.lua: there is no panel UIRoles"},
    {"Lua/Main/UIRevive.lua", "\nlocal", "\n-- \xfc\nlocal",
     "Lua/Main/UIRevive.lua, line 2: save the file in UTF-8"},
    {"Scene/VRN_SceneStart.scene", "", nullptr, "Scene/VRN_SceneStart.scene: the client needs this file"},
    {"Data/ServerList.xml", "", nullptr, "Data/ServerList.xml: the client needs this file"},
    {"UI/Templates/FlyText/FlyText_Crit.sceneobject", "", nullptr,
     "UI/Templates/FlyText/FlyText_Crit.sceneobject: the client needs this file"},
    {"Data/UpSetting.text", "RootUrl =", "RootURL =", "Data/UpSetting.text.RootUrl: it is missing or empty"},
    {"Data/ServerList.xml", " port=\"18081\"", "", "Data/ServerList.xml: server.port: it is missing or empty"},
};
constexpr Change kFineChanges[] = {
    {"Lua/Config/t_maintask.lua", "\nreturn {", "\nreturn { --[[\n[1] = {id = 1},\n[1] = {id = 1}, ]]", ""},
    {"Lua/Config/t_horse.lua", "{10002, 5}", "{\n[1] = 10002,\n[2] = 5}", ""},
    {"Lua/Config/t_monster.lua", "hp = hp, attack = attack, exp = exp, drop = drop", "", ""},
    {"Lua/Config/documents.lua", "[1406] = \"{0}", "[1406] = \"{3} {0}", ""},
    {"Lua/Main/UIRevive.lua", "\nlocal", R"(
-- self.ui.Old.text = Old.Text
function IsNear(Shop) return Shop.Open and CoreEntry.gActorMgr.MainPlayer:GetPosition().x < 9 end
local greeting = 'Come in.Please \'sit\' down'
local shop = {} shop.width, shop.height = 4, 3
print(shop.width + shop.height, greeting:upper())
local)",
     ""},
};
using ChangedContent = WithChange<Content>;
TEST_P(ChangedContent, IsReportedWhenItIsAMistake) { FindMistakes(); }
INSTANTIATE_TEST_SUITE_P(Mistakes, ChangedContent, testing::ValuesIn(kMistakes));
INSTANTIATE_TEST_SUITE_P(FineChanges, ChangedContent, testing::ValuesIn(kFineChanges));

// On every phone, players can tap all buttons of a panel and read their captions. Hidden buttons count, too,
// because menus open beside the others.
TEST_F(Content, PanelsShowTheirButtons) {
    struct Screen {
        int width, height, notch;
    };
    struct Button {
        std::string name;
        Vec2 low, high;  // in pixels
    };
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    panels.InitBase();
    for (const Screen& screen : {Screen{1024, 768, 0}, Screen{1920, 1080, 0}, Screen{2400, 1080, 80}}) {
        engine::Device().SetScreenSize(screen.width, screen.height);
        UIAdapterInfo::Instance()->SetIsHasNotch(screen.notch > 0);
        UIAdapterInfo::Instance()->SetRect(0, 0, screen.notch, 0);
        for (const LuaTable& row : ScriptGlobals().Get<std::vector<LuaTable>>("t_MainPanelUI")) {
            const auto name = row.GetOr<std::string>("panelName");
            PanelBase* panel = panels.GetPanel(name);
            if (!panel) continue;  // `TablesNameWhatIsThere` reports it
            Step();                // the panel makes room for the notch
            const auto tell = [&](const std::string& mistake) {
                mistakes.push_back(
                    engine::Format("{0}, screen {1} x {2}: {3}", name, screen.width, screen.height, mistake));
            };
            std::vector<Button> buttons;
            panel->node()->EachBelow([&](engine::Node& node) {
                if (!node.Get<engine::Button>() && !node.Get<VRN_SkillButtonImpl>()) return;
                if (node.Owner()->GetAbove<ReuseTable>()) return;  // the entries of a list scroll
                const auto corners = node.AsRect()->WorldCorners();
                const engine::Camera& camera = *panel->Canvas()->camera();
                const Button button{node.Owner()->name, Vec2(camera.WorldToScreen(corners[0])),
                                    Vec2(camera.WorldToScreen(corners[2]))};
                if (button.low.x >= float(screen.width)) return;  // skills of another shape wait beside the screen
                if (button.low.x < float(screen.notch) || button.high.x > float(screen.width - screen.notch) ||
                    button.low.y < 0 || button.high.y > float(screen.height))
                    tell(button.name + " is partly outside");
                for (const Button& other : buttons)
                    if (glm::all(glm::lessThan(button.low + 1.0f, other.high)) &&
                        glm::all(glm::lessThan(other.low + 1.0f, button.high)))
                        tell(button.name + " covers " + other.name);
                const auto* caption = node.Owner()->GetBelow<engine::Text>(engine::SceneObject::Which::All);
                if (caption && caption->preferredWidth() > node.AsRect()->size().x)
                    tell("the caption of " + button.name + " is too long");
                buttons.push_back(button);
            });
            panels.DestroyPanel(name);
        }
    }
    engine::Device() = {};
}

// Downloaded files have lower-case names. Atlases look for a picture by the name that it has itself.
TEST_F(Content, PicturesWithCapitalLettersHaveAName) {
    EachJson(Resources() / "UI", {".asset"}, [&](const std::string& file, const Json& picture) {
        const std::string name = fs::path(file).stem().string();
        if (picture.Get("kind", "") == "sprite" && name != engine::ToLower(name) &&
            picture.Get("name", "") != name)
            mistakes.push_back(engine::Format("{0}: it needs \"name\": \"{1}\"", file, name));
    });
}

// The engine logs what is wrong in a file, and that fails the test.
TEST_F(Content, FilesCanBeRead) {
    int count = 0;
    for (const AssetKind kind :
         {AssetKind::Scene, AssetKind::Template, AssetKind::Material, AssetKind::AudioClip, AssetKind::Other})
        EachFile(Resources(), {engine::ExtensionOf(kind)}, [&](const std::string& file, const std::string& text) {
            const auto read = kind == AssetKind::Scene ? AssetKind::Template : kind;
            const std::string path = Resources() / file;
            count += engine::Assets::Read(read, file, {text.begin(), text.end()}, path) != nullptr;
        });
    EXPECT_GT(count, 0);
    engine::InterfaceText("1");  // reads the texts of the interface
}

}  // namespace
