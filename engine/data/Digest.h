#pragma once
#include <string>
#include <string_view>

namespace engine {

std::string Md5(std::string_view bytes);           // 32 upper-case hexadecimal digits; for names, not for safety
std::string Sha256(std::string_view bytes);        // 64 lower-case hexadecimal digits
std::string Sha256OfFile(const std::string& path); // empty when it cannot be read

} // namespace engine
