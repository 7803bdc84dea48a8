/*
 * Command line around `ContentBuilder`: builds the content files, then adds a code module if one
 * is given.
 */
#include "assets/content_builder.h"

#include <cstdio>
#include <exception>

int main(int argc, char** argv) {
    // The module and its version come as a pair, so five arguments are refused.
    if (argc != 4 && argc != 6) {
        std::fprintf(
            stderr,
            "usage: %s <packages> <server folder> <version> [<code module> <module version>]\n"
            "Creates the files that a content server offers. <packages> has a folder of package files for each\n"
            "content version and level, such as \"0-0\". <version> is the version of the whole content.\n",
            argv[0]);
        return 2;
    }
    try {
        const ContentBuilder builder{argv[1], argv[2], argv[3]};
        builder.Build();
        if (argc == 6) builder.AddCodeModule(argv[4], argv[5]);
    } catch (const std::exception& error) {
        // Failures end with 1, wrong usage with 2.
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
