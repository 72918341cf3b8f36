#include "engine/data/Digest.h"
#include "engine/net/Http.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <chrono>
#include <fstream>

namespace engine {

class HttpTest : public TestWorld {
public:
    std::string contentFolder = Files::FullPath("served"), target = Files::FullPath("download/big.bin");
    std::string bytes = std::string(300003, 'x');
    std::unique_ptr<Backend> backend;

    void SetUp() override {
        Files::Write("served/big.bin", bytes);
        backend = std::make_unique<Backend>(contentFolder);
        ASSERT_FALSE(backend->Url().empty());
    }
    HttpReply Get(HttpRequest request) {
        const HttpCall call = Http::Send(std::move(request));
        EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
        return call.Reply();
    }
    std::string Url(const std::string& path) const { return backend->Url() + path; }
};

TEST_F(HttpTest, SendsFormsFilesAndHeadersAsGiven) {
    const std::string text = "a&b=c +\xC3\xA9\n\"";
    const std::string image("\0\r\n--\xFF", 6);
    const HttpFields headers = {{"x-api-KEY", "Key 1"}, {"Authorization", "token"}};
    for (const bool hasFile : {false, true}) {
        HttpRequest request{.url = Url("/admin/echo"), .headers = headers, .form = {{"text", text}, {"empty", ""}}};
        if (hasFile) request.files = {{"gamedata", "run 1.zip", image}};
        const HttpReply reply = Get(request);
        ASSERT_TRUE(reply.IsSuccess()) << reply.error;
        EXPECT_EQ(reply.statusCode, 200);
        EXPECT_EQ(reply.Header("content-type"), "application/json; charset=utf-8");
        const Value echo = ParseJson(reply.body).value;
        EXPECT_EQ(echo["form"]["text"].ToText(), text);
        EXPECT_TRUE(echo["form"]["empty"].IsText());
        const Value::List& sent = echo["headers"].Items();
        EXPECT_NE(std::find(sent.begin(), sent.end(), Value("x-api-KEY")), sent.end());
        if (!hasFile) continue;
        EXPECT_EQ(echo["form"]["gamedata"]["name"].ToText(), "run 1.zip");
        ASSERT_EQ(echo["form"]["gamedata"]["bytes"]["data"].Size(), image.size());
        for (size_t i = 0; i < image.size(); ++i) EXPECT_EQ(echo["form"]["gamedata"]["bytes"]["data"][i].ToInt(), uint8_t(image[i]));
    }
    EXPECT_EQ(Get({.url = Url("/admin/echo"), .headers = {{"X", "1\r\nY: 2"}}}).outcome, HttpOutcome::ProtocolError);
}

TEST_F(HttpTest, TellsWhatWentWrong) {
    struct Case {
        HttpFields fault;
        HttpRequest request;
        HttpOutcome outcome;
        int status;
    };
    const std::string file = Url("/content/big.bin");
    const Case cases[] = {
        {{}, {.url = file}, HttpOutcome::Success, 200},
        {{}, {.url = Url("/content/none")}, HttpOutcome::ProtocolError, 404},
        {{{"status", "503"}}, {.url = file}, HttpOutcome::ProtocolError, 503},
        {{{"cutAfter", "10"}}, {.url = file}, HttpOutcome::ConnectionError, 200},
        {{{"delay", "600"}}, {.url = file, .timeout = 0.1f}, HttpOutcome::ConnectionError, 0},
        {{}, {.url = file, .maxReplyBytes = 1000}, HttpOutcome::DataProcessingError, 200},
        {{}, {.url = "http://127.0.0.1:1/"}, HttpOutcome::ConnectionError, 0},
        {{}, {.url = "file:///etc/passwd"}, HttpOutcome::ProtocolError, 0},
        {{}, {.url = ""}, HttpOutcome::ProtocolError, 0},
    };
    for (const Case& one : cases) {
        backend->Reset();
        if (!one.fault.empty()) backend->Fault(one.fault);
        const HttpReply reply = Get(one.request);
        EXPECT_EQ(int(reply.outcome), int(one.outcome)) << one.request.url << " " << reply.error;
        EXPECT_EQ(reply.statusCode, one.status) << one.request.url;
        EXPECT_EQ(reply.error.empty(), reply.IsSuccess());
    }
}

TEST_F(HttpTest, DownloadsGoOnWhereTheyWereCutAndOnlyWholeFilesTakeTheirPlace) {
    const HttpRequest request{.url = Url("/content/big.bin"), .saveTo = target, .resumesDownload = true, .checkFile = [&](const std::string& path) {
                                  std::ifstream file(path, std::ios::binary);
                                  const std::string found((std::istreambuf_iterator<char>(file)), {});
                                  return found == bytes ? "" : "it is damaged";
                              }};
    backend->Fault({{"cutAfter", "200000"}});
    EXPECT_EQ(Get(request).outcome, HttpOutcome::ConnectionError);
    EXPECT_FALSE(Files::Exists("download/big.bin"));
    EXPECT_EQ(Files::Read("download/big.bin.part")->size(), 200000u);

    const HttpCall call = Http::Send(request);
    EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
    EXPECT_EQ(call.Reply().statusCode, 206);
    EXPECT_EQ(call.TotalBytes(), int64_t(bytes.size()));
    EXPECT_EQ(call.DownloadedBytes(), int64_t(bytes.size()));
    EXPECT_TRUE(Files::Read("download/big.bin") == bytes);

    backend->Fault({{"corrupt", "1"}});
    const HttpReply refused = Get(request);
    EXPECT_EQ(refused.outcome, HttpOutcome::DataProcessingError);
    EXPECT_EQ(refused.error, "it is damaged");
    EXPECT_TRUE(Files::Read("download/big.bin") == bytes); // the good one stays
    EXPECT_FALSE(Files::Exists("download/big.bin.part"));
}

TEST_F(HttpTest, SeveralRunAtOnceAndCanBeCancelled) {
    backend->Fault({{"path", "/content"}, {"delay", "30000"}, {"times", "2"}});
    int answers = 0;
    const auto count = [&](const HttpReply&) { ++answers; };
    HttpCall first = Http::Send({.url = Url("/content/big.bin")}, count);
    const HttpCall second = Http::Send({.url = Url("/content/big.bin")}, count);
    ASSERT_TRUE(Get({.url = Url("/admin/requests")}).IsSuccess()); // is not held up
    bool hasGoneOn = false;
    RunRoutine([](HttpCall call, bool& hasGoneOn) -> Routine {
        co_await call;
        hasGoneOn = true;
    }(second, hasGoneOn));
    first.Cancel();
    EXPECT_TRUE(first.IsDone());
    EXPECT_FALSE(second.IsDone());
    const auto start = std::chrono::steady_clock::now();
    Http::Stop();                                                                  // as at the end of the program
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15)); // the answers would take twice as long
    EXPECT_TRUE(second.IsDone());
    Step(2);
    EXPECT_TRUE(hasGoneOn);
    EXPECT_EQ(answers, 0);
}

} // namespace engine
