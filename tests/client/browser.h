/*
 * Starts Chromium as a child process and controls it over its DevTools protocol. The constructor
 * waits for the port that Chromium picks, asks over HTTP for the address of its page, and opens a
 * WebSocket there. From then on, everything goes through Call, which sends one command and reads
 * until its answer comes, collecting the page's uncaught errors on the way. Nothing is read
 * between calls, so events wait in the connection until the next one.
 */
#pragma once
#include <fcntl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <boost/beast/websocket.hpp>
#include <csignal>
#include <fstream>

#include "engine/services/files.h"
#include "engine/services/json.h"
#include "engine/services/text.h"
#include "kit/temp_folder.h"
#include "kit/wait.h"

// Handed to posix_spawnp, so that Chromium gets the environment of the test.
extern char** environ;

// A real browser without a window, which a test controls as its developer tools do:
//
//     Browser browser("http://127.0.0.1:18090/", 960, 540);
//     browser.Call("Input.insertText", {{"text", "Hello"}});
//     int pieces = browser.Evaluate("page.scene.pieces.size").As<int>();
class Browser {
public:
    using Json = engine::Json;

    Browser(const std::string& address, int width, int height) {
        Start(address, width, height);
        std::string port;
        const auto isReady = [&] {
            std::ifstream file(profile_ / "DevToolsActivePort");
            // The port is the first line of the file, and more follows. If reading stops at the
            // end of the file, the line may be half written: "418" without a line break isn't
            // accepted, but "41873" with one is.
            return bool(std::getline(file, port)) && file.good();
        };
        if (!kit::WaitFor(isReady)) throw std::runtime_error("Chromium doesn't start");
        port_ = std::uint16_t(std::stoi(port));
        std::string target;
        kit::WaitFor([&] {  // its page may not be listed at once
            const Json pages = Json::Parse(Get("/json/list"));
            for (const Json& page : pages.Items())
                if (page.At("type").As<std::string>() == "page")
                    target = page.At("webSocketDebuggerUrl").As<std::string>();
            return !target.empty();
        });
        Connect(socket_.next_layer());
        // Zero lifts Beast's limit on the size of a message, as an answer can be as large as the
        // value that a script returns.
        socket_.read_message_max(0);
        // The handshake wants host and path separately, so everything before "/devtools" is cut
        // off: what remains is, for example, "/devtools/page/7A".
        socket_.handshake(engine::Format("127.0.0.1:{0}", port_), target.substr(target.find("/devtools")));
        Call("Runtime.enable");  // reports the errors of the page, also earlier ones
    }
    ~Browser() {
        ::kill(process_, SIGKILL);
        ::waitpid(process_, nullptr, 0);
    }

    // Blocks until Chromium answers. If the third call meets an uncaught error of the page first,
    // it stores that event, reads on, and returns the result with id 3. An answer that reports an
    // error is thrown.
    Json Call(const std::string& method, Json::Object parameters = {}) {
        // Ids start at 1, because the loop below reads a missing id as 0, and an event must never
        // pass for an answer.
        const int id = ++calls_;
        socket_.write(boost::asio::buffer(
            Json(Json::Object{{"id", id}, {"method", method}, {"params", std::move(parameters)}}).Dump()));
        while (true) {
            // A new buffer for each message, since read appends to what a buffer already holds.
            boost::beast::flat_buffer buffer;
            socket_.read(buffer);
            const Json answer = Json::Parse(boost::beast::buffers_to_string(buffer.data()));
            if (answer.Get("method", "") == "Runtime.exceptionThrown") errors_.push_back(answer.Dump());
            if (answer.Get("id", 0) != id) continue;  // an event
            if (const Json* error = answer.Find("error")) throw std::runtime_error(method + ": " + error->Dump());
            return answer.At("result");
        }
    }
    // Returns a copy of the script's value as JSON. A promise isn't awaited, so a script that
    // works asynchronously has to leave a mark in the page that later calls can look for.
    Json Evaluate(const std::string& script) {
        const auto run = [&] {
            return Call("Runtime.evaluate", {{"expression", script}, {"returnByValue", true}});
        };
        Json result;
        try {
            result = run();
        } catch (const std::runtime_error&) {
            // Tried only once more, and a second failure reaches the caller. A script that throws
            // isn't repeated, as this arrives as a normal answer with exceptionDetails.
            result = run();  // the page was loading itself again
        }
        if (const Json* error = result.Find("exceptionDetails"))
            throw std::runtime_error(script + ": " + error->Dump());
        const Json* value = result.At("result").Find("value");
        // A script that yields undefined has no value in its answer, and gives a null Json here.
        return value ? *value : Json();
    }

