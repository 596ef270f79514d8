"""The units of a camera's stream, and the header that comes before them."""

import struct
from dataclasses import dataclass

WIDTH, HEIGHT = 1280, 720
FRAMES_PER_SECOND = 15
SAMPLES_PER_SECOND = 8000
# After it the same pictures come again.
FILM_SECONDS = 60

VIDEO, AUDIO, KEY_FRAME = 0x80, 0x81, 0x82
UNIT_HEADER = struct.Struct(">BII")  # kind, time in milliseconds, length

_HEADER_SIZE = 589
# Magic number, the only little-endian one; then codec, width and height; codec, channels and rate of the sound; units
# of time in a second; lengths of the codecs' settings. The rest is an index, which only files have.
_HEADER = struct.Struct(">4s4sHH4sBIHHH")
# As phones write them, although they say "main profile" where the sound has the low one.
_SOUND_SETTINGS = bytes.fromhex("0D88")


@dataclass
class Unit:
    kind: int
    time: int
    data: bytes

    def pack(self) -> bytes:
        return UNIT_HEADER.pack(self.kind, self.time, len(self.data)) + self.data


def stream_header(key_frame: bytes) -> bytes:
    """From any key frame, which begins with the two parameter sets; each has a start code."""
    second = key_frame.index(b"\0\0\1", 4)
    parameter_sets = key_frame[: key_frame.index(b"\0\0\1", second + 3)].rstrip(b"\0")
    magic = (131313).to_bytes(4, "little")
    sizes = (len(parameter_sets), len(_SOUND_SETTINGS))
    header = _HEADER.pack(magic, b"1cva", WIDTH, HEIGHT, b"a4pm", 1, SAMPLES_PER_SECOND, 1000, *sizes)
    return header.ljust(_HEADER_SIZE, b"\0") + parameter_sets + _SOUND_SETTINGS
