#include "engine/device/Device.h"
#include "engine/device/ScreenKeyboard.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Ui.h"
#include "engine/ui/VisibleText.h"
#include "tests/ui/UiTest.h"

#include <set>

namespace engine {

// ---- markup ----

// Tests the layout of texts with markup in the default font.
class MarkupTest : public UiTest {
public:
    TextLayout::Style style{.font = &Font::Default(), .hasMarkup = true};
};

TEST_F(MarkupTest, ValidTagsAreAppliedAndOtherTextIsShown) {
    const struct {
        const char *text, *shownText;
        size_t lineCount = 1, markCount = 0;
    } cases[] = {
        {.text = "a <b>b</b> <i>c<color=#F00> d</i> e", .shownText = "a b c d e"},
        {.text = "1<size=35>ST", .shownText = "1ST"},
        {.text = "a<br>b\nc\n", .shownText = "a\nb\nc\n", .lineCount = 4},
        {.text = "<mark=#E5AD0F50 padding='22,22,5,5'><align=right><line-height=1.1em>Hi</align></mark><line-height=0.5em><br>",
         .shownText = "Hi\n",
         .lineCount = 2,
         .markCount = 1},
        {.text = "x < y > z <unknown> <3", .shownText = "x < y > z <unknown> <3"},
        {.text = "</b></color><size=bad>fine", .shownText = "fine"},
        {.text = "", .shownText = ""},
        // Invalid UTF-8 becomes the replacement character. This includes a "<" that is encoded with more bytes than necessary.
        {.text = "\xff\xfe broken \xe2\x82", .shownText = "\uFFFD\uFFFD broken \uFFFD"},
        {.text = "\xe0\x80\xbc/b>x", .shownText = "\uFFFD/b>x"},
    };
    for (const auto& [text, shownText, lineCount, markCount] : cases) {
        EXPECT_EQ(WithoutMarkup(text), shownText);
        const TextLayout layout = TextLayout::Make(text, style);
        EXPECT_EQ(layout.lines.size(), lineCount) << text;
        EXPECT_EQ(layout.marks.size(), markCount) << text;
    }
}

TEST_F(MarkupTest, PlayerNamesAreShownWithoutApplyingTheirMarkup) {
    // Line breaks become spaces, and invisible control characters are removed. Everything else stays.
    const struct {
        const char *name, *shownName;
    } names[] = {
        {.name = "<b>me</b>", .shownName = "<b>me</b>"},
        {.name = "<size=90>x", .shownName = "<size=90>x"},
        {.name = "two\r\nlines", .shownName = "two  lines"},
        {.name = "\u202Eevil\u2069\u2066", .shownName = "evil"}, // would turn the direction of the text around
        {.name = "\uFDD1<b>", .shownName = "<b>"},
    };
    for (const auto& [name, shownName] : names)
        for (const bool hasMarkup : {true, false}) {
            style.hasMarkup = hasMarkup;
            EXPECT_EQ(WithoutMarkup(LiteralText(name), hasMarkup), shownName);

            // A name inside another text must not change that text either.
            const std::string before = "1 < ", after = " > 0";
            const TextLayout layout = TextLayout::Make(before + LiteralText(name) + after, style);
            EXPECT_EQ(layout.lines.size(), 1u) << name;
            EXPECT_EQ(layout.glyphs.size(), before.size() + DecodeUtf8(shownName).size() + after.size()) << name;
            EXPECT_EQ(layout.glyphs.back().size, style.size) << name;
        }
}

TEST_F(MarkupTest, SizesCanBeNested) {
    const TextLayout layout = TextLayout::Make("a<size=200%>b<size=10>c</size>d</size>e", style);
    std::vector<float> sizes;
    for (const TextLayout::Glyph& glyph : layout.glyphs) sizes.push_back(glyph.size);
    EXPECT_EQ(sizes, (std::vector<float>{style.size, 2 * style.size, 10, 2 * style.size, style.size}));
}

TEST_F(MarkupTest, EachLineCanHaveItsOwnAlignment) {
    const float width = 400;
    const TextLayout layout = TextLayout::Make("<align=right>r</align><br><align=center>c</align><br><align=flush><margin-left=2em>f f f", style, width);
    const TextLayout::Line &rightLine = layout.lines[0], &centredLine = layout.lines[1], &flushLine = layout.lines[2];
    EXPECT_NEAR(rightLine.left + rightLine.width, width, 0.01);

    const float spaceAtRight = width - centredLine.left - centredLine.width;
    EXPECT_NEAR(centredLine.left, spaceAtRight, 0.01);

    EXPECT_NEAR(flushLine.left, 2 * style.size, 0.01);
    EXPECT_NEAR(flushLine.left + flushLine.width, width, 0.01);
}

// Returns the smaller side of the area that both rectangles share. It is negative if they don't touch.
static float OverlapOf(const Rect& a, const Rect& b) {
    const float width = std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x);
    const float height = std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y);
    return std::min(width, height);
}

