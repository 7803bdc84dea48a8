#pragma once
#include <array>
#include <map>
#include <vector>

#include "core/event_mgr.h"
#include "engine/services/date_time.h"
#include "messages/friends.h"

struct MsgData_sGetMailItemResult;

struct MailItemVo : engine::Shared {
    int itemid = 0;
    i64 itemcount = 0;
};

// What an opened mail holds.
struct OpenMailResult : engine::Shared {
    std::array<u8, 512> contnet{};
    std::array<std::shared_ptr<MailItemVo>, 8> items;

    std::string GetContnet() const;
    int GetItemCount() const;
};

struct MailVo : engine::Shared {
    i64 id = 0;
    i8 read = 0;
    i8 item = 0;       // 1: something is attached that the player hasn't taken
    i64 sendTime = 0;  // Unix time
    i64 leftTime = 0;
    std::array<u8, 50> mailtitle{};
    int mailTxtId = 0;
    std::shared_ptr<OpenMailResult> openMail;  // null until it was opened

    std::string GetTitle() const;
    engine::DateTime GetSendTime() const;
};

// The local player's mails. The protocol front asks for them and opens them.
class MailDataMgr : public engine::Object {
public:
    static MailDataMgr* Instance();  // the one of PlayerData

    std::map<i64, std::shared_ptr<MailVo>> Mail;  // by their ids

    void ResisterMsg();
    void ReSet() { Mail.clear(); }

    void UpdateMailVo(const MsgData_sMailVo& mail);
    std::shared_ptr<MailVo> GetMailVo(i64 id) const;  // an empty one for an unknown id
    std::vector<i64> GetMail() const;                 // the ids: unread ones first, then the latest
    bool MainRed() const { return IsCanEnclosure(); }
    bool IsCanEnclosure() const;  // has any mail something to take?
    bool IsHaveUnRead() const;
    bool IsOneEnclosure(i64 id) const;

    static void Describe(engine::Class<MailDataMgr>& c);

private:
    void OnList(const MsgData_sGetMailResult& list);
    void OnOpen(const MsgData_sOpenMailResult& opened);
    void OnItems(const MsgData_sGetMailItemResult& taken);
    void OnDelete(const MsgData_sDelMail& deleted);
    void OnNotify(const MsgData_sNotifyMail& notice);
    Listeners events_;
};
