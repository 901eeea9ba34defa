#!/usr/bin/env python3
"""Makes the sounds and the music of the disc: Disc/sounds.py writes them into Disc/Packages. Needs sox."""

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
        subprocess.run(["sox", "-t", "wav", str(plain), "-e", "ms-adpcm", str(path)], check=True)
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


# ---- The interface


def make_interface():
    generic = {
        "ge_menu_move": (0.25, bell(frequency("A5"), 0.12, 0.6)),
        "ge_menu_ok": (0.4, notes(bell, 0.07, 0.3, "E5", "B5")),
        "ge_menu_cancel": (0.35, notes(bell, 0.07, 0.25, "B4", "E4")),
        "ge_menu_noselect": (0.35, notes(bass, 0.09, 0.14, "E3", "Eb3")),
        "ge_menu_reset": (0.35, notes(bell, 0.06, 0.25, "G5", "E5", "C5")),
        "ge_menu_toggle_on": (0.35, notes(piano, 0.05, 0.2, "G5", "C6")),
        "ge_menu_toggle_off": (0.35, notes(piano, 0.05, 0.2, "C6", "G5")),
        "ge_buy": (0.5, notes(bell, 0.06, 0.6, "C6", "E6", "G6", "C7")),
        "ge_checkpoint": (0.5, notes(bell, 0.09, 0.5, "G5", "C6", "E6")),
        "time_count_down": (0.4, bell(frequency("E5"), 0.18, 0.8)),
        "time_out": (0.5, notes(bell, 0.16, 0.7, "E5", "E5", "A4")),
    }
    front_end = {
        "fe_menu_start": (0.5, notes(bell, 0.08, 0.8, "C5", "G5", "C6", "E6")),
        "fe_menu_cancel": (0.35, notes(bell, 0.07, 0.25, "B4", "E4")),
        "fe_menu_toggle_on": (0.35, notes(piano, 0.05, 0.2, "G5", "C6")),
        "fe_menu_toggle_off": (0.35, notes(piano, 0.05, 0.2, "C6", "G5")),
    }
    for package, sounds in (("sound_generic", generic), ("sound_front_end", front_end)):
        for name, (loudest, samples) in sounds.items():
            write(f"{package}/{name}.wav", [samples], loudest)


# ---- Steps


def step(rings, dullness, seconds, softness=300, crunch=0.0):
    """A sole that meets the ground: what rings there (Hz and loudness), and noise that is more or less dull."""
    state = [0.0, 1.0]

    def sample(t):
        if random.random() < 0.02:
            state[1] = 1 - crunch * random.random()
        state[0] += (random.uniform(-1, 1) * state[1] - state[0]) * (1 - dullness)
        noise = state[0] * (1 + 3 * dullness) * math.exp(-t * 5 / seconds)
        ring = sum(loud * math.exp(-t * (30 + hertz / 12)) * math.sin(2 * math.pi * hertz * t) for hertz, loud in rings)
        return min(1, t * softness) * (noise * 0.5 + ring)

    return tone(seconds, sample)


def make_steps():
    steps = {
        "wood": (0.5, step([(95, 0.9), (210, 0.7), (470, 0.3)], 0.8, 0.13)),
        "concrete": (0.4, step([(80, 0.5), (900, 0.1)], 0.6, 0.09)),
        "marble": (0.4, step([(110, 0.4), (1450, 0.35), (2600, 0.2)], 0.4, 0.1)),
        "metal": (0.4, step([(140, 0.5), (660, 0.35), (1380, 0.3), (2270, 0.2)], 0.6, 0.16)),
        "carpet": (0.3, step([(70, 0.6)], 0.93, 0.11, softness=120)),
        "grass": (0.25, step([(60, 0.2)], 0.3, 0.16, softness=60, crunch=0.9)),
        "sand": (0.3, step([(55, 0.3)], 0.5, 0.18, softness=70, crunch=1.0)),
    }
    for ground, (loudest, samples) in steps.items():
        write(f"sound_generic/step_{ground}.wav", [samples], loudest)


# ---- Music


class Song:
    """A loop: what sounds on beyond its end is heard at its start."""

    def __init__(self, beats, beats_per_minute):
        seconds = beats * 60 / beats_per_minute
        blocks = 7 * 1012  # whole ones of the file's ADPCM and of the console's
        self.length = round(seconds * RATE / blocks) * blocks
        self.beat = self.length / beats
        self.sides = [[0.0] * self.length, [0.0] * self.length]
        self.room = [0.0] * self.length
        self.cache = {}

    def play(self, instrument, note, beat, beats, loudness, pan=0.0, room=0.2):
        key = (instrument, note, beats)
        if key not in self.cache:
            seconds = beats * self.beat / RATE
            self.cache[key] = instrument(frequency(note), seconds) if note else instrument()
        samples = self.cache[key]
        place = int(beat * self.beat)
        left, right = loudness * math.cos((pan + 1) * math.pi / 4), loudness * math.sin((pan + 1) * math.pi / 4)
        for i, sample in enumerate(samples, place):
            i %= self.length
            self.sides[0][i] += sample * left
            self.sides[1][i] += sample * right
            self.room[i] += sample * loudness * room

    def add_room(self):
        """Echoes that grow dense. The first round only fills the room for the second."""
        sound = self.room * 2
        for length in (347, 113):
            line = [0.0] * length
            for i, sample in enumerate(sound):
                delayed = line[i % length]
                line[i % length] = sample + delayed * 0.65
                sound[i] = delayed - line[i % length] * 0.65
        for side, lengths in zip(self.sides, ((1103, 1361, 1693), (1153, 1427, 1741))):
            lines = [[0.0] * length for length in lengths]
            dulled = [0.0] * len(lines)
            for i, sample in enumerate(sound):
                total = 0.0
                for k, line in enumerate(lines):
                    echo = line[i % len(line)]
                    dulled[k] += (echo - dulled[k]) * 0.5
                    line[i % len(line)] = sample + dulled[k] * 0.77
                    total += echo
                if i >= self.length:
                    side[i - self.length] += total * 0.33


