// Letters with two potions each, if the game has potions. A player gets one at each level-up, and two more with
// news after some minutes. Rewards for which the bag has no room arrive in letters, too.
#include <algorithm>
#include <ctime>

#include "messages/friends.h"
#include "messages/message_ids.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr int kPotions = 2;
constexpr struct {
    double after;  // seconds since the role first entered the game
    const char *title, *text;
} kNews[] = {
    {305, "News from the elder", "The wolves have stayed away from the gate since you came. You have our thanks."},
    {545, "News from the ridge", "People dare to walk there again. Good luck on your next hunt."},
};
enum Attachment : i8 { kNone = 0, kWaits = 1, kTaken = 2 };

template <std::size_t size>
void Write(std::string_view text, std::array<u8, size>& field) {
    std::ranges::copy(text.substr(0, size), field.begin());
}

class Mail final : public GamePart {
public:
    explicit Mail(GameWorld& w) : GamePart(w) {
        for (const auto& [id, item] : w.content.items)
            if (!potion && item.heals) potion = id;
        w.Hear(VRN_NetMsgDef::C_GetMailList, [this](GamePlayer& player) { TellList(player); });
        w.Hear<MsgData_cOpenMail>(
            [this](GamePlayer& player, const MsgData_cOpenMail& request) { Open(player, request.id); });
        w.Hear<MsgData_cGetMailItem>(
            [this](GamePlayer& player, const MsgData_cGetMailItem& request) { TakeItems(player, request); });
        w.Hear<MsgData_cDelMail>(
            [this](GamePlayer& player, const MsgData_cDelMail& request) { Delete(player, request); });
    }

    void OnEnter(GamePlayer& player) override { readers.try_emplace(player.id, Reader{world.now}); }
    void OnResume(GamePlayer& player) override { TellList(player); }
    void OnLevel(GamePlayer& player) override { Send(player, "Well done!", "You have reached a new level."); }
    void OnNoRoom(GamePlayer& player, int item, int count) override {
        Send(player, "Your reward", "Your bag had no room for it.", {item, count});
    }
    void Advance(double) override {
        for (auto& [id, reader] : readers) {
            if (reader.news == std::size(kNews) || world.now < reader.since + kNews[reader.news].after) continue;
            const auto& news = kNews[reader.news++];
            Send(world.players.at(id), news.title, news.text);
        }
    }

private:
    struct Reader {
        double since = 0;
        std::size_t news = 0;  // number of news letters sent so far
    };
    using Letters = std::vector<std::shared_ptr<MsgData_sMailVo>>;
    struct Gift {
        int item = 0, count = 0;  // item 0: there is none
    };
    struct Contents {
        std::string_view text;
        Gift gift;
    };

    void Send(GamePlayer& player, std::string_view title, std::string_view text) {
        Send(player, title, text, {potion, kPotions});
    }
    void Send(GamePlayer& player, std::string_view title, std::string_view text, Gift gift) {
        auto letter = std::make_shared<MsgData_sMailVo>();
        letter->id = ++lastId;
        letter->item = gift.item ? kWaits : kNone;
        letter->sendTime = std::time(nullptr);
        Write(title, letter->mailtitle);
        contents[letter->id] = {text, gift};
        letters[player.id].push_back(std::move(letter));
        MsgData_sNotifyMail notice;
        notice.count = 1;
        world.Tell(player, notice);
    }

    void TellList(const GamePlayer& player) {
        MsgData_sGetMailResult list;
        list.items = letters[player.id];
        list.count = u32(list.items.size());
        world.Tell(player, list);
    }
    Letters::iterator Find(const GamePlayer& player, i64 id) {
        return std::ranges::find_if(letters[player.id], [&](const auto& letter) { return letter->id == id; });
    }
    void Open(const GamePlayer& player, i64 id) {
        const auto letter = Find(player, id);
        if (letter == letters[player.id].end()) return;
        (*letter)->read = 1;
        MsgData_sOpenMailResult opened;
        opened.id = id;
        opened.item = (*letter)->item;
        const auto& [text, gift] = contents.at(id);
        Write(text, opened.contnet);
        if (gift.item) {
            opened.items[0] = std::make_shared<MsgData_sMailItemVo>();
            opened.items[0]->itemid = gift.item;
            opened.items[0]->itemcount = gift.count;
        }
        world.Tell(player, opened);
    }
    void TakeItems(GamePlayer& player, const MsgData_cGetMailItem& request) {
        MsgData_sGetMailItemResult answer;
        for (const auto& asked : request.items) {
            const auto letter = Find(player, asked->id);
            const bool isThere = letter != letters[player.id].end();
            const Gift gift = isThere ? contents.at(asked->id).gift : Gift();
            if (isThere && (*letter)->item == kWaits && world.Give(player, gift.item, gift.count))
                (*letter)->item = kTaken;
            answer.items.push_back(std::make_shared<MsgData_sMailRespItemVo>());
            answer.items.back()->id = asked->id;
            answer.items.back()->result = isThere && (*letter)->item == kTaken ? kTaken : -1;
        }
        answer.count = u32(answer.items.size());
        world.Tell(player, answer);
    }
    void Delete(const GamePlayer& player, const MsgData_cDelMail& request) {
        MsgData_sDelMail answer;
        for (const auto& asked : request.items) {
            const auto letter = Find(player, asked->id);
            if (letter != letters[player.id].end()) letters[player.id].erase(letter);
            contents.erase(asked->id);
            answer.items.push_back(std::make_shared<MsgData_sRespMailDelVo>());
            answer.items.back()->id = asked->id;
        }
        answer.count = u32(answer.items.size());
        world.Tell(player, answer);
    }

    std::map<i64, Reader> readers;     // by player id
    std::map<i64, Letters> letters;    // by player id
    std::map<i64, Contents> contents;  // by the letter's id
    i64 lastId = 0;
    int potion = 0;  // the first item that restores health; 0: the game has none, so the letters are empty
};

}  // namespace

std::unique_ptr<GamePart> MakeMail(GameWorld& world) { return std::make_unique<Mail>(world); }

}  // namespace sample
