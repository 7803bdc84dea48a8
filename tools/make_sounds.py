#!/usr/bin/env python3
"""Makes the sample sounds in resources/Sound: tools/make_sounds.py [NAME…]

Without names it makes all of them, each as NAME.mp3 and NAME.sound. It needs numpy and ffmpeg, and takes two minutes.
The functions return samples, and `SOUNDS` says which file each of them makes.
"""
import functools
import json
import subprocess
import sys
from pathlib import Path

import numpy as np

RATE = 24000  # enough for these sounds, which have nothing above 10 kHz
FOLDER = Path(__file__).resolve().parent.parent / "resources/Sound"
random = np.random.default_rng(1)  # `make` restarts it for each sound, so that all runs make the same files


# ---- building blocks. Times are seconds, pitches Hz.

def time(seconds):
    return np.arange(int(seconds * RATE)) / RATE


def mix(*parts):
    """Adds sounds up. Each part is (start, sound) or (start, sound, volume)."""
    ends = [int(start * RATE) + len(sound) for start, sound, *_ in parts]
    out = np.zeros(max(ends))
    for (start, sound, *volume), end in zip(parts, ends):
        out[end - len(sound):end] += sound * (volume[0] if volume else 1)
    return out


def band(sound, low, high):
    """Keeps what is between two pitches, with soft borders."""
    pitches = np.fft.rfftfreq(len(sound), 1 / RATE) + 1e-9
    keep = 1 / np.sqrt((1 + (low / pitches) ** 6) * (1 + (pitches / high) ** 6))
    return np.fft.irfft(np.fft.rfft(sound) * keep, len(sound))


def noise(seconds, low, high):
    sound = band(random.standard_normal(int(seconds * RATE)), low, high)
    return sound / np.sqrt(np.mean(sound ** 2) + 1e-12) / 4


def fall(seconds, half):
    """Falls from 1 to 0; `half` is the time until it has halved."""
    return 0.5 ** (time(seconds) / half) * (1 - (time(seconds) / seconds) ** 8)


def swell(seconds, peak=0.5):
    """Rises from 0 to 1 and falls again. `peak` is where it is highest, from 0 to 1."""
    along = np.linspace(0, 1, int(seconds * RATE))
    return np.sin(np.pi * along ** (np.log(0.5) / np.log(peak))) ** 2


def tone(pitch, overtones=(1,)):
    """`pitch` has a value for each sample. `overtones` are the volumes of the pitch and its multiples."""
    phase = 2 * np.pi * np.cumsum(pitch) / RATE
    return sum(volume * np.sin(phase * (i + 1)) for i, volume in enumerate(overtones) if volume)


def slide(seconds, *pitches):
    """A pitch that goes evenly through the given ones."""
    return np.exp(np.interp(np.linspace(0, 1, int(seconds * RATE)), np.linspace(0, 1, len(pitches)), np.log(pitches)))


