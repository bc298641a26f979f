# Sourced by ./run and ./test: brings the machine and the build up to date.
# Everything that it prints goes to standard error; standard output belongs to the caller.

say() { printf '%s\n' "$*" >&2; }

# quietly WHAT COMMAND...: shows the command's output only when it fails, and says WHAT it does when it takes a while.
quietly() {
    local what=$1 log status=0 notice
    shift
    log=$(mktemp)
    (sleep 2 && say "$what ...") &
    notice=$!
    "$@" >"$log" 2>&1 </dev/null || status=$?
    kill "$notice" 2>/dev/null || true
    [ "$status" = 0 ] || cat "$log" >&2
    rm -f "$log"
    return "$status"
}

install_packages() {
    local as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq &&
        "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "$@"
}

install_missing_packages() {
    local wanted missing
    mapfile -t wanted < <(sed -e 's/#.*//' -e '/^[[:space:]]*$/d' packages.txt)
    mapfile -t missing < <(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "${wanted[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ ${#missing[@]} -gt 0 ] || return 0

    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || { say "Please install these Debian packages first: ${missing[*]}"; return 1; }
        sudo -v
    fi
    say "Installing Debian packages: ${missing[*]}"
    quietly "This takes a minute or two" install_packages "${missing[@]}"
}

configure_and_build() {
    local preset=$1 folder=build
    shift
    [ "$preset" = release ] || folder=build/$preset
    cmake --preset "$preset" &&
        cmake --build "$folder" ${1:+--target "$@"}
}

# build PRESET [TARGET]...
build() {
    quietly "Building ${2:-everything} ($1)" configure_and_build "$@"
}
