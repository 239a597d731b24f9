# Sourced by ./play and ./test: installs what is missing and builds. Silent about what is already there.
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."

fail() {
    echo "$1" >&2
    exit 1
}

# Runs a command with its output in a file, of which only a failure shows the end.
quietly() {
    local log=$1 sentence=$2
    shift 2
    mkdir -p build
    if ! "$@" >"build/$log" 2>&1; then
        tail -n 40 "build/$log" >&2
        fail "$sentence (all of it: build/$log)"
    fi
}

installed() { dpkg-query -W -f='${db:Status-Status}\n' "$1" 2>/dev/null | grep -qx installed; }

install_packages() {
    local missing=() package
    while read -r package; do
        [ -z "$package" ] || installed "$package" || missing+=("$package")
    done <packages.txt
    # Not in the list: a machine may have it from elsewhere, which the package would clash with.
    command -v npm >/dev/null || missing+=(npm)
    [ ${#missing[@]} -eq 0 ] && return
    local root=()
    [ "$(id -u)" -eq 0 ] || root=(sudo)
    echo "Installing: ${missing[*]}"
    quietly packages.log "The package lists could not be read: is there a network?" "${root[@]}" apt-get update
    quietly packages.log "The packages above could not be installed." \
        "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"
}

# A build names its folder everywhere. In one that was moved or renamed it would fail, or build what lies at the old place.
set_up() {
    local folder
    folder=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null)
    [ -f "build/$1/build.ninja" ] && [ "$folder" -ef . ]
}

# build PRESET TARGET...
build() {
    local preset=$1
    shift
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
}

install_packages
