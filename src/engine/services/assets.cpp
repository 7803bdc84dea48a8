#include "engine/services/assets.h"

#include <algorithm>
#include <unordered_map>

#include "engine/objects/single.h"
#include "engine/objects/template_file.h"
#include "engine/services/asset_mistakes.h"
#include "engine/services/color_text.h"
#include "engine/services/image_size.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/media_type.h"
#include "engine/services/package.h"
#include "engine/services/paths.h"
#include "engine/show/audio.h"
#include "engine/show/figure_motions.h"
#include "engine/show/material.h"
#include "engine/show/mesh.h"
#include "engine/show/model_file.h"
#include "engine/show/motion.h"

namespace engine {
namespace {

struct KindRow {
    AssetKind kind;
    std::string_view name, extension;
};
// Kinds without an extension of their own are stored in .asset files.
constexpr KindRow kKinds[] = {
    {AssetKind::Other, "other", ".asset"},
    {AssetKind::Template, "template", ".sceneobject"},
    {AssetKind::Text, "text", ".text"},
    {AssetKind::Texture, "texture", ".texture"},
    {AssetKind::Texture2D, "texture2d", ".texture"},
    {AssetKind::Texture3D, "texture3d", ".texture"},
    {AssetKind::RenderTexture, "rendertexture", ".asset"},
    {AssetKind::AudioClip, "audioclip", ".sound"},
    {AssetKind::Clip, "clip", ".asset"},
    {AssetKind::Material, "material", ".mat"},
    {AssetKind::Sprite, "sprite", ".asset"},
    {AssetKind::Font, "font", ".asset"},
    {AssetKind::Scene, "scene", ".scene"},
    {AssetKind::Mesh, "mesh", ".asset"},
    {AssetKind::Motion, "motion", ".asset"},
    {AssetKind::Model, "model", ".glb"},
};

std::string Normal(std::string_view path) {
    std::string normal = ToLower(path);
    std::replace(normal.begin(), normal.end(), '\\', '/');
    return normal;
}

// The files that are installed with the program.
struct Shipped : Single<Shipped> {
    struct File {
        std::filesystem::path path;
        std::shared_ptr<Shared> asset;
        bool tried = false;
    };
    std::unordered_map<std::string, File> files;          // by path with extension, in lower case
    std::unordered_map<std::string, std::string> texts;   // path without extension → path with extension
    std::unordered_map<std::string, std::string> scenes;  // name without folder and extension → path

