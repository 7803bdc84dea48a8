/*
 * Turns the bytes in one shared writer into chat text, and chat text back into bytes in one shared
 * reader. Both buffers live until the program ends, so each conversion works on what was last put
 * into them.
 */
#include "features/items/equip_tip.h"

#include "core/log_mgr.h"
#include "engine/services/base64.h"
#include "net/packet.h"

const std::shared_ptr<NetWriteBuffer>& EquipTipInfo::CacheWriter() {
    static const auto writer = std::make_shared<NetWriteBuffer>();
    return writer;
}

const std::shared_ptr<NetReadBuffer>& EquipTipInfo::CacheReader() {
    static const auto reader = std::make_shared<NetReadBuffer>();
    return reader;
}

std::string EquipTipInfo::ConvertWriterToString() {
    return engine::ToBase64(VRN_PacketUtil::compress_lz4(CacheWriter()->Body()));
}

void EquipTipInfo::InitCacheReader(std::string_view text) {
    static std::array<u8, 2048> payload;
    // Reset before the checks, so that empty or invalid text leaves no records of the previous
    // item.
    CacheReader()->Reset();
    if (text.empty()) return;
    try {
        const i32 length = VRN_PacketUtil::uncompress_lz4(engine::FromBase64(text), payload);
        CacheReader()->Init(payload, 0, length);
    } catch (const std::invalid_argument&) {
        LogMgr::LogError("the item text from the chat isn't valid Base64: {0} characters", text.size());
    }
}
