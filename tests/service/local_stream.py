"""The way to a camera that needs no service: it announces itself in the local network and sends its stream to who asks.

    length of the header (2, little-endian) | header | then each message: kind | length (4) | data
"""

import asyncio
import contextlib
import json
import struct
from typing import Any

from account import Record
from lan_device import LanDevice
from stream import HEADER_MESSAGE, PIECE_MESSAGE, Stream, Viewer

PORT = 18080
REQUEST = b"GET_VIDEO"
SECONDS_TO_BREAK = 1.0
SECONDS_AWAY = 10.0

_MESSAGE = struct.Struct(">BI")


class LocalStream(LanDevice):
    def __init__(self, record: Record, stream: Stream) -> None:
        self._record = record
        self._stream = stream
        self._manner = "usual"
        self._connections: set[asyncio.StreamWriter] = set()
        self._listener: asyncio.Server | None = None

    async def listen(self, host: str) -> None:
        self._host = host
        await self.join(host)
        await self.behave("usual")

    async def behave(self, manner: str) -> None:
        self._manner = manner
        if manner == "refusing":
            self._close()
        elif not self._listener:
            self._listener = await asyncio.start_server(self._serve, self._host, PORT)

    def make_way(self) -> None:
        """Leaves the port to a client that becomes a camera and wants it on all addresses of this machine; takes it again
        when it's free."""
        if self._listener:
            self._close()
            self.is_here = False
            self._return = asyncio.create_task(self._come_back())

    async def _come_back(self) -> None:
        while self._manner != "refusing" and not self._listener:
            await asyncio.sleep(SECONDS_AWAY)
            with contextlib.suppress(OSError):
                await self.behave(self._manner)
                self.is_here = True

    def _close(self) -> None:
        if self._listener:
            self._listener.close()
            self._listener = None

    def end_connections(self) -> None:
        for connection in self._connections:
            connection.close()

    def about(self) -> dict[str, Any]:
        serial_number = json.loads(self._record["parameters"]).get("serial_number") or str(self._record["id"])
        return {"name": "brindlemar_camera", "serial_number": serial_number, "publickey": "", "association": True}

    async def _serve(self, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        self._connections.add(writer)
        try:
            if await reader.read(len(REQUEST)) == REQUEST:
                await self._show(reader, writer)
        except ConnectionError:
            pass  # as good an end as any
        finally:
            self._connections.remove(writer)
            writer.close()

    async def _show(self, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        """Until the viewer goes."""
        if self._manner == "silent":
            await reader.read()
            return

        def send(kind: int, _: int, data: bytes) -> None:
            is_header = kind == HEADER_MESSAGE
            writer.write((struct.pack("<H", len(data)) if is_header else _MESSAGE.pack(kind, len(data))) + data)

        viewer = Viewer(send)
        self._stream.add(viewer)
        try:
            await asyncio.wait_for(reader.read(), SECONDS_TO_BREAK if self._manner == "breaking off" else None)
        except TimeoutError:
            writer.write(_MESSAGE.pack(PIECE_MESSAGE, 1600) + bytes(16))
        finally:
            self._stream.remove(viewer)
