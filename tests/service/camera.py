"""Plays one of the home's cameras."""

import asyncio
import json
from collections.abc import Callable
from dataclasses import dataclass

from account import Record
from frames import Frame
from stream import KEY_FRAME_MESSAGE, Stream, Viewer

MEDIA = 84
# Of the household's video. Each device gets it under its own key.
STREAM_KEY = "00112233445566778899aabbccddeeff"
# A viewer who no longer says that he watches has gone.
PATIENCE_SECONDS = 20.0


def is_on(record: Record) -> bool:
    return json.loads(record["parameters"]).get("is_live", 1) == 1


@dataclass
class _Relay:
    viewer: Viewer
    end: asyncio.TimerHandle


class Camera:
    def __init__(self, record: Record, relay: Callable[[Frame], None]) -> None:
        """`relay` takes a frame with media for the device that it names."""
        self._record = record
        self._relay = relay
        self._stream = Stream(record["name"], record["id"])
        # By the address id of the device that watches.
        self._relays: dict[int, _Relay] = {}
        self.manner = "usual"

    def behave(self, manner: str) -> None:
        if manner not in ("usual", "absent", "busy", "frozen", "restarted"):
            raise ValueError(f"unknown manner {manner!r}")
        self.manner = manner
        self._stream.is_frozen = manner == "frozen"
        if manner == "restarted":
            self._stream.begin_clock_anew()
        elif manner == "absent":
            self.end_relays()

    def start_relay(self, address_id: int) -> None:
        self.end_relay(address_id)

        def send(kind: int, time: int, data: bytes) -> None:
            head = bytes([kind]) + self._record["id"].to_bytes(4, "big")
            if kind == KEY_FRAME_MESSAGE:
                head += time.to_bytes(4, "big")
            self._relay(Frame(MEDIA, head + data, source=self._record["addr_id"], destination=address_id))

        viewer = Viewer(bytes.fromhex(STREAM_KEY), send)
        self._relays[address_id] = _Relay(viewer, self._end_later(address_id))
        self._stream.add(viewer)

    def keep_relay(self, address_id: int) -> None:
        if relay := self._relays.get(address_id):
            relay.end.cancel()
            relay.end = self._end_later(address_id)

    def end_relay(self, address_id: int) -> None:
        if relay := self._relays.pop(address_id, None):
            relay.end.cancel()
            self._stream.remove(relay.viewer)

    def end_relays(self) -> None:
        for address_id in list(self._relays):
            self.end_relay(address_id)

    def _end_later(self, address_id: int) -> asyncio.TimerHandle:
        return asyncio.get_running_loop().call_later(PATIENCE_SECONDS, self.end_relay, address_id)
