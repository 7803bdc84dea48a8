#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>

#include "core/md5.h"
#include "engine/services/files.h"
#include "engine/services/text.h"

// Functions that read and write whole files like engine::ReadFile and engine::WriteFileAtomically, but throw on
// failure. Only `HasDigest` returns false for a file that can't be read.

inline std::string ReadChecked(const std::filesystem::path& file) {
    auto content = engine::ReadFile(file);
    if (!content) throw std::runtime_error(engine::Format("can't read {0}", file.string()));
    return std::move(*content);
}

inline engine::Bytes ReadBytesChecked(const std::filesystem::path& file) {
    auto content = engine::ReadFileBytes(file);
    if (!content) throw std::runtime_error(engine::Format("can't read {0}", file.string()));
    return std::move(*content);
}

inline void WriteChecked(const std::filesystem::path& file, const auto& content) {
    if (!engine::WriteFileAtomically(file, content))
        throw std::runtime_error(engine::Format("can't write {0}", file.string()));
}

inline bool HasDigest(const std::filesystem::path& file, const std::string& digest) {
    const auto content = engine::ReadFileBytes(file);
    return content && engine::ToLower(MD5SumTool::GetMD5(*content)) == engine::ToLower(digest);
}
