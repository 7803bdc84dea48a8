#pragma once
#include "engine/objects/class.h"
#include "messages/record.h"

// Makes records available to scripts, using their lists of fields. There are more than 700 records, so these
// templates contain as little code as possible. The rest is in net/bindings.cpp.
struct RecordFields {
    engine::ClassData& data;
    const void* record;

    void Add(const char* name, const engine::FieldType& type, const void* member);
    template <class M>
    void operator()(const char* name, M& member) {
        // There is no function that copies a field, because only scene objects in templates need it.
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
