#pragma once
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace engine {

// A websocket connection to a Socket.IO server. Only used by `SocketManager`. It runs on a thread of its own and answers the server's pings there:
// otherwise the server would close the connection when a frame takes very long.
class SocketTransport {
public:
    using Clock = std::chrono::steady_clock;

    // These functions are called on the main thread, but not after `Close`.
    struct Listener {
        std::function<void()> onOpened;
        // `arrivedAt` can be long ago if the last frame took long.
        std::function<void(const std::string& message, Clock::time_point arrivedAt)> onMessage;
        std::function<void(const std::string& reason)> onClosed; // called once, also if the connection could not be opened
    };
    using Headers = std::map<std::string, std::string>; // names and values

    // `timeout` is in seconds. Returns null if the URL is not valid; `onClosed` is called in this case, too.
    static std::shared_ptr<SocketTransport> Open(const std::string& url, const Headers& headers, float timeout, Listener listener);
    // Calls a function on the main thread after this time. Unlike game time, it can't be paused or slowed down.
    static void CallAfter(float seconds, std::function<void()> action);
    static void Stop(); // ends the thread; for the end of the program

    virtual ~SocketTransport() = default;
    virtual void Send(std::string message) = 0;
    virtual void SendVolatile(std::string message) = 0; // drops the message if too many others are still waiting to be sent
    virtual void Close() = 0;                           // first sends all waiting messages
};

} // namespace engine
