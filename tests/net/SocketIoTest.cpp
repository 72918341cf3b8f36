#include "engine/net/SocketIo.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <csignal>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace engine {

namespace {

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

// Against the official server.
class SocketIoTest : public TestWorld {
public:
    SocketOptions options;
    std::vector<std::string> events;

    SocketIoTest() {
        options.reconnectionDelay = 0.05f;
        options.reconnectionDelayMax = 0.1f;
        options.timeout = 5;
    }
    ~SocketIoTest() override { StopServer(); }

    void StartServer(std::vector<std::string> more = {}) {
        std::vector<std::string> words{"node", "tests/net/SocketIoServer.mjs", port};
        words.insert(words.end(), more.begin(), more.end());
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
        ASSERT_EQ(posix_spawnp(&server, "node", &actions, nullptr, arguments.data(), environ), 0);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);
        port.clear();
        for (char c; read(ends[0], &c, 1) == 1 && c != '\n';) port += c;
        close(ends[0]);
        ASSERT_FALSE(port.empty());
    }
    void StopServer() {
        if (server) kill(server, SIGKILL), waitpid(server, nullptr, 0);
        server = 0;
    }
    bool ReachEvent(const std::string& event) {
        return StepUntil([&] { return std::find(events.begin(), events.end(), event) != events.end(); });
    }
    std::string Url(const std::string& scheme = "http") const { return scheme + "://127.0.0.1:" + port; }
    void Record(Socket& socket) {
        for (const char* name : {"connecting", "connect", "reconnecting", "reconnect", "disconnect", "connect_error"})
            socket.On(name, [this, text = socket.name + " " + name] { events.push_back(text); });
    }

private:
    std::string port = "0";
    pid_t server = 0;
};

TEST_F(SocketIoTest, EventsAndAnswersGoBothWays) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race"), friends = manager->GetSocket("/friends");
    EXPECT_EQ(manager->GetSocket("/race"), race);

    int latency = 0;
    Sum sum;
    bool isFriend = false;
    race->EmitVolatile("lt", {100}, [&](int value) { latency = value; }); // not connected yet: dropped
    race->Emit("sum", {1, 2.5f, 3}, [&](const Sum& value) { sum = value; });
    friends->On("register", [&](int state) { friends->EmitVolatile("request", {state}, [&](bool value) { isFriend = value; }); });
    ASSERT_TRUE(StepUntil([&] { return isFriend && sum.value > 0; }));
    EXPECT_EQ(sum.name, "sum");
    EXPECT_EQ(sum.value, 6.5f);
    EXPECT_EQ(latency, 0);

    std::vector<int> answer;
    race->Once("rg", [](const std::string& id, const Match& match, int interval, const SocketReply& reply) {
        reply(int(id.size()) + match.count, WriteRecord(interval));
        reply(0);
    });
    race->On("never", [](int, const SocketReply&) {});
    race->On("answer", [&](std::vector<int> values) { answer = values; });
    race->Emit("ask");
    ASSERT_TRUE(StepUntil([&] { return !answer.empty(); }));
    EXPECT_EQ(answer, (std::vector<int>{8, 5}));
    EXPECT_TRUE(complaints.empty());
}

TEST_F(SocketIoTest, ALongFrameIsNoDelayOfTheLine) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    Record(*race);
    ASSERT_TRUE(ReachEvent("/race connect"));
    events.clear();
    int answer = 0;
    race->Emit("lt", {1}, [&](int value) { answer = value; });
    std::this_thread::sleep_for(std::chrono::seconds(3));
    ASSERT_TRUE(StepUntil([&] { return answer == 2; }));
    EXPECT_TRUE(events.empty()) << "a quiet line lives on by the heartbeat alone";
    EXPECT_GT(race->RoundTripTime(), 0);
    EXPECT_LT(race->RoundTripTime(), 2.9f);
}

