#pragma once
#include <cstddef>
#include <memory>
#include <string>

#include "engine/services/files.h"

// Digests are 32 upper-case hexadecimal digits.
struct MD5SumTool {
    static std::string GetMD5(const std::string& text);  // characters outside ASCII count as "?"
    static std::string GetMD5(const engine::Bytes& bytes);
};

// For data that comes in pieces.
class Md5 {
public:
    Md5();
    void Add(const void* data, std::size_t size);
    std::string Finish();

private:
    std::shared_ptr<void> mContext;
};
