#!/bin/sh
# A folder includes only what stands below it. Where one of its functions needs more, it is declared below and its
# body stands above. From `platform` on this holds for headers; the sources there include what they need.
cd "$(dirname "$0")" || exit 1
below=engine
failed=0
check() {  # files, room…
    files=$1
    shift
    for room in "$@"; do
        allowed="$below|$room"
        if find "$room" -type f -name "$files" -exec grep -nE '#include "[a-z_]+/' {} + | grep -vE "#include \"($allowed)/"; then
            echo "error: $room/ may include only $(echo "$allowed" | tr '|' ' ')"
            failed=1
        fi
    done
    for room in "$@"; do below="$below|$room"; done
}
check '*' lua messages
for room in core assets net script; do check '*' $room; done
for room in platform actor combat world navigation handlers; do check '*.h' $room; done
below="$below|view|ui|hud|features|activities|cutscene"
check '*.h' view ui hud features activities cutscene
exit $failed
