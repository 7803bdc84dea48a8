/*
 * Shows, hides, tags, layers and moves nodes of the scene tree, and measures the height of the
 * ground. A node can be hidden in several independent ways: its object is deactivated, its scale
 * becomes 0, its local z goes to a far depth, or its canvas group turns transparent. Whoever hides
 * a node in one way has to show it again in the same way. No state is kept here; the nodes and
 * objects themselves carry it.
 */
#include "core/common_tools.h"
#include "engine/interface/canvas_group.h"
#include "engine/physics/physics.h"
#include "engine/show/tween.h"

namespace {

void SetLocalZ(engine::Node* node, float z) {
    if (!node) return;
    engine::Vec3 position = node->localPosition();
    node->SetLocalPosition({position.x, position.y, z});
}
// Doubles as the mark of a hidden node: `IsRenderActive` compares z with exactly this value, so
// any other depth counts as shown.
constexpr float kHiddenDepth = -100000;

}  // namespace

void CommonTools::CleanUpChild(Node* parent) {
    if (!parent) return;
    for (const auto& child : parent->Children()) engine::Destroy(child->Owner());
}

void CommonTools::HideChild(Node* parent) {
    if (!parent) return;
    for (const auto& child : parent->Children())
        if (child) child->Owner()->SetActive(false);
}

// ---- shown and hidden

void CommonTools::SetActiveEx(SceneObject* go, bool flag) {
    if (go) go->SetActive(flag);
}

void CommonTools::SetActiveEx(Node* tf, bool active) {
    // Showing sets the scale to 1 on each axis, so a node that had another scale before doesn't
    // get it back.
    if (tf) tf->SetLocalScale(Vec3(active ? 1.0f : 0.0f));
}

// The depth before hiding isn't stored: a node at z = 5 that is hidden and shown again ends at z =
// 0.
void CommonTools::SetRenderActive(Node* tran, bool flag) { SetLocalZ(tran, flag ? 0 : kHiddenDepth); }

void CommonTools::SetSubRenderActive(Node* tran, bool flag) {
    SetRenderActive(tran, flag);
    if (auto* group = tran ? tran->Get<engine::CanvasGroup>() : nullptr) group->alpha = flag ? 1 : 0;
}

// Looks at the node's own depth only, so a node below a hidden parent still counts as shown.
bool CommonTools::IsRenderActive(const Node* tran) { return tran && tran->localPosition().z != kHiddenDepth; }

void CommonTools::LocalPosZToZero(Node* tf) { SetLocalZ(tf, 0); }

engine::CanvasGroup* CommonTools::AddCanvasGroup(SceneObject* go) {
    return GetARequiredComponent<engine::CanvasGroup>(go);
}

engine::CanvasGroup* CommonTools::SetCanvasGroupState(SceneObject* go, bool isVisible, bool isClick) {
    engine::CanvasGroup* group = AddCanvasGroup(go);
    if (!group) return nullptr;
    group->alpha = isVisible ? 1 : 0;
    // Independent of `isVisible`: a fully transparent group still catches clicks when `isClick` is
    // true.
    group->blocksRaycasts = isClick;
    return group;
}

// ---- layers and tags

void CommonTools::SetLayer(SceneObject* go, int layer) {
    if (go) go->node()->EachBelow([&](Node& node) { node.Owner()->layer = layer; });
}

void CommonTools::SetLayer(SceneObject* go, int layer, const std::set<std::string>& nodes) {
    if (!go || nodes.empty()) return;
    const int effectLayer = engine::LayerOf("effect");
    go->node()->EachBelow([&](Node& node) {
        SceneObject& object = *node.Owner();
        if (nodes.contains(object.name)) object.layer = layer;
        // Comes second, so it wins over `nodes`: an object "Effect_fire" ends in "effect" even
        // when `nodes` names it.
        if (object.name.find("Effect_") != std::string::npos) object.layer = effectLayer;
    });
}

void CommonTools::SetlayerUI(SceneObject* go, bool v) { SetLayer(go, engine::LayerOf(v ? "UI" : "outui")); }

bool CommonTools::IsUIActive(const Node* tran) { return tran && tran->Owner()->layer != engine::LayerOf("outui"); }

void CommonTools::SetTag(SceneObject* go, const std::string& tag) {
    if (go) go->tag = tag;
}

void CommonTools::SetTagActive(SceneObject* go, const std::string& tag, bool bActive) {
    if (!go) return;
    go->node()->EachBelow([&](Node& node) {
        if (node.Owner()->tag == tag) node.Owner()->SetActive(bActive);
    });
}

void CommonTools::MoveFromTo(Node* tran, Vec3 from, Vec3 to, float time) {
    if (!tran) return;
    // The tween receives only the target, so the node has to stand at `from` before it begins.
    tran->SetPosition(from);
    engine::TweenPosition::Begin(tran->Owner(), time, to, true);
}

std::optional<float> CommonTools::FindGround(Vec3 position) {
    // The ray falls from height 10000 and ignores `position.y`: for (3, 50, 7) it starts at (3,
    // 10000, 7).
    const auto hit = engine::Physics::Raycast({position.x, 10000, position.z}, {0, -1, 0},
                                              engine::Physics::kEndless, engine::LayerMask({"ground"}));
    return hit ? std::optional(hit->point.y) : std::nullopt;
}
