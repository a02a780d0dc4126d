#!/bin/sh
# Installs the Debian packages of the lists that this machine lacks; asks the network only then.
#   install_packages.sh LIST.txt ...
set -eu
wanted=$(cd "$(dirname "$0")" && grep -hv '^#' "$@")
present=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' || true)
missing=$(printf '%s\n' $wanted | grep -vxF -e "$present" || true)
[ "$missing" ] || exit 0
[ "$(id -u)" = 0 ] && as_root= || as_root=sudo
if [ "$as_root" ] && ! command -v sudo > /dev/null; then
    echo "Somebody with an administrator's rights has to type: apt-get install --no-install-recommends" $missing
    exit 1
fi
echo "Installing:" $missing
# One outdated source must not stop what others have; the installation itself says what it lacks.
$as_root apt-get -o DPkg::Lock::Timeout=600 update -qq || true
$as_root env DEBIAN_FRONTEND=noninteractive apt-get -o DPkg::Lock::Timeout=600 install -qq -y --no-install-recommends $missing
