#include "combat/buff_mgr.h"

#include <algorithm>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/heard.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "script/config/config_data_mgr.h"

void BuffMgr::OnBegin() {
    events_.On(GE_BEGIN_LOADSCENE, this, &BuffMgr::OnSceneBegin);
    events_.On(GE_OBJ_CLEAR, this, &BuffMgr::ForgetAllWaiting);  // the server sends the actors' buffs again
}

void BuffMgr::OnSceneBegin() {
    buffList.clear();
    cacheBuff.clear();
}

void BuffMgr::OnTick() {
    mLastTime -= float(engine::Clock::Delta());
    if (mLastTime > 0) return;
    mLastTime = TimeGap;
    CheckCacheBuff();
}

std::vector<std::shared_ptr<BuffData>>::iterator BuffMgr::Waiting(std::int64_t buffId) {
    return std::ranges::find(cacheBuff, buffId, &BuffData::BufferInstanceID);
}

void BuffMgr::AddBuff(const std::shared_ptr<BuffData>& data, CActorObject* target) {
    if (!target) {
        if (const auto waiting = Waiting(data->BufferInstanceID); waiting != cacheBuff.end())
            *waiting = data;
        else
            cacheBuff.push_back(data);
        return;
    }
    SkillDataConfig& rows = ConfigDataMgr::Instance()->Skill();
    const LuaTable row = rows.GetBuffConfig(data->buffType);
    if (!row) return;
    buffList[data->BufferInstanceID] = target;
    const ActorRef carrier = target;
    target->Addbuff(data, target, true);
    if (!carrier) return;
    const CPlayerObject* player = MainPlayer();
    if (player && player->serverID == target->serverID)
        Fire(GE_CC_ADDBUFF, [&](EventParameter& p) { p.longParameter = data->buffType; });
    const int fly = row.GetOr<int>("fly_id");
    if (const LuaTable image = fly ? rows.GetBuffFlyConfig(fly) : LuaTable())
        Fire(GE_FLY_BUFF_IMAGE, [&](EventParameter& p) {
            p.goParameter = target->object();
            p.stringParameter = image.GetOr<std::string>("text_image");
        });
}

void BuffMgr::RemoveBuff(std::int64_t buffId, CActorObject* target) {
    // The buff may still be waiting, although its actor exists by now.
    if (const auto waiting = Waiting(buffId); waiting != cacheBuff.end()) cacheBuff.erase(waiting);
    if (!target) return;
    buffList.erase(buffId);
    target->RemoveBuff(buffId);
}

void BuffMgr::ForgetWaiting(std::int64_t targetID) {
    std::erase_if(cacheBuff, [&](const auto& data) { return data->TargetID == targetID; });
}

void BuffMgr::UpdateBuff(const std::shared_ptr<BuffData>& buff) {
    if (const auto known = buffList.find(buff->BufferInstanceID); known != buffList.end() && known->second)
        known->second->UpdateBuff(buff);
    const auto waiting = Waiting(buff->BufferInstanceID);
    if (waiting == cacheBuff.end()) return;
    // The server's update names neither the target nor the kind of buff: keep both.
    auto merged = std::make_shared<BuffData>(*buff);
    merged->TargetID = (*waiting)->TargetID;
    merged->buffType = (*waiting)->buffType;
    *waiting = merged;
}

void BuffMgr::CheckCacheBuff() {
    for (const auto& data : std::vector(cacheBuff)) {
        CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(data->TargetID);
        if (actor && std::erase(cacheBuff, data)) AddBuff(data, actor);
    }
}

void BuffMgr::Describe(engine::Class<BuffMgr>& c) {
    c.Name("BuffMgr").Base<engine::Component>();
    MEMBERS(c, Field, buffList, cacheBuff, TimeGap);
    MEMBERS(c, Method, AddBuff, RemoveBuff, UpdateBuff, CheckCacheBuff);
    c.Method("OnSceneBegin", &Heard<&BuffMgr::OnSceneBegin>);
}
