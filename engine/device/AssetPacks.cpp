/*
 * Simulates a store's asset packs with the maps `packs` and `downloads`, which tests fill.
 * Download starts one routine per name, which copies one prepared state per frame into `packs` and
 * reports it. Cancel only sets a status there; a running routine notices it in its next frame,
 * reports it and ends.
 */
#include "engine/device/AssetPacks.h"

#include "engine/data/Log.h"
#include "engine/time/MainThread.h"
#include "engine/time/Routine.h"

namespace engine {

static std::string JoinWithCommas(const AssetPacks::Names& names) {
    std::string list;
    for (const std::string& name : names) {
        if (!list.empty()) list += ", ";
        list += name;
    }
    return list;
}

void AssetPacks::QueryPacks(const Names& names, std::function<void(uint64_t, const std::map<std::string, Pack>&)> onDone) {
    Log("Ask for the asset packs ", JoinWithCommas(names));
    MainThread::Post([names, onDone = std::move(onDone)] {
        std::map<std::string, Pack> queriedPacks;
        uint64_t totalSize = 0;
        for (const std::string& name : names) {
            // An unknown name gets a default entry in `packs`, with status None and size 0.
            queriedPacks[name] = packs[name];
            totalSize += packs[name].size;
        }
        onDone(totalSize, queriedPacks);
    });
}

static Routine RunDownload(std::string name, AssetPacks::OnStatus onStatus) {
    std::vector<AssetPacks::Pack> states = AssetPacks::downloads[name];
    // Without prepared states, the pack's present state is reported once.
    if (states.empty()) states.push_back(AssetPacks::packs[name]);
    for (const AssetPacks::Pack& state : states) {
        co_await NextFrame();
        AssetPacks::Pack& pack = AssetPacks::packs[name];
        // With the states Downloading and Completed, a Cancel after the first report makes the
        // second one Canceled, and Completed is not reached.
        const bool isCanceled = pack.status == AssetPacks::Status::Canceled;
        if (!isCanceled) pack = state;
        onStatus(name, AssetPacks::Pack(pack)); // a copy, because the callback may change `packs`
        if (isCanceled) co_return;
    }
}

void AssetPacks::Download(const Names& names, OnStatus onStatus) {
    Log("Download the asset packs ", JoinWithCommas(names));
    for (const std::string& name : names) {
        const bool wasCanceled = packs[name].status == Status::Canceled;
        // Otherwise the new routine would take the old cancellation for its own and end at its
        // first step.
        if (wasCanceled) packs[name].status = Status::NotInstalled;
        RunRoutine(RunDownload(name, onStatus));
    }
}

void AssetPacks::Cancel(const Names& names) {
    Log("Cancel the asset packs ", JoinWithCommas(names));
    for (const std::string& name : names) packs[name].status = Status::Canceled;
}

std::string AssetPacks::Folder(const std::string& name) { return packs[name].status == Status::Completed ? packs[name].folder : ""; }

void AssetPacks::AskToUseMobileData(std::function<void(bool)> onDone) {
    Log("Mobile data is ", allowsMobileData ? "allowed" : "denied");
    MainThread::Post([isAllowed = allowsMobileData, onDone = std::move(onDone)] { onDone(isAllowed); });
}

} // namespace engine
