#include "engine/screen/shown_scene.h"

#include <algorithm>
#include <bit>
#include <unordered_map>

#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/screen/frame_data.h"
#include "engine/screen/json_text.h"
#include "engine/screen/shown_assets.h"
#include "engine/services/text.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "engine/show/motion.h"
#include "engine/show/renderer.h"
#include "engine/show/weapon_trail.h"

namespace engine {
namespace {

struct Pose {
    Vec3 at{0};
    Quat turn{1, 0, 0, 0};
    Vec3 scale{1};

    // Returns this pose as seen from the other one.
    Pose From(const Pose& other) const {
        const Quat back = glm::conjugate(other.turn);
        const Vec3 size = glm::max(glm::abs(other.scale), Vec3(1e-6f));
        return {back * (at - other.at) / size, back * turn, scale / size};
    }
};

// Whatever decides about the look of a piece. While it stays the same, the text about it does, too.
struct Inputs {
    // Kept alive, because a new asset at the address of an old one would get the old look.
    std::array<std::shared_ptr<const Shared>, 4> assets;
    std::array<std::uint32_t, 6> numbers{};
    std::array<float, 20> values{};
    bool operator==(const Inputs&) const = default;
};

// A place on a part of another piece, such as the hand that holds a sword.
struct Hold {
    Ref<Component> carrier;
    std::string part;
};

struct Piece {
    std::uint32_t id = 0;
    Component* component = nullptr;
    // Null unless the component is of this class.
    Renderer* renderer = nullptr;
    ParticleSystem* particles = nullptr;
    WeaponTrail* blade = nullptr;
    Light* light = nullptr;
    Collider* collider = nullptr;

    std::size_t ancestors = 0;  // a hash of the nodes above, for which the next two were found; 0: find them again
    Ref<ClipPlayer> player;
    Hold hold;

    Inputs inputs;
    LookText look;
    std::vector<Ref<Renderer>> plain;  // of a collider: the renderers that it stands in for while none has a mesh
    int unexamined = 0;                // frames until `plain` and `isScenery` are found again
    bool isScenery = false;            // a solid collider without a renderer, such as a wall
    std::shared_ptr<Mesh> shape;

