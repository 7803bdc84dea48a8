#include "engine/services/web.h"
#include "platform/gallery_mgr.h"
#include "platform/picture.h"
#include "platform/platform_world.h"
#include "platform/png.h"
#include "sample_servers/http_server.h"
#include "sample_servers/picture_server.h"

namespace {

engine::Bytes BytesOf(std::string_view text) { return {text.begin(), text.end()}; }

TEST(Picture, KeepsOnlyDataNeededToShowIt) {
    using png::Chunk;
    const std::string colours = Chunk("PLTE", "rgb") + Chunk("tRNS", "a");
    const auto read = ReadPicture(BytesOf(png::Picture(8192, 1, Chunk("eXIf", "home") + colours) + "and more"));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->width, 8192);
    EXPECT_EQ(read->height, 1);
    EXPECT_EQ(read->bytes, BytesOf(png::Picture(8192, 1, colours)));
}

TEST(Picture, RejectsDamagedAndUnsupportedFiles) {
    const std::string whole = png::Picture(2, 3);
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(ReadPicture(BytesOf(whole.substr(0, size)))) << size;
    for (std::size_t i = 0; i < whole.size(); ++i) {
        std::string damaged = whole;
        damaged[i] ^= 1;
        EXPECT_FALSE(ReadPicture(BytesOf(damaged))) << i;
    }
    for (const std::string& bad : {png::Picture(0, 3), png::Picture(3, 8193), png::Start(2, 3) + png::kEnd,
                                   png::Start(2, 3) + png::Chunk("IDAT", "pixels") + png::Chunk("IEND", "x"),
                                   png::Picture(2, 3, png::Chunk("HIDE", "x")),
                                   png::Picture(2, 3, png::Chunk("IHDR", std::string(13, '\1')))})
        EXPECT_FALSE(ReadPicture(BytesOf(bad)));
}

class Gallery : public PlatformWorld {
protected:
    void SetUp() override {
        PlatformWorld::SetUp();
        gallery = phone->Add<GalleryMgr>();
        sample::ServePictures(pictures, "/");
    }
    std::string File(const char* name, const std::string& content) {
        ShipFile(name, content);
        return (Folder() / name).string();
    }
    auto Note() {
        return [this](std::shared_ptr<engine::Sprite> sprite) { Noted(sprite); };
    }
    void Noted(const std::shared_ptr<engine::Sprite>& sprite) {
        const bool isShown = sprite && sprite->texture;
        told += isShown ? engine::Format("{0}x{1} ", sprite->width, sprite->height) : "none ";
    }
    void Pick(const std::string& path) {
        gallery->OpenPhotoAlbums({}, true);
        Answer("Message", path);
    }
    std::string Told(std::size_t callbacks = 1) {
        EXPECT_TRUE(Until([&] { return std::size_t(std::ranges::count(told, ' ')) >= callbacks; }));
        return std::exchange(told, {});
    }

    engine::Ref<GalleryMgr> gallery;
    sample::HttpServer pictures;
    std::string told;
};

TEST_F(Gallery, PicksAPicture) {
    const std::string path = File("#1 100%.png", png::Picture(4, 5));
    Answer("Message", path);  // no picture was requested
    EXPECT_FALSE(gallery->uploadTex);
    EXPECT_EQ(Asked(), "android.content.Intent(activity, com.pavu.WebViewActivity)");
    gallery->OpenPhotoAlbums(Note(), true);
    gallery->OpenCamera(Note(), false);
    const std::string folder = "putExtra(AppPersistentDataPath, " + engine::Paths().persistentData.string() + ") ";
    EXPECT_EQ(Asked(), "putExtra(type, Albums) " + folder + "putExtra(isCutPicture, True) startActivity(" +
                           "android.content.Intent) putExtra(type, Camera) " + folder +
                           "putExtra(isCutPicture, False) startActivity(android.content.Intent)");
    for (int sent = 0; sent < 2; ++sent) Answer("Message", path);  // only one was requested
    EXPECT_EQ(std::exchange(told, {}), "4x5 ");
    const auto picked = gallery->uploadTex;
    for (const std::string& bad : {std::string(), Folder().string(), path + "x", std::string("/dev/zero"),
                                   File("keys.txt", "secret"), "file://" + path})
        Pick(bad);
    EXPECT_EQ(gallery->uploadTex, picked);
    EXPECT_EQ(told, "");
}

