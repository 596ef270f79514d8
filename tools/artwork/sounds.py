"""The program's sounds, as uncompressed CAF files that can be played in a loop."""

import math
import struct


def doorbell():
    """Two notes of a struck chime."""
    rate, seconds = 22050, 2.8
    notes = ((0.0, 659.26), (0.65, 523.25))  # begin in seconds, pitch in hertz
    partials = ((1, 1.0, 1.0), (2.76, 0.35, 2.2), (5.4, 0.12, 4.5))  # of a metal bar: pitch, loudness, speed of decay

    def sample(time):
        value = 0.0
        for begin, pitch in notes:
            age = time - begin
            if age >= 0:
                attack = min(1.0, age / 0.004)
                value += attack * sum(
                    loudness * math.exp(-2.6 * decay * age) * math.sin(2 * math.pi * pitch * factor * age)
                    for factor, loudness, decay in partials)
        return value * min(1.0, (seconds - time) / 0.2)  # silent at the seam

    return rate, [sample(number / rate) for number in range(int(rate * seconds))]


def siren():
    """It rises and falls once a second."""
    rate, seconds, low, high = 8000, 1, 700, 1500
    samples, turns = [], 0.0
    for number in range(rate * seconds):
        height = 0.5 - 0.5 * math.cos(2 * math.pi * number / rate / seconds)
        turns += (low + (high - low) * height) / rate  # as many whole ones as the mean pitch has: no click at the seam
        samples.append(sum(math.sin(2 * math.pi * turns * partial) / partial for partial in (1, 2)))
    return rate, samples


SOUNDS = {"doorbell": doorbell, "siren": siren}


def write(path, name):
    rate, samples = SOUNDS[name]()
    peak = max(abs(sample) for sample in samples)
    data = struct.pack(f">{len(samples)}h", *(round(sample / peak * 29000) for sample in samples))
    # rate, format, flags (big-endian integers), bytes a packet, frames a packet, channels, bits
    description = struct.pack(">d4sIIIII", rate, b"lpcm", 0, 2, 1, 1, 16)
    with open(path, "wb") as file:
        file.write(struct.pack(">4sHH", b"caff", 1, 0))
        file.write(struct.pack(">4sq", b"desc", len(description)) + description)
        file.write(struct.pack(">4sqI", b"data", len(data) + 4, 0) + data)  # begins with an edit count
