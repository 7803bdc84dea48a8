#include <unistd.h>
#include <pugixml.hpp>

#include "check_content/content_check.h"
#include "core/common_tools.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/services/assets.h"
#include "engine/services/device.h"
#include "engine/services/files.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/paths.h"
#include "engine/services/prefs.h"
#include "engine/services/string_table.h"
#include "engine/services/text.h"
#include "engine/services/unicode.h"
#include "engine/show/material.h"
#include "engine/show/timeline.h"
#include "hud/bars/hp_bar.h"
#include "hud/bars/hp_bar_manager.h"
#include "lua/script_fn.h"
#include "script/lua_mgr.h"
#include "start/register_classes.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/ui_adapter_info.h"
#include "ui/widgets/reuse_table.h"
#include "view/controls/skill_button.h"

namespace {

namespace fs = std::filesystem;
using engine::AssetKind;
using engine::Json;
using engine::Vec2;

// Calls visit(path, text) for each file with one of these endings. The path is relative to `folder`.
template <class Visit>
void EachFile(const fs::path& folder, std::initializer_list<std::string_view> endings, Visit visit) {
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (std::ranges::find(endings, entry.path().extension().string()) != endings.end())
            // An editor's lock file is a link that leads to no file.
            if (const auto text = engine::ReadFile(entry.path()))
                visit(entry.path().lexically_relative(folder).generic_string(), *text);
}

// Calls visit(path, json) for each file that isn't damaged. `ContentCheck::Files` reports the others.
template <class Visit>
void EachJson(const fs::path& folder, std::initializer_list<std::string_view> endings, Visit visit) {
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
LuaTable Texts(const fs::path& folder, std::initializer_list<std::string_view> endings) {
    const LuaTable texts = LuaTable::New();
    EachFile(folder, endings, [&](const std::string& file, const std::string& text) {
        texts.Set(file, std::string(engine::WithoutMark(text)));
    });
    return texts;
}

// Returns the paths of all files, by the same paths in lower case.
LuaTable FileNames(const fs::path& folder) {
    const LuaTable files = LuaTable::New();
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        const std::string file = entry.path().lexically_relative(folder).generic_string();
        if (entry.is_regular_file()) files.Set(engine::ToLower(file), file);
    }
    return files;
}

// Returns the texts of the interface by their id. There are none when the file is missing.
LuaTable Phrases(const fs::path& folder) {
    const LuaTable phrases = LuaTable::New();
    EachJson(folder / "Data", {".json"}, [&](const std::string&, const Json& json) {
        for (const auto& [id, text] : json.Fields())
            if (text.If<std::string>()) phrases.Set(id, text.As<std::string>());
    });
    return phrases;
}

// The table `parts` that checks.lua reads and describes.
struct Parts {
    LuaTable all = LuaTable::New();
    std::string names;  // of scene objects, as JSON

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
            if (kind) {
                const LuaTable fields = Add(file, kind->As<std::string>());
                for (const auto& [name, value] : values ? values->Fields() : Json::Object())
                    fields.Set(name, value.If<std::string>() ? value.As<std::string>() : value.Dump());
            }
            if (const Json* name = json.Find("name")) names += name->Dump();
            for (const auto& [name, inner] : json.Fields()) AddComponents(file, inner);
        }
    }
};

const fs::path project = SOURCE_DIR;  // its code and its samples tell what the client needs

}  // namespace

ContentCheck::ContentCheck(fs::path folder) : folder_(std::move(folder)) {
    engine::SetLogSink([this](const engine::LogEntry& entry) {
        if (entry.kind == engine::LogKind::Log || entry.kind == engine::LogKind::Warning) return;
        errors_.push_back(entry.text);
        std::ranges::replace(errors_.back(), '\n', ' ');
    });
    // A new folder, which has no downloaded files and no saved settings. It is created if a script saves some.
    engine::Paths().persistentData =
        fs::temp_directory_path() / engine::Format("check_content.{0}", int(::getpid()));
    engine::Prefs::Forget();
    engine::Assets::SetFolder(folder_);
    CommonTools::textEncode = false;  // as in host.settings
    RegisterClasses();
}

