#pragma once
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "messages/field_codec.h"

namespace kit {

// Brings an actor into the scene, as the server's message does.
template <class Record>
void EnterScene(const Record& record) {
    NetWriteBuffer out;
    record.pack(out);
    const auto in = std::make_shared<NetReadBuffer>();
    in->SetBuff({out.Data(), out.Data() + out.Length()});
    in->maxpos = out.Length();
    Fire(GE_OBJ_ENTER_SCENE, [&](EventParameter& p) { p.objParameter = engine::Value(in); });
}

}  // namespace kit
