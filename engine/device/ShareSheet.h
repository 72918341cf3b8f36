#pragma once
#include <functional>
#include <string>

namespace engine {

struct SharedContent {
    std::string subject, text;
    std::string file; // one of the player's files, or empty; taken before `onDone` is called
};

class ShareSheet {
public:
    // Here: the text goes to the clipboard and the file into the folder "Shared" of the player's files.
    static void Open(const SharedContent& content, std::function<void(bool isShared)> onDone = {});
};

} // namespace engine