ContentCheck::~ContentCheck() {
    engine::ResetWorld();
    engine::ResetSingles();
    engine::Prefs::Forget();
    fs::remove_all(engine::Paths().persistentData);
    engine::Paths() = {};
    engine::Device() = {};
    CommonTools::textEncode = true;
    engine::SetLogSink({});
}

std::vector<std::string> ContentCheck::Run(const std::vector<Check>& checks) {
    if (ScriptGlobals().GetOr<LuaFunction>("InitGame")) {
        for (const Check check : checks) engine::Guard("the check of the content", [&] { (this->*check)(); });
        engine::ResetWorld();  // the scripts may log errors when they end, too
    } else {
        mistakes_.push_back(
            "The scripts don't start, because Lua/main.lua doesn't define the function InitGame. Correct this "
            "first.");
    }
    engine::SetLogSink([](const engine::LogEntry&) {});  // other threads may still write to the log
    for (std::string& line : errors_)
        for (const auto& [ending, advice] : advice_)
            if (line.ends_with(ending)) line += "." + advice;
    std::vector<std::string> found;
    for (const auto* lines : {&errors_, &mistakes_})
        for (const std::string& line : *lines)
            if (std::ranges::find(found, line) == found.end()) found.push_back(line);
    return found;
}

void ContentCheck::Names() {
    Parts parts;
    EachFile(folder_, {".xml", ".svg"}, [&](const std::string& file, const std::string& text) {
        pugi::xml_document document;
        const auto read = document.load_string(text.c_str());
        if (!read) {
            const auto line = 1 + std::count(text.begin(), text.begin() + read.offset, '\n');
            mistakes_.push_back(engine::Format("{0}, line {1}: {2}", file, line, read.description()));
        }
        parts.AddElements(file, document.document_element());
    });
    EachJson(folder_, {".scene", ".sceneobject"},
             [&](const std::string& file, const Json& json) { parts.AddComponents(file, json); });
    std::string names = parts.names;
    for (const auto& data : engine::Classes().Everything()) {
        names += data->name + " ";
        const auto add = [&](const engine::ClassData& from) {
            for (const auto& row : from.rows) names += data->name + (row.isStatic ? "." : ":") + row.name + " ";
        };
        add(*data);
        data->EachBase(add);
        for (const auto& [name, value] : data->constants) names += data->name + "." + name + " ";
    }
    const fs::path ownSamples = project / "resources";
    const LuaTable samples = LuaTable::New();
    samples.Set("files", FileNames(ownSamples));
    samples.Set("texts", Texts(ownSamples, {".lua", ".text"}));
    samples.Set("phrases", Phrases(ownSamples));
    // The checks see the variables of the game's scripts, but not the other way round.
    const LuaTable own = LuaTable::New(), fallback = LuaTable::New();
    fallback.Set("__index", ScriptGlobals());
    own.SetMetatable(fallback);
    own.Set("files", FileNames(folder_));
    own.Set("phrases", Phrases(folder_));
    own.Set("source", Texts(project / "src", {".cpp", ".h", ".def", ".inc"}));
    own.Set("names", names);
    own.Set("texts", Texts(folder_, {".lua"}));
    own.Set("xmls", Texts(folder_, {".xml"}));
    own.Set("samples", samples);
    own.Set("parts", parts.all);
    for (const std::string file : {"checks.lua", "scripts.lua"})
        LuaMgr::GetLuaEnv()->Run(*engine::ReadFile(project / "tools/check_content" / file), "@" + file, own);
    auto mistakes = own.Get<std::vector<std::string>>("mistakes");
    std::ranges::sort(mistakes);
    mistakes_.insert(mistakes_.end(), mistakes.begin(), mistakes.end());
    advice_ = own.Get<std::map<std::string, std::string>>("advice");
}

// Returns whether players tap the object: a button, a check box or a field for text.
bool IsTapped(const engine::Node& node) {
    return node.Get<engine::Button>() || node.Get<VRN_SkillButtonImpl>() || node.Get<engine::Toggle>() ||
           node.Get<engine::InputField>();
}

