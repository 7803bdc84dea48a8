#pragma once
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <boost/beast/websocket.hpp>
#include <cstdint>
#include <cstring>
#include <string>

#include "engine/services/text.h"

namespace kit {

namespace beast = boost::beast;
namespace http = beast::http;

// A browser that draws nothing, and doesn't have to behave.
struct FakeBrowser {
    // `machine`: the last number of the address that it comes from, 127.0.0.1 or another one.
    explicit FakeBrowser(int port, std::uint32_t machine = 1) : port(port) {
        socket.next_layer().open(boost::asio::ip::tcp::v4());
        socket.next_layer().bind({boost::asio::ip::address_v4(0x7f000000 + machine), 0});
        socket.next_layer().connect({boost::asio::ip::address_v4::loopback(), std::uint16_t(port)});
        socket.next_layer().set_option(boost::asio::ip::tcp::no_delay(true));  // like real browsers
    }

    // Opens the page's connection. Returns whether it was accepted.
    bool Play(const std::string& origin, const std::string& host, const std::string& path = "/play") {
        socket.set_option(beast::websocket::stream_base::decorator(
            [&](beast::websocket::request_type& request) { request.set(http::field::origin, origin); }));
        boost::system::error_code error;
        socket.handshake(host, path, error);
        return !error;
    }
    bool Play() {
        const std::string host = engine::Format("127.0.0.1:{0}", port);
        return Play("http://" + host, host);
    }
    void Say(const std::string& text) {
        socket.text(true);
        socket.write(boost::asio::buffer(text));
    }
    bool HasFrame() { return socket.next_layer().available() > 0; }
    std::uint32_t Read() {  // the number of the next frame
        beast::flat_buffer buffer;
        socket.read(buffer);
        std::uint32_t number;
        std::memcpy(&number, buffer.cdata().data(), 4);
        return number;
    }
    using Headers = std::initializer_list<std::pair<const char*, const char*>>;
    void Ask(const std::string& path, Headers headers = {}) {
        http::request<http::empty_body> request(http::verb::get, path, 11);
        request.set(http::field::host, engine::Format("127.0.0.1:{0}", port));
        for (const auto& [name, value] : headers) request.set(name, value);
        http::write(socket.next_layer(), request);
    }
    unsigned Get(const std::string& path, std::string* body = nullptr, Headers headers = {}) {
        Ask(path, headers);
        beast::flat_buffer buffer;
        http::response<http::string_body> answer;
        http::read(socket.next_layer(), buffer, answer);
        if (body) *body = answer.body();
        return answer.result_int();
    }

    int port;
    boost::asio::io_context context;
    beast::websocket::stream<boost::asio::ip::tcp::socket> socket{context};
};

}  // namespace kit
