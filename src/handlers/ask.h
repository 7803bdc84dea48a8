#pragma once
#include <algorithm>
#include <span>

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

struct NoFields {
    template <class T>
    void operator()(const char*, T&) const {
        static_assert(!sizeof(T), "the request has fields");
    }
};

// Fills one list of a request, and puts the number of its elements into the last number field before it.
template <class Element, class Field, class T>
struct Filler {
    Field Element::*member;
    const std::vector<T>& values;
    std::function<void(std::size_t)> count = {};

    template <std::integral Number>
    void operator()(const char*, Number& number) {
        count = [&number](std::size_t size) { number = static_cast<Number>(size); };
    }
    void operator()(const char*, std::vector<std::shared_ptr<Element>>& list) {
        count(values.size());
        for (const T& value : values) {
            list.push_back(std::make_shared<Element>());
            (*list.back()).*member = value;
        }
    }
    template <class Other>
    void operator()(const char*, Other&) {}
};
template <class Element, class Field, class T>
Filler(Field Element::*, const std::vector<T>&) -> Filler<Element, Field, T>;
}  // namespace ask

// Sends a request of up to five fields, given in wire order. Texts are written into byte fields as UTF-8:
//
//     Ask<MsgData_cTeamInvite>(role, type);
//
// Another number of fields doesn't compile. For longer requests, set the fields by name: in a long row of numbers,
// nobody notices two that are swapped.
template <class Message, class... Values>
void Ask(const Values&... values) {
    Message request;
    auto put = [&](auto&... fields) { (ask::Put(fields, values), ...); };
    static_assert(sizeof...(Values) <= 5, "fill the request by name");
    if constexpr (sizeof...(Values) == 0) {
        Message::fields(request, ask::NoFields());
    } else if constexpr (sizeof...(Values) == 1) {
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

// The same as a method, for requests that only scripts send:
//
//     c.Method("SendInviteRequest", &Asks<MsgData_cInviteToGuild, i64>);
template <class Message, class... Values>
void Asks(engine::Object&, Values... values) {
    Ask<Message>(values...);
}

// Adds one element to the request's list for each value, and sets the count:
//
//     FillItems<&MsgData_cMagicKey::id>(request, ids);
template <auto member, class Request, class T>
void FillItems(Request& request, const std::vector<T>& values) {
    Request::fields(request, ask::Filler{member, values});
}

// Adds the ids as `FillItems` does, and sends the request. A packet has room for about 600 ids: longer lists are
// sent in several requests, which have all other fields in common.
template <auto member, class Request>
void SendItems(const Request& request, std::span<const i64> ids) {
    constexpr std::size_t kMost = 600;
    do {
        const auto part = ids.first(std::min(ids.size(), kMost));
        Request next = request;
        FillItems<member>(next, std::vector(part.begin(), part.end()));
        CoreEntry::netMgr()->send(next);
        ids = ids.subspan(part.size());
    } while (!ids.empty());
}
