/*
 * Computes MD5 and SHA-256 hashes with OpenSSL and returns them as hexadecimal text. Bytes in
 * memory are hashed in one call, a file block by block, so that large files need little memory. An
 * empty text means failure.
 */
#include "engine/data/Digest.h"

#include <openssl/evp.h>

#include <fstream>
#include <memory>
#include <vector>

namespace engine {

static constexpr const char* upperCaseDigits = "0123456789ABCDEF";
static constexpr const char* lowerCaseDigits = "0123456789abcdef";

static std::string ToHex(const unsigned char* bytes, unsigned size, const char* digits) {
    std::string text;
    for (unsigned i = 0; i < size; ++i) {
        // The upper four bits come first: the byte 0xAF gives 10 and 15, which becomes "AF".
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
    return text;
}

static std::string HexDigest(const EVP_MD* algorithm, std::string_view bytes, const char* digits) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, algorithm, nullptr)) return {};
    return ToHex(digest, size, digits);
}

std::string Md5(std::string_view bytes) { return HexDigest(EVP_md5(), bytes, upperCaseDigits); }
std::string Sha256(std::string_view bytes) { return HexDigest(EVP_sha256(), bytes, lowerCaseDigits); }

std::string Sha256OfFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    if (!file || !EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr)) return {};

    std::vector<char> buffer(1 << 16);
    while (file) {
        file.read(buffer.data(), std::streamsize(buffer.size()));
        // The last block is usually shorter than the buffer, so `gcount` sets the length: 70000
        // bytes arrive as 65536 and 4464.
        EVP_DigestUpdate(context.get(), buffer.data(), size_t(file.gcount()));
    }
    // The loop also ends on a read error. Without this check, the hash of a partly read file would
    // be returned.
    const bool hasReadError = !file.eof();
    if (hasReadError) return {};

    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_DigestFinal_ex(context.get(), digest, &size)) return {};
    return ToHex(digest, size, lowerCaseDigits);
}

} // namespace engine
