#pragma once
#include <functional>
#include <string>

namespace engine {

struct SharedContent {
    std::string subject, text;
    std::string file; // a file below the data folder, or empty; it can be deleted as soon as `onDone` has been called
};

// The dialog of a phone that sends something to another app, such as a messenger.
class ShareSheet {
public:
    // A desktop has no such dialog. There, the text is copied to the clipboard and the file to the folder "Shared" below the data folder.
    static void Open(const SharedContent& content, std::function<void(bool isShared)> onDone = {});
};

} // namespace engine
