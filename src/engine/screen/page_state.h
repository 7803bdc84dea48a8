#pragma once
#include <map>
#include <unordered_map>

#include "engine/screen/frame_data.h"

namespace engine {

// Remembers what a page has received, and writes messages with the difference to the next frame. The bytes of a
// message, all little-endian:
//
//     u32  number of the frame, to which the page replies when it has drawn it
//     u32  length of the JSON, a multiple of 4
//     f64  game time in seconds
//     …    JSON: what is new or looks different. `null` deletes an entry
//     …    places that have changed: u32 id, then the 11 floats of a `ShownPiece`. For a `ShownElement` the id's
//          highest bit is set, and 6 floats follow
class PageState {
public:
    explicit PageState(int page = 0) : page_(page) {}
    std::string Update(const FrameData& frame);

private:
    template <std::size_t N>
    struct Sent {
        LookText look;
        std::array<float, N> place{};
        std::uint32_t frame = 0;
    };
    template <std::size_t N>
    using SentItems = std::unordered_map<std::uint32_t, Sent<N>>;

    // `placeOf`: the member with the item's place, if it has one.
    template <std::size_t N, class Item, class Place = std::nullptr_t>
    void Compare(const char* key, const std::vector<Item>& items, SentItems<N>& sent, Place placeOf = {});
    void Add(std::string_view key, std::string_view json);

    int page_, heard_ = 0;
    std::uint32_t frame_ = 0;
    std::map<std::string, LookText> settings_;
    SentItems<0> clips_, sounds_, motions_, addresses_;
    SentItems<11> pieces_;
    SentItems<6> elements_;
    std::vector<std::uint32_t> drawn_;
    std::string message_, places_;
};

}  // namespace engine
