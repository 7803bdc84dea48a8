#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/objects/shared.h"
#include "engine/services/files.h"

// What the game is made of besides code. Assets are shared: whoever holds one keeps it.
namespace engine {

class Template;
class Material;
struct Clip;

// The exact kind asked for decides which file or package entry answers. The numbers stand in package files.
enum class AssetKind : std::uint8_t {
    Other = 0,  // whatever a general asset file holds
    Template = 1,
    Text = 2,
    Texture = 3,
    Texture2D = 4,
    Texture3D = 5,
    RenderTexture = 6,
    AudioClip = 7,
    Clip = 8,
    Material = 9,
    Sprite = 10,
    Font = 11,
    Scene = 12,
};
std::string_view ExtensionOf(AssetKind kind);  // with the dot
AssetKind AssetKindOf(std::string_view name);  // "Template", "text", …; Other for unknown names

struct Asset : Shared {
    std::string name;
};

class TextAsset : public Asset {
public:
    explicit TextAsset(engine::Bytes bytes) : bytes_(std::move(bytes)) {}
    // A fresh copy each time: readers descramble it in place.
    engine::Bytes Bytes() const { return bytes_; }
    std::string Text() const { return {bytes_.begin(), bytes_.end()}; }

private:
    engine::Bytes bytes_;
};

// Plane, solid or drawn at run time: a size, and the bytes that logic gave it.
struct Texture : Asset {
    AssetKind kind = AssetKind::Texture2D;
    int width = 0;
    int height = 0;
    Bytes bytes;
};
struct Sprite : Asset {
    int width = 0;
    int height = 0;
    std::shared_ptr<Texture> texture;
};
struct AudioClip : Asset {
    float length = 1;  // seconds
};
struct Font : Asset {};

template <class T>
constexpr AssetKind KindOf() {
    if constexpr (std::is_same_v<T, Template>) return AssetKind::Template;
    if constexpr (std::is_same_v<T, TextAsset>) return AssetKind::Text;
    if constexpr (std::is_same_v<T, Texture>) return AssetKind::Texture;
    if constexpr (std::is_same_v<T, Sprite>) return AssetKind::Sprite;
    if constexpr (std::is_same_v<T, AudioClip>) return AssetKind::AudioClip;
    if constexpr (std::is_same_v<T, Clip>) return AssetKind::Clip;
    if constexpr (std::is_same_v<T, Font>) return AssetKind::Font;
    if constexpr (std::is_same_v<T, Material>) return AssetKind::Material;
    return AssetKind::Other;
}

struct Assets {
    // From the folder of what is shipped with the program: a path without extension, in any case, with "/" or "\".
    // Texts also answer to their path with its extension. None when there is no such file or it is of another
    // kind. The same asset again while the program runs.
    static std::shared_ptr<Shared> Builtin(std::string_view path, AssetKind kind);
    template <class T>
    static std::shared_ptr<T> Builtin(std::string_view path) {
        return std::dynamic_pointer_cast<T>(Builtin(path, KindOf<T>()));
    }
    // From an open package that holds the file, else the built-in one.
    static std::shared_ptr<Shared> Find(std::string_view path, AssetKind kind);
    // Also reads the list of files anew and forgets what was loaded. Default: "resources" in the installation.
    static void SetFolder(std::filesystem::path folder);

    // Reads one asset from its stored form; `file` names the place in error lines. None when it is unreadable.
    static std::shared_ptr<Shared> Read(AssetKind kind, std::string_view name, const Bytes& bytes,
                                        const std::string& file);
    static bool IsOfKind(const Shared& asset, AssetKind kind);
    // An error line for what can't be read in a file, "PACKAGE:entry" for one in a package, whose file
    // `packageFault` then hears of: it may have been damaged on its way.
    static void TellFault(const std::string& file, std::string_view why);
    static inline std::function<void(const std::string& package)> packageFault;
    // The text of a scene by its bare name: from an open package, else a built-in one. `file` tells where.
    static std::optional<std::string> SceneText(std::string_view name, std::string& file);
};

}  // namespace engine
