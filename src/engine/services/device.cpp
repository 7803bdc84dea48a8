#include "engine/services/device.h"

namespace engine {

DeviceState& Device() {
    static DeviceState& device = *new DeviceState;
    return device;
}

}  // namespace engine
