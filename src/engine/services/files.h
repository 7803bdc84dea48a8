#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

using Bytes = std::vector<std::uint8_t>;

std::optional<std::string> ReadFile(const std::filesystem::path& file);  // nullopt when it can't be read
std::optional<Bytes> ReadFileBytes(const std::filesystem::path& file);

// Writes a temporary file in the same folder, flushes it and renames it, so that `file` holds the old content or
// the new one, never a part. Creates missing folders. Logs an error and returns false when it can't be written.
bool WriteFileAtomically(const std::filesystem::path& file, std::string_view content);
bool WriteFileAtomically(const std::filesystem::path& file, const Bytes& content);

// Deletes the temporary files below `folder` that `WriteFileAtomically` left when its process was killed. Nothing
// else may be writing there.
void RemoveHalfWritten(const std::filesystem::path& folder);

// Appends a file name from an untrusted source to `root`. Returns nullopt for empty and absolute names, "..",
// backslashes and zero bytes.
std::optional<std::filesystem::path> SafeJoin(const std::filesystem::path& root, std::string_view entry);

}  // namespace engine
