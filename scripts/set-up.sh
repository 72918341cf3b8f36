# Sourced by ./play and ./test: installs what is missing, builds program and content. Quick when there is nothing to do.
# Messages go to the terminal, long output to build/log.

mkdir -p build/log

# The game reaches its own backend without a proxy.
if [ "${no_proxy:-}" != '*' ]; then export no_proxy=127.0.0.1,${no_proxy:-${NO_PROXY:-}}; fi

packages=(
  g++ cmake ninja-build pkg-config ccache mold
  libogre-1.12-dev libbullet-dev libsdl2-dev libopenal-dev libfreetype-dev libstb-dev
  libcurl4-openssl-dev libboost-dev nlohmann-json3-dev libzip-dev libssl-dev openssl
  libharfbuzz-dev libfribidi-dev fonts-noto-core fonts-noto-cjk fonts-noto-color-emoji   # texts in every script
  libavformat-dev libavcodec-dev libavutil-dev libswresample-dev libswscale-dev   # films
  libgtest-dev libbenchmark-dev   # tests and benchmarks
  libgl1-mesa-dri xvfb                   # a display in software, for scripts and tests
)

fail() { echo "$*" >&2; exit 1; }

# run NAME COMMAND...: the command's output is seen only when it fails, or where it writes to 3
run() {
  local name=$1 log; shift
  log=build/log/${name//[^A-Za-z0-9]/-}.txt
  if ! "$@" 3>&1 >"$log" 2>&1; then
    grep -m 12 -A 6 -iE 'error|failed|fatal' "$log" >&2 || tail -n 30 "$log" >&2
    fail "$name failed. All of its output: $log"
  fi
}

# sudo passes on no DEBIAN_FRONTEND of its own accord, without which a package may ask something that nobody sees.
as_root() {
  local command=(env LC_ALL=C DEBIAN_FRONTEND=noninteractive "$@")
  if [ "$(id -u)" = 0 ]; then "${command[@]}"; else sudo "${command[@]}"; fi
}

# apt ARGUMENT...: as soon as no other program installs packages, and also after an installation that was broken off
apt() {
  local said waits=no
  until said=$(as_root apt-get "$@" 2>&1); do
    case $said in
      *'Could not get lock'*)
        [ $waits = yes ] || echo 'Waiting for another program that installs packages' >&3
        waits=yes
        sleep 2
        ;;
      *'dpkg was interrupted'*) as_root dpkg --configure -a || return 1 ;;
      *) echo "$said"; return 1 ;;
    esac
  done
}

install_packages() {
  local missing=() name
  for name in "${packages[@]}"; do
    dpkg-query -W -f '${db:Status-Status}' "$name" 2>/dev/null | grep -qx installed || missing+=("$name")
  done
  command -v node >/dev/null || missing+=(nodejs)
  command -v npm >/dev/null || missing+=(npm)
  [ ${#missing[@]} = 0 ] && return
  echo "Installing ${missing[*]}"
  local install=(install -y --no-install-recommends "${missing[@]}")
  # `sudo -v` would ask for a password also where sudo itself needs none.
  if [ "$(id -u)" != 0 ] && ! { command -v sudo >/dev/null && sudo true; }; then
    fail "This takes root's rights. Have root run this, and start again:"$'\n'"apt-get update && apt-get ${install[*]}"
  fi
  run 'Package list' apt update
  run 'Installing packages' apt "${install[@]}"
}

# install_packages keeps a Node.js that is there already, also when it is too old.
check_node() {
  local needed found
  needed=$(sed -n 's/.*"node": ">=\(.*\)".*/\1/p' package.json)
  found=$(node --version)
  printf '%s\n' "v$needed" "$found" | sort --check=quiet --version-sort ||
    fail "Node.js $needed or newer is needed, but this machine has version ${found#v} ($(command -v node)). Update or remove it, then start again."
}

install_node_modules() {
  cmp -s package-lock.json node_modules/.installed-for && return
  echo 'Installing the Node.js packages'
  run 'Node.js packages' npm ci --no-fund --no-audit
  cp package-lock.json node_modules/.installed-for
}

# alone COMMAND...: only one at a time changes this folder's build; others wait
alone() {
  exec 9>build/log/busy
  flock -n 9 || { echo 'Waiting for another build in this folder'; flock 9; }
  "$@"
  flock -u 9
  exec 9>&-
}

# False in a copy of another folder, whose sources would be built instead of these.
is_of_this_folder() { [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1")" -ef . ]; }

# build PRESET [TARGET...]
build() { alone build_preset "$@"; }
build_preset() {
  local preset=$1; shift
  if [ ! -f "build/$preset/build.ninja" ] || [ CMakePresets.json -nt "build/$preset/CMakeCache.txt" ] || ! is_of_this_folder "build/$preset/CMakeCache.txt"; then
    echo "Configuring ($preset)"
    run 'Configuring' cmake --fresh --preset "$preset"
  fi
  # Says so only when there is something to build.
  (sleep 2; echo "Building ($preset)") & local notice=$!
  run 'Building' cmake --build "build/$preset" --target "$@"
  kill $notice 2>/dev/null || true
}

# Shows what it makes as it comes: the first time takes minutes.
build_content() { run 'Building the content' shown node content/builder/build.mjs; }
shown() {
  local line
  "$@" | while IFS= read -r line; do echo "$line"; echo "$line" >&3; done
  return "${PIPESTATUS[0]}"
}

set_up() { alone set_up_all; }
set_up_all() {
  if [ -f /etc/debian_version ]; then install_packages; else echo 'This is made for Debian 12 and 13. Elsewhere the packages in scripts/set-up.sh have to be installed by hand.'; fi
  check_node
  install_node_modules
  build_content
}
