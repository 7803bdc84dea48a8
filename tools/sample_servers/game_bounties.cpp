// Bounties. Players get them from level 3 on, one after the other. The client stops after five a day.
#include "messages/bounty_quests.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

// Leads each player through an endless round of bounties. An entry goes from waiting for
// acceptance to hunting, then to a waiting reward, and collecting that reward picks the next
// bounty. Requests from the client drive the first and last step, a kill the one between. Tell
// sends the current entry and also chooses a player's first bounty.
constexpr int kFromLevel = 3;
constexpr double kDay = 24 * 60 * 60;  // seconds
// These numbers go to the client unchanged in `info.state`.
enum State : int { kNone = 0, kHunting = 1, kRewardWaits = 2 };

class Bounties final : public GamePart {
public:
    explicit Bounties(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cAcceptTongJi>([this](GamePlayer& player, const MsgData_cAcceptTongJi& request) {
            Bounty& bounty = bounties[player.id];
            if (bounty.id != request.id || bounty.state != kNone) return Tell(player);
            bounty.state = kHunting;
            MsgData_sAcceptTongJiResult answer;
            answer.id = bounty.id;
            world.Tell(player, answer);
        });
        w.Hear<MsgData_cGetTongJiReward>([this](GamePlayer& player, const MsgData_cGetTongJiReward& request) {
            Bounty& bounty = bounties[player.id];
            // A request for another bounty or at the wrong time pays nothing; the client is told
            // the current state instead.
            if (bounty.id != request.id || bounty.state != kRewardWaits) return Tell(player);
            MsgData_sGetTongJiReward answer;
            answer.id = bounty.id;
            world.Tell(player, answer);
            bounty.state = kNone;
            ++bounty.finished;
            // Must be read before Next, which replaces the id.
            const double exp = world.content.bounties.at(bounty.id).exp;
            Next(bounty);
            Tell(player);
            world.Gain(player, exp);
        });
    }

    void OnMap(GamePlayer& player) override { Tell(player); }
    // Shows the first bounty to a player who reaches the level without changing the map.
    void OnLevel(GamePlayer& player) override { Tell(player); }
    void OnKill(GamePlayer& player, const GameObject& monster) override {
        Bounty& bounty = bounties[player.id];
        // One kill of the target completes the hunt. Later kills change nothing, because the state
        // is no longer kHunting.
        if (bounty.state != kHunting || world.content.bounties.at(bounty.id).target != monster.kind) return;
        bounty.state = kRewardWaits;
        MsgData_sFinishTongJi done;
        done.id = bounty.id;
        world.Tell(player, done);
    }

    void Advance(double) override {
        if (world.now < dayEnds) return;
        // The next day counts from this moment, not from the planned end: a reset at 86400.5 is
        // followed by one at 172800.5.
        dayEnds = world.now + kDay;
        for (auto& [id, bounty] : bounties) {
            bounty.finished = 0;
            // Players who aren't in the world now get the new count from OnMap.
            if (world.objects.contains(id)) Tell(world.players.at(id));
        }
    }

private:
    struct Bounty {
        int id = 0, state = kNone, finished = 0;
    };
    // Takes the next higher id and starts again after the last. With the ids 3, 7 and 9, a new
    // entry (0) gets 3, then 7, then 9, then 3 again. The table mustn't be empty.
    void Next(Bounty& bounty) const {
        const auto& kinds = world.content.bounties;
        const auto next = kinds.upper_bound(bounty.id);
        bounty.id = next != kinds.end() ? next->first : kinds.begin()->first;
    }
    void Tell(const GamePlayer& player) {
        if (player.level < kFromLevel || world.content.bounties.empty()) return;
        Bounty& bounty = bounties[player.id];
        if (!bounty.id) Next(bounty);
        MsgData_sTongJiInfo info;
        info.id = bounty.id;
        info.state = bounty.state;
        info.finishCount = bounty.finished;
        world.Tell(player, info);
    }

    std::map<i64, Bounty> bounties;  // by player id
    double dayEnds = kDay;           // world time
};

}  // namespace

std::unique_ptr<GamePart> MakeBounties(GameWorld& world) { return std::make_unique<Bounties>(world); }

}  // namespace sample
