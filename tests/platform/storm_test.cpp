#include <map>
#include <random>
#include <set>

#include "engine/services/base64.h"
#include "engine/services/web.h"
#include "handlers/role_mgr.h"
#include "messages/account.h"
#include "platform/gallery_mgr.h"
#include "platform/iap_mgr.h"
#include "platform/platform_world.h"
#include "platform/png.h"
#include "platform/qvel_sdk.h"
#include "sample_servers/http_server.h"

namespace {

constexpr const char* kToken = "T0kenOfTheChannel";

// The host, the game server and the picture server send random answers: repeated, late, out of order or
// incomplete.
class Storm : public PlatformWorld {
protected:
    void SetUp() override {
        PlatformWorld::SetUp();
        engine::WebRequest::SecondsOfSilence = 0.3;
        gallery = phone->Add<GalleryMgr>();
        StartChannel();
        for (int id : {1, 2}) kit::Row("GetDiamondCfg", id, "buy_android = 6, commodity_name = 'Pouch'");
        host->answers["doPay"] = [this](const engine::HostValues& args) {
            const std::string order = engine::HostAs<std::string>(args.at(11));
            EXPECT_TRUE(runs.insert(order).second) << "order " << order << " is paid twice";
            open.push_back(order);
            ++payments;
            return engine::HostValue();
        };
        ShipFile("a.png", png::Picture(4, 5));
        ShipFile("b.png", "no picture");
        for (int reply = 0; reply < int(std::size(kReplies)); ++reply) {
            sample::HttpReply answer = kReplies[reply];
            pictures.Handle(engine::Format("/{0}/", reply), answer);
            if (answer.body[0] == '{') answer.body = png::Picture(4, 5);
            pictures.Handle(engine::Format("/{0}/7.png", reply), answer);
        }
    }
    void TearDown() override {
        PlatformWorld::TearDown();
        engine::WebRequest::SecondsOfSilence = 30;
    }

    int Chance(int count) { return std::uniform_int_distribution<>(0, count - 1)(chance); }
    // Returns the whole text, or in one of eight cases only its beginning.
    std::string Cut(std::string text) { return Chance(8) ? text : text.substr(0, Chance(int(text.size()))); }

    void AnswerPayment() {
        const int result = Chance(3) - 1;
        Answer("PayCallback", engine::Format("{\"re\":{0}}", result));
        if (open.size() != 1) return;
        if (result != 1) runs.erase(open[0]);  // the payment has failed, so the order may be paid again
        open.clear();
    }
    void AnswerOfTheHost() {
        static const std::string kGood = engine::Format(
            R"({"re":1,"uid":"lin","token":"{0}","deviceId":"","packageName":"","uuid":"","isShowCF":""})",
            kToken);
        switch (Chance(5)) {
            case 0:
                return Answer("LoginCallback", Cut(kGood));
            case 1:
                return Answer("LoginCallback", engine::Format(R"({"re":1,"token":"{0}"})", kToken));
            case 2:
                return Answer("LogoutCallback", Cut(R"({"re":1})"));
            case 3: {
                const std::string receipt = engine::ToBase64(std::vector<u8>(kReceipt.begin(), kReceipt.end()));
                VRN_IAPMgr::Instance()->object()->Send("IAPPayCallback",
                                                       {Cut(engine::Format(R"({"re":1,"msg":"{0}"})", receipt))});
                return;
            }
            default:
                return AnswerPayment();
        }
    }
    void AnswerOfTheGameServer() {
        MsgData_sGetQvelRechargeorder order;
        order.result = Chance(4) ? 0 : 2;
        order.OrderID = payments + Chance(4) - 2;
        order.GoodSID = 1 + Chance(3);
        const sample::Bytes body = sample::Pack(order);
        if (Chance(10)) return Receive(order);
        engine::Guard("the receiver", [&] {
            Receive(order.kId, {body.begin(), body.begin() + Chance(int(body.size()))});
        });
    }
    void UseThePictureServer() {
        const std::string url =
            pictures.Url(engine::Format("/{0}/", Chance(int(std::size(kReplies)) - (Chance(10) ? 1 : 0))));
        GalleryMgr::Instance()->OpenPhotoAlbums({}, false);
        Answer("Message", (Folder() / (Chance(4) ? "a.png" : "b.png")).string());
        ++asked;
        if (Chance(2) && gallery->uploadTex)
            gallery->UploadImage(url, 7,
                                 [this](std::shared_ptr<engine::Sprite> s) { ++answered, sent += s != nullptr; });
        else
            gallery->DownloadImage(url, 7, [this](std::int64_t, std::shared_ptr<engine::Sprite> s) {
                ++answered, fetched += s != nullptr;
            });
    }
    static bool IsError(const engine::LogEntry& entry) {
        return entry.kind != engine::LogKind::Log && entry.kind != engine::LogKind::Warning;
    }
    // Returns whether the text contains any eight consecutive characters of the secret.
    static bool Tells(std::string_view text, std::string_view secret) {
        for (std::size_t i = 0; i + 8 <= secret.size(); ++i)
            if (text.find(secret.substr(i, 8)) != text.npos) return true;
        return false;
    }
    static bool TellsAny(const std::string& text) {
        const std::string receipt = engine::ToBase64(std::vector<u8>(kReceipt.begin(), kReceipt.end()));
        return Tells(text, kToken) || Tells(text, kReceipt) || Tells(text, receipt);
    }

