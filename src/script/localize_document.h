#pragma once
#include "engine/objects/object.h"
#include "lua/lua_handle.h"

// Texts by number, made by the scripts. As a component it fills its object's text when it wakes.
class LocalizeDocument : public engine::Component {
public:
    static inline std::string PARAM_SP_CHAR =
        "&";                                // between several parameters in one text; the scripts split there
    static inline LuaFunction mGetDocCall;  // string (int id, string param)

    int ID = 0;  // 0: none
    std::string Param;

    static std::string GetDoc(int id, const std::string& param = {});
    // With names, which may hold the separator themselves.
    static std::string GetDocOf(int id, const std::string& name, const std::string& other = {});

    void OnWake() override;
    void OnRemove() override { mGetDocCall = {}; }  // the scripts may have replaced the function
    static void Describe(engine::Class<LocalizeDocument>& c);
};
