#!/usr/bin/env bash
# Lists the mistakes in the tables, maps, scenes and templates of a folder: scripts/check_content.sh FOLDER
# Without one it checks resources/.
set -euo pipefail
CONTENT=$(realpath "${1:-$(dirname "$0")/../resources}")
export CONTENT
[ -f "$CONTENT/Lua/main.lua" ] || { echo "$CONTENT isn't a copy of resources/" >&2; exit 1; }
cd "$(dirname "$0")/.."
scripts/setup.sh tests
echo "Building the checks (the first time takes some minutes)"
scripts/build.sh build/release -DCMAKE_BUILD_TYPE=Release test_script test_navigation
check() {  # prints each mistake once, without the lines that are about the tests themselves
    local result=0
    build/release/test_script --gtest_brief=1 --gtest_filter='Content.*' || result=1
    build/release/test_navigation --gtest_brief=1 --gtest_filter='SampleMaps.*' || result=1
    return $result
}
check | sed '/^\[/d; /: Failure$/d; /^Failed$/d; /^$/d' | awk '!seen[$0]++' || exit 1
echo "No mistakes found in $CONTENT"
