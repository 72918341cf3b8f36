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

// A client for Socket.IO servers. Both sides send named events with any number of values. The receiver can reply to an event.
// (Socket.IO protocol 5, Engine.IO protocol 4, websocket only)
//
//     auto manager = std::make_shared<SocketManager>("https://race.example.com", options);
//     auto socket = manager->GetSocket("/race");
//     socket->On("mt", [](const MatchData& data) { ... });
//     socket->Emit("lt", {1}, [](int) { ... });
//
// A `SocketManager` is the connection to one server. A server can have several namespaces, such as "/race" and "/friends". There is a `Socket`
// for each of them, and all use the same connection. Only use these classes on the main thread.
namespace engine {

class Socket;
class SocketManager;
class SocketTransport;

struct SocketOptions {
    bool reconnection = true; // reconnects automatically
    int reconnectionAttempts = std::numeric_limits<int>::max();
    float reconnectionDelay = 1;      // seconds before the first attempt; doubles with each further attempt
    float reconnectionDelayMax = 5;   // seconds
    float randomizationFactor = 0.5f; // 0 to 1; 0.5 makes each delay up to 50 % shorter or longer at random
    float timeout = 20;               // seconds until an attempt to connect fails
    bool autoConnect = true;          // `SocketManager::GetSocket` also connects the socket
    // Returns the names and values of the HTTP headers for connecting. Called before each attempt, also when reconnecting.
    std::function<std::map<std::string, std::string>()> headers;
};

// Replies to an event from the server. A handler that wants to reply has a SocketReply as its last parameter, and calls it with any number of
// values. This can also happen later. Only the first call has an effect.
class SocketReply {
public:
    SocketReply() = default;
    template <class... T> void operator()(const T&... values) const { Send({ToValue(values)...}); }
    void Send(Value::List values) const;

private:
    friend class SocketManager;
    struct Target {
        std::weak_ptr<Socket> socket;
        int64_t replyId;      // -1 after the first reply
        int connectionNumber; // the reply can only be sent on the connection that the event came from
    };
    std::shared_ptr<Target> target; // null if the server doesn't expect a reply

    template <class T> static Value ToValue(const T& value) {
        if constexpr (std::is_convertible_v<const T&, Value>) return value;
        else return WriteRecord(value);
    }
};

namespace detail {

// A call of a handler with the values of a message as its arguments.
struct HandlerCall {
    std::function<void()> run; // null if the values don't fit the parameters
    std::string error;         // says why they don't fit
};
// Reads the values of a message into the parameters of a handler, but doesn't call the handler yet. `source` names the message in errors.
using SocketHandler = std::function<HandlerCall(const Value& values, const SocketReply& reply, const std::string& source)>;

// Reads the values of a message one after another.
struct ArgumentReader {
    const Value& values;
    const SocketReply& reply;
    const std::string& source;
    size_t nextIndex = 0;
    std::string error; // set if a value doesn't fit; further values are not read then

    void Read(SocketReply& argument) { argument = reply; }

    template <class T> void Read(T& argument) {
        if (!error.empty()) return;
        const size_t index = nextIndex;
        ++nextIndex;
        FieldReader reader(source + "[" + std::to_string(index) + "]");
        reader.Read(values[index], argument);
        if (reader.errors.empty()) return;

        // An error inside a record or a list is only logged: the rest of it is still useful.
        const Value example = WriteRecord(T{});
        const bool isSameType = (values[index].IsObject() && example.IsObject()) || (values[index].IsList() && example.IsList());
        if (isSameType) LogReadErrors(reader);
        else error = reader.errors.front();
    }
};

template <class... Parameters> HandlerCall PrepareCall(const std::function<void(Parameters...)>& handler, ArgumentReader reader) {
    std::tuple<std::remove_cvref_t<Parameters>...> arguments;
    std::apply([&](auto&... argument) { (reader.Read(argument), ...); }, arguments);
    if (!reader.error.empty()) return {nullptr, reader.error};
    return {[handler, arguments = std::move(arguments)] { std::apply(handler, arguments); }, {}};
}

template <class... Parameters> SocketHandler MakeSocketHandler(std::function<void(Parameters...)> handler) {
    if (!handler) return nullptr;
    return [handler = std::move(handler)](const Value& values, const SocketReply& reply, const std::string& source) {
        return PrepareCall(handler, ArgumentReader{values, reply, source});
    };
}

} // namespace detail

// One namespace of a server. Besides the events from the server, it has events of its own:
//   connecting               before each attempt to connect, until the first one succeeds
//   connect                  now connected, for the first time or again
//   disconnect (reason)      the connection was lost or closed
//   reconnecting             before each attempt to connect again; `SocketOptions::headers` is called afterwards
//   reconnect                connected again; comes after `connect`
//   connect_error (reason)   an attempt has failed, or the server has refused the connection
class Socket : public std::enable_shared_from_this<Socket> {
public:
    const std::string name; // name of the namespace, such as "/race"

    // Use `SocketManager::GetSocket` instead.
    Socket(std::string name, std::weak_ptr<SocketManager> manager) : name(std::move(name)), manager(std::move(manager)) {}

    bool IsConnected() const { return isConnected; }
    const std::string& Id() const { return id; } // the server gives the socket a new id for each connection
    void Connect();
    void Disconnect(); // also drops all events that are not sent yet, and ignores replies that are still missing

