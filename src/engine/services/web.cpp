#include "engine/services/web.h"

#include <curl/curl.h>
#include <sys/socket.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <exception>
#include <mutex>

#include "engine/services/log.h"
#include "engine/services/worker.h"

namespace engine {
namespace {

using SteadyClock = std::chrono::steady_clock;

template <auto Function>
struct Free {
    void operator()(auto* resource) const { Function(resource); }
};
using Easy = std::unique_ptr<CURL, Free<curl_easy_cleanup>>;
using Multi = std::unique_ptr<CURLM, Free<curl_multi_cleanup>>;
using HeaderList = std::unique_ptr<curl_slist, Free<curl_slist_free_all>>;
using Form = std::unique_ptr<curl_mime, Free<curl_mime_free>>;

void StartLibrary() {
    static const bool started = [] {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        // At exit this runs before the library's own clean-up, which must not happen during a transfer.
        std::atexit(&Worker::JoinAll);
        return true;
    }();
    (void)started;
}

// Refuses redirects from https back to http, also when there are other redirects in between.
struct Route {
    CURL* easy = nullptr;
    bool secure = false;
    bool refused = false;
    static int Check(void* self, char*, char*, int, int) {
        auto& route = *static_cast<Route*>(self);
        char* url = nullptr;
        curl_easy_getinfo(route.easy, CURLINFO_EFFECTIVE_URL, &url);
        bool secure = url && StartsWithIgnoreCase(url, "https:");
        route.refused = route.secure && !secure;
        route.secure |= secure;
        return route.refused ? CURL_PREREQFUNC_ABORT : CURL_PREREQFUNC_OK;
    }
};

// True for addresses of this machine, which no proxy can reach.
bool IsOnThisMachine(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), &curl_url_cleanup);
    char* host = nullptr;
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK ||
        curl_url_get(parts.get(), CURLUPART_HOST, &host, 0) != CURLUE_OK)
        return false;
    const std::string name = ToLower(host);
    curl_free(host);
    return name == "localhost" || name == "[::1]" || name.starts_with("127.");
}

