#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/shared.h"
#include "engine/services/files.h"

// HTTP for the main thread (WebRequest) and for worker threads (HttpGet). Certificates are checked. Redirects from
// https to http, and to any other protocol, are refused.
namespace engine {

struct FormPart {
    std::string name;
    Bytes data;
    std::string fileName{};  // empty for a plain field
    std::string contentType{};
};

// A request of the main thread. Its results change only at the start of a frame, so it is never done inside the
// call that starts it. Answers above 64 MB are errors, and so are 30 seconds without a byte in either direction.
// Destroying the last reference aborts the request.
class WebRequest : public Shared {
public:
    static std::shared_ptr<WebRequest> Get(const std::string& url);
    static std::shared_ptr<WebRequest> Post(const std::string& url, Bytes body,
                                            const std::string& contentType = "application/octet-stream");
    static std::shared_ptr<WebRequest> PostForm(const std::string& url, std::vector<FormPart> parts);
    ~WebRequest() override;

    const std::string& Url() const { return url_; }
    float Progress() const { return progress_; }  // of the download, 0 to 1; grows with each byte
    bool Done() const { return done_; }
    const std::string& Error() const { return error_; }  // empty on success; also set for a status of 300 or more
    int Status() const { return status_; }               // 0 when there was no answer
    const Bytes& Content() const { return content_; }
    std::string Text() const { return {content_.begin(), content_.end()}; }

    // A request fails after so many seconds without a byte.
    static inline std::atomic<double> SecondsOfSilence = 30;

private:
    friend void PollWebRequests();
    struct Transfer;
    friend struct WebService;
    explicit WebRequest(std::shared_ptr<Transfer> transfer);
    static std::shared_ptr<WebRequest> Start(std::shared_ptr<Transfer> transfer);

    std::shared_ptr<Transfer> transfer_;  // shared with the transfer thread
    std::string url_;
    float progress_ = 0;
    bool done_ = false;
    int status_ = 0;
    std::string error_;
    Bytes content_;
};

void PollWebRequests();  // called by each frame: copies the results of the transfer thread

// The result of one HttpGet.
struct HttpResult {
    int status = 0;  // status of the last answer; 0 when there was none
    bool stopped = false;
    std::string error{};  // empty on success and when stopped; also set for a status of 300 or more

    bool Ok() const { return error.empty() && !stopped; }
};
// Receives the body piece by piece; `offset` is the position of the piece in the whole file. A server may ignore
// `from` and send the whole file: the first piece then has offset 0.
using HttpSink = std::function<void(std::int64_t offset, std::string_view data)>;

struct HttpLimits {
    double secondsToAnswer = 30;
    double secondsPerRead = 30;
};

// Downloads a file; for worker threads. It blocks until the download ends or fails, or `stop` returns true (called
// before each piece and every 50 ms). With `from` above 0, only the bytes from there on are requested. The sink
// doesn't get the bodies of error answers. When it throws, the download ends and HttpGet throws the same
// exception.
HttpResult HttpGet(const std::string& url, std::int64_t from, const HttpSink& sink,
                   const std::function<bool()>& stop = {}, HttpLimits limits = {});

}  // namespace engine
