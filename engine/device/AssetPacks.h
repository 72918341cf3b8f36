#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace engine {

// Parts of the program that the store delivers apart. Here there are none, unless a test puts them into `packs`.
class AssetPacks {
public:
    enum class Status { None, Pending, Downloading, Transferring, Completed, Failed, Canceled, WaitingForWifi, NotInstalled };
    struct Pack {
        Status status = Status::None;
        int error = 0;                     // the store's code
        uint64_t size = 0, downloaded = 0; // bytes
        std::string folder;                // once completed
    };
    using Names = std::vector<std::string>;
    using OnStatus = std::function<void(const std::string& name, const Pack& pack)>;

    // All answers come in later frames.
    static void QueryPacks(const Names& names, std::function<void(uint64_t size, const std::map<std::string, Pack>& packs)> onDone);
    static void Download(const Names& names, OnStatus onStatus); // told at every change
    static void Cancel(const Names& names);
    static std::string Folder(const std::string& name); // empty unless completed
    static void AskToUseMobileData(std::function<void(bool isAllowed)> onDone);

    // For tests: what the store has, what a download then goes through, one change a frame, and the player's answer.
    static inline std::map<std::string, Pack> packs;
    static inline std::map<std::string, std::vector<Pack>> downloads;
    static inline bool allowsMobileData = true;
};

} // namespace engine
