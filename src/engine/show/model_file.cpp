/*
 * Reads .glb files into meshes and motions. ModelFile::Read splits the file into its JSON and its
 * data, and Open lays a ModelContent over both, with the size and direction chosen for the model.
 * For a mesh, a reader walks the nodes of the scene, adds vertices in their resting places, and
 * gathers triangles by material until they are joined at the end. For a motion, another reader
 * samples the animated values step by step and records how each part has moved from its rest. Both
 * build a skeleton from the same tables, so part numbers and names agree.
 */
#include "engine/show/model_file.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <filesystem>
#include <glm/gtc/matrix_inverse.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <map>
#include <numeric>

#include "engine/services/byte_reader.h"
#include "engine/services/text.h"
#include "engine/show/grips.h"
#include "engine/show/mesh.h"
#include "engine/show/model_content.h"
#include "engine/show/motion.h"
#include "engine/show/posed_motion.h"

namespace engine {
namespace {

using Mat3 = glm::mat3;
using Mat4 = glm::mat4;

constexpr std::size_t kMostVertices = 1 << 20;  // a small file may show the same mesh many times

// Colours of the file are amounts of light. Those of a mesh are as they look on a screen.
float ToScreen(float light) {
    // The sRGB curve is straight near black and a power above: light 0.5 looks like about 0.735.
    // The clamp comes first because added shine can exceed 1.
    light = Clamp01(light);
    return light < 0.0031308f ? light * 12.92f : 1.055f * std::pow(light, 1 / 2.4f) - 0.055f;
}

float ToLight(float screen) {
    return screen < 0.04045f ? screen / 12.92f : std::pow((screen + 0.055f) / 1.055f, 2.4f);
}

std::vector<Mesh::Part> PartsOf(const ModelSkeleton& skeleton) {
    // Part 0 is the whole mesh and stays empty. The others keep the skeleton's numbers, so an
    // index means the same part in meshes and motions.
    std::vector<Mesh::Part> parts(1);
    for (std::size_t part = 1; part < skeleton.parts.size(); ++part)
        parts.push_back({skeleton.nodes[skeleton.parts[part]].name,
                         int(skeleton.PartAbove(part)),
                         skeleton.JointOf(part),
                         {}});
    return parts;
}

// ---- meshes

class MeshReader {
public:
    MeshReader(const ModelContent& content, const ModelFile& file, Mesh& mesh)
        : content_(content), skeleton_(content), file_(file), mesh_(mesh) {}

    void Read() {
        mesh_.parts = PartsOf(skeleton_);
        AddHolds();
        for (const std::size_t i : skeleton_.order) {
            const Json& node = content_.All("nodes")[i];
            const Json *mesh = node.Find("mesh"), *skin = node.Find("skin");
            if (!mesh || std::ranges::find(file_.without, node.Get("name", "")) != file_.without.end()) continue;
            glow_ = GlowOf(node);
            // A skinned object is placed by its bones alone. Any other gets a single bone with its
            // own resting place, which BoneOf picks for each vertex that has no joints.
            bones_ = skin ? BonesOf(content_.Row("skins", *skin))
                          : std::vector<Bone>{{skeleton_.nodes[i].part, skeleton_.rest[i]}};
            for (const Json& piece : content_.Row("meshes", *mesh).At("primitives").Items()) AddPiece(piece);
        }
        std::vector<Mat4> rest{Mat4(1)};
        for (std::size_t part = 1; part < skeleton_.parts.size(); ++part)
            rest.push_back(skeleton_.rest[skeleton_.parts[part]]);
        AddGrips(mesh_, toBound_, rest);
        for (std::size_t i = 0; i < triangles_.size(); ++i) {
            // The surfaces share one list of triangles, one after another: with 6 and 3 corners,
            // the first owns entries 0 to 5 and the second 6 to 8.
            mesh_.surfaces[i].corners = triangles_[i].size();
            mesh_.triangles.insert(mesh_.triangles.end(), triangles_[i].begin(), triangles_[i].end());
        }
    }

private:
    struct Bone {
        std::size_t part;
        Mat4 place;
        // Normals need the transposed inverse to stay at right angles to a stretched surface:
        // doubling x halves the x of a normal before it gets its length back.
        Mat3 turn = Mat3(glm::transpose(Undo(place)));  // for normals
        // A negative scale turns the triangles round, and so does the game's x axis.
        bool isMirrored = glm::determinant(place) < 0;
    };
    struct Paint {
        Color light{1, 1, 1, 1};
        std::string uv = "TEXCOORD_0";  // the list of coordinates in the picture
        Mat3 uvPlace{1};
        bool isClear = false;
        float glow = 0;
        std::size_t surface = 0;
    };

