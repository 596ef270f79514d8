"""Plays one of the home's cameras."""

import asyncio
import json
from collections.abc import Callable
from dataclasses import dataclass

from account import Record
from frames import Frame
from ip_camera import IpCamera
from local_stream import LocalStream
from recording import Recording
from sender import COMMAND as RECORDED_MEDIA
from sender import Sender
from stream import HEADER_MESSAGE, KEY_FRAME_MESSAGE, Stream, Viewer

MEDIA = 84
HEADER_BLOCK_SIZE = 708
PHONE = 1
# A viewer who no longer says that he watches has gone.
PATIENCE_SECONDS = 20.0

MANNERS = ("usual", "absent", "busy", "frozen", "restarted", "refusing", "silent", "breaking off", "UDP only")


def is_on(record: Record) -> bool:
    return json.loads(record["parameters"]).get("is_live", 1) == 1


@dataclass
class _Relay:
    viewer: Viewer
    end: asyncio.TimerHandle


class Camera:
    def __init__(
        self, record: Record, relay: Callable[[Frame], None], find: Callable[[str], Recording | None] = lambda name: None
    ) -> None:
        """`relay` takes a frame with media for the device that it names, `find` gives a recording by its file's name."""
        self._record = record
        self._relay = relay
        self._stream = Stream(record["name"], record["id"])
        # By the address id of the device that watches.
        self._relays: dict[int, _Relay] = {}
        self._at_home: LocalStream | IpCamera | None = None
        self.sender = Sender(find, self._send_recorded)
        self.manner = "usual"

    async def come_home(self, address: str = "") -> None:
        """Can be reached in the local network from now on, without the service: here, or where its record says."""
        address = address or self._record["ip_address"]
        parameters = {**json.loads(self._record["parameters"]), "cameraIP": address}
        self._record.update(ip_address=address, parameters=json.dumps(parameters))
        is_phone = self._record["type"] == PHONE
        self._at_home = LocalStream(self._record, self._stream) if is_phone else IpCamera(self._record)
        await self._at_home.listen(address)

    async def behave(self, manner: str) -> None:
        if manner not in MANNERS:
            raise ValueError(f"unknown manner {manner!r}")
        self.manner = manner
        self._stream.is_frozen = manner == "frozen"
        if manner == "restarted":
            self._stream.begin_clock_anew()
        elif manner == "absent":
            self._end_relays()
        if self._at_home:
            await self._at_home.behave(manner)

    def make_way(self) -> None:
        if isinstance(self._at_home, LocalStream):
            self._at_home.make_way()

    def start_relay(self, address_id: int) -> None:
        self.end_relay(address_id)

        def send(kind: int, time: int, data: bytes) -> None:
            head = bytes([kind]) + self._record["id"].to_bytes(4, "big")
            if kind == HEADER_MESSAGE:
                data = data.ljust(HEADER_BLOCK_SIZE, b"\0")
            elif kind == KEY_FRAME_MESSAGE:
                head += time.to_bytes(4, "big")
            self._relay(Frame(MEDIA, head + data, source=self._record["addr_id"], destination=address_id))

        viewer = Viewer(send)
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

    def end_viewers(self) -> None:
        self._end_relays()
        if self._at_home:
            self._at_home.end_connections()

    def _send_recorded(self, address_id: int, body: bytes) -> None:
        source = self._record["addr_id"]
        self._relay(Frame(RECORDED_MEDIA, body, is_reply=True, source=source, destination=address_id))

    def _end_relays(self) -> None:
        for address_id in list(self._relays):
            self.end_relay(address_id)

    def _end_later(self, address_id: int) -> asyncio.TimerHandle:
        return asyncio.get_running_loop().call_later(PATIENCE_SECONDS, self.end_relay, address_id)
