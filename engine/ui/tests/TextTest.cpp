// Texts, fields to type in, and lists to choose from.
#include <gmock/gmock-matchers.h>

#include "engine/ui/DropdownWidget.h"
#include "engine/ui/InputFieldWidget.h"
#include "engine/ui/TextWidget.h"
#include "engine/ui/tests/InterfaceScene.h"

namespace Pendra::Engine {

using testing::ElementsAre;

// Texts are laid at size 100, so the tests can read sizes and scales straight off: a smallest size
// of 80 means a scale of 0.8.
class TextTest : public testing::Test {
protected:
    TextLayout Lay(std::string_view text) const { return {text, font, 100}; }
    // The number of base lines.
    static std::size_t LinesOf(const TextLayout& layout) {
        // Sorting comes first because unique drops only equal neighbours: heights 0, 20, 0 become
        // 0, 0, 20 and count as two. Glyphs of one line must share exactly the same height, as no
        // tolerance is given.
        std::vector<float> heights;
        for (const auto& glyph : layout.Glyphs()) heights.push_back(glyph.pen.y);
        std::ranges::sort(heights);
        return static_cast<std::size_t>(std::ranges::unique(heights).begin() - heights.begin());
    }

    InterfaceScene scene;
    const Font& font = DataAssets::Get<Font>("GameFont");
};

TEST_F(TextTest, PairsOfLettersAreKerned) {
    // The 1 demands a visible gain, so that rounding alone cannot pass for kerning.
    EXPECT_LT(Lay("AV").NaturalWidth(), Lay("A").NaturalWidth() + Lay("V").NaturalWidth() - 1);
}

TEST_F(TextTest, WhatTheTypefaceLacksComesFromTheNext) {
    // Latin with its currencies and quotes, and a face that no game typeface has.
    const TextLayout layout = Lay("ÀßŁőŷğ€£¥“”«»’☺");
    EXPECT_EQ(layout.Glyphs().size(), 15u);
    for (const auto& glyph : layout.Glyphs()) EXPECT_NE(glyph.shaped.glyph, 0u) << glyph.shaped.character;
    EXPECT_EQ(layout.Glyphs().front().shaped.face, 0);
    EXPECT_EQ(layout.Glyphs().back().shaped.face, 1);
}

TEST_F(TextTest, LinesBreakBetweenWords) {
    // One unit more than "one two" needs, so those words just fit. A space at the end must not
    // open a second line, and a word without spaces is broken inside itself, here 15 letters over
    // three lines.
    const float width = Lay("one two").NaturalWidth() + 1;
    const struct {
        const char* text;
        std::size_t lines;
    } cases[] = {{"one two", 1}, {"one two one two", 2}, {"one two ", 1}, {"one\ntwo", 2}, {"onetwoonetwoone", 3}};
    for (const auto& [text, lines] : cases) {
        TextLayout layout = Lay(text);
        layout.Arrange({width, 1000}, {});
        EXPECT_EQ(LinesOf(layout), lines) << text;
    }
}

TEST_F(TextTest, ATextShrinksUntilItFits) {
    TextLayout layout = Lay("a long label");
    const float width = layout.NaturalWidth();
    layout.Arrange({width / 2, 100}, {.wraps = false, .smallestSize = 10});
    EXPECT_NEAR(layout.Scale(), 0.5f, 0.01f);
    // At half the width the text would need size 50, but 80 of 100 is the floor, so the scale
    // stays at 0.8 although the text is then too wide.
    layout.Arrange({width / 2, 100}, {.wraps = false, .smallestSize = 80});
    EXPECT_NEAR(layout.Scale(), 0.8f, 0.01f) << "but not below its smallest size";
}

TEST_F(TextTest, TagsChangeWhatFollows) {
    const TextLayout layout = Lay("a<size=50>b</size><color=#FF0000>c</color><alpha=#00>d<b>");
    const auto& glyphs = layout.Glyphs();
    // The seven are a, b, c, d and the three characters of the last tag. It is an ASSERT because
    // the glyphs are indexed below.
    ASSERT_EQ(glyphs.size(), 7u) << "an unknown tag is text";
    EXPECT_EQ(glyphs[0].size, 100);
    EXPECT_EQ(glyphs[1].size, 50);
    EXPECT_EQ(glyphs[2].size, 100);
    EXPECT_EQ(layout.LookOf(glyphs[2]).color, Color(Hex(0xFF0000)));
    EXPECT_FALSE(layout.LookOf(glyphs[3]).color);
    EXPECT_EQ(layout.LookOf(glyphs[3]).alpha, 0.0f);
}

TEST_F(TextTest, AFieldTakesWhatIsTypedUntilTheEditEnds) {
    auto& field = *Instantiate(FindTemplate("InputField"), &scene.canvas->Transform()).GetComponent<InputFieldWidget>();
    std::vector<std::string> ended;
    field.OnEndEdit.Add(&field, [&](const std::string& text) { ended.push_back(text); });
    const auto type = [&](std::string text) {
        scene.Play({.kind = InputEvent::Kind::TextEntered, .text = std::move(text)});
    };
    const auto press = [&](Key key) { scene.Play({.kind = InputEvent::Kind::KeyPressed, .key = key}); };
    scene.Play();
    // Nothing has been tapped yet, so this text must not reach the field; the same word after the
    // edit ends must not either.
    type("lost");
    scene.Tap({540, 960});
    type("Zoë<b>");
    // The caret stands at the end, so Left and Backspace take the b out of the tag, leaving
    // "Zoë<>". Home and Delete take the Z, and "Ch" goes in at the front.
    press(Key::Left);
    press(Key::Backspace);
    press(Key::Home);
    press(Key::Delete);
    type("Ch");
    EXPECT_EQ(field.Text(), "Choë<>");
    EXPECT_TRUE(ended.empty());
    scene.Tap({10, 10});
    EXPECT_THAT(ended, ElementsAre("Choë<>"));
    type("lost");
    EXPECT_EQ(field.Text(), "Choë<>");
}

TEST_F(TextTest, ADropdownOpensAndTakesTheOptionThatIsTapped) {
    auto& dropdown = *Instantiate(FindTemplate("Dropdown"), &scene.canvas->Transform()).GetComponent<DropdownWidget>();
    dropdown.SetOptions({"Low", "Medium", "High"});
    std::vector<int> values;
    dropdown.OnValueChanged.Add(&dropdown, [&](int value) { values.push_back(value); });
    scene.Play();
    const auto open = [&] { scene.Tap({540, 960}); };
    // Looks through the children afresh at each call, and gives the origin when no text matches.
    const auto textAt = [&](std::string_view text) {
        for (const auto* shown : dropdown.GetComponentsInChildren<TextWidget>()) {
            if (shown->Text() == text) return shown->RectTransform().LocalToScreen({});
        }
        return float2{};
    };
    open();
    ASSERT_TRUE(dropdown.IsOpen());
    scene.Tap(textAt("High"));
    EXPECT_FALSE(dropdown.IsOpen());
    open();
    // A tap beside the list closes it without a choice. The values are therefore 2 for "High", the
    // third option, and 1 from SetValue, which notifies as well.
    scene.Tap({10, 10});
    EXPECT_FALSE(dropdown.IsOpen());
    dropdown.SetValue(1);
    EXPECT_THAT(values, ElementsAre(2, 1));
}

}  // namespace Pendra::Engine
