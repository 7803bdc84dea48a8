#pragma once
#include <functional>
#include <glm/mat4x4.hpp>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/assets.h"
#include "engine/services/json.h"
#include "engine/services/math.h"

// What the readers of meshes and animations share (model_file.cpp): the tables of a .glb file, and its objects and
// bones. All functions throw when the file is damaged.
namespace engine {

std::size_t IndexOf(const Json& number);
const Json::Array& ListIn(const Json& owner, std::string_view key);  // empty when there is none
Quat Unit(const Quat& turn);
// Returns the number of the object that a channel of an animation moves, turns or sizes; null when it does
// something else, such as changing a face.
const Json* MovedBy(const Json& channel);

// A list of numbers, vectors or matrices.
struct ModelNumbers {
    std::vector<float> values;
    std::size_t width = 1;  // of each item

    std::size_t Count() const { return values.size() / width; }
    float At(std::size_t item, std::size_t i, float missing = 0) const {
        return i < width && item < Count() ? values[item * width + i] : missing;
    }
    Vec3 VectorAt(std::size_t item) const { return {At(item, 0), At(item, 1), At(item, 2)}; }
    glm::mat4 MatrixAt(std::size_t item) const;
};

// The tables of the file, and the data that they describe. Both must outlive this object.
class ModelContent {
public:
    // Returns the content of a picture file. `name`: as this file writes it.
    using OpenPicture = std::function<Bytes(const std::string& name)>;

    // `place`: the size and direction that the model gets in the game.
    ModelContent(const Json& json, const Bytes& data, const glm::mat4& place = glm::mat4(1), OpenPicture open = {})
        : place(place), json_(json), data_(data), open_(std::move(open)) {}

    const Json::Array& All(std::string_view table) const { return ListIn(json_, table); }
    const Json& Row(std::string_view table, const Json& index) const { return json_.At(table).At(IndexOf(index)); }
    const Json& Scene() const { return Row("scenes", json_.Get("scene", 0)); }
    // Returns the list whose number `owner` has under this key; an empty one when it has none.
    ModelNumbers Numbers(const Json& owner, std::string_view key) const;
    std::shared_ptr<const Texture> Picture(const Json& texture) const;
    // Returns the row of a texture's picture.
    const Json& ImageOf(const Json& texture) const;

    const glm::mat4 place;

private:
    Bytes BytesOf(const Json& image) const;
    // Throws when too much has been read. Even a small file can refer to the same data a million times.
    void Count(std::size_t bytes) const;

    const Json& json_;
    const Bytes& data_;
    const OpenPicture open_;
    mutable std::size_t used_ = 0;  // bytes
};

// An object of the file, or a bone.
struct ModelNode {
    explicit ModelNode(const Json& json);
    glm::mat4 Place() const;  // on the node above

    std::string name;  // no two parts have the same
    bool hasSurface;
    int above = -1;
    glm::mat4 matrix{1};  // in place of the other values; only objects without animations have one
    Vec3 move{0}, size{1};
    Quat turn{1, 0, 0, 0};
    bool isBone = false;
    bool isPart = false;
    std::size_t part = 0;  // the part that it is, or that it is fixed to
};

class ModelSkeleton {
public:
    explicit ModelSkeleton(const ModelContent& content);

    // Returns the places in the game's coordinates, whose x axis points the other way.
    std::vector<glm::mat4> Places(const std::vector<ModelNode>& posed) const;
    Vec3 JointOf(std::size_t part) const { return part ? Vec3(rest[parts[part]][3]) : Vec3(0); }
    std::size_t PartAbove(std::size_t part) const { return PartOf(nodes[parts[part]].above); }

    std::vector<ModelNode> nodes;
    std::vector<std::size_t> order;     // the nodes of the scene, each after the one above it
    std::vector<std::size_t> parts{0};  // the node of each part. Part 0 is the whole mesh, and has none
    std::vector<glm::mat4> rest;        // the place of each node without an animation

private:
    const glm::mat4 game_;  // from the file's coordinates to those of the game
    std::size_t PartOf(int node) const { return node < 0 ? 0 : nodes[std::size_t(node)].part; }
    void FindOrder(const ModelContent& content);
    void FindParts(const ModelContent& content);
};

}  // namespace engine
