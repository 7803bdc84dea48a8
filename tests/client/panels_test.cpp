// A person opens the panels of the sample game and uses them, by touch alone.
#include "activities/arena/arena_mgr.h"
#include "client/fingers.h"
#include "combat/skill_data.h"
#include "core/ui_tips.h"
#include "engine/interface/widgets.h"
#include "engine/services/prefs.h"
#include "engine/show/audio.h"
#include "features/items/bag_data.h"
#include "features/items/numbers.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/numbers.h"
#include "features/social/team_data.h"
#include "handlers/ask.h"
#include "messages/account.h"
#include "messages/items.h"
#include "messages/teams.h"
#include "script/lua_mgr.h"
#include "view/effects/setting_mgr.h"

namespace {

// Each test plays against a running client and a sample server: touches go into the client, the
// test changes the server's world directly, and then it waits until the effect shows in the
// client's data or on its panels. The fixture remembers which panel was opened last, and its short
// helpers for reading texts, tapping and dragging refer to that panel, so a test opens a panel
// before it uses them. Other panels, such as questions, are named at the press itself. Several
// tests also stall the server, drop its messages or cut the connection, to see that requests,
// buttons and typed lines survive that.
constexpr int kPotion = 10001, kLargePotion = 10002, kIronSword = 20001, kSteelSword = 20002;

// Adds to the base fixture what the panels need: opening them, reaching their parts by path,
// dragging, changing the server's world and waiting for a lost connection. Its Tap and Entry hide
// those of the base class, so a tap on a bare screen point has to be written as Fingers::Tap.
class PanelsInPlay : public Fingers {
protected:
    // Opens a panel of the menu.
    void Open(const std::string& panel) {
        Press("Menu");
        Press(("Menu/Entries/" + panel).c_str());
        // A failed ASSERT leaves just this helper, not the test. The panel's name is stored
        // further down, so after a failure the helpers still refer to the panel before.
        ASSERT_TRUE(Until([&] { return MainPanelMgr::Instance()->IsShow(panel); }, 2));
        Wait(0.5);  // it pops up
        shown = panel;
    }
    void OpenBag() {
        Press("ChatInfoHolder/Bag");
        Wait(0.5);
        shown = "Bag";
    }
    std::string Text(const std::string& path) {
        // The path starts below the Frame of the panel that was opened last and has to exist
        // there. A label whose object is inactive counts as empty, so that a leftover text isn't
        // taken for a visible one.
        const engine::Node* node = MainPanelMgr::Instance()->GetPanel(shown)->node()->Child("Frame/" + path);
        return node->Owner()->Active() ? node->Get<engine::Text>()->text : "";
    }
    void Tap(const std::string& path) { Press(("Frame/" + path).c_str(), shown.c_str()); }
    engine::Vec2 Entry(const char* list, int index, const char* part = "") {
        return Fingers::Entry(shown, list, index, part);
    }
    void TapEntry(const char* list, int index, const char* part = "") { Fingers::Tap(Entry(list, index, part)); }
    void Drag(engine::Vec2 from, engine::Vec2 to) {
        Hold(from);
        // The finger moves in five equal steps, about a quarter of a second in all: from x = 100
        // to x = 200 it passes 120, 140, 160, 180 and 200. It thus reaches the target before it is
        // lifted there.
        for (int i = 1; i <= 5; ++i) {
            engine::Input::FeedTouch(1, engine::TouchPhase::Moved, glm::mix(from, to, float(i) / 5));
            Wait(0.05);
        }
        Lift(to);
    }
    template <class F>
    void OnServer(F&& change) {
        // The id is read from the client before the change runs, and it finds both the player's
        // record and the body. Tests pass lambdas that refer to their own locals, so they rely on
        // the change being over when this returns.
        world.With([&, id = Me().id](sample::GameWorld& w) { change(w, w.players.at(id), w.objects.at(id)); });
    }

    // Lets the client notice that the connection is lost, which takes some seconds otherwise.
    bool NoticesLoss() {
        // Useful after the server has cut the connection: each round sends another heartbeat,
        // because it takes a failed send for the client to see the loss. Gives false when the
        // client still counts as connected after five seconds.
        return Until(
            [] {
                CoreEntry::netMgr()->send(MsgData_cHeartBeat());  // the first one still seems to arrive
                return !CoreEntry::netMgr()->IsNetConnectted();
            },
            5);
    }
    bool IsBack() {
        // A new connection alone is not enough: the wait ends when the role is there again, since
        // requests of the player need it.
        return Until([] { return CoreEntry::netMgr()->Reconnect()->HasRole(); }, 20);
    }

