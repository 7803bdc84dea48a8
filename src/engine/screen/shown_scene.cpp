/*
 * Turns the visible components of the scene into the pieces and motions that a frame sends to the
 * screen. What is remembered about a component hangs on its entry in the list of visible things,
 * so a look, a hold or a reach outlives the frame. A frame takes three passes: the first picks the
 * pieces and takes their poses, the second finds who holds what, the third writes look and place.
 * The order matters, because a held piece is placed relative to its carrier, which may come later
 * in the list. Motions are gathered during the third pass and added last.
 */
#include "engine/screen/shown_scene.h"

#include <algorithm>
#include <map>

#include "engine/interface/canvas.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/screen/draw_order.h"
#include "engine/screen/look.h"
#include "engine/screen/material_picture.h"
#include "engine/screen/page_space.h"
#include "engine/screen/panel_effects.h"
#include "engine/screen/shown_files.h"
#include "engine/screen/stand_ins.h"
#include "engine/show/camera.h"
#include "engine/show/figure_motions.h"
#include "engine/show/grips.h"
#include "engine/show/renderer.h"
#include "engine/show/visible.h"
#include "engine/show/weapon_trail.h"

namespace engine {
namespace {

// Position, rotation and size of a node in the world, or relative to another pose when it comes
// from `From`.
struct Pose {
    Vec3 at{0};
    Quat turn{1, 0, 0, 0};
    Vec3 scale{1};

    // Returns this pose as seen from the other one.
    Pose From(const Pose& other) const {
        // The turns are unit quaternions, so the conjugate is the inverse.
        const Quat back = glm::conjugate(other.turn);
        constexpr float kSmallest = 1e-6f;  // a mirrored pose has negative sizes
        // Replaces sizes too near zero, which would make the divisions below yield infinities. The
        // test is on the absolute value, so a size of -2 stays -2 and the mirroring survives.
        const Vec3 size =
            glm::mix(other.scale, Vec3(kSmallest), glm::lessThan(glm::abs(other.scale), Vec3(kSmallest)));
        // Undoes the other pose in reverse: shift, turn, then size. With the other at x = 1,
        // unturned and of size 2, something at x = 5 of size 1 comes out at x = 2 with size 0.5.
        return {back * (at - other.at) / size, back * turn, scale / size};
    }
};

// A place on a part of another piece, such as the hand that holds a sword.
struct Hold {
    // The renderer whose mesh has the part. Empty when nothing holds the piece.
    Ref<Component> carrier;
    std::string part;
    // Where the part holds the node of the template. Without it, the node is in its place.
    std::optional<Pose> grip;
    // Set together with `grip`: `PoseOn` measures the piece from this node and then moves it to
    // the grip.
    Ref<const Node> node;
};

// What the screen remembers about something visible.
struct Piece {
    explicit Piece(Component& c)
        : component(&c),
          renderer(dynamic_cast<Renderer*>(&c)),
          particles(dynamic_cast<ParticleSystem*>(&c)),
          blade(dynamic_cast<WeaponTrail*>(&c)),
          light(dynamic_cast<Light*>(&c)),
          collider(dynamic_cast<Collider*>(&c)) {}

    // Also the key of the entry whose notes own this piece.
    Component* component;
    // Null unless the component is of this class.
    Renderer* renderer;
    ParticleSystem* particles;
    WeaponTrail* blade;
    Light* light;
    Collider* collider;

    // `Relate` compares it to notice that the node or something above it was hung elsewhere,
    // without searching again in each frame.
    std::size_t ancestors = 0;  // a hash of the nodes above, for which the next three were found
    Ref<ClipPlayer> player;
    Hold hold;
    const char* reach = nullptr;     // only of lights: see `ReachOf`
    // Weak, so that remembering a mesh does not keep it in memory. An expired one counts as a
    // different mesh.
    std::weak_ptr<const Mesh> mesh;  // of the renderer in the last frame
    StandIn standIn;                 // for the collider
    Look look;

