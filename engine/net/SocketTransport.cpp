#include "engine/net/SocketTransport.h"

#include "engine/data/Log.h"
#include "engine/data/Value.h"
#include "engine/time/MainThread.h"

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <curl/curl.h>

#include <algorithm>
#include <deque>
#include <optional>
#include <thread>

namespace engine {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using asio::ip::tcp;
using boost::system::system_error;

constexpr size_t maxMessageBytes = 16 << 20;      // a longer message from the server ends the connection
constexpr size_t maxVolatileQueue = 32 << 10;     // bytes; while more are waiting to be sent, volatile messages are dropped
constexpr std::chrono::seconds closeTimeout{3};   // for sending the last messages and closing the connection
constexpr std::chrono::seconds addressTimeout{3}; // for trying one address of a server before trying the next one

std::chrono::milliseconds ToMilliseconds(double seconds) { return std::chrono::milliseconds(int64_t(seconds * 1000)); }

// ---- the network thread ----

class Worker {
public:
    asio::io_context io;

    // When the program ends, OpenSSL must not clean up before this thread has ended. Clean-up happens in reverse order, so initialise OpenSSL now,
    // before `Shared` creates its StopAtExit object.
    Worker() { OPENSSL_init_ssl(0, nullptr); }

    void Start() {
        if (thread.joinable()) return;
        io.restart();
        thread = std::thread([this] { Run(); });
    }
    void Stop() {
        if (!thread.joinable()) return;
        io.stop();
        thread.join();
    }

    // The worker is never destroyed: connections use it in their destructors, and some of them may exist until the process ends.
    static Worker& Shared() {
        static Worker& worker = *std::make_unique<Worker>().release();
        static const struct StopAtExit {
            ~StopAtExit() { worker.Stop(); }
        } stopAtExit;
        return worker;
    }

private:
    void Run() {
        auto workGuard = asio::make_work_guard(io); // without it, `run` would return as soon as there is nothing to do
        io.run();
        workGuard.reset();
        // `Stop` was called. Give connections a moment to tell their servers that they are closing.
        io.restart();
        io.run_for(std::chrono::milliseconds(300));
    }

    std::thread thread;
};

// ---- URLs and headers ----

struct Address {
    std::string scheme, host, port, path;
    bool isSecure = false;

    std::string HostHeader() const {
        const bool isIpv6 = host.find(':') != std::string::npos;
        const std::string name = isIpv6 ? "[" + host + "]" : host;
        const bool isDefaultPort = port == (isSecure ? "443" : "80");
        return isDefaultPort ? name : name + ":" + port;
    }
};

// Returns an empty text if the URL doesn't have this part.
std::string GetUrlPart(CURLU* url, CURLUPart part) {
    char* curlText = nullptr;
    curl_url_get(url, part, &curlText, 0);
    const std::string text = curlText ? curlText : "";
    curl_free(curlText);
    return text;
}

// Returns null if the URL is not valid.
std::optional<Address> ParseAddress(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsedUrl(curl_url(), curl_url_cleanup);
    const bool isValid = parsedUrl && curl_url_set(parsedUrl.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) == CURLUE_OK;
    if (!isValid) return {};

    Address address;
    address.scheme = GetUrlPart(parsedUrl.get(), CURLUPART_SCHEME);
    address.host = GetUrlPart(parsedUrl.get(), CURLUPART_HOST);
    address.port = GetUrlPart(parsedUrl.get(), CURLUPART_PORT);
    address.path = GetUrlPart(parsedUrl.get(), CURLUPART_PATH);
    address.isSecure = address.scheme == "https" || address.scheme == "wss";
    const bool isSupported = address.isSecure || address.scheme == "http" || address.scheme == "ws";
    if (!isSupported) return {};

    const bool isIpv6 = address.host.starts_with('[');
    if (isIpv6) address.host = address.host.substr(1, address.host.size() - 2);
    if (address.host.empty()) return {};
    if (address.port.empty()) address.port = address.isSecure ? "443" : "80";
    const bool hasPath = address.path.size() > 1; // more than "/"
    if (!hasPath) address.path = "/socket.io/";
    if (!address.path.ends_with('/')) address.path += '/';
    return address;
}

// Returns false for characters that could add further headers, such as line breaks. Some headers contain text that players have typed.
bool IsSafeHeader(const std::string& name, const std::string& value) {
    const auto isNameCharacter = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; };
    const auto isValueCharacter = [](unsigned char c) { return (c >= 0x20 && c != 0x7f) || c == '\t'; };
    return !name.empty() && std::all_of(name.begin(), name.end(), isNameCharacter) && std::all_of(value.begin(), value.end(), isValueCharacter);
}

