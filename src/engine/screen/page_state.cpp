#include "engine/screen/page_state.h"

#include <cstring>

#include "engine/screen/json_text.h"

namespace engine {
namespace {

constexpr std::uint32_t kElement = 1u << 31;

// Most looks keep their address. The others were written again, but may be equal.
bool IsSame(const LookText& sent, const LookText& text) { return sent == text || (sent && *sent == *text); }

template <class T>
void Append(std::string& bytes, const T& value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

}  // namespace

void PageState::Add(std::string_view key, std::string_view json) {
    if (message_.back() != '{') message_ += ',';
    message_ += '"';
    message_ += key;
    message_ += "\":";
    message_ += json;
}

template <std::size_t N, class Item, class Place>
void PageState::Compare(const char* key, const std::vector<Item>& items, SentItems<N>& sent, Place placeOf) {
    bool hasChanges = false;
    const auto add = [&](std::uint32_t id, std::string_view json) {
        if (!std::exchange(hasChanges, true)) Add(key, "{");
        Add(std::to_string(id), json);
    };
    for (const Item& item : items) {
        Sent<N>& last = sent[item.id];
        last.frame = frame_;
        const bool isNew = !last.look;
        if (!IsSame(std::exchange(last.look, item.look), item.look)) add(item.id, *item.look);
        if constexpr (N > 0) {
            const std::array<float, N>& place = item.*placeOf;
            if (!isNew && std::memcmp(&place, &last.place, sizeof place) == 0) continue;
            last.place = place;
            Append(places_, item.id | (N == 6 ? kElement : 0));
            Append(places_, place);
        }
    }
    std::erase_if(sent, [&](const auto& entry) {
        if (entry.second.frame == frame_) return false;
        add(entry.first, "null");
        return true;
    });
    if (hasChanges) message_ += '}';
}

std::string PageState::Update(const FrameData& frame) {
    constexpr std::size_t kHeader = 16;
    message_ = std::string(kHeader, '\0') + '{';
    places_.clear();
    if (frame_++ == 0) Add("reset", "true");
    for (const auto& [key, text] : frame.settings)
        if (!IsSame(std::exchange(settings_[key], text), text)) Add(key, *text);
    const auto heard = frame.heard.find(page_);
    if (heard != frame.heard.end() && std::exchange(heard_, heard->second) != heard->second)
        Add("heard", std::to_string(heard_));
    Compare("clips", frame.clips, clips_);
    Compare("motions", frame.motions, motions_);
    const bool isInUse = page_ == frame.pageInUse;
    Compare("sounds", isInUse ? frame.sounds : std::vector<ShownItem>(), sounds_);
    Compare("addresses", isInUse ? frame.addresses : std::vector<ShownItem>(), addresses_);
    Compare("pieces", frame.pieces, pieces_, &ShownPiece::place);
    Compare("elements", frame.elements, elements_, &ShownElement::matrix);

    std::vector<std::uint32_t> drawn;
    drawn.reserve(frame.elements.size());
    for (const ShownElement& element : frame.elements) drawn.push_back(element.id);
    if (drawn != drawn_) {
        Add("drawn", JsonList(drawn, [](std::uint32_t id) { return std::to_string(id); }));
        drawn_ = std::move(drawn);
    }
    message_ += '}';
    message_.resize((message_.size() + 3) / 4 * 4, ' ');

    const auto length = std::uint32_t(message_.size() - kHeader);
    std::memcpy(message_.data(), &frame.number, 4);
    std::memcpy(message_.data() + 4, &length, 4);
    std::memcpy(message_.data() + 8, &frame.time, 8);
    message_ += places_;
    return std::move(message_);
}

}  // namespace engine
