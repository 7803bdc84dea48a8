#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

// Offers a resources folder on a content server: each file becomes a package of its own, named as clients look for
// it. Publishing again after changes adds what changed as the next version, so clients fetch just that; what is
// gone from the folder is offered no longer.
struct ResourcePublisher {
    std::filesystem::path resources;
    std::filesystem::path packages;  // everything published so far
    std::filesystem::path server;    // what the content server serves
    std::int64_t packetBytes = 16 << 20;
    // Files whose path begins so are fetched during play. Counts for the first version, as everywhere.
    std::string duringPlay = {};

    std::string Publish() const;  // answers the version that is offered now
};
