#pragma once
#include <memory>

#include "engine/services/assets.h"

// Reads a PNG. None unless it is a whole one with sides of 1 to 8192. `bytes` is then the same picture without all
// that it needn't have to be shown: phones write there who took it, when and where.
std::shared_ptr<engine::Texture> ReadPicture(const engine::Bytes& png);

std::shared_ptr<engine::Sprite> SpriteOf(const std::shared_ptr<engine::Texture>& texture);  // all of it
