#include "engine/screen/shown_interface.h"

#include <algorithm>
#include <ranges>
#include <unordered_map>

#include "engine/interface/placing.h"
#include "engine/interface/pointer_hits.h"
#include "engine/interface/text.h"
#include "engine/interface/widgets.h"
#include "engine/screen/frame_data.h"
#include "engine/screen/json_text.h"
#include "engine/screen/page_space.h"
#include "engine/screen/shown_files.h"
#include "engine/screen/shown_scene.h"
#include "engine/screen/text_lines.h"

namespace engine {
namespace {

using Matrix = std::array<float, 6>;

// Whatever decides about the look of an element. While it stays the same, the text about it does, too.
struct Inputs {
    // Kept alive, because a new asset at the address of an old one would get the old look.
    std::shared_ptr<const Shared> asset, material;
    std::uint32_t clip = 0, builds = 0;
    std::array<float, 14> values{};
    std::string text;
    bool operator==(const Inputs&) const = default;
};

struct Known {
    std::uint32_t id = 0;
    Inputs inputs;
    LookText look;
};
struct AllKnown {
    std::unordered_map<Ref<const Object>, Known> all;  // by element, or by the viewport of a scroll view
    std::uint32_t lastId = 0;
    std::uint64_t frame = 0;
};
AllKnown& Memory() {
    static auto& memory = *new AllKnown;
    return memory;
}

Known& Remember(const Object* shown) {
    Known& known = Memory().all[shown];
    if (!known.id) known.id = ++Memory().lastId;
    return known;
}

std::string HexColor(const Color32& color) {  // "#rrggbbaa"
    constexpr const char* kDigits = "0123456789abcdef";
    std::string text = "#";
    for (const int byte : {color.r, color.g, color.b, color.a}) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
    return text;
}

struct Around {  // what an element inherits from the nodes above it
    Placing placing;
    float alpha = 1;
    std::uint32_t clip = 0;
    const ScrollView* scroll = nullptr;
    std::size_t batch = 0;
};

}  // namespace

// The elements of one canvas and the canvases in it.
struct ElementWalk {
    struct Batch {  // elements with the same sorting order
        float depth;
        int order;
        std::vector<ShownElement> elements;
    };
    std::vector<Batch>& batches;
    FrameData& frame;
    const Canvas& plane;
    Vec2 pixels = plane.pixelSize() * PagePixels(), scale{1}, low{0};
    float eye = plane.EyeDistance();
    bool perspective = plane.camera() && !plane.camera()->orthographic;

    void Run() {
        const RectNode& rect = *plane.node()->AsRect();
        if (rect.size().x <= 0 || rect.size().y <= 0) return;
        scale = pixels / rect.size();
        low = rect.localMin();
        batches.push_back({plane.camera() ? plane.camera()->depth : 1e9f, plane.sortingOrder, {}});
        Around around;
        around.batch = batches.size() - 1;
        Visit(rect, around);
    }

    // Returns the id of the element that shows the button or field which gets the presses on a node; 0: none.
    static std::uint32_t PressedBy(const Node* node) {
        for (; node; node = node->Parent())
            if (const RectNode* rect = node->AsRect();
                rect && (node->Get<Button>() || node->Get<Toggle>() || node->Get<InputField>()))
                return rect->graphics_ ? Remember(rect->graphics_).id : 0;
        return 0;
    }

private:
    void Visit(const Node& node, Around around) {
        if (const RectNode* rect = node.AsRect()) {
            if (rect->group_) around.alpha *= rect->group_->alpha;
            if (around.alpha <= 0) return;
            if (rect->graphics_ && IsDrawn(node)) AddGraphics(*rect, around);
            if (rect->scroll_) around.scroll = rect->scroll_;
            if (around.scroll && around.scroll->viewport.Get() == rect) around.clip = AddClip(*rect, around);
        }
        for (std::size_t i = 0; i < node.ChildCount(); ++i) {
            const Node& child = *node.ChildAt(i);
            if (!child.Owner()->Active()) continue;
            Around inner = around;
            if (const RectNode* rect = child.AsRect(); rect && rect->canvas_) {
                if (!rect->canvas_->enabled() || rect->canvas_->StandsAlone()) continue;
                if (rect->canvas_->overrideSorting) {
                    batches.push_back({batches[around.batch].depth, rect->canvas_->sortingOrder, {}});
                    inner.batch = batches.size() - 1;
                }
            }
            inner.placing = around.placing.Below(child);
            Visit(child, inner);
        }
    }

