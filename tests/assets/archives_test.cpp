/*
 * Checks how update packets and other archives are unpacked, and that zip and LZMA data survive a
 * round trip. The packet tests write an archive under one fixed name, unpack it against the file
 * lists and digests that the fixture puts into the shared state manager, and then compare the
 * files on disk. Damaged, mismatched or oversized input has to throw. The Lzma tests need no
 * fixture and work mainly on bytes in memory.
 */
#include "assets/archives.h"

#include <zip.h>

#include "assets/update_state.h"
#include "core/md5.h"
#include "engine/services/files.h"
#include "engine/services/text.h"
#include "kit/temp_folder.h"

using engine::Bytes;
namespace fs = std::filesystem;

namespace {

Bytes ToBytes(std::string_view text) { return Bytes(text.begin(), text.end()); }

struct Entry {
    std::string name, content;  // a name that ends in "/" is a folder
};
// Writes a zip archive with any entry names, also unsafe ones, as another tool could write them.
void WriteZip(const fs::path& file, const std::vector<Entry>& entries) {
    int error = 0;
    // ZIP_TRUNCATE drops the contents of an existing archive, so loops can write the same file
    // name again and get only the new entries.
    zip_t* zip = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &error);
    ASSERT_TRUE(zip);
    for (const Entry& e : entries) {
        // A final 0 in zip_source_buffer means that libzip neither copies nor frees the bytes. The
        // entries must therefore stay alive until zip_close, which reads them.
        if (e.name.ends_with('/'))
            ASSERT_GE(zip_dir_add(zip, e.name.c_str(), 0), 0);
        else
            ASSERT_GE(zip_file_add(zip, e.name.c_str(),
                                   zip_source_buffer(zip, e.content.data(), e.content.size(), 0), 0),
                      0);
    }
    // libzip writes the archive only on closing, so errors in storing the data show up here and
    // not when entries are added.
    ASSERT_EQ(zip_close(zip), 0);
}

std::vector<std::string> Below(const fs::path& folder) {
    std::vector<std::string> names;
    // Folders are left out, so a test that cares about a stray folder must look for it separately.
    // The iteration order is unspecified, hence the sort before names are compared.
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(folder).string());
    std::sort(names.begin(), names.end());
    return names;
}

struct Archives : testing::Test {
    void SetUp() override {
        fs::create_directories(out);
        auto packet = std::make_shared<VRN_ABPacketData>(0, 0, 1);
        packet->Files = {"a/own", "a/bad"};
        states.AddConfig(packet);
        // This second packet claims a/newer, which makes that file foreign to the packet that
        // Unpack reads. No packet lists a/free.
        auto newer = std::make_shared<VRN_ABPacketData>(2, 0, 1);
        newer->Files = {"a/newer"};
        states.AddConfig(newer);
        // The stray names get matching digests too, so a missing or wrong digest can't be the
        // reason why they are refused. GetMD5 gives upper case, so the lower case here also
        // requires that unpacking accepts digests in that form.
        for (const char* name :
             {"a/own", "a/newer", "a/free", "../../stray", "/tmp/stray", "a/../../stray", "a\\stray"})
            states.SetDigest(name, engine::ToLower(MD5SumTool::GetMD5(std::string("content"))));
    }
    // The packets and digests live in a shared object and would otherwise carry over into the next
    // test.
    void TearDown() override { engine::ResetSingles(); }
    bool Unpack() { return VRN_ZipCompTool::UncompressToDirEx(folder.Path(), "base-0-0-1.zip", out); }

    kit::TempFolder folder;
    // Two levels deep, so that "../../stray" resolves to a path directly in the temporary folder,
    // where Below can find it. It must be declared after `folder`, from which it is built.
    fs::path out = folder / "deep/out";
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
};

}  // namespace

TEST_F(Archives, PacketsDontWriteFilesOfOtherPackets) {
    // a/newer belongs to the other packet and is skipped without an error, although its text
    // doesn't match its digest. a/free has no owner but a matching digest, so it is written.
    WriteZip(folder / "base-0-0-1.zip",
             {{"a/", ""}, {"a/own", "content"}, {"a/newer", "old"}, {"a/free", "content"}});
    EXPECT_TRUE(Unpack());
    EXPECT_EQ(Below(out), (std::vector<std::string>{"a/free", "a/own"}));
    EXPECT_EQ(engine::ReadFile(out / "a/own"), "content");
}

TEST_F(Archives, UnpackingContinuesAfterAnInterruption) {
    WriteZip(folder / "base-0-0-1.zip", {{"a/", ""}, {"a/own", "content"}, {"a/free", "content"}});
    EXPECT_TRUE(Unpack());
    // A rewritten file would get the current time. Moving the time back by an hour makes it
    // visible whether the second run left the intact file alone.
    const auto longAgo = fs::last_write_time(out / "a/own") - std::chrono::hours(1);
    fs::last_write_time(out / "a/own", longAgo);
    // The damaged text has the same 7 bytes of length as "content", so comparing sizes wouldn't
    // reveal it. The explicit length is needed because a plain literal would end at the zero byte.
    engine::WriteFileAtomically(out / "a/free", std::string_view("c\0ntent", 7));  // damaged, as after a crash
    EXPECT_TRUE(Unpack());
    EXPECT_EQ(fs::last_write_time(out / "a/own"), longAgo);
    EXPECT_EQ(engine::ReadFile(out / "a/free"), "content");
}

