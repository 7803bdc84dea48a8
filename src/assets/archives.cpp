#include "assets/archives.h"

#include <fcntl.h>
#include <lzma.h>
#include <unistd.h>
#include <zip.h>

#include <chrono>
#include <cstring>
#include <fstream>
#include <set>
#include <sstream>
#include <system_error>
#include <thread>

#include "assets/update_state.h"
#include "core/md5.h"
#include "engine/services/log.h"
#include "engine/services/text.h"

using engine::Bytes;
using engine::Format;
namespace fs = std::filesystem;

bool IsDiskFull(const std::error_code& error) {
    return error.value() == ENOSPC || error.value() == EDQUOT || error.value() == EFBIG;
}

ZipException::ZipException(int code, const std::string& error)
    : std::runtime_error(Format("ZipException Code:{0} String:{1}", code, error)), Code(code), Excep(error) {}

namespace {

constexpr std::size_t kBlock = 64 * 1024;

// Writes a file under a temporary name and renames it when it is complete. The temporary name depends only on the
// file and the writer, so the next run overwrites the remains of a killed run.
class NewFile {
public:
    NewFile(fs::path file, const std::string& writer = {}) : mFile(std::move(file)), mTemporary(mFile) {
        mTemporary += writer + ".part";
        mHandle = ::open(mTemporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
        if (mHandle < 0) Fail();
    }
    NewFile(const NewFile&) = delete;
    ~NewFile() {
        if (mHandle >= 0) ::close(mHandle);
        if (!mDone) ::unlink(mTemporary.c_str());
    }
    void Write(const char* data, std::size_t size) {
        while (size > 0) {
            ssize_t n = ::write(mHandle, data, size);
            if (n < 0 && errno == EINTR) continue;
            if (n <= 0) Fail();
            data += n;
            size -= std::size_t(n);
        }
    }
    void Commit() {
        if (::fsync(mHandle) != 0) Fail();
        CommitUnflushed();
    }
    void CommitUnflushed() {  // for callers that flush many files at once
        if (::close(std::exchange(mHandle, -1)) != 0 || ::rename(mTemporary.c_str(), mFile.c_str()) != 0) Fail();
        mDone = true;
    }

private:
    [[noreturn]] void Fail() const {
        throw std::system_error(errno, std::generic_category(), Format("can't write {0}", mFile.string()));
    }
    fs::path mFile, mTemporary;
    int mHandle = -1;
    bool mDone = false;
};

// Flushes all files on the folder's disk with one call, which takes a fraction of the time of flushing many small
// files one by one. Create it before writing the files, because `Run` reports only later write errors.
class DiskFlush {
public:
    explicit DiskFlush(const fs::path& folder)
        : mHandle(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        if (mHandle < 0) Fail();
    }
    DiskFlush(const DiskFlush&) = delete;
    ~DiskFlush() { ::close(mHandle); }
    void Run() const {
        if (::syncfs(mHandle) != 0) Fail();
    }

private:
    [[noreturn]] static void Fail() {
        throw std::system_error(errno, std::generic_category(), "can't flush the unpacked files");
    }
    int mHandle;
};

std::string Text(zip_error_t* error) {
    std::string text = zip_error_strerror(error);
    zip_error_fini(error);
    return text;
}

// Throws when data unpacks to more than 64 MB plus 100 times its packed size. Without this limit, a tiny archive
// could fill the disk.
class Bound {
public:
    explicit Bound(std::uint64_t packed) : mLeft((64 << 20) + 100 * packed) {}
    void Take(std::uint64_t bytes) {
        if (bytes > mLeft) throw std::runtime_error("the data unpacks to far more than its packed size allows");
        mLeft -= bytes;
    }

private:
    std::uint64_t mLeft;
};

class ZipReader {
public:
    explicit ZipReader(const fs::path& file) : mBound(SizeOf(file)) {
        int code = 0;
        mZip = zip_open(file.c_str(), ZIP_RDONLY, &code);
        if (mZip) return;
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        throw std::runtime_error(Format("{0}: {1}", file.string(), Text(&error)));
    }
    // `data` must live as long as the reader.
    explicit ZipReader(const Bytes& data) : mBound(data.size()) {
        zip_error_t error;
        zip_error_init(&error);
        zip_source_t* source = zip_source_buffer_create(data.data(), data.size(), 0, &error);
        mZip = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
        if (mZip) return;
        if (source) zip_source_free(source);
        throw std::runtime_error(Text(&error));
    }
    ZipReader(const ZipReader&) = delete;
    ~ZipReader() { zip_discard(mZip); }

