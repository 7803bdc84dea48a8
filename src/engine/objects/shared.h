#pragma once

namespace engine {

// What scripts and native code own together through `std::shared_ptr`: records, list entries, assets.
struct Shared {
    virtual ~Shared() = default;
};

}  // namespace engine
