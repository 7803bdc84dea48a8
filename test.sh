#!/usr/bin/env bash
# Builds everything and runs all tests with the address and undefined-behaviour sanitizers. Then runs the tests of
# threaded code with the thread sanitizer, and the fuzzers for a short time.
set -euo pipefail
cd "$(dirname "$0")"
scripts/setup.sh tests

build() {  # folder, sanitizer, targets…
    scripts/build.sh "$1" "-DCMAKE_BUILD_TYPE=Debug -DSANITIZE=$2" "${@:3}"
}
echo "Building with the address sanitizer"
build build/address address
ctest --test-dir build/address --output-on-failure -j "$(nproc)"
echo "Building with the thread sanitizer"
build build/thread thread test_engine test_core test_assets test_net
ctest --test-dir build/thread --output-on-failure -j "$(nproc)" -R '^(engine|core|assets|net)$'
echo "Running the fuzzers for a short time"
tests/fuzz/run.sh 10