static void ExpectNoOverlaps(const std::vector<Rect>& rects) {
    for (size_t i = 0; i < rects.size(); ++i)
        for (size_t other = 0; other < i; ++other) EXPECT_LE(OverlapOf(rects[i], rects[other]), 0.01f) << i << " and " << other;
}

TEST_F(MarkupTest, HighlightsOfNeighbouringLinesDoNotOverlap) {
    const TextLayout layout = TextLayout::Make("<mark=#FF000080 padding='9,9,9,9'>a long line<br>short<br>again a long line", style);
    std::vector<Rect> markRects;
    for (const TextLayout::Mark& mark : layout.marks) markRects.push_back(mark.area);
    EXPECT_GE(markRects.size(), 3u);
    ExpectNoOverlaps(markRects);

    // The same is true for selected characters. There is no gap between their lines either.
    const std::vector<Rect> selectionRects = layout.AreasOfCharacters(3, 25); // from the first line to the third
    EXPECT_GE(selectionRects.size(), 3u);
    ExpectNoOverlaps(selectionRects);
    EXPECT_EQ(selectionRects[1].y + selectionRects[1].height, selectionRects[0].y);
}

// ---- scripts of the world ----

// Tests the layout of texts in the game's own font.
class ScriptTest : public UiTest {
public:
    std::shared_ptr<const Font> font;
    TextLayout::Style style;

    void SetUp() override {
        UiTest::SetUp();
        AssetFiles::SetBuiltInFolder("build/content/files");
        font = LoadAsset<Font>("ui/fonts/text.json");
        ASSERT_TRUE(font);
        style.font = font.get();
    }
};

TEST_F(ScriptTest, AllScriptsAndEmojiAreShapedCorrectly) {
    const struct {
        const char* text;
        size_t glyphCount; // less than the number of characters if some of them are joined
        bool isRightToLeft = false;
        bool isColoured = false;
    } cases[] = {
        {.text = "Ada", .glyphCount = 3},
        {.text = "Ёж", .glyphCount = 2},
        {.text = "漢字", .glyphCount = 2},
        {.text = "क्ष", .glyphCount = 1},
        {.text = "سلام", .glyphCount = 3, .isRightToLeft = true}, // the second and third letter are joined
        {.text = "שלום", .glyphCount = 4, .isRightToLeft = true},
        {.text = "e\u0301", .glyphCount = 1}, // an accent that is a character of its own
        {.text = "😀🔥", .glyphCount = 2, .isColoured = true},
        {.text = "👨‍👩‍👧", .glyphCount = 1, .isColoured = true},
        {.text = "🇮🇳", .glyphCount = 1, .isColoured = true},
        {.text = "❤️", .glyphCount = 1, .isColoured = true},
    };
    for (const auto& [text, glyphCount, isRightToLeft, isColoured] : cases) {
        const TextLayout layout = TextLayout::Make(text, style);
        size_t visibleGlyphCount = 0;
        for (const TextLayout::Glyph& glyph : layout.glyphs) {
            const GlyphAtlas::Image& image = GlyphAtlas::FindOrDraw(glyph.glyph, 40, 0);
            if (image.width > 0) ++visibleGlyphCount;
            EXPECT_EQ(glyph.glyph.isColoured, isColoured) << text;
            EXPECT_NE(glyph.glyph.index, font->FindGlyph('?').index) << text; // "?" would stand for a missing character
        }
        EXPECT_EQ(visibleGlyphCount, glyphCount) << text;

        const bool runsToTheLeft = layout.CaretPosition(1).x < layout.CaretPosition(0).x;
        EXPECT_EQ(runsToTheLeft, isRightToLeft) << text;

        // A click at the position of the caret puts the caret there.
        const int textEnd = layout.lines[0].lastCharacter;
        EXPECT_EQ(layout.CaretIndexAt(layout.CaretPosition(0)), 0) << text;
        EXPECT_EQ(layout.CaretIndexAt(layout.CaretPosition(textEnd)), textEnd) << text;
    }
}

TEST_F(ScriptTest, ArabicLettersChangeTheirShapeWithinAWord) {
    // The word consists of the same letter three times: at the beginning, in the middle and at the end.
    std::set<uint32_t> shapes;
    for (const TextLayout::Glyph& glyph : TextLayout::Make("ههه", style).glyphs) shapes.insert(glyph.glyph.index);
    EXPECT_GE(shapes.size(), 3u);
}

