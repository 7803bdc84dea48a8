#include "ui/widgets/rich_text.h"

#include <algorithm>
#include <cmath>

#include "core/ui_util.h"
#include "engine/services/text.h"
#include "engine/services/unicode.h"

using std::size_t;
using std::string_view;

void VRN_HrefInfo::Box::Add(const Box& other) {
    min = glm::min(min, other.min);
    max = glm::max(max, other.max);
}
bool VRN_HrefInfo::Box::Contains(engine::Vec2 point) const {
    return point.x >= min.x && point.y >= min.y && point.x < max.x && point.y < max.y;
}

namespace {

constexpr string_view kDefaultPlaceholder = "哈";

// A part of a text that was replaced by `length` bytes.
struct Edit {
    size_t from, to, length;
};

// Updates the ranges after edits of the text. Ranges and edits must be in the order of the text. A part of a range
// that was inside a replaced text is cut off.
template <class Range>
void Follow(std::vector<Range>& ranges, const std::vector<Edit>& edits) {
    auto edit = edits.begin();
    size_t before = 0, after = 0;  // lengths of the edited parts so far
    const auto place = [&](int index, bool isStart) {
        const auto at = size_t(index);
        for (; edit != edits.end() && edit->to <= at; ++edit) {
            before += edit->to - edit->from;
            after += edit->length;
        }
        if (edit == edits.end() || at <= edit->from) return int(at - before + after);
        return int(edit->from - before + after + (isStart ? edit->length : 0));
    };
    for (Range& range : ranges) {
        range.StartIndex = place(range.StartIndex, true);
        range.EndIndex = std::max(range.StartIndex, place(range.EndIndex, false));
    }
}

// Copies a text without the tags of one kind.
class Pass {
public:
    Pass(const std::string& from, std::string& to) : from_(from), to_(to) {
        to_.clear();
        to_.reserve(from.size() + 64);
    }

    // Finds the next tag: `open`, at least `shortest` bytes, `close`. `head` returns the text between them.
    // Returns false when there is no such tag. The caller must stop then, because no later tag can be complete. So
    // even a text full of open tags is searched only once.
    bool Find(string_view open, string_view close, string_view& head, size_t shortest = 0) {
        const size_t begin = from_.find(open, at_), inside = begin + open.size();
        if (begin == from_.npos) return false;
        const size_t end = from_.find(close, inside + shortest);
        if (end == from_.npos) return false;
        head = string_view(from_).substr(inside, end - inside);
        found_ = begin;
        foundEnd_ = end + close.size();
        return true;
    }
    // Like `Find`, but also returns the text between this tag and its closing tag.
    bool FindEnclosed(string_view open, string_view closing, string_view& head, string_view& enclosed) {
        if (!Find(open, ">", head)) return false;
        const size_t end = from_.find(closing, foundEnd_);
        if (end == from_.npos) return false;
        enclosed = string_view(from_).substr(foundEnd_, end - foundEnd_);
        closingSize_ = closing.size();
        return true;
    }

    // Copies the text before the tag and the enclosed text, without the two tags. Sets `range` to the enclosed
    // text.
    void TakeEnclosed(string_view enclosed, VRN_RangeInfo& range) {
        Replace({});
        range.StartIndex = int(to_.size());
        to_ += enclosed;
        range.EndIndex = int(to_.size());
        at_ += enclosed.size();
        edits_.push_back({at_, at_ + closingSize_, 0});
        at_ += closingSize_;
    }
    void Replace(string_view replacement) {
        to_.append(from_, at_, found_ - at_).append(replacement);
        edits_.push_back({found_, foundEnd_, replacement.size()});
        at_ = foundEnd_;
    }
    size_t Written() const { return to_.size(); }

    const std::vector<Edit>& Finish() {
        to_.append(from_, at_);
        return edits_;
    }

private:
    const std::string& from_;
    std::string& to_;
    size_t at_ = 0, found_ = 0, foundEnd_ = 0, closingSize_ = 0;
    std::vector<Edit> edits_;
};

string_view FirstCharacter(string_view text) {
    if (text.empty() || !engine::BeginsCharacter(text[0])) return kDefaultPlaceholder;
    size_t end = 1;
    while (end < text.size() && !engine::BeginsCharacter(text[end])) ++end;
    return text.substr(0, end);
}

// Returns 1 for a missing or invalid factor. Large factors are invalid, because the markup may come from other
// players.
float Factor(const std::vector<std::string>& parts, size_t index) {
    constexpr float kLargest = 20;
    const auto number = index < parts.size() ? engine::ParseFloat(parts[index]) : std::nullopt;
    return number && *number > 0 && *number <= kLargest ? *number : 1;
}

void TakeImage(Pass& pass, string_view attributes, int fontSize, VRN_ImageInfo& image) {
    const auto parts = engine::Split(engine::Trim(attributes), ',');
    image.Name = parts[0];
    image.Scale = Factor(parts, 3);
    const float size = Factor(parts, 1);
    std::string open, close;
    if (std::abs(size - 1) >= 0.0001f) {
        open = "<size=" + engine::ToText(engine::TruncToInt(float(fontSize) * size)) + ">";
        close = "</size>";
    }
    const string_view placeholder = parts.size() > 2 ? FirstCharacter(parts[2]) : kDefaultPlaceholder;
    pass.Replace(open + std::string(placeholder) + close);
    image.EndIndex = int(pass.Written() - close.size());
    image.StartIndex = image.EndIndex - int(placeholder.size());
}

// Converts the ends of the ranges from bytes to characters.
template <class Range>
void CountCharacters(std::vector<Range>& ranges, const std::string& text) {
    size_t at = 0;
    int count = 0;
    const auto characters = [&](int& index) {
        for (; at < size_t(index); ++at) count += engine::BeginsCharacter(text[at]);
        index = count;
    };
    for (Range& range : ranges) {
        characters(range.StartIndex);
        characters(range.EndIndex);
    }
}

}  // namespace

// Parses colours first, then links, then images: a tag may be inside a tag of an earlier kind.
RichText RichText::Parse(string_view markup, int fontSize, const engine::Color& color) {
    RichText rich;
    string_view head, enclosed;
    std::string text(UnderLineChar), next;
    text += markup;

    Pass colorPass(text, next);
    while (colorPass.FindEnclosed("<color=#", "</color>", head, enclosed)) {
        VRN_ColorInfo& span = rich.colors.emplace_back();
        span.TextColor = UiUtil::ToColor(std::string(engine::Trim(head)), color);
        colorPass.TakeEnclosed(enclosed, span);
    }
    colorPass.Finish();

    Pass linkPass(next, text);
    while (linkPass.FindEnclosed("<href param=", "</href>", head, enclosed)) {
        VRN_HrefInfo& link = rich.links.emplace_back();
        link.Param = engine::Trim(head);
        linkPass.TakeEnclosed(enclosed, link);
    }
    Follow(rich.colors, linkPass.Finish());

    Pass imagePass(text, next);
    while (imagePass.Find("<image name=", "/>", head, 1))
        TakeImage(imagePass, head, fontSize, rich.images.emplace_back());
    const auto& edits = imagePass.Finish();
    Follow(rich.colors, edits);
    Follow(rich.links, edits);

    CountCharacters(rich.colors, next);
    CountCharacters(rich.links, next);
    CountCharacters(rich.images, next);
    rich.text = UiUtil::NoBreakingSpace(next);
    return rich;
}
