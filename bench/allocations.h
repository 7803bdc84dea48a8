#pragma once
#include <cstddef>

extern std::size_t allocations;  // number of allocations since the program's start
