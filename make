#!/usr/bin/env bash
# Makes one thing of the disc anew after its row was written or changed: ./make garment|person|pet|place NAME
set -eu
cd "$(dirname "$0")"
. Tools/setup.sh

kind=${1:-} name=${2:-}
if [[ ! $kind =~ ^(garment|person|pet|place)$ || -z $name ]]; then
    sed -n 's/^# .*: /Usage: /p' "$0"
    exit 1
fi
mkdir -p build
exec 9>build/make.lock
flock 9  # one at a time: each writes what another one packs
PACKAGES+=" blender python3-numpy python3-pil librsvg2-bin"
install_packages

model() { blender -b --factory-startup --python-exit-code 1 -P "Disc/$1/make.py" -- "$name"; }
run() { /usr/bin/python3 "Disc/Figures/$1" "${@:2}"; }

case $kind in
garment)
    model Figures/Girls
    run Girls/wardrobe.py
    build fast Game Disc
    run Photos/icons.py "$name"
    ;;
pet)
    model Figures/Pets
    run Pets/parts.py
    build fast Game Disc
    run Photos/icons.py "$name"
    ;;
person)
    model Figures/People
    (cd Disc/Packages/hub_s1 && ln -sf ../people/*"$name"* .)  # the first season's package; the others take it from there
    ;;
place)
    model City
    ;;
esac
