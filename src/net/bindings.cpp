/*
 * Makes the network code available to scripts: buffers, message ids, message records, the
 * connection and the server list. Each group has a function that adds its classes to the registry,
 * and `RegisterNet` calls them, followed by the functions that register the messages of each area.
 * Lambdas stand in where a member needs a fixed parameter type or a null check. Message classes
 * take another way: `DescribeRecord` and `RecordFields::Add` write their rows directly.
 */
#include "engine/objects/class.h"
#include "messages/describe_record.h"
#include "messages/message_ids.h"
#include "net/manager.h"
#include "net/server_list.h"

using engine::Class;
using engine::Value;

// ---- buffers

namespace {

using Reader = NetReadBuffer;
using Writer = NetWriteBuffer;

// Without `len`, overwrites all elements of the array or table. With `len`, appends so many bytes to it.
void ReadBytes(Reader& in, const Value& dest, std::optional<i64> len) {
    // A length of zero or less reads nothing, and `dest` isn't even checked then.
    if (len && *len <= 0) return;
    if (auto* table = dest.If<std::shared_ptr<engine::ScriptTable>>()) {
        // Script tables count from 1. A table with 3 elements and a `len` of 2 gets the new bytes
        // at 4 and 5; without `len`, elements 1 to 3 are overwritten.
        const i64 from = len ? i64((*table)->Count()) : 0, count = len.value_or((*table)->Count());
        const u8* bytes = in.Take(count);
        for (i64 i = 0; i < count; ++i) (*table)->Set(from + i + 1, bytes[i]);
        return;
    }
    auto* view = dest.If<std::shared_ptr<engine::View>>();
    // Whatever isn't a table has to be a valid view that has list operations.
    if (!view || !(*view)->Valid() || !(*view)->list) engine::ThrowTypeError("list", dest);
    const engine::ListOps& list = *(*view)->list;
    // A list without `insert` can still be overwritten, so it is refused only when `len` asks for
    // more elements.
    if (len && !list.insert) engine::ThrowTypeError("list that can grow", dest);
    void* const data = (*view)->data;
    // The size is taken once, before the loop makes the list grow: with 3 elements, the new ones
    // go to indices 3, 4 and so on.
    const i64 size = i64(list.count(data)), count = len.value_or(size);
    const u8* bytes = in.Take(count);
    for (i64 i = 0; i < count; ++i) len ? list.insert(data, size + i, bytes[i]) : list.set(data, i, bytes[i]);
}

// Shows scripts the bytes of a reader as a list. The list always has the reader's current bytes, so it is empty
// once the message has been handled.
constexpr engine::ListOps kBody{
    .name = [] { return "list of bytes"; },
    .count = [](void* in) { return static_cast<Reader*>(in)->buff.size(); },
    .get = [](void* in, std::size_t i) { return Value(static_cast<Reader*>(in)->buff[i]); },
    .set = [](void* in, std::size_t i, const Value& v) { static_cast<Reader*>(in)->SetByte(i, v.As<u8>()); },
    .insert = nullptr,
    .remove = nullptr,
    .clear = nullptr};
Value BodyOf(Reader& in) {
    Value body;
    // `kBody` gets the reader itself as its data, not a copy of the bytes. `shared_from_this`
    // requires that a shared pointer owns the reader. As `kBody` has no `insert`, `ReadBytes` can
    // overwrite this list but not append to it.
    body.data = std::make_shared<engine::View>(engine::View{&in, &kBody, nullptr, in.shared_from_this(), nullptr});
    return body;
}

void DescribeBuffers(engine::Registry& registry) {
    Class<Writer> w = registry.Begin<Writer>("NetWriteBuffer");
    w.Constructor<>();
    MEMBERS(w, StaticProperty, CacheBuff);
    MEMBERS(w, Field, buff, pos);
    // Another name for `buff`. The return type has to be `auto&`: with plain `auto` the lambda
    // would return a copy of the vector.
    w.Property(
        "Data", [](Writer & self) -> auto& { return self.buff; });
    MEMBERS(w, Property, Length);
    MEMBERS(w, Method, Reset, WriteString, WriteInt8, WriteUInt8, WriteInt16, WriteUInt16, WriteInt32, WriteUInt32,
            WriteInt64, WriteUInt64, WriteFloat, WriteDouble);
    w.Method("WriteBytes", [](Writer& self, const std::vector<u8>& bytes) { self.WriteBytes(bytes); });

    Class<Reader> r = registry.Begin<Reader>("NetReadBuffer");
    r.Constructor<>();
    MEMBERS(r, StaticProperty, CacheBuff);
    // Reading gives the live view from `BodyOf`, while assigning goes through `SetBuff`.
    r.Property("buff", &BodyOf, &Reader::SetBuff);
    MEMBERS(r, Field, pos, maxpos);
    // Reading starts at 0 whatever the first number is. The end comes from `len`, not from the
    // size of the data.
    r.Method("Init", [](Reader& self, std::vector<u8> data, i32, i32 len) {
        self.SetBuff(std::move(data));
        self.pos = 0;
        self.maxpos = len;
    });
    MEMBERS(r, Method, Reset, ReadString, ReadInt8, ReadUInt8, ReadInt16, ReadUInt16, ReadInt32, ReadUInt32,
            ReadInt64, ReadUInt64, ReadFloat, ReadDouble);
    // The default stands for a missing `len`, with which `ReadBytes` overwrites the list instead
    // of appending.
    r.Method("ReadBytes", &ReadBytes, {Value()});
}

// ---- messages

void DescribeIds(engine::Registry& registry) {
    Class<VRN_NetMsgDef> ids = registry.Begin<VRN_NetMsgDef>("VRN_NetMsgDef");
    // The two included lists become rows of this table. Requests, messages and unregistered ones
    // all expand through `MESSAGE_ID` to a name and a number, while `ELEMENT` expands to nothing.
    // So an entry added to a list reaches scripts without a change here.
    constexpr std::pair<const char*, i16> kIds[] = {
#define MESSAGE_ID(Id, Number) {#Id, Number},
#define ELEMENT(...)
#define REQUEST(Name, Id, Number, ...) MESSAGE_ID(Id, Number)
#define MESSAGE REQUEST
#define UNREGISTERED REQUEST
#include "messages/all.def"
#include "messages/message_ids.def"
#undef MESSAGE_ID
#undef ELEMENT
#undef REQUEST
#undef MESSAGE
#undef UNREGISTERED
    };
    for (const auto& [name, id] : kIds) ids.Constant(name, id);

    using Login = VRN_NetMsgLoginDef;
    registry.Begin<Login>("VRN_NetMsgLoginDef").Constant("LoginSystem", Login::LoginSystem);
    registry.Enum<Login::enLoginSystem>(
        "VRN_NetMsgLoginDef.enLoginSystem",
        {NAMED(Login, cLogin, cSelectServer, cCreateAccount, cCreateActor, cDeleteActor, cActorList, cEnterGame,
               cRandomName, sUserLogin, sSelectServerAck, sCreateActor, sCreateAccount, sDeleteActor, sActorList,
               sEnterGame, sRandomName)});
    registry.Enum<Login::logintype>("VRN_NetMsgLoginDef.logintype", {{"dev", Login::dev}, {"sdk", Login::sdk}});
}

// Describes what the message classes have in common. `DescribeRecord` names `MsgData` as their
// base, so these methods needn't be repeated for each of them.
void DescribeRecordBase(engine::Registry& registry) {
    Class<MsgData> c = registry.Begin<MsgData>("MsgData");
    MEMBERS(c, Method, reset);
    c.Method("pack", [](MsgData& self, Writer& out) { self.pack(out); });
    c.Method("unpack", [](MsgData& self, Reader& in) { self.unpack(in); });
}

}  // namespace

