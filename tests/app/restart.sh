#!/usr/bin/env bash
# The output of a script before a restart isn't lost when it goes to a file.
#
#     tests/app/restart.sh build/lanternroad
set -euo pipefail
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
printf 'help\nrestart\nquit\n' >"$folder/script.txt"
"$1" --headless --script "$folder/script.txt" --profile "$folder" --world "$folder" >"$folder/output.txt"
grep -q restart "$folder/output.txt"
