#pragma once
#include "core/core_entry.h"
#include "handlers/net_logic_game.h"
#include "net/manager.h"

namespace ask {
template <class Field, class T>
void Put(Field& field, const T& value) {
    if constexpr (std::is_convertible_v<const T&, std::string_view>)
        NetLogicGame::str2Bytes(value, field);
    else if constexpr (std::is_arithmetic_v<Field>)
        field = static_cast<Field>(value);
    else
        field = value;
}
}  // namespace ask

// Sends a request of up to five fields, given in wire order. Texts go into byte fields as UTF-8:
//
//     Ask<MsgData_cTeamInvite>(role, type);
//
// Another number of fields doesn't compile. Longer requests are filled by name: among many numbers nobody sees
// that two have changed places.
template <class Message, class... Values>
void Ask(const Values&... values) {
    Message request;
    auto put = [&](auto&... fields) { (ask::Put(fields, values), ...); };
    static_assert(sizeof...(Values) >= 1 && sizeof...(Values) <= 5, "send the id alone, or fill the request by name");
    if constexpr (sizeof...(Values) == 1) {
        auto& [a] = request;
        put(a);
    } else if constexpr (sizeof...(Values) == 2) {
        auto& [a, b] = request;
        put(a, b);
    } else if constexpr (sizeof...(Values) == 3) {
        auto& [a, b, c] = request;
        put(a, b, c);
    } else if constexpr (sizeof...(Values) == 4) {
        auto& [a, b, c, d] = request;
        put(a, b, c, d);
    } else if constexpr (sizeof...(Values) == 5) {
        auto& [a, b, c, d, e] = request;
        put(a, b, c, d, e);
    }
    CoreEntry::netMgr()->send(request);
}
