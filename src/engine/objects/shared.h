#pragma once

namespace engine {

// Base class of everything that scripts and native code own together through `std::shared_ptr`: records, list
// entries, assets.
struct Shared {
    virtual ~Shared() = default;
};

}  // namespace engine
