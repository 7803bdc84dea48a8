#pragma once
#include "engine/single.h"

// The sound clips by id, `CoreEntry::SoundEffectMgr()`.
class VRN_SoundClipMgr : public engine::Single<VRN_SoundClipMgr> {};
