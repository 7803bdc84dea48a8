#include "engine/class.h"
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

// Fills an array or table as it is, or appends `len` bytes to it.
void ReadBytes(Reader& in, const Value& dest, std::optional<i64> len) {
    if (len && *len <= 0) return;
    if (auto* table = dest.If<std::shared_ptr<engine::ScriptTable>>()) {
        const i64 from = len ? i64((*table)->Count()) : 0, count = len.value_or((*table)->Count());
        const u8* bytes = in.Take(count);
        for (i64 i = 0; i < count; ++i) (*table)->Set(from + i + 1, bytes[i]);
        return;
    }
    auto* view = dest.If<std::shared_ptr<engine::View>>();
    if (!view || !(*view)->Valid() || !(*view)->list) engine::ThrowTypeError("list", dest);
    const engine::ListOps& list = *(*view)->list;
    if (len && !list.insert) engine::ThrowTypeError("list that can grow", dest);
    void* const data = (*view)->data;
    const i64 size = i64(list.count(data)), count = len.value_or(size);
    const u8* bytes = in.Take(count);
    for (i64 i = 0; i < count; ++i) len ? list.insert(data, size + i, bytes[i]) : list.set(data, i, bytes[i]);
}

void DescribeBuffers(engine::Registry& registry) {
    Class<Writer> w = registry.Begin<Writer>("NetWriteBuffer");
    w.Constructor<>().StaticProperty("CacheBuff", &Writer::CacheBuff);
    MEMBERS(w, Field, buff, pos);
    w.Property(
         "Data", +[](Writer & self) -> auto& { return self.buff; })
        .Property("Length", &Writer::Length);
    w.Method("Reset", &Writer::Reset).Method("WriteString", &Writer::WriteString);
    w.Method("WriteInt8", &Writer::WriteInt8).Method("WriteUInt8", &Writer::WriteUInt8);
    w.Method("WriteInt16", &Writer::WriteInt16).Method("WriteUInt16", &Writer::WriteUInt16);
    w.Method("WriteInt32", &Writer::WriteInt32).Method("WriteUInt32", &Writer::WriteUInt32);
    w.Method("WriteInt64", &Writer::WriteInt64).Method("WriteUInt64", &Writer::WriteUInt64);
    w.Method("WriteFloat", &Writer::WriteFloat).Method("WriteDouble", &Writer::WriteDouble);
    w.Method(
        "WriteBytes", +[](Writer& self, const std::vector<u8>& bytes) { self.WriteBytes(bytes); });

    Class<Reader> r = registry.Begin<Reader>("NetReadBuffer");
    r.Constructor<>().StaticProperty("CacheBuff", &Reader::CacheBuff);
    r.Property(
        "buff", +[](Reader& self) { return std::vector<u8>(self.buff.begin(), self.buff.end()); },
        &Reader::SetBuff);
    MEMBERS(r, Field, pos, maxpos);
    r.Method(
        "Init", +[](Reader& self, std::vector<u8> data, i32, i32 len) {
            self.SetBuff(std::move(data));
            self.pos = 0;
            self.maxpos = len;
        });
    r.Method("Reset", &Reader::Reset).Method("ReadString", &Reader::ReadString);
    r.Method("ReadInt8", &Reader::ReadInt8).Method("ReadUInt8", &Reader::ReadUInt8);
    r.Method("ReadInt16", &Reader::ReadInt16).Method("ReadUInt16", &Reader::ReadUInt16);
    r.Method("ReadInt32", &Reader::ReadInt32).Method("ReadUInt32", &Reader::ReadUInt32);
    r.Method("ReadInt64", &Reader::ReadInt64).Method("ReadUInt64", &Reader::ReadUInt64);
    r.Method("ReadFloat", &Reader::ReadFloat).Method("ReadDouble", &Reader::ReadDouble);
    r.Method("ReadBytes", &ReadBytes, {Value()});
}

// ---- messages

