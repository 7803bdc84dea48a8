#include "engine/services/package.h"

#include <limits>

#include "engine/services/byte_reader.h"
#include "engine/services/log.h"

namespace engine {
namespace {

// A package begins with a magic number and the number of entries. Each entry has its kind, the length of its name,
// the name, offset and size. The assets' bytes follow.
constexpr std::string_view kMagic = "ASPK";

std::vector<std::weak_ptr<Package>>& OpenPackages() {
    static auto& open = *new std::vector<std::weak_ptr<Package>>;
    return open;
}

std::string_view BareName(std::string_view path) {
    path = path.substr(path.rfind('/') + 1);
    return path.substr(0, path.rfind('.'));
}

}  // namespace

std::shared_ptr<Package> Package::Open(const std::filesystem::path& file) {
    auto bytes = ReadFileBytes(file);
    if (!bytes) {
        LogError(Format("the package {0} can't be read", file.string()));
        return nullptr;
    }
    auto package = std::make_shared<Package>();
    package->file_ = file.string();
    package->bytes_ = std::move(*bytes);
    try {
        ByteReader in(package->bytes_.data(), package->bytes_.size());
        if (in.ReadBytes(kMagic.size()) != kMagic) throw std::runtime_error("it isn't a package file");
        for (auto left = in.Read<std::uint32_t>(); left > 0; --left) {
            auto kind = AssetKind(in.Read<std::uint8_t>());
            std::string name(in.ReadBytes(in.Read<std::uint16_t>()));
            auto offset = in.Read<std::uint64_t>(), size = in.Read<std::uint64_t>();
            if (offset > in.Size() || size > in.Size() - offset)
                throw std::out_of_range(Format("the data of \"{0}\" extends past the end of the file", name));
            if (!package->entries_.try_emplace(name, Entry{kind, offset, size, nullptr, false}).second)
                throw std::runtime_error(Format("there are two entries named \"{0}\"", name));
            package->names_.push_back(std::move(name));
        }
    } catch (const std::exception& error) {
        LogError(Format("the package {0} is damaged: {1}", file.string(), error.what()));
        return nullptr;
    }
    auto& open = OpenPackages();
    std::erase_if(open, [](auto& p) { return p.expired(); });
    open.push_back(package);
    return package;
}

Bytes Package::BytesOf(const Entry& entry) const {
    auto from = bytes_.begin() + std::ptrdiff_t(entry.offset);
    return {from, from + std::ptrdiff_t(entry.size)};
}

std::shared_ptr<Shared> Package::Load(std::string_view name, AssetKind kind) {
    auto found = entries_.find(std::string(name));
    if (found == entries_.end() || ExtensionOf(found->second.kind) != ExtensionOf(kind)) return nullptr;
    Entry& entry = found->second;
    if (!entry.tried) {
        entry.asset = Assets::Read(entry.kind, BareName(name), BytesOf(entry), file_ + ":" + std::string(name));
        entry.tried = true;  // hundreds of objects may name a damaged model
    }
    return entry.asset && Assets::IsOfKind(*entry.asset, kind) ? entry.asset : nullptr;
}

std::shared_ptr<Shared> Package::LoadFromOpen(std::string_view name, AssetKind kind) {
    for (auto& weak : std::vector(OpenPackages()))
        if (auto package = weak.lock())
            if (auto asset = package->Load(name, kind)) return asset;
    return nullptr;
}

std::optional<std::string> Package::SceneText(std::string_view sceneName, std::string& file) {
    for (auto& weak : OpenPackages()) {
        auto package = weak.lock();
        if (!package) continue;
        for (const std::string& name : package->names_) {
            const Entry& entry = package->entries_.at(name);
            if (entry.kind != AssetKind::Scene || ToLower(BareName(name)) != ToLower(sceneName)) continue;
            file = package->file_ + ":" + name;
            Bytes bytes = package->BytesOf(entry);
            return std::string(bytes.begin(), bytes.end());
        }
    }
    return std::nullopt;
}

void PackageWriter::Add(std::string name, AssetKind kind, Bytes bytes) {
    if (name.size() > std::numeric_limits<std::uint16_t>::max()) throw std::length_error("the name is too long");
    items_.push_back({std::move(name), kind, std::move(bytes)});
}

Bytes PackageWriter::Finish() const {
    Bytes out(kMagic.begin(), kMagic.end());
    auto put = [&](auto number) {
        auto* from = reinterpret_cast<const std::uint8_t*>(&number);
        out.insert(out.end(), from, from + sizeof number);
    };
    std::uint64_t offset = kMagic.size() + sizeof(std::uint32_t);
    for (const Item& item : items_) offset += 1 + 2 + item.name.size() + 8 + 8;
    put(std::uint32_t(items_.size()));
    for (const Item& item : items_) {
        put(item.kind);
        put(std::uint16_t(item.name.size()));
        out.insert(out.end(), item.name.begin(), item.name.end());
        put(offset);
        put(std::uint64_t(item.bytes.size()));
        offset += item.bytes.size();
    }
    for (const Item& item : items_) out.insert(out.end(), item.bytes.begin(), item.bytes.end());
    return out;
}

}  // namespace engine
