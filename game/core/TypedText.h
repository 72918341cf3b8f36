#pragma once
#include <optional>
#include <string>

// Functions for text that players type, and for numbers that the backend sends as text.
namespace zento {

std::string Trimmed(const std::string& text);                 // returns the text without white space at both ends
std::optional<int> ParseWholeNumber(const std::string& text); // returns no number if the text contains anything else
bool IsEmailAddress(const std::string& text);
std::string NormalizedEmailAddress(const std::string& typedAddress); // trimmed, and in lower case
bool IsLongEnoughName(const std::string& typedName);                 // at least 3 characters
inline constexpr const char* nameTooShortHint = "At least 3 characters";

} // namespace zento
