/*
 * Sends HTTP requests to a local backend and checks the received data, the kinds of failure,
 * downloads that are resumed or rejected, and cancelling. SetUp writes the served file and starts
 * a backend for each test. A test may first give the backend a fault with AddFault, and then
 * SendAndWait sends a request and runs frames until it is done. The download tests share the
 * request of CheckedDownload, so the file that one request leaves on disk, finished or partial, is
 * what the next one finds.
 */
#include "engine/data/Digest.h"
#include "engine/net/Http.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <chrono>
#include <fstream>

namespace engine {

class HttpTest : public TestWorld {
public:
    // Must stay longer than the 200000 bytes after which one test cuts the connection, and than
    // the 1000 bytes that another allows for a reply.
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
        // An ASSERT isn't possible here, because gtest's fatal checks need a function that returns
        // void.
        EXPECT_TRUE(StepUntil([&] { return call.IsDone(); }));
        return call.Reply();
    }
    // Sends the request to an address that returns what it has received, as an object with "headers" and "form".
    Value SendToEcho(HttpRequest request) {
        request.url = Url("/admin/echo");
        const HttpReply reply = SendAndWait(std::move(request));
        EXPECT_TRUE(reply.IsSuccess()) << reply.error;
        EXPECT_EQ(reply.statusCode, 200);
        EXPECT_EQ(reply.Header("content-type"), "application/json; charset=utf-8");
        return ParseJson(reply.body).value;
    }
    std::string Url(const std::string& path) const { return backend->Url() + path; }

    // Returns a request that downloads big.bin, and fails if the file is damaged.
    HttpRequest CheckedDownload() const {
        HttpRequest request{.url = Url("/content/big.bin"), .saveTo = Files::FullPath("download/big.bin"), .resumesDownload = true};
        // An empty text accepts the file, and another text rejects it and becomes the error of the
        // reply. The function refers to the test object, so the request must not outlive the test.
        request.checkFile = [this](const std::string& path) {
            std::ifstream file(path, std::ios::binary);
            const std::string downloadedBytes((std::istreambuf_iterator<char>(file)), {});
            return downloadedBytes == servedBytes ? "" : "it is damaged";
        };
        return request;
    }
};

TEST_F(HttpTest, SendsFormFieldsFilesAndHeadersUnchanged) {
    const std::string text = "a&b=c +\xC3\xA9\n\"";
    // The length is given because the text begins with a zero byte, which would otherwise end it.
    // The line break and the two dashes look like the start of a boundary between the parts of a
    // form.
    const std::string fileBytes("\0\r\n--\xFF", 6);
    const HttpRequest requestWithoutFile{
        .headers = {{"x-api-KEY", "Key 1"}, {"Authorization", "token"}},
        .form = {{"text", text}, {"empty", ""}},
    };
    HttpRequest requestWithFile = requestWithoutFile;
    requestWithFile.files = {{.name = "gamedata", .fileName = "run 1.zip", .bytes = fileBytes}};

    const Value receivedWithoutFile = SendToEcho(requestWithoutFile);
    const Value receivedWithFile = SendToEcho(requestWithFile);

    // A file changes how the whole form is encoded, so check the other fields with and without it.
    for (const Value& received : {receivedWithoutFile, receivedWithFile}) {
        EXPECT_EQ(received["form"]["text"].ToText(), text);
        EXPECT_TRUE(received["form"]["empty"].IsText());
        const Value::List& headers = received["headers"].Items();
        // Header names ignore case in HTTP, but this one must arrive exactly as written.
        EXPECT_NE(std::find(headers.begin(), headers.end(), Value("x-api-KEY")), headers.end());
    }

    const Value& receivedFile = receivedWithFile["form"]["gamedata"];
    EXPECT_EQ(receivedFile["name"].ToText(), "run 1.zip");
    std::string receivedBytes;
    for (const Value& byte : receivedFile["bytes"]["data"].Items()) receivedBytes += char(byte.ToInt());
    EXPECT_EQ(receivedBytes, fileBytes);
}

TEST_F(HttpTest, RequestWithALineBreakInAHeaderIsNotSent) {
    const HttpFields headers = {{"X", "1\r\nY: 2"}}; // would add the header "Y"
    EXPECT_EQ(SendAndWait({.url = Url("/admin/echo"), .headers = headers}).outcome, HttpOutcome::ProtocolError);
}