// Adds a row for one field of a message. The row keeps pointers to `data` and `type`, so both must
// stay where they are for as long as the row is used.
void RecordFields::Add(const char* name, const engine::FieldType& type, const void* member) {
    engine::Row& row = data.rows.emplace_back();
    row.name = name;
    row.access = engine::kScript;
    row.owner = &data;
    row.field = &type;
    // `member` has to lie inside the object at `record`, as only the distance between them is
    // kept: a record at address 1000 and a member at 1008 give an offset of 8.
    row.offset = static_cast<const char*>(member) - static_cast<const char*>(record);
}

// Gives a message class its base and a static method `new` that calls `make`. As `make` returns a
// pointer to the base, the same code serves every message class and needs no template.
void DescribeRecord(engine::ClassData& data, std::shared_ptr<MsgData> (*make)()) {
    data.bases.push_back(&typeid(MsgData));
    engine::Row& create = data.constructors.emplace_back();
    create.name = "new";
    create.kind = engine::RowKind::Method;
    create.isStatic = true;
    // The type here has to agree with what `make` returns, and the empty signature below with its
    // lack of parameters. Change them together.
    create.invoke = &engine::detail::InvokeStaticAs<std::shared_ptr<MsgData>>;
    create.method = engine::AnyMethod(make);
    create.signature = &engine::detail::SignatureOf<>::kSignature;
}

// ---- the connection

