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

enum class Kind : char { Connect = '0', Disconnect = '1', Event = '2', Reply = '3', Refusal = '4' };

// Kind, "/name," unless it is the root, the number of the question if there is one, JSON.
std::string Packet(Kind kind, const std::string& name, const std::string& json = {}, int64_t id = -1) {
    std::string text(1, char(kind));
    if (name != "/") text += name + ",";
    if (id >= 0) text += std::to_string(id);
    return text + json;
}

struct ReadPacket {
    Kind kind;
    std::string name = "/";
    int64_t id = -1;
    Value content;
    std::string error;

    explicit ReadPacket(std::string_view text) : kind(Kind(text.empty() ? 'x' : text[0])) {
        text.remove_prefix(std::min<size_t>(1, text.size()));
        if (text.starts_with('/')) {
            const size_t end = std::min(text.find(','), text.size());
            name = text.substr(0, end);
            text.remove_prefix(std::min(end + 1, text.size()));
        }
        const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), id);
        if (problem == std::errc()) text.remove_prefix(size_t(end - text.data()));
        if (!text.empty()) {
            ParsedJson json = ParseJson(text);
            content = std::move(json.value);
            error = std::move(json.error);
        }
        const bool isList = kind == Kind::Event || kind == Kind::Reply;
        if (kind < Kind::Connect || kind > Kind::Refusal) error = "its kind is unknown";
        else if (error.empty() && isList && !content.IsList()) error = "it holds no list";
        else if (error.empty() && kind == Kind::Event && !content[0].IsText()) error = "it names no event";
        else if (error.empty() && kind == Kind::Reply && id < 0) error = "it answers nothing";
    }
};

// Not the game's chance: a lost connection must not change a seeded race.
float Chance() {
    static std::minstd_rand generator{std::random_device{}()};
    return std::uniform_real_distribution<float>()(generator);
}

} // namespace

// ---- Socket ----

void SocketReply::Send(Value::List values) const {
    const auto socket = target ? target->socket.lock() : nullptr;
    const auto manager = socket ? socket->manager.lock() : nullptr;
    if (manager && socket->isConnected && target->connection == manager->connection && target->id >= 0)
        manager->transport->Send(Packet(Kind::Reply, socket->name, WriteJson(std::move(values)), target->id));
    if (target) target->id = -1;
}

void Socket::Connect() {
    const auto owner = manager.lock();
    if (isWanted || !owner) return;
    isWanted = true;
    wasConnected = false;
    // In the next frame, so that handlers added now hear of it all.
    MainThread::Post([manager = manager, self = shared_from_this()] {
        if (const auto owner = manager.lock()) owner->Join(*self);
    });
}

void Socket::Disconnect() {
    const auto owner = manager.lock();
    const auto self = shared_from_this();
    isWanted = false;
    waiting.clear();
    if (owner && isRequested) owner->transport->Send(Packet(Kind::Disconnect, name));
    Lose("the client disconnected");
    if (owner) owner->CloseIfUnused();
}

void Socket::Lose(const std::string& reason) {
    const bool wasHere = isConnected;
    isRequested = isConnected = false;
    unanswered.clear();
    if (wasHere) Raise("disconnect", Value::List{reason});
}

void Socket::Add(const std::string& event, detail::SocketHandler handler, bool isOnce) {
    if (handler) listeners[event].push_back(std::make_shared<Listener>(Listener{std::move(handler), isOnce}));
}

void Socket::Off(const std::string& event) {
    const auto found = listeners.find(event);
    if (found == listeners.end()) return;
    for (const auto& listener : found->second) listener->isRemoved = true;
    listeners.erase(found);
}

void Socket::Off() {
    while (!listeners.empty()) Off(std::string(listeners.begin()->first));
}

void Socket::Raise(const std::string& event, const Value& values, const SocketReply& reply) {
    const auto found = listeners.find(event);
    if (found == listeners.end()) return;
    const auto self = shared_from_this();
    const auto called = found->second; // handlers add and remove handlers
    std::string error;
    bool isTaken = false;
    for (const auto& listener : called) {
        if (listener->isRemoved) continue;
        const auto call = listener->handler(values, reply, name + " " + event, error);
        if (!call) continue;
        isTaken = true;
        if (listener->isOnce) {
            listener->isRemoved = true;
            std::erase(listeners[event], listener);
        }
        call();
    }
    if (!isTaken && !error.empty()) LogWarning("An event of the server fits no handler: ", error);
}

