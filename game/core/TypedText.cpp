#include "game/core/TypedText.h"

#include "engine/ui/Font.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <regex>

namespace zento {

std::string Trimmed(const std::string& text) {
    constexpr const char* blanks = " \t\r\n";
    const size_t start = text.find_first_not_of(blanks);
    return start == std::string::npos ? "" : text.substr(start, text.find_last_not_of(blanks) - start + 1);
}

std::optional<int> ParseWholeNumber(const std::string& text) {
    int number = 0;
    const char* const textEnd = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), textEnd, number);
    return error == std::errc{} && end == textEnd ? std::optional(number) : std::nullopt;
}

bool IsEmailAddress(const std::string& text) {
    static const std::regex pattern(R"(^([\w\.+\-]+)@([\w\-]+)((\.\w{2,})+)$)");
    constexpr size_t longest = 254;
    return text.size() <= longest && std::regex_match(text, pattern);
}

std::string NormalizedEmailAddress(const std::string& typed) {
    std::string address = Trimmed(typed);
    std::ranges::transform(address, address.begin(), [](unsigned char character) { return char(std::tolower(character)); });
    return address;
}

bool IsLongEnoughName(const std::string& typed) {
    constexpr size_t shortest = 3;
    return engine::DecodeUtf8(Trimmed(typed)).size() >= shortest;
}

} // namespace zento
