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

void InputField::Set(const std::string& newText, bool notifies) {
    std::u32string codes = DecodeUtf8(newText);
    std::erase(codes, U'\r');
    if (characterLimit > 0 && codes.size() > size_t(characterLimit)) codes.resize(size_t(characterLimit));
    if (codes == text) return;
    text = std::move(codes);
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

char32_t InputField::Checked(char32_t c) const {
    const bool isDigit = c >= '0' && c <= '9';
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    const bool isFirst = std::min(caret, anchor) == 0;
    const auto has = [&](char32_t wanted) { return text.find(wanted) != std::u32string::npos; };
    const bool isNoCharacter = c >= 0xFDD0 && c <= 0xFDEF;
    if (c == '\n' ? !hasSeveralLines : c < 0x20 || c == 0x7F || isNoCharacter) return 0;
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

void InputField::Insert(char32_t character) {
    character = Checked(character);
    const int place = std::min(caret, anchor);
    if (character && validate) character = validate(text, place, character);
    if (!character) return;
    EraseSelection();
    if (text.size() >= (characterLimit > 0 ? size_t(characterLimit) : TextLayout::longestText)) return;
    text.insert(text.begin() + caret, character);
    anchor = ++caret;
}

void InputField::Erase(int from, int to) {
    from = std::clamp(from, 0, int(text.size()));
    to = std::clamp(to, from, int(text.size()));
    text.erase(size_t(from), size_t(to - from));
    caret = anchor = from;
}

bool InputField::EraseSelection() {
    if (caret == anchor) return false;
    Erase(std::min(caret, anchor), std::max(caret, anchor));
    return true;
}

// ---- keys ----

void InputField::TakeText(const std::string& typed) {
    if (!TakesInput()) return;
    const std::u32string before = text;
    for (const char32_t character : DecodeUtf8(typed)) Insert(character);
    TellChangeSince(before);
}

void InputField::TellChangeSince(const std::u32string& before) {
    ShowText();
    if (text == before) return;
    column.reset();
    changed.Raise(Text());
}

int InputField::SignEdge(int from, int step) const {
    int place = std::clamp(from + step, 0, int(text.size()));
    while (ContinuesSign(text, size_t(place))) place += step;
    return place;
}

int InputField::WordEdge(int from, int step) const {
    int place = from;
    const auto isSpace = [&](int i) { return text[size_t(step < 0 ? i - 1 : i)] == ' '; };
    const int end = step < 0 ? 0 : int(text.size());
    while (place != end && isSpace(place)) place += step;
    while (place != end && !isSpace(place)) place += step;
    return place;
}

int InputField::LineEdge(int step) const {
    if (!hasSeveralLines || !label) return step < 0 ? 0 : int(text.size());
    const TextLayout& layout = label->ShownLayout();
    const TextLayout::Line& line = layout.lines[size_t(layout.LineOf(caret))];
    return step < 0 ? line.firstCharacter : line.lastCharacter;
}

void InputField::MoveCaret(int place, bool selects) {
    column.reset();
    caret = std::clamp(place, 0, int(text.size()));
    if (!selects) anchor = caret;
    ShowText();
}

void InputField::MoveByLine(int step, bool selects) {
    const int ending = step < 0 ? 0 : int(text.size());
    if (!label) return MoveCaret(ending, selects);
    const TextLayout& layout = label->ShownLayout();
    const int line = layout.LineOf(caret) + step;
    if (line < 0 || line >= int(layout.lines.size())) return MoveCaret(ending, selects);
    const float wanted = column.value_or(layout.CaretPosition(caret).x);
    MoveCaret(layout.CharacterAt({wanted, layout.lines[size_t(line)].baseline}), selects);
    column = wanted;
}

void InputField::EraseBefore(bool wholeWord) {
    if (EraseSelection() || caret == 0) return;
    // An accent goes alone, as it was typed; an emoji goes with all its parts.
    constexpr char32_t firstEmoji = 0x1F000, asEmoji = 0xFE0F;
    const char32_t last = text[size_t(caret) - 1];
    const int signStart = last >= firstEmoji || last == asEmoji ? SignEdge(caret, -1) : caret - 1;
    Erase(wholeWord ? WordEdge(caret, -1) : signStart, caret);
}

void InputField::CopySelection() const {
    const int from = std::min(caret, anchor), to = std::max(caret, anchor);
    if (from != to) Device::Copy(EncodeUtf8(text.substr(size_t(from), size_t(to - from))));
}

void InputField::TakeEnter() {
    const bool wouldHideAnswer = ScreenKeyboard::IsOnScreen() && !keepsKeyboard;
    if (!submitButton || wouldHideAnswer) Unfocus();
    if (submitButton) Ui::Submit(submitButton->object);
}

void InputField::TakeKey(const KeyPress& press) {
    if (!press.isDown || !TakesInput()) return;
    const std::string& key = press.key;
    if (key == "leftArrow") return MoveCaret(press.control ? WordEdge(caret, -1) : SignEdge(caret, -1), press.shift);
    if (key == "rightArrow") return MoveCaret(press.control ? WordEdge(caret, 1) : SignEdge(caret, 1), press.shift);
    if (key == "upArrow") return MoveByLine(-1, press.shift);
    if (key == "downArrow") return MoveByLine(1, press.shift);
    if (key == "home") return MoveCaret(press.control ? 0 : LineEdge(-1), press.shift);
    if (key == "end") return MoveCaret(press.control ? int(text.size()) : LineEdge(1), press.shift);
    if (key == "enter" || key == "numpadEnter") {
        if (hasSeveralLines) TakeText("\n");
        else if (!press.isRepeat) TakeEnter();
        return;
    }
    if (press.control && press.letter == "v") return TakeText(Device::CopiedText());
    const bool copies = press.control && (press.letter == "c" || press.letter == "x") && !IsSecret();
    if (copies) CopySelection();
    if (press.control && press.letter == "a") {
        anchor = 0;
        caret = int(text.size());
    }
    const std::u32string before = text;
    if (key == "backspace") EraseBefore(press.control);
    if (key == "delete" && !EraseSelection()) Erase(caret, press.control ? WordEdge(caret, 1) : SignEdge(caret, 1));
    if (copies && press.letter == "x") EraseSelection();
    TellChangeSince(before);
}

// ---- focus ----

void InputField::OnSelect() {
    Selectable::OnSelect();
    Input::keyChanged.Add(this, &InputField::TakeKey);
    Input::textTyped.Add(this, &InputField::TakeText);
    caret = anchor = int(text.size());
    ScreenKeyboard::Show();
    ShowText();
}

void InputField::LeaveKeyboard() {
    ScreenKeyboard::Hide();
    Input::keyChanged.Remove(this);
    Input::textTyped.Remove(this);
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    LeaveKeyboard();
    ShowText();
    ended.Raise(Text());
}

void InputField::Unfocus() {
    if (IsFocused()) Ui::Select(nullptr);
}

bool InputField::LeaveFocused() {
    SceneObject* selected = Ui::Selected();
    if (!selected || !selected->Get<InputField>()) return false;
    const UiRect* rect = UiRect::On(*selected);
    const SceneObject* seen = rect ? Ui::ObjectAt(rect->ScreenRect().Centre()) : nullptr;
    const bool isSeen = seen && seen->IsChildOf(*selected);
    Ui::Select(nullptr);
    return isSeen;
}

void InputField::Activated() {
    Selectable::Activated();
    ShowText();
}

void InputField::Deactivated() {
    const bool hadFocus = IsFocused();
    Selectable::Deactivated();
    if (hadFocus) LeaveKeyboard();
}

// ---- pointer ----

int InputField::PlaceAt(Vector2 screenPoint) const {
    if (!label) return caret;
    return label->ShownLayout().CharacterAt(label->Area().ToLocalPoint(screenPoint) - label->TextOrigin());
}

void InputField::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!IsFocused()) return;
    MoveCaret(PlaceAt(event.position), false);
    ScreenKeyboard::Show(); // the player may have put it away
}

