"""The server that brings a viewer and a camera together for a direct connection, on two neighbouring UDP ports."""

import asyncio
import itertools
import socket
import struct
from collections.abc import Callable
from dataclasses import dataclass
from enum import IntEnum
from typing import Any

Address = tuple[str, int]

FIRST_PEER_ID = 700
# Of a viewer; a camera has the next one.
CLIENT_PORT = 41527
INVITATIONS = 10


class Message(IntEnum):
    REGISTER = 1
    REGISTERED = 2
    CONNECT = 3
    PUNCH = 4
    PUNCH_SENT = 6
    PEER_READY = 7
    PEER_FAILED = 16
    REGISTER_AGAIN = 17
    SIGN_OFF = 255


_HEADER = struct.Struct(">Bii")  # type, sender, target


@dataclass
class Peer:
    id: int
    # As its registrations on the first and on the second port came in. A client that keeps one address towards everybody
    # can be reached by other clients too.
    addresses: list[Address | None]

    @property
    def is_complete(self) -> bool:
        return None not in self.addresses

    def packed_address(self) -> bytes:
        host, port = self.addresses[0]
        return socket.inet_aton(host) + struct.pack(">H", port)


class Rendezvous:
    def __init__(self, log: Callable[..., None]) -> None:
        self._log = log
        self._peers: dict[tuple[int, int], Peer] = {}  # by address id and role
        self._ids = itertools.count(FIRST_PEER_ID)
        self._first_port: asyncio.DatagramTransport | None = None

    async def listen(self, host: str, port: int) -> int:
        """Port 0 takes two free ones; gives the first."""
        while True:
            sockets = [socket.socket(socket.AF_INET, socket.SOCK_DGRAM) for _ in range(2)]
            try:
                sockets[0].bind((host, port))
                first = sockets[0].getsockname()[1]
                sockets[1].bind((host, first + 1))
                break
            except (OSError, OverflowError):
                for each in sockets:
                    each.close()
                if port:
                    raise
        for index, each in enumerate(sockets):
            transport, _ = await asyncio.get_running_loop().create_datagram_endpoint(
                lambda index=index: _Port(self, index), sock=each
            )
            self._first_port = self._first_port or transport
        return first

    def invite(self, host: str, address_id: int, is_camera: bool) -> None:
        """Has a client register that doesn't do so by itself: one that was signed off, or has another role now."""
        self._invite_again(host, (address_id, int(is_camera)), INVITATIONS)

    def _invite_again(self, host: str, key: tuple[int, int], count: int) -> None:
        if key in self._peers or count == 0:
            return
        self._first_port.sendto(_HEADER.pack(Message.REGISTER_AGAIN, 0, 0), (host, CLIENT_PORT + key[1]))
        asyncio.get_running_loop().call_later(1, self._invite_again, host, key, count - 1)

    def receive(self, port_index: int, data: bytes, source: Address) -> None:
        if len(data) < _HEADER.size:
            return
        kind, sender, _ = _HEADER.unpack_from(data)
        payload = data[_HEADER.size :]
        self._log("peer message", type=kind, sender=sender)
        try:
            if kind == Message.REGISTER:
                self._register(port_index, payload, source)
            elif kind == Message.CONNECT:
                self._introduce(self._find(sender), *struct.unpack(">i", payload))
            elif kind == Message.PUNCH_SENT:
                # The way to the sender is open now.
                self._tell(Message.PEER_READY, self._find(*struct.unpack(">i", payload)), self._find(sender))
            elif kind == Message.SIGN_OFF:
                self._peers = {key: peer for key, peer in self._peers.items() if peer.id != sender}
        except (KeyError, struct.error) as error:
            self._log("damaged", reason=repr(error))

    def _register(self, port_index: int, payload: bytes, source: Address) -> None:
        role, address_id, _ = struct.unpack(">BIH", payload)
        if (address_id, role) not in self._peers:
            self._peers[address_id, role] = Peer(next(self._ids), [None, None])
        peer = self._peers[address_id, role]
        peer.addresses[port_index] = source
        if peer.is_complete:
            is_reachable = peer.addresses[0] == peer.addresses[1]
            self._send(Message.REGISTERED, peer, peer.packed_address() + bytes([is_reachable]))

    def _introduce(self, viewer: Peer, camera_id: int) -> None:
        try:
            camera = self._find(camera_id)
        except KeyError:
            self._send(Message.PEER_FAILED, viewer, struct.pack(">i", camera_id))
            return
        self._tell(Message.PUNCH, viewer, camera)
        self._tell(Message.PUNCH, camera, viewer)

    def _find(self, peer_id: int) -> Peer:
        for peer in self._peers.values():
            if peer.id == peer_id and peer.is_complete:
                return peer
        raise KeyError(peer_id)

    def _tell(self, kind: Message, peer: Peer, about: Peer) -> None:
        self._send(kind, peer, about.packed_address() + struct.pack(">i", about.id))

    def _send(self, kind: Message, peer: Peer, payload: bytes) -> None:
        self._first_port.sendto(_HEADER.pack(kind, 0, peer.id) + payload, peer.addresses[0])


class _Port(asyncio.DatagramProtocol):
    def __init__(self, rendezvous: Rendezvous, index: int) -> None:
        self._rendezvous = rendezvous
        self._index = index

    def datagram_received(self, data: bytes, addr: Any) -> None:
        self._rendezvous.receive(self._index, data, addr)
