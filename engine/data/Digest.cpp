#include "engine/data/Digest.h"

#include <openssl/evp.h>

#include <fstream>
#include <memory>
#include <vector>

namespace engine {

static std::string InHex(const unsigned char* digest, unsigned size, const char* digits) {
    std::string text;
    for (unsigned i = 0; i < size; ++i) {
        text += digits[digest[i] >> 4];
        text += digits[digest[i] & 15];
    }
    return text;
}

static std::string HexDigest(const EVP_MD* method, std::string_view bytes, const char* digits) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    return EVP_Digest(bytes.data(), bytes.size(), digest, &size, method, nullptr) ? InHex(digest, size, digits) : std::string();
}

std::string Md5(std::string_view bytes) { return HexDigest(EVP_md5(), bytes, "0123456789ABCDEF"); }
std::string Sha256(std::string_view bytes) { return HexDigest(EVP_sha256(), bytes, "0123456789abcdef"); }

std::string Sha256OfFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    if (!file || !EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr)) return {};
    std::vector<char> piece(1 << 16);
    do {
        file.read(piece.data(), std::streamsize(piece.size()));
        EVP_DigestUpdate(context.get(), piece.data(), size_t(file.gcount()));
    } while (file);
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!file.eof() || !EVP_DigestFinal_ex(context.get(), digest, &size)) return {};
    return InHex(digest, size, "0123456789abcdef");
}

} // namespace engine
