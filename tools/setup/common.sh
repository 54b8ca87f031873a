# Shared by ./run and ./test: says what is going on, installs what is missing, configures and builds.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/../.."

say() { printf '\n== %s\n' "$*"; }

install_missing()
{
    command -v dpkg-query > /dev/null || { echo "This needs Debian 12 (dpkg is missing)"; exit 2; }
    local wanted installed missing=() package
    wanted=$(grep -v '^#' tools/setup/packages.txt)
    installed=" $(dpkg-query -W -f '${Package}=${db:Status-Abbrev}' $wanted 2> /dev/null || true)"
    for package in $wanted; do
        [[ $installed == *" $package=ii "* ]] || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    say "Installing ${#missing[@]} packages: ${missing[*]}"
    local root=()
    [ "$(id -u)" = 0 ] || root=(sudo)
    "${root[@]}" apt-get update -q
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends "${missing[@]}"
}

# build PRESET [TARGET...]: Ninja prints how far it is.
build()
{
    local preset=$1
    shift
    [ -f "build/$preset/build.ninja" ] && [ -z "${CMAKE_ARGS:-}" ] || cmake --preset "$preset" ${CMAKE_ARGS:-} > /dev/null
    cmake --build --preset "$preset" ${1:+--target "$@"}
}
