#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

// Turns package files into what a content server offers.
//
// `source` holds one folder for each content version and level, named "0-0", "0-1", "3-0" …, with the package
// files below it by their relative paths (lower case). Version 0 is the base content; its levels above 0 are
// fetched during play. A path of a later version replaces the earlier ones. "depends.json" beside the folders may
// name what packages need: {"assets/a": ["assets/b"]}.
//
// Clients never fetch a packet twice, so the name of a packet stands for one content for ever. Building again
// keeps the packets of `target` whose files are still the same. A file that changes within its folder takes the
// others of its packet along; changes in a folder of a new version come alone.
struct ContentBuilder {
    std::filesystem::path source, target;
    std::string version;                  // of the whole content, as clients compare it
    std::int64_t packetBytes = 16 << 20;  // package files in one packet before packing, unless one alone is larger

    void Build() const;
    // Offers a code module beside the packages. Its version is one line of text.
    void AddCodeModule(const std::filesystem::path& module, const std::string& moduleVersion) const;
};
