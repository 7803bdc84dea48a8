#include "kit/temp_folder.h"

#include <cstdlib>
#include <stdexcept>
#include <string>

namespace kit {

TempFolder::TempFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "client.XXXXXX").string();
    if (!::mkdtemp(name.data())) throw std::runtime_error("can't make " + name);
    mPath = name;
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(mPath, ignored);
}

}  // namespace kit
