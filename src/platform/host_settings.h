#pragma once
#include <filesystem>

// Replaces the phone's host application by a file of `key = value` lines, which has the values that the
// application would read from its own configuration: the keys of encrypted texts and network packets, and the
// package's tag. The client uses its defaults for missing keys. The phone's channel is simulated, too:
// `ChannelUser` logs in, and every payment succeeds. So is its photo album. Throws when the file can't be read.
void UseHostSettings(const std::filesystem::path& file);
