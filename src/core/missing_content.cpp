#include "core/missing_content.h"

#include <set>

#include "engine/objects/single.h"
#include "engine/services/log.h"

namespace {
struct Told : engine::Single<Told> {
    std::set<std::string> all;
};
}  // namespace

void TellMissing(const std::string& what) {
    if (Told::Instance()->all.insert(what).second) engine::LogWarning("Missing content: " + what);
}

void TellMissingRow(const char* table, std::int64_t id) {
    if (id) TellMissing(engine::Format("{0} has no row {1}", table, id));
}

void TellBroken(const std::string& what) {
    if (Told::Instance()->all.insert(what).second) engine::LogError(what);
}
