#!/bin/bash
# Installs the missing Debian packages for building, running and testing.
set -euo pipefail

packages=(
  # compiler and build
  cmake ninja-build ccache build-essential g++-mingw-w64-x86-64-posix libz-mingw-w64-dev pkg-config meson nasm googletest clang-format
  # pictures
  breeze-icon-theme librsvg2-bin imagemagick
  # running Windows programs on a virtual display with silent sound devices
  wine64 xvfb xauth xdotool x11-utils locales pulseaudio pulseaudio-utils procps
  gstreamer1.0-plugins-base gstreamer1.0-plugins-good
  fonts-wine fonts-liberation fonts-wqy-microhei fonts-dejavu-core
  # the media engine and the readers of recordings under the sanitizers
  libavdevice-dev libavfilter-dev zlib1g-dev
  # reads what the programs write
  ffmpeg python3 dvdauthor genisoimage
  # HTTPS under Wine, and the certificate of the tests' server
  libgnutls30 openssl
)

# Asks only for these packages, because the names of all packages of a large desktop are too long for one argument.
installed=$(dpkg-query -W -f '${db:Status-Abbrev}${Package}\n' "${packages[@]}" 2>/dev/null | sed -n 's/^.i //p' || true)
missing=$(printf '%s\n' "${packages[@]}" | grep -vxF "$installed" || true)
[ -n "$missing" ] || exit 0

as_root=()
if [ "$(id -u)" != 0 ]; then
  command -v sudo >/dev/null || { echo "These packages are missing, and only root can install them:" $missing >&2; exit 1; }
  as_root=(sudo)
fi
echo "Installing packages:" $missing
"${as_root[@]}" apt-get -qq update
# shellcheck disable=SC2086
"${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -qq install --no-install-recommends $missing >/dev/null
