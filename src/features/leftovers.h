#pragma once
#include <set>

#include "core/event_mgr.h"

// Maps and lists that the server fills piece by piece stay readable after a logout. The first piece that comes
// then is of the next role and begins them anew:
//
//     leftovers_.Watch(mKeys, mGods);   // once
//     leftovers_.Drop(mKeys);           // before a piece is added
class Leftovers : public engine::Object {
public:
    template <class... Lists>
    void Watch(const Lists&... lists) {
        watched_ = {&lists...};
        events_.On(GE_CLEANUP_USER_DATA, this, &Leftovers::OnLogout);
    }
    template <class List>
    void Drop(List& list) {
        if (old_.erase(&list)) list.clear();
    }

private:
    void OnLogout() { old_ = watched_; }

    std::set<const void*> watched_, old_;
    Listeners events_;
};
