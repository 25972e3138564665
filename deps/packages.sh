#!/bin/bash
# Installs the missing Debian packages for building, running and testing. It never removes a package.
set -euo pipefail

packages=(
  # compiler and build
  git cmake ninja-build ccache build-essential g++-mingw-w64-x86-64-posix libz-mingw-w64-dev pkg-config meson nasm googletest clang-format
  # pictures
  breeze-icon-theme librsvg2-bin imagemagick
  # running Windows programs on a virtual display
  wine64 xvfb xauth xdotool x11-utils locales procps
  gstreamer1.0-plugins-base gstreamer1.0-plugins-good
  # the silent sound devices, but not PulseAudio itself: see wine_find_pulseaudio
  pulseaudio-utils libcap2 libdbus-1-3 libltdl7 libsndfile1 libsoxr0 libspeexdsp1 libtdb1 libwrap0 libx11-xcb1
  fonts-wine fonts-liberation fonts-wqy-microhei fonts-dejavu-core
  # the media engine and the readers of recordings under the sanitizers
  libavdevice-dev libavfilter-dev zlib1g-dev
  # reads what the programs write
  ffmpeg python3 dvdauthor genisoimage
  # the certificate of the tests' server; HTTPS under Wine also needs GnuTLS, which ffmpeg brings
  openssl
)

# Asks only for these packages, because the names of all packages of a large desktop are too long for one argument.
installed=$(dpkg-query -W -f '${db:Status-Abbrev}${Architecture} ${Package}\n' "${packages[@]}" 2>/dev/null |
  sed -nE "s/^.i (all|$(dpkg --print-architecture)) //p" || true)
missing=$(printf '%s\n' "${packages[@]}" | grep -vxF "$installed" || true)
[ -n "$missing" ] || exit 0

as_root=()
if [ "$(id -u)" != 0 ]; then
  command -v sudo >/dev/null || { echo "These packages are missing:" $missing >&2; echo "Only root can install them:  su -c \"$(realpath "$0")\"" >&2; exit 1; }
  as_root=(sudo)
fi
apt_get() { "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -qq -o DPkg::Lock::Timeout=600 \
  -o Dpkg::Options::=--force-confdef -o Dpkg::Options::=--force-confold "$@"; } # keeps what the user has configured

echo "These packages are missing and will be installed, with those that they need:" $missing
# Unlike an installation, an update of the lists doesn't wait until another program has finished its own.
for _ in $(seq 300); do
  output=$(apt_get update 2>&1) && break
  [[ $output = */lists/lock* ]] || { echo "Not all package lists could be updated:" "$output" >&2; break; }
  sleep 2
done
# shellcheck disable=SC2086
install() { output=$(apt_get install --no-remove --no-install-recommends $missing 2>&1); }
complete_interrupted() { [[ $output = *"dpkg --configure -a"* ]] && "${as_root[@]}" dpkg --configure -a; }
install || { complete_interrupted && install; } || {
  echo "$output" >&2
  removed=$(LC_ALL=C apt-get -s install --no-install-recommends $missing 2>/dev/null | sed -n 's/^Remv \([^ ]*\).*/\1/p' || true)
  [ -z "$removed" ] || echo "Debian would have to remove these packages, so nothing was installed:" $removed >&2
  exit 1
}
