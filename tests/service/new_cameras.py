"""Answers about cameras that join the home, and about the makes that the service knows."""

import json
import time
from typing import TYPE_CHECKING, Any

import history
from account import Account, Record
from session import Session

if TYPE_CHECKING:
    from service import Service

# A new camera sends its first recording some seconds after it was added.
FIRST_RECORDING_SECONDS = 15.0
FIRST_CAMERA_ADDRESS = 100

SOURCES: list[Record] = [
    {"id": 11, "vendor_name": "Alder", "model_no": "A-5", "protocol": "rtsp://", "port": 554, "url": "/h264"},
    {"id": 12, "vendor_name": "Alder", "model_no": "A-5", "protocol": "http://", "port": 8080,
     "url": "video.mjpg?user=[USERNAME]&pwd=[PASSWORD]"},
    {"id": 13, "vendor_name": "Alder", "model_no": "A-7", "protocol": "rtsp://", "port": 554, "url": "/live/main"},
    {"id": 14, "vendor_name": "Alder", "model_no": "A-7", "protocol": "rtsp://", "port": 8556, "url": "/live/main"},
    {"id": 21, "vendor_name": "Birch & Sons", "model_no": "Porch", "protocol": "rtsp://", "port": 8554, "url": "live"},
]  # fmt: skip


def add_camera(service: "Service", account: Account, members: Record) -> Record:
    """Puts it into the account and tells everyone."""
    id = service.new_id()
    now = time.strftime("%Y-%m-%d %H:%M:%S")
    usual: dict[str, Any] = {
        "id": id, "name": "", "type": 0, "hub_id": 0, "addr_id": FIRST_CAMERA_ADDRESS + len(account.cameras),
        "camera_handler_id": 0, "username": "", "password": "", "mac_address": "", "ip_address": "", "http_port": 0,
        "rtsp_port": 0, "date_created": now, "date_updated": now, "parameters": "{}",
    }  # fmt: skip
    camera = usual | {name: value for name, value in members.items() if name in usual}
    account.cameras.append(camera)
    service.new_cameras[id] = time.monotonic()
    service.push_later(account, "camera add", camera)
    return camera


def _add_camera(service: "Service", session: Session, request: Record) -> Record:
    json.loads(request["parameters"])
    return {"id": add_camera(service, session.account, request)["id"]}


def _vendors(service: "Service", session: Session, request: Record) -> Record:
    names = sorted({source["vendor_name"] for source in SOURCES})
    return {"data": [{"vendor_name": name} for name in ["Unknown", *names]]}


def _models(service: "Service", session: Session, request: Record) -> Record:
    models = sorted({source["model_no"] for source in SOURCES if source["vendor_name"] == request["vendorName"]})
    return {"data": [{"model_no": model} for model in models]}


def _streams(service: "Service", session: Session, request: Record) -> Record:
    wanted = (request["vendorName"], request["modelNo"])
    return {"data": [source for source in SOURCES if (source["vendor_name"], source["model_no"]) == wanted]}


def _recordings(service: "Service", session: Session, request: Record) -> Record:
    added = service.new_cameras.get(request["cameraId"])
    if added is not None and time.monotonic() - added < FIRST_RECORDING_SECONDS:
        return {"data": {"Items": []}}
    return history.ANSWERS[82](service, session, request)


ANSWERS = {
    32: _add_camera,
    82: _recordings,
    117: _vendors,
    118: _models,
    119: _streams,
    120: lambda service, session, request: {},
}
