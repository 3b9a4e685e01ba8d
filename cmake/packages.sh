# need PACKAGE ...: installs the Debian packages that are missing; elsewhere it says which programs to provide.
need() {
  mkdir -p build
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
  local root=()
  [ "$(id -u)" -eq 0 ] || root=(sudo)
  "${root[@]}" apt-get update -qq
  "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >build/packages.log 2>&1 ||
    { cat build/packages.log; return 1; }
}