void InputField::OnDrag(PointerEvent& event) {
    if (IsFocused()) MoveCaret(PlaceAt(event.position), true);
}

// ---- the look ----

void InputField::ShowText() {
    shownSince = Time::RealNow();
    if (!label) return;
    constexpr char32_t dot = 0x2022;
    label->SetMarkup(false);
    label->SetText(EncodeUtf8(IsSecret() ? std::u32string(text.size(), dot) : text));
    if (placeholder) placeholder->SetActive(text.empty());
}

Picture& InputField::CaretPicture() {
    if (!caretMark) {
        constexpr const char* name = "Caret";
        SceneObject* copied = label->object.Find(name); // the field may be a copy of a used one
        SceneObject& made = copied ? *copied : World::CreateObject(name, &label->object);
        caretMark = made.Get<Picture>();
        if (!caretMark) caretMark = &made.Add<Picture>();
        caretMark->SetCatchesPointer(false);
        caretMark->SetColour(caretColour);
    }
    return *caretMark;
}

// The text moves under its frame when it is larger.
void InputField::KeepCaretInView(Vector2 caretPlace, float height) {
    if (!label->Area().Parent()) return;
    const Rect box = label->Area().LocalRect();
    Vector2 wanted = IsFocused() ? shift : Vector2{};
    if (IsFocused() && !hasSeveralLines) {
        wanted.x = std::min(wanted.x, box.x + box.width - caretPlace.x);
        wanted.x = std::max(wanted.x, box.x - caretPlace.x);
    } else if (IsFocused()) {
        wanted.y = std::min(wanted.y, box.y + box.height - caretPlace.y - height);
        wanted.y = std::max(wanted.y, box.y - caretPlace.y);
    }
    if (wanted == shift) return;
    label->Area().SetAnchoredPosition(label->Area().AnchoredPosition() + wanted - shift);
    shift = wanted;
}

void InputField::ShowCaret() {
    if (!label || (!IsFocused() && !caretMark)) return;
    constexpr double blinkSeconds = 0.53;
    const bool isShown = IsFocused() && std::fmod(Time::RealNow() - shownSince, 2 * blinkSeconds) < blinkSeconds;
    const float size = label->FontSize(), height = size * 1.1f;
    const Vector2 place = label->TextOrigin() + label->ShownLayout().CaretPosition(caret) - Vector2{0, size * 0.25f};
    KeepCaretInView(place, height);

    Picture& picture = CaretPicture();
    picture.Area().SetPivot({0, 0});
    picture.Area().SetSize({std::max(2.0f, size / 14), height});
    picture.transform.SetLocalPosition({place.x, place.y, 0});
    picture.SetEnabled(isShown);

    const bool hasSelection = IsFocused() && caret != anchor;
    label->ShowSelection(hasSelection ? std::min(caret, anchor) : 0, hasSelection ? std::max(caret, anchor) : 0, selectionColour);
}

void InputField::LateFrame() {
    Selectable::LateFrame();
    if (!TakesInput()) Unfocus();
    ShowCaret();
}

} // namespace engine
