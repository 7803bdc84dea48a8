#pragma once
#include <cstddef>
#include <memory>
#include <string>

#include "engine/services/files.h"

// MD5 digests, as 32 upper-case hexadecimal digits.
struct MD5SumTool {
    static std::string GetMD5(const std::string& text);  // each character outside ASCII is hashed as "?"
    static std::string GetMD5(const engine::Bytes& bytes);
};

// MD5 of data that arrives in pieces: call `Add` for each piece, then `Finish` once.
class Md5 {
public:
    Md5();
    void Add(const void* data, std::size_t size);
    std::string Finish();

private:
    std::shared_ptr<void> mContext;
};
