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
    static constexpr EnumName names[] = {{0, "any"}, {1, "integer"}, {2, "decimal"}, {3, "alphanumeric"}, {4, "email"}, {5, "password"}, {6, "pin"}};
    return names;
}

void InputField::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields.Property(
        "text", [this] { return Text(); }, [this](const std::string& value) { SetTextWithoutNotify(value); });
    fields("content", content)("characterLimit", characterLimit)("hasSeveralLines", hasSeveralLines)("label", label)("placeholder", placeholder);
    fields("submitButton", submitButton)("keepsKeyboard", keepsKeyboard);
    fields("caretColour", caretColour)("selectionColour", selectionColour)("onChange", changed)("onEnd", ended);
    fields.Operation("SetText", &InputField::SetText, this).Operation("Focus", &InputField::Focus, this);
}

// ---- the text ----

void InputField::ReplaceText(const std::string& newText, bool notifies) {
    std::u32string newCharacters = DecodeUtf8(newText);
    std::erase(newCharacters, U'\r');
    if (characterLimit > 0 && newCharacters.size() > size_t(characterLimit)) newCharacters.resize(size_t(characterLimit));
    if (newCharacters == text) return;
    text = std::move(newCharacters);
    caret = anchor = int(text.size());
    ShowText();
    if (notifies) changed.Raise(Text());
}

void InputField::SetCharacterLimit(int limit) {
    characterLimit = std::max(0, limit);
    if (characterLimit > 0 && text.size() > size_t(characterLimit)) SetText(EncodeUtf8(text.substr(0, size_t(characterLimit))));
}

std::string InputField::Placeholder() const {
    const Label* shown = placeholder ? placeholder->GetInChildren<Label>() : nullptr;
    return shown ? shown->PlainText() : std::string();
}

char32_t InputField::FilterCharacter(char32_t c) const {
    const bool isDigit = c >= '0' && c <= '9';
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    const bool isFirst = std::min(caret, anchor) == 0;
    const auto has = [&](char32_t wanted) { return text.find(wanted) != std::u32string::npos; };
    const bool isNoncharacter = c >= 0xFDD0 && c <= 0xFDEF;
    if (c == '\n' ? !hasSeveralLines : c < 0x20 || c == 0x7F || isNoncharacter) return 0;
    switch (content) {
    case Content::Integer: return isDigit || (c == '-' && isFirst && !has('-')) ? c : 0;
    case Content::Decimal: return isDigit || (c == '-' && isFirst && !has('-')) || (c == '.' && !has('.')) ? c : 0;
    case Content::Pin: return isDigit ? c : 0;
    case Content::Alphanumeric: return isDigit || isLetter ? c : 0;
    case Content::Email:
        return isDigit || isLetter || (c == '@' && !has('@')) || (c < 0x80 && std::string_view("!#$%&'*+-/=?^_`{|}~.").find(char(c)) != std::string_view::npos)
                   ? c
                   : 0;
    case Content::Any:
    case Content::Password: break;
    }
    return c;
}

void InputField::InsertCharacter(char32_t character) {
    character = FilterCharacter(character);
    const int position = std::min(caret, anchor);
    if (character && validate) character = validate(text, position, character);
    if (!character) return;
    EraseSelection();
    if (text.size() >= (characterLimit > 0 ? size_t(characterLimit) : TextLayout::maxTextLength)) return;
    text.insert(text.begin() + caret, character);
    anchor = ++caret;
}

void InputField::EraseRange(int from, int to) {
    from = std::clamp(from, 0, int(text.size()));
    to = std::clamp(to, from, int(text.size()));
    text.erase(size_t(from), size_t(to - from));
    caret = anchor = from;
}

bool InputField::EraseSelection() {
    if (caret == anchor) return false;
    EraseRange(std::min(caret, anchor), std::max(caret, anchor));
    return true;
}

// ---- keys ----

void InputField::InsertText(const std::string& typed) {
    if (!TakesInput()) return;
    const std::u32string previousText = text;
    for (const char32_t character : DecodeUtf8(typed)) InsertCharacter(character);
    ShowEdit(previousText);
}

void InputField::ShowEdit(const std::u32string& previousText) {
    ShowText();
    if (text == previousText) return;
    columnX.reset();
    changed.Raise(Text());
}

