#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace engine {

// Packs of game content that the app store downloads separately from the program. A desktop has no such store, so there are no packs unless a
// test adds some.
class AssetPacks {
public:
    enum class Status { None, Pending, Downloading, Transferring, Completed, Failed, Canceled, WaitingForWifi, NotInstalled };
    struct Pack {
        Status status = Status::None;      // None: the store has no such pack
        int error = 0;                     // the store's error code
        uint64_t size = 0, downloaded = 0; // bytes
        std::string folder;                // where the pack's files are; only set if the status is Completed
    };
    using Names = std::vector<std::string>;
    using OnStatus = std::function<void(const std::string& name, const Pack& pack)>;

    // These functions call `onDone` and `onStatus` in later frames.
    static void QueryPacks(const Names& names, std::function<void(uint64_t totalSize, const std::map<std::string, Pack>& packs)> onDone);
    static void Download(const Names& names, OnStatus onStatus); // calls `onStatus` whenever the status of a pack changes
    static void AskToUseMobileData(std::function<void(bool isAllowed)> onDone);

    static void Cancel(const Names& names);
    static std::string Folder(const std::string& name); // empty if the pack isn't completed

    // For tests.
    static inline std::map<std::string, Pack> packs;                  // the store's packs by name
    static inline std::map<std::string, std::vector<Pack>> downloads; // the states that a pack goes through during its download, one per frame
    static inline bool allowsMobileData = true;                       // the player's answer to AskToUseMobileData
};

} // namespace engine
