#pragma once
#include "engine/net/Http.h"

#include <functional>
#include <string>
#include <vector>

namespace engine {

// Starts the real backend on a free port. It is stopped when this object is destroyed.
class Backend {
public:
    explicit Backend(const std::string& contentFolder = {}); // if empty, uses the content that the build has prepared
    ~Backend();
    Backend(const Backend&) = delete;
    Backend& operator=(const Backend&) = delete;

    const std::string& Url() const { return url; } // for example "http://127.0.0.1:12345"; empty if the backend didn't start
    // Makes the backend misbehave on purpose. The fields are those of /admin/fault in backend/admin.mjs. Only the next
    // matching request is affected, unless "times" is set.
    void AddFault(const HttpFields& fault);
    void Reset();                                                 // removes all faults and recorded requests
    std::string MailedPassword(const std::string& address) const; // the latest one-time password sent to this address
    int RequestCount(const std::string& path) const;              // number of requests since the last reset whose path starts with `path`

private:
    int process = -1;
    std::string url, dataFolder;
};

// Packs a folder like the game's content. Its bundles.json lists the bundles, see content/builder/pack.mjs. A Backend can serve the result,
// which is in the subfolder "served" of the output folder. Returns false if the content can't be packed.
bool PackContentFolder(const std::string& sourceFolder, const std::string& outputFolder);

// A server that runs in another process.
struct ServerProcess {
    int id = -1;           // process ID; -1 if there is no process
    std::string firstLine; // what the server printed when it was ready; empty if it didn't start
};
// Starts a server, and waits until it has printed its first line. The arguments begin with the name of the program. The caller has to end
// the process.
ServerProcess StartServerProcess(std::vector<std::string> arguments);

// Runs frames until the condition is true. Returns false if that takes longer than `seconds` of real time. Each frame advances
// the game's time by `frameLength` seconds. The number of frames isn't the same in every run: pass a `frameLength` of 0 if the
// game's time must not advance.
bool StepUntil(const std::function<bool()>& condition, float seconds = 30, float frameLength = 0.002f);

} // namespace engine
