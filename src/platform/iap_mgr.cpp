#include "platform/iap_mgr.h"

#include "actor/player_data.h"
#include "core/base64.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/services/log.h"
#include "messages/account.h"
#include "net/manager.h"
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

void VRN_IAPMgr::OnWake() { events_.On(GE_PLAYER_DATA_INIT, this, &VRN_IAPMgr::SendKept); }

void VRN_IAPMgr::IAPPayCallback(const std::string& data) {
    const engine::Json answer = engine::Json::Parse(data);
    const int result = ResultOf(answer);
    if (result == kHostOk) Verify(FromBase64(answer.At("msg").As<std::string>()));
    Fire(GE_THIRDPARTY_PAY, [&](EventParameter& p) { p.intParameter = result, p.intParameter1 = payID; });
}

void VRN_IAPMgr::Verify(engine::Bytes data) {
    constexpr std::size_t kMost = NetWriteBuffer::kSize - sizeof(i32);
    // Don't throw: the purchase must still be reported as a success, or the player would pay again.
    if (data.size() > kMost)
        return engine::LogError(
            engine::Format("A receipt of {0} bytes is too large to send; the limit is {1}", data.size(), kMost));
    if (CoreEntry::netMgr()->IsNetConnectted()) return Send(data);
    kept_.push_back({PlayerData::Instance()->RoleID, std::move(data)});
}

void VRN_IAPMgr::SendKept() {
    if (!CoreEntry::netMgr()->IsNetConnectted()) return;
    const std::int64_t me = PlayerData::Instance()->RoleID;
    std::erase_if(kept_, [&](const Receipt& receipt) {
        if (receipt.role != 0 && receipt.role != me) return false;
        Send(receipt.data);
        return true;
    });
}
