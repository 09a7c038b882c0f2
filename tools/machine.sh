# shellcheck shell=bash
# Sourced by play and test: checks what they need of this machine, installs what is missing, builds.

export DOTNET_CLI_TELEMETRY_OPTOUT=1 TESTINGPLATFORM_TELEMETRY_OPTOUT=1 DOTNET_NOLOGO=1
export DOTNET_SYSTEM_GLOBALIZATION_INVARIANT=1 # a fresh machine has no ICU library

# Whoever closes an output doesn't want to read it: nothing else may open in its place, and no message may end the start.
for stream in 0 1 2; do
  [ -e "/dev/fd/$stream" ] || eval "exec $stream<>/dev/null"
done

say() { printf '%s\n' "$*" >&2; }
die() { say "$*"; exit 1; }

# alone COMMAND...: only one at a time in this copy. Whoever waited finds most of it done.
alone() {
  mkdir -p artifacts
  (
    flock -n 9 || { say "Waiting for another start."; flock 9; }
    "$@" 9>&- # not for the compiler, which stays in the background
  ) 9>artifacts/lock
}

need_sdk() {
  dotnet --list-sdks 2>/dev/null | grep -q '^10\.' ||
    die "The .NET 10 SDK is missing: install the package dotnet-sdk-10.0 of your system, or take it from https://dotnet.microsoft.com/download."
}

# missing_packages TOOL=PACKAGE...: prints the Debian packages that this machine lacks.
missing_packages() {
  local libraries pair tool
  libraries=$(PATH=$PATH:/sbin:/usr/sbin ldconfig -p)
  for pair in \
    libX11.so.6=libx11-6 libXext.so.6=libxext6 libXcursor.so.1=libxcursor1 libXi.so.6=libxi6 \
    libXfixes.so.3=libxfixes3 libXrandr.so.2=libxrandr2 libGL.so.1=libgl1 libEGL.so.1=libegl1 \
    libGLX_mesa.so.0=libglx-mesa0 libfontconfig.so.1=libfontconfig1 libssl.so.3=libssl3; do
    [[ $libraries == *"${pair%=*}"* ]] || echo "${pair#*=}"
  done
  # 57ce is the 城 of the title. The game takes any font that has it, but the tests know how wide the texts of one are.
  [ -n "$(fc-list "${font:-:charset=57ce}" file 2>/dev/null)" ] || echo fontconfig fonts-noto-cjk
  for tool; do command -v "${tool%=*}" >/dev/null || echo "${tool#*=}"; done
}

# need_system TOOL=PACKAGE...: the libraries that the game needs, and these programs.
need_system() {
  local packages root=() log=artifacts/packages.log
  packages=$(missing_packages "$@" | xargs)
  [ -n "$packages" ] || return 0
  command -v apt-get >/dev/null ||
    die "This machine lacks what these Debian packages hold; install their like: $packages"
  if [ "$(id -u)" != 0 ]; then
    root=(sudo)
    sudo -n true 2>/dev/null ||
      die "Some system packages are missing. Install them, then start again: sudo apt-get update && sudo apt-get install -y $packages"
  fi
  say "Installing system packages: $packages"
  mkdir -p artifacts
  # shellcheck disable=SC2086
  if ! { "${root[@]}" apt-get update &&
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $packages; } >"$log" 2>&1; then
    tail -n 20 "$log" >&2
    die "The packages could not be installed: $packages"
  fi
}

# fingerprint PATH... [CONDITION]: a number for the contents of these files and folders, or for those that find chooses.
fingerprint() {
  find "$@" -type f \( -not -name '.*' -o -name .editorconfig \) -print0 | sort -z | xargs -0 sha1sum | sha1sum
}

# build PROJECT [strictly]: builds it, unless nothing that is compiled has changed since it or the whole solution was built. Strictly, the
# code is judged, which takes as long again, and no warning is let through.
build() {
  local sources built stamp=artifacts/built-${1##*/} log=artifacts/build.log judge=false wider=(artifacts/built-{City.slnx,strictly})
  if [ "${2:-}" = strictly ]; then
    stamp=artifacts/built-strictly judge=true wider=(artifacts/built-strictly)
    [ "$1" = City.slnx ] || stamp+=-${1##*/}
  fi
  mkdir -p artifacts
  tools/outline
  sources=$(fingerprint Directory.* City.slnx global.json .editorconfig engine framework game client tools tests benchmarks \
    artifacts/outline content/shaders content/models/palette.json -not -name '*.png' -not -name '*.md')
  if grep -qsxF "$sources" "$stamp" "${wider[@]}"; then return 0; fi
  say "Building ${1##*/}."
  # All builds write to the same place: what was made from other sources won't be there any more.
  for built in artifacts/built-*; do
    grep -qsxF "$sources" "$built" || rm -f "$built"
  done
  if ! dotnet build "$1" -c Release -v quiet "-p:JudgeCode=$judge" >"$log" 2>&1; then
    # What the code says of a faulty screen or table follows from that.
    grep -E ' error (VIEW|TABLE)[0-9]+:' "$log" | sed -E "s|^$PWD/||; s/^CSC : //; s/error [A-Z0-9]+: //; s/ \[[^]]+\]$//" | sort -u >&2 ||
      grep ' error ' "$log" | sort -u >&2 || cat "$log" >&2
    die "The build failed."
  fi
  echo "$sources" >"$stamp"
}

# pack_content [--complete]: checks the content and packs it beside the client, unless nothing has changed since.
pack_content() {
  local sources stamp=artifacts/packed log=artifacts/content.log client=artifacts/bin/Client/release tools=artifacts/bin/Tools/release
  sources=$(fingerprint content "$tools"/{Engine,Framework,Game,Tools}.dll)
  if grep -qsxF "$sources" "$stamp"; then return 0; fi
  if ! "$tools/Tools" content "$client/content" "$client/assemblies.sha256" "$@" >"$log" 2>&1; then
    cat "$log" >&2
    die "The content has faults."
  fi
  cat "$log" >&2
  echo "$sources" >"$stamp"
}
