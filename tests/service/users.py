"""Answers about the people of an account, the devices they use, and its preferences."""

from typing import TYPE_CHECKING

from account import Record, change
from home import find
from session import Refused, Session

if TYPE_CHECKING:
    from service import Service

# As the requests call them, and the records.
NAMES = {
    "firstName": "first_name",
    "lastName": "last_name",
    "mobile": "mobile",
    "phone": "phone",
    "username": "username",
    "email": "email",
}


def new_user(id: int, account_id: int, role: str, **members: str) -> Record:
    nothing = dict.fromkeys((*NAMES.values(), "auth_key", "password"), "")
    user = {"id": id, "account_id": account_id, "role": role, "is_activated": 1, "is_verify": 1, **nothing, **members}
    user["contact_email"] = user["email"]
    change(user, {})
    return {**user, "date_created": user["date_updated"]}


def shown(user: Record) -> Record:
    """Of the password others learn only whether there is one."""
    return {**user, "password": int(bool(user["password"]))}


def _user(session: Session, request: Record) -> Record:
    return find(session.account.users, request["userId"], "user") if "userId" in request else session.user


def _administer(session: Session) -> None:
    if session.user["role"] != "admin":
        raise Refused("Only the master account user can do this.")


def _names(service: "Service", request: Record, user: Record | None) -> Record:
    names = {member: request[name] for name, member in NAMES.items()}
    others = [other for account in service.accounts for other in account.users if other is not user]
    for member in ("username", "email"):
        if names[member] and any(names[member] == other[member] for other in others):
            raise Refused(f"Somebody else has the {member} {names[member]}.")
    return {**names, "contact_email": names["email"]}


def _add(service: "Service", session: Session, request: Record) -> Record:
    _administer(session)
    secrets = {"password": request["password"], "auth_key": request["userAuthKey"]}
    names = _names(service, request, user=None)
    user = new_user(service.new_id(), session.account.info["id"], "user", **names, **secrets)
    session.account.users.append(user)
    return {"id": user["id"]}


def _remove(service: "Service", session: Session, request: Record) -> Record:
    _administer(session)
    user = find(session.account.users, request["userId"], "user")
    if user is session.user:
        raise Refused("You can't remove yourself.")
    session.account.users.remove(user)
    return {}


def _rename(service: "Service", session: Session, request: Record) -> Record:
    user = _user(session, request)
    if user is not session.user:
        _administer(session)
    change(user, _names(service, request, user))
    return {}


def _activate(service: "Service", session: Session, request: Record) -> Record:
    _administer(session)
    change(_user(session, request), {"is_activated": int(request["isActivated"])})
    return {}


def _set_password(service: "Service", session: Session, request: Record) -> Record:
    user = _user(session, request)
    if "userId" in request:
        _administer(session)
    elif request["oldPassword"] != user["password"]:
        raise Refused("The old password is wrong.")
    change(user, {"password": request["newPassword"]})
    return {}


def _set_user_key(service: "Service", session: Session, request: Record) -> Record:
    change(_user(session, request), {"auth_key": request["userAuthKey"]})
    return {}


def _set_device_key(service: "Service", session: Session, request: Record) -> Record:
    """For the device that asks, or for another one, whose key goes when none is given."""
    device = service.device(request.get("addrId", session.address_id))
    device.key = request.get("deviceKey", request.get("userAuthKey", ""))
    return {}


def _devices(service: "Service", session: Session, request: Record) -> Record:
    return {
        "data": [
            {
                "user_id": device.user_id,
                "addr_id": device.address_id,
                "is_activated": 1,
                "last_login": device.last_login,
                "last_ip": service.application_server[0],
                "type": device.type,
                "name": device.name,
                "uuid": device.uuid,
            }
            for device in service.devices.values()
            if device.user_id == request["userId"]
        ]
    }


def _remove_device(service: "Service", session: Session, request: Record) -> Record:
    service.forget_user(service.device(request["addrId"]))
    return {}


def _set_timezone(service: "Service", session: Session, request: Record) -> Record:
    session.account.timezone = request["timezone"]
    return {}


def _set_region(service: "Service", session: Session, request: Record) -> Record:
    change(session.account.info, {"region": request["region"]})
    return {}


ANSWERS = {
    6: _set_region,
    7: lambda service, session, request: {},  # a mail tells the rest
    20: _add,
    21: _remove,
    23: _rename,
    24: _activate,
    25: _set_password,
    26: lambda service, session, request: {"userInfo": shown(_user(session, request))},
    27: lambda service, session, request: {"userList": [shown(user) for user in session.account.users]},
    30: _set_device_key,
    53: lambda service, session, request: {"timezone": session.account.timezone},
    54: _set_timezone,
    121: _devices,
    122: _remove_device,
    124: _set_user_key,
    125: lambda service, session, request: {"isVerified": request["password"] == session.user["password"]},
}
