/*
 * Registers the game's classes, then runs the benchmarks chosen on the command line.
 */
#include <benchmark/benchmark.h>

#include "start/register_classes.h"

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    RegisterClasses();
    benchmark::RunSpecifiedBenchmarks();
}