    // The name of the panel that Text, Tap and Entry refer to. Closing a panel doesn't reset it,
    // and it is empty until Open or OpenBag has run.
    std::string shown;
};

TEST_F(PanelsInPlay, TheBagUsesWearsMovesAndDiscardsItems) {
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, GameObject& body) {
        w.Give(me, kPotion, 3);
        w.Give(me, kSteelSword, 1);
        // The potion restores 100, so 50 becomes 150. That stays below the full health of 220, and
        // the whole effect can be seen.
        body.hp = 50;
        w.TellAttributes(me);
    });
    OpenBag();
    // An empty slot gives 0, which is no item's number here, so that !itemAt(1) reads as "slot 1
    // is empty".
    const auto itemAt = [](int pos, int bag = BagType::ITEM_BAG_TYPE_COMMON) {
        const auto item = BagData::Instance()->GetItemInfo(bag, pos);
        return item ? item->ID : 0;
    };
    TapEntry("Carried", 0);
    EXPECT_EQ(Text("Effect"), "Restores 100 health.");
    Tap("Use");
    EXPECT_TRUE(Until([&] { return Body().hp == 150; }, 2));
    EXPECT_TRUE(Until([&] { return BagData::Instance()->GetItemNumber(0, kPotion) == 2; }, 2));
    Tap("Use");  // it isn't ready yet
    // The count is already 2 before the second tap. Without the pause the check would pass even if
    // another potion were about to disappear.
    Wait(0.5);
    EXPECT_EQ(BagData::Instance()->GetItemNumber(0, kPotion), 2);

    TapEntry("Carried", 1);
    EXPECT_EQ(Text("Use/UseText"), "Put on");
    const int attack = Own().Attack();
    Tap("Use");
    EXPECT_TRUE(Until([&] { return Me().weapon == kSteelSword && Own().Attack() > attack; }, 2));
    // Putting on is an exchange: the iron sword that was worn lands in slot 1, which the steel
    // sword has left. The drag below does the same in the other direction, and the drag to the
    // empty slot 25 is a plain move.
    EXPECT_TRUE(Until([&] { return itemAt(1) == kIronSword; }, 2));
    Drag(Entry("Carried", 1), Entry("Worn", 0));
    EXPECT_TRUE(Until([&] { return Me().weapon == kIronSword && itemAt(1) == kSteelSword; }, 2));
    Drag(Entry("Carried", 1), Entry("Carried", 25));
    EXPECT_TRUE(Until([&] { return itemAt(25) == kSteelSword && !itemAt(1); }, 2));

    TapEntry("Carried", 25);
    Tap("Discard");
    Fingers::Tap({960, 1060});  // beside the question
    // While the question is open, a tap at this point must not reach the bag below it. The same
    // point closes the bag at the end of the test, when no question is in the way.
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("Bag"));
    Press("Frame/Ok", "UICommonTk");
    EXPECT_TRUE(Until([&] { return !itemAt(25); }, 2));
    Fingers::Tap({960, 1060});  // beside the panel
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("Bag"));
}

// On a slow network a player throws the same item away twice, the second time before it disappears. By then its
// slot holds another one. But when the connection was lost, the player can repeat the request at once.
TEST_F(PanelsInPlay, AnItemThatIsThrownAwayTwiceTakesNoOtherWithIt) {
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, auto&) { w.Give(me, kIronSword, 1); });
    OpenBag();
    TapEntry("Carried", 0);
    // The first request gets an answer, but the item stays on the server and in the bag. This
    // holds open the moment between the answer and the change of the slot, in which the player
    // taps again.
    world.server.HandleNext(MsgData_cDiscardItem::kId, [&](const sample::GameRequest& request) {
        world.server.SendTo(request.connection, MsgData_sDiscardItemResult::kRawId, MsgData_sDiscardItemResult());
    });
    // Gives the number of discard requests that the server has received so far, so an unchanged
    // number means that the client kept the second one to itself.
    const auto discard = [&] {
        Tap("Discard");
        Press("Frame/Ok", "UICommonTk");
        return world.server.Count(MsgData_cDiscardItem::kId);
    };
    EXPECT_EQ(discard(), 1);
    EXPECT_EQ(discard(), 1);
    world.server.Cut();
    ASSERT_TRUE(NoticesLoss() && IsBack()) << Lines();
    Wait(0.5);
    // The client must forget what it was waiting for when the connection goes, or the item could
    // not be thrown away any more. The same taps now send a second request.
    EXPECT_EQ(discard(), 2);
    ExpectErrorsOfLostLinks();
}

// On a slow network, the player drags potions onto a sword's slot, and throws the sword away before the server
// answers.
TEST_F(PanelsInPlay, ThrowingAwayAndUsingWaitForItemsThatMove) {
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, GameObject& body) {
        // The items fill the slots in this order: potion 0, steel swords 1 and 2, large potion 3.
        // The drag then concerns slots 0 and 1, while 2 and 3 stay free for use.
        for (const int item : {kPotion, kSteelSword, kSteelSword, kLargePotion}) w.Give(me, item, 1);
        body.hp = 50;
        w.TellAttributes(me);
    });
    OpenBag();
    world.server.Stall(true);
    Wait(0.5);
    Drag(Entry("Carried", 0), Entry("Carried", 1));
    const auto discard = [&](int pos) {
        TapEntry("Carried", pos);
        Tap("Discard");
        Press("Frame/Ok", "UICommonTk");
    };
    const auto use = [&](int pos) {
        TapEntry("Carried", pos);
        Tap("Use");
    };
    // The stalled server hasn't confirmed the move, so the client must send nothing for slots 0
    // and 1. If it did, the server would do the move first and then use or discard what has
    // changed places. Slots 2 and 3 are not part of the move and must react.
    use(0);
    discard(1);
    discard(2);
    use(3);
    world.server.Stall(false);
    const auto carries = [](int item) { return BagData::Instance()->GetItemNumber(0, item); };
    // The large potion is used last. When its effect arrives, the server has dealt with the
    // earlier requests too, and the counts below need no wait of their own.
    EXPECT_TRUE(Until([&] { return carries(kLargePotion) == 0; }, 2));
    EXPECT_EQ(carries(kPotion), 1);
    EXPECT_EQ(carries(kSteelSword), 1) << "only the one that stays where it is";
    for (int i = 0; i < 2; ++i) {  // then the slots wait no longer
        // After the move, slot 0 holds the sword that is left. The new sword comes to the same
        // slot, so the second round also shows that a finished discard releases its slot.
        discard(0);
        EXPECT_TRUE(Until([&] { return carries(kSteelSword) == 0; }, 2));
        OnServer([](sample::GameWorld& w, sample::GamePlayer& me, auto&) { w.Give(me, kSteelSword, 1); });
        EXPECT_TRUE(Until([&] { return carries(kSteelSword) == 1; }, 2));
    }
}

