#!/usr/bin/env bash
# Lists the mistakes in the tables, maps, scenes and templates of a folder: scripts/check_content.sh FOLDER
# Without one it checks resources/.
set -euo pipefail
CONTENT=$(realpath "${1:-$(dirname "$0")/../resources}")
export CONTENT
cd "$(dirname "$0")/.."
scripts/setup.sh tests
echo "Building the checks (the first time takes some minutes)"
scripts/build.sh build/release -DCMAKE_BUILD_TYPE=Release test_script test_navigation
check() {  # without the lines that are about the tests themselves
    "build/release/$1" --gtest_brief=1 --gtest_filter="$2" | sed '/^\[/d; /: Failure$/d; /^Failed$/d; /^$/d'
}
result=0
check test_script 'Content.*' || result=1
check test_navigation 'SampleMaps.*' || result=1
[ $result -ne 0 ] || echo "No mistakes found in $CONTENT"
exit $result
