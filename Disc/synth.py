"""Instruments, noises and files for Disc/sounds.py and Disc/music.py."""

import math
import random
import subprocess
import wave
from array import array
from pathlib import Path

RATE = 32000
PACKAGES = Path(__file__).parent / "Packages"


def frequency(note):
    """Of a note like C4, F#5 or Ab3."""
    steps = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}
    step = steps[note[0]] + note.count("#") - note.count("b") + 12 * int(note[-1])
    return 440 * 2 ** ((step - 57) / 12)


def tone(seconds, sample):
    """The samples of a function of time, ended softly."""
    count = int(seconds * RATE)
    fade = min(count, RATE // 200)
    return [sample(i / RATE) * min(1, (count - i) / fade) for i in range(count)]


# ---- Instruments: the frequency in Hz, the length in seconds


def bell(hertz, seconds, brightness=1.5):
    """A struck piece of metal: a sine whose overtones die away faster than itself."""
    turn = 2 * math.pi * hertz

    def sample(t):
        shine = brightness * math.exp(-t * 14) * math.sin(3.5 * turn * t)
        return min(1, t * 400) * math.exp(-t * 4 / seconds) * math.sin(turn * t + shine)

    return tone(seconds, sample)


def piano(hertz, seconds):
    """A soft electric piano."""
    turn = 2 * math.pi * hertz

    def sample(t):
        body = 0.9 * math.exp(-t * 5) * math.sin(turn * t) + 0.25 * math.exp(-t * 25) * math.sin(9 * turn * t)
        return min(1, t * 200) * math.exp(-t * 2.2) * math.sin(turn * t + body)

    return tone(seconds, sample)


def flute(hertz, seconds):
    """The voice that sings the melody: it swells a little and begins to tremble when a note is long."""
    turn = 2 * math.pi * hertz

    def sample(t):
        phase = turn * t + 0.05 * min(1, t * 2) * hertz / 100 * math.sin(2 * math.pi * 5.2 * t)
        swell = min(1, t * 30) * (0.8 + 0.2 * min(1, t * 3)) * min(1, (seconds - t) * 18)
        return swell * (math.sin(phase) + 0.28 * math.sin(2 * phase) + 0.1 * math.sin(3 * phase)) * 0.75

    return tone(seconds, sample)


def bass(hertz, seconds):
    turn = 2 * math.pi * hertz

    def sample(t):
        pluck = math.sin(turn * t) + 0.5 * math.exp(-t * 6) * math.sin(2 * turn * t)
        return min(1, t * 150) * math.exp(-t * 1.8) * min(1, (seconds - t) * 40) * pluck

    return tone(seconds, sample)


def drum():
    """A sine that falls fast to its low pitch."""

    def sample(t):
        return min(1, t * 500) * math.exp(-t * 16) * math.sin(2 * math.pi * (48 * t - 3.2 * math.exp(-t * 35)))

    return tone(0.22, sample)


def shaker():
    """Noise without its low part."""
    last = [0, 0]

    def sample(t):
        last[1], last[0] = last[0], random.uniform(-1, 1)
        return min(1, t * 200) * math.exp(-t * 60) * (last[0] - last[1]) / 2

    return tone(0.07, sample)


def rim():
    def sample(t):
        return math.exp(-t * 90) * (math.sin(2 * math.pi * 1700 * t) + 0.6 * math.sin(2 * math.pi * 2530 * t)) / 1.6

    return tone(0.06, sample)


# ---- Files


def write(name, channels, loudest, compress=False):
    """Channels of samples, made as loud as wanted (1 is the loudest there is)."""
    scale = 32767 * loudest / max(max(map(abs, channel)) for channel in channels)
    path = PACKAGES / name
    path.parent.mkdir(parents=True, exist_ok=True)
    plain = path.with_suffix(".tmp") if compress else path
    with wave.open(str(plain), "wb") as file:
        file.setparams((len(channels), 2, RATE, 0, "NONE", ""))
        file.writeframes(array("h", [round(value * scale) for frame in zip(*channels) for value in frame]).tobytes())
    if compress:
        subprocess.run(["sox", "-D", "-t", "wav", str(plain), "-e", "ms-adpcm", str(path)], check=True)
        plain.unlink()


def mix(length, *parts):
    """Parts are a start in seconds, a loudness and samples."""
    result = [0.0] * int(length * RATE)
    for start, loudness, samples in parts:
        place = int(start * RATE)
        for i, sample in enumerate(samples[: len(result) - place]):
            result[place + i] += sample * loudness
    return result


def notes(instrument, step, seconds, *names):
    """Notes one after another, a step apart."""
    length = step * (len(names) - 1) + seconds
    return mix(length, *((i * step, 1, instrument(frequency(name), seconds)) for i, name in enumerate(names)))