TEST_F(PanelsInPlay, AChestGivesWhatItHolds) {
    constexpr int kChest = 4002;
    const engine::Vec3 place = Player()->GetPosition() + engine::Vec3(2, 0, 0);
    OnServer([&](sample::GameWorld& w, sample::GamePlayer&, GameObject& body) {
        // The server keeps places on the ground as x and z, so the height of the client's position
        // is left out. The chest stands two units beside the player, and the pause below gives the
        // client time to show it before the tap.
        w.Add(GameObject::Collection, kChest, body.map, {place.x, place.z});
    });
    Wait(1);
    Fingers::Tap(OnScreen(place));
    EXPECT_TRUE(Until([] { return BagData::Instance()->GetItemNumber(0, kPotion) == 2; }, 10)) << Lines();
}

// Auto-fight drinks the potion that the player is dragging.
TEST_F(PanelsInPlay, ADraggedItemMayBeUsedUp) {
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, GameObject& body) {
        w.Give(me, kPotion, 1);
        body.hp = 50;
    });
    OpenBag();
    const engine::Vec2 from = Entry("Carried", 0), to = Entry("Carried", 3);
    const auto& picture = *MainPanelMgr::Instance()->GetPanel("Bag")->node()->DeepFindChild("Dragged")->Owner();
    Hold(from);
    engine::Input::FeedTouch(1, engine::TouchPhase::Moved, to);
    Wait(0.1);
    EXPECT_TRUE(picture.Active());
    // Stands in for auto-fight: the request goes out while the finger still holds the potion's
    // picture.
    Ask<MsgData_cUseItem>(0, 0, 1, 0);
    EXPECT_TRUE(Until([] { return BagData::Instance()->GetItemNumber(0, kPotion) == 0; }, 2));
    // The finger is lifted over a slot when the item it carried no longer exists. The picture has
    // to disappear all the same.
    Lift(to);
    Wait(0.1);
    EXPECT_FALSE(picture.Active());
}

TEST_F(PanelsInPlay, LettersGiveTheirGifts) {
    // The experience is enough for the next level, and reaching it makes the server send the
    // letter with two potions.
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, GameObject&) { w.Gain(me, 100); });
    ASSERT_TRUE(Until([] { return MailDataMgr::Instance()->Mail.size() == 1; }, 5));
    Open("Letters");
    TapEntry("Letters", 0);
    ASSERT_TRUE(Until([&] { return Text("Contents") == "You have reached a new level."; }, 2));
    Tap("Take");
    EXPECT_TRUE(Until([] { return BagData::Instance()->GetItemNumber(0, kPotion) == 2; }, 2));
    Tap("Delete");
    EXPECT_TRUE(Until([&] { return Text("Contents") == "You have no letters."; }, 2));
}

TEST_F(PanelsInPlay, SettingsAreKeptForTheNextStart) {
    Open("Settings");
    Tap("SoundsOn");
    EXPECT_EQ(engine::Audio::Started().back().clip->name, "click");
    Tap("SoundsOff");
    EXPECT_FALSE(CoreEntry::flags.cfg_bEaxToggle);
    // The volume drops to 0 only when both are off: with music alone it is 1, after MusicOff it is
    // 0, and switching the sounds on again at the end brings back 1 although the music stays off.
    EXPECT_EQ(engine::Audio::Volume, 1) << "the music goes on";
    Tap("MusicOff");
    EXPECT_EQ(engine::Audio::Volume, 0);
    Tap("Low");
    EXPECT_EQ(SettingMgr::Instance()->PicSetting(), 1);
    // The defaults given here differ from the expected values, so a setting that was not stored at
    // all fails the check. The same goes for the quality, with default 3 and expected 1.
    for (const char* off : {"set_sound", "set_music"}) EXPECT_EQ(engine::Prefs::GetInt(off, 1), 0);
    EXPECT_EQ(engine::Prefs::GetInt("set_quality", 3), 1);
    Tap("SoundsOn");
    EXPECT_TRUE(CoreEntry::flags.cfg_bEaxToggle);
    EXPECT_EQ(engine::Audio::Volume, 1);
}

