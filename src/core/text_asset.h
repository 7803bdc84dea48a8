#pragma once
#include <optional>
#include <string>

// Returns the content of a text asset (settings, XML data, a small binary table), or nothing when it is missing.
// `decode` undoes the encoding of shipped texts (`CommonTools::TextDecode`).
// Defined in assets/text_asset.cpp, because it reads packages.
std::optional<std::string> LoadText(const std::string& path, bool decode = true);
// Reports that the content of a text asset is invalid. If the file was damaged on this device, it is downloaded
// again.
void TellSenseless(const std::string& path);
