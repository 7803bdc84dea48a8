#!/usr/bin/env bash
# Builds the project in FOLDER: build.sh FOLDER "CMAKE OPTIONS" [TARGET...]
# Shows the progress on a terminal. Elsewhere it prints only warnings and errors.
set -euo pipefail
cd "$(dirname "$0")/.."
mkdir -p "$1"
exec 9>"$1/.lock"  # two builds at once would break the folder
flock -n 9 || { echo "Another build of $1 is under way: this one waits for it"; flock 9; }
# CMake refuses a build folder that was moved, alone or with the clone: configure it from scratch.
place() { sed -n "s/^$2:INTERNAL=//p" "$1/CMakeCache.txt" 2>/dev/null || true; }
fresh=
[ "$(place "$1" CMAKE_HOME_DIRECTORY)" -ef . ] && [ "$(place "$1" CMAKE_CACHEFILE_DIR)" -ef "$1" ] || fresh=--fresh
# shellcheck disable=SC2086  # $2 holds several options
cmake $fresh -S . -B "$1" -G Ninja $2 >/dev/null
if [ -t 1 ]; then
    ninja -C "$1" "${@:3}"
else
    ninja -C "$1" --quiet "${@:3}" | sed '/no work to do/d'
fi
