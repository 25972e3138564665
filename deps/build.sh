#!/bin/bash
# Builds the third-party libraries for 64-bit Windows from Debian's source packages:  build.sh PREFIX
# The prefix is complete or absent: it is moved into place at the end.
set -euo pipefail
H=x86_64-w64-mingw32
final=$(realpath -m "$1") P=$final.new
rm -rf "$P"; mkdir -p "$P"/{bin,lib,include,licences}
export MAKEFLAGS=-j$(nproc) PKG_CONFIG_LIBDIR=$P/lib/pkgconfig
W=$(mktemp -d); trap 'rm -rf "$W"' EXIT; cd "$W"

# A source list and package lists of our own leave the machine's untouched.
mkdir -p lists/partial
if [ -f /etc/apt/sources.list.d/debian.sources ]; then
  sed 's/^Types: deb$/Types: deb-src/' /etc/apt/sources.list.d/debian.sources >src.sources
else # Debian's installer writes this older form. Its entry for the installation disc has no sources.
  sed -nE '/cdrom:/d; s/^deb(-src)?[[:blank:]]/deb-src /p' /etc/apt/sources.list | sort -u >src.list
fi
src() {
  apt-get -qq -o Dir::Etc::SourceList=/dev/null -o Dir::Etc::SourceParts="$W" -o Dir::State::Lists="$W/lists" \
    -o Dir::Cache="$W" -o APT::Sandbox::User="$(id -un)" "$@"
}
src update
src source ffmpeg x264 lame opencore-amr dav1d pugixml

for copyright in */debian/copyright; do
  name=${copyright%%/*}
  { echo "$name, built from Debian's source package of that name and version."; echo; cat "$copyright"; } >"$P/licences/$name.txt"
done
cp /usr/share/doc/libz-mingw-w64-dev/copyright "$P/licences/zlib.txt"
cp /usr/share/common-licenses/{GPL-2,GPL-3,LGPL-2,LGPL-2.1,LGPL-3,Apache-2.0} "$P/licences/"

cp /usr/$H/lib/libz.a "$P/lib" # found before libz.dll.a, so that no zlib1.dll is needed
cp /usr/$H/include/{zlib,zconf}.h "$P/include"

build() { # NAME: runs build_NAME in the background and keeps its output in a log
  "build_$1" >"$W/$1.log" 2>&1 &
  jobs_by_pid[$!]=$1
}
declare -A jobs_by_pid

build_x264() {
  cd x264-*/ && ./configure --host=$H --cross-prefix=$H- --prefix="$P" --enable-static --disable-cli --disable-opencl && make install
}
build_amr() {
  cd opencore-amr-*/ && ./configure --host=$H --prefix="$P" --disable-shared --enable-compile-c && make -C amrnb install
}
build_dav1d() {
  cd dav1d-*/ && sed -i /exe_wrapper/d package/crossfiles/$H.meson # a "wine" that does not run stops meson
  meson setup b --cross-file package/crossfiles/$H.meson --prefix "$P" --libdir lib --buildtype release \
    --default-library static -Denable_tools=false -Denable_tests=false && ninja -C b install
}
build_lame() {
  cd lame-*/ && ./configure --host=$H --prefix="$P" --disable-shared --disable-frontend --disable-decoder && make install
  # GCC passes over the header's packing, and the record then has the wrong size.
  sed 's/#ifdef __GNUC__/#if 0/; s/#ifndef __GNUC__/#if 1/' Dll/BladeMP3EncDLL.h >"$P/include/BladeMP3EncDLL.h"
  sed s/Windef/windef/ Dll/BladeMP3EncDLL.c | $H-gcc -shared -O2 -s -static-libgcc -o "$P/bin/lame_enc.dll" -x c - -x none \
    Dll/BladeMP3EncDLL.def -I"$P/include" -I"$P/include/lame" -L"$P/lib" -lmp3lame
}
build_pugixml() {
  cd pugixml-*/ && cp src/*.hpp "$P/include" && $H-g++-posix -O2 -c src/pugixml.cpp -o pugixml.o && $H-ar rcs "$P/lib/libpugixml.a" pugixml.o
}
build_gtest() {
  mkdir gtest && cd gtest
  for part in googletest/src/gtest-all googlemock/src/gmock-all; do
    $H-g++-posix -O1 -g1 -c "/usr/src/googletest/$part.cc" -o "$(basename $part).o" \
      -I/usr/src/googletest/googletest{,/include} -I/usr/src/googletest/googlemock{,/include}
  done
  $H-ar rcs "$P/lib/libgtest.a" ./*.o
  cp -r /usr/src/googletest/googletest/include/gtest /usr/src/googletest/googlemock/include/gmock "$P/include"
}
for name in x264 amr dav1d lame pugixml gtest; do build $name; done
for pid in "${!jobs_by_pid[@]}"; do
  wait "$pid" || { name=${jobs_by_pid[$pid]}; tail -n 30 "$W/$name.log"; echo "Building $name failed." >&2; exit 1; }
done

build_ffmpeg() {
  cd ffmpeg-*/ && ln -s "$P" deps # the libraries keep their configure line: it names no folder of this machine
  ./configure --prefix=/ --arch=x86_64 --target-os=mingw32 --cross-prefix=$H- --pkg-config=pkg-config --pkg-config-flags=--static \
    --enable-shared --disable-static --enable-gpl --enable-version3 --enable-w32threads --enable-libx264 --enable-libmp3lame \
    --enable-libopencore-amrnb --enable-libdav1d --disable-network --disable-doc --disable-debug --disable-ffplay \
    --extra-cflags=-Ideps/include --extra-ldflags="-Ldeps/lib -static-libgcc" && make install DESTDIR="$P"
}
(build_ffmpeg) >ffmpeg.log 2>&1 || { tail -n 30 ffmpeg.log; echo "Building ffmpeg failed." >&2; exit 1; }

sed -i "s|$P|\${pcfiledir}/../..|" "$P"/lib/pkgconfig/*.pc
rm -rf "$P/share" "$final"; mv "$P" "$final"
