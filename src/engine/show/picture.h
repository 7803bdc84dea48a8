#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/ref.h"
#include "engine/services/assets.h"
#include "engine/show/material.h"

// What is drawn at run time. Nothing really is: each drawing is written down, for tests and for who asks.
namespace engine {

class Camera;

// A texture to draw into, lent for a moment: `Picture half(camera.pixelWidth() / 2, camera.pixelHeight() / 2);`.
// It is given back when this ends or gets another one. Materials may keep the texture; what it shows is then
// anything.
class Picture {
public:
    Picture() = default;
    Picture(int width, int height);
    Picture(Picture&& other) noexcept : texture_(std::move(other.texture_)) {}
    Picture& operator=(Picture&& other) noexcept {
        std::swap(texture_, other.texture_);
        other.Release();
        return *this;
    }
    ~Picture() { Release(); }

    void Release();
    explicit operator bool() const { return texture_ != nullptr; }
    const std::shared_ptr<Texture>& texture() const { return texture_; }
    static int Lent();  // how many there are now

private:
    std::shared_ptr<Texture> texture_;
};

// A texture to draw into that its owner keeps.
std::shared_ptr<Texture> NewRenderTexture(std::string name, int width, int height);

// Where a texture is missing, the screen is meant.
struct Drawing {
    Ref<Camera> camera{};  // drew the scene; without one `source` was drawn
    std::shared_ptr<Texture> source{}, target{};
    std::string shader{};  // of the material; empty for a plain copy
    Properties values{};   // of the material, as they were
    int pass = 0;
};
void Draw(const std::shared_ptr<Texture>& source, const std::shared_ptr<Texture>& target,
          const std::shared_ptr<Material>& material = nullptr, int pass = 0);
void Record(Drawing drawing);
const std::vector<Drawing>& Drawings();  // the latest ones, oldest first
void ForgetDrawings();

}  // namespace engine