// On every phone, players can tap all buttons of a panel and read their captions. Hidden buttons count, too,
// because menus open beside the others.
void ContentCheck::Panels() {
    struct Screen {
        int width, height, notch;
    };
    struct Area {
        Vec2 low, high;  // in pixels
        Area operator&(const Area& other) const { return {glm::max(low, other.low), glm::min(high, other.high)}; }
        bool operator==(const Area&) const = default;
    };
    struct Button {
        std::string name;
        Area area, seen;  // a list shows only a part of its buttons until the player scrolls
        const engine::ScrollView* list;
    };
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    panels.InitBase();
    const engine::Ref<HPBar> bossBar = HPBarManager::Instance()->GetHPBar(AT_BOSS, false);
    for (const Screen& screen : {Screen{1024, 768, 0}, Screen{1920, 1080, 0}, Screen{2400, 1080, 80}}) {
        engine::Device().SetScreenSize(screen.width, screen.height);
        UIAdapterInfo::Instance()->SetIsHasNotch(screen.notch > 0);
        UIAdapterInfo::Instance()->SetRect(0, 0, screen.notch, 0);
        for (const LuaTable& row : ScriptGlobals().Get<std::vector<LuaTable>>("t_MainPanelUI")) {
            const auto name = row.GetOr<std::string>("panelName");
            PanelBase* panel = panels.GetPanel(name);
            if (!panel) continue;  // `Names` reports it
            if (!panel->Canvas()->camera())
                return mistakes_.push_back(
                    "UI/Templates/root/uUIRoot.sceneobject: players see no panels without a Camera");
            engine::Frame(0.02);  // the panel makes room for the notch
            const auto tell = [&](const std::string& mistake) {
                mistakes_.push_back(
                    engine::Format("{0}, screen {1} x {2}: {3}", name, screen.width, screen.height, mistake));
            };
            const Area screenArea{Vec2(screen.notch, 0), Vec2(screen.width - screen.notch, screen.height)};
            const auto areaOf = [&](const engine::Node& node) {
                const auto corners = node.AsRect()->WorldCorners();
                const engine::Camera& camera = *panel->Canvas()->camera();
                return Area{glm::round(Vec2(camera.WorldToScreen(corners[0]))),
                            glm::round(Vec2(camera.WorldToScreen(corners[2])))};
            };
            const auto hasSize = [](const Area& area) {
                return glm::all(glm::lessThan(area.low + 1.0f, area.high));
            };
            std::vector<Button> buttons;
            panel->node()->EachBelow([&](engine::Node& node) {
                if (!IsTapped(node)) return;
                if (node.Owner()->GetAbove<ReuseTable>()) return;  // copies of an entry that is checked itself
                const auto* list = node.Owner()->GetAbove<engine::ScrollView>();
                const Area area = areaOf(node);
                Area seen = area;
                for (const auto* view = list; view; view = view->object()->GetAbove<engine::ScrollView>(true))
                    if (view->viewport) seen = seen & areaOf(*view->viewport);
                const Button button{node.Owner()->name, area, seen, list};
                if (node.Get<VRN_SkillButtonImpl>() && area.low.x >= float(screen.width))
                    return;  // skills of another shape wait beside the screen
                // A button that fills the screen may be behind the others, for example to close the panel.
                const auto fills = [&](const Button& b) { return (b.area & screenArea) == screenArea; };
                Area room = screenArea;
                // The button that closes a dialog often lies on the corner of its frame.
                const bool staysInFrame = node.Get<engine::Toggle>() || node.Get<engine::InputField>();
                for (const auto* n = node.Parent(); staysInFrame && n && n != panel->node(); n = n->Parent())
                    if (n->Name() == "Frame") room = room & areaOf(*n);
                if ((seen & room) != seen && !fills(button)) tell(button.name + " is partly outside");
                for (const Button& other : buttons) {
                    const Area both = list && list == other.list ? area & other.area : seen & other.seen;
                    if (!fills(other) && hasSize(both)) tell(button.name + " covers " + other.name);
                }
                if (name == "UIMain" && bossBar && node.Owner()->Active() && !fills(button))  // menus may cover it
                    for (const auto& part : bossBar->object()->AllBelow<engine::Image>())
                        if (hasSize(area & areaOf(*part->node()))) {
                            tell(button.name + " covers the health bar of a boss");
                            break;
                        }
                const auto* caption = node.Owner()->GetBelow<engine::Text>(engine::SceneObject::Which::All);
                if (caption && caption->preferredWidth() > node.AsRect()->size().x)
                    tell("the caption of " + button.name + " is too long");
                if (caption && node.Get<engine::InputField>() &&
                    (areaOf(*caption->node()) & area) != areaOf(*caption->node()))
                    tell("the text of " + button.name + " is larger than the field");
                buttons.push_back(button);
            });
            panels.DestroyPanel(name);
        }
    }
}