int InputField::CharacterBoundary(int from, int direction) const {
    int position = std::clamp(from + direction, 0, int(text.size()));
    while (ContinuesGrapheme(text, size_t(position))) position += direction;
    return position;
}

int InputField::WordBoundary(int from, int direction) const {
    int position = from;
    const auto isSpace = [&](int i) { return text[size_t(direction < 0 ? i - 1 : i)] == ' '; };
    const int end = direction < 0 ? 0 : int(text.size());
    while (position != end && isSpace(position)) position += direction;
    while (position != end && !isSpace(position)) position += direction;
    return position;
}

int InputField::LineBoundary(int direction) const {
    if (!hasSeveralLines || !label) return direction < 0 ? 0 : int(text.size());
    const TextLayout& layout = label->ShownLayout();
    const TextLayout::Line& line = layout.lines[size_t(layout.LineOf(caret))];
    return direction < 0 ? line.firstCharacter : line.lastCharacter;
}

void InputField::MoveCaret(int position, bool extendsSelection) {
    columnX.reset();
    caret = std::clamp(position, 0, int(text.size()));
    if (!extendsSelection) anchor = caret;
    ShowText();
}

void InputField::MoveCaretByLine(int direction, bool extendsSelection) {
    const int edgeOfText = direction < 0 ? 0 : int(text.size());
    if (!label) return MoveCaret(edgeOfText, extendsSelection);
    const TextLayout& layout = label->ShownLayout();
    const int line = layout.LineOf(caret) + direction;
    if (line < 0 || line >= int(layout.lines.size())) return MoveCaret(edgeOfText, extendsSelection);
    const float x = columnX.value_or(layout.CaretPosition(caret).x);
    MoveCaret(layout.CharacterAt({x, layout.lines[size_t(line)].baseline}), extendsSelection);
    columnX = x;
}

void InputField::EraseBeforeCaret(bool wholeWord) {
    if (EraseSelection() || caret == 0) return;
    // An emoji is erased with all its parts, but of an accented letter only the accent, because it was typed separately.
    constexpr char32_t firstEmoji = 0x1F000, emojiSelector = 0xFE0F;
    const char32_t last = text[size_t(caret) - 1];
    const int start = last >= firstEmoji || last == emojiSelector ? CharacterBoundary(caret, -1) : caret - 1;
    EraseRange(wholeWord ? WordBoundary(caret, -1) : start, caret);
}

void InputField::CopySelection() const {
    const int from = std::min(caret, anchor), to = std::max(caret, anchor);
    if (from != to) Device::CopyToClipboard(EncodeUtf8(text.substr(size_t(from), size_t(to - from))));
}

void InputField::HandleEnter() {
    const bool keyboardWouldHideResult = ScreenKeyboard::IsOnScreen() && !keepsKeyboard;
    if (!submitButton || keyboardWouldHideResult) Unfocus();
    if (submitButton) Ui::Submit(submitButton->object);
}

void InputField::HandleKey(const KeyPress& press) {
    if (!press.isDown || !TakesInput()) return;
    const std::string& key = press.key;
    if (key == "leftArrow") return MoveCaret(press.control ? WordBoundary(caret, -1) : CharacterBoundary(caret, -1), press.shift);
    if (key == "rightArrow") return MoveCaret(press.control ? WordBoundary(caret, 1) : CharacterBoundary(caret, 1), press.shift);
    if (key == "upArrow") return MoveCaretByLine(-1, press.shift);
    if (key == "downArrow") return MoveCaretByLine(1, press.shift);
    if (key == "home") return MoveCaret(press.control ? 0 : LineBoundary(-1), press.shift);
    if (key == "end") return MoveCaret(press.control ? int(text.size()) : LineBoundary(1), press.shift);
    if (key == "enter" || key == "numpadEnter") {
        if (hasSeveralLines) InsertText("\n");
        else if (!press.isRepeat) HandleEnter();
        return;
    }
    if (press.control && press.letter == "v") return InsertText(Device::ClipboardText());
    const bool copies = press.control && (press.letter == "c" || press.letter == "x") && !IsSecret();
    if (copies) CopySelection();
    if (press.control && press.letter == "a") {
        anchor = 0;
        caret = int(text.size());
    }
    const std::u32string previousText = text;
    if (key == "backspace") EraseBeforeCaret(press.control);
    if (key == "delete" && !EraseSelection()) EraseRange(caret, press.control ? WordBoundary(caret, 1) : CharacterBoundary(caret, 1));
    if (copies && press.letter == "x") EraseSelection();
    ShowEdit(previousText);
}

