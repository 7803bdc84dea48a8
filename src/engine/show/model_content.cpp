/*
 * Turns the tables of a glTF file and its block of data into lists of floats, pictures and a
 * skeleton. A list is reached through its accessor and the buffer view below it, a picture through
 * its texture and image, and both add to one counter per ModelContent that limits the memory. The
 * skeleton reads the nodes, orders them from the roots down, and only then numbers the parts,
 * because part numbers are handed down from parent to child. The resting places come last and need
 * that order, too.
 */
#include "engine/show/model_content.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <set>

#include "engine/services/base64.h"
#include "engine/services/byte_reader.h"
#include "engine/services/image_size.h"
#include "engine/services/text.h"

namespace engine {
namespace {

constexpr std::size_t kMostParts = 256;       // the screen numbers them with one byte
constexpr std::size_t kMostBytes = 64 << 20;  // of numbers and pictures in a mesh or an animation

// Reads one number and moves the reader past it. Shares are divided by the largest value of the
// type: 255 of a std::uint8_t becomes 1, and -128 of a std::int8_t would give about -1.008, so it
// is raised to -1. Infinite and undefined floats become 0.
template <class T>
float Take(ByteReader& in, bool isShare) {
    const auto value = float(in.Read<T>());
    if constexpr (std::is_integral_v<T>)
        if (isShare) return std::max(value / float(std::numeric_limits<T>::max()), -1.0f);
    return std::isfinite(value) ? value : 0;
}

struct NumberType {
    int id;
    std::size_t bytes;
    float (*take)(ByteReader& in, bool isShare);
};
constexpr NumberType kNumberTypes[] = {{5120, 1, Take<std::int8_t>},   {5121, 1, Take<std::uint8_t>},
                                       {5122, 2, Take<std::int16_t>},  {5123, 2, Take<std::uint16_t>},
                                       {5125, 4, Take<std::uint32_t>}, {5126, 4, Take<float>}};
constexpr std::pair<std::string_view, std::size_t> kWidths[] = {
    {"SCALAR", 1}, {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4}, {"MAT4", 16}};

// Serves buffer views and accessors alike. An accessor names no buffer, so it passes the check and
// only its offset counts.
std::size_t StartOf(const Json& owner) {
    if (owner.Get("buffer", 0) != 0) throw std::runtime_error("some of its data is in another file");
    const Json* start = owner.Find("byteOffset");
    return start ? IndexOf(*start) : 0;
}

}  // namespace

std::size_t IndexOf(const Json& number) {
    const std::int64_t index = number.As<std::int64_t>();
    if (index < 0) throw std::runtime_error("it contains a negative number of an entry");
    return std::size_t(index);
}

const Json::Array& ListIn(const Json& owner, std::string_view key) {
    static const Json::Array kNone;
    const Json* list = owner.Find(key);
    return list ? list->Items() : kNone;
}

Quat Unit(const Quat& turn) {
    const float length = glm::length(turn);
    // A zero turn can't be divided by its length, so it becomes no turn at all. The first number
    // is w.
    return length > 0 ? turn / length : Quat(1, 0, 0, 0);
}

const Json* MovedBy(const Json& channel) {
    const Json& target = channel.At("target");
    return target.Get("path", "") == "weights" ? nullptr : target.Find("node");
}

// ---- numbers and pictures

glm::mat4 ModelNumbers::MatrixAt(std::size_t item) const {
    glm::mat4 matrix(1);
    // The numbers fill column after column: number 13 goes to matrix[3][1], the y of the move. A
    // missing number keeps the value of the identity, so an absent list of matrices acts as one of
    // identities.
    for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = At(item, std::size_t(i), matrix[i / 4][i % 4]);
    return matrix;
}

void ModelContent::Count(std::size_t bytes) const {
    used_ += bytes;
    if (used_ > kMostBytes) throw std::runtime_error("it needs too much memory");
}

ModelNumbers ModelContent::Numbers(const Json& owner, std::string_view key) const {
    const Json* index = owner.Find(key);
    // The empty list has a width of 1, so Count gives 0 and At returns the caller's fallback.
    if (!index) return {};
    const Json& accessor = Row("accessors", *index);
    if (accessor.Find("sparse")) throw std::runtime_error("sparse accessors aren't supported");
    const Json& view = Row("bufferViews", accessor.At("bufferView"));
    const auto* type = std::ranges::find(kNumberTypes, accessor.At("componentType").As<int>(), &NumberType::id);
    const auto* width = std::ranges::find(kWidths, accessor.At("type").As<std::string>(),
                                          &std::pair<std::string_view, std::size_t>::first);
    if (type == std::end(kNumberTypes) || width == std::end(kWidths))
        throw std::runtime_error("it contains numbers of an unknown type");
    const std::size_t count = IndexOf(accessor.At("count")), packed = type->bytes * width->second;
    const std::size_t step = view.Find("byteStride") ? IndexOf(view.At("byteStride")) : packed;
    const std::size_t start = StartOf(view) + StartOf(accessor);
    const bool isShare = accessor.Get("normalized", false);
    // The first test leaves a step of at least one byte to divide by. Multiplying could overflow
    // with a huge count; 100 bytes with a step of 12 hold at most 8 items.
    if (step < packed || count > data_.size() / step) throw std::runtime_error("a list is longer than the file");
    ModelNumbers numbers{{}, width->second};
    // Counted as floats and before reserving, so that the limit stops a large list before its
    // memory is taken.
    Count(count * numbers.width * sizeof(float));
    numbers.values.reserve(count * numbers.width);
    ByteReader in(data_.data(), data_.size());
    for (std::size_t i = 0; i < count; ++i) {
        in.Seek(start + i * step);
        for (std::size_t k = 0; k < numbers.width; ++k) numbers.values.push_back(type->take(in, isShare));
    }
    return numbers;
}

const Json& ModelContent::ImageOf(const Json& texture) const {
    const Json& row = Row("textures", texture.At("index"));
    const Json* extensions = row.Find("extensions");
    const Json* webp = extensions ? extensions->Find("EXT_texture_webp") : nullptr;
    return Row("images", (webp ? *webp : row).At("source"));
}

// The picture is a part of this file, or a file of its own.
Bytes ModelContent::BytesOf(const Json& image) const {
    if (const std::string name = image.Get("uri", ""); !name.empty()) {
        if (name.starts_with("data:")) return FromBase64(std::string_view(name).substr(name.find(',') + 1));
        return open_ ? open_(name) : Bytes();
    }
    const Json& view = Row("bufferViews", image.At("bufferView"));
    ByteReader in(data_.data(), data_.size());
    in.Seek(StartOf(view));
    const std::string_view content = in.ReadBytes(IndexOf(view.At("byteLength")));
    return {content.begin(), content.end()};
}

std::shared_ptr<const Texture> ModelContent::Picture(const Json& texture) const {
    const Json& image = ImageOf(texture);
    auto picture = std::make_shared<Texture>();
    picture->name = image.Get("name", "");
    picture->bytes = BytesOf(image);
    Count(picture->bytes.size());
    const ImageSize size = ReadImageSize(picture->bytes).value_or(ImageSize());
    picture->width = size.width;
    picture->height = size.height;
    return picture;
}

// ---- objects and bones

ModelNode::ModelNode(const Json& json) : name(json.Get("name", "")), hasSurface(json.Find("mesh")) {
    const auto read = [&](std::string_view key, std::size_t count, auto use) {
        auto values = json.Get(key, std::vector<float>());
        // A missing list stays empty and leaves the default. Any other gets exactly the length
        // that use reads: a translation of {1, 2} becomes {1, 2, 0}.
        values.resize(values.empty() ? 0 : count);
        if (!values.empty()) use(values);
    };
    read("translation", 3, [&](auto& v) { move = {v[0], v[1], v[2]}; });
    read("rotation", 4, [&](auto& v) { turn = Unit({v[3], v[0], v[1], v[2]}); });
    read("scale", 3, [&](auto& v) { size = {v[0], v[1], v[2]}; });
    read("matrix", 16, [&](auto& v) { matrix = ModelNumbers{v, 16}.MatrixAt(0); });
}

glm::mat4 ModelNode::Place() const {
    // Works from right to left: a point is sized, turned, moved, and then goes through the matrix.
    return glm::translate(matrix, move) * glm::mat4_cast(turn) * glm::scale(glm::mat4(1), size);
}

ModelSkeleton::ModelSkeleton(const ModelContent& content)
    : game_(content.place * glm::scale(glm::mat4(1), Vec3(-1, 1, 1))) {
    for (const Json& json : content.All("nodes")) nodes.emplace_back(json);
    FindOrder(content);
    FindParts(content);
    rest = Places(nodes);
}

std::vector<glm::mat4> ModelSkeleton::Places(const std::vector<ModelNode>& posed) const {
    std::vector<glm::mat4> places(posed.size(), glm::mat4(1));
    for (const std::size_t i : order) {
        const int above = posed[i].above;
        // The node above has its place already, because order lists parents first. Nodes outside
        // the scene keep the identity.
        places[i] = (above < 0 ? game_ : places[std::size_t(above)]) * posed[i].Place();
    }
    return places;
}

void ModelSkeleton::FindOrder(const ModelContent& content) {
    const auto& all = content.All("nodes");
    for (const Json& root : ListIn(content.Scene(), "nodes")) order.push_back(IndexOf(root));
    std::vector<bool> isFound(nodes.size());
    // The list grows while it is walked, level by level, so it needs an index and not an iterator.
    for (std::size_t i = 0; i < order.size(); ++i) {
        // This also ends loops: when 0 has the child 1 and 1 has the child 0, the list becomes 0,
        // 1, 0, and its third entry throws.
        if (isFound.at(order[i])) throw std::runtime_error("an object has two parents");
        isFound[order[i]] = true;
        for (const Json& child : ListIn(all.at(order[i]), "children")) {
            order.push_back(IndexOf(child));
            nodes.at(order.back()).above = int(order[i]);
        }
    }
}

void ModelSkeleton::FindParts(const ModelContent& content) {
    for (const Json& skin : content.All("skins"))
        for (const Json& joint : skin.At("joints").Items()) {
            ModelNode& bone = nodes.at(IndexOf(joint));
            bone.isBone = bone.isPart = true;
        }
    for (const Json& animation : content.All("animations"))
        for (const Json& channel : ListIn(animation, "channels"))
            if (const Json* node = MovedBy(channel)) nodes.at(IndexOf(*node)).isPart = true;
    for (const std::size_t i : order) {
        if (nodes[i].isPart) parts.push_back(i);
        // Parents come first, so the part above is known. With a bone as part 1, a hat below it
        // that nothing moves gets part 1 too; an unmoved root gets part 0.
        nodes[i].part = nodes[i].isPart ? parts.size() - 1 : PartOf(nodes[i].above);
    }
    if (parts.size() > kMostParts)
        throw std::runtime_error(Format("it has {0} bones and moving objects, but at most {1} are supported",
                                        parts.size() - 1, kMostParts - 1));
    // Motions find the parts by their names, but a head may be fixed to a bone that is called "Head", too.
    std::set<std::string> names{""};
    // Two parts called Arm become Arm and Arm.2, and a first unnamed part becomes .2. Mesh and
    // motion readers each build a skeleton from the same nodes in the same order, so both arrive
    // at the same names.
    for (std::size_t i = 1; i < parts.size(); ++i) {
        std::string& name = nodes[parts[i]].name;
        const std::string own = name;
        for (int number = 2; !names.insert(name).second; ++number) name = Format("{0}.{1}", own, number);
    }
}

}  // namespace engine
