#include "ui/views/npc_camera_show.h"

#include "assets/resource_loader.h"
#include "core/ui_util.h"

void NpcCameraShow::ShowModel(const std::string& path) {
    NpcCameraShow* view = SharedView<NpcCameraShow>();
    if (!view) return;
    view->object()->SetActive(true);
    view->Show(path);
}

void NpcCameraShow::Show(const std::string& path) {
    UiUtil::ClearAllChild(*modelParent->node());
    engine::SceneObject* model = ResLoader::Make(path, {.parent = modelParent->node()});
    if (!model) return;
    model->node()->SetLocalPosition(engine::Vec3(0));
    model->node()->SetLocalScale(engine::Vec3(1));
}

void NpcCameraShow::DestroyNpcCamera() {
    if (CurModeShow) engine::Destroy(CurModeShow->object());
    CurModeShow = nullptr;
}
