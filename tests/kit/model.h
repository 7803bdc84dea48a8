#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/files.h"
#include "engine/services/text.h"

namespace kit {

// Makes small .glb files, as artists' tools export them.
class ModelMaker {
public:
    // Returns the number by which the file's JSON refers to these values. `type`: "SCALAR", "VEC3", …
    int Add(const std::vector<float>& values, std::string_view type, int count) {
        const char* comma = count_ ? ", " : "";
        accessors_ +=
            engine::Format(R"({0}{"bufferView": {1}, "componentType": 5126, "type": "{2}", "count": {3}})", comma,
                           count_, type, count);
        views_ += engine::Format(R"({0}{"buffer": 0, "byteOffset": {1}, "byteLength": {2}})", comma,
                                 values_.size() * sizeof(float), values.size() * sizeof(float));
        values_.insert(values_.end(), values.begin(), values.end());
        return count_++;
    }
    // `tables`: the other tables of the JSON.
    engine::Bytes Make(std::string_view tables) const {
        const std::string json =
            engine::Format(R"({"bufferViews": [{0}], "accessors": [{1}], {2}})", views_, accessors_, tables);
        engine::Bytes file;
        const auto add = [&](const auto* data, std::size_t count) {
            const auto* bytes = reinterpret_cast<const std::uint8_t*>(data);
            file.insert(file.end(), bytes, bytes + count * sizeof *data);
        };
        const std::uint32_t start[] = {0x46546C67, 2, 0, std::uint32_t(json.size()), 0x4E4F534A};
        const std::uint32_t next[] = {std::uint32_t(values_.size() * sizeof(float)), 0x004E4942};
        add(start, 5);
        add(json.data(), json.size());
        add(next, 2);
        add(values_.data(), values_.size());
        return file;
    }

private:
    std::string views_, accessors_;
    std::vector<float> values_;
    int count_ = 0;
};

}  // namespace kit
