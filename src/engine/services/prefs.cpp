#include "engine/services/prefs.h"

#include <map>
#include <variant>

#include "engine/services/files.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/paths.h"

namespace engine {
namespace {

using Setting = std::variant<int, float, std::string>;
struct Store {
    bool loaded = false;
    bool changed = false;
    std::map<std::string, Setting, std::less<>> settings;
};
Store& Memory() {
    static Store& store = *new Store;
    return store;
}

std::filesystem::path File() { return Paths().persistentData / "prefs"; }

void Load(Store& store) {
    auto content = ReadFileBytes(File());
    if (!content) return;
    Json root = Json::FromBinary(*content);
    auto* fields = root.If<Json::Object>();
    if (!fields) {
        LogError(Format("{0} is damaged: all preferences start anew", File().string()));
        std::error_code error;
        std::filesystem::rename(File(), File().string() + ".damaged", error);
        return;
    }
    for (const auto& [key, value] : *fields) {
        if (value.If<std::int64_t>())
            store.settings[key] = value.As<int>();
        else if (value.If<double>())
            store.settings[key] = value.As<float>();
        else if (auto* text = value.If<std::string>())
            store.settings[key] = *text;
    }
}

Store& TheStore() {
    if (!Memory().loaded) {
        Memory().loaded = true;
        Load(Memory());
    }
    return Memory();
}

template <class T>
T Get(std::string_view key, T missing) {
    auto found = TheStore().settings.find(key);
    const T* value = found == TheStore().settings.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : missing;
}

template <class T>
void Set(std::string_view key, T value) {
    auto [at, isNew] = TheStore().settings.try_emplace(std::string(key), value);
    if (!isNew && at->second == Setting(value)) return;
    at->second = std::move(value);
    TheStore().changed = true;
}

}  // namespace

int Prefs::GetInt(std::string_view key, int missing) { return Get(key, missing); }
float Prefs::GetFloat(std::string_view key, float missing) { return Get(key, missing); }
std::string Prefs::GetText(std::string_view key, std::string_view missing) {
    return Get(key, std::string(missing));
}
void Prefs::SetInt(std::string_view key, int value) { Set(key, value); }
void Prefs::SetFloat(std::string_view key, float value) { Set(key, value); }
void Prefs::SetText(std::string_view key, std::string_view value) { Set(key, std::string(value)); }
bool Prefs::Has(std::string_view key) { return TheStore().settings.contains(key); }

void Prefs::Delete(std::string_view key) {
    auto found = TheStore().settings.find(key);
    if (found == TheStore().settings.end()) return;
    TheStore().settings.erase(found);
    TheStore().changed = true;
}

void Prefs::DeleteAll() {
    TheStore().changed |= !TheStore().settings.empty();
    TheStore().settings.clear();
}

bool Prefs::Save() {
    if (!Memory().changed) return true;
    Json::Object fields;
    for (const auto& [key, setting] : Memory().settings)
        std::visit([&, &key = key](const auto& value) { fields.emplace_back(key, value); }, setting);
    if (!WriteFileAtomically(File(), Json(std::move(fields)).ToBinary())) return false;
    Memory().changed = false;
    return true;
}

void Prefs::Forget() { Memory() = {}; }

}  // namespace engine
