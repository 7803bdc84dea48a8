#pragma once
#include "engine/interface/graphic.h"
#include "engine/interface/pointer_events.h"
#include "ui/widgets/rich_text.h"

namespace engine {
class Text;
}

// Hears the parameter of a clicked link; it is empty when the click hit none. Labels may share one.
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

// Makes a plain text element show colours, links and pictures (`rich_text.h`): it gives it the text without the
// markup, and then changes the triangles, six vertices for each character.
class RichLable : public engine::MeshModifier, public engine::PointerTarget {
public:
    const std::string& text() const { return m_Text; }
    void SetText(const std::string& text);
    void Rebuild();  // also after a change of the font size

    // Of what is seen, never smaller than the font size.
    float TextWidth() const { return m_TextWidth; }
    float TextHeight() const { return m_TextHeight; }
    engine::RectNode* ImageHolder() const { return node()->AsRect(); }

    std::shared_ptr<VRN_HrefClickEvent> OnHrefClick = std::make_shared<VRN_HrefClickEvent>();
    float m_UnderLineHeight = 1;      // half of it
    bool m_IgnoreImageScale = false;  // pictures have their own size

    void OnWake() override;
    void OnActivate() override;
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

    std::string m_Text;  // with its markup
    RichText rich_;
    std::vector<engine::Ref<engine::Image>> m_Images;  // more than are shown: they serve later texts
    float m_TextWidth = 0, m_TextHeight = 0;
};
