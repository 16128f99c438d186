#!/usr/bin/env bash
# SIGTERM and SIGHUP save and end the game. SIGTERM also ends a game whose server no longer answers.
#
#     tests/app/terminate.sh build/lanternroad build/host
set -euo pipefail
program=$1
folder=$(mktemp -d)
game=
host=
trap 'kill -9 $game $host 2>/dev/null || true; rm -rf "$folder"' EXIT
mkfifo "$folder/commands"
exec 3<>"$folder/commands"

start() { # WORLD [OPTION...]
    "$program" --headless --script - --profile "$folder/profile" --world "$@" <"$folder/commands" >>"$folder/answers" &
    game=$!
}
run() { # COMMAND
    : >"$folder/answers"
    echo "$1" >&3
    until grep -q . "$folder/answers"; do
        kill -0 $game
        sleep 0.1
    done
    grep -qx ok "$folder/answers" || { cat "$folder/answers"; exit 1; }
}
terminate() { # SIGNAL SITUATION
    kill -s "$1" $game
    for _ in {1..1000}; do
        kill -0 $game 2>/dev/null || { game= && return; }
        sleep 0.1
    done
    echo "The game still runs $2."
    exit 1
}

start "$folder" --player starter
run "expect shown UILobby/Menu"
run "tap StageBoss"
run "wait 20"
run "expect StageBest = 13" # not saved yet
terminate HUP "in a local world"

: >"$folder/address"
"$2" --world "$folder" --name 127.0.0.1 --listen 127.0.0.1 --port 0 --calls 0 >"$folder/address" &
host=$!
until world=$(grep -o 'lantern://.*' "$folder/address"); do
    kill -0 $host
    sleep 0.1
done
mkdir -p "$folder/profile/worlds/${world##*/}"
cp "$folder/profile/guest.key" "$folder/profile/worlds/${world##*/}" # the account comes along

start "$world"
run "await shown UILobby/Menu"
run "expect StageBest = 13"
kill -STOP $host
terminate TERM "in the lobby"

start "$world"
run "expect shown UITitle"
echo "await shown UILobby/Menu" >&3
terminate TERM "while it connects"