    void AddHolds() {
        for (const std::size_t i : skeleton_.order) {
            const ModelNode& node = skeleton_.nodes[i];
            if (!node.part || node.hasSurface || node.name.empty()) continue;
            // A bone only lends its name to its part. Another object also gives a place and a
            // direction. Its matrix contains the mirrored x axis of the game, and a second
            // mirroring on the right takes that out, so that a plain turn is left.
            if (node.isBone)
                mesh_.parts[node.part].holds.push_back(node.name);
            else  // the place and the direction that the artist has chosen
                mesh_.grips.push_back({node.name, int(node.part), Vec3(skeleton_.rest[i][3]),
                                       TurnOf(skeleton_.rest[i] * glm::scale(Mat4(1), Vec3(-1, 1, 1)))});
        }
    }

    std::vector<Bone> BonesOf(const Json& skin) {
        const ModelNumbers bindings = content_.Numbers(skin, "inverseBindMatrices");
        std::vector<Bone> bones;
        for (const Json& joint : skin.At("joints").Items()) {
            const std::size_t node = IndexOf(joint);
            // bones.size() is the number of this joint, as it hasn't been added yet. The part is
            // read first, so that at() stops a wrong node number before rest is indexed with it.
            bones.push_back(
                {skeleton_.nodes.at(node).part, skeleton_.rest[node] * bindings.MatrixAt(bones.size())});
        }
        // The topmost bone is where it was when the mesh was bound, even if the others rest in another pose.
        const auto top = std::ranges::min_element(bones, {}, &Bone::part);
        // Undo leads from the resting pose back to the bound mesh, and the top bone's place then
        // moves all of it along. For the top bone itself both cancel out. A skin without joints
        // skips the loop, so top isn't read.
        for (const Bone& bone : bones) toBound_[bone.part] = top->place * Undo(bone.place);
        return bones;
    }

    // The lists of a piece, which consists of triangles with the same material.
    struct Lists {
        Lists(const ModelContent& content, const Json& lists, const std::string& uvName)
            : positions(content.Numbers(lists, "POSITION")),
              normals(content.Numbers(lists, "NORMAL")),
              joints(content.Numbers(lists, "JOINTS_0")),
              weights(content.Numbers(lists, "WEIGHTS_0")),
              lights(content.Numbers(lists, "COLOR_0")),
              uv(content.Numbers(lists, uvName)) {}
        ModelNumbers positions, normals, joints, weights, lights, uv;
    };

