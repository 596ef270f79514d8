"""What the service keeps of one customer: the people, the devices at home and what is stored of them.

Records have the members that the client reads. A device's "parameters" are JSON carried as text.
"""

import json
import time
from dataclasses import dataclass, field
from typing import Any

Record = dict[str, Any]


@dataclass
class Account:
    info: Record
    users: list[Record]  # with the real "password"
    timezone: str = "Europe/London"
    cameras: list[Record] = field(default_factory=list)
    # A client that works as a camera, or did; it is among the cameras too.
    own_camera: Record = field(default_factory=dict)
    hubs: list[Record] = field(default_factory=list)
    schedules: list[Record] = field(default_factory=list)
    subscriptions: list[Record] = field(default_factory=list)
    # With times in days from now; the client gets seconds since 1970.
    storage_plans: list[Record] = field(default_factory=list)
    # Of its recordings in Google Drive; empty until there is one.
    drive_folder: str = ""
    security: Record = field(default_factory=lambda: {"arm_level": 0, "arm_status": 0})
    zwave_controllers: list[Record] = field(default_factory=list)
    # With "custom_config" and "parameters" as they are, not as text.
    zwave_devices: list[Record] = field(default_factory=list)
    # Ids of the cameras that can also be reached in the local network.
    at_home: list[int] = field(default_factory=list)
    # Address ids of the cameras and hubs that have lost their connection.
    offline: list[int] = field(default_factory=list)
    # Ids of the cameras that keep their recordings themselves.
    own_storage: list[int] = field(default_factory=list)

    def __post_init__(self) -> None:
        for device in self.cameras + self.hubs:
            device["parameters"] = json.dumps(device["parameters"])
        for plan in self.storage_plans:
            for moment in ("const_start", "motion_start", "end"):
                plan[moment] = int(time.time()) + plan[moment] * 86400

    def camera_at(self, address_id: int) -> Record | None:
        return next((camera for camera in self.cameras if camera["addr_id"] == address_id), None)


def change(record: Record, members: Record) -> None:
    record.update(members, date_updated=time.strftime("%Y-%m-%d %H:%M:%S"))
