#include <cstdio>

#include "check_content/content_check.h"

int main(int argc, char** argv) {
    std::error_code unreadable;
    if (argc != 2 || !std::filesystem::exists(std::filesystem::path(argv[1]) / "Lua/main.lua", unreadable)) {
        if (argc == 2) std::fprintf(stderr, "%s isn't a copy of resources/\n", argv[1]);
        std::fprintf(
            stderr,
            "usage: %s <folder>\n"
            "Lists the mistakes in a copy of resources/, one per line: misspelt names, missing files, places\n"
            "that players can't reach, and more. The exit code is 0 without mistakes, 1 with mistakes.\n",
            argv[0]);
        return 2;
    }
    ContentCheck check(argv[1]);
    const auto mistakes = check.Run();
    for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
    if (mistakes.empty()) std::printf("No mistakes found in %s\n", argv[1]);
    return mistakes.empty() ? 0 : 1;
}