TEST_F(Archives, PacketsThatDontMatchTheListsLeaveTheOldFilesAlone) {
    fs::create_directories(out / "a");
    for (const char* name : {"a/own", "a/unknown"})
        engine::WriteFileAtomically(out / name, std::string_view("older"));
    // a/own has a digest, but not that of "changed", while a/unknown has none at all. Both must
    // throw before the older file is replaced.
    for (const char* name : {"a/own", "a/unknown"}) {
        WriteZip(folder / "base-0-0-1.zip", {{name, "changed"}});
        EXPECT_THROW(Unpack(), ZipException) << name;
        EXPECT_EQ(engine::ReadFile(out / name), "older");
    }
    // Here the digest matches, but the folder is neither in the archive nor on disk. Unpacking
    // throws instead of creating it, which is why other archives start with an "a/" entry.
    WriteZip(folder / "base-0-0-1.zip", {{"nofolder/free", "content"}});
    states.SetDigest("nofolder/free", MD5SumTool::GetMD5(std::string("content")));
    EXPECT_THROW(Unpack(), ZipException);
    EXPECT_EQ(Below(out), (std::vector<std::string>{"a/own", "a/unknown"}));
}

TEST_F(Archives, NothingIsWrittenOutsideTheFolder) {
    for (std::string name : {"../../stray", "/tmp/stray", "a/../../stray", "a\\stray", "../../strayfolder/"}) {
        WriteZip(folder / "base-0-0-1.zip", {{"a/", ""}, {name, "content"}});
        // Taken after the archive is written, so the archive itself is part of both listings.
        const auto before = Below(folder.Path());
        EXPECT_THROW(Unpack(), ZipException) << name;
        EXPECT_ANY_THROW(VRN_ZipCompTool::UncompressToDir(folder / "base-0-0-1.zip", out, true)) << name;
        EXPECT_EQ(Below(folder.Path()), before) << name;
        // Below lists regular files only and would miss a folder created by the
        // "../../strayfolder/" entry.
        EXPECT_FALSE(fs::exists(folder / "strayfolder"));
    }
}

TEST_F(Archives, DamagedPacketsThrowAZipException) {
    WriteZip(folder / "good.zip", {{"a/", ""}, {"a/own", "content"}});
    const std::string good = *engine::ReadFile(folder / "good.zip");
    // Tries every shorter length from the empty file up to one missing byte. A zip archive ends
    // with its directory, so each cut damages it.
    for (std::size_t length = 0; length < good.size(); ++length) {
        engine::WriteFileAtomically(folder / "base-0-0-1.zip", std::string_view(good).substr(0, length));
        // A try block gives access to the code and text of the exception. An exception of another
        // type leaves the test body and fails the test.
        try {
            Unpack();
            ADD_FAILURE() << length;
        } catch (const ZipException& error) {
            EXPECT_EQ(error.Code, 1);
            EXPECT_TRUE(std::string(error.what()).starts_with("ZipException Code:1 String:")) << error.what();
        }
    }
    EXPECT_TRUE(Below(out).empty());
}