TEST_F(SocketIoTest, EachHandlerReadsItsOwnTypes) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("race");
    std::vector<std::string> read;
    race->On("error", [&](const ServerError& error) { read.push_back(error.data); });
    race->On("error", [&](const std::string& text) { read.push_back(text); });
    race->On("error", [&](int) { read.push_back("wrong"); });
    race->Emit("fail");
    ASSERT_TRUE(StepUntil([&] { return read.size() == 2; }));
    EXPECT_EQ(read, (std::vector<std::string>{"closed", "plain"}));
    EXPECT_TRUE(complaints.empty());

    // One that ends the connection is the last to be called.
    race->Off("error");
    race->On("error", [&](const ServerError&) {
        race->Off();
        race->Disconnect();
    });
    race->On("error", [&](const Value&) { read.push_back("late"); });
    race->Emit("fail");
    ASSERT_TRUE(StepUntil([&] { return !race->IsConnected(); }));
    Step(20);
    EXPECT_EQ(read.size(), 2u);
}

TEST_F(SocketIoTest, ComesBackWithWhatWasWaiting) {
    StartServer();
    std::map<std::string, std::string> headers{{"event_id", "7"}, {"split", "a\r\nb: c"}};
    options.headers = [&] { return headers; };
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race"), friends = manager->GetSocket("/friends");
    Record(*race);
    Record(*friends);
    ASSERT_TRUE(ReachEvent("/race connect") && ReachEvent("/friends connect"));
    EXPECT_EQ(events, (std::vector<std::string>{"/friends connecting", "/race connecting", "/friends connect", "/race connect"}));

    events.clear();
    StopServer();
    ASSERT_TRUE(ReachEvent("/race connect_error"));
    for (const char* text : {"1", "2", "3"}) race->Emit("note", {text});
    race->EmitVolatile("note", {"dropped"});
    race->On("reconnecting", [&] { headers["event_id"] = "8"; }); // before the handshake
    race->On("reconnect", [&] { race->Emit("note", {"4"}); });
    StartServer();
    ASSERT_TRUE(ReachEvent("/race reconnect") && ReachEvent("/friends reconnect"));
    EXPECT_EQ(events[0], "/friends disconnect");
    EXPECT_EQ(events[1], "/race disconnect");
    EXPECT_EQ(events[2], "/friends reconnecting");

    std::vector<std::string> notes, seen;
    race->Emit("notes", {}, [&](std::vector<std::string> all) { notes = all; });
    race->Emit("headers", {}, [&](std::string header, std::string atRequest) { seen = {header, atRequest}; });
    ASSERT_TRUE(StepUntil([&] { return !seen.empty(); }));
    EXPECT_EQ(notes, (std::vector<std::string>{"1", "2", "3", "4"}));
    EXPECT_EQ(seen, (std::vector<std::string>{"8", "8"}));
}

TEST_F(SocketIoTest, NewHeadersReachTheServerOverAnOpenLine) {
    StartServer();
    std::map<std::string, std::string> headers;
    options.headers = [&] { return headers; };
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto friends = manager->GetSocket("/friends");
    Record(*friends);
    ASSERT_TRUE(ReachEvent("/friends connect"));

    for (const char* event : {"7", "8", "8"}) {
        events.clear();
        const bool isNew = std::exchange(headers["event_id"], event) != event;
        manager->RefreshHeaders();
        const auto race = manager->GetSocket("/race");
        std::string seen;
        race->Emit("headers", {}, [&](std::string header) { seen = header; });
        ASSERT_TRUE(StepUntil([&] { return !seen.empty() && friends->IsConnected(); }));
        EXPECT_EQ(seen, event);
        EXPECT_EQ(events.empty(), !isNew);
        race->Disconnect();
        bool isRead = false; // the server ends the line when it is asked again before that
        friends->Emit("request", {1}, [&](bool) { isRead = true; });
        ASSERT_TRUE(StepUntil([&] { return isRead; }));
    }
}

TEST_F(SocketIoTest, ALineWithoutHeartbeatIsGivenUp) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    Record(*race);
    int ticks = 0;
    race->On("tick", [&] { ++ticks; });
    race->Emit("trickle"); // messages, but no pings
    ASSERT_TRUE(StepUntil([&] { return ticks > 2; }));
    EXPECT_TRUE(StepUntil([&] { return !race->IsConnected(); }));
}