TEST_F(ScriptTest, NumbersRunFromLeftToRightEvenAfterAnArabicWord) {
    const TextLayout layout = TextLayout::Make("سباق 42", style);
    const float startOfWord = layout.CaretPosition(0).x;
    const float beforeFour = layout.CaretPosition(5).x;
    const float beforeTwo = layout.CaretPosition(6).x;
    EXPECT_LT(beforeFour, beforeTwo);
    EXPECT_LT(beforeTwo, startOfWord);
}

TEST_F(ScriptTest, SentenceRunsFromLeftToRightEvenIfItBeginsWithAnArabicName) {
    const TextLayout layout = TextLayout::Make(LiteralText("محمد") + " has won!", style);
    EXPECT_EQ(layout.glyphs.back().code, U'!');
}

TEST_F(ScriptTest, DotsFollowTheWritingDirectionOfAShortenedName) {
    style.isWrapped = false;
    style.endsWithDots = true;
    const auto startsWithDots = [this](const char* name) {
        constexpr float width = 150;
        const TextLayout layout = TextLayout::Make(LiteralText(name) + " #12", style, width);
        return layout.glyphs.front().code == U'.';
    };
    EXPECT_TRUE(startsWithDots("محمد عبد الرحمن"));
    EXPECT_TRUE(startsWithDots("אברהם בן יעקב"));
    EXPECT_FALSE(startsWithDots("Maximilian der Erste"));
}

// ---- labels ----

TEST_F(UiTest, HugeTextsOnlyCreateALimitedNumberOfGlyphs) {
    std::string hugeText;
    while (hugeText.size() < 5'000'000) hugeText += "<All of it> is far too long to read. ";
    CreateCanvas(R"(
        {"name": "Ellipsis", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label", "isWrapped": true, "fit": "ellipsis"}]},
        {"name": "Shrink", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label", "isWrapped": true, "fit": "shrink"}]},
        {"name": "SingleLine", "components": [{"type": "UiRect", "size": [400, 200]}, {"type": "Label"}]}
    )");
    for (const char* name : {"Ellipsis", "Shrink", "SingleLine"}) Get<Label>(name).SetText(hugeText);
    Step(2);

    const TextLayout& ellipsisLayout = Get<Label>("Ellipsis").ShownLayout();
    EXPECT_LT(ellipsisLayout.glyphs.size(), 500u);
    EXPECT_EQ(ellipsisLayout.glyphs.back().code, U'.');
    EXPECT_LE(ellipsisLayout.size.y, 200.5f);
    for (const char* name : {"Shrink", "SingleLine"}) EXPECT_LE(Get<Label>(name).ShownLayout().glyphs.size(), TextLayout::maxTextLength) << name;
}

TEST_F(UiTest, LabelShrinksOrShortensTextThatIsTooLong) {
    CreateCanvas(R"(
        {
            "name": "Shrink",
            "components": [
                {"type": "UiRect", "size": [200, 50]},
                {"type": "Label", "size": 40, "fit": "shrink", "text": "a rather long caption"}
            ]
        },
        {
            "name": "Ellipsis",
            "components": [
                {"type": "UiRect", "size": [200, 50]},
                {"type": "Label", "size": 40, "fit": "ellipsis", "align": "centre", "text": "a rather long caption"}
            ]
        }
    )");
    for (const char* name : {"Shrink", "Ellipsis"}) {
        const TextLayout& layout = Get<Label>(name).ShownLayout();
        EXPECT_LE(layout.size.x, 200.5f) << name;
        EXPECT_GT(layout.size.x, 140) << name;
        EXPECT_GE(layout.lines[0].left, -0.01f) << name;
    }
    EXPECT_LT(Get<Label>("Shrink").ShownLayout().glyphs[0].size, 30);
    EXPECT_EQ(Get<Label>("Ellipsis").ShownLayout().glyphs[0].size, 40);
    EXPECT_EQ(*VisibleText(*canvas->Find("Ellipsis")), "a rather long caption");
}

// ---- input fields ----

// Tests a field for up to 6 characters, which shows "Your code" while it is empty.
class InputFieldTest : public UiTest {
public:
    InputField* field = nullptr;
    std::string changedEvents, endedEvents; // the texts that the events were raised with, each followed by a "|"

    void SetUp() override {
        UiTest::SetUp();
        CreateCanvas(R"(
            {
                "name": "Field",
                "components": [
                    {"type": "UiRect", "size": [400, 60]},
                    {"type": "Picture"},
                    {"type": "InputField", "label": "Text", "placeholder": "Hint", "characterLimit": 6}
                ],
                "children": [
                    {"name": "Text", "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Label"}]},
                    {"name": "Hint", "components": [{"type": "Label", "text": "Your code"}]}
                ]
            },
            {"name": "Other", "components": [{"type": "UiRect", "anchor": "topLeft"}, {"type": "Picture"}, {"type": "Button"}]}
        )");
        field = &Get<InputField>("Field");
        field->changed.Add([this](const std::string& text) { changedEvents += text + "|"; });
        field->ended.Add([this](const std::string& text) { endedEvents += text + "|"; });
    }
};

