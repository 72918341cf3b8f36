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

namespace engine {

namespace {

constexpr long connectTimeout = 15; // seconds
constexpr long stallTimeout = 20;   // seconds without a byte, for requests without a time limit
constexpr long mostRedirects = 8;
constexpr long mostConnections = 16; // further requests wait for a free one
constexpr size_t largestHeaders = 256 << 10;

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

std::string UrlEncode(const HttpFields& fields) {
    std::string text;
    for (const auto& [name, value] : fields) text += (text.empty() ? "" : "&") + engine::UrlEncode(name) + "=" + engine::UrlEncode(value);
    return text;
}

std::string UnusableHeader(const HttpFields& headers) {
    for (const auto& [name, value] : headers)
        if (name.empty() || name.find_first_of("\r\n: ") != std::string::npos || value.find_first_of("\r\n") != std::string::npos) return name;
    return {};
}

} // namespace

struct HttpCall::State {
    HttpRequest request;
    std::function<void(const HttpReply&)> whenDone;
    HttpReply reply; // the main thread's, set when it is done
    bool isDone = false;
    std::atomic<int64_t> total = 0, downloaded = 0;
    std::atomic<bool> isCancelled = false;

    void Finish(HttpReply result) {
        if (isDone) return;
        reply = std::move(result);
        isDone = true;
        if (const auto callback = std::exchange(whenDone, nullptr)) callback(reply);
    }
};

std::string UrlEncode(std::string_view text) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const unsigned char c : text) {
        if (std::isalnum(c) || c == '-' || c == '.' || c == '_' || c == '~') encoded += char(c);
        else (encoded += '%') += {digits[c >> 4], digits[c & 15]};
    }
    return encoded;
}

std::string HttpReply::Header(std::string_view name) const {
    for (const auto& [key, value] : headers)
        if (EqualIgnoringCase(key, name)) return value;
    return {};
}

namespace {

// One request on the worker thread.
class Transfer {
public:
    explicit Transfer(std::shared_ptr<HttpCall::State> call);
    ~Transfer();
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    CURL* Handle() const { return curl; }
    HttpReply Finish(CURLcode code);
    const std::shared_ptr<HttpCall::State> call;

private:
    void SetUpBody();
    void SetUpFile();
    static size_t TakeHeader(char* data, size_t, size_t size, void* self);
    static size_t TakeBody(char* data, size_t, size_t size, void* self);
    static int TakeProgress(void* self, curl_off_t total, curl_off_t downloaded, curl_off_t, curl_off_t);
    bool BeginBody();
    bool StoreFile();
    std::string PartPath() const { return call->request.saveTo + ".part"; }

    CURL* curl = curl_easy_init();
    curl_slist* headers = nullptr;
    curl_mime* mime = nullptr;
    std::string formText;
    char errorText[CURL_ERROR_SIZE] = "";

    HttpReply reply;
    size_t headerBytes = 0;
    bool hasBody = false;
    std::ofstream file;
    int64_t resumedFrom = 0; // bytes that were there before
    int64_t received = 0;
    std::string ownError; // why a callback ended the transfer
};

Transfer::Transfer(std::shared_ptr<HttpCall::State> theCall) : call(std::move(theCall)) {
    const HttpRequest& request = call->request;
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_ERRORBUFFER, errorText);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, request.url.starts_with("https:") ? "https" : "http,https"); // never down to plain text
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, mostRedirects);
    set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1)); // the next one writes header names in small letters
    set(CURLOPT_CONNECTTIMEOUT, connectTimeout);
    if (request.timeout > 0) {
        set(CURLOPT_TIMEOUT_MS, std::max(1L, long(request.timeout * 1000)));
    } else {
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, stallTimeout);
    }
    set(CURLOPT_HEADERFUNCTION, &TakeHeader);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, &TakeBody);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, &TakeProgress);
    set(CURLOPT_XFERINFODATA, this);

    SetUpBody();
    SetUpFile();
    headers = curl_slist_append(headers, "Expect:"); // no extra round trip before larger forms
    for (const auto& [name, value] : request.headers) headers = curl_slist_append(headers, (name + (value.empty() ? ";" : ": " + value)).c_str());
    set(CURLOPT_HTTPHEADER, headers);
}

Transfer::~Transfer() {
    curl_easy_cleanup(curl);
    curl_slist_free_all(headers);
    curl_mime_free(mime);
    std::error_code error;
    if (!call->request.saveTo.empty() && !call->request.resumesDownload) std::filesystem::remove(PartPath(), error);
}

void Transfer::SetUpBody() {
    const HttpRequest& request = call->request;
    if (!request.files.empty()) {
        mime = curl_mime_init(curl);
        for (const HttpFilePart& file : request.files) {
            curl_mimepart* part = curl_mime_addpart(mime);
            curl_mime_name(part, file.name.c_str());
            curl_mime_filename(part, file.fileName.c_str());
            curl_mime_type(part, "application/octet-stream");
            curl_mime_data(part, file.bytes.data(), file.bytes.size());
        }
        for (const auto& [name, value] : request.form) {
            curl_mimepart* part = curl_mime_addpart(mime);
            curl_mime_name(part, name.c_str());
            curl_mime_data(part, value.data(), value.size());
        }
        curl_easy_setopt(curl, CURLOPT_MIMEPOST, mime);
    } else if (request.isPost || !request.form.empty()) {
        formText = UrlEncode(request.form);
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(formText.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, formText.c_str());
    }
}

