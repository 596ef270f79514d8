"""A camera's live stream, the same for everyone who watches, and its way into messages."""

import asyncio
import bisect
import json
import subprocess
import sys
import time
from collections.abc import Callable
from pathlib import Path

from ciphers import AES_BLOCK, StreamCipher
from units import FILM_SECONDS, KEY_FRAME, UNIT_HEADER, Unit, stream_header

# Of the household's video. Each device gets it under its own key.
STREAM_KEY = "00112233445566778899aabbccddeeff"

HEADER_MESSAGE, KEY_FRAME_MESSAGE, PIECE_MESSAGE = 1, 2, 3


class Viewer:
    """Turns units into messages: a key frame is encrypted alone, the others are pieces of one chain up to the next."""

    def __init__(self, send: Callable[[int, int, bytes], None]) -> None:
        """`send` gets the kind of a message, the time of its key frame or 0, and the data."""
        self._send = send
        self._knows_header = False
        self._chain = _new_chain()
        self._pending = b""

    def show(self, header: bytes, unit: Unit) -> None:
        if not self._knows_header:
            self._send(HEADER_MESSAGE, 0, header)
            self._knows_header = True
        if unit.kind != KEY_FRAME:
            self._pending += unit.pack()
            self._send_pending(len(self._pending) // AES_BLOCK * AES_BLOCK)
            return
        self._send_pending(len(self._pending))
        self._chain = _new_chain()
        self._send(KEY_FRAME_MESSAGE, unit.time, _new_chain().encrypt(unit.pack()))

    def _send_pending(self, length: int) -> None:
        if length:
            self._send(PIECE_MESSAGE, 0, self._chain.encrypt(self._pending[:length]))
            self._pending = self._pending[length:]


def _new_chain() -> StreamCipher:
    return StreamCipher(bytes.fromhex(STREAM_KEY))


class FilmMakers:
    """The programs that make films. They take a second to start, which a camera that is on never needs."""

    def __init__(self) -> None:
        self._ready: subprocess.Popen | None = None
        self._keeps_one_ready = False

    def keep_one_ready(self) -> None:
        self._keeps_one_ready = True
        self._ready = self._start()

    def take(self) -> subprocess.Popen:
        maker = self._ready or self._start()
        self._ready = self._start() if self._keeps_one_ready else None
        return maker

    def _start(self) -> subprocess.Popen:
        # Not asyncio's own processes: one that is cancelled while it starts is waited for without end.
        program = (sys.executable, "-B", str(Path(__file__).parent / "film.py"))
        return subprocess.Popen(program, stdin=subprocess.PIPE, stdout=subprocess.PIPE)


film_makers = FilmMakers()


class Stream:
    """Shows a film over and over. It is made while it is first shown, and costs nothing while nobody watches later."""

    def __init__(self, name: str, number: int) -> None:
        self._name = name
        self._number = number
        self._film: list[Unit] = []
        self._header = b""
        # The film's first second, on the loop's clock.
        self._begin = 0.0
        self._player: asyncio.Task | None = None
        self._viewers: list[Viewer] = []
        # What a new viewer needs to see something at once.
        self._since_key_frame: list[Unit] = []
        self._clock_zero = 0
        self._begins_clock_anew = False
        # The camera sends nothing, although it is connected.
        self.is_frozen = False

    def add(self, viewer: Viewer) -> None:
        for unit in self._since_key_frame:
            viewer.show(self._header, unit)
        self._viewers.append(viewer)
        if not self._player or self._player.done():
            self._player = asyncio.create_task(self._play())

    def remove(self, viewer: Viewer) -> None:
        self._viewers.remove(viewer)

    def begin_clock_anew(self) -> None:
        """The next key frame has the time 0."""
        self._begins_clock_anew = True

    async def _play(self) -> None:
        if self._film:
            turn, position = divmod(int((asyncio.get_running_loop().time() - self._begin) * 1000), FILM_SECONDS * 1000)
            first = bisect.bisect_right(self._film, position, key=lambda unit: unit.time) - 1
            while self._film[first].kind != KEY_FRAME:
                first -= 1
        else:
            await self._make_film()
            turn, first = 1, 0
        while self._viewers and self._film:
            for unit in self._film[first:]:
                await self._show(unit, turn)
                if not self._viewers:
                    break
            turn, first = turn + 1, 0
        self._since_key_frame = []

    async def _make_film(self) -> None:
        """Shows it meanwhile. The scene has a dial that tells the second, so the film begins with a whole one."""
        now = time.time()
        self._begin = asyncio.get_running_loop().time() - now % 1
        maker = film_makers.take()
        maker.stdin.write(json.dumps([self._name, self._number, int(now)]).encode() + b"\n")
        maker.stdin.flush()
        film = asyncio.StreamReader()
        try:
            await asyncio.get_running_loop().connect_read_pipe(
                lambda: asyncio.StreamReaderProtocol(film), maker.stdout
            )
            while True:
                kind, moment, length = UNIT_HEADER.unpack(await film.readexactly(UNIT_HEADER.size))
                self._film.append(Unit(kind, moment, await film.readexactly(length)))
                self._header = self._header or stream_header(self._film[0].data)
                await self._show(self._film[-1], turn=0)
        except asyncio.IncompleteReadError:
            pass  # the film is complete; without GStreamer the program has said so
        finally:
            maker.kill()
            maker.wait()

    async def _show(self, unit: Unit, turn: int) -> None:
        """At its time."""
        moment = turn * FILM_SECONDS * 1000 + unit.time
        await asyncio.sleep(self._begin + moment / 1000 - asyncio.get_running_loop().time())
        if self.is_frozen:
            self._since_key_frame = []
            return
        if unit.kind == KEY_FRAME:
            self._since_key_frame = []
            if self._begins_clock_anew:
                self._clock_zero, self._begins_clock_anew = moment, False
        elif not self._since_key_frame:
            return
        shown = Unit(unit.kind, moment - self._clock_zero, unit.data)
        self._since_key_frame.append(shown)
        for viewer in list(self._viewers):
            viewer.show(self._header, shown)
