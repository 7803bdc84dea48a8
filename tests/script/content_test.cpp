#include <pugixml.hpp>

#include "core/core_entry.h"
#include "engine/objects/template_file.h"
#include "engine/services/files.h"
#include "engine/services/json.h"
#include "engine/services/text.h"
#include "kit/sample_content.h"
#include "script/lua_mgr.h"

namespace {

namespace fs = std::filesystem;
using engine::Json;

// The content names only what is there.
class Content : public SampleContent {
protected:
    // Calls visit(path, text) for each file with one of these endings. The path is relative to `Resources()`.
    template <class Visit>
    static void EachFile(std::string_view below, std::initializer_list<std::string_view> endings, Visit visit) {
        for (const auto& entry : fs::recursive_directory_iterator(Resources() / below))
            if (std::ranges::find(endings, entry.path().extension().string()) != endings.end())
                visit(entry.path().lexically_relative(Resources()).generic_string(),
                      engine::ReadFile(entry.path()).value());
    }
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
            if (element.type() != pugi::node_element) continue;
            const bool isItem = std::string_view(element.name()) == "item";  // its group tells what it is
            const LuaTable fields = Add(file, isItem ? parent.name() : element.name());
            for (const pugi::xml_attribute attribute : element.attributes())
                fields.Set(attribute.name(), std::string(attribute.value()));
            AddElements(file, element);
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

TEST_F(Content, TablesNameWhatIsThere) {
    const LuaTable files = LuaTable::New(), sources = LuaTable::New();
    for (const auto& entry : fs::recursive_directory_iterator(Resources()))
        files.Set(engine::ToLower(entry.path().lexically_relative(Resources()).generic_string()), true);
    EachFile("Lua/Config", {".lua"}, [&](const std::string& file, const std::string& text) {
        sources.Set(fs::path(file).stem().string(), text);
    });
    Parts parts;
    EachFile("Data", {".xml"}, [&](const std::string& file, const std::string& text) {
        pugi::xml_document document;
        const auto read = document.load_string(text.c_str());
        if (!read) {
            const auto line = 1 + std::count(text.begin(), text.begin() + read.offset, '\n');
            mistakes.push_back(engine::Format("{0}, line {1}: {2}", file, line, read.description()));
        }
        parts.AddElements(file, document.child("root"));
    });
    EachFile("", {".scene", ".sceneobject"}, [&](const std::string& file, const std::string& text) {
        engine::Guard(file, [&] { parts.AddComponents(file, Json::Parse(text)); });
    });
    ScriptGlobals().Set("files", files);
    ScriptGlobals().Set("sources", sources);
    ScriptGlobals().Set("parts", parts.all);
    const auto checks = engine::ReadFile(kit::ProjectFile("tests/script/content_checks.lua"));
    for (const auto& mistake : LuaMgr::DoString(*checks).at(0).As<std::vector<std::string>>())
        mistakes.push_back(mistake);
}

// Downloaded files have lower-case names. Atlases look for a picture by the name that it has itself.
TEST_F(Content, PicturesWithCapitalLettersHaveAName) {
    EachFile("UI", {".asset"}, [&](const std::string& file, const std::string& text) {
        const std::string name = fs::path(file).stem().string();
        const Json picture = Json::Parse(text);
        if (picture.Get("kind", "") == "sprite" && name != engine::ToLower(name) &&
            picture.Get("name", "") != name)
            mistakes.push_back(engine::Format("{0}: it needs \"name\": \"{1}\"", file, name));
    });
}

// The engine logs what is wrong in a file, and that fails the test.
TEST_F(Content, ScenesAndTemplatesCanBeRead) {
    int count = 0;
    EachFile("", {".scene", ".sceneobject"}, [&](const std::string& file, const std::string& text) {
        count += engine::ReadTemplate(text, file, file) != nullptr;
    });
    EXPECT_GT(count, 0);
}

}  // namespace
