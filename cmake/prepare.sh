# What ./play, ./check and ./bench do before they build.

# take_turn SCRIPT: two at once would write the same files. The second waits until the first has ended, or unlocks 9.
take_turn() {
  mkdir -p build
  own_build
  # Over NFS only a file that is open for writing can be locked.
  exec 9>"build/$1.lock"
  flock --nonblock 9 || {
    echo "Another ./$1 is at work: this one waits for it."
    flock 9
  }
}

# need PACKAGE ...: installs the Debian packages that are missing; elsewhere it says which programs to provide.
need() {
  local missing=()
  if ! command -v dpkg-query >/dev/null; then
    echo "Not a Debian system: it must provide what these packages hold: $*" >&2
    return 0
  fi
  for package in "$@"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  if [ ${#missing[@]} -eq 0 ]; then
    return 0
  fi
  echo "Installing: ${missing[*]}"
  install_packages "${missing[@]}" || {
    echo "That did not work. An administrator installs them with: apt-get install ${missing[*]}" >&2
    return 1
  }
}

install_packages() {
  local root=() log=build/packages.log
  if [ "$(id -u)" -ne 0 ]; then
    command -v sudo >/dev/null || return 1
    root=(sudo)
  fi
  "${root[@]}" apt-get update -qq || return 1
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "$@" >"$log" 2>&1 ||
    { cat "$log"; return 1; }
}

# Whoever has started the game as root once finds that folder closed. Another script may be building in it, so that
# files vanish while they are looked at.
own_build() {
  local foreign
  foreign=$(find build ! -user "$(id -u)" ! -writable -printf '%u' -quit 2>/dev/null) || true
  if [ -n "$foreign" ]; then
    echo "The folder 'build' holds files of $foreign, who has started this before." \
      "An administrator gives them to you with: chown -R $(id -un) ${PWD@Q}/build" >&2
    exit 1
  fi
}

# quietly LOG COMMAND ...: shows what the command had to say only when it fails, which ends the script.
quietly() {
  local log=$1
  shift
  "$@" >"$log" 2>&1 || { cat "$log"; exit 1; }
}

# configure PRESET: makes build/PRESET ready. Its cache names the folder that it was made in: a clone that was moved,
# renamed or copied since builds anew, but keeps what was painted.
configure() {
  local cache=build/$1/CMakeCache.txt fresh=()
  if [ -f "$cache" ]; then
    local home
    home=$(sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "$cache")
    [ "$home/CMakeCache.txt" -ef "$cache" ] || fresh=(--fresh)
  fi
  quietly "build/$1.configure.log" cmake --preset "$1" "${fresh[@]}"
}