// A cutscene ends with its last TimelineDestroy. Players never see what starts later.
void ContentCheck::Cutscenes() {
    for (const auto& [id, row] : ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_animation")) {
        const auto path = row.GetOr<std::string>("animation");
        const auto scene = engine::Assets::Builtin<engine::Template>(path);
        if (!scene) continue;  // a video, or `Names` reports it
        const auto clips = scene->Root()->AllBelow<engine::TimelineClip>(engine::SceneObject::Which::All);
        const auto kind = [](const engine::TimelineClip& clip) { return engine::Classes().ClassOf(clip)->name; };
        if (!scene->Root()->Get<engine::Timeline>())
            mistakes_.push_back(path +
                                ".sceneobject: nothing plays, because the root needs \"components\": "
                                "[{\"class\": \"Timeline\"}]");
        float end = -1;
        for (const auto& clip : clips)
            if (kind(*clip) == "TimelineDestroy") end = std::max(end, clip->start);
        if (end < 0)
            mistakes_.push_back(path + ".sceneobject: the cutscene needs a TimelineDestroy, which ends it");
        for (const auto& clip : clips)
            if (end >= 0 && clip->start > end)
                mistakes_.push_back(
                    engine::Format("{0}.sceneobject: {1}: players don't see this {2}. It starts at {3}, but the "
                                   "TimelineDestroy ends the cutscene at {4}",
                                   path, clip->object()->name, kind(*clip), clip->start, end));
    }
}

void ContentCheck::Files() {
    // Texts that aren't saved in UTF-8 would show wrong signs.
    EachFile(folder_, {".lua", ".xml", ".json", ".text", ".scene", ".sceneobject"},
             [&](const std::string& file, const std::string& text) {
                 const std::string valid = engine::ValidUtf8(text);
                 if (valid == text) return;
                 const auto line = 1 + std::count(text.begin(), std::ranges::mismatch(text, valid).in1, '\n');
                 mistakes_.push_back(engine::Format("{0}, line {1}: save the file in UTF-8", file, line));
             });
    // Downloaded files have lower-case names. Atlases look for a picture by the name that it has itself.
    EachJson(folder_, {".asset"}, [&](const std::string& file, const Json& picture) {
        const std::string name = fs::path(file).stem().string();
        if (picture.Get("kind", "") == "sprite" && name != engine::ToLower(name) &&
            picture.Get("name", "") != name)
            mistakes_.push_back(engine::Format("{0}: it needs \"name\": \"{1}\"", file, name));
    });
    // The engine logs what is wrong in a file.
    for (const AssetKind kind :
         {AssetKind::Scene, AssetKind::Template, AssetKind::Material, AssetKind::AudioClip, AssetKind::Other})
        EachFile(folder_, {engine::ExtensionOf(kind)}, [&](const std::string& file, const std::string& text) {
            const auto read = kind == AssetKind::Scene ? AssetKind::Template : kind;
            const auto asset = engine::Assets::Read(read, file, {text.begin(), text.end()}, folder_ / file);
            if (const auto* material = dynamic_cast<engine::Material*>(asset.get()); material && !material->shader)
                mistakes_.push_back(file + ": its shader isn't in Shaders/shaders.json");
        });
    engine::InterfaceText("1");  // reads the texts of the interface
}