    // In this frame:
    Pose pose;
    std::uint64_t frame = 0;
};

struct Pieces {
    std::unordered_map<const Component*, Piece> all;
    std::uint32_t lastId = 0;
};
Pieces& ThePieces() {
    static auto& pieces = *new Pieces;
    return pieces;
}

Pose PoseOf(const Node& node) {
    Pose pose;
    node.GetPose(pose.at, pose.turn, pose.scale);
    return pose;
}

// The page's coordinates are right-handed: its z axis points the other way.
void Put(const Pose& pose, float time, std::array<float, 11>& place) {
    place = {pose.at.x,   pose.at.y,    -pose.at.z,   -pose.turn.x, -pose.turn.y, pose.turn.z,
             pose.turn.w, pose.scale.x, pose.scale.y, pose.scale.z, time};
}

// ---- figures and the things that they hold

// A rider's skeleton hangs on the mount, but is still the rider's.
bool IsBoneOf(const Renderer& body, const Node& node) {
    if (const auto* skinned = dynamic_cast<const SkinnedRenderer*>(&body); skinned && skinned->rootBone)
        return node.IsBelow(skinned->rootBone.Get());
    return node.Owner()->GetAbove<ClipPlayer>(true) == body.object()->GetAbove<ClipPlayer>();
}

// Finds the nearest node above that a figure holds.
Hold FindHold(const Node& node) {
    const Node* outermost = nullptr;  // the figure that carries all others
    for (const Node* n = node.Parent(); n; n = n->Parent())
        if (n->Get<ClipPlayer>()) outermost = n;
    if (!outermost) return {};
    const auto bodies = outermost->Owner()->AllBelow<Renderer>(SceneObject::Which::All);
    for (const Node* n = &node; n != outermost; n = n->Parent())
        for (const auto& body : bodies) {
            if (!body->mesh || !IsBoneOf(*body, *n)) continue;
            for (const auto& part : body->mesh->parts)
                if (std::ranges::find(part.holds, n->Name()) != part.holds.end()) return {body.Get(), part.name};
        }
    return {};
}

void Relate(Piece& piece, const Node& node) {
    std::size_t ancestors = 0;
    for (const Node* n = &node; n; n = n->Parent()) ancestors = ancestors * 31 + std::hash<const Node*>()(n);
    if (ancestors == piece.ancestors) return;
    piece.ancestors = ancestors;
    piece.player = piece.component->object()->GetAbove<ClipPlayer>();
    piece.hold = FindHold(node);
    if (piece.hold.carrier.Get() == piece.component) piece.hold = {};
}

bool HoldsThings(const Renderer& renderer) {
    return renderer.mesh &&
           std::ranges::any_of(renderer.mesh->parts, [](auto& part) { return !part.holds.empty(); });
}

// Called when a figure gets or loses its clip player, and for its new mesh, whose nodes may hold pieces that were
// there before.
void RelateAgain(const Node& figure) {
    for (auto& [component, piece] : ThePieces().all)
        if (piece.ancestors && component->node()->IsBelow(&figure)) piece.ancestors = 0;
}

const Piece* CarrierOf(const Piece& piece) {
    const auto& all = ThePieces().all;
    const auto found = all.find(piece.hold.carrier.Get());
    return found != all.end() && found->second.frame == piece.frame ? &found->second : nullptr;
}

// ---- looks

struct Paint {
    Color tint{1, 1, 1, 1}, light{0, 0, 0, 0};
    bool additive = false;
};

Color ColorOf(const Properties& values, const std::string& name, Color missing) {
    const Value* value = name.empty() ? nullptr : values.Find(name);
    if (!value) return missing;
    if (Convert<Color>::Match(*value) != Fit::No) return value->As<Color>();
    if (Convert<Vec4>::Match(*value) == Fit::No) return missing;
    const Vec4 v = value->As<Vec4>();
    return {v.x, v.y, v.z, v.w};
}

Paint PaintOf(const Renderer& renderer) {
    Paint paint;
    const Material* material = renderer.materials.empty() ? nullptr : renderer.materials[0].get();
    if (!material) return paint;
    static const Shader kPlain;
    const Shader& shader = material->shader ? *material->shader : kPlain;
    paint.tint = ColorOf(renderer.properties, shader.tint, ColorOf(*material, shader.tint, paint.tint));
    if (material->Has(shader.opacity)) paint.tint.a *= material->GetFloat(shader.opacity);
    paint.light = ColorOf(*material, shader.light, paint.light);
    paint.additive = shader.additive;
    return paint;
}

void AddPaint(JsonText& text, const Paint& paint) {
    text.Add("color", {paint.tint.r, paint.tint.g, paint.tint.b, paint.tint.a});
    if (paint.light.r + paint.light.g + paint.light.b > 0)
        text.Add("glow", {paint.light.r, paint.light.g, paint.light.b});
    if (paint.additive) text.Add("additive", true);
}

class Walk {
public:
    Walk(std::uint32_t layers, FrameData& frame) : layers_(layers), frame_(frame) {}

    void Run() {
        const std::uint64_t number = Clock::FrameNumber();
        for (auto& [component, piece] : ThePieces().all) {
            const SceneObject& object = *component->object();
            piece.frame = 0;
            if (!(layers_ & LayerBit(object.layer)) || object.Leaving() || !IsShown(piece)) continue;
            piece.pose = PoseOf(*NodeOf(piece));
            if (piece.pose.scale.x == 0 && piece.pose.scale.y == 0) continue;
            piece.frame = number;
            Relate(piece, *NodeOf(piece));
        }
        for (auto& [component, piece] : ThePieces().all)
            if (piece.frame == number) Add(piece);
    }

private:
    static const Node* NodeOf(const Piece& piece) {
        if (piece.blade) return piece.blade->base.Get();
        const auto* skinned = dynamic_cast<const SkinnedRenderer*>(piece.renderer);
        return skinned && skinned->rootBone ? skinned->rootBone.Get() : piece.component->node();
    }

