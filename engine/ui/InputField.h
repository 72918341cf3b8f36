#pragma once
#include "engine/input/Input.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"

#include <functional>
#include <optional>

namespace engine {

// A text the player writes. It takes the keyboard while it is selected; where that is on the screen, Ui
// moves the field clear of it.
class InputField : public Selectable, public DragListener {
public:
    enum class Content { Any, Integer, Decimal, Alphanumeric, Email, Password, Pin };

    Event<std::string> changed; // "onChange" in templates; also when the text is set
    Event<std::string> ended;   // "onEnd"; the player has left the field
    // Asked before each character is taken: the text, where the character goes, and itself. It returns the character to
    // take in its place, or 0 for none.
    std::function<char32_t(const std::u32string& text, int position, char32_t character)> validate;
    static bool IsSecondSpace(const std::u32string& text, int position, char32_t character) {
        return character == U' ' && position > 0 && text[size_t(position) - 1] == U' ';
    }

    std::string Text() const { return EncodeUtf8(text); }
    void SetText(const std::string& newText) { Set(newText, true); }
    void SetTextWithoutNotify(const std::string& newText) { Set(newText, false); }
    int CharacterLimit() const { return characterLimit; } // 0: none
    void SetCharacterLimit(int limit);
    void SetContent(Content newContent) { content = newContent; }
    std::string Placeholder() const;

    bool IsFocused() const { return isSelected; }
    void Focus() { Select(); }
    void Unfocus();
    static bool LeaveFocused(); // whichever it is; false: there was none that the player could see

    void OnSelect() override;
    void OnDeselect() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override;

private:
    void Set(const std::string& newText, bool notifies);
    void TakeKey(const KeyPress& key);
    void TakeText(const std::string& typed);
    void TakeEnter();
    void Insert(char32_t character);
    bool EraseSelection();
    void Erase(int from, int to);
    char32_t Checked(char32_t character) const; // 0: refused
    bool IsSecret() const { return content == Content::Password || content == Content::Pin; }
    void TellChangeSince(const std::u32string& before);
    void CopySelection() const;
    void EraseBefore(bool wholeWord);
    int SignEdge(int from, int step) const;
    int WordEdge(int from, int step) const;
    int LineEdge(int step) const;
    void MoveCaret(int place, bool selects);
    void MoveByLine(int step, bool selects);
    int PlaceAt(Vector2 screenPoint) const;
    void ShowText();
    void ShowCaret();
    void KeepCaretInView(Vector2 caretPlace, float height);
    void LeaveKeyboard();
    Picture& CaretPicture();

    std::u32string text;
    int caret = 0, anchor = 0; // the selection lies between them
    Content content = Content::Any;
    int characterLimit = 0;
    bool hasSeveralLines = false;
    Ref<Button> submitButton;     // that leads on from here; the enter key clicks it
    bool keepsKeyboard = false;   // after that, also where the keyboard covers the screen: the next text follows, as in a chat
    Ref<Label> label;             // its parent should cut off what sticks out
    Ref<SceneObject> placeholder; // shown while there is no text
    Colour caretColour{1, 0.42f, 0.17f, 1};
    Colour selectionColour{0.11f, 0.78f, 0.72f, 0.45f};
    Ref<Picture> caretMark;
    double shownSince = 0;       // the caret blinks from here
    Vector2 shift;               // how far the text is moved to keep the caret in view
    std::optional<float> column; // where up and down keep the caret, also across shorter lines
};
std::span<const EnumName> NamesOf(InputField::Content);

} // namespace engine
