#include "engine/services/base64.h"

#include <stdexcept>

#include "engine/services/text.h"

using namespace engine;

namespace {

TEST(Base64, WritesAndReadsTheStandardForm) {
    const std::pair<std::string, const char*> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xff\xef\xbe", "/+++"}};
    for (const auto& [plain, text] : cases) {
        const Bytes bytes(plain.begin(), plain.end());
        EXPECT_EQ(ToBase64(bytes), text);
        EXPECT_EQ(FromBase64(text), bytes);
    }
    const char* all = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    EXPECT_EQ(ToBase64(FromBase64(all)), all);
    for (const char* bad : {"Zg", "Zg=", "Z===", "====", "Zg==Zg==", "Z=g=", "Zm9v\n", "Zm 9", "Zm9-", "Zm8=="})
        EXPECT_THROW(FromBase64(bad), std::invalid_argument) << bad;
}

}  // namespace