    void AddPiece(const Json& piece) {
        constexpr int kTriangles = 4;
        if (piece.Get("mode", kTriangles) != kTriangles) return;  // points and lines
        // Comes first: it names the list of picture coordinates to read, and adds the row of
        // triangles_ that the end of this function writes to.
        const Paint paint = PaintOf(piece);
        const Lists lists(content_, piece.At("attributes"), paint.uv);
        std::vector<std::size_t> all(lists.positions.Count());
        std::iota(all.begin(), all.end(), 0);
        const std::vector<std::size_t> corners = piece.Find("indices") ? CornersOf(piece, all.size()) : all;
        // Without normals each triangle is flat, and has vertices of its own.
        const bool isFlat = lists.normals.values.empty();
        // A square of 4 positions and 6 corners gets 6 vertices when it is flat, and 4 when the
        // file has normals that its triangles can share.
        const std::vector<std::size_t>& added = isFlat ? corners : all;
        const std::size_t first = mesh_.vertices.size();
        if (first + added.size() > kMostVertices)
            throw std::runtime_error(Format("it has more than {0} vertices", kMostVertices));
        for (const std::size_t i : added) AddVertex(lists, i, paint);
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            std::array<int, 3> triangle;
            for (std::size_t k = 0; k < 3; ++k) triangle[k] = int(first + (isFlat ? i + k : corners[i + k]));
            // Has to happen before Flatten, which takes the front from the order of the corners.
            // The bone of the first corner decides for the whole triangle.
            if (BoneOf(lists, corners[i]).isMirrored) std::swap(triangle[1], triangle[2]);
            if (isFlat) Flatten(triangle);
            triangles_[paint.surface].insert(triangles_[paint.surface].end(), triangle.begin(), triangle.end());
        }
    }

    void AddVertex(const Lists& lists, std::size_t i, const Paint& paint) {
        const Bone& bone = BoneOf(lists, i);
        // Each list that this function extends gets exactly one entry, so that one index fits them
        // all. The place brings the vertex to its resting pose in the game.
        mesh_.vertices.push_back(Vec3(bone.place * Vec4(lists.positions.VectorAt(i), 1)));
        mesh_.normals.push_back(Normalized(bone.turn * lists.normals.VectorAt(i) * 1e4f));
        mesh_.partOf.push_back(int(bone.part));
        mesh_.glow.push_back(paint.glow);
        const Vec3 at = paint.uvPlace * Vec3(lists.uv.At(i, 0), lists.uv.At(i, 1), 1);
        mesh_.uv.emplace_back(at.x, 1 - at.y);
        const auto light = [&](std::size_t k) { return lists.lights.At(i, k, 1); };
        // Multiplied as light and only then converted. Opacity isn't light, so it skips the curve,
        // and surfaces that aren't clear get a full 1.
        mesh_.colors.push_back({ToScreen(paint.light.r * light(0)), ToScreen(paint.light.g * light(1)),
                                ToScreen(paint.light.b * light(2)),
                                paint.isClear ? Clamp01(paint.light.a * light(3)) : 1});
    }

    std::vector<std::size_t> CornersOf(const Json& piece, std::size_t vertices) const {
        std::vector<std::size_t> corners;
        for (const float corner : content_.Numbers(piece, "indices").values) {
            corners.push_back(std::size_t(TruncToInt(corner)));
            // Checked here, since AddPiece uses the corners as indices without looking again. One
            // that is too high could name a vertex of another piece.
            if (corners.back() >= vertices) throw std::runtime_error("a triangle has a corner that doesn't exist");
        }
        return corners;
    }

    // The strongest bone moves the vertex alone. Even from near, joints look hardly edgier than with all of them.
    const Bone& BoneOf(const Lists& lists, std::size_t vertex) const {
        std::size_t strongest = 0;
        // With weights 0.2, 0.5 and 0.3 the second bone wins, and a tie goes to the earlier one.
        // Without weights the width is 1 and the loop doesn't run; without joints the number is 0,
        // the first bone.
        for (std::size_t i = 1; i < lists.weights.width; ++i)
            if (lists.weights.At(vertex, i) > lists.weights.At(vertex, strongest)) strongest = i;
        return bones_.at(std::size_t(TruncToInt(lists.joints.At(vertex, strongest))));
    }

    void Flatten(const std::array<int, 3>& triangle) {
        const auto corner = [&](std::size_t i) { return mesh_.vertices[std::size_t(triangle[i])]; };
        const Vec3 front = Cross(corner(1) - corner(0), corner(2) - corner(0));
        for (const int i : triangle) mesh_.normals[std::size_t(i)] = Normalized(front * 1e4f);
    }