    std::uint64_t Count() const { return std::uint64_t(zip_get_num_entries(mZip, 0)); }
    std::string Name(std::uint64_t entry) const {
        const char* name = zip_get_name(mZip, entry, 0);
        if (!name) throw std::runtime_error(zip_strerror(mZip));
        return name;
    }
    std::uint64_t Size(std::uint64_t entry) const {  // bytes after unpacking
        zip_stat_t stat;
        if (zip_stat_index(mZip, entry, 0, &stat) != 0) throw std::runtime_error(zip_strerror(mZip));
        return stat.size;
    }
    // Passes the entry to `take` in blocks, until its end or until `take` returns false.
    template <class Taker>
    void Read(std::uint64_t entry, Taker take) {
        std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(mZip, entry, 0), zip_fclose);
        if (!file) throw std::runtime_error(zip_strerror(mZip));
        char block[kBlock];
        while (true) {
            zip_int64_t n = zip_fread(file.get(), block, sizeof block);
            if (n < 0) throw std::runtime_error(zip_file_strerror(file.get()));
            mBound.Take(std::uint64_t(n));
            if (n == 0 || !take(block, std::size_t(n))) return;
        }
    }
    void CopyFirst(const fs::path& outFile) {
        NewFile out(outFile);
        Read(0, [&](const char* data, std::size_t size) { return out.Write(data, size), true; });
        out.Commit();
    }

private:
    static std::uint64_t SizeOf(const fs::path& file) {
        std::error_code missing;
        const auto size = fs::file_size(file, missing);
        return missing ? 0 : size;
    }
    Bound mBound;
    zip_t* mZip = nullptr;
};

fs::path PathBelow(const fs::path& outDir, const std::string& entry) {
    auto path = engine::SafeJoin(outDir, entry);
    if (!path) throw std::runtime_error(Format("unsafe entry name \"{0}\"", entry));
    return *path;
}

bool IsFolder(const std::string& entry) { return entry.ends_with('/'); }

bool Matches(const fs::path& file, std::uint64_t size, const std::string& digest, const std::stop_token& stop) {
    std::error_code error;
    if (fs::file_size(file, error) != size || error) return false;
    std::ifstream in(file, std::ios::binary);
    Md5 md5;
    char block[kBlock];
    while ((in.read(block, sizeof block) || in.gcount() > 0) && !stop.stop_requested())
        md5.Add(block, std::size_t(in.gcount()));
    return engine::ToLower(md5.Finish()) == digest;
}

enum class Unpacked { Written, WasThere, Stopped };

Unpacked UnpackPackageFile(ZipReader& zip, std::uint64_t entry, const std::string& name, const fs::path& file,
                           const std::string& packet, const std::stop_token& stop) {
    const std::string expected = engine::ToLower(VRN_ABStateMgr::Instance()->GetDigest(name));
    if (expected.empty()) throw std::runtime_error(Format("no digest is known for {0}", name));
    // An interrupted run may have unpacked this file already.
    if (Matches(file, zip.Size(entry), expected, stop)) return Unpacked::WasThere;
    NewFile out(file, "." + packet);
    Md5 md5;
    zip.Read(entry, [&](const char* data, std::size_t size) {
        md5.Add(data, size);
        out.Write(data, size);
        return !stop.stop_requested();
    });
    if (stop.stop_requested()) return Unpacked::Stopped;
    if (engine::ToLower(md5.Finish()) != expected)
        throw std::runtime_error(Format("{0} doesn't match its digest", name));
    out.CommitUnflushed();
    return Unpacked::Written;
}

bool UnpackPacket(const fs::path& archive, const std::string& packet, const fs::path& outDir,
                  const std::stop_token& stop) {
    const bool inBackground = VRN_ABSizeCalc::Instance()->CurrType() == DownLoadType::BACKGROUND_PHASE;
    const DiskFlush flush(outDir);
    ZipReader zip(archive);
    std::vector<fs::path> files;
    for (std::uint64_t i = 0; i < zip.Count(); ++i) {
        if (stop.stop_requested()) return false;
        const std::string name = zip.Name(i);
        const fs::path path = PathBelow(outDir, name);
        if (IsFolder(name)) {
            fs::create_directories(path);
            continue;
        }
        const std::string owner = VRN_ABStateMgr::Instance()->GetABFileName(name);
        if (!owner.empty() && owner != packet) continue;
        const Unpacked result = UnpackPackageFile(zip, i, name, path, packet, stop);
        if (result == Unpacked::Stopped) return false;
        files.push_back(path);
        // Leave processor time for the game.
        if (inBackground && result == Unpacked::Written)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    try {
        flush.Run();
    } catch (...) {
        // Delete all of them: it is unknown which files reached the disk. A check wouldn't help, because it would
        // read them from the memory cache.
        std::error_code ignored;
        for (const fs::path& file : files) fs::remove(file, ignored);
        throw;
    }
    return true;
}

}  // namespace

bool VRN_ZipCompTool::UncompressToDirEx(const fs::path& inDir, const std::string& inFile, const fs::path& outDir,
                                        std::stop_token stop) {
    try {
        return UnpackPacket(inDir / inFile, inFile, outDir, stop);
    } catch (const std::system_error& error) {
        throw ZipException(IsDiskFull(error.code()) ? ZipException::DiskFull : ZipException::Failed, error.what());
    } catch (const std::exception& error) {
        throw ZipException(ZipException::Failed, error.what());
    }
}

void VRN_ZipCompTool::UncompressBytes(const Bytes& data, const fs::path& outFile) {
    ZipReader(data).CopyFirst(outFile);
}

Bytes VRN_ZipCompTool::UncompressBytes(const Bytes& data) {
    Bytes out;
    ZipReader(data).Read(0, [&](const char* block, std::size_t size) {
        out.insert(out.end(), block, block + size);
        return true;
    });
    return out;
}

std::map<std::string, std::string> VRN_ZipCompTool::Digests(const fs::path& file) {
    std::map<std::string, std::string> digests;
    ZipReader zip(file);
    for (std::uint64_t i = 0; i < zip.Count(); ++i) {
        if (IsFolder(zip.Name(i))) continue;
        Md5 md5;
        zip.Read(i, [&](const char* data, std::size_t size) { return md5.Add(data, size), true; });
        digests[zip.Name(i)] = md5.Finish();
    }
    return digests;
}

void VRN_ZipCompTool::UncompressFile(const fs::path& inFile, const fs::path& outFile) {
    ZipReader(inFile).CopyFirst(outFile);
}

void VRN_ZipCompTool::UncompressToDir(const fs::path& inFile, const fs::path& outDir, bool overwrite) {
    ZipReader zip(inFile);
    for (std::uint64_t i = 0; i < zip.Count(); ++i) {
        const std::string name = zip.Name(i);
        const fs::path path = PathBelow(outDir, name);
        if (IsFolder(name)) {
            fs::create_directories(path);
        } else if (overwrite || !fs::exists(path)) {
            NewFile out(path);
            zip.Read(i, [&](const char* data, std::size_t size) { return out.Write(data, size), true; });
            out.Commit();
        }
    }
}

namespace {

class ZipWriter {
public:
    explicit ZipWriter(const fs::path& file) {
        int code = 0;
        mZip = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
        if (mZip) return;
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        throw std::runtime_error(Format("{0}: {1}", file.string(), Text(&error)));
    }
    explicit ZipWriter(zip_source_t* target) : mZip(zip_open_from_source(target, ZIP_TRUNCATE, nullptr)) {
        if (!mZip) throw std::runtime_error("can't make a zip archive in memory");
    }
    ZipWriter(const ZipWriter&) = delete;
    ~ZipWriter() {
        if (mZip) zip_discard(mZip);
    }
    void AddFolder(const std::string& name) { Check(zip_dir_add(mZip, name.c_str(), ZIP_FL_ENC_UTF_8)); }
    void Add(const std::string& name, zip_source_t* source, int level) {
        zip_int64_t entry = source ? zip_file_add(mZip, name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
        if (entry < 0 && source) zip_source_free(source);
        Check(entry);
        Check(zip_set_file_compression(mZip, std::uint64_t(entry), ZIP_CM_DEFLATE, std::uint32_t(level)));
    }
    void Add(const std::string& name, const fs::path& file, int level) {
        Add(name, zip_source_file(mZip, file.c_str(), 0, -1), level);
    }
    void Add(const std::string& name, const Bytes& bytes, int level) {
        Add(name, zip_source_buffer(mZip, bytes.data(), bytes.size(), 0), level);
    }
    void Close() {
        Check(zip_close(mZip));
        mZip = nullptr;
    }

private:
    void Check(zip_int64_t result) const {
        if (result < 0) throw std::runtime_error(zip_strerror(mZip));
    }
    zip_t* mZip;
};

}  // namespace

void VRN_ZipCompTool::CompressFile(const fs::path& inFile, const fs::path& outFile) {
    ZipWriter zip(outFile);
    zip.Add(inFile.filename().string(), inFile, 9);
    zip.Close();
}

Bytes VRN_ZipCompTool::CompressBytes(const Bytes& bytes) {
    std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> target(zip_source_buffer_create(nullptr, 0, 0, nullptr),
                                                                  zip_source_free);
    if (!target) throw std::bad_alloc();
    ZipWriter zip(target.get());
    // Keep a reference: closing the archive releases the source, but the result is read from it afterwards.
    zip_source_keep(target.get());
    zip.Add("main.bytes", bytes, 9);
    zip.Close();
    Bytes out;
    zip_stat_t stat;
    if (zip_source_stat(target.get(), &stat) < 0 || zip_source_open(target.get()) < 0)
        throw std::runtime_error("can't read the zip archive back");
    out.resize(stat.size);
    zip_int64_t n = zip_source_read(target.get(), out.data(), out.size());
    zip_source_close(target.get());
    if (n != zip_int64_t(out.size())) throw std::runtime_error("can't read the zip archive back");
    return out;
}

void VRN_ZipCompTool::CompressFiles(const std::vector<fs::path>& inFiles,
                                    const std::vector<std::optional<std::string>>& inDirs, const fs::path& outFile,
                                    int level) {
    try {
        ZipWriter zip(outFile);
        std::set<std::string> folders;
        for (const auto& folder : inDirs)
            if (folder && !folder->empty() && folders.insert(*folder).second) zip.AddFolder(*folder);
        for (std::size_t i = 0; i < inFiles.size(); ++i)
            zip.Add(inDirs.at(i).value_or("") + inFiles[i].filename().string(), inFiles[i], level);
        zip.Close();
    } catch (const std::exception& error) {
        engine::LogError(error.what());
        throw;
    }
}

namespace {

constexpr std::size_t kLzmaProperties = 5;
constexpr std::size_t kLzmaHeader = kLzmaProperties + 8;

void Check(lzma_ret result) {
    if (result == LZMA_OK || result == LZMA_STREAM_END) return;
    if (result == LZMA_MEM_ERROR) throw std::bad_alloc();
    throw std::runtime_error(Format("invalid LZMA data ({0})", int(result)));
}

lzma_options_lzma WithLength(lzma_options_lzma options, std::uint64_t length) {
    options.ext_size_low = std::uint32_t(length);
    options.ext_size_high = std::uint32_t(length >> 32);
    return options;
}

struct LzmaStream {
    LzmaStream() = default;
    LzmaStream(const LzmaStream&) = delete;
    ~LzmaStream() { lzma_end(&stream); }

