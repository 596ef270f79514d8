"""Plays the home's Z-Wave hub: its radio network, and someone at home who presses a device's button when asked to."""

import asyncio
import itertools
import json
from typing import TYPE_CHECKING, Any

from account import Account, Record
from session import Refused, Session

if TYPE_CHECKING:
    from service import Service

NOTICE = 144
VALUE_REPORT, PROGRESS, INCLUDED, DELETED = 2, 3, 4, 5
ADD, REMOVE = 3, 4
WAITS_FOR_BUTTON, HAS_FOUND_DEVICE, HAS_FINISHED = 4, 7, 8
BUTTON_SECONDS, WORK_SECONDS, SLOW_REPLY_SECONDS = 3.0, 2.0, 3.0

NEW_SENSOR = {
    "device_classes": [32],
    "name": "Binary Sensor",
    "custom_config": {},
    "parameters": {
        "manufacturerId": 0x0F01, "productType": 2, "productId": 1,
        "classes": {"1": {"48": {"0": {"type": "bool", "value": False}},
                          "112": {"1": {"type": "bool", "value": True}, "2": {"type": "short", "value": 24}}}},
    },
}  # fmt: skip

MANNERS = ("usual", "alone", "counting")


class ZWaveHub:
    def __init__(self, service: "Service", account: Account, controller: Record) -> None:
        self._service = service
        self._account = account
        self._controller = controller
        self._next_step: asyncio.TimerHandle | None = None
        # "alone": nobody presses the button of a device.
        # "counting": its replies have numbers of its own.
        self.manner = "usual"
        self._replies = itertools.count(1)

    def behave(self, manner: str) -> None:
        if manner not in MANNERS:
            raise ValueError(f"unknown manner {manner!r}")
        self.manner = manner

    def number_reply(self, request: int) -> int:
        """The sequence number of the reply to the request with that one."""
        return next(self._replies) if self.manner == "counting" else request

    def ask(self, command: int, request: Record) -> tuple[Record | None, float]:
        """Gives the reply and the seconds that it takes."""
        if self._controller["addr_id"] in self._account.offline:
            raise Refused("The hub is offline currently.")
        delay = 0.0
        if command == 145:
            self._pair(ADD)
        elif command == 146:
            self._pair(REMOVE)
        elif command == 147:
            self._stop()
        elif command == 148:
            delay = SLOW_REPLY_SECONDS
            asyncio.get_running_loop().call_later(delay, self._reset)
        elif command == 151:
            self._report(request)
        elif command == 152:
            self._value(request)["value"] = request["value"]
            self._report(request)
        elif command in (156, 162):
            delay = SLOW_REPLY_SECONDS
        else:
            return None, 0
        return {"status": 1}, delay

    # ---- Values

    def _device(self, id: int) -> Record:
        for device in self._account.zwave_devices:
            if device["id"] == id:
                return device
        raise Refused("There is no such device.")

    def _value(self, request: Record) -> Record:
        """The entry that the request is about."""
        entry = self._device(request["deviceId"])["parameters"]["classes"]
        for name in ("instance", "classId", "index"):
            entry = entry.setdefault(str(request[name]), {})
        entry.setdefault("type", "unknown")
        return entry

    def _report(self, request: Record) -> None:
        address = {name: request[name] for name in ("instance", "classId", "index")}
        device = self._device(request["deviceId"])
        value = self._value(request).get("value", 0)
        data = {"homeId": device["home_id"], "nodeId": device["node_id"], **address, "value": value}
        self._tell(VALUE_REPORT, data=data)

    # ---- Devices that come and go

    def _pair(self, command: int) -> None:
        self._stop()
        self._tell_progress(command, WAITS_FOR_BUTTON)
        if self.manner != "alone" and (command == ADD or self._account.zwave_devices):
            self._later(BUTTON_SECONDS, self._find_device, command)

    def _find_device(self, command: int) -> None:
        self._tell_progress(command, HAS_FOUND_DEVICE)
        self._later(WORK_SECONDS, self._finish, command)

    def _finish(self, command: int) -> None:
        self._next_step = None
        self._tell_progress(command, HAS_FINISHED)
        if command == ADD:
            self._include()
        else:
            self._exclude(self._account.zwave_devices[-1])

    def _include(self) -> None:
        controller, nodes = self._controller, [device["node_id"] for device in self._account.zwave_devices]
        device = {
            **json.loads(json.dumps(NEW_SENSOR)),
            **{"id": self._service.new_id(), "account_id": controller["account_id"]},
            **{"addr_id": controller["addr_id"], "home_id": controller["home_id"], "node_id": max(nodes, default=1) + 1},
        }
        classes = device.pop("device_classes")
        self._account.zwave_devices.append(device)
        if not self._service.is_unkind:
            self._tell(
                INCLUDED, homeId=device["home_id"], deviceId=device["id"], name=device["name"], deviceClasses=classes
            )

    def _exclude(self, device: Record) -> None:
        self._account.zwave_devices.remove(device)
        self._tell(DELETED, deviceId=device["id"], name=device["name"])

    def _reset(self) -> None:
        for device in list(self._account.zwave_devices):
            self._exclude(device)

    def _later(self, seconds: float, step: Any, command: int) -> None:
        self._next_step = asyncio.get_running_loop().call_later(seconds, step, command)

    def _stop(self) -> None:
        if self._next_step:
            self._next_step.cancel()
            self._next_step = None

    # ---- Notices for all who are signed in

    def _tell_progress(self, command: int, state: int) -> None:
        self._tell(PROGRESS, data={"command": command, "commandStata": state, "commandError": 0})

    def _tell(self, kind: int, **members: Any) -> None:
        """After the reply that is being made."""
        notice = {"type": kind, "addrId": self._controller["addr_id"], **members}
        asyncio.get_running_loop().call_soon(self._service.deliver, self._account, NOTICE, notice)


# ---- What the server answers itself


def _edit_device(service: "Service", session: Session, request: Record) -> Record:
    for device in session.account.zwave_devices:
        if device["id"] == request["deviceId"]:
            device["name"] = request["name"]
            device["custom_config"] = json.loads(request["customConfig"])
            return {name: request[name] for name in ("deviceId", "name", "customConfig")}
    raise Refused("There is no such device.")


def _set_value(service: "Service", session: Session, request: Record) -> Record | None:
    """Passes it on to the hub."""
    for device in session.account.zwave_devices:
        if device["id"] == request["deviceId"]:
            return service.zwave_hub(session.account, device["addr_id"]).ask(152, request)[0]
    raise Refused("There is no such device.")


def _with_texts(device: Record) -> Record:
    return {**device, **{name: json.dumps(device[name]) for name in ("custom_config", "parameters")}}


ANSWERS = {
    149: lambda service, session, request: {"list": session.account.zwave_controllers},
    150: lambda service, session, request: {"list": [_with_texts(each) for each in session.account.zwave_devices]},
    152: _set_value,
    153: _edit_device,
}
