#include "engine/show/limbs.h"

#include <algorithm>
#include <cctype>

#include "engine/services/text.h"
#include "engine/show/mesh.h"

namespace engine {
namespace {

using Words = std::vector<std::string_view>;

// An arm or a leg: its upper and lower half, and the hand or foot. The joints may have given the bones their
// names.
struct LimbWords {
    std::size_t first;
    Words upper, lower, end;
};
const LimbWords kLimbWords[] = {
    {Limb::Arm,
     {"arm", "shldr"},
     {"forearm", "lowerarm", "lowarm", "elbow"},
     {kHandWords.begin(), kHandWords.end()}},
    {Limb::Leg, {"leg", "thigh"}, {"shin", "calf", "knee", "lowerleg", "lowleg"}, {"foot", "ankle"}}};

class LimbFinder {
public:
    explicit LimbFinder(const Mesh& figure) : figure_(figure), parts_(figure.parts), moves_(parts_.size()) {
        for (const int part : figure.partOf) moves_[std::size_t(part)] = true;
        for (std::size_t part = parts_.size(); part-- > 1;)
            if (moves_[part]) moves_[Above(part)] = true;
        for (const Mesh::Part& part : parts_) {
            const std::vector<std::string> words = WordsOf(part.name);
            names_.push_back({SideOf(words), ""});
            for (const std::string& word : words) names_.back().letters += word;
        }
        if (figure.partOf.empty())  // helpers such as "elbowIK.L" hang on no arm
            for (std::size_t part = 1; part < parts_.size(); ++part)
                moves_[part] = !names_[part].side.empty() && names_[part].side == names_[Above(part)].side;
    }

    FigureLimbs Find() const {
        FigureLimbs limbs;
        auto& found = limbs.parts;
        found[Limb::Head] = First({"head"}, "", 0);
        if (!found[Limb::Head]) found[Limb::Head] = First({"neck"}, "", 0);
        for (const auto& [side, offset] : {std::pair("left", std::size_t(0)), {"right", Limb::ToRight}})
            for (const LimbWords& words : kLimbWords) {
                auto* limb = &found[words.first + offset];
                std::size_t lower = First(words.lower, side, 0), end = First(words.end, side, lower);
                if (!end) end = First(words.end, side, 0);  // feet may follow the legs without being fixed to them
                if (!lower && names_[Above(end)].side == side) lower = Above(end);
                std::size_t upper = 0;
                for (std::size_t part = Above(lower); part; part = Above(part))
                    if (names_[part].side == side && (!upper || Has(part, words.upper, side))) upper = part;
                limb[0] = upper, limb[1] = lower, limb[2] = end;
            }
        // The chest carries both arms, but no leg. The hips carry all of them.
        for (std::size_t part = found[Limb::Arm]; part; part = Above(part)) {
            if (!IsBelow(found[Limb::Arm + Limb::ToRight], part)) continue;
            const int legs = IsBelow(found[Limb::Leg], part) + IsBelow(found[Limb::Leg + Limb::ToRight], part);
            if (legs == 0) found[Limb::Chest] = part;
            if (legs == 2 && !found[Limb::Hips]) found[Limb::Hips] = part;
        }
        for (std::size_t i = 0; i < kLimbs.size(); ++i)
            limbs.joints[i] = found[i] ? parts_[found[i]].joint : MiddleOf(found[kLimbs[i].above]);
        limbs.joints[Limb::Hips] = (limbs.joints[Limb::Leg] + limbs.joints[Limb::Leg + Limb::ToRight]) / 2.0f;
        return limbs;
    }

private:
    // A forearm without a hand still shows where it points.
    Vec3 MiddleOf(std::size_t part) const {
        Vec3 sum = parts_[part].joint;
        float count = 1;
        for (std::size_t i = 0; i < figure_.partOf.size(); ++i)
            if (figure_.partOf[i] == int(part)) sum += figure_.vertices[i], ++count;
        return sum / count;
    }
    std::size_t Above(std::size_t part) const { return std::size_t(std::max(parts_[part].above, 0)); }
    bool IsBelow(std::size_t part, std::size_t above) const {
        while (part > above) part = Above(part);
        return part == above;
    }
    bool Has(std::size_t part, const Words& words, std::string_view side) const {
        const Name& name = names_[part];
        return name.side == side && std::ranges::any_of(words, [&](std::string_view word) {
                   return name.letters.find(word) != word.npos;
               });
    }
    // Returns the first part below `above` with one of these words in its name. Parts that move vertices come
    // first, because the others may only help the artist to move them.
    std::size_t First(const Words& words, std::string_view side, std::size_t above) const {
        for (const bool moves : {true, false})
            for (std::size_t part = 1; part < parts_.size(); ++part)
                if (moves_[part] == moves && IsBelow(part, above) && Has(part, words, side)) return part;
        return 0;
    }

    const Mesh& figure_;
    const std::vector<Mesh::Part>& parts_;
    std::vector<bool> moves_;  // vertices, also those of the parts below
    struct Name {
        std::string_view side;
        std::string letters;
    };
    std::vector<Name> names_;
};

}  // namespace

std::vector<std::string> WordsOf(std::string_view name) {
    std::vector<std::string> words(1);
    const auto is = [&](std::size_t i, int (*kind)(int)) {
        return i < name.size() && kind(static_cast<unsigned char>(name[i]));
    };
    for (std::size_t i = 0; i < name.size(); ++i) {
        const bool begins = is(i, std::isupper) && (i == 0 || !is(i - 1, std::isupper) || is(i + 1, std::islower));
        if (begins || !is(i, std::isalpha)) words.emplace_back();
        if (is(i, std::isalpha)) words.back() += name[i];
    }
    for (std::string& word : words) word = ToLower(word);
    std::erase(words, "");
    return words;
}

std::string_view SideOf(const std::vector<std::string>& words) {
    std::string_view side;
    for (const std::string& word : words)
        for (const std::string_view name : {"left", "right"})  // may be joined to another word, as in "Righthand"
            if (word == name.substr(0, 1) || word.find(name) != word.npos) side = name;
    return side;
}

FigureLimbs FindLimbs(const Mesh& figure) { return LimbFinder(figure).Find(); }

std::vector<std::string> MissingOf(const FigureLimbs& limbs) {
    std::vector<std::string> missing;
    for (const std::size_t upper : {Limb::Arm, Limb::Leg, Limb::Arm + Limb::ToRight, Limb::Leg + Limb::ToRight})
        if (!limbs.parts[upper]) missing.emplace_back(kLimbs[limbs.parts[upper + 1] ? upper : upper + 1].name);
    return missing;
}

}  // namespace engine
