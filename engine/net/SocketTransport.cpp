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
#include <thread>

namespace engine {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using asio::ip::tcp;
using boost::system::system_error;

constexpr size_t largestMessage = 16 << 20;
constexpr size_t jammedBytes = 32 << 10;                        // waiting to be sent
constexpr std::chrono::seconds closeTime{3}, timeForAddress{3}; // of a server that has others too

std::chrono::milliseconds Milliseconds(double seconds) { return std::chrono::milliseconds(int64_t(seconds * 1000)); }

class Worker {
public:
    asio::io_context io;

    Worker() { OPENSSL_init_ssl(0, nullptr); } // so that it is cleaned up after the thread has ended
    void Start() {
        if (thread.joinable()) return;
        io.restart();
        thread = std::thread([this] {
            auto guard = asio::make_work_guard(io);
            io.run();
            guard.reset();
            io.restart();
            io.run_for(std::chrono::milliseconds(300)); // connections that are being closed say goodbye
        });
    }
    void Stop() {
        if (!thread.joinable()) return;
        io.stop();
        thread.join();
    }
    // Stays until the process ends: a connection that somebody still holds needs it to be destroyed.
    static Worker& Shared() {
        static Worker& worker = *std::make_unique<Worker>().release();
        static const struct AtExit {
            ~AtExit() { worker.Stop(); }
        } atExit;
        return worker;
    }

private:
    std::thread thread;
};

struct Address {
    std::string scheme, host, port, path;
    bool isSecure = false;

    std::string HostHeader() const {
        const std::string name = host.find(':') == std::string::npos ? host : "[" + host + "]";
        return port == (isSecure ? "443" : "80") ? name : name + ":" + port;
    }
};

bool ReadAddress(const std::string& url, Address& address) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), curl_url_cleanup);
    if (!parsed || curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME)) return false;
    const auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parsed.get(), which, &text, 0);
        const std::string copy = text ? text : "";
        curl_free(text);
        return copy;
    };
    address = {part(CURLUPART_SCHEME), part(CURLUPART_HOST), part(CURLUPART_PORT), part(CURLUPART_PATH)};
    address.isSecure = address.scheme == "https" || address.scheme == "wss";
    if (!address.isSecure && address.scheme != "http" && address.scheme != "ws") return false;
    if (address.host.starts_with('[')) address.host = address.host.substr(1, address.host.size() - 2);
    if (address.port.empty()) address.port = address.isSecure ? "443" : "80";
    if (address.path.size() < 2) address.path = "/socket.io/";
    if (!address.path.ends_with('/')) address.path += '/';
    return !address.host.empty();
}

// Headers hold what players type; a line break in one would start another.
bool IsSafeHeader(const std::string& name, const std::string& value) {
    const auto isNameCharacter = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; };
    const auto isValueCharacter = [](unsigned char c) { return (c >= 0x20 && c != 0x7f) || c == '\t'; };
    return !name.empty() && std::all_of(name.begin(), name.end(), isNameCharacter) && std::all_of(value.begin(), value.end(), isValueCharacter);
}

