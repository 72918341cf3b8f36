#include "engine/net/Http.h"

#include "engine/data/Log.h"
#include "engine/time/MainThread.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <thread>

// A single background thread, the `Worker`, runs all requests with libcurl. It has one `Transfer` for each request.
namespace engine {

namespace {

constexpr long connectTimeout = 15;          // seconds
constexpr long stallTimeout = 20;            // seconds without any data; only for requests without a time limit
constexpr long maxRedirects = 8;             // per request
constexpr long maxConnections = 16;          // further requests wait until a connection is free
constexpr size_t maxHeaderBytes = 256 << 10; // headers of the reply and of all redirects before it

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    const auto areSameLetter = [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), areSameLetter);
}

std::string EncodeForm(const HttpFields& fields) {
    std::string text;
    for (const auto& [name, value] : fields) {
        if (!text.empty()) text += "&";
        text += UrlEncode(name) + "=" + UrlEncode(value);
    }
    return text;
}

// Returns the name of the first header that can't be sent, or an empty text. A line break in a header could add further headers.
std::string FindInvalidHeader(const HttpFields& headers) {
    for (const auto& [name, value] : headers) {
        const bool isNameValid = !name.empty() && name.find_first_of("\r\n: ") == std::string::npos;
        const bool isValueValid = value.find_first_of("\r\n") == std::string::npos;
        if (!isNameValid || !isValueValid) return name;
    }
    return {};
}

} // namespace

struct HttpCall::State {
    HttpRequest request;

    // Only used on the main thread.
    std::function<void(const HttpReply&)> whenDone;
    HttpReply reply;
    bool isDone = false;

    // Used on both threads.
    std::atomic<int64_t> totalBytes = 0;
    std::atomic<int64_t> downloadedBytes = 0;
    std::atomic<bool> isCancelled = false;

    void Finish(HttpReply finalReply) {
        if (isDone) return;
        reply = std::move(finalReply);
        isDone = true;
        const auto callback = std::exchange(whenDone, nullptr);
        if (callback) callback(reply);
    }
};

std::string UrlEncode(std::string_view text) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const unsigned char c : text) {
        const bool isAllowed = std::isalnum(c) || c == '-' || c == '.' || c == '_' || c == '~';
        if (isAllowed) {
            encoded += char(c);
        } else {
            encoded += '%';
            encoded += digits[c >> 4];
            encoded += digits[c & 15];
        }
    }
    return encoded;
}

std::string HttpReply::Header(std::string_view name) const {
    for (const auto& [key, value] : headers)
        if (EqualIgnoringCase(key, name)) return value;
    return {};
}

namespace {

// ---- one request on the background thread ----

class Transfer {
public:
    explicit Transfer(std::shared_ptr<HttpCall::State> call);
    ~Transfer();
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    CURL* Handle() const { return curl; }
    // Called once at the end, with curl's result. Also saves the downloaded file.
    HttpReply Complete(CURLcode result);
    const std::shared_ptr<HttpCall::State> call;

private:
    void SetUpOptions();
    void SetUpForm();
    void SetUpResuming();
    void SetUpHeaders();

    // libcurl calls these functions. `self` is the transfer.
    static size_t OnHeaderLine(char* data, size_t, size_t size, void* self);
    static size_t OnBodyData(char* data, size_t, size_t size, void* self);
    static int OnProgress(void* self, curl_off_t total, curl_off_t downloaded, curl_off_t, curl_off_t);

    int StatusCode() const;
    bool PrepareForBody();
    bool FinishFile();
    void DeletePartialFile();
    bool SavesToFile() const { return !call->request.saveTo.empty(); }
    std::string PartPath() const { return call->request.saveTo + ".part"; }

    CURL* curl = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* formWithFiles = nullptr;
    std::string formText;
    char curlError[CURL_ERROR_SIZE] = "";

