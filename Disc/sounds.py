#!/usr/bin/env python3
"""Makes the sounds of the disc and writes them into Disc/Packages/sound_*. Needs sox."""

import math
import random

from synth import RATE, bass, bell, frequency, mix, notes, piano, tone, write

# ---- Noises


def noise(seconds, dullness, shape):
    """Noise that is more or less dull (0 to 1), as loud as a function of time says."""
    state = [0.0]

    def sample(t):
        state[0] += (random.uniform(-1, 1) - state[0]) * (1 - dullness)
        return state[0] * (1 + 3 * dullness) * shape(t)

    return tone(seconds, sample)


def swell(seconds, power=1.0):
    """From nothing to 1 and back."""
    return lambda t: math.sin(math.pi * min(t / seconds, 1)) ** power


def sweep(seconds, begin, end, overtones=0.0):
    """A tone that slides from one frequency to another."""
    phase = [0.0]

    def sample(t):
        phase[0] += 2 * math.pi * (begin + (end - begin) * t / seconds) / RATE
        return swell(seconds, 0.5)(t) * (math.sin(phase[0]) + overtones * math.sin(2 * phase[0] + 1))

    return tone(seconds, sample)


def loop(samples, seam=0.2):
    """Cut so that it can go round: its end fades into what stood before its start."""
    fade = int(seam * RATE)
    result = samples[fade:]
    for i in range(fade):
        place = len(result) - fade + i
        result[place] += (samples[i] - result[place]) * i / fade
    return result


def decay(speed, attack=400):
    return lambda t: min(1, t * attack) * math.exp(-t * speed)


# ---- Menus, phone and camera


def make_generic():
    click = mix(0.05, (0, 1, noise(0.02, 0.3, decay(250))), (0, 0.5, bell(2400, 0.03, 0.3)))
    photo = mix(0.4, (0, 1, click), (0.09, 0.8, click), (0.12, 0.12, sweep(0.25, 700, 760, 0.8)))
    rustle = mix(0.5, *((0.06 * i + 0.02 * random.random(), random.uniform(0.4, 1), noise(0.09, 0.25, swell(0.09)))
                        for i in range(7)))  # fmt: skip
    return {
        "ge_menu_move": (0.25, bell(frequency("A5"), 0.12, 0.6)),
        "ge_menu_ok": (0.4, notes(bell, 0.07, 0.3, "E5", "B5")),
        "ge_menu_cancel": (0.35, notes(bell, 0.07, 0.25, "B4", "E4")),
        "ge_menu_noselect": (0.35, notes(bass, 0.09, 0.14, "E3", "Eb3")),
        "ge_menu_reset": (0.35, notes(bell, 0.06, 0.25, "G5", "E5", "C5")),
        "ge_menu_toggle_on": (0.35, notes(piano, 0.05, 0.2, "G5", "C6")),
        "ge_menu_toggle_off": (0.35, notes(piano, 0.05, 0.2, "C6", "G5")),
        "ge_sfx_adjust": (0.35, bell(frequency("C6"), 0.2)),
        "ge_speech_adjust": (0.35, mix(0.3, (0, 1, sweep(0.12, 300, 420, 0.6)), (0.14, 1, sweep(0.14, 380, 280, 0.6)))),
        "ge_buy": (0.5, notes(bell, 0.06, 0.6, "C6", "E6", "G6", "C7")),
        "ge_checkpoint": (0.5, notes(bell, 0.09, 0.5, "G5", "C6", "E6")),
        "pickup_01": (0.4, notes(bell, 0.04, 0.35, "E6", "A6", "E7")),
        "ge_change_character": (0.4, notes(piano, 0.04, 0.3, "C5", "E5", "G5", "B5", "D6")),
        "ge_paper": (0.3, rustle),
        "time_count_down": (0.4, bell(frequency("E5"), 0.18, 0.8)),
        "time_out": (0.5, notes(bell, 0.16, 0.7, "E5", "E5", "A4")),
        "ge_phone_menuselect": (0.35, notes(piano, 0.06, 0.12, "E6", "E6")),
        "s_ge_phone_move": (0.25, piano(frequency("B5"), 0.08)),
        "s_ge_camera_take_photo": (0.5, photo),
        "ge_camera_zoomin": (0.2, sweep(0.25, 420, 640, 0.5)),
        "ge_camera_zoomout": (0.2, sweep(0.25, 640, 420, 0.5)),
        "ge_photo_lock": (0.4, mix(0.15, (0, 0.6, click), (0.06, 1, click))),
        "ge_photo_unlock": (0.4, mix(0.15, (0, 1, click), (0.06, 0.6, click))),
    }


