#!/bin/bash
# ./run sources this. It sets kept to the folder with the user's settings, recordings and projects, and locks it.
# The folder is not in build/, because people delete that. Links in build/ lead to it, so it is also found when the
# checkout has been renamed.
usual=${XDG_DATA_HOME:-$HOME/.local/share}/vestrel/$(basename "$root")-$(sha256sum <<<"$BUILD" | head -c8)
# After a checkout was renamed, a new one can have its path.
while [ -e "$usual/checkout" ] && ! [ "$usual/checkout" -ef "$root" ]; do usual+=_; done
[ -e "$usual" ] || rm -f "$usual" # a link to a folder that the user has deleted
kept=$usual
if [ -L "$BUILD/installed" ]; then
  linked=$(dirname "$(readlink "$BUILD/installed")")
  # The links of a copied checkout still lead to the files of the original, which maybe belongs to another user.
  if [ -O "$linked" ] && { [ "$linked/checkout" -ef "$root" ] || [ ! -e "$linked/checkout" ]; }; then kept=$linked
  else echo "Another checkout or user has the recordings and projects in $linked. Yours are in $kept/installed."; fi
fi
if ! [ -d "$kept" ]; then
  for other in "$(dirname "$kept")"/*/; do
    if [ ! -L "${other%/}" ] && [ -L "$other/checkout" ] && [ ! -e "$other/checkout" ]; then
      echo "Recordings and projects of a checkout that is gone are in ${other%/}."
      echo "To go on with them here, close the program and enter:  mv \"$kept\" \"$kept.empty\" && mv \"${other%/}\" \"$kept\""
    fi
  done
  mkdir -p -m 700 "$kept"
fi
exec 7>"$BUILD/profile.lock" 5<"$kept" # earlier versions only lock the first
flock -w 3 7 && flock -w 3 5 || { echo "The program of another ./run is still open here: close it first." >&2; exit 1; }
ln -sfn "$root" "$kept/checkout"
[ -e "$usual" ] || ln -sfn "$kept" "$usual" # of a renamed checkout, for when build/ is deleted

keep_outside() { # NAME of a folder that earlier versions had in build/
  local old=$BUILD/$1 new=$kept/$1
  if [ -d "$old" ] && [ ! -L "$old" ]; then
    [ ! -e "$new" ] || new=$(mktemp -du "$new.XXXX")
    # Unlike mv, this never copies to another disk, which may be that of a container and be deleted with it.
    python3 -c 'import os, sys; os.rename(sys.argv[1], sys.argv[2])' "$old" "$new" 2>/dev/null || return 1
    [ "$new" = "$kept/$1" ] || echo "$kept/$1 already exists, so the files of $old are now in $new."
  fi
  ln -sfn "$kept/$1" "$old"
}
# Links to root's folder, which may be that of a container, would take the place of the owner's.
if ! [ -O "$root" ]; then
  echo "This folder belongs to another user, whose recordings and projects are left alone. Yours are in $kept/installed."
elif ! { keep_outside installed && keep_outside profile; }; then
  echo "Your recordings and projects are in $BUILD/installed, because they can't be moved to $kept. Keep them when you delete build/."
  kept=$BUILD
fi
