#pragma once
#include <string>
#include <string_view>

namespace engine {

// These functions return a hash as hexadecimal text.
std::string Md5(std::string_view bytes);           // 32 upper-case digits. For names and ids only: MD5 is not secure.
std::string Sha256(std::string_view bytes);        // 64 lower-case digits
std::string Sha256OfFile(const std::string& path); // 64 lower-case digits; empty if the file can't be read

} // namespace engine
