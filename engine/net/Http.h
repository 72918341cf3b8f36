#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

std::string UrlEncode(std::string_view text); // escapes a text for use in a URL: "a&b" becomes "a%26b"

using HttpFields = std::vector<std::pair<std::string, std::string>>; // names and values; they are sent in this order

enum class HttpOutcome {
    Success,
    ConnectionError,     // there was no connection, it was lost, or the request took too long
    ProtocolError,       // the server answered with a status of 400 or higher, or the URL or a header is not valid
    DataProcessingError, // the reply is too large, can't be saved, or was refused by `HttpRequest::checkFile`
};

// A file to upload as part of a form.
struct HttpFilePart {
    std::string name;     // name of the form field
    std::string fileName; // the file's name as the server sees it
    std::string bytes;    // content of the file
};

// A request to a URL that starts with "http:" or "https:". It is a GET request unless it has form fields or files, or `isPost` is true.
struct HttpRequest {
    std::string url;
    HttpFields headers; // upper and lower case of the names are kept
    HttpFields form;
    bool isPost = false;              // sends a POST request even without form fields
    std::vector<HttpFilePart> files;  // are sent before the form fields
    float timeout = 20;               // seconds for the whole request; if 0, it can take any time while data keeps arriving
    int64_t maxReplyBytes = 64 << 20; // a larger reply is an error

    // The following members are for downloading large files, such as bundles.

    // Path of the file in which the reply is saved. It is called "FILE.part" until it is complete. If empty, the reply is kept in memory.
    std::string saveTo;
    // If an earlier download was interrupted, downloads only the missing rest.
    bool resumesDownload = false;
    // Checks the complete file. If it returns an error text, the file is deleted and the request fails. Called on another thread.
    std::function<std::string(const std::string& path)> checkFile;
};

struct HttpReply {
    HttpOutcome outcome = HttpOutcome::ConnectionError;
    int statusCode = 0; // 0 if the server didn't answer
    HttpFields headers;
    std::string body;
    std::string error; // empty if the request has succeeded

    bool IsSuccess() const { return outcome == HttpOutcome::Success; }
    std::string Header(std::string_view name) const; // ignores upper and lower case; returns an empty text if there is no such header
};

// A handle for a request that was sent. All copies belong to the same request. Routines can wait for it with co_await.
class HttpCall {
public:
    struct State;

    bool IsDone() const;             // also true for an empty handle
    const HttpReply& Reply() const;  // only valid when the request is done
    int64_t TotalBytes() const;      // size of the reply; 0 while it is unknown
    int64_t DownloadedBytes() const; // includes what an earlier, interrupted download has already saved
    void Cancel();                   // ends the request with a connection error, without calling its callback

private:
    friend class Http;
    std::shared_ptr<State> state;
};

// Sends requests. They run in the background, several at once.
class Http {
public:
    // Calls `whenDone` on the main thread, at the start of a frame.
    static HttpCall Send(HttpRequest request, std::function<void(const HttpReply&)> whenDone = {});
    static void CancelAll();
    static void Stop(); // cancels all requests and ends the background thread; for the end of the program
};

} // namespace engine