    HttpReply reply;
    size_t headerBytes = 0;
    bool hasBodyStarted = false;
    std::ofstream file;
    int64_t resumedFrom = 0;   // bytes that an earlier download has already saved
    int64_t receivedBytes = 0; // without headers
    std::string ownError;      // set if one of our functions has ended the transfer
};

Transfer::Transfer(std::shared_ptr<HttpCall::State> callState) : call(std::move(callState)) {
    SetUpOptions();
    SetUpForm();
    SetUpResuming();
    SetUpHeaders();
}

Transfer::~Transfer() {
    curl_easy_cleanup(curl);
    curl_slist_free_all(headers);
    curl_mime_free(formWithFiles);
    const bool canResumeLater = call->request.resumesDownload;
    if (!canResumeLater) DeletePartialFile();
}

void Transfer::SetUpOptions() {
    const HttpRequest& request = call->request;
    const auto setOption = [&](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
    setOption(CURLOPT_URL, request.url.c_str());
    setOption(CURLOPT_ERRORBUFFER, curlError);
    setOption(CURLOPT_NOSIGNAL, 1L);

    // A redirect must not lead from an encrypted to an unencrypted connection.
    const bool isEncrypted = request.url.starts_with("https:");
    setOption(CURLOPT_PROTOCOLS_STR, "http,https");
    setOption(CURLOPT_REDIR_PROTOCOLS_STR, isEncrypted ? "https" : "http,https");
    setOption(CURLOPT_FOLLOWLOCATION, 1L);
    setOption(CURLOPT_MAXREDIRS, maxRedirects);
    setOption(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1)); // HTTP/2 would send header names in lower case
    if (!SavesToFile()) setOption(CURLOPT_ACCEPT_ENCODING, "");   // accept all compression methods that curl supports

    setOption(CURLOPT_CONNECTTIMEOUT, connectTimeout);
    if (request.timeout > 0) {
        setOption(CURLOPT_TIMEOUT_MS, std::max(1L, long(request.timeout * 1000)));
    } else {
        setOption(CURLOPT_LOW_SPEED_LIMIT, 1L);
        setOption(CURLOPT_LOW_SPEED_TIME, stallTimeout);
    }

    setOption(CURLOPT_HEADERFUNCTION, &OnHeaderLine);
    setOption(CURLOPT_HEADERDATA, this);
    setOption(CURLOPT_WRITEFUNCTION, &OnBodyData);
    setOption(CURLOPT_WRITEDATA, this);
    setOption(CURLOPT_NOPROGRESS, 0L);
    setOption(CURLOPT_XFERINFOFUNCTION, &OnProgress);
    setOption(CURLOPT_XFERINFODATA, this);
}

void Transfer::SetUpForm() {
    const HttpRequest& request = call->request;
    if (!request.files.empty()) {
        formWithFiles = curl_mime_init(curl);
        for (const HttpFilePart& filePart : request.files) {
            curl_mimepart* part = curl_mime_addpart(formWithFiles);
            curl_mime_name(part, filePart.name.c_str());
            curl_mime_filename(part, filePart.fileName.c_str());
            curl_mime_type(part, "application/octet-stream");
            curl_mime_data(part, filePart.bytes.data(), filePart.bytes.size());
        }
        for (const auto& [name, value] : request.form) {
            curl_mimepart* part = curl_mime_addpart(formWithFiles);
            curl_mime_name(part, name.c_str());
            curl_mime_data(part, value.data(), value.size());
        }
        curl_easy_setopt(curl, CURLOPT_MIMEPOST, formWithFiles);
    } else if (request.isPost || !request.form.empty()) {
        formText = EncodeForm(request.form);
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(formText.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, formText.c_str());
    }
}

// If an earlier download was interrupted, requests only the rest of the file.
void Transfer::SetUpResuming() {
    if (!SavesToFile() || !call->request.resumesDownload) return;
    std::error_code error;
    const auto savedBytes = std::filesystem::file_size(PartPath(), error);
    if (error || savedBytes == 0) return;
    resumedFrom = int64_t(savedBytes);
    const std::string range = std::to_string(resumedFrom) + "-"; // from this byte to the end of the file
    curl_easy_setopt(curl, CURLOPT_RANGE, range.c_str());
}

void Transfer::SetUpHeaders() {
    // Without this, curl waits for the server's permission before it sends a large form.
    headers = curl_slist_append(headers, "Expect:");
    for (const auto& [name, value] : call->request.headers) {
        const std::string line = value.empty() ? name + ";" : name + ": " + value; // curl requires ";" for a header without a value
        headers = curl_slist_append(headers, line.c_str());
    }
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
}

// If this function doesn't return `size`, curl ends the transfer.
size_t Transfer::OnHeaderLine(char* data, size_t, size_t size, void* self) {
    Transfer& transfer = *static_cast<Transfer*>(self);
    std::string_view line(data, size);
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);

