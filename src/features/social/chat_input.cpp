#include "features/social/chat_input.h"

#include <algorithm>

#include "engine/interface/widgets.h"
#include "engine/services/unicode.h"

void ChatInput::OnWake() {
    if (auto* field = Get<engine::InputField>()) field->onValueChanged.Add({this, &ChatInput::OnValueChange});
}

void ChatInput::AddExtraInfo(const std::string& show, const std::string& data) {
    auto* field = Get<engine::InputField>();
    const std::string text = engine::ToUtf8(text_) + show;
    const auto characters = std::ranges::count_if(text, engine::BeginsCharacter);
    // The field would cut a longer text, and so break the link.
    if (field && field->characterLimit > 0 && characters > field->characterLimit) return;
    const std::size_t begin = text_.size();
    text_ = engine::ToUtf16(text);
    pieces_.push_back({begin, text_.size(), engine::ToUtf16(data)});
    if (field) field->SetText(text);
}

void ChatInput::OnValueChange(const std::string& text) {
    const std::u16string now = engine::ToUtf16(text);
    if (now == text_) return;
    // Both texts begin and end with the same characters. Only the part from `begin` to `end` of the old text was
    // replaced.
    const std::size_t begin = std::ranges::mismatch(text_, now).in1 - text_.begin();
    const std::size_t most = std::min(text_.size(), now.size()) - begin;
    std::size_t same = 0;
    while (same < most && text_[text_.size() - 1 - same] == now[now.size() - 1 - same]) ++same;
    const std::size_t end = text_.size() - same;
    const bool onlyDeleted = now.size() - same == begin;

    // A piece right behind deleted text becomes plain text, too.
    const auto moves = [&](const Piece& piece) { return piece.begin >= end + onlyDeleted; };
    std::erase_if(pieces_, [&](const Piece& piece) { return piece.end > begin && !moves(piece); });
    for (Piece& piece : pieces_) {
        if (!moves(piece)) continue;
        piece.begin = piece.begin + now.size() - text_.size();
        piece.end = piece.end + now.size() - text_.size();
    }
    text_ = now;
}

std::string ChatInput::GetSendText() const {
    std::u16string out;
    std::size_t at = 0;
    for (const Piece& piece : pieces_) {
        out.append(text_, at, piece.begin - at).append(piece.data);
        at = piece.end;
    }
    return engine::ToUtf8(out.append(text_, at));
}
