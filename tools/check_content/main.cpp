#include <cstdio>

#include "check_content/content_check.h"

int main(int argc, char** argv) {
    std::error_code unreadable;
    const bool writesGrids = argc == 3 && std::string_view(argv[2]) == "--write-grids";
    if ((argc != 2 && !writesGrids) ||
        !std::filesystem::exists(std::filesystem::path(argv[1]) / "Lua/main.lua", unreadable)) {
        if (argc == 2 || writesGrids) std::fprintf(stderr, "%s isn't a copy of resources/\n", argv[1]);
        std::fprintf(
            stderr,
            "usage: %s <folder> [--write-grids]\n"
            "Lists the mistakes in a copy of resources/, one per line: misspelt names, missing files, places\n"
            "that players can't reach, and more. The exit code is 0 without mistakes, 1 with mistakes.\n"
            "  --write-grids  first creates the walk grid of each map (Data/MapData/*.bytes) from its walls\n",
            argv[0]);
        return 2;
    }
    std::vector<std::string> mistakes;
    if (writesGrids) mistakes = ContentCheck(argv[1]).Run({&ContentCheck::WriteGrids});
    if (mistakes.empty()) mistakes = ContentCheck(argv[1]).Run();
    for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
    if (mistakes.empty()) std::printf("No mistakes found in %s\n", argv[1]);
    return mistakes.empty() ? 0 : 1;
}
