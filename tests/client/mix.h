#pragma once
#include <cstdio>
#include <cstdlib>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "engine/services/text.h"

// Returns the first and the last seed to try: SEEDS=1-500 in the environment, otherwise 1 to `last`.
inline std::pair<int, int> Seeds(int last) {
    std::pair<int, int> seeds{1, last};
    if (const char* given = std::getenv("SEEDS")) std::sscanf(given, "%d-%d", &seeds.first, &seeds.second);
    return seeds;
}

template <class Test>
struct Trouble {
    const char* name;
    void (Test::*begin)();
};

// Mixes troubles at random, for the faults that need two or three of them at once. `Game` is a test that plays
// whole games. The seed of a mix repeats it.
template <class Game>
class Mixed : public Game {
protected:
    void BeginMix(int seed) {
        random.seed(unsigned(seed));
        mix = engine::Format("seed {0}:", seed);
    }
    template <class Test>
    void Disturb(const std::vector<Trouble<Test>>& troubles) {
        const Trouble<Test>& trouble = troubles[Pick(troubles.size())];
        mix += engine::Format(" {0},", trouble.name);
        this->Holds([&] { return (static_cast<Test*>(this)->*trouble.begin)(), true; });
    }
    std::size_t Pick(std::size_t count) { return random() % count; }
    double Pick(std::initializer_list<double> seconds) { return seconds.begin()[Pick(seconds.size())]; }

    std::mt19937 random;
    std::string mix;  // the troubles so far
};
