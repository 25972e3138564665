#!/bin/bash
# ./run sources this. It sets kept to the folder with the user's settings, recordings and projects, and locks it.
# The folder is not in build/, because people delete that. Links in build/ lead to it, so it is also found when the
# checkout has been renamed.
kept=${XDG_DATA_HOME:-$HOME/.local/share}/vestrel/$(basename "$root")-$(sha256sum <<<"$BUILD" | head -c8)
[ ! -L "$BUILD/installed" ] || kept=$(dirname "$(readlink "$BUILD/installed")")
mkdir -p "$kept"
exec 7>"$BUILD/profile.lock" 5<"$kept" # earlier versions only lock the first
flock -w 3 7 && flock -w 3 5 || { echo "The program of another ./run is still open here: close it first." >&2; exit 1; }

keep_outside() { # NAME of a folder that earlier versions had in build/
  local old=$BUILD/$1 new=$kept/$1
  if [ -d "$old" ] && [ ! -L "$old" ]; then
    [ ! -e "$new" ] || { new=$(mktemp -du "$new.XXXX"); echo "$kept/$1 already exists, so the files of $old are now in $new."; }
    # Even on another disk, the new folder is complete before the old one is deleted.
    rm -rf "$new.part"
    if ! cp -al "$old" "$new.part" 2>/dev/null; then
      rm -rf "$new.part"
      cp -a "$old" "$new.part" && sync -f "$new.part" || { rm -rf "$new.part"; exit 1; }
    fi
    mv "$new.part" "$new"
    mv "$old" "$old.moved"
  fi
  ln -sfn "$kept/$1" "$old"
  rm -rf "$old.moved"
}
keep_outside installed
keep_outside profile
