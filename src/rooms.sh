#!/bin/sh
# The lower folders include nothing that stands above them. Where one of their functions needs that, it is declared
# below and its body stands above.
cd "$(dirname "$0")" || exit 1
below=engine
failed=0
check() {
    if grep -rnE '#include "[a-z_]+/' "$1" | grep -vE "#include \"($below|$1)/"; then
        echo "error: $1/ may include only $(echo "$below" | tr '|' ' ') $1"
        failed=1
    fi
}
check lua
check messages
below="$below|lua|messages"
for room in core assets net; do
    check $room
    below="$below|$room"
done
check script
exit $failed
