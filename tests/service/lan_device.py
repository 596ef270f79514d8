"""What devices in the local network tell each other in datagrams."""

import asyncio
import json
import socket
import struct
from typing import Any

from frames import Encryption

CLIENT = ("127.0.0.1", 6161)
ANNOUNCEMENT_SECONDS = 1.0

START = 0xFF
HEADER = struct.Struct(">BBBBI")  # start, encryption, command, type, length of the body
_FOUND = (2, 3)  # command and type


class LanDevice(asyncio.DatagramProtocol):
    """Announces itself, with what `about` gives."""

    is_here = True

    async def join(self, host: str) -> None:
        """On another address than the client's, which takes datagrams from its own for echoes."""
        port = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
        port.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)  # the client has this port on all addresses
        port.bind((host, CLIENT[1]))
        await asyncio.get_running_loop().create_datagram_endpoint(lambda: self, sock=port)

    def about(self) -> dict[str, Any]:
        raise NotImplementedError

    def connection_made(self, transport: asyncio.BaseTransport) -> None:
        self._transport = transport
        self._announce()

    def send(self, command_and_type: tuple[int, int], body: dict[str, Any]) -> None:
        text = json.dumps(body).encode()
        self._transport.sendto(HEADER.pack(START, Encryption.PLAIN, *command_and_type, len(text)) + text, CLIENT)

    def _announce(self) -> None:
        if self._transport.is_closing():
            return
        if self.is_here:
            self.send(_FOUND, self.about())
        asyncio.get_running_loop().call_later(ANNOUNCEMENT_SECONDS, self._announce)
