# Sourced by ./run and ./test: brings the machine and the build up to date.
# Everything that it prints goes to standard error; standard output belongs to the caller.

say() { printf '%s\n' "$*" >&2; }

install_missing_packages() {
    local wanted missing
    mapfile -t wanted < <(sed -e 's/#.*//' -e '/^[[:space:]]*$/d' packages.txt)
    missing=$(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "${wanted[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort))
    [ -z "$missing" ] && return

    local as_root=()
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || { say "Please install these packages first:" $missing; exit 1; }
        as_root=(sudo)
    fi
    say "Installing Debian packages:" $missing
    "${as_root[@]}" apt-get update -qq >&2
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >&2
}

# build PRESET [TARGET]...
build() {
    local preset=$1 folder=build log status=0
    shift
    [ "$preset" = release ] || folder=build/$preset
    log=$(mktemp)
    {
        cmake --preset "$preset" -DVARNEX_WARNINGS_AS_ERRORS="$([ "${CI:-}" = true ] && echo ON || echo OFF)" &&
            cmake --build "$folder" ${1:+--target "$@"}
    } >"$log" 2>&1 || status=$?
    [ "$status" = 0 ] || cat "$log" >&2
    rm -f "$log"
    return "$status"
}
