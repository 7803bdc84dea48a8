#include "engine/screen/material_picture.h"

#include <cmath>

#include "engine/show/material.h"

namespace engine {
namespace {

template <class T>
T Get(const Properties& values, std::string_view name, T missing) {
    const Value* value = values.Find(name);
    return value && Convert<T>::Match(*value) != Fit::No ? value->As<T>() : missing;
}

template <class T>
T Get(const Material& material, const Properties& own, std::string_view name, T missing) {
    return Get(own, name, Get(material, name, missing));
}

MaterialPicture Read(const Material& material, const Properties& own, std::string_view texture,
                     std::string_view param, std::string_view rotate) {
    auto found = Get(material, own, texture, std::shared_ptr<Texture>());
    if (!found || found->bytes.empty()) return {};
    const auto shift = Get(material, own, param, Vec4(0, 0, 1, 1));
    const float angle = Get(material, own, rotate, 0.0f) * kDegToRad, s = std::sin(angle), c = std::cos(angle);
    return {std::move(found),
            {c * shift.z, -s * shift.w, 0.5f + (s - c) / 2 + shift.x, s * shift.z, c * shift.w,
             0.5f - (s + c) / 2 + shift.y}};
}

}  // namespace

MaterialPicture MaterialPicture::Main(const Material& material, const Properties& own) {
    MaterialPicture picture = Read(material, own, "_MainTex", "_UVParam", "_Rotate");
    if (!picture) return picture;
    const auto after = Get(material, own, "_MainTex_ST", Vec4(1, 1, 0, 0));
    const auto tile = Get(material, own, "_UVTile", Vec4(0, 0, 1, 1));
    for (std::size_t i = 0; i < 3; ++i) picture.place[i] *= after.x, picture.place[i + 3] *= after.y;
    picture.place[2] += after.z;
    picture.place[5] += after.w;
    picture.place.insert(picture.place.end(), {tile.x, tile.y, tile.z, tile.w});
    return picture;
}

MaterialPicture MaterialPicture::Mask(const Material& material, const Properties& own) {
    return Read(material, own, "_MaskTex", "_MaskUVParam", "_MaskRotate");
}

}  // namespace engine
