/*
 * Checks how JSON text is read, written and converted to numbers. Reading accepts comments and
 * keeps the order of members, while `Dump` sorts them. Failures are exceptions that tell the place
 * or the expected type without repeating the parsed text.
 */
#include "engine/services/json.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Json, WritesMembersInAlphabeticalOrder) {
    Json json =
        Json::Parse(R"({"b": [1, -2.5, 1e300, "\u00e4\n", null, true], /* two */ "a": {"x": []}, "B": 1})");
    // Sorting goes by character code, so "B" (66) comes before "a" (97). `Fields` still starts
    // with "b", as in the text.
    EXPECT_EQ(json.Dump(), R"({"B":1,"a":{"x":[]},"b":[1,-2.5,1e+300,"ä\n",null,true]})");
    EXPECT_EQ(json.At("a").Dump(4), "{\n    \"x\": []\n}");
    EXPECT_EQ(json.Fields()[0].first, "b");
    EXPECT_EQ(Json::FromBinary(json.ToBinary()).Dump(), json.Dump());
    EXPECT_EQ(Json("cut \xe4\xb8").Dump(), "\"cut \uFFFD\"");
}

TEST(Json, ErrorsNameTheProblemButDoNotQuoteTheText) {
    auto error = [](auto&& read) -> std::string {
        try {
            read();
        } catch (const std::runtime_error& thrown) {
            return thrown.what();
        }
        return "none";
    };
    EXPECT_TRUE(error([] { Json::Parse("{\"a\": 1,\n  oops}"); }).starts_with("parse error at line 2, column 3"));
    for (const char* text : {"{\"a\": secret}", "{\"a\": \"secret", "{\"a\": \"\" \"secret\"}", "[1e999123]",
                             "secret", "{} secret"}) {
        const std::string why = error([&] { Json::Parse(text); });
        EXPECT_NE(why, "none");
        EXPECT_EQ(why.find("secret"), why.npos) << why;
        EXPECT_EQ(why.find("999123"), why.npos) << why;
    }
    // Deep nesting has to end in an error before recursion could exhaust the stack.
    EXPECT_EQ(error([] { Json::Parse(std::string(100000, '[')); }), "the values are nested too deeply");
    Json json = Json::Parse(R"({"n": 3, "n": 4, "t": "x", "big": 18446744073709551615})");
    // The last of two equal names wins. The fallback serves only missing names: a value of the
    // wrong type throws.
    EXPECT_EQ(json.Get("n", 0), 4);
    EXPECT_EQ(json.Get("none", 7), 7);
    EXPECT_EQ(json.At("big").As<std::int64_t>(), INT64_MAX);
    // Too large numbers stop at the limit. Plain truncation of 5 << 32 to 32 bits would give 0.
    EXPECT_EQ(Json(std::int64_t(5) << 32).As<int>(), INT32_MAX);
    EXPECT_EQ(error([&] { json.Get("t", 0); }), "a number expected");
    EXPECT_EQ(error([&] { json.At("none"); }), "\"none\" expected");
    EXPECT_EQ(error([&] { json.At(0); }), "an array expected");
}

}  // namespace
}  // namespace engine
