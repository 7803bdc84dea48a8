#pragma once
#include <string>

#include "engine/objects/object.h"

// Components that create an instance of another template below their object.

// Creates the instance when it wakes, at the position of its object.
class TemplateLoader : public engine::Component {
public:
    std::string m_Path;
    int order = 0;           // sorting order for the instance's renderers; below 1: unchanged
    bool orderSame = false;  // all parts get `order`; else the lowest does, and the others keep their distance
    engine::Ref<engine::SceneObject> LoadedObject;

    void SetOrder(int order);
    void OnWake() override;

    static void Describe(engine::Class<TemplateLoader>& c);
};

// Creates the instance at `m_Position`, with `m_Scale`, when it wakes or at an earlier call of `Instance`.
// `m_Path` has priority over `m_Object`.
class ObjectInstance : public engine::Component {
public:
    std::string m_Path;
    engine::Ref<engine::SceneObject> m_Object;
    engine::Vec3 m_Position{0}, m_Scale{1};
    bool m_ClearChild = false;  // first destroy the existing children

    engine::SceneObject* Instance();
    void OnWake() override { Instance(); }

    static void Describe(engine::Class<ObjectInstance>& c);

private:
    void Make();
    engine::Ref<engine::SceneObject> m_Instance;
    bool m_Init = false;
};
