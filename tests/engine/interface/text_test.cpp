/*
 * Checks the geometry that texts and images produce: position, size, colour and texture
 * coordinates of their vertices, and the sizes they ask for. Most tests create a text with Make,
 * call Rebuild and read characters through Box, while preferred sizes need no Rebuild. The
 * expected numbers follow from three measures: a letter is half as wide as its font size, 中 is as
 * wide as the font size, and a line is 1.2 times as high.
 */
#include "engine/interface/text.h"

#include "engine/interface/stage.h"

using namespace engine;

namespace {

struct TextTest : Stage {
    // Creates a text in a rectangle of 100 by 100 units.
    Text* Make(const std::string& content, int size = 10) {
        SceneObject* object = NewObject("text", std::make_unique<RectNode>(), root->node());
        auto* text = object->Add<Text>();
        text->text = content;
        text->fontSize = size;
        return text;
    }
    // The box of a character: left, bottom, width, height.
    static Vec4 Box(Text& text, std::size_t character) {
        // Markup and line breaks count as characters too, so character 9 begins at vertex 54. The
        // two triangles share a diagonal, vertices 0 and 5 and vertices 2 and 3, which leaves 1 as
        // the upper right corner and 4 as the lower left one.
        const UiVertex* corners = &text.triangles().at(character * 6);
        EXPECT_EQ(corners[0].position, corners[5].position);
        EXPECT_EQ(corners[2].position, corners[3].position);
        const Vec3 size = corners[1].position - corners[4].position;
        return {corners[4].position.x, corners[4].position.y, size.x, size.y};
    }
};

TEST_F(TextTest, EachCharacterHasSixVerticesAndMarkupIsInvisible) {
    Text* text = Make("<size=20>a</size><b>中</b>\n<3");
    text->color = {1, 0, 0, 0.5f};
    // Characters count, not bytes. The four tags take 9, 7, 3 and 4 places; a, 中, the line break
    // and the last two characters take the other five.
    ASSERT_EQ(text->Rebuild().size(), 28u * 6);
    EXPECT_EQ(Box(*text, 9), Vec4(-50, 30, 10, 20));   // a, twice as large
    EXPECT_EQ(Box(*text, 20), Vec4(-40, 30, 10, 10));  // normal size, on the same line
    // The largest letter sets the height of the first line, 20 * 1.2 = 24. The second line begins
    // at 50 - 24 = 26, so a character of size 10 stands on 16.
    EXPECT_EQ(Box(*text, 26), Vec4(-50, 16, 5, 10));   // "<3" isn't markup
    for (std::size_t i = 0; i < 28; ++i) {
        const bool shown = i == 9 || i == 20 || i > 25;
        EXPECT_EQ(text->triangles()[i * 6].uv != Vec2(0), shown) << i;
        EXPECT_EQ(Box(*text, i).z > 0, shown) << i;
    }
    EXPECT_EQ(text->triangles()[54].color, Color32(255, 0, 0, 128));
    text->richText = false;
    text->Rebuild();
    EXPECT_GT(Box(*text, 0).z, 0);
}

TEST_F(TextTest, LinesWrapAndAlign) {
    struct Case {
        TextAnchor alignment;
        Vec2 first, last;  // lower left corners
    };
    // Twenty letters of 5 units fill a line, and the 21st wraps. Lines are 12 high with the letter
    // at their top. In the middle, the block of 24 begins at 12, so letters stand on 2 and -10; at
    // the bottom it begins at -26, which gives -36 and -48.
    for (auto [alignment, first, last] : {Case{TextAnchor::UpperLeft, {-50, 40}, {-50, 28}},
                                          Case{TextAnchor::MiddleCenter, {-50, 2}, {-2.5f, -10}},
                                          Case{TextAnchor::LowerRight, {-50, -36}, {45, -48}}}) {
        Text* text = Make(std::string(21, 'a'));
        text->alignment = alignment;
        text->Rebuild();
        EXPECT_EQ(Vec2(Box(*text, 0)), first);
        EXPECT_EQ(Vec2(Box(*text, 20)), last);
    }
}

TEST_F(TextTest, LinesEndBetweenWords) {
    // Spaces at a break don't count for the alignment: "one two" is 70 wide and begins at -35. A
    // no-break space holds words together while they fit into a line, as "cd efghij" with 90 units
    // does. If they don't fit, the line ends at that space, rather than after the tenth letter or
    // behind 中. Between two Chinese characters a line may end without a space.
    struct Case {
        const char* text;
        float left;          // of the first line
        std::size_t second;  // index of the character that begins the second line
        float secondLeft;
    };
    // Ten letters fit into a line.
    for (const Case& c : {Case{"one two three", -35, 8, -25},
                          {"one two to three", -50, 11, -25},
                          {"abcdefghijkl mn", -50, 10, -25},
                          {"abcde\u00a0fghij", -25, 6, -25},
                          {"a b cd\u00a0efghij", -15, 4, -45},
                          {"中cd\u00a0efghij", -20, 4, -30},
                          {"中文 中文中文", -45, 5, -20}}) {
        Text* text = Make(c.text, 20);
        text->alignment = TextAnchor::UpperCenter;
        text->Rebuild();
        EXPECT_EQ(Vec2(Box(*text, 0)), Vec2(c.left, 30)) << c.text;
        EXPECT_EQ(Vec2(Box(*text, c.second)), Vec2(c.secondLeft, 6)) << c.text;
    }
}

TEST_F(TextTest, AWordThatMovesToTheNextLineIsSplitThereWhenItIsTooLong) {
    Text* text = Make("<size=4>█</size>abcdefghijk", 19);  // ten letters fit into a line, but not behind the block
    // Eleven letters of 9.5 units are 104.5 wide, too much even for a line of their own, so k
    // begins a third line.
    text->Rebuild();
    EXPECT_EQ(Box(*text, 16).x, -50);  // a
    EXPECT_EQ(Box(*text, 26).x, -50);  // k
}

TEST_F(TextTest, PreferredSizesRespectMarkup) {
    struct Case {
        const char* text;
        float width, height;
    };
    // Sizes in markup are held between 1 and 500, which gives heights of 1.2 and 600. A tag
    // without a valid number is shown as text, 8 letters of 5 units. An empty line keeps the size
    // in force there: 24 + 24 + 12 = 60. Closing tags without an opening one take no room.
    for (auto [content, width, height] :
         {Case{"", 0, 12}, Case{"ab\nc", 10, 24}, Case{"<size=30>a</size>b", 20, 36},
          Case{"<size=0>a</size>", 0.5f, 1.2f}, Case{"<size=99999999>a</size>", 250, 600},
          Case{"<size=x>", 40, 12}, Case{"<size=20>a\n\n</size>b", 10, 60}, Case{"</size></size>a", 5, 12}}) {
        Text* text = Make(content);
        EXPECT_FLOAT_EQ(text->preferredWidth(), width) << content;
        EXPECT_FLOAT_EQ(text->preferredHeight(), height) << content;
        text->lineSpacing = 1.5f;
        EXPECT_FLOAT_EQ(text->preferredHeight(), height * 1.5f) << content;
    }
}

TEST_F(TextTest, LimitsTheSizesInItsMarkup) {
    Text* text = Make("a<size=500>b</size><size=5>c</size>");
    // The limit cuts 500 down to 20, hence a line of 24, and leaves the 5 alone.
    text->largestSize = 20;
    EXPECT_FLOAT_EQ(text->preferredHeight(), 24);
    text->Rebuild();
    EXPECT_EQ(Box(*text, 11).w, 20);
    EXPECT_EQ(Box(*text, 27).w, 5);
}

// Doubling before adding makes the result depend on the order of two modifiers. It throws before
// it touches a vertex, so a failure leaves the triangles as they came.
struct Shift : MeshModifier {
    float by = 0;
    void ModifyMesh(std::vector<UiVertex>& triangles) override {
        if (by < 0) throw std::runtime_error("broken");
        for (UiVertex& vertex : triangles) vertex.position.x = vertex.position.x * 2 + by;
    }
};

TEST_F(TextTest, ModifiersChangeTrianglesInTheirOrder) {
    SceneObject* object = Element("image", root, {2, 2});
    auto* image = object->Get<Image>();
    object->Add<Shift>()->by = 10;
    auto* second = object->Add<Shift>();
    // The first modifier turns -1 into 8 and the second doubles that to 16. In the other order the
    // result would be 6.
    EXPECT_EQ(image->Rebuild().at(0).position, Vec3((-1 * 2 + 10) * 2, -1, 0));
    EXPECT_EQ(image->triangles()[0].uv, Vec2(0));
    EXPECT_EQ(image->triangles()[2].uv, Vec2(1));
    second->SetEnabled(false);
    EXPECT_EQ(image->Rebuild().at(0).position, Vec3(8, -1, 0));
    second->SetEnabled(true);
    second->by = -1;
    // A modifier that throws is reported as one error and skipped; the work of the one before it
    // stays.
    ExpectErrors(1);
    EXPECT_EQ(image->Rebuild().at(0).position, Vec3(8, -1, 0));
    EXPECT_EQ(image->triangles().size(), 6u);
}

TEST_F(TextTest, ImagesCanTakeTheSizeOfTheirPicture) {
    auto* image = Element("image", root, {2, 2})->Get<Image>();
    auto* raw = NewObject("raw", std::make_unique<RectNode>(), root->node())->Add<RawImage>();
    image->SetNativeSize();  // no picture yet
    image->sprite = std::make_shared<Sprite>();
    raw->texture = std::make_shared<Texture>();
    image->sprite->width = raw->texture->width = 64;
    image->sprite->height = raw->texture->height = 32;
    image->SetNativeSize();
    raw->SetNativeSize();
    EXPECT_EQ(image->rect()->size(), Vec2(64, 32));
    EXPECT_EQ(raw->rect()->size(), Vec2(64, 32));
}

TEST_F(TextTest, ATextFitsIntoItsOwnWidth) {
    SceneObject* parent = Element("parent", root, {33.3f, 20});
    Text* label = Element("label", parent, {123.456f, 20})->Add<Text>();
    // The widths are awkward fractions, so rounding could make a text slightly wider than the
    // rectangle that was sized for it, and the last letter would wrap. A height of one line, 14 *
    // 1.2, shows that it didn't. Moving one anchor makes the width depend on the parent's 33.3
    // units as well.
    for (Vec2 anchor : {Vec2(0.5f), Vec2(0.7f)}) {
        label->rect()->SetAnchorMax(anchor);
        for (int length = 1; length < 60; ++length) {
            label->text = std::string(std::size_t(length), 'a');
            label->rect()->SetSize({label->preferredWidth(), 20});
            EXPECT_FLOAT_EQ(label->preferredHeight(), 14 * 1.2f) << length;
        }
    }
}

}  // namespace
