#!/usr/bin/env bash
# Lets the sample player play for ten hours, or the given number, while connections are lost, a page shows the game and
# somebody sometimes taps on it. Checks that memory, objects and frame times don't grow. An hour of play takes about half
# a minute. Run nothing else on the machine, because the frames are timed.
set -euo pipefail
cd "$(dirname "$0")/.."
scripts/build.sh build/release -DCMAKE_BUILD_TYPE=Release test_client
PLAY_HOURS="${1:-10}" build/release/test_client --gtest_filter='Hours.LeaveNothingBehind'
