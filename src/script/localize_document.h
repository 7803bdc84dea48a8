#pragma once
#include "engine/objects/object.h"
#include "lua/lua_handle.h"

// Returns texts by number; the scripts provide them. As a component, it sets its object's text when it wakes.
class LocalizeDocument : public engine::Component {
public:
    static inline std::string PARAM_SP_CHAR = "&";  // separates several parameters in one text
    static inline LuaFunction mGetDocCall;          // the scripts' function: string (int id, string param)

    int ID = 0;  // 0: leaves the object's text as it is
    std::string Param;

    static std::string GetDoc(int id, const std::string& param = {});
    // Inserts one or two names into a text. Use it for names that may contain the separator.
    static std::string GetDocOf(int id, const std::string& name, const std::string& other = {});

    void OnWake() override;
    void OnRemove() override { mGetDocCall = {}; }  // looked up again later: the scripts may have replaced it
    static void Describe(engine::Class<LocalizeDocument>& c);
};
