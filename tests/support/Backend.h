#pragma once
#include "engine/net/Http.h"

#include <functional>
#include <string>

namespace engine {

// The real backend on a free port, for as long as this lives.
class Backend {
public:
    explicit Backend(const std::string& contentFolder = {}); // empty: what was built
    ~Backend();
    Backend(const Backend&) = delete;
    Backend& operator=(const Backend&) = delete;

    const std::string& Url() const { return url; } // "http://127.0.0.1:12345"; empty when it did not start
    // Misbehaves on purpose; the fields are those of backend/admin.mjs. The next matching request only, unless "times" says more.
    void Fault(const HttpFields& fault);
    void Reset();                                                 // no more faults, and a new record
    std::string MailedPassword(const std::string& address) const; // the latest one-time password that went there
    int RequestCount(const std::string& path) const;              // since the last reset, of paths that start so

private:
    int process = -1;
    std::string url, dataFolder;
};

// Runs frames until it holds. False when it does not within some real seconds. How many frames a load takes depends on
// the machine: with frames of no length, the game's time stands still meanwhile.
bool StepUntil(const std::function<bool()>& condition, float seconds = 30, float frameLength = 0.002f);

} // namespace engine