    const bool isStartOfReply = line.starts_with("HTTP/");
    if (isStartOfReply) transfer.reply.headers.clear(); // the headers so far belong to a redirect
    transfer.headerBytes += size;
    if (transfer.headerBytes > maxHeaderBytes) {
        transfer.ownError = "the reply's headers are too long";
        return 0;
    }
    const size_t colon = line.find(':');
    if (colon != std::string_view::npos) {
        const std::string_view name = line.substr(0, colon);
        const size_t valueStart = line.find_first_not_of(" \t", colon + 1);
        const std::string_view value = valueStart == std::string_view::npos ? "" : line.substr(valueStart);
        transfer.reply.headers.emplace_back(name, value);
    }
    return size;
}

int Transfer::StatusCode() const {
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    return int(status);
}

// Called before the first data of the body. If the reply is saved to a file, opens the file. If that isn't possible, sets `ownError` and returns
// false.
bool Transfer::PrepareForBody() {
    hasBodyStarted = true;
    const int status = StatusCode();
    const bool isErrorPage = status >= 400;
    if (!SavesToFile() || isErrorPage) {
        resumedFrom = 0;
        return true;
    }

    // A server can ignore that only the rest of the file was requested. It then sends the whole file, with another status.
    constexpr int partialContent = 206;
    const std::string expectedStart = "bytes " + std::to_string(resumedFrom) + "-";
    const bool isRestOfFile = resumedFrom > 0 && status == partialContent && reply.Header("Content-Range").starts_with(expectedStart);
    if (status == partialContent && !isRestOfFile) {
        ownError = "the server sent another part of the file than was asked for";
        return false;
    }
    if (!isRestOfFile) resumedFrom = 0;

    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(PartPath()).parent_path(), error);
    file.open(PartPath(), std::ios::binary | (isRestOfFile ? std::ios::app : std::ios::trunc));
    if (!file) ownError = "cannot write " + PartPath();
    return bool(file);
}

// If this function doesn't return `size`, curl ends the transfer.
size_t Transfer::OnBodyData(char* data, size_t, size_t size, void* self) {
    Transfer& transfer = *static_cast<Transfer*>(self);
    if (!transfer.hasBodyStarted && !transfer.PrepareForBody()) return 0;

    transfer.receivedBytes += int64_t(size);
    const int64_t replyBytes = transfer.resumedFrom + transfer.receivedBytes;
    if (replyBytes > transfer.call->request.maxReplyBytes) {
        transfer.ownError = "the reply is too large";
        return 0;
    }
    if (!transfer.file.is_open()) {
        transfer.reply.body.append(data, size);
        return size;
    }
    if (!transfer.file.write(data, std::streamsize(size))) {
        transfer.ownError = "cannot write " + transfer.PartPath();
        return 0;
    }
    return size;
}

// If this function doesn't return 0, curl ends the transfer.
int Transfer::OnProgress(void* self, curl_off_t total, curl_off_t downloaded, curl_off_t, curl_off_t) {
    Transfer& transfer = *static_cast<Transfer*>(self);
    HttpCall::State& call = *transfer.call;
    if (total > 0) call.totalBytes = transfer.resumedFrom + total;
    if (transfer.hasBodyStarted) call.downloadedBytes = transfer.resumedFrom + downloaded;
    return call.isCancelled ? 1 : 0;
}

HttpOutcome OutcomeOf(CURLcode result) {
    switch (result) {
    case CURLE_OK: return HttpOutcome::Success;
    case CURLE_URL_MALFORMAT:
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_TOO_MANY_REDIRECTS:
    case CURLE_WEIRD_SERVER_REPLY: return HttpOutcome::ProtocolError;
    case CURLE_WRITE_ERROR:
    case CURLE_BAD_CONTENT_ENCODING:
    case CURLE_OUT_OF_MEMORY: return HttpOutcome::DataProcessingError;
    default: return HttpOutcome::ConnectionError;
    }
}

