# Sourced by ./play and ./test: installs what is missing and builds. Silent about what is already there.
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."
trap 'exit 130' INT

fail() {
    echo "$1" >&2
    exit 1
}

# Shows a log's newest line on one that moves, as Ninja's does, until standard input ends. Of apt it tells the share done.
# What sudo writes there must not cover its question for the password.
follow() {
    local line
    [ -t 1 ] && [ "${TERM:-dumb}" != dumb ] || return 0
    trap '' INT
    while read -rt 0.2; [ $? -gt 128 ]; do
        line=$(tail -n 5 "$1" | awk -F: '/^..status:/ { apt = sprintf("[%d%%] %s", $3, $4) }
            !/^sudo:/ { last = $0 } END { print apt ? apt : last }')
        [ -z "$line" ] || printf '\r\e[?7l%s\e[?7h\e[K' "$line" # cut to the terminal's width
    done
    printf '\r\e[K' || true
}

# Runs a command with its output in a file, of which only a failure shows the end. In a terminal one line tells what it does.
quietly() {
    local log=$1 sentence=$2
    shift 2
    mkdir -p build
    : >"build/$log" # an older one's end must not be shown
    { "$@" >"build/$log" 2>&1; } | follow "build/$log" && return
    [ $? -ne 130 ] || exit 130 # Ctrl + C went to what sudo runs
    sed '/^..status:/d' "build/$log" | tail -n 40 >&2
    fail "$sentence (all of it: build/$log)"
}

# Prints the lines of packages.txt that the system lacks. They read as Debian's own do: "clang (>= 1:16) | clang-16".
missing_packages() {
    local -A installed
    local line name version least
    while read -r name version; do
        installed[$name]=$version
    done < <(dpkg-query -W -f='${db:Status-Status} ${Package} ${Version}\n' 2>/dev/null | sed -n 's/^installed //p')
    while read -r line; do
        while read -r name _ least; do
            version=${installed[$name]:-}
            [ -n "$version" ] && dpkg --compare-versions "$version" ge "${least%)}" && continue 2
        done <<<"${line// | /$'\n'}"
        echo "$line"
    done < <(grep . packages.txt)
    # Not in the list: a machine may have it from elsewhere, which the package would clash with.
    command -v npm >/dev/null || echo npm
}

install_packages() {
    local missing root=() wants="The game wants Debian 12 or newer, or a system with its packages."
    mapfile -t missing < <(missing_packages)
    [ ${#missing[@]} -eq 0 ] && return
    command -v apt-get >/dev/null || fail "$wants"
    [ "$(id -u)" -eq 0 ] || root=(sudo)
    echo "Installing: ${missing[*]%% *}"
    [ ! -t 1 ] || echo "This may take some minutes."
    # A desktop that was just started reads the lists, too, and installs what is new: that is waited for. Whoever
    # installed Debian from a DVD has a list that can't be read, and would be asked for the DVD.
    quietly packages.log "The packages above could not be installed: is there a network? $wants" "${root[@]}" sh -c '
        until apt-get update || ! tail -n 5 build/packages.log | grep -q lists/lock; do sleep 5; done
        DEBIAN_FRONTEND=noninteractive apt-get -o APT::Status-Fd=1 -o DPkg::Lock::Timeout=600 \
            satisfy -y --no-remove --no-install-recommends "$@" </dev/null' sh "${missing[@]}"
}

# A build names its folder everywhere. In one that was moved or renamed it would fail, or build what lies at the old place.
# It also names its compiler, which a newer Debian may have taken away.
set_up() {
    local folder compiler
    folder=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null)
    compiler=$(sed -n 's/^CMAKE_CXX_COMPILER:[A-Z]*=//p' "build/$1/CMakeCache.txt" 2>/dev/null)
    [ -f "build/$1/build.ninja" ] && [ "$folder" -ef . ] && command -v "$compiler" >/dev/null
}

# build PRESET TARGET...
build() {
    local preset=$1 turn
    shift
    [ -e build/turn ] || touch -r "build/$preset/.ninja_log" build/turn 2>/dev/null || true # an older game left none
    { mkdir -p build && exec {turn}>>build/turn; } 2>/dev/null || # two builds at once would spoil each other's files
        fail "This folder is somebody else's, or was used with sudo. Copy it to your home folder, and start the game there."
    flock -n "$turn" || { echo "The game is being built already: waiting for that."; flock "$turn" || true; }
    # Files from elsewhere bring their dates along. One of a later hour would end the build, and one from before the last
    # build would pass for built, though it is new here. Fonts that are older than their list must stay so.
    find CMakeLists.txt package-lock.json node_modules src -type f \
        \( -newermt now -o -newercm build/turn ! -newer build/turn ! -path 'node_modules/*' \) \
        -exec touch -c {} + 2>/dev/null || true
    touch build/turn
    if ! set_up "$preset"; then
        rm -f "build/$preset/build.ninja" # if setting up fails, the old folder's must not pass for this one's
        quietly "configure-$preset.log" "The build could not be set up." cmake --fresh --preset "$preset"
    fi
    if [ -t 1 ]; then
        # Ninja's one moving line tells a waiting player that something happens.
        cmake --build --preset "$preset" --target "$@" || fail "The game could not be built."
    else
        quietly "build-$preset.log" "The build failed." cmake --build --preset "$preset" --target "$@"
    fi
    flock -u "$turn" || true # what the build left running may still hold the file
}

install_packages
