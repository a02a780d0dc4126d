#!/bin/sh
# Installs the Debian packages of packages.txt that this machine lacks; asks the network only then.
set -eu
list=$(dirname "$0")/packages.txt
wanted=$(grep -v '^#' "$list")
present=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' || true)
missing=$(printf '%s\n' $wanted | grep -vxF -e "$present" || true)
if [ -n "$missing" ]; then
    [ "$(id -u)" = 0 ] && as_root= || as_root=sudo
    echo "Installing:" $missing
    $as_root apt-get -o DPkg::Lock::Timeout=600 update -qq
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get -o DPkg::Lock::Timeout=600 install -qq -y --no-install-recommends $missing
fi

# One header of the solid modeler lies in the package of its viewer, which would bring 95 others along.
header=NCollection_AliasedArray.hxx
headers=$(dirname "$0")/../build/headers
if [ ! -f /usr/include/opencascade/$header ] && [ ! -f "$headers/$header" ]; then
    mkdir -p "$headers"
    (
        cd "$headers"
        apt-get download -qq libocct-visualization-dev
        dpkg-deb --fsys-tarfile libocct-visualization-dev_*.deb | tar -xO ./usr/include/opencascade/$header > $header
        rm libocct-visualization-dev_*.deb
    )
fi