    static bool IsShown(Piece& piece) {
        if (piece.renderer) {
            if (!piece.renderer->visible) return false;
            return piece.renderer->mesh || dynamic_cast<LineRenderer*>(piece.renderer) ||
                   dynamic_cast<TrailRenderer*>(piece.renderer);
        }
        if (piece.blade) return piece.blade->base && piece.blade->tip;
        return !piece.collider || StandsIn(piece);
    }

    // Returns whether the collider is drawn, because nothing else shows what is there.
    static bool StandsIn(Piece& piece) {
        if (piece.unexamined-- == 0) Examine(piece);
        bool isShown = piece.isScenery;
        for (const auto& renderer : piece.plain) {
            if (renderer && renderer->mesh) return false;
            isShown = isShown || (renderer && renderer->visible && renderer->ActiveAndEnabled());
        }
        return isShown;
    }
    static void Examine(Piece& piece) {
        constexpr int kFewest = 30;                            // the model may arrive later, or get a mesh
        piece.unexamined = kFewest + int(piece.id % kFewest);  // not all colliders in the same frame
        piece.plain.clear();
        const SceneObject& object = *piece.collider->object();
        const auto below = object.AllBelow<Renderer>(SceneObject::Which::All);
        for (const auto& renderer : below)
            if ((dynamic_cast<MeshRenderer*>(renderer.Get()) || dynamic_cast<SkinnedRenderer*>(renderer.Get())) &&
                renderer->object()->GetAbove<Collider>() == piece.collider)
                piece.plain.push_back(renderer);
        const auto components = object.Components();
        piece.isScenery = below.empty() && !piece.collider->isTrigger && !object.GetAbove<Renderer>() &&
                          std::ranges::all_of(components, [](const auto& component) {
                              return dynamic_cast<Collider*>(component.Get());
                          });
    }

    void Add(Piece& piece) {
        const Piece* carrier = CarrierOf(piece);
        ShownPiece shown;
        shown.id = piece.id;
        const Moment moment = MomentOf(piece, carrier);
        Inputs inputs;
        inputs.numbers = {std::uint32_t(piece.component->object()->layer), carrier ? carrier->id : 0};
        if (piece.particles)
            LookAt(*piece.particles, inputs);
        else if (piece.light)
            inputs.values = {piece.light->color.r, piece.light->color.g, piece.light->color.b,
                             piece.light->intensity};
        else if (piece.blade)
            LookAt(*piece.blade, inputs);
        else
            LookAtMesh(piece, moment, inputs);
        if (!piece.look || inputs != piece.inputs) {
            const bool hasNewMesh = piece.renderer && inputs.assets[0] != piece.inputs.assets[0];
            if (hasNewMesh && piece.player && (piece.look || HoldsThings(*piece.renderer)))
                RelateAgain(*piece.player->node());
            piece.inputs = std::move(inputs);
            piece.look = Describe(piece, carrier, moment);
        }
        shown.look = piece.look;
        Put(carrier ? piece.pose.From(carrier->pose) : piece.pose, moment.time, shown.place);
        frame_.pieces.push_back(std::move(shown));
    }

    static void LookAt(const ParticleSystem& p, Inputs& inputs) {
        inputs.numbers[2] = p.IsPlaying() && p.emission;
        inputs.values = {p.duration,      float(p.looping),  p.rate,
                         p.burst,         p.spread,          p.radius,
                         p.startSize,     p.endSize,         p.startSpeed * p.simulationSpeed,
                         p.startLifetime, p.gravity,         p.startColor.r,
                         p.startColor.g,  p.startColor.b,    p.startColor.a,
                         p.endColor.r,    p.endColor.g,      p.endColor.b,
                         p.endColor.a,    float(p.started())};
    }
    static void LookAt(const WeaponTrail& trail, Inputs& inputs) {
        const Vec3 tip = trail.base->ToLocal(trail.tip->position());
        inputs.numbers[2] = trail.emit;
        inputs.values = {tip.x, tip.y, tip.z, trail.lifeTime};
    }

