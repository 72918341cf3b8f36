#pragma once
#include <optional>
#include <string>

// Text as players and the backend write it.
namespace zento {

std::string Trimmed(const std::string& text);                 // without the blanks around it
std::optional<int> ParseWholeNumber(const std::string& text); // all of it; else none
bool IsEmailAddress(const std::string& text);
std::string NormalizedEmailAddress(const std::string& typed); // trimmed, in lower case
bool IsLongEnoughName(const std::string& typed);
inline constexpr const char* nameTooShortHint = "At least 3 characters";

} // namespace zento