template <class Stream> class Connection final : public SocketTransport, public std::enable_shared_from_this<Connection<Stream>> {
public:
    template <class... Context> Connection(std::shared_ptr<asio::ssl::context> security, Listener listener, Context&... context)
        : security(std::move(security)), listener(std::move(listener)), resolver(Worker::Shared().io), watchdog(Worker::Shared().io),
          stream(Worker::Shared().io, context...) {}

    void Start(Address address, Headers headers, float timeout) {
        asio::co_spawn(
            Worker::Shared().io,
            [self = this->shared_from_this(), address = std::move(address), headers = std::move(headers), timeout]() -> asio::awaitable<void> {
                std::string reason;
                try {
                    self->ExpectWithin(Milliseconds(timeout), "the server does not answer");
                    co_await self->Connect(address, headers);
                    co_await self->Receive();
                } catch (const system_error& error) {
                    reason = error.code() == websocket::error::closed ? "the server closed the connection" : error.code().message();
                }
                self->Finish(reason);
            },
            asio::detached);
    }

    void Send(std::string message, bool isVolatile) override {
        asio::post(Worker::Shared().io, [self = this->shared_from_this(), message = std::move(message), isVolatile] {
            if (!isVolatile || self->queuedBytes < jammedBytes) self->Queue("4" + message);
        });
    }

    void Close() override {
        asio::post(Worker::Shared().io, [self = this->shared_from_this()] {
            if (self->isClosing) return;
            self->isClosing = true;
            if (!self->isOpen) return self->Finish({});
            self->ExpectWithin(closeTime, "");
            if (!self->isWriting) self->StartWriting();
        });
    }

private:
    const std::shared_ptr<asio::ssl::context> security; // outlives the stream
    const Listener listener;
    tcp::resolver resolver;
    asio::steady_timer watchdog;
    websocket::stream<Stream> stream;
    std::deque<std::string> queue;
    size_t queuedBytes = 0;
    std::chrono::milliseconds longestSilence{0}; // told by the server
    bool isOpen = false, isWriting = false, isClosing = false, isFinished = false;

    asio::awaitable<void> Connect(const Address& address, const Headers& headers) {
        const auto endpoints = co_await resolver.async_resolve(address.host, address.port, use_awaitable);
        beast::tcp_stream& line = beast::get_lowest_layer(stream);
        // On some lines an address leads nowhere without a word, mostly one of IPv6, while the next one answers.
        for (auto endpoint = endpoints.begin(); endpoint != endpoints.end(); ++endpoint) {
            const bool isLast = std::next(endpoint) == endpoints.end();
            if (!isLast) line.expires_after(timeForAddress);
            boost::system::error_code error;
            co_await line.async_connect(endpoint->endpoint(), asio::redirect_error(use_awaitable, error));
            if (!error) break;
            if (isLast || isFinished) throw system_error(error);
            line.close(); // a socket for IPv6 reaches no address of IPv4
            line.expires_never();
        }
        line.expires_never();
        line.socket().set_option(tcp::no_delay(true));
        if constexpr (!std::is_same_v<Stream, beast::tcp_stream>) {
            auto& secure = stream.next_layer();
            SSL_set_tlsext_host_name(secure.native_handle(), address.host.c_str());
            secure.set_verify_mode(asio::ssl::verify_peer);
            secure.set_verify_callback(asio::ssl::host_name_verification(address.host));
            co_await secure.async_handshake(asio::ssl::stream_base::client, use_awaitable);
        }
        stream.read_message_max(largestMessage);
        stream.set_option(websocket::stream_base::decorator([&headers](websocket::request_type& request) {
            for (const auto& [name, value] : headers) request.set(name, value);
        }));
        co_await stream.async_handshake(address.HostHeader(), address.path + "?EIO=4&transport=websocket", use_awaitable);
    }

    asio::awaitable<void> Receive() {
        while (true) {
            beast::flat_buffer buffer;
            co_await stream.async_read(buffer, use_awaitable);
            const std::string message = beast::buffers_to_string(buffer.data());
            if (!stream.got_text() || message.empty()) continue; // the game's servers send no binary data
            if (!isOpen && message[0] != '0') co_return Finish("this is no Socket.IO server");
            switch (message[0]) {
            case '0':
                if (!isOpen && !Open(message.substr(1))) co_return Finish("this is no Socket.IO server of a known version");
                break;
            case '1': co_return Finish("the server closed the connection");
            case '2':
                // Only the heartbeat counts: it is what the server has promised, whatever else still trickles in.
                if (isOpen && !isClosing) ExpectWithin(longestSilence, "the server has gone silent");
                Queue("3" + message.substr(1));
                break;
            case '4': Tell([message = message.substr(1), now = Clock::now()](const Listener& to) { to.message(message, now); }); break;
            }
        }
    }

    bool Open(const std::string& greeting) {
        const Value facts = ParseJson(greeting).value;
        const double silence = facts["pingInterval"].ToDouble() + facts["pingTimeout"].ToDouble(); // milliseconds
        if (!facts.Has("sid") || silence <= 0) return false;
        longestSilence = Milliseconds(std::min(silence, 3600e3) / 1000);
        isOpen = true;
        ExpectWithin(longestSilence, "the server has gone silent");
        Tell([](const Listener& to) { to.opened(); });
        return true;
    }

    void Queue(std::string message) {
        if (isFinished || isClosing) return;
        queuedBytes += message.size();
        queue.push_back(std::move(message));
        if (!isWriting) StartWriting();
    }

    void StartWriting() {
        isWriting = true;
        asio::co_spawn(
            Worker::Shared().io,
            [self = this->shared_from_this()]() -> asio::awaitable<void> {
                try {
                    while (!self->queue.empty()) {
                        co_await self->stream.async_write(asio::buffer(self->queue.front()), use_awaitable);
                        self->queuedBytes -= self->queue.front().size();
                        self->queue.pop_front();
                    }
                    if (self->isClosing) co_await self->stream.async_close(websocket::close_code::normal, use_awaitable);
                } catch (const system_error&) {
                    // Reading fails too, and tells.
                }
                self->isWriting = false;
            },
            asio::detached);
    }

    // Ends the connection unless this is called again in time.
    void ExpectWithin(std::chrono::milliseconds time, const std::string& reason) {
        watchdog.expires_after(time);
        watchdog.async_wait([self = this->shared_from_this(), reason](const boost::system::error_code& error) {
            if (!error && self->watchdog.expiry() <= std::chrono::steady_clock::now()) self->Finish(reason);
        });
    }

    void Finish(const std::string& reason) {
        if (isFinished) return;
        isFinished = true;
        Tell([reason](const Listener& to) { to.closed(reason); });
        watchdog.cancel();
        resolver.cancel();
        beast::get_lowest_layer(stream).close();
    }

    template <class Call> void Tell(Call call) {
        if (!isClosing) MainThread::Post([self = this->shared_from_this(), call = std::move(call)] { call(self->listener); });
    }
};

