# Sourced by ./play and ./test: installs missing packages, and defines `build`.
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."
# Ctrl + C must end the script by its signal: after an ordinary exit, a shell carries on with a loop around it.
trap 'trap - INT; kill -INT $$' INT

not_yours="This folder belongs to somebody else, or was used with sudo. Copy it to your home folder and start the game there."

fail() {
    echo "$1" >&2
    exit 1
}

# Like `fail`, for whatever writes into this folder: with less than 100 MB free, a full disk is the reason. The
# linker deletes what didn't fit, which may be that large.
fail_writing() {
    [ -w . ] && [ "$(df --output=avail . | tail -n 1)" -lt 100000 ] 2>/dev/null && fail "The disk is full."
    fail "$1"
}

# Shows the newest line of a log, or apt's progress in per cent, on one changing line until standard input
# ends. It skips sudo's messages, so that the question for the password stays readable.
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

# quietly LOG SENTENCE COMMAND...: runs a command with its output in build/LOG, and shows its progress in a
# terminal. If it fails, the end of the log and the sentence are shown, and the script ends.
quietly() {
    local log=$1 sentence=$2
    shift 2
    # `follow` must not show the end of an older log.
    { mkdir -p build && : >"build/$log"; } 2>/dev/null || fail_writing "$not_yours"
    # The output is appended, because a second ./play may be writing to the same file.
    { "$@" >>"build/$log" 2>&1; } | follow "build/$log" && return
    if [ $? -eq 130 ]; then
        # Ctrl + C stopped the command. sudo keeps it from this script, and from one that may have started it.
        [ "$1" != sudo ] || kill -INT 0
        kill -INT $$
    fi
    sed '/^..status:/d' "build/$log" | tail -n 40 >&2
    fail_writing "$sentence (full output: build/$log)"
}

# Prints those lines of packages.txt whose packages are missing. They use Debian's syntax for dependencies:
# "clang (>= 1:16) | clang-16".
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
    # npm isn't in packages.txt: it may come from elsewhere, and would clash with the package.
    command -v npm >/dev/null || echo npm
}

install_packages() {
    local missing root=() wants="The game needs Debian 12 or newer, or another system with the packages of packages.txt."
    mapfile -t missing < <(missing_packages)
    [ ${#missing[@]} -eq 0 ] && return
    command -v apt-get >/dev/null || fail "$wants"
    [ "$(id -u)" -eq 0 ] || root=(sudo)
    echo "Installing: ${missing[*]%% *}"
    [ ! -t 1 ] || echo "This may take a few minutes."
    # A desktop that has just started updates the lists itself and locks them meanwhile: try again until it is
    # done. Other errors don't matter, such as the unreadable list of a DVD from which Debian was installed.
    # The installation gets no input, so that it doesn't ask for this DVD.
    quietly packages.log "The packages above could not be installed. Is this computer online? $wants" "${root[@]}" sh -c '
        until apt-get update || ! tail -n 5 build/packages.log | grep -q lists/lock; do
            echo "Waiting until another program has updated the package lists."
            sleep 5
        done
        DEBIAN_FRONTEND=noninteractive apt-get -o APT::Status-Fd=1 -o DPkg::Lock::Timeout=600 \
            satisfy -y --no-remove --no-install-recommends "$@" </dev/null' sh "${missing[@]}"
}

# Returns whether build/PRESET is set up for this folder. A build contains the folder's path: after a move it
# would fail, or build whatever is at the old path. It also names its compiler, which an upgrade of Debian may
# have removed.
set_up() {
    local folder compiler
    folder=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null)
    compiler=$(sed -n 's/^CMAKE_CXX_COMPILER:[A-Z]*=//p' "build/$1/CMakeCache.txt" 2>/dev/null)
    [ -f "build/$1/build.ninja" ] && [ "$folder" -ef . ] && command -v "$compiler" >/dev/null
}

# build PRESET TARGET...: builds these targets, and first sets up the preset if necessary.
build() {
    local preset=$1 turn
    shift
    # build/turn is locked during a build, because two at once would damage each other's files. Its date is
    # that of the last build; if the file is missing, Ninja's log has that date.
    [ -e build/turn ] || touch -r "build/$preset/.ninja_log" build/turn 2>/dev/null || true
    { mkdir -p build && exec {turn}>>build/turn; } 2>/dev/null || fail_writing "$not_yours"
    flock -n "$turn" || { echo "The game is already being built: waiting for that."; flock "$turn" || true; }
    # Copied files keep their dates. One from the future would stop the build, and a new file that is older
    # than the last build would not be built. So both get the present date. Only fonts keep old dates: CMake
    # installs them again if their list is newer.
    find CMakeLists.txt package-lock.json node_modules src -type f \
        \( -newermt now -o -newercm build/turn ! -newer build/turn ! -path 'node_modules/*' \) \
        -exec touch -c {} + 2>/dev/null || true
    touch build/turn
    # If the clock has been set back since the last build, an update seems older than that build, and its files
    # would not be built. So everything is built anew.
    local stamp=build/$preset/VaelBuildInfo.json updated=.git/logs/HEAD
    if [ -f "$updated" ] && [ "$stamp" -nt "$updated" ] &&
        grep -qvF "$(git --git-dir=.git rev-parse --short=9 HEAD 2>/dev/null)" "$stamp"; then
        rm -rf "build/$preset"
    fi
    if ! set_up "$preset"; then
        rm -f "build/$preset/build.ninja" # if the set-up fails, the next build must not use this old file
        quietly "configure-$preset.log" "The build could not be set up." cmake --fresh --preset "$preset"
    fi
    if [ -t 1 ]; then
        # Ninja's changing line shows a waiting player that something is happening.
        cmake --build --preset "$preset" --target "$@" || fail_writing "The game could not be built."
    else
        quietly "build-$preset.log" "The build failed." cmake --build --preset "$preset" --target "$@"
    fi
    flock -u "$turn" || true # processes that the build left running may still hold the lock
}

install_packages
