#include "engine/screen/shown_assets.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/interface/graphic.h"
#include "engine/screen/frame_data.h"
#include "engine/screen/json_text.h"
#include "engine/services/base64.h"
#include "engine/services/text.h"
#include "engine/show/mesh.h"
#include "engine/show/motion.h"

namespace engine {
namespace {

struct Entry {
    std::uint32_t id;
    std::weak_ptr<const Asset> asset;
    std::vector<ShownItem> FrameData::*list;  // null for a texture without a picture
    LookText text;
};
struct Entries {
    std::unordered_map<const Asset*, Entry> all;
    std::uint32_t lastId = 0;
};
Entries& TheEntries() {
    static auto& entries = *new Entries;
    return entries;
}

template <class T, class F>
std::uint32_t Number(const std::shared_ptr<const T>& asset, std::vector<ShownItem> FrameData::*list,
                     F&& describe) {
    Entries& entries = TheEntries();
    const auto found = entries.all.find(asset.get());
    if (found != entries.all.end() && !found->second.asset.expired()) return found->second.id;
    const std::uint32_t id = ++entries.lastId;
    LookText text = describe(*asset);
    if (!text) list = nullptr;
    entries.all.insert_or_assign(asset.get(), Entry{id, asset, list, std::move(text)});
    return id;
}

// ---- meshes: for the page's right-handed coordinates, whose z axis points the other way

std::string DescribeParts(const std::vector<Mesh::Part>& parts) {
    return JsonList(parts, [&](const Mesh::Part& part) {
        const Vec3 at = part.joint - (part.above < 0 ? Vec3(0) : parts[std::size_t(part.above)].joint);
        return JsonText().Add("name", part.name).Add("above", part.above).Add("at", {at.x, at.y, -at.z}).Text();
    });
}

// Writes numbers as the graphics card needs them. A map has so many that decimal numbers would hold up the game.
template <class T>
std::string Packed(const std::vector<T>& values) {
    return '"' + ToBase64({reinterpret_cast<const std::uint8_t*>(values.data()), values.size() * sizeof(T)}) + '"';
}

LookText Describe(const Mesh& mesh) {
    const std::vector<Mesh::Part> parts = mesh.parts.empty() ? std::vector<Mesh::Part>(1) : mesh.parts;
    std::vector<Vec3> positions;
    std::vector<std::array<std::int8_t, 3>> normals;
    std::vector<Color32> colors;
    std::vector<std::uint8_t> glow, partOf;
    const auto share = [](float value) { return std::int8_t(TruncToInt(std::round(value * 127))); };
    for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
        partOf.push_back(std::uint8_t(i < mesh.partOf.size() ? mesh.partOf[i] : 0));
        const Vec3 at = mesh.vertices[i] - parts[partOf[i]].joint;
        const Vec3 normal = i < mesh.normals.size() ? mesh.normals[i] : kUp;
        positions.emplace_back(at.x, at.y, -at.z);
        normals.push_back({share(normal.x), share(normal.y), share(-normal.z)});
        colors.emplace_back(i < mesh.colors.size() ? mesh.colors[i] : Color{1, 1, 1, 1});
        glow.push_back(std::uint8_t(TruncToInt(i < mesh.glow.size() ? Clamp01(mesh.glow[i]) * 255 : 0)));
    }
    std::vector<int> triangles;
    for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3)
        triangles.insert(triangles.end(), {mesh.triangles[i], mesh.triangles[i + 2], mesh.triangles[i + 1]});
    JsonText text;
    text.AddRaw("positions", Packed(positions)).AddRaw("normals", Packed(normals));
    text.AddRaw("colors", Packed(colors)).AddRaw("glow", Packed(glow)).AddRaw("partOf", Packed(partOf));
    return text.AddRaw("triangles", Packed(triangles)).AddRaw("parts", DescribeParts(parts)).Finish();
}

// ---- motions: sampled, so that a page needs no curves

int StepsOf(const Motion& motion) {
    constexpr double kEachSecond = 30, kMost = 600;
    return std::max(1, TruncToInt(std::ceil(std::min(double(motion.length) * kEachSecond, kMost))));
}

template <class F>
std::string Sampled(const Motion& motion, const std::vector<Motion::Track>& tracks, F&& add) {
    JsonText text;
    for (const Motion::Track& track : tracks) {
        std::vector<float> samples;
        const int steps = StepsOf(motion);
        for (int i = 0; i <= steps; ++i) add(samples, track.At(motion.length * float(i) / float(steps)));
        const std::string name = Json(track.part).Dump();  // in quotation marks, which `AddList` writes, too
        text.AddList(name.substr(1, name.size() - 2), samples);
    }
    return text.Text();
}

LookText Describe(const Motion& motion) {
    JsonText text;
    text.AddRaw("turns", Sampled(motion, motion.turns, [](std::vector<float>& samples, Vec3 degrees) {
                    const Quat q = FromEuler(degrees);
                    samples.insert(samples.end(), {-q.x, -q.y, q.z, q.w});
                }));
    text.AddRaw("moves", Sampled(motion, motion.moves, [](std::vector<float>& samples, Vec3 at) {
                    samples.insert(samples.end(), {at.x, at.y, -at.z});
                }));
    text.AddRaw("sizes", Sampled(motion, motion.sizes, [](std::vector<float>& samples, Vec3 size) {
                    samples.insert(samples.end(), {size.x, size.y, size.z});
                }));
    if (!motion.fade.Keys().empty()) {
        std::vector<float> fade;
        for (int i = 0; i <= StepsOf(motion); ++i)
            fade.push_back(motion.fade.At(motion.length * float(i) / float(StepsOf(motion))));
        text.AddList("fade", fade);
    }
    return text.Finish();
}

// ---- pictures

LookText Describe(const Texture& texture) {
    if (texture.bytes.empty()) return nullptr;
    const std::string_view content(reinterpret_cast<const char*>(texture.bytes.data()), texture.bytes.size());
    const char* kind = content.starts_with("\x89PNG")        ? "png"
                       : content.starts_with("\xff\xd8\xff") ? "jpeg"
                                                             : "svg+xml";
    return std::make_shared<const std::string>(
        Format("\"data:image/{0};base64,{1}\"", kind, ToBase64(texture.bytes)));
}

}  // namespace

std::uint32_t ShownAssets::IdOf(const std::shared_ptr<const Mesh>& mesh) {
    return Number(mesh, &FrameData::meshes, [](const Mesh& m) { return Describe(m); });
}
std::uint32_t ShownAssets::IdOf(const std::shared_ptr<const Motion>& motion) {
    return Number(motion, &FrameData::motions, [](const Motion& m) { return Describe(m); });
}
std::uint32_t ShownAssets::IdOf(const std::shared_ptr<const Texture>& texture) {
    return Number(texture, &FrameData::pictures, [](const Texture& t) { return Describe(t); });
}

void ShownAssets::AddTo(FrameData& frame) {
    auto& all = TheEntries().all;
    std::erase_if(all, [](const auto& entry) { return entry.second.asset.expired(); });
    for (const auto& [asset, entry] : all)
        if (entry.list) (frame.*entry.list).push_back({entry.id, entry.text});
}

void ShownAssets::Forget() { TheEntries().all.clear(); }

}  // namespace engine
