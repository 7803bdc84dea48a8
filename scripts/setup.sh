#!/usr/bin/env bash
# Installs the Debian packages that the build and the tests need and this machine lacks.
set -euo pipefail
packages=(g++ cmake ninja-build ccache mold pkg-config liblua5.3-dev libcurl4-openssl-dev libzip-dev liblzma-dev
          liblz4-dev librecast-dev nlohmann-json3-dev libpugixml-dev libssl-dev libglm-dev libgtest-dev libbenchmark-dev
          ca-certificates clang libclang-rt-14-dev)
missing=()
for package in "${packages[@]}"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0
echo "Installing: ${missing[*]}"
as_root=()
if [ "$(id -u)" -ne 0 ]; then as_root=(sudo); fi
"${as_root[@]}" apt-get update -qq
DEBIAN_FRONTEND=noninteractive "${as_root[@]}" apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
