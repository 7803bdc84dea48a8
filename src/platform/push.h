#pragma once
#include <string>

// Push messages. Does nothing, because the channels in use have push services of their own.
class VRN_XGPush {
public:
    static VRN_XGPush* Instacen() {
        static VRN_XGPush instance;
        return &instance;
    }
    bool isInit = false;
    void Init() {}
    void Register() {}
    static void Bind(const std::string& /*account*/) {}
    static void Append(const std::string& /*account*/) {}
};