void DescribeIds(engine::Registry& registry) {
    Class<VRN_NetMsgDef> ids = registry.Begin<VRN_NetMsgDef>("VRN_NetMsgDef");
    constexpr std::pair<const char*, i16> kIds[] = {
#define MESSAGE_ID(Name, Id) {#Name, Id},
#include "messages/message_ids.def"
#undef MESSAGE_ID
    };
    for (const auto& [name, id] : kIds) ids.Constant(name, id);

    using Login = VRN_NetMsgLoginDef;
    registry.Begin<Login>("VRN_NetMsgLoginDef").Constant("LoginSystem", Login::LoginSystem);
    registry.Enum<Login::enLoginSystem>("VRN_NetMsgLoginDef.enLoginSystem", {
#define ID(name) {#name, Login::name}
                                                                                ID(cLogin),
                                                                                ID(cSelectServer),
                                                                                ID(cCreateAccount),
                                                                                ID(cCreateActor),
                                                                                ID(cDeleteActor),
                                                                                ID(cActorList),
                                                                                ID(cEnterGame),
                                                                                ID(cRandomName),
                                                                                ID(sUserLogin),
                                                                                ID(sSelectServerAck),
                                                                                ID(sCreateActor),
                                                                                ID(sCreateAccount),
                                                                                ID(sDeleteActor),
                                                                                ID(sActorList),
                                                                                ID(sEnterGame),
                                                                                ID(sRandomName),
#undef ID
                                                                            });
    registry.Enum<Login::logintype>("VRN_NetMsgLoginDef.logintype", {{"dev", Login::dev}, {"sdk", Login::sdk}});
}

void DescribeRecordBase(engine::Registry& registry) {
    Class<MsgData> c = registry.Begin<MsgData>("MsgData");
    c.Method("reset", &MsgData::reset);
    c.Method(
        "pack", +[](MsgData& self, const std::shared_ptr<Writer>& out) {
            if (out) self.pack(*out);
        });
    c.Method(
        "unpack", +[](MsgData& self, const std::shared_ptr<Reader>& in) {
            if (in) self.unpack(*in);
        });
}

}  // namespace

void RecordFields::Add(const char* name, const engine::FieldType& type, const void* member) {
    engine::Row& row = data.rows.emplace_back();
    row.name = name;
    row.access = engine::kScript;
    row.owner = &data;
    row.field = &type;
    row.offset = static_cast<const char*>(member) - static_cast<const char*>(record);
}

void DescribeRecord(engine::ClassData& data, std::shared_ptr<MsgData> (*make)()) {
    data.bases.push_back(&typeid(MsgData));
    engine::Row& create = data.constructors.emplace_back();
    create.name = "new";
    create.kind = engine::RowKind::Method;
    create.isStatic = true;
    create.invoke = &engine::detail::InvokeStaticAs<std::shared_ptr<MsgData>>;
    create.method = engine::AnyMethod(make);
    create.signature = &engine::detail::SignatureOf<>::kSignature;
}

// ---- the connection

void NetMgr::Describe(Class<NetMgr>& c) {
    using M = NetMgr;
    c.Name("NetMgr").Base<engine::Component>();
    c.Method("connect", &M::connect).Method("forceClose", &M::forceClose).Method("disconnect", &M::disconnect);
    c.Method("IsNetConnectted", &M::IsNetConnectted).Method("IsLogin", &M::IsLogin);
    c.Method("ResetLoginStaus", &M::ResetLoginStaus);
    c.Method("getSettedHost", &M::getSettedHost).Method("getSettedPort", &M::getSettedPort);
    c.Property("Reconnect", &M::Reconnect).Property("HearBeatDelay", &M::HearBeatDelay);
    c.Method("bindConnect", &M::bindConnect).Method("bindConnectClose", &M::bindConnectClose);
    c.Method("bindConnectError", &M::bindConnectError).Method("addConnectCB", &M::addConnectCB);
    c.Method("addConnectCloseCB", &M::addConnectCloseCB).Method("addConnectErrorCB", &M::addConnectErrorCB);
    c.Method("removeConnectCB", &M::removeConnectCB).Method("removeConnectCloseCB", &M::removeConnectCloseCB);
    c.Method("removeConnectErrorCB", &M::removeConnectErrorCB);
    c.Method("send", static_cast<void (M::*)(i32, const std::shared_ptr<engine::ScriptTable>&)>(&M::send),
             {Value()});
    c.Method(
        "send", +[](M& self, i32 cmd, const std::shared_ptr<MsgData>& data) {
            data ? self.send(cmd, *data) : self.send(cmd);
        });
    c.Method("bindMsgHandler", &M::bindMsgHandler).Method("unbindMsgHandler", &M::unbindMsgHandler);
    c.Method("bindMsgExHandler", &M::bindMsgExHandler).Method("unbindMsgExHandler", &M::unbindMsgExHandler);
    c.Method("AddToMainThreadFun", &M::AddToMainThreadFun).Method("AddHearBeatDelay", &M::AddHearBeatDelay);
    c.Method("setActorId", &M::setActorId).Method("getActorId", &M::getActorId);
    c.Method("setAccountId", &M::setAccountId).Method("getAccountId", &M::getAccountId);
    c.Method("LoadSettings", &M::LoadSettings);
    c.StaticField("HeartTick", &M::HeartTick).StaticField("HEART_BEAT_CHECK", &M::HEART_BEAT_CHECK);
    c.StaticField("HEAR_BEAT_GAP", &M::HEAR_BEAT_GAP).StaticField("HEAR_BEAT_TIME_OUT", &M::HEAR_BEAT_TIME_OUT);
    c.StaticField("HEART_BEAT_LOST_MAX", &M::HEART_BEAT_LOST_MAX);
}

