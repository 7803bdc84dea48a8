#include "features/social/mail_data_mgr.h"

#include "kit/front_world.h"
#include "messages/items.h"
#include "messages/message_ids.h"

namespace {

struct Mails : FrontWorld {
    MailDataMgr& mails = *MailDataMgr::Instance();
    void SetUp() override {
        FrontWorld::SetUp();
        mails.ResisterMsg();
    }
    struct Letter {
        i64 id;
        int read, item;
        i64 time;
    };
    void ReceiveList(std::vector<Letter> letters) {
        MsgData_sGetMailResult list;
        list.count = u32(letters.size());
        for (const Letter& letter : letters) {
            auto mail = std::make_shared<MsgData_sMailVo>();
            mail->id = letter.id;
            mail->read = i8(letter.read);
            mail->item = i8(letter.item);
            mail->sendTime = letter.time;
            mail->mailtitle.fill('x');  // without a final zero
            list.items.push_back(mail);
        }
        Receive(list);
    }
};

TEST_F(Mails, AreSortedWithUnreadOnesFirst) {
    ReceiveList({{1, 0, 2, 100}, {2, 1, 0, 300}, {3, 0, 0, 200}});
    EXPECT_EQ(mails.GetMail(), (std::vector<i64>{3, 1, 2}));
    EXPECT_TRUE(mails.IsHaveUnRead());
    EXPECT_FALSE(mails.MainRed());
    EXPECT_EQ(mails.GetMailVo(1)->GetTitle(), std::string(50, 'x'));
    EXPECT_EQ(mails.GetMailVo(1)->GetSendTime().ToUnix(), 100);
    ReceiveList({{2, 1, 1, 300}});
    EXPECT_TRUE(mails.MainRed() && mails.IsOneEnclosure(2));
    EXPECT_EQ(mails.Mail.size(), 3u);
}

TEST_F(Mails, AreReadOnceTheyAreOpened) {
    ReceiveList({{1, 0, 1, 100}});
    MsgData_sOpenMailResult opened;
    opened.id = 1;
    opened.item = 2;
    opened.contnet[0] = 'T';
    for (const int slot : {0, 1, 7}) {
        opened.items[slot] = std::make_shared<MsgData_sMailItemVo>();
        opened.items[slot]->itemid = 5;
        opened.items[slot]->itemcount = slot;
    }
    EXPECT_TRUE(mails.IsHaveUnRead());
    Receive(opened);
    EXPECT_FALSE(mails.IsHaveUnRead());
    const auto mail = mails.GetMailVo(1);
    EXPECT_EQ(mail->read, 1);
    EXPECT_EQ(mail->item, 2);
    EXPECT_EQ(mail->openMail->GetContnet(), "T");
    EXPECT_EQ(mail->openMail->GetItemCount(), 2);
    EXPECT_EQ(mail->openMail->items[7]->itemcount, 7);
    ReceiveList({{1, 1, 2, 100}, {2, 0, 0, 200}});  // another letter has come
    ASSERT_TRUE(mails.GetMailVo(1)->openMail);
    EXPECT_EQ(mails.GetMailVo(1)->openMail->GetContnet(), "T");
    EXPECT_FALSE(mails.GetMailVo(2)->openMail);
    opened.id = 9;
    Receive(opened);
    EXPECT_EQ(mails.Mail.size(), 2u);
    EXPECT_EQ(mails.GetMailVo(9)->id, 9);
    EXPECT_FALSE(mails.GetMailVo(9)->openMail);
}

TEST_F(Mails, LoseTakenItemsAndCanBeDeleted) {
    ReceiveList({{1, 1, 1, 0}, {2, 1, 1, 0}});
    MsgData_sGetMailItemResult taken;
    for (const auto& [id, result] : {std::pair(1, -1), {2, 2}, {3, 1}}) {
        taken.items.push_back(std::make_shared<MsgData_sMailRespItemVo>());
        taken.items.back()->id = id;
        taken.items.back()->result = i8(result);
    }
    taken.count = 3;
    Receive(taken);
    EXPECT_TRUE(mails.IsOneEnclosure(1));
    EXPECT_FALSE(mails.IsOneEnclosure(2));
    EXPECT_FALSE(mails.IsOneEnclosure(3));
    MsgData_sDelMail deleted;
    deleted.count = 1;
    deleted.items.push_back(std::make_shared<MsgData_sRespMailDelVo>());
    deleted.items[0]->id = 1;
    Receive(deleted);
    EXPECT_EQ(mails.GetMail(), std::vector<i64>{2});
}

TEST_F(Mails, AreRequestedWhenNewOnesAreAnnounced) {
    MsgData_sNotifyMail notice;
    Receive(notice);
    EXPECT_TRUE(NothingWasSent());
    notice.count = 1;
    Receive(notice);
    EXPECT_EQ(Next().cmd, VRN_NetMsgDef::C_GetMailList);
}

}  // namespace