void Socket::Send(const std::string& event, Value::List values, detail::SocketHandler onReply, bool isVolatile) {
    values.insert(values.begin(), event);
    Message message{WriteJson(std::move(values)), std::move(onReply)};
    if (isConnected) SendNow(std::move(message), isVolatile);
    else if (!isVolatile && isWanted) waiting.push_back(std::move(message));
}

void Socket::SendNow(Message message, bool isVolatile) {
    const auto owner = manager.lock();
    if (!owner) return;
    const int64_t question = message.onReply ? nextId++ : -1;
    const auto now = SocketTransport::Clock::now();
    owner->transport->Send(Packet(Kind::Event, name, message.json, question), isVolatile);
    if (question >= 0) unanswered[question] = {std::move(message.json), std::move(message.onReply), now};
}

// ---- SocketManager ----

SocketManager::~SocketManager() {
    if (transport) transport->Close();
}

std::shared_ptr<Socket> SocketManager::GetSocket(const std::string& givenName) {
    const std::string name = givenName.starts_with('/') ? givenName : "/" + givenName;
    std::shared_ptr<Socket>& socket = sockets[name];
    if (!socket) socket = std::make_shared<Socket>(name, weak_from_this());
    const auto found = socket;
    if (options.autoConnect) found->Connect();
    return found;
}

void SocketManager::Close() {
    const auto self = shared_from_this();
    for (const auto& socket : WantedSockets()) socket->Disconnect();
}

void SocketManager::RefreshHeaders() {
    if (state == State::Closed || !options.headers || options.headers() == headers) return;
    const auto self = shared_from_this();
    CloseTransport();
    state = State::Waiting;
    const int number = connection;
    for (const auto& socket : WantedSockets()) socket->Lose("the headers have changed");
    if (number == connection) Attempt();
}

std::vector<std::shared_ptr<Socket>> SocketManager::WantedSockets() const {
    std::vector<std::shared_ptr<Socket>> wanted;
    for (const auto& [name, socket] : sockets)
        if (socket->isWanted) wanted.push_back(socket);
    return wanted;
}

void SocketManager::Join(Socket& socket) {
    if (!socket.isWanted || socket.isRequested) return;
    if (state == State::Closed) {
        failedAttempts = 0;
        Attempt();
    } else if (state == State::Open) {
        socket.Raise("connecting", Value::MakeList());
        Request(socket);
    }
}

void SocketManager::Request(Socket& socket) {
    if (!socket.isWanted || socket.isRequested || state != State::Open) return;
    socket.isRequested = true;
    // The handshake may be older than this socket; what the headers say now goes with the request as well.
    Value facts = Value::MakeObject();
    for (const auto& [name, value] : options.headers ? options.headers() : headers) facts.Set(name, value);
    transport->Send(Packet(Kind::Connect, socket.name, WriteJson(facts)));
}

void SocketManager::Attempt() {
    const int number = ++connection;
    state = State::Opening;
    hasWarned = false;
    for (const auto& socket : WantedSockets())
        if (socket->isWanted) socket->Raise(socket->wasConnected ? "reconnecting" : "connecting", Value::MakeList());
    if (number != connection) return; // closed by a handler

    headers = options.headers ? options.headers() : std::map<std::string, std::string>();
    const auto report = [weak = weak_from_this(), number](auto call) {
        const auto self = weak.lock();
        if (self && self->connection == number) call(*self);
    };
    transport = SocketTransport::Open(
        url, headers, options.timeout,
        {[report] { report([](SocketManager& self) { self.OnOpened(); }); },
         [report](const std::string& text, SocketTransport::Clock::time_point arrived) { report([&](SocketManager& self) { self.OnMessage(text, arrived); }); },
         [report](const std::string& reason) { report([&](SocketManager& self) { self.OnClosed(reason); }); }});
}

