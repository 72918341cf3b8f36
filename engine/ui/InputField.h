#pragma once
#include "engine/input/Input.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace engine {

// A field in which the player types text. It receives keyboard input while it is selected. Ui moves the canvas up if an on-screen keyboard would cover the
// selected field.
//
// A caret index is the index of the character after the caret. It is 0 at the start of the text, and the number of characters at its end.
class InputField : public Selectable, public DragListener {
public:
    enum class Content { Any, Integer, Decimal, Alphanumeric, Email, Password, Pin };

    Event<std::string> changed; // "onChange" in templates; raised with the new text after the player or SetText has changed it
    Event<std::string> ended;   // "onEnd" in templates; raised with the text when the field is deselected

    // An optional filter for typed characters. It receives the current text, the index at which the character will be inserted, and the character. It
    // returns the character to insert, or 0 to reject the character.
    std::function<char32_t(const std::u32string& text, int position, char32_t character)> validate;
    // For use in `validate`: returns true if the character is a space that would follow another space.
    static bool IsSecondSpace(const std::u32string& text, int position, char32_t character) {
        return character == U' ' && position > 0 && text[size_t(position) - 1] == U' ';
    }

    std::string Text() const { return EncodeUtf8(text); }
    std::string ShownText() const; // the same, but with a dot for each character of a password or PIN
    void SetText(const std::string& newText);
    void SetTextWithoutNotify(const std::string& newText);
    int CharacterLimit() const { return characterLimit; } // 0: no limit
    void SetCharacterLimit(int limit);
    void SetContent(Content newContent) { content = newContent; }
    std::string Placeholder() const; // the text that is shown while the field is empty

    bool IsFocused() const { return isSelected; }
    void Focus() { Select(); }
    void Unfocus();
    static bool UnfocusCurrent(); // deselects the selected field; returns false if no field was selected, or if something covered it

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
    enum class Unit { Character, Word };
    enum class Selection { Clear, Extend }; // what happens to the selection when the caret moves

    // ---- keyboard input ----
    void HandleKey(const KeyEvent& key);
    void HandleEnterKey(const KeyEvent& key);
    void HandleEditingKey(const KeyEvent& key);
    void StopKeyboardInput();

    // ---- editing ----
    void InsertText(const std::string& typed);
    void InsertCharacter(char32_t character);
    bool AcceptsCharacter(char32_t character) const;
    void EraseRange(int from, int to);
    void EraseSelection() { EraseRange(SelectionStart(), SelectionEnd()); }
    void EraseBeforeCaret(Unit unit);
    void EraseAfterCaret(Unit unit);
    void HandleEdit(const std::u32string& previousText); // shows the text, and raises `changed` if it differs from the previous text
    bool IsSecret() const { return content == Content::Password || content == Content::Pin; }

    // ---- the selection ----
    int SelectionStart() const { return std::min(caret, selectionAnchor); }
    int SelectionEnd() const { return std::max(caret, selectionAnchor); }
    bool HasSelection() const { return caret != selectionAnchor; }
    void CopySelection() const;

    // ---- movement of the caret ----
    // These functions return a caret index. A direction of -1 goes towards the start of the text, 1 towards its end.
    std::optional<int> CaretIndexAfterKey(const KeyEvent& key) const; // not set if the key doesn't move the caret along the line
    int NextBoundary(Unit unit, int direction) const { return unit == Unit::Word ? WordBoundary(direction) : CharacterBoundary(direction); }
    int CharacterBoundary(int direction) const; // keeps the parts of an emoji or of an accented letter together
    int WordBoundary(int direction) const;
    int LineBoundary(int direction) const;
    int CaretIndexAt(Vector2 screenPoint) const;
    void MoveCaret(int newIndex, Selection selection);
    void MoveCaretByLine(int direction, Selection selection);

    // ---- appearance ----
    void ShowText();
    void UpdateCaretPicture();
    void UpdateSelectionHighlight();
    void KeepCaretInView(Vector2 caretOrigin, float caretHeight);
    Picture& FindOrCreateCaretPicture();

    std::u32string text;
    int caret = 0;           // caret index
    int selectionAnchor = 0; // caret index at which the selection began; the characters between it and the caret are selected
    Content content = Content::Any;
    int characterLimit = 0;
    bool hasSeveralLines = false; // if true, the enter key inserts a line break
    Ref<Button> submitButton;     // clicked by the enter key if the field has a single line; can be null
    bool keepsKeyboard = false;   // if true, an on-screen keyboard stays open after the enter key was pressed, for example in a chat
    Ref<Label> label;             // shows the text; its parent should have a UiMask to cut off text that is too long
    Ref<SceneObject> placeholder; // shown while the text is empty
    Colour caretColour{1, 0.42f, 0.17f, 1};
    Colour selectionColour{0.11f, 0.78f, 0.72f, 0.45f};
    Ref<Picture> caretPicture;
    double blinkStart = 0;        // real time of the last edit or caret movement; the caret is visible then and starts to blink
    Vector2 labelShift;           // how far the label was moved to keep the caret in view
    std::optional<float> columnX; // x position that the up and down keys return to after passing shorter lines; any other key resets it
};
std::span<const EnumName> NamesOf(InputField::Content);

} // namespace engine
