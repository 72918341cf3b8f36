# Functions that install packages and build the program and its content. Scripts such as ./play and ./test source this file in
# the root of the project. When nothing has changed, the functions take less than a second.
#
# Short messages appear in the terminal. The complete output of each step is saved in build/log/.

mkdir -p build/log

# The game has to reach its local backend directly, even if the system uses a proxy.
if [ "${no_proxy:-}" != '*' ]; then export no_proxy=127.0.0.1,${no_proxy:-${NO_PROXY:-}}; fi

packages=(
  g++ cmake ninja-build pkg-config ccache mold
  libogre-1.12-dev libbullet-dev libsdl2-dev libopenal-dev libfreetype-dev libstb-dev
  libcurl4-openssl-dev libboost-dev nlohmann-json3-dev libzip-dev libssl-dev openssl
  libharfbuzz-dev libfribidi-dev fonts-noto-core fonts-noto-cjk fonts-noto-color-emoji # texts in all languages
  libavformat-dev libavcodec-dev libavutil-dev libswresample-dev libswscale-dev        # videos
  libgtest-dev libbenchmark-dev                                                        # tests and benchmarks
  libgl1-mesa-dri xvfb                                                                 # virtual display for scripts and tests
)

fail() { echo "$*" >&2; exit 1; }

# run STEP COMMAND...: saves the command's output in build/log/. If the command fails, prints the errors from it and exits.
# What the command writes to file descriptor 3 appears in the terminal.
run() {
  local step=$1 log; shift
  log=build/log/${step//[^A-Za-z0-9]/-}.txt
  if ! "$@" 3>&1 >"$log" 2>&1; then
    grep -m 12 -A 6 -iE 'error|failed|fatal' "$log" >&2 || tail -n 30 "$log" >&2
    fail "$step failed. The complete output is in $log."
  fi
}

# ---- Packages ----

# DEBIAN_FRONTEND=noninteractive keeps packages from asking questions, which nobody would see. sudo only passes it on if it is
# part of the command.
as_root() {
  local command=(env LC_ALL=C DEBIAN_FRONTEND=noninteractive "$@")
  if [ "$(id -u)" = 0 ]; then "${command[@]}"; else sudo "${command[@]}"; fi
}

# apt ARGUMENT...: runs apt-get. Waits while another program installs packages, and repairs an installation that was interrupted.
apt() {
  local output is_waiting=no
  until output=$(as_root apt-get "$@" 2>&1); do
    case $output in
      *'Could not get lock'*)
        [ $is_waiting = yes ] || echo 'Waiting for another program that installs packages' >&3
        is_waiting=yes
        sleep 2
        ;;
      *'dpkg was interrupted'*) as_root dpkg --configure -a || return 1 ;;
      *) echo "$output"; return 1 ;;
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
  # `sudo true` asks for a password if sudo needs one. (`sudo -v` would always ask for one.)
  if [ "$(id -u)" != 0 ] && ! { command -v sudo >/dev/null && sudo true; }; then
    fail "Only root can install packages. Run this as root, then start again:"$'\n'"apt-get update && apt-get ${install[*]}"
  fi
  run 'Package list' apt update
  run 'Installing packages' apt "${install[@]}"
}

# install_packages only installs Node.js if there is none, so an old version may be in use.
check_node_version() {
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

# ---- Program and content ----

# one_at_a_time COMMAND...: if another script is building in this folder, waits until it has finished
one_at_a_time() {
  exec 9>build/log/busy
  flock -n 9 || { echo 'Waiting for another build in this folder'; flock 9; }
  "$@"
  flock -u 9
  exec 9>&-
}

# build PRESET [TARGET...]: compiles these programs, with a preset from CMakePresets.json
build() { one_at_a_time build_preset "$@"; }
build_preset() {
  local preset=$1; shift
  if must_configure "$preset"; then
    echo "Configuring ($preset)"
    run 'Configuring' cmake --fresh --preset "$preset"
  fi
  # If there is nothing to compile, the build ends before this message appears.
  (sleep 2; echo "Building ($preset)") & local message=$!
  run 'Building' cmake --build "build/$preset" --target "$@"
  kill $message 2>/dev/null || true
}

# must_configure PRESET: true if the build folder doesn't exist, or if it was made for other presets or another project folder
must_configure() {
  local cache=build/$1/CMakeCache.txt
  [ ! -f "build/$1/build.ninja" ] || [ CMakePresets.json -nt "$cache" ] || ! is_for_this_folder "$cache"
}

# is_for_this_folder CMAKE_CACHE: false if the build folder was copied together with the project. CMake would then compile the
# sources of the original folder.
is_for_this_folder() { [ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$1")" -ef . ]; }

# The first build takes minutes, so its progress appears in the terminal.
build_content() { run 'Building the content' show_output node content/builder/build.mjs; }

# show_output COMMAND...: copies the command's output to the terminal. Only works inside of `run`.
show_output() {
  local line
  "$@" | while IFS= read -r line; do echo "$line"; echo "$line" >&3; done
  return "${PIPESTATUS[0]}"
}

# set_up: prepares everything except for the programs, which `build` compiles
set_up() { one_at_a_time set_up_all; }
set_up_all() {
  if [ -f /etc/debian_version ]; then
    install_packages
  else
    echo 'This script can only install packages on Debian 12 and 13. On other systems, install those that scripts/set-up.sh lists yourself.'
  fi
  check_node_version
  install_node_modules
  build_content
}
