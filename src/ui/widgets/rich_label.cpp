#include "ui/widgets/rich_label.h"

#include <algorithm>

#include "assets/atlas_manager.h"
#include "core/ui_util.h"
#include "engine/interface/text.h"

using engine::Color32;
using engine::UiVertex;
using engine::Vec2;
using engine::Vec3;
using std::size_t;

namespace {

constexpr int kVertices = 6;  // for each character
const Color32 kInvisible(0, 0, 0, 0);

// The vertices of a range of characters, limited to the vertices that exist.
struct Span {
    size_t begin, end;
    Span(const VRN_RangeInfo& range, size_t count)
        : begin(std::min(size_t(range.StartIndex) * kVertices, count)),
          end(std::min(size_t(range.EndIndex) * kVertices, count)) {}
};

using Box = VRN_HrefInfo::Box;
Box BoxOf(const std::vector<UiVertex>& triangles, size_t begin, size_t end) {
    const Vec2 first(triangles[begin].position);
    Box box{first, first};
    for (size_t i = begin + 1; i < end; ++i) {
        const Vec2 at(triangles[i].position);
        box.Add({at, at});
    }
    return box;
}

}  // namespace

void RichLable::OnWake() {
    UiUtil::ClearAllChildImmediate(*node());
    m_Images.clear();
}

// Rebuilds a text that came with the template, or that was set while the label was hidden: it has no triangles
// yet. An empty text, too, may have replaced one with pictures.
void RichLable::OnActivate() {
    if (!m_Text.empty() || !rich_.text.empty()) Rebuild();
}

// Moves the pictures and links along when a panel fits the label to the height of its text.
void RichLable::OnLateTick() {
    const engine::RectNode* rect = node()->AsRect();
    if (rect && !m_Text.empty() && rect->size() != madeFor_) MeshModifier::Rebuild();
}

void RichLable::SetText(const std::string& text) {
    if (text == m_Text) return;
    m_Text = text;
    Rebuild();
}

void RichLable::Rebuild() {
    auto* label = Get<engine::Text>();
    if (!label) return;
    rich_ = RichText::Parse(m_Text, label->fontSize, label->color);
    label->text = rich_.text;
    label->Rebuild();
}

// ---- triangles

void RichLable::ModifyMesh(Triangles& triangles) {
    if (const engine::RectNode* rect = node()->AsRect()) madeFor_ = rect->size();
    const Vec2 block = HidePrefix(triangles);
    Measure(triangles);
    ColorSpans(triangles);
    FindBoxes(triangles);
    const Triangles lines = Underlines(triangles, block);
    HidePlaceholders(triangles);
    triangles.insert(triangles.end(), lines.begin(), lines.end());
    RestartCall<&RichLable::RefreshImage>(0);
}

// Hides the text's prefix (`RichText::UnderLineChar`). Returns the texture coordinates of the middle of its block
// character, which is solid: underlines use them.
Vec2 RichLable::HidePrefix(Triangles& triangles) const {
    constexpr size_t kPrefix = RichText::kPrefixLength * kVertices, kBlock = RichText::kBlock * kVertices;
    const bool isPlain = rich_.text.empty();  // only the template has set a text
    if (isPlain || triangles.size() < kPrefix) return Vec2(0);
    Vec2 sum(0);
    for (size_t i = kBlock; i < kBlock + kVertices; ++i) sum += triangles[i].uv;
    triangles[0].color = kInvisible;
    std::fill_n(triangles.begin(), kPrefix, UiVertex(triangles[0]));
    return sum / float(kVertices);
}

void RichLable::Measure(const Triangles& triangles) {
    Vec2 size(0);
    if (!triangles.empty()) {
        Box box = BoxOf(triangles, 0, 1);
        for (const UiVertex& vertex : triangles)
            if (vertex.color.a != 0 && vertex.uv != Vec2(0))
                box.Add({Vec2(vertex.position), Vec2(vertex.position)});
        size = box.max - box.min + 2.0f;
    }
    const auto* label = Get<engine::Text>();
    const float smallest = label ? float(label->fontSize) : 0;
    m_TextWidth = std::max(smallest, size.x);
    m_TextHeight = std::max(smallest, size.y);
}

void RichLable::ColorSpans(Triangles& triangles) const {
    for (const VRN_ColorInfo& color : rich_.colors) {
        const Span span(color, triangles.size());
        for (size_t i = span.begin; i < span.end; ++i) triangles[i].color = Color32(color.TextColor);
    }
}

