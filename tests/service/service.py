"""What the service answers when nothing goes wrong: how clients get in, and who answers the rest."""

import asyncio
import hashlib
import itertools
import json
import secrets
import struct
import time
from collections.abc import Callable
from pathlib import Path
from typing import Any

import history
import home
import new_cameras
import uploads
import users
import zwave
from account import Account, Record
from camera import Camera
from ciphers import encrypt_rsa_block
from frames import THE_SERVER, Encryption, Frame
from session import Device, Refused, Session
from stores import Stores
from stream import STREAM_KEY
from zwave import ZWaveHub

FIRST_ADDRESS_ID = 4660
APP_VERSIONS = {
    "ios": {"ios_current_version_number": 1000000},
    "android": {"android_current_version_number": 1000000},
    "app_upgrade_url": "",
}
REGIONS = [{"region": "us", "name": "USA"}, {"region": "eu", "name": "Europe"}]

VIEWER, CAMERA, HUB = 1, 2, 3

SECURITY_PUSH, CHANGE_PUSH = 48, 64
TALK = 80
RECORDED_FILE = 67


class Service:
    def __init__(self, stores: Stores) -> None:
        self.stores = stores
        household = json.loads((Path(__file__).parent / "household.json").read_text(encoding="utf-8"))
        self.accounts = [Account(**household["account"])]
        self.plans: list[Record] = household["plans"]
        self.firmware: list[Record] = household["firmware"]
        # By address id.
        self.devices: dict[int, Device] = {}
        # Where the gateway sends clients; known once the application server listens.
        self.application_server = ("", 0)
        # Of the service's web pages, with the port.
        self.web_domain = ""
        # Sends a command to everyone who is signed in to an account.
        self.deliver: Callable[[Account, int, Record], None] = lambda account, command, body: None
        # Sends media to the device that the frame names.
        self.relay: Callable[[Frame], None] = lambda frame: None
        # Sends anything else; false when that device isn't connected.
        self.forward: Callable[[Frame], bool] = lambda frame: False
        # By address id.
        self.is_connected: Callable[[int], bool] = lambda address_id: False
        # What a client works as from now on matters to others on its machine.
        self.follow_mode: Callable[[Session, int], None] = lambda session, mode: None
        # Does only what clients may rely on, and counts what it sends.
        self.is_unkind = False
        self.frame_numbers = itertools.count()
        # Whether a device that has not registered a key finds one made for it.
        self.makes_device_keys = True
        # When cameras were added, by id.
        self.new_cameras: dict[int, float] = {}
        self.history = history.History(self.accounts)
        self._cameras: dict[int, Camera] = {}
        # Address ids that they had before, by camera id.
        self._lent_cameras: dict[int, int] = {}
        # By address id.
        self._zwave_hubs: dict[int, ZWaveHub] = {}
        self._sessions: dict[str, Session] = {}
        # Every other token is good: a device stays signed in when the servers were started anew.
        self._ended_tokens: set[str] = set()
        self._ids = itertools.count(1000)

    def answer(self, session: Session, request: Frame, refusal: Record | None = None) -> tuple[Record | None, float]:
        """The body of the reply, None where there is none, and the seconds it takes. Raises Refused, also for a
        `refusal`, which holds the members of the reply."""
        answer = _ANSWERS.get(request.command)
        is_for_device = request.destination != THE_SERVER
        if request.is_reply or not (answer or is_for_device):
            return None, 0
        if request.command in SECRET_REQUESTS and request.encryption != Encryption.RSA:
            raise Refused("Credentials must come encrypted for the server.")
        try:
            body = _read(request)
            if request.command in KEY_REQUESTS:
                _take_frame_key(session, body)
            if refusal is not None:
                raise Refused(**{"message": "", **refusal})
            if request.command not in OPEN_REQUESTS and not session.user:
                raise Refused("Please sign in first.")
            if is_for_device:
                return self._ask_device(session.account, request, body)
            reply = answer(self, session, body)
        except (KeyError, TypeError, ValueError, struct.error) as error:
            raise Refused(f"The request can't be understood: {error!r}") from error
        return (None if reply is None else {"status": 1, **reply}), 0

    def _ask_device(self, account: Account, request: Frame, body: Record) -> tuple[Record | None, float]:
        if camera := account.camera_at(request.destination):
            return home.ask_camera(self, account, camera, request)
        hub = self.zwave_hub(account, request.destination)
        return hub.ask(request.command, body) if hub else (None, 0)

    # ---- What the other answers need

    def new_id(self) -> int:
        return next(self._ids)

    def device(self, address_id: int) -> Device:
        return self.devices.setdefault(address_id, Device(address_id))

    def camera(self, record: Record) -> Camera:
        return self._cameras.setdefault(record["id"], Camera(record, lambda frame: self.relay(frame), self.history.find))

    def make_way(self) -> None:
        """A client becomes a camera, maybe on this machine."""
        for camera in self._cameras.values():
            camera.make_way()

    def is_client(self, camera: Record) -> bool:
        """Whether it is one, or belongs to one that works as a hub."""
        return camera["addr_id"] in self.devices

    def zwave_hub(self, account: Account, address_id: int) -> ZWaveHub | None:
        for controller in account.zwave_controllers:
            if controller["addr_id"] == address_id:
                return self._zwave_hubs.setdefault(address_id, ZWaveHub(self, account, controller))
        return None

    def push(self, account: Account, change: str, info: Record) -> None:
        self.deliver(account, CHANGE_PUSH, {"type": change, "info": info})

    def push_later(self, account: Account, change: str, info: Record, seconds: float = 0) -> None:
        """After the reply that is being made."""
        asyncio.get_running_loop().call_later(seconds, self.push, account, change, info)

    def push_security_later(self, account: Account) -> None:
        if not self.is_unkind:
            asyncio.get_running_loop().call_soon(self.deliver, account, SECURITY_PUSH, account.security)

    def forget_user(self, device: Device) -> None:
        """Signs the device out, whether it is connected or not."""
        device.user_id, device.push_token = 0, ""
        for session in self._sessions.values():
            if session.address_id == device.address_id:
                self._ended_tokens.add(session.token)
                session.user = session.account = None

    # ---- Before the sign-in

    def _register_device(self, session: Session, request: Record) -> Record:
        encrypt_rsa_block(request["publicKey"], b"")  # refuses what is no key
        known = (device for device in self.devices.values() if device.uuid == request["uuid"])
        device = next(known, None) or self.device(max(self.devices, default=FIRST_ADDRESS_ID - 1) + 1)
        device.uuid = request["uuid"]
        device.use_public_key(request["publicKey"])
        device.name, device.type = json.loads(request["extra"])["deviceName"], request.get("type", "")
        session.address_id = device.address_id
        return {"addrId": session.address_id, "publicKey": session.server_key.public_pem, **self._web()}

    def _tell_server_key(self, session: Session, request: Record) -> Record:
        return {
            "info": {"public_key": session.server_key.public_pem},
            "regionName": REGIONS,
            "socketTimeout": 15000,
            "heartBeatTimeout": 5000,
            **self._web(),
        }

    def _web(self) -> Record:
        return {"web_protocol": "http", "web_domain": self.web_domain, "versionInfo": APP_VERSIONS}

    def _find_server(self, session: Session, request: Record) -> Record:
        self._admit(request)
        host, port = self.application_server
        credentials = {name: request[name] for name in ("email", "password", "type", "uuid") if name in request}
        return {"serverInfo": {"server_ip": host, "server_port": port}, **credentials}

    def _register_account(self, session: Session, request: Record) -> Record:
        if self._find_user(request["email"]):
            raise Refused("There is an account with this e-mail address already.")
        id = self.new_id()
        info = {
            **{"id": id, "name": "", "region": REGIONS[0]["region"], "recording_type": "s3_remote"},
            **{"server_key": secrets.token_hex(16), "ftp_password": secrets.token_urlsafe(12)},
        }
        user = users.new_user(self.new_id(), id, "admin", email=request["email"], password=request["password"])
        self.accounts.append(Account(info, [user], request["timezone"]))
        return {}

    def _mail_password(self, session: Session, request: Record) -> Record:
        if not self._find_user(request["email"]):
            raise Refused("There is no account with this e-mail address.")
        return {}

    # ---- In and out

    def _find_user(self, name: Any) -> tuple[Account, Record] | None:
        """By e-mail address, user name or id."""
        for account in self.accounts:
            for user in account.users:
                if name and name in (user["email"], user["username"], user["id"]):
                    return account, user
        return None

    def _admit(self, request: Record) -> tuple[Account, Record]:
        if "email" in request:
            found = self._find_user(request["email"])
            if not found or request["password"] != found[1]["password"]:
                raise Refused("Wrong username or password.")
        elif "uuid" in request:  # vouched for by another service, where the first user has an account
            found = (self.accounts[0], self.accounts[0].users[0]) if request["type"] and request["uuid"] else None
            if not found:
                raise Refused("The sign-in was not finished.")
        else:
            found = self._find_user(request["userId"])
            if not found or request["token"] in self._ended_tokens:
                raise Refused("Your session has ended, please login again.", code=102)
        if not found[1]["is_activated"]:
            raise Refused("Your master account user has switched off this login.", code=102)
        return found

    def _sign_in(self, session: Session, request: Record) -> Record:
        session.account, session.user = account, user = self._admit(request)
        session.token = request["token"]
        self._ended_tokens.discard(session.token)
        socket_id = f"s{session.address_id}"
        self._sessions[socket_id] = session
        device = self.device(session.address_id)
        device.user_id, device.last_login = user["id"], int(time.time())
        device.use_public_key(request["publicKey"])
        if self.makes_device_keys and not device.key:
            check = hashlib.md5(STREAM_KEY.encode()).hexdigest()
            device.key = encrypt_rsa_block(request["publicKey"], (STREAM_KEY + check).encode()).hex()
        return {
            "socketId": socket_id,
            "mode": request["mode"],
            "token": session.token,
            "userId": user["id"],
            "ftp_server": self.application_server[0],
            "ftp_port": 21,
            "accountInfo": account.info,
            "userInfo": users.shown(user),
            "planList": self.plans,
            "panel": {"status": json.dumps(account.security)},
            "pushInfo": {"push_token": device.push_token} if device.push_token else None,
            "authInfo": {"auth_key": device.key} if device.key else None,
            "modeInfo": self._mode_info(session, request["mode"]),
        }

    def _sign_out(self, session: Session, request: Record) -> None:
        if session.user:
            self.forget_user(self.device(session.address_id))

    def _set_push_token(self, session: Session, request: Record) -> None:
        self.device(session.address_id).push_token = request["pushToken"]

    def _set_mode(self, session: Session, request: Record) -> Record:
        return {"mode": request["mode"], "modeInfo": self._mode_info(session, request["mode"])}

    def _mode_info(self, session: Session, mode: int) -> Record:
        self.follow_mode(session, mode)
        own_device = {"id": 80, "account_id": 42, "addr_id": session.address_id, "parameters": "{}"}
        if mode == CAMERA:
            return {"cameraInfo": self._own_camera(session, own_device), "hubInfo": _own_hub(session, own_device)}
        if mode == HUB:
            own_hub = _own_hub(session, own_device)
            self._lend_cameras(session.account, own_hub)
            return {"hubInfo": own_hub}
        self._take_cameras_back(session.account, session.address_id)
        return {"cameraList": session.account.cameras, "hubList": session.account.hubs}

    def _own_camera(self, session: Session, own_device: Record) -> Record:
        account = session.account
        account.own_camera = account.own_camera or {
            **own_device, "name": "Old Phone", "type": 1, "hub_id": 0, "username": "", "password": "",
        }  # fmt: skip
        if account.own_camera not in account.cameras:
            account.cameras.append(account.own_camera)
        account.own_camera.update(addr_id=session.address_id, ip_address=session.host)
        self.history.of(account, account.own_camera).leave_to_client(since=0)
        self.push_later(account, "camera add", account.own_camera)
        return account.own_camera

    def _lend_cameras(self, account: Account, hub: Record) -> None:
        """Those of the first hub, to a client that works as one."""
        for camera in account.cameras:
            if camera["hub_id"] == account.hubs[0]["id"]:
                self._lent_cameras[camera["id"]] = camera["addr_id"]
                self.history.of(account, camera).leave_to_client()
            if camera["hub_id"] in (account.hubs[0]["id"], hub["id"]):
                self._move_camera(account, camera, hub, hub["addr_id"])

    def _take_cameras_back(self, account: Account, address_id: int) -> None:
        for camera in account.cameras:
            if camera["addr_id"] == address_id and camera["id"] in self._lent_cameras:
                self.history.of(account, camera).go_on()
                self._move_camera(account, camera, account.hubs[0], self._lent_cameras.pop(camera["id"]))

    def _move_camera(self, account: Account, camera: Record, hub: Record, address_id: int) -> None:
        place = {"cameraHubId": hub["id"], "cameraHubSRC": hub["addr_id"]}
        parameters = json.dumps({**json.loads(camera["parameters"]), **place})
        camera.update(hub_id=hub["id"], addr_id=address_id, parameters=parameters)
        self.push_later(account, "camera edit", camera)

    # ---- The second connection

    def _bind_camera(self, session: Session, request: Record) -> Record:
        return self._bind_media(session, request, socket_type=2)

    def _bind_viewer(self, session: Session, request: Record) -> Record:
        return self._bind_media(session, request, socket_type=3)

    def _bind_media(self, session: Session, request: Record, socket_type: int) -> Record:
        if request["socketType"] != socket_type:
            raise ValueError("wrong type of socket")
        owner = self._sessions.get(request["socketId"])
        if not owner or not owner.user or (owner.user["id"], owner.token) != (request["userId"], request["token"]):
            raise Refused("There is no such session.")
        session.account, session.user, session.is_media = owner.account, owner.user, True
        return {}


