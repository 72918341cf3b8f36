#pragma once
#include <optional>
#include <string>

namespace engine {

// Encrypts tokens and passwords before they are saved. The key is a file in the player's data folder, so other devices can't decrypt them.
class Secrets {
public:
    // Returns printable text. Returns an empty text if `text` is empty or if encryption fails.
    static std::string Encrypt(const std::string& text);
    // Returns null if the text was changed or was encrypted on another device. An empty text stays empty.
    static std::optional<std::string> Decrypt(const std::string& encryptedText);
};

} // namespace engine