def rush(seconds, *pitches):
    """Wind or a blade in the air: noise that goes through the given pitches."""
    steps = 12
    centres = slide(seconds, *pitches)[::len(time(seconds)) // steps]
    width = 2 * seconds / steps
    return mix(*((seconds * i / len(centres), noise(width, centre * 0.8, centre * 1.25) * swell(width))
                 for i, centre in enumerate(centres)))


def thump(pitch, half=0.03, seconds=0.3):
    """A dull blow, such as a fist or a drum."""
    return tone(pitch * (1 + 1.2 * fall(seconds, 0.012))) * fall(seconds, half)


def crack(low, high, half=0.012, seconds=0.25):
    """A short noise."""
    return noise(seconds, low, high) * fall(seconds, half)


def metal(pitch, half=0.05, seconds=0.6):
    """Parts that don't harmonise sound like metal."""
    return sum(tone(np.full(len(time(seconds)), pitch * part)) * fall(seconds, half / part ** 0.5) / part ** 0.7
               for part in (1, 2.76, 5.4, 8.93) if pitch * part < 10000) / 2


@functools.cache
def pluck(pitch, seconds=2.5, soft=1.0):
    """A string that is plucked near its end. Its higher parts fade earlier."""
    count = int(min(14, 9000 / pitch))
    parts = np.arange(1, count + 1)
    volumes = np.sin(np.pi * parts * 0.17) / parts ** (0.7 + 0.5 * soft)
    length = seconds * min(1, (330 / pitch) ** 0.5)
    at = time(length)
    return sum(volume * np.sin(2 * np.pi * pitch * part * (1 + 0.00008 * part ** 2) * at) *
               fall(length, 0.42 * length / 2 / part ** 0.6)
               for part, volume in zip(parts, volumes)) * np.minimum(at / 0.002, 1) * np.minimum((length - at) / 0.1, 1)


def flute(pitch, seconds):
    at = time(seconds)
    shake = 1 + 0.005 * np.sin(2 * np.pi * 4.8 * at) * np.clip(at - 0.3, 0, 1)
    air = noise(seconds, pitch * 0.9, pitch * 3) * 0.12
    rise = np.minimum(at / 0.09, 1) * np.minimum((seconds - at) / 0.15, 1)
    return (tone(pitch * shake, (1, 0.25, 0.12, 0.03)) * 0.5 + air) * rise


def rough(pitch):
    """Lets a voice growl: its pitch trembles."""
    return pitch * (1 + 0.5 * noise(len(pitch) / RATE, 18, 60))


def voice(pitch, *formants):
    """A throat: many overtones, of which some are louder."""
    buzz = tone(pitch, [1 / (i + 1) for i in range(30)])
    return sum(band(buzz, formant * 0.85, formant * 1.18) for formant in formants)


def room(sound, seconds=1.2, share=0.25):
    """Adds an echo. Returns two sides for two ears."""
    ends = len(sound) + int(seconds * RATE)
    size = 2 ** int(np.ceil(np.log2(ends)))
    spectrum = np.fft.rfft(sound, size)
    sides = []
    for _ in range(2):
        echo = noise(seconds, 200, 4500) * fall(seconds, seconds / 7)
        echo /= np.sqrt(np.sum(echo ** 2))
        sides.append(np.fft.irfft(spectrum * np.fft.rfft(echo, size), size)[:ends] * share)
    dry = np.pad(sound, (0, ends - len(sound)))
    return np.stack([dry + side for side in sides])


# ---- music. A tune is a text: a digit from 1 to 7 is a note of the scale, "'" one octave higher, "," one lower, "-" goes
# on with the last note, "." is a rest. Each takes half a beat.

KEY = 293.7  # all tunes and signals use the same scale, so they fit together when they meet
SCALE = {"1": 0, "2": 2, "3": 4, "4": 5, "5": 7, "6": 9, "7": 11}


def pitch_of(note, key):
    return key * 2 ** (SCALE[note[0]] / 12 + note.count("'") - note.count(","))


def play(tune, instrument, key, half_beat, volume=1.0, strum=0.012):
    """Returns the notes of a tune as parts for `mix`."""
    notes = [[i, note, 1] for i, note in enumerate(tune.replace("|", " ").split())]
    for i, note, _ in reversed(notes):
        if note == "-" and i:
            notes[i - 1][2] += notes[i][2]
    return [(0.05 + i * half_beat + random.uniform(0, strum), instrument(pitch_of(note, key), length * half_beat),
             volume * random.uniform(0.8, 1) * (1.12 if i % 4 == 0 else 1))
            for i, note, length in notes if note not in "-."]


def string(pitch, _):
    return pluck(pitch)


def dull_string(pitch, _):
    return pluck(pitch, 3, 2)


def drum(pitch, _):
    return thump(pitch, 0.07, 0.6)


def song(parts, pause):
    sides = room(mix(*parts), 2.2, 0.35)
    return np.pad(sides, ((0, 0), (0, int(pause * RATE))))  # silence, before it begins again


def village():
    first = """3 - 5 - 6 - 5 3 | 2 - 3 - 1 - - - | 6, - 1 - 2 - 3 5 | 2 - - - - - 1 2
               3 - 5 - 6 - 1' 6 | 5 - 6 5 3 - - - | 2 - 3 5 3 2 1 6, | 1 - - - - - - - """
    second = """5 - - 6 1' - - - | 2' - 1' 6 5 - - - | 6 - - 1' 6 5 3 - | 5 - - - - - - -
                6 - - 5 3 - 5 - | 2 - - 3 5 - 6 - | 5 3 2 - 1 - 6, - | 1 - - - - - - - """
    low = """1, 5, 1 5, 3 - 5, - | 6,, 3, 6, 3, 1 - 3, - | 6,, 3, 6, 3, 1 - 3, - | 5,, 2, 5, 2, 6, - 5, -
             1, 5, 1 5, 3 - 5, - | 3, 6, 1 6, 3 - 6, - | 2, 6, 2 6, 5,, 2, 5, - | 1, 5, 1 - - - - - """
    return song(play(first, string, KEY, 0.4) + play(". " * 64 + second, flute, KEY, 0.4, 0.3) +
                play(low + low + "1 - - -", dull_string, KEY, 0.4, 0.45), 12)


def ridge():
    lead = """6 - - - 1' - 2' - | 3' - - - - - 2' 1' | 6 - - - 5 - 6 - | 3 - - - - - - -
              5 - - - 6 - 1' - | 2' - - 1' 6 - 5 - | 3 - - 5 6 - - - | 6 - - - - - . . """
    low = """6, . 3 . 6 - - - | . . 3 . 6 - 1' - | 6, . 3 . 5 - - - | 3, . 6, . 3 - - -
             5, . 2 . 5 - - - | 2, . 6, . 2 - 5 - | 3, . 6, . 3 - 5 - | 6, . 3 . 6 - - - """
    return song(play(lead, flute, KEY, 0.5, 0.4) + play(low + low, string, KEY, 0.5, 0.6) +
                play("6,, " + "- " * 31 + "5,, " + "- " * 15 + "6,, " + "- " * 15 + "6,, " + "- " * 31,
                     dull_string, KEY, 0.5, 0.7), 16)


def danger():
    lead = """6, - - 6, 1 - 6, - | 2 - 1 - 6, - - - | 6, - - 6, 1 - 2 - | 3 - 2 - 1 - - -
              3 - - 3 5 - 3 - | 2 - 1 - 2 - - - | 1 - 6, - 5, - 6, - | 6, - - - - - - - """
    low = "6,, . 6,, 6,, . 6,, 3, . " * 6 + "5,, . 5,, 5,, . 5,, 2, . " + "6,, . 6,, 6,, . 6,, 3, . "
    beat = "1 . . 1 . . 1 . " * 7 + "1 . . 1 . 1 1 1 "
    return song(play(lead + lead, string, KEY, 0.3, 0.8) + play(low * 2, dull_string, KEY, 0.3, 0.5) +
                play(beat * 2, drum, 62, 0.3, 0.55), 8)


def fair():
    lead = """5 6 5 3 5 - 1' - | 6 5 3 5 2 - - - | 3 5 3 2 1 - 2 3 | 5 - 3 - 2 - - -
              5 6 5 3 5 - 1' - | 2' 1' 6 1' 5 - - - | 3 5 6 5 3 2 1 6, | 1 - - - 1 - - - """
    turn = """1' - 2' 1' 6 - 5 - | 6 - 1' 6 5 - 3 - | 5 - 6 5 3 - 2 - | 3 5 2 3 5 - - -
              1' - 2' 1' 6 - 5 - | 6 - 1' 6 5 - 3 - | 2 3 5 3 2 1 6, 2 | 1 - - - 1 - - - """
    low = "1, 5, 3 5, 1, 5, 3 5, | 6,, 3, 1 3, 5,, 2, 6, 2, " * 3 + "2, 6, 2 6, 5,, 2, 5, 2, | 1, 5, 1 5, 1 - - - "
    beat = "1 . 5 . 1 1 5 . " * 16
    return song(play(lead + turn, string, KEY, 0.25) + play(low * 2, dull_string, KEY, 0.25, 0.45) +
                play(beat, drum, 82, 0.25, 0.25), 10)


def phrase(notes, half_beat, key=2 * KEY, seconds=0.9):
    """A few notes that tell something."""
    echo = room(mix(*play(notes, string, key, half_beat)), seconds, 0.25)
    return echo.mean(axis=0)


# ---- sounds

def step():
    return mix((0, crack(180, 1100, 0.014)), (0, thump(75, 0.012), 0.5), (0.045, crack(400, 2200, 0.012), 0.35))


def hooves():
    def hoof(volume):
        return mix((0, thump(95, 0.016), volume), (0, crack(500, 2500, 0.008), 0.4 * volume))
    beats = [(0.02, 1), (0.12, 0.7), (0.42, 0.9), (0.52, 0.65)]
    return mix(*((0.8 * i + start, hoof(volume * random.uniform(0.85, 1))) for i in range(2) for start, volume in beats),
               (1.59, np.zeros(240)))


def swing():
    height = random.uniform(0.85, 1.2)
    return rush(0.3, 350 * height, 1500 * height, 500 * height)


def hit():
    height = random.uniform(0.85, 1.2)
    return mix((0, thump(85 * height, 0.035)), (0, crack(300, 1200, 0.022)), (0.004, crack(1500, 5000, 0.009), 0.7))


def clash():
    return mix((0, hit()), (0, metal(random.uniform(700, 1000), 0.04), 0.5))


def bite():
    height = random.uniform(0.85, 1.2)
    growl = voice(rough(slide(0.35, 120 * height, 150 * height, 85)), 500, 1100)
    return mix((0, growl * swell(0.35, 0.35), 0.8), (0.24, crack(900, 3500, 0.008), 0.9))


def pain():
    return mix((0, hit()), (0.03, grunt(), 0.5))


def grunt():
    height = random.uniform(0.85, 1.15)
    return voice(rough(slide(0.32, 135 * height, 150 * height, 90 * height)), 450, 900, 2300) * swell(0.32, 0.25)


def die():
    whine = voice(slide(0.5, random.uniform(300, 380), 260, 140), 600, 1300) * swell(0.5, 0.2)
    return mix((0, whine, 0.7), (0.42, thump(65, 0.05)), (0.42, crack(150, 900, 0.03), 0.7))


def faint():
    return mix((0, grunt(), 0.8), (0.35, thump(60, 0.06)), (0.35, crack(150, 800, 0.03), 0.6))


def whirl():
    return mix(*((0.3 * i, rush(0.42, 300, 1300, 400), 1 - 0.12 * i) for i in range(4)))


def charge():
    return mix((0, rush(0.5, 250, 900, 1900)), (0.38, thump(70, 0.05)))


def light():
    glow = sum(tone(slide(0.8, part * KEY, 1.01 * part * KEY)) for part in (2, 2.5, 3, 4)) / 6
    return mix((0, glow * swell(0.8, 0.3)), (0.1, rush(0.6, 1200, 4500, 2500), 0.5))


def roar():
    return voice(rough(slide(0.9, 70, 115, 60)), 380, 800, 1700) * swell(0.9, 0.3)


def quake():
    return mix((0, noise(1.1, 30, 220) * fall(1.1, 0.22) * 2), (0, thump(48, 0.12, 0.8)),
               (0.03, crack(200, 1500, 0.05, 0.6), 0.6))


def thunder():
    bolts = [(random.uniform(0, 0.25), crack(700, 6000, 0.02), 0.8) for _ in range(6)]
    return mix(*bolts, (0.05, noise(1.1, 50, 500) * fall(1.1, 0.2)))


def smoke():
    return rush(0.6, 1500, 600, 250)


def howl():
    return voice(slide(1.3, 260, 430, 440, 420, 300), 500, 900) * swell(1.3, 0.4)


def click():
    return mix((0, tone(np.full(len(time(0.09)), 900)) * fall(0.09, 0.008)), (0, crack(1500, 5000, 0.003, 0.05), 0.4))


def coins():
    return mix(*((0.055 * i + random.uniform(0, 0.02), metal(random.uniform(2300, 3400), 0.035, 0.3), 0.9 - 0.15 * i)
                 for i in range(4)))


def pick():
    return mix((0, crack(800, 3000, 0.02), 0.4), (0.03, phrase("5 1' ", 0.07, seconds=0.4)))


def drink():
    return mix(*((0.13 * i, tone(slide(0.08, 260 + 30 * i, 620 + 60 * i)) * swell(0.08, 0.3)) for i in range(4)),
               (0, rush(0.5, 500, 900), 0.2))


def gather():
    leaves = [(random.uniform(0, 1.1), noise(0.12, 1800, 7000) * swell(0.12, 0.3), random.uniform(0.3, 1))
              for _ in range(16)]
    return mix(*leaves, (1.15, crack(500, 2500, 0.02), 1.2))


def accept():
    return phrase("1 5 ", 0.12)


def ready():
    return phrase("1 3 5 1' ", 0.1)


def reward():
    return phrase("5, 1 2 3 5 - 1' - ", 0.095, seconds=1.2)


def level():
    tune = phrase("1 2 3 5 6 1' - - ", 0.085, KEY)
    return mix((0, tune), (0.3, light(), 0.4))


def power():
    return phrase("5 6 1' ", 0.06, seconds=0.5)


def morph():
    return mix((0, rush(1.1, 250, 700, 2200), 0.7), (0.5, light(), 0.7))


def victory():
    return mix((0, phrase("5, 5, 1 - 3 - 5 - 1' - - - ", 0.12, KEY, 1.5)), (0, metal(130, 0.5, 2.4), 0.5),
               (0.96, thump(65, 0.15, 1)))


def defeat():
    return mix((0, phrase("3 - - 2 - - 1 - - 6, - - - ", 0.14, KEY, 1.5)), (1.2, thump(55, 0.2, 1.2), 0.7))


def letter():
    return phrase("6 3' ", 0.14, seconds=0.8)


def count():
    return thump(110, 0.07, 0.5)


def begin():
    return mix((0, thump(80, 0.12, 0.9)), (0, metal(210, 0.35, 1.4), 0.5))


def mount():
    return mix((0, crack(200, 1200, 0.04), 0.8), (0.12, crack(300, 2000, 0.03)), (0.2, metal(2600, 0.05, 0.35), 0.2))


def breath():
    return noise(0.45, 250, 1600) * swell(0.45, 0.2) * (1 + 0.5 * np.sin(2 * np.pi * 28 * time(0.45)))


def deer():
    return voice(slide(0.8, 330, 390, 300) * (1 + 0.02 * np.sin(2 * np.pi * 11 * time(0.8))), 700, 1500) * swell(0.8, 0.3)


def wear():
    return mix((0, crack(300, 1800, 0.03)), (0.09, metal(1500, 0.04, 0.3), 0.35), (0.1, crack(600, 3000, 0.015), 0.6))


def wood():
    cracks = [(random.uniform(0, 0.16), crack(300, 1400, 0.012, 0.3), random.uniform(0.5, 1.4)) for _ in range(9)]
    return mix(*cracks, (0, thump(110, 0.03)))


def fire():
    seconds = 8  # its end fits its beginning, because it goes on as long as the fire burns
    flicker = 1 + 1.2 * noise(seconds, 2, 9)
    cracks = [(random.uniform(0, seconds - 0.2), crack(random.uniform(700, 2500), 7000, random.uniform(0.002, 0.009), 0.2),
               random.uniform(0.3, 1) ** 2 * 2) for _ in range(70)]
    return mix((0, noise(seconds, 70, 420) * flicker, 0.7), (0, noise(seconds, 1200, 5000) * flicker, 0.12), *cracks)


def leave():
    return mix((0, rush(0.9, 250, 800, 2400)), (0.25, light(), 0.3))


def arrive():
    return mix((0, rush(0.8, 2400, 800, 250)), (0.55, thump(70, 0.04), 0.8))


def wind():
    return mix((0, rush(1.5, 220, 500, 320, 420), 1), (0, rush(1.5, 700, 1300, 800), 0.25))


def horns():
    def horn(pitch, seconds):
        at = time(seconds)
        bright = [1 / (i + 1) for i in range(10)]
        edges = np.minimum(at / 0.05, 1) * np.minimum((seconds - at) / 0.2, 1)
        return band(tone(np.full(len(at), pitch), bright), 80, 1800) * edges

    call, answer = [horn(part * KEY, 0.35) for part in (0.75, 1.125)], [horn(part * KEY, 1) for part in (0.5, 1, 1.5)]
    return mix(*((0, sound) for sound in call), *((0.4, sound) for sound in answer))


# ---- files

def several(name, function, count, softer=0):
    return {f"{name}{i + 1}": (function, softer) for i in range(count)}


# By file name: the function, and how much softer the sound is than others, in dB.
SOUNDS = {
    "qingyun": (village, 9), "ridge": (ridge, 9), "danger": (danger, 9), "fair": (fair, 9),
    # fights
    **several("pain", pain, 3), **several("hit", hit, 4), **several("clash", clash, 3), **several("swing", swing, 3, 6),
    **several("bite", bite, 3, 4), "whirl": (whirl, 3), "charge": (charge, 3), "light": (light, 4), "roar": (roar, 0),
    "quake": (quake, 0), "thunder": (thunder, 0), "smoke": (smoke, 6), "howl": (howl, 4), "hit/die01": (die, 2),
    "hit/die02": (die, 2), "hit/hit_girl": (faint, 2), "hit/hit_youth1": (faint, 2), "common/broked/xiangzi01": (wood, 1),
    # the player
    "steps": (step, 8), "hooves": (hooves, 7), "mount": (mount, 5), **several("breath", breath, 2, 9), "wear": (wear, 5),
    "pick": (pick, 7), "coins": (coins, 7), "drink": (drink, 5), "gather": (gather, 8), "leave": (leave, 5),
    "arrive": (arrive, 5), "level": (level, 3), "power": (power, 8), "change": (morph, 4), "accept": (accept, 6),
    "ready": (ready, 5), "reward": (reward, 4), "letter": (letter, 7), "victory": (victory, 2), "defeat": (defeat, 3),
    # others
    "click": (click, 9), "count": (count, 3), "begin": (begin, 1), "deer": (deer, 4), "wind": (wind, 4), "horns": (horns, 3),
    "fire": (fire, 8),
}
LOUDNESS = -20  # dB, of the loudest fifth of a second, as ears hear it
PEAK = 0.65     # -3.7 dB: the compression of the files adds a little


def loudness(sound):
    """Measures the loudest part. Ears hear deep and very high sounds less (the curve "A" of IEC 61672)."""
    squares = np.fft.rfftfreq(sound.shape[-1], 1 / RATE) ** 2
    curve = 1.2589 * 12194 ** 2 * squares ** 2 / ((squares + 20.6 ** 2) * (squares + 12194 ** 2) * np.sqrt(
        (squares + 107.7 ** 2) * (squares + 737.9 ** 2)))
    heard = np.fft.irfft(np.fft.rfft(sound) * curve, sound.shape[-1])
    power = np.cumsum(np.pad((np.atleast_2d(heard) ** 2).mean(axis=0), (1, RATE // 5)))
    return 10 * np.log10((power[RATE // 5:] - power[:-(RATE // 5)]).max() / (RATE // 5))


def finish(sound, softer):
    """Sets the loudness, rounds off peaks, and fades both ends."""
    sound = sound * 10 ** ((LOUDNESS - softer - loudness(sound)) / 20)
    sound = PEAK * np.tanh(sound / PEAK)
    left = np.arange(sound.shape[-1])[::-1] / RATE
    return sound * np.minimum(time(left[0] + 1)[:len(left)] / 0.002, 1) * np.minimum(left / 0.02, 1)


def make(name):
    global random
    random = np.random.default_rng(list(name.encode()))
    function, softer = SOUNDS[name]
    sound = finish(function(), softer)
    channels, samples = np.atleast_2d(sound).shape
    file = FOLDER / name
    file.parent.mkdir(parents=True, exist_ok=True)
    subprocess.run(["ffmpeg", "-v", "error", "-y", "-f", "f32le", "-ar", str(RATE), "-ac", str(channels), "-i", "-",
                    "-map_metadata", "-1", "-q:a", "7", f"{file}.mp3"], check=True, input=np.float32(sound.T).tobytes())
    file.with_suffix(".sound").write_text(json.dumps(
        {"kind": "audioclip", "length": round(samples / RATE, 2), "audio": f"Sound/{name}"}) + "\n")
    print(f"{name:25}{samples / RATE:7.2f} s{loudness(sound):7.1f} dB, peak {20 * np.log10(abs(sound).max()):6.1f} dB")


if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make(name)
