#include "ui/panels/template_parts.h"

#include "assets/resource_loader.h"
#include "core/ui_sorting_order.h"
#include "core/ui_util.h"
#include "engine/interface/rect_node.h"

// ---- TemplateLoader

void TemplateLoader::OnWake() {
    if (LoadedObject) return;
    LoadedObject = ResLoader::Make(m_Path, {.parent = node()});
    if (!LoadedObject) return;
    engine::Attach(LoadedObject->node(), node());
    LoadedObject->layer = object()->layer;
    SetOrder(order);
}

void TemplateLoader::SetOrder(int order) {
    if (LoadedObject) VRN_UISortingOrder::SetOrderBelow(*LoadedObject, order, orderSame);
}

// ---- ObjectInstance

engine::SceneObject* ObjectInstance::Instance() {
    if (!std::exchange(m_Init, true) && !m_Instance) Make();  // a copy has the instance that was copied with it
    return m_Instance.Get();
}

void ObjectInstance::Make() {
    if (m_ClearChild) UiUtil::ClearAllChildImmediate(*node());
    if (!m_Path.empty())
        m_Instance = ResLoader::Make(m_Path, {.parent = node()});
    else if (m_Object)
        m_Instance = engine::Instantiate(m_Object.Get(), {.parent = node()});
    if (!m_Instance) return;
    engine::Node& place = *m_Instance->node();
    if (engine::RectNode* rect = place.AsRect())
        rect->SetAnchoredPosition3D(m_Position);
    else
        place.SetLocalPosition(m_Position);
    place.SetLocalScale(m_Scale);
    place.SetRotation(engine::Quat(1, 0, 0, 0));
    m_Instance->SetActive(true);
}
