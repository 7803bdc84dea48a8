#pragma once
#include <map>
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

// Who follows the server's moves of one object. Positions are the client's (x, z).
class IMoveHandler {
public:
    virtual ~IMoveHandler() = default;
    virtual void OnMoveTo(engine::Vec2 from, engine::Vec2 to) = 0;
    virtual void OnChangeDir(float dir) = 0;
    virtual void OnMoveStop(engine::Vec2 stopPos, float stopDir) = 0;
    virtual void OnMonsterMoveTo(engine::Vec2 to) = 0;
};

// Brings the server's moves to the movers of the actors.
class VRN_MoveMsgHub : public engine::Single<VRN_MoveMsgHub> {
public:
    static inline bool bFly = false;  // a teleport was asked for and isn't answered yet

    void Init();  // at each entry into the login scene: listeners are added once
    void AddMoveHandler(std::int64_t id, engine::Ref<IMoveHandler> handler);  // the first of an id stays
    void RemoveHandler(std::int64_t id, const IMoveHandler* handler);         // only when it is this one
    void Update();  // delivers monsters' moves that came before their movers
    void ClearCacheMoveHandlerPos() { mCacheMoveHandlerPosDic.clear(); }

private:
    IMoveHandler* HandlerOf(std::int64_t id) const;
    void OnDispatchMoveTo(const MsgData_sOtherMoveTo& move);
    void OnDispatchChangeDir(const MsgData_sOtherChangeDir& turn);
    void OnDispatchMoveStop(const MsgData_sOtherMoveStop& stop);
    void OnDispatchMonsterMoveTo(const MsgData_sMonsterMoveTo& move);
    void OnDispatchMonsterChangePos(const MsgData_sChangePos& place);

    std::unordered_map<std::int64_t, engine::Ref<IMoveHandler>> mMoveHandlerDict;
    std::map<std::int64_t, engine::Vec2> mCacheMoveHandlerPosDic;  // the latest of each id
    Listeners events_;
};
