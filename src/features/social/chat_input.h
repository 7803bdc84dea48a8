#pragma once
#include <string>
#include <vector>

#include "engine/objects/object.h"

// Belongs to the chat's input field. Replaces pieces of the shown text when the line is sent, such as "[Sword]" by
// "<1-3>".
class ChatInput : public engine::Component {
public:
    void OnWake() override;

    void AddExtraInfo(const std::string& show, const std::string& data);
    void OnValueChange(const std::string& text);  // a piece that the player edits becomes plain text
    std::string GetSendText() const;

    static void Describe(engine::Class<ChatInput>& c);

private:
    struct Piece {
        std::size_t begin, end;
        std::u16string data;
    };
    std::u16string text_;
    std::vector<Piece> pieces_;  // in the order of the text
};
