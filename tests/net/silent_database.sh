#!/usr/bin/env bash
# A host whose database doesn't answer still ends soon after SIGTERM.
#
#     tests/with_postgres tests/net/silent_database.sh build/host
set -euo pipefail
place=$(mktemp -d)
echo "$LANTERNROAD_TEST_DATABASE" >"$place/world.db"
database=$(head -n 1 "${LANTERNROAD_TEST_DATABASE#*host=}/data/postmaster.pid")
host=
silence() {
    kill -STOP "$database"
    kill -STOP $(cat "/proc/$database/task/$database/children")
}
speak() { kill -CONT $(cat "/proc/$database/task/$database/children") "$database"; }
trap 'speak; kill -9 $host 2>/dev/null || true; rm -rf "$place"' EXIT

port=$((32000 - $$ % 10000))
while (: <"/dev/tcp/127.0.0.1/$port") 2>/dev/null; do port=$((port - 1)); done
"$1" --world "$place" --listen 127.0.0.1 --port 0 --monitor +$port >"$place/host.txt" 2>&1 &
host=$!
until grep -q lantern:// "$place/host.txt"; do
    kill -0 $host || { cat "$place/host.txt"; exit 1; }
    sleep 0.1
done

ask() {
    exec 3<>"/dev/tcp/127.0.0.1/$port"
    printf 'GET /metrics HTTP/1.0\r\n\r\n' >&3
    cat <&3
}
silence
until ask | grep -q 'database_silent_seconds [2-9]'; do sleep 0.1; done # a query waits for its answer
kill $host
for _ in {1..1000}; do
    kill -0 $host 2>/dev/null || exit 0
    sleep 0.1
done
echo "The server still runs: it waits for its database."
exit 1
