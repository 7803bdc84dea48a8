#include "assets/bundle_list.h"

#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>
#include <unordered_set>

#include "assets/checked_files.h"
#include "engine/objects/single.h"
#include "engine/services/json.h"
#include "engine/services/log.h"

using engine::Format;
using engine::Json;

namespace {

// Lists the members of each record with their names in the files.
template <class F>
void Members(AssetBundleConfig& record, F&& member) {
    member("RelativePath", record.RelativePath);
    member("MD5Value", record.MD5Value);
    member("FileSize", record.FileSize);
    member("Build", record.Build);
    member("Depends", record.Depends);
}
template <class F>
void Members(AssetBundleConfigSimple& record, F&& member) {
    member("RelativePath", record.RelativePath);
    member("Depends", record.Depends);
}
template <class F>
void Members(ABConfigSimple& record, F&& member) {
    member("FileName", record.FileName);
    member("state", record.state);
}
template <class F>
void Members(ABFileSimple& record, F&& member) {
    member("RelativePath", record.RelativePath);
    member("MD5Value", record.MD5Value);
}

}  // namespace

template <class T>
std::vector<T> VRN_JsonHelper::FromJson(std::string_view text) {
    const Json json = Json::Parse(text);
    std::vector<T> records;
    if (const Json* items = json.Find("Items"))
        for (const Json& item : items->Items())
            Members(records.emplace_back(),
                    [&](const char* name, auto& member) { member = item.Get(name, member); });
    return records;
}

template <class T>
std::string VRN_JsonHelper::ToJson(const std::vector<T>& items, bool prettyPrint) {
    Json::Array list;
    for (T item : items) {
        Json::Object fields;
        Members(item, [&](const char* name, auto& member) { fields.emplace_back(name, member); });
        list.emplace_back(std::move(fields));
    }
    return Json(Json::Object{{"Items", std::move(list)}}).Dump(prettyPrint ? 4 : -1);
}

template <class T>
std::vector<T> JsonTool::LoadAllABConfig(const std::filesystem::path& file) {
    if (!std::filesystem::exists(file)) return {};
    return VRN_JsonHelper::FromJson<T>(ReadChecked(file));
}

template <class T>
void JsonTool::SaveABConfig(const std::filesystem::path& file, const std::vector<T>& items, bool prettyPrint) {
    WriteChecked(file, VRN_JsonHelper::ToJson(items, prettyPrint));
}

#define LIST_RECORD(T)                                                                  \
    template std::vector<T> VRN_JsonHelper::FromJson<T>(std::string_view);              \
    template std::string VRN_JsonHelper::ToJson<T>(const std::vector<T>&, bool);        \
    template std::vector<T> JsonTool::LoadAllABConfig<T>(const std::filesystem::path&); \
    template void JsonTool::SaveABConfig<T>(const std::filesystem::path&, const std::vector<T>&, bool);
LIST_RECORD(AssetBundleConfig)
LIST_RECORD(AssetBundleConfigSimple)
LIST_RECORD(ABConfigSimple)
LIST_RECORD(ABFileSimple)

