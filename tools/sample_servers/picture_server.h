#pragma once
#include <string>

#include "sample_servers/http_server.h"

namespace sample {

// Lets clients upload pictures: a form posted to `folder` has the picture in its field "file", with a file name
// such as "12.png". The server keeps the pictures in memory and serves them in the same folder.
void ServePictures(HttpServer& server, const std::string& folder);

}  // namespace sample