void Transfer::SetUpFile() {
    const HttpRequest& request = call->request;
    if (request.saveTo.empty()) {
        curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, ""); // whatever the library can unpack
        return;
    }
    std::error_code error;
    const auto present = std::filesystem::file_size(PartPath(), error);
    if (!request.resumesDownload || error || present == 0) return;
    resumedFrom = int64_t(present);
    curl_easy_setopt(curl, CURLOPT_RANGE, (std::to_string(resumedFrom) + "-").c_str());
}

size_t Transfer::TakeHeader(char* data, size_t, size_t size, void* self) {
    Transfer& transfer = *static_cast<Transfer*>(self);
    std::string_view line(data, size);
    while (!line.empty() && (line.back() == '\r' || line.back() == '\n')) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) transfer.reply.headers.clear(); // of a redirect
    if ((transfer.headerBytes += size) > largestHeaders) {
        transfer.ownError = "the reply's headers are too long";
        return 0;
    }
    const size_t colon = line.find(':');
    if (colon != std::string_view::npos) {
        const size_t start = line.find_first_not_of(" \t", colon + 1);
        transfer.reply.headers.emplace_back(line.substr(0, colon), start == std::string_view::npos ? "" : line.substr(start));
    }
    return size;
}

// Only now it is known what the server sends: the rest of the file, all of it, or an error's page.
bool Transfer::BeginBody() {
    hasBody = true;
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    if (call->request.saveTo.empty() || status >= 400) {
        resumedFrom = 0;
        return true;
    }
    const bool goesOn = resumedFrom > 0 && status == 206 && reply.Header("Content-Range").starts_with("bytes " + std::to_string(resumedFrom) + "-");
    if (status == 206 && !goesOn) {
        ownError = "the server sent another part of the file than was asked for";
        return false;
    }
    if (!goesOn) resumedFrom = 0;
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(PartPath()).parent_path(), error);
    file.open(PartPath(), std::ios::binary | (goesOn ? std::ios::app : std::ios::trunc));
    if (!file) ownError = "cannot write " + PartPath();
    return bool(file);
}

size_t Transfer::TakeBody(char* data, size_t, size_t size, void* self) {
    Transfer& transfer = *static_cast<Transfer*>(self);
    if (!transfer.hasBody && !transfer.BeginBody()) return 0;
    transfer.received += int64_t(size);
    if (transfer.resumedFrom + transfer.received > transfer.call->request.maxReplyBytes) {
        transfer.ownError = "the reply is too large";
        return 0;
    }
    if (!transfer.file.is_open()) {
        transfer.reply.body.append(data, size);
    } else if (!transfer.file.write(data, std::streamsize(size))) {
        transfer.ownError = "cannot write " + transfer.PartPath();
        return 0;
    }
    return size;
}

int Transfer::TakeProgress(void* self, curl_off_t total, curl_off_t downloaded, curl_off_t, curl_off_t) {
    Transfer& transfer = *static_cast<Transfer*>(self);
    HttpCall::State& call = *transfer.call;
    if (total > 0) call.total = transfer.resumedFrom + total;
    if (transfer.hasBody) call.downloaded = transfer.resumedFrom + downloaded;
    return call.isCancelled ? 1 : 0;
}

