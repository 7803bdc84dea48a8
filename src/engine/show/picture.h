#pragma once
#include <deque>
#include <memory>
#include <string>

#include "engine/objects/ref.h"
#include "engine/services/assets.h"
#include "engine/show/material.h"

// Drawing into textures. Each drawing is only recorded, for tests and for the screen, which imitates its effect.
namespace engine {

class Camera;

// A temporary texture to draw into: `Picture half(camera.pixelWidth() / 2, camera.pixelHeight() / 2);`. It is
// released when the picture is destroyed or assigned again. Materials may still refer to the texture then, but its
// content is undefined.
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
    static int Lent();  // number of pictures in use

private:
    std::shared_ptr<Texture> texture_;
};

// Creates a texture to draw into that isn't temporary: it lasts as long as something refers to it.
std::shared_ptr<Texture> NewRenderTexture(std::string name, int width, int height);

// A recorded drawing. A null `target` means the screen.
struct Drawing {
    Ref<Camera> camera{};  // the camera that drew the scene; null when `source` was drawn
    std::shared_ptr<Texture> source{}, target{};
    std::string shader{};  // the material's shader; empty for a plain copy
    Properties values{};   // the material's values at that time
    int pass = 0;
    std::uint64_t frame = 0;  // set by `Record`
};
void Draw(const std::shared_ptr<Texture>& source, const std::shared_ptr<Texture>& target,
          const std::shared_ptr<Material>& material = nullptr, int pass = 0);
void Record(Drawing drawing);
const std::deque<Drawing>& Drawings();  // the last 200 drawings, oldest first
void ForgetDrawings();

}  // namespace engine
