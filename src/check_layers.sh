#!/bin/sh
# Checks that the folders of src/ form layers: a folder includes only folders below it. When a function needs a
# higher layer, the lower folder declares it and a .cpp of the higher one defines it. From `platform` up only the
# headers are checked; a .cpp there may include anything.
cd "$(dirname "$0")" || exit 1
below=engine
failed=0
check() {  # files, folder…
    files=$1
    shift
    for folder in "$@"; do
        allowed="$below|$folder"
        if find "$folder" -type f -name "$files" -exec grep -nE '#include "[a-z_]+/' {} + | grep -vE "#include \"($allowed)/"; then
            echo "error: $folder/ may include only $(echo "$allowed" | tr '|' ' ')"
            failed=1
        fi
    done
    for folder in "$@"; do below="$below|$folder"; done
}
check '*' lua messages
for folder in core assets net script; do check '*' $folder; done
check '*.h' platform sound
for folder in actor combat world navigation handlers; do check '*.h' $folder; done
below="$below|view|ui|hud|features|activities|cutscene"
check '*.h' view ui hud features activities cutscene
exit $failed
