# Builds a preset. Usage: . scripts/build.sh; build PRESET [ARGUMENT...]
[ -d "${TMPDIR:-/tmp}" ] || unset TMPDIR # compilers and tests take it at its word

build() {
    # What was built before this folder was copied or moved would go on with the sources that it was built from.
    built_in=$(sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null || true)
    [ "$built_in" -ef "build/$1" ] && [ -f "build/$1/build.ninja" ] || cmake --fresh --preset "$1"
    cmake --build --preset "$@"
}
