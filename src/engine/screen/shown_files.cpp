#include "engine/screen/shown_files.h"

#include <openssl/evp.h>

#include <algorithm>
#include <cmath>
#include <mutex>
#include <unordered_map>

#include "engine/interface/graphic.h"
#include "engine/screen/json_text.h"
#include "engine/screen/page_space.h"
#include "engine/services/media_type.h"
#include "engine/services/text.h"
#include "engine/show/audio.h"
#include "engine/show/mesh.h"
#include "engine/show/motion.h"

namespace engine {
namespace {

struct Entry {
    std::weak_ptr<const Asset> asset;
    std::uint32_t id = 0;
    std::string name{};
    std::shared_ptr<const PageFile> file{};
};
struct Entries {
    std::unordered_map<const Asset*, Entry> all;
    std::uint32_t lastId = 0;
    std::mutex mutex;  // of `files`
    std::unordered_map<std::string, std::weak_ptr<const PageFile>> files;
};
Entries& TheEntries() {
    static auto& entries = *new Entries;
    return entries;
}

Entry& EntryOf(const std::shared_ptr<const Asset>& asset) {
    Entries& entries = TheEntries();
    const auto found = entries.all.find(asset.get());
    if (found != entries.all.end() && !found->second.asset.expired()) return found->second;
    std::erase_if(entries.all, [](const auto& entry) { return entry.second.asset.expired(); });
    return entries.all[asset.get()] = {.asset = asset, .id = ++entries.lastId};
}

// Nobody can make another file with the same name, which browsers would keep in its place.
std::string NameFor(const PageFile& file) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> sum{};
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr);
    for (const std::string_view part : {file.type, std::string_view(file.content)})
        EVP_DigestUpdate(context.get(), part.data(), part.size());
    EVP_DigestFinal_ex(context.get(), sum.data(), nullptr);
    constexpr std::size_t kBytes = 16;  // half of them: names are sent often
    std::string name;
    for (std::size_t i = 0; i < kBytes; ++i)
        name += {"0123456789abcdef"[sum[i] >> 4], "0123456789abcdef"[sum[i] & 15]};
    return name;
}

// Makes the file of an asset when it is first needed.
template <class T>
const std::string& NameOfFile(const std::shared_ptr<const T>& asset, PageFile (*write)(const T&)) {
    Entry& entry = EntryOf(asset);
    if (entry.file) return entry.name;
    const std::shared_ptr<const PageFile> file(new PageFile(write(*asset)));
    entry.name = NameFor(*file);
    Entries& entries = TheEntries();
    const std::lock_guard lock(entries.mutex);
    std::erase_if(entries.files, [](const auto& known) { return known.second.expired(); });
    std::weak_ptr<const PageFile>& known = entries.files[entry.name];
    entry.file = known.lock();  // assets with the same content share their file
    if (!entry.file) known = entry.file = file;
    return entry.name;
}

// ---- meshes

std::string DescribeParts(const std::vector<Mesh::Part>& parts) {
    return JsonList(parts, [&](const Mesh::Part& part) {
        const Vec3 at = ForPage(part.joint - (part.above < 0 ? Vec3(0) : parts[std::size_t(part.above)].joint));
        return JsonText().Add("name", part.name).Add("above", part.above).Add("at", {at.x, at.y, at.z}).Text();
    });
}

std::string DescribeSurfaces(const std::vector<Mesh::Surface>& surfaces) {
    return JsonList(surfaces, [](const Mesh::Surface& surface) {
        JsonText text;
        text.Add("corners", surface.corners);
        if (surface.picture) text.Add("picture", ShownFiles::NameOf(surface.picture));
        if (surface.opacity == Mesh::Opacity::Holes) text.Add("hasHoles", true);
        if (surface.opacity == Mesh::Opacity::Clear) text.Add("isClear", true);
        if (surface.isTwoSided) text.Add("isTwoSided", true);
        return text.Text();
    });
}

template <class T>
void Append(std::string& bytes, const std::vector<T>& values) {
    bytes.append(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T));
}

// Begins a file with the length of the JSON text (u32, a multiple of 4) and the text.
std::string BytesOf(const JsonText& text) {
    std::string json = text.Text();
    json.resize((json.size() + 3) / 4 * 4, ' ');
    const auto length = std::uint32_t(json.size());
    return std::string(reinterpret_cast<const char*>(&length), sizeof length) + json;
}

