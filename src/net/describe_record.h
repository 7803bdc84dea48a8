#pragma once
#include "engine/class.h"
#include "net/record.h"

// Describes records for the scripts, from their own lists of fields. There are more than 700: what is made for
// each of them is kept to the least, all else lies in `FillDescription`.
struct RecordField {
    const char* name;
    const engine::FieldType* type;
    std::ptrdiff_t offset;
};
using RecordFields = std::vector<RecordField>;

void FillDescription(engine::ClassData& data, std::shared_ptr<MsgData> (*make)(), const RecordFields& fields);

template <class T>
void DescribeRecord(engine::Registry& registry, const char* name) {
    registry.Begin<T>(name);
    RecordFields fields;
    T sample;
    T::fields(sample, [&](const char* field, auto& member) {
        fields.push_back({field, &engine::detail::kField<std::remove_reference_t<decltype(member)>>,
                          reinterpret_cast<const char*>(&member) - reinterpret_cast<const char*>(&sample)});
    });
    FillDescription(*registry.Everything().back(), &MakeRecord<T>, fields);
}

#define DESCRIBE_RECORD(Name, ...) DescribeRecord<Name>(registry, #Name);
