// Quests. A player gets the main quests one after the other. Once the first is finished, the player also gets
// daily quests, without end.
#include <algorithm>

#include "messages/quests.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

enum State : int { kOffered = 0, kAccepted = 1, kReady = 2 };

class Quests final : public GamePart {
public:
    explicit Quests(GameWorld& w) : GamePart(w) {
        w.Hear(MsgData_cQueryQuest::kId, [this](GamePlayer& player) { TellAll(player); });
        w.Hear<MsgData_cAcceptQuest>([this](GamePlayer& player, const MsgData_cAcceptQuest& request) {
            Quest* quest = Find(player, request.questId);
            if (!quest) return;
            if (quest->state == kOffered) quest->state = kAccepted;  // else the client missed the answer
            TellChange<MsgData_sQueryUpdate>(player, request.questId, *quest);
            const QuestKind& kind = KindOf(request.questId);
            if (kind.dungeon) player.dungeon = &kind;
            if (quest->state != kAccepted || kind.target != 0) return;
            quest->state = kReady;  // it only asks for a talk
            TellChange<MsgData_sQueryUpdate>(player, request.questId, *quest);
        });
        w.Hear<MsgData_cFinishQuest>(
            [this](GamePlayer& player, const MsgData_cFinishQuest& request) { HandIn(player, request.questId); });
    }

    void OnEnter(GamePlayer& player) override {
        if (books.try_emplace(player.id).second) OfferNext(player, 0);
    }
    void OnResume(GamePlayer& player) override {
        if (const int last = books[player.id].last) Find(player, last);  // the client may still have it
    }
    void OnMap(GamePlayer& player) override { TellAll(player); }  // changes may have been lost with a connection
    void OnKill(GamePlayer& player, const GameObject& monster) override { Count(player, false, monster.kind); }
    void OnGather(GamePlayer& player, const GameObject& plant) override { Count(player, true, plant.kind); }

private:
    struct Quest {
        int state = kOffered, count = 0, flag = 0;
    };
    struct Book {
        std::map<int, Quest> open;
        int step = 0;  // how many daily quests were offered
        int last = 0;  // the quest that was handed in last
    };

    const QuestKind& KindOf(int id) const {
        const auto main = world.content.quests.find(id);
        return main != world.content.quests.end() ? main->second : world.content.dailies.at(id);
    }
    // Returns null when the player doesn't have the quest, and then deletes it on the client, too.
    Quest* Find(const GamePlayer& player, int id) {
        auto& open = books[player.id].open;
        const auto quest = open.find(id);
        if (quest != open.end()) return &quest->second;
        MsgData_sQuestDele gone;
        gone.id = u32(id);
        world.Tell(player, gone);
        return nullptr;
    }

    void Offer(const GamePlayer& player, int id, int flag = 0) {
        Quest& quest = books[player.id].open[id];
        quest = {.flag = flag};
        TellChange<MsgData_sQueryAdd>(player, id, quest);
    }
    void OfferNext(const GamePlayer& player, int after) {
        const auto& quests = world.content.quests;
        if (const auto next = quests.upper_bound(after); next != quests.end()) Offer(player, next->first);
    }
    void OfferDaily(const GamePlayer& player) {
        const auto& dailies = world.content.dailies;
        if (dailies.empty()) return;
        const int step = books[player.id].step++;
        Offer(player, std::next(dailies.begin(), step % int(dailies.size()))->first, (step + 1) << 16);
    }

    void Count(GamePlayer& player, bool gathers, int what) {
        for (auto& [id, quest] : books[player.id].open) {
            const QuestKind& kind = KindOf(id);
            if (quest.state != kAccepted || kind.gathers != gathers || kind.target != what) continue;
            if (++quest.count >= kind.count) quest.state = kReady;
            TellChange<MsgData_sQueryUpdate>(player, id, quest);
        }
    }

    void HandIn(GamePlayer& player, int id) {
        const Quest* quest = Find(player, id);
        if (!quest) return;
        MsgData_sFinishQuestResult answer;
        answer.id = u32(id);
        answer.result = quest->state == kReady && world.now >= world.refuses ? 0 : 1;
        world.Tell(player, answer);
        if (answer.result) return;
        MsgData_sQuestRewardResult reward;
        reward.exp = i64(KindOf(id).exp);
        for (const auto& [item, count] : KindOf(id).items) {
            reward.itemList.push_back(std::make_shared<MsgData_sQuestReward>());
            reward.itemList.back()->itemId = item;
            reward.itemList.back()->count = count;
        }
        reward.count = i32(reward.itemList.size());
        world.Tell(player, reward);
        world.Give(player, KindOf(id).items);
        books[player.id].open.erase(id);
        books[player.id].last = id;
        Find(player, id);  // the quest is gone, so `Find` deletes it on the client, too
        if (world.content.quests.contains(id)) {
            OfferNext(player, id);
            if (books[player.id].step == 0) OfferDaily(player);
        } else {
            OfferDaily(player);
        }
        world.Gain(player, double(reward.exp));
    }

    static std::shared_ptr<MsgData_sQuestGoalInfo> GoalOf(const QuestKind& kind, const Quest& quest) {
        auto goal = std::make_shared<MsgData_sQuestGoalInfo>();
        goal->goalId = kind.target;
        goal->curCount = quest.count;
        return goal;
    }
    void TellAll(const GamePlayer& player) {
        MsgData_sQueryQuestResult list;
        for (const auto& [id, quest] : books[player.id].open) {
            auto info = std::make_shared<MsgData_sQuestInfo>();
            info->id = id;
            info->state = quest.state;
            info->flag = quest.flag;
            info->goalsList[0] = GoalOf(KindOf(id), quest);
            list.questList.push_back(std::move(info));
            ++list.questListCount;
        }
        world.Tell(player, list);
    }
    template <class Record>
    void TellChange(const GamePlayer& player, int id, const Quest& quest) {
        Record record;
        record.id = u32(id);
        record.state = quest.state;
        record.flag = quest.flag;
        record.goalListCount = 1;
        record.goalsList.push_back(GoalOf(KindOf(id), quest));
        world.Tell(player, record);
    }

    std::map<i64, Book> books;  // by player id
};

}  // namespace

std::unique_ptr<GamePart> MakeQuests(GameWorld& world) { return std::make_unique<Quests>(world); }

}  // namespace sample
