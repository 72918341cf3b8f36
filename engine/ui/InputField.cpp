/*
 * Edits a line or block of text with keyboard, clipboard and pointer, and shows it through a
 * label. Selecting the field subscribes it to key and text events; deselecting ends that and
 * raises `ended`. Typed and pasted text passes through InsertCharacter one character at a time,
 * while keys move the caret or erase a range. Both paths work on `text`, `caret` and
 * `selectionAnchor`, and then call ShowText to refresh the label. LateFrame places the caret
 * picture and the highlight afterwards, using the layout of the label.
 */
#include "engine/ui/InputField.h"

#include "engine/device/Device.h"
#include "engine/device/ScreenKeyboard.h"
#include "engine/object/World.h"
#include "engine/time/Time.h"
#include "engine/ui/TextShaping.h"
#include "engine/ui/Ui.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<InputField> inputField("InputField");

std::span<const EnumName> NamesOf(InputField::Content) {
    // The numbers are the values of Content, so they must follow the order of that enum.
    static constexpr EnumName names[] = {{0, "any"}, {1, "integer"}, {2, "decimal"}, {3, "alphanumeric"}, {4, "email"}, {5, "password"}, {6, "pin"}};
    return names;
}

void InputField::Describe(Fields& fields) {
    Selectable::Describe(fields);
    // Uses the setter without notification, so filling in the field from a description doesn't
    // raise `changed`.
    fields.Property(
        "text", [this] { return Text(); }, [this](const std::string& value) { SetTextWithoutNotify(value); });
    fields("content", content)("characterLimit", characterLimit)("hasSeveralLines", hasSeveralLines)("label", label)("placeholder", placeholder);
    fields("submitButton", submitButton)("keepsKeyboard", keepsKeyboard);
    fields("caretColour", caretColour)("selectionColour", selectionColour)("onChange", changed)("onEnd", ended);
    fields.Operation("SetText", &InputField::SetText, this).Operation("Focus", &InputField::Focus, this);
}

// ---- the text ----

void InputField::SetTextWithoutNotify(const std::string& newText) {
    // Limit and caret count decoded characters, not bytes: "é" as U+00E9 takes two bytes in UTF-8
    // but counts as one.
    std::u32string newCharacters = DecodeUtf8(newText);
    std::erase(newCharacters, U'\r');
    if (characterLimit > 0 && newCharacters.size() > size_t(characterLimit)) newCharacters.resize(size_t(characterLimit));
    if (newCharacters == text) return;
    text = std::move(newCharacters);
    // The old indices could lie beyond the end of a shorter text, so both move to the new end. If
    // the text stays the same, the return above keeps caret and selection.
    caret = selectionAnchor = int(text.size());
    ShowText();
}

void InputField::SetText(const std::string& newText) {
    const std::u32string previousText = text;
    SetTextWithoutNotify(newText);
    // Compares the stored text, not the argument. Setting "a\r" while the field contains "a"
    // raises nothing, because the carriage return is removed first.
    if (text != previousText) changed.Raise(Text());
}

void InputField::SetCharacterLimit(int limit) {
    // A negative limit becomes 0, which means no limit. A text that is now too long is cut through
    // SetText, so listeners learn of it.
    characterLimit = std::max(0, limit);
    if (characterLimit > 0 && text.size() > size_t(characterLimit)) SetText(EncodeUtf8(text.substr(0, size_t(characterLimit))));
}

std::string InputField::Placeholder() const {
    const Label* placeholderLabel = placeholder ? placeholder->GetInChildren<Label>() : nullptr;
    return placeholderLabel ? placeholderLabel->PlainText() : std::string();
}

