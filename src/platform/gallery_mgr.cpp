/*
 * Lets the player pick a picture through an Android activity, and exchanges pictures with a web
 * server. Open starts the activity, and the host later answers through Message, which reads the
 * file, keeps it in uploadTex and passes a sprite to the callback. UploadImage sends that kept
 * picture, so it needs an earlier successful pick. Transfers run as coroutines that wait for the
 * request and then report through their callback, with nullptr for a failure.
 */
#include "platform/gallery_mgr.h"

#include "engine/objects/frame.h"
#include "engine/services/json.h"
#include "engine/services/paths.h"
#include "engine/services/text.h"
#include "engine/services/web.h"
#include "platform/picture.h"

using engine::Format;
using engine::Host;
using engine::WebRequest;

namespace {

// Calls a callback if there is one. If it fails, the error is logged and the caller goes on.
template <class... A>
void Tell(const engine::Delegate<void(A...)>& callback, std::type_identity_t<A>... args) {
    // The argument types come from the callback alone, which is why callers can pass a plain
    // nullptr for the sprite.
    if (callback.Alive()) engine::Guard("a callback of GalleryMgr", [&] { callback(args...); });
}

std::shared_ptr<engine::Texture> ReadPictureFile(const std::filesystem::path& path) {
    // 64 << 20 is 67,108,864 bytes. The size is checked before reading, so a huge file is never
    // loaded into memory.
    constexpr std::uintmax_t kMostBytes = 64 << 20;
    std::error_code error;
    // These overloads report errors through `error` instead of throwing. The last test catches a
    // file_size that failed, for example because the file has just vanished.
    if (!is_regular_file(path, error) || file_size(path, error) > kMostBytes || error) return nullptr;
    const auto bytes = engine::ReadFileBytes(path);
    return bytes ? ReadPicture(*bytes) : nullptr;
}

std::shared_ptr<WebRequest> Post(const std::string& url, const engine::Bytes& png, std::int64_t uid) {
    // A uid of 42 is sent as "42.png", the same name that OnDownloadImage asks for.
    return WebRequest::PostForm(url, {{"file", png, Format("{0}.png", uid), "image/png"}});
}

// Returns why the upload has failed; empty when the server has accepted the picture.
std::string FailureOf(const WebRequest& upload) {
    if (!upload.Error().empty()) return upload.Error();
    try {
        const engine::Json answer = engine::Json::Parse(upload.Text());
        const engine::Json& error = answer.At("error");
        const auto* text = error.If<std::string>();
        // The server may send the code as text or as a number: "0" and 0 both mean success. Text
        // that isn't a number gives an empty result, which doesn't equal 0 and so counts as a
        // refusal.
        const bool taken = text ? engine::ParseInt(*text) == 0 : error.As<double>() == 0;
        return taken ? "" : "the server refused it";
    } catch (const std::exception& unreadable) {
        return Format("the server's answer can't be read: {0}", unreadable.what());
    }
}

}  // namespace

// ---- picking a picture

void GalleryMgr::Init() {
    intentObject = Host().New("android.content.Intent", {Host().Activity(), "com.pavu.WebViewActivity"});
}

void GalleryMgr::Open(const char* type, const CompleteCallback& forPicture, bool isCutPicture) {
    // The intent is created once and reused. putExtra replaces the value under the same key, so
    // each call must set all three extras again.
    if (!intentObject) Init();
    callback_ = forPicture;
    // Set before the activity starts, so that Message accepts the answer.
    isOpen_ = true;
    Host().Call(intentObject, "putExtra", {"type", type});
    Host().Call(intentObject, "putExtra", {"AppPersistentDataPath", engine::Paths().persistentData.string()});
    Host().Call(intentObject, "putExtra", {"isCutPicture", isCutPicture});
    Host().Call(Host().Activity(), "startActivity", {intentObject});
}

void GalleryMgr::Message(const std::string& path) {
    // The exchange clears the flag, so each Open allows one answer. An empty path uses it up as
    // well, without calling the callback.
    if (!std::exchange(isOpen_, false)) return engine::LogWarning("The host sent a picture that wasn't requested");
    if (path.empty()) return;
    const auto picture = ReadPictureFile(path);
    if (!picture) return engine::LogWarning("The picked file isn't a PNG picture of a supported size");
    // Stored before the callback runs, so the callback can call UploadImage at once.
    uploadTex = picture;
    Tell(callback_, SpriteOf(picture));
}

// ---- the picture server

void GalleryMgr::UploadImage(const std::string& url, std::int64_t uid, CompleteCallback callback) {
    if (url.empty()) return;
    if (!uploadTex) return engine::LogInfo("head not exit");
    Run(OnUploadImage(url, uploadTex, uid, std::move(callback)));
}

// The parameters are taken by value because the coroutine goes on after the caller's own variables
// are gone.
engine::Routine GalleryMgr::OnUploadImage(std::string url, std::shared_ptr<engine::Texture> tex, std::int64_t uid,
                                          CompleteCallback callback) {
    // This reason stands when there is no texture or its bytes can't be read as a picture.
    // Otherwise the result of the request replaces it.
    std::string failure = "it isn't a PNG";
    if (const auto picture = tex ? ReadPicture(tex->bytes) : nullptr) {
        const auto request = Post(url, picture->bytes, uid);
        co_await request;
        failure = FailureOf(*request);
    }
    // A failed upload leaves uploadTex in place, so the player can try again without picking anew.
    if (!failure.empty()) {
        engine::LogError(Format("The picture wasn't uploaded: {0}", failure));
        Tell(callback, nullptr);
        co_return;
    }
    Tell(callback, SpriteOf(tex));
    if (uploadTex == tex) uploadTex = nullptr;  // another picture may have been picked meanwhile
}

void GalleryMgr::DownloadImage(const std::string& url, std::int64_t uid, DownloadCallback callback) {
    if (!url.empty()) Run(OnDownloadImage(url, uid, std::move(callback)));
}

engine::Routine GalleryMgr::OnDownloadImage(std::string url, std::int64_t uid, DownloadCallback callback) {
    const auto request = WebRequest::Get(Format("{0}{1}.png", url, uid));
    co_await request;
    const auto picture = request->Error().empty() ? ReadPicture(request->Content()) : nullptr;
    // The uid goes back with the result, so that one callback can serve several downloads. A
    // network error and an unreadable picture both arrive as nullptr.
    Tell(callback, uid, picture ? SpriteOf(picture) : nullptr);
}
