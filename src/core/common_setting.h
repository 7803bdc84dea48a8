#pragma once
#include <string>

#include "core/setting_file.h"
#include "engine/objects/single.h"

namespace engine {
template <class T>
class Class;
}

// The client's switches and tuning values, read from the text file "Data/CommonSetting".
class CommonSetting : public engine::Object {
public:
    static CommonSetting* Instance();

    // Reads the file again. When it is missing, the values stay unchanged. Each load but the first fires
    // GE_MSG_CLIENTSETTINGS_CHANGE.
    virtual void ReLoadClientSettingData();

    bool GetBoolValue(const std::string& key) const;    // true only for whole numbers other than 0
    int GetIntValue(const std::string& key) const;      // -1 when missing, 0 when it isn't a number
    float GetFloatValue(const std::string& key) const;  // -1 when missing, 0 when it isn't a number
    std::string GetStringValue(const std::string& key) const;

    static void Describe(engine::Class<CommonSetting>& c);

protected:
    template <class T>
    friend T* LoadedSettings();
    bool bInit = false;  // true after the first load
    SettingTable mData;
};

// The only instance of a settings class. The first call creates it and reads its file.
template <class T>
T* LoadedSettings() {
    struct Holder : engine::Single<Holder> {
        T settings;
        void Init() {
            settings.ReLoadClientSettingData();
            static_cast<CommonSetting&>(settings).bInit = true;
        }
    };
    return &Holder::Instance()->settings;
}
