#include "core/md5.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace {
EVP_MD_CTX* Context(const std::shared_ptr<void>& context) { return static_cast<EVP_MD_CTX*>(context.get()); }
}  // namespace

Md5::Md5() : mContext(EVP_MD_CTX_new(), [](void* c) { EVP_MD_CTX_free(static_cast<EVP_MD_CTX*>(c)); }) {
    if (EVP_DigestInit_ex(Context(mContext), EVP_md5(), nullptr) != 1)
        throw std::runtime_error("MD5 is not available");
}

void Md5::Add(const void* data, std::size_t size) { EVP_DigestUpdate(Context(mContext), data, size); }

std::string Md5::Finish() {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_DigestFinal_ex(Context(mContext), digest, &size);
    std::string text;
    for (unsigned i = 0; i < size; ++i) {
        text += "0123456789ABCDEF"[digest[i] >> 4];
        text += "0123456789ABCDEF"[digest[i] & 15];
    }
    return text;
}

std::string MD5SumTool::GetMD5(const std::string& text) {
    std::string ascii;
    for (unsigned char c : text) {
        if (c < 0x80)
            ascii += char(c);
        else if (c >= 0xC0)  // the first byte of a longer character; its other bytes are skipped
            ascii += '?';
    }
    Md5 md5;
    md5.Add(ascii.data(), ascii.size());
    return md5.Finish();
}

std::string MD5SumTool::GetMD5(const engine::Bytes& bytes) {
    Md5 md5;
    md5.Add(bytes.data(), bytes.size());
    return md5.Finish();
}
