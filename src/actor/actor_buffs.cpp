// The buffs on an actor. A buff may end other buffs, clear the list or recycle the actor. So loops over the list
// use an index or a copy, and a buff is removed from the list before its `OnExit` runs.
#include "actor/actor_object.h"
#include "combat/buff.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "script/config/config_data_mgr.h"

namespace {
int TypeOf(const LuaTable& row) { return row.GetOr<int>("buff_type"); }
}  // namespace

std::shared_ptr<Buff> CActorObject::GetBuff(std::int64_t buffId) {
    for (const auto& buff : buffList)
        if (buff->mBuffId == buffId && !buff->IsFinished()) return buff;  // the server may use an id again
    return nullptr;
}
std::shared_ptr<Buff> CActorObject::GetBuffWithCfgId(int configId) {
    for (const auto& buff : buffList)
        if (buff->mBuffType == configId) return buff;
    return nullptr;
}

// ---- adding buffs

void CActorObject::Addbuff(const std::shared_ptr<BuffData>& buffdata, CActorObject* target, bool isShowTip) {
    AddbuffWithTempParameter(buffdata, target, 0, isShowTip);
}

void CActorObject::AddbuffWithTempParameter(const std::shared_ptr<BuffData>& buffdata, CActorObject* target,
                                            int tempParameter, bool isShowTip) {
    if (!buffdata || buffdata->BufferInstanceID == 0) return;
    const LuaTable row = ConfigDataMgr::Instance()->Skill().GetBuffConfig(buffdata->buffType);
    if (!row) return;
    if (isShowTip && target && (IsLocalPlayer() || target->IsLocalPlayer()) && row.GetOr<int>("buffword") == 1)
        if (const std::string name = row.GetOr<std::string>("name"); !name.empty()) SetFlyText(name, TypeOf(row));
    auto buff = std::make_shared<Buff>(*buffdata, this, target);
    buff->TempParameter = tempParameter;
    buffList.push_back(buff);
    buff->OnEnter();
}

void CActorObject::SetFlyText(const std::string& text, int isGood) {
    constexpr int kBuffText = 4;
    Fire(GE_FLYTEXT, [&](EventParameter& p) {
        p.intParameter = kBuffText;
        p.intParameter2 = isGood;
        p.goParameter = object();
        p.objParameter = engine::Value(text);
    });
}

void CActorObject::UpdateBuff(const std::shared_ptr<BuffData>& buffdata) {
    if (const auto buff = buffdata ? GetBuff(buffdata->BufferInstanceID) : nullptr) buff->ResetBuffState();
}

bool CActorObject::ResetBuffState() {
    const auto buffs = buffList;
    return std::any_of(buffs.begin(), buffs.end(), [](const auto& buff) { return buff->ResetBuffState(); });
}

// Compares a new buff with those of the same type, and ends those that it replaces. Returns true when it isn't to
// be added: it was merged into one of them, or one of them has a higher priority.
bool CActorObject::ReplaceBuffWithType(int iBuffId, CActorObject*, int tempParameter) {
    const LuaTable row = ConfigDataMgr::Instance()->Skill().GetBuffConfig(iBuffId);
    const int mutex = row.GetOr<int>("mutex");
    std::vector<std::shared_ptr<Buff>> replaced;
    bool covered = false;
    for (const auto& old : std::vector(buffList)) {
        if (TypeOf(old->desc) != TypeOf(row)) continue;
        if (old->desc.GetOr<int>("id") == row.GetOr<int>("id")) {
            old->Stacking();
            old->ReplaceBuff();
            old->TempParameter = tempParameter;
            covered = true;
        } else if (mutex < 1 && old->desc.GetOr<int>("priority") > row.GetOr<int>("priority")) {
            covered = true;
        } else if (mutex < 1 || old->desc.GetOr<int>("mutex") == mutex) {
            replaced.push_back(old);
            covered = false;
        }
    }
    for (const auto& buff : replaced) ExitBuff(buff);
    return covered;
}

// ---- ending buffs

void CActorObject::ExitBuff(const std::shared_ptr<Buff>& buff) {
    if (std::erase(buffList, buff)) buff->OnExit();
}

bool CActorObject::RemoveBuff(std::int64_t iBuffId) {
    const auto buff = GetBuff(iBuffId);
    if (buff) buff->OnDie();
    return buff != nullptr;
}

bool CActorObject::RemoveSpecialTypeBuff(BuffEffectType type, int num) {
    std::vector<std::shared_ptr<Buff>> fitting;
    for (const auto& buff : buffList)
        if (buff->desc && buff->desc.GetOr<int>("action_type") == int(type)) fitting.push_back(buff);
    bool ended = false;
    for (; num > 0 && !fitting.empty(); --num) {
        const auto picked = fitting.begin() + engine::Random::Int(0, int(fitting.size()));
        (*picked)->OnDie();
        fitting.erase(picked);
        ended = true;
    }
    return ended;
}

// Ends up to `count` + 1 buffs, and returns false when there are fewer. `iType` is a mask: it matches the buffs
// whose type has no bits outside of it.
bool CActorObject::RemoveBuff(int iType, int count) {
    for (std::size_t i = 0; i < buffList.size(); ++i) {
        const auto buff = buffList[i];
        const int type = TypeOf(buff->desc);
        if ((type & iType) != type) continue;
        buff->OnDie();
        if (count-- < 1) return true;
    }
    return false;
}

void CActorObject::BuffOnDie() {
    for (std::size_t i = 0; i < buffList.size();) {
        const auto buff = buffList[i];
        buff->OnDie();
        if (buff->IsFinished())
            ExitBuff(buff);
        else
            ++i;
    }
}

void CActorObject::BuffOnStealth(bool) {
    for (std::size_t i = 0; i < buffList.size(); ++i) std::shared_ptr(buffList[i])->OnStealth(m_bStealthState);
}

void CActorObject::ClearBuff() {
    while (!buffList.empty()) ExitBuff(std::shared_ptr(buffList.front()));
}
