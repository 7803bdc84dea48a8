/*
 * The constructor walks through the model's objects once and records their state; Restore writes
 * it back as often as needed. Whatever the model looks like during construction becomes its normal
 * look, so it must not have been changed before. Playing clips and sounds are not recorded but
 * stopped.
 */
#include "actor/model_look.h"

#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "view/effects/quality_parts.h"

using engine::SceneObject;

namespace {

void ResetClips(SceneObject& part) {
    if (auto* clips = part.Get<engine::ClipPlayer>()) {
        clips->StopAll();
        // Speeds aren't recorded either: each clip returns to 1.
        for (const auto& clip : clips->Each()) clip->speed = 1;
    }
}

}  // namespace

ModelLook::ModelLook(SceneObject& model) {
    model.node()->EachBelow([&](engine::Node& node) {
        SceneObject& object = *node.Owner();
        parts_.push_back({&object, object.tag, object.layer, object.ActiveSelf()});
        for (const auto& source : object.GetAll<engine::AudioSource>())
            sounds_.push_back({source, source->volume, source->loop});
        for (const auto& renderer : object.GetAll<engine::SkinnedRenderer>()) {
            Skin skin{renderer, renderer->mesh, renderer->bones, renderer->materials, {}};
            if (const auto* quality = object.Get<VRN_MaterialQuality>(); quality && !quality->Fine().empty()) {
                // The fine materials are recorded in place of the renderer's present ones, so the
                // result doesn't depend on the quality shown at this moment.
                skin.materials = quality->Fine();
                skin.cheap = quality->mats;
            }
            skins_.push_back(std::move(skin));
        }
    });
}

void ModelLook::Restore() const {
    for (const Part& part : parts_) {
        // A reference that has become empty is skipped, and the others are still restored.
        if (!part.object) continue;
        part.object->tag = part.tag;
        part.object->layer = part.layer;
        if (&part != &parts_.front()) part.object->SetActive(part.active);  // the pool activates the model itself
        ResetClips(*part.object);
    }
    for (const Sound& sound : sounds_) {
        if (!sound.source) continue;
        sound.source->Stop();
        sound.source->volume = sound.volume;
        sound.source->loop = sound.loop;
    }
    for (const Skin& skin : skins_) {
        if (!skin.renderer) continue;
        skin.renderer->mesh = skin.mesh;
        skin.renderer->bones = skin.bones;
        skin.renderer->materials = skin.materials;
        if (auto* quality = skin.renderer->Get<VRN_MaterialQuality>()) {
            quality->OnWake();
            quality->mats = skin.cheap;
            // Comes last, when the renderer's materials and `mats` both hold their recorded lists.
            quality->Set();
        }
    }
}
