#include "navigation/movers/follow_player.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/show/clip_player.h"
#include "lua/script_fn.h"

using engine::Vec3;

void FollowPlayer::OnDeactivate() {
    CancelCalls();
    Leave();
}

// Passes the master's id as well, because the master may be gone already.
void FollowPlayer::Leave() {
    if (!std::exchange(started, false)) return;
    Fire(GE_MAGICKEY_INFO_DESTORY, [&](EventParameter& p) {
        p.objParameter = Master.Get();
        p.longParameter = masterID;
    });
}

void FollowPlayer::Start() {
    started = true;
    masterID = Master->serverID;
    ActionSwitchTime = ScriptGlobals().GetPath<float>("ConfigData.ConstsConfig.NameToValue.standbyCd.val1");
    lastUpdateTime = engine::Clock::Now();
    StandAt(Master->GetPosition() - Master->node()->forward() * 3.0f);
    Fire(GE_MAGICKEY_INFO_CREATE, [&](EventParameter& p) { p.objParameter = Master.Get(); });
    mAnimator = Get<engine::ClipPlayer>();
    bleisurePlaying = false;
    Play(idle);
    DelayFollow();
}

void FollowPlayer::OnTick() {
    if (!Master) return Leave();
    if (!started) Start();
    PlayLeisure();
    if (isFollowed) Follow();
    if (engine::Clock::Now() - lastUpdateTime > UpdatePeriod) CheckDistance();
}

void FollowPlayer::PlayLeisure() {
    interval -= float(engine::Clock::Delta());
    if (isFollowed) return;
    if (interval <= 0) {
        interval = ActionSwitchTime;
        if (!leisure.empty()) {
            Play(leisure);
            bleisurePlaying = true;
        }
    }
    if (bleisurePlaying && !(mAnimator && mAnimator->IsPlaying(leisure))) {
        bleisurePlaying = false;
        Play(idle);
    }
}

void FollowPlayer::Follow() {
    interval = ActionSwitchTime;
    const Vec3 offset = Master->GetPosition() - node()->position();
    if (engine::SquaredLength(offset) <= MinSquareDistance) {
        Play(idle);
        isFollowed = false;
    }
    Vec3 direction = engine::Normalized(offset);
    direction.y = 0;
    StandAt(node()->position() + direction * float(engine::Clock::Delta()) * speed);
    if (direction != Vec3(0)) node()->SetForward(direction);
}

void FollowPlayer::CheckDistance() {
    lastUpdateTime = engine::Clock::Now();
    const Vec3 master = Master->GetPosition();
    const float distance = engine::SquaredLength(master - node()->position());
    if (distance >= ViewSquareDistance) {
        isFollowed = true;
        StandAt(master);
    } else if (distance >= MaxSquareDistance && !isFollowed) {
        if (bCanFollowed)
            Call<&FollowPlayer::DelayFollow>(engine::Random::Float(0.1f, DelayTimeRange));
        else
            isFollowed = true;
    }
}

void FollowPlayer::DelayFollow() {
    CancelCalls<&FollowPlayer::DelayFollow>();
    isFollowed = true;
    Play(run);
}

void FollowPlayer::Play(const std::string& clip) {
    if (mAnimator && !clip.empty()) mAnimator->Play(clip);
}

// Over a river or a chasm without ground, the companion keeps its height.
void FollowPlayer::StandAt(Vec3 place) {
    if (const auto ground = VRN_BaseTool::GroundToWalkOn(place)) place.y = *ground + fTerrainHight;
    node()->SetPosition(place);
}
