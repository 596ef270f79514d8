"""A camera of the service's own line that waits for an account, in the local network or on its way there."""

import asyncio
import json
from collections.abc import Callable
from typing import Any

from ciphers import ServerKey
from lan_device import HEADER, START, LanDevice

_SETTINGS = (1, 1)  # command and type, as the next
_ANSWER = (1, 2)
_WIFI = (3, 1)
_JOINED = (3, 2)
_WIFI_TAKEN = (4, 2)

ACCESS_POINT_ADDRESS = "192.168.20.2"
JOINING_SECONDS = 3.0


class OwnCamera(LanDevice):
    def __init__(
        self, log: Callable[..., None], add: Callable[[dict[str, Any]], dict[str, Any]], is_newcomer: bool = False
    ) -> None:
        """`add` puts a camera with these members into the account, and gives its record. A newcomer was just told of the
        network, and says that it got there."""
        self._log = log
        self._add = add
        self._is_newcomer = is_newcomer
        self._key = ServerKey()
        self._record: dict[str, Any] | None = None

    def about(self) -> dict[str, Any]:
        about = {"name": "brindlemar_camera-mode_3", "publickey": self._key.public_pem}
        return {**about, "serial_number": "X1-2306-00502", "association": self._record is not None}

    def datagram_received(self, data: bytes, source: tuple[str, int]) -> None:
        start, _, command, kind, length = HEADER.unpack_from(data)
        if (command, kind) == _JOINED:
            self._is_newcomer = False  # it was heard
        if start != START or (command, kind) != _SETTINGS:
            return
        if not self._record:
            body = data[HEADER.size : HEADER.size + length]
            settings = json.loads(self._key.decrypt(body).rstrip(b"\0"))
            self._log("own camera", settings=settings)
            self._record = self._join(settings)
        self.send(_ANSWER, {"status": 1, "id": self._record["id"], "src": self._record["addr_id"]})

    def _announce(self) -> None:
        if self._is_newcomer:
            self.send(_JOINED, {"status": 1, **self.about()})
        super()._announce()

    def _join(self, settings: dict[str, Any]) -> dict[str, Any]:
        kept = (
            "is_live", "has_audio", "motion_sensitivity", "sound_sensitivity", "motion_detect", "sound_detect",
            "alarm_mode", "sensor_type",
        )  # fmt: skip
        parameters = {name: settings[name] for name in kept}
        parameters |= {"serial_number": self.about()["serial_number"], "firmware": "1.2.4", "e2ee_storage": 1}
        return self._add({"name": settings["name"], "type": 1, "hub_id": 0, "parameters": json.dumps(parameters)})


class AccessPoint(LanDevice):
    """What such a camera is until somebody tells it of the home's network. The client has joined it."""

    def __init__(self, log: Callable[..., None]) -> None:
        self._log = log
        self._told = asyncio.Event()

    async def wait_for_wifi(self) -> None:
        await self.join(ACCESS_POINT_ADDRESS)
        await self._told.wait()
        await asyncio.sleep(JOINING_SECONDS)
        self._transport.close()

    def about(self) -> dict[str, Any]:
        return {"name": "brindlemar_camera-mode_3"}

    def datagram_received(self, data: bytes, source: tuple[str, int]) -> None:
        _, _, command, kind, length = HEADER.unpack_from(data)
        if (command, kind) == _WIFI:
            self._log("own camera", wifi=json.loads(data[HEADER.size : HEADER.size + length]))
            self.send(_WIFI_TAKEN, {"status": 1})
            self._told.set()
