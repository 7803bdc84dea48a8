#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

using Bytes = std::vector<std::uint8_t>;

std::optional<std::string> ReadFile(const std::filesystem::path& file);  // none when it can't be read
std::optional<Bytes> ReadFileBytes(const std::filesystem::path& file);

// The file holds the old content or the new one, never a part: temporary name in the same folder, flush,
// rename. Missing folders are made. False (and one error line) when it can't be written.
bool WriteFileAtomically(const std::filesystem::path& file, std::string_view content);
bool WriteFileAtomically(const std::filesystem::path& file, const Bytes& content);

// What is left below a folder of files whose writer was killed meanwhile. Nobody else may be writing there.
void RemoveHalfWritten(const std::filesystem::path& folder);

// A name from outside, joined below `root`. None for absolute names, "..", backslashes and zero bytes.
std::optional<std::filesystem::path> SafeJoin(const std::filesystem::path& root, std::string_view entry);

}  // namespace engine
