#include "engine/data/Digest.h"

#include <openssl/evp.h>

namespace engine {

static std::string HexDigest(const EVP_MD* method, std::string_view bytes, const char* digits) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    std::string text;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, method, nullptr)) return text;
    for (unsigned i = 0; i < size; ++i) {
        text += digits[digest[i] >> 4];
        text += digits[digest[i] & 15];
    }
    return text;
}

std::string Md5(std::string_view bytes) { return HexDigest(EVP_md5(), bytes, "0123456789ABCDEF"); }
std::string Sha256(std::string_view bytes) { return HexDigest(EVP_sha256(), bytes, "0123456789abcdef"); }

} // namespace engine