HttpReply Transfer::Complete(CURLcode result) {
    reply.statusCode = StatusCode();
    reply.outcome = OutcomeOf(result);
    if (result != CURLE_OK) {
        const bool hasCurlError = *curlError != '\0';
        if (!ownError.empty()) reply.error = ownError;
        else reply.error = hasCurlError ? curlError : curl_easy_strerror(result);
    } else if (reply.statusCode >= 400) {
        reply.outcome = HttpOutcome::ProtocolError;
        reply.error = "the server answered with status " + std::to_string(reply.statusCode);
        // With this status, the partial file on the device is not shorter than the server's file, so it can't be the beginning of that file.
        // Delete it, so that the next attempt downloads the whole file.
        constexpr int rangeNotSatisfiable = 416;
        if (reply.statusCode == rangeNotSatisfiable) DeletePartialFile();
    } else if (SavesToFile() && !FinishFile()) {
        reply.outcome = HttpOutcome::DataProcessingError;
        reply.error = ownError;
    }
    return std::move(reply);
}

// Checks the complete file and gives it its final name. If that fails, deletes the file, sets `ownError` and returns false.
bool Transfer::FinishFile() {
    const bool isEmptyFile = !hasBodyStarted;
    if (isEmptyFile && !PrepareForBody()) return false;
    file.close();
    if (!file) ownError = "cannot write " + PartPath();
    else if (call->request.checkFile) ownError = call->request.checkFile(PartPath());

    std::error_code error;
    if (ownError.empty()) std::filesystem::rename(PartPath(), call->request.saveTo, error);
    if (error) ownError = "cannot write " + call->request.saveTo + ": " + error.message();
    if (!ownError.empty()) DeletePartialFile();
    return ownError.empty();
}

// Does nothing if the reply isn't saved to a file.
void Transfer::DeletePartialFile() {
    std::error_code error;
    if (SavesToFile()) std::filesystem::remove(PartPath(), error);
}

// ---- the background thread ----

class Worker {
public:
    Worker() : thread([this] { Run(); }) {}
    ~Worker() {
        CancelAll();
        isStopping = true;
        WakeUp();
        thread.join();
        curl_multi_cleanup(curlMulti);
    }

