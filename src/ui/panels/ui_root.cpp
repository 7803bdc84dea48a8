/*
 * Creates the canvas on the first Get and again if the object has since been destroyed; after a
 * failed load, the next call tries again.
 */
#include "ui/panels/ui_root.h"

#include "assets/resource_loader.h"
#include "engine/interface/widgets.h"
#include "ui/panels/panel_mgr.h"

engine::Node* UiRoot::Get() {
    if (!object_) {
        object_ = ResLoader::Make(path_, {.active = true});
        if (!object_) return nullptr;
        // Without a name, "UI/Templates/FlyText/FlyTextRoot" gives "FlyTextRoot". A path without a
        // slash is used whole, because npos + 1 wraps to 0.
        object_->name = name_.empty() ? path_.substr(path_.rfind('/') + 1) : name_;
        if (auto* canvas = object_->Get<engine::Canvas>()) {
            canvas->SetCamera(MainPanelMgr::Instance()->uiCamera.Get());
            if (sortingOrder_) canvas->sortingOrder = *sortingOrder_;
        }
        engine::Persist(object_.Get());
    }
    return object_->node();
}
