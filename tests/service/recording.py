"""A camera's recording: a file of one minute. Its pictures are made when somebody reads them; what is asked for again soon
is still there."""

import asyncio
import functools
import json
import random
import struct
import subprocess
import sys
from pathlib import Path

from ciphers import StreamCipher
from units import FILM_SECONDS, FRAMES_PER_SECOND, KEY_FRAME, UNIT_HEADER, Unit, stream_header

SECONDS = FILM_SECONDS
_BLOCK_SIZE = 708
# Where the header has its index: the last second that it covers, offsets and sizes.
_INDEX_OFFSET, _INDEX_ENTRIES = 27, 70
_FINISHED = 0xF2

# Each second takes the same room, so that a file's layout is known before its contents: zeros fill what the units leave.
_KEY_FRAME_SIZE, _RUN_SIZE = 64 * 1024, 64 * 1024
SECOND_SIZE = _KEY_FRAME_SIZE + _RUN_SIZE
FILE_SIZE = _BLOCK_SIZE + SECONDS * SECOND_SIZE


class Past:
    """The program that shows it, and how to ask it."""

    def __init__(self) -> None:
        self._turn = asyncio.Lock()
        self._program: subprocess.Popen | None = None
        self._answer: asyncio.Task[list[Unit]] | None = None
        self.marks_pictures = False

    async def show(self, name: str, number: int, second: int, pictures: int) -> list[Unit]:
        """Empty without GStreamer."""
        async with self._turn:
            # Who asked before may have gone meanwhile. The answer is read to its end all the same: the next one follows it.
            if self._answer:
                await asyncio.wait([self._answer])
            self._answer = asyncio.create_task(self._ask([name, number, second, pictures, self.marks_pictures]))
            return await asyncio.shield(self._answer)

    def end(self) -> None:
        if self._program:
            self._program.stdin.close()
            self._program.wait()

    async def _ask(self, order: list[str | int | bool]) -> list[Unit]:
        if not self._program:
            await self._start()
        try:
            self._program.stdin.write(json.dumps(order).encode() + b"\n")
            self._program.stdin.flush()
            units = []
            while True:
                kind, moment, length = UNIT_HEADER.unpack(await self._output.readexactly(UNIT_HEADER.size))
                if not kind:
                    return units
                units.append(Unit(kind, moment, await self._output.readexactly(length)))
        except (BrokenPipeError, asyncio.IncompleteReadError):
            return []

    async def _start(self) -> None:
        # Not asyncio's own processes: one that is cancelled while it starts is waited for without end.
        command = (sys.executable, "-B", str(Path(__file__).parent / "past.py"))
        self._program = subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.PIPE)
        self._output = asyncio.StreamReader()
        await asyncio.get_running_loop().connect_read_pipe(
            lambda: asyncio.StreamReaderProtocol(self._output), self._program.stdout
        )


class Recording:
    def __init__(self, past: Past, name: str, number: int, start: int, header_key: bytes, frame_key: bytes) -> None:
        """`start` is in seconds since 1970."""
        self._show = functools.partial(past.show, name, number)
        self._start = start
        self._header_key, self._frame_key = header_key, frame_key
        self._seconds: dict[int, bytes] = {}
        self._key_frames: dict[int, bytes] = {}

    @property
    def size(self) -> int:
        return FILE_SIZE

    async def read(self, begin: int, end: int) -> bytes:
        """The bytes from `begin` on, without the one at `end`. Empty when there is no way to make pictures."""
        first = max(begin - _BLOCK_SIZE, 0) // SECOND_SIZE
        origin = _BLOCK_SIZE + first * SECOND_SIZE
        parts = []
        if begin < _BLOCK_SIZE:
            origin = 0
            parts.append(await self.header())
        for second in range(first, SECONDS):
            place = _BLOCK_SIZE + second * SECOND_SIZE
            if place < end <= place + _KEY_FRAME_SIZE:
                parts.append(await self.key_frame(second))
            elif place < end:
                parts.extend(await self.second(second))
        return b"".join(parts)[begin - origin : end - origin] if all(parts) else b""

    async def header(self) -> bytes:
        units = await self._show(self._start, 1)
        if not units:
            return b""
        header = bytearray(stream_header(units[0].data))
        header[0] = _FINISHED
        offsets = [second * SECOND_SIZE for second in range(SECONDS)] + [0] * (_INDEX_ENTRIES - SECONDS)
        sizes = [_KEY_FRAME_SIZE] * SECONDS + [0] * (_INDEX_ENTRIES - SECONDS)
        struct.pack_into(f">H{2 * _INDEX_ENTRIES}I", header, _INDEX_OFFSET, SECONDS - 1, *offsets, *sizes)
        header += random.Random(self._start).randbytes(_BLOCK_SIZE - len(header))
        return bytes(header[:4]) + StreamCipher(self._header_key).encrypt(bytes(header[4:]))

    async def key_frame(self, second: int) -> bytes:
        if second in self._seconds:
            return self._seconds[second][0]
        if second not in self._key_frames:
            self._key_frames[second] = self._encrypt(await self._units(second, 1), _KEY_FRAME_SIZE)
        return self._key_frames[second]

    async def second(self, second: int) -> tuple[bytes, bytes]:
        """The key frame, and all that follows it."""
        if second not in self._seconds:
            units = await self._units(second, FRAMES_PER_SECOND)
            self._seconds[second] = self._encrypt(units[:1], _KEY_FRAME_SIZE), self._encrypt(units[1:], _RUN_SIZE)
        return self._seconds[second]

    async def _units(self, second: int, pictures: int) -> list[Unit]:
        """The key frame comes first."""
        units = await self._show(self._start + second, pictures)
        units.sort(key=lambda unit: unit.kind != KEY_FRAME)
        return [Unit(unit.kind, second * 1000 + unit.time, unit.data) for unit in units]

    def _encrypt(self, units: list[Unit], size: int) -> bytes:
        data = b"".join(unit.pack() for unit in units)
        if len(data) > size:
            raise ValueError("the pictures need more room")
        return StreamCipher(self._frame_key).encrypt(data.ljust(size, b"\0")) if units else b""
