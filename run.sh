#!/usr/bin/env bash
# Installs missing packages, builds the client, and runs it with sample servers on this machine until Ctrl-C.
# Passes its options on to the client: ./run.sh --seconds 10
set -euo pipefail
cd "$(dirname "$0")"
scripts/setup.sh
echo "Building the client (the first build takes some minutes, or half an hour on a single core)"
scripts/build.sh build/release -DCMAKE_BUILD_TYPE=Release client sample_servers publish check_content
exec build/release/sample_servers resources host.settings run/content -- build/release/client "$@"
