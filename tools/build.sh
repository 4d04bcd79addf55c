# What ./run, ./test, ./bench.sh and .ci/run share. A bash with "set -eu" sources it in the project's folder.
set -o pipefail

packages="g++ cmake ninja-build pkg-config ccache mold git libgtest-dev libgmock-dev libbenchmark-dev
  qt6-base-dev liblua5.2-dev libcrypto++-dev zlib1g-dev libdw-dev qt6-svg-dev qt6-multimedia-dev qt6-tools-dev
  qt6-l10n-tools fonts-materialdesignicons-webfont p7zip-full"

say() { printf '\n== %s\n' "$*"; }

as_root() { if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi; }

# Through sudo, too, all that is built belongs to the owner of the project's folder.
as_owner() {
  local owner home
  owner=$(stat -c %U .)
  if [ "$(id -u)" != 0 ] || [ "$owner" = root ] || ! home=$(getent passwd "$owner"); then
    "$@"
  else
    runuser -u "$owner" -- env HOME="$(cut -d: -f6 <<<"$home")" "$@"
  fi
}

# install_packages [package...]: what every build needs, and these.
install_packages() {
  local wanted missing
  wanted=$(printf '%s\n' $packages "$@" | sort)
  missing=$(comm -13 <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
    sed -n 's/^installed //p' | sort) <(echo "$wanted"))
  [ -n "$missing" ] || return 0
  say "Installing" $missing
  as_root apt-get -qq update
  show_progress as_root env DEBIAN_FRONTEND=noninteractive apt-get -qy -o DPkg::Lock::Timeout=300 \
    install --no-install-recommends $missing
}

# Runs a command that counts its steps, as "[3/120] ..." or "3/120 Test ...". In a terminal it shows them itself;
# elsewhere one line in each tenth of the way is enough.
show_progress() {
  if [ -t 1 ]; then "$@"; return; fi
  "$@" | {
    tenth=-1
    while IFS= read -r line; do
      if [[ $line =~ ^\ *\[?([0-9]+)/([0-9]+)(\]|\ Test\ .*Passed) ]]; then
        last=$tenth
        tenth=$((BASH_REMATCH[1] * 10 / BASH_REMATCH[2]))
        [ "$tenth" != "$last" ] || continue
      fi
      [[ $line =~ ^(\ *Start|Get:|Selecting|Preparing|Unpacking) ]] || printf '%s\n' "$line"
    done
  }
}

# build <preset> [target...]: everything when no target is named.
build() {
  local preset=$1
  shift
  say "Building ($preset)"
  # In a folder that was moved or copied, these files would still build the project at the old place.
  grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "build/$preset/CMakeCache.txt" ||
    as_owner rm -f "build/$preset/build.ninja"
  [ -f "build/$preset/build.ninja" ] || as_owner cmake --fresh --log-level=NOTICE --preset "$preset"
  show_progress as_owner cmake --build --preset "$preset" ${1:+--target "$@"}
}

# run_tests <preset> [switch of ctest...]
run_tests() {
  local preset=$1
  shift
  say "Running the tests ($preset)"
  show_progress as_owner ctest --preset "$preset" --progress "$@"
}