// ---- one connection ----

// The first character of each message.
enum class MessageType : char { Open = '0', Close = '1', Ping = '2', Pong = '3', Message = '4' };

std::string EncodeMessage(MessageType type, const std::string& content) { return char(type) + content; }

// `Stream` is a plain or an encrypted TCP stream. Everything except the public functions runs on the network thread.
template <class Stream> class Connection final : public SocketTransport, public std::enable_shared_from_this<Connection<Stream>> {
public:
    // For an encrypted stream, pass the SSL context twice: as a pointer, which keeps it alive, and as a reference for the stream's constructor.
    // For a plain stream, pass null and no further arguments.
    template <class... StreamArguments> Connection(std::shared_ptr<asio::ssl::context> sslContext, Listener listener, StreamArguments&... streamArguments)
        : sslContext(std::move(sslContext)), listener(std::move(listener)), resolver(Worker::Shared().io), watchdog(Worker::Shared().io),
          stream(Worker::Shared().io, streamArguments...) {}

    void Start(const Address& address, const Headers& headers, float timeout) {
        const auto run = [self = this->shared_from_this(), address, headers, timeout] { return self->Run(address, headers, timeout); };
        asio::co_spawn(Worker::Shared().io, run, asio::detached);
    }

    void Send(std::string message) override {
        asio::post(Worker::Shared().io, [self = this->shared_from_this(), message = std::move(message)] { self->QueueMessage(MessageType::Message, message); });
    }

    void SendVolatile(std::string message) override {
        asio::post(Worker::Shared().io, [self = this->shared_from_this(), message = std::move(message)] {
            if (self->queuedBytes < maxVolatileQueue) self->QueueMessage(MessageType::Message, message);
        });
    }

    void Close() override {
        asio::post(Worker::Shared().io, [self = this->shared_from_this()] { self->BeginClosing(); });
    }

private:
    const std::shared_ptr<asio::ssl::context> sslContext; // null if not encrypted; declared before the stream, so that it is destroyed later
    const Listener listener;
    tcp::resolver resolver;
    asio::steady_timer watchdog; // ends the connection if something takes too long
    websocket::stream<Stream> stream;
    std::deque<std::string> queue; // messages that are not completely sent yet
    size_t queuedBytes = 0;
    std::chrono::milliseconds pingTimeout{0}; // the server promises to send a ping within this time
    bool isOpen = false;                      // true after the server has sent its Socket.IO greeting
    bool isWriting = false;
    bool isClosing = false; // `Close` was called
    bool isFinished = false;

    asio::awaitable<void> Run(Address address, Headers headers, float timeout) {
        std::string reason;
        try {
            RestartWatchdog(ToMilliseconds(timeout), "the server does not answer");
            co_await ConnectToServer(address);
            co_await OpenWebsocket(address, headers);
            co_await ReceiveMessages();
        } catch (const system_error& error) {
            reason = error.code() == websocket::error::closed ? "the server closed the connection" : error.code().message();
        }
        Finish(reason);
    }

    // ---- connecting ----

    asio::awaitable<void> ConnectToServer(const Address& address) {
        const auto endpoints = co_await resolver.async_resolve(address.host, address.port, use_awaitable);
        beast::tcp_stream& tcpStream = beast::get_lowest_layer(stream);
        // A server can have several addresses. In some networks, one of them never answers, mostly an IPv6 address. So only wait for a short time
        // before trying the next one.
        for (auto endpoint = endpoints.begin(); endpoint != endpoints.end(); ++endpoint) {
            const bool isLast = std::next(endpoint) == endpoints.end();
            if (!isLast) tcpStream.expires_after(addressTimeout);
            boost::system::error_code error;
            co_await tcpStream.async_connect(endpoint->endpoint(), asio::redirect_error(use_awaitable, error));
            if (!error) break;
            if (isLast || isFinished) throw system_error(error);
            tcpStream.close(); // a socket that was opened for IPv6 can't connect to an IPv4 address
            tcpStream.expires_never();
        }
        tcpStream.expires_never();
        tcpStream.socket().set_option(tcp::no_delay(true));
    }

    asio::awaitable<void> OpenWebsocket(const Address& address, const Headers& headers) {
        if constexpr (!std::is_same_v<Stream, beast::tcp_stream>) {
            auto& encryptedStream = stream.next_layer();
            SSL_set_tlsext_host_name(encryptedStream.native_handle(), address.host.c_str());
            encryptedStream.set_verify_mode(asio::ssl::verify_peer);
            encryptedStream.set_verify_callback(asio::ssl::host_name_verification(address.host));
            co_await encryptedStream.async_handshake(asio::ssl::stream_base::client, use_awaitable);
        }
        stream.read_message_max(maxMessageBytes);
        stream.set_option(websocket::stream_base::decorator([&headers](websocket::request_type& request) {
            for (const auto& [name, value] : headers) request.set(name, value);
        }));
        co_await stream.async_handshake(address.HostHeader(), address.path + "?EIO=4&transport=websocket", use_awaitable);
    }

    // ---- receiving ----

    asio::awaitable<void> ReceiveMessages() {
        while (!isFinished) {
            beast::flat_buffer buffer;
            co_await stream.async_read(buffer, use_awaitable);
            const std::string message = beast::buffers_to_string(buffer.data());
            const bool isText = stream.got_text() && !message.empty(); // the game's servers don't send binary data
            if (isText) OnMessage(MessageType(message[0]), message.substr(1));
        }
    }

    void OnMessage(MessageType type, const std::string& content) {
        if (!isOpen) {
            if (type != MessageType::Open) Finish("this is no Socket.IO server");
            else if (!AcceptGreeting(content)) Finish("this is no Socket.IO server of a known version");
            return;
        }
        switch (type) {
        case MessageType::Close: Finish("the server closed the connection"); break;
        case MessageType::Ping:
            // Other messages don't restart the watchdog: if the server sends them but no pings, something is wrong with it.
            if (!isClosing) RestartWatchdog(pingTimeout, "the server has gone silent");
            QueueMessage(MessageType::Pong, content);
            break;
        case MessageType::Message: ForwardToListener(content); break;
        default: break;
        }
    }

    void ForwardToListener(const std::string& content) {
        const Clock::time_point arrivedAt = Clock::now();
        NotifyListener([content, arrivedAt](const Listener& target) { target.onMessage(content, arrivedAt); });
    }

    // Opens the connection if this is the first message of a Socket.IO server. Otherwise returns false.
    bool AcceptGreeting(const std::string& json) {
        const Value greeting = ParseJson(json).value;
        const double serverTimeout = greeting["pingInterval"].ToDouble() + greeting["pingTimeout"].ToDouble(); // ms
        if (!greeting.Has("sid") || serverTimeout <= 0) return false;
        constexpr double maxTimeout = 3600e3; // ms
        pingTimeout = ToMilliseconds(std::min(serverTimeout, maxTimeout) / 1000);
        isOpen = true;
        RestartWatchdog(pingTimeout, "the server has gone silent");
        NotifyListener([](const Listener& target) { target.onOpened(); });
        return true;
    }

    // ---- sending ----

    void QueueMessage(MessageType type, const std::string& content) {
        if (isFinished || isClosing) return;
        queue.push_back(EncodeMessage(type, content));
        queuedBytes += queue.back().size();
        if (!isWriting) StartWriting();
    }

    void StartWriting() {
        isWriting = true;
        const auto write = [self = this->shared_from_this()] { return self->WriteQueue(); };
        asio::co_spawn(Worker::Shared().io, write, asio::detached);
    }

    // Sends all messages in the queue, also those that are added meanwhile. Then closes the connection if `Close` was called.
    asio::awaitable<void> WriteQueue() {
        try {
            while (!queue.empty()) {
                co_await stream.async_write(asio::buffer(queue.front()), use_awaitable);
                queuedBytes -= queue.front().size();
                queue.pop_front();
            }
            if (isClosing) co_await stream.async_close(websocket::close_code::normal, use_awaitable);
        } catch (const system_error&) {
            // `Run` reports the error: reading from the connection fails, too.
        }
        isWriting = false;
    }

    // ---- closing ----

    void BeginClosing() {
        if (isClosing) return;
        isClosing = true;
        if (!isOpen) {
            Finish({});
            return;
        }
        RestartWatchdog(closeTimeout, {});
        // `WriteQueue` closes the connection when all messages are sent. Start it if it isn't running.
        if (!isWriting) StartWriting();
    }

    // Ends the connection after this time, unless `RestartWatchdog` is called again before.
    void RestartWatchdog(std::chrono::milliseconds time, const std::string& reason) {
        watchdog.expires_after(time);
        watchdog.async_wait([self = this->shared_from_this(), reason](const boost::system::error_code& error) {
            // If the watchdog was restarted at the last moment, this function can still be called for the old time.
            const bool hasExpired = !error && self->watchdog.expiry() <= std::chrono::steady_clock::now();
            if (hasExpired) self->Finish(reason);
        });
    }

    void Finish(const std::string& reason) {
        if (isFinished) return;
        isFinished = true;
        NotifyListener([reason](const Listener& target) { target.onClosed(reason); });
        watchdog.cancel();
        resolver.cancel();
        beast::get_lowest_layer(stream).close();
    }

    // Calls one of the listener's functions on the main thread. Does nothing after `Close`.
    template <class Notification> void NotifyListener(Notification notify) {
        if (!isClosing) MainThread::Post([self = this->shared_from_this(), notify = std::move(notify)] { notify(self->listener); });
    }
};

} // namespace

