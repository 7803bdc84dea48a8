#!/usr/bin/env bash
# Installs missing Debian packages that the client needs, and with the argument `tests` also those for its tests.
set -euo pipefail
packages=(g++ cmake ninja-build ccache mold pkg-config liblua5.3-dev libcurl4-openssl-dev libzip-dev zlib1g-dev liblzma-dev
          liblz4-dev librecast-dev nlohmann-json3-dev libpugixml-dev libssl-dev libglm-dev libboost-dev libjs-three ca-certificates)
if [ "${1:-}" = tests ]; then packages+=(libgtest-dev libbenchmark-dev clang libclang-rt-dev chromium); fi
if ! command -v apt-get dpkg-query >/dev/null; then
    echo "This system has no apt-get. If the build fails, install its equivalents of these Debian packages: ${packages[*]}" >&2
    exit 0
fi
missing=()
for package in "${packages[@]}"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0
as_root=()
if [ "$(id -u)" -ne 0 ]; then
    command -v sudo >/dev/null || { echo "Can't install packages without sudo. Ask an administrator to install: ${missing[*]}" >&2; exit 1; }
    as_root=(sudo)
fi
echo "Installing: ${missing[*]}"
"${as_root[@]}" apt-get update -qq
DEBIAN_FRONTEND=noninteractive "${as_root[@]}" apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
