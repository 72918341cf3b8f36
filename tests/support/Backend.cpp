/*
 * Runs a real server as a child process for tests and talks to it over HTTP. The constructor
 * starts the process and takes the address from the first line it prints; the other methods send
 * requests to its admin paths through Ask. Replies are awaited by StepUntil, which keeps running
 * the app's frames on the calling thread. The destructor ends the process and deletes its data
 * folder.
 */
#include "tests/support/Backend.h"

#include "engine/app/App.h"
#include "engine/data/Value.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

namespace engine {

// Reads single bytes so that nothing after the line break is consumed. The end of the file or an
// error also ends the line, so the result can be partial or empty.
static std::string ReadLine(int file) {
    std::string line;
    char character;
    while (::read(file, &character, 1) == 1 && character != '\n') line += character;
    return line;
}

// Takes the arguments by value because execvp needs writable, null-terminated pointers, which must
// stay valid until the call.
ServerProcess StartServerProcess(std::vector<std::string> arguments) {
    std::vector<char*> argumentPointers;
    for (std::string& argument : arguments) argumentPointers.push_back(argument.data());
    argumentPointers.push_back(nullptr);
    int outputPipe[2];
    // O_CLOEXEC closes both ends when the server program starts. The copy that dup2 makes for
    // standard output doesn't inherit this flag, so it stays open.
    if (::pipe2(outputPipe, O_CLOEXEC) != 0) return {};
    const auto [readEnd, writeEnd] = outputPipe;

    ServerProcess server;
    server.id = ::fork();
    const bool isChild = server.id == 0;
    if (isChild) {
        ::prctl(PR_SET_PDEATHSIG, SIGTERM); // stop the server even if the test crashes
        ::dup2(writeEnd, STDOUT_FILENO);
        ::execvp(argumentPointers[0], argumentPointers.data());
        ::_exit(127); // the program can't be started
    }

    ::close(writeEnd);
    // The parent's write end must be closed by now. Otherwise this would wait forever if the
    // server exits without printing a line.
    server.firstLine = ReadLine(readEnd);
    ::close(readEnd);
    return server;
}

Backend::Backend(const std::string& contentFolder) {
    const std::string content = contentFolder.empty() ? "build/content/served" : contentFolder;
    std::string folder = (std::filesystem::temp_directory_path() / "zento-backend-XXXXXX").string();
    // mkdtemp replaces the X characters inside the buffer, so the string can't be const.
    dataFolder = ::mkdtemp(folder.data());

    // Tests run in the project's root folder. Port 0 stands for any free port.
    const ServerProcess server = StartServerProcess({"node", "backend/server.mjs", "--port", "0", "--data", dataFolder, "--content", content});
    process = server.id;
    const size_t urlStart = server.firstLine.find("http://");
    if (urlStart != std::string::npos) url = server.firstLine.substr(urlStart);
}

Backend::~Backend() {
    Http::CancelAll();
    // An id of 0 or -1 would make kill signal a whole group of processes. Waiting for the exit
    // ensures that the server no longer writes to the folder when it is removed.
    if (process > 0) {
        ::kill(process, SIGTERM);
        ::waitpid(process, nullptr, 0);
    }
    std::filesystem::remove_all(dataFolder);
}

// Sends the request, runs frames until the reply arrives, and returns its body.
static std::string Ask(HttpRequest request) {
    const HttpCall call = Http::Send(std::move(request));
    StepUntil([&] { return call.IsDone(); });
    return call.Reply().body;
}

void Backend::AddFault(const HttpFields& fault) { Ask({.url = url + "/admin/fault", .form = fault}); }
void Backend::Reset() { Ask({.url = url + "/admin/reset", .isPost = true}); }

int Backend::RequestCount(const std::string& path) const {
    const ParsedJson requests = ParseJson(Ask({.url = url + "/admin/requests"}));
    // Counts by prefix, so "/a" also matches "/ab", and an empty path matches every request.
    int count = 0;
    for (const Value& request : requests.value.Items())
        if (request["path"].ToText().starts_with(path)) ++count;
    return count;
}

std::string Backend::MailedPassword(const std::string& address) const {
    const ParsedJson mails = ParseJson(Ask({.url = url + "/admin/mails"}));
    // Later matches overwrite earlier ones, so the last one in the list counts. Stays empty if
    // there is no mail to this address.
    std::string latestPassword;
    for (const Value& mail : mails.value.Items())
        if (mail["to"].ToText() == address) latestPassword = mail["password"].ToText();
    return latestPassword;
}

bool PackContentFolder(const std::string& sourceFolder, const std::string& outputFolder) {
    const std::string command = "node tests/support/packContent.mjs " + sourceFolder + " " + outputFolder + " > /dev/null";
    return std::system(command.c_str()) == 0;
}

// The limit is in real time, but frameLength is the time that each frame simulates. With frames of
// 0.02 s and a pause of at least 1 ms, the app's time can run up to 20 times faster than the
// clock. A condition that is already true runs no frame.
bool StepUntil(const std::function<bool()>& condition, float seconds, float frameLength) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::duration<float>(seconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        App::Frame(frameLength);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

} // namespace engine
