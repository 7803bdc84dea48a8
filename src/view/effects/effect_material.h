#pragma once
#include "engine/objects/object.h"
#include "engine/show/curve.h"
#include "engine/show/material.h"

namespace engine {
class Renderer;
}

// Selects the tile of a texture that is shown: the tiles in turn or at random, or a fixed one.
struct TileSequence {
    enum class SeqType { TimeSequence = 0, TimeRandom = 1, FixedFrame = 2 };
    SeqType seqType = SeqType::TimeSequence;
    int tileCol = 1, tileRow = 1;
    float seqValue = 0;  // seconds per tile; with `FixedFrame` the number of the tile
    bool once = false;   // with `TimeSequence`: ends after the last of several tiles

    struct Next {
        int tile = 0;
        bool changes = false;
        bool ends = false;
    };
    // Returns the tile to show when `tile` has been shown for `shownFor` seconds: the fixed tile, or `tile` itself
    // until its time is over.
    Next After(int tile, double shownFor) const;
    engine::Vec4 Place(int tile) const;  // offset and size as fractions of the texture; tile 0 is at the top left

private:
    int Count() const;
};

// Animates the material of its object's renderer. It uses real time, so slow motion doesn't affect it.
class EffectMaterialScript : public engine::Component, public TileSequence {
public:
    enum class BlendMode { AlphaBlend = 0, Additive = 1 };
    enum class LayerMode { Front = 0, Middle = 1, Back = 2 };
    void OnWake() override;
    void OnActivate() override;
    void OnTick() override;
    void OnRemove() override { material = nullptr; }

    void RefreshTexture();
    void RefreshParameter();
    void ForceUpdate() { OnTick(); }
    void EditorDisable() {}
    std::string EncodePropertyLess() const;  // returns a hash of the names of the textures and of the blend mode

    std::shared_ptr<engine::Shader> AlphaBlendShader, AdditiveShader;
    std::shared_ptr<engine::Material> material;  // null: creates a material with the shader for `blend`
    BlendMode blend = BlendMode::AlphaBlend;
    LayerMode layer = LayerMode::Middle;
    bool savematfile = true;  // unused here; only the tools that write templates read it
    engine::Color color{1, 1, 1, 1};
    float brightness = 1;
    std::shared_ptr<engine::Texture> mainTex, maskTex;
    float uoffset = 0, voffset = 0, uscale = 1, vscale = 1, uvrotate = 0;
    float maskuoffset = 0, maskvoffset = 0, maskuscale = 1, maskvscale = 1, maskuvrotate = 0;
    float delay = 0;  // seconds until the effect appears

    static void Describe(engine::Class<EffectMaterialScript>& c);

private:
    void SetVisible(bool visible);
    void TakeQueue();

    // Reset each time the effect is shown: a panel with effects may open again.
    struct Showing {
        bool isNew = true;         // true until the first frame, which sets the render queue: the pool resets it
        bool bDelayStart = false;  // the delay is over
        bool bDelayEnd = false;    // the last tile has been shown, and `once` is set
        double startTime = 0;      // start of the delay, later the time when the current tile appeared
        int tile = 0;
    } now_;
    bool alphaChanged = true;
};

// Animates the transparency of its object's material along a curve.
class AlphaCurve : public engine::Component {
public:
    void OnWake() override;
    void OnActivate() override;
    void OnTick() override;

    engine::Curve ani;
    std::string colorName = "_TintColor";

    static void Describe(engine::Class<AlphaCurve>& c);

private:
    void Advance();
    engine::Ref<engine::Renderer> renderer_;
    std::shared_ptr<engine::Material> faded_;  // the renderer's material in the last frame
    double time = 0;
    bool stop = false;
};
