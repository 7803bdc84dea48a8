#pragma once
#include "core/heard.h"
#include "engine/objects/class.h"

// Offers a model's listeners to scripts, as methods that take an event and its parameter. So a script can pass on
// an event that it received.
//
//     LISTENERS(c, OnQuestAdd, OnQuestDel);
//     IGNORED(c, OnDailyQuestStar);             // does nothing, but scripts call it
template <class T>
void Ignore(T&, GameEvent, EventArg) {}

#define LISTENERS(c, ...) EACH(LISTENERS_ROW, c, __VA_ARGS__)
#define LISTENERS_ROW(c, name) c.Method(#name, &Heard<&DESCRIBED(c)::name>);
#define IGNORED(c, ...) EACH(IGNORED_ROW, c, __VA_ARGS__)
#define IGNORED_ROW(c, name) c.Method(#name, &Ignore<DESCRIBED(c)>, {0, engine::Value()});
#define DESCRIBED(c) std::remove_reference_t<decltype(c)>::Described

// Defines a property that scripts can replace with another record, but not set to null.
template <auto member, class T>
void NeverNull(engine::Class<T>& c, const char* name) {
    using Record = std::remove_reference_t<decltype(std::declval<T&>().*member)>;
    c.Property(
        name, [](const T& model) { return model.*member; },
        [](T& model, Record record) {
            if (record) model.*member = std::move(record);
        });
}