void NetMgr::Describe(Class<NetMgr>& c) {
    using M = NetMgr;
    c.Name("NetMgr").Base<engine::Component>();
    MEMBERS(c, Method, connect, forceClose, disconnect, IsNetConnectted, IsLogin, ResetLoginStaus, getSettedHost,
            getSettedPort);
    MEMBERS(c, Property, Reconnect, HearBeatDelay);
    MEMBERS(c, Method, bindConnect, bindConnectClose, bindConnectError, addConnectCB, addConnectCloseCB,
            addConnectErrorCB, removeConnectCB, removeConnectCloseCB, removeConnectErrorCB);
    // `send` is overloaded, so the cast picks the form that takes a table. The default value lets
    // scripts leave the table out.
    c.Method("send", static_cast<void (M::*)(i32, std::shared_ptr<engine::ScriptTable>)>(&M::send), {Value()});
    c.Method("send", [](M& self, i32 cmd, std::shared_ptr<MsgData> data) {
        // A null record sends the bare command, because `*data` would dereference the null
        // pointer.
        data ? self.send(cmd, *data) : self.send(cmd);
    });
    MEMBERS(c, Method, bindMsgHandler, unbindMsgHandler, bindMsgExHandler, unbindMsgExHandler, AddToMainThreadFun,
            AddHearBeatDelay, setActorId, getActorId, setAccountId, getAccountId, LoadSettings);
    MEMBERS(c, StaticField, HeartTick, HEART_BEAT_CHECK, HEAR_BEAT_GAP, HEAR_BEAT_TIME_OUT, HEART_BEAT_LOST_MAX);
}

namespace {

void DescribeConnection(engine::Registry& registry) {
    registry.Add<NetMgr>();
    registry.Enum<NetMgr::Page>("NetMgr.Page",
                                {{"login", NetMgr::login}, {"actor", NetMgr::actor}, {"game", NetMgr::game}});
    registry.Enum<NetMgr::ConnectInfo>(
        "NetMgr.ConnectInfo", {NAMED(NetMgr, connectlogin, loginok, loginfailed, cannotlogin, connectactor,
                                     actorok, connectgame, gameok, connectedlogin_Successfull, connecttimeout)});
    // Scripts may read the address and the port but not assign them.
    registry.Begin<IPEndPoint>("IPEndPoint")
        .Field("Address", &IPEndPoint::Address, engine::kRead)
        .Field("Port", &IPEndPoint::Port, engine::kRead)
        .Method("ToString", &IPEndPoint::ToString);

    using R = VRN_NetReconnect;
    // No constructor is registered, so scripts can't make one of these themselves.
    Class<R> c = registry.Begin<R>("VRN_NetReconnect");
    MEMBERS(c, StaticField, CloseReason);
    MEMBERS(c, Method, BindConnect, RegisterNetMsg, onConnectedClose, onConnectedError, StartReconnect,
            ReqReconnect, SendReconnectEvent, IsTipsDialogShow, HasRole, RequestToLogin, ForceToReconnect,
            onBtnGotoLogin);
}

void DescribeServerList(engine::Registry& registry) {
    // Scripts can create servers and groups of their own, whereas they get the `ServerList` from
    // `Instance`.
    auto serverData = registry.Begin<ServerData>("ServerData").Constructor<>();
    MEMBERS(serverData, Field, id, show, state, name, ip, port, group, advice, param);
    auto groupData = registry.Begin<GroupData>("GroupData").Constructor<>();
    MEMBERS(groupData, Field, id, name, show, param);
    using L = ServerList;
    Class<L> c = registry.Begin<L>("ServerList");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, LoadServerList);
    MEMBERS(c, Property, ServersList, ServerGroup, IsSuccess);
    MEMBERS(c, Method, LoadLocalList, LoadRemoteList, ReadServerList, GetRemoteCallback);
}

}  // namespace

// Declared here rather than in a header, so the signatures have to match the definitions. A new
// area needs a declaration here and a call in `RegisterNet`; without the call the program still
// builds, but that function never runs from here.
void RegisterWorldMessages(engine::Registry&);
void RegisterFightsMessages(engine::Registry&);
void RegisterItemsMessages(engine::Registry&);
void RegisterGrowthMessages(engine::Registry&);
void RegisterSocialMessages(engine::Registry&);
void RegisterQuestsMessages(engine::Registry&);

void RegisterNet(engine::Registry& registry) {
    DescribeBuffers(registry);
    DescribeIds(registry);
    DescribeConnection(registry);
    DescribeServerList(registry);
    // Comes before the areas below, so that `MsgData` is described ahead of the classes that name
    // it as their base.
    DescribeRecordBase(registry);
    RegisterWorldMessages(registry);
    RegisterFightsMessages(registry);
    RegisterItemsMessages(registry);
    RegisterGrowthMessages(registry);
    RegisterSocialMessages(registry);
    RegisterQuestsMessages(registry);
}
