#include "engine/screen/shown_interface.h"

#include <algorithm>
#include <ranges>
#include <unordered_map>

#include "engine/interface/placing.h"
#include "engine/interface/pointer_hits.h"
#include "engine/interface/text.h"
#include "engine/interface/widgets.h"
#include "engine/screen/frame_data.h"
#include "engine/screen/look.h"
#include "engine/screen/page_space.h"
#include "engine/screen/panel_effects.h"
#include "engine/screen/shown_files.h"
#include "engine/screen/text_lines.h"

namespace engine {
namespace {

using Matrix = std::array<float, 6>;

// Components that decide how an element looks and what its presses do.
struct Parts {
    bool isButton = false, isModified = false, takesTouches = false;
    std::uint32_t presser = 0;
    Ref<const InputField> field;
    Ref<const Button> button;  // the one that gets the presses, or
    Ref<const Toggle> toggle;
    Ref<const Outline> outline;
    bool AreDisabled() const { return (button && !button->interactable) || (toggle && !toggle->interactable); }
};

struct Known {
    std::uint32_t id = 0;
    Parts parts;
    std::uint64_t sources = 0;  // of the triangles: see `AddSources`
    Look look;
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

    // Returns the place of the button or field that gets the presses on a node; null when there is none.
    static const RectNode* PresserOf(const Node* node) {
        for (; node; node = node->Parent())
            if (node->AsRect() && (node->Get<Button>() || node->Get<Toggle>() || node->Get<InputField>()))
                return node->AsRect();
        return nullptr;
    }
    // Returns the id of the element that shows it; 0: none.
    static std::uint32_t IdOf(const RectNode* presser) {
        return presser && presser->graphics_ ? Remember(presser->graphics_).id : 0;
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

    // The matrix from the node's own space, y down, to pixels. Empty when the node is nowhere or behind the
    // camera.
    std::optional<Matrix> MatrixOf(const Placing& placing) const {
        const float distance = eye + placing.at.z;
        if (!(distance > 0)) return std::nullopt;
        const float nearer = (perspective ? eye / distance : 1) * plane.zoom();
        const Vec2 unit = scale * nearer, middle = pixels / 2.0f;
        const Vec2 at = ((Vec2(placing.at) - low) * scale - middle) * nearer + middle;
        const Matrix matrix{placing.turn[0].x * unit.x,
                            -placing.turn[0].y * unit.y,
                            -placing.turn[1].x * unit.x,
                            placing.turn[1].y * unit.y,
                            at.x,
                            pixels.y - at.y};
        return IsSomewhere(matrix) ? std::optional(matrix) : std::nullopt;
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
            if (!graphic->triangles().empty())
                batches[around.batch].elements.push_back({{known.id, known.look.text()}, *matrix});
        }
    }

    std::uint32_t AddClip(const RectNode& rect, const Around& around) {
        const auto matrix = MatrixOf(around.placing);
        if (!matrix) return around.clip;
        Known& known = Remember(&rect);
        known.look.Update([&](auto& look) {
            AddRect(look, rect);
            look.AddList("matrix", matrix->data(), matrix->size()).Add("above", around.clip);
        });
        frame.clips.push_back({known.id, known.look.text()});
        return known.id;
    }

    static void Refresh(Known& known, Graphic& graphic, const Around& around) {
        // Searching all components of all elements in each frame would take too long.
        constexpr std::uint64_t kFrames = 10;
        if (!known.sources || (Memory().frame + known.id) % kFrames == 0) known.parts = PartsOf(graphic);
        LookSum sources;
        AddSources(sources, graphic);
        if (std::exchange(known.sources, sources.sum()) != sources.sum()) graphic.Rebuild();
        known.look.Update([&](auto& look) { Describe(look, graphic, known.parts, around); });
    }

    static Parts PartsOf(const Graphic& graphic) {
        const RectNode* presser = PresserOf(graphic.node());
        return {.isButton = graphic.Get<Button>() || graphic.Get<Toggle>(),
                .isModified = graphic.Get<MeshModifier>() != nullptr,
                .takesTouches = graphic.object()->GetAbove<Raycaster>() != nullptr,
                .presser = IdOf(presser),
                .field = graphic.Get<InputField>(),
                .button = presser ? presser->Get<Button>() : nullptr,
                .toggle = presser ? presser->Get<Toggle>() : nullptr,
                .outline = graphic.Get<Outline>()};
    }

