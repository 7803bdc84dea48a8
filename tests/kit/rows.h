#pragma once
#include "engine/services/text.h"
#include "lua/script_fn.h"
#include "script/lua_mgr.h"

// Scripts that answer each request for a configuration row with the row that the test has defined:
//
//     kit::Row("GetSkillTable", 7, "showtype = 2, min_dis = 3");
//
// `ConfigData.Any.GetRow(id)` returns `Rows.GetRow[id]`; `GetRow(id, line)` returns a line of that row.
namespace kit {

inline constexpr const char* kRowScripts = R"(
    local function making(make)
        return setmetatable({}, {__index = function(all, name)
            local made = make(name)
            all[name] = made
            return made
        end})
    end
    Rows = making(function() return {} end)
    ConfigData = making(function() return making(function(getter)
        if not getter:find("^Get") then return nil end
        return function(id, line)
            local row = id and Rows[getter][id]
            if row and line then return row[line] end
            return row
        end
    end) end)
)";

// Defines a row. `getter` is the last part of the getter's name, `fields` is the inside of a Lua table. A later
// call replaces the row.
inline void Row(const std::string& getter, int id, const std::string& fields) {
    ScriptGlobals();
    LuaMgr::DoString(engine::Format("Rows.{0}[{1}] = ", getter, id) + "{" + fields + "}");
}

}  // namespace kit
