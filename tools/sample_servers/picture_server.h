#pragma once
#include <string>

#include "sample_servers/http_server.h"

namespace sample {

// Takes pictures that are posted to the folder as a form's field "file", named by digits and ".png", and serves
// them below it. They are kept in memory. The server must outlive its requests, as ever.
void ServePictures(HttpServer& server, const std::string& folder);

}  // namespace sample
