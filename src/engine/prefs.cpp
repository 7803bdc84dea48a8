#include "engine/prefs.h"

#include <map>
#include <nlohmann/json.hpp>
#include <variant>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/paths.h"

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

// The binary form of JSON keeps texts that aren't valid UTF-8, and numbers to the last bit.
void Load(Store& store) {
    auto content = ReadFileBytes(File());
    if (!content) return;
    auto root = nlohmann::json::from_cbor(*content, true, false);
    if (!root.is_object()) {
        LogError(Format("{0} is damaged: all preferences start anew", File().string()));
        std::error_code error;
        std::filesystem::rename(File(), File().string() + ".damaged", error);
        return;
    }
    for (const auto& [key, value] : root.items()) {
        if (value.is_number_integer())
            store.settings[key] = value.get<int>();
        else if (value.is_number_float())
            store.settings[key] = value.get<float>();
        else if (value.is_string())
            store.settings[key] = value.get<std::string>();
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
    auto root = nlohmann::json::object();
    for (const auto& [key, setting] : Memory().settings)
        std::visit([&, &key = key](const auto& value) { root[key] = value; }, setting);
    if (!WriteFileAtomically(File(), nlohmann::json::to_cbor(root))) return false;
    Memory().changed = false;
    return true;
}

void Prefs::Forget() { Memory() = {}; }

}  // namespace engine
