#pragma once
#include <optional>
#include <string>

// The content of a text asset: settings, XML data, small binary tables. None when it is missing.
// Shipped texts are stored scrambled; `decode` brings their bytes back.
// It reads through the packages (assets/text_asset.cpp).
std::optional<std::string> LoadText(const std::string& path, bool decode = true);
// It makes no sense: when it was damaged on this phone, a new one is fetched.
void TellSenseless(const std::string& path);
