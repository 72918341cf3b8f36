#include "engine/data/Digest.h"
#include "engine/net/Http.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <chrono>
#include <fstream>

namespace engine {

class HttpTest : public TestWorld {
public:
    const std::string servedBytes = std::string(300003, 'x'); // the content of /content/big.bin
    std::unique_ptr<Backend> backend;

    void SetUp() override {
        Files::Write("served/big.bin", servedBytes);
        backend = std::make_unique<Backend>(Files::FullPath("served"));
        ASSERT_FALSE(backend->Url().empty());
    }
    // Sends the request and runs frames until the reply arrives.
    HttpReply SendAndWait(HttpRequest request) {
        const HttpCall call = Http::Send(std::move(request));
        EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
        return call.Reply();
    }
    std::string Url(const std::string& path) const { return backend->Url() + path; }
};

TEST_F(HttpTest, SendsFormFieldsFilesAndHeadersUnchanged) {
    const std::string text = "a&b=c +\xC3\xA9\n\"";
    const std::string fileBytes("\0\r\n--\xFF", 6);
    const HttpFields headers = {{"x-api-KEY", "Key 1"}, {"Authorization", "token"}};
    for (const bool hasFile : {false, true}) {
        HttpRequest request{.url = Url("/admin/echo"), .headers = headers, .form = {{"text", text}, {"empty", ""}}};
        if (hasFile) request.files = {{"gamedata", "run 1.zip", fileBytes}};

        const HttpReply reply = SendAndWait(request);
        ASSERT_TRUE(reply.IsSuccess()) << reply.error;
        EXPECT_EQ(reply.statusCode, 200);
        EXPECT_EQ(reply.Header("content-type"), "application/json; charset=utf-8");

        const Value receivedRequest = ParseJson(reply.body).value;
        const Value& form = receivedRequest["form"];
        EXPECT_EQ(form["text"].ToText(), text);
        EXPECT_TRUE(form["empty"].IsText());
        const Value::List& receivedHeaders = receivedRequest["headers"].Items();
        EXPECT_NE(std::find(receivedHeaders.begin(), receivedHeaders.end(), Value("x-api-KEY")), receivedHeaders.end());
        if (!hasFile) continue;
        EXPECT_EQ(form["gamedata"]["name"].ToText(), "run 1.zip");
        const Value& receivedBytes = form["gamedata"]["bytes"]["data"];
        ASSERT_EQ(receivedBytes.Size(), fileBytes.size());
        for (size_t i = 0; i < fileBytes.size(); ++i) EXPECT_EQ(receivedBytes[i].ToInt(), uint8_t(fileBytes[i]));
    }

    // A line break in a value could add another header, so such a request isn't sent.
    const HttpFields unsafeHeaders = {{"X", "1\r\nY: 2"}};
    EXPECT_EQ(SendAndWait({.url = Url("/admin/echo"), .headers = unsafeHeaders}).outcome, HttpOutcome::ProtocolError);
}

TEST_F(HttpTest, ReplyTellsConnectionProtocolAndDataErrorsApart) {
    struct Case {
        HttpFields fault; // see backend/admin.mjs
        HttpRequest request;
        HttpOutcome expectedOutcome;
        int expectedStatus;
    };
    const std::string file = Url("/content/big.bin");
    const Case cases[] = {
        {{}, {.url = file}, HttpOutcome::Success, 200},
        {{}, {.url = Url("/content/missing.bin")}, HttpOutcome::ProtocolError, 404},
        {{{"status", "503"}}, {.url = file}, HttpOutcome::ProtocolError, 503},
        {{{"cutAfter", "10"}}, {.url = file}, HttpOutcome::ConnectionError, 200},
        {{{"delay", "600"}}, {.url = file, .timeout = 0.1f}, HttpOutcome::ConnectionError, 0},
        {{}, {.url = file, .maxReplyBytes = 1000}, HttpOutcome::DataProcessingError, 200},
        {{}, {.url = "http://127.0.0.1:1/"}, HttpOutcome::ConnectionError, 0},
        {{}, {.url = "file:///etc/passwd"}, HttpOutcome::ProtocolError, 0},
        {{}, {.url = ""}, HttpOutcome::ProtocolError, 0},
    };
    for (const auto& [fault, request, expectedOutcome, expectedStatus] : cases) {
        backend->Reset();
        if (!fault.empty()) backend->AddFault(fault);
        const HttpReply reply = SendAndWait(request);
        EXPECT_EQ(int(reply.outcome), int(expectedOutcome)) << request.url << " " << reply.error;
        EXPECT_EQ(reply.statusCode, expectedStatus) << request.url;
        EXPECT_EQ(reply.error.empty(), reply.IsSuccess());
    }
}

TEST_F(HttpTest, InterruptedDownloadIsResumedAndOnlyCorrectFilesAreSaved) {
    const auto findDamage = [&](const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        const std::string downloadedBytes((std::istreambuf_iterator<char>(file)), {});
        return downloadedBytes == servedBytes ? "" : "it is damaged";
    };
    HttpRequest request{.url = Url("/content/big.bin"), .saveTo = Files::FullPath("download/big.bin"), .resumesDownload = true};
    request.checkFile = findDamage;

    backend->AddFault({{"cutAfter", "200000"}});
    EXPECT_EQ(SendAndWait(request).outcome, HttpOutcome::ConnectionError);
    EXPECT_FALSE(Files::Exists("download/big.bin"));
    EXPECT_EQ(Files::Read("download/big.bin.part")->size(), 200000u);

    const HttpCall call = Http::Send(request);
    EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
    constexpr int partialContent = 206;
    EXPECT_EQ(call.Reply().statusCode, partialContent);
    EXPECT_EQ(call.TotalBytes(), int64_t(servedBytes.size()));
    EXPECT_EQ(call.DownloadedBytes(), int64_t(servedBytes.size()));
    EXPECT_TRUE(Files::Read("download/big.bin") == servedBytes);

    // A damaged download doesn't replace the file.
    backend->AddFault({{"corrupt", "1"}});
    const HttpReply damagedReply = SendAndWait(request);
    EXPECT_EQ(damagedReply.outcome, HttpOutcome::DataProcessingError);
    EXPECT_EQ(damagedReply.error, "it is damaged");
    EXPECT_TRUE(Files::Read("download/big.bin") == servedBytes);
    EXPECT_FALSE(Files::Exists("download/big.bin.part"));
}

TEST_F(HttpTest, SeveralRequestsRunAtOnceAndCanBeCancelled) {
    backend->AddFault({{"path", "/content"}, {"delay", "30000"}, {"times", "2"}});
    const auto onReply = [](const HttpReply&) { ADD_FAILURE() << "The request was cancelled."; };
    HttpCall first = Http::Send({.url = Url("/content/big.bin")}, onReply);
    const HttpCall second = Http::Send({.url = Url("/content/big.bin")}, onReply);
    ASSERT_TRUE(SendAndWait({.url = Url("/admin/requests")}).IsSuccess()); // this request doesn't wait for the slow ones

    bool hasWaitEnded = false;
    const auto waitFor = [](HttpCall call, bool& hasEnded) -> Routine {
        co_await call;
        hasEnded = true;
    };
    RunRoutine(waitFor(second, hasWaitEnded));

    first.Cancel();
    EXPECT_TRUE(first.IsDone());
    EXPECT_FALSE(second.IsDone());

    const auto startTime = std::chrono::steady_clock::now();
    Http::Stop();
    const auto duration = std::chrono::steady_clock::now() - startTime;
    EXPECT_LT(duration, std::chrono::seconds(15)); // Stop doesn't wait for the replies, which would take 30 seconds
    EXPECT_TRUE(second.IsDone());
    Step(2);
    EXPECT_TRUE(hasWaitEnded);
}

} // namespace engine
