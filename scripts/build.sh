#!/usr/bin/env bash
# Builds the project in FOLDER: build.sh FOLDER "CMAKE OPTIONS" [TARGET...]
# Shows the progress on a terminal. Elsewhere it prints only warnings and errors.
set -euo pipefail
cd "$(dirname "$0")/.."
mkdir -p "$1"
exec 9>"$1/.lock"  # two builds at once would break the folder
flock -n 9 || { echo "Another build of $1 is under way: this one waits for it"; flock 9; }
[ -w "${HOME:-}" ] || export HOME="$PWD/build"  # ccache needs a writable home folder
last=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1/CMakeCache.txt" 2>/dev/null || true)
[ "$last" -ef . ] || rm -f "$1/CMakeCache.txt"  # the project's folder was moved or copied: configure it again
# shellcheck disable=SC2086  # the options are several words
cmake -S . -B "$1" -G Ninja $2 >/dev/null
if [ -t 1 ]; then
    ninja -C "$1" "${@:3}"
else
    ninja -C "$1" --quiet "${@:3}" | sed '/no work to do/d'
fi
