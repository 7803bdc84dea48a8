#include "engine/services/device.h"

#include "engine/objects/frame.h"

namespace engine {

void DeviceState::OpenAddress(const std::string& address) {
    openedAddresses.push_back(address);
    openedAt = Clock::RealTime();
}

DeviceState& Device() {
    static DeviceState& device = *new DeviceState;
    return device;
}

}  // namespace engine
