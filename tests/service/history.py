"""Answers about what the cameras recorded and what happened before them."""

import itertools
import json
from typing import TYPE_CHECKING

from account import Account, Record
from home import find
from recording import Past, Recording
from recordings import KEPT, Recordings, Upload
from session import Session

if TYPE_CHECKING:
    from service import Service

CONTINUOUS = 1
LONGEST_LIST = 1200
# In place of a storage's name: the port after it is the address id of the device that keeps the file.
DEVICES = "devices.localhost"


class History:
    def __init__(self, accounts: list[Account]) -> None:
        self._accounts = accounts
        self.past = Past()
        self._recordings: dict[int, Recordings] = {}
        # Of the storage; known once it listens.
        self.storage_address = ""

    def of(self, account: Account, camera: Record) -> Recordings:
        if camera["id"] not in self._recordings:
            self._recordings[camera["id"]] = Recordings(
                self.past,
                camera,
                server_key=bytes.fromhex(account.info["server_key"]),
                is_always=json.loads(camera["parameters"]).get("recording_type") == CONTINUOUS,
                is_offline=camera["addr_id"] in account.offline,
            )
        return self._recordings[camera["id"]]

    def find(self, file_name: str) -> Upload | Recording | None:
        """None for a name that is none."""
        if "/" in file_name:
            uploads = (recordings.find_upload(file_name) for recordings in self._recordings.values())
            return next(filter(None, uploads), None)
        id, _, rest = file_name.partition("_")
        milliseconds = rest.removesuffix(".fm")
        if not (id.isdecimal() and milliseconds.isdecimal()):
            return None
        cameras = ((account, camera) for account in self._accounts for camera in account.cameras)
        for account, camera in cameras:
            if camera["id"] == int(id):
                return self.of(account, camera).file(int(milliseconds))
        return None


def _list_recordings(service: "Service", session: Session, request: Record) -> Record:
    """Those that begin in the range, with times in milliseconds."""
    camera = find(session.account.cameras, request["cameraId"], "camera")
    is_ascending = request["ScanIndexForward"]
    recordings = service.history.of(session.account, camera)
    files = recordings.files(request["start"], request["end"])
    files = files if is_ascending else reversed(list(files))
    keeps_them = camera["id"] in session.account.own_storage
    place = {
        "storage_type": "localStrage" if keeps_them else "s3",
        "bucket": f"{DEVICES}:{camera['addr_id']}" if keeps_them else service.history.storage_address,
    }
    items = [
        {
            "start_time": start,
            "end_time": end,
            "event_time": 0,
            "expired_time": start + KEPT * 1000,
            "camera_id": camera["id"],
            "camera_type": camera["type"],
            "protocol": "http",
            "filename": recordings.name(start),
            **place,
        }
        for start, end in itertools.islice(files, request.get("Limit", LONGEST_LIST))
    ]
    return {**request, "data": {"Items": items}}


def _list_events(service: "Service", session: Session, request: Record) -> Record:
    """With times in seconds, the newest first."""
    camera = find(session.account.cameras, request["cameraId"], "camera")
    recordings = service.history.of(session.account, camera)
    events = recordings.events(request["from"], request["to"], request.get("type", []))
    shown = [{"id": event.time, "name": event.name, "unixTimeStamp": event.time} for event in events]
    return {**request, "eventList": shown[: request.get("Limit")]}


ANSWERS = {66: _list_events, 82: _list_recordings}
