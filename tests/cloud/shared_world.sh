#!/usr/bin/env bash
# Two real games on two machines, as far as they can tell: they meet in a shared world, talk in its chat, share a guild
# and fight in its arena.
#
#     tests/cloud/shared_world.sh build/lanternroad build/host [FOLDER for pictures]
set -euo pipefail
game=$1
host=$2
folder=$(mktemp -d)
shots=${3:-$folder}
service=
trap 'kill $service 2>/dev/null || true; rm -rf "$folder"' EXIT

play() { # NAME WORLD DATE [OPTION...]: runs the script on stdin
    cat >"$folder/$1.txt"
    "$game" --headless --script "$folder/$1.txt" --shots "$shots" --size 540x960 --profile "$folder/$1" --world "$2" \
        --date "$3" "${@:4}"
}

# Two advanced players. Only operators can add such players to a shared world, so they are created before.
for name in mara tomas; do
    play $name "$folder" 2027-01-15T08:00 --player late <<<"expect shown UILobby/Menu"
done

# Two hours after the last visit by the world's clock: the party has earned something meanwhile, however long the machine
# took for it.
hour=8
visit() { # NAME
    hour=$((hour + 2))
    local date
    date=$(printf '2027-01-15T%02d:00' $hour)
    : >"$folder/address"
    "$host" --world "$folder" --name 127.0.0.1 --listen 127.0.0.1 --port 0 --calls 0 --date "$date" >"$folder/address" &
    service=$!
    until world=$(grep -o 'lantern://.*' "$folder/address"); do
        kill -0 $service
        sleep 0.1
    done
    mkdir -p "$folder/$1/worlds/${world##*/}"
    cp "$folder/$1/guest.key" "$folder/$1/worlds/${world##*/}" # the account comes along
    {
        echo 'expect shown UILobby/Menu
wait 1
tap UIPopupOfflineReward/BtnOk
tap UIPopupBuyComplete/Esc
expect hidden UIPopupOfflineReward'
        cat
    } | play "$1" "$world" "$date"
    kill $service
    wait $service
}

visit mara <<'END'
wait 0.5
tap UIPopupStory/Esc
tap UILobby/BottomInfo/Root/Chat
expect shown UIPopupChat
wait 1
tap UIPopupChat/InputField
type Who joins the LittleLamps?
tap UIPopupChat/InputField/BtnOK
await text Who joins the LittleLamps?
tap UIPopupChat/Esc
wait 0.5
tap MiddleInfo/Right/Root/Guild
expect shown UIPopupGuildJoin
wait 0.3
tap UIPopupGuildJoin/btnCreate
wait 0.3
tap UIPopupGuildCreate/GuildName/InputField
type LittleLamps
tap UIPopupGuildCreate/BtnCreate
wait 0.5
shot shared_create.png
tap UIPopupConfirm/YesNo/BtnYes
expect shown UIPopupGuild
wait 0.5
shot shared_guild.png
END

visit tomas <<'END'
wait 0.5
tap UIPopupStory/Esc
tap UILobby/BottomInfo/Root/Chat
expect shown UIPopupChat
await text Who joins the LittleLamps?
wait 0.5
shot shared_chat.png
tap UIPopupChat/Esc
wait 0.5
tap MiddleInfo/Right/Root/Guild
expect shown UIPopupGuildJoin
wait 0.3
tap UIPopupGuildJoin/GuildSearch/InputField
type LittleLamps
tap UIPopupGuildJoin/GuildSearch/btnSearch
wait 0.5
tap UIPopupGuildJoin/Scroll View/Viewport/Content/Item/btnInfo
wait 0.3
tap UIPopupGuildJoinInfo/Info/btnJoin
wait 0.3
tap UIPopupConfirm/YesNo/BtnYes
expect shown UIPopupGuild
expect text Halcyon
wait 0.5
shot shared_joined.png
tap UIPopupGuild/Esc
wait 0.5
tap UILobby/BottomInfo/Root/Chat
expect shown UIPopupChat
wait 1
tap UIPopupChat/Tab/Tab2
wait 0.3
tap UIPopupChat/InputField
type Good evening, Halcyon!
tap UIPopupChat/InputField/BtnOK
await text Good evening, Halcyon!
END

visit mara <<'END'
wait 0.5
back
wait 0.5
tap UILobby/BottomInfo/Root/Chat
expect shown UIPopupChat
wait 1
tap UIPopupChat/Tab/Tab2
await text Good evening, Halcyon!
wait 0.5
shot shared_guild_chat.png
tap UIPopupChat/Esc
wait 0.5
tap MiddleInfo/Right/Root/Guild
expect shown UIPopupGuild
expect text 2/5
wait 1
tap UIPopupGuild/Esc
expect hidden UIPopupGuild
tap UILobbyMenuButton3
wait 0.5
tap UIPopupDungeon/Tab1/Scroll View/Viewport/Content/UIPopupDungeonItem (7)
wait 0.5
expect text 6/6
tap UIPopupDungeonView/btnEnter
expect hidden UIPopupDungeon
wait 8
shot shared_duel.png
wait 40
expect shown UIPopupDungeonView
expect text 5/6
END
