#pragma once
#include <string>

#include "core/setting_file.h"
#include "engine/objects/single.h"

namespace engine {
template <class T>
class Class;
}

// The client's switches and tuning values: the text file "Data/CommonSetting".
class CommonSetting : public engine::Object {
public:
    static CommonSetting* Instance();

    // Replaces the values; a missing file leaves them as they were. Every load but the first tells the listeners
    // of GE_MSG_CLIENTSETTINGS_CHANGE.
    virtual void ReLoadClientSettingData();

    bool GetBoolValue(const std::string& key) const;    // true for whole numbers other than 0 only
    int GetIntValue(const std::string& key) const;      // -1 when missing, 0 when it isn't a number
    float GetFloatValue(const std::string& key) const;  // likewise
    std::string GetStringValue(const std::string& key) const;

    static void Describe(engine::Class<CommonSetting>& c);

protected:
    template <class T>
    friend T* LoadedSettings();
    bool bInit = false;  // the first load is over
    SettingTable mData;
};

// The one instance of a settings class, read when it is first asked for.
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