def _read(request: Frame) -> Record:
    if request.command == TALK:
        return {}
    if request.command == RECORDED_FILE:
        file, piece = struct.unpack_from(">HH", request.body)
        return {"fileId": file, "sequence": piece, "data": request.body[4:]}
    return json.loads(request.body)


def _take_frame_key(session: Session, request: Record) -> None:
    """The reply, a refusal too, already goes out under the key that the client sends."""
    frame_key = bytes.fromhex(request["token"])
    if len(frame_key) != 16:
        raise ValueError("token of the wrong length")
    session.frame_key = frame_key


def _own_hub(session: Session, own_device: Record) -> Record:
    """The client itself, which can have cameras of its own as a camera too."""
    hubs = session.account.hubs
    own_hub = next((hub for hub in hubs if hub["id"] == own_device["id"]), None)
    if not own_hub:
        own_hub = {**own_device, "name": "Phone Hub", "type": 1, "is_activated": 1}
        hubs.append(own_hub)
    own_hub["addr_id"] = session.address_id
    return own_hub


_ANSWERS = {
    2: Service._register_device,
    3: Service._tell_server_key,
    5: Service._find_server,
    15: Service._register_account,
    16: Service._sign_in,
    17: Service._sign_in,
    18: Service._sign_in,
    19: Service._set_mode,
    28: Service._mail_password,
    29: Service._sign_out,
    69: Service._set_push_token,
    90: Service._bind_camera,
    91: Service._bind_viewer,
    **history.ANSWERS,
    **home.ANSWERS,
    **new_cameras.ANSWERS,
    **uploads.ANSWERS,
    **users.ANSWERS,
    **zwave.ANSWERS,
}

# Those that a client may send before it has signed in; all but the sign-in itself are answered plain.
OPEN_REQUESTS = {2, 3, 5, 15, 16, 17, 18, 28, 29, 90, 91}
# By the commands of their requests; all others have the same.
REPLY_COMMANDS = {140: 136}
PLAIN_REPLIES = {2, 3, 5, 15, 28}
SECRET_REQUESTS = {5, 15, 16, 17, 18, 28, 90, 91}
KEY_REQUESTS = {16, 17, 18, 90, 91}