    bool IsDrawn(const Node& node) const {
        return !plane.camera() || (plane.camera()->cullingMask & LayerBit(node.Owner()->layer));
    }

    // The matrix from the node's own space, y down, to pixels. Empty when the node is behind the camera.
    std::optional<Matrix> MatrixOf(const Placing& placing) const {
        const float distance = eye + placing.at.z;
        if (!(distance > 0)) return std::nullopt;
        const float nearer = (perspective ? eye / distance : 1) * plane.zoom();
        const Vec2 unit = scale * nearer, middle = pixels / 2.0f;
        const Vec2 at = ((Vec2(placing.at) - low) * scale - middle) * nearer + middle;
        return Matrix{placing.turn[0].x * unit.x,
                      -placing.turn[0].y * unit.y,
                      -placing.turn[1].x * unit.x,
                      placing.turn[1].y * unit.y,
                      at.x,
                      pixels.y - at.y};
    }

    bool IsOutside(const RectNode& rect, const Matrix& m) const {
        const Vec2 half = rect.size() / 2.0f, centre = rect.localMin() + half;
        const Vec2 at(m[0] * centre.x - m[2] * centre.y + m[4], m[1] * centre.x - m[3] * centre.y + m[5]);
        const Vec2 reach(std::abs(m[0]) * half.x + std::abs(m[2]) * half.y,
                         std::abs(m[1]) * half.x + std::abs(m[3]) * half.y);
        return at.x + reach.x < 0 || at.y + reach.y < 0 || at.x - reach.x > pixels.x || at.y - reach.y > pixels.y;
    }

    void AddGraphics(const RectNode& rect, const Around& around) {
        const auto matrix = MatrixOf(around.placing);
        if (!matrix) return;
        const bool hasText = dynamic_cast<const Text*>(rect.graphics_);  // may be larger than its rectangle
        if (!hasText && IsOutside(rect, *matrix)) return;
        for (Graphic* graphic = rect.graphics_; graphic; graphic = graphic->nextOnNode_) {
            if (graphic->color.a * around.alpha <= 0) continue;
            Known& known = Remember(graphic);
            Refresh(known, *graphic, around);
            if (known.look) batches[around.batch].elements.push_back({{known.id, known.look}, *matrix});
        }
    }

    std::uint32_t AddClip(const RectNode& rect, const Around& around) {
        const auto matrix = MatrixOf(around.placing);
        if (!matrix) return around.clip;
        Known& known = Remember(&rect);
        Inputs inputs;
        inputs.clip = around.clip;
        const Vec2 size = rect.size(), corner = rect.localMin();
        inputs.values = {size.x, size.y, corner.x, corner.y};
        std::ranges::copy(*matrix, inputs.values.begin() + 4);
        if (!known.look || inputs != known.inputs) {
            known.inputs = inputs;
            JsonText text;
            AddRect(text, rect);
            known.look = text.AddList("matrix", matrix->data(), 6).Add("above", around.clip).Finish();
        }
        frame.clips.push_back({known.id, known.look});
        return known.id;
    }

    static void AddRect(JsonText& text, const RectNode& rect) {
        const Vec2 size = rect.size(), corner = rect.localMin();
        text.Add("rect", {corner.x, -corner.y - size.y, size.x, size.y});
    }

    static void Refresh(Known& known, Graphic& graphic, const Around& around) {
        const RectNode& rect = *graphic.rect();
        const Vec2 size = rect.size(), corner = rect.localMin();
        Inputs inputs;
        inputs.material = graphic.material;
        inputs.clip = around.clip;
        inputs.builds = graphic.builds();
        inputs.values = {size.x,          size.y,          corner.x,        corner.y,    graphic.color.r,
                         graphic.color.g, graphic.color.b, graphic.color.a, around.alpha};
        auto* text = dynamic_cast<Text*>(&graphic);
        if (text) {
            inputs.text = text->text;
            inputs.values[9] = float(text->fontSize);
            inputs.values[10] = text->lineSpacing;
            inputs.values[11] = float(text->alignment);
        } else if (const auto* image = dynamic_cast<const Image*>(&graphic)) {
            inputs.asset = image->sprite;
            inputs.values[9] = image->fillAmount;
        } else if (const auto* raw = dynamic_cast<const RawImage*>(&graphic)) {
            inputs.asset = raw->texture;
            for (int i = 0; i < 4; ++i) inputs.values[std::size_t(9 + i)] = raw->uvRect[i];
        }
        if (inputs == known.inputs) return;
        const bool isEmpty = graphic.Rebuild().empty();
        inputs.builds = graphic.builds();
        known.inputs = std::move(inputs);
        known.look = isEmpty ? nullptr : Describe(graphic, around);
    }

