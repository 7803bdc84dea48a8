#pragma once
#include <stdexcept>
#include <string>

#include "engine/interface/input.h"
#include "engine/objects/object.h"

namespace engine {

// Lets a key press the element, as a finger on its middle would: when something covers the middle, or when it is
// outside of the screen, the key does nothing. Of several elements with the same key, it presses the front one
// that a finger could press. An element may have several shortcuts.
class Shortcut : public Component {
public:
    const std::string& name() const { return name_; }  // see `KeyNamed`; empty: no key
    void SetName(std::string name) {
        const std::optional<Key> key = KeyNamed(name);
        if (!key && !name.empty()) throw std::invalid_argument("there is no key \"" + name + "\"");
        name_ = std::move(name);
        key_ = key;
    }
    std::optional<Key> key() const { return key_; }

private:
    std::string name_;
    std::optional<Key> key_;
};

// Returns whether the key is held and presses an element.
bool Presses(Key key);

}  // namespace engine
