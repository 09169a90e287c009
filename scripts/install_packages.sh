# Installs the Debian packages that are missing; nothing happens when all are there.
# Usage: . scripts/install_packages.sh; install_packages NAME...
build_packages="cmake ninja-build g++ qt6-base-dev libpugixml-dev libsqlite3-dev zlib1g-dev fonts-liberation2 fonts-dejavu-core fonts-crosextra-carlito fonts-crosextra-caladea"
test_packages="clang lld llvm libclang-rt-14-dev libgtest-dev libgmock-dev libbenchmark-dev xvfb xdotool xclip"

install_packages() {
    missing=
    for package in "$@"; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing="$missing $package"
    done
    [ -z "$missing" ] && return 0
    as_root=env
    [ "$(id -u)" = 0 ] || as_root="sudo env"
    echo "Installing$missing"
    # shellcheck disable=SC2086
    command -v ${as_root% env} >/dev/null && $as_root apt-get update -qq &&
        $as_root DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing && return 0
    echo "That didn't work. As root, type: apt-get update; apt-get install --no-install-recommends$missing" >&2
    return 1
}
