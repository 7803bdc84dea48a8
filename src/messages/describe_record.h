#pragma once
#include "engine/objects/class.h"
#include "messages/record.h"

// Describes records for the scripts, from their own lists of fields. There are more than 700: what is made for
// each of them is kept to the least, all else lies in bindings.cpp.
struct RecordFields {
    engine::ClassData& data;
    const void* record;

    void Add(const char* name, const engine::FieldType& type, const void* member);
    template <class M>
    void operator()(const char* name, M& member) {
        // Templates hold no records, so nothing copies their fields.
        using Access = engine::detail::FieldAccess<M>;
        static constexpr engine::FieldType kType{&engine::Convert<M>::Name, &Access::Get, &Access::Set, nullptr,
                                                 nullptr};
        Add(name, kType, &member);
    }
};

void DescribeRecord(engine::ClassData& data, std::shared_ptr<MsgData> (*make)());

template <class T>
void DescribeRecord(engine::Registry& registry, const char* name) {
    engine::ClassData& data = registry.Begin<T>(name).Data();
    DescribeRecord(data, &MakeRecord<T>);
    T sample;
    T::fields(sample, RecordFields{data, &sample});
}

#define DESCRIBE_RECORD(Name, ...) DescribeRecord<Name>(registry, #Name);
