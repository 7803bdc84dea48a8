#!/usr/bin/env bash
# Builds in a folder that cmake has prepared: build.sh FOLDER [TARGET...]
# A terminal shows how far it is; elsewhere only what goes wrong is told.
set -euo pipefail
if [ -t 1 ]; then
    ninja -C "$1" -n "${@:2}" | grep -q 'no work to do' || ninja -C "$@"
else
    ninja -C "$1" --quiet "${@:2}" | sed '/no work to do/d'
fi
