#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

// Makes everything that a content server offers from a resources folder. Each file becomes its own package, with
// the name that clients look for. Publishing again adds the changed files as the next version, so clients download
// only these. Files that were deleted from the folder are no longer offered.
struct ResourcePublisher {
    std::filesystem::path resources;
    std::filesystem::path packages;  // folder with the packages of all versions published so far
    std::filesystem::path server;    // folder that the content server serves
    std::int64_t packetBytes = 16 << 20;
    // Clients download files during play if their path, or the part after any "/" in it, begins with this text.
    // Applies only to the first version: clients download changes before play.
    std::string duringPlay = {};
    std::filesystem::path hostSettings = {};  // `Publish` refuses any file with this name

    // Returns the version that the server offers now. Throws, and writes nothing, when the folder has no entry
    // script, when it contains the host settings, or when clients couldn't read a scene, a template, the list of
    // game servers, or a model that something needs.
    std::string Publish() const;
};
