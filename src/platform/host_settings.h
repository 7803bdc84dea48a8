#pragma once
#include <filesystem>

// The application around the client, as a file of `key = value` lines. It answers what the phone's application
// would answer from its own configuration: the keys of stored texts and of packets, the package's tag. A key that
// the file lacks keeps the client's default. Throws when the file can't be read.
void UseHostSettings(const std::filesystem::path& file);