void SocketManager::OnOpened() {
    state = State::Open;
    failedAttempts = 0;
    for (const auto& socket : WantedSockets()) Request(*socket);
}

void SocketManager::OnMessage(const std::string& text, SocketTransport::Clock::time_point arrived) {
    const ReadPacket packet(text);
    if (!packet.error.empty()) return Warn(packet.error);
    const auto found = sockets.find(packet.name);
    if (found == sockets.end() || !found->second->isRequested) return; // crossed with its disconnection
    const std::shared_ptr<Socket> socket = found->second;

    switch (packet.kind) {
    case Kind::Connect: OnConnected(*socket, packet.content); break;
    case Kind::Disconnect:
        socket->isWanted = false; // the server means it: it would only do so again
        socket->Lose("the server disconnected");
        CloseIfUnused();
        break;
    case Kind::Refusal:
        socket->isWanted = false;
        socket->Lose({});
        socket->Raise("connect_error", Value::List{packet.content["message"].ToText("the server refused")});
        CloseIfUnused();
        break;
    case Kind::Event: {
        SocketReply reply;
        if (packet.id >= 0) reply.target = std::make_shared<SocketReply::Target>(SocketReply::Target{socket, packet.id, connection});
        Value::List values(packet.content.Items().begin() + 1, packet.content.Items().end());
        if (socket->isConnected) socket->Raise(packet.content[0].ToText(), std::move(values), reply);
        break;
    }
    case Kind::Reply: {
        auto question = socket->unanswered.extract(packet.id);
        if (!question) break;
        socket->roundTripTime = std::chrono::duration<float>(arrived - question.mapped().sentAt).count();
        std::string error;
        const std::string source = socket->name + " reply to " + question.mapped().json.substr(0, question.mapped().json.find(','));
        if (const auto call = question.mapped().onReply(packet.content, {}, source, error)) call();
        else LogWarning("An answer of the server cannot be used: ", error);
        break;
    }
    }
}

void SocketManager::OnConnected(Socket& socket, const Value& facts) {
    if (socket.isConnected) return;
    const int number = connection;
    const bool isBack = socket.wasConnected;
    socket.isConnected = socket.wasConnected = true;
    socket.id = facts["sid"].ToText();
    for (Socket::Message& message : std::exchange(socket.waiting, {})) socket.SendNow(std::move(message), false);
    socket.Raise("connect", Value::MakeList());
    if (isBack && socket.isConnected && number == connection) socket.Raise("reconnect", Value::MakeList());
}

void SocketManager::OnClosed(const std::string& reason) {
    const bool wasOpen = state == State::Open;
    CloseTransport();
    state = State::Waiting;
    const int number = connection;
    for (const auto& socket : WantedSockets()) {
        if (wasOpen) socket->Lose(reason);
        else socket->Raise("connect_error", Value::List{reason});
    }
    if (number != connection) return;
    if (WantedSockets().empty() || !options.reconnection || failedAttempts >= options.reconnectionAttempts) {
        for (const auto& socket : WantedSockets()) socket->isWanted = false; // asking for it again starts afresh
        state = State::Closed;
        return;
    }
    Retry();
}

void SocketManager::Retry() {
    float delay = options.reconnectionDelay * std::exp2(float(std::min(failedAttempts++, 16)));
    delay *= 1 + std::clamp(options.randomizationFactor, 0.0f, 1.0f) * (2 * Chance() - 1);
    SocketTransport::CallAfter(std::min(delay, options.reconnectionDelayMax), [weak = weak_from_this(), number = connection] {
        const auto self = weak.lock();
        if (self && self->connection == number && self->state == State::Waiting) self->Attempt();
    });
}

void SocketManager::CloseIfUnused() {
    if (state == State::Closed || !WantedSockets().empty()) return;
    CloseTransport();
    state = State::Closed;
}

void SocketManager::CloseTransport() {
    ++connection;
    if (const auto closed = std::exchange(transport, nullptr)) closed->Close();
}

void SocketManager::Warn(const std::string& problem) {
    if (std::exchange(hasWarned, true)) return; // once for each connection
    LogWarning("A message of the socket server ", url, " cannot be read and is passed over: ", problem, ".");
}

} // namespace engine
