#!/usr/bin/env bash
# Brings the Italian file, or the copy of it that is named, in line with the texts of the sources and with the words of
# the fixture library.
set -eu
cd "$(dirname "$(readlink -f "$0")")/.."
words=$(mktemp -d)
trap 'rm -r "$words"' EXIT
sed -nE 's/^ *(group [0-9]+ \w+|attribute [0-9]+|mode [0-9]+) +("[^"]+"|\S+).*/\2/p' library/attributes.txt |
  sed -E 's/"//g; s/.*/QT_TRANSLATE_NOOP("Library", "&")/' | LC_ALL=C sort -u > "$words/library.cpp"
/usr/lib/qt6/bin/lupdate -silent -locations none -no-obsolete -target-language it_IT -I src/engine src "$words" \
  -ts "${1:-resources/languages/tessary_it.ts}"
