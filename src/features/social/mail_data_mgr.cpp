#include "features/social/mail_data_mgr.h"

#include "core/common_tools.h"
#include "core/game_event.h"
#include "features/model.h"
#include "handlers/net_logic_game.h"
#include "messages/items.h"

std::string OpenMailResult::GetContnet() const { return CommonTools::BytesToString(contnet); }

int OpenMailResult::GetItemCount() const {
    return int(
        std::ranges::count_if(items, [](const auto& item) { return item && item->itemid && item->itemcount; }));
}

std::string MailVo::GetTitle() const { return CommonTools::BytesToString(mailtitle); }
engine::DateTime MailVo::GetSendTime() const { return engine::DateTime::FromUnix(sendTime); }

MailDataMgr::MailDataMgr() {
    events_.On(GE_GetMailResult, this, &MailDataMgr::OnList);
    events_.On(GE_OpenMailResult, this, &MailDataMgr::OnOpen);
    events_.On(GE_GetMailItemResult, this, &MailDataMgr::OnItems);
    events_.On(GE_DelMail, this, &MailDataMgr::OnDelete);
    events_.On(GE_NotifyMail, this, &MailDataMgr::OnNotify);
}

// ---- queries

std::shared_ptr<MailVo> MailDataMgr::GetMailVo(i64 id) const {
    const auto found = Mail.find(id);
    if (found != Mail.end() && found->second) return found->second;
    auto mail = std::make_shared<MailVo>();
    mail->id = id;
    return mail;
}

std::vector<i64> MailDataMgr::GetMail() const {
    std::vector<std::shared_ptr<MailVo>> mails;
    for (const auto& [id, mail] : Mail)
        if (mail) mails.push_back(mail);
    std::ranges::stable_sort(mails, [](const auto& a, const auto& b) {
        if ((a->read == 0) != (b->read == 0)) return a->read == 0;
        return a->sendTime > b->sendTime;
    });
    std::vector<i64> ids;
    for (const auto& mail : mails) ids.push_back(mail->id);
    return ids;
}

bool MailDataMgr::IsCanEnclosure() const {
    return std::ranges::any_of(Mail, [](const auto& entry) { return entry.second && entry.second->item == 1; });
}
bool MailDataMgr::IsHaveUnRead() const {
    return std::ranges::any_of(Mail, [](const auto& entry) { return entry.second && entry.second->read == 0; });
}
bool MailDataMgr::IsOneEnclosure(i64 id) const { return GetMailVo(id)->item == 1; }

// ---- server messages

void MailDataMgr::UpdateMailVo(const MsgData_sMailVo& mail) {
    auto held = std::make_shared<MailVo>();
    CopySame(mail, *held);
    // The server sends the list again with each new mail, but without contents.
    held->openMail = GetMailVo(mail.id)->openMail;
    Mail[mail.id] = std::move(held);
}

void MailDataMgr::OnList(const MsgData_sGetMailResult& list) {
    for (const auto& mail : list.items) UpdateMailVo(*mail);
}

void MailDataMgr::OnOpen(const MsgData_sOpenMailResult& opened) {
    auto content = std::make_shared<OpenMailResult>();
    content->contnet = opened.contnet;
    for (std::size_t i = 0; i < opened.items.size(); ++i) {
        if (!opened.items[i]) continue;
        content->items[i] = std::make_shared<MailItemVo>();
        CopySame(*opened.items[i], *content->items[i]);
    }
    const auto mail = GetMailVo(opened.id);
    mail->openMail = std::move(content);
    mail->item = opened.item;
    mail->read = 1;
}

void MailDataMgr::OnItems(const MsgData_sGetMailItemResult& taken) {
    constexpr int kFailed = -1;
    for (const auto& mail : taken.items)
        if (mail->result != kFailed) GetMailVo(mail->id)->item = mail->result;
}

void MailDataMgr::OnDelete(const MsgData_sDelMail& deleted) {
    for (const auto& mail : deleted.items) Mail.erase(mail->id);
}

void MailDataMgr::OnNotify(const MsgData_sNotifyMail& notice) {
    if (notice.count > 0) NetLogicGame::Instance()->SendReqGetMailList();
}
