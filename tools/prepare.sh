# Shell functions of ./play, ./test and .ci/run, which source this file: install missing packages, configure and build.
# `root` is the project's folder.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

# clang_version: 19, as in the lists of packages, or the next one that the system has; 19 if it doesn't know any.
clang_version() {
    local version
    for version in 19 20 21 22 19; do
        if command -v "clang++-$version" || apt-cache show "clang-$version"; then break; fi
    done &>/dev/null
    echo "$version"
}

# missing_packages [LIST...]: the packages in tools/packages.txt and other lists that aren't installed.
missing_packages() {
    local wanted
    wanted=$(sed "s/#.*//; s/-19\b/-$(clang_version)/" "$root/tools/packages.txt" "$@")
    comm -23 <(printf '%s\n' $wanted | sort -u) \
        <(dpkg-query -W -f '${Package} ${Status}\n' $wanted 2>/dev/null | sed -n 's/ .* ok installed$//p' | sort -u)
}

# install_packages [LIST...]: installs missing packages, and asks before it uses sudo.
install_packages() {
    if ! command -v dpkg-query >/dev/null; then
        echo "dpkg not found. Install the equivalents of the packages in tools/packages.txt by hand." >&2
        return 0
    fi
    local missing as_root=() log=$root/build/install.log
    missing=$(missing_packages "$@")
    [ -n "$missing" ] || return 0
    echo "These packages are missing:" $missing
    if [ "$(id -u)" != 0 ]; then
        if ! command -v sudo >/dev/null; then
            echo "sudo not found. As root, run: apt-get install" $missing >&2
            return 1
        fi
        local answer=
        read -r -p "Install them with sudo apt-get? [Y/n] " answer || answer=n
        case $answer in [nN]*) echo "Nothing was installed." >&2; return 1 ;; esac
        sudo -v || return 1
        as_root=(sudo)
    fi
    mkdir -p "$root/build"
    : >"$log"
    apt_get update &&
        missing=$(missing_packages "$@") && # only now is it sure which Clang there is
        apt_get install -y --no-install-recommends $missing ||
        { tail -n 20 "$log"; echo "Installing the packages failed; see $log. Debian 12, Debian 13 and Ubuntu 24.04 provide all of them." >&2; return 1; }
}

# Runs apt-get with a progress display; its output goes to the log. Uses as_root and log of its caller.
apt_get() {
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        sh -c 'exec apt-get -o APT::Status-Fd=3 "$@" 3>&1 >>"$0" 2>&1' "$log" "$@" </dev/null |
        awk -F: '{ step = $1 == "dlstatus" ? "Downloading" : "Installing"; printf "[%d of 100] %s\n", $3, step; fflush() }' |
        show_progress
    return "${PIPESTATUS[0]}"
}

# job_count: how many files to compile at once. When memory runs out, the system kills a compiler or the browser.
job_count() {
    local by_processors=$(($(nproc) + 1)) by_memory
    by_memory=$(awk '/^MemAvailable:/ { print $2 < 800000 ? 1 : int($2 / 400000) }' /proc/meminfo)
    echo $((by_memory < by_processors ? by_memory : by_processors))
}

# build FOLDER TYPE [TARGET...]: configures when needed, then builds with a progress display.
build() {
    local folder=$1 type=$2 configured_root
    shift 2
    configured_root=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null || true)
    # CMake refuses to build in a project that was moved or copied since then.
    if [ ! -f "$folder/build.ninja" ] || [ ! "$configured_root" -ef "$root" ]; then
        echo "Building (${type,,}). The first time takes some minutes and 600 MB of free memory."
        mkdir -p "$folder"
        cmake --fresh -S "$root" -B "$folder" -G Ninja -DCMAKE_BUILD_TYPE="$type" >"$folder/configure.log" 2>&1 ||
            { cat "$folder/configure.log"; return 1; }
    fi
    remove_outdated_header "$folder"
    export NINJA_STATUS="[%f of %t] " CMAKE_BUILD_PARALLEL_LEVEL
    CMAKE_BUILD_PARALLEL_LEVEL=$(job_count)
    if [ -t 1 ]; then
        cmake --build "$folder" ${*:+--target "$@"} # Ninja updates one line by itself
    else
        cmake --build "$folder" ${*:+--target "$@"} | show_progress
        return "${PIPESTATUS[0]}"
    fi
}

# remove_outdated_header FOLDER: removes the precompiled header if a package update has replaced a file in it. The compiler
# refuses it then, and Ninja doesn't build it again, since the files of packages keep their old dates.
remove_outdated_header() {
    local header=$1/src/CMakeFiles/lanternroad_engine.dir/cmake_pch.hxx.pch newer
    [ -f "$header" ] || return 0
    newer=$(ninja -C "$1" -t deps "${header#"$1/"}" | sed -n 's|^ */usr/|/usr/|p' | tr '\n' '\0' |
        find -files0-from - -cnewer "$header" 2>/dev/null || true)
    [ -z "$newer" ] || rm "$header"
}

# Filters progress lines such as "[12 of 80] Compiling": a terminal shows them in one line, a log contains one for each
# tenth. All others, such as compiler warnings, pass unchanged.
show_progress() {
    local terminal=0
    [ ! -t 1 ] || terminal=1
    awk -v terminal=$terminal '
        !/^\[[0-9]+ of [0-9]+\]/ { if (open) print ""; open = 0; print; fflush(); next }
        terminal { printf "\r\033[K%.78s", $0; open = 1; fflush(); next }
        { tenth = int(10 * substr($1, 2) / $3) }
        tenth != last { last = tenth; print; fflush() }
        END { if (open) print "" }'
}
