#pragma once
#include "messages/field_codec.h"

// Converts item records to a text for the chat and back: packed, compressed, in Base64. Scripts write the records
// into `CacheWriter`, and read them from `CacheReader` in the same order.
struct EquipTipInfo {
    static const std::shared_ptr<NetWriteBuffer>& CacheWriter();
    static const std::shared_ptr<NetReadBuffer>& CacheReader();

    static std::string ConvertWriterToString();
    static void InitCacheReader(std::string_view text);  // an unreadable text leaves the reader empty
};