    // In this frame:
    std::uint32_t id = 0;
    // In the world, of the node that `NodeOf` picks. Carried pieces are converted only when they
    // are shown.
    Pose pose;
    // The number of the frame for which the piece was picked, or 0 if it was left out. `CarrierOf`
    // relies on it.
    std::uint64_t frame = 0;
};

// Returns null for something that no frame has looked at yet.
Piece* PieceOf(const Visible& visible) { return static_cast<Piece*>(visible.notes.get()); }

Pose PoseOf(const Node& node) {
    Pose pose;
    node.GetPose(pose.at, pose.turn, pose.scale);
    return pose;
}

// Fills the eleven numbers of a place: position, turn as x, y, z, w, size, and the time in the
// motion. Position and turn are converted to the page's space, the size is passed on as it is.
void Put(const Pose& pose, float time, std::array<float, 11>& place) {
    const Vec3 at = ForPage(pose.at), size = pose.scale;
    const Quat turn = ForPage(pose.turn);
    place = {at.x, at.y, at.z, turn.x, turn.y, turn.z, turn.w, size.x, size.y, size.z, time};
}

// ---- figures and the things that they hold

// A rider's skeleton hangs on the mount, but is still the rider's.
bool IsBoneOf(const Renderer& body, const Node& node) {
    // The root bone settles it for a skinned body. Other bodies fall back on comparing the nearest
    // clip players, which tells a rider from a mount because each has its own.
    if (const auto* skinned = dynamic_cast<const SkinnedRenderer*>(&body); skinned && skinned->rootBone)
        return node.IsBelow(skinned->rootBone.Get());
    return node.Owner()->GetAbove<ClipPlayer>(true) == body.object()->GetAbove<ClipPlayer>();
}

// Finds the nearest node above that a figure holds.
Hold FindHold(const Node& node) {
    // The loop does not stop at the first player, since the holder may be further up: a sword
    // below a rider on a mount must be looked for among the bodies of both.
    const Node* outermost = nullptr;  // the figure that carries all others
    for (const Node* n = node.Parent(); n; n = n->Parent())
        if (n->Get<ClipPlayer>()) outermost = n;
    // Without a figure above, nothing can hold the node.
    if (!outermost) return {};
    const auto bodies = outermost->Owner()->AllBelow<Renderer>(SceneObject::Which::All);
    // Starts at the node itself and goes up, trying all bodies at each step, so a nearer node wins
    // over the order of the bodies. The outermost figure's own node is not tried.
    for (const Node* n = &node; n != outermost; n = n->Parent())
        for (const auto& body : bodies) {
            if (!body->mesh || !IsBoneOf(*body, *n)) continue;
            const auto& parts = body->mesh->parts;
            // A grip is preferred to a mere mention in a part's holds, because it also says where
            // the part has the node.
            if (const auto* grip = FindGrip(*body->mesh, n->Name()))
                return {body.Get(), parts[std::size_t(grip->part)].name, Pose{grip->at, grip->turn}, n};
            for (const auto& part : parts)
                if (std::ranges::find(part.holds, n->Name()) != part.holds.end())
                    return {body.Get(), part.name, {}, {}};
        }
    return {};
}

// Returns where alone a light counts: "panels", in the small scene of a "view", or everywhere else (null).
const char* ReachOf(const Light& light) {
    // Comes before the search for a panel, so a light in a small scene that itself lies in a panel
    // still counts for the view.
    if (light.object()->GetAbove<SmallScene>()) return "view";
    const Canvas* panel = CanvasTree::Above(*light.node());
    if (!panel) return nullptr;
    // A camera below a node between the light and the panel means that this branch is a small
    // scene with its own camera. The panel's node is left out, as its search would find cameras in
    // unrelated branches too.
    for (const Node* n = light.node(); n != panel->node(); n = n->Parent())
        if (n->Owner()->GetBelow<Camera>()) return "view";  // the panel itself contains the small scene
    return "panels";
}

// Renews what depends on the place in the tree: player, hold and reach. The search through bodies
// and parts is costly, so it is skipped while the chain of nodes and the figure are unchanged.
void Relate(Visible& visible, Piece& piece, const Node& node) {
    std::size_t ancestors = 0;
    // Multiplying by 31 at each step makes the order of the nodes count as well as their set.
    for (const Node* n = &node; n; n = n->Parent()) ancestors = ancestors * 31 + std::hash<const Node*>()(n);
    // The exchange stands first so that the flag is cleared even when the hash differs too.
    // Otherwise the next frame would repeat the search for nothing.
    if (!std::exchange(visible.figureChanged, false) && ancestors == piece.ancestors) return;
    piece.ancestors = ancestors;
    piece.player = piece.component->object()->GetAbove<ClipPlayer>();
    piece.hold = FindHold(node);
    // A body can be found as its own carrier. Kept, that would place it relative to itself, and
    // the walk along the carriers in `MomentOf` would never end.
    if (piece.hold.carrier.Get() == piece.component) piece.hold = {};
    piece.reach = piece.light ? ReachOf(*piece.light) : nullptr;
}

// Returns null unless the carrier is shown in the same frame. A piece whose carrier is hidden is
// thus described and placed on its own, in the world. It needs the frame numbers of all pieces, so
// it must not be called before the first pass is over.
const Piece* CarrierOf(const Piece& piece) {
    const auto& all = Visible::All();
    const auto found = all.find(piece.hold.carrier.Get());
    const Piece* carrier = found == all.end() ? nullptr : PieceOf(found->second);
    return carrier && carrier->frame == piece.frame ? carrier : nullptr;
}

// Returns the pose as seen from the carrier.
Pose PoseOn(const Piece& carrier, const Piece& piece) {
    // Without a grip the node already is where the part has it, so the poses in the world are
    // enough.
    if (!piece.hold.grip) return piece.pose.From(carrier.pose);
    Pose node = PoseOf(*piece.hold.node);
    // Measures the distance from the node in the carrier's units, in which the grip is given as
    // well. With a carrier of size 2 and a piece 0.4 from the node along x, `held.at` is 0.2; an
    // unturned grip at x = 1 then puts the piece at x = 1.2.
    node.scale = carrier.pose.scale;
    const Pose &grip = *piece.hold.grip, held = piece.pose.From(node);
    return {grip.at + grip.turn * held.at, grip.turn * held.turn, held.scale};
}

// ---- looks

// The motions that figures have shown in the last minute.
struct ShownMotions {
    struct Entry {
        ShownItem item;
        double shown = 0;
    };
    // The keys share ownership, so a motion stays alive while it is listed and its address cannot
    // pass to another one meanwhile.
    std::map<std::shared_ptr<const Motion>, Entry> all;
    // Counts up before use, so the first motion gets 1. A motion that was dropped and comes back
    // gets a new number.
    std::uint32_t lastId = 0;

