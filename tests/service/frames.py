"""Frames as they travel between the client and the servers.

    FF | encryption | payload length (4) | payload | check

The payload, before its encryption, is a header of 18 bytes and a body. All numbers are big-endian. A single FE between
two frames keeps the connection alive.
"""

import struct
from collections.abc import Iterator
from dataclasses import dataclass
from enum import IntEnum

from ciphers import ServerKey, decrypt_aes, encrypt_aes

START = 0xFF
KEEP_ALIVE = 0xFE
LARGEST_PAYLOAD = 0x400000
THE_SERVER = 0xFFFFFFFF

_OUTER = struct.Struct(">BBI")
_HEADER = struct.Struct(">IIIBBI")


class Encryption(IntEnum):
    PLAIN = 253
    AES = 254
    RSA = 255


class Damaged(Exception):
    """What arrived can't have been meant as a frame."""


@dataclass
class Frame:
    command: int
    body: bytes = b""
    is_reply: bool = False
    sequence: int = 0
    source: int = 0
    destination: int = THE_SERVER
    encryption: int = Encryption.PLAIN


def check_byte(covered: bytes) -> int:
    """FF exclusive-or every byte, folded by halves: byte by byte a megabyte takes Python 50 ms."""
    value, width = int.from_bytes(covered, "little"), len(covered)
    while width > 1:
        half = (width + 1) // 2
        value = (value >> half * 8) ^ (value & ((1 << half * 8) - 1))
        width = half
    return value ^ 0xFF


def wrap(encryption: int, payload: bytes) -> bytes:
    frame = _OUTER.pack(START, encryption, len(payload)) + payload
    return frame + bytes([check_byte(frame[1:])])


def pack(frame: Frame, frame_key: bytes) -> bytes:
    """Servers send plain and AES frames; the client can't open any other."""
    header = (frame.sequence, frame.source, frame.destination, frame.command, frame.is_reply, len(frame.body))
    payload = _HEADER.pack(*header) + frame.body
    if frame.encryption == Encryption.AES:
        payload = encrypt_aes(frame_key, payload)
    return wrap(frame.encryption, payload)


def unpack(encryption: int, payload: bytes, frame_key: bytes, server_key: ServerKey) -> Frame:
    try:
        if encryption == Encryption.AES:
            payload = decrypt_aes(frame_key, payload)
        elif encryption == Encryption.RSA:
            payload = server_key.decrypt(payload)
    except ValueError as error:
        raise Damaged(f"{Encryption(encryption).name} payload does not open: {error}") from error
    if len(payload) < _HEADER.size:
        raise Damaged("payload shorter than its header")

    sequence, source, destination, command, kind, length = _HEADER.unpack_from(payload)
    body, fill = payload[_HEADER.size :][:length], payload[_HEADER.size + length :]
    if len(body) < length or kind > 1 or fill.strip(b"\0") or (fill and encryption != Encryption.RSA):
        raise Damaged("header does not fit its payload: wrong key or wrong length")
    return Frame(command, body, bool(kind), sequence, source, destination, encryption)


class Splitter:
    """Cuts frames out of the bytes of one connection."""

    def __init__(self) -> None:
        self._pending = bytearray()

    @property
    def holds_part_of_a_frame(self) -> bool:
        return bool(self._pending)

    def feed(self, chunk: bytes) -> Iterator[tuple[int, bytes] | None]:
        """Gives (encryption, payload) for each whole frame and None for each keep-alive byte."""
        pending = self._pending
        pending += chunk
        while pending:
            if pending[0] == KEEP_ALIVE:
                del pending[0]
                yield None
                continue
            if pending[0] != START:
                raise Damaged(f"a frame can't start with {pending[0]:02x}")
            if len(pending) < _OUTER.size:
                return
            _, encryption, length = _OUTER.unpack_from(pending)
            if encryption < Encryption.PLAIN or length > LARGEST_PAYLOAD:
                raise Damaged(f"encryption {encryption}, length {length}")
            end = _OUTER.size + length
            if len(pending) <= end:
                return
            if check_byte(pending[1:end]) != pending[end]:
                raise Damaged("wrong check byte")
            payload = bytes(pending[_OUTER.size : end])
            del pending[: end + 1]
            yield encryption, payload
