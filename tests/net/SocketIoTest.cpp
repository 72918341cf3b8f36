#include "engine/net/SocketIo.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <csignal>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace engine {

namespace {

// Records that SocketIoServer.mjs sends.
struct Sum {
    std::string name;
    float value = 0;
    void Describe(Fields& fields) { fields("n", name)("v", value); }
};
struct Match {
    int count = 0;
    void Describe(Fields& fields) { fields("c", count); }
};
struct ServerError {
    std::string message, data;
    void Describe(Fields& fields) { fields("message", message)("data", data); }
};

} // namespace

// Connects to SocketIoServer.mjs, which uses the official Socket.IO library.
class SocketIoTest : public TestWorld {
public:
    SocketOptions options;
    std::vector<std::string> events; // the connection events of all recorded sockets, for example "/race connect"

    SocketIoTest() {
        options.reconnectionDelay = 0.05f;
        options.reconnectionDelayMax = 0.1f;
        options.timeout = 5;
    }
    ~SocketIoTest() override { StopServer(); }

    // Starts the server on a free port, or on the same port as before.
    void StartServer(const std::vector<std::string>& keyAndCertificate = {}) {
        std::vector<std::string> arguments{"node", "tests/net/SocketIoServer.mjs", port};
        arguments.insert(arguments.end(), keyAndCertificate.begin(), keyAndCertificate.end());
        const ServerProcess server = StartServerProcess(arguments);
        serverProcess = server.id;
        port = server.firstLine;
        ASSERT_FALSE(port.empty());
    }
    void StopServer() {
        if (serverProcess <= 0) return;
        kill(serverProcess, SIGKILL);
        waitpid(serverProcess, nullptr, 0);
        serverProcess = 0;
    }
    std::string Url(const std::string& scheme = "http") const { return scheme + "://127.0.0.1:" + port; }

    // From now on, adds the socket's connection events to `events`.
    void RecordEvents(Socket& socket) {
        for (const char* name : {"connecting", "connect", "reconnecting", "reconnect", "disconnect", "connect_error"})
            socket.On(name, [this, event = socket.name + " " + name] { events.push_back(event); });
    }
    bool WaitForEvent(const std::string& event) {
        return StepUntil([&] { return std::find(events.begin(), events.end(), event) != events.end(); });
    }

private:
    std::string port = "0"; // 0: any free port
    int serverProcess = 0;  // process ID; 0 while the server is stopped
};

TEST_F(SocketIoTest, ServerRepliesToTheClient) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    const auto friends = manager->GetSocket("/friends");
    EXPECT_EQ(manager->GetSocket("/race"), race);

    // There is no connection yet. A volatile event is dropped in this case, and a normal one is sent later.
    bool wasVolatileEventSent = false;
    race->EmitVolatile("lt", {100}, [&](int) { wasVolatileEventSent = true; });
    Sum sum;
    race->Emit("sum", {1, 2.5f, 3}, [&](const Sum& reply) { sum = reply; });

    // When the friends socket is connected, the server sends "register". Then a volatile event can be sent, too.
    bool isFriend = false;
    const auto onFriendReply = [&](bool reply) { isFriend = reply; };
    friends->On("register", [&](int state) { friends->EmitVolatile("request", {state}, onFriendReply); });

    ASSERT_TRUE(StepUntil([&] { return isFriend && sum.value > 0; }));
    EXPECT_EQ(sum.name, "sum");
    EXPECT_EQ(sum.value, 1 + 2.5f + 3);
    EXPECT_FALSE(wasVolatileEventSent);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(SocketIoTest, ClientRepliesToTheServer) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");

    // After "ask", the server sends "rg" with the values "player", {"c": 2} and 5.
    std::string receivedId;
    race->Once("rg", [&](const std::string& id, const Match& match, int interval, const SocketReply& reply) {
        receivedId = id;
        reply(match.count, WriteRecord(interval));
        reply(0); // only the first reply is sent
    });
    // The server also sends "never". This handler doesn't reply to it.
    race->On("never", [](int, const SocketReply&) {});
    // The server returns each reply in the event "answer".
    std::vector<int> returnedReply;
    race->On("answer", [&](std::vector<int> values) { returnedReply = values; });

    race->Emit("ask");
    ASSERT_TRUE(StepUntil([&] { return !returnedReply.empty(); }));
    EXPECT_EQ(receivedId, "player");
    EXPECT_EQ(returnedReply, (std::vector<int>{2, 5}));
    EXPECT_TRUE(complaints.empty());
}

