#pragma once
#include <memory>

#include "engine/services/assets.h"

// Reads a PNG. Returns null unless it is complete, undamaged and has sides of 1 to 8192 pixels. The result's
// `bytes` contain only what is needed to show the picture, because phones also store who took it, when and where.
std::shared_ptr<engine::Texture> ReadPicture(const engine::Bytes& png);

// Returns a sprite that shows the whole texture.
std::shared_ptr<engine::Sprite> SpriteOf(const std::shared_ptr<engine::Texture>& texture);
