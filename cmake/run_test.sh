#!/bin/sh
# Runs a test program. With UNLESS_UNCHANGED set it is left out where it has passed and nothing that it reaches has
# changed since: itself, the libraries that it loads, what makes solids, and what the program reads at its start.
# PARTS is into how many programs the tests are dealt that run side by side.
set -eu
program=$1
build=$(dirname "$(dirname "$program")")
passed=$program.passed
if [ "${UNLESS_UNCHANGED:-}" ] && [ -f "$passed" ]; then
    libraries=$(ldd "$program" | sed -n "s|^.* => \($build/.*\) (.*|\1|p")
    changed=$(printf '%s\n' "$program" "$libraries" "$build/lib/libzrkernel.so" "$build/share" |
        tr '\n' '\0' | xargs -0 -I{} find -L {} -newer "$passed" 2> /dev/null | head -1)
    [ "$changed" ] || exit 77
fi
rm -f "$passed"
export GTEST_TOTAL_SHARDS="${PARTS:-1}"
running=
for part in $(seq 0 $((GTEST_TOTAL_SHARDS - 1))); do
    GTEST_SHARD_INDEX=$part "$program" &
    running="$running $!"
done
failed=
for each in $running; do
    wait "$each" || failed=yes
done
[ ! "$failed" ]
touch "$passed"
