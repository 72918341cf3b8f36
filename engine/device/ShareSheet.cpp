/*
 * Copies the optional file first and then the text, and hands the outcome to the main thread as a
 * callback.
 */
#include "engine/device/ShareSheet.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/time/MainThread.h"

#include <filesystem>

namespace engine {

void ShareSheet::Open(const SharedContent& content, std::function<void(bool)> onDone) {
    bool isShared = true;
    std::string copiedFile;
    if (!content.file.empty()) {
        // Folders are dropped: "Photos/May/car.png" becomes "Shared/car.png".
        copiedFile = "Shared/" + std::filesystem::path(content.file).filename().string();
        const auto bytes = Files::Read(content.file);
        // A file that can't be read or written fails the whole request, and then the text isn't
        // copied either.
        isShared = bytes && Files::Write(copiedFile, *bytes);
    }
    if (isShared) {
        Log("Share \"", content.subject, "\"", copiedFile.empty() ? "" : ", file " + Files::FullPath(copiedFile));
        if (!content.text.empty()) Device::CopyToClipboard(content.text);
    } else {
        LogWarning("There is no file \"", content.file, "\" to share.");
    }
    if (onDone) MainThread::Post([onDone = std::move(onDone), isShared] { onDone(isShared); });
}

} // namespace engine