// The server ignores a request, answers late, or its answer gets lost. Then the player presses the button again.
TEST_F(PanelsInPlay, ButtonsWorkAgainWhenAnAnswerIsMissing) {
    const auto carries = [](int item) { return BagData::Instance()->GetItemNumber(0, item); };
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, auto&) { w.Give(me, kSteelSword, 1); });
    ASSERT_TRUE(Until([&] { return carries(kSteelSword) == 1; }, 5));
    OpenBag();
    TapEntry("Carried", 0);
    // Swallows one request without an answer. The pause of 31 seconds after the tap is meant to
    // outlast the client's patience, after which the button has to send again.
    world.server.HandleNext(MsgData_cSwapItem::kId, [](const sample::GameRequest&) {});
    Tap("Use");
    Wait(31, 0.1);
    world.server.Stall(true);
    Wait(2);  // the server may still read for a moment
    // Both taps fall into the time in which the server is stalled. Putting on is an exchange, so
    // if two requests took effect, the second would take the steel sword off again. That is why
    // the weapon is checked once more a second after it has changed.
    for (int i = 0; i < 2; ++i) {
        Tap("Use");
        Wait(3);
    }
    world.server.Stall(false);
    EXPECT_TRUE(Until([&] { return Me().weapon == kSteelSword; }, 5));
    Wait(1);
    EXPECT_EQ(Me().weapon, kSteelSword);
    Tap("Close");

    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, auto&) {
        // Give reports false when nothing more fits, so this fills the bag to the last slot, and
        // the letter's gift finds no room.
        while (w.Give(me, kSteelSword, 1)) {
        }
        w.Gain(me, 100);  // the next level brings a letter
    });
    ASSERT_TRUE(Until([] { return MailDataMgr::Instance()->Mail.size() == 1; }, 5));
    Open("Letters");
    TapEntry("Letters", 0);
    Wait(0.5);
    Tap("Take");
    EXPECT_TRUE(Until([&] { return Told("The bag is full"); }, 2)) << Lines();
    // Makes room for the gift, without a touch, so that the letter stays open and chosen.
    Ask<MsgData_cDiscardItem>(0, 5);
    Wait(1);
    world.server.Disturb([isDue = std::make_shared<std::atomic<bool>>(true)](i16 cmd) {
        using Fate = sample::GameServer::Fate;
        // The comparison comes first, so other messages don't use up the flag; exchange then gives
        // true a single time. The flag sits behind a shared pointer because an atomic can't be
        // copied, and copies of the lambda must share it.
        return cmd == MsgData_sGetMailItemResult::kId && isDue->exchange(false) ? Fate::GetsLost : Fate::Arrives;
    });
    for (int i = 0; i < 2; ++i) {
        Tap("Take");
        Wait(1);
    }
    // Two and not four: the server has given the gift at the first tap although its answer was
    // lost, and the second tap must not bring another one.
    EXPECT_EQ(carries(kPotion), 2);
    Tap("Delete");
    EXPECT_TRUE(Until([] { return MailDataMgr::Instance()->Mail.empty(); }, 2));
}

TEST_F(PanelsInPlay, TheTeamShowsHealthAndAnswersInvitations) {
    Open("Team");
    // A member without a row gives an empty text, which is how the test sees below that the team
    // is gone.
    const auto health = [&](int member) {
        const engine::Node* row = Row("Team", "Members", member);
        return row ? row->Child("Life/HealthText")->Get<engine::Text>()->text : "";
    };
    Tap("Leave");  // creates a team
    EXPECT_TRUE(Until([&] { return health(0) == "220 / 220" && health(1) == "220 / 220"; }, 6)) << health(0);
    OnServer([](auto&, auto&, GameObject& body) { body.hp = 100; });
    EXPECT_TRUE(Until([&] { return health(0) == "100 / 220"; }, 2)) << health(0);
    Tap("Leave");
    EXPECT_TRUE(Until([&] { return health(0).empty(); }, 2));

    // Of the invitations that arrive while another question is open, the newest one waits.
    const auto question = [] {
        const PanelBase* dialog = MainPanelMgr::Instance()->GetPanel("UICommonTk");
        return dialog->IsShown() ? dialog->node()->Child("Frame/Message")->Get<engine::Text>()->text : "";
    };
    UITips::ShowTipsDialog(
        "Question", "Sure?", "Yes", [] {}, "No", [] {});
    // The letter serves as the number of the team and as the whole name of its leader, which makes
    // the two invitations easy to tell apart.
    for (const u8 leader : {'A', 'B'})
        OnServer([&](sample::GameWorld& w, sample::GamePlayer& me, auto&) {
            MsgData_sTeamInviteRequest invitation;
            invitation.TeamID = leader;
            invitation.LeaderName = {leader};
            w.Tell(me, invitation);
        });
    Wait(0.5);
    EXPECT_EQ(question(), "Sure?");
    Press("Frame/Cancel", "UICommonTk");
    EXPECT_TRUE(Until([&] { return question() == "B invites you into a team."; }, 1)) << question();
    Press("Frame/Ok", "UICommonTk");
    // One approval, for B. The invitation of A has been replaced, so it is neither answered nor
    // shown after this, as the empty question below confirms.
    EXPECT_EQ(world.server.Count(MsgData_cTeamInviteApprove::kId), 1);
    Wait(0.5);
    EXPECT_EQ(question(), "");
}

