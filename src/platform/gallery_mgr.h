#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "core/singleton_component.h"
#include "engine/objects/delegate.h"
#include "engine/objects/routine.h"
#include "engine/services/assets.h"
#include "engine/services/host_bridge.h"

// Pictures of the players: picked from the phone's album or taken with its camera, sent to a picture server, and
// fetched from there by the player's number. The host answers to its object, "ThirdPartyObj".
class GalleryMgr : public VRN_SingletonComponent<GalleryMgr> {
public:
    // Without a sprite the upload or the download has failed.
    using CompleteCallback = engine::Delegate<void(std::shared_ptr<engine::Sprite>)>;
    using DownloadCallback = engine::Delegate<void(std::int64_t, std::shared_ptr<engine::Sprite>)>;

    void Init() override;
    void OpenPhotoAlbums(CompleteCallback callback, bool isCutPicture) { Open("Albums", callback, isCutPicture); }
    void OpenCamera(CompleteCallback callback, bool isCutPicture) { Open("Camera", callback, isCutPicture); }
    void Message(const std::string& path);  // the file that was picked; "" when none was

    // The server's answer is a JSON object whose "error" is 0 when it has taken the picture.
    void UploadImage(const std::string& url, std::int64_t uid, CompleteCallback callback);  // the one picked last
    engine::Routine OnUploadImage(std::string url, std::shared_ptr<engine::Texture> tex, std::int64_t uid,
                                  CompleteCallback callback);
    // From "{url}{uid}.png".
    void DownloadImage(const std::string& url, std::int64_t uid, DownloadCallback callback);
    engine::Routine OnDownloadImage(std::string url, std::int64_t uid, DownloadCallback callback);

    std::shared_ptr<engine::Texture> uploadTex;  // until it is sent

    static void Describe(engine::Class<GalleryMgr>& c);

private:
    void Open(const char* type, const CompleteCallback& forPicture, bool isCutPicture);

    engine::HostHandle intentObject;  // starts the host's photo screen, each time with other extras
    CompleteCallback callback_;       // of the last request to pick
    bool isOpen_ = false;             // the player is picking
};
