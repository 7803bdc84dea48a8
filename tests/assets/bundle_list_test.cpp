/*
 * Checks the stored forms of the bundle list (JSON, XML and the file states), the search through
 * its dependencies, and the MD5 digests its records carry. Most tests save records to a temporary
 * folder and load them back, also from missing or damaged files. The last one reaches the
 * dependency search through Lua.
 */
#include "assets/bundle_list.h"

#include "core/md5.h"
#include "engine/services/files.h"
#include "kit/temp_folder.h"
#include "kit/world.h"
#include "lua/lua_env.h"

TEST(BundleList, JsonKeepsTheRecordsAndCanReadFewerMembers) {
    kit::TempFolder folder;
    // A size of 5,000,000,000 doesn't fit 32 bits, so it shows that sizes survive as 64-bit
    // numbers.
    std::vector<AssetBundleConfig> full = {{"a", "0F", 5'000'000'000, 3, {"b", "c"}}, {"b", "", 0, 0, {}}};
    JsonTool::SaveABConfig(folder / "ABList", full, false);
    auto simple = JsonTool::LoadAllABConfig<AssetBundleConfigSimple>(folder / "ABList");
    ASSERT_EQ(simple.size(), 2u);
    EXPECT_EQ(simple[0].RelativePath, "a");
    EXPECT_EQ(simple[0].Depends, (std::vector<std::string>{"b", "c"}));
    auto again = JsonTool::LoadAllABConfig<AssetBundleConfig>(folder / "ABList");
    EXPECT_EQ(again[0].FileSize, 5'000'000'000);
    EXPECT_EQ(again[0].MD5Value, "0F");

    // A missing file counts as an empty list, but a file cut off in the middle throws.
    EXPECT_TRUE(JsonTool::LoadAllABConfig<ABFileSimple>(folder / "missing").empty());
    engine::WriteFileAtomically(folder / "cut", std::string_view("{\"Items\":[{\"Rel"));
    EXPECT_ANY_THROW(JsonTool::LoadAllABConfig<ABFileSimple>(folder / "cut"));
}

TEST(BundleList, KeepsTheStatesOfFiles) {
    kit::TempFolder folder;
    for (const char* name : {"a", "b"}) {
        VRN_JsonToolEx::LoadAllABConfig(folder / "states");
        // `*name` is the first character, so "b" is stored with the state 'b'. The second save
        // must keep the record of "a".
        VRN_JsonToolEx::SaveABConfig(folder / "states", name, *name);
    }
    const auto states = VRN_JsonToolEx::LoadAllABConfig(folder / "states");
    ASSERT_EQ(states.size(), 2u);
    EXPECT_EQ(states[0].FileName + states[1].FileName, "ab");
    EXPECT_EQ(states[1].state, 'b');
    engine::ResetSingles();
}

TEST(BundleList, FindsAllDependenciesNearestFirst) {
    using Names = std::vector<std::string>;
    BundleMap map;
    for (AssetBundleConfigSimple record : std::vector<AssetBundleConfigSimple>{
             {"a", {"b", "x", "b"}}, {"b", {"c", "a"}}, {"c", {"b", "d"}}, {"d", {}}})
        map[record.RelativePath] = record;
    // The direct dependencies come first as they are listed, including the repeated "b" and the
    // unknown "x". After that only new names are added: "b" brings "c" and "a", then "c" brings
    // "d". The cycle puts "a" into its own result without looping forever.
    EXPECT_EQ(FindAllDependencies(map, "a"), (Names{"b", "x", "b", "c", "a", "d"}));
    EXPECT_EQ(FindAllDependencies(map, "d"), Names{});
    // An unknown start gives nullopt, unlike the known "d", whose list is merely empty.
    EXPECT_EQ(FindAllDependencies(map, "x"), std::nullopt);
}

TEST(BundleList, XmlUpdatesRecordsAndRecreatesDamagedFiles) {
    kit::TempFolder folder;
    const auto file = folder / "below/list.xml";
    // With true a missing file gives nullopt, and with false it is created as an empty list.
    EXPECT_EQ(VRN_XMLTool::LoadAllABConfig(file, true), std::nullopt);
    EXPECT_TRUE(VRN_XMLTool::LoadAllABConfig(file, false)->empty());
    EXPECT_EQ(engine::ReadFile(file), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Root>\n</Root>\n");

    VRN_XMLTool::SaveABConfig(file, {{"a", "1", 1, 1, {}}, {"b", "2", 2, 2, {}}});
    // Saving merges with the records in the file. The replaced "a" moves behind "b", hence the
    // order "ba" below.
    VRN_XMLTool::SaveABConfig(file, {{"a", "3", 3, 3, {}}});
    EXPECT_TRUE(engine::ReadFile(file)->starts_with("<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"));
    auto records = *VRN_XMLTool::LoadAllABConfig(file, true);
    ASSERT_EQ(records.size(), 2u);
    EXPECT_EQ(records[0].RelativePath + records[1].RelativePath, "ba");
    EXPECT_EQ(records[1].MD5Value, "3");
    EXPECT_EQ(records[1].FileSize, 3);

    engine::WriteFileAtomically(file, std::string_view("<Root><a"));
    EXPECT_TRUE(VRN_XMLTool::LoadAllABConfig(file, true)->empty());
}

TEST(Md5, GivesUpperCaseDigests) {
    EXPECT_EQ(MD5SumTool::GetMD5(std::string("abc")), "900150983CD24FB0D6963F7D28E17F72");
    // The three bytes \xE4\xBD\xA0 are one character in UTF-8. Text is hashed with a single "?" in
    // place of such a character, so different texts can share a digest.
    EXPECT_EQ(MD5SumTool::GetMD5(std::string("a\xE4\xBD\xA0z")), MD5SumTool::GetMD5(std::string("a?z")));
    EXPECT_EQ(MD5SumTool::GetMD5(engine::Bytes{}), "D41D8CD98F00B204E9800998ECF8427E");
}

using BundleListScripts = World;
TEST_F(BundleListScripts, AskForDependencies) {
    LuaEnv lua;
    // The result is indexed from 0, unlike a usual Lua table. From "a" the search finds "b", then
    // "c" and "a" through it, and an unknown name gives nil.
    auto result = lua.Run(R"(
        local all = ABCommon.GetAllDependencies({a = {Depends = {"b"}}, b = {Depends = {"c", "a"}}}, "a")
        return all[0] .. all[1] .. all[2], ABCommon.GetAllDependencies({}, "a") == nil, ABCommon.StreamPath)",
                          "test");
    EXPECT_EQ(result.at(0).As<std::string>(), "bca");
    EXPECT_TRUE(result.at(1).As<bool>());
    EXPECT_EQ(result.at(2).As<std::string>(), "assets");
}