std::shared_ptr<SocketTransport> SocketTransport::Open(const std::string& url, const Headers& headers, float timeout, Listener listener) {
    const std::optional<Address> address = ParseAddress(url);
    if (!address) {
        MainThread::Post([listener] { listener.onClosed("the address cannot be used"); });
        return nullptr;
    }
    Headers safeHeaders;
    for (const auto& [name, value] : headers) {
        if (IsSafeHeader(name, value)) safeHeaders[name] = value;
        else LogWarning("The header \"", name, "\" for ", address->host, " holds characters that cannot be sent, and is left out.");
    }

    Worker::Shared().Start();
    if (!address->isSecure) {
        const auto connection = std::make_shared<Connection<beast::tcp_stream>>(nullptr, std::move(listener));
        connection->Start(*address, safeHeaders, timeout);
        return connection;
    }
    const auto sslContext = std::make_shared<asio::ssl::context>(asio::ssl::context::tls_client);
    sslContext->set_default_verify_paths();
    sslContext->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1);
    const auto connection = std::make_shared<Connection<beast::ssl_stream<beast::tcp_stream>>>(sslContext, std::move(listener), *sslContext);
    connection->Start(*address, safeHeaders, timeout);
    return connection;
}

void SocketTransport::Stop() { Worker::Shared().Stop(); }

void SocketTransport::CallAfter(float seconds, std::function<void()> action) {
    const auto timer = std::make_shared<asio::steady_timer>(Worker::Shared().io, ToMilliseconds(seconds));
    // The callback keeps the timer alive. Without this reference, the timer would be destroyed immediately and never expire.
    timer->async_wait([timer, action = std::move(action)](const boost::system::error_code& error) {
        if (!error) MainThread::Post(action);
    });
}

} // namespace engine
