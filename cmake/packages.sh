# Installs the packages of packages.txt that this machine lacks. "need PACKAGE..." does the same for others.
need() {
    command -v dpkg-query >/dev/null || return 0
    missing=
    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing="$missing $package"
    done
    [ "$missing" ] || return 0
    root=
    [ "$(id -u)" = 0 ] || root=sudo
    if [ "$root" ] && ! command -v sudo >/dev/null; then
        echo "Packages are missing, and there is no sudo. As root, run:" >&2
        echo "    apt-get update && apt-get install --no-install-recommends$missing" >&2
        return 1
    fi
    # Behind sudo, which drops the caller's variables. After a plain su the path lacks what dpkg calls.
    $root env DEBIAN_FRONTEND=noninteractive PATH="$PATH:/usr/sbin:/sbin" \
        sh -c "apt-get update && apt-get install -y --no-install-recommends $missing"
}
need $(grep -v '^#' packages.txt)
