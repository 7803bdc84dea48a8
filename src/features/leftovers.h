#pragma once
#include <map>
#include <utility>

#include "core/game_event.h"
#include "core/role_model.h"

// Empties lists and maps that the server sends again at each login, in several messages. They stay readable after
// a logout, until the first of these messages arrives:
//
//     leftovers_.Watch(mKeys, mGods);   // once
//     leftovers_.Drop(mKeys);           // before adding entries of the list, not for a change of a single entry
class Leftovers : public engine::Object {
public:
    Leftovers() = default;
    // Keeps the watched lists, whose addresses it stores, when the `RoleModel` around it is reset.
    Leftovers& operator=(const Leftovers&) { return *this; }

    template <class... Lists>
    void Watch(const Lists&... lists) {
        (isOld_.try_emplace(&lists), ...);
        events_.On(GE_CLEANUP_USER_DATA, this, &Leftovers::OnLogout);
    }
    template <class List>
    void Drop(List& list) {
        if (std::exchange(isOld_[&list], false)) list.clear();
    }

private:
    void OnLogout() {
        for (auto& [list, isOld] : isOld_) isOld = true;
    }

    std::map<const void*, bool> isOld_;  // the watched lists; true from a logout to the next message
    Listeners events_;
};
