#pragma once
#include <array>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/shared.h"
#include "engine/services/files.h"

// Assets: templates, texts, pictures, sounds and other data. They are shared: an asset lives as long as something
// holds it.
namespace engine {

class Template;
class Material;
class ModelFile;
struct Clip;
struct Mesh;
struct Motion;

// The requested kind decides which file or package entry is read. The numbers are stored in package files.
enum class AssetKind : std::uint8_t {
    Other = 0,  // any kind that is stored in an .asset file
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
    Mesh = 13,
    Motion = 14,
    Model = 15,  // an artist's file, from which meshes and motions are taken
};
std::string_view ExtensionOf(AssetKind kind);  // with the dot
AssetKind AssetKindOf(std::string_view name);  // ignores case; Other for an unknown name

struct Asset : Shared {
    std::string name;
};

class TextAsset : public Asset {
public:
    explicit TextAsset(engine::Bytes bytes) : bytes_(std::move(bytes)) {}
    // Returns a copy, so that callers may decode it in place.
    engine::Bytes Bytes() const { return bytes_; }
    std::string Text() const { return {bytes_.begin(), bytes_.end()}; }

private:
    engine::Bytes bytes_;
};

// A 2D, 3D or render texture. `bytes` is the content of an image file (SVG, PNG or JPEG), or empty when only the
// size is known.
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
    // The widths of the left, top, right and bottom edges, in the units of the size. They stay the same when an
    // element stretches the picture. All 0: it is stretched as a whole.
    std::array<float, 4> border{};
};
struct AudioClip : Asset {
    float length = 1;  // seconds
};
struct Font : Asset {
    Bytes bytes;                 // the content of a font file (TTF, OTF or WOFF2)
    std::shared_ptr<Font> next;  // for letters that this one lacks; may be null
};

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
    if constexpr (std::is_same_v<T, Mesh>) return AssetKind::Mesh;
    if constexpr (std::is_same_v<T, Motion>) return AssetKind::Motion;
    if constexpr (std::is_same_v<T, ModelFile>) return AssetKind::Model;
    return AssetKind::Other;
}

struct Assets {
    // Returns an asset that is installed with the program, the same one each time. `path` has no extension, case
    // doesn't matter, and "\" counts as "/". Texts are also found by their path with extension. Returns null when
    // there is no such file, or when it is damaged or of another kind.
    static std::shared_ptr<Shared> Builtin(std::string_view path, AssetKind kind);
    template <class T>
    static std::shared_ptr<T> Builtin(std::string_view path) {
        return std::dynamic_pointer_cast<T>(Builtin(path, KindOf<T>()));
    }
    // Returns the asset from an open package that has it, else the built-in one.
    static std::shared_ptr<Shared> Find(std::string_view path, AssetKind kind);
    // Returns what an artist's file shows, which needs no asset file of its own: the same mesh each time, as long
    // as something holds it.
    static std::shared_ptr<Mesh> FindModel(const std::string& path);
    // Returns a sentence for the error about a missing model: how to make it from a .gltf file beside it. Empty
    // when there is none.
    static std::string HowToMake(const std::string& model);
    // Sets the folder of the built-in files ("resources" in the installation by default), lists its files again
    // and forgets the loaded assets.
    static void SetFolder(std::filesystem::path folder);
    // Sorts files: of several that differ only in their extension, players get the first one. Data that only the
    // game reads (.bytes) comes first, then pictures, sounds and fonts, because artists keep their sources beside
    // them, such as flag.blend beside flag.png. Copies of scripts, such as Bag.lua.bytes, come last.
    static void Sort(std::vector<std::filesystem::path>& files);
    static bool IsMedia(const std::filesystem::path& file);  // by its extension

    // Reads one asset from its stored form; errors are logged with the name `file`. Returns null when it can't be
    // read.
    static std::shared_ptr<Shared> Read(AssetKind kind, std::string_view name, const Bytes& bytes,
                                        const std::string& file);
    static bool IsOfKind(const Shared& asset, AssetKind kind);
    // Logs an error in the content of a file. `file` is "PACKAGE:entry" for an asset in a package. In that
    // case `packageFault` is called with the package's path: the file may have been damaged during its download.
    static void TellFault(const std::string& file, std::string_view why);
    static inline std::function<void(const std::string& package)> packageFault;
    // Returns the text of a scene, by its file name without folder and extension: from an open package, else from
    // a built-in file. Sets `file` to the place where it was found.
    static std::optional<std::string> SceneText(std::string_view name, std::string& file);
};

}  // namespace engine
