"""What the service answers when nothing goes wrong: one household, asked through the gateway or its application server."""

import hashlib
import json
from dataclasses import dataclass
from pathlib import Path
from typing import Any

from ciphers import ServerKey, encrypt_rsa_block
from frames import Encryption, Frame

# The frame key of clients that have not signed in.
COMMON_FRAME_KEY = b"BrindlemarFrames"

FIRST_ADDRESS_ID = 4660
STREAM_KEY = "00112233445566778899aabbccddeeff"
APP_VERSIONS = {
    "ios": {"ios_current_version_number": 1000000},
    "android": {"android_current_version_number": 1000000},
    "app_upgrade_url": "",
}

VIEWER, CAMERA, HUB = 1, 2, 3


class Refused(Exception):
    """The service says no; the text is shown to the user."""

    def __init__(self, message: str, **members: Any) -> None:
        super().__init__(message)
        self.members = members


@dataclass
class Session:
    """What a server remembers of one connection."""

    server_key: ServerKey
    frame_key: bytes = COMMON_FRAME_KEY
    address_id: int = 0
    user_id: int = 0
    # Joined to another one, to carry live media.
    is_media: bool = False


class Service:
    def __init__(self) -> None:
        household = json.loads((Path(__file__).parent / "household.json").read_text(encoding="utf-8"))
        for device in household["cameras"] + household["hubs"]:
            device["parameters"] = json.dumps(device["parameters"])
        self.household = household
        # Where the gateway sends clients; known once the application server listens.
        self.application_server = ("", 0)
        self._address_ids: dict[str, int] = {}
        self._sessions: dict[str, Session] = {}

    def answer(self, session: Session, request: Frame) -> dict[str, Any] | None:
        """The body of the reply; None where the service has none. Raises Refused."""
        answer = _ANSWERS.get(request.command)
        if answer is None or request.is_reply:
            return None
        if request.command in SECRET_REQUESTS and request.encryption != Encryption.RSA:
            raise Refused("Credentials must come encrypted for the server.")
        if request.command not in OPEN_REQUESTS and not session.user_id:
            raise Refused("Please sign in first.")
        try:
            return {"status": 1, **answer(self, session, json.loads(request.body))}
        except (KeyError, TypeError, ValueError) as error:
            raise Refused(f"The request can't be understood: {error!r}") from error

    # ---- Before the sign-in

    def _register(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        encrypt_rsa_block(request["publicKey"], b"")  # refuses what is no key
        json.loads(request["extra"])["deviceName"]
        session.address_id = self._address_ids.setdefault(
            request["uuid"], FIRST_ADDRESS_ID + len(self._address_ids)
        )
        return {"addrId": session.address_id, "publicKey": session.server_key.public_pem, **self._web()}

    def _tell_server_key(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        return {
            "info": {"public_key": session.server_key.public_pem},
            "regionName": [{"region": "us", "name": "USA"}, {"region": "eu", "name": "Europe"}],
            "socketTimeout": 15000,
            "heartBeatTimeout": 5000,
            **self._web(),
        }

    def _web(self) -> dict[str, Any]:
        return {"web_protocol": "http", "web_domain": self.application_server[0], "versionInfo": APP_VERSIONS}

    def _find_server(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        self._admit(request)
        host, port = self.application_server
        credentials = {name: request[name] for name in ("email", "password") if name in request}
        return {"serverInfo": {"server_ip": host, "server_port": port}, **credentials}

    # ---- The sign-in

    def _admit(self, request: dict[str, Any]) -> None:
        household = self.household
        if "email" in request:
            names = (household["email"], household["userInfo"]["username"])
            if request["email"] not in names or request["password"] != household["password"]:
                raise Refused("Wrong username or password.")
        elif request["userId"] != household["userInfo"]["id"]:
            raise Refused("Your session has ended, please login again.", code=102)

    def _sign_in(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        _take_frame_key(session, request)
        self._admit(request)

        household = self.household
        session.user_id = household["userInfo"]["id"]
        socket_id = f"s{session.address_id}"
        self._sessions[socket_id] = session
        check = hashlib.md5(STREAM_KEY.encode()).hexdigest()
        return {
            "socketId": socket_id,
            "mode": request["mode"],
            "token": request["token"],
            "userId": session.user_id,
            "ftp_server": self.application_server[0],
            "ftp_port": 21,
            "accountInfo": household["accountInfo"],
            "userInfo": household["userInfo"],
            "planList": household["plans"],
            "panel": {"status": json.dumps(household["security"])},
            "pushInfo": None,
            "authInfo": {"auth_key": encrypt_rsa_block(request["publicKey"], (STREAM_KEY + check).encode()).hex()},
            "modeInfo": self._mode_info(session, request["mode"]),
        }

    def _mode_info(self, session: Session, mode: int) -> dict[str, Any]:
        own_device = {"id": 80, "account_id": 42, "addr_id": session.address_id, "parameters": "{}"}
        if mode == CAMERA:
            return {"cameraInfo": {**own_device, "name": "Old Phone", "type": 1, "username": "", "password": ""}}
        if mode == HUB:
            return {"hubInfo": {**own_device, "name": "Phone Hub", "type": 1}}
        return {"cameraList": self.household["cameras"], "hubList": self.household["hubs"]}

    # ---- Signed in

    def _bind_camera(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        return self._bind_media(session, request, socket_type=2)

    def _bind_viewer(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        return self._bind_media(session, request, socket_type=3)

    def _bind_media(self, session: Session, request: dict[str, Any], socket_type: int) -> dict[str, Any]:
        _take_frame_key(session, request)
        if request["socketType"] != socket_type:
            raise ValueError("wrong type of socket")
        owner = self._sessions.get(request["socketId"])
        if owner is None or (owner.user_id, owner.frame_key) != (request["userId"], session.frame_key):
            raise Refused("There is no such session.")
        session.user_id, session.is_media = owner.user_id, True
        return {}

    def _set_mode(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        return {"mode": request["mode"], "modeInfo": self._mode_info(session, request["mode"])}

    def _firmware(self, session: Session, request: dict[str, Any]) -> dict[str, Any]:
        wanted = request.get("type", "")
        versions = [entry for entry in self.household["firmware"] if wanted in ("", entry["type"])]
        return {"type": wanted, "versions": versions}


def _take_frame_key(session: Session, request: dict[str, Any]) -> None:
    """The reply, a refusal too, already goes out under the key that the client sends."""
    frame_key = bytes.fromhex(request["token"])
    if len(frame_key) != 16:
        raise ValueError("token of the wrong length")
    session.frame_key = frame_key


def _list_of(name: str, member: str = "list"):
    return lambda service, session, request: {member: service.household[name]}


_ANSWERS = {
    2: Service._register,
    3: Service._tell_server_key,
    5: Service._find_server,
    8: Service._firmware,
    17: Service._sign_in,
    18: Service._sign_in,
    19: Service._set_mode,
    36: _list_of("cameras"),
    49: lambda service, session, request: service.household["security"],
    90: Service._bind_camera,
    91: Service._bind_viewer,
    102: _list_of("schedules", "data"),
    116: _list_of("hubs"),
    131: _list_of("subscriptions"),
    135: _list_of("plans"),
    179: _list_of("storagePlans", "info"),
}

# Those that a client may send before it has signed in; all but the sign-in itself are answered plain.
OPEN_REQUESTS = {2, 3, 5, 17, 18, 90, 91}
PLAIN_REPLIES = {2, 3, 5}
SECRET_REQUESTS = {5, 17, 18, 90, 91}
