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

Backend::Backend(const std::string& contentFolder) {
    // Tests run in the project's root folder.
    const std::string script = "backend/server.mjs";
    const std::string content = contentFolder.empty() ? "build/content/served" : contentFolder;
    std::string folder = (std::filesystem::temp_directory_path() / "zento-backend-XXXXXX").string();
    dataFolder = ::mkdtemp(folder.data());

    int output[2];
    if (::pipe(output) != 0) return;
    process = ::fork();
    if (process == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGTERM); // stop the backend even if the test crashes
        ::dup2(output[1], STDOUT_FILENO);
        ::close(output[0]);
        ::close(output[1]);
        ::execlp("node", "node", script.c_str(), "--port", "0", "--data", dataFolder.c_str(), "--content", content.c_str(), nullptr);
        ::_exit(127);
    }
    ::close(output[1]);
    std::string line;
    for (char c; ::read(output[0], &c, 1) == 1 && c != '\n';) line += c;
    ::close(output[0]);
    const size_t start = line.find("http://");
    if (start != std::string::npos) url = line.substr(start);
}

Backend::~Backend() {
    Http::CancelAll();
    if (process > 0) {
        ::kill(process, SIGTERM);
        ::waitpid(process, nullptr, 0);
    }
    std::filesystem::remove_all(dataFolder);
}

static std::string Ask(HttpRequest request) {
    const HttpCall call = Http::Send(std::move(request));
    StepUntil([&] { return call.IsDone(); });
    return call.Reply().body;
}

void Backend::Fault(const HttpFields& fault) { Ask({.url = url + "/admin/fault", .form = fault}); }
void Backend::Reset() { Ask({.url = url + "/admin/reset", .isPost = true}); }

int Backend::RequestCount(const std::string& path) const {
    const ParsedJson requests = ParseJson(Ask({.url = url + "/admin/requests"}));
    int count = 0;
    for (const Value& request : requests.value.Items()) count += request["path"].ToText().starts_with(path);
    return count;
}

std::string Backend::MailedPassword(const std::string& address) const {
    const ParsedJson mails = ParseJson(Ask({.url = url + "/admin/mails"}));
    std::string password;
    for (const Value& mail : mails.value.Items())
        if (mail["to"].ToText() == address) password = mail["password"].ToText();
    return password;
}

bool StepUntil(const std::function<bool()>& condition, float seconds, float frameLength) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<float>(seconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        App::Frame(frameLength);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

} // namespace engine
