#include "engine/objects/single.h"

#include <vector>

namespace engine {
namespace {
std::vector<void (*)()>& Removers() {
    static auto& removers = *new std::vector<void (*)()>;
    return removers;
}
}  // namespace

namespace detail {
void RememberSingle(void (*remove)()) { Removers().push_back(remove); }
}  // namespace detail

void OnResetSingles(void (*reset)()) { Removers().push_back(reset); }

void ResetSingles() {
    // A loop, because a destructor may create another instance again.
    while (!Removers().empty()) {
        auto remove = Removers().back();
        Removers().pop_back();
        remove();
    }
}

}  // namespace engine
