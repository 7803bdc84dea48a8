#!/usr/bin/env bash
# Installs what is missing, builds the client, and runs it against sample servers on this machine until Ctrl-C.
# Options go to the client: ./run.sh --seconds 10
set -euo pipefail
cd "$(dirname "$0")"
scripts/setup.sh
echo "Building the client (the first time takes some minutes, on one core half an hour)"
scripts/build.sh build/release -DCMAKE_BUILD_TYPE=Release client sample_servers
exec build/release/sample_servers resources host.settings run/content -- build/release/client "$@"