def make_front_end():
    return {
        "fe_menu_start": (0.5, notes(bell, 0.08, 0.8, "C5", "G5", "C6", "E6")),
        "fe_menu_cancel": (0.35, notes(bell, 0.07, 0.25, "B4", "E4")),
        "fe_menu_toggle_on": (0.35, notes(piano, 0.05, 0.2, "G5", "C6")),
        "fe_menu_toggle_off": (0.35, notes(piano, 0.05, 0.2, "C6", "G5")),
    }


# ---- Steps and skates


def step(rings, dullness, seconds, softness=300, crunch=0.0):
    """A sole that meets the ground: what rings there (Hz and loudness), and noise with more or less grit in it."""
    grit = [1.0]

    def shape(t):
        if random.random() < 0.02:
            grit[0] = 1 - crunch * random.random()
        return min(1, t * softness) * math.exp(-t * 5 / seconds) * grit[0] * 0.5

    def ring(t):
        return sum(loud * math.exp(-t * (30 + hertz / 12)) * math.sin(2 * math.pi * hertz * t) for hertz, loud in rings)

    return mix(seconds, (0, 1, noise(seconds, dullness, shape)), (0, 1, tone(seconds, ring)))


def wheels(speed, dullness):
    """What rolls or slides on the ground, a little uneven."""

    def shape(t):
        return 0.8 + 0.2 * math.sin(2 * math.pi * speed * t) * math.sin(2 * math.pi * speed * 0.37 * t)

    return loop(noise(1.2, dullness, shape))


def make_steps():
    return {
        "step_wood": (0.5, step([(95, 0.9), (210, 0.7), (470, 0.3)], 0.8, 0.13)),
        "step_concrete": (0.4, step([(80, 0.5), (900, 0.1)], 0.6, 0.09)),
        "step_marble": (0.4, step([(110, 0.4), (1450, 0.35), (2600, 0.2)], 0.4, 0.1)),
        "step_metal": (0.4, step([(140, 0.5), (660, 0.35), (1380, 0.3), (2270, 0.2)], 0.6, 0.16)),
        "step_carpet": (0.3, step([(70, 0.6)], 0.93, 0.11, softness=120)),
        "step_grass": (0.25, step([(60, 0.2)], 0.3, 0.16, softness=60, crunch=0.9)),
        "step_sand": (0.3, step([(55, 0.3)], 0.5, 0.18, softness=70, crunch=1.0)),
        "s_ge_change_skates": (0.4, mix(0.6, *((0.1 * i, 1, noise(0.05, 0.3, decay(70))) for i in range(5)))),
        "s_ge_skate_step": (0.35, step([(160, 0.5), (520, 0.3)], 0.6, 0.15)),
        "s_ge_skate_wood_step": (0.4, step([(120, 0.8), (260, 0.6)], 0.75, 0.17)),
        "s_ge_skate_grass_step": (0.25, step([(80, 0.3)], 0.4, 0.17, softness=60, crunch=0.8)),
        "s_ge_skate_roll_loop": (0.2, wheels(17, 0.8)),
        "s_ge_skate_roll_slow_loop": (0.15, wheels(9, 0.9)),
        "ge_skate_break": (0.3, loop(noise(0.8, 0.55, lambda t: 0.7 + 0.3 * math.sin(400 * t)))),
        "s_ge_iceskate_step": (0.3, noise(0.2, 0.2, decay(20, 60))),
        "s_ge_iceskate_roll_loop": (0.15, wheels(5, 0.45)),
        "s_ge_iceskate_roll_slow_loop": (0.1, wheels(3, 0.6)),
        "ge_iceskate_break": (0.25, loop(noise(0.8, 0.1, lambda t: 1))),
    }


