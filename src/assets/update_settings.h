#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "assets/bundle_list.h"
#include "assets/download_tasks.h"
#include "core/common_setting.h"
#include "engine/objects/single.h"
#include "engine/services/paths.h"

// Settings that the client needs before it has downloaded any package. They always come from the resources packed
// with the application.
class UpSetting : public CommonSetting {
public:
    static UpSetting* Instance();
    void ReLoadClientSettingData() override;
    static void Describe(engine::Class<UpSetting>& c);
};

// The paths and addresses that download threads need. Created on the main thread and never changed.
struct PacketSource {
    std::filesystem::path rootDir;
    std::filesystem::path localList;
    std::string remoteUrl;
    std::optional<std::string> cdnFlag;
    bool isEditor = false;

    std::string UrlOf(const std::string& packetName) const;
};

// Paths and addresses of the content update, and the content server's answers in this run. Values from settings
// and files are read once per run. Main thread only.
class ABCommon : public engine::Single<ABCommon> {
public:
    std::string RootUrl();  // address of the content server; ends in "/"
    std::string RemoteUrl();
    std::string ResVersion();
    std::filesystem::path LocalVersionFilePath();
    std::filesystem::path ForceVersionFilePath();
    std::string LocalVersion();  // the last version that was downloaded completely
    // Returns the last version whose first phase is complete. While it is empty, for example during the first
    // phase of a newer one, the next update downloads the lists again.
    std::string ForceVersion();
    void WriteLocalVersion(const std::string& version);
    void WriteForceVersion(const std::string& version);
    std::filesystem::path RootDir();  // the folder of all downloaded content
    // Returns the path of a package file, or nullopt when the name would lead out of `RootDir()`. The names come
    // from the content server's list, so they can't be trusted.
    std::optional<std::filesystem::path> FileOf(const std::string& package);
    bool HasFile(const std::string& package);
    std::filesystem::path ABListPath();
    std::filesystem::path LocalListPath();
    std::shared_ptr<const PacketSource> Source();
    void GetVersion(const TextDownloadHandler& callback);

    // Returns a query with the current time ("?1700000000"), so that no cache answers. Empty in the editor.
    static std::string GetRandomUrl();
    // Returns "{address}?{name}={value}", or with "&" when the address already has a query.
    static std::string WithQuery(const std::string& address, const std::string& name, int value);
    static int RandomNumber();  // may be called on any thread
    static std::optional<std::vector<std::string>> GetAllDependencies(const BundleMap& bundles,
                                                                      const std::string& bundleName) {
        return FindAllDependencies(bundles, bundleName);
    }

    std::optional<std::string> NewPkgVersion;  // nullopt until the server requires a new application
    std::string RootUrlVersion = "1.0.0";
    std::string RootUrlVersionFileName = "Version.txt";
    std::string ForceVersionFileName = "Force.txt";
    bool IsEnableCDNFlag = false;
    std::string CDNFlagContent;  // content of CDNFlag.txt, unchanged
    std::string RootUrlCDNFlagFileName = "CDNFlag.txt";
    std::string StreamPath = engine::Paths().streamingAssets.string();  // used only by scripts

    static void Describe(engine::Class<ABCommon>& c);

private:
    std::filesystem::path VersionDir();

    std::string mRootUrl, mResVersion;
    std::optional<std::string> mLocalVersion, mForceVersion;  // nullopt until the file is read
};
