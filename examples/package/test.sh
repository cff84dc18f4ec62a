#!/bin/sh
# Installs a build of the library and builds a program on it, as a host does:
# test.sh BUILD PROGRAM PICTURE [CMAKE ARGUMENT...]
set -e
build=$1 program=$2
shift 2
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cmake --install "$build" --prefix "$folder/usr" >"$folder/log"
# All headers must do with what the package asks for.
others=$(grep -rhE '#include <.*\.h>' "$folder/usr/include" | grep -vE '<(Imath/.*|setjmp)\.h>') && {
  echo "Not among the package's own headers: $others" >&2
  exit 1
}
