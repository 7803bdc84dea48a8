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

// HTTP for the main thread (WebRequest) and for workers (HttpGet). Certificates are checked, redirects never lead
// from https to http, and no other protocol is spoken.
namespace engine {

struct FormPart {
    std::string name;
    Bytes data;
    std::string fileName{};  // empty for a plain field
    std::string contentType{};
};

// A request that the main thread starts and looks at once per frame. Its results change only between frames, so it
// is never done inside the call that starts it. Answers above 64 MB are errors, and so are 30 seconds without a
// byte in either direction. Dropping the last reference aborts it.
class WebRequest : public Shared {
public:
    static std::shared_ptr<WebRequest> Get(const std::string& url);
    static std::shared_ptr<WebRequest> Post(const std::string& url, Bytes body,
                                            const std::string& contentType = "application/octet-stream");
    static std::shared_ptr<WebRequest> PostForm(const std::string& url, std::vector<FormPart> parts);
    ~WebRequest() override;

    const std::string& Url() const { return url_; }
    float Progress() const { return progress_; }  // of the answer, 0 to 1; moves while bytes arrive
    bool Done() const { return done_; }
    const std::string& Error() const { return error_; }  // also set for a status of 400 and more
    int Status() const { return status_; }               // 0 without an answer
    const Bytes& Content() const { return content_; }
    std::string Text() const { return {content_.begin(), content_.end()}; }

    static inline std::atomic<double> SecondsOfSilence = 30;  // until a request fails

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

void PollWebRequests();  // called by the frame: shows what the transfer thread has reached

// What one HttpGet came to.
struct HttpResult {
    int status = 0;  // of the last answer; 0 without one
    bool stopped = false;
    std::string error{};  // empty when the whole answer arrived

    bool Ok() const { return error.empty() && !stopped; }
};
// Gets the body piece by piece; `offset` is the place of the piece in the whole file. A server may ignore `from`
// and send all: the first piece then has offset 0.
using HttpSink = std::function<void(std::int64_t offset, std::string_view data)>;

struct HttpLimits {
    double secondsToAnswer = 30;
    double secondsPerRead = 30;
};

// Blocks until the download ends, fails or `stop` returns true (asked before each piece and every 50 ms). For
// worker threads. With `from` above 0 the open range from there is asked for. Bodies of error answers never reach
// the sink; an exception of the sink ends the download and leaves this call.
HttpResult HttpGet(const std::string& url, std::int64_t from, const HttpSink& sink,
                   const std::function<bool()>& stop = {}, HttpLimits limits = {});

}  // namespace engine
