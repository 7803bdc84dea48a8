#pragma once
#include <filesystem>
#include <string>

#include "engine/interface/rect_node.h"
#include "engine/interface/widgets.h"
#include "engine/objects/routine.h"

// Replaces the client's code module when the content server offers another version, then asks for a restart. After
// an error the old module stays, and the update of the packages begins. In the first scene it is disabled:
// `VRN_GameInitEntry` enables it once the client may leave this scene.
class VRN_UIDllUpdate : public engine::Component {
public:
    void OnBegin() override;
    void OnClickOK();

    engine::Ref<engine::RectNode> Progress;
    engine::Ref<engine::Text> TipText;
    engine::Ref<engine::SceneObject> DialogGo;
    engine::Ref<engine::Button> OKButton;
    std::string dllFileName = "client_module.bin";  // file name on the server and on the device

    static void Describe(engine::Class<VRN_UIDllUpdate>& c);

private:
    engine::Routine CheckDllVersion();
    engine::Routine LoadDll();
    bool Install(const engine::Bytes& packed) const;
    void ShowProgress(float progress);
    void GoOn(const char* textId);

    std::string remoteDllVerson;  // version file as sent by the server; the second line is the digest
    std::filesystem::path localDllBase;
};