    void Add(const std::shared_ptr<const Motion>& motion) {
        Entry& entry = all[motion];
        entry.shown = Clock::RealTime();
        // The text is built once per entry; later calls just renew the time.
        if (entry.item.look) return;
        const std::string& name = ShownFiles::NameOf(motion);
        const std::shared_ptr<const PageFile> file = ShownFiles::Find(name);
        constexpr std::size_t kMostBytes = 256 * 1024;  // pages fetch a larger one, which would hold up the frame
        // The content goes into the list without quotes, so it has to be JSON itself. A file of
        // exactly 262144 bytes is still sent along.
        const std::string sent = file->content.size() > kMostBytes ? "null" : file->content;
        entry.item = {++lastId, std::make_shared<const std::string>("[\"" + name + "\"," + sent + "]")};
    }
    void AddTo(FrameData& frame) {
        constexpr double kKept = 60;  // seconds
        // Entries are dropped before the rest is added. What remains goes into each frame, also
        // motions that no piece shows right now.
        std::erase_if(all, [&](const auto& entry) { return entry.second.shown + kKept < Clock::RealTime(); });
        for (const auto& [motion, entry] : all) frame.motions.push_back(entry.item);
    }
};
ShownMotions& TheMotions() {
    // Never destroyed, so no destructor runs at the end of the program, when things that the
    // motions use may already be gone.
    static auto& motions = *new ShownMotions;
    return motions;
}

// Returns which motion the piece shows, and how far it is.
Moment MomentOf(const Piece& piece, const Piece* carrier) {
    // A sword moves with the hand that carries it, not by the clip of the whole figure or of its mount.
    const ClipPlayer* player = piece.player.Get();
    // Goes up the whole chain, so that a piece held by a rider who is held by a mount loses the
    // player if it belongs to either of them.
    for (; carrier; carrier = CarrierOf(*carrier))
        if (player == carrier->player.Get()) player = nullptr;
    return MomentOf(piece.renderer ? piece.renderer->mesh.get() : nullptr, player);
}

// Accepts a colour or a vector of four numbers. An empty name, an absent value or one of another
// type yields `missing`, which lets callers chain fallbacks.
Color ColorOf(const Properties& values, const std::string& name, Color missing) {
    const Value* value = name.empty() ? nullptr : values.Find(name);
    if (!value) return missing;
    if (Convert<Color>::Match(*value) != Fit::No) return value->As<Color>();
    if (Convert<Vec4>::Match(*value) == Fit::No) return missing;
    const Vec4 v = value->As<Vec4>();
    return {v.x, v.y, v.z, v.w};
}

// These functions describe each kind of piece, for a `LookSum` and for a `JsonText`.

const Shader& ShaderOf(const Material& material) {
    // Static because a reference to it is returned. It serves materials without a shader.
    static const Shader kPlain;
    return material.shader ? *material.shader : kPlain;
}

float OpacityOf(const Material& material) {
    const std::string& name = ShaderOf(material).opacity;
    return material.Has(name) ? material.GetFloat(name) : 1;
}

// Returns the colour, brightness and opacity that a material gives to what it covers.
Color TintOf(const Material& material, const Properties& own) {
    // Multiplies all factors. Brightness 2, opacity 0.5 and a single tint of (0.5, 1, 1, 0.8) give
    // (1, 2, 2, 0.4).
    const Shader& shader = ShaderOf(material);
    const float brightness = material.Has(shader.brightness) ? material.GetFloat(shader.brightness) : 1;
    Color tint{brightness, brightness, brightness, OpacityOf(material)};
    for (const std::string& name : shader.tints) {
        // The renderer's own value goes before the material's, and white, which changes nothing,
        // stands in for both.
        const Color c = ColorOf(own, name, ColorOf(material, name, {1, 1, 1, 1}));
        tint = {tint.r * c.r, tint.g * c.g, tint.b * c.b, tint.a * c.a};
    }
    return tint;
}

// `first`: the renderer's first material. A stealthy or hit actor changes only this one, but all of its surfaces
// become translucent or bright.
template <class Text>
void DescribePaint(Text& text, const Renderer& renderer, const Material& material, const Material& first) {
    const Shader& shader = ShaderOf(material);
    Color tint = TintOf(material, renderer.properties);
    // Only for a material that has no opacity of its own; otherwise the first one's would be
    // applied on top of it.
    if (!material.Has(shader.opacity)) tint.a *= OpacityOf(first);
    // The light falls back in the same way: the material's own, then the first material's, then
    // black, which is left out below.
    const Color light = ColorOf(material, shader.light, ColorOf(first, ShaderOf(first).light, {0, 0, 0, 0}));
    text.Add("color", {tint.r, tint.g, tint.b, tint.a});
    if (light.r + light.g + light.b > 0) text.Add("glow", {light.r, light.g, light.b});
    if (shader.additive) text.Add("additive", true);
    if (shader.water) text.Add("water", true);
    if (const auto picture = MaterialPicture::Main(material, renderer.properties)) {
        text.Add("picture", ShownFiles::NameOf(picture.texture)).AddList("picturePlace", picture.place);
        text.Add(shader.clear || shader.additive ? "isClear" : "hasHoles", true);
        if (const auto mask = MaterialPicture::Mask(material, renderer.properties))
            text.Add("mask", ShownFiles::NameOf(mask.texture)).AddList("maskPlace", mask.place);
    }
}

template <class Text>
void DescribePaint(Text& text, const Renderer& renderer) {
    if (!renderer.castsShadow) text.Add("noShadow", true);
    const auto& materials = renderer.materials;
    // Without a first material there is nothing to fall back on, so no paint is described, even if
    // later materials exist.
    if (materials.empty() || !materials[0]) return;
    DescribePaint(text, renderer, *materials[0], *materials[0]);
    if (materials.size() == 1) return;
    // With several materials the first is described twice: above for the piece, and here at its
    // place in the list. A missing material leaves an empty description, so that the others keep
    // their positions.
    text.AddRaw("paints", JsonList(materials, [&](const std::shared_ptr<Material>& material) {
                    JsonText paint;
                    if (material) DescribePaint(paint, renderer, *material, *materials[0]);
                    return paint.Text();
                }));
}

template <class Text>
void Describe(Text& text, const Renderer& renderer, const Moment& moment) {
    if (const auto* line = dynamic_cast<const LineRenderer*>(&renderer)) {
        std::vector<float> points;
        for (const Vec3& position : line->positions) {
            const Vec3 at = ForPage(position);
            points.insert(points.end(), {at.x, at.y, at.z});
        }
        text.Add("kind", "line").AddList("points", points).Add("widths", {line->startWidth, line->endWidth});
    } else if (const auto* trail = dynamic_cast<const TrailRenderer*>(&renderer)) {
        // The ribbon spans the widest width across y, and the ends are fractions of it. Widths 0.2
        // and 0.1 give ends at -0.1 and 0.1 with fractions 1 and 0.5. The lower limit avoids
        // dividing by zero when both are 0.
        const float widest = std::max({trail->startWidth, trail->endWidth, 0.001f}), half = widest / 2;
        text.Add("kind", "ribbon").Add("ends", {0, -half, 0, 0, half, 0});
        text.Add("widths", {trail->startWidth / widest, trail->endWidth / widest});
        text.Add("life", trail->time).Add("emits", true);
    } else {
        // `IsShown` has made sure that a renderer which is neither a line nor a trail has a mesh.
        // If the mesh is a snapshot of another, the other's file is named.
        const auto& snapshot = renderer.mesh->snapshot;
        text.Add("kind", "mesh").Add("mesh", ShownFiles::NameOf(snapshot.mesh ? snapshot.mesh : renderer.mesh));
        if (moment.motion) text.Add("motion", ShownFiles::NameOf(moment.motion));
    }
    DescribePaint(text, renderer);
}

template <class Text>
void Describe(Text& text, const ParticleSystem& p) {
    // A system that plays with its emission switched off is described as not playing.
    text.Add("kind", "particles").Add("playing", p.IsPlaying() && p.emission).Add("started", p.started());
    text.Add("duration", p.duration).Add("looping", p.looping).Add("rate", p.rate).Add("burst", p.burst);
    text.Add("spread", p.spread).Add("radius", p.radius).Add("glow", p.glow).Add("gravity", p.gravity);
    text.Add("size", p.startSize).Add("endSize", p.endSize).Add("life", p.startLifetime);
    // The simulation speed is folded into the start speed; the lifetime is not adjusted for it.
    text.Add("speed", p.startSpeed * p.simulationSpeed);
    const Color &from = p.startColor, &to = p.endColor;
    text.Add("color", {from.r, from.g, from.b, from.a}).Add("endColor", {to.r, to.g, to.b, to.a});
    const auto* renderer = p.Get<ParticleRenderer>();
    if (!renderer || renderer->materials.empty() || !renderer->materials[0]) return;
    const Color tint = TintOf(*renderer->materials[0], renderer->properties);
    text.Add("tint", {tint.r, tint.g, tint.b, tint.a});
}

template <class Text>
void Describe(Text& text, const WeaponTrail& trail) {
    // The tip is given in the space of the base, the node whose pose the piece takes in `NodeOf`.
    // Both are set here, since `IsShown` rejects a trail without them.
    const Vec3 tip = ForPage(trail.base->ToLocal(trail.tip->position()));
    text.Add("kind", "ribbon").Add("ends", {0, 0, 0, tip.x, tip.y, tip.z}).Add("life", trail.lifeTime);
    text.Add("color", {0.85f, 0.93f, 1, 0.5f}).Add("emits", trail.emit);
}

template <class Text>
void Describe(Text& text, const Light& light, bool isHeld) {
    constexpr float kLantern = 12;  // metres: a light that a figure holds is a lamp, also without a range
    const Color color = light.color;
    // Strength is multiplied into the colour below, so intensity 2 turns (1, 0.5, 0) into (2, 1,
    // 0). An unheld light without a range gets no "range" at all.
    const float strength = light.intensity, range = isHeld && light.range <= 0 ? kLantern : light.range;
    text.Add("kind", "light").Add("color", {color.r * strength, color.g * strength, color.b * strength});
    if (range > 0) text.Add("range", range);
    if (light.forFigures) text.Add("forFigures", true);
}

template <class Text>
void Describe(Text& text, const Collider& collider, StandIn& standIn) {
    text.Add("kind", "mesh").Add("mesh", standIn.FileOf(collider));
    if (const std::string label = standIn.LabelOf(collider); !label.empty()) text.Add("label", label);
    if (const Renderer* renderer = standIn.PlainRenderer()) DescribePaint(text, *renderer);
}

template <class Text>
void DescribePlace(Text& text, const Piece& piece) {
    const int own = piece.component->object()->layer;
    // Lights and colliders take no part in the draw order.
    if (piece.light || piece.collider) return void(text.Add("layer", own));
    constexpr double kMostQueues = 4096;
    // May differ from the object's own layer for effects that are shown on panels.
    const int layer = PanelEffects::LayerOf(*piece.component);
    const DrawOrder place = DrawOrder::Of(*piece.component);
    // All effects on a layer of panels have the same order.
    const double order = (layer == own ? place.order : 0) + std::min(place.queue / kMostQueues, 0.5);
    text.Add("layer", layer);
    if (order != 0) text.Add("order", order);
}

// Runs for two kinds of text, so it has to add the same things for the same state. What is common
// to the kinds comes first, then one branch describes the rest.
template <class Text>
void Describe(Text& text, Piece& piece, const Piece* carrier, const Moment& moment) {
    DescribePlace(text, piece);
    if (carrier) text.Add("on", carrier->id).Add("part", piece.hold.part);
    if (piece.reach) text.Add("only", piece.reach);
    // Returns before the opacity, which is not described for lights.
    if (piece.light) return Describe(text, *piece.light, carrier != nullptr);
    if (const float opacity = piece.component->object()->opacity; opacity < 1) text.Add("opacity", opacity);
    if (piece.blade) return Describe(text, *piece.blade);
    if (piece.particles) return Describe(text, *piece.particles);
    if (piece.collider) return Describe(text, *piece.collider, piece.standIn);
    Describe(text, *piece.renderer, moment);
}

// ---- one frame

const Node* NodeOf(const Piece& piece) {
    // The pose is taken from this node and the holder is searched from it. The base may be null,
    // so `IsShown` has to be asked first.
    if (piece.blade) return piece.blade->base.Get();
    const auto* skinned = dynamic_cast<const SkinnedRenderer*>(piece.renderer);
    return skinned && skinned->rootBone ? skinned->rootBone.Get() : piece.component->node();
}

bool IsShown(Piece& piece) {
    if (piece.renderer) {
        if (!piece.renderer->visible) return false;
        // Lines and trails are drawn without a mesh; other renderers need one.
        return piece.renderer->mesh || dynamic_cast<LineRenderer*>(piece.renderer) ||
               dynamic_cast<TrailRenderer*>(piece.renderer);
    }
    if (piece.blade) return piece.blade->base && piece.blade->tip;
    return !piece.collider || piece.standIn.IsNeeded(*piece.collider);
}

// Called for a new mesh: its parts may hold things that were there before.
void NoticeMesh(Piece& piece) {
    if (!piece.renderer || piece.mesh.lock() == piece.renderer->mesh) return;
    // Stored before the figure is told, so each mesh is announced once.
    piece.mesh = piece.renderer->mesh;
    if (const auto* figure = piece.component->object()->GetAbove<ClipPlayer>())
        Visible::ChangeFigure(*figure->node());
}

// Must follow `Relate` for all found pieces. The place is kept apart from the look, so a piece
// that merely moves keeps its description.
ShownPiece Show(Piece& piece) {
    const Piece* carrier = CarrierOf(piece);
    const Moment moment = MomentOf(piece, carrier);
    if (moment.motion) TheMotions().Add(moment.motion);
    piece.look.Update([&](auto& text) { Describe(text, piece, carrier, moment); });
    ShownPiece shown;
    shown.id = piece.id;
    shown.look = piece.look.text();
    Put(carrier ? PoseOn(*carrier, piece) : piece.pose, moment.time, shown.place);
    return shown;
}

}  // namespace

void ShownScene::AddTo(FrameData& frame, std::uint32_t layers) {
    const std::uint64_t number = Clock::FrameNumber();
    std::vector<std::pair<Visible*, Piece*>> found;
    found.reserve(Visible::All().size());
    for (auto& [component, visible] : Visible::All()) {
        // Made at the first sight of a component. `PieceOf` casts the notes without a check, so
        // nothing but a `Piece` may be stored there.
        if (!visible.notes) visible.notes = std::make_shared<Piece>(*component);
        Piece& piece = *PieceOf(visible);
        const SceneObject& object = *component->object();
        piece.id = visible.id;
        // Cleared before the tests, so that a piece which fails one is not taken for a carrier.
        piece.frame = 0;
        if (!(layers & LayerBit(object.layer)) || object.Leaving() || !IsShown(piece)) continue;
        piece.pose = PoseOf(*NodeOf(piece));
        // Something shrunk to nothing in both width and height is left out; a single zero is not
        // enough.
        if (piece.pose.scale.x == 0 && piece.pose.scale.y == 0) continue;
        piece.frame = number;
        // Has to happen in this pass: a new mesh may concern pieces that came earlier in the list,
        // and `Relate` looks at the changes afterwards.
        NoticeMesh(piece);
        found.emplace_back(&visible, &piece);
    }
    // A separate pass, because the changes noticed above must be complete before holds are
    // searched.
    for (const auto& [visible, piece] : found) Relate(*visible, *piece, *NodeOf(*piece));
    frame.pieces.reserve(found.size());
    for (const auto& [visible, piece] : found)
        if (ShownPiece shown = Show(*piece); IsSomewhere(shown.place)) frame.pieces.push_back(std::move(shown));
    // Comes after all calls of `Show`, which report the motions in use.
    TheMotions().AddTo(frame);
}

void ShownScene::Forget() {
    // Drops the remembered pieces with their looks, so the next frame builds them anew. The flag
    // makes `Relate` search again for each.
    for (auto& [component, visible] : Visible::All()) visible.notes.reset(), visible.figureChanged = true;
    // Also sets the counter back, so motions are numbered from 1 again.
    TheMotions() = {};
}

}  // namespace engine
