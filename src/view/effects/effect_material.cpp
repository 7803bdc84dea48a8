#include "view/effects/effect_material.h"

#include <algorithm>

#include "core/md5.h"
#include "engine/objects/frame.h"
#include "engine/show/renderer.h"

using engine::Vec4;

// ---- TileSequence

int TileSequence::Count() const {
    return engine::TruncToInt(std::max(1.0, double(std::max(tileCol, 1)) * double(std::max(tileRow, 1))));
}

TileSequence::Next TileSequence::After(int tile, double shownFor) const {
    constexpr double kShortest = 0.00001;
    const int count = Count();
    if (seqType != SeqType::TimeSequence && seqType != SeqType::TimeRandom) {
        const int fixed = engine::TruncToInt(seqValue) % count;
        return {fixed < 0 ? fixed + count : fixed};
    }
    if (count == 1 || shownFor < std::max(double(seqValue), kShortest)) return {tile % count};
    if (seqType == SeqType::TimeRandom) return {engine::Random::Int(0, count), true};
    return {(tile + 1) % count, true, once && tile + 1 >= count};
}

Vec4 TileSequence::Place(int tile) const {
    const int columns = std::max(tileCol, 1), rows = std::max(tileRow, 1);
    const auto width = 1 / float(columns), height = 1 / float(rows);
    return {float(tile % columns) * width, float(rows - 1 - tile / columns) * height, width, height};
}

// ---- EffectMaterialScript

void EffectMaterialScript::OnWake() {
    auto* renderer = Get<engine::Renderer>();
    if (!renderer) return;
    if (material) {
        material = renderer->OwnMaterial();
    } else {
        material =
            std::make_shared<engine::Material>(blend == BlendMode::Additive ? AdditiveShader : AlphaBlendShader);
        renderer->SetOwnMaterial(material);
        RefreshTexture();
    }
    RefreshParameter();
}

void EffectMaterialScript::OnActivate() {
    now_ = {.startTime = engine::Clock::RealTime()};
    alphaChanged = true;
}

void EffectMaterialScript::RefreshTexture() {
    if (!material) return;
    material->Set("_MainTex", mainTex);
    if (maskTex) material->Set("_MaskTex", maskTex);
}

void EffectMaterialScript::RefreshParameter() {
    if (!material) return;
    material->Remove(maskTex ? "MASK_OFF" : "MASK_ON");
    material->Set(maskTex ? "MASK_ON" : "MASK_OFF", true);
    material->SetColor(color);
    material->Set("_UVParam", Vec4(uoffset, voffset, uscale, vscale));
    material->Set("_Rotate", uvrotate);
    material->Set("_MaskUVParam", Vec4(maskuoffset, maskvoffset, maskuscale, maskvscale));
    material->Set("_MaskRotate", maskuvrotate);
    material->Set("_Brightness", brightness);
    TakeQueue();
}

void EffectMaterialScript::TakeQueue() {
    material->renderQueue = layer == LayerMode::Front ? 2999 : layer == LayerMode::Back ? 3001 : 3000;
}

void EffectMaterialScript::OnTick() {
    if (!material) return;
    if (std::exchange(now_.isNew, false)) TakeQueue();
    const double now = engine::Clock::RealTime();
    if (delay > 0 && !now_.bDelayStart) {
        if (now - now_.startTime <= double(delay)) return SetVisible(false);
        now_.bDelayStart = true;
        now_.startTime = now;
    }
    if (!now_.bDelayEnd) {
        const Next next = After(now_.tile, now - now_.startTime);
        if (next.changes) now_.startTime = now;
        now_.tile = next.tile;
        now_.bDelayEnd = next.ends;
        material->Set("_UVTile", Place(now_.tile));
    }
    SetVisible(!now_.bDelayEnd);
}

void EffectMaterialScript::SetVisible(bool visible) {
    if (visible && !alphaChanged) return;
    alphaChanged = !visible;
    engine::Color shown = material->color();
    shown.a = visible ? color.a : 0;
    material->SetColor(shown);
}

std::string EffectMaterialScript::EncodePropertyLess() const {
    constexpr std::size_t kMask = 256, kBlend = 512;
    engine::Bytes key(kBlend + 1);
    const auto put = [&](const std::shared_ptr<engine::Texture>& texture, std::size_t at) {
        if (!texture) return;
        if (texture->name.size() > key.size() - at) throw std::length_error("the texture's name is too long");
        std::ranges::copy(texture->name, key.begin() + std::ptrdiff_t(at));
    };
    put(mainTex, 0);
    put(maskTex, kMask);
    key[kBlend] = std::uint8_t(blend);
    return MD5SumTool::GetMD5(key);
}

// ---- AlphaCurve

void AlphaCurve::OnWake() {
    renderer_ = Get<engine::SkinnedRenderer>();
    if (!renderer_) renderer_ = Get<engine::MeshRenderer>();
}

void AlphaCurve::OnActivate() {
    time = 0;
    stop = false;
}

void AlphaCurve::OnTick() {
    const auto material = renderer_ ? renderer_->OwnMaterial() : nullptr;
    if (!material || ani.Keys().empty()) return;
    const bool isNew = std::exchange(faded_, material) != material;  // `VRN_MaterialQuality` replaces materials
    if (stop && !isNew) return;
    Advance();
    for (const char* name : {"_TintColor", "_Color"})  // "_Color" wins when the material has both
        if (material->HasProperty(name)) colorName = name;
    engine::Color color = material->Has(colorName) ? material->GetColor(colorName) : engine::Color{1, 1, 1, 1};
    color.a = ani.At(float(time));
    material->Set(colorName, color);
}

// Runs for twice the length of the keys, so that a curve that repeats or swings back does so once before the time
// starts again.
void AlphaCurve::Advance() {
    if (stop) return;
    const double first = ani.Keys().front().time, end = 2 * double(ani.LastTime()) - first;
    time += engine::Clock::Delta();
    if (time <= end) return;
    stop = ani.wrap == engine::CurveWrap::Clamp;
    if (!stop) time = first;
}
