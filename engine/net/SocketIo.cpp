#include "engine/net/SocketIo.h"

#include "engine/data/Log.h"
#include "engine/net/SocketTransport.h"
#include "engine/time/MainThread.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <random>

namespace engine {

namespace {

using Clock = SocketTransport::Clock;

// ---- packets ----

enum class PacketType : char { Connect = '0', Disconnect = '1', Event = '2', Reply = '3', Refusal = '4' };

constexpr int64_t noReplyId = -1;

struct Packet {
    PacketType type{};
    std::string socketName = "/";
    int64_t replyId = noReplyId; // connects an event with its reply
    Value content;               // null if there is none
    std::string error;           // empty if the packet is valid
};

// Returns a packet such as `2/race,7["lt",1]`: the type, the name of the namespace unless it is "/", the reply id and JSON.
std::string EncodePacket(PacketType type, const std::string& socketName, const std::string& json = {}, int64_t replyId = noReplyId) {
    std::string text(1, char(type));
    if (socketName != "/") text += socketName + ",";
    if (replyId != noReplyId) text += std::to_string(replyId);
    return text + json;
}

// Returns an empty text if the content fits the type of the packet.
std::string FindContentError(const Packet& packet) {
    const bool needsList = packet.type == PacketType::Event || packet.type == PacketType::Reply;
    if (needsList && !packet.content.IsList()) return "it holds no list";
    if (packet.type == PacketType::Event && !packet.content[0].IsText()) return "it names no event";
    if (packet.type == PacketType::Reply && packet.replyId == noReplyId) return "it answers nothing";
    return {};
}

Packet DecodePacket(std::string_view text) {
    Packet packet;
    if (!text.empty()) packet.type = PacketType(text[0]);
    const bool isTypeKnown = packet.type >= PacketType::Connect && packet.type <= PacketType::Refusal;
    if (!isTypeKnown) {
        packet.error = "its kind is unknown";
        return packet;
    }
    text.remove_prefix(1);

    if (text.starts_with('/')) {
        const size_t nameEnd = std::min(text.find(','), text.size());
        packet.socketName = text.substr(0, nameEnd);
        text.remove_prefix(std::min(nameEnd + 1, text.size()));
    }
    const auto [replyIdEnd, replyIdError] = std::from_chars(text.data(), text.data() + text.size(), packet.replyId);
    const bool hasReplyId = replyIdError == std::errc();
    if (hasReplyId) text.remove_prefix(size_t(replyIdEnd - text.data()));
    if (packet.replyId < 0) packet.replyId = noReplyId; // a negative id is not valid

    if (!text.empty()) {
        ParsedJson json = ParseJson(text);
        packet.content = std::move(json.value);
        packet.error = std::move(json.error);
    }
    if (packet.error.empty()) packet.error = FindContentError(packet);
    return packet;
}

// Returns a random number from 0 to 1. Doesn't use the game's own generator: a race must be the same each time it is run with the same seed, even if
// the connection is lost.
float RandomFraction() {
    static std::minstd_rand generator{std::random_device{}()};
    return std::uniform_real_distribution<float>()(generator);
}

} // namespace

// ---- SocketReply ----

void SocketReply::Send(Value::List values) const {
    if (!target || target->replyId == noReplyId) return;
    const int64_t replyId = std::exchange(target->replyId, noReplyId);
    const auto socket = target->socket.lock();
    const auto manager = socket ? socket->manager.lock() : nullptr;
    const bool canReply = manager && socket->isConnected && target->connectionNumber == manager->connectionNumber;
    if (canReply) manager->transport->Send(EncodePacket(PacketType::Reply, socket->name, WriteJson(std::move(values)), replyId));
}

// ---- Socket ----

void Socket::Connect() {
    if (isActive || manager.expired()) return;
    isActive = true;
    wasConnectedBefore = false;
    // Connect in the next frame, so that handlers that are added in this frame receive the first events, too.
    MainThread::Post([manager = manager, self = shared_from_this()] {
        if (const auto owner = manager.lock()) owner->OnConnectRequested(*self);
    });
}

void Socket::Disconnect() {
    const auto owner = manager.lock();
    const auto self = shared_from_this(); // a handler can release the last reference to this socket
    isActive = false;
    waitingMessages.clear();
    if (owner && isRequested) owner->transport->Send(EncodePacket(PacketType::Disconnect, name));
    OnDisconnected("the client disconnected");
    if (owner) owner->CloseIfUnused();
}

void Socket::OnDisconnected(const std::string& reason) {
    const bool wasConnected = isConnected;
    isRequested = false;
    isConnected = false;
    unansweredMessages.clear();
    if (wasConnected) CallListeners("disconnect", Value::List{reason});
}

void Socket::AddListener(const std::string& event, Listener listener) {
    if (listener.handler) listeners[event].push_back(std::make_shared<Listener>(std::move(listener)));
}

void Socket::Off(const std::string& event) {
    const auto found = listeners.find(event);
    if (found == listeners.end()) return;
    for (const auto& listener : found->second) listener->isRemoved = true; // `CallListeners` may be about to call it
    listeners.erase(found);
}

void Socket::Off() {
    while (!listeners.empty()) {
        const std::string event = listeners.begin()->first;
        Off(event);
    }
}

void Socket::CallListeners(const std::string& event, const Value& values, const SocketReply& reply) {
    const auto found = listeners.find(event);
    if (found == listeners.end()) return;
    const auto self = shared_from_this();               // a handler can release the last reference to this socket
    const auto listenersOfEvent = found->second;        // a copy, because handlers can add and remove handlers
    const std::string messageName = name + " " + event; // for errors

    std::string error;
    bool wasHandled = false;
    for (const auto& listener : listenersOfEvent) {
        if (listener->isRemoved) continue;
        const detail::HandlerCall call = listener->handler(values, reply, messageName);
        if (!call.run) {
            error = call.error;
            continue;
        }
        wasHandled = true;
        if (listener->isOnce) {
            listener->isRemoved = true;
            std::erase(listeners[event], listener);
        }
        call.run();
    }
    if (!wasHandled && !error.empty()) LogWarning("An event of the server fits no handler: ", error);
}

void Socket::Send(const std::string& event, Value::List values, detail::SocketHandler onReply, Delivery delivery) {
    values.insert(values.begin(), event);
    Message message{WriteJson(std::move(values)), std::move(onReply)};
    if (isConnected) SendNow(std::move(message), delivery);
    else if (isActive && delivery == Delivery::Reliable) waitingMessages.push_back(std::move(message));
}

void Socket::SendNow(Message message, Delivery delivery) {
    const auto owner = manager.lock();
    if (!owner) return;
    int64_t replyId = noReplyId;
    if (message.onReply) {
        replyId = nextReplyId;
        ++nextReplyId;
    }
    message.sentAt = Clock::now();
    const std::string packet = EncodePacket(PacketType::Event, name, message.json, replyId);
    if (delivery == Delivery::Volatile) owner->transport->SendVolatile(packet);
    else owner->transport->Send(packet);
    if (message.onReply) unansweredMessages[replyId] = std::move(message);
}

// ---- SocketManager: sockets ----

SocketManager::~SocketManager() {
    if (transport) transport->Close();
}

std::shared_ptr<Socket> SocketManager::GetSocket(const std::string& givenName) {
    const std::string name = givenName.starts_with('/') ? givenName : "/" + givenName;
    if (!sockets.contains(name)) sockets[name] = std::make_shared<Socket>(name, weak_from_this());
    const std::shared_ptr<Socket> socket = sockets[name];
    if (options.autoConnect) socket->Connect();
    return socket;
}

std::vector<std::shared_ptr<Socket>> SocketManager::ActiveSockets() const {
    std::vector<std::shared_ptr<Socket>> activeSockets;
    for (const auto& [name, socket] : sockets)
        if (socket->isActive) activeSockets.push_back(socket);
    return activeSockets;
}

// Called one frame after `Socket::Connect`.
void SocketManager::OnConnectRequested(Socket& socket) {
    if (!socket.isActive || socket.isRequested) return;
    if (state == State::Closed) {
        failedAttempts = 0;
        OpenConnection();
    } else if (state == State::Open) {
        socket.CallListeners("connecting", Value::MakeList());
        RequestNamespace(socket);
    }
    // In the other states, `OnOpened` requests the namespace as soon as there is a connection.
}

void SocketManager::RequestNamespace(Socket& socket) {
    if (!socket.isActive || socket.isRequested || state != State::Open) return;
    socket.isRequested = true;
    // Also send the current headers with this request: they can have changed since the connection was opened.
    const std::map<std::string, std::string> currentHeaders = options.headers ? options.headers() : headers;
    Value headerValues = Value::MakeObject();
    for (const auto& [name, value] : currentHeaders) headerValues.Set(name, value);
    transport->Send(EncodePacket(PacketType::Connect, socket.name, WriteJson(headerValues)));
}

// ---- SocketManager: the connection ----

// Handlers of the events below can open or close the connection themselves. `connectionNumber` is then different after the event, and the function
// that has raised the event must not continue.

void SocketManager::OpenConnection() {
    ++connectionNumber;
    const int thisConnection = connectionNumber;
    state = State::Opening;
    hasWarned = false;
    for (const auto& socket : ActiveSockets()) {
        if (!socket->isActive) continue; // disconnected by the handler of another socket
        socket->CallListeners(socket->wasConnectedBefore ? "reconnecting" : "connecting", Value::MakeList());
    }
    if (thisConnection != connectionNumber) return;

    headers = options.headers ? options.headers() : std::map<std::string, std::string>();
    // Returns null if the manager was destroyed or has closed this connection. Its late messages are ignored then.
    const auto getManager = [weakManager = weak_from_this(), thisConnection]() -> std::shared_ptr<SocketManager> {
        const auto manager = weakManager.lock();
        return manager && manager->connectionNumber == thisConnection ? manager : nullptr;
    };
    SocketTransport::Listener listener;
    listener.onOpened = [getManager] {
        if (const auto manager = getManager()) manager->OnOpened();
    };
    listener.onMessage = [getManager](const std::string& text, Clock::time_point arrivedAt) {
        if (const auto manager = getManager()) manager->OnMessage(text, arrivedAt);
    };
    listener.onClosed = [getManager](const std::string& reason) {
        if (const auto manager = getManager()) manager->OnClosed(reason);
    };
    transport = SocketTransport::Open(url, headers, options.timeout, std::move(listener));
}

void SocketManager::OnOpened() {
    state = State::Open;
    failedAttempts = 0;
    for (const auto& socket : ActiveSockets()) RequestNamespace(*socket);
}

void SocketManager::OnClosed(const std::string& reason) {
    const bool wasOpen = state == State::Open;
    CloseTransport();
    state = State::WaitingToReconnect;
    const int thisConnection = connectionNumber;
    for (const auto& socket : ActiveSockets()) {
        if (wasOpen) socket->OnDisconnected(reason);
        else socket->CallListeners("connect_error", Value::List{reason});
    }
    if (thisConnection != connectionNumber) return;

    const bool shouldReconnect = options.reconnection && failedAttempts < options.reconnectionAttempts && !ActiveSockets().empty();
    if (shouldReconnect) {
        ScheduleReconnection();
        return;
    }
    state = State::Closed;
    for (const auto& socket : ActiveSockets()) socket->isActive = false; // the next `Socket::Connect` tries again
}

void SocketManager::ScheduleReconnection() {
    constexpr int maxDoublings = 16; // prevents an overflow
    const float doubledDelay = options.reconnectionDelay * std::exp2(float(std::min(failedAttempts, maxDoublings)));
    ++failedAttempts;
    const float randomFactor = 1 + std::clamp(options.randomizationFactor, 0.0f, 1.0f) * (2 * RandomFraction() - 1);
    const float delay = std::min(doubledDelay * randomFactor, options.reconnectionDelayMax);

    SocketTransport::CallAfter(delay, [weakManager = weak_from_this(), thisConnection = connectionNumber] {
        const auto manager = weakManager.lock();
        const bool isStillWaiting = manager && manager->connectionNumber == thisConnection && manager->state == State::WaitingToReconnect;
        if (isStillWaiting) manager->OpenConnection();
    });
}

void SocketManager::RefreshHeaders() {
    const bool haveHeadersChanged = state != State::Closed && options.headers && options.headers() != headers;
    if (!haveHeadersChanged) return;
    const auto self = shared_from_this(); // a handler can release the last reference to this manager
    CloseTransport();
    state = State::WaitingToReconnect;
    const int thisConnection = connectionNumber;
    for (const auto& socket : ActiveSockets()) socket->OnDisconnected("the headers have changed");
    if (thisConnection == connectionNumber) OpenConnection();
}

void SocketManager::Close() {
    const auto self = shared_from_this(); // a handler can release the last reference to this manager
    for (const auto& socket : ActiveSockets()) socket->Disconnect();
}

void SocketManager::CloseIfUnused() {
    if (state == State::Closed || !ActiveSockets().empty()) return;
    CloseTransport();
    state = State::Closed;
}

void SocketManager::CloseTransport() {
    ++connectionNumber;
    const auto closedTransport = std::exchange(transport, nullptr);
    if (closedTransport) closedTransport->Close();
}

// ---- SocketManager: messages from the server ----

void SocketManager::OnMessage(const std::string& text, Clock::time_point arrivedAt) {
    const Packet packet = DecodePacket(text);
    if (!packet.error.empty()) {
        WarnOnce(packet.error);
        return;
    }
    const auto found = sockets.find(packet.socketName);
    if (found == sockets.end()) return;
    const std::shared_ptr<Socket> socket = found->second;
    if (!socket->isRequested) return; // the server sent this message before it knew that the socket was disconnected

    switch (packet.type) {
    case PacketType::Connect: OnNamespaceConnected(*socket, packet.content); break;
    case PacketType::Disconnect: OnNamespaceClosed(*socket); break;
    case PacketType::Refusal: OnNamespaceRefused(*socket, packet.content); break;
    case PacketType::Event: OnEvent(*socket, packet.content, packet.replyId); break;
    case PacketType::Reply: OnReply(*socket, packet.content, packet.replyId, arrivedAt); break;
    }
}

void SocketManager::OnNamespaceConnected(Socket& socket, const Value& info) {
    if (socket.isConnected) return;
    const int thisConnection = connectionNumber;
    const bool isReconnection = socket.wasConnectedBefore;
    socket.isConnected = true;
    socket.wasConnectedBefore = true;
    socket.id = info["sid"].ToText();

    std::vector<Socket::Message> waitingMessages = std::exchange(socket.waitingMessages, {});
    for (Socket::Message& message : waitingMessages) socket.SendNow(std::move(message), Socket::Delivery::Reliable);
    socket.CallListeners("connect", Value::MakeList());
    const bool isStillConnected = socket.isConnected && thisConnection == connectionNumber;
    if (isReconnection && isStillConnected) socket.CallListeners("reconnect", Value::MakeList());
}

void SocketManager::OnNamespaceClosed(Socket& socket) {
    socket.isActive = false; // don't reconnect: the server has done this on purpose and would only do it again
    socket.OnDisconnected("the server disconnected");
    CloseIfUnused();
}

void SocketManager::OnNamespaceRefused(Socket& socket, const Value& info) {
    socket.isActive = false;
    socket.OnDisconnected({});
    const std::string reason = info["message"].ToText("the server refused");
    socket.CallListeners("connect_error", Value::List{reason});
    CloseIfUnused();
}

// `content` is a list with the event's name and its values.
void SocketManager::OnEvent(Socket& socket, const Value& content, int64_t replyId) {
    if (!socket.isConnected) return;
    SocketReply reply;
    const bool canReply = replyId != noReplyId;
    if (canReply) reply.target = std::make_shared<SocketReply::Target>(SocketReply::Target{socket.weak_from_this(), replyId, connectionNumber});
    const std::string event = content[0].ToText();
    Value::List values(content.Items().begin() + 1, content.Items().end());
    socket.CallListeners(event, std::move(values), reply);
}

void SocketManager::OnReply(Socket& socket, const Value& values, int64_t replyId, Clock::time_point arrivedAt) {
    const auto found = socket.unansweredMessages.extract(replyId);
    if (!found) return;
    const Socket::Message& message = found.mapped();
    socket.roundTripTime = std::chrono::duration<float>(arrivedAt - message.sentAt).count();

    const std::string startOfMessage = message.json.substr(0, message.json.find(',')); // with the event's name
    const detail::HandlerCall call = message.onReply(values, {}, socket.name + " reply to " + startOfMessage);
    if (call.run) call.run();
    else LogWarning("An answer of the server cannot be used: ", call.error);
}

void SocketManager::WarnOnce(const std::string& problem) {
    if (hasWarned) return;
    hasWarned = true;
    LogWarning("A message of the socket server ", url, " cannot be read and is passed over: ", problem, ".");
}

} // namespace engine
