"""Answers about the home: its cameras and hubs, their storage, and whether it is armed."""

import asyncio
import json
from typing import TYPE_CHECKING

from account import Account, Record, change
from camera import is_on
from frames import Frame
from session import Refused, Session

if TYPE_CHECKING:
    from service import Service

CONNECTED_CAMERA = 2
FIRMWARE_SECONDS = 3.0
UPDATE_FIRMWARE = 2
CHANGED_CAMERA = 39
RELAY_CONTROL = 83
OFFLINE_CODE, ABSENT_CODE = 37, 144
START, KEEP, STOP = 1, 2, 3


def find(records: list[Record], id: int, kind: str) -> Record:
    for record in records:
        if record["id"] == id:
            return record
    raise Refused(f"There is no such {kind}.")


# ---- Cameras and hubs


def _tell_connected(service: "Service", session: Session, request: Record) -> Record:
    account, address_id = session.account, request["addrId"]
    if service.zwave_hub(account, address_id):
        if address_id in account.offline:
            raise Refused("The hub is offline currently.")
        return {}
    camera = account.camera_at(address_id)
    return {"mode": CONNECTED_CAMERA if camera and _is_connected(service, account, camera) else 0}


def _is_connected(service: "Service", account: Account, camera: Record) -> bool:
    if service.is_client(camera):
        return service.is_connected(camera["addr_id"])
    return camera["addr_id"] not in account.offline and service.camera(camera).manner != "absent"


def _camera(service: "Service", session: Session, request: Record) -> Record:
    return {"info": find(session.account.cameras, request["cameraId"], "camera")}


def _edit_camera(service: "Service", session: Session, request: Record) -> Record:
    own_camera = session.account.own_camera
    if request["cameraId"] == own_camera.get("id"):
        change(own_camera, {name: value for name, value in request.items() if name != "cameraId"})
        service.deliver(session.account, CHANGED_CAMERA, _change_notice(service, own_camera))
        service.push_later(session.account, "camera edit", own_camera)
        return {}
    camera = find(session.account.cameras, request["cameraId"], "camera")
    json.loads(request["parameters"])
    change(camera, {name: value for name, value in request.items() if name in camera})
    service.push_later(session.account, "camera edit", camera)
    return {}


def _remove_camera(service: "Service", session: Session, request: Record) -> Record:
    _forget_camera(service, session.account, find(session.account.cameras, request["cameraId"], "camera"))
    return {}


def _forget_camera(service: "Service", account: Account, camera: Record) -> None:
    account.cameras.remove(camera)
    account.schedules = [each for each in account.schedules if each["camera_id"] != camera["id"]]
    service.push(account, "camera remove", {"id": camera["id"]})
    for subscription in account.subscriptions:
        if subscription["camera_id"] == camera["id"]:
            _bind_subscription(service, account, subscription, camera_id=0)


def _edit_hub(service: "Service", session: Session, request: Record) -> Record:
    hub = find(session.account.hubs, request["hubId"], "hub")
    json.loads(request["parameters"])
    change(hub, {"name": request["name"], "parameters": request["parameters"]})
    service.push_later(session.account, "hub edit", hub)
    return {}


def _remove_hub(service: "Service", session: Session, request: Record) -> Record:
    account = session.account
    hub = find(account.hubs, request["hubId"], "hub")
    for camera in [camera for camera in account.cameras if camera["hub_id"] == hub["id"]]:
        _forget_camera(service, account, camera)
    account.hubs.remove(hub)
    service.push(account, "hub remove", {"id": hub["id"]})
    return {}


def _firmware(service: "Service", session: Session, request: Record) -> Record:
    wanted = request.get("type", "")
    return {"type": wanted, "versions": [entry for entry in service.firmware if wanted in ("", entry["type"])]}


def _relay(service: "Service", session: Session, request: Record) -> Record | None:
    record = find(session.account.cameras, request["cameraId"], "camera")
    camera, command = service.camera(record), request["command"]
    if command == START:
        if not (_is_connected(service, session.account, record) and is_on(record)):
            raise Refused("The camera is offline currently.", command=command, code=ABSENT_CODE)
        if service.is_client(record):
            return _ask_client(service, session, record, {"command": START, "cameraInfo": record})
        if camera.manner == "busy":
            return None
        camera.start_relay(session.address_id)
    elif service.is_client(record):
        return _ask_client(service, session, record, request)
    elif command == KEEP:
        camera.keep_relay(session.address_id)
    elif command == STOP:
        camera.end_relay(session.address_id)
    return {"command": command}