bool InputField::AcceptsCharacter(char32_t c) const {
    const bool isControlCharacter = c < 0x20 || c == 0x7F;
    const bool isNoncharacter = c >= 0xFDD0 && c <= 0xFDEF; // Unicode code points that never stand for a character; LiteralText uses two of them
    // The line break is itself a control character, so it is decided first. A carriage return is
    // refused, which turns a pasted "\r\n" into "\n" in a field with several lines.
    const bool canBeShown = c == '\n' ? hasSeveralLines : !isControlCharacter && !isNoncharacter;
    if (!canBeShown) return false;

    const auto isInText = [&](char32_t character) { return text.find(character) != std::u32string::npos; };
    const bool isDigit = c >= '0' && c <= '9';
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    // A minus sign is accepted only at the start: with "12" in the field, it is accepted at caret
    // index 0 and refused at 1.
    const bool isMinusSign = c == '-' && SelectionStart() == 0 && !isInText('-');
    const bool isDecimalPoint = c == '.' && !isInText('.');
    const bool isAtSign = c == '@' && !isInText('@');
    // The range check must come before the cast to char, which would cut U+0121 down to 0x21 and
    // accept it as "!". The at sign isn't in this list, because isAtSign allows just one.
    const bool isEmailSymbol = c < 0x80 && std::string_view("!#$%&'*+-/=?^_`{|}~.").find(char(c)) != std::string_view::npos;
    switch (content) {
    case Content::Integer: return isDigit || isMinusSign;
    case Content::Decimal: return isDigit || isMinusSign || isDecimalPoint;
    case Content::Pin: return isDigit;
    case Content::Alphanumeric: return isDigit || isLetter;
    case Content::Email: return isDigit || isLetter || isAtSign || isEmailSymbol;
    case Content::Any:
    case Content::Password: break;
    }
    return true;
}

void InputField::InsertCharacter(char32_t character) {
    if (!AcceptsCharacter(character)) return;
    // The filter runs before the selection is erased, so it sees the text with the selection still
    // in it, and a rejected character leaves the selection untouched.
    if (validate) character = validate(text, SelectionStart(), character);
    if (character == 0) return;
    EraseSelection();
    // Checked after the selection is gone, so that a full field can still be overtyped. With a
    // limit of 4 and "34" selected in "1234", typing 5 gives "125".
    const size_t maxLength = characterLimit > 0 ? size_t(characterLimit) : TextLayout::maxTextLength;
    if (text.size() >= maxLength) return;
    text.insert(text.begin() + caret, character);
    ++caret;
    selectionAnchor = caret;
}

void InputField::EraseRange(int from, int to) {
    from = std::clamp(from, 0, int(text.size()));
    // `from` is already within the text, so it is a valid lower bound here. A reversed range
    // becomes empty and erases nothing, but the caret still moves to `from`.
    to = std::clamp(to, from, int(text.size()));
    text.erase(size_t(from), size_t(to - from));
    caret = selectionAnchor = from;
}

void InputField::EraseBeforeCaret(Unit unit) {
    if (HasSelection()) {
        EraseSelection();
        return;
    }
    if (caret == 0) return;
    // An emoji is erased with all its parts. An accented letter only loses its accent, because the accent was typed separately.
    constexpr char32_t firstEmoji = 0x1F000, emojiSelector = 0xFE0F;
    const char32_t characterBeforeCaret = text[size_t(caret) - 1];
    const bool isEmoji = characterBeforeCaret >= firstEmoji || characterBeforeCaret == emojiSelector;
    int start = caret - 1;
    if (isEmoji) start = CharacterBoundary(-1);
    // Erasing a word overrides both cases above, whatever the last character is.
    if (unit == Unit::Word) start = WordBoundary(-1);
    EraseRange(start, caret);
}

void InputField::EraseAfterCaret(Unit unit) {
    if (HasSelection()) EraseSelection();
    else EraseRange(caret, NextBoundary(unit, 1));
}

void InputField::InsertText(const std::string& typed) {
    if (!TakesInput()) return;
    const std::u32string previousText = text;
    // Refused characters are skipped and the rest goes in: pasting "1a2" into an empty integer
    // field gives "12". HandleEdit follows once after the loop, so a long paste raises `changed` a
    // single time.
    for (const char32_t character : DecodeUtf8(typed)) InsertCharacter(character);
    HandleEdit(previousText);
}

void InputField::HandleEdit(const std::u32string& previousText) {
    // Needed even if the text is the same, because caret or selection may have changed and the
    // caret should be visible at once.
    ShowText();
    if (text == previousText) return;
    columnX.reset();
    changed.Raise(Text());
}

void InputField::CopySelection() const {
    if (!HasSelection()) return;
    const size_t length = size_t(SelectionEnd() - SelectionStart());
    Device::CopyToClipboard(EncodeUtf8(text.substr(size_t(SelectionStart()), length)));
}