    // These functions are called on the main thread.
    void Start(const std::shared_ptr<HttpCall::State>& call) {
        unfinishedCalls.push_back(call);
        {
            const std::lock_guard lock(mutex);
            newCalls.push_back(call);
        }
        WakeUp();
    }
    void Cancel(const std::shared_ptr<HttpCall::State>& call) {
        std::erase(unfinishedCalls, call);
        FinishAsCancelled(*call);
        WakeUp();
    }
    void CancelAll() {
        const auto cancelledCalls = std::exchange(unfinishedCalls, {});
        for (const auto& call : cancelledCalls) FinishAsCancelled(*call);
        WakeUp();
    }

private:
    static CURLM* CreateCurlMulti() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        CURLM* created = curl_multi_init();
        curl_multi_setopt(created, CURLMOPT_MAX_TOTAL_CONNECTIONS, maxConnections);
        return created;
    }

    static void FinishAsCancelled(HttpCall::State& call) {
        call.isCancelled = true;
        call.whenDone = nullptr;
        HttpReply reply;
        reply.error = "cancelled";
        call.Finish(std::move(reply));
    }

    // Makes the background thread look for new and cancelled calls immediately.
    void WakeUp() { curl_multi_wakeup(curlMulti); }

    // The following functions run on the background thread.
    void Run() {
        while (!isStopping) {
            StartNewTransfers();
            RemoveCancelledTransfers();
            int runningCount = 0;
            curl_multi_perform(curlMulti, &runningCount);
            int remainingMessages = 0;
            while (const CURLMsg* message = curl_multi_info_read(curlMulti, &remainingMessages))
                if (message->msg == CURLMSG_DONE) OnTransferDone(message->easy_handle, message->data.result);
            constexpr int maxWait = 1000; // ms
            if (!isStopping) curl_multi_poll(curlMulti, nullptr, 0, maxWait, nullptr);
        }
        for (const auto& [handle, transfer] : transfers) Abort(handle);
        transfers.clear();
    }

    void StartNewTransfers() {
        std::vector<std::shared_ptr<HttpCall::State>> calls;
        {
            const std::lock_guard lock(mutex);
            calls.swap(newCalls);
        }
        for (const auto& call : calls) {
            if (call->isCancelled) continue;
            auto transfer = std::make_unique<Transfer>(call);
            CURL* const handle = transfer->Handle();
            transfers.emplace(handle, std::move(transfer));
            curl_multi_add_handle(curlMulti, handle);
        }
    }

    void RemoveCancelledTransfers() {
        for (auto entry = transfers.begin(); entry != transfers.end();) {
            const auto& [handle, transfer] = *entry;
            if (transfer->call->isCancelled) {
                Abort(handle);
                entry = transfers.erase(entry);
            } else {
                ++entry;
            }
        }
    }

    void Abort(CURL* handle) {
        curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L); // don't wait for a host name that is still being looked up
        curl_multi_remove_handle(curlMulti, handle);
    }

    void OnTransferDone(CURL* handle, CURLcode result) {
        curl_multi_remove_handle(curlMulti, handle);
        const auto entry = transfers.extract(handle);
        Transfer& transfer = *entry.mapped();
        if (transfer.call->isCancelled) return;
        HttpReply reply = transfer.Complete(result);
        MainThread::Post([this, call = transfer.call, reply = std::move(reply)] {
            // The worker can have been destroyed by now. Its destructor cancels all calls, so only use `this` if the call wasn't cancelled.
            const bool wasCancelled = call->isDone;
            if (wasCancelled) return;
            std::erase(unfinishedCalls, call);
            call->Finish(reply);
        });
    }

    CURLM* const curlMulti = CreateCurlMulti();
    std::vector<std::shared_ptr<HttpCall::State>> unfinishedCalls; // only used on the main thread
    std::mutex mutex;                                              // protects `newCalls`
    std::vector<std::shared_ptr<HttpCall::State>> newCalls;        // from the main thread to the background thread
    std::map<CURL*, std::unique_ptr<Transfer>> transfers;          // only used on the background thread
    std::atomic<bool> isStopping = false;
    std::thread thread; // must be the last member: it uses the others as soon as it starts
};

// Null before the first request and after `Http::Stop`.
std::unique_ptr<Worker>& CurrentWorker() {
    static std::unique_ptr<Worker> worker;
    return worker;
}

Worker& GetOrStartWorker() {
    if (!CurrentWorker()) CurrentWorker() = std::make_unique<Worker>();
    return *CurrentWorker();
}

} // namespace

bool HttpCall::IsDone() const { return !state || state->isDone; }
const HttpReply& HttpCall::Reply() const {
    static const HttpReply noReply;
    return state ? state->reply : noReply;
}
int64_t HttpCall::TotalBytes() const { return state ? state->totalBytes.load() : 0; }
int64_t HttpCall::DownloadedBytes() const { return state ? state->downloadedBytes.load() : 0; }

void HttpCall::Cancel() {
    if (!IsDone()) GetOrStartWorker().Cancel(state);
}

HttpCall Http::Send(HttpRequest request, std::function<void(const HttpReply&)> whenDone) {
    HttpCall call;
    call.state = std::make_shared<HttpCall::State>();
    call.state->request = std::move(request);
    call.state->whenDone = std::move(whenDone);
    const std::string invalidHeader = FindInvalidHeader(call.state->request.headers);
    if (invalidHeader.empty()) {
        GetOrStartWorker().Start(call.state);
        return call;
    }
    // Like any other reply, this error arrives in a later frame.
    MainThread::Post([state = call.state, invalidHeader] {
        HttpReply reply;
        reply.outcome = HttpOutcome::ProtocolError;
        reply.error = "the header \"" + invalidHeader + "\" cannot be sent";
        state->Finish(std::move(reply));
    });
    return call;
}

void Http::CancelAll() {
    if (CurrentWorker()) CurrentWorker()->CancelAll();
}

void Http::Stop() { CurrentWorker().reset(); }

} // namespace engine
