#include "engine/show/figure_motions.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/services/log.h"
#include "engine/services/text.h"
#include "engine/show/mesh.h"
#include "engine/show/model_file.h"
#include "engine/show/motion.h"

namespace engine {
namespace {

constexpr const char* kStand = "stand";

Motion::Track Constant(const std::string& part, Vec3 at) {
    return {part, {Curve({{0, at.x}}), Curve({{0, at.y}}), Curve({{0, at.z}})}};
}

// Returns whether most parts that the motion moves are among these. A few names, such as "Head", are the same in
// most figures. With so few, the arms would stay stretched out.
template <class Parts, class Name>
bool IsMadeFor(const Parts& parts, Name name, const Motion& motion) {
    std::set<std::string> moved;
    for (const auto tracks : {&Motion::turns, &Motion::moves, &Motion::sizes})
        for (const Motion::Track& track : motion.*tracks) moved.insert(track.part);
    moved.erase("");
    const auto found = std::ranges::count_if(
        moved, [&](const std::string& part) { return std::ranges::find(parts, part, name) != parts.end(); });
    return found > 0 && 2 * found >= std::ssize(moved);
}

// Some motions, such as a fall, also turn or move the whole mesh. Returns a motion in which a figure with other
// bones does only this, in the pose in which it stands. Null when the mesh stays as it is.
std::shared_ptr<const Motion> MoveWhole(const Motion& shared, const Motion& stand) {
    auto whole = std::make_shared<Motion>();
    whole->length = shared.length;
    whole->fade = shared.fade;
    bool changes = !shared.fade.Keys().empty();
    for (const auto tracks : {&Motion::turns, &Motion::moves, &Motion::sizes}) {
        for (const Motion::Track& track : shared.*tracks)
            if (track.part.empty()) (*whole.*tracks).push_back(track), changes = true;
        for (const Motion::Track& track : stand.*tracks)
            (*whole.*tracks).push_back(Constant(track.part, track.At(0)));
    }
    return changes ? whole : nullptr;
}

// A rider whose figure can't sit would stand on the saddle. Returns `stand` as low as the hips are in the shared
// motion.
std::shared_ptr<const Motion> Lowered(const std::shared_ptr<const Motion>& stand, const Motion& shared) {
    constexpr float kSeat = -0.3f;  // metres; steps and blows move the hips less
    const auto hips = std::ranges::find(shared.moves, "Hips", &Motion::Track::part);
    if (hips == shared.moves.end() || hips->At(0).y > kSeat) return stand;
    auto low = std::make_shared<Motion>(*stand);
    low->moves.push_back(Constant("", hips->At(0)));
    return low;
}

}  // namespace

FigureMotions::FigureMotions(std::shared_ptr<const ModelFile> file, const Mesh& figure, const Names& names)
    : file_(std::move(file)), bones_(figure) {
    for (const auto& [clip, animation] : names)
        if (file_->FindAnimation(animation)) names_[ToLower(clip)] = animation;
}

std::shared_ptr<const FigureMotions> FigureMotions::Borrow(const std::shared_ptr<const FigureMotions>& lender,
                                                           std::shared_ptr<const ModelFile> file,
                                                           const Mesh& figure) {
    const float growth = GrowthOf(lender->bones_.parts, figure.parts).value_or(0);
    if (std::abs(growth - 1) < 0.01f) return lender;
    const auto own = std::make_shared<FigureMotions>(std::move(file), figure, Names());
    own->lender_ = lender;
    return own;
}

const FigureMotions::Choice& FigureMotions::Of(const Clip& clip) const {
    const auto [found, isNew] = choices_.try_emplace({clip.name, clip.motion});
    if (isNew) found->second = Choose(clip);
    return found->second;
}

FigureMotions::Choice FigureMotions::Choose(const Clip& clip) const {
    const bool isPerson = MissingLimbs().empty();
    // Clothes follow the person who wears them, also when their joints are a little beside that person's.
    if (lender_ && !isPerson && lender_->MissingLimbs().empty()) return lender_->Of(clip);
    const bool isStretched = clip.wrap != ClipWrap::Loop;
    const bool isFromFile = clip.motion && clip.motion->isFromFile;
    const auto own = Find(clip.name);
    if (own && (!isFromFile || Lender().names_.contains(ToLower(clip.name)))) return {own, isStretched};
    if (isFromFile) return {clip.motion};
    const auto stand = Find(kStand);
    const bool isMissing = !Lender().file_->Animations().empty();
    const bool isForPeople = clip.motion && IsMadeFor(kLimbs, &Limb::name, *clip.motion);
    // Motions of people are made for forearms that point forward at rest.
    const Vec3 forearm = JointOf(Limb::Hand) - JointOf(Limb::Forearm);
    const bool restsAlike = !isPerson || !isForPeople || forearm.z > 0.9f * Length(forearm);
    if (clip.motion && restsAlike && IsMadeFor(bones_.parts, &Mesh::Part::name, *clip.motion))
        return {clip.motion};
    if (isPerson && (isForPeople || !stand))
        return {FitMotion(clip.motion ? *clip.motion : Motion(), bones_), true, isMissing && !isForPeople};
    if (!stand) return {clip.motion, true, isMissing};
    if (!clip.motion) return {stand, false, true};
    if (const auto whole = MoveWhole(*clip.motion, *stand)) return {whole};
    return {Lowered(stand, *clip.motion), false, true};
}

std::shared_ptr<const Motion> FigureMotions::Find(const std::string& clip) const {
    if (lender_) {
        const auto theirs = lender_->Find(clip);
        const auto [found, isNew] = fitted_.try_emplace(theirs);
        if (isNew && theirs) found->second = FitAnimation(theirs, lender_->bones_, bones_);
        return found->second;
    }
    const auto name = names_.find(ToLower(clip));
    const auto number = file_->FindAnimation(name == names_.end() ? clip : name->second);
    if (!number) return nullptr;
    const auto [found, isNew] = read_.try_emplace(file_->Animations()[*number]);
    const std::string& animation = found->first;
    if (isNew) try {
            found->second = file_->ReadMotion(animation, animation);
        } catch (const std::exception& error) {
            LogError(Format("{0}.glb, animation \"{1}\": {2}", file_->name, animation, error.what()));
        }
    return found->second;
}

Moment MomentOf(const Mesh* mesh, const ClipPlayer* player) {
    if (mesh && mesh->snapshot.mesh) return {mesh->snapshot.motion, mesh->snapshot.time};
    const ClipPlayer::Pose pose = player ? player->pose() : ClipPlayer::Pose();
    if (!pose.clip) return {nullptr, pose.share};
    if (!mesh || !mesh->motions) return {pose.clip->motion, pose.share};
    const FigureMotions::Choice& choice = mesh->motions->Of(*pose.clip);
    if (choice.isStretched) return {choice.motion, pose.share};
    return {choice.motion, float(std::fmod(pose.seconds / double(choice.motion->length), 1))};
}

}  // namespace engine