    Paint PaintOf(const Json& piece) {
        // Stands in for each missing object. As it is static, its address is the same each time,
        // so pieces without a material share one surface.
        static const Json kNone{Json::Object()};
        const auto below = [](const Json& owner, std::string_view key) -> const Json& {
            const Json* value = owner.Find(key);
            return value ? *value : kNone;
        };
        const Json* index = piece.Find("material");
        const Json& material = index ? content_.Row("materials", *index) : kNone;
        const Json& base = below(material, "pbrMetallicRoughness");
        const std::string mode = material.Get("alphaMode", "OPAQUE");
        Paint paint;
        paint.isClear = mode == "BLEND";
        if (const auto light = base.Get("baseColorFactor", std::vector<float>()); light.size() == 4)
            paint.light = {light[0], light[1], light[2], light[3]};
        // The picture of the shine isn't read. Its factor alone would make the whole surface
        // shine, so both are left out.
        if (const auto shine = material.Get("emissiveFactor", std::vector<float>());
            shine.size() == 3 && !material.Find("emissiveTexture"))
            AddShine(paint, {shine[0], shine[1], shine[2]});
        // The glow chosen for a material goes before that of the object. It ends up in the
        // vertices and not in the surface, so objects with the same material can glow differently.
        const Color* glow = GlowOf(material);
        if (!glow) glow = glow_;
        if (glow) AddShine(paint, {ToLight(glow->r), ToLight(glow->g), ToLight(glow->b)});
        Mesh::Surface surface;
        surface.isTwoSided = material.Get("doubleSided", false);
        if (const Json* picture = base.Find("baseColorTexture")) {
            auto& loaded = pictures_[IndexOf(picture->At("index"))];
            if (!loaded) loaded = content_.Picture(*picture);
            surface.picture = loaded;
            surface.opacity = paint.isClear    ? Mesh::Opacity::Clear
                              : mode == "MASK" ? Mesh::Opacity::Holes
                                               : Mesh::Opacity::Solid;
            paint.uv = Format("TEXCOORD_{0}", picture->Get("texCoord", 0));
            paint.uvPlace = UvPlaceOf(below(below(*picture, "extensions"), "KHR_texture_transform"));
        }
        // The key is the address of the material's row, which stays put while the content lives.
        // The offered number is used only if the material is new; surfaces and triangles_ then
        // grow together, so one number fits both.
        const auto [known, isNew] = surfaces_.try_emplace(&material, mesh_.surfaces.size());
        paint.surface = known->second;
        if (isNew) {
            mesh_.surfaces.push_back(surface);
            triangles_.emplace_back();
        }
        return paint;
    }

    // Artists add light to the colour of a surface. In the game, a share of the colour itself shines.
    static void AddShine(Paint& paint, Vec3 shine) {
        Color& own = paint.light;
        const float most = Clamp01(std::max({shine.x, shine.y, shine.z}));
        if (most <= 0) return;
        // Own colour 0.5, 0.5, 0.5 with shine 0.25, 0, 0: the glow is 0.25 / 0.5 = 0.5, half of
        // the own colour stays, and the new colour is 0.5, 0.25, 0.25. A black surface gets a glow
        // of 1 and the colour of the shine.
        paint.glow = most / std::max({most, own.r, own.g, own.b});
        const float left = 1 - paint.glow;
        own = {own.r * left + shine.x, own.g * left + shine.y, own.b * left + shine.z, own.a};
    }
    const Color* GlowOf(const Json& object) const {
        const auto found = file_.glow.find(object.Get("name", ""));
        return found == file_.glow.end() ? nullptr : &found->second;
    }

    static Mat3 UvPlaceOf(const Json& transform) {
        const auto pair = [&](std::string_view key, Vec2 missing) {
            const auto values = transform.Get(key, std::vector<float>());
            return values.size() == 2 ? Vec2(values[0], values[1]) : missing;
        };
        const Vec2 offset = pair("offset", Vec2(0)), scale = pair("scale", Vec2(1));
        const float angle = transform.Get("rotation", 0.0f), s = std::sin(angle), c = std::cos(angle);
        // These are columns: the coordinates are sized, then turned, then moved. With a scale of
        // 0.5 and an offset of 0.5 in x, 0.5 becomes 0.75.
        return {Vec3(c, -s, 0) * scale.x, Vec3(s, c, 0) * scale.y, Vec3(offset, 1)};
    }