TEST_F(PanelsInPlay, SkillsAreLearnt) {
    constexpr int kSteadyHand = 10901;
    const SkillData& skills = PlayerData::Instance()->SkillData();
    Open("Skills");
    constexpr int kPlace = 4;  // after the skills of lower levels
    // At the first level the skill is listed but has no button. It appears once the 1500
    // experience have brought the player to level 4 or higher.
    EXPECT_FALSE(Row("Skills", "Skills", kPlace)->Child("Learn")->Owner()->Active());
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, auto&) { w.Gain(me, 1500); });
    ASSERT_TRUE(Until([] { return Own().Level() >= 4; }, 5));
    Wait(0.5);
    TapEntry("Skills", kPlace, "Learn");
    EXPECT_TRUE(Until([&] { return skills.GetSkillLv(kSteadyHand) == 1; }, 2)) << Lines();
}

TEST_F(PanelsInPlay, TheArenaOffersOpponents) {
    Open("Arena");
    TapEntry("Rivals", 1, "Fight");
    EXPECT_TRUE(Until([&] { return Told("Meets Bo in the arena"); }, 20)) << Lines();
}

TEST_F(PanelsInPlay, ThePlayerTalks) {
    // Reads the newest line of the chat, as it appears on the main panel.
    const auto lines = [] {
        return MainPanelMgr::Instance()
            ->GetPanel("UIMain")
            ->node()
            ->Child("ChatInfoHolder/Talk/TalkView/Lines/Line1")
            ->Get<engine::Text>()
            ->text;
    };
    Press("ChatInfoHolder/Say");
    // The line break sends the line. The second line has none and goes out with the button, after
    // a short wait in which the typed text reaches the field.
    engine::Input::FeedText("Hello\n");
    EXPECT_TRUE(Until([&] { return lines().find("Hello") != std::string::npos; }, 2)) << lines();
    Press("ChatInfoHolder/Say");
    engine::Input::FeedText("Anybody there?");
    Wait(0.1);
    Press("ChatInfoHolder/Send");
    EXPECT_TRUE(Until([&] { return lines().find("Anybody") != std::string::npos; }, 2)) << lines();
}

// The client notices a lost connection only after some seconds.
TEST_F(PanelsInPlay, ALineThatNobodyReadsReturnsToTheField) {
    NetMgr& net = *CoreEntry::netMgr();
    const auto& field = *MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("ChatInfoHolder/Say");
    const auto typed = [&] { return field.Get<engine::InputField>()->text(); };
    Press("ChatInfoHolder/Say");
    world.server.Cut();
    engine::Input::FeedText("Hello\n");
    Wait(0.1);
    // The client still believes in the connection, so it has sent "Hello" and cleared the field,
    // though nobody receives it. The rest of the test depends on this state.
    ASSERT_TRUE(net.IsNetConnectted() && typed().empty());
    Press("ChatInfoHolder/Send");  // of an empty field
    Press("ChatInfoHolder/Say");
    engine::Input::FeedText("every");
    ASSERT_TRUE(NoticesLoss()) << Lines();
    engine::Input::FeedText("body");
    Wait(0.5);
    Press("ChatInfoHolder/Send");
    EXPECT_EQ(typed(), "everybody") << "it stays there until the connection is back";
    ASSERT_TRUE(IsBack()) << Lines();
    // The line that is being typed has priority: "Hello" must not overwrite "everybody", and
    // returns to the field when that line has been sent.
    for (const char* line : {"everybody", "Hello"}) {
        ASSERT_TRUE(Until([&] { return typed() == line; }, 1)) << typed() << Lines();
        Press("ChatInfoHolder/Send");
        EXPECT_TRUE(Until([&] { return IsInChat(line); }, 2)) << Lines();
    }
    world.server.Cut();
    OnServer([](sample::GameWorld& w, sample::GamePlayer& me, auto&) { w.Gain(me, 100); });  // everybody is told
    ASSERT_TRUE(NoticesLoss()) << Lines();
    Wait(0.5);
    EXPECT_EQ(typed(), "") << "everybody has read the line";

    // The others read the line, but the player's connection is lost before the server repeats it. Another panel
    // covers the chat meanwhile.
    ASSERT_TRUE(IsBack()) << Lines();
    // The news of the new level is still due from the time of the cut. If it arrived later, it
    // could use up the single disturbance that is set up next for the player's own line.
    EXPECT_TRUE(Until([] { return IsInChat("has reached level 2"); }, 2)) << Lines();
    world.server.Disturb([isDue = std::make_shared<std::atomic<bool>>(true)](i16 cmd) {
        using Fate = sample::GameServer::Fate;
        return cmd == MsgData_sChat::kId && isDue->exchange(false) ? Fate::EndsTheLink : Fate::Arrives;
    });
    Press("ChatInfoHolder/Say");
    engine::Input::FeedText("Goodbye\n");
    // The three are "everybody", "Hello" and "Goodbye". The first "Hello" was lost with the
    // connection, and pressing Send on the empty field sent nothing.
    ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cChat::kId) == 3; }, 2));
    ASSERT_TRUE(NoticesLoss()) << Lines();
    ASSERT_TRUE(Until([&] { return typed() == "Goodbye"; }, 1)) << Lines();
    MainPanelMgr::Instance()->ShowPanel("UIChapter");
    // After the reconnection the line turns up in the chat, so the others have read it. It then
    // has to leave the field again, or the player would say it twice.
    EXPECT_TRUE(Until([] { return IsInChat("Goodbye"); }, 15)) << Lines();
    EXPECT_EQ(typed(), "");
    ExpectErrorsOfLostLinks();
}

