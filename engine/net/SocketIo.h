#pragma once
#include "engine/data/Fields.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <vector>

// A client of Socket.IO servers (protocol 5 over engine protocol 4, by websocket). All of it belongs to the main thread.
//
//     auto manager = std::make_shared<SocketManager>("https://race.example.com", options);
//     auto socket = manager->GetSocket("/race");
//     socket->On("mt", [](const MatchData& data) { ... });
//     socket->Emit("lt", {1}, [](int) { ... });
namespace engine {

class Socket;
class SocketManager;
class SocketTransport;

struct SocketOptions {
    bool reconnection = true;
    int reconnectionAttempts = std::numeric_limits<int>::max();
    float reconnectionDelay = 1;      // seconds; doubles with each attempt
    float reconnectionDelayMax = 5;   // seconds
    float randomizationFactor = 0.5f; // 0 to 1: part of the delay that is left to chance
    float timeout = 20;               // seconds for a connection to be made
    bool autoConnect = true;          // a socket connects when it is asked for
    // Asked at every handshake, those of reconnections included.
    std::function<std::map<std::string, std::string>()> headers;
};

// The answer to an event of the server that waits for one. A handler takes it as its last parameter and may call it once,
// also later, with any number of values; or never.
class SocketReply {
public:
    SocketReply() = default;
    template <class... T> void operator()(const T&... values) const { Send({ToValue(values)...}); }
    void Send(Value::List values) const;

private:
    friend class SocketManager;
    struct Target {
        std::weak_ptr<Socket> socket;
        int64_t id;
        int connection; // the server forgets the question when the connection ends
    };
    std::shared_ptr<Target> target;

    template <class T> static Value ToValue(const T& value) {
        if constexpr (std::is_convertible_v<const T&, Value>) return value;
        else return WriteRecord(value);
    }
};

namespace detail {

// Reads the values of a message into the parameters of a handler. Gives the call that is then to be made, or none and
// what does not fit.
using SocketHandler = std::function<std::function<void()>(const Value& values, const SocketReply& reply, const std::string& source, std::string& error)>;

// False when the value is of another kind altogether. What is wrong deeper inside is logged and keeps its default.
template <class T> bool ReadSocketValue(const Value& value, T& target, const std::string& source, std::string& error) {
    FieldReader reader(source);
    reader.Read(value, target);
    if (reader.errors.empty()) return true;
    const Value example = WriteRecord(T{});
    if ((value.IsObject() && example.IsObject()) || (value.IsList() && example.IsList())) {
        LogReadErrors(reader);
        return true;
    }
    error = reader.errors.front();
    return false;
}

template <class... Parameters> SocketHandler MakeSocketHandler(std::function<void(Parameters...)> handler) {
    if (!handler) return nullptr;
    return
        [handler = std::move(handler)](const Value& values, const SocketReply& reply, const std::string& source, std::string& error) -> std::function<void()> {
            std::tuple<std::remove_cvref_t<Parameters>...> arguments;
            size_t next = 0;
            const auto read = [&]<class T>(T& argument) {
                if constexpr (std::is_same_v<T, SocketReply>) {
                    argument = reply;
                    return true;
                } else {
                    const size_t index = next++;
                    return ReadSocketValue(values[index], argument, source + "[" + std::to_string(index) + "]", error);
                }
            };
            if (!std::apply([&](auto&... argument) { return (read(argument) && ...); }, arguments)) return nullptr;
            return [handler, arguments = std::move(arguments)] { std::apply(handler, arguments); };
        };
}

} // namespace detail

// One namespace of a server. Besides the server's events it raises its own:
//   connecting, connect          the first attempts, and when the namespace is there (also after a reconnection)
//   disconnect (reason)          it was there and is gone
//   reconnecting, reconnect      before each further attempt (before the headers are asked for), and after `connect`
//   connect_error (reason)       an attempt failed, or the server refused
class Socket : public std::enable_shared_from_this<Socket> {
public:
    const std::string name; // "/race"

    Socket(std::string name, std::weak_ptr<SocketManager> manager) : name(std::move(name)), manager(std::move(manager)) {} // use GetSocket
    bool IsConnected() const { return isConnected; }
    const std::string& Id() const { return id; } // given by the server at each connection
    void Connect();
    void Disconnect(); // forgets what still waits to be sent or answered

