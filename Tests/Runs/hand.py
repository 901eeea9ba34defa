#!/usr/bin/python3
"""Plays the game by hand where there is no window: it waits while whoever plays looks at the last picture.

    hand.py FOLDER start [OPTION]...                begins; the options are those of ./play
    hand.py FOLDER "stick 1 0 1 60; press A"        commands as in README.md; then now.png shows what is seen
    hand.py FOLDER end

now.png has the last frame, and beside it four from the way there. played.txt is a script that does the same again.
Needs python3-pil, and what ./play has built.
"""
import os
import signal
import subprocess
import sys
import time
from pathlib import Path

from PIL import Image

ROOT = Path(__file__).parents[2]
FRAME, SMALL = (640, 480), (320, 240)
ON_THE_WAY = 4
PNG_END = b"IEND\xaeB\x60\x82"


def frames_of(line):
    """How long a command takes; of those that wait for something nobody knows."""
    word, *rest = line.split() or [""]
    if word == "press":
        return 4 * len(rest)
    return int(rest[-1]) if word in ("frames", "hold", "stick", "cstick", "walk") else 0


def is_running(folder):
    process = (folder / "pid").read_text()
    status = Path(f"/proc/{process}/status")
    return status.exists() and "zombie" not in status.read_text()


def wait_for_end(folder):
    """The next game may want the same cards."""
    while is_running(folder):
        time.sleep(0.02)


def need_game(folder):
    if not is_running(folder):
        sys.exit(f"The game has ended; {folder}/says.txt has its last words.")


def take(folder, name):
    """A picture that the game writes meanwhile."""
    file = folder / f"{name}.png"
    while not file.exists() or not file.read_bytes().endswith(PNG_END):
        need_game(folder)
        time.sleep(0.02)
    return Image.open(file).convert("RGB")


def start(folder, options):
    folder.mkdir(parents=True, exist_ok=True)
    if (folder / "pid").exists() and is_running(folder):
        os.kill(int((folder / "pid").read_text()), signal.SIGKILL)
        wait_for_end(folder)
    for old in folder.glob("*"):
        old.unlink()
    os.mkfifo(folder / "typed")
    typed = os.open(folder / "typed", os.O_RDWR)  # so it never ends
    build = ROOT / "build/fast"
    command = [build / "Game", "--disc", build / "disc", "--headless", "--script", "-", "--out", folder, *options]
    with open(folder / "says.txt", "w") as says:
        game = subprocess.Popen(command, stdin=typed, stdout=says, stderr=says, start_new_session=True)
    (folder / "pid").write_text(str(game.pid))


def play(folder, lines):
    need_game(folder)
    for old in folder.glob("seen*.png"):
        old.unlink()
    frames = sum(map(frames_of, lines))
    every = frames // (ON_THE_WAY + 1)
    own = any(line.startswith("film") for line in lines)  # only one at a time is made
    film = [f"film seen {every} {ON_THE_WAY}"] if every and not own else []
    typed = "\n".join([*film, *lines, "shot seen", ""])
    (folder / "typed").write_text(typed)
    with open(folder / "played.txt", "a") as played:
        played.write(typed)
    sheet = Image.new("RGB", (FRAME[0] * (2 if film else 1), FRAME[1]))
    sheet.paste(take(folder, "seen").resize(FRAME))
    for number in range(ON_THE_WAY if film else 0):
        row, column = divmod(number, 2)
        place = (FRAME[0] + SMALL[0] * column, SMALL[1] * row)
        if (folder / f"seen{number + 1}.png").exists():  # who walks may be there sooner
            sheet.paste(take(folder, f"seen{number + 1}").resize(SMALL), place)
    sheet.save(folder / "now.png")


def main():
    if len(sys.argv) < 3:
        sys.exit(__doc__)
    folder, what = Path(sys.argv[1]).resolve(), sys.argv[2]
    if what == "start":
        start(folder, sys.argv[3:])
        what = "frames 60"
    if what != "end":
        play(folder, [line.strip() for line in what.split(";")])
    elif is_running(folder):
        (folder / "typed").write_text("quit\n")
        wait_for_end(folder)


if __name__ == "__main__":
    main()
