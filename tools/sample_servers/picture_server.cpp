#include "sample_servers/picture_server.h"

#include <regex>

namespace sample {

void ServePictures(HttpServer& server, const std::string& folder) {
    server.Handle(folder, [&server, folder](const HttpRequest& request) -> HttpReply {
        // The form's first line is the separator, which also follows each field.
        const std::string& form = request.body;
        const std::string between = "\r\n" + form.substr(0, form.find("\r\n"));
        const std::size_t start = form.find("\r\n\r\n"), end = form.find(between, start);
        const std::string head = form.substr(0, start);
        std::smatch name;
        static const std::regex kFile(R"re(; name="file"; filename="(\d+\.png)")re");
        if (request.method != "POST" || end == form.npos || !std::regex_search(head, name, kFile))
            return {.body = R"({"error": 1})"};
        server.Handle(folder + name.str(1), {.body = form.substr(start + 4, end - start - 4)});
        return {.body = R"({"error": 0})"};
    });
}

}  // namespace sample
