#include "combat/combat_records.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto VRN_LimitParam::TestCanDo(const StateParameter& request) const -> bool {
    NOT_BUILT();
    return {};
}
