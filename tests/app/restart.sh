#!/usr/bin/env bash
# The output of a script before a restart isn't lost when it goes to a file.
#
#     tests/app/restart.sh build/lanternroad
set -euo pipefail
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT
printf 'help\nrestart\nquit\n' >"$place/script.txt"
"$1" --headless --script "$place/script.txt" --profile "$place" --world "$place" >"$place/said.txt"
grep -q restart "$place/said.txt"