// ---- movement of the caret ----

int InputField::CharacterBoundary(int direction) const {
    // If the step ends inside a group of joined characters, the loop continues in the same
    // direction to its edge. The loop has no bounds of its own and relies on ContinuesGrapheme
    // being false at both ends of the text.
    int index = std::clamp(caret + direction, 0, int(text.size()));
    while (ContinuesGrapheme(text, size_t(index))) index += direction;
    return index;
}

int InputField::WordBoundary(int direction) const {
    int index = caret;
    const int endOfText = direction < 0 ? 0 : int(text.size());
    // Skips spaces first, then the word behind them. In "one two " going back from index 8 passes
    // the space to 7 and then "two" to 4. Only the space separates words; a line break doesn't.
    const auto isNextToSpace = [&] { return text[size_t(direction < 0 ? index - 1 : index)] == ' '; };
    while (index != endOfText && isNextToSpace()) index += direction;
    while (index != endOfText && !isNextToSpace()) index += direction;
    return index;
}

int InputField::LineBoundary(int direction) const {
    if (!hasSeveralLines || !label) return direction < 0 ? 0 : int(text.size());
    const TextLayout& layout = label->ShownLayout();
    const TextLayout::Line& line = layout.lines[size_t(layout.LineWithCaret(caret))];
    return direction < 0 ? line.firstCharacter : line.lastCharacter;
}

int InputField::CaretIndexAt(Vector2 screenPoint) const {
    if (!label) return caret;
    // Converts from the screen to the label's rectangle, and then to the layout, whose origin is
    // TextOrigin.
    return label->ShownLayout().CaretIndexAt(label->GetUiRect().ToLocalPoint(screenPoint) - label->TextOrigin());
}

std::optional<int> InputField::CaretIndexAfterKey(const KeyEvent& press) const {
    const Unit unit = press.control ? Unit::Word : Unit::Character;
    if (press.key == "leftArrow") return NextBoundary(unit, -1);
    if (press.key == "rightArrow") return NextBoundary(unit, 1);
    if (press.key == "home") return press.control ? 0 : LineBoundary(-1);
    if (press.key == "end") return press.control ? int(text.size()) : LineBoundary(1);
    return std::nullopt;
}

void InputField::MoveCaret(int newIndex, Selection selection) {
    columnX.reset();
    caret = std::clamp(newIndex, 0, int(text.size()));
    // With Extend the anchor stays where it is, so the selection grows or shrinks between it and
    // the new caret.
    if (selection == Selection::Clear) selectionAnchor = caret;
    ShowText();
}

void InputField::MoveCaretByLine(int direction, Selection selection) {
    const TextLayout* layout = label ? &label->ShownLayout() : nullptr;
    const int newLine = layout ? layout->LineWithCaret(caret) + direction : -1;
    const bool lineExists = layout && newLine >= 0 && newLine < int(layout->lines.size());
    // Up in the first line goes to the start of the text, and down in the last line to its end.
    // Without a label, there is no line to go to either.
    if (!lineExists) {
        const int endOfText = direction < 0 ? 0 : int(text.size());
        MoveCaret(endOfText, selection);
        return;
    }
    // Example: from x = 120, the caret passes a line that ends at 40. It stands at 40 there, but
    // columnX keeps 120, so the next line is entered at 120 again.
    const float x = columnX.value_or(layout->CaretPosition(caret).x);
    MoveCaret(layout->CaretIndexAt({x, layout->lines[size_t(newLine)].baseline}), selection);
    columnX = x; // MoveCaret has reset it
}

// ---- keyboard input ----

void InputField::HandleKey(const KeyEvent& press) {
    if (!press.isDown || !TakesInput()) return;
    const Selection selection = press.shift ? Selection::Extend : Selection::Clear;
    const std::optional<int> newCaretIndex = CaretIndexAfterKey(press);
    if (newCaretIndex) MoveCaret(*newCaretIndex, selection);
    else if (press.key == "upArrow") MoveCaretByLine(-1, selection);
    else if (press.key == "downArrow") MoveCaretByLine(1, selection);
    else if (press.key == "enter" || press.key == "numpadEnter") HandleEnterKey(press);
    else HandleEditingKey(press);
}