# ---- The fashion show


def clapping(seconds, hands, shape):
    claps = [noise(0.03, random.uniform(0.2, 0.6), decay(150)) for _ in range(12)]
    times = [random.uniform(0, seconds - 0.05) for _ in range(int(hands * seconds))]
    return mix(seconds, *((time, shape(time), random.choice(claps)) for time in times))


def voices(seconds, count, begin, end):
    """People who call all together, each at a pitch of his own."""
    calls = []
    for _ in range(count):
        pitch, length = random.uniform(0.7, 1.6), seconds * random.uniform(0.5, 0.8)
        calls.append((random.uniform(0, seconds - length), 0.5, sweep(length, begin * pitch, end * pitch, 0.9)))
    return mix(seconds, *calls)


def make_fashion_show():
    def cheer(hands, people):
        return mix(2, (0, 1, clapping(2, hands, swell(2.2, 0.5))), (0, 0.08, voices(2, people, 420, 640)))

    murmur = mix(4, (0, 1, clapping(4, 6, lambda t: 0.6)), (0, 0.5, noise(4, 0.93, lambda t: 0.5)))
    flashes = ((random.uniform(0, 0.9), 1, noise(0.05, 0.1, decay(120))) for _ in range(9))
    rocket = (0, 0.12, sweep(0.7, 700, 1900))
    crackle = ((random.uniform(0.8, 1.9), 0.25, noise(0.02, 0.1, decay(300))) for _ in range(40))
    return {
        "s_fs_crowd_positive_01": (0.4, cheer(70, 5)),
        "s_fs_crowd_positive_02": (0.45, cheer(110, 9)),
        "s_fs_crowd_positive_03": (0.5, cheer(160, 14)),
        "s_fs_crowd_negative": (0.35, voices(1.5, 12, 330, 210)),
        "crowd_amb_loop": (0.15, loop(murmur, 1)),
        "s_fs_camera_flashes": (0.3, mix(1, *flashes)),
        "s_fs_firework": (0.5, mix(2, rocket, (0.7, 1, noise(1.2, 0.93, decay(4))), *crackle)),
    }


# ---- Make-up and pets


def make_makeup():
    return {
        "me_face_airbrush_loop": (0.12, loop(noise(0.8, 0.2, lambda t: 1))),
        "me_lip_apply_loop": (0.12, loop(noise(1, 0.85, lambda t: 0.6 + 0.4 * math.sin(2 * math.pi * 2.5 * t)))),
    }


def make_puppy():
    bark = mix(0.16, (0, 1, sweep(0.15, 620, 330, 0.8)), (0, 0.5, noise(0.1, 0.6, decay(40))))
    return {"pup2": (0.45, mix(0.5, (0, 1, bark), (0.24, 0.8, bark)))}


def make_kitten():
    return {"kitten2": (0.35, mix(0.65, (0, 0.8, sweep(0.25, 620, 980, 0.7)), (0.18, 1, sweep(0.45, 980, 560, 0.7))))}


PACKAGES = {
    "sound_generic": make_generic,
    "sound_front_end": make_front_end,
    "sound_fstep_skates": make_steps,
    "sound_fashion_show": make_fashion_show,
    "sound_makeup_editor": make_makeup,
    "sound_puppy": make_puppy,
    "sound_kitten": make_kitten,
}

if __name__ == "__main__":
    for package, make in PACKAGES.items():
        random.seed(1)
        for name, (loudest, samples) in make().items():
            # A loop has to keep its exact length, which packed files do not.
            write(f"{package}/{name}.wav", [samples], loudest, compress=len(samples) > RATE and "loop" not in name)