    struct Moment {
        std::shared_ptr<const Motion> motion;
        float time = 0;  // 0 to 1
    };
    // Returns which motion the mesh shows, and how far it is.
    static Moment MomentOf(const Piece& piece, const Piece* carrier) {
        const Mesh* mesh = piece.renderer ? piece.renderer->mesh.get() : nullptr;
        if (mesh && mesh->snapshot.mesh) return {mesh->snapshot.motion, mesh->snapshot.time};
        const ClipPlayer* player = piece.player.Get();
        // A sword moves with the hand that carries it, not by the clip of the whole figure or of its mount.
        for (; carrier; carrier = CarrierOf(*carrier))
            if (player == carrier->player.Get()) return {};
        if (!player) return {};
        const ClipPlayer::Pose pose = player->pose();
        return {pose.clip ? pose.clip->motion : nullptr, pose.share};
    }

    static void LookAtMesh(const Piece& piece, const Moment& moment, Inputs& inputs) {
        inputs.assets[3] = moment.motion;
        if (!piece.renderer) {
            inputs.numbers[2] = piece.isScenery;
            return;
        }
        const Renderer& renderer = *piece.renderer;
        const bool isSnapshot = renderer.mesh && renderer.mesh->snapshot.mesh;
        inputs.assets[0] = isSnapshot ? renderer.mesh->snapshot.mesh : renderer.mesh;
        if (const auto& material = renderer.materials.empty() ? nullptr : renderer.materials[0]) {
            inputs.assets[1] = material;
            inputs.assets[2] = material->shader;
            inputs.numbers[2] = material->changes();
        }
        inputs.numbers[3] = renderer.properties.changes();
        inputs.numbers[4] = std::uint32_t(renderer.sortingOrder);
        if (const auto* line = dynamic_cast<const LineRenderer*>(&renderer)) {
            for (const Vec3& at : line->positions)
                for (int i = 0; i < 3; ++i)
                    inputs.numbers[5] = inputs.numbers[5] * 31 + std::bit_cast<std::uint32_t>(at[i]);
            inputs.values = {line->startWidth, line->endWidth};
        } else if (const auto* trail = dynamic_cast<const TrailRenderer*>(&renderer)) {
            inputs.values = {trail->startWidth, trail->time};
        }
    }

    LookText Describe(Piece& piece, const Piece* carrier, const Moment& moment) {
        JsonText text;
        text.Add("layer", piece.component->object()->layer);
        if (carrier) text.AddRaw("on", Format("[{0},{1}]", carrier->id, Json(piece.hold.part).Dump()));
        const auto& v = piece.inputs.values;
        if (const Light* light = piece.light) {
            const Color& c = light->color;
            text.Add("kind", "light")
                .Add("color", {c.r * light->intensity, c.g * light->intensity, c.b * light->intensity});
        } else if (piece.blade) {
            text.Add("kind", "ribbon").Add("ends", {0, 0, 0, v[0], v[1], -v[2]});
            text.Add("life", v[3])
                .Add("color", {0.85f, 0.93f, 1, 0.5f})
                .Add("emits", piece.inputs.numbers[2] != 0);
        } else if (const ParticleSystem* p = piece.particles) {
            text.Add("kind", "particles")
                .Add("playing", piece.inputs.numbers[2] != 0)
                .AddRaw("started", std::to_string(p->started()));
            text.Add("duration", p->duration)
                .Add("looping", p->looping)
                .Add("rate", p->rate)
                .Add("burst", p->burst);
            text.Add("spread", p->spread).Add("radius", p->radius).Add("glow", p->glow).Add("gravity", p->gravity);
            text.Add("size", p->startSize).Add("endSize", p->endSize).Add("life", p->startLifetime);
            text.Add("speed", p->startSpeed * p->simulationSpeed);
            const Color &from = p->startColor, &to = p->endColor;
            text.Add("color", {from.r, from.g, from.b, from.a}).Add("endColor", {to.r, to.g, to.b, to.a});
        } else if (piece.collider) {
            DescribePlain(piece, text);
        } else {
            Describe(*piece.renderer, moment, text);
        }
        return text.Finish();
    }

