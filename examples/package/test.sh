#!/bin/sh
# Installs a build of the library, and builds and runs a host's program with what is there:
# test.sh BUILD PROGRAM [CMAKE ARGUMENT...]
set -e
build=$1 program=$2
shift 2
here=$(cd "$(dirname "$0")" && pwd)
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cmake --install "$build" --prefix "$folder/usr" >"$folder/log"

# Headers need each other and the packages that ours asks for, nothing else.
cd "$folder/usr/include/TvImaging"
grep -rhoE '#include ("|<.*\.h>).*' . | sort -u | tr '<>' '""' | cut -d '"' -f 2 |
  while read -r header; do
    case $header in Imath/* | setjmp.h) continue ;; esac
    [ -f "$header" ] || echo "Not installed: $header"
  done >"$folder/missing"
if grep . "$folder/missing" >&2; then exit 1; fi

cmake -S "$here" -B "$folder/build" -DCMAKE_PREFIX_PATH="$folder/usr" -DPROGRAM="$program" \
  "$@" >"$folder/log"
cmake --build "$folder/build" >"$folder/log" || { cat "$folder/log" >&2 && exit 1; }
"$build/bin/draw" "$folder/picture.bmp" 30x20
"$folder/build/host" "$folder/picture.bmp" "$folder/copy.bmp"
cmp "$folder/picture.bmp" "$folder/copy.bmp"