TEST_F(HttpTest, ReplyTellsConnectionProtocolAndDataErrorsApart) {
    struct Case {
        const char* situation;
        HttpFields fault; // what the backend does wrong, see backend/admin.mjs
        HttpRequest request;
        HttpOutcome expectedOutcome;
        // A status can come with a failure: a connection cut after 10 bytes has already delivered
        // 200, while a delay of 600 ms with a timeout of 0.1 s ends the request before one
        // arrives.
        int expectedStatus; // 0 if the server doesn't answer
    };
    const std::string file = Url("/content/big.bin");
    const Case cases[] = {
        {"the file exists", {}, {.url = file}, HttpOutcome::Success, 200},
        {"the file is missing", {}, {.url = Url("/content/missing.bin")}, HttpOutcome::ProtocolError, 404},
        {"the server is overloaded", {{"status", "503"}}, {.url = file}, HttpOutcome::ProtocolError, 503},
        {"the connection is lost", {{"cutAfter", "10"}}, {.url = file}, HttpOutcome::ConnectionError, 200},
        {"the server is too slow", {{"delay", "600"}}, {.url = file, .timeout = 0.1f}, HttpOutcome::ConnectionError, 0},
        {"the file is too large", {}, {.url = file, .maxReplyBytes = 1000}, HttpOutcome::DataProcessingError, 200},
        {"there is no server", {}, {.url = "http://127.0.0.1:1/"}, HttpOutcome::ConnectionError, 0},
        {"the URL isn't a web address", {}, {.url = "file:///etc/passwd"}, HttpOutcome::ProtocolError, 0},
        {"the URL is empty", {}, {.url = ""}, HttpOutcome::ProtocolError, 0},
    };
    for (const auto& [situation, fault, request, expectedOutcome, expectedStatus] : cases) {
        // The reset comes before the new fault, so that each case runs with its own fault alone.
        backend->Reset();
        if (!fault.empty()) backend->AddFault(fault);
        const HttpReply reply = SendAndWait(request);
        EXPECT_EQ(int(reply.outcome), int(expectedOutcome)) << situation << ": " << reply.error;
        EXPECT_EQ(reply.statusCode, expectedStatus) << situation;
        const bool hasErrorText = !reply.error.empty();
        // Exactly one of the two must be true: a failure has an error text, and a success has
        // none.
        EXPECT_NE(hasErrorText, reply.IsSuccess()) << situation;
    }
}

TEST_F(HttpTest, InterruptedDownloadIsResumed) {
    backend->AddFault({{"cutAfter", "200000"}});
    EXPECT_EQ(SendAndWait(CheckedDownload()).outcome, HttpOutcome::ConnectionError);
    EXPECT_FALSE(Files::Exists("download/big.bin"));
    EXPECT_EQ(Files::Read("download/big.bin.part")->size(), 200000u);

    // SendAndWait would return just the reply, but the byte counts below belong to the call.
    const HttpCall secondCall = Http::Send(CheckedDownload());
    EXPECT_TRUE(StepUntil([&] { return secondCall.IsDone(); }));
    constexpr int partialContent = 206;
    EXPECT_EQ(secondCall.Reply().statusCode, partialContent);
    // Both counts include the 200000 bytes of the first attempt, although this reply brings just
    // the other 100003.
    EXPECT_EQ(secondCall.TotalBytes(), int64_t(servedBytes.size()));
    EXPECT_EQ(secondCall.DownloadedBytes(), int64_t(servedBytes.size()));
    EXPECT_TRUE(Files::Read("download/big.bin") == servedBytes);
}

TEST_F(HttpTest, DamagedDownloadDoesNotReplaceTheFile) {
    ASSERT_TRUE(SendAndWait(CheckedDownload()).IsSuccess());

    backend->AddFault({{"corrupt", "1"}});
    const HttpReply damagedReply = SendAndWait(CheckedDownload());
    EXPECT_EQ(damagedReply.outcome, HttpOutcome::DataProcessingError);
    EXPECT_EQ(damagedReply.error, "it is damaged");
    EXPECT_TRUE(Files::Read("download/big.bin") == servedBytes);
    // If the damaged data stayed here, the next download could continue from it.
    EXPECT_FALSE(Files::Exists("download/big.bin.part"));
}

// Records when the request has ended.
static Routine WaitForReply(HttpCall call, bool& hasEnded) {
    // The call is passed by value, so the routine keeps its own copy while it waits, but hasEnded
    // is a reference and must outlive the routine.
    co_await call;
    hasEnded = true;
}

TEST_F(HttpTest, SeveralRequestsRunAtOnceAndCanBeCancelled) {
    // The next two downloads only get their replies after 30 seconds.
    backend->AddFault({{"path", "/content"}, {"delay", "30000"}, {"times", "2"}});
    // Neither Cancel nor Stop may call this function, although both end a request.
    const auto onReply = [](const HttpReply&) { ADD_FAILURE() << "The request was cancelled."; };
    HttpCall first = Http::Send({.url = Url("/content/big.bin")}, onReply);
    const HttpCall second = Http::Send({.url = Url("/content/big.bin")}, onReply);

    // Another request doesn't wait for the slow ones.
    ASSERT_TRUE(SendAndWait({.url = Url("/admin/requests")}).IsSuccess());

    // One request is cancelled. The other one continues, and a routine waits for it.
    bool hasSecondEnded = false;
    RunRoutine(WaitForReply(second, hasSecondEnded));
    first.Cancel();
    EXPECT_TRUE(first.IsDone());
    EXPECT_FALSE(second.IsDone());

    // Stop ends all requests without waiting for their replies.
    const auto startTime = std::chrono::steady_clock::now();
    Http::Stop();
    const auto duration = std::chrono::steady_clock::now() - startTime;
    // The limit is half of the backend's delay, so Stop can't meet it by waiting for a reply.
    EXPECT_LT(duration, std::chrono::seconds(15));
    EXPECT_TRUE(second.IsDone());
    // The call is done at once, but the waiting routine may need a frame to continue.
    Step(2);
    EXPECT_TRUE(hasSecondEnded);
}

} // namespace engine
