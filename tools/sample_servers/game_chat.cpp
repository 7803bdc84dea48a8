// The chat. A whisper reaches only its receiver, all other lines reach every player. All players see a notice when
// somebody reaches level 2, 5, 10, 15 and so on.
#include <ctime>
#include <string>

#include "features/social/numbers.h"
#include "messages/chat.h"
#include "sample_servers/game_world.h"

namespace sample {
namespace {

constexpr int kNewLevel = 1;  // row of t_notice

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

    void OnLevel(GamePlayer& player) override {
        if (player.level != 2 && player.level % 5 != 0) return;
        TellAll(NoticeAbout(player, kNewLevel, "#5," + std::to_string(player.level)));
    }

private:
    template <class Record>
    void TellAll(const Record& record, i64 only = 0) {
        for (const auto& [id, player] : world.players)
            if (player.connection != 0 && (only == 0 || only == id)) world.Tell(player, record);
    }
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
