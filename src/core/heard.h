#pragma once
#include <type_traits>

#include "core/event_mgr.h"

namespace detail {
template <class T, class F>
std::type_identity<T> OwnerOf(F T::*);
}

// Lets scripts call a native listener directly, with an event and its parameter:
//
//     c.Method("OnSceneBegin", &Heard<&BuffMgr::OnSceneBegin>);
template <auto M>
void Heard(typename decltype(detail::OwnerOf(M))::type& listener, GameEvent ge, EventArg parameter) {
    EventMgr::Of(&listener, M)(ge, parameter);
}
