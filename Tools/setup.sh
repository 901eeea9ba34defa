# What ./play and ./check share: the packages that the project needs, and its two builds. Sourced from the project's root.

PACKAGES="g++ cmake ninja-build mold ccache pkg-config libsdl2-dev libfreetype-dev libturbojpeg0-dev libpng-dev
    libyaml-cpp-dev libgtest-dev libbenchmark-dev fonts-dejavu-core fonts-quicksand"

# Lists the packages that are missing and installs them; a person at a terminal is asked first.
install_packages() {
    local missing=() package
    for package in $PACKAGES; do
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    local root=sudo command="apt-get install -y ${missing[*]}"
    [ "$(id -u)" -eq 0 ] && root=
    echo "Missing packages. This installs them: $root $command"
    if [ -t 0 ]; then
        read -r -p "Run it now? [Y/n] " answer
        [[ $answer =~ ^[Nn] ]] && exit 1
    fi
    $root apt-get update -qq && $root env DEBIAN_FRONTEND=noninteractive $command -o DPkg::Lock::Timeout=300 >/dev/null && return
    echo "That failed. Run this as root, then start again: apt-get update && $command"
    exit 1
}

# Tells a person at a terminal how far a build is. Reads what ninja says.
show_progress() {
    local line
    while IFS= read -r line; do
        [ -t 2 ] && [[ $line =~ ^\[([0-9]+)/([0-9]+)\] ]] &&
            printf '\rBuilding: %d of %d ' "${BASH_REMATCH[1]}" "${BASH_REMATCH[2]}" >&2
    done
    [ -t 2 ] && printf '\r%30s\r' '' >&2
    return 0
}

# build fast|checked [TARGET...]: quiet unless something fails. "fast" is the program that is played, "checked" the one that
# watches its memory while the tests run.
build() {
    local kind=$1 checked=OFF
    shift
    [ "$kind" = checked ] && checked=ON
    mkdir -p build
    if [ ! -f "build/$kind/build.ninja" ]; then
        echo "The first build takes some minutes."
        cmake -S . -B "build/$kind" -G Ninja -DCHECKED=$checked >"build/$kind.log" 2>&1 || { cat "build/$kind.log"; return 1; }
    fi
    # A compiler can take 700 MB. When there is none left, one is killed and the build fails.
    local jobs
    jobs=$(awk -v cores="$(nproc)" '/MemAvailable/ {print int(1 + $2 / 700000 < cores ? 1 + $2 / 700000 : cores)}' /proc/meminfo)
    cmake --build "build/$kind" -j "$jobs" ${@:+--target "$@"} 2>&1 | tee "build/$kind.log" | show_progress
    [ "${PIPESTATUS[0]}" -eq 0 ] || { grep -vE '^(\[|env |-- )' "build/$kind.log"; return 1; }
}
