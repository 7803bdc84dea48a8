/*
 * Replaces the packet key with one from the host's configuration, but only after the whole text
 * has parsed, so a bad value never leaves a half-changed key.
 */
#include <charconv>

#include "core/log_mgr.h"
#include "core/platform_tool.h"
#include "net/packet.h"

void VRN_PacketUtil::ReadKey() {
    const std::string text = PlatformTool::GetConfig("EncryptKey");
    if (text.empty()) return;
    std::array<u8, 30> key;
    bool valid = text.size() == 2 * key.size();
    for (std::size_t i = 0; valid && i < key.size(); ++i) {
        const char* digits = text.data() + 2 * i;
        // For "7g", parsing stops after one character, so the pair is refused.
        valid = std::from_chars(digits, digits + 2, key[i], 16).ptr == digits + 2;
    }
    if (valid)
        EncryptKey = key;
    else
        LogMgr::ConsoleError(
            "The host's EncryptKey isn't 60 hexadecimal digits. The client uses its built-in key.");
}