void InputField::HandleEnterKey(const KeyEvent& press) {
    if (hasSeveralLines) {
        InsertText("\n");
        return;
    }
    // Holding the key down must not submit again and again. Line breaks above may repeat.
    if (press.isRepeat) return;
    const bool wouldHideResult = ScreenKeyboard::IsOnScreen() && !keepsKeyboard; // the keyboard would cover what the submit button shows
    if (!submitButton || wouldHideResult) Unfocus();
    if (submitButton) Ui::Submit(submitButton->object);
}

void InputField::HandleEditingKey(const KeyEvent& press) {
    const auto isShortcut = [&](const char* letter) { return press.control && press.letter == letter; };
    if (isShortcut("v")) {
        // InsertText ends in HandleEdit itself, so nothing below is needed for a paste.
        InsertText(Device::ClipboardText());
        return;
    }
    const std::u32string previousText = text;
    const Unit unit = press.control ? Unit::Word : Unit::Character;
    // In a password or PIN field, cutting does nothing at all, so no text is erased that the
    // clipboard didn't receive.
    const bool cuts = isShortcut("x") && !IsSecret();
    const bool copies = isShortcut("c") && !IsSecret();
    if (copies || cuts) CopySelection();
    if (cuts) EraseSelection();
    if (isShortcut("a")) {
        selectionAnchor = 0;
        caret = int(text.size());
    }
    if (press.key == "backspace") EraseBeforeCaret(unit);
    if (press.key == "delete") EraseAfterCaret(unit);
    HandleEdit(previousText);
}

// ---- focus ----

void InputField::OnSelect() {
    Selectable::OnSelect();
    Input::keyChanged.Add(this, &InputField::HandleKey);
    Input::textTyped.Add(this, &InputField::InsertText);
    // Starts with the caret at the end. If a press selected the field, OnPointerDown then moves
    // the caret to the pressed place.
    caret = selectionAnchor = int(text.size());
    ScreenKeyboard::Show();
    ShowText();
}

void InputField::StopKeyboardInput() {
    ScreenKeyboard::Hide();
    Input::keyChanged.Remove(this);
    Input::textTyped.Remove(this);
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    StopKeyboardInput();
    ShowText();
    ended.Raise(Text());
}

void InputField::Unfocus() {
    if (IsFocused()) Ui::Select(nullptr);
}

bool InputField::UnfocusCurrent() {
    SceneObject* selected = Ui::Selected();
    if (!selected || !selected->Get<InputField>()) return false;
    const UiRect* rect = UiRect::On(*selected);
    // Looked up before the deselection below, which can change what is on the screen. A covered
    // field is deselected too; only the returned value differs.
    const SceneObject* topmost = rect ? Ui::ObjectAt(rect->ScreenRect().Centre()) : nullptr;
    const bool isVisible = topmost && topmost->IsChildOf(*selected);
    Ui::Select(nullptr);
    return isVisible;
}

void InputField::Activated() {
    Selectable::Activated();
    ShowText();
}

void InputField::Deactivated() {
    // Read before the base class runs, because that may end the selection.
    const bool hadFocus = IsFocused();
    Selectable::Deactivated();
    if (hadFocus) StopKeyboardInput();
}

// ---- pointer input ----

void InputField::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!IsFocused()) return;
    MoveCaret(CaretIndexAt(event.position), Selection::Clear);
    ScreenKeyboard::Show(); // the player may have closed it
}

void InputField::OnDrag(PointerEvent& event) {
    // The anchor was set by OnPointerDown, so dragging selects from the pressed place to the
    // pointer.
    if (IsFocused()) MoveCaret(CaretIndexAt(event.position), Selection::Extend);
}

// ---- appearance ----

std::string InputField::ShownText() const {
    constexpr char32_t dot = 0x2022;
    // One dot per character keeps the caret indices valid for the label's layout, which shows the
    // dots instead of the text.
    return IsSecret() ? EncodeUtf8(std::u32string(text.size(), dot)) : Text();
}

void InputField::ShowText() {
    blinkStart = Time::RealNow();
    if (!label) return;
    // Typed markup must appear as plain characters. Otherwise the label would show fewer
    // characters than `text` has, and caret indices wouldn't fit its layout.
    label->SetMarkupEnabled(false);
    label->SetText(ShownText());
    if (placeholder) placeholder->SetActive(text.empty());
}

