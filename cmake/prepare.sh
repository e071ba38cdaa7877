# Sourced by ./run and ./test: installs what is missing from packages.txt.
#   install_packages          what the program needs
#   install_packages tests    the tests' own packages too
install_packages() {
    local wanted installed missing="" name
    if [ "${1:-}" = tests ]; then
        wanted=$(grep -v '^#' packages.txt)
    else
        wanted=$(sed '/^# tests/,$d' packages.txt | grep -v '^#')
    fi
    # Asked one by one they would hold up every start.
    # shellcheck disable=SC2086
    installed=$(dpkg-query -W -f '/${Package} ${db:Status-Status}/' $wanted 2>/dev/null || true)
    for name in $wanted; do
        [[ $installed == *"/$name installed/"* ]] || missing="$missing $name"
    done
    [ -z "$missing" ] && return 0
    echo "Installing:$missing"
    run_apt_get update
    # shellcheck disable=SC2086
    run_apt_get install -y --no-install-recommends $missing
}

# Debian installs things by itself, as after a first start. apt-get fails then; its own option to
# wait knows only one of its locks.
run_apt_get() {
    local sudo="" errors waited=0
    [ "$(id -u)" = 0 ] || sudo=sudo
    until errors=$($sudo env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get -qq "$@" 2>&1 >&3); do
        if [[ $errors != *"Could not get lock"* ]]; then
            echo "$errors" >&2
            return 1
        elif [ $waited -ge 600 ]; then
            printf '%s\n' "$errors" "Another program is still installing. Try again later." >&2
            return 1
        fi
        [ $waited -gt 0 ] || echo "Waiting for another program that is installing something..."
        sleep 5
        waited=$((waited + 5))
    done
} 3>&1
