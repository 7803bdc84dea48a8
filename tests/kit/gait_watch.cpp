#include "kit/gait_watch.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "core/common_tools.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"

namespace kit {
namespace {
constexpr double kEvery = 0.1;
constexpr int kTimes = 5;  // a change of the clip or a landing may take a few looks
}  // namespace

engine::Ref<GaitWatch> GaitWatch::Begin() {
    engine::SceneObject* object = engine::NewObject("GaitWatch");
    engine::Persist(object);
    return object->Add<GaitWatch>();
}

std::string GaitWatch::Faults() const {
    std::string lines;
    for (const auto& [fault, first] : faults_) lines += fault + first + "\n";
    return lines;
}

void GaitWatch::OnBegin() { CallEvery<&GaitWatch::Look>(0, kEvery); }

void GaitWatch::Look() {
    std::map<int, Model> now;
    engine::EachComponent([&](engine::Component& component) {
        const auto* mesh = dynamic_cast<engine::SkinnedRenderer*>(&component);
        auto* clips = mesh && mesh->enabled() ? mesh->object()->GetAbove<engine::ClipPlayer>() : nullptr;
        if (!clips) return;
        const int id = clips->object()->InstanceId();
        const auto before = models_.find(id);
        Model& model = now[id];
        model.at = clips->node()->position();
        if (before == models_.end()) return;
        model.fault = FaultOf(*clips, VRN_BaseTool::GetDistanceInXZ(model.at, before->second.at));
        model.times = model.fault == before->second.fault ? before->second.times + 1 : 0;
        if (model.fault.empty() || model.times < kTimes) return;
        faults_.try_emplace(clips->object()->name + model.fault,
                            engine::Format(" after {0} s at ({1}, {2}, {3})", int(engine::Clock::RealTime()),
                                           model.at.x, model.at.y, model.at.z));
    });
    models_ = std::move(now);
}

// `metres`: how far the model has come over the ground since the last look.
std::string GaitWatch::FaultOf(engine::ClipPlayer& clips, float metres) {
    std::string clip;
    for (const auto& each : clips.Each())
        if (clips.IsPlaying(each->name)) clip = each->name;
    const auto* actor = clips.Get<CActorObject>();
    const bool isDead = actor && actor->IsDeath();
    const bool stands = clip.find("stand") != clip.npos || clip == "idle";
    const bool runs = clip.find("run") != clip.npos;
    const engine::Vec3 at = clips.node()->position();
    if (clip.empty() && !isDead) return " is stiff";
    if (stands && metres > 0.05) return " glides";
    if (runs && metres < 0.01) return " runs on the spot";
    if (actor && (stands || runs || isDead) && at.y > CommonTools::FindGround(at).value_or(at.y) + 0.3)
        return " hangs in the air";
    return "";
}

}  // namespace kit
