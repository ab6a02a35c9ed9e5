# Installs the packages of packages.txt that this machine lacks.
if command -v dpkg-query >/dev/null; then
    missing=
    for package in $(grep -v '^#' packages.txt); do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'install ok' || missing="$missing $package"
    done
    if [ -n "$missing" ]; then
        root=; [ "$(id -u)" = 0 ] || root=sudo
        $root apt-get update
        DEBIAN_FRONTEND=noninteractive $root apt-get install -y --no-install-recommends $missing
    fi
fi
