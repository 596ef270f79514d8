"""Takes what clients record and notice themselves, as cameras or for the cameras of their hub."""

import json
from typing import TYPE_CHECKING

from account import Record
from home import find
from recordings import Recordings, Upload
from session import Session

if TYPE_CHECKING:
    from service import Service

SOUND = 2


def _take_event(service: "Service", session: Session, request: Record) -> None:
    _recordings(service, session, request).note("sound" if request["type"] == SOUND else "motion")


def _take_piece(service: "Service", session: Session, request: Record) -> Record | None:
    """Of the clip of an event. Only the notice, which comes first, is answered."""
    id, piece, data = request["fileId"], request["sequence"], request["data"]
    if piece == 0:
        session.incoming_files[id] = (json.loads(data), [])
        return {"fileId": id, "sequence": piece}
    if id in session.incoming_files:
        notice, pieces = session.incoming_files[id]
        pieces.append(data)
        if len(pieces) == notice["totle"]:
            del session.incoming_files[id]
            _keep(service, session, notice, b"".join(pieces))
            _recordings(service, session, notice).note("motion", notice["startTime"] // 1000)
    return None


def _take_stored(service: "Service", session: Session, notice: Record) -> None:
    """The client has put it into one of the stores."""
    key = notice["fileName"] if notice["storageType"] == "S3Local" else ""
    _keep(service, session, notice, service.stores.read(notice["fileName"]), key)


def _keep(service: "Service", session: Session, notice: Record, data: bytes, key: str = "") -> None:
    _recordings(service, session, notice).add(Upload(notice["startTime"], notice["endTime"], data, key))


def _recordings(service: "Service", session: Session, about: Record) -> Recordings:
    """Of the camera that is named there; without a name it's the client itself."""
    id = about.get("cameraId", session.account.own_camera.get("id"))
    return service.history.of(session.account, find(session.account.cameras, id, "camera"))


ANSWERS = {65: _take_event, 67: _take_piece, 87: _take_stored}