// The player stops beside the place, because the friend who has sent it stands there.
TEST_F(PanelsInPlay, ATapOnAPlaceInTheChatLeadsThere) {
    Press("ChatInfoHolder/Say");
    engine::Input::FeedText("(1001,20,44)(1001,20,44)\n");
    const engine::Node* talk =
        MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("ChatInfoHolder/Talk/TalkView/Lines/Line1");
    ASSERT_TRUE(Until([&] { return talk->Owner()->Active(); }, 2));
    Wait(0.1);
    const auto corners = talk->AsRect()->WorldCorners();
    // The mean of two opposite corners is the middle of the line, where the tap meets one of the
    // places in it.
    Fingers::Tap(
        engine::Vec2(MainPanelMgr::Instance()->uiCamera->WorldToScreen((corners[0] + corners[2]) / 2.0f)));
    const auto distance = [] { return engine::Distance(Player()->GetPosition(), {20, 0, 44}); };
    EXPECT_TRUE(Until([&] { return distance() < 3 && Player()->curActorState() == AS_STAND; }, 10)) << Lines();
    // Together with the check above, the player has to stand between 0.9 and 3 units from the
    // place: close by, but not on the spot itself.
    EXPECT_GE(distance(), 0.9f);
}

// The faded chat comes back for each new line, also when somebody says the same again.
TEST_F(PanelsInPlay, TheChatComesBackForEachLine) {
    const engine::Node* talk = MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("ChatInfoHolder/Talk");
    const auto isShown = [&] { return talk->Owner()->Active(); };
    for (int i = 0; i < 6; ++i) {
        MsgData_sChat line;
        line.SenderName = {'B', 'o'};
        line.Channel = ChatChannel::CHAT_CHANNEL_WORLD;
        line.Text = {'H', 'i'};
        // The size has to match the text, here the two bytes of "Hi". As the lines are equal, a
        // chat that compared texts would see nothing new after the first round.
        line.TextSize = 2;
        Tell(line);
        EXPECT_TRUE(Until(isShown, 2)) << i;
        EXPECT_TRUE(Until([&] { return !isShown(); }, 25)) << i;
    }
}

TEST_F(PanelsInPlay, ThePinPutsThePlaceIntoTheField) {
    const auto& field = *MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("ChatInfoHolder/Say");
    const auto typed = [&] { return field.Get<engine::InputField>()->text(); };
    Player()->SetPosition({12.98f, 0, 40.98f});  // rounded up, the place could be inside a wall
    Press("ChatInfoHolder/Place");
    // The second press must not add the place again. The coordinates are cut, not rounded: 12.98
    // becomes 12 and 40.98 becomes 40.
    Press("ChatInfoHolder/Place");
    EXPECT_EQ(typed(), "I am at (1001,12,40)");
    EXPECT_EQ(world.server.Count(MsgData_cChat::kId), 0) << "nobody knows the place yet";
    engine::Input::FeedText("!\n");
    EXPECT_TRUE(Until([] { return IsInChat("I am at "); }, 2));
    EXPECT_EQ(typed(), "");

    // The place in brackets alone takes 12 more characters, which no longer fit behind these 115.
    // The field then has to stay exactly as it was.
    const std::string full(115, 'a');
    field.Get<engine::InputField>()->SetText(full);
    Press("ChatInfoHolder/Place");
    EXPECT_EQ(typed(), full) << "a part of the place would lead nowhere";
}

TEST_F(PanelsInPlay, TheChatShowsTheLongestLinesAsAWhole) {
    const engine::Node& chat = *MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("ChatInfoHolder");
    const engine::RectNode& view = *chat.Child("Talk/TalkView")->AsRect();
    const engine::RectNode& latest = *view.Child("Lines")->ChildAt(0)->AsRect();
    for (const std::string letter : {"n", "中"}) {
        std::string text;
        // The text is joined piece by piece because the second letter consists of several bytes,
        // which the string constructor for repeated characters can't handle.
        for (int i = 0; i < 150; ++i) text += letter;
        chat.Child("Say")->Get<engine::InputField>()->SetText(text);
        Press("ChatInfoHolder/Send");
        EXPECT_TRUE(Until([&] { return IsInChat(letter + letter); }, 2));
        Wait(0.1);
        // More than half the view shows that the line really is a long one that wraps. At most the
        // full height means that its beginning and end are visible together.
        EXPECT_GT(latest.size().y, view.size().y / 2);
        EXPECT_LE(latest.size().y, view.size().y);
    }
}

