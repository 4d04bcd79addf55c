#!/usr/bin/env bash
# Brings the Italian file, or the copy of it that is named, in line with the texts of the sources.
set -eu
cd "$(dirname "$(readlink -f "$0")")/.."
/usr/lib/qt6/bin/lupdate -silent -locations none -no-obsolete -target-language it_IT -I src/engine src \
  -ts "${1:-resources/languages/tessary_it.ts}"
