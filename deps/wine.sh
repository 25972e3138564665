#!/bin/bash
# Functions for running Windows programs. Source this file to use them.
#   wine_prepare            creates the base profile, which all other profiles are copied from, if it is missing
#   wine_profile FOLDER     creates a new profile in FOLDER, in a tenth of a second
#   wine_screen FOLDER      sets the screen of the profile in FOLDER to SCREEN and SCALE
#   wine_fit_screen         reduces SCREEN so that Wine's window fits on the user's display
#   wine_start_display      starts a virtual screen
#   wine_start_sound        starts the silent sound devices "speaker", "mic", and "loop", which records its own output
#   wine_hum                lets "mic" hum softly, because the recorder warns of a microphone that delivers nothing
#   wine_favour_sound       gives the sound a higher priority than all other work, like Windows
#   wine_stop               stops the screen and the sound devices
# SCREEN=1366x768 sets the size of the virtual screen, SCALE=150 its scaling in percent.
export WINE=/usr/lib/wine/wine64 WINELOADER=/usr/lib/wine/wine64 WINESERVER=/usr/lib/wine/wineserver64
# With random addresses, the heap sometimes is at an address that Wine needs, and the program doesn't start.
setarch -R true 2>/dev/null && WINE="setarch -R $WINE"
export WINEARCH=win64 WINEDEBUG=${WINEDEBUG:--all} WINEDLLOVERRIDES='mscoree,mshtml,winemenubuilder.exe='
# Keeps large pictures of the screen on the heap. This makes capturing twenty times faster.
export MALLOC_MMAP_THRESHOLD_=33554432 MALLOC_TRIM_THRESHOLD_=268435456

vestrel_cache=${VESTREL_CACHE:-${XDG_CACHE_HOME:-$HOME/.cache}/vestrel}

wine_start_display() { # sets DISPLAY and XAUTHORITY to a new virtual screen and xvfb_pid to its process
  local file; file=$(mktemp) || return 1
  # Only users who can read this file can connect to the screen. Its one entry, in the format of xauth, has a random
  # key for all displays, because the number of this one isn't known yet.
  xvfb_key=$(mktemp)
  { printf '\377\377\0\0\0\0\0\22MIT-MAGIC-COOKIE-1\0\20' && head -c16 /dev/urandom; } >"$xvfb_key" || return 1
  export XAUTHORITY=$xvfb_key
  setsid setpriv --pdeathsig TERM Xvfb -auth "$xvfb_key" -displayfd 5 -screen 0 "${SCREEN:-1920x1080}x24" -nolisten tcp 5>"$file" </dev/null >/dev/null 2>&1 &
  xvfb_pid=$!
  for _ in $(seq 400); do [ ! -s "$file" ] && kill -0 "$xvfb_pid" 2>/dev/null || break; sleep .05; done
  DISPLAY=:$(cat "$file"); rm -f "$file"; export DISPLAY
  [ "$DISPLAY" != : ] || { echo "The virtual display did not start." >&2; return 1; }
}

wine_settings() { # the registry of the profile
  python3 - "$1" <<'PYTHON'
import sys
fonts = {'Arial': 'Liberation Sans', 'Times New Roman': 'Liberation Serif', 'Courier New': 'Liberation Mono',
         'Verdana': 'DejaVu Sans', 'Segoe UI': 'Liberation Sans'}
for name in ('SimSun', 'NSimSun', 'SimHei', 'Microsoft YaHei', '宋体', '新宋体', '黑体', '微软雅黑'):
    fonts[name] = 'WenQuanYi Micro Hei'
links = ''.join('"%s"=hex(7):%s\n' % (name, ','.join('%02x' % b for b in 'wqy-microhei.ttc,WenQuanYi Micro Hei\0\0'.encode('utf-16le')))
                for family in ('Liberation Sans', 'Segoe UI', 'Arial', 'Tahoma', 'DejaVu Sans', 'Microsoft Sans Serif')
                for name in (family, family + ' Bold', family + ' Italic', family + ' Bold Italic'))
text = 'Windows Registry Editor Version 5.00\n' + ''.join('\n[%s]\n%s\n' % section for section in (
    (r'HKEY_CURRENT_USER\Software\Wine\Fonts\Replacements', '\n'.join('"%s"="%s"' % f for f in fonts.items())),
    (r'HKEY_LOCAL_MACHINE\Software\Microsoft\Windows NT\CurrentVersion\FontLink\SystemLink', links),
    # A crash ends the program at once instead of waiting for a debugger.
    (r'HKEY_LOCAL_MACHINE\Software\Microsoft\Windows NT\CurrentVersion\AeDebug', '"Debugger"="C:\\\\no-debugger.exe"\n"Auto"="1"'),
    (r'HKEY_CURRENT_USER\Software\Wine\WineDbg', '"ShowCrashDialog"=dword:00000000'),
    # Hooks, hot keys and title bars need a desktop of Wine's own.
    (r'HKEY_CURRENT_USER\Software\Wine\Explorer', '"Desktop"="Default"'),
    (r'HKEY_CURRENT_USER\Software\Wine\Explorer\Desktops', '"Default"="1920x1080"')))
open(sys.argv[1], 'wb').write(b'\xff\xfe' + text.replace('\n', '\r\n').encode('utf-16le'))
PYTHON
}

