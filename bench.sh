#!/usr/bin/env bash
# Installs what is missing, builds and runs the benchmarks. Switches go to them: ./bench.sh --benchmark_filter=Tick
set -eu
cd "$(dirname "$(readlink -f "$0")")"
. tools/build.sh
install_packages
build release benchmarks
say "Running the benchmarks"
exec build/release/bench/benchmarks "$@"
