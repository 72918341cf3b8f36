/*
 * Sends files to the backend as form uploads, and fetches pictures through a cache folder on the
 * device. An upload reads the file, adds details of the player, car and race, and hands the
 * request to Send(). A picture is looked up in the cache first. If it isn't there, it is
 * downloaded, decoded, stored and passed to the callback. Looking up and storing find the file by
 * the same hash of the address, and each successful store is followed by a check of the cache's
 * total size.
 */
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

// The parts of NetworkManager that upload files and download pictures.
namespace zento {

// ---- uploads ----

// Returns the letter by which the backend knows a game mode, or an empty text if it has none.
static const char* ModeLetter(GameMode mode) {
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
    // The callback runs before this method returns if the file can't be opened, so a caller must
    // have its state ready before the call.
    if (!file) {
        LogWarning("NetworkManager: there is no file \"", filePath, "\" to send");
        if (onComplete) onComplete(false);
        return;
    }

    const GameDataManager* data = GameDataManager::instance;
    HttpRequest http{.url = api_base_url + urlAppend};
    http.headers = {{"x-api-key", GameConfigSO::Instance().GetConfigProperty("UPLOADKEY").value_or("")}, {"Authorization", data ? data->Token() : ""}};
    // The whole file is copied into memory here, so the request no longer depends on the file on
    // disk.
    http.files = {{type, fileName, std::string(std::istreambuf_iterator<char>(file), {})}};
    // This assignment replaces the whole form, so it has to come before the fields that are
    // appended below.
    http.form = CommonFields();
    http.form.emplace_back("email_id", data ? data->EmailId() : "");
    const std::string mode = ModeLetter(GameManager::_gameMode);
    // A mode without a letter leaves out the field "m" entirely, while a missing car or race
    // server still sends its fields, with an empty text or 0.
    if (!mode.empty()) http.form.emplace_back("m", mode);
    const auto car = data ? data->selectedCarDetails : nullptr;
    http.form.emplace_back("unit_id", car ? car->unit_id : "");
    http.form.emplace_back("unit_type", std::to_string(car ? int(car->tradeable_type) : 0));
    const MySocketManager* raceServer = MySocketManager::instance;
    http.form.emplace_back("race_id", raceServer ? raceServer->roomId : "");
    http.form.emplace_back("race_mode", std::to_string(raceServer ? raceServer->GetRaceMode() : 0));

    const auto onReply = [onComplete = std::move(onComplete)](const ResponseData* reply) {
        if (onComplete) onComplete(reply != nullptr);
    };
    // With ignoreError a failed request reaches onReply as null, and reportsEndedLogin does the
    // same when the login ends first. Without these two flags onComplete might not be called after
    // a failure.
    Send({.http = std::move(http), .response = onReply, .options = {.ignoreError = true}, .reportsEndedLogin = true});
}

// ---- pictures ----

static const std::string cacheFolder = "downloadCache";
// The hash gives a file name of fixed length without the slashes of an address. The name depends
// on the address alone, so a picture that changes under the same address is still read from the
// old file until that file is deleted.
static std::string CacheFileOf(const std::string& url) { return cacheFolder + "/" + NetworkManager::CreateMD5(url); }

std::string NetworkManager::CreateMD5(const std::string& input) { return Md5(input); }
// Tests only that the file exists. ConvertFileToImage() can still return null for it if the
// content can't be decoded.
bool NetworkManager::CheckIsFileExists(const std::string& url) { return Files::Exists(CacheFileOf(url)); }
void NetworkManager::ClearImageCache() { Files::DeleteContents(cacheFolder); }

SpriteAsset NetworkManager::ConvertTextureToImage(std::shared_ptr<const Texture> texture) { return Sprite::FromTexture(std::move(texture)); }

SpriteAsset NetworkManager::ConvertFileToImage(const std::string& url) {
    const std::string file = CacheFileOf(url);
    const auto bytes = Files::Read(file);
    if (!bytes) return nullptr;
    SpriteAsset picture = ConvertTextureToImage(Texture::FromImage(*bytes, url));
    if (!picture) Files::Delete(file); // The file is damaged. The picture is downloaded again.
    return picture;
}

// Deletes the oldest pictures if the cache has become too large.
static void TrimImageCache() {
    namespace fs = std::filesystem;
    struct CachedFile {
        fs::file_time_type time;
        int64_t size;
        fs::path path;
    };
    std::vector<CachedFile> files;
    int64_t totalSize = 0;
    // With an error code, a folder that can't be opened gives an empty loop instead of an
    // exception.
    std::error_code folderError;
    for (const fs::directory_entry& entry : fs::directory_iterator(Files::FullPath(cacheFolder), folderError)) {
        std::error_code fileError;
        const int64_t size = int64_t(entry.file_size(fileError));
        // A file whose size can't be read is left out, because the error value would distort the
        // total.
        if (fileError) continue;
        files.push_back({entry.last_write_time(fileError), size, entry.path()});
        totalSize += size;
    }

    // The order follows the time of writing, not of last use, so a picture that is shown often can
    // still be deleted first.
    std::sort(files.begin(), files.end(), [](const CachedFile& a, const CachedFile& b) { return a.time < b.time; });
    for (const CachedFile& file : files) {
        // With files of 100, 90 and 80 MiB from oldest to newest, the total of 270 exceeds the
        // limit of 256. Deleting the first leaves 170, and the loop ends.
        if (totalSize <= NetworkManager::maxImageCacheSize) return;
        std::error_code removeError;
        const bool isRemoved = fs::remove(file.path, removeError);
        if (isRemoved) totalSize -= file.size;
    }
}

// Writes a picture to the cache. This doesn't wait for the disk, unlike saved data: a file that a power failure damages is downloaded again.
static bool StorePicture(const std::string& url, const std::string& bytes) {
    if (!Files::MakeFolder(cacheFolder)) return false;
    std::ofstream file(Files::FullPath(CacheFileOf(url)), std::ios::binary);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    return bool(file);
}

void NetworkManager::GetTexture(const std::string& url, TextureDone callback, bool cache) { StartRoutine(GetTextureRequest(url, std::move(callback), cache)); }

// The address and the callback are taken by value because the routine goes on after GetTexture()
// has returned, when a reference could be dangling.
Routine NetworkManager::GetTextureRequest(std::string url, TextureDone callback, bool cache) {
    constexpr int maxAttempts = 2;
    SpriteAsset picture = cache ? ConvertFileToImage(url) : nullptr;
    for (int attempt = 0; attempt < maxAttempts && !picture; ++attempt) {
        HttpRequest request;
        request.url = url;
        const HttpCall transfer = Http::Send(std::move(request));
        co_await transfer;
        const HttpReply& reply = transfer.Reply();
        // Only a failed transfer leads to the second attempt. If both fail, the picture stays null
        // and the callback gets false.
        if (!reply.IsSuccess()) continue;

        picture = ConvertTextureToImage(Texture::FromImage(reply.body, url));
        // The result of storing affects nothing but the trimming. The caller gets the picture even
        // if it couldn't be written to the cache.
        const bool isStored = picture && cache && StorePicture(url, reply.body);
        if (isStored) TrimImageCache();
        break; // Another attempt would return the same file, even if it isn't a picture.
    }
    if (callback) callback(picture != nullptr, picture);
}

} // namespace zento