TEST_F(PanelsInPlay, TheStoryShowsWholeLines) {
    // The middle line has 200 characters, so it has to wrap between two short ones and shows
    // whether the heights are worked out per line.
    LuaMgr::DoString("local tell = Read('Lua/Play/Diary').Tell tell 'Short' tell(('long '):rep(40)) tell 'Last'");
    Press("Role");
    Wait(0.5);
    const engine::Node& lines = *MainPanelMgr::Instance()->GetPanel("UIRole")->node()->Child("Frame/Story/Lines");
    float top = lines.AsRect()->size().y;
    // The index is unsigned, so it is compared before it is lowered; the loop runs from the last
    // child to child 0 and ends for an empty list too.
    for (std::size_t i = lines.ChildCount(); i-- > 0;) {  // the latest line, at the top, comes last
        const engine::RectNode& line = *lines.ChildAt(i)->AsRect();
        EXPECT_GE(line.size().y, line.Get<engine::Text>()->preferredHeight());
        // Positions count from the bottom of the list. In a list 90 high, a line at 70 with height
        // 20 just fits, and the next one must end at 70 or below. The lowest has to end up at 0,
        // so that no line overlaps another or sticks out.
        EXPECT_LE(line.anchoredPosition().y + line.size().y, top);
        top = line.anchoredPosition().y;
    }
    EXPECT_EQ(top, 0);
}

// The player dies while a question is open.
TEST_F(PanelsInPlay, ThePlayerRevivesInSpiteOfAQuestion) {
    Wait(0.5);                // the end of the cutscene would close the question
    Fingers::Tap({60, 300});  // or the sample player would answer it
    LuaMgr::DoString("Common.ShowTipDlg('Bag', 'Throw it away?', print, print, 'Throw away', 'Keep', true)");
    Kill();
    ASSERT_TRUE(Until([] { return MainPanelMgr::Instance()->IsShow("UIRevive"); }, 5));
    // The button has to react although the question was there first and remains open.
    Press("Frame/GetUp", "UIRevive");
    EXPECT_TRUE(Until([] { return !Player()->IsDeath(); }, 3));
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UICommonTk")) << "the question waits for its answer";
}

// A panel that opens again keeps its list where the player has scrolled it, also when the next entry arrives.
TEST_F(PanelsInPlay, AListKeepsItsPlace) {
    const auto sendLetters = [this](std::size_t count, std::size_t all) {
        OnServer([&](sample::GameWorld& w, sample::GamePlayer& me, auto&) {
            // Tells the server's parts about a level without granting one, so that letters arrive
            // in the wanted number while the player's level stays the same.
            for (std::size_t i = 0; i < count; ++i) w.EachPart([&](sample::GamePart& part) { part.OnLevel(me); });
        });
        ASSERT_TRUE(Until([&] { return MailDataMgr::Instance()->Mail.size() == all; }, 5));
        Wait(0.5);
    };
    sendLetters(12, 12);
    Open("Letters");
    auto& list =
        *MainPanelMgr::Instance()->GetPanel("Letters")->node()->Child("Frame/Letters")->Get<engine::ScrollView>();
    list.SetVerticalPosition(0.5f);
    Wait(0.5);
    const float before = list.scrolled().y;
    // Makes sure that the list has really moved. If it were still at 0, the comparison at the end
    // would pass without anything being remembered.
    ASSERT_GT(before, 100);
    Tap("Close");
    Open("Letters");
    sendLetters(1, 13);
    EXPECT_NEAR(list.scrolled().y, before, 1);
}

// A server may repeat no lines at all.
TEST_F(PanelsInPlay, AnOldLineStaysAwayFromItsField) {
    world.server.Handle(MsgData_cChat::kId, [](const sample::GameRequest&) {});
    const auto& field = *MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("ChatInfoHolder/Say");
    // A line that the server doesn't repeat becomes outdated in two ways: the player chooses a
    // role again, or 100 seconds go by. In both cases the loss of the connection that follows must
    // not bring it back into the field.
    for (const bool leaves : {true, false}) {
        Press("ChatInfoHolder/Say");
        engine::Input::FeedText("Hello\n");
        Wait(leaves ? 1 : 100);
        if (leaves) {
            Press("Menu");
            Press("Menu/Entries/Leave");
            Press("Frame/Ok", "UICommonTk");
            ASSERT_TRUE(Until([] { return MainPanelMgr::Instance()->IsShow("UIRoleSelect"); }, 20)) << Lines();
            Wait(3);
            Press("Choice/Play", "UIRoleSelect");  // it could be another role
            ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 20)) << Lines();
        }
        world.server.Cut();
        ASSERT_TRUE(NoticesLoss()) << Lines();
        Wait(0.5);
        EXPECT_EQ(field.Get<engine::InputField>()->text(), "") << leaves;
        ASSERT_TRUE(IsBack()) << Lines();
    }
    ExpectErrorsOfLostLinks();
}