    static void Describe(const Renderer& renderer, const Moment& moment, JsonText& text) {
        const Paint paint = PaintOf(renderer);
        if (const auto* line = dynamic_cast<const LineRenderer*>(&renderer)) {
            std::vector<float> points;
            for (const Vec3& at : line->positions) points.insert(points.end(), {at.x, at.y, -at.z});
            text.Add("kind", "line").AddList("points", points).Add("widths", {line->startWidth, line->endWidth});
        } else if (const auto* trail = dynamic_cast<const TrailRenderer*>(&renderer)) {
            const float half = trail->startWidth / 2;
            text.Add("kind", "ribbon")
                .Add("ends", {0, -half, 0, 0, half, 0})
                .Add("life", trail->time)
                .Add("emits", true);
        } else {
            const auto& snapshot = renderer.mesh->snapshot;
            text.Add("kind", "mesh").Add("mesh", ShownAssets::IdOf(snapshot.mesh ? snapshot.mesh : renderer.mesh));
            if (moment.motion) text.Add("motion", ShownAssets::IdOf(moment.motion));
            if (renderer.sortingOrder) text.Add("order", renderer.sortingOrder);
        }
        AddPaint(text, paint);
    }

    void DescribePlain(Piece& piece, JsonText& text) {
        if (!piece.shape) piece.shape = ShapeOf(*piece.collider);
        text.Add("kind", "mesh").Add("mesh", ShownAssets::IdOf(piece.shape));
        const std::string& name = piece.collider->object()->name;
        if (!piece.isScenery) text.Add("label", name.substr(0, name.find(kCopySuffix)));
    }
    static std::shared_ptr<Mesh> ShapeOf(const Collider& collider) {
        constexpr double kWidest = 500;
        auto mesh = std::make_shared<Mesh>();
        collider.EachTriangle({glm::dvec3(-kWidest), glm::dvec3(kWidest)}, [&](const Triangle& triangle) {
            const Vec3 a(triangle[0]), b(triangle[1]), c(triangle[2]);
            for (const Vec3& corner : {a, b, c}) {
                mesh->triangles.push_back(int(mesh->vertices.size()));
                mesh->vertices.push_back(corner);
                mesh->normals.push_back(Normalized(Cross(b - a, c - a)));
                mesh->colors.push_back({0.62f, 0.66f, 0.62f, 1});
            }
        });
        return mesh;
    }

    std::uint32_t layers_;
    FrameData& frame_;
};

}  // namespace

void ShownScene::Set(Component& component, bool here) {
    if (dynamic_cast<ClipPlayer*>(&component)) return RelateAgain(*component.node());
    auto& pieces = ThePieces();
    if (!here) {
        pieces.all.erase(&component);
        return;
    }
    Piece& piece = pieces.all[&component] = {};
    piece.id = ++pieces.lastId;
    piece.component = &component;
    piece.renderer = dynamic_cast<Renderer*>(&component);
    piece.particles = dynamic_cast<ParticleSystem*>(&component);
    piece.blade = dynamic_cast<WeaponTrail*>(&component);
    piece.light = dynamic_cast<Light*>(&component);
    piece.collider = dynamic_cast<Collider*>(&component);
}

void ShownScene::AddTo(FrameData& frame, std::uint32_t layers) {
    frame.pieces.reserve(ThePieces().all.size());
    Walk(layers, frame).Run();
}

std::optional<int> ShownScene::TopOrder(std::uint32_t layers) {
    std::optional<int> top;
    for (const auto& [component, piece] : ThePieces().all) {
        const SceneObject& object = *component->object();
        if (piece.frame != Clock::FrameNumber() || piece.light || piece.collider) continue;
        if (!(layers & LayerBit(object.layer))) continue;
        const Renderer* renderer = piece.renderer ? piece.renderer : object.Get<Renderer>();
        const int order = renderer ? renderer->sortingOrder : 0;
        top = std::max(top.value_or(order), order);
    }
    return top;
}

void ShownScene::Forget() {
    for (auto& [component, piece] : ThePieces().all) Set(*piece.component, true);
}

}  // namespace engine
