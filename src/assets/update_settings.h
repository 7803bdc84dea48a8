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

// The settings that the client needs before any package is there: always those packed into the application.
class UpSetting : public CommonSetting {
public:
    static UpSetting* Instance();
    void ReLoadClientSettingData() override;
    static void Describe(engine::Class<UpSetting>& c);
};

// What a worker needs to know to fetch packets. Made on the main thread and never changed.
struct PacketSource {
    std::filesystem::path rootDir;
    std::filesystem::path localList;
    std::string remoteUrl;
    std::optional<std::string> cdnFlag;
    bool isEditor = false;

    std::string UrlOf(const std::string& packetName) const;
};

// Paths and addresses of the update, and what this run has learnt from the content server. Whatever comes from the
// settings or a file is read once and kept for the run. Main thread only.
class ABCommon : public engine::Single<ABCommon> {
public:
    std::string RootUrl();  // ends in "/"
    std::string RemoteUrl();
    std::string ResVersion();
    std::filesystem::path LocalVersionFilePath();
    std::filesystem::path ForceVersionFilePath();
    std::string LocalVersion();  // the last version that is complete
    std::string ForceVersion();  // the last version whose first phase is complete; empty during the next one's
    void ForgetLocalVersion();   // the next update fetches the lists anew
    void WriteLocalVersion(const std::string& version);
    void WriteForceVersion(const std::string& version);
    std::filesystem::path RootDir();  // all downloaded content
    // The names come from the content server's list: none may lead out of that folder.
    std::optional<std::filesystem::path> FileOf(const std::string& package);
    bool HasFile(const std::string& package);
    std::filesystem::path ABListPath();
    std::filesystem::path LocalListPath();
    std::shared_ptr<const PacketSource> Source();
    void GetVersion(const TextDownloadHandler& callback);

    // A query that no cache has seen, "?" included.
    static std::string GetRandomUrl();
    // "{address}?{name}={value}", or with "&" when the address has a query already.
    static std::string WithQuery(const std::string& address, const std::string& name, int value);
    static int RandomNumber();  // any thread
    static std::optional<std::vector<std::string>> GetAllDependencies(const BundleMap& bundles,
                                                                      const std::string& bundleName) {
        return FindAllDependencies(bundles, bundleName);
    }

    std::optional<std::string> NewPkgVersion;  // none until the server asks for a new application
    std::string RootUrlVersion = "1.0.0";
    std::string RootUrlVersionFileName = "Version.txt";
    std::string ForceVersionFileName = "Force.txt";
    bool IsEnableCDNFlag = false;
    std::string CDNFlagContent;  // as it came
    std::string RootUrlCDNFlagFileName = "CDNFlag.txt";
    std::string StreamPath = engine::Paths().streamingAssets.string();  // for the scripts

    static void Describe(engine::Class<ABCommon>& c);

private:
    std::filesystem::path VersionDir();

    std::string mRootUrl, mResVersion, mLocalVersion, mForceVersion;
};
