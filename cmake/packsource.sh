#!/bin/bash
# Packs the source code, which the licence requires with the product:  packsource.sh TARGET.zip
set -euo pipefail
cd "$(dirname "$0")/.."
list=$(mktemp); trap 'rm -f "$list"' EXIT
{ [ -e .git ] && git -c core.quotePath=false ls-files --cached --others --exclude-standard 2>/dev/null; } |
  while IFS= read -r file; do [ ! -f "$file" ] || echo "$file"; done >"$list"
# Unpacked from such a file, the folder isn't a Git repository.
[ -s "$list" ] || find . -type f ! -path './.git*/*' ! -path './build*/*' >"$list"
cmake -E tar cf "$1" --format=zip --files-from="$list"
