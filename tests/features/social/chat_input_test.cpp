/*
 * Checks which text a chat line sends after the player has edited the links in it. AddExtraInfo
 * appends a link's visible text to the field and remembers what to send instead, and GetSendText
 * puts that in for the links that survived. Calls of SetText play the part of the player's typing.
 */
#include "features/social/chat_input.h"

#include "engine/interface/widgets.h"
#include "kit/world.h"

namespace {

struct Input : World {
    engine::SceneObject* object = engine::NewObject("input");
    engine::InputField* field = object->Add<engine::InputField>();
    ChatInput* input = object->Add<ChatInput>();
};

TEST_F(Input, KeepsLinksUntilThePlayerEditsThem) {
    const struct {
        std::string edited, sent;
    } kCases[] = {
        {"看[Sword] and[Bow]!", "看<1> and<2>!"},    // text added behind the links
        {"oh看[Sword] and[Bow]", "oh看<1> and<2>"},  // text added before the links
        {"看[Sword] or[Bow]", "看<1> or<2>"},        // shorter text between the links
        {"看[Sord] and[Bow]", "看[Sord] and<2>"},     {"看[Swxrd] and[Bow]", "看[Swxrd] and<2>"},
        {"看[Swoord] and[Bow]", "看[Swoord] and<2>"}, {"看 and[Bow]", "看 and<2>"},
        {"[Sword] and[Bow]", "[Sword] and<2>"},  // a link right behind deleted text becomes plain text
        {"看看[Sword] and[Bow]", "看看<1> and<2>"},   {"看[Sword] and[Bow]]", "看<1> and<2>]"},
        {"看[Sw, a new text", "看[Sw, a new text"},   {"", ""},
    };
    for (const auto& c : kCases) {
        // All cases share one field, so emptying it first drops the links of the case before.
        field->SetText("");
        field->SetText("看");
        input->AddExtraInfo("[Sword]", "<1>");
        field->SetText(field->text() + " and");
        input->AddExtraInfo("[Bow]", "<2>");
        ASSERT_EQ(input->GetSendText(), "看<1> and<2>");
        field->SetText(c.edited);
        EXPECT_EQ(input->GetSendText(), c.sent);
    }
}

TEST_F(Input, SendsOneOfTwoEqualLinksWhenTheOtherWasDeleted) {
    for (int i = 0; i < 2; ++i) input->AddExtraInfo("[Sword]", "<1>");
    ASSERT_EQ(input->GetSendText(), "<1><1>");
    field->SetText("[Sword]");
    EXPECT_EQ(input->GetSendText(), "<1>");
}

TEST_F(Input, AddsOnlyLinksThatFit) {
    // The limit counts characters and not bytes: "看" and the seven characters of "[Sword]" make
    // exactly 8. "[Bow]" no longer fits, so neither its visible text nor its replacement is added.
    field->characterLimit = 8;
    field->SetText("看");
    input->AddExtraInfo("[Sword]", "<1>");
    EXPECT_EQ(input->GetSendText(), "看<1>");
    input->AddExtraInfo("[Bow]", "<2>");
    EXPECT_EQ(field->text(), "看[Sword]");
    EXPECT_EQ(input->GetSendText(), "看<1>");
}

}  // namespace
