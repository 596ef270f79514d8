"""A TV box in the local network, which waits for an account's sign-in."""

import json
from collections.abc import Callable
from typing import Any

from ciphers import ServerKey
from lan_device import HEADER, START, LanDevice

_SETTINGS = (1, 1)  # command and type, as the next
_ANSWER = (1, 2)


class TvBox(LanDevice):
    def __init__(self, log: Callable[..., None]) -> None:
        self._log = log
        self._key = ServerKey()
        self._is_bound = False

    def about(self) -> dict[str, Any]:
        about = {"name": "brindlemar_appletv", "publickey": self._key.public_pem, "serial_number": "TV-2301-00052"}
        return {**about, "association": self._is_bound}

    def datagram_received(self, data: bytes, source: tuple[str, int]) -> None:
        start, encryption, command, kind, length = HEADER.unpack_from(data)
        if start != START or (command, kind) != _SETTINGS:
            return
        body = data[HEADER.size : HEADER.size + length]
        settings = json.loads(self._key.decrypt(body).rstrip(b"\0"))
        self._log("tv box", encryption=encryption, settings=settings)
        self._is_bound = True
        self.send(_ANSWER, {"status": 1, "id": 0, "src": 9})
