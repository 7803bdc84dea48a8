#include "core/text_asset.h"

#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/services/assets.h"

std::optional<std::string> LoadText(const std::string& path, bool decode) {
    CoreEntry::gResLoader();  // the first access creates the loader
    // Load through ABMgr: when the scripts read their last text, at the end of the run, the loader is already
    // destroyed.
    auto asset = ABMgr::Instance()->Load<engine::TextAsset>(path);
    if (!asset) return std::nullopt;
    std::string text = asset->Text();
    if (decode) CommonTools::TextDecode(text);
    return text;
}

void TellSenseless(const std::string& path) { ABMgr::Instance()->TellFault(path, engine::AssetKind::Text); }
