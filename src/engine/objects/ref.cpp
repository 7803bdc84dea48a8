#include "engine/objects/ref.h"

#include <vector>

namespace engine {
namespace detail {
std::uint32_t* slotGenerations[kMaxChunks];
void ThrowNull(bool wasSet) {
    if (wasSet) throw DestroyedObject("the object is destroyed");
    throw NullReference("the reference is empty");
}
}  // namespace detail

namespace {

struct SlotPool {
    std::vector<std::uint32_t> free;
    std::uint32_t used = 0;
};
SlotPool& Pool() {
    static SlotPool& pool = *new SlotPool;
    return pool;
}

std::uint32_t TakeSlot() {
    SlotPool& pool = Pool();
    if (!pool.free.empty()) {
        std::uint32_t slot = pool.free.back();
        pool.free.pop_back();
        return slot;
    }
    std::uint32_t slot = ++pool.used;  // slot 0 means "never set"
    std::uint32_t chunk = slot / detail::kSlotsPerChunk;
    if (chunk >= detail::kMaxChunks) throw std::length_error("too many live objects");
    if (!detail::slotGenerations[chunk])
        detail::slotGenerations[chunk] = new std::uint32_t[detail::kSlotsPerChunk]{};
    return slot;
}

}  // namespace

Object::Object() : slot_(TakeSlot()), generation_(detail::GenerationOf(slot_)) {}

static std::uint64_t ended = 0;
std::uint64_t Object::Ended() { return ended; }

void Object::KillRefs() {
    if (detail::GenerationOf(slot_) != generation_) return;
    ++detail::GenerationOf(slot_);
    ++ended;
}

void Object::RenewRefs() {
    KillRefs();
    generation_ = detail::GenerationOf(slot_);
}

Object::~Object() {
    KillRefs();
    Pool().free.push_back(slot_);
}

}  // namespace engine
