#pragma once
#include <any>
#include <functional>
#include <map>

#include "core/event_mgr.h"
#include "core/game_event.h"

// Maps and lists that the server fills piece by piece stay readable after a logout. The first piece that comes
// then is of the next role and begins them anew, unless the scripts have changed them for him already:
//
//     leftovers_.Watch(mKeys, mGods);   // once
//     leftovers_.Drop(mKeys);           // before a piece is added
class Leftovers : public engine::Object {
public:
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
    std::map<const void*, std::any> old_;  // as they were at the logout
    Listeners events_;
};
