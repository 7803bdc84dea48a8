#pragma once
#include "engine/interface/graphic.h"
#include "engine/interface/pointer_events.h"
#include "ui/widgets/rich_text.h"

namespace engine {
class Text;
}

// The event of a click on a label. Listeners get the parameter of the clicked link, or an empty text when no link
// was hit. Several labels may share one event.
class VRN_HrefClickEvent : public engine::Shared {
public:
    using Listener = engine::Delegate<void(const std::string& param)>;
    void AddListener(const Listener& listener) { listeners_.Add(listener); }
    void RemoveListener(const Listener& listener) { listeners_.Remove(listener); }
    void RemoveAllListeners() { listeners_.Clear(); }
    void Invoke(const std::string& param) const { listeners_(param); }

    static void Describe(engine::Class<VRN_HrefClickEvent>& c);

private:
    engine::DelegateList<const std::string&> listeners_;
};

// Lets a plain text element show colours, links and pictures; `rich_text.h` describes the markup. The element gets
// the text without the markup, and this component then changes its triangles: six vertices for each character.
class RichLable : public engine::MeshModifier, public engine::PointerTarget {
public:
    const std::string& text() const { return m_Text; }
    void SetText(const std::string& text);
    void Rebuild();  // must also be called when the font size has changed

    // Size of the visible text, at least the font size.
    float TextWidth() const { return m_TextWidth; }
    float TextHeight() const { return m_TextHeight; }
    engine::RectNode* ImageHolder() const { return node()->AsRect(); }

    std::shared_ptr<VRN_HrefClickEvent> OnHrefClick = std::make_shared<VRN_HrefClickEvent>();
    float m_UnderLineHeight = 1;      // half the thickness of an underline
    bool m_IgnoreImageScale = false;  // show pictures in their native size

    void OnWake() override;
    void OnActivate() override;
    void OnLateTick() override;
    void ModifyMesh(std::vector<engine::UiVertex>& triangles) override;
    void RefreshImage();
    bool Takes(engine::PointerPhase phase) const override { return phase == engine::PointerPhase::Click; }
    void OnPointer(engine::PointerPhase phase, const engine::PointerEvent& event) override;

    static void Describe(engine::Class<RichLable>& c);

private:
    using Triangles = std::vector<engine::UiVertex>;
    engine::Vec2 HidePrefix(Triangles& triangles) const;
    void Measure(const Triangles& triangles);
    void ColorSpans(Triangles& triangles) const;
    void FindBoxes(const Triangles& triangles);
    Triangles Underlines(const Triangles& triangles, engine::Vec2 uv) const;
    void HidePlaceholders(Triangles& triangles);
    engine::Image* CreateImage() const;

    std::string m_Text;  // with markup, as it was set
    RichText rich_;
    std::vector<engine::Ref<engine::Image>> m_Images;  // spare images are hidden and kept for later texts
    float m_TextWidth = 0, m_TextHeight = 0;
    engine::Vec2 madeFor_{0};  // size of the label when its triangles were made
};
