"""A camera of the service's own line that waits in the local network for an account."""

import json
from collections.abc import Callable
from typing import Any

from ciphers import ServerKey
from lan_device import HEADER, START, LanDevice

_SETTINGS = (1, 1)  # command and type, as the next
_ANSWER = (1, 2)


class OwnCamera(LanDevice):
    def __init__(self, log: Callable[..., None], add: Callable[[dict[str, Any]], dict[str, Any]]) -> None:
        """`add` puts a camera with these members into the account, and gives its record."""
        self._log = log
        self._add = add
        self._key = ServerKey()
        self._record: dict[str, Any] | None = None

    def about(self) -> dict[str, Any]:
        about = {"name": "brindlemar_camera-mode_3", "publickey": self._key.public_pem}
        return {**about, "serial_number": "X1-2306-00502", "association": self._record is not None}

    def datagram_received(self, data: bytes, source: tuple[str, int]) -> None:
        start, _, command, kind, length = HEADER.unpack_from(data)
        if start != START or (command, kind) != _SETTINGS:
            return
        if not self._record:
            body = data[HEADER.size : HEADER.size + length]
            settings = json.loads(self._key.decrypt(body).rstrip(b"\0"))
            self._log("own camera", settings=settings)
            self._record = self._join(settings)
        self.send(_ANSWER, {"status": 1, "id": self._record["id"], "src": self._record["addr_id"]})

    def _join(self, settings: dict[str, Any]) -> dict[str, Any]:
        kept = (
            "is_live", "has_audio", "motion_sensitivity", "sound_sensitivity", "motion_detect", "sound_detect",
            "alarm_mode", "sensor_type",
        )  # fmt: skip
        parameters = {name: settings[name] for name in kept}
        parameters |= {"serial_number": self.about()["serial_number"], "firmware": "1.2.4", "e2ee_storage": 1}
        return self._add({"name": settings["name"], "type": 1, "hub_id": 0, "parameters": json.dumps(parameters)})