    const ModelContent& content_;
    // Must stay above toBound_, whose length comes from it.
    const ModelSkeleton skeleton_;
    const ModelFile& file_;
    Mesh& mesh_;
    // For each part, from its place in the mesh to the pose in which the mesh was bound to its bones.
    std::vector<Mat4> toBound_{skeleton_.parts.size(), Mat4(1)};
    std::vector<Bone> bones_;                      // those of the object that is being read
    const Color* glow_ = nullptr;                  // of this object
    std::vector<std::vector<int>> triangles_;      // of each surface
    std::map<const Json*, std::size_t> surfaces_;  // the number of each material's surface
    std::map<std::size_t, std::shared_ptr<const Texture>> pictures_;
};

// ---- animations

// Moves, turns or sizes one node.
struct Channel {
    std::size_t node = 0;
    std::string path, interpolation;
    ModelNumbers times, values;

    Vec4 Key(std::size_t i, std::size_t place = 1) const {  // of a cubic key: its slopes are before and after it
        // Each cubic key has three items: key 2 has its arriving slope at 6, its value at 7 and
        // its leaving slope at 8.
        if (interpolation == "CUBICSPLINE") i = 3 * i + place;
        return {values.At(i, 0), values.At(i, 1), values.At(i, 2), values.At(i, 3)};
    }
    Vec4 At(float time) const {
        const auto& t = times.values;
        // Finds the first key after the time, which needs sorted times; AddChannel checks that.
        const auto next = std::size_t(std::ranges::upper_bound(t, time) - t.begin());
        if (next == 0 || next == t.size()) return Key(next ? next - 1 : 0);
        const Vec4 from = Key(next - 1), to = Key(next);
        if (interpolation == "STEP") return from;
        // The span is above 0 even when two keys have the same time, because t[next] is later than
        // the time and t[next - 1] isn't.
        const float span = t[next] - t[next - 1], s = (time - t[next - 1]) / span;
        // A turn and its negative are the same pose. Flipping one when the dot product is negative
        // takes the shorter way round. The blend may be shorter than 1, which Unit in Move puts
        // right.
        if (interpolation != "CUBICSPLINE")
            return glm::mix(from, path == "rotation" && glm::dot(from, to) < 0 ? -to : to, s);
        // Slopes are per second, so they are multiplied by the span to fit s, which runs from 0 to
        // 1.
        const Vec4 leaves = Key(next - 1, 2) * span, arrives = Key(next, 0) * span;
        return from + s * (leaves + s * (3.0f * (to - from) - 2.0f * leaves - arrives +
                                         s * (2.0f * (from - to) + leaves + arrives)));
    }
    void Move(ModelNode& target, float time) const {
        const Vec4 value = At(time);
        if (path == "translation") target.move = Vec3(value);
        if (path == "rotation") target.turn = Unit({value.w, value.x, value.y, value.z});
        if (path == "scale") target.size = Vec3(value);
    }
};

class MotionReader {
public:
    MotionReader(const ModelContent& content, Motion& motion)
        : content_(content), skeleton_(content), motion_(motion) {}

    void Read(const Json& animation) {
        for (const Json& json : animation.At("channels").Items()) AddChannel(animation, json);
        float first = std::numeric_limits<float>::max(), last = 0;
        for (const Channel& channel : channels_) {
            first = std::min(first, channel.times.values.front());
            last = std::max(last, channel.times.values.back());
        }
        constexpr float kShortest = 0.01f;  // an animation may be a single pose
        motion_.length = std::max(last - first, kShortest);
        // The motion starts at 0, the file's keys perhaps later: with keys from 2 to 3 seconds,
        // the length is 1 and the motion's time 0 reads the file at 2.
        for (int step = 0; step <= motion_.Steps(); ++step) AddMoment(first + motion_.TimeAt(step));
        poses_.AddTracks();
    }

private:
    void AddChannel(const Json& animation, const Json& json) {
        const Json* node = MovedBy(json);
        if (!node) return;
        const Json& sampler = animation.At("samplers").At(IndexOf(json.At("sampler")));
        Channel channel{IndexOf(*node), json.At("target").At("path").As<std::string>(),
                        sampler.Get("interpolation", "LINEAR"), content_.Numbers(sampler, "input"),
                        content_.Numbers(sampler, "output")};
        if (!std::ranges::is_sorted(channel.times.values)) throw std::runtime_error("its times are out of order");
        // Read takes the first and last time of each channel, which an empty one doesn't have.
        if (!channel.times.values.empty()) channels_.push_back(std::move(channel));
    }

