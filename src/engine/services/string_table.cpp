#include "engine/services/string_table.h"

#include "engine/services/assets.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/text.h"

namespace engine {
namespace {

struct Table {
    std::shared_ptr<TextAsset> source;
    std::unordered_map<std::string, std::string> texts;
};

void Read(Table& table) {
    table.texts.clear();
    if (!table.source) return;
    try {
        Json texts = Json::Parse(table.source->Text());
        for (auto& [key, text] : texts.Fields()) table.texts[key] = text.As<std::string>();
    } catch (const std::exception& error) {
        LogError(Format("can't read the interface texts: {0}", error.what()));
    }
}

}  // namespace

std::string InterfaceText(const std::string& key) {
    static Table& table = *new Table;
    auto source = Assets::Builtin<TextAsset>("Data/InterfaceTexts");
    if (source != table.source) {
        table.source = std::move(source);
        Read(table);
    }
    auto found = table.texts.find(key);
    return found == table.texts.end() ? key : found->second;
}

}  // namespace engine
