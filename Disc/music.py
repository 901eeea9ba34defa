#!/usr/bin/env python3
"""Makes the music of the disc and writes it into Disc/Packages/music. Needs sox."""

import math
import random

from synth import RATE, bass, drum, flute, frequency, piano, rim, shaker, tone, write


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
            low, *upper = chords[half // 2 % len(chords)]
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


# When, where between left and right, and what each of them sings.
BIRDS = [
    (1.2, -0.7, "E7 G7 E7 E7"),
    (4.1, 0.5, "B6 B6 D7"),
    (7.3, -0.2, "G7 E7 G7 A7 G7"),
    (11.0, 0.8, "B6 D7 B6"),
    (13.6, -0.6, "E7 G7 E7"),
    (17.2, 0.3, "A7 G7 E7 G7"),
]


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

    for start, pan, song in BIRDS:
        for i, note in enumerate(song.split()):
            park.play(bird, note, start + 0.16 * i, 0.12, 0.05 * (1 - 0.1 * i), pan, room=0.6)
    park.add_room()
    write("music/sfx_park_ext_amb_00.stream.wav", park.sides, 0.25, compress=True)


if __name__ == "__main__":
    for make in (make_city_song, make_park):
        random.seed(1)
        make()
