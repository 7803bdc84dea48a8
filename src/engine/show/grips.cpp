#include "engine/show/grips.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "engine/services/text.h"
#include "engine/show/limbs.h"

namespace engine {
namespace {

constexpr const char *kRightHand = "right hand", *kLeftHand = "left hand", *kBack = "back";

bool Names(const std::vector<std::string>& words, std::string_view limb) {
    return std::ranges::any_of(words, [&](const std::string& word) {
        return word.find(limb) != word.npos && word.find("handle") == word.npos;
    });
}

// Some figures have a bone for what their hand holds, such as "handslot.r", or "Weapon" below "Hand.R".
bool IsForWeapon(const std::vector<std::string>& words) {
    return Names(words, "weapon") || Names(words, "slot") || Names(words, "socket");
}

std::string PlaceNamed(std::string_view node) {
    std::vector<std::string> words = WordsOf(node);
    if (Names(words, "hand"))
        return SideOf(words) == "right" ? kRightHand : SideOf(words) == "left" ? kLeftHand : "";
    // Only the back of a person: riders sit on "Horse_E_back".
    std::erase_if(words, [](const std::string& word) { return word.size() == 1; });
    return words == std::vector<std::string>{"back"} ? kBack : "";
}

class GripFinder {
public:
    GripFinder(Mesh& mesh, const std::vector<glm::mat4>& toBound, const std::vector<glm::mat4>& rest)
        : mesh_(mesh), toBound_(toBound), rest_(rest) {
        vertices_.resize(mesh.parts.size());
        for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
            const auto part = std::size_t(mesh.partOf[i]);
            vertices_[part].push_back(Bound(part, mesh.vertices[i]));
        }
        for (const Mesh::Part& part : mesh.parts) words_.push_back(WordsOf(part.name));
    }

    void AddHand(const char* grip, std::string_view side) {
        for (const std::string_view name : kHandWords) {
            auto parts = PartsNamed(name, side);
            std::erase_if(parts, [&](std::size_t part) { return IsForWeapon(words_[part]); });
            if (parts.empty()) continue;
            const std::size_t hand = parts.front();
            const int above = mesh_.parts[hand].above;  // the forearm; some hands float in the air
            const Vec3 middle = Middle(vertices_[hand]);
            return Add(grip, hand, middle, middle - JointOf(above > 0 ? std::size_t(above) : hand));
        }
        const auto parts = PartsNamed("arm", side);
        if (parts.empty()) return;
        const std::size_t arm = parts.back();
        const Vec3 joint = JointOf(arm), along = Normalized(Middle(vertices_[arm]) - joint);
        float length = 0;
        for (const Vec3& vertex : vertices_[arm]) length = std::max(length, Dot(vertex - joint, along));
        constexpr float kHand = 0.8f;  // of the arm's length: where its hand begins
        std::vector<Vec3> end;
        for (const Vec3& vertex : vertices_[arm])
            if (Dot(vertex - joint, along) >= kHand * length) end.push_back(vertex);
        Add(grip, arm, Middle(end), along);
    }

    void AddBack() {
        for (const char* name : {"chest", "spine", "torso", "body"}) {
            const auto parts = PartsNamed(name, "");
            if (parts.empty()) continue;
            const std::size_t chest = parts.back();
            Vec3 at = Middle(vertices_[chest]);
            for (const Vec3& vertex : vertices_[chest]) at.z = std::min(at.z, vertex.z);
            return AddTurned(kBack, chest, at, Quat(1, 0, 0, 0));
        }
    }

private:
    Vec3 Bound(std::size_t part, Vec3 at) const { return Vec3(toBound_[part] * Vec4(at, 1)); }
    Vec3 JointOf(std::size_t part) const { return Bound(part, mesh_.parts[part].joint); }
    static Vec3 Middle(const std::vector<Vec3>& vertices) {
        if (vertices.empty()) return Vec3(0);  // a damaged file may have places that aren't numbers
        Vec3 low = vertices.front(), high = low;
        for (const Vec3& vertex : vertices) low = glm::min(low, vertex), high = glm::max(high, vertex);
        return (low + high) / 2.0f;
    }

    // Returns the parts with this word in their names that move vertices.
    std::vector<std::size_t> PartsNamed(std::string_view word, std::string_view side) const {
        std::vector<std::size_t> found;
        for (std::size_t part = 1; part < mesh_.parts.size(); ++part)
            if (!vertices_[part].empty() && Names(words_[part], word) &&
                (side.empty() || SideOf(words_[part]) == side))
                found.push_back(part);
        return found;
    }

    // The thumb of a hanging arm is at the front. Raising the arm turns the hand with it.
    void Add(const char* grip, std::size_t part, Vec3 at, Vec3 arm) {
        // In the game's templates, the nodes of the hands belong to forearms that point forward.
        const Quat hanging = FromEuler({90, 0, 0}), turn = FromTo(-kUp, arm) * hanging;
        const std::size_t bone = WeaponBone(part);
        if (!bone) return AddTurned(grip, part, at, turn);
        const glm::mat4 place = toBound_[bone] * rest_[bone];
        const Vec3 along = Normalized(Vec3(place[1]));  // as blades point
        AddTurned(grip, bone, Vec3(place[3]), FromTo(turn * kUp, along) * turn);
    }
    // Returns 0 when this hand has no bone for what it holds.
    std::size_t WeaponBone(std::size_t hand) const {
        for (std::size_t bone = hand + 1; bone < words_.size(); ++bone)
            for (int part = IsForWeapon(words_[bone]) ? int(bone) : 0; part > 0;
                 part = mesh_.parts[std::size_t(part)].above)
                if (part == int(hand)) return bone;
        return 0;
    }
    void AddTurned(const char* grip, std::size_t part, Vec3 at, const Quat& turn) {
        const glm::mat4 back = glm::inverse(toBound_[part]);
        if (!std::isfinite(glm::determinant(back))) return;  // the part is scaled to nothing
        mesh_.grips.push_back({grip, int(part), Vec3(back * Vec4(at, 1)), TurnOf(back) * turn});
    }

    Mesh& mesh_;
    const std::vector<glm::mat4>&toBound_, &rest_;
    std::vector<std::vector<Vec3>> vertices_;  // of each part, in the bound pose
    std::vector<std::vector<std::string>> words_;
};

}  // namespace

void AddGrips(Mesh& mesh, const std::vector<glm::mat4>& toBound, const std::vector<glm::mat4>& rest) {
    GripFinder finder(mesh, toBound, rest);
    finder.AddHand(kRightHand, "right");
    finder.AddHand(kLeftHand, "left");
    finder.AddBack();
}

const Mesh::Grip* FindGrip(const Mesh& mesh, std::string_view node) {
    if (mesh.grips.empty()) return nullptr;
    const auto named = [&](std::string_view name) {
        const auto found = std::ranges::find(mesh.grips, name, &Mesh::Grip::node);
        return found == mesh.grips.end() ? nullptr : &*found;
    };
    const Mesh::Grip* own = named(node);
    return own ? own : named(PlaceNamed(node));
}

Quat TurnOf(const glm::mat4& place) {
    glm::mat3 axes(place);
    for (int i = 0; i < 3; ++i) axes[i] = Normalized(axes[i]);
    return glm::normalize(glm::quat_cast(axes));
}

}  // namespace engine
