#include "combat/curve_motion.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "core/log_mgr.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"

using engine::Vec3;

// ---- the curves stored with the model

const CurveData* AnimationCurveData::GetCurveData(const std::string& strAnimationName) const {
    for (const auto& data : m_listCurveData)
        if (data && data->strAnimationName == strAnimationName) return data.get();
    return nullptr;
}

void AnimationCurveData::AddCurveData(std::shared_ptr<CurveData> data) {
    if (data && !GetCurveData(data->strAnimationName)) m_listCurveData.push_back(std::move(data));
}

void AnimationCurveData::Describe(engine::Class<AnimationCurveData>& c) {
    c.Name("AnimationCurveData").Base<engine::Component>();
    MEMBERS(c, Template, m_listCurveData);
    MEMBERS(c, Method, AddCurveData, Clear);
}

// ---- the path in the world

namespace {

constexpr const char* kAxes[] = {"m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z"};

// Returns the keys of each axis of the root's position. Other curves of the clip don't matter.
std::array<std::vector<engine::CurveKey>, 3> RootKeys(const CurveData& clip) {
    std::array<std::vector<engine::CurveKey>, 3> keys;
    for (const auto& curve : clip.curve) {
        if (!curve) continue;
        for (int axis = 0; axis < 3; ++axis) {
            if (curve->propertyName.find(kAxes[axis]) == std::string::npos) continue;
            const auto& added = curve->curve.Keys();
            keys[axis].insert(keys[axis].end(), added.begin(), added.end());
            break;
        }
    }
    return keys;
}

// A key of all three axes: a point of the path, and the velocities with which the path arrives there and leaves.
struct PathKey {
    Vec3 point, in, out;
};

std::vector<PathKey> PathOf(const std::array<std::vector<engine::CurveKey>, 3>& keys) {
    std::vector<PathKey> path(keys[0].size());
    // An axis that jumps has an infinite tangent. Between equal values it just rests, and must not stop the
    // others.
    const auto tangent = [](float value, float change) {
        return change == 0 && !std::isfinite(value) ? 0 : value;
    };
    for (int axis = 0; axis < 3; ++axis)
        for (std::size_t i = 0; i < path.size(); ++i) {
            const auto& own = keys[axis];
            const float before = own[i > 0 ? i - 1 : i].value, after = own[i + 1 < path.size() ? i + 1 : i].value;
            path[i].point[axis] = own[i].value;
            path[i].in[axis] = tangent(own[i].inTangent, own[i].value - before);
            path[i].out[axis] = tangent(own[i].outTangent, after - own[i].value);
        }
    return path;
}

// Stretches the path to `distance`. The part up to the key `keyIndex` keeps its shape if it is shorter.
void Stretch(std::vector<PathKey>& path, int keyIndex, float distance) {
    const Vec3 start = path.front().point;
    const int last = int(path.size()) - 1;
    float length = engine::Distance(path.back().point, start);
    Vec3 lead{0};
    int fixed = -1;  // keys up to this one stay as authored
    if (keyIndex > 0 && keyIndex < last) {
        const Vec3 key = path[std::size_t(keyIndex)].point;
        const float leadLength = engine::Distance({key.x, start.y, key.z}, start);
        if (distance > leadLength) {
            lead = {key.x, 0, key.z};
            fixed = keyIndex;
            length -= leadLength;
            distance -= leadLength;
        }
    }
    const bool stretches = !engine::Approximately(length, 0) && distance / length > 0;
    const float factor = stretches ? distance / length : 1;
    // After a lead the height is doubled, as the data of the clips expects.
    const Vec3 scale{factor, fixed < 0 ? 1 : 2, factor};
    if (fixed >= 0) path[std::size_t(fixed)].out *= scale;
    for (int i = fixed + 1; i <= last; ++i) {
        PathKey& key = path[std::size_t(i)];
        key = {(key.point - lead) * scale + lead, key.in * scale, key.out * scale};
    }
}

// Smooths a stretched path: it may have a kink where the part that keeps its shape ends.
void Smooth(RootPath& path) {
    constexpr float kNearlyStraight = 0.3f;
    const std::size_t count = path[0].Keys().size();
    if (count <= 3) return;
    for (std::size_t i = 1; i + 1 < count; ++i) {
        const bool straight = std::ranges::all_of(path, [i](const engine::Curve& curve) {
            const auto& keys = curve.Keys();
            return std::abs(2 * keys[i].value - keys[i - 1].value - keys[i + 1].value) <= kNearlyStraight;
        });
        if (!straight) continue;
        for (engine::Curve& curve : path) curve.Smooth(i, 0.5f);
    }
}

}  // namespace

