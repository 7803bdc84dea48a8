#include "kit/net_world.h"
#include "lua/script_fn.h"

namespace {

// Scripts create and use message records and buffers.
struct NetScripts : NetWorld {
    template <class T>
    T Eval(const std::string& text) {
        return LuaMgr::DoString(text).at(0).As<T>();
    }
};

TEST_F(NetScripts, CanCreateEveryRecord) {
#define RECORD(Name, ...) \
    if (const auto* c = engine::Classes().Find(#Name); !c || c->constructors.empty()) ADD_FAILURE() << #Name;
#define RECORDS "messages/all.def"
#include "messages/each.inc"
}

TEST_F(NetScripts, PackAndUnpackRecords) {
    LuaMgr::Instance();
    EXPECT_EQ(Eval<std::string>(R"(
        local out, from = NetWriteBuffer(), MsgData_sRoleInfo()
        from.SelectIndex, from.RoleCount = -1, 2
        for i = 1, 2 do
            local role = MsgData_sLoginRole()
            role.ID, role.Name[0] = (1 << 40) + i, 64 + i
            from.Roles:Add(role)
        end
        from:pack(out)
        local read, to = NetReadBuffer(), MsgData_sRoleInfo()
        read:Init(out.Data, 0, out.Length)
        to:unpack(read)
        return table.concat({out.Length, to.SelectIndex, to.Roles.Count, to.Roles[1].ID - (1 << 40),
                             to.Roles[1].Name[0], VRN_NetMsgDef.S_ROLEINFO}, ' '))"),
              "226 -1 2 2 66 6003");
}

TEST_F(NetScripts, SeeTheBytesOfAMessageUntilItIsHandled) {
    LuaMgr::Instance();
    const std::vector<u8> body{1, 2, 3};
    const auto reader = NetReadBuffer::CacheBuff();
    reader->Init(body, 0, 3);
    ScriptGlobals().Set("reader", reader);
    LuaMgr::DoString(R"(
        local coded = CommonTools.TextDecode
        bytes = reader.buff
        bytes[1] = 9
        assert(#bytes == 3 and reader:ReadInt8() == 1 and reader:ReadInt8() == 9)
        local list = coded(bytes)
        assert(list == bytes and bytes[1] ~= 9)
        coded(bytes)
        assert(bytes[1] == 9)
        reader:Reset()
        assert(#bytes == 0 and not pcall(function() return bytes[0] end))
    )");
    EXPECT_EQ(body[1], 2);
}

TEST_F(NetScripts, ReadBytesIntoArraysAndLists) {
    LuaMgr::Instance();
    EXPECT_EQ(Eval<std::string>(R"(
        local out, read = NetWriteBuffer(), NetReadBuffer()
        out:WriteBytes({1, 2, 3, 4, 5, 6, 7})
        out:WriteString('ab', 0)
        read:Init(out.buff, 0, out.pos)
        local record, list, fixed = MsgData_sVerifyAccount(), {9}, {0, 0}
        read:ReadBytes(record.data, 3)
        read:ReadBytes(list, 2)
        read:ReadBytes(list, -5)
        read:ReadBytes(fixed)
        return table.concat({record.data.Count, record.data[2], #list, list[3], fixed[1], fixed[2],
                             read:ReadString(0), tostring(pcall(read.ReadInt8, read))}, ' '))"),
              "3 3 3 5 6 7 ab false");
}

}  // namespace
