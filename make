#!/usr/bin/env bash
# Makes things of the disc anew after their rows were written or changed: ./make garment|person|pet|place|thing [NAME]...
# Without a name it makes all of that kind.
set -eu
cd "$(dirname "$0")"
. Tools/setup.sh

kind=${1:-} names=("${@:2}")
if [[ ! $kind =~ ^(garment|person|pet|place|thing)$ ]]; then
    sed -n 's/^# .*: /Usage: /p' "$0"
    exit 1
fi
mkdir -p build
exec 9>build/make.lock
# One at a time: each writes what another one packs.
flock -n 9 || { echo "Waiting for another ./make"; flock 9; }
PACKAGES+=" blender python3-numpy python3-pil librsvg2-bin imagemagick"
install_packages

# On one thread a row gives the same file each time.
model() {
    OPENBLAS_NUM_THREADS=1 blender -t 1 -b --factory-startup --python-exit-code 1 -P "Disc/$1" -- "${names[@]}"
}
run() { /usr/bin/python3 "Disc/Figures/$1" "${@:2}"; }

case $kind in
garment)
    model Figures/Girls/make.py
    run Girls/tables.py
    run Girls/whole.py
    build fast Game Disc
    run Photos/icons.py "${names[@]}"
    ;;
pet)
    model Figures/Pets/make.py
    run Pets/tables.py
    build fast Game Disc
    run Photos/icons.py "${names[@]}"
    run Pets/tables.py  # links the new pictures
    ;;
person)
    model Figures/People/make.py
    for name in "${names[@]}"; do  # the first season's package has them, and the others take them from there
        (cd Disc/Packages/hub_s1 && find ../people -regex ".*/\(t_\)?$name[._].*" -exec ln -sf {} . ';')
    done
    ;;
place)
    model City/make.py
    /usr/bin/python3 Disc/ways.py
    # The package "demo" shows the square, too, and "dressing_room" the girls' room.
    (cd Disc/Packages/demo && find . -xtype l -delete && ln -sf ../hub_s1/plaza_*[0-9].glb .)
    (cd Disc/Packages/dressing_room && find . -xtype l -delete && ln -sf ../hub_s1/room_*[0-9].glb . && rm room_{beyond,sun}_*)
    ;;
thing)
    model Figures/things.py
    ;;
esac
