#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

// Builds the files that a content server offers, from package files.
//
// `source` contains one folder for each content version and level, named "0-0", "0-1", "3-0" …, with the package
// files below it by their relative paths (lower case). Version 0 is the base content; clients download its levels
// above 0 during play. A file of a later version replaces the file with the same path in earlier ones.
// "depends.json" beside the folders may list which packages a package needs: {"assets/a": ["assets/b"]}.
//
// Clients may already have a packet, or the first part of it, so the content of a packet must never change.
// Building again keeps the packets in `target` whose files are still the same. If a file is changed within its
// folder, clients download all files of its packet again. If the changed file is put into the folder of a new
// version, they download only this file.
struct ContentBuilder {
    std::filesystem::path source, target;
    std::string version;  // version of the whole content; clients update when it differs from theirs
    // Limits the total size of the files in one packet, before compression. A larger file gets its own packet.
    std::int64_t packetBytes = 16 << 20;

    void Build() const;
    // Adds a code module to the server's files. `moduleVersion` must be a single line.
    void AddCodeModule(const std::filesystem::path& module, const std::string& moduleVersion) const;
};
