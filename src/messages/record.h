#pragma once
#include <concepts>

#include "engine/objects/each.h"
#include "messages/field_codec.h"

// The base of every message record. A record is one entry of fields in wire order in messages/*.def; its
// class, its codec and its description for the scripts all come from that entry.
struct MsgData : engine::Shared {
    virtual void reset() {}
    virtual void pack(NetWriteBuffer&) const {}
    virtual void unpack(NetReadBuffer&) {}

    // The kinds of fields besides plain numbers. Scripts and models keep single elements, so these are shared.
    template <class T>
    using Item = std::conditional_t<std::derived_from<T, MsgData>, std::shared_ptr<T>, T>;
    template <std::size_t N>
    using bytes = std::array<u8, N>;
    // Always N on the wire, without a count; an empty slot goes out as zeros.
    template <class T, std::size_t N>
    using exactly = std::array<Item<T>, N>;
    // As many as the number in the field just before says.
    template <class T>
    using counted = std::vector<Item<T>>;
};

// An empty record. One kind of pointer for all 732: `make_shared` costs minutes of compiling.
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
