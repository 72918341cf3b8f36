#include "engine/data/Secrets.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>

namespace engine {

namespace {

constexpr const char* keyFile = "device.key";
constexpr size_t keySize = 32, nonceSize = 12, tagSize = 16;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), int(count)) != 1) bytes.clear();
    return bytes;
}

std::string DeviceKey(bool makeOne) {
    if (const auto key = Files::Read(keyFile); key && key->size() == keySize) return *key;
    if (!makeOne) return {};
    const std::string key = RandomBytes(keySize);
    return !key.empty() && Files::WriteAtomically(Files::FullPath(keyFile), key, true) ? key : "";
}

const unsigned char* Bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string ToBase64(const std::string& bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(size_t(EVP_EncodeBlock(Bytes(text), Bytes(bytes), int(bytes.size()))));
    return text;
}

std::string FromBase64(const std::string& text) {
    std::string bytes(text.size() / 4 * 3, '\0');
    const int size = text.size() % 4 ? -1 : EVP_DecodeBlock(Bytes(bytes), Bytes(text), int(text.size()));
    if (size < 0) return {};
    size_t padding = 0;
    while (padding < 2 && padding < text.size() && text[text.size() - 1 - padding] == '=') ++padding;
    bytes.resize(size_t(size) - padding);
    return bytes;
}

} // namespace

// What is kept: nonce, encrypted bytes, tag.
std::string Secrets::Encrypt(const std::string& text) {
    if (text.empty()) return {};
    const std::string key = DeviceKey(true), nonce = RandomBytes(nonceSize);
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    std::string encrypted(text.size(), '\0'), tag(tagSize, '\0');
    int size = 0, rest = 0;
    const bool isDone = !key.empty() && !nonce.empty() && cipher && EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) &&
                        EVP_EncryptUpdate(cipher.get(), Bytes(encrypted), &size, Bytes(text), int(text.size())) &&
                        EVP_EncryptFinal_ex(cipher.get(), Bytes(encrypted) + size, &rest) &&
                        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, int(tagSize), tag.data());
    if (isDone) return ToBase64(nonce + encrypted + tag);
    LogError("A secret cannot be encrypted, so it is not kept.");
    return {};
}

std::optional<std::string> Secrets::Decrypt(const std::string& text) {
    if (text.empty()) return std::string();
    const std::string all = FromBase64(text), key = DeviceKey(false);
    if (key.empty() || all.size() <= nonceSize + tagSize) return {};
    const std::string nonce = all.substr(0, nonceSize), encrypted = all.substr(nonceSize, all.size() - nonceSize - tagSize);
    std::string tag = all.substr(all.size() - tagSize), plain(encrypted.size(), '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int size = 0, rest = 0;
    const bool isDone = cipher && EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) &&
                        EVP_DecryptUpdate(cipher.get(), Bytes(plain), &size, Bytes(encrypted), int(encrypted.size())) &&
                        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, int(tagSize), tag.data()) &&
                        EVP_DecryptFinal_ex(cipher.get(), Bytes(plain) + size, &rest) == 1;
    if (!isDone) return {};
    return plain;
}

} // namespace engine
