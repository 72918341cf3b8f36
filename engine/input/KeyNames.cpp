/*
 * Translates SDL's scan codes into the names that bindings use, and checks whether a text is such
 * a name. Both lookups read one table, which is built on first use and doesn't change afterwards.
 * It is keyed by scan code, so finding a name is a hash lookup, while checking a name searches the
 * entries.
 */
#include "engine/input/KeyNames.h"

#include <SDL2/SDL_scancode.h>

#include <algorithm>
#include <unordered_map>

namespace engine {

static std::unordered_map<int, std::string> MakeNamesByScanCode() {
    // clang-format off
    std::unordered_map<int, std::string> names{
        {SDL_SCANCODE_0, "0"}, {SDL_SCANCODE_KP_0, "numpad0"},
        {SDL_SCANCODE_SPACE, "space"}, {SDL_SCANCODE_RETURN, "enter"}, {SDL_SCANCODE_ESCAPE, "escape"}, {SDL_SCANCODE_TAB, "tab"},
        {SDL_SCANCODE_AC_BACK, "escape"}, // the back button of a phone
        {SDL_SCANCODE_BACKSPACE, "backspace"}, {SDL_SCANCODE_DELETE, "delete"}, {SDL_SCANCODE_INSERT, "insert"},
        {SDL_SCANCODE_HOME, "home"}, {SDL_SCANCODE_END, "end"}, {SDL_SCANCODE_PAGEUP, "pageUp"}, {SDL_SCANCODE_PAGEDOWN, "pageDown"},
        {SDL_SCANCODE_LEFT, "leftArrow"}, {SDL_SCANCODE_RIGHT, "rightArrow"}, {SDL_SCANCODE_UP, "upArrow"}, {SDL_SCANCODE_DOWN, "downArrow"},
        {SDL_SCANCODE_LSHIFT, "leftShift"}, {SDL_SCANCODE_RSHIFT, "rightShift"}, {SDL_SCANCODE_LCTRL, "leftCtrl"}, {SDL_SCANCODE_RCTRL, "rightCtrl"},
        {SDL_SCANCODE_LALT, "leftAlt"}, {SDL_SCANCODE_RALT, "rightAlt"}, {SDL_SCANCODE_LGUI, "leftMeta"}, {SDL_SCANCODE_RGUI, "rightMeta"},
        {SDL_SCANCODE_CAPSLOCK, "capsLock"}, {SDL_SCANCODE_NUMLOCKCLEAR, "numLock"}, {SDL_SCANCODE_SCROLLLOCK, "scrollLock"},
        {SDL_SCANCODE_PRINTSCREEN, "printScreen"}, {SDL_SCANCODE_PAUSE, "pause"}, {SDL_SCANCODE_APPLICATION, "contextMenu"},
        {SDL_SCANCODE_MINUS, "minus"}, {SDL_SCANCODE_EQUALS, "equals"}, {SDL_SCANCODE_LEFTBRACKET, "leftBracket"},
        {SDL_SCANCODE_RIGHTBRACKET, "rightBracket"}, {SDL_SCANCODE_BACKSLASH, "backslash"}, {SDL_SCANCODE_SEMICOLON, "semicolon"},
        {SDL_SCANCODE_APOSTROPHE, "quote"}, {SDL_SCANCODE_GRAVE, "backquote"}, {SDL_SCANCODE_COMMA, "comma"},
        {SDL_SCANCODE_PERIOD, "period"}, {SDL_SCANCODE_SLASH, "slash"},
        {SDL_SCANCODE_KP_ENTER, "numpadEnter"}, {SDL_SCANCODE_KP_PLUS, "numpadPlus"}, {SDL_SCANCODE_KP_MINUS, "numpadMinus"},
        {SDL_SCANCODE_KP_MULTIPLY, "numpadMultiply"}, {SDL_SCANCODE_KP_DIVIDE, "numpadDivide"}, {SDL_SCANCODE_KP_PERIOD, "numpadPeriod"}};
    // clang-format on
    for (int i = 0; i < 26; ++i) names[SDL_SCANCODE_A + i] = std::string(1, char('a' + i));
    // SDL numbers the digit keys from 1 to 9 and puts 0 after them, so 0 has its own entry in the
    // list above. For i = 9, the index is SDL_SCANCODE_1 + 8, which is SDL_SCANCODE_9.
    for (int i = 1; i <= 9; ++i) names[SDL_SCANCODE_1 + i - 1] = std::to_string(i);
    for (int i = 1; i <= 9; ++i) names[SDL_SCANCODE_KP_1 + i - 1] = "numpad" + std::to_string(i);
    // The loop must end at 12: SDL's code after F12 is Print Screen, so a 13th step would
    // overwrite "printScreen" with "f13".
    for (int i = 1; i <= 12; ++i) names[SDL_SCANCODE_F1 + i - 1] = "f" + std::to_string(i);
    return names;
}

static const std::unordered_map<int, std::string>& NamesByScanCode() {
    static const auto names = MakeNamesByScanCode();
    return names;
}

const std::string& KeyNameOf(int scanCode) {
    // The function returns a reference, so the empty text must outlive the call.
    static const std::string noName;
    const auto found = NamesByScanCode().find(scanCode);
    return found == NamesByScanCode().end() ? noName : found->second;
}

bool IsKeyName(const std::string& name) {
    if (name == "shift" || name == "ctrl" || name == "alt") return true; // these stand for the left or the right key
    // Compares exactly, so "w" is a name but "W" is not. Two scan codes share "escape", which
    // doesn't matter here.
    return std::any_of(NamesByScanCode().begin(), NamesByScanCode().end(), [&](const auto& entry) { return entry.second == name; });
}

} // namespace engine
