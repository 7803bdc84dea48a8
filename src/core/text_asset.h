#pragma once
#include <optional>
#include <string>

// The content of a text asset: settings, XML data, small binary tables. None when it is missing.
// Shipped texts are stored scrambled; `decode` `decode` brings their bytes back.
// It reads through the packages (assets/text_asset.cpp).
std::optional<std::string> LoadText(const std::string& path, bool decode = true);
