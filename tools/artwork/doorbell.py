"""The door bell: two notes of a struck chime, as an uncompressed CAF file that can be played in a loop."""

import math
import struct

RATE = 22050
SECONDS = 2.8
NOTES = ((0.0, 659.26), (0.65, 523.25))  # begin in seconds, pitch in hertz
PARTIALS = ((1, 1.0, 1.0), (2.76, 0.35, 2.2), (5.4, 0.12, 4.5))  # of a metal bar: pitch, loudness, speed of decay


def _sample(time):
    value = 0.0
    for begin, pitch in NOTES:
        age = time - begin
        if age >= 0:
            attack = min(1.0, age / 0.004)
            value += attack * sum(loudness * math.exp(-2.6 * decay * age) * math.sin(2 * math.pi * pitch * factor * age)
                                  for factor, loudness, decay in PARTIALS)
    return value * min(1.0, (SECONDS - time) / 0.2)  # silent at the seam


def write(path):
    samples = [_sample(number / RATE) for number in range(int(RATE * SECONDS))]
    peak = max(abs(sample) for sample in samples)
    data = struct.pack(f">{len(samples)}h", *(round(sample / peak * 29000) for sample in samples))
    # rate, format, flags (big-endian integers), bytes a packet, frames a packet, channels, bits
    description = struct.pack(">d4sIIIII", RATE, b"lpcm", 0, 2, 1, 1, 16)
    with open(path, "wb") as file:
        file.write(struct.pack(">4sHH", b"caff", 1, 0))
        file.write(struct.pack(">4sq", b"desc", len(description)) + description)
        file.write(struct.pack(">4sqI", b"data", len(data) + 4, 0) + data)  # begins with an edit count