TEST_F(SocketIoTest, LongFrameNeitherDisconnectsNorChangesTheRoundTripTime) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    RecordEvents(*race);
    ASSERT_TRUE(WaitForEvent("/race connect"));
    events.clear();

    constexpr float frameDuration = 3; // seconds; longer than the server's ping timeout
    int reply = 0;
    race->Emit("lt", {1}, [&](int value) { reply = value; }); // the server replies with the next number
    std::this_thread::sleep_for(std::chrono::duration<float>(frameDuration));
    ASSERT_TRUE(StepUntil([&] { return reply == 2; }));

    EXPECT_TRUE(events.empty());
    EXPECT_GT(race->RoundTripTime(), 0);
    EXPECT_LT(race->RoundTripTime(), frameDuration - 0.1f);
}

TEST_F(SocketIoTest, HandlerIsOnlyCalledIfTheValuesFitItsParameters) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("race");
    std::vector<std::string> receivedErrors;
    race->On("error", [&](const ServerError& error) { receivedErrors.push_back(error.data); });
    race->On("error", [&](const std::string& text) { receivedErrors.push_back(text); });
    race->On("error", [&](int) { receivedErrors.push_back("wrong"); });

    race->Emit("fail"); // the server sends two errors: a record with the data "closed", and the text "plain"
    ASSERT_TRUE(StepUntil([&] { return receivedErrors.size() == 2; }));
    EXPECT_EQ(receivedErrors, (std::vector<std::string>{"closed", "plain"}));
    EXPECT_TRUE(complaints.empty());
}

TEST_F(SocketIoTest, NoHandlerIsCalledAfterTheSocketWasDisconnected) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    ASSERT_TRUE(StepUntil([&] { return race->IsConnected(); }));

    // Both handlers are for the same event. The first one disconnects the socket.
    race->On("error", [&](const ServerError&) {
        race->Off();
        race->Disconnect();
    });
    bool wasSecondHandlerCalled = false;
    race->On("error", [&](const Value&) { wasSecondHandlerCalled = true; });

    race->Emit("fail");
    ASSERT_TRUE(StepUntil([&] { return !race->IsConnected(); }));
    Step(20); // enough for events that are still on their way
    EXPECT_FALSE(wasSecondHandlerCalled);
}

TEST_F(SocketIoTest, ReconnectsAndThenSendsTheEventsThatWereWaiting) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    const auto friends = manager->GetSocket("/friends");
    RecordEvents(*race);
    RecordEvents(*friends);
    ASSERT_TRUE(WaitForEvent("/race connect") && WaitForEvent("/friends connect"));
    EXPECT_EQ(events, (std::vector<std::string>{"/friends connecting", "/race connecting", "/friends connect", "/race connect"}));

    // While there is no connection, normal events wait and volatile events are dropped.
    events.clear();
    StopServer();
    ASSERT_TRUE(WaitForEvent("/race connect_error"));
    for (const char* note : {"1", "2", "3"}) race->Emit("note", {note});
    race->EmitVolatile("note", {"dropped"});
    race->On("reconnect", [&] { race->Emit("note", {"4"}); });
    StartServer();
    ASSERT_TRUE(WaitForEvent("/race reconnect") && WaitForEvent("/friends reconnect"));
    EXPECT_EQ(events[0], "/friends disconnect");
    EXPECT_EQ(events[1], "/race disconnect");
    EXPECT_EQ(events[2], "/friends reconnecting");

    std::vector<std::string> receivedNotes;
    race->Emit("notes", {}, [&](std::vector<std::string> notes) { receivedNotes = notes; });
    ASSERT_TRUE(StepUntil([&] { return !receivedNotes.empty(); }));
    EXPECT_EQ(receivedNotes, (std::vector<std::string>{"1", "2", "3", "4"}));
}

