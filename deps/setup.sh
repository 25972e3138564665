#!/bin/bash
# ./run and ./test source this. It installs everything that a build needs, and sets DEPS and BUILD.
set -euo pipefail
root=$(dirname "$(dirname "$(realpath "${BASH_SOURCE[0]}")")")
if [ "$(uname -m)" != x86_64 ]; then
  echo "Vestrel is built and tested on x86-64 computers only, because Wine runs its programs without an emulator." >&2
  exit 1
fi
if ! grep -qs '^VERSION_ID="12"' /etc/os-release; then
  echo "This is not Debian 12: other versions are untried." >&2
  : "${WARNINGS_AS_ERRORS:=OFF}" # other compilers have other warnings
fi
# All commands treat warnings as errors, because a change of this switch compiles everything again.
: "${WARNINGS_AS_ERRORS:=ON}"
"$root/deps/packages.sh"

# DEBUG=1 builds without optimisation and with full debug information, in build-debug/.
[ "${DEBUG:-}" = 1 ] || DEBUG= # other programs give this variable other values
export BUILD=$root/build${DEBUG:+-debug}
vestrel_cache=${VESTREL_CACHE:-${XDG_CACHE_HOME:-$HOME/.cache}/vestrel}
export DEPS=$vestrel_cache/deps-$(sha256sum <"$root/deps/build.sh" | head -c16)
mkdir -p "$vestrel_cache" "$BUILD"
# Root, also that of a container, leaves nothing that the owner of the checkout couldn't replace.
give_back() {
  if [ "$(id -u)" = 0 ] && ! [ -O "$root" ]; then chown -hR --reference="$root" "$BUILD" "$root/compile_commands.json" 2>/dev/null || true; fi
}
if [ "$(id -u)" != 0 ] && [ -n "$(find "$BUILD" -maxdepth 2 ! -type l ! -user "$(id -un)" ! -writable -print -quit)" ]; then
  echo "Files in $BUILD can't be written to, because they belong to another user. If they should be yours:  sudo chown -hR $(id -un) \"$BUILD\"" >&2
  exit 1
fi
# A second command would replace the programs and the profiles of the first one. It waits until all processes that
# inherit this file have ended.
exec 6>"$BUILD/command.lock"
flock -n 6 || { echo "Waiting for another ./run or ./test in this folder"; flock 6; }
trap give_back EXIT
if ! [ -d "$DEPS" ]; then
  exec 9>"$vestrel_cache/deps.lock"
  flock -n 9 || { echo "Waiting for another build of the third-party libraries"; flock 9; }
  [ -d "$DEPS" ] || { echo "Building the third-party libraries (once, about 8 minutes)"; "$root/deps/build.sh" "$DEPS"; }
  exec 9>&-
fi

# Earlier versions of ./run started the product itself, so the user's recordings and projects are in its folder.
keep_older_results() {
  if [ -f "$BUILD/app/LogConfig.dat" ] && [ ! -e "$BUILD/installed" ] && [ ! -L "$BUILD/installed" ]; then
    mv "$BUILD/app" "$BUILD/installed"
    echo "Somebody has used the programs in $BUILD/app, so their files are now in $BUILD/installed. Keep them when you delete build/."
    rm -f "$BUILD"/made/{,Recorder/}sample.mp4 # an old one
  fi
  [ -d "$BUILD/app" ] || rm -f "$BUILD/datas.stamp" # packs the data files again
}

# A compiler needs up to a gigabyte. If the memory is full, Linux ends one of them, or a program of the user.
memory=$(awk '/^MemAvailable:/ { print int($2 / 1000000) }' /proc/meminfo)
: "${CMAKE_BUILD_PARALLEL_LEVEL:=$((memory < 1 ? 1 : memory < $(nproc) ? memory : $(nproc)))}"
export CMAKE_BUILD_PARALLEL_LEVEL

build() { # TARGET ...
  export CCACHE_BASEDIR=$root CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1
  keep_older_results
  # Configures again when the folder was moved, or when the libraries were built again, maybe in a newer version.
  local configuration; configuration="$root $DEPS $(stat -c %Y "$DEPS") ${DEBUG:+debug} $WARNINGS_AS_ERRORS"
  if [ "$(cat "$BUILD/configured" 2>/dev/null)" != "$configuration" ]; then
    cmake --fresh -S "$root" -B "$BUILD" -G Ninja -DCMAKE_TOOLCHAIN_FILE="$root/cmake/mingw.cmake" -DDEPS="$DEPS" \
      ${DEBUG:+-DCMAKE_BUILD_TYPE=Debug} -DCMAKE_COMPILE_WARNING_AS_ERROR="$WARNINGS_AS_ERRORS" \
      -DCMAKE_C_COMPILER_LAUNCHER=ccache -DCMAKE_CXX_COMPILER_LAUNCHER=ccache >"$BUILD/cmake.log" 2>&1 || { cat "$BUILD/cmake.log"; return 1; }
    ln -sf "${BUILD#"$root/"}/compile_commands.json" "$root/compile_commands.json" # where editors look for it
    echo "$configuration" >"$BUILD/configured"
  fi
  cmake --build "$BUILD" --target "$@"
}