    static constexpr std::string_view kReceipt = "ReceiptOfThePurchase";
    static inline const sample::HttpReply kReplies[] = {
        {.body = R"({"error": 0})"},
        {.body = R"({"error": 0})", .delay = 0.05},
        {.body = R"({"error": 0})", .cutAfter = 5},
        {.body = "<html>"},
        {.status = 500},
        {.raw = "nonsense"},
        // Used rarely, because each request takes until its timeout.
        {.body = R"({"error": 0})", .stallAfter = 5},
    };
    std::mt19937 chance{1};
    std::set<std::string> runs;     // orders whose payments may have succeeded
    std::vector<std::string> open;  // orders that the host hasn't answered yet
    int payments = 0, asked = 0, answered = 0, sent = 0, fetched = 0;
    engine::Ref<GalleryMgr> gallery;
    sample::HttpServer pictures;
};

TEST_F(Storm, DoesntBreakLoginPaymentOrPictures) {
    LogMgr::SetLogSwitch(true);
    for (int i = 0; i < 10000; ++i) {
        const int who = Chance(10);
        if (who == 0) {
            UseThePictureServer();
            ASSERT_TRUE(Until([&] { return asked - answered < 30; }));
        } else if (who < 5) {
            AnswerOfTheGameServer();
        } else {
            AnswerOfTheHost();
        }
        if (i % 20 == 0) Step();
        if (i % 500 == 0) {  // start again: by now several orders are open, and answers don't say which they mean
            open.clear(), runs.clear();
            engine::DestroyNow(phone->Get<VRN_QvelSDK>());
            StartChannel();
        }
    }
    EXPECT_TRUE(Until([&] { return answered == asked; })) << answered << " of " << asked;
    EXPECT_GT(payments, 100);
    EXPECT_GT(asked, 500);
    EXPECT_GT(std::min(sent, fetched), 50);
    EXPECT_LT(sent + fetched, asked);

    Answer("LogoutCallback", R"({"re":1})");
    Answer("LoginCallback",
           R"({"re":1,"uid":"eve","token":"","deviceId":"","packageName":"","uuid":"","isShowCF":""})");
    EXPECT_TRUE(SDKMgr::Instance()->IsSDKLogin());
    const int before = payments;
    MsgData_sGetQvelRechargeorder order;
    order.OrderID = 1000000, order.GoodSID = 1;
    Receive(order);
    EXPECT_EQ(payments, before + 1);

    for (const auto& entry : log) EXPECT_FALSE(TellsAny(entry.text + entry.trace)) << entry.text;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Folder()))
        EXPECT_FALSE(TellsAny(engine::ReadFile(file).value_or(""))) << file;
    ExpectErrors(int(std::ranges::count_if(log, IsError)));
}

}  // namespace
