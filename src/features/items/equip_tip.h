#pragma once
#include "messages/field_codec.h"

// Items as a text for the chat: packed records, compressed, in Base64. The scripts pack the records into the
// writer, and read them back in the same order.
struct EquipTipInfo {
    static const std::shared_ptr<NetWriteBuffer>& CacheWriter();
    static const std::shared_ptr<NetReadBuffer>& CacheReader();

    static std::string ConvertWriterToString();
    static void InitCacheReader(std::string_view text);  // a text that can't be read leaves the reader empty
};
