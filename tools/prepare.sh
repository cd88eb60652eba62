# Sourced by ./play and ./check: installs the missing packages and configures a preset.
set -eu

install_missing_packages() {
    missing=
    for package in $(grep -v '^#' tools/packages.txt); do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing="$missing $package"
    done
    [ -n "$missing" ] || return 0

    if [ "$(id -u)" = 0 ]; then
        as_root=
    elif command -v sudo >/dev/null && sudo -v; then
        as_root=sudo
    else
        echo "These packages are missing and only root can install them:" >&2
        echo "    apt-get install$missing" >&2
        exit 1
    fi
    $as_root apt-get update -qq
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing
}

# configure PRESET: only the first time; afterwards the build itself notices what changed.
configure() {
    [ -f "build/$1/build.ninja" ] || cmake --preset "$1"
}
