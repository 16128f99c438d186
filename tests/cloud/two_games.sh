#!/usr/bin/env bash
# Two games in one world, each a process of its own: their players talk, share a guild and find each other in the
# arena. Then one of them signs in a second time, which ends his first game.
#
#     tests/cloud/two_games.sh build/companion
set -euo pipefail
companion=$1
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT

play() {
    "$companion" --world "$place" --profile "$place/$1"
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
wait $bob || fail "Bob's game went wrong."
echo enter | play ann >"$place/again.txt" || fail "Ann could not sign in again."
wait $ann || fail "Ann's first game went wrong."