    // Adds what the triangles of an element are made of.
    static void AddSources(LookSum& sum, const Graphic& graphic) {
        const Color& color = graphic.color;
        AddRect(sum, *graphic.rect());
        sum.Add("color", {color.r, color.g, color.b, color.a});
        if (const auto* text = dynamic_cast<const Text*>(&graphic))
            sum.Add("text", text->text)
                .Add("size", text->fontSize)
                .Add("largest", text->largestSize)
                .Add("spacing", text->lineSpacing)
                .Add("alignment", int(text->alignment))
                .Add("rich", text->richText);
    }

    // These functions describe each kind of element, for a `LookSum` and for a `JsonText`. Lines and copies take
    // long to describe. They only change with the triangles.

    template <class To>
    static void AddRect(To& look, const RectNode& rect) {
        AddRect(look, rect, rect.size());
    }
    // `size`: that of the drawn part in the middle.
    template <class To>
    static void AddRect(To& look, const RectNode& rect, Vec2 size, std::string_view key = "rect") {
        const Vec2 corner = rect.localMin() + (rect.size() - size) / 2.0f;
        look.Add(key, {corner.x, -corner.y - size.y, size.x, size.y});
    }

    template <class To>
    static void Describe(To& look, const Graphic& graphic, const Parts& parts, const Around& around) {
        const auto* image = dynamic_cast<const Image*>(&graphic);
        const Vec2 room = graphic.rect()->size(), picture = image ? image->PictureSize() : room;
        AddRect(look, *graphic.rect(), glm::min(picture, room));
        if (picture.x > room.x || picture.y > room.y) AddRect(look, *graphic.rect(), picture, "whole");
        if (around.alpha < 1) look.Add("alpha", around.alpha);
        if (around.clip) look.Add("clip", around.clip);
        if (parts.field) look.Add("field", parts.field->text());
        if (parts.isButton) look.Add("button", true);
        if (parts.AreDisabled())
            look.Add("disabled", true);
        else if (parts.presser)
            look.Add("on", parts.presser);
        if (!graphic.raycastTarget || !parts.takesTouches) look.Add("untouchable", true);
        if (graphic.material && graphic.material->shader && !graphic.material->shader->filter.empty())
            look.Add("filter", graphic.material->shader->filter);
        if (const auto* text = dynamic_cast<const Text*>(&graphic)) {
            AddLines(look.Add("kind", "text"), *text);
            if (text->isTyped) look.Add("typed", true);
            if (parts.outline && parts.outline->enabled())
                look.Add("outline", HexColor(Color32(parts.outline->color)));
            AddFonts(look, text->font);
            return;
        }
        const auto* raw = dynamic_cast<const RawImage*>(&graphic);
        if (raw && raw->texture && raw->texture->kind == AssetKind::RenderTexture) {
            const Vec4& part = raw->uvRect;
            look.Add("kind", "view").Add("texture", ShownFiles::IdOf(raw->texture));
            look.Add("color", HexColor(Color32(raw->color))).Add("uv", {part.x, part.y, part.z, part.w});
            return;
        }
        look.Add("kind", "box");
        if (parts.isModified)
            AddCopies(look, graphic);
        else
            look.Add("color", HexColor(Color32(graphic.color)));
        if (raw && raw->texture) AddPicture(look, raw->texture->name, raw->texture);
        if (image) {
            if (image->raised) look.Add("raised", true);
            if (image->fillAmount < 1) look.Add("fill", Clamp01(image->fillAmount));
            if (image->sprite) AddSprite(look, *image->sprite);
        }
    }

    template <class To>
    static void AddPicture(To& look, const std::string& name, const std::shared_ptr<Texture>& picture) {
        look.Add("name", name);
        if (picture && !picture->bytes.empty()) look.Add("picture", ShownFiles::NameOf(picture));
    }