    static LookText Describe(Graphic& graphic, const Around& around) {
        JsonText text;
        AddRect(text, *graphic.rect());
        if (around.alpha < 1) text.Add("alpha", around.alpha);
        if (around.clip) text.Add("clip", around.clip);
        if (graphic.Get<InputField>()) text.Add("field", true);
        if (graphic.Get<Button>() || graphic.Get<Toggle>()) text.Add("button", true);
        if (const std::uint32_t presser = PressedBy(graphic.node())) text.Add("on", presser);
        if (!graphic.raycastTarget || !graphic.object()->GetAbove<Raycaster>()) text.Add("untouchable", true);
        if (graphic.material && graphic.material->shader && !graphic.material->shader->filter.empty())
            text.Add("filter", graphic.material->shader->filter);
        if (const auto* letters = dynamic_cast<const Text*>(&graphic))
            Describe(*letters, text);
        else if (const auto* raw = dynamic_cast<const RawImage*>(&graphic);
                 raw && raw->texture && raw->texture->kind == AssetKind::RenderTexture)
            text.Add("kind", "view")
                .Add("texture", ShownFiles::IdOf(raw->texture))
                .Add("color", HexColor(Color32(raw->color)))
                .Add("uv", {raw->uvRect.x, raw->uvRect.y, raw->uvRect.z, raw->uvRect.w});
        else
            DescribeBox(graphic, text);
        return text.Finish();
    }

    // Modifiers may colour, slant, move and repeat the element. Each copy has a matrix like that of a
    // `ShownElement`, from the rectangle to the place where it is drawn.
    static void AddCopies(const Graphic& graphic, JsonText& text) {
        constexpr std::size_t kCorners = 6;
        const auto& corners = graphic.triangles();
        const Vec2 size = graphic.rect()->size(), low = graphic.rect()->localMin(),
                   upperLeft(low.x, low.y + size.y);
        std::vector<float> copies;
        for (std::size_t i = 0; i + kCorners <= corners.size(); i += kCorners) {
            const Vec2 at(corners[i + 1].position), right = (Vec2(corners[i + 2].position) - at) / size.x,
                                                    down = (Vec2(corners[i].position) - at) / size.y;
            const Vec2 start = at - right * upperLeft.x + down * upperLeft.y;
            copies.insert(copies.end(), {right.x, -right.y, down.x, -down.y, start.x, -start.y});
        }
        text.AddList("copies", copies);
        if (corners.empty()) return;
        text.Add("color", HexColor(corners[1].color)).Add("lowerColor", HexColor(corners[0].color));
    }

    static void DescribeBox(const Graphic& graphic, JsonText& text) {
        text.Add("kind", "box");
        if (graphic.Get<MeshModifier>())
            AddCopies(graphic, text);
        else
            text.Add("color", HexColor(Color32(graphic.color)));
        std::shared_ptr<Texture> picture;
        if (const auto* raw = dynamic_cast<const RawImage*>(&graphic); raw && raw->texture)
            picture = raw->texture, text.Add("name", picture->name);
        if (const auto* image = dynamic_cast<const Image*>(&graphic)) {
            if (image->fillAmount < 1) text.Add("fill", Clamp01(image->fillAmount));
            if (image->sprite) picture = image->sprite->texture, text.Add("name", image->sprite->name);
        }
        if (picture && !picture->bytes.empty()) text.Add("picture", ShownFiles::NameOf(picture));
    }

