#!/bin/sh
# Runs the examples as the README shows them: test.sh FOLDER
set -e
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
"$1/draw" "$folder/picture.bmp" 300x200
printf '1\n0\n0\n-1\n0\n0\n' >"$folder/picture.bpw"
"$1/convert" "$folder/picture.bmp" "$folder/small.bmp" 30x20
grep -q ' 10\.0' "$folder/small.bpw" # the same place in larger pixels
[ "$(wc -c <"$folder/small.bmp")" -eq $((54 + 20 * 92)) ]
"$1/readme" "$folder/picture.bmp" "$folder/copy.bmp" | grep -q '^300 x 200 pixels'
cmp "$folder/picture.bmp" "$folder/copy.bmp"
"$1/filter" "$folder/picture.bmp" "$folder/print.bmp"
[ "$(wc -c <"$folder/print.bmp")" -eq $((62 + 200 * 40)) ] # a bit a pixel
if "$1/convert" "$folder/missing.bmp" "$folder/none.bmp" 2>/dev/null; then exit 1; fi
if "$1/convert" "$folder/small.bmp" "$folder/picture.bmp" 2>/dev/null; then exit 1; fi
