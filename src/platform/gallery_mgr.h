#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "core/singleton_component.h"
#include "engine/objects/delegate.h"
#include "engine/objects/routine.h"
#include "engine/services/assets.h"
#include "engine/services/host_bridge.h"

// Portraits of players: picked from the phone's album or taken with its camera, uploaded to a picture server, and
// downloaded from there by player id. The host sends its answers to this component's object, "ThirdPartyObj".
class GalleryMgr : public VRN_SingletonComponent<GalleryMgr> {
public:
    // The sprite is null when the upload or download has failed.
    using CompleteCallback = engine::Delegate<void(std::shared_ptr<engine::Sprite>)>;
    using DownloadCallback = engine::Delegate<void(std::int64_t, std::shared_ptr<engine::Sprite>)>;

    void Init() override;
    void OpenPhotoAlbums(CompleteCallback callback, bool isCutPicture) { Open("Albums", callback, isCutPicture); }
    void OpenCamera(CompleteCallback callback, bool isCutPicture) { Open("Camera", callback, isCutPicture); }
    void Message(const std::string& path);  // called by the host with the picked file; "" when none was picked

    // Uploads the last picked picture. The server answers with a JSON object, whose "error" is 0 when it has
    // accepted the picture.
    void UploadImage(const std::string& url, std::int64_t uid, CompleteCallback callback);
    engine::Routine OnUploadImage(std::string url, std::shared_ptr<engine::Texture> tex, std::int64_t uid,
                                  CompleteCallback callback);
    // Downloads "{url}{uid}.png".
    void DownloadImage(const std::string& url, std::int64_t uid, DownloadCallback callback);
    engine::Routine OnDownloadImage(std::string url, std::int64_t uid, DownloadCallback callback);

    std::shared_ptr<engine::Texture> uploadTex;  // the last picked picture, until it is uploaded

    static void Describe(engine::Class<GalleryMgr>& c);

private:
    void Open(const char* type, const CompleteCallback& forPicture, bool isCutPicture);

    engine::HostHandle intentObject;  // starts the host's photo screen; gets new parameters each time
    CompleteCallback callback_;       // callback of the last request for a picture
    bool isOpen_ = false;             // the photo screen is open
};
