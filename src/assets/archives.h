#pragma once
#include <filesystem>
#include <iosfwd>
#include <map>
#include <optional>
#include <stdexcept>
#include <stop_token>
#include <string>
#include <vector>

#include "engine/services/files.h"

// A packet archive that could not be unpacked.
struct ZipException : std::runtime_error {
    static constexpr int Failed = 1;    // it is damaged, unsafe or not what the lists promise
    static constexpr int DiskFull = 2;  // nothing is known against the archive
    ZipException(int code, const std::string& error);
    int Code;
    std::string Excep;
};

// Zip archives. Whatever is unpacked appears under its name only when it is complete.
struct VRN_ZipCompTool {
    // Unpacks the archive `inDir` + `inFile`, but only the package files that this packet or nobody owns, and
    // only when they match their digests. What is there already stays. All of it has reached the disk at the end.
    // False when `stop` ended it early; any error is a ZipException.
    static bool UncompressToDirEx(const std::filesystem::path& inDir, const std::string& inFile,
                                  const std::filesystem::path& outDir, std::stop_token stop = {});

    static void UncompressBytes(const engine::Bytes& data, const std::filesystem::path& outFile);  // first entry
    static engine::Bytes UncompressBytes(const engine::Bytes& data);
    static std::map<std::string, std::string> Digests(const std::filesystem::path& file);  // of each entry
    static void UncompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static void UncompressToDir(const std::filesystem::path& inFile, const std::filesystem::path& outDir,
                                bool overwrite);

    static void CompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static engine::Bytes CompressBytes(const engine::Bytes& bytes);  // one entry, "main.bytes"
    // Entry i is `inDirs[i]` + the file name of `inFiles[i]`; the folders come first as entries of their own.
    static void CompressFiles(const std::vector<std::filesystem::path>& inFiles,
                              const std::vector<std::optional<std::string>>& inDirs,
                              const std::filesystem::path& outFile, int level);
};

// One LZMA stream behind 5 property bytes and the 8 bytes of its unpacked length.
struct LZMACompTool {
    static void DoCompress(std::istream& in, std::ostream& out);  // `in` must know its length
    static void DoUncompress(std::istream& in, std::ostream& out);
    static void CompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static void UncompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static engine::Bytes CompressBytes(const engine::Bytes& bytes);
    static engine::Bytes UncompressBytes(const engine::Bytes& bytes, std::size_t index, std::size_t count);
};
