# Sourced by ./run and ./test: brings the machine and the build up to date.
# Everything that it prints goes to standard error; standard output belongs to the caller.

say() { printf '%s\n' "$*" >&2; }

# one_at_a_time NAME COMMAND...: waits while another command of this checkout does what has the same NAME.
one_at_a_time() {
    local name=$1 began=$SECONDS
    shift
    mkdir -p build
    (
        flock -w 2 9 || say "Waiting for another ./run or ./test, which is busy here ($name) ..."
        until flock -w 1 9; do
            [ ! -t 2 ] || printf '\r%d s ' $((SECONDS - began)) >&2
        done
        "$@" 9>&-
    ) 9>"build/$name.lock"
}

# Says WHAT takes a while and, on a terminal, how far the build tool has come. `read` sleeps without a process of its
# own, which would keep the caller's streams open.
show_progress() {
    local what=$1 log=$2 never done
    exec {never}<> <(:)
    read -rt 2 -u "$never" || say "$what ..."
    while [ -t 2 ] && kill -0 $$ 2>/dev/null; do
        done=$(grep -o '^\[[0-9/]*\]' "$log" | tail -n 1) || done= # CMake still looks around
        printf '\r%s ' "${done:-$SECONDS s}" >&2
        read -rt 0.5 -u "$never" || true
    done
}

# The steps of a build that failed, without those that went well; all of the log when it tells of no such step.
show_failure() {
    awk '/^\[[0-9]+\/[0-9]+\] / { failed = 0 } /^FAILED: / { failed = 1 } failed' "$1" | grep . || cat "$1"
}

# quietly WHAT COMMAND...: shows only what failed of the command. For subshells, as one_at_a_time makes them.
quietly() {
    local what=$1 log status=0 progress
    shift
    log=$(mktemp)
    trap "rm -f '$log'" EXIT # also when somebody interrupts
    show_progress "$what" "$log" >/dev/null &
    progress=$!
    "$@" >"$log" 2>&1 </dev/null || status=$?
    kill "$progress" 2>/dev/null || true
    wait "$progress" 2>/dev/null || true
    [ ! -t 2 ] || printf '\r\033[K' >&2
    [ "$status" = 0 ] || show_failure "$log" >&2
    return "$status"
}

install_packages() {
    local as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq &&
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
            apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=600 "$@"
}

# The lists of packages that TARGET needs. One that is not named here, or none, may need all of them.
package_lists() {
    case ${1-} in
        varnexd | varnex-cli | varnex-tx | varnex-genesis) echo packages/programs.txt ;;
        varnex-qt) echo packages/programs.txt packages/windows.txt ;;
        *) echo packages/*.txt ;;
    esac
}

# install_missing_packages LIST...
install_missing_packages() {
    local wanted missing
    mapfile -t wanted < <(sed -e 's/#.*//' -e '/^[[:space:]]*$/d' "$@")
    mapfile -t missing < <(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "${wanted[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ ${#missing[@]} -gt 0 ] || return 0

    say "Debian packages are missing. This comes first:"
    say "apt-get install --no-install-recommends ${missing[*]}"
    # It asks for the password, if it takes one, while people can see the question.
    if [ "$(id -u)" != 0 ] && ! { command -v sudo && sudo true; } >/dev/null; then
        say "You may not do that here. Somebody who may has to run this line."
        return 1
    fi
    quietly "This takes a minute or two" install_packages "${missing[@]}"
}

# One for each processor, as far as the free memory goes: a compiler takes up to 600 MB.
compilers_at_once() {
    awk -v processors="$(nproc)" '/^MemAvailable:/ {
        fitting = int($2 / 600000)
        print fitting < 1 ? 1 : fitting < processors ? fitting : processors
    }' /proc/meminfo
}

configure_and_build() {
    local preset=$1 folder=build fresh=()
    shift
    [ "$preset" = release ] || folder=build/$preset
    # In one language: ccache tells compilers apart by the language that they speak.
    export LANG=C.UTF-8
    unset LC_ALL LC_CTYPE LC_MESSAGES
    export CMAKE_BUILD_PARALLEL_LEVEL=${CMAKE_BUILD_PARALLEL_LEVEL-$(compilers_at_once)}
    # What was configured elsewhere, before the checkout moved, is of no use here.
    grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt" 2>/dev/null || fresh=(--fresh)
    cmake --preset "$preset" "${fresh[@]}" &&
        cmake --build --preset "$preset" ${1:+--target "$@"}
}

# Who builds with `sudo` once leaves files that nobody else can replace.
check_owner() {
    local owner
    owner=$(find build ! -writable -printf %u -quit 2>/dev/null) || true
    [ -n "$owner" ] || return 0
    say "You cannot build here: files in build/ belong to $owner. This makes them yours:"
    say "sudo chown -R $(id -un) $(printf %q "$PWD/build")"
    return 1
}

# prepare PRESET [TARGET]
prepare() {
    check_owner
    one_at_a_time install install_missing_packages $(package_lists "${2-}")
    one_at_a_time "$1" quietly "Building ${2:-everything} ($1)" configure_and_build "$@"
}
