#!/usr/bin/env bash
# The sample player plays on for hours (ten, or as many as said) while links are lost, and nothing may pile up.
# An hour takes about half a minute. Frames are timed: let the machine do nothing else.
set -euo pipefail
cd "$(dirname "$0")/.."
scripts/build.sh build/release -DCMAKE_BUILD_TYPE=Release test_client
PLAY_HOURS="${1:-10}" build/release/test_client --gtest_filter='Play.HoursLeaveNothingBehind'
