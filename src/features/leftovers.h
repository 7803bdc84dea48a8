#pragma once
#include <any>
#include <functional>
#include <map>

#include "core/game_event.h"
#include "core/role_model.h"

// Empties lists and maps that the server sends again at each login, in several messages. They stay readable after
// a logout, until the first of these messages arrives. A list that scripts have changed since the logout is kept:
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
        remember_ = [this, &lists...] { ((old_[&lists] = lists), ...); };
        events_.On(GE_CLEANUP_USER_DATA, this, &Leftovers::OnLogout);
    }
    template <class List>
    void Drop(List& list) {
        const auto old = old_.extract(&list);
        if (old && std::any_cast<const List&>(old.mapped()) == list) list.clear();
    }

private:
    void OnLogout() { remember_(); }

    std::function<void()> remember_;
    std::map<const void*, std::any> old_;  // copies from the last logout
    Listeners events_;
};