    void AddMoment(float time) {
        for (const Channel& channel : channels_) channel.Move(posed_.at(channel.node), time);
        const std::vector<Mat4> places = skeleton_.Places(posed_);
        std::vector<Mat4> moved{Mat4(1)};
        for (std::size_t part = 1; part < parts_.size(); ++part) {
            const std::size_t node = skeleton_.parts[part];
            // The vertices are stored in their resting places, so a part needs only the way from
            // there: at rest this is the identity.
            moved.push_back(places[node] * Undo(skeleton_.rest[node]));
        }
        poses_.AddPose(moved);
    }

    const ModelContent& content_;
    const ModelSkeleton skeleton_;
    Motion& motion_;
    std::vector<ModelNode> posed_ = skeleton_.nodes;
    std::vector<Channel> channels_;
    const std::vector<Mesh::Part> parts_ = PartsOf(skeleton_);
    PosedMotion poses_{parts_, motion_};
};

// Artists may compress a file, or use materials of another kind.
void CheckExtensions(const Json& json, std::string_view path) {
    for (const Json& needed : ListIn(json, "extensionsRequired")) {
        const auto name = needed.As<std::string>();
        if (name.find("compression") != name.npos)
            throw std::runtime_error(
                Format("it is compressed. Replace it: {0}", ModelFile::CommandToConvert(path, path)));
        if (!name.starts_with("KHR_materials_") && name != "KHR_texture_transform" &&
            name != "KHR_mesh_quantization" && name != "EXT_texture_webp")
            throw std::runtime_error(Format("export it without compression: {0} isn't supported", name));
    }
}

}  // namespace

std::shared_ptr<ModelFile> ModelFile::Read(const Bytes& bytes, std::string_view name, std::string_view path) {
    constexpr std::uint32_t kVersion = 2, kJson = 0x4E4F534A, kData = 0x004E4942;
    auto file = std::make_shared<ModelFile>();
    file->name = name;
    file->path = path;
    ByteReader in(bytes.data(), bytes.size());
    if (in.Left() < 12 || in.ReadBytes(4) != "glTF" || in.Read<std::uint32_t>() != kVersion)
        throw std::runtime_error("it isn't a .glb file of version 2");
    in.Skip(4);  // the length of the file
    Content content;
    // Each chunk starts with 8 bytes, its size and then its kind. Chunks of other kinds are
    // stepped over, and a shorter rest at the end is ignored.
    while (in.Left() >= 8) {
        const auto size = in.Read<std::uint32_t>(), kind = in.Read<std::uint32_t>();
        const std::string_view chunk = in.ReadBytes(size);
        if (kind == kJson) content.json = Json::Parse(chunk);
        if (kind == kData) content.data.assign(chunk.begin(), chunk.end());
    }
    CheckExtensions(content.json, path);
    file->content_ = std::make_shared<const Content>(std::move(content));
    return file;
}

std::string ModelFile::CommandToConvert(std::string_view from, std::string_view to) {
    return Format(R"(npx --yes @gltf-transform/cli copy "{0}" "{1}")", from, to);
}

ModelContent ModelFile::Open(ModelContent::OpenPicture picture) const {
    const Mat4 place = glm::scale(glm::mat4_cast(FromEuler(rot)), Vec3(scale));
    return {content_->json, content_->data, place, std::move(picture)};
}

