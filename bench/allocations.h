#pragma once
#include <cstddef>

extern std::size_t allocations;  // made by the whole program since its start