// Writes a JSON text, and then the numbers as the graphics card needs them:
//     f32 x 3  positions of the vertices, as seen from the joints of their parts
//     u32 x 3  vertices of the triangles
//     f32 x 2  only with surfaces: the places of the vertices in the pictures
//     u8 x 4   colours of the vertices
//     i8 x 3   normals, -127 to 127
//     u8, u8   glow of all vertices, then their parts
PageFile Write(const Mesh& mesh) {
    const std::vector<Mesh::Part> parts = mesh.parts.empty() ? std::vector<Mesh::Part>(1) : mesh.parts;
    std::vector<Vec3> positions;
    std::vector<std::array<std::int8_t, 3>> normals;
    std::vector<Color32> colors;
    std::vector<std::uint8_t> glow, partOf;
    const auto share = [](float value) { return std::int8_t(TruncToInt(std::round(value * 127))); };
    for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
        partOf.push_back(std::uint8_t(i < mesh.partOf.size() ? mesh.partOf[i] : 0));
        const Vec3 normal = ForPage(i < mesh.normals.size() ? mesh.normals[i] : kUp);
        positions.push_back(ForPage(mesh.vertices[i] - parts[partOf[i]].joint));
        normals.push_back({share(normal.x), share(normal.y), share(normal.z)});
        colors.emplace_back(i < mesh.colors.size() ? mesh.colors[i] : Color{1, 1, 1, 1});
        glow.push_back(std::uint8_t(TruncToInt(i < mesh.glow.size() ? Clamp01(mesh.glow[i]) * 255 : 0)));
    }
    std::vector<int> triangles;
    for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3)
        triangles.insert(triangles.end(), {mesh.triangles[i], mesh.triangles[i + 2], mesh.triangles[i + 1]});
    JsonText text;
    text.Add("vertices", positions.size()).Add("corners", triangles.size()).AddRaw("parts", DescribeParts(parts));
    if (!mesh.surfaces.empty()) text.AddRaw("surfaces", DescribeSurfaces(mesh.surfaces));
    std::string bytes = BytesOf(text);
    Append(bytes, positions);
    Append(bytes, triangles);
    if (!mesh.surfaces.empty()) Append(bytes, mesh.uv);
    Append(bytes, colors);
    Append(bytes, normals);
    Append(bytes, glow);
    Append(bytes, partOf);
    return {"application/octet-stream", std::move(bytes)};
}

// Writes a JSON text, the heights (f32), the colours (u8 x 4), and for each height the number of its colour (u8).
PageFile Write(const Hills& hills) {
    JsonText text;
    text.Add("columns", hills.columns).Add("rows", hills.heights.size() / std::size_t(hills.columns));
    text.Add("cell", hills.cell).Add("colors", hills.colors.size());
    std::string bytes = BytesOf(text);
    Append(bytes, hills.heights);
    Append(bytes, std::vector<Color32>(hills.colors.begin(), hills.colors.end()));
    Append(bytes, hills.paint);
    return {"application/x-hills", std::move(bytes)};
}

// ---- motions: sampled, so that a page needs no curves

template <class F>
std::string Sampled(const Motion& motion, const std::vector<Motion::Track>& tracks, F&& add) {
    JsonText text;
    for (const Motion::Track& track : tracks) {
        std::vector<float> samples;
        for (int i = 0; i <= motion.Steps(); ++i) add(samples, track.At(motion.TimeAt(i)));
        const std::string name = Json(track.part).Dump();  // in quotation marks, which `AddList` writes, too
        text.AddList(name.substr(1, name.size() - 2), samples);
    }
    return text.Text();
}

PageFile Write(const Motion& motion) {
    JsonText text;
    text.AddRaw("turns", Sampled(motion, motion.turns, [](std::vector<float>& samples, Vec3 degrees) {
                    const Quat q = ForPage(FromEuler(degrees));
                    samples.insert(samples.end(), {q.x, q.y, q.z, q.w});
                }));
    text.AddRaw("moves", Sampled(motion, motion.moves, [](std::vector<float>& samples, Vec3 move) {
                    const Vec3 at = ForPage(move);
                    samples.insert(samples.end(), {at.x, at.y, at.z});
                }));
    text.AddRaw("sizes", Sampled(motion, motion.sizes, [](std::vector<float>& samples, Vec3 size) {
                    samples.insert(samples.end(), {size.x, size.y, size.z});
                }));
    if (!motion.fade.Keys().empty()) {
        std::vector<float> fade;
        for (int i = 0; i <= motion.Steps(); ++i) fade.push_back(motion.fade.At(motion.TimeAt(i)));
        text.AddList("fade", fade);
    }
    return {"application/json", text.Text()};
}

// ---- pictures, sounds and fonts

// Safari plays no music without its type.
PageFile WriteMedia(const Bytes& bytes) {
    const std::string_view type = MediaTypeOf(bytes);
    return {type.empty() ? "application/octet-stream" : type, {bytes.begin(), bytes.end()}};
}
PageFile Write(const Texture& picture) { return WriteMedia(picture.bytes); }
PageFile Write(const RecordedClip& sound) { return WriteMedia(sound.bytes); }
PageFile Write(const Font& font) { return WriteMedia(font.bytes); }

}  // namespace

const std::string& ShownFiles::NameOf(const std::shared_ptr<const Mesh>& mesh) { return NameOfFile(mesh, Write); }
const std::string& ShownFiles::NameOf(const std::shared_ptr<const Hills>& hills) {
    return NameOfFile(hills, Write);
}
const std::string& ShownFiles::NameOf(const std::shared_ptr<const Motion>& motion) {
    return NameOfFile(motion, Write);
}
const std::string& ShownFiles::NameOf(const std::shared_ptr<const Texture>& picture) {
    return NameOfFile(picture, Write);
}
const std::string& ShownFiles::NameOf(const std::shared_ptr<const RecordedClip>& sound) {
    return NameOfFile(sound, Write);
}
const std::string& ShownFiles::NameOf(const std::shared_ptr<const Font>& font) { return NameOfFile(font, Write); }
std::uint32_t ShownFiles::IdOf(const std::shared_ptr<const Texture>& texture) { return EntryOf(texture).id; }

void ShownFiles::Forget() { TheEntries().all.clear(); }

std::shared_ptr<const PageFile> ShownFiles::Find(const std::string& name) {
    Entries& entries = TheEntries();
    const std::lock_guard lock(entries.mutex);
    const auto found = entries.files.find(name);
    return found == entries.files.end() ? nullptr : found->second.lock();
}

}  // namespace engine