std::shared_ptr<Mesh> ModelFile::ReadMesh(std::string_view meshName, ModelContent::OpenPicture open) const {
    auto mesh = std::make_shared<Mesh>();
    mesh->name = meshName;
    // The ModelContent that Open returns lives until the end of this statement, so the reader,
    // which only refers to it, mustn't be kept for longer.
    MeshReader(Open(std::move(open)), *this, *mesh).Read();
    return mesh;
}

std::vector<std::string> ModelFile::PictureFiles() const {
    std::vector<std::string> names;
    const ModelContent content = Open();
    for (const Json& material : content.All("materials")) {
        const Json* base = material.Find("pbrMetallicRoughness");
        const Json* texture = base ? base->Find("baseColorTexture") : nullptr;
        const std::string name = texture ? content.ImageOf(*texture).Get("uri", "") : "";
        if (!name.empty() && !name.starts_with("data:")) names.push_back(name);
    }
    return names;
}

std::string ModelFile::PathOfPicture(std::string_view file, std::string_view name) {
    std::string plain;
    for (std::size_t i = 0; i < name.size(); ++i) {  // "%20" is a space; some tools write "\" instead of "/"
        unsigned char code = 0;
        const char* hex = name.data() + i + 1;
        // Both digits must be there and be hexadecimal, otherwise the sign stays as it is: %20
        // becomes a space, but %2 at the end and %zz are kept.
        const bool isCode =
            name[i] == '%' && i + 2 < name.size() && std::from_chars(hex, hex + 2, code, 16).ptr == hex + 2;
        if (isCode) i += 2;
        plain += isCode ? char(code) : name[i] == '\\' ? '/' : name[i];
    }
    // Names are relative to the model's folder, and the result loses its ending: models/hero/a.glb
    // with ../skin%201.png gives models/skin 1.
    const auto path = (std::filesystem::path(file).parent_path() / plain).lexically_normal();
    return (path.parent_path() / path.stem()).generic_string();
}

std::vector<std::string> ModelFile::Objects() const {
    std::vector<std::string> names;
    for (const Json& node : ListIn(content_->json, "nodes"))
        if (node.Find("mesh")) names.push_back(node.Get("name", ""));
    return names;
}
std::vector<std::string> ModelFile::Materials() const { return NamesIn("materials"); }
std::vector<std::string> ModelFile::Animations() const { return NamesIn("animations"); }
std::vector<std::string> ModelFile::NamesIn(std::string_view table) const {
    std::vector<std::string> names;
    // Unnamed entries stay in the list as empty names, so that a position in it is also the row in
    // the table, as FindAnimation needs.
    for (const Json& entry : ListIn(content_->json, table)) names.push_back(entry.Get("name", ""));
    return names;
}

std::optional<std::size_t> ModelFile::FindAnimation(std::string_view name) const {
    const std::vector<std::string> names = Animations();
    auto found = std::ranges::find(names, name);
    // Without an exact match, case is ignored and the name after a | is enough: walk finds
    // Armature|Walk but not Sidewalk, because the | is compared too.
    if (found == names.end())
        found = std::ranges::find_if(names, [end = "|" + ToLower(name)](const std::string& full) {
            return ("|" + ToLower(full)).ends_with(end);
        });
    if (found == names.end()) return std::nullopt;
    return std::size_t(found - names.begin());
}

std::shared_ptr<Motion> ModelFile::ReadMotion(std::string_view animation, std::string_view motionName) const {
    const auto found = FindAnimation(animation);
    if (!found) {
        std::string all;
        for (const std::string& name : Animations()) all += (all.empty() ? "" : ", ") + name;
        throw std::runtime_error(
            Format("{0}.glb has no animation \"{1}\", only these: {2}", name, animation, all));
    }
    auto motion = std::make_shared<Motion>();
    motion->name = motionName;
    motion->isFromFile = true;
    MotionReader(Open(), *motion).Read(content_->json.At("animations").At(*found));
    return motion;
}

}  // namespace engine