// ---- focus ----

void InputField::OnSelect() {
    Selectable::OnSelect();
    Input::keyChanged.Add(this, &InputField::HandleKey);
    Input::textTyped.Add(this, &InputField::InsertText);
    caret = anchor = int(text.size());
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
    const bool hadFocus = IsFocused();
    Selectable::Deactivated();
    if (hadFocus) StopKeyboardInput();
}

// ---- pointer ----

int InputField::CaretPositionAt(Vector2 screenPoint) const {
    if (!label) return caret;
    return label->ShownLayout().CharacterAt(label->GetUiRect().ToLocalPoint(screenPoint) - label->TextOrigin());
}

void InputField::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!IsFocused()) return;
    MoveCaret(CaretPositionAt(event.position), false);
    ScreenKeyboard::Show(); // the player may have closed it
}

void InputField::OnDrag(PointerEvent& event) {
    if (IsFocused()) MoveCaret(CaretPositionAt(event.position), true);
}

// ---- appearance ----

void InputField::ShowText() {
    blinkStart = Time::RealNow();
    if (!label) return;
    constexpr char32_t dot = 0x2022;
    label->SetMarkup(false);
    label->SetText(EncodeUtf8(IsSecret() ? std::u32string(text.size(), dot) : text));
    if (placeholder) placeholder->SetActive(text.empty());
}

Picture& InputField::CaretPicture() {
    if (!caretPicture) {
        constexpr const char* name = "Caret";
        SceneObject* existing = label->object.Find(name); // this field may have been copied from one that already had a caret
        SceneObject& caretObject = existing ? *existing : World::CreateObject(name, &label->object);
        caretPicture = caretObject.Get<Picture>();
        if (!caretPicture) caretPicture = &caretObject.Add<Picture>();
        caretPicture->SetCatchesPointer(false);
        caretPicture->SetColour(caretColour);
    }
    return *caretPicture;
}

// Moves the label when the caret would otherwise be outside the area that the label normally fills.
void InputField::KeepCaretInView(Vector2 caretOrigin, float caretHeight) {
    if (!label->GetUiRect().Parent()) return;
    const Rect box = label->GetUiRect().LocalRect();
    Vector2 newShift = IsFocused() ? labelShift : Vector2{};
    if (IsFocused() && !hasSeveralLines) {
        newShift.x = std::min(newShift.x, box.x + box.width - caretOrigin.x);
        newShift.x = std::max(newShift.x, box.x - caretOrigin.x);
    } else if (IsFocused()) {
        newShift.y = std::min(newShift.y, box.y + box.height - caretOrigin.y - caretHeight);
        newShift.y = std::max(newShift.y, box.y - caretOrigin.y);
    }
    if (newShift == labelShift) return;
    label->GetUiRect().SetAnchoredPosition(label->GetUiRect().AnchoredPosition() + newShift - labelShift);
    labelShift = newShift;
}

void InputField::UpdateCaret() {
    if (!label || (!IsFocused() && !caretPicture)) return;
    constexpr double blinkSeconds = 0.53;
    const bool isVisible = IsFocused() && std::fmod(Time::RealNow() - blinkStart, 2 * blinkSeconds) < blinkSeconds;
    const float fontSize = label->FontSize(), height = fontSize * 1.1f;
    const Vector2 caretOrigin = label->TextOrigin() + label->ShownLayout().CaretPosition(caret) - Vector2{0, fontSize * 0.25f};
    KeepCaretInView(caretOrigin, height);

    Picture& picture = CaretPicture();
    picture.GetUiRect().SetPivot({0, 0});
    picture.GetUiRect().SetSize({std::max(2.0f, fontSize / 14), height});
    picture.transform.SetLocalPosition({caretOrigin.x, caretOrigin.y, 0});
    picture.SetEnabled(isVisible);

    const bool hasSelection = IsFocused() && caret != anchor;
    label->ShowSelection(hasSelection ? std::min(caret, anchor) : 0, hasSelection ? std::max(caret, anchor) : 0, selectionColour);
}

void InputField::LateFrame() {
    Selectable::LateFrame();
    if (!TakesInput()) Unfocus();
    UpdateCaret();
}

} // namespace engine
