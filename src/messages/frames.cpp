#include "messages/frames.h"

#include "messages/codec.h"

void MsgData_sFrameMsg::pack(NetWriteBuffer& out) const { fields(*this, FieldWriter(out)); }

// Unlike elsewhere the count of the bytes doesn't stand right before them.
void MsgData_sFrameMsg::unpack(NetReadBuffer& in) {
    len = in.ReadUInt16();
    packet_count = in.ReadUInt16();
    content.clear();
    in.ReadBytes(content, len);
}

DEFINE_RECORD(MsgData_sFramePacketDesc)
