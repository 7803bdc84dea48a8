#include "kit/project_file.h"

namespace kit {

std::filesystem::path ProjectFile(const std::filesystem::path& below) {
    return std::filesystem::path(SOURCE_DIR) / below;
}

}  // namespace kit
