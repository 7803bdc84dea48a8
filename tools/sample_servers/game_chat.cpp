// The chat. A whisper reaches only its receiver, all other lines reach every player. All players see a notice when
// somebody reaches level 2, 5, 10, 15 and so on. Players who have lost their connection get the lines later.
#include <ctime>
#include <deque>
#include <string>
#include <utility>

#include "features/social/numbers.h"
#include "messages/chat.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr int kNewLevel = 1;             // row of t_notice
constexpr std::size_t kMostMissed = 20;  // lines that a player gets after a reconnect

// Returns the name for use in a notice. Characters that separate parameters there are replaced by similar ones.
std::string InNotice(const std::array<u8, 32>& name) {
    static const std::map<u8, std::string> kSimilar{{',', "，"}, {'#', "＃"}, {'{', "｛"}, {'}', "｝"}};
    std::string text;
    for (const u8 c : name) {
        if (!c) break;
        const auto similar = kSimilar.find(c);
        text += similar != kSimilar.end() ? similar->second : std::string(1, char(c));
    }
    return text;
}

class Chat final : public GamePart {
public:
    explicit Chat(GameWorld& w) : GamePart(w) {
        w.Hear<MsgData_cChat>([this](const GamePlayer& player, const MsgData_cChat& said) {
            MsgData_sChat line;
            line.SenderID = player.id;
            line.SenderName = player.name;
            line.SenderLevel = player.level;
            line.SenderTime = std::time(nullptr);
            line.Channel = said.Channel;
            line.SendtoID = said.ToID;
            line.TextSize = said.TextSize;
            line.Text = said.Text;
            TellAll(line, said.Channel == ChatChannel::CHAT_CHANNEL_WHISPER ? said.ToID : 0);
        });
    }

    void OnEnter(GamePlayer& player) override { missed.erase(player.id); }  // its chat begins empty
    void OnResume(GamePlayer& player) override {
        for (const Bytes& line : std::exchange(missed[player.id], {})) Send(player, line);
    }
    void OnLevel(GamePlayer& player) override {
        if (player.level != 2 && player.level % 5 != 0) return;
        TellAll(NoticeAbout(player, kNewLevel, "#5," + std::to_string(player.level)));
    }

private:
    template <class Record>
    void TellAll(const Record& record, i64 only = 0) {
        const Bytes line = GameServer::Packet(Record::kId, Pack(record));
        for (const auto& [id, player] : world.players)
            if (only == 0 || only == id) Send(player, line);
    }
    void Send(const GamePlayer& player, const Bytes& line) {
        if (player.connection != 0 && world.server.SendTo(player.connection, line)) return;
        auto& lines = missed[player.id];
        lines.push_back(line);
        if (lines.size() > kMostMissed) lines.pop_front();
    }

    std::map<i64, std::deque<Bytes>> missed;  // by player id
};

}  // namespace

MsgData_sNotice NoticeAbout(const GamePlayer& player, int row, const std::string& more) {
    const std::string param = "1," + std::to_string(player.id) + "," + InNotice(player.name) + more;
    MsgData_sNotice notice;
    notice.ID = row;
    notice.Param.assign(param.begin(), param.end());
    notice.ParamSize = u32(param.size());
    return notice;
}

std::unique_ptr<GamePart> MakeChat(GameWorld& world) { return std::make_unique<Chat>(world); }

}  // namespace sample
