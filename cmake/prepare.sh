# Sourced by ./run and ./test: installs what is missing from packages.txt.
#   install_packages          what the program needs
#   install_packages tests    the tests' own packages too
install_packages() {
    local wanted missing="" name sudo=""
    if [ "${1:-}" = tests ]; then
        wanted=$(grep -v '^#' packages.txt)
    else
        wanted=$(sed '/^# tests/,$d' packages.txt | grep -v '^#')
    fi
    for name in $wanted; do
        dpkg-query -W -f '${db:Status-Status}' "$name" 2>/dev/null | grep -qx installed || missing="$missing $name"
    done
    [ -z "$missing" ] && return 0
    [ "$(id -u)" = 0 ] || sudo=sudo
    echo "Installing:$missing"
    $sudo apt-get update -qq
    # shellcheck disable=SC2086
    DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends $missing
}