void RichLable::FindBoxes(const Triangles& triangles) {
    for (VRN_HrefInfo& link : rich_.links) {
        const Span span(link, triangles.size());
        if (span.begin == triangles.size()) return;
        link.Boxes.clear();
        Box box = BoxOf(triangles, span.begin, span.begin + 1);
        float tallest = 0;  // height of the tallest character so far
        float top = 0;      // upper edge of the current line
        for (size_t i = span.begin; i + kVertices <= span.end; i += kVertices) {
            const Box character = BoxOf(triangles, i, i + kVertices);
            if (character.min == character.max) continue;  // markup, which has no size
            if (tallest == 0) {  // not the markup before it, which may be at the end of the line above
                box = character;
                top = character.max.y;
            }
            tallest = std::max(tallest, character.max.y - character.min.y);
            if (top - character.max.y > tallest / 2 && top - character.min.y > tallest) {
                if (box.min != box.max) link.Boxes.push_back(box);
                box = character;
                top = character.max.y;
            } else {
                box.Add(character);
            }
        }
        link.Boxes.push_back(box);
    }
}

RichLable::Triangles RichLable::Underlines(const Triangles& triangles, Vec2 uv) const {
    Triangles lines;
    for (const VRN_HrefInfo& link : rich_.links) {
        const size_t first = Span(link, triangles.size()).begin;
        if (first == triangles.size()) break;
        UiVertex vertex = triangles[first];  // copied to get the link's colour
        vertex.uv = uv;
        for (const Box& box : link.Boxes) {
            const float top = box.min.y, bottom = top - 2 * m_UnderLineHeight;
            for (const Vec2& corner : {Vec2(box.min.x, top), Vec2(box.max.x, top), Vec2(box.max.x, bottom),
                                       Vec2(box.max.x, bottom), Vec2(box.min.x, bottom), Vec2(box.min.x, top)}) {
                vertex.position = Vec3(corner, 0);
                lines.push_back(vertex);
            }
        }
    }
    return lines;
}

void RichLable::HidePlaceholders(Triangles& triangles) {
    for (VRN_ImageInfo& image : rich_.images) {
        const Span span(image, triangles.size());
        image.Position = image.Size = Vec2(0);
        if (span.begin == span.end) continue;  // the text ends before this image
        const Vec2 first(triangles[span.begin].position);
        for (size_t i = span.begin; i < span.end; ++i) {
            const Vec2 at(triangles[i].position);
            image.Position += at;
            image.Size = glm::max(image.Size, Vec2(at.x - first.x, first.y - at.y));
            triangles[i].color = kInvisible;
        }
        image.Position /= float(span.end - span.begin);
    }
}

// ---- pictures

void RichLable::RefreshImage() {
    std::erase_if(m_Images, [](const auto& image) { return !image; });
    while (m_Images.size() < rich_.images.size()) m_Images.push_back(CreateImage());
    const auto* label = Get<engine::Text>();
    const float largest = label ? float(label->largestSize) : 0;
    for (size_t i = 0; i < m_Images.size(); ++i) {
        engine::Image* image = m_Images[i].Get();
        image->object()->SetActive(i < rich_.images.size());
        if (i >= rich_.images.size()) continue;
        const VRN_ImageInfo& info = rich_.images[i];
        // An image without a sprite got its name before the atlas was downloaded.
        if (image->object()->name != info.Name || !image->sprite) {
            image->object()->name = info.Name;
            image->sprite = AtlasManager::Instance()->GetSprite(info.Name);
        }
        engine::RectNode& rect = *image->rect();
        if (m_IgnoreImageScale)
            image->SetNativeSize();
        else
            rect.SetSize(info.Size);
        const float scale = std::min(info.Scale, largest / std::max(info.Size.y, 1.0f));
        rect.SetLocalScale(m_IgnoreImageScale ? Vec3(1) : Vec3(scale, scale, 1));
        rect.SetAnchoredPosition(info.Position);
    }
}

engine::Image* RichLable::CreateImage() const {
    engine::SceneObject* object = engine::NewObject("", std::make_unique<engine::RectNode>(), node());
    object->layer = this->object()->layer;
    engine::RectNode& rect = *object->node()->AsRect();
    // Measures the image's position from the same point as the positions of the vertices.
    if (const engine::RectNode* holder = ImageHolder()) {
        rect.SetAnchorMin(holder->pivot());
        rect.SetAnchorMax(holder->pivot());
    }
    auto* image = object->Add<engine::Image>();
    image->keepsShape = true;
    return image;
}

// ---- clicks

void RichLable::OnPointer(engine::PointerPhase, const engine::PointerEvent& event) {
    MeshModifier::Rebuild();
    std::string param;
    const engine::RectNode* rect = node()->AsRect();
    const auto at = rect && event.camera ? rect->LocalPoint(event.position, *event.camera) : std::nullopt;
    for (const VRN_HrefInfo& link : rich_.links) {
        const bool hit = at && std::any_of(link.Boxes.begin(), link.Boxes.end(),
                                           [&](const Box& box) { return box.Contains(*at); });
        if (!hit) continue;
        param = link.Param;
        break;
    }
    if (const auto listeners = OnHrefClick) listeners->Invoke(param);
}