namespace {

void DescribeConnection(engine::Registry& registry) {
    registry.Add<NetMgr>();
    registry.Enum<NetMgr::Page>("NetMgr.Page",
                                {{"login", NetMgr::login}, {"actor", NetMgr::actor}, {"game", NetMgr::game}});
    registry.Enum<NetMgr::ConnectInfo>("NetMgr.ConnectInfo", {
#define INFO(name) {#name, NetMgr::name}
                                                                 INFO(connectlogin),
                                                                 INFO(loginok),
                                                                 INFO(loginfailed),
                                                                 INFO(cannotlogin),
                                                                 INFO(connectactor),
                                                                 INFO(actorok),
                                                                 INFO(connectgame),
                                                                 INFO(gameok),
                                                                 INFO(connectedlogin_Successfull),
                                                                 INFO(connecttimeout),
#undef INFO
                                                             });
    registry.Begin<IPEndPoint>("IPEndPoint")
        .Field("Address", &IPEndPoint::Address, engine::kRead)
        .Field("Port", &IPEndPoint::Port, engine::kRead)
        .Method("ToString", &IPEndPoint::ToString);

    using R = VRN_NetReconnect;
    Class<R> c = registry.Begin<R>("VRN_NetReconnect");
    c.StaticField("CloseReason", &R::CloseReason).Method("BindConnect", &R::BindConnect);
    c.Method("RegisterNetMsg", &R::RegisterNetMsg).Method("onConnectedClose", &R::onConnectedClose);
    c.Method("onConnectedError", &R::onConnectedError).Method("StartReconnect", &R::StartReconnect);
    c.Method("ReqReconnect", &R::ReqReconnect).Method("SendReconnectEvent", &R::SendReconnectEvent);
    c.Method("IsTipsDialogShow", &R::IsTipsDialogShow).Method("RequestToLogin", &R::RequestToLogin);
    c.Method("ForceToReconnect", &R::ForceToReconnect).Method("onBtnGotoLogin", &R::onBtnGotoLogin);
}

void DescribeServerList(engine::Registry& registry) {
    registry.Begin<ServerData>("ServerData")
        .Constructor<>()
        .Field("id", &ServerData::id)
        .Field("show", &ServerData::show)
        .Field("state", &ServerData::state)
        .Field("name", &ServerData::name)
        .Field("ip", &ServerData::ip)
        .Field("port", &ServerData::port)
        .Field("group", &ServerData::group)
        .Field("advice", &ServerData::advice)
        .Field("param", &ServerData::param);
    registry.Begin<GroupData>("GroupData")
        .Constructor<>()
        .Field("id", &GroupData::id)
        .Field("name", &GroupData::name)
        .Field("show", &GroupData::show)
        .Field("param", &GroupData::param);
    using L = ServerList;
    Class<L> c = registry.Begin<L>("ServerList");
    c.StaticProperty("Instance", &L::Instance).Method("LoadServerList", &L::LoadServerList);
    c.Property("ServersList", &L::ServersList).Property("ServerGroup", &L::ServerGroup);
    c.Property("IsSuccess", &L::IsSuccess).Method("LoadLocalList", &L::LoadLocalList);
    c.Method("LoadRemoteList", &L::LoadRemoteList).Method("ReadServerList", &L::ReadServerList);
    c.Method("GetRemoteCallback", &L::GetRemoteCallback);
}

}  // namespace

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
    DescribeRecordBase(registry);
    RegisterWorldMessages(registry);
    RegisterFightsMessages(registry);
    RegisterItemsMessages(registry);
    RegisterGrowthMessages(registry);
    RegisterSocialMessages(registry);
    RegisterQuestsMessages(registry);
}