CHORDS = {
    "Cmaj7": "C3 E4 G4 B4", "C6": "C3 E4 G4 A4", "Am7": "A2 E4 G4 C5", "Dm7": "D3 F4 A4 C5", "G7": "G2 F4 A4 B4",
    "Fmaj7": "F2 E4 A4 C5", "Fm6": "F2 D4 Ab4 C5", "Em7": "E2 D4 G4 B4", "A7": "A2 C#4 G4 B4",
}  # fmt: skip
HARMONY = [
    "Cmaj7", "Am7", "Dm7", "G7", "Cmaj7", "Am7", "Dm7 G7", "C6",
    "Fmaj7", "Fm6", "Em7", "A7", "Dm7", "G7", "Cmaj7", "Dm7 G7",
]  # fmt: skip
# A bar each: notes with their beats; "-" is a rest.
MELODY = [
    "E5 1.5 D5 0.5 C5 1 G4 1", "A4 1.5 C5 0.5 E5 2", "F5 1.5 E5 0.5 D5 1 A4 1", "B4 1.5 D5 0.5 G5 1.5 F5 0.5",
    "E5 1.5 D5 0.5 C5 1 G4 1", "A4 1.5 C5 0.5 E5 1 G5 1", "F5 0.5 E5 0.5 D5 1 B4 1 D5 1", "C5 3 - 1",
    "A5 1.5 G5 0.5 F5 1 C5 1", "Ab5 1.5 G5 0.5 F5 2", "G5 1.5 E5 0.5 B4 1 D5 1", "C#5 1.5 E5 0.5 G5 2",
    "F5 0.5 E5 0.5 F5 1 A5 2", "G5 1.5 F5 0.5 D5 1 B4 1", "E5 1.5 D5 0.5 C5 1 E5 1", "D5 1 F5 1 B4 1 D5 1",
]  # fmt: skip


def make_city_song():
    song = Song(beats=64, beats_per_minute=124)
    for bar, (names, melody) in enumerate(zip(HARMONY, MELODY)):
        start = bar * 4
        words = melody.split()
        place = start
        for note, beats in zip(words[::2], map(float, words[1::2])):
            if note != "-":
                song.play(flute, note, place, beats * 0.95, 0.42, pan=0.1, room=0.35)
            place += beats

        chords = [CHORDS[name].split() for name in names.split()]
        for half in (0, 2):
            low, *upper = chords[half // 2 % len(chords)] if len(chords) > 1 else chords[0]
            song.play(bass, low, start + half, 1.4, 0.5, room=0.02)
            song.play(bass, low, start + half + 1.5, 0.45, 0.35, room=0.02)
            for beat in ((0, 1.5) if half == 0 else (0.5, 1.5)):
                for i, note in enumerate(upper):
                    song.play(piano, note, start + half + beat, 0.9, 0.14, pan=-0.5 + 0.25 * i, room=0.3)

        for beat in (0, 1.5, 2, 3.5):
            song.play(drum, None, start + beat, 0, 0.5 if beat in (0, 2) else 0.28, room=0.02)
        for eighth in range(8):
            song.play(shaker, None, start + eighth / 2, 0, 0.22 if eighth % 2 else 0.1, pan=0.45, room=0.1)
        for beat in ((1, 2.5) if bar % 2 else (0.5, 2, 3)):
            song.play(rim, None, start + beat, 0, 0.12, pan=-0.4, room=0.4)
    song.add_room()
    write("music/track01.stream.wav", song.sides, 0.7, compress=True)


def make_park():
    """Wind in the leaves, and birds that answer each other."""
    park = Song(beats=20, beats_per_minute=60)
    for side, place in zip(park.sides, (0.0, 0.37)):
        air = leaves = rumble = 0.0
        for i in range(-RATE, park.length):
            phase = 2 * math.pi * i / park.length
            gust = 0.7 + 0.2 * math.sin(3 * phase + place) + 0.1 * math.sin(7 * phase + 2 * place)
            air += (random.uniform(-1, 1) - air) * 0.25 * gust
            leaves += (air - leaves) * 0.15
            rumble += (leaves - rumble) * 0.01
            # The last second before the start fades into the end: the wind has no seam.
            share = min(1, max(0, (i + RATE) / RATE)) if i < 0 else min(1, (park.length - i) / RATE)
            side[i % park.length] += (leaves - rumble) * gust * share * 0.3

    def bird(hertz, seconds):
        return tone(seconds, lambda t: math.sin(math.pi * t / seconds) ** 2 * math.sin(
            2 * math.pi * hertz * t + hertz / 60 * math.sin(2 * math.pi * t * 17)))  # fmt: skip

    for start, pan, song in ((1.2, -0.7, "E7 G7 E7 E7"), (4.1, 0.5, "B6 B6 D7"), (7.3, -0.2, "G7 E7 G7 A7 G7"),
                             (11.0, 0.8, "B6 D7 B6"), (13.6, -0.6, "E7 G7 E7"), (17.2, 0.3, "A7 G7 E7 G7")):  # fmt: skip
        for i, note in enumerate(song.split()):
            park.play(bird, note, start + 0.16 * i, 0.12, 0.05 * (1 - 0.1 * i), pan, room=0.6)
    park.add_room()
    write("music/sfx_park_ext_amb_00.stream.wav", park.sides, 0.25, compress=True)


if __name__ == "__main__":
    for make in (make_interface, make_steps, make_park, make_city_song):
        random.seed(1)
        make()