    static void Describe(const Text& letters, JsonText& text) {
        constexpr float kBelowBaseline = 0.04f;  // of the letters' size: puts capitals in the middle of a line
        constexpr const char* kAligns[] = {"left", "center", "right"};
        const std::size_t column = std::size_t(letters.alignment) % 3;
        const auto writeRun = [](const TextLine::Run& run) {
            JsonText part;
            part.Add("text", run.text).Add("size", run.size).Add("color", HexColor(run.color));
            if (run.lowerColor != run.color) part.Add("lowerColor", HexColor(run.lowerColor));
            if (run.bold) part.Add("bold", true);
            if (run.italic) part.Add("italic", true);
            if (run.underlined) part.Add("underlined", true);
            return part.Text();
        };
        const auto writeLine = [&](const TextLine& line) {
            const float size = std::ranges::max(std::views::transform(line.runs, &TextLine::Run::size));
            JsonText written;
            written.Add("x", line.left + (line.right - line.left) * float(column) / 2);
            written.Add("y", -line.bottom - kBelowBaseline * size).Add("width", line.right - line.left);
            written.Add("align", kAligns[column]).AddRaw("runs", JsonList(line.runs, writeRun));
            return written.Text();
        };
        text.Add("kind", "text").AddRaw("lines", JsonList(LinesOf(letters), writeLine));
        if (const auto* outline = letters.Get<Outline>(); outline && outline->enabled())
            text.Add("outline", HexColor(Color32(outline->color)));
    }
};

std::uint32_t ShownInterface::IdOf(const InputField& field) { return ElementWalk::PressedBy(field.node()); }

int ShownInterface::EffectsOf(const Camera& camera) {
    const bool addsToPicture = camera.clear == Camera::Clear::Depth || camera.clear == Camera::Clear::Nothing;
    if (camera.target || !addsToPicture) return 0;
    const auto hasCamera = [&](const Canvas* canvas) { return canvas->camera() == &camera; };
    return std::ranges::any_of(CanvasTree::Present(), hasCamera) ? -camera.object()->InstanceId() : 0;
}

static void AddEffects(const Camera& camera, std::vector<ElementWalk::Batch>& batches) {
    const int picture = ShownInterface::EffectsOf(camera);
    const auto order = picture ? ShownScene::TopOrder(camera.cullingMask) : std::nullopt;
    if (!order) return;
    Known& known = Remember(&camera);
    Inputs inputs;
    inputs.values = {float(camera.pixelWidth()), float(camera.pixelHeight())};
    if (!known.look || inputs != known.inputs) {
        JsonText text;
        text.Add("kind", "view").Add("texture", picture).Add("untouchable", true);
        known.look = text.Add("rect", {0, 0, inputs.values[0], inputs.values[1]}).Finish();
        known.inputs = inputs;
    }
    batches.push_back({camera.depth, *order, {{{known.id, known.look}, {1, 0, 0, 1, 0, 0}}}});
}

void ShownInterface::AddTo(FrameData& frame) {
    AllKnown& memory = Memory();
    ++memory.frame;
    std::vector<const Canvas*> planes;
    for (const Canvas* canvas : CanvasTree::Present()) {
        const Camera* camera = canvas->camera();
        const bool drawn = !camera || (camera->ActiveAndEnabled() && !camera->target);
        if (drawn && canvas->node()->AsRect() && canvas->StandsAlone() && !canvas->object()->Leaving())
            planes.push_back(canvas);
    }
    std::ranges::sort(planes, [](const auto* a, const auto* b) { return ComesLater(b->node(), a->node()); });
    std::vector<ElementWalk::Batch> batches;
    std::vector<const Camera*> cameras;
    for (const Canvas* plane : planes) {
        const Camera* camera = plane->camera();
        if (!camera || std::ranges::find(cameras, camera) != cameras.end()) continue;
        cameras.push_back(camera);
        AddEffects(*camera, batches);
    }
    for (const Canvas* plane : planes) ElementWalk{batches, frame, *plane}.Run();
    std::ranges::stable_sort(batches, [](const auto& a, const auto& b) {
        return a.depth != b.depth ? a.depth < b.depth : a.order < b.order;
    });
    for (auto& batch : batches) std::ranges::move(batch.elements, std::back_inserter(frame.elements));

    constexpr std::uint64_t kFramesBetweenCleanings = 256;
    if (memory.frame % kFramesBetweenCleanings == 0)
        std::erase_if(memory.all, [](const auto& entry) { return !entry.first; });
}

void ShownInterface::Forget() { Memory().all.clear(); }

}  // namespace engine
