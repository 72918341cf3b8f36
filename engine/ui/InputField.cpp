#include "engine/ui/InputField.h"

#include "engine/object/World.h"
#include "engine/time/Time.h"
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
    fields.Property("text", [this] { return Text(); }, [this](const std::string& value) { SetTextWithoutNotify(value); });
    fields("content", content)("characterLimit", characterLimit)("hasSeveralLines", hasSeveralLines)("label", label)("placeholder", placeholder);
    fields("caretColour", caretColour)("selectionColour", selectionColour)("onChange", changed)("onEnd", ended);
    fields.Operation("SetText", &InputField::SetText, this).Operation("Focus", &InputField::Focus, this);
}

// ---- the text ----

void InputField::Set(const std::string& newText, bool notifies) {
    std::u32string codes = DecodeUtf8(newText);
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
    if (c == '\n' ? !hasSeveralLines : c < 0x20 || c == 0x7F) return 0;
    switch (content) {
    case Content::Integer: return isDigit || (c == '-' && isFirst && !has('-')) ? c : 0;
    case Content::Decimal: return isDigit || (c == '-' && isFirst && !has('-')) || (c == '.' && !has('.')) ? c : 0;
    case Content::Pin: return isDigit ? c : 0;
    case Content::Alphanumeric: return isDigit || isLetter ? c : 0;
    case Content::Email: return isDigit || isLetter || (c == '@' && !has('@')) || (c < 0x80 && std::string_view("!#$%&'*+-/=?^_`{|}~.").find(char(c)) != std::string_view::npos) ? c : 0;
    case Content::Any:
    case Content::Password: break;
    }
    return c;
}

void InputField::Insert(char32_t character) {
    character = Checked(character);
    const int place = std::min(caret, anchor);
    if (character && validate) character = validate(Text(), place, character);
    if (!character) return;
    EraseSelection();
    if (characterLimit > 0 && text.size() >= size_t(characterLimit)) return;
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
    ShowText();
    if (text != before) changed.Raise(Text());
}

int InputField::WordEdge(int from, int step) const {
    int place = from;
    const auto isSpace = [&](int i) { return text[size_t(step < 0 ? i - 1 : i)] == ' '; };
    const int end = step < 0 ? 0 : int(text.size());
    while (place != end && isSpace(place)) place += step;
    while (place != end && !isSpace(place)) place += step;
    return place;
}

void InputField::MoveCaret(int place, bool selects) {
    caret = std::clamp(place, 0, int(text.size()));
    if (!selects) anchor = caret;
    ShowText();
}

void InputField::TakeKey(const KeyPress& press) {
    if (!press.isDown || !TakesInput()) return;
    const std::string& key = press.key;
    const int end = int(text.size());
    if (key == "leftArrow") return MoveCaret(press.control ? WordEdge(caret, -1) : caret - 1, press.shift);
    if (key == "rightArrow") return MoveCaret(press.control ? WordEdge(caret, 1) : caret + 1, press.shift);
    if (key == "home" || key == "upArrow") return MoveCaret(0, press.shift);
    if (key == "end" || key == "downArrow") return MoveCaret(end, press.shift);
    if (key == "a" && press.control) {
        anchor = 0;
        caret = end;
        return ShowText();
    }
    if (key == "enter" || key == "numpadEnter") {
        if (hasSeveralLines) TakeText("\n");
        else Unfocus();
        return;
    }
    const std::u32string before = text;
    if (key == "backspace") {
        if (!EraseSelection()) Erase(press.control ? WordEdge(caret, -1) : caret - 1, caret);
    } else if (key == "delete") {
        if (!EraseSelection()) Erase(caret, press.control ? WordEdge(caret, 1) : caret + 1);
    }
    if (text == before) return;
    ShowText();
    changed.Raise(Text());
}

// ---- focus ----

