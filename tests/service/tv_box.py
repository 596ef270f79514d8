"""A TV box in the local network, which waits for an account's sign-in."""

import asyncio
import json
import socket
import struct
from collections.abc import Callable
from typing import Any

from ciphers import ServerKey
from frames import Encryption

CLIENT = ("127.0.0.1", 6161)
ANNOUNCEMENT_SECONDS = 1.0

_START = 0xFF
_HEADER = struct.Struct(">BBBBI")  # start, encryption, command, type, length of the body
_SETTINGS = (1, 1)  # command and type, as the next two
_ANSWER = (1, 2)
_FOUND = (2, 3)


class TvBox(asyncio.DatagramProtocol):
    def __init__(self, log: Callable[..., None]) -> None:
        self._log = log
        self._key = ServerKey()
        self._is_bound = False

    async def listen(self, host: str) -> None:
        """On another address than the client's, which takes datagrams from its own for echoes."""
        port = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
        port.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)  # the client has this port on all addresses
        port.bind((host, CLIENT[1]))
        await asyncio.get_running_loop().create_datagram_endpoint(lambda: self, sock=port)

    def connection_made(self, transport: asyncio.BaseTransport) -> None:
        self._transport = transport
        self._announce()

    def datagram_received(self, data: bytes, source: tuple[str, int]) -> None:
        start, encryption, command, kind, length = _HEADER.unpack_from(data)
        if start != _START or (command, kind) != _SETTINGS:
            return
        body = data[_HEADER.size : _HEADER.size + length]
        settings = json.loads(self._key.decrypt(body).rstrip(b"\0"))
        self._log("tv box", encryption=encryption, settings=settings)
        self._is_bound = True
        self._send(_ANSWER, {"status": 1, "id": 0, "src": 9})

    def _announce(self) -> None:
        about = {"name": "brindlemar_appletv", "publickey": self._key.public_pem, "serial_number": "TV-2301-00052"}
        self._send(_FOUND, {**about, "association": self._is_bound})
        asyncio.get_running_loop().call_later(ANNOUNCEMENT_SECONDS, self._announce)

    def _send(self, command_and_type: tuple[int, int], body: dict[str, Any]) -> None:
        text = json.dumps(body).encode()
        self._transport.sendto(_HEADER.pack(_START, Encryption.PLAIN, *command_and_type, len(text)) + text, CLIENT)