std::optional<RootPath> BuildRootPath(const CurveData& clip, Vec3 from, const engine::Quat& rotation, Vec3 to) {
    auto keys = RootKeys(clip);
    const std::size_t count = keys[0].size();
    if (count == 0 || keys[1].size() != count || keys[2].size() != count) return std::nullopt;
    std::vector<PathKey> points = PathOf(keys);
    Stretch(points, clip.keyIndex, engine::Distance(to, from));
    const engine::Quat turn = engine::FromTo(rotation * points.back().point, to - from) * rotation;
    for (std::size_t i = 0; i < count; ++i) {
        const Vec3 world = turn * points[i].point + from, in = turn * points[i].in, out = turn * points[i].out;
        for (int axis = 0; axis < 3; ++axis)
            keys[axis][i] = {keys[0][i].time, world[axis], in[axis], out[axis], keys[axis][i].mode};
    }
    RootPath path{engine::Curve(std::move(keys[0])), engine::Curve(std::move(keys[1])),
                  engine::Curve(std::move(keys[2]))};
    Smooth(path);
    return path;
}

// ---- moving along the path

namespace {
constexpr float kArrived = 0.01f;  // distance to the destination
}

void VRN_AnimationCurveBase::Init(engine::SceneObject* obj) {
    m_actor = obj ? obj->Get<CActorObject>() : nullptr;
    if (!m_actor) return LogMgr::LogError("Please Check m_actor:{0} : {0}", obj ? obj->name : "");
    m_animationCurveData = obj->Get<AnimationCurveData>();
}

bool VRN_AnimationCurveBase::StartMove(const std::string& clipName, Vec3 dstPos,
                                       const std::shared_ptr<VRN_CurveMoveParam>&, int uuid) {
    if (!MoveToPos(clipName, dstPos, false)) return false;
    m_MoveDestPos = dstPos;
    m_uuid = uuid;
    return true;
}

bool VRN_AnimationCurveBase::MoveToPos(const std::string& strClipName, Vec3 dstPos, bool) {
    m_needMove = false;
    // A move started on a dead actor would carry it away once it is revived.
    if (!m_actor || m_actor->IsDeath() || !m_animationCurveData) return false;
    const CurveData* clip = m_animationCurveData->GetCurveData(strClipName);
    if (!clip) {
        LogMgr::LogError("can't find {0} curve data", strClipName);
        return false;
    }
    const Vec3 from = m_actor->GetPosition();
    auto path = BuildRootPath(*clip, from, m_actor->node()->rotation(), dstPos);
    if (!path) {
        LogMgr::LogError("{0} have diffent key count", strClipName);
        return false;
    }
    path_ = std::move(*path);
    m_DeltaPos = Vec3(0);
    m_LastPos = from;
    // The move would end at once where the last numbered move has ended.
    if (engine::Distance(m_MoveDestPos, from) < kArrived) m_MoveDestPos = Vec3(0);
    m_beginTime = engine::Clock::Now();
    m_needMove = true;
    return true;
}

// Keeps the actor on the ground. The height of the path only says where to start looking for the ground.
void VRN_AnimationCurveBase::UpdateFrame() {
    if (!m_needMove || !m_actor) return;
    if (engine::Distance(m_MoveDestPos, m_LastPos) < kArrived) {
        m_needMove = false;
        return;
    }
    if (m_LastPos != Vec3(0)) m_DeltaPos += m_actor->GetPosition() - m_LastPos;
    m_LastPos = m_actor->GetPosition();
    const Vec3 point = GetPos(float(engine::Clock::Now() - m_beginTime)) + m_DeltaPos;
    const auto ground = VRN_BaseTool::GroundToWalkOn({point.x, m_LastPos.y, point.z}, point.y + 10);
    if (!ground) return;
    m_actor->SetPosition({point.x, *ground, point.z});
    m_LastPos = m_actor->GetPosition();
}

Vec3 VRN_AnimationCurveBase::GetPos(float curTime) const {
    return {path_[0].At(curTime), path_[1].At(curTime), path_[2].At(curTime)};
}

void VRN_AnimationCurveBase::SetExit(int uuid) {
    if (uuid == m_uuid) m_needMove = false;
}

void VRN_AnimationCurveBase::SetExit() { m_beginTime = 0; }

Vec3 VRN_AnimationCurveBase::GetCurveMoveEndPosition(const std::string& clipName) const {
    if (!m_actor || !m_animationCurveData) return Vec3(0);
    const CurveData* clip = m_animationCurveData->GetCurveData(clipName);
    if (!clip) {
        LogMgr::Log("can't find {0} curve data", clipName);
        return Vec3(0);
    }
    const auto keys = RootKeys(*clip);
    Vec3 end{0};
    for (int axis = 0; axis < 3; ++axis)
        if (!keys[axis].empty()) end[axis] = keys[axis].back().value;
    return m_actor->GetPosition() + m_actor->node()->rotation() * end;
}