TEST_F(InputFieldTest, OnlyTakesTextWhileItIsSelected) {
    EXPECT_EQ(*VisibleText(field->object), "Your code");
    TypeText("x");
    EXPECT_EQ(field->Text(), "");

    Tap(CentreOf("Field"));
    TypeText("abc");
    EXPECT_EQ(*VisibleText(field->object), "abc");
    EXPECT_FALSE(canvas->Find("Field/Hint")->IsActive());

    Tap(CentreOf("Other"));
    EXPECT_EQ(endedEvents, "abc|");
}

TEST_F(InputFieldTest, FiltersAndLimitsTypedText) {
    // Converts letters to upper case. Rejects other characters, and a space at the start or after another space.
    field->validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        if (character == ' ') return position > 0 && !InputField::IsSecondSpace(text, position, character) ? character : 0;
        return character >= 'a' && character <= 'z' ? character - 32 : 0;
    };
    field->Focus();
    TypeText("ab  1c");
    EXPECT_EQ(field->Text(), "AB C");

    // Replace the space by other letters.
    PressKey("leftArrow");
    PressKey("backspace");
    TypeText("xyzw");
    EXPECT_EQ(field->Text(), "ABXYZC"); // the w is beyond the limit of 6 characters
    EXPECT_EQ(changedEvents, "AB C|ABC|ABXYZC|");
}

TEST_F(InputFieldTest, PasswordIsShownAsDots) {
    field->SetContent(InputField::Content::Password);
    field->Focus();
    TypeText("pass");
    EXPECT_EQ(field->Text(), "pass");
    EXPECT_EQ(Get<Label>("Field/Text").Text(), "••••");
    EXPECT_EQ(*VisibleText(field->object), "••••");

    PressKey("enter");
    EXPECT_EQ(endedEvents, "pass|");
    EXPECT_FALSE(field->IsFocused());
}

// Tests a selected field for text with several lines. The caret is at the end.
class TextAreaTest : public UiTest {
public:
    InputField* field = nullptr;

    void SetUp() override {
        UiTest::SetUp();
        AssetFiles::SetBuiltInFolder("build/content/files"); // has the fonts for emoji and other scripts
        CreateCanvas(R"({
            "name": "Field",
            "components": [
                {"type": "UiRect", "anchor": "bottom", "size": [400, 200]},
                {"type": "Picture"},
                {"type": "InputField", "label": "Text", "hasSeveralLines": true}
            ],
            "children": [{
                "name": "Text",
                "components": [{"type": "UiRect", "anchor": "stretch", "size": [0, 0]}, {"type": "Label", "isWrapped": true}]
            }]
        })");
        field = &Get<InputField>("Field");
        field->SetText("abcdef\n\nghijkl");
        field->Focus();
    }
    void PressKeyWith(const char* modifier, const std::string& key) {
        Input::SimulateKey(modifier, true);
        PressKey(key);
        Input::SimulateKey(modifier, false);
        Step();
    }
    // Presses the key, and returns the text with a "|" at the new position of the caret.
    std::string CaretAfter(const char* key) {
        PressKey(key);
        TypeText("|");
        const std::string textWithCaret = field->Text();
        PressKey("backspace");
        return textWithCaret;
    }
};

TEST_F(TextAreaTest, ArrowKeysMoveTheCaretBetweenLines) {
    PressKey("home");
    EXPECT_EQ(CaretAfter("rightArrow"), "abcdef\n\ng|hijkl");
    EXPECT_EQ(CaretAfter("upArrow"), "abcdef\n|\nghijkl");
    EXPECT_EQ(CaretAfter("upArrow"), "|abcdef\n\nghijkl");
    EXPECT_EQ(CaretAfter("end"), "abcdef|\n\nghijkl");

    // The caret returns to the end of a line after passing the empty line.
    PressKey("downArrow");
    EXPECT_EQ(CaretAfter("downArrow"), "abcdef\n\nghijkl|");
}

