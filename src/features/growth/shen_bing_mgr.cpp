#include "features/growth/shen_bing_mgr.h"

#include "script/config/config_data_mgr.h"

int ShenBingMgr::GetShenBingModelId(int id) {
    return ConfigDataMgr::Instance()->BagItem().GetShenBingConfig(id).GetOr<int>("model");
}

int ShenBingMgr::GetShenBingSkinModelID(int id) {
    return ConfigDataMgr::Instance()->BagItem().GetShenBingSkinConfig(id).GetOr<int>("model");
}
