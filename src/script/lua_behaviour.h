#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/class.h"
#include "engine/objects/object.h"
#include "lua/lua_handle.h"

// A scene object that a component's script can use as a global variable.
struct InjectionObj : engine::Shared {
    std::string name;  // name of the variable; blank: the object's name
    engine::Ref<engine::SceneObject> value;
};

// Runs a script for a scene object. The script has its own global variables. It may define the functions OnWake,
// OnBegin, OnTick, OnActivate, OnDeactivate and OnRemove, which are called like those of a native component.
class LuaBehaviour : public engine::Component {
public:
    using VoidDelegate = engine::Delegate<void(engine::SceneObject* go, int idx)>;

    std::string LuaPath;
    std::vector<std::shared_ptr<InjectionObj>> Injections;
    VoidDelegate mCellCallBack;  // set by the script; called with the object's index in a scroll list

    LuaTable InitLua();
    LuaTable GetEnvTable();  // loads the script, unless that was tried before
    std::string GetPath() const;
    void ScrollCellIndex(int idx);
    int Index() const { return m_Index; }
    bool ScriptRead() const { return m_Read; }  // true when the script ran to its end without an error

    ~LuaBehaviour() override;  // public, because templates create the component by name
    void OnWake() override;
    void OnBegin() override;
    void OnTick() override;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnRemove() override;

    static void Describe(engine::Class<LuaBehaviour>& c);

protected:
    LuaTable scriptEnv;

private:
    void Release();
    static inline int CurIndex = 0;
    bool m_Init = false;  // true after the first attempt to load the script
    bool m_Read = false;
    int m_Index = 0;
    LuaFunction luaOnWake, luaOnBegin, luaOnTick, luaOnActivate, luaOnDeactivate, luaOnRemove;
};
