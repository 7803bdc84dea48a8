#!/bin/bash
# Builds the harnesses of this folder and runs each of them for some seconds: run.sh SECONDS [NAME...]
# A harness is one file NAME_fuzz.cpp whose first lines name what it needs:
#   // sources: FILES OF THE PROJECT   (long lists need several such lines, or the formatter would break them)
#   // libraries: -lNAME ...         (may be missing)
# FUZZ_DIR (build/fuzz by default) keeps the inputs that were found, and later runs continue with them.
set -euo pipefail
shopt -s extglob  # for the patterns in `sources`
seconds=${1:?usage: run.sh SECONDS [NAME...]}
shift
cd "$(dirname "$0")/../.."
dir=${FUZZ_DIR:-build/fuzz}
# As in the build, clones of the repository share compiled files.
export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1
mkdir -p "$dir"
# Without a home directory that it can write to, the compile cache is kept in this folder.
ccache clang++ -x c++ -c /dev/null -o "$dir/empty.o" 2>/dev/null || export CCACHE_DIR=$dir/ccache
compiler="$(command -v ccache || true) clang++"
flags="-std=c++20 -O1 -g1 -Isrc -fsanitize=fuzzer-no-link,address,undefined -fno-sanitize-recover=undefined"

[ $# -gt 0 ] || set -- $(basename -a -s _fuzz.cpp tests/fuzz/*_fuzz.cpp)
for name; do
    harness=tests/fuzz/${name}_fuzz.cpp
    sources=$(sed -n '1,3s|^// sources: ||p' "$harness")
    libraries=$(sed -n '1,3s|^// libraries: ||p' "$harness")
    mkdir -p "$dir/$name/objects" "$dir/$name/corpus"
    rm -f "$dir/$name/objects/"*
    # Compiles the sources in parallel. `sources` isn't quoted, so that its patterns expand.
    printf '%s\n' "$harness" $sources |
        xargs -P "$(nproc)" -I{} sh -c "$compiler $flags -c {} -o $dir/$name/objects/\$(echo {} | tr / _).o"
    clang++ -fsanitize=fuzzer,address,undefined "$dir/$name/objects/"*.o $libraries -o "$dir/$name/fuzz"
    echo "== $name"
    "$dir/$name/fuzz" -max_total_time="$seconds" -max_len=8192 -timeout=5 -rss_limit_mb=1024 -verbosity=0 \
        -print_funcs=0 -print_final_stats=1 -artifact_prefix="$dir/$name/" "$dir/$name/corpus" 2>&1 |
        sed '/Recommended dictionary/,/End of recommended/d; /^INFO:/d'
done
