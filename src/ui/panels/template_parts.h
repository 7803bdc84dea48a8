#pragma once
#include <string>

#include "engine/objects/object.h"

// Put an instance of another template below their object.

// Where its object is, when it wakes.
class TemplateLoader : public engine::Component {
public:
    std::string m_Path;
    int order = 0;           // sorting order of the instance's renderers; below 1: their own
    bool orderSame = false;  // else the parts keep their distances and the lowest one gets `order`
    engine::Ref<engine::SceneObject> LoadedObject;

    void SetOrder(int order);
    void OnWake() override;

    static void Describe(engine::Class<TemplateLoader>& c);
};

// In a place and size of its own, when it wakes or is first asked for. The path goes before the object.
class ObjectInstance : public engine::Component {
public:
    std::string m_Path;
    engine::Ref<engine::SceneObject> m_Object;
    engine::Vec3 m_Position{0}, m_Scale{1};
    bool m_ClearChild = false;  // takes away what was there

    engine::SceneObject* Instance();
    void OnWake() override { Instance(); }

    static void Describe(engine::Class<ObjectInstance>& c);

private:
    void Make();
    engine::Ref<engine::SceneObject> m_Instance;
    bool m_Init = false;
};