    void Init() { List(Paths().applicationData / "resources"); }
    void List(const std::filesystem::path& folder) {
        files.clear();
        texts.clear();
        scenes.clear();
        std::error_code none;
        std::vector<std::filesystem::path> found;
        constexpr auto kOnlyReadable = std::filesystem::directory_options::skip_permission_denied;
        for (auto it = std::filesystem::recursive_directory_iterator(folder, kOnlyReadable, none);
             it != std::filesystem::recursive_directory_iterator(); it.increment(none))
            if (it->is_regular_file(none)) found.push_back(it->path());
        Assets::Sort(found);
        for (auto& path : found) {
            std::string whole = Normal(path.lexically_relative(folder).generic_string());
            std::string extension = Normal(path.extension().string());
            std::string stem = whole.substr(0, whole.size() - extension.size());
            files[whole].path = path;
            if (extension == ".scene")
                scenes.try_emplace(stem.substr(stem.rfind('/') + 1), whole);
            else if (extension == ".text" || std::none_of(std::begin(kKinds), std::end(kKinds),
                                                          [&](auto& k) { return k.extension == extension; }))
                texts.try_emplace(stem, whole);
        }
    }
    File* Find(std::string_view path, AssetKind kind) {
        std::string name = Normal(path);
        if (kind == AssetKind::Text) {
            if (auto text = texts.find(name); !files.contains(name) && text != texts.end()) name = text->second;
        } else {
            name += ExtensionOf(kind);
        }
        auto file = files.find(name);
        return file == files.end() ? nullptr : &file->second;
    }
};

std::shared_ptr<Shared> ReadMaterial(const Json& j, std::string_view name) {
    auto material = std::make_shared<Material>(Shader::Find(j.Get("shader", "")));
    material->name = name;
    material->renderQueue = j.Get("renderQueue", -1);
    auto* values = j.Find("values");
    if (!values) return material;
    for (auto& [key, value] : values->Fields()) {
        if (value.If<Json::Array>()) {
            Vec4 v;
            for (int i = 0; i < 4; ++i) v[i] = value.At(std::size_t(i)).As<float>();
            material->Set(key, key.find("olor") != key.npos ? Value(Color{v.x, v.y, v.z, v.w}) : Value(v));
        } else if (auto* path = value.If<std::string>()) {
            const auto texture = std::dynamic_pointer_cast<Texture>(Assets::Find(*path, AssetKind::Texture));
            if (!texture) TellMistake(Format("there is no {0}.texture", *path));
            material->Set(key, Value(texture));
        } else {
            material->Set(key, Value(value.As<double>()));
        }
    }
    return material;
}

constexpr std::string_view kPictures = "a PNG, JPEG, WebP, GIF, BMP or SVG picture",
                           kSounds = "an mp3, ogg or wav sound", kFonts = "a font (.ttf, .otf or .woff2)";

// Returns the asset whose path the key names. Only the picture needs these, so the game goes on without a missing
// one.
template <class T>
std::shared_ptr<T> Part(const Json& j, std::string_view key) {
    const Json* path = j.Find(key);
    if (!path) return nullptr;
    auto part = std::dynamic_pointer_cast<T>(Assets::Find(path->As<std::string>(), KindOf<T>()));
    if (!part) TellMistake(Format("there is no {0} {1}", key, path->As<std::string>()));
    if (KindOf<T>() == AssetKind::Text && Shipped::Instance()->files.contains(Normal(path->As<std::string>())))
        TellMistake(Format("leave out the extension of {0}, because players get the file without it",
                           path->As<std::string>()));
    return part;
}

// Returns the content of the picture ("image"), sound ("audio") or font ("font") that the key names.
Bytes Media(const Json& j, std::string_view key) {
    const auto file = Part<TextAsset>(j, key);
    if (!file) return {};
    Bytes bytes = file->Bytes();
    if (!MediaTypeOf(bytes).starts_with(key))
        TellMistake(Format("{0} isn't {1}", j.At(key).As<std::string>(),
                           key == "image"   ? kPictures
                           : key == "audio" ? kSounds
                                            : kFonts));
    return bytes;
}

std::shared_ptr<Texture> ReadTexture(const Json& j, std::string_view name, AssetKind kind) {
    auto texture = std::make_shared<Texture>();
    texture->name = name;
    texture->kind = kind;
    texture->bytes = Media(j, "image");
    const ImageSize size = ReadImageSize(texture->bytes).value_or(ImageSize());
    texture->width = j.Get("width", size.width);
    texture->height = j.Get("height", size.height);
    return texture;
}

std::array<float, 4> ReadBorder(const Json& j, const Sprite& sprite) {
    const auto widths = j.As<std::vector<float>>();
    const bool isRight = widths.size() == 4 && std::ranges::min(widths) >= 0 &&
                         widths[0] + widths[2] < float(sprite.width) &&
                         widths[1] + widths[3] < float(sprite.height);
    if (isRight) return {widths[0], widths[1], widths[2], widths[3]};
    TellMistake(Format(
        "a \"border\" names the widths of the left, top, right and bottom edges. Some of the picture must remain "
        "between them: its size is {0} x {1}. \"width\" and \"height\" can change that",
        sprite.width, sprite.height));
    return {};
}

std::shared_ptr<Shared> ReadSprite(const Json& j, std::string_view name) {
    CheckKeys(j, "a sprite", {"kind", "name", "width", "height", "border", "texture", "image"});
    auto sprite = std::make_shared<Sprite>();
    sprite->name = j.Get("name", std::string(name));
    if (auto* path = j.Find("texture"))
        sprite->texture =
            std::dynamic_pointer_cast<Texture>(Assets::Find(path->As<std::string>(), AssetKind::Texture));
    if (j.Find("image")) sprite->texture = ReadTexture(j, sprite->name, AssetKind::Texture2D);
    sprite->width = j.Get("width", sprite->texture ? sprite->texture->width : 0);
    sprite->height = j.Get("height", sprite->texture ? sprite->texture->height : 0);
    if (const Json* border = j.Find("border")) sprite->border = ReadBorder(*border, *sprite);
    return sprite;
}

std::shared_ptr<Shared> ReadSound(const Json& j, std::string_view name) {
    CheckKeys(j, "a sound", {"kind", "length", "audio"});
    auto clip = std::make_shared<RecordedClip>();
    clip->name = name;
    clip->length = j.Get("length", 1.0f);
    clip->bytes = Media(j, "audio");
    if (!clip->bytes.empty() && !j.Find("length")) TellMistake("a sound needs its \"length\" in seconds");
    return clip;
}

std::shared_ptr<Shared> ReadFont(const Json& j, std::string_view name) {
    CheckKeys(j, "a font", {"kind", "font", "next"});
    auto font = std::make_shared<Font>();
    font->name = name;
    font->bytes = Media(j, "font");
    font->next = Part<Font>(j, "next");
    return font;
}

ClipWrap ReadWrap(const Json& j) {
    std::string name = j.Get("wrap", j.Get("loop", false) ? "loop" : "once");
    if (name == "once") return ClipWrap::Once;
    if (name == "loop") return ClipWrap::Loop;
    if (name == "pingpong") return ClipWrap::PingPong;
    if (name == "clamp") return ClipWrap::Clamp;
    throw std::runtime_error(Format("a clip has no wrap mode \"{0}\"", name));
}

std::shared_ptr<Shared> ReadClip(const Json& j, std::string_view name) {
    CheckKeys(j, "a clip", {"kind", "name", "length", "wrap", "loop", "motion", "calls"});
    auto clip = std::make_shared<Clip>();
    clip->name = j.Get("name", std::string(name));
    clip->wrap = ReadWrap(j);
    clip->motion = Part<Motion>(j, "motion");
    clip->length = j.Get("length", clip->motion ? clip->motion->length : 1.0f);
    if (auto* calls = j.Find("calls"))
        for (auto& call : calls->Items())
            clip->calls.push_back({call.At(0).As<float>(), call.At(1).As<std::string>()});
    return clip;
}

// `known`: the names that the key of an asset may list, because the artist's file has them.
void CheckName(std::string_view key, const std::string& name, const std::vector<std::string>& known) {
    if (std::ranges::find(known, name) != known.end()) return;
    std::string all;
    for (const std::string& other : known) all += (all.empty() ? "" : ", ") + other;
    TellMistake(Format("\"{0}\": the file has no \"{1}\", only these: {2}", key, name, all));
}

// Reads which parts of the file a mesh leaves out, and which ones shine.
void ReadParts(const Json& j, ModelFile& file) {
    std::vector<std::string> names = file.Objects();
    file.without = j.Get("without", std::vector<std::string>());
    for (const std::string& name : file.without) CheckName("without", name, names);
    const Json* glow = j.Find("glow");
    if (!glow) return;
    std::ranges::copy(file.Materials(), std::back_inserter(names));
    for (const auto& [name, color] : glow->Fields()) {
        CheckName("glow", name, names);
        file.glow[name] = ReadColor(color.As<std::string>());
    }
}

// Returns the file of an artist's tool that the asset is taken from.
std::shared_ptr<ModelFile> FileOf(const Json& j) {
    const auto path = j.At("file").As<std::string>();
    auto file = std::dynamic_pointer_cast<ModelFile>(Assets::Find(path, AssetKind::Model));
    if (!file) throw std::runtime_error(Format("{0}.glb is missing or damaged", path) + Assets::HowToMake(path));
    file = std::make_shared<ModelFile>(*file);
    file->scale = j.Get("scale", 1.0f);
    const auto rot = j.Get("rot", std::vector<float>(3));
    file->rot = {rot.at(0), rot.at(1), rot.at(2)};
    return file;
}

// Returns null, and logs why, when the artist's file is damaged.
std::shared_ptr<Mesh> ReadArtistsMesh(const ModelFile& file, const std::string& path, std::string_view name) {
    const auto tell = [&](std::string_view what) { LogError(Format("{0}.glb: {1}", path, what)); };
    const auto open = [&](const std::string& pictureName) {
        const std::string picture = ModelFile::PathOfPicture(path, pictureName);
        const auto found = std::dynamic_pointer_cast<TextAsset>(Assets::Find(picture, AssetKind::Text));
        if (!found) tell(Format("there is no picture {0}", picture));
        return found ? found->Bytes() : Bytes();
    };
    std::shared_ptr<Mesh> mesh;
    try {
        mesh = file.ReadMesh(name, open);
    } catch (const std::exception& error) {
        Assets::TellFault(file.path, error.what());
        return nullptr;
    }
    for (const Mesh::Surface& surface : mesh->surfaces)
        if (surface.picture && !surface.picture->bytes.empty() &&
            !MediaTypeOf(surface.picture->bytes).starts_with("image"))
            tell(Format("its picture {0} isn't {1}", surface.picture->name, kPictures));
    return mesh;
}

std::shared_ptr<Shared> ReadAnyMesh(const Json& j, std::string_view name) {
    if (!j.Find("file")) return ReadMesh(j, name);
    CheckKeys(j, "a mesh from a file", {"kind", "file", "scale", "rot", "without", "glow", "animations"});
    const std::shared_ptr<ModelFile> file = FileOf(j);
    ReadParts(j, *file);
    const auto mesh = ReadArtistsMesh(*file, j.At("file").As<std::string>(), name);
    if (!mesh) return nullptr;
    const Json* animations = j.Find("animations");
    FigureMotions::Names names;
    if (const auto* figure = animations ? animations->If<std::string>() : nullptr) {
        const auto other = std::dynamic_pointer_cast<Mesh>(Assets::Find(*figure, AssetKind::Mesh));
        if (other && other->motions) {
            mesh->motions = FigureMotions::Borrow(other->motions, file, *mesh);
            return mesh;
        }
        TellMistake(Format("there is no mesh {0} that is made from a file", *figure));
    } else if (animations) {
        for (const auto& [clip, animation] : animations->Fields()) {
            names[clip] = animation.As<std::string>();
            if (!file->FindAnimation(names[clip])) CheckName("animations", names[clip], file->Animations());
        }
    }
    mesh->motions = std::make_shared<FigureMotions>(file, *mesh, names);
    return mesh;
}

std::shared_ptr<Shared> ReadAnyMotion(const Json& j, std::string_view name) {
    if (!j.Find("file")) return Motion::Read(j, name);
    CheckKeys(j, "a motion from a file", {"kind", "file", "scale", "rot", "animation"});
    return FileOf(j)->ReadMotion(j.Get("animation", ""), name);
}

std::shared_ptr<Shared> ReadJson(AssetKind kind, const Json& j, std::string_view name) {
    std::string_view extension = ExtensionOf(kind);
    // .asset and .texture files name their kind in the JSON.
    if (extension == ".asset") kind = AssetKindOf(j.At("kind").As<std::string>());
    if (extension == ".texture") kind = AssetKindOf(j.Get("kind", "texture2d"));
    switch (kind) {
        case AssetKind::Texture:
        case AssetKind::Texture2D:
        case AssetKind::Texture3D:
        case AssetKind::RenderTexture:
            return ReadTexture(j, name, kind);
        case AssetKind::Material:
            return ReadMaterial(j, name);
        case AssetKind::Sprite:
            return ReadSprite(j, name);
        case AssetKind::Font:
            return ReadFont(j, name);
        case AssetKind::AudioClip:
            return ReadSound(j, name);
        case AssetKind::Clip:
            return ReadClip(j, name);
        case AssetKind::Mesh:
            return ReadAnyMesh(j, name);
        case AssetKind::Motion:
            return ReadAnyMotion(j, name);
        default:
            throw std::runtime_error("unknown kind of asset");
    }
}

std::vector<std::string> reading;  // the files that are being read, each named by the one before; main thread only

std::shared_ptr<Shared> ReadStored(AssetKind kind, std::string_view name, const Bytes& bytes,
                                   const std::string& file) {
    if (kind == AssetKind::Text) {
        auto text = std::make_shared<TextAsset>(bytes);
        text->name = name;
        return text;
    }
    if (kind == AssetKind::Model) return ModelFile::Read(bytes, name, file);
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (kind == AssetKind::Template) return ReadTemplate(text, name, file);
    return ReadJson(kind, Json::Parse(text), name);
}

}  // namespace

std::string_view ExtensionOf(AssetKind kind) {
    for (auto& row : kKinds)
        if (row.kind == kind) return row.extension;
    return ".asset";
}

AssetKind AssetKindOf(std::string_view name) {
    std::string lower = ToLower(name);
    for (auto& row : kKinds)
        if (row.name == lower) return row.kind;
    return AssetKind::Other;
}

std::shared_ptr<Shared> Assets::Read(AssetKind kind, std::string_view name, const Bytes& bytes,
                                     const std::string& file) {
    if (std::find(reading.begin(), reading.end(), file) != reading.end()) {
        LogError(Format("{0} contains itself", file));
        return nullptr;
    }
    reading.push_back(file);
    std::shared_ptr<Shared> asset;
    try {
        asset = ReadStored(kind, name, bytes, file);
    } catch (const std::exception& error) {
        TellFault(file, error.what());
    }
    reading.pop_back();
    return asset;
}

void Assets::TellFault(const std::string& file, std::string_view why) {
    LogError(Format("{0}: {1}", file, why));
    const auto entry = file.rfind(':');
    if (entry != file.npos && packageFault) packageFault(file.substr(0, entry));
}

void TellMistake(std::string_view what) {
    LogError(Format("{0}: {1}", reading.empty() ? "an asset" : reading.back(), what));
}
void CheckKeys(const Json& j, std::string_view owner, std::initializer_list<std::string_view> known) {
    for (const auto& [key, value] : j.Fields())
        if (std::ranges::find(known, key) == known.end())
            TellMistake(Format("\"{0}\": {1} has no such key", key, owner));
}

bool Assets::IsOfKind(const Shared& asset, AssetKind kind) {
    auto* texture = dynamic_cast<const Texture*>(&asset);
    switch (kind) {
        case AssetKind::Other:
            return true;
        case AssetKind::Template:
            return dynamic_cast<const Template*>(&asset);
        case AssetKind::Text:
            return dynamic_cast<const TextAsset*>(&asset);
        case AssetKind::Texture:
            return texture;
        case AssetKind::Texture2D:
        case AssetKind::Texture3D:
        case AssetKind::RenderTexture:
            return texture && texture->kind == kind;
        case AssetKind::AudioClip:
            return dynamic_cast<const AudioClip*>(&asset);
        case AssetKind::Material:
            return dynamic_cast<const Material*>(&asset);
        case AssetKind::Sprite:
            return dynamic_cast<const Sprite*>(&asset);
        case AssetKind::Clip:
            return dynamic_cast<const Clip*>(&asset);
        case AssetKind::Font:
            return dynamic_cast<const Font*>(&asset);
        case AssetKind::Mesh:
            return dynamic_cast<const Mesh*>(&asset);
        case AssetKind::Motion:
            return dynamic_cast<const Motion*>(&asset);
        case AssetKind::Model:
            return dynamic_cast<const ModelFile*>(&asset);
        default:
            return false;
    }
}

std::shared_ptr<Shared> Assets::Builtin(std::string_view path, AssetKind kind) {
    Shipped::File* file = Shipped::Instance()->Find(path, kind);
    if (!file) return nullptr;
    if (!file->asset && !file->tried) {
        auto bytes = ReadFileBytes(file->path);
        auto asset = Read(kind, file->path.stem().string(), bytes ? *bytes : Bytes(), file->path.string());
        file->tried = true;  // don't read it again: one error line is enough
        file->asset = std::move(asset);
    }
    return file->asset && IsOfKind(*file->asset, kind) ? file->asset : nullptr;
}

std::shared_ptr<Shared> Assets::Find(std::string_view path, AssetKind kind) {
    std::string entry = "assets/resources/" + Normal(path) + std::string(ExtensionOf(kind));
    if (auto asset = Package::LoadFromOpen(entry, kind)) return asset;
    return Builtin(path, kind);
}

std::shared_ptr<Mesh> Assets::FindModel(const std::string& path) {
    const auto file = std::dynamic_pointer_cast<ModelFile>(Find(path, AssetKind::Model));
    if (!file || file->hasNoMesh) return nullptr;
    auto mesh = file->mesh.lock();
    if (!mesh) {
        mesh = ReadArtistsMesh(*file, path, file->name);
        if (mesh) mesh->motions = std::make_shared<FigureMotions>(file, *mesh, FigureMotions::Names());
        file->mesh = mesh;
        file->hasNoMesh = !mesh;
    }
    return mesh;
}

std::string Assets::HowToMake(const std::string& model) {
    const auto& files = Shipped::Instance()->files;
    const auto source = files.find(Normal(model) + ".gltf");
    if (source == files.end() || files.contains(Normal(model) + ".glb")) return "";
    std::filesystem::path made = source->second.path;
    made.replace_extension(".glb");
    return ". Make it: " + ModelFile::CommandToConvert(source->second.path.string(), made.string());
}

bool Assets::IsMedia(const std::filesystem::path& file) {
    constexpr std::string_view kTypes[] = {".png", ".jpg", ".jpeg", ".webp", ".gif", ".bmp",  ".svg",
                                           ".mp3", ".ogg", ".wav",  ".ttf",  ".otf", ".woff", ".woff2"};
    return std::ranges::find(kTypes, ToLower(file.extension().string())) != std::end(kTypes);
}

void Assets::Sort(std::vector<std::filesystem::path>& files) {
    const auto rank = [](const auto& file) {
        const std::string name = ToLower(file.filename().string());
        const bool isCopyOfScript = name.find(".lua") != name.npos && !name.ends_with(".lua");
        return isCopyOfScript ? 3 : file.extension() == ".bytes" ? 0 : IsMedia(file) ? 1 : 2;
    };
    std::ranges::sort(files);
    std::ranges::stable_sort(files, {}, rank);
}

void Assets::SetFolder(std::filesystem::path folder) { Shipped::Instance()->List(folder); }

std::optional<std::string> Assets::SceneText(std::string_view name, std::string& file) {
    if (auto text = Package::SceneText(name, file)) return text;
    Shipped& shipped = *Shipped::Instance();
    auto found = shipped.scenes.find(ToLower(name));
    if (found == shipped.scenes.end()) return std::nullopt;
    file = shipped.files[found->second].path.string();
    return ReadFile(file);
}

}  // namespace engine