    template <class To>
    static void AddSprite(To& look, const Sprite& sprite) {
        AddPicture(look, sprite.name, sprite.texture);
        if (std::ranges::max(sprite.border) <= 0) return;
        look.AddList("border", sprite.border.data(), sprite.border.size());
        look.Add("size", {float(sprite.width), float(sprite.height)});
    }

    // The names of the font's file and of those for letters that it lacks.
    template <class To>
    static void AddFonts(To& look, std::shared_ptr<Font> font) {
        std::string names;
        for (; font; font = font->next)
            if (!font->bytes.empty()) names += (names.empty() ? "" : " ") + ShownFiles::NameOf(font);
        if (!names.empty()) look.Add("fonts", names);
    }

    // Modifiers may colour, slant, move and repeat the element. Each copy has a matrix like that of a
    // `ShownElement`, from the rectangle to the place where it is drawn.
    static void AddCopies(LookSum& sum, const Graphic& graphic) { sum.Add("copies", graphic.builds()); }
    static void AddCopies(JsonText& look, const Graphic& graphic) {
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
        look.AddList("copies", copies);
        if (corners.empty()) return;
        look.Add("color", HexColor(corners[1].color)).Add("lowerColor", HexColor(corners[0].color));
    }

    static void AddLines(LookSum& sum, const Text& text) { sum.Add("lines", text.builds()); }
    static void AddLines(JsonText& look, const Text& text) {
        constexpr float kBelowBaseline = 0.04f;  // of the letters' size: puts capitals in the middle of a line
        constexpr const char* kAligns[] = {"left", "center", "right"};
        const std::size_t column = std::size_t(text.alignment) % 3;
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
        look.AddRaw("lines", JsonList(LinesOf(text), writeLine));
    }
};

std::uint32_t ShownInterface::IdOf(const InputField& field) {
    return ElementWalk::IdOf(ElementWalk::PresserOf(field.node()));
}

bool ShownInterface::IsCameraOfPanels(const Camera& camera) {
    const bool addsToPicture = camera.clear == Camera::Clear::Depth || camera.clear == Camera::Clear::Nothing;
    const auto hasCamera = [&](const Canvas* canvas) { return canvas->camera() == &camera; };
    return !camera.target && addsToPicture && std::ranges::any_of(CanvasTree::Present(), hasCamera);
}

// Adds the picture of the effects as an element.
static void AddEffects(PanelEffects& effects, FrameData& frame, std::vector<ElementWalk::Batch>& batches) {
    for (auto* item : {&effects.view, &effects.clip})
        if (!item->id) item->id = ++Memory().lastId;
    const Camera& camera = *effects.camera;
    const auto width = float(camera.pixelWidth()), height = float(camera.pixelHeight());
    const Vec2 pixels = PagePixels();
    const Matrix place{pixels.x, 0, 0, pixels.y, 0, 0};
    if (effects.list) {
        const auto corners = effects.list->WorldCorners();
        const Vec3 low = camera.WorldToScreen(corners[0]), high = camera.WorldToScreen(corners[2]);
        effects.clip.look.Update([&](auto& look) {
            look.Add("rect", {low.x, height - high.y, high.x - low.x, high.y - low.y});
            look.AddList("matrix", place.data(), place.size());
        });
        frame.clips.push_back({effects.clip.id, effects.clip.look.text()});
    }
    effects.view.look.Update([&](auto& look) {
        look.Add("kind", "view").Add("texture", effects.picture()).Add("untouchable", true);
        look.Add("rect", {0, 0, width, height});
        if (effects.list) look.Add("clip", effects.clip.id);
    });
    const ShownItem view{effects.view.id, effects.view.look.text()};
    batches.push_back({camera.depth, effects.order, {{view, place}}});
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
    const auto addEffects = [&](bool inFront) {
        for (PanelEffects* effects : PanelEffects::Present())
            if (effects->isInFront == inFront) AddEffects(*effects, frame, batches);
    };
    addEffects(false);
    for (const Canvas* plane : planes) ElementWalk{batches, frame, *plane}.Run();
    addEffects(true);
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