wine_locale() {
  local folder=$vestrel_cache/locale new
  if ! [ -d "$folder/en_US.UTF-8" ]; then
    mkdir -p "$folder"; new=$(mktemp -d "$folder/new.XXXXXX")
    LC_ALL=C localedef -i en_US -f UTF-8 "$new/en_US.UTF-8"
    mv "$new/en_US.UTF-8" "$folder" 2>/dev/null || true # another command may have been faster
    rm -rf "$new"
  fi
  unset LC_CTYPE LANGUAGE
  export LOCPATH=$folder
  { export LC_ALL=en_US.UTF-8; } 2>/dev/null # bash reports an error, but the programs find the locale
}

wine_make_base() ( # FOLDER
  trap '$WINESERVER -k || true; wine_stop' EXIT
  export WINEPREFIX=$1/prefix HOME=$1/home
  fonts=$WINEPREFIX/drive_c/windows/Fonts
  rm -rf "$1" && mkdir -p "$HOME" && wine_start_display &&
    $WINE wineboot.exe -i </dev/null >/dev/null 2>&1 &&
    mkdir -p "$fonts" && cp /usr/share/wine/fonts/* "$fonts" &&
    wine_settings "$1/settings.reg" && $WINE regedit.exe /S "$1/settings.reg" </dev/null >/dev/null 2>&1 || exit 1
  $WINESERVER -k; $WINESERVER -w
  # The profile's folders for documents and pictures lead to the user's own: give it some of its own.
  find "$WINEPREFIX/drive_c/users" -type l -exec sh -c 'rm "$1"; mkdir "$1"' _ {} \; && touch "$1/ready"
)

wine_prepare() {
  wine_locale
  local contents; contents=$(declare -f wine_settings wine_make_base; dpkg-query -W wine64 fonts-wine)
  wine_base=$vestrel_cache/wine-$(sha256sum <<<"$contents" | head -c12)
  [ -f "$wine_base/ready" ] && { touch "$wine_base/ready"; return; }
  mkdir -p "$vestrel_cache"
  exec 8>"$vestrel_cache/wine.lock"; flock 8
  if ! [ -f "$wine_base/ready" ]; then
    echo "Making the Wine profile"
    # Deletes those that no other checkout has used for a month.
    find "$vestrel_cache" -maxdepth 2 -path '*/wine-*/ready' -mtime +30 -printf '%h\0' | xargs -0r rm -rf
    wine_make_base "$wine_base" 6>&- 8>&- || { echo "The Wine profile could not be made in $wine_base." >&2; return 1; }
  fi
  exec 8>&-
}

