#pragma once
#include "messages/record.h"

// The fields of a model's own record, listed once: members, what `CopySame` takes from a message, what
// `Class::Record` shows to scripts, and the order in which a text packs them (messages/codec.h).
//
//     struct WashMaker : engine::Shared {
//         FIELDS((MagicKeyMakeOrder, i32), (MagicKeyWashValue, i32))
//     };
#define FIELDS(...)                                   \
    EACH(RECORD_MEMBER, , __VA_ARGS__)                \
    template <class Self, class Visitor>              \
    static void fields(Self& self, Visitor&& visit) { \
        EACH(RECORD_VISIT, , __VA_ARGS__)             \
    }
