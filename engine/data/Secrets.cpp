#include "engine/data/Secrets.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

// Secrets are encrypted with AES-256-GCM. The encryption also creates a tag. `Decrypt` uses the tag to check that nobody has changed the text.
// The saved text is the Base64 form of: nonce, encrypted bytes, tag.
namespace engine {

namespace {

constexpr const char* keyFile = "device.key";
constexpr size_t keySize = 32;   // bytes
constexpr size_t nonceSize = 12; // bytes; random and different for each text, as this encryption requires
constexpr size_t tagSize = 16;   // bytes

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* AsBytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* AsBytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

// Returns an empty text if the system has no random numbers.
std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(AsBytes(bytes), int(count)) != 1) return {};
    return bytes;
}

// Returns an empty text if this device has no key yet.
std::string ReadDeviceKey() {
    const auto key = Files::Read(keyFile);
    return key && key->size() == keySize ? *key : "";
}

// Returns an empty text if the key can't be created.
std::string ReadOrCreateDeviceKey() {
    const std::string existingKey = ReadDeviceKey();
    if (!existingKey.empty()) return existingKey;
    const std::string newKey = RandomBytes(keySize);
    const bool isSaved = !newKey.empty() && Files::WriteAtomically(Files::FullPath(keyFile), newKey, FileAccess::OwnerOnly);
    return isSaved ? newKey : "";
}

std::string ToBase64(const std::string& bytes) {
    const size_t textSize = (bytes.size() + 2) / 3 * 4;
    std::string text(textSize + 1, '\0'); // EVP_EncodeBlock also writes a closing zero
    EVP_EncodeBlock(AsBytes(text), AsBytes(bytes), int(bytes.size()));
    text.resize(textSize);
    return text;
}

// Returns an empty text if the given text isn't Base64.
std::string FromBase64(const std::string& text) {
    if (text.size() % 4 != 0) return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    const int size = EVP_DecodeBlock(AsBytes(bytes), AsBytes(text), int(text.size()));
    if (size < 0) return {};
    // EVP_DecodeBlock decodes each "=" at the end as an additional zero byte.
    size_t padding = 0;
    while (padding < 2 && padding < text.size() && text[text.size() - 1 - padding] == '=') ++padding;
    bytes.resize(size_t(size) - padding);
    return bytes;
}

// Returns the encrypted bytes followed by the tag, or an empty text if encryption fails.
std::string EncryptWithTag(const std::string& text, const std::string& key, const std::string& nonce) {
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    if (!cipher || !EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, AsBytes(key), AsBytes(nonce))) return {};

    std::string encrypted(text.size(), '\0');
    int size = 0;
    if (!EVP_EncryptUpdate(cipher.get(), AsBytes(encrypted), &size, AsBytes(text), int(text.size()))) return {};
    int remainingSize = 0; // always 0 in this mode, but OpenSSL requires the argument
    if (!EVP_EncryptFinal_ex(cipher.get(), AsBytes(encrypted) + size, &remainingSize)) return {};

    std::string tag(tagSize, '\0');
    if (!EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, int(tagSize), tag.data())) return {};
    return encrypted + tag;
}

// Returns null if the tag doesn't fit, which means that the key is wrong or the text was changed.
std::optional<std::string> DecryptAndCheckTag(const std::string& encrypted, std::string tag, const std::string& key, const std::string& nonce) {
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    if (!cipher || !EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, AsBytes(key), AsBytes(nonce))) return {};

    std::string text(encrypted.size(), '\0');
    int size = 0;
    if (!EVP_DecryptUpdate(cipher.get(), AsBytes(text), &size, AsBytes(encrypted), int(encrypted.size()))) return {};
    if (!EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, int(tagSize), tag.data())) return {};
    int remainingSize = 0;
    const bool doesTagFit = EVP_DecryptFinal_ex(cipher.get(), AsBytes(text) + size, &remainingSize) == 1;
    if (!doesTagFit) return {};
    return text;
}

} // namespace

std::string Secrets::Encrypt(const std::string& text) {
    if (text.empty()) return {};
    const std::string key = ReadOrCreateDeviceKey();
    const std::string nonce = RandomBytes(nonceSize);
    if (!key.empty() && !nonce.empty()) {
        const std::string encryptedWithTag = EncryptWithTag(text, key, nonce);
        if (!encryptedWithTag.empty()) return ToBase64(nonce + encryptedWithTag);
    }
    LogError("A secret cannot be encrypted, so it is not kept.");
    return {};
}

std::optional<std::string> Secrets::Decrypt(const std::string& encryptedText) {
    if (encryptedText.empty()) return std::string();
    const std::string bytes = FromBase64(encryptedText);
    const std::string key = ReadDeviceKey();
    if (key.empty() || bytes.size() <= nonceSize + tagSize) return {};

    const std::string nonce = bytes.substr(0, nonceSize);
    const std::string encrypted = bytes.substr(nonceSize, bytes.size() - nonceSize - tagSize);
    const std::string tag = bytes.substr(bytes.size() - tagSize);
    return DecryptAndCheckTag(encrypted, tag, key, nonce);
}

} // namespace engine