    // Each handler reads the values by its own parameter types: numbers, texts, lists, described records. Missing values
    // are defaults. One whose types do not fit is passed over.
    template <class Handler> void On(const std::string& event, Handler handler) { Add(event, Wrap(handler), false); }
    template <class Handler> void Once(const std::string& event, Handler handler) { Add(event, Wrap(handler), true); }
    void Off(const std::string& event);
    void Off(); // all

    // Kept while the connection is down, and sent in order when it is back; dropped when none is wanted. A reply that does
    // not come is no event.
    void Emit(const std::string& event, Value::List values = {}) { Send(event, std::move(values), nullptr, false); }
    template <class Reply> void Emit(const std::string& event, Value::List values, Reply onReply) { Send(event, std::move(values), Wrap(onReply), false); }
    // Seconds that the latest answer took on the line and at the server, however long the frames were.
    float RoundTripTime() const { return roundTripTime; }
    // Dropped when it cannot be sent now.
    void EmitVolatile(const std::string& event, Value::List values = {}) { Send(event, std::move(values), nullptr, true); }
    template <class Reply> void EmitVolatile(const std::string& event, Value::List values, Reply onReply) {
        Send(event, std::move(values), Wrap(onReply), true);
    }

private:
    friend class SocketManager;
    friend class SocketReply;
    struct Listener {
        detail::SocketHandler handler;
        bool isOnce = false;
        bool isRemoved = false;
    };
    struct Message {
        std::string json;
        detail::SocketHandler onReply;
        std::chrono::steady_clock::time_point sentAt{};
    };

    template <class Handler> static detail::SocketHandler Wrap(Handler& handler) { return detail::MakeSocketHandler(std::function{std::move(handler)}); }
    void Add(const std::string& event, detail::SocketHandler handler, bool isOnce);
    void Send(const std::string& event, Value::List values, detail::SocketHandler onReply, bool isVolatile);
    void SendNow(Message message, bool isVolatile);
    void Raise(const std::string& event, const Value& values, const SocketReply& reply = {});
    void Lose(const std::string& reason);

    const std::weak_ptr<SocketManager> manager;
    std::map<std::string, std::vector<std::shared_ptr<Listener>>> listeners;
    std::vector<Message> waiting;
    std::map<int64_t, Message> unanswered;
    int64_t nextId = 0;
    float roundTripTime = 0;
    std::string id;
    bool isWanted = false;    // the game wants it connected
    bool isRequested = false; // the server was asked for it on this connection
    bool isConnected = false;
    bool wasConnected = false; // since it is wanted
};

// One connection to one server, shared by its namespaces. Letting go of the manager closes it.
class SocketManager : public std::enable_shared_from_this<SocketManager> {
public:
    const std::string url; // http, https, ws or wss

    explicit SocketManager(std::string url, SocketOptions options = {}) : url(std::move(url)), options(std::move(options)) {}
    ~SocketManager();
    const SocketOptions& Options() const { return options; }
    void SetOptions(SocketOptions newOptions) { options = std::move(newOptions); }
    // Always the same one for a name. Connects it when `autoConnect` is on, also after it was disconnected.
    std::shared_ptr<Socket> GetSocket(const std::string& name = "/");
    // The headers travel with the handshake only. This makes a new one when they have changed since; all sockets reconnect.
    void RefreshHeaders();
    void Close(); // disconnects all sockets

private:
    friend class Socket;
    friend class SocketReply;
    enum class State { Closed, Opening, Open, Waiting };

    std::vector<std::shared_ptr<Socket>> WantedSockets() const;
    void Join(Socket& socket);
    void Request(Socket& socket);
    void Attempt();
    void OnOpened();
    void OnMessage(const std::string& text, std::chrono::steady_clock::time_point arrived);
    void OnClosed(const std::string& reason);
    void OnConnected(Socket& socket, const Value& facts);
    void Retry();
    void CloseIfUnused();
    void CloseTransport();
    void Warn(const std::string& problem);

    SocketOptions options;
    std::map<std::string, std::shared_ptr<Socket>> sockets;
    std::shared_ptr<SocketTransport> transport;
    std::map<std::string, std::string> headers; // of this connection
    State state = State::Closed;
    int connection = 0; // counts attempts; what an older one reports is no news
    int failedAttempts = 0;
    bool hasWarned = false;
};

} // namespace engine
