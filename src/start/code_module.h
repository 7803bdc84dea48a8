#pragma once
#include <filesystem>
#include <string>

#include "engine/interface/rect_node.h"
#include "engine/interface/widgets.h"
#include "engine/objects/routine.h"

// Replaces the client's code module when the content server offers another one, then asks for a restart. Whatever
// fails leaves the module as it is and goes on to the update of the asset packages.
class VRN_UIDllUpdate : public engine::Component {
public:
    void OnBegin() override;
    void OnClickOK();

    engine::Ref<engine::RectNode> Progress;
    engine::Ref<engine::Text> TipText;
    engine::Ref<engine::SceneObject> DialogGo;
    engine::Ref<engine::Button> OKButton;
    std::string dllFileName = "client_module.bin";  // on the server and on the device

    static void Describe(engine::Class<VRN_UIDllUpdate>& c);

private:
    engine::Routine CheckDllVersion();
    engine::Routine LoadDll();
    bool Install(const engine::Bytes& packed) const;
    void ShowProgress(float progress);
    void GoOn(const char* textId);

    std::string remoteDllVerson;  // as the server sent it: the version, and the digest on the second line
    std::filesystem::path localDllBase;
};
