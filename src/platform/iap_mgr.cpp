#include "platform/iap_mgr.h"

#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/services/base64.h"
#include "engine/services/log.h"
#include "handlers/role_mgr.h"
#include "messages/account.h"
#include "platform/host_answer.h"

namespace {

void Send(const engine::Bytes& data) {
    MsgData_cIAPVerify request;
    request.ReceiptData = data;
    request.Size = static_cast<i32>(data.size());
    CoreEntry::netMgr()->send(request);
}

}  // namespace

VRN_IAPMgr* VRN_IAPMgr::Instance() {
    if (!instance) {
        engine::SceneObject* object = engine::NewObject(mIAPGOName);
        engine::Persist(object);
        instance = object->Add<VRN_IAPMgr>();
    }
    return instance.Get();
}

void VRN_IAPMgr::IAPPayCallback(const std::string& data) {
    const engine::Json answer = engine::Json::Parse(data);
    const int result = ResultOf(answer);
    if (result == kHostOk) Verify(engine::FromBase64(answer.At("msg").As<std::string>()));
    Fire(GE_THIRDPARTY_PAY, [&](EventParameter& p) { p.intParameter = result, p.intParameter1 = payID; });
}

void VRN_IAPMgr::Verify(engine::Bytes data) {
    constexpr std::size_t kMost = NetWriteBuffer::kSize - sizeof(i32);
    // Don't throw: the purchase must still be reported as a success, or the player would pay again.
    if (data.size() > kMost)
        return engine::LogError(
            engine::Format("A receipt of {0} bytes is too large to send; the limit is {1}", data.size(), kMost));
    kept_.push_back({std::move(data), RoleMgr::Instance()->ServerId, PlayerData::Instance()->RoleID, {}});
}

// Sends the player's receipts, each only once over the same connection, because the server may credit every one
// that it gets. It does so late in the frame: earlier, a server message may still lead the client to another
// server, and the closed connection would lose a receipt that was sent just before.
void VRN_IAPMgr::OnLateTick() {
    NetMgr& net = *CoreEntry::netMgr();
    std::erase_if(kept_, [&](const Receipt& r) { return net.HasAnswered(r.sent); });
    if (kept_.empty() || !net.Reconnect()->HasRole()) return;
    const int server = RoleMgr::Instance()->ServerId;
    const std::int64_t role = PlayerData::Instance()->RoleID;
    for (Receipt& receipt : kept_) {
        const bool isOwn =
            (!receipt.server || receipt.server == server) && (!receipt.role || receipt.role == role);
        if (!isOwn || !role || receipt.sent.link == net.Link()) continue;
        Send(receipt.data);
        receipt.server = server, receipt.role = role, receipt.sent = net.SendProbe();
    }
}
