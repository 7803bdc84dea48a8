#include "engine/show/picture.h"

#include "engine/objects/frame.h"
#include "engine/objects/single.h"

namespace engine {
namespace {

int lent = 0;

struct Album : Single<Album> {
    std::deque<Drawing> drawings;
};
constexpr std::size_t kKept = 200;

}  // namespace

std::shared_ptr<Texture> NewRenderTexture(std::string name, int width, int height) {
    auto texture = std::make_shared<Texture>();
    texture->name = std::move(name);
    texture->kind = AssetKind::RenderTexture;
    texture->width = std::max(width, 1);
    texture->height = std::max(height, 1);
    return texture;
}

Picture::Picture(int width, int height) : texture_(NewRenderTexture("", width, height)) { ++lent; }

void Picture::Release() {
    if (std::exchange(texture_, nullptr)) --lent;
}

int Picture::Lent() { return lent; }

void Draw(const std::shared_ptr<Texture>& source, const std::shared_ptr<Texture>& target,
          const std::shared_ptr<Material>& material, int pass) {
    Drawing drawing{.source = source, .target = target, .pass = pass};
    if (material) {
        drawing.shader = material->shader ? material->shader->name : "";
        drawing.values = *material;
    }
    Record(std::move(drawing));
}

void Record(Drawing drawing) {
    auto& drawings = Album::Instance()->drawings;
    if (drawings.size() == kKept) drawings.pop_front();
    drawing.frame = Clock::FrameNumber();
    drawings.push_back(std::move(drawing));
}

const std::deque<Drawing>& Drawings() { return Album::Instance()->drawings; }
void ForgetDrawings() { Album::Instance()->drawings.clear(); }

}  // namespace engine
