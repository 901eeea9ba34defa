"""Plays a world of the disc by script, to take pictures in it."""
import subprocess
import sys
from pathlib import Path

HOUSE = Path(__file__).resolve().parents[3]


def play(world, script, folder, *options):
    """The pictures go into the folder. Without a world the options tell what is played."""
    folder.mkdir(exist_ok=True)
    (folder / "script.txt").write_text(script)
    command = [HOUSE / "play", "--headless", "--script", folder / "script.txt", "--out", folder, *options, *([f"w={world}"] if world else [])]
    done = subprocess.run(command, capture_output=True, text=True)
    if done.returncode:
        sys.exit(done.stdout[-3000:] + done.stderr[-3000:])
