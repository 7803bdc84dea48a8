#pragma once
#include <concepts>

#include "engine/objects/each.h"
#include "messages/field_codec.h"

// The base class of all message records. A record is an entry in messages/*.def that lists its fields in the order
// in which they are sent. Its class, its codec and its description for scripts are generated from this entry.
struct MsgData : engine::Shared {
    virtual void reset() {}
    virtual void pack(NetWriteBuffer&) const {}
    virtual void unpack(NetReadBuffer&) {}

    // The types of fields that aren't plain numbers. Records in lists are shared pointers, because scripts and
    // models keep single records.
    template <class T>
    using Item = std::conditional_t<std::derived_from<T, MsgData>, std::shared_ptr<T>, T>;
    template <std::size_t N>
    using bytes = std::array<u8, N>;
    // Messages always contain N elements, whatever a count field says. Null elements are sent as zeros.
    template <class T, std::size_t N>
    using exactly = std::array<Item<T>, N>;
    // The last integer field before the list contains the number of its elements.
    template <class T>
    using counted = std::vector<Item<T>>;
};

// Creates an empty record. It doesn't use `make_shared`, which would add minutes of compile time for the 732
// records.
template <class T>
std::shared_ptr<MsgData> MakeRecord() {
    return std::shared_ptr<MsgData>(static_cast<MsgData*>(new T));
}

#define RECORD_MEMBER(_, field) RECORD_MEMBER_ field
#define RECORD_MEMBER_(name, ...) __VA_ARGS__ name{};
#define RECORD_VISIT(_, field) RECORD_VISIT_ field
#define RECORD_VISIT_(name, ...) visit(#name, self.name);
// `fields` calls visit(name, field) for each field in wire order.
#define RECORD_ID(name, Number) static constexpr i16 name = Number;
#define DECLARE_RECORD(Name, RecordId, ...)                                                 \
    struct Name final : MsgData {                                                           \
        RecordId EACH(RECORD_MEMBER, , __VA_ARGS__) template <class Self, class Visitor>    \
        static void fields([[maybe_unused]] Self& self, [[maybe_unused]] Visitor&& visit) { \
            EACH(RECORD_VISIT, , __VA_ARGS__)                                               \
        }                                                                                   \
        void pack(NetWriteBuffer& out) const override;                                      \
        void unpack(NetReadBuffer& in) override;                                            \
    };