    // What the page's scripts have thrown and nobody has caught.
    const std::vector<std::string>& Errors() {
        Evaluate("0");  // receives the latest ones
        // The list is never emptied, and later calls add to the one that the caller refers to.
        return errors_;
    }

private:
    void Start(const std::string& address, int width, int height) {
        // Port 0 lets Chromium choose a free one, so several browsers can run side by side. It
        // writes its choice into the profile folder, where the constructor looks for it.
        std::vector<std::string> arguments{"chromium",
                                           "--headless=new",
                                           "--remote-debugging-port=0",
                                           "--user-data-dir=" + profile_.Path().string(),
                                           engine::Format("--window-size={0},{1}", width, height),
                                           "--hide-scrollbars",
                                           "--use-angle=swiftshader",
                                           "--enable-unsafe-swiftshader",  // draws without a graphics card
                                           "--no-first-run",
                                           "--disable-background-networking",
                                           "--disable-component-update",
                                           "--disable-sync"};
        if (::geteuid() == 0) arguments.push_back("--no-sandbox");  // Chromium doesn't start as root otherwise
        arguments.push_back(address);
        // The pointers lead into the strings, so all arguments must be in place before: another
        // push_back could move them. The null pointer marks the end.
        std::vector<char*> pointers;
        for (std::string& argument : arguments) pointers.push_back(argument.data());
        pointers.push_back(nullptr);
        posix_spawn_file_actions_t silent;
        posix_spawn_file_actions_init(&silent);
        // Standard output and standard error, which would otherwise mix with the report of the
        // tests.
        for (const int output : {1, 2})
            posix_spawn_file_actions_addopen(&silent, output, "/dev/null", O_WRONLY, 0);
        posix_spawn_file_actions_addclosefrom_np(&silent, 3);  // the browser would keep the screen's port open
        const int error = ::posix_spawnp(&process_, "chromium", &silent, nullptr, pointers.data(), environ);
        // Comes before the check, so it is released whether or not the start succeeded.
        // posix_spawnp returns its error, so this call can't overwrite it.
        posix_spawn_file_actions_destroy(&silent);
        if (error) throw std::runtime_error("Chromium isn't installed");
    }
    void Connect(boost::asio::ip::tcp::socket& socket) const {
        socket.connect({boost::asio::ip::address_v4::loopback(), port_});
    }
    std::string Get(const std::string& path) {
        namespace http = boost::beast::http;
        // Each request has a connection of its own, which closes on return. The WebSocket's
        // connection can't be shared with it.
        boost::asio::ip::tcp::socket socket(context_);
        Connect(socket);
        // 11 is Beast's way to write HTTP 1.1, which demands the Host field set below.
        http::request<http::empty_body> request(http::verb::get, path, 11);
        request.set(http::field::host, "127.0.0.1");
        http::write(socket, request);
        boost::beast::flat_buffer buffer;
        http::response<http::string_body> answer;
        http::read(socket, buffer, answer);
        return answer.body();
    }

    // Outlives the browser process, because the destructor waits for its end before any member is
    // destroyed.
    kit::TempFolder profile_;
    pid_t process_ = 0;
    std::uint16_t port_ = 0;
    int calls_ = 0;
    std::vector<std::string> errors_;
    // Must stay above the socket, which is built from it and has to be destroyed first.
    boost::asio::io_context context_;
    boost::beast::websocket::stream<boost::asio::ip::tcp::socket> socket_{context_};
};