HttpOutcome OutcomeOf(CURLcode code) {
    switch (code) {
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

HttpReply Transfer::Finish(CURLcode code) {
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    reply.statusCode = int(status);
    reply.outcome = OutcomeOf(code);
    if (code != CURLE_OK) reply.error = !ownError.empty() ? ownError : *errorText ? errorText : curl_easy_strerror(code);
    if (code == CURLE_OK && status >= 400) {
        reply.outcome = HttpOutcome::ProtocolError;
        reply.error = "the server answered with status " + std::to_string(status);
        // What lies there goes on past the end of the server's file: it belongs to another one.
        std::error_code error;
        if (status == 416 && !call->request.saveTo.empty()) std::filesystem::remove(PartPath(), error);
    }
    if (reply.IsSuccess() && !call->request.saveTo.empty() && !StoreFile()) {
        reply.outcome = HttpOutcome::DataProcessingError;
        reply.error = ownError;
    }
    return std::move(reply);
}

bool Transfer::StoreFile() {
    if (!hasBody && !BeginBody()) return false; // an empty file is one too
    file.close();
    std::error_code error;
    if (!file) {
        ownError = "cannot write " + PartPath();
    } else if (call->request.checkFile) {
        ownError = call->request.checkFile(PartPath());
    }
    if (ownError.empty()) std::filesystem::rename(PartPath(), call->request.saveTo, error);
    if (error) ownError = "cannot write " + call->request.saveTo + ": " + error.message();
    if (!ownError.empty()) std::filesystem::remove(PartPath(), error);
    return ownError.empty();
}

class Worker {
public:
    Worker() : thread([this] { Run(); }) {}
    ~Worker() {
        CancelAll();
        isStopping = true;
        curl_multi_wakeup(multi);
        thread.join();
        curl_multi_cleanup(multi);
    }

    void Start(const std::shared_ptr<HttpCall::State>& call) {
        calls.push_back(call);
        {
            const std::lock_guard lock(mutex);
            fresh.push_back(call);
        }
        curl_multi_wakeup(multi);
    }
    void Wake() { curl_multi_wakeup(multi); }
    void Forget(const std::shared_ptr<HttpCall::State>& call) { std::erase(calls, call); }
    void CancelAll() {
        for (const auto& call : std::exchange(calls, {})) Cancel(*call);
        Wake();
    }
    static void Cancel(HttpCall::State& call) {
        call.isCancelled = true;
        call.whenDone = nullptr;
        HttpReply reply;
        reply.error = "cancelled";
        call.Finish(std::move(reply));
    }

private:
    void Run() {
        while (!isStopping) {
            TakeFresh();
            DropCancelled();
            int running = 0;
            curl_multi_perform(multi, &running);
            int left = 0;
            while (const CURLMsg* message = curl_multi_info_read(multi, &left))
                if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
            if (!isStopping) curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
        for (const auto& [handle, transfer] : transfers) Abandon(handle);
        transfers.clear();
    }

    void Abandon(CURL* handle) {
        curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L); // do not wait for a name that nobody resolves
        curl_multi_remove_handle(multi, handle);
    }

    void TakeFresh() {
        std::vector<std::shared_ptr<HttpCall::State>> taken;
        {
            const std::lock_guard lock(mutex);
            taken.swap(fresh);
        }
        for (const auto& call : taken) {
            if (call->isCancelled) continue;
            auto transfer = std::make_unique<Transfer>(call);
            CURL* const handle = transfer->Handle();
            transfers.emplace(handle, std::move(transfer));
            curl_multi_add_handle(multi, handle);
        }
    }

    void DropCancelled() {
        std::erase_if(transfers, [&](const auto& entry) {
            if (!entry.second->call->isCancelled) return false;
            Abandon(entry.first);
            return true;
        });
    }

    void End(CURL* handle, CURLcode code) {
        curl_multi_remove_handle(multi, handle);
        const auto found = transfers.extract(handle);
        Transfer& transfer = *found.mapped();
        if (transfer.call->isCancelled) return;
        MainThread::Post([this, call = transfer.call, reply = transfer.Finish(code)] {
            if (call->isDone) return; // cancelled, at the latest when the worker ended
            Forget(call);
            call->Finish(reply);
        });
    }

    CURLM* const multi = [] {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        CURLM* made = curl_multi_init();
        curl_multi_setopt(made, CURLMOPT_MAX_TOTAL_CONNECTIONS, mostConnections);
        return made;
    }();
    std::vector<std::shared_ptr<HttpCall::State>> calls; // the main thread's view of what is under way
    std::mutex mutex;
    std::vector<std::shared_ptr<HttpCall::State>> fresh;
    std::map<CURL*, std::unique_ptr<Transfer>> transfers; // the worker's
    std::atomic<bool> isStopping = false;
    std::thread thread; // last: it uses the others
};

std::unique_ptr<Worker>& WorkerSlot() {
    static std::unique_ptr<Worker> slot;
    return slot;
}

Worker& Running() {
    if (!WorkerSlot()) WorkerSlot() = std::make_unique<Worker>();
    return *WorkerSlot();
}

} // namespace

bool HttpCall::IsDone() const { return !state || state->isDone; }
const HttpReply& HttpCall::Reply() const {
    static const HttpReply none;
    return state ? state->reply : none;
}
int64_t HttpCall::TotalBytes() const { return state ? state->total.load() : 0; }
int64_t HttpCall::DownloadedBytes() const { return state ? state->downloaded.load() : 0; }

void HttpCall::Cancel() {
    if (IsDone()) return;
    Running().Forget(state);
    Worker::Cancel(*state);
    Running().Wake();
}

HttpCall Http::Send(HttpRequest request, std::function<void(const HttpReply&)> whenDone) {
    HttpCall call;
    call.state = std::make_shared<HttpCall::State>();
    call.state->request = std::move(request);
    call.state->whenDone = std::move(whenDone);
    const std::string wrongHeader = UnusableHeader(call.state->request.headers);
    if (wrongHeader.empty()) {
        Running().Start(call.state);
    } else { // answered like any other, in the next frame
        MainThread::Post([state = call.state, wrongHeader] {
            state->Finish({HttpOutcome::ProtocolError, 0, {}, {}, "the header \"" + wrongHeader + "\" cannot be sent"});
        });
    }
    return call;
}

void Http::CancelAll() {
    if (WorkerSlot()) WorkerSlot()->CancelAll();
}

void Http::Stop() { WorkerSlot().reset(); }

} // namespace engine