// The publisher compares these digests to find changed files.
TEST_F(Archives, DigestsCoverWholeFiles) {
    const std::string text(200'000, 'x');
    engine::WriteFileAtomically(folder / "large", text);
    engine::WriteFileAtomically(folder / "small", text.substr(0, 1));
    // The second list pairs up with the files: nullopt stores the first one as "large", and
    // "below/" stores the other as "below/small".
    VRN_ZipCompTool::CompressFiles({folder / "large", folder / "small"}, {std::nullopt, "below/"},
                                   folder / "a.zip", 9);
    EXPECT_EQ(VRN_ZipCompTool::Digests(folder / "a.zip"),
              (std::map<std::string, std::string>{{"large", MD5SumTool::GetMD5(ToBytes(text))},
                                                  {"below/small", MD5SumTool::GetMD5(ToBytes("x"))}}));
    // This is not the fixture's `out` but a folder that doesn't exist yet, so unpacking has to
    // create it along with below/.
    VRN_ZipCompTool::UncompressToDir(folder / "a.zip", folder / "out", true);
    EXPECT_EQ(engine::ReadFile(folder / "out/large"), text);
    EXPECT_EQ(engine::ReadFile(folder / "out/below/small"), "x");
}

TEST_F(Archives, SmallArchivesCantFillTheDisk) {
    // 100 << 20 is 104,857,600 bytes, which shrink to very little when packed. Both readers must
    // refuse to expand them, while the 300,003 bytes of the next test still have to pass through
    // the zip reader.
    const engine::Bytes zeros(100 << 20);
    EXPECT_THROW(VRN_ZipCompTool::UncompressBytes(VRN_ZipCompTool::CompressBytes(zeros)), std::runtime_error);
    const engine::Bytes packed = LZMACompTool::CompressBytes(zeros);
    EXPECT_THROW(LZMACompTool::UncompressBytes(packed, 0, packed.size()), std::runtime_error);
}

TEST_F(Archives, WrittenArchivesCanBeReadBack) {
    const Bytes text = ToBytes(std::string(300000, 'x') + "end");
    const Bytes blob = VRN_ZipCompTool::CompressBytes(text);
    EXPECT_EQ(VRN_ZipCompTool::UncompressBytes(blob), text);
    VRN_ZipCompTool::UncompressBytes(blob, folder / "list");
    EXPECT_EQ(engine::ReadFileBytes(folder / "list"), text);
    EXPECT_EQ(VRN_ZipCompTool::UncompressBytes(VRN_ZipCompTool::CompressBytes({})), Bytes());
    VRN_ZipCompTool::CompressFile(folder / "list", folder / "one.zip");
    EXPECT_EQ(VRN_ZipCompTool::UncompressBytes(engine::ReadFileBytes(folder / "one.zip").value()), text);

    // Failed unpacking into an existing file must leave its old contents in place, which the
    // comparison after these two calls verifies.
    EXPECT_ANY_THROW(VRN_ZipCompTool::UncompressBytes(ToBytes("<html>"), folder / "list"));
    EXPECT_ANY_THROW(VRN_ZipCompTool::UncompressBytes({}, folder / "list"));
    EXPECT_EQ(engine::ReadFileBytes(folder / "list"), text);

    // The same file goes in twice, and only the differing folder prefix keeps the two entries
    // apart.
    VRN_ZipCompTool::CompressFiles({folder / "list", folder / "list"}, {"x/y/", std::nullopt}, folder / "two.zip",
                                   1);
    VRN_ZipCompTool::UncompressToDir(folder / "two.zip", out, false);
    EXPECT_EQ(Below(out), (std::vector<std::string>{"list", "x/y/list"}));
}

TEST(Lzma, FormatIsExact) {
    const Bytes abc = LZMACompTool::CompressBytes(ToBytes("abc"));
    // The last eight of the 13 bytes hold the unpacked length with the lowest byte first, here 3
    // for "abc".
    const Bytes header = {0x5D, 0, 0, 0x40, 0, 3, 0, 0, 0, 0, 0, 0, 0};
    ASSERT_GT(abc.size(), header.size());
    EXPECT_EQ(Bytes(abc.begin(), abc.begin() + 13), header);
    EXPECT_EQ(LZMACompTool::UncompressBytes(abc, 0, abc.size()), ToBytes("abc"));

    std::string text;
    // The largest product is 99,999 * 7919 = 791,892,081, which fits an int. The remainders repeat
    // after 1000 steps, so the text packs well below half its size.
    for (int i = 0; i < 100000; ++i) text += engine::ToText(i * 7919 % 1000);
    const Bytes packed = LZMACompTool::CompressBytes(ToBytes(text));
    EXPECT_LT(packed.size(), text.size() / 2);
    EXPECT_EQ(LZMACompTool::UncompressBytes(packed, 0, packed.size()), ToBytes(text));
    // A length of 13 hands over the header alone, which is enough when the recorded size is 0.
    EXPECT_TRUE(LZMACompTool::UncompressBytes(LZMACompTool::CompressBytes({}), 0, 13).empty());

    const kit::TempFolder folder;
    ASSERT_TRUE(engine::WriteFileAtomically(folder / "text", text));
    LZMACompTool::CompressFile(folder / "text", folder / "packed");
    EXPECT_EQ(engine::ReadFileBytes(folder / "packed"), packed);
    LZMACompTool::UncompressFile(folder / "packed", folder / "again");
    EXPECT_EQ(engine::ReadFile(folder / "again"), text);
}

TEST(Lzma, DamagedDataThrowsAndNeverAllocatesByTheHeader) {
    const Bytes good = LZMACompTool::CompressBytes(ToBytes("some text, some text"));
    auto read = [](Bytes bytes) { return LZMACompTool::UncompressBytes(bytes, 0, bytes.size()); };
    for (std::size_t length = 0; length < good.size(); ++length)
        EXPECT_ANY_THROW(read(Bytes(good.begin(), good.begin() + std::ptrdiff_t(length)))) << length;
    Bytes negative = good, huge = good;
    // Eight bytes of 0xFF read as -1 in a signed 64-bit length.
    std::fill(negative.begin() + 5, negative.begin() + 13, 0xFF);
    // Stops one byte earlier and keeps the top byte 0, so the length is positive but enormous:
    // 2^56 - 1.
    std::fill(huge.begin() + 5, huge.begin() + 12, 0xFF);
    EXPECT_ANY_THROW(read(negative));
    EXPECT_ANY_THROW(read(huge));
}