Easy NewTransfer(const std::string& url, Route& route, char* errorText) {
    StartLibrary();
    Easy easy(curl_easy_init());
    if (!easy) throw std::runtime_error("can't start a download");
    route.easy = easy.get();
    curl_easy_setopt(easy.get(), CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy.get(), CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy.get(), CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    if (IsOnThisMachine(url)) curl_easy_setopt(easy.get(), CURLOPT_NOPROXY, "*");
    curl_easy_setopt(easy.get(), CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy.get(), CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(easy.get(), CURLOPT_PREREQFUNCTION, &Route::Check);
    curl_easy_setopt(easy.get(), CURLOPT_PREREQDATA, &route);
    curl_easy_setopt(easy.get(), CURLOPT_NOSIGNAL, 1L);
    // A connection may end silently, for example when a phone changes its network, and each request on it would
    // wait for `SecondsOfSilence`. HTTP/2 would send all of them over the same one, so a dead connection would
    // never be idle long enough to be given up.
    curl_easy_setopt(easy.get(), CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    curl_easy_setopt(easy.get(), CURLOPT_MAXAGE_CONN, 5L);
    curl_easy_setopt(easy.get(), CURLOPT_BUFFERSIZE, 256L * 1024);
    errorText[0] = 0;
    curl_easy_setopt(easy.get(), CURLOPT_ERRORBUFFER, errorText);
    return easy;
}

int StatusOf(CURL* easy) {
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    return int(status);
}

std::string ErrorOf(CURL* easy, CURLcode code, const Route& route, const char* errorText) {
    if (route.refused) return "refused to be redirected from https to http";
    if (code != CURLE_OK) return errorText[0] ? errorText : curl_easy_strerror(code);
    int status = StatusOf(easy);
    return status >= 300 ? Format("HTTP status {0}", status) : "";
}

}  // namespace

// ---- requests of the main thread (WebRequest) ----

// Answers are held in memory: this limit keeps an endless answer from filling it.
constexpr std::size_t kMostBytes = 64 << 20;

struct WebRequest::Transfer {
    // Set before the start, then used by the transfer thread only.
    std::string url;
    std::string method;
    std::string contentType;
    Bytes body;
    std::vector<FormPart> form;
    Route route;
    char errorText[CURL_ERROR_SIZE] = {};
    Bytes received;
    bool tooLong = false;
    HeaderList headers;
    Easy easy;  // destroyed before the members above, which it uses
    Form mime;

    std::array<std::int64_t, 3> moved{};  // bytes sent, bytes received and size of the headers at the last check
    SteadyClock::time_point lastSign = SteadyClock::now();

    std::atomic<bool> dropped = false;  // the request was destroyed: abort the transfer
    std::atomic<float> progress = 0;
    // Written before `ended` is set, and read only afterwards.
    std::atomic<bool> ended = false;
    int status = 0;
    std::string error;
    Bytes content;

    void Open();
    bool Silent();
    void End(std::string why) {
        status = easy ? StatusOf(easy.get()) : 0;
        error = std::move(why);
        content = std::move(received);
        mime.reset();
        easy.reset();
        if (error.empty()) progress = 1;
        ended = true;
    }
    static std::size_t Receive(char* data, std::size_t, std::size_t size, void* self) {
        auto& transfer = *static_cast<Transfer*>(self);
        transfer.tooLong = size > kMostBytes - transfer.received.size();
        if (transfer.tooLong) return 0;
        transfer.received.insert(transfer.received.end(), data, data + size);
        return size;
    }
    static int Progress(void* self, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
        auto& transfer = *static_cast<Transfer*>(self);
        // When the length is unknown, the value must still grow with each byte, because callers give up on a
        // download that makes no progress.
        constexpr double kHalfWay = 1 << 20;
        double part = total > 0 ? double(now) / double(total) : double(now) / (double(now) + kHalfWay);
        transfer.progress = float(std::clamp(part, 0.0, 1.0));
        return transfer.dropped ? 1 : 0;
    }
};

// The system would accept megabytes of an upload at once. On a slow connection the transfer would then look silent
// while they are sent.
static int KeepBufferSmall(void*, curl_socket_t socket, curlsocktype) {
    const int size = 128 << 10;
    setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &size, sizeof size);
    return CURL_SOCKOPT_OK;
}

void WebRequest::Transfer::Open() {
    easy = NewTransfer(url, route, errorText);
    curl_easy_setopt(easy.get(), CURLOPT_SOCKOPTFUNCTION, &KeepBufferSmall);
    curl_easy_setopt(easy.get(), CURLOPT_WRITEFUNCTION, &Receive);
    curl_easy_setopt(easy.get(), CURLOPT_WRITEDATA, this);
    curl_easy_setopt(easy.get(), CURLOPT_XFERINFOFUNCTION, &Progress);
    curl_easy_setopt(easy.get(), CURLOPT_XFERINFODATA, this);
    curl_easy_setopt(easy.get(), CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easy.get(), CURLOPT_PRIVATE, this);
    if (method == "GET") return;
    if (form.empty()) {
        curl_easy_setopt(easy.get(), CURLOPT_POST, 1L);
        curl_easy_setopt(easy.get(), CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
        curl_easy_setopt(easy.get(), CURLOPT_POSTFIELDS, body.empty() ? "" : reinterpret_cast<char*>(body.data()));
        headers.reset(curl_slist_append(headers.release(), ("Content-Type: " + contentType).c_str()));
    } else {
        mime.reset(curl_mime_init(easy.get()));
        for (const FormPart& from : form) {
            curl_mimepart* part = curl_mime_addpart(mime.get());
            curl_mime_name(part, from.name.c_str());
            curl_mime_data(part, reinterpret_cast<const char*>(from.data.data()), from.data.size());
            if (!from.fileName.empty()) curl_mime_filename(part, from.fileName.c_str());
            if (!from.contentType.empty()) curl_mime_type(part, from.contentType.c_str());
        }
        curl_easy_setopt(easy.get(), CURLOPT_MIMEPOST, mime.get());
    }
    // Sends no "Expect" header, because many small servers never answer it.
    headers.reset(curl_slist_append(headers.release(), "Expect:"));
    curl_easy_setopt(easy.get(), CURLOPT_HTTPHEADER, headers.get());
}

bool WebRequest::Transfer::Silent() {
    curl_off_t sent = 0, received = 0;
    long headers = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_SIZE_UPLOAD_T, &sent);
    curl_easy_getinfo(easy.get(), CURLINFO_SIZE_DOWNLOAD_T, &received);
    curl_easy_getinfo(easy.get(), CURLINFO_HEADER_SIZE, &headers);
    const std::array<std::int64_t, 3> all{sent, received, headers};
    const auto now = SteadyClock::now();
    if (all != moved) lastSign = now;
    moved = all;
    return std::chrono::duration<double>(now - lastSign).count() >= SecondsOfSilence;
}

// The thread that runs all requests of the main thread.
struct WebService {
    using Transfer = WebRequest::Transfer;

    std::vector<WebRequest*> requests;  // unfinished requests; main thread only

    std::mutex lock;
    std::vector<std::shared_ptr<Transfer>> starting;
    std::unique_ptr<Worker> worker;  // main thread only
    Multi multi;

    void Start(std::shared_ptr<Transfer> transfer) {
        if (!multi) {
            StartLibrary();
            multi.reset(curl_multi_init());
        }
        if (worker && (worker->Stopping() || worker->Ended())) worker.reset();
        {
            std::lock_guard guard(lock);
            starting.push_back(std::move(transfer));
        }
        if (!worker) worker = std::make_unique<Worker>("web requests", [this](Worker& self) { Run(self); });
        curl_multi_wakeup(multi.get());
    }

    void Run(Worker& self) {
        std::stop_callback wake(self.Token(), [this] { curl_multi_wakeup(multi.get()); });
        std::vector<std::shared_ptr<Transfer>> running;
        while (!self.Stopping()) {
            Begin(running);
            int count = 0;
            curl_multi_perform(multi.get(), &count);
            int left = 0;
            while (CURLMsg* message = curl_multi_info_read(multi.get(), &left))
                if (message->msg == CURLMSG_DONE) Finish(running, message->easy_handle, message->data.result);
            DropAbandoned(running);
            curl_multi_poll(multi.get(), nullptr, 0, int(std::min(1000.0, WebRequest::SecondsOfSilence * 250)),
                            nullptr);
        }
        Begin(running);
        for (auto& transfer : running) {
            curl_multi_remove_handle(multi.get(), transfer->easy.get());
            transfer->End("the client is quitting");
        }
    }

    void Begin(std::vector<std::shared_ptr<Transfer>>& running) {
        std::vector<std::shared_ptr<Transfer>> fresh;
        {
            std::lock_guard guard(lock);
            fresh.swap(starting);
        }
        for (auto& transfer : fresh) {
            try {
                transfer->Open();
                curl_multi_add_handle(multi.get(), transfer->easy.get());
                running.push_back(std::move(transfer));
            } catch (const std::exception& error) {
                transfer->End(error.what());
            }
        }
    }

    void Finish(std::vector<std::shared_ptr<Transfer>>& running, CURL* easy, CURLcode code) {
        auto found =
            std::find_if(running.begin(), running.end(), [&](const auto& t) { return t->easy.get() == easy; });
        auto transfer = std::move(*found);
        running.erase(found);
        curl_multi_remove_handle(multi.get(), easy);
        transfer->End(transfer->tooLong ? Format("the answer is longer than {0} bytes", kMostBytes)
                                        : ErrorOf(easy, code, transfer->route, transfer->errorText));
    }

    void DropAbandoned(std::vector<std::shared_ptr<Transfer>>& running) {
        std::erase_if(running, [&](const auto& transfer) {
            const bool dropped = transfer->dropped;
            if (!dropped && !transfer->Silent()) return false;
            curl_multi_remove_handle(multi.get(), transfer->easy.get());
            transfer->End(dropped ? "dropped"
                                  : Format("no byte was sent or received for {0} seconds",
                                           WebRequest::SecondsOfSilence.load()));
            return true;
        });
    }
};

namespace {
// Never destroyed: static objects may hold requests until the program ends.
WebService& Service() {
    static WebService& service = *new WebService;
    return service;
}
}  // namespace

WebRequest::WebRequest(std::shared_ptr<Transfer> transfer) : transfer_(std::move(transfer)), url_(transfer_->url) {
    Service().requests.push_back(this);
}

WebRequest::~WebRequest() {
    if (done_) return;
    std::erase(Service().requests, this);
    transfer_->dropped = true;
    curl_multi_wakeup(Service().multi.get());
}

std::shared_ptr<WebRequest> WebRequest::Start(std::shared_ptr<Transfer> transfer) {
    std::shared_ptr<WebRequest> request(new WebRequest(transfer));
    Service().Start(std::move(transfer));
    return request;
}

std::shared_ptr<WebRequest> WebRequest::Get(const std::string& url) {
    auto transfer = std::make_shared<Transfer>();
    transfer->url = url;
    transfer->method = "GET";
    return Start(std::move(transfer));
}

std::shared_ptr<WebRequest> WebRequest::Post(const std::string& url, Bytes body, const std::string& contentType) {
    auto transfer = std::make_shared<Transfer>();
    transfer->url = url;
    transfer->method = "POST";
    transfer->body = std::move(body);
    transfer->contentType = contentType;
    return Start(std::move(transfer));
}

std::shared_ptr<WebRequest> WebRequest::PostForm(const std::string& url, std::vector<FormPart> parts) {
    auto transfer = std::make_shared<Transfer>();
    transfer->url = url;
    transfer->method = "POST";
    transfer->form = std::move(parts);
    return Start(std::move(transfer));
}

void PollWebRequests() {
    std::erase_if(Service().requests, [](WebRequest* request) {
        WebRequest::Transfer& transfer = *request->transfer_;
        bool ended = transfer.ended;
        request->progress_ = transfer.progress;
        if (!ended) return false;
        request->status_ = transfer.status;
        request->error_ = std::move(transfer.error);
        request->content_ = std::move(transfer.content);
        request->done_ = true;
        return true;
    });
}

// ---- downloads of worker threads (HttpGet) ----

namespace {

struct Download {
    const HttpSink& sink;
    const std::function<bool()>& stop;
    std::int64_t from;
    Easy easy{};
    Route route{};
    char errorText[CURL_ERROR_SIZE] = {};
    std::int64_t offset = -1;  // of the next piece in the file; -1 before the first piece
    bool answered = false;
    bool stopped = false;
    SteadyClock::time_point lastSign = SteadyClock::now();
    std::exception_ptr thrown{};

    std::int64_t FirstOffset() const {
        if (StatusOf(easy.get()) != 206) return 0;
        curl_header* header = nullptr;
        if (curl_easy_header(easy.get(), "Content-Range", 0, CURLH_HEADER, -1, &header) != CURLHE_OK) return from;
        std::string_view range = header->value;  // such as "bytes 5-9/10"
        range = Trim(range.substr(std::min(range.size(), range.find(' '))));
        return ParseInt64(range.substr(0, range.find('-'))).value_or(from);
    }

    static std::size_t Head(char*, std::size_t, std::size_t size, void* self) {
        auto& download = *static_cast<Download*>(self);
        int status = StatusOf(download.easy.get());
        download.answered = status >= 200 && (status < 300 || status >= 400);
        if (download.answered) download.lastSign = SteadyClock::now();
        return size;
    }
    static std::size_t Body(char* data, std::size_t, std::size_t size, void* self) {
        auto& download = *static_cast<Download*>(self);
        int status = StatusOf(download.easy.get());
        download.lastSign = SteadyClock::now();
        if (status < 200 || status >= 300) return size;
        try {
            if (download.stop && download.stop()) {
                download.stopped = true;
                return 0;
            }
            if (download.offset < 0) download.offset = download.FirstOffset();
            download.sink(download.offset, {data, size});
            download.offset += std::int64_t(size);
            download.lastSign = SteadyClock::now();  // the time that the sink takes doesn't count as silence
            return size;
        } catch (...) {
            download.thrown = std::current_exception();
            return 0;
        }
    }
};

}  // namespace

HttpResult HttpGet(const std::string& url, std::int64_t from, const HttpSink& sink,
                   const std::function<bool()>& stop, HttpLimits limits) {
    Download download{.sink = sink, .stop = stop, .from = from};
    download.easy = NewTransfer(url, download.route, download.errorText);
    CURL* easy = download.easy.get();
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, &Download::Head);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, &download);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &Download::Body);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &download);
    if (from > 0) curl_easy_setopt(easy, CURLOPT_RANGE, Format("{0}-", from).c_str());

    // The next downloads of this thread use the same connection.
    static thread_local const Multi multi(curl_multi_init());
    curl_multi_add_handle(multi.get(), easy);
    HttpResult result;
    for (bool ended = false; !ended;) {
        int running = 0, left = 0;
        curl_multi_perform(multi.get(), &running);
        while (CURLMsg* message = curl_multi_info_read(multi.get(), &left)) {
            ended = true;
            result.error = ErrorOf(easy, message->data.result, download.route, download.errorText);
        }
        if (ended) break;
        if (stop && stop()) {
            download.stopped = true;
            break;
        }
        double waited = std::chrono::duration<double>(SteadyClock::now() - download.lastSign).count();
        double limit = download.answered ? limits.secondsPerRead : limits.secondsToAnswer;
        if (waited >= limit) {
            result.error = Format("no {0} within {1} seconds", download.answered ? "data" : "answer", limit);
            break;
        }
        curl_multi_poll(multi.get(), nullptr, 0, 50, nullptr);
    }
    result.status = StatusOf(easy);
    result.stopped = download.stopped;
    if (result.stopped) result.error.clear();
    curl_multi_remove_handle(multi.get(), easy);
    if (download.thrown) std::rethrow_exception(download.thrown);
    return result;
}

}  // namespace engine
