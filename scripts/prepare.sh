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

installed() { dpkg-query -W -f='${db:Status-Status}' "$1" 2>/dev/null | grep -qx installed; }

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

# build PRESET TARGET...
build() {
    local preset=$1
    shift
    [ -f "build/$preset/build.ninja" ] || quietly "configure-$preset.log" "The build could not be set up." cmake --preset "$preset"
    if [ -t 1 ]; then
        # Ninja's one moving line tells a waiting player that something happens.
        cmake --build --preset "$preset" --target "$@" || fail "The game could not be built."
    else
        quietly "build-$preset.log" "The build failed." cmake --build --preset "$preset" --target "$@"
    fi
}

install_packages
