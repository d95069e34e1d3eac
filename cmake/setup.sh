# Shared by the scripts at the top: installs what is missing on a fresh Debian machine, and builds. What this prints goes to
# standard error, so that the output of the programs stays clean.

set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

need() { # need PROGRAM-OR-FILE PACKAGE ...
  local missing=()
  while [ $# -gt 0 ]; do
    if ! command -v "$1" >/dev/null && [ ! -e "$1" ]; then missing+=("$2"); fi
    shift 2
  done
  [ ${#missing[@]} -eq 0 ] && return
  echo "installing ${missing[*]}" >&2
  local sudo=""
  [ "$(id -u)" = 0 ] || sudo=sudo
  { $sudo apt-get update -qq && DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq "${missing[@]}"; } >&2 ||
    { echo "could not install ${missing[*]}: install them by hand and try again" >&2; exit 1; }
}

# Objects are found again from every folder in which the project lies: the options that differ do not change them.
export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 "CCACHE_IGNOREOPTIONS=-fmacro-prefix-map=*"
export CCACHE_SLOPPINESS=pch_defines,time_macros

build() { # build FOLDER TARGET [CMake options]
  local folder=$1 target=$2
  shift 2
  need g++ g++ cmake cmake ninja ninja-build ccache ccache /usr/include/gtest/gtest.h libgtest-dev \
    /usr/include/benchmark/benchmark.h libbenchmark-dev \
    "/usr/lib/$(uname -m)-linux-gnu/gconv/CP932.so" libc-gconv-modules-extra
  { cmake -S . -B "$folder" -G Ninja "$@" && cmake --build "$folder" --target "$target"; } >&2 ||
    { echo "the build in $folder failed; the compiler's messages are above" >&2; exit 1; }
}