TEST_F(SocketIoTest, NamespacesEndOneByOne) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race"), friends = manager->GetSocket("/friends"), closed = manager->GetSocket("/closed");
    Record(*race);
    Record(*friends);
    Record(*closed);
    ASSERT_TRUE(ReachEvent("/race connect") && ReachEvent("/friends connect") && ReachEvent("/closed connect_error"));

    events.clear();
    race->Disconnect();
    race->Emit("note", {"from the race that is over"});
    ASSERT_EQ(manager->GetSocket("/race"), race);
    std::optional<size_t> notes;
    race->Emit("notes", {}, [&](const Value& all) { notes = all.Size(); });
    ASSERT_TRUE(StepUntil([&] { return notes.has_value(); }));
    EXPECT_EQ(notes, 0u);
    race->Emit("leave");
    events.clear();
    ASSERT_TRUE(ReachEvent("/race disconnect"));
    Step(20);
    EXPECT_EQ(events, std::vector<std::string>{"/race disconnect"});
    EXPECT_TRUE(friends->IsConnected());

    options.autoConnect = false;
    manager->SetOptions(options);
    manager->GetSocket("/race");
    Step(20);
    EXPECT_FALSE(race->IsConnected());
    manager->Close();
    EXPECT_EQ(events.back(), "/friends disconnect");
}

TEST_F(SocketIoTest, BearsWhatNoServerShouldSend) {
    StartServer();
    const auto manager = std::make_shared<SocketManager>(Url(), options);
    const auto race = manager->GetSocket("/race");
    Record(*race);
    std::string after;
    race->On("after", [&](std::string text) { after = text; });
    race->Emit("garble");
    ASSERT_TRUE(StepUntil([&] { return after == "all is well"; }));
    EXPECT_EQ(complaints.size(), 1u);

    race->Emit("flood");
    ASSERT_TRUE(ReachEvent("/race reconnect"));
    EXPECT_EQ(after, "all is well");
}

TEST_F(SocketIoTest, TrustsOnlyCertifiedServers) {
    const std::string key = Files::DataFolder() + "/key.pem", certificate = Files::DataFolder() + "/certificate.pem";
    ASSERT_EQ(std::system(("openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=test -addext subjectAltName=IP:127.0.0.1 -keyout " + key + " -out " +
                           certificate + " 2>/dev/null")
                              .c_str()),
              0);
    StartServer({key, certificate});
    std::string reason;
    auto manager = std::make_shared<SocketManager>(Url("https"), options);
    auto race = manager->GetSocket("/race");
    race->On("connect_error", [&](std::string text) { reason = text; });
    ASSERT_TRUE(StepUntil([&] { return !reason.empty(); }));
    EXPECT_TRUE(reason.starts_with("certificate verify failed")) << reason; // newer versions of OpenSSL add "(SSL routines)"

    setenv("SSL_CERT_FILE", certificate.c_str(), 1);
    EXPECT_TRUE(StepUntil([&] { return race->IsConnected(); }));
    unsetenv("SSL_CERT_FILE");
}

TEST_F(SocketIoTest, NothingArrivesAfterTheApplicationHasStopped) {
    StartServer();
    auto manager = std::make_shared<SocketManager>(Url(), options);
    auto race = manager->GetSocket("/race");
    ASSERT_TRUE(StepUntil([&] { return race->IsConnected(); }));
    bool hasArrived = false;
    race->On("rg", [&](const Value&) { hasArrived = true; });
    race->Emit("ask");
    std::this_thread::sleep_for(std::chrono::milliseconds(200)); // it waits for the next frame
    App::Stop();
    Step();
    EXPECT_FALSE(hasArrived);
    race.reset();
    manager.reset();

    manager = std::make_shared<SocketManager>(Url(), options);
    race = manager->GetSocket("/race");
    EXPECT_TRUE(StepUntil([&] { return race->IsConnected(); })) << "it can be started again";
}

} // namespace engine