TEST_F(Gallery, UploadsAndDownloadsPictures) {
    gallery->UploadImage(pictures.Url(), 77, Note());  // no picture was picked
    Pick(File("a.png", png::Picture(4, 5, png::Chunk("tEXt", "home"))));
    gallery->UploadImage("", 77, Note());
    gallery->UploadImage(pictures.Url(), 77, Note());
    EXPECT_EQ(Told(), "4x5 ");
    EXPECT_FALSE(gallery->uploadTex);
    ASSERT_EQ(pictures.Requests().size(), 1u);
    const std::string form = pictures.Requests()[0].body;
    EXPECT_NE(form.find("name=\"file\"; filename=\"77.png\"\r\nContent-Type: image/png"), form.npos) << form;
    EXPECT_EQ(form.find("home"), form.npos);

    const auto fetch = [&](std::int64_t uid) {
        gallery->DownloadImage(pictures.Url(), uid,
                               [this](std::int64_t of, std::shared_ptr<engine::Sprite> sprite) {
                                   told += engine::Format("{0}:", of);
                                   Noted(sprite);
                               });
        return Told();
    };
    EXPECT_EQ(fetch(77), "77:4x5 ");
    EXPECT_EQ(fetch(78), "78:none ");
    pictures.Handle("/79.png", {.body = "<html>"});
    EXPECT_EQ(fetch(79), "79:none ");
    gallery->DownloadImage("", 5, {});
    gallery->DownloadImage(pictures.Url(), 5, {});  // without a callback
    EXPECT_TRUE(Until([&] { return pictures.Count("/5.png") == 1; }));
    Step(0.5);
}

TEST_F(Gallery, AnUploadSucceedsOnlyIfTheServerAcceptsIt) {
    const std::string path = File("a.png", png::Picture(4, 5));
    struct Case {
        sample::HttpReply reply;
        bool taken;
    };
    for (const auto& [reply, taken] : {Case{{.body = R"({"error": 0})"}, true},
                                       {{.body = R"({"error": "0"})"}, true},
                                       {{.body = R"({"error": 3})"}, false},
                                       {{.body = R"({"error": null})"}, false},
                                       {{.body = "{}"}, false},
                                       {{.body = "<html>"}, false},
                                       {{.status = 500, .body = R"({"error": 0})"}, false}}) {
        pictures.Handle("/", reply);
        Pick(path);
        ExpectErrors(taken ? 0 : 1);
        gallery->UploadImage(pictures.Url(), 77, Note());
        EXPECT_EQ(Told(), taken ? "4x5 " : "none ") << reply.body;
        EXPECT_EQ(!gallery->uploadTex, taken) << reply.body;
    }
    ExpectErrors(2);
    gallery->Run(gallery->OnUploadImage(pictures.Url(), nullptr, 1, Note()));
    gallery->Run(gallery->OnUploadImage(pictures.Url(), std::make_shared<engine::Texture>(), 1, Note()));
    EXPECT_EQ(told, "none none ");
}

TEST_F(Gallery, APicturePickedDuringAnUploadStays) {
    Pick(File("a.png", png::Picture(4, 5)));
    gallery->UploadImage(pictures.Url(), 77, Note());
    Pick(File("b.png", png::Picture(6, 7)));
    EXPECT_EQ(Told(), "4x5 ");
    ASSERT_TRUE(gallery->uploadTex);
    EXPECT_EQ(gallery->uploadTex->width, 6);
}

}  // namespace
