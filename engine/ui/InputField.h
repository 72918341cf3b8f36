#pragma once
#include "engine/input/Input.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"

#include <functional>
#include <optional>

namespace engine {

// A field that the player types text into. It receives the keyboard input while it is selected. If the device shows a
// keyboard on the screen, Ui moves the canvas up so that the keyboard doesn't cover the field.
class InputField : public Selectable, public DragListener {
public:
    enum class Content { Any, Integer, Decimal, Alphanumeric, Email, Password, Pin };

    Event<std::string> changed; // "onChange" in templates; raised after typing and by SetText, with the new text
    Event<std::string> ended;   // "onEnd" in templates; raised when the field loses the focus, with its text
    // An optional filter for typed characters. It gets the text so far, the position at which the character will be
    // inserted, and the character. It returns the character to insert instead, or 0 to reject it.
    std::function<char32_t(const std::u32string& text, int position, char32_t character)> validate;
    // For use in `validate`: true if the character is a space that would follow another space.
    static bool IsSecondSpace(const std::u32string& text, int position, char32_t character) {
        return character == U' ' && position > 0 && text[size_t(position) - 1] == U' ';
    }

    std::string Text() const { return EncodeUtf8(text); }
    void SetText(const std::string& newText) { ReplaceText(newText, true); }
    void SetTextWithoutNotify(const std::string& newText) { ReplaceText(newText, false); }
    int CharacterLimit() const { return characterLimit; } // 0: no limit
    void SetCharacterLimit(int limit);
    void SetContent(Content newContent) { content = newContent; }
    std::string Placeholder() const;

    bool IsFocused() const { return isSelected; }
    void Focus() { Select(); }
    void Unfocus();
    static bool UnfocusCurrent(); // takes the focus from the field that has it; true if there was one and the player could see it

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
    void ReplaceText(const std::string& newText, bool notifies);
    void HandleKey(const KeyPress& key);
    void HandleEnter();
    void InsertText(const std::string& typed);
    void InsertCharacter(char32_t character);
    bool EraseSelection(); // false if nothing was selected
    void EraseRange(int from, int to);
    void EraseBeforeCaret(bool wholeWord);
    char32_t FilterCharacter(char32_t character) const; // returns 0 if the field doesn't accept the character
    bool IsSecret() const { return content == Content::Password || content == Content::Pin; }
    void ShowEdit(const std::u32string& previousText); // after each edit: shows the text, and raises `changed` if it differs from the previous one
    void CopySelection() const;

    // The next position for the caret in a direction: -1 is towards the start of the text, 1 towards its end.
    int CharacterBoundary(int from, int direction) const; // keeps the parts of an emoji or an accented letter together
    int WordBoundary(int from, int direction) const;
    int LineBoundary(int direction) const;
    void MoveCaret(int position, bool extendsSelection);
    void MoveCaretByLine(int direction, bool extendsSelection);
    int CaretPositionAt(Vector2 screenPoint) const;

    void ShowText();
    void UpdateCaret(); // also updates how the selection is shown
    void KeepCaretInView(Vector2 caretOrigin, float caretHeight);
    void StopKeyboardInput();
    Picture& CaretPicture(); // creates the picture if there is none yet

    std::u32string text;
    int caret = 0, anchor = 0; // positions in the text; the characters between the two are selected
    Content content = Content::Any;
    int characterLimit = 0;
    bool hasSeveralLines = false;
    Ref<Button> submitButton;     // clicked by the enter key; may be null
    bool keepsKeyboard = false;   // keeps an on-screen keyboard open after submitButton was clicked, for example in a chat
    Ref<Label> label;             // shows the text; its parent should have a UiMask to cut off text that is too long
    Ref<SceneObject> placeholder; // shown while the text is empty
    Colour caretColour{1, 0.42f, 0.17f, 1};
    Colour selectionColour{0.11f, 0.78f, 0.72f, 0.45f};
    Ref<Picture> caretPicture;
    double blinkStart = 0;        // real time of the last edit or caret movement; the caret blinks from then on
    Vector2 labelShift;           // how far the label has been moved to keep the caret in view
    std::optional<float> columnX; // x position that the up and down keys return to after passing shorter lines; null after any other movement or edit
};
std::span<const EnumName> NamesOf(InputField::Content);

} // namespace engine
