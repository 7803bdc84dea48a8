#pragma once
#include "core/heard.h"
#include "engine/objects/class.h"

// How scripts see the listeners of models: as functions of an event and its parameter, which they may hand on.
//
//     LISTENERS(c, OnQuestAdd, OnQuestDel);
//     IGNORED(c, OnDailyQuestStar);             // nothing happens there; scripts know the name
template <class T>
void Ignore(T&, GameEvent, EventArg) {}

#define LISTENERS(c, ...) EACH(LISTENERS_ROW, c, __VA_ARGS__)
#define LISTENERS_ROW(c, name) c.Method(#name, &Heard<&DESCRIBED(c)::name>);
#define IGNORED(c, ...) EACH(IGNORED_ROW, c, __VA_ARGS__)
#define IGNORED_ROW(c, name) c.Method(#name, &Ignore<DESCRIBED(c)>, {0, engine::Value()});
#define DESCRIBED(c) std::remove_reference_t<decltype(c)>::Described

// A record of the model that scripts may replace, but not take away.
template <auto member, class T>
void NeverNull(engine::Class<T>& c, const char* name) {
    using Record = std::remove_reference_t<decltype(std::declval<T&>().*member)>;
    c.Property(
        name, +[](const T& model) { return model.*member; },
        +[](T& model, Record record) {
            if (record) model.*member = std::move(record);
        });
}
