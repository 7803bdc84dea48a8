#pragma once
#include <functional>
#include <map>
#include <set>
#include <unordered_map>

#include "core/event_mgr.h"
#include "engine/objects/ref.h"
#include "engine/objects/single.h"
#include "engine/services/math.h"

struct MsgData_sChangePos;
struct MsgData_sMonsterMoveTo;
struct MsgData_sOtherChangeDir;
struct MsgData_sOtherMoveStop;
struct MsgData_sOtherMoveTo;

// Receives the server's moves of one object. Positions are in client units (x, z).
class IMoveHandler {
public:
    virtual ~IMoveHandler() = default;
    virtual void OnMoveTo(engine::Vec2 from, engine::Vec2 to) = 0;
    virtual void OnChangeDir(float dir) = 0;
    virtual void OnMoveStop(engine::Vec2 stopPos, float stopDir) = 0;
    virtual void OnMonsterMoveTo(engine::Vec2 to) = 0;
};

// Forwards the server's move messages to the movers of the actors.
class VRN_MoveMsgHub : public engine::Single<VRN_MoveMsgHub> {
public:
    static inline bool bFly = false;  // a teleport was requested and not answered yet

    void Init();  // called on each entry into the login scene; adds the listeners only once
    // Does nothing when the id already has a handler.
    void AddMoveHandler(std::int64_t id, engine::Ref<IMoveHandler> handler);
    // Does nothing when the id has another handler.
    void RemoveHandler(std::int64_t id, const IMoveHandler* handler);
    void Update();  // delivers moves that have waited
    // Lets the server's moves for this actor wait until `Release`, while a cutscene directs the actor. Does
    // nothing for actors that the server doesn't move.
    void Hold(std::int64_t id);
    void Release() { held_.clear(); }
    void PlaceLater(const MsgData_sChangePos& place);  // for an actor that is held, or isn't created yet
    void Forget(std::int64_t id) { waiting_.erase(id), held_.erase(id); }
    void ClearCacheMoveHandlerPos() { waiting_.clear(), repeatsUntil_ = 0; }
    void OnLoginResumed();  // after a lost connection

private:
    using Move = std::function<void(IMoveHandler&)>;
    IMoveHandler* HandlerOf(std::int64_t id) const;
    IMoveHandler* FreeHandlerOf(std::int64_t id) const { return held_.contains(id) ? nullptr : HandlerOf(id); }
    void Deliver(std::int64_t id, const Move& move, bool mayWait);
    void OnDispatchMoveTo(const MsgData_sOtherMoveTo& move);
    void OnDispatchChangeDir(const MsgData_sOtherChangeDir& turn);
    void OnDispatchMoveStop(const MsgData_sOtherMoveStop& stop);
    void OnDispatchMonsterMoveTo(const MsgData_sMonsterMoveTo& move);
    void OnDispatchMonsterChangePos(const MsgData_sChangePos& place);

    std::unordered_map<std::int64_t, engine::Ref<IMoveHandler>> mMoveHandlerDict;
    std::map<std::int64_t, Move> waiting_;  // the latest move of each actor that has no mover yet, or is held
    std::set<std::int64_t> held_;           // actors that a cutscene directs
    double repeatsUntil_ = 0;               // until this time, the server may repeat where the local player is
    Listeners events_;
};