TEST_F(TextAreaTest, SelectedTextCanBeCutAndPasted) {
    PressKeyWith("leftShift", "upArrow"); // selects the text from the empty line to the end
    PressKeyWith("leftCtrl", "x");
    EXPECT_EQ(field->Text(), "abcdef\n");
    PressKeyWith("leftCtrl", "v");
    PressKeyWith("leftCtrl", "v");
    EXPECT_EQ(field->Text(), "abcdef\n\nghijkl\nghijkl");
}

TEST_F(TextAreaTest, PasswordCannotBeCopied) {
    Device::CopyToClipboard("previous text");
    field->SetContent(InputField::Content::Password);
    PressKeyWith("leftCtrl", "a");
    PressKeyWith("leftCtrl", "c");
    EXPECT_EQ(Device::ClipboardText(), "previous text");
}

// An emoji or a letter with its accents can consist of several characters.
TEST_F(TextAreaTest, CaretDoesNotStopWithinAnEmojiOrALetter) {
    field->SetText("a👨‍👩‍👧कि");
    EXPECT_EQ(CaretAfter("leftArrow"), "a👨‍👩‍👧|कि");
    EXPECT_EQ(CaretAfter("leftArrow"), "a|👨‍👩‍👧कि");

    // Backspace deletes a whole emoji, but only the last accent of a letter.
    PressKey("end");
    PressKey("backspace");
    EXPECT_EQ(field->Text(), "a👨‍👩‍👧क");
    PressKey("backspace");
    PressKey("backspace");
    EXPECT_EQ(field->Text(), "a");
}

// ---- the keyboard on the screen ----

// Tests a canvas whose lower part is covered by an on-screen keyboard.
class ScreenKeyboardTest : public UiTest {
public:
    static constexpr float keyboardHeight = 240; // pixels
    Vector2 lowPosition, highPosition;           // the middle of each field before the canvas moves

    void SetUp() override {
        UiTest::SetUp();
        CreateCanvas(R"(
            {
                "name": "LowField",
                "components": [{"type": "UiRect", "anchor": "bottom", "size": [400, 60], "position": [0, 40]}, {"type": "Picture"}, {"type": "InputField"}]
            },
            {
                "name": "HighField",
                "components": [{"type": "UiRect", "anchor": "top", "size": [400, 60]}, {"type": "Picture"}, {"type": "InputField"}]
            },
            {
                "name": "Send",
                "components": [{"type": "UiRect", "anchor": "bottomRight", "size": [200, 60], "position": [0, 40]}, {"type": "Picture"}, {"type": "Button"}]
            }
        )");
        lowPosition = CentreOf("LowField");
        highPosition = CentreOf("HighField");
        ScreenKeyboard::SetCoveredHeight(keyboardHeight);
        Step(2);
    }
    void TearDown() override {
        ScreenKeyboard::SetCoveredHeight(0);
        UiTest::TearDown();
    }
};

TEST_F(ScreenKeyboardTest, CanvasMovesUpWhileACoveredFieldIsSelected) {
    EXPECT_EQ(CentreOf("LowField"), lowPosition); // no field is selected yet

    Tap(lowPosition);
    Step();
    const Rect liftedRect = Get<UiRect>("LowField").ScreenRect();
    EXPECT_GT(liftedRect.y, keyboardHeight);
    EXPECT_LT(liftedRect.y, keyboardHeight + 30);
    EXPECT_EQ(Ui::ObjectAt(liftedRect.Centre()), canvas->Find("LowField"));

    // Tapping the button deselects the field. The canvas must not move down before the button has been clicked.
    bool isSent = false;
    Get<Button>("Send").clicked.Add([&] { isSent = true; });
    Tap(CentreOf("Send"));
    EXPECT_TRUE(isSent);
    Step(2);
    EXPECT_EQ(CentreOf("LowField"), lowPosition);
}

TEST_F(ScreenKeyboardTest, CanvasStaysIfTheSelectedFieldIsAboveTheKeyboard) {
    Get<InputField>("HighField").Focus();
    Step(2);
    EXPECT_EQ(CentreOf("HighField"), highPosition);
}

TEST_F(ScreenKeyboardTest, CanvasMovesBackWhenTheSelectedFieldIsHidden) {
    Get<InputField>("LowField").Focus();
    Step(2);
    canvas->Find("LowField")->SetActive(false);
    Step(2);
    EXPECT_FALSE(ScreenKeyboard::IsShown());
    EXPECT_EQ(CentreOf("HighField"), highPosition);
}

} // namespace engine