wine_profile() {
  export WINEPREFIX=$1
  rm -rf "$1"; mkdir -p "$1"
  (cd "$wine_base/prefix" && cp -as "$PWD/." "$1" && rm -f "$1"/*.reg && cp ./*.reg "$1") 
  # The copied drive links to the base profile, which programs must not change.
  ln -sfn ../drive_c "$1/dosdevices/c:"
  rm -rf "$1/drive_c/users"; cp -r "$wine_base/prefix/drive_c/users" "$1/drive_c/users"
  wine_screen "$1"
}

wine_screen() { # no program may run in the profile
  sed -i -e '/^\[Control Panel\\\\Desktop\]/,/^$/{/^"LogPixels"=/d}' \
    -e '/^\[Control Panel\\\\Desktop\]/a "LogPixels"=dword:'"$(printf %08x $((96 * ${SCALE:-100} / 100)))" \
    -e '/^\[Software\\\\Wine\\\\Explorer\\\\Desktops\]/,/^$/s/^"Default"=.*/"Default"="'"${SCREEN:-1920x1080}"'"/' "$1/user.reg"
}

wine_fit_screen() { # the first monitor, without the panels of the desktop and the frame of Wine's window
  SCREEN=$({ xdpyinfo -ext XINERAMA; xprop -root _NET_WORKAREA; } 2>/dev/null |
    sed -nE 's/^ *(dimensions:|head #0:) *([0-9]+)x([0-9]+).*/\2 \3/p; s/^_NET_WORKAREA.*= *[0-9]+, *[0-9]+, *([0-9]+), *([0-9]+).*/\1 \2/p' |
    awk -v w=1920 -v h=1080 '{ if ($1 - 10 < w) w = $1 - 10; if ($2 - 50 < h) h = $2 - 50 } END { print w "x" h }')
}

# Debian would remove the sound server of most desktops if PulseAudio were installed. So it is only unpacked there.
wine_find_pulseaudio() { # sets the array pulseaudio to the command
  pulseaudio=(pulseaudio)
  command -v pulseaudio >/dev/null && return
  local version folder new; version=$(dpkg-query -W -f '${Version}' "libpulse0:$(dpkg --print-architecture)")
  # An unpacked one of an older revision works, too.
  folder=$(find "$vestrel_cache" -maxdepth 1 -name "pulseaudio-${version%-*}-*" -print -quit)
  folder=${folder:-$vestrel_cache/pulseaudio-$version}
  if ! [ -d "$folder" ]; then
    new=$(mktemp -d "$vestrel_cache/pulseaudio.XXXXXX")
    (cd "$new" && apt-get -qq download "pulseaudio=$version" && dpkg-deb -x pulseaudio_*.deb .) &&
      mv -T "$new" "$folder" || { rm -rf "$new"; echo "PulseAudio could not be downloaded. Does \"sudo apt-get update\" help?" >&2; return 1; }
  fi
  local libraries=$folder/usr/lib modules; modules=$(echo "$libraries"/pulse-*/modules)
  pulseaudio=(env "LD_LIBRARY_PATH=$libraries/x86_64-linux-gnu/pulseaudio:$modules" "$folder/usr/bin/pulseaudio" -p "$modules")
}

wine_start_sound() {
  local pulseaudio; wine_find_pulseaudio
  # The address of the server must be short and can't contain spaces, so it is in a temporary folder.
  sound_folder=$(mktemp -d) || return 1
  export PULSE_RUNTIME_PATH=$sound_folder PULSE_STATE_PATH=$sound_folder PULSE_CONFIG_PATH=$sound_folder
  export PULSE_SERVER=unix:$sound_folder/native
  # Without norewinds, a device buffers two seconds and starts with this delay. On the bus of a desktop, the name of
  # the sound server is already taken.
  DBUS_SESSION_BUS_ADDRESS=disabled: setsid setpriv --pdeathsig TERM "${pulseaudio[@]}" -n --daemonize=no --exit-idle-time=-1 --use-pid-file=no --disable-shm=yes --realtime=no --high-priority=no \
    -L "module-native-protocol-unix auth-anonymous=1 socket=$sound_folder/native" -L "module-null-sink sink_name=speaker rate=44100 norewinds=1" \
    -L "module-null-sink sink_name=micfeed rate=44100 norewinds=1" -L "module-remap-source source_name=mic master=micfeed.monitor" \
    -L "module-null-sink sink_name=loop rate=44100 norewinds=1 sink_properties=device.description=Loop" \
    </dev/null >"$sound_folder/log" 2>&1 &
  sound_pid=$!
  for _ in $(seq 200); do
    pactl set-default-sink speaker 2>/dev/null && pactl set-default-source mic 2>/dev/null && return
    kill -0 "$sound_pid" 2>/dev/null || break
    sleep .1
  done
  echo "The silent sound devices did not start:" >&2; cat "$sound_folder/log" >&2; return 1
}

wine_hum() {
  pactl load-module module-sine sink=micfeed frequency=100 >/dev/null && pactl set-sink-input-volume 0 10%
}

# Wine's sound threads buffer only a few milliseconds and have a normal priority, so the sound has gaps on a busy
# machine. This raises the priority of all threads whose names match, including a thread of the benchmarks.
wine_favour_sound() {
  chrt -a -f -p 5 "$sound_pid" 2>/dev/null || { echo "No right to real-time priority: Wine will tear sound under load." >&2; return; }
  setpriv --pdeathsig TERM chrt -f 1 bash -c 'while sleep .25; do
    ps -eLo tid=,cls=,comm= | grep -E " TS +wine(pulse|server)" | while read -r thread _; do
      grep -qzxF "PULSE_SERVER=$PULSE_SERVER" /proc/$thread/environ && chrt -f -p 5 $thread
    done
  done' </dev/null >/dev/null 2>&1 &
}

wine_stop() {
  kill ${xvfb_pid:-} ${sound_pid:-} 2>/dev/null || true
  [ -z "${xvfb_key:-}" ] || rm -f "$xvfb_key"
  [ -z "${sound_folder:-}" ] || rm -rf "$sound_folder"
}
