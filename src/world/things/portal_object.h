#pragma once
#include "actor/entity.h"
#include "lua/lua_handle.h"

class CPlayerObject;

enum Portal_Type : int {
    PT_NONE = 0,
    PT_NORMAL = 1,
    PT_SECRET = 2,
    PT_ACTIVITY = 3,
    PT_INNERMAP = 4,
    PT_LINGSHOU = 5,
    PT_GRAB = 6,
    PT_RIDE = 7,
    PT_DIALOG = 8,
};

// A portal: the player who enters it is taken elsewhere.
class VRN_CPortalObject : public CEntity {
public:
    bool m_IsFromModelPool = false;  // false for portals without a model, which share one pool

    void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void OnTick() override;
    void RecycleObj() override;
    const LuaTable& PortalCfg() const { return m_PortalCfg; }
    engine::SceneObject* EffectObj() const { return m_EffectObj.Get(); }
    bool isInRange() const;
    void OnEnter();  // called when the player enters
    // Called when a journey leads to a portal. If it is this one, it takes the player even from inside.
    void Expect(engine::Vec3 goal);
    // Called when the server has put the player somewhere else, or has revived the player there. That may be
    // inside a portal, for example when another one leads there: it takes the player only after the player has
    // left it.
    static void OnArrival(engine::Vec3 from);

    static void Describe(engine::Class<VRN_CPortalObject>& c);

private:
    bool IsInRange(CPlayerObject& player, engine::Vec3 place) const;
    bool IsGoal(engine::Vec3 goal) const;  // whether a walk to that place on the map leads to this portal
    void EndVisit();                       // does nothing while the player is inside
    bool IsPassed() const;                 // an automatic walk leads the player through it to another place

    static constexpr float kCheckEvery = 0.3f;  // seconds between two looks for the player

    LuaTable m_PortalCfg;
    engine::Ref<engine::SceneObject> m_EffectObj;
    bool m_IgnoreEnter = false;  // the player is inside; must leave first to use the portal again
    Portal_Type m_Type = PT_NONE;
    float m_Radius = 0;
    float m_CheckGap = kCheckEvery;
};
