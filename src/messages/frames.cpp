#include "messages/frames.h"

#include "messages/codec.h"

void MsgData_sFrameMsg::pack(NetWriteBuffer& out) const { fields(*this, FieldWriter(out)); }

// Written by hand, because the number of bytes isn't the field right before them as in other records.
void MsgData_sFrameMsg::unpack(NetReadBuffer& in) {
    len = in.ReadUInt16();
    packet_count = in.ReadUInt16();
    content.clear();
    in.ReadBytes(content, len);
}

DEFINE_RECORD(MsgData_sFramePacketDesc)
