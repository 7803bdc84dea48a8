#pragma once
#include <filesystem>

// The application around the client, as a file of `key = value` lines. It answers what the phone's application
// would answer from its own configuration: the keys of stored texts and of packets, the package's tag. A key that
// the file lacks keeps the client's default. It also stands in for the phone's channel, where `ChannelUser` logs
// in and every payment succeeds, and for its album. Throws when the file can't be read.
void UseHostSettings(const std::filesystem::path& file);