namespace {

struct FileStates : engine::Single<FileStates> {
    std::vector<ABConfigSimple> mDataList;
};

constexpr std::string_view kEmptyXml = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Root>\n</Root>\n";

// Reads the list. Replaces a damaged file with an empty list.
pugi::xml_document OpenXml(const std::filesystem::path& file) {
    pugi::xml_document document;
    // Keep the XML declaration, so that saving the list writes it again.
    constexpr unsigned kOptions = pugi::parse_default | pugi::parse_declaration;
    if (document.load_file(file.c_str(), kOptions) && document.child("Root")) return document;
    engine::LogInfo("Read xml error: recreate" + file.string());
    WriteChecked(file, kEmptyXml);
    document.load_buffer(kEmptyXml.data(), kEmptyXml.size(), kOptions);
    return document;
}

template <class T>
T Number(std::optional<T> number, const char* attribute) {
    if (!number) throw std::runtime_error(Format("attribute {0} is not a number", attribute));
    return *number;
}

bool IsElementName(const std::string& name) {
    auto letter = [](unsigned char c) { return std::isalpha(c) || c == '_' || c == ':' || c >= 0x80; };
    auto inner = [&](unsigned char c) { return letter(c) || std::isdigit(c) || c == '-' || c == '.'; };
    return !name.empty() && letter(static_cast<unsigned char>(name[0])) &&
           std::all_of(name.begin(), name.end(), inner);
}

void SetAttribute(pugi::xml_node element, const char* name, const std::string& value) {
    auto attribute = element.attribute(name);
    if (!attribute) attribute = element.append_attribute(name);
    attribute.set_value(value.c_str());
}

bool PutRecord(pugi::xml_node root, const AssetBundleConfig& record) {
    if (!IsElementName(record.RelativePath)) return false;
    auto element = root.child(record.RelativePath.c_str());
    element = element ? root.append_move(element) : root.append_child(record.RelativePath.c_str());
    SetAttribute(element, "RelativePath", record.RelativePath);
    SetAttribute(element, "MD5", record.MD5Value);
    SetAttribute(element, "FileSize", engine::ToText(record.FileSize));
    SetAttribute(element, "Build", engine::ToText(record.Build));
    return true;
}

}  // namespace

std::vector<ABConfigSimple>& VRN_JsonToolEx::LoadAllABConfig(const std::filesystem::path& file) {
    return FileStates::Instance()->mDataList = JsonTool::LoadAllABConfig<ABConfigSimple>(file);
}

void VRN_JsonToolEx::SaveABConfig(const std::filesystem::path& file, const std::string& name, int state) {
    auto& states = FileStates::Instance()->mDataList;
    states.push_back({name, state});
    JsonTool::SaveABConfig(file, states, false);
}

void VRN_XMLTool::CreateXMLRoot(const std::filesystem::path& file) {
    if (!std::filesystem::exists(file)) WriteChecked(file, kEmptyXml);
}

std::optional<std::vector<AssetBundleConfig>> VRN_XMLTool::LoadAllABConfig(const std::filesystem::path& file,
                                                                           bool isStreamPath) {
    if (isStreamPath && !std::filesystem::exists(file)) return std::nullopt;
    CreateXMLRoot(file);
    std::vector<AssetBundleConfig> records;
    auto document = OpenXml(file);
    for (auto element : document.child("Root").children()) {
        if (element.type() != pugi::node_element) continue;
        AssetBundleConfig& record = records.emplace_back();
        record.RelativePath = element.attribute("RelativePath").value();
        record.MD5Value = element.attribute("MD5").value();
        record.FileSize = Number(engine::ParseInt64(element.attribute("FileSize").value()), "FileSize");
        record.Build = Number(engine::ParseInt(element.attribute("Build").value()), "Build");
    }
    return records;
}

void VRN_XMLTool::SaveABConfig(const std::filesystem::path& file, const std::vector<AssetBundleConfig>& list) {
    CreateXMLRoot(file);
    auto document = OpenXml(file);
    auto root = document.child("Root");
    bool saved =
        std::all_of(list.begin(), list.end(), [&](const auto& record) { return PutRecord(root, record); });
    if (saved) {
        std::ostringstream text;
        document.save(text, "  ", pugi::format_default, pugi::encoding_utf8);
        saved = engine::WriteFileAtomically(file, text.str());
    }
    if (saved) return;
    engine::LogInfo("save xml error: recreate" + file.string());
    WriteChecked(file, kEmptyXml);
}

std::optional<std::vector<std::string>> FindAllDependencies(const BundleMap& bundles,
                                                            const std::string& bundleName) {
    auto bundle = bundles.find(bundleName);
    if (bundle == bundles.end()) return std::nullopt;
    std::vector<std::string> all = bundle->second.Depends;
    std::unordered_set<std::string> known(all.begin(), all.end());
    for (std::size_t i = 0; i < all.size(); ++i) {
        auto next = bundles.find(all[i]);
        if (next == bundles.end()) continue;
        for (const std::string& name : next->second.Depends)
            if (known.insert(name).second) all.push_back(name);
    }
    return all;
}