void InputField::OnSelect() {
    Selectable::OnSelect();
    Input::keyChanged.Add(this, &InputField::TakeKey);
    Input::textTyped.Add(this, &InputField::TakeText);
    caret = anchor = int(text.size());
    ShowText();
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    Input::keyChanged.Remove(this);
    Input::textTyped.Remove(this);
    ShowText();
    ended.Raise(Text());
}

void InputField::Unfocus() {
    if (IsFocused()) Ui::Select(nullptr);
}

void InputField::Activated() {
    Selectable::Activated();
    ShowText();
}

// ---- pointer ----

int InputField::PlaceAt(Vector2 screenPoint) const {
    if (!label) return caret;
    return label->ShownLayout().CharacterAt(label->Area().ToLocalPoint(screenPoint) - label->TextOrigin());
}

void InputField::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (IsFocused()) MoveCaret(PlaceAt(event.position), false);
}

void InputField::OnDrag(PointerEvent& event) {
    if (IsFocused()) MoveCaret(PlaceAt(event.position), true);
}

// ---- the look ----

void InputField::ShowText() {
    shownSince = Time::RealNow();
    if (!label) return;
    const bool isSecret = content == Content::Password || content == Content::Pin;
    constexpr char32_t dot = 0x2022;
    label->SetMarkup(false);
    label->SetText(EncodeUtf8(isSecret ? std::u32string(text.size(), dot) : text));
    if (placeholder) placeholder->SetActive(text.empty());
}

Picture& InputField::Mark(Ref<Picture>& mark, const char* name, const Colour& colour) {
    if (!mark) {
        SceneObject* copied = label->object.Find(name); // the field may be a copy of a used one
        SceneObject& made = copied ? *copied : World::CreateObject(name, &label->object);
        mark = made.Get<Picture>();
        if (!mark) mark = &made.Add<Picture>();
        mark->SetCatchesPointer(false);
        mark->SetColour(colour);
    }
    return *mark;
}

void InputField::ShowCaret() {
    if (!label) return;
    constexpr double blinkSeconds = 0.53;
    const bool isShown = IsFocused() && std::fmod(Time::RealNow() - shownSince, 2 * blinkSeconds) < blinkSeconds;
    if (!IsFocused() && !caretMark) return;
    const TextLayout& layout = label->ShownLayout();
    const Vector2 start = label->TextOrigin(), place = start + layout.CaretPosition(caret);
    const float size = label->FontSize();

    // The text moves under its frame when it is longer.
    if (const UiRect* frame = label->Area().Parent(); frame && !hasSeveralLines) {
        const Rect box = label->Area().LocalRect();
        float wanted = shift;
        if (place.x + wanted > box.x + box.width) wanted = box.x + box.width - place.x;
        if (place.x + wanted < box.x) wanted = box.x - place.x;
        if (!IsFocused()) wanted = 0;
        if (wanted != shift || !IsFocused()) {
            const Vector2 now = label->Area().AnchoredPosition();
            label->Area().SetAnchoredPosition({now.x + wanted - shift, now.y});
            shift = wanted;
        }
    }
    const auto put = [&](Picture& mark, Vector2 from, float width) {
        UiRect& area = mark.Area();
        area.SetPivot({0, 0});
        area.SetSize({width, size * 1.1f});
        mark.transform.SetLocalPosition({from.x, from.y - size * 0.25f, 0});
    };
    Picture& caretPicture = Mark(caretMark, "Caret", caretColour);
    put(caretPicture, place, std::max(2.0f, size / 14));
    caretPicture.SetEnabled(isShown);

    const bool hasSelection = IsFocused() && caret != anchor;
    if (!hasSelection && !selectionMark) return;
    Picture& selection = Mark(selectionMark, "Selection", selectionColour);
    selection.SetEnabled(hasSelection);
    const Vector2 from = start + layout.CaretPosition(std::min(caret, anchor)), to = start + layout.CaretPosition(std::max(caret, anchor));
    if (hasSelection) put(selection, from, std::max(0.0f, to.x - from.x));
}

void InputField::LateFrame() {
    Selectable::LateFrame();
    ShowCaret();
}

} // namespace engine
