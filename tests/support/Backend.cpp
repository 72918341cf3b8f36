#include "tests/support/Backend.h"

#include "engine/app/App.h"
#include "engine/data/Value.h"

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

std::string ReadLine(int pipe) {
    std::string line;
    char character;
    while (::read(pipe, &character, 1) == 1 && character != '\n') line += character;
    return line;
}

Backend::Backend(const std::string& contentFolder) {
    // Tests run in the project's root folder.
    const std::string script = "backend/server.mjs";
    const std::string content = contentFolder.empty() ? "build/content/served" : contentFolder;
    std::string folder = (std::filesystem::temp_directory_path() / "zento-backend-XXXXXX").string();
    dataFolder = ::mkdtemp(folder.data());

    int outputPipe[2];
    if (::pipe(outputPipe) != 0) return;
    const auto [readEnd, writeEnd] = outputPipe;
    process = ::fork();
    const bool isChild = process == 0;
    if (isChild) {
        ::prctl(PR_SET_PDEATHSIG, SIGTERM); // stop the backend even if the test crashes
        ::dup2(writeEnd, STDOUT_FILENO);
        ::close(readEnd);
        ::close(writeEnd);
        ::execlp("node", "node", script.c_str(), "--port", "0", "--data", dataFolder.c_str(), "--content", content.c_str(), nullptr);
        ::_exit(127);
    }
    ::close(writeEnd);

    // The backend prints its address when it is ready.
    const std::string firstLine = ReadLine(readEnd);
    ::close(readEnd);
    const size_t urlStart = firstLine.find("http://");
    if (urlStart != std::string::npos) url = firstLine.substr(urlStart);
}

Backend::~Backend() {
    Http::CancelAll();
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
    int count = 0;
    for (const Value& request : requests.value.Items())
        if (request["path"].ToText().starts_with(path)) ++count;
    return count;
}

std::string Backend::MailedPassword(const std::string& address) const {
    const ParsedJson mails = ParseJson(Ask({.url = url + "/admin/mails"}));
    std::string latestPassword;
    for (const Value& mail : mails.value.Items())
        if (mail["to"].ToText() == address) latestPassword = mail["password"].ToText();
    return latestPassword;
}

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
