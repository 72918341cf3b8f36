#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/render/Texture.h"
#include "engine/ui/Sprite.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace zento {

// ---- uploads ----

static const char* LetterOfMode(GameMode mode) {
    switch (mode) {
    case GameMode::QUICKRACE: return "c";
    case GameMode::TOURNAMENTS: return "t";
    case GameMode::PRIVATERACE: return "p";
    default: return "";
    }
}

void NetworkManager::UploadAFile(const std::string& urlAppend, const std::string& filePath, const std::string& type, const std::string& fileName,
                                 Done onComplete) {
    std::ifstream file(filePath, std::ios::binary);
    if (!file) {
        LogWarning("NetworkManager: there is no file \"", filePath, "\" to send");
        if (onComplete) onComplete(false);
        return;
    }
    const GameDataManager* data = GameDataManager::instance;
    HttpRequest http{.url = api_base_url + urlAppend};
    http.headers = {{"x-api-key", GameConfigSO::Instance().GetConfigProperty("UPLOADKEY").value_or("")}, {"Authorization", data ? data->Token() : ""}};
    http.files = {{type, fileName, std::string(std::istreambuf_iterator<char>(file), {})}};
    http.form = CommonFields();
    http.form.emplace_back("email_id", data ? data->EmailId() : "");
    if (const std::string mode = LetterOfMode(GameManager::_gameMode); !mode.empty()) http.form.emplace_back("m", mode);
    const auto car = data ? data->selectedCarDetails : nullptr;
    http.form.emplace_back("unit_id", car ? car->unit_id : "");
    http.form.emplace_back("unit_type", std::to_string(car ? int(car->tradeable_type) : 0));
    const MySocketManager* race = MySocketManager::instance;
    http.form.emplace_back("race_id", race ? race->roomId : "");
    http.form.emplace_back("race_mode", std::to_string(race ? race->GetRaceMode() : 0));

    const auto onReply = [onComplete = std::move(onComplete)](const ResponseData* reply) {
        if (onComplete) onComplete(reply != nullptr);
    };
    Send({std::move(http), onReply, {.ignoreError = true}, true});
}

// ---- pictures ----

static const std::string cacheFolder = "downloadCache";
static std::string CacheFile(const std::string& url) { return cacheFolder + "/" + NetworkManager::CreateMD5(url); }

std::string NetworkManager::CreateMD5(const std::string& input) { return Md5(input); }
bool NetworkManager::CheckIsFileExists(const std::string& url) { return Files::Exists(CacheFile(url)); }
void NetworkManager::ClearImageCache() { Files::DeleteContents(cacheFolder); }

SpriteAsset NetworkManager::ConvertTextureToImage(std::shared_ptr<const Texture> texture) { return Sprite::FromTexture(std::move(texture)); }

SpriteAsset NetworkManager::ConvertFileToImage(const std::string& url) {
    const std::string file = CacheFile(url);
    const auto bytes = Files::Read(file);
    if (!bytes) return nullptr;
    SpriteAsset picture = ConvertTextureToImage(Texture::FromImage(*bytes, url));
    if (!picture) Files::Delete(file); // damaged; it is fetched again
    return picture;
}

// Deletes the oldest pictures until the rest is small enough.
static void TrimCache() {
    namespace fs = std::filesystem;
    struct Entry {
        fs::file_time_type time;
        int64_t size;
        fs::path path;
    };
    std::vector<Entry> entries;
    int64_t total = 0;
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(Files::FullPath(cacheFolder), error)) {
        std::error_code unreadable;
        const int64_t size = int64_t(file.file_size(unreadable));
        if (unreadable) continue;
        entries.push_back({file.last_write_time(unreadable), size, file.path()});
        total += size;
    }
    if (total <= NetworkManager::maxImageCacheSize) return;
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.time < b.time; });
    for (const Entry& entry : entries) {
        if (total <= NetworkManager::maxImageCacheSize) break;
        if (fs::remove(entry.path, error)) total -= entry.size;
    }
}

// Not waiting for the disk, as saves do: one that a power failure damages is fetched again.
static bool KeepPicture(const std::string& url, const std::string& bytes) {
    return Files::MakeFolder(cacheFolder) &&
           std::ofstream(Files::FullPath(CacheFile(url)), std::ios::binary).write(bytes.data(), std::streamsize(bytes.size()));
}

void NetworkManager::GetTexture(const std::string& url, TextureDone callback, bool cache) { StartRoutine(GetTextureRequest(url, std::move(callback), cache)); }

Routine NetworkManager::GetTextureRequest(std::string url, TextureDone callback, bool cache) {
    SpriteAsset picture = cache ? ConvertFileToImage(url) : nullptr;
    for (int attempt = 0; attempt < 2 && !picture; ++attempt) {
        HttpRequest request;
        request.url = url;
        const HttpCall transfer = Http::Send(std::move(request));
        co_await transfer;
        const HttpReply& reply = transfer.Reply();
        if (!reply.IsSuccess()) continue;
        picture = ConvertTextureToImage(Texture::FromImage(reply.body, url));
        if (picture && cache && KeepPicture(url, reply.body)) TrimCache();
        break;
    }
    if (callback) callback(picture != nullptr, picture);
}

} // namespace zento