    // Packs or unpacks the rest of `in`, until the end of the LZMA stream. Throws when the data ends too early.
    void Run(std::istream& in, std::ostream& out) {
        std::vector<char> source(kBlock), target(kBlock);
        std::uint64_t read = 0, written = 0;
        lzma_ret result = LZMA_OK;
        while (result != LZMA_STREAM_END) {
            if (stream.avail_in == 0 && in) {
                in.read(source.data(), std::streamsize(source.size()));
                stream.next_in = reinterpret_cast<std::uint8_t*>(source.data());
                stream.avail_in = std::size_t(in.gcount());
                read += stream.avail_in;
            }
            stream.next_out = reinterpret_cast<std::uint8_t*>(target.data());
            stream.avail_out = target.size();
            result = lzma_code(&stream, in ? LZMA_RUN : LZMA_FINISH);
            Check(result);
            written += target.size() - stream.avail_out;
            Bound(read).Take(written);
            out.write(target.data(), std::streamsize(target.size() - stream.avail_out));
            if (!out) throw std::runtime_error("can't write the LZMA result");
        }
    }
    lzma_stream stream = LZMA_STREAM_INIT;
};

template <class Tool>
void FromFileToFile(const fs::path& inFile, const fs::path& outFile, Tool tool) {
    std::ifstream in(inFile, std::ios::binary);
    if (!in) throw std::runtime_error(Format("can't read {0}", inFile.string()));
    std::ofstream out(outFile, std::ios::binary);
    tool(in, out);
    out.close();
    if (!out) throw std::runtime_error(Format("can't write {0}", outFile.string()));
}

template <class Tool>
Bytes FromBytesToBytes(const std::uint8_t* data, std::size_t size, Tool tool) {
    std::istringstream in(std::string(reinterpret_cast<const char*>(data), size));
    std::ostringstream out;
    tool(in, out);
    std::string_view text = out.view();
    return Bytes(text.begin(), text.end());
}

}  // namespace

void LZMACompTool::DoCompress(std::istream& in, std::ostream& out) {
    auto start = in.tellg();
    in.seekg(0, std::ios::end);
    auto length = std::uint64_t(in.tellg() - start);
    in.seekg(start);
    if (!in) throw std::runtime_error("the length of the data is unknown");

    lzma_options_lzma options{};
    lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
    options.dict_size = 1 << 22;
    options.lc = 3;
    options.lp = 0;
    options.pb = 2;
    options.nice_len = 32;
    options.mf = LZMA_MF_BT4;
    options = WithLength(options, length);
    lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};

