# What ./play, ./test and .ci/run share: installing what a fresh system lacks, and building.
# To be sourced; `root` is the project's folder.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

missing_packages() {
    local package
    sed 's/#.*//' "$root/tools/packages.txt" | while read -r package; do
        [ -n "$package" ] || continue
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || echo "$package"
    done
}

# Installs missing packages. Names them first, and asks before it uses sudo.
install_packages() {
    local missing as_root=()
    if ! command -v dpkg-query >/dev/null; then
        echo "This system has no dpkg. Please install the counterparts of tools/packages.txt by hand." >&2
        return 0
    fi
    missing=$(missing_packages)
    [ -n "$missing" ] || return 0
    echo "These packages are missing:" $missing
    if [ "$(id -u)" != 0 ]; then
        local answer=
        read -r -p "Install them with sudo apt-get? [Y/n] " answer || answer=n
        case $answer in [nN]*) echo "Nothing was installed." >&2; return 1 ;; esac
        as_root=(sudo)
    fi
    "${as_root[@]}" apt-get update -q
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends $missing
}

# build FOLDER TYPE [TARGET...]: configures when needed, then builds and shows how far it is.
build() {
    local folder=$1 type=$2
    shift 2
    if [ ! -f "$folder/build.ninja" ]; then
        mkdir -p "$folder"
        cmake -S "$root" -B "$folder" -G Ninja -DCMAKE_BUILD_TYPE="$type" >"$folder/configure.log" 2>&1 ||
            { cat "$folder/configure.log"; return 1; }
    fi
    export NINJA_STATUS="[%f of %t, %es] "
    if [ -t 1 ]; then
        cmake --build "$folder" ${*:+--target "$@"} # moves one line by itself
    else
        cmake --build "$folder" ${*:+--target "$@"} | thin_progress
        return "${PIPESTATUS[0]}"
    fi
}

# Of the lines that only count, every tenth of the way one; what the compiler has to say passes unchanged.
thin_progress() {
    awk '/^\[[0-9]+ of [0-9]+, / { tenth = int(10 * substr($1, 2) / $3); if (tenth == last) next; last = tenth
                                  $0 = "built " substr($1, 2) " of " $3 + 0 " in " $4; sub(/\]/, "") } { print; fflush() }'
}
