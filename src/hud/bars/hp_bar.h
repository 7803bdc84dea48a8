#pragma once
#include <string>
#include <vector>

#include "core/actor_type.h"
#include "engine/interface/text.h"
#include "hud/hud_pool.h"

class CActorObject;
class LuaTable;
class VRN_COtherPlayer;

// The colours in which another player is shown.
struct PlayerColors {
    const char* name;  // colour of the name, "RRGGBB"
    bool redStrip;
};
// What the colours of another player depend on; "own" values are those of the local player.
struct PlayerSight {
    int ownFaction = 0, faction = 0;
    int ownMode = 0;  // PKModeType
    int state = 0;    // PKStateType
    bool inOwnTeam = false, inOwnGuild = false;
    bool guildsFight = false;  // true on maps for wars between guilds
    bool canBeAttacked = false;
};
PlayerColors ColorsOf(const PlayerSight& player);

// True for monsters whose camp isn't an enemy of the local player's.
bool IsFriendly(const CActorObject& actor);

// The bar over an actor: name, health with a trail that shrinks more slowly, title, buffs and speech. `Init` also
// refreshes it.
class HPBar : public HudElement {
public:
    static constexpr const char* NormalRgb = "35E40C";
    static constexpr const char* YellowRgb = "35E40C";
    static constexpr const char* GreenRgb = "00DE15";
    static constexpr const char* GreyRgb = "413a36";
    static constexpr const char* RedRgb = "F91515";
    static constexpr const char* MonsterColor = "E62800FF";
    static constexpr const char* FriendColor = "28E600FF";
    static constexpr const char* BIND_NAME = "E_top";

    // `value` is the current health, 0 to 1; `num` is the number of sections of a boss's bar. `ani` is true when
    // the bar already shows this actor: the trail then shrinks to the new health.
    virtual void Init(engine::SceneObject* owner, float value, int num, bool ani);
    virtual void SetValue(float v, bool ani);
    virtual void SetPetLevel(const CActorObject& actor);
    void SetBindNode(engine::SceneObject* owner, const std::string& name);

    void InitPKStatus(int status);  // for the local player
    void InitPKStatus(const VRN_COtherPlayer& player);
    void ChangeFaction(int iCamp);  // colours the bars of other players; monsters get other bars
    void UpdateGuild();
    void ChangeHeroTitle(const LuaTable& title);  // a row of "t_title"; empty: no title
    void ChangeKiller(bool bShow, const std::string& icon);
    void ChangeFlag(const std::string& flag);
    void ShowDialog(const std::string& dialogText, float time);

    CActorObject* Actor() const { return m_Actor.Get(); }

    void OnTick() override;
    void OnLateTick() override { UpdatePosition(); }

    // Parts of the template. Each may be missing.
    engine::Ref<engine::Image> ValueImage, MoveImage, PkLogo, ImageHeroTitle, FlagImage;
    engine::Ref<engine::Text> LordText, NameText, MateNameText, DialogText;
    engine::Ref<engine::RectNode> NameRT, BuffRT, DialogRT;
    std::vector<engine::Ref<engine::Image>> BuffImages;  // the first one marks a killer
    // After a loss the trail shrinks for `AniBaseTime + AniTime * loss` seconds; a loss of 1 is a whole bar.
    float AniTime = 0.2f;
    float AniBaseTime = 0.3f;

    ActorType BarType = AT_NONE;  // selects the pool of the bar, together with `IsFriend`
    bool IsFriend = false;        // from the template for friendly monsters

    static void Describe(engine::Class<HPBar>& c);

protected:
    virtual void UpdateHPShow();
    virtual void UpdatePosition();
    void ClearExamples();  // call it before setting the actor; only the first call has an effect

    engine::Ref<CActorObject> m_Actor;
    float m_CurValue = 0;   // health that was shown last, 0 to 1
    float m_MoveValue = 0;  // end of the trail, 0 to 1
    float m_AniSpeed = 0;
    std::int64_t m_MaxHp = 0;  // the actor's maximum when its health was shown last

private:
    void ShowMapParts(bool isPlayer);
    void ShowName(const CActorObject& actor);
    void SetNameTextValue(const char* rgb);
    void SetHpImageType(bool isPk);
    void UpdateBuff();
    void UpdateDialog();
    void HideDialog();

    engine::Ref<engine::Node> BindNode;
    engine::Ref<engine::Text> m_GuildName;
    engine::Ref<engine::SceneObject> TitleEffect;
    std::string TitleEffectPath;
    std::string lordName, playerName;
    int playerLvl = 1;
    bool self = false;
    bool showTitle = false;  // the map shows titles; otherwise it may show buffs
    bool showBuff = false;
    double buffTime = 0;
    double DialogEndTime = 0;
    bool DialogTimeOut = true;
};
