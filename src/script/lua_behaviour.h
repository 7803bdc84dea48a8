#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/class.h"
#include "engine/objects/object.h"
#include "lua/lua_handle.h"

// A scene object that a script sees as a global of the given name.
struct InjectionObj : engine::Shared {
    std::string name;  // blank: the object's own
    engine::Ref<engine::SceneObject> value;
};

// Gives a scene object a script of its own, run once in a table of its own, and hands it the component's life:
// OnWake, OnBegin, OnTick, OnActivate, OnDeactivate, OnRemove.
class LuaBehaviour : public engine::Component {
public:
    using VoidDelegate = engine::Delegate<void(engine::SceneObject* go, int idx)>;

    std::string LuaPath;
    std::vector<std::shared_ptr<InjectionObj>> Injections;
    VoidDelegate mCellCallBack;  // the script hears its cell index in a scroll list

    LuaTable InitLua();
    LuaTable GetEnvTable();  // loads the script if that has not been tried
    std::string GetPath() const;
    void ScrollCellIndex(int idx);
    int Index() const { return m_Index; }
    bool ScriptRead() const { return m_Read; }  // to its end, without an error

    ~LuaBehaviour() override;  // public: templates make these components by name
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
    bool m_Init = false;  // the load has been tried
    bool m_Read = false;
    int m_Index = 0;
    LuaFunction luaOnWake, luaOnBegin, luaOnTick, luaOnActivate, luaOnDeactivate, luaOnRemove;
};
