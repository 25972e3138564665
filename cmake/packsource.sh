#!/bin/bash
# Packs the source code, which the licence requires with the product:  packsource.sh TARGET.zip
set -euo pipefail
cd "$(dirname "$0")/.."
list=$(mktemp); trap 'rm -f "$list"' EXIT
files() { git -c safe.directory="$(pwd -P)" -c core.quotePath=false ls-files "$@"; } # also if another user owns the folder
if [ -e .git ]; then
  files --cached | while IFS= read -r file; do [ ! -f "$file" ] || echo "$file"; done >"$list"
fi
if [ -s "$list" ]; then
  # Adds new files that the build finds by itself, but no private ones that lie in the folder.
  folders=$(cut -sd/ -f1 "$list" | sort -u | paste -sd'|')
  files --others --exclude-standard | grep -E "^datas/|^($folders)/.*\.(cpp|h|rc|cmake|svg|manifest)$" >>"$list" || true
else # The folder was unpacked from such a file and isn't a Git repository.
  find . -type f ! -path './.git*/*' ! -path './build*/*' -printf '%P\n' >"$list"
fi
cmake -E tar cf "$1" --format=zip --files-from="$list"
