#!/usr/bin/env bash
# The check of the tables finds days that don't exist, and dates with a digit too few or too many.
#
#     tests/tables/invalid_dates.sh build/tables
set -euo pipefail
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cp -r "$(dirname "$0")/../../assets/"{tables,texts} "$folder"
for wrong in Event:20270631 Notice:20271301 SummonPickUp:270930 Shop:202701101; do
    sed -i "0,/\"date\": [0-9]*/s//\"date\": ${wrong#*:}/" "$folder/tables/${wrong%:*}.json"
done
"$1" check --sources "$folder" >"$folder/errors.txt" && exit 1
for wrong in 'Event.*: 20270631' 'Notice.*: 20271301' 'SummonPickUp.*: 270930' 'Shop.*: 202701101'; do
    grep "^$wrong isn't a date" "$folder/errors.txt" || { cat "$folder/errors.txt"; exit 1; }
done
