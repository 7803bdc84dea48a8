#pragma once
#include "engine/objects/object.h"
#include "engine/show/curve.h"
#include "engine/show/material.h"

// The tiles of one texture, shown one after the other.
struct TileSequence {
    enum class SeqType { TimeSequence = 0, TimeRandom = 1, FixedFrame = 2 };
    SeqType seqType = SeqType::TimeSequence;
    int tileCol = 1, tileRow = 1;
    float seqValue = 0;  // seconds for each tile, or the number of the one that is shown
    bool once = false;   // then nothing is shown

    // The tile after `tile`, which has been shown for some seconds: the same one while its time isn't over.
    struct Next {
        int tile = 0;
        bool changes = false;
        bool ends = false;
    };
    Next After(int tile, double shownFor) const;
    engine::Vec4 Place(
        int tile) const;  // its offset and its size, as shares of the texture; 0 lies at the top left

private:
    int Count() const;
};

// Animates the material of its object's renderer, in real time.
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
    std::string EncodePropertyLess() const;  // tells materials with other textures apart

    std::shared_ptr<engine::Shader> AlphaBlendShader, AdditiveShader;
    std::shared_ptr<engine::Material> material;  // none: a new one of the shader that `blend` names
    BlendMode blend = BlendMode::AlphaBlend;
    LayerMode layer = LayerMode::Middle;
    bool savematfile = true;  // for the tools that write templates
    engine::Color color{1, 1, 1, 1};
    float brightness = 1;
    std::shared_ptr<engine::Texture> mainTex, maskTex;
    float uoffset = 0, voffset = 0, uscale = 1, vscale = 1, uvrotate = 0;
    float maskuoffset = 0, maskvoffset = 0, maskuscale = 1, maskvscale = 1, maskuvrotate = 0;
    float delay = 0;  // seconds before it shows

    static void Describe(engine::Class<EffectMaterialScript>& c);

private:
    void SetVisible(bool visible);
    void TakeQueue();

    // Effects are pooled: each showing begins anew.
    struct Showing {
        bool isNew = true;         // the pool has just reset the material's queue
        bool bDelayStart = false;  // the delay is over
        bool bDelayEnd = false;    // the only round is over
        double startTime = 0;      // of the delay, later of the tile
        int tile = 0;
    } now_;
    bool alphaChanged = true;
};

// Fades its object's material along a curve.
class AlphaCurve : public engine::Component {
public:
    void OnWake() override;
    void OnActivate() override;
    void OnTick() override;

    engine::Curve ani;
    std::string colorName = "_TintColor";

    static void Describe(engine::Class<AlphaCurve>& c);

private:
    std::shared_ptr<engine::Material> renderMat;
    engine::Color cl{1, 1, 1, 1};
    float initA = 1;
    double time = 0;
    bool stop = false;
};
