# Shared by the scripts at the top: installs what is missing on a fresh Debian machine, and builds. What this prints goes to
# standard error, so that the output of the programs stays clean.

set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# Runs a command and shows its output only when it fails.
quietly() { # quietly WHAT-FAILED COMMAND ...
  local failure=$1 output
  shift
  output=$("$@" 2>&1) || { printf '%s\n%s\n' "$output" "$failure" >&2; exit 1; }
}

install_packages() { # install_packages PACKAGE ...
  local sudo=() unreachable=""
  [ "$(id -u)" = 0 ] || sudo=(sudo)
  # A source that cannot be reached matters only when a package is missing for it. 100 is the code of apt-get's own errors.
  "${sudo[@]}" apt-get -qq update --error-on=any || [ $? -ne 100 ] || unreachable=yes
  "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -qq install -y --no-install-recommends "$@" && return
  [ -z "$unreachable" ] || echo "not every package source can be reached: is there a network?"
  return 1
}

need() { # need PROGRAM-OR-ABSOLUTE-PATH PACKAGE ...
  local missing=()
  while [ $# -gt 0 ]; do
    case $1 in
      /*) [ -e "$1" ] ;;
      *) type -P "$1" >/dev/null ;;
    esac || missing+=("$2")
    shift 2
  done
  [ ${#missing[@]} -eq 0 ] && return
  echo "installing ${missing[*]}" >&2
  quietly "could not install ${missing[*]}: install them by hand and try again" install_packages "${missing[@]}"
}

# Turns the build's steps into one line, which counts them on a terminal. A build that has nothing to do is silent.
show_progress() { # show_progress FOLDER
  local line steps=""
  while IFS= read -r line; do
    [[ $line =~ ^(\[[0-9]+/[0-9]+\])\ (Building|Linking) ]] || continue
    if [ -t 2 ]; then
      printf '\rbuilding in %s %s' "$1" "${BASH_REMATCH[1]}"
    elif [ -z "$steps" ]; then
      printf 'building in %s' "$1"
    fi
    steps=yes
  done >&2
  [ -z "$steps" ] || echo >&2
}

# Objects are found again from every folder in which the project lies: the options that differ do not change them. Only these
# scripts use the cache, since without these settings it stores no file that has a precompiled header.
export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 "CCACHE_IGNOREOPTIONS=-fmacro-prefix-map=*"
export CCACHE_SLOPPINESS=pch_defines,time_macros CMAKE_CXX_COMPILER_LAUNCHER=ccache

# The cache ends a build when it cannot write, as in containers whose user has no home.
can_cache() {
  local folder
  for folder in "$(ccache --get-config cache_dir)" "$(ccache --get-config temporary_dir)"; do
    mkdir -p "$folder" && [ -w "$folder" ] || return
  done
} 2>/dev/null

build() { # build FOLDER TARGET [CMake options]
  local folder=$1 target=$2
  shift 2
  mkdir -p "$folder" && : >>"$folder/build.log" ||
    { echo "cannot build in $PWD/$folder: use a checkout that you can write to"; exit 1; } >&2
  { # one build at a time, also from two terminals; flock gives 1 when there is another, and other codes where it cannot lock
    flock -n 9 2>/dev/null || [ $? -ne 1 ] || { echo "waiting for another build in $folder" >&2; flock 9; }
    need g++ g++ cmake cmake ninja ninja-build ccache ccache /usr/include/gtest/gtest.h libgtest-dev \
      /usr/include/benchmark/benchmark.h libbenchmark-dev \
      "/usr/lib/$(uname -m)-linux-gnu/gconv/CP932.so" libc-gconv-modules-extra
    can_cache || export CCACHE_DISABLE=1
    if [ ! -e "$folder/build.ninja" ] || [ $# -gt 0 ]; then
      echo "configuring $folder" >&2
      quietly "configuring $folder failed" cmake -S . -B "$folder" -G Ninja "$@"
    fi
    cmake --build "$folder" --target "$target" 2>&1 | tee "$folder/build.log" | show_progress "$folder" ||
      { cat "$folder/build.log"; echo "the build in $folder failed; the compiler's messages are above"; exit 1; } >&2
  } 9>>"$folder/build.log"
}
