#pragma once
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace engine {

// The websocket below the Socket.IO client. It works on a thread of its own and answers the server's heartbeat there,
// so that a long frame does not cost the connection.
class SocketTransport {
public:
    using Clock = std::chrono::steady_clock;
    // Called on the main thread. `closed` comes once, unless Close was called; then nothing comes any more. A message also
    // tells when it had arrived, which a long frame may make much earlier than now.
    struct Listener {
        std::function<void()> opened;
        std::function<void(const std::string&, Clock::time_point arrived)> message;
        std::function<void(const std::string& reason)> closed;
    };
    using Headers = std::map<std::string, std::string>;

    static std::shared_ptr<SocketTransport> Open(const std::string& url, const Headers& headers, float timeout, Listener listener);
    // Real time, whatever the game's clocks do.
    static void CallAfter(float seconds, std::function<void()> action);
    static void Stop(); // waits for the worker; for the end of the program

    virtual ~SocketTransport() = default;
    virtual void Send(std::string message, bool isVolatile = false) = 0; // volatile: dropped when the line is jammed
    virtual void Close() = 0;                                            // after what was sent
};

} // namespace engine
