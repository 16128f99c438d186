#!/usr/bin/env bash
# Two games in one world, each a process of its own: their players talk, share a guild and find each other in the
# arena. Then one of them signs in a second time, which ends the first game.
#
#     tests/cloud/two_games.sh build/companion
#     tests/cloud/two_games.sh build/companion build/host # through a service, which is killed now and then
set -euo pipefail
companion=$1
host=${2:-}
place=$(mktemp -d)
world=$place
[ -z "${LANTERNROAD_TEST_DATABASE:-}" ] || echo "$LANTERNROAD_TEST_DATABASE" >"$place/world.db"
service=
trap 'kill $service 2>/dev/null || true; rm -rf "$place"' EXIT

# The service's clock is five years ahead. Clients have to use its time, or it refuses their chat messages.
open_world() {
    : >"$place/address"
    "$host" --world "$place" --name 127.0.0.1 --listen 127.0.0.1 --port $port --date "$(date -u -d '5 years' +%FT%T)" --calls 0 --sign-ins 0 >"$place/address" 2>"$place/host.txt" &
    service=$!
    until world=$(grep -o 'lantern://.*' "$place/address"); do
        kill -0 $service || { cat "$place/host.txt"; exit 1; }
        sleep 0.1
    done
}
port=$((10000 + $$ * 4 % 22000)) # not an ephemeral port, so it stays free while the service is down
while (: <"/dev/tcp/127.0.0.1/$port") 2>/dev/null; do port=$((port + 1)); done
[ -z "$host" ] || open_world

play() {
    "$companion" --world "$world" --profile "$place/$1" --timeout 600 # a busy machine is slow, not wrong
}

play ann >"$place/ann.txt" <<END &
enter
name Ann
found Owls
match 300
hear Bob: Good evening!
say Hello, Bob. Join the Owls!
hear [GUILD] Bob: Hoo!
hear in use on another device
END
ann=$!

play bob >"$place/bob.txt" <<END &
enter
name Bob
match 280
say Good evening!
hear Join the Owls!
join Owls
hear joined Owls
tell Hoo!
members
hear MASTER Ann
opponents
hear 300 Ann
END
bob=$!

fail() {
    echo "$1"
    head -n 50 "$place"/*.txt
    exit 1
}
if [ -n "$host" ]; then # players notice only a short wait
    # Only after both are in: a client that has never reached a world reports a wrong address.
    until [ -s "$place/ann.txt" ] && [ -s "$place/bob.txt" ] || ! kill -0 $ann $bob 2>/dev/null; do sleep 0.1; done
    for _ in 1 2; do
        sleep 2
        kill -9 $service
        wait $service 2>/dev/null || true
        open_world
    done
fi
wait $bob || fail "Bob's game went wrong."
echo enter | play ann >"$place/again.txt" || fail "Ann could not sign in again."
wait $ann || fail "Ann's first game went wrong."
