#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

std::string UrlEncode(std::string_view text); // for a part of an address

using HttpFields = std::vector<std::pair<std::string, std::string>>; // in the order they are sent

enum class HttpOutcome {
    Success,
    ConnectionError,     // no connection, or it broke, or took too long
    ProtocolError,       // the server refuses: a status of 400 and above, or an address that cannot be used
    DataProcessingError, // the reply came but is of no use: too large, not storable, not what was expected
};

struct HttpFilePart {
    std::string name;     // of the form's part
    std::string fileName; // as the server shall see it
    std::string bytes;
};

// A GET, or a POST as soon as it has a form. Only http and https.
struct HttpRequest {
    std::string url;
    HttpFields headers;               // sent as they are spelled
    HttpFields form;                  // a POST
    bool isPost = false;              // also when the form is empty
    std::vector<HttpFilePart> files;  // makes it a multipart form: first the files, then the fields
    float timeout = 20;               // seconds until all is there; 0: as long as it goes on
    int64_t maxReplyBytes = 64 << 20; // bytes

    // The reply's body goes into this file; until it is whole and accepted it lies beside it as "FILE.part". With
    // `resumes`, what an earlier attempt left there is not fetched again. For large files, such as bundles.
    std::string saveTo;
    bool resumesDownload = false;
    // Looks at the whole file before it takes its place. An error text refuses and deletes it. Runs on another thread.
    std::function<std::string(const std::string& path)> checkFile;
};

struct HttpReply {
    HttpOutcome outcome = HttpOutcome::ConnectionError;
    int statusCode = 0; // 0: there was no answer
    HttpFields headers;
    std::string body;
    std::string error; // in words; empty on success

    bool IsSuccess() const { return outcome == HttpOutcome::Success; }
    std::string Header(std::string_view name) const; // in any spelling; empty when absent
};

// Names a request that was sent. Copies name the same one; a routine can wait for it.
class HttpCall {
public:
    struct State;

    bool IsDone() const;             // true also for a handle that names nothing
    const HttpReply& Reply() const;  // of use once it is done
    int64_t TotalBytes() const;      // 0 until the server has told it
    int64_t DownloadedBytes() const; // with what an earlier attempt had brought
    void Cancel();                   // it is done then, with a connection error; its callback is not called

private:
    friend class Http;
    std::shared_ptr<State> state;
};

// Requests run beside the game, several at once. Callbacks come on the main thread, at the start of a frame.
class Http {
public:
    static HttpCall Send(HttpRequest request, std::function<void(const HttpReply&)> whenDone = {});
    static void CancelAll();
    static void Stop(); // cancels all and waits for the worker; for the end of the program
};

} // namespace engine