    std::uint8_t header[kLzmaHeader];
    Check(lzma_properties_encode(filters, header));
    for (int i = 0; i < 8; ++i) header[kLzmaProperties + std::size_t(i)] = std::uint8_t(length >> (8 * i));
    out.write(reinterpret_cast<char*>(header), sizeof header);
    LzmaStream coder;
    Check(lzma_raw_encoder(&coder.stream, filters));
    coder.Run(in, out);
    out.flush();
}

void LZMACompTool::DoUncompress(std::istream& in, std::ostream& out) {
    std::uint8_t header[kLzmaHeader];
    if (!in.read(reinterpret_cast<char*>(header), sizeof header))
        throw std::runtime_error("the LZMA header is incomplete");
    std::uint64_t length = 0;
    for (int i = 7; i >= 0; --i) length = length << 8 | header[kLzmaProperties + std::size_t(i)];
    if (std::int64_t(length) < 0) throw std::runtime_error("the LZMA header has no valid length");
    if (length == 0) return;

    lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, nullptr}, {LZMA_VLI_UNKNOWN, nullptr}};
    Check(lzma_properties_decode(&filters[0], nullptr, header, kLzmaProperties));
    std::unique_ptr<lzma_options_lzma, void (*)(void*)> options(
        static_cast<lzma_options_lzma*>(filters[0].options), std::free);
    *options = WithLength(*options, length);
    options->ext_flags = LZMA_LZMA1EXT_ALLOW_EOPM;  // some tools write an end marker although the length is known
    // Limit the dictionary to the length of the data, so that a damaged header can't request more memory.
    options->dict_size =
        std::uint32_t(std::min<std::uint64_t>(options->dict_size, std::max<std::uint64_t>(length, 4096)));
    LzmaStream coder;
    Check(lzma_raw_decoder(&coder.stream, filters));
    coder.Run(in, out);
    out.flush();
}

void LZMACompTool::CompressFile(const fs::path& inFile, const fs::path& outFile) {
    FromFileToFile(inFile, outFile, DoCompress);
}
void LZMACompTool::UncompressFile(const fs::path& inFile, const fs::path& outFile) {
    FromFileToFile(inFile, outFile, DoUncompress);
}
Bytes LZMACompTool::CompressBytes(const Bytes& bytes) {
    return FromBytesToBytes(bytes.data(), bytes.size(), DoCompress);
}
Bytes LZMACompTool::UncompressBytes(const Bytes& bytes, std::size_t index, std::size_t count) {
    if (index > bytes.size() || count > bytes.size() - index) throw std::out_of_range("outside the LZMA data");
    return FromBytesToBytes(bytes.data() + index, count, DoUncompress);
}