TEST_F(SocketIoTest, HeadersCanChangeBeforeTheClientReconnects) {
    StartServer();
    std::map<std::string, std::string> headers{{"event_id", "7"}, {"split", "a\r\nb: c"}}; // a line break must not add a header
    options.headers = [&] { return headers; };
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    RecordEvents(*race);
    ASSERT_TRUE(WaitForEvent("/race connect"));

    StopServer();
    ASSERT_TRUE(WaitForEvent("/race connect_error"));
    race->On("reconnecting", [&] { headers["event_id"] = "8"; }); // this event is raised before the headers are read
    StartServer();
    ASSERT_TRUE(WaitForEvent("/race reconnect"));

    // The headers are sent twice: when the client connects to the server, and when it connects to a namespace.
    std::string eventIdOfConnection, eventIdOfNamespace;
    race->Emit("headers", {}, [&](std::string connectionHeader, std::string namespaceHeader) {
        eventIdOfConnection = connectionHeader;
        eventIdOfNamespace = namespaceHeader;
    });
    ASSERT_TRUE(StepUntil([&] { return !eventIdOfConnection.empty(); }));
    EXPECT_EQ(eventIdOfConnection, "8");
    EXPECT_EQ(eventIdOfNamespace, "8");
}

TEST_F(SocketIoTest, RefreshHeadersReconnectsOnlyIfTheHeadersAreNew) {
    StartServer();
    std::map<std::string, std::string> headers;
    options.headers = [&] { return headers; };
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto friends = manager->GetSocket("/friends");
    RecordEvents(*friends);
    ASSERT_TRUE(WaitForEvent("/friends connect"));

    const struct {
        const char* eventId;
        bool shouldReconnect;
    } refreshes[] = {{"7", true}, {"8", true}, {"8", false}};
    for (const auto& [eventId, shouldReconnect] : refreshes) {
        headers["event_id"] = eventId;
        events.clear();

        manager->RefreshHeaders();
        const auto race = manager->GetSocket("/race");
        std::string receivedEventId;
        race->Emit("headers", {}, [&](std::string connectionHeader) { receivedEventId = connectionHeader; });
        ASSERT_TRUE(StepUntil([&] { return !receivedEventId.empty() && friends->IsConnected(); }));
        EXPECT_EQ(receivedEventId, eventId);
        const bool hasReconnected = !events.empty();
        EXPECT_EQ(hasReconnected, shouldReconnect) << eventId;

        // Wait until the server knows that the race is disconnected. If the client connected to the race again before that, the server would close
        // the whole connection.
        race->Disconnect();
        bool hasReplied = false;
        friends->Emit("request", {1}, [&](bool) { hasReplied = true; });
        ASSERT_TRUE(StepUntil([&] { return hasReplied; }));
    }
}

TEST_F(SocketIoTest, ConnectionWithoutPingsIsClosed) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    RecordEvents(*race);
    int ticks = 0;
    race->On("tick", [&] { ++ticks; });
    race->Emit("trickle"); // from now on, the server sends ticks but no pings
    ASSERT_TRUE(StepUntil([&] { return ticks > 2; }));
    EXPECT_TRUE(StepUntil([&] { return !race->IsConnected(); }));
}

TEST_F(SocketIoTest, NamespacesConnectAndDisconnectIndependently) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    const auto friends = manager->GetSocket("/friends");
    const auto closed = manager->GetSocket("/closed"); // the server refuses this namespace
    RecordEvents(*race);
    RecordEvents(*friends);
    RecordEvents(*closed);
    ASSERT_TRUE(WaitForEvent("/race connect") && WaitForEvent("/friends connect") && WaitForEvent("/closed connect_error"));

    // The server disconnects only the race.
    race->Emit("leave");
    events.clear();
    ASSERT_TRUE(WaitForEvent("/race disconnect"));
    Step(20); // enough for other events, which would be an error
    EXPECT_EQ(events, std::vector<std::string>{"/race disconnect"});
    EXPECT_TRUE(friends->IsConnected());

    // Without autoConnect, GetSocket doesn't connect the race again.
    options.autoConnect = false;
    manager->SetOptions(options);
    manager->GetSocket("/race");
    Step(20); // enough to connect
    EXPECT_FALSE(race->IsConnected());

    manager->Close();
    EXPECT_EQ(events.back(), "/friends disconnect");
}

