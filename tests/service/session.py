"""Who is at the other end of a connection."""

from dataclasses import dataclass, field
from typing import Any

from account import Account, Record
from ciphers import ServerKey

# The frame key of clients that have not signed in.
COMMON_FRAME_KEY = b"BrindlemarFrames"


class Refused(Exception):
    """The service says no; the text is shown to the user."""

    def __init__(self, message: str, **members: Any) -> None:
        super().__init__(message)
        self.members = members


@dataclass
class Device:
    """A phone or a computer that runs the program. The service knows it by its address id, also while it is away."""

    address_id: int
    uuid: str = ""
    name: str = ""
    type: str = ""
    public_key: str = ""
    # The account's camera key, which only this device can open.
    key: str = ""
    push_token: str = ""
    user_id: int = 0
    last_login: int = 0

    def use_public_key(self, public_key: str) -> None:
        """A camera key that was made for another one is of no use."""
        if self.public_key != public_key:
            self.public_key, self.key = public_key, ""


@dataclass
class Session:
    """What a server remembers of one connection. Signed in, it has an account, a user and a token."""

    server_key: ServerKey
    frame_key: bytes = COMMON_FRAME_KEY
    address_id: int = 0
    # Where it comes from.
    host: str = ""
    account: Account | None = None
    user: Record | None = None
    token: str = ""
    # Joined to another one, to carry live media.
    is_media: bool = False
    # Recordings that come in pieces, by the client's number for them: the notice, and what has come.
    incoming_files: dict[int, tuple[Record, list[bytes]]] = field(default_factory=dict)
