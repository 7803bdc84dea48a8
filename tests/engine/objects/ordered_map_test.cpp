#include "engine/objects/ordered_map.h"

#include <gtest/gtest.h>

#include "engine/objects/class.h"
#include "engine/objects/object.h"

namespace engine {
namespace {

std::string Text(const OrderedMap<std::string, int>& map) {
    std::string text;
    for (const auto& [key, value] : map) text += key + std::to_string(value);
    return text;
}

TEST(OrderedMap, KeepsTheOrderInWhichKeysWereAdded) {
    OrderedMap<std::string, int> map{{"c", 1}, {"a", 2}, {"b", 3}};
    int& a = map["a"];
    map.insert_or_assign("c", 9);
    map["d"] = 4;
    EXPECT_EQ(map.erase("b"), 1u);
    EXPECT_EQ(map.erase("b"), 0u);
    map["b"] = 5;
    EXPECT_EQ(Text(map), "c9a2d4b5");
    EXPECT_EQ(&a, &map.find(std::string_view("a"))->second);
    EXPECT_EQ(map.find("x"), map.end());

    OrderedMap<std::string, int> copy = map, moved = std::move(map);
    copy.erase(copy.find("a"));
    copy["a"] = 7;
    EXPECT_EQ(Text(copy), "c9d4b5a7");
    EXPECT_EQ(Text(moved), "c9a2d4b5");
    EXPECT_TRUE(map.empty() && !map.contains("a"));  // a moved-from map can be used again
    map = copy;
    copy.clear();
    EXPECT_EQ(Text(map), "c9d4b5a7");
    EXPECT_TRUE(copy.empty() && !copy.contains("c"));
}

struct Holder : Component {
    OrderedMap<int, Ref<SceneObject>> places;
    static void Describe(Class<Holder>& c) { c.Name("OrderedHolder").Template("places", &Holder::places); }
};

TEST(OrderedMap, ReferencesInACopyPointIntoTheCopy) {
    Classes().Add<Holder>();
    auto* object = NewObject("original");
    object->Add<Holder>()->places[3] = object;
    auto* copy = Instantiate(object);
    EXPECT_TRUE(copy->Get<Holder>()->places[3] == Ref<SceneObject>(copy));
    DestroyNow(object);
    DestroyNow(copy);
}

}  // namespace
}  // namespace engine