TEST_F(SocketIoTest, EventsAfterDisconnectAreDroppedEvenIfTheSocketReconnects) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    const auto friends = manager->GetSocket("/friends"); // keeps the connection to the server open
    ASSERT_TRUE(StepUntil([&] { return race->IsConnected() && friends->IsConnected(); }));

    race->Disconnect();
    race->Emit("note", {"dropped"});
    ASSERT_EQ(manager->GetSocket("/race"), race); // connects the socket again

    std::optional<size_t> noteCount; // number of notes that the server has received
    race->Emit("notes", {}, [&](const Value& notes) { noteCount = notes.Size(); });
    ASSERT_TRUE(StepUntil([&] { return noteCount.has_value(); }));
    EXPECT_EQ(noteCount, 0u);
}

TEST_F(SocketIoTest, SurvivesInvalidAndTooLargeMessages) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    RecordEvents(*race);
    std::string latestText;
    race->On("after", [&](std::string text) { latestText = text; });
    race->Emit("garble"); // the server sends many invalid messages, and then a valid one
    ASSERT_TRUE(StepUntil([&] { return latestText == "all is well"; }));
    EXPECT_EQ(complaints.size(), 1u); // only the first invalid message is logged

    race->Emit("flood"); // the server sends a message that is too large
    ASSERT_TRUE(WaitForEvent("/race reconnect"));
    EXPECT_EQ(latestText, "all is well");
}

TEST_F(SocketIoTest, ConnectsOnlyToServersWithATrustedCertificate) {
    const std::string key = Files::DataFolder() + "/key.pem";
    const std::string certificate = Files::DataFolder() + "/certificate.pem";
    const std::string makeCertificate = "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=test -addext subjectAltName=IP:127.0.0.1";
    const std::string outputFiles = " -keyout " + key + " -out " + certificate;
    ASSERT_EQ(std::system((makeCertificate + outputFiles + " 2>/dev/null").c_str()), 0);
    StartServer({key, certificate});

    const auto manager = std::make_shared<SocketManager>(Url("https"), options);
    const auto race = manager->GetSocket("/race");
    std::string error;
    race->On("connect_error", [&](std::string reason) { error = reason; });
    ASSERT_TRUE(StepUntil([&] { return !error.empty(); }));
    EXPECT_TRUE(error.starts_with("certificate verify failed")) << error; // newer versions of OpenSSL add "(SSL routines)"

    // The client tries again by itself. Now it trusts the certificate.
    setenv("SSL_CERT_FILE", certificate.c_str(), 1);
    EXPECT_TRUE(StepUntil([&] { return race->IsConnected(); }));
    unsetenv("SSL_CERT_FILE");
}

TEST_F(SocketIoTest, EventsThatArriveWhileTheAppStopsAreDropped) {
    StartServer();
    auto manager = std::make_shared<SocketManager>(Url(), options);
    auto race = manager->GetSocket("/race");
    ASSERT_TRUE(StepUntil([&] { return race->IsConnected(); }));

    bool wasHandlerCalled = false;
    race->On("rg", [&](const Value&) { wasHandlerCalled = true; });
    race->Emit("ask");
    std::this_thread::sleep_for(std::chrono::milliseconds(200)); // the event arrives, but is only handled in the next frame
    App::Stop();
    Step();
    EXPECT_FALSE(wasHandlerCalled);
    race.reset();
    manager.reset();

    // Sockets can be used again afterwards.
    manager = std::make_shared<SocketManager>(Url(), options);
    race = manager->GetSocket("/race");
    EXPECT_TRUE(StepUntil([&] { return race->IsConnected(); }));
}

} // namespace engine