template <class Stream, class... Context> std::shared_ptr<SocketTransport> StartConnection(const Address& address, const SocketTransport::Headers& headers,
                                                                                           float timeout, SocketTransport::Listener listener,
                                                                                           std::shared_ptr<asio::ssl::context> security, Context&... context) {
    Worker::Shared().Start();
    const auto connection = std::make_shared<Connection<Stream>>(std::move(security), std::move(listener), context...);
    connection->Start(address, headers, timeout);
    return connection;
}

} // namespace

std::shared_ptr<SocketTransport> SocketTransport::Open(const std::string& url, const Headers& headers, float timeout, Listener listener) {
    Address address;
    if (!ReadAddress(url, address)) {
        MainThread::Post([listener] { listener.closed("the address cannot be used"); });
        return nullptr;
    }
    Headers safeHeaders;
    for (const auto& [name, value] : headers) {
        if (IsSafeHeader(name, value)) safeHeaders[name] = value;
        else LogWarning("The header \"", name, "\" for ", address.host, " holds characters that cannot be sent, and is left out.");
    }
    if (!address.isSecure) return StartConnection<beast::tcp_stream>(address, safeHeaders, timeout, std::move(listener), nullptr);
    const auto security = std::make_shared<asio::ssl::context>(asio::ssl::context::tls_client);
    security->set_default_verify_paths();
    security->set_options(asio::ssl::context::no_tlsv1 | asio::ssl::context::no_tlsv1_1);
    return StartConnection<beast::ssl_stream<beast::tcp_stream>>(address, safeHeaders, timeout, std::move(listener), security, *security);
}

void SocketTransport::Stop() { Worker::Shared().Stop(); }

void SocketTransport::CallAfter(float seconds, std::function<void()> action) {
    const auto timer = std::make_shared<asio::steady_timer>(Worker::Shared().io, Milliseconds(seconds));
    timer->async_wait([timer, action = std::move(action)](const boost::system::error_code& error) {
        if (!error) MainThread::Post(action);
    });
}

} // namespace engine
