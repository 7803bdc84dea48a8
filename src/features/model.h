#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

// Helpers for the models of features.

// Copies the fields that two records have in common, by name. Skips those whose types differ, unless both are
// numbers.
template <class From, class To>
void CopySame(const From& from, To& to) {
    From::fields(from, [&](std::string_view name, const auto& value) {
        To::fields(to, [&](std::string_view other, auto& target) {
            using Value = std::decay_t<decltype(value)>;
            using Target = std::decay_t<decltype(target)>;
            if constexpr (std::is_same_v<Value, Target>) {
                if (name == other) target = value;
            } else if constexpr (std::is_arithmetic_v<Value> && std::is_arithmetic_v<Target>) {
                if (name == other) target = static_cast<Target>(value);
            }
        });
    });
}

// Returns the first entry whose field has this value, or null: FindBy(members, &MsgData_sTeamRole::RoleID, id).
template <class List, class T, class Field, class Value>
std::shared_ptr<T> FindBy(const List& list, Field T::*field, const Value& value) {
    for (const auto& entry : list)
        if (entry && (*entry).*field == value) return entry;
    return nullptr;
}

// Removes the first entry whose field has this value and returns it, or null.
template <class T, class Field, class Value>
std::shared_ptr<T> RemoveBy(std::vector<std::shared_ptr<T>>& list, Field T::*field, const Value& value) {
    auto found = std::ranges::find_if(list, [&](const auto& entry) { return entry && (*entry).*field == value; });
    if (found == list.end()) return nullptr;
    auto taken = std::move(*found);
    list.erase(found);
    return taken;
}

// Adds a number from the server or a script, and stops at the limits of `int`: AddTo(skill->SkillId, 1).
inline void AddTo(int& number, std::int64_t amount) {
    using Limits = std::numeric_limits<int>;
    number = int(std::clamp<std::int64_t>(number + amount, Limits::min(), Limits::max()));
}
