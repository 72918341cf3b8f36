#pragma once
#include <optional>
#include <string>

namespace engine {

// For tokens and passwords that are saved: encrypted with a key that exists only on this device.
class Secrets {
public:
    static std::string Encrypt(const std::string& text); // printable; empty for an empty text, and when there is no key
    // None when it was changed, or made on another device.
    static std::optional<std::string> Decrypt(const std::string& encrypted);
};

} // namespace engine