    // Adds a handler for an event. The values of the event are converted to the handler's parameters, which can be numbers, texts, lists or records.
    // Missing values become defaults. If the values don't fit the parameters, the handler is not called.
    template <class Handler> void On(const std::string& event, Handler handler) { AddListener(event, {.handler = Wrap(handler)}); }
    template <class Handler> void Once(const std::string& event, Handler handler) { AddListener(event, {.handler = Wrap(handler), .isOnce = true}); }
    void Off(const std::string& event); // removes all handlers of an event
    void Off();                         // removes all handlers

    // Sends an event. While there is no connection, events wait and are sent later in the same order. After `Disconnect`, they are dropped.
    // `onReply` is called with the values of the server's reply. If the server doesn't reply, it is never called.
    void Emit(const std::string& event, Value::List values = {}) { Send(event, std::move(values), nullptr, Delivery::Reliable); }
    template <class Reply> void Emit(const std::string& event, Value::List values, Reply onReply) {
        Send(event, std::move(values), Wrap(onReply), Delivery::Reliable);
    }
    // Like `Emit`, but drops the event if it can't be sent immediately.
    void EmitVolatile(const std::string& event, Value::List values = {}) { Send(event, std::move(values), nullptr, Delivery::Volatile); }
    template <class Reply> void EmitVolatile(const std::string& event, Value::List values, Reply onReply) {
        Send(event, std::move(values), Wrap(onReply), Delivery::Volatile);
    }

    // Returns how many seconds the latest reply took to arrive after its event was sent. Slow frames don't make this time longer.
    float RoundTripTime() const { return roundTripTime; }

private:
    friend class SocketManager;
    friend class SocketReply;
    enum class Delivery { Reliable, Volatile };
    struct Listener {
        detail::SocketHandler handler;
        bool isOnce = false;
        bool isRemoved = false;
    };
    struct Message {
        std::string json;              // a list with the event's name and its values
        detail::SocketHandler onReply; // null if no reply is expected
        std::chrono::steady_clock::time_point sentAt{};
    };

    template <class Handler> static detail::SocketHandler Wrap(Handler& handler) { return detail::MakeSocketHandler(std::function{std::move(handler)}); }
    void AddListener(const std::string& event, Listener listener);
    void CallListeners(const std::string& event, const Value& values, const SocketReply& reply = {});
    void Send(const std::string& event, Value::List values, detail::SocketHandler onReply, Delivery delivery);
    void SendNow(Message message, Delivery delivery);
    void OnDisconnected(const std::string& reason);

    const std::weak_ptr<SocketManager> manager;
    std::map<std::string, std::vector<std::shared_ptr<Listener>>> listeners; // by event
    std::vector<Message> waitingMessages;                                    // are sent as soon as the socket is connected
    std::map<int64_t, Message> unansweredMessages;                           // by reply id
    int64_t nextReplyId = 0;
    float roundTripTime = 0;
    std::string id;

    bool isActive = false;           // true while the socket should be connected, also when the connection is lost
    bool isRequested = false;        // true after the server was asked for this namespace on the current connection
    bool isConnected = false;        // true after the server has accepted this request
    bool wasConnectedBefore = false; // true if the socket has been connected since the last call of `Connect`
};

// The connection to one server. It is closed when the manager is destroyed.
class SocketManager : public std::enable_shared_from_this<SocketManager> {
public:
    const std::string url; // starts with http, https, ws or wss

    explicit SocketManager(std::string url, SocketOptions options = {}) : url(std::move(url)), options(std::move(options)) {}
    ~SocketManager();
    const SocketOptions& Options() const { return options; }
    void SetOptions(SocketOptions newOptions) { options = std::move(newOptions); }
    // Returns the socket for a namespace, always the same one. Connects it, unless `SocketOptions::autoConnect` is false.
    std::shared_ptr<Socket> GetSocket(const std::string& name = "/");
    // Headers are only sent when connecting. If `SocketOptions::headers` returns others than last time, this function reconnects all sockets.
    void RefreshHeaders();
    void Close(); // disconnects all sockets

private:
    friend class Socket;
    friend class SocketReply;
    enum class State { Closed, Opening, Open, WaitingToReconnect };

    std::vector<std::shared_ptr<Socket>> ActiveSockets() const;
    void OnConnectRequested(Socket& socket);
    void RequestNamespace(Socket& socket);
    void OpenConnection();
    void ScheduleReconnection();
    void CloseIfUnused();
    void CloseTransport();

    void OnOpened();
    void OnClosed(const std::string& reason);
    void OnMessage(const std::string& text, std::chrono::steady_clock::time_point arrivedAt);
    void OnNamespaceConnected(Socket& socket, const Value& info);
    void OnNamespaceClosed(Socket& socket);
    void OnNamespaceRefused(Socket& socket, const Value& info);
    void OnEvent(Socket& socket, const Value& content, int64_t replyId);
    void OnReply(Socket& socket, const Value& values, int64_t replyId, std::chrono::steady_clock::time_point arrivedAt);
    void WarnOnce(const std::string& problem);

    SocketOptions options;
    std::map<std::string, std::shared_ptr<Socket>> sockets; // by name
    std::shared_ptr<SocketTransport> transport;             // null while there is no connection
    std::map<std::string, std::string> headers;             // headers that the current connection was opened with
    State state = State::Closed;
    int connectionNumber = 0; // changes whenever a connection is opened or closed, so that late messages of an old one can be recognised
    int failedAttempts = 0;   // since the last successful connection
    bool hasWarned = false;   // true if the current connection had an unreadable message, which is only logged once
};

} // namespace engine
