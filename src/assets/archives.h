#pragma once
#include <filesystem>
#include <iosfwd>
#include <map>
#include <optional>
#include <stdexcept>
#include <stop_token>
#include <string>
#include <system_error>
#include <vector>

#include "engine/services/files.h"

bool IsDiskFull(const std::error_code& error);

// Thrown when a packet archive can't be written or unpacked.
struct ZipException : std::runtime_error {
    static constexpr int Failed = 1;    // any error but a full disk, such as a damaged archive or a wrong digest
    static constexpr int DiskFull = 2;  // the disk is full; the archive itself may be sound
    ZipException(int code, const std::string& error);
    int Code;
    std::string Excep;
};

// Reads and writes zip archives. An unpacked file gets its final name only when it is complete.
struct VRN_ZipCompTool {
    // Unpacks the download packet `inDir` / `inFile`. Skips package files that belong to another packet, and files
    // that are already there with the right content. Throws a ZipException on any error, also when a file doesn't
    // match its digest. Returns true once all files are flushed to the disk, and false when `stop` ended it early.
    static bool UncompressToDirEx(const std::filesystem::path& inDir, const std::string& inFile,
                                  const std::filesystem::path& outDir, std::stop_token stop = {});

    // Writes the first entry to the file.
    static void UncompressBytes(const engine::Bytes& data, const std::filesystem::path& outFile);
    static engine::Bytes UncompressBytes(const engine::Bytes& data);
    // Returns the MD5 of each file in the archive, by its name.
    static std::map<std::string, std::string> Digests(const std::filesystem::path& file);
    static void UncompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static void UncompressToDir(const std::filesystem::path& inFile, const std::filesystem::path& outDir,
                                bool overwrite);

    static void CompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static engine::Bytes CompressBytes(const engine::Bytes& bytes);  // an archive with one entry, "main.bytes"
    // Names entry i `inDirs[i]` + the file name of `inFiles[i]`. The archive begins with an entry for each folder.
    static void CompressFiles(const std::vector<std::filesystem::path>& inFiles,
                              const std::vector<std::optional<std::string>>& inDirs,
                              const std::filesystem::path& outFile, int level);
};

// Reads and writes data in this format: 5 bytes of LZMA properties, the unpacked length in 8 bytes, one LZMA
// stream.
struct LZMACompTool {
    static void DoCompress(std::istream& in, std::ostream& out);  // `in` must be seekable
    static void DoUncompress(std::istream& in, std::ostream& out);
    static void CompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static void UncompressFile(const std::filesystem::path& inFile, const std::filesystem::path& outFile);
    static engine::Bytes CompressBytes(const engine::Bytes& bytes);
    static engine::Bytes UncompressBytes(const engine::Bytes& bytes, std::size_t index, std::size_t count);
};