Picture& InputField::FindOrCreateCaretPicture() {
    if (caretPicture) return *caretPicture;
    constexpr const char* name = "Caret";
    SceneObject* existingObject = label->object.Find(name); // exists if this field was copied from one that already had a caret
    SceneObject& caretObject = existingObject ? *existingObject : World::CreateObject(name, &label->object);
    caretPicture = caretObject.Get<Picture>();
    if (!caretPicture) caretPicture = &caretObject.Add<Picture>();
    // A press on the caret must reach what lies behind it.
    caretPicture->SetCatchesPointer(false);
    caretPicture->SetColour(caretColour);
    return *caretPicture;
}

// Moves the label so that the caret stays inside the area that the label fills. Without focus, moves the label back. `caretOrigin` is the lower left corner of
// the caret.
void InputField::KeepCaretInView(Vector2 caretOrigin, float caretHeight) {
    UiRect& labelRect = label->GetUiRect();
    if (!labelRect.Parent()) return;
    const Rect area = labelRect.LocalRect();
    Vector2 newShift;
    if (IsFocused()) {
        newShift = labelShift;
        if (hasSeveralLines) {
            newShift.y = std::min(newShift.y, area.y + area.height - caretOrigin.y - caretHeight);
            newShift.y = std::max(newShift.y, area.y - caretOrigin.y);
        } else {
            // Example with an area from 0 to 200: a caret at 230 gives a shift of -30. Moving it
            // back to 100 changes nothing, and at 10 the shift becomes -10, so the text moves only
            // when the caret would leave the area.
            newShift.x = std::min(newShift.x, area.x + area.width - caretOrigin.x);
            newShift.x = std::max(newShift.x, area.x - caretOrigin.x);
        }
    }
    if (newShift == labelShift) return;
    // Adds only the difference to the last shift, which preserves the position the label had
    // without any shift.
    labelRect.SetAnchoredPosition(labelRect.AnchoredPosition() + newShift - labelShift);
    labelShift = newShift;
}

void InputField::UpdateCaretPicture() {
    constexpr float heightFactor = 1.1f, depthFactor = 0.25f; // of the font size; the depth is the part below the baseline
    const float fontSize = label->FontSize(), height = fontSize * heightFactor;
    const Vector2 positionOnBaseline = label->TextOrigin() + label->ShownLayout().CaretPosition(caret);
    const Vector2 caretOrigin = positionOnBaseline - Vector2{0, fontSize * depthFactor};
    KeepCaretInView(caretOrigin, height);

    constexpr double blinkSeconds = 0.53;
    // A cycle lasts 1.06 seconds and starts visible: 0.6 seconds after an edit the caret is
    // hidden, after 1.2 seconds it is visible again.
    const bool isInVisiblePhase = std::fmod(Time::RealNow() - blinkStart, 2 * blinkSeconds) < blinkSeconds;
    Picture& picture = FindOrCreateCaretPicture();
    // With the pivot in the lower left corner, the position set below is that of caretOrigin.
    picture.GetUiRect().SetPivot({0, 0});
    const float width = std::max(2.0f, fontSize / 14);
    picture.GetUiRect().SetSize({width, height});
    picture.transform.SetLocalPosition({caretOrigin.x, caretOrigin.y, 0});
    picture.SetEnabled(IsFocused() && isInVisiblePhase);
}

void InputField::UpdateSelectionHighlight() {
    const bool showsSelection = IsFocused() && HasSelection();
    if (showsSelection) label->ShowSelection(SelectionStart(), SelectionEnd(), selectionColour);
    else label->ShowSelection(0, 0, selectionColour);
}

void InputField::LateFrame() {
    Selectable::LateFrame();
    if (!TakesInput()) Unfocus();
    // The caret picture is first created while the field has focus. Fields that never had it skip
    // the work, while others continue without focus, so that the caret is hidden, the highlight
    // removed and the label moved back.
    const bool wasEverFocused = bool(caretPicture);
    if (!label || (!IsFocused() && !wasEverFocused)) return;
    UpdateCaretPicture();
    UpdateSelectionHighlight();
}

} // namespace engine
