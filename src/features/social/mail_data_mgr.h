#pragma once
#include <array>
#include <map>
#include <vector>

#include "core/role_model.h"
#include "engine/services/date_time.h"
#include "features/fields.h"
#include "messages/friends.h"

struct MsgData_sGetMailItemResult;

struct MailItemVo : engine::Shared {
    FIELDS((itemid, i32), (itemcount, i64))
};

// The content of an opened mail.
struct OpenMailResult : engine::Shared {
    FIELDS((contnet, MsgData::bytes<512>), (items, std::array<std::shared_ptr<MailItemVo>, 8>))

    std::string GetContnet() const;
    int GetItemCount() const;
};

// item: 1 while the mail has an attachment that the player hasn't taken; sendTime: Unix time; openMail: null until
// the mail is opened.
struct MailVo : engine::Shared {
    FIELDS((id, i64), (read, i8), (item, i8), (sendTime, i64), (leftTime, i64), (mailtitle, MsgData::bytes<50>),
           (mailTxtId, i32), (openMail, std::shared_ptr<OpenMailResult>))

    std::string GetTitle() const;
    engine::DateTime GetSendTime() const;
};

// The local player's mails. `NetLogicGame` sends the requests about them.
class MailDataMgr : public RoleModel {
public:
    MailDataMgr();
    static MailDataMgr* Instance();  // the instance of PlayerData

    std::map<i64, std::shared_ptr<MailVo>> Mail;  // by mail id

    void ResisterMsg() {}
    void ReSet() { Mail.clear(); }

    void UpdateMailVo(const MsgData_sMailVo& mail);
    std::shared_ptr<MailVo> GetMailVo(i64 id) const;  // an empty mail for an unknown id
    std::vector<i64> GetMail() const;                 // mail ids: unread mails first, then the latest
    bool MainRed() const { return IsCanEnclosure(); }
    bool IsCanEnclosure() const;  // true when any mail has an attachment to take
    bool IsHaveUnRead() const;
    bool IsOneEnclosure(i64 id) const;

    static void Describe(engine::Class<MailDataMgr>& c);

private:
    void OnList(const MsgData_sGetMailResult& list);
    void OnOpen(const MsgData_sOpenMailResult& opened);
    void OnItems(const MsgData_sGetMailItemResult& taken);
    void OnDelete(const MsgData_sDelMail& deleted);
    void OnNotify(const MsgData_sNotifyMail& notice);
};
