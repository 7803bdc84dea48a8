#pragma once
#include "messages/record.h"

// Declares the fields of a model's own record. This one list defines the members, the fields that `CopySame`
// copies from a message, those that `Class::Record` shows to scripts, and their order in a packed text
// (messages/codec.h).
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
