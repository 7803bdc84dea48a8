#include "engine/services/prefs.h"

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <variant>
#include <vector>

#include "engine/objects/frame.h"
#include "engine/services/files.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/paths.h"
#include "engine/services/worker.h"

namespace engine {
namespace {

using Setting = std::variant<int, float, std::string>;
struct Store {
    bool loaded = false;
    bool changed = false;
    double again = 0;  // real time of the next attempt after a failed write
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
        LogError(Format("{0} is damaged: all preferences are reset", File().string()));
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

// Writes files on a thread of its own, in order. New content replaces older content of the same file that is still
// queued.
class Writer {
public:
    void Write(std::filesystem::path file, Bytes content) {
        std::lock_guard guard(lock_);
        std::erase_if(files_, [&](const auto& waiting) { return waiting.first == file; });
        files_.emplace_back(std::move(file), std::move(content));
        if (!thread_ || thread_->Ended())
            thread_ = std::make_unique<Worker>("preferences", [this](Worker& self) { Run(self); });
        thread_->Wake();
    }
    bool Finish() {
        std::unique_lock guard(lock_);
        done_.wait(guard, [this] { return files_.empty() && !isWriting_; });
        return !hasFailed_;
    }
    bool HasFailed() {
        std::lock_guard guard(lock_);
        return hasFailed_;
    }
    void Forget() {
        Finish();
        hasFailed_ = false;
    }

private:
    void Run(Worker& self) {
        for (;;) {
            std::unique_lock guard(lock_);
            if (files_.empty()) {
                if (self.Stopping()) return;
                guard.unlock();
                self.Wait(3600);
                continue;
            }
            const auto [file, content] = std::move(files_.front());
            files_.erase(files_.begin());
            isWriting_ = true;
            guard.unlock();
            const bool written = WriteFileAtomically(file, content);
            guard.lock();
            isWriting_ = false;
            hasFailed_ = !written;
            done_.notify_all();
        }
    }

    std::mutex lock_;
    std::condition_variable done_;
    std::vector<std::pair<std::filesystem::path, Bytes>> files_;
    bool isWriting_ = false;
    bool hasFailed_ = false;  // the last write failed
    std::unique_ptr<Worker> thread_;
};
// Never destroyed: `Worker::JoinAll` ends its thread when the program ends.
Writer& TheWriter() {
    static Writer& writer = *new Writer;
    return writer;
}

void Write() {
    Json::Object fields;
    for (const auto& [key, setting] : Memory().settings)
        std::visit([&, &key = key](const auto& value) { fields.emplace_back(key, value); }, setting);
    TheWriter().Write(File(), Json(std::move(fields)).ToBinary());
    Memory().changed = false;
    constexpr double kPause = 10;
    Memory().again = Clock::RealTime() + kPause;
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

void Prefs::Save() {
    const bool isDue = TheWriter().HasFailed() && Clock::RealTime() >= Memory().again;
    if (Memory().changed || isDue) Write();
}

bool Prefs::Flush() {
    if (Memory().changed || TheWriter().HasFailed()) Write();
    return TheWriter().Finish();
}

void Prefs::Forget() {
    TheWriter().Forget();
    Memory() = {};
}

}  // namespace engine
