#!/usr/bin/env bash
# All texts are translated. One that isn't doesn't stop a build: the game shows it in English.
#
#     tests/tables/translations.sh build/tables
set -euo pipefail
"$1" check
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cp "$1" "$folder/program"
cp -r "$(dirname "$0")/../../assets/"{tables,texts} "$folder"
sed -i '/^39\t/d' "$folder/texts/translations/german.tsv"
"$folder/program" pack "$folder/assets/tables" --sources "$folder"
"$folder/program" show Text 39 | grep '"german":"Find Match"'