def _ask_client(service: "Service", session: Session, camera: Record, request: Record) -> None:
    """It answers itself."""
    body = json.dumps(request).encode()
    service.forward(Frame(RELAY_CONTROL, body, source=session.address_id, destination=camera["addr_id"]))


def ask_camera(service: "Service", account: Account, camera: Record, request: Frame) -> tuple[Record | None, float]:
    """Plays a camera that a client asks through the server. Gives its reply and the seconds that it takes."""
    if not _is_connected(service, account, camera):
        raise Refused("The camera is offline currently.", code=OFFLINE_CODE)
    if request.command == 34:
        _set_up_camera(service, account, camera, json.loads(request.body))
        return {"status": 1}, 0
    if request.command == 86:
        service.camera(camera).sender.take(request.source, json.loads(request.body))
    if request.command == 88:
        body = json.loads(request.body)
        is_update = body["command"] == UPDATE_FIRMWARE
        if is_update:
            _update_firmware(service, account, camera)
        return {"status": 1, "command": body["command"]}, FIRMWARE_SECONDS if is_update else 0
    return None, 0


def _set_up_camera(service: "Service", account: Account, camera: Record, settings: Record) -> None:
    was_on = is_on(camera)
    change(camera, {name: value for name, value in settings.items() if name in camera})
    service.push_later(account, "camera edit", camera)
    if is_on(camera) != was_on:
        notice = _change_notice(service, camera)
        asyncio.get_running_loop().call_soon(service.deliver, account, CHANGED_CAMERA, notice)
        service.camera(camera).end_viewers()


def _change_notice(service: "Service", camera: Record) -> Record:
    """For those who watch it."""
    if not service.is_unkind:
        return camera
    return {"cameraId" if name == "id" else name: value for name, value in camera.items()}


def _update_firmware(service: "Service", account: Account, camera: Record) -> None:
    parameters = json.loads(camera["parameters"])
    newest = {entry["type"]: entry["version_number"] for entry in service.firmware}
    parameters["firmware"] = newest[parameters["serial_number"].split("-")[0]]
    change(camera, {"parameters": json.dumps(parameters)})
    service.push_later(account, "camera edit", camera, FIRMWARE_SECONDS)


# ---- Storage


def _bind_storage(service: "Service", session: Session, request: Record) -> Record:
    account = session.account
    subscription = find(account.subscriptions, request["billingId"], "cloud storage")
    if request["cameraId"]:
        find(account.cameras, request["cameraId"], "camera")
    _bind_subscription(service, account, subscription, request["cameraId"])
    return {}


def _bind_subscription(service: "Service", account: Account, subscription: Record, camera_id: int) -> None:
    subscription["camera_id"] = camera_id
    service.push_later(account, "billing edit", subscription)


def _drive_token(service: "Service", session: Session, request: Record) -> Record:
    raise Refused("Please let us use your Google Drive first.")


def _upload_address(service: "Service", session: Session, request: Record) -> Record:
    return service.stores.new_upload_address(session.account.info["id"])


def _s3_keys(service: "Service", session: Session, request: Record) -> Record:
    id = session.account.info["id"]
    return service.stores.new_s3_keys(id, user=f"home+{id}@brindlemar")


def _drive_access(service: "Service", session: Session, request: Record) -> Record:
    return {**service.stores.new_drive_access(session.account.info["id"]), "folderId": session.account.drive_folder}


def _set_drive_folder(service: "Service", session: Session, request: Record) -> None:
    session.account.drive_folder = request["folderId"]


# ---- Security


def _arm(level: int):
    def answer(service: "Service", session: Session, request: Record) -> Record:
        session.account.security = {"arm_level": level, "arm_status": 0}
        service.push_security_later(session.account)
        return {}

    return answer


ANSWERS = {
    4: _tell_connected,
    8: _firmware,
    33: _remove_camera,
    34: _edit_camera,
    35: _camera,
    36: lambda service, session, request: {"list": session.account.cameras},
    49: lambda service, session, request: session.account.security,
    50: _arm(level=0),
    51: _arm(level=1),
    52: _arm(level=2),
    83: _relay,
    102: lambda service, session, request: {"data": session.account.schedules},
    113: _remove_hub,
    114: _edit_hub,
    115: lambda service, session, request: {"info": find(session.account.hubs, request["hubId"], "hub")},
    116: lambda service, session, request: {"list": session.account.hubs},
    131: lambda service, session, request: {"list": session.account.subscriptions},
    133: _bind_storage,
    135: lambda service, session, request: {"list": service.plans},
    136: _drive_token,
    138: _set_drive_folder,
    140: _drive_access,
    176: _upload_address,
    177: _s3_keys,
    179: lambda service, session, request: {"info": session.account.storage_plans},
}
