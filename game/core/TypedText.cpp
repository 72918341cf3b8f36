/*
 * Trims, parses and checks text without keeping any state between calls. IsEmailAddress doesn't
 * trim, so an address with outer spaces only passes after NormalizedEmailAddress.
 */
#include "game/core/TypedText.h"

#include "engine/ui/Font.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <regex>

namespace zento {

std::string Trimmed(const std::string& text) {
    constexpr const char* whiteSpace = " \t\r\n";
    const size_t start = text.find_first_not_of(whiteSpace);
    if (start == std::string::npos) return "";
    const size_t last = text.find_last_not_of(whiteSpace);
    return text.substr(start, last - start + 1);
}

std::optional<int> ParseWholeNumber(const std::string& text) {
    int number = 0;
    const char* const textEnd = text.data() + text.size();
    const auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, number);
    // Text such as "12a" or "5 " parses in part, so the end must be checked too; empty text and
    // values beyond int set the error.
    if (error != std::errc{} || parsedEnd != textEnd) return std::nullopt;
    return number;
}

bool IsEmailAddress(const std::string& text) {
    constexpr size_t maxLength = 254;
    static const std::regex pattern(R"(^([\w\.+\-]+)@([\w\-]+)((\.\w{2,})+)$)");
    return text.size() <= maxLength && std::regex_match(text, pattern);
}

std::string NormalizedEmailAddress(const std::string& typedAddress) {
    std::string address = Trimmed(typedAddress);
    // tolower needs a value in the range of unsigned char; a negative char would be undefined
    // behaviour.
    std::ranges::transform(address, address.begin(), [](unsigned char character) { return char(std::tolower(character)); });
    return address;
}

bool IsLongEnoughName(const std::string& typedName) {
    constexpr size_t minLength = 3;
    // Counts characters rather than bytes: "Zë" takes three bytes but has two characters, so it is
    // too short.
    return engine::DecodeUtf8(Trimmed(typedName)).size() >= minLength;
}

} // namespace zento