// After "Leave the game" the player chooses the role again. Without a tap, the game goes on after a minute.
TEST_F(PanelsInPlay, LeavingTheGameLeadsToTheChoiceOfARole) {
    // The panel alone isn't enough, as its part with the choice can be hidden while the panel is
    // shown.
    const auto isAsked = [] {
        const auto* panel = MainPanelMgr::Instance()->GetPanel("UIRoleSelect");
        return MainPanelMgr::Instance()->IsShow("UIRoleSelect") &&
               panel->node()->Child("Choice")->Owner()->Active();
    };
    for (const bool taps : {true, false}) {
        Press("Menu");
        Press("Menu/Entries/Leave");
        Press("Frame/Ok", "UICommonTk");
        ASSERT_TRUE(Until(isAsked, 20)) << Lines();
        world.server.Send(MsgData_sLeaveGame::kId, MsgData_sLeaveGame());  // the player has asked for it twice
        // With a tap to come, the choice must still be there after 20 seconds, in spite of the
        // repeated message. Without one, 70 seconds are more than the minute, and the game has to
        // be going on.
        Wait(taps ? 20 : 70);
        EXPECT_EQ(isAsked(), taps);
        if (taps) Press("Choice/Play", "UIRoleSelect");
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 20)) << Lines();
    }
}

// Players can have several roles. The panel shows the one that played last.
TEST_F(PanelsInPlay, AnotherRoleCanBeCreatedAndChosen) {
    const auto plays = [&](bool isFirst, std::int64_t first) {
        // The comparison of the two truth values lets one helper wait for the first role or for a
        // different one. It also waits for the end of the cutscene, so that the menu can be used
        // next.
        return Until([&] { return IsInMap(kQingyun) && (PlayerData::Instance()->RoleID == first) == isFirst; },
                     30) &&
               Until([] { return !PlotAniMgr::Instance()->CurID(); }, 30);
    };
    const auto leaveAndPress = [&](const char* button) {
        Press("Menu");
        Press("Menu/Entries/Leave");
        Press("Frame/Ok", "UICommonTk");
        Press(button, "UIRoleSelect");
    };
    const std::int64_t first = PlayerData::Instance()->RoleID;
    leaveAndPress("Choice/New");
    Press("Choice/Name", "UIRoleSelect");
    engine::Input::FeedText("Lin ");
    Wait(0.1);
    // Refuses the first attempt in place of the server's own handling. The next request is handled
    // as usual, so the unchanged name is accepted then.
    world.server.HandleNext(MsgData_cCreateRole::kId, [&](const sample::GameRequest& request) {
        MsgData_sCreateRole refusal;
        refusal.Result = -1;
        world.server.SendTo(request.connection, refusal.kId, refusal);
    });
    Press("Choice/Play", "UIRoleSelect");
    ASSERT_TRUE(Until([&] { return Told("Another name may help"); }, 5));
    Press("Choice/Play", "UIRoleSelect");  // with the same name: the player may correct it
    ASSERT_TRUE(plays(false, first)) << Lines();
    // The space that was typed after the name has been removed.
    EXPECT_EQ(Own().Name, "Lin");
    // The panel begins with the new role, which played last, so one step leads to the first one.
    leaveAndPress("Choice/Next");
    Press("Choice/Play", "UIRoleSelect");
    EXPECT_TRUE(plays(true, first)) << Lines();
}

// It must neither lead the player away from the dialog nor accept the quest, even if the player follows the
// quests.
TEST_F(PanelsInPlay, ATapBesideTheEldersDialogEndsTheTalk) {
    const auto talks = [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); };
    Press("Quest");
    ASSERT_TRUE(Until(talks, 20)) << Lines();
    Wait(0.5);
    const engine::Vec3 place = Player()->GetPosition();
    Fingers::Tap({60, 300});
    EXPECT_TRUE(Until([&] { return !talks(); }, 1));
    // Gives a wrong reaction time to show, such as walking off, talking again or taking the quest.
    // The player may have moved by less than half a unit in the end.
    Wait(6);
    EXPECT_FALSE(talks() || Told("Takes a quest")) << Lines();
    EXPECT_LT(engine::Distance(Player()->GetPosition(), place), 0.5f);
}

TEST_F(PanelsInPlay, TheTalkWithTheElderEndsWhenThePlayerDiesButNotWithAnothersDeath) {
    const auto talks = [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); };
    std::int64_t other = 0;
    OnServer([&](sample::GameWorld& w, sample::GamePlayer&, GameObject& body) {
        other = w.AddPlayer("Bo", body.map, body.at).id;
    });
    // The client has to know the other player before that one dies. Otherwise the death might go
    // unnoticed, and the check that the talk goes on would prove nothing.
    ASSERT_TRUE(Until([&] { return CoreEntry::gActorMgr()->GetActorByServerID(other) != nullptr; }, 5));
    // Aims above the elder's position, at the body and not at the ground below it.
    Fingers::Tap(OnScreen(CoreEntry::gActorMgr()->GetActorByConfigID(3001)->GetPosition() + engine::kUp));
    ASSERT_TRUE(Until(talks, 5)) << Lines();
    Kill(other);
    Wait(4);
    EXPECT_TRUE(talks());
    Kill();
    EXPECT_TRUE(Until([&] { return !talks(); }, 5));
}

}  // namespace
