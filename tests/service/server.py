"""The gateway and the application server, each on a port of its own, and the log of all they receive."""

import asyncio
import json
import socket
import sys
import time
from typing import Any

import home
from account import Account, Record
from camera import MEDIA, Camera
from ciphers import ServerKey
from frames import KEEP_ALIVE, THE_SERVER, Damaged, Encryption, Frame, Splitter, pack, unpack
from new_cameras import add_camera
from onvif_camera import OnvifCamera
from own_camera import AccessPoint, OwnCamera
from rendezvous import Rendezvous
from script import Script, Step, check, contents, damaged
from service import CAMERA, PLAIN_REPLIES, REPLY_COMMANDS, Service
from session import Refused, Session
from storage import Storage
from stores import Stores
from stream import film_makers
from tv_box import TvBox
from web import Web

KEEP_ALIVE_SECONDS = 5.0
RECORDED_MEDIA = 86
SIGN_INS = (16, 17, 18)
# Their replies have the request's number in any case.
UPLOAD_ACCESS = (176, 177)
# Fixed, or the kernel would take megabytes from a client whose server reads nothing.
RECEIVE_BUFFER = 64 * 1024
PIECE_PAUSE_SECONDS = 0.001


def log(event: str, **members: Any) -> None:
    """One line of JSON; the time is that of the machine's monotonic clock, so that tests can compare it with theirs."""
    print(json.dumps({"event": event, "time": time.monotonic(), **members}), flush=True)


class Server:
    def __init__(self, name: str, service: Service, script: Script) -> None:
        self.name = name
        self.service = service
        self.script = script
        self.key = ServerKey()
        self.connections: set[Connection] = set()
        self.manner = "usual"
        self.bytes_per_second = 0
        self.reads = asyncio.Event()
        self.reads.set()
        # Where the accounts are that were here.
        self.successor: Server | None = None
        self._address = ("", 0)
        self._listener: asyncio.Server | None = None

    async def listen(self, host: str, port: int) -> int:
        """Port 0 takes a free one; gives the port."""
        listening = socket.socket(socket.AF_INET)
        listening.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
        listening.setsockopt(socket.SOL_SOCKET, socket.SO_RCVBUF, RECEIVE_BUFFER)
        listening.bind((host, port))
        self._address = listening.getsockname()
        self._listener = await asyncio.start_server(self._accept, sock=listening)
        return self._address[1]

    @property
    def address(self) -> tuple[str, int]:
        return self._address

    async def behave(self, manner: str, bytes_per_second: int) -> None:
        if manner not in ("usual", "silent", "hanging", "slow", "refusing"):
            raise ValueError(f"unknown manner {manner!r}")
        self.manner, self.bytes_per_second = manner, bytes_per_second
        self.reads.clear() if manner == "hanging" else self.reads.set()
        if manner == "refusing" and self._listener:
            self._listener.close()
            self._listener = None
        elif manner != "refusing" and not self._listener:
            await self.listen(*self._address)

    def relay(self, frame: Frame) -> None:
        """Media, to the device that it is for."""
        for connection in self.connections:
            if connection.session.is_media and connection.session.address_id == frame.destination:
                asyncio.ensure_future(connection.write(pack(frame, connection.session.frame_key)))

    def forward(self, frame: Frame) -> bool:
        """From one device to another."""
        if connection := self._find(frame.destination):
            asyncio.ensure_future(connection.write(pack(frame, connection.session.frame_key)))
        return connection is not None

    def is_connected(self, address_id: int) -> bool:
        return self._find(address_id) is not None

    def _find(self, address_id: int) -> "Connection | None":
        for connection in self.connections:
            session = connection.session
            if session.user and not session.is_media and session.address_id == address_id:
                return connection
        return None

    async def _accept(self, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        connection = Connection(self, reader, writer)
        self.connections.add(connection)
        try:
            await connection.serve()
        finally:
            self.connections.discard(connection)


class Connection:
    _count = 0

    def __init__(self, server: Server, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        Connection._count += 1
        self._number = Connection._count
        self._server = server
        self._reader = reader
        self._writer = writer
        self._splitter = Splitter()
        self._write_turn = asyncio.Lock()
        self.session = Session(server.key, host=writer.get_extra_info("peername")[0])

    async def serve(self) -> None:
        self._log("connected")
        keep_alive = asyncio.create_task(self._keep_alive())
        reason = "by the client"
        try:
            while chunk := await self._read():
                for item in self._splitter.feed(chunk):
                    if item is None:
                        self._log("keep-alive")
                    else:
                        self._receive(unpack(*item, self.session.frame_key, self._server.key))
        except Damaged as damage:
            reason = "damaged frame"
            self._log("damaged", reason=str(damage))
        except ConnectionError as error:
            reason = str(error)
        finally:
            keep_alive.cancel()
            self._writer.close()
            self._log("closed", reason=reason, insideFrame=self._splitter.holds_part_of_a_frame)

    async def _read(self) -> bytes:
        if self._server.manner == "slow":
            chunk = await self._reader.read(4096)
            await asyncio.sleep(len(chunk) / self._server.bytes_per_second)
        else:
            chunk = await self._reader.read(RECEIVE_BUFFER)
        await self._server.reads.wait()
        return chunk

    async def _keep_alive(self) -> None:
        while True:
            await asyncio.sleep(KEEP_ALIVE_SECONDS)
            await self.write(bytes([KEEP_ALIVE]))

    def _receive(self, frame: Frame) -> None:
        self._log(
            "frame",
            command=frame.command,
            type=int(frame.is_reply),
            encryption=frame.encryption,
            sequence=frame.sequence,
            source=frame.source,
            destination=frame.destination,
            **_readable(frame.body),
        )
        self.session.address_id = self.session.address_id or frame.source
        if frame.command == MEDIA:
            self._relay(frame)
            return
        if frame.destination != THE_SERVER and self.session.user and self._server.forward(frame):
            return
        step = self._server.script.take_answer(self._server.name, frame.command)
        refusal = step.get("refuse")
        if frame.command in SIGN_INS and (successor := self._server.successor):
            refusal = dict(zip(("server_ip", "server_port"), successor.address))
        source = THE_SERVER if frame.command == RECORDED_MEDIA else frame.destination  # that device had no answer
        try:
            usual, delay = self._server.service.answer(self.session, frame, refusal)
        except Refused as refusal:
            usual, delay = {"status": 0, "message": str(refusal), **refusal.members}, 0
            if self._server.service.is_unkind:
                source = THE_SERVER  # also for a device that is away
            self._log("refused", command=frame.command, message=str(refusal))
        if (body := contents(step, usual)) is None:
            return
        command = REPLY_COMMANDS.get(frame.command, frame.command)
        reply = Frame(command, body, is_reply=True, sequence=frame.sequence, source=source)
        if self.session.user and (hub := self._server.service.zwave_hub(self.session.account, frame.destination)):
            reply.sequence = hub.number_reply(frame.sequence)
        is_plain = frame.command in PLAIN_REPLIES or frame.destination != THE_SERVER
        reply.encryption = Encryption.PLAIN if is_plain else Encryption.AES
        if delay := step.get("delay", delay):
            asyncio.get_running_loop().call_later(delay, self.send, reply, step)
        else:
            self.send(reply, step)

    def _relay(self, frame: Frame) -> None:
        if self.session.is_media:
            self._server.relay(frame)
        else:
            self._log("refused", command=MEDIA, message="Media from a connection that is not bound.")

    def send(self, frame: Frame, step: Step) -> None:
        frame.destination = self.session.address_id
        frame.encryption = step.get("encryption", frame.encryption)
        frame.is_reply = bool(step.get("type", frame.is_reply))
        frame.sequence = step.get("sequence", frame.sequence)
        if self._server.service.is_unkind:
            self._be_unkind(frame)
        damage = step.get("damage")
        data = damaged(pack(frame, self.session.frame_key), damage)
        asyncio.ensure_future(self.write(data, step.get("pieces", 0), is_last=damage == "cut"))

    def _be_unkind(self, frame: Frame) -> None:
        """It counts what it sends, and names the client as the source of its replies."""
        number = next(self._server.service.frame_numbers)
        if frame.command not in UPLOAD_ACCESS:
            frame.sequence = number
        if frame.source == THE_SERVER:
            frame.source = frame.destination

    async def write(self, data: bytes, piece: int = 0, is_last: bool = False) -> None:
        """Whole frames in the order of the calls; in pieces of so many bytes when a test wants them torn."""
        async with self._write_turn:
            if self._server.manner in ("silent", "hanging") or self._writer.is_closing():
                return
            for start in range(0, len(data), piece or len(data)):
                self._writer.write(data[start : start + piece] if piece else data)
                if piece:
                    await asyncio.sleep(PIECE_PAUSE_SECONDS)
            if is_last:
                self._writer.close()

    def drop(self) -> None:
        """At once, also when the client doesn't read what is still on its way."""
        self._writer.transport.abort()

    def _log(self, event: str, **members: Any) -> None:
        log(event, server=self._server.name, connection=self._number, **members)


def _readable(body: bytes) -> dict[str, Any]:
    """The body as text and, where it is JSON, as value too; else in hexadecimal."""
    try:
        text = body.decode()
    except UnicodeDecodeError:
        return {"hex": body.hex()}
    try:
        return {"text": text, "body": json.loads(text)}
    except ValueError:
        return {"text": text}


class StandIn:
    """All servers and the script that a test gives them."""

    def __init__(self) -> None:
        self._stores = Stores(log)
        self._service = Service(self._stores)
        self._service.deliver = self._deliver
        self._script = Script()
        self._web = Web(log)
        self._storage = Storage(log, self._service.history.find)
        self._servers = {name: Server(name, self._service, self._script) for name in ("gateway", "application")}
        self._use(self._servers["application"])
        self._service.follow_mode = self._follow_mode
        self._rendezvous = Rendezvous(log)
        self._spare_server: Server | None = None

    async def run(
        self,
        host: str,
        gateway_port: int,
        application_port: int,
        rendezvous_port: int,
        tv_box: str | None = None,
        with_cameras: bool = False,
        new_cameras: list[str] | None = None,
        is_unkind: bool = False,
    ) -> None:
        """Until the standard input ends: with it the process that wanted the servers is gone."""
        self._service.is_unkind = is_unkind
        gateway_port = await self._servers["gateway"].listen(host, gateway_port)
        application_port = await self._servers["application"].listen(host, application_port)
        self._service.application_server = (host, application_port)
        self._service.web_domain = f"{host}:{await self._web.listen(host)}"
        self._service.history.storage_address = await self._storage.listen(host)
        await self._rendezvous.listen(host, rendezvous_port)
        if tv_box:
            await TvBox(log).join(tv_box)
        ports = {"gatewayPort": gateway_port, "applicationPort": application_port, **await self._stores.listen(host)}
        log("listening", address=host, **ports, storage=self._service.history.storage_address)
        if with_cameras:
            film_makers.keep_one_ready()
            for id in self._service.accounts[0].at_home:
                await self._camera(id).come_home()
        if new_cameras:
            own_camera, onvif_camera = new_cameras
            await self._unpack_camera(own_camera)
            await OnvifCamera(log).listen(onvif_camera)

        steps = asyncio.StreamReader(limit=1 << 26)
        await asyncio.get_running_loop().connect_read_pipe(lambda: asyncio.StreamReaderProtocol(steps), sys.stdin)
        while line := await steps.readline():
            try:
                log("done", reached=await self._follow(json.loads(line)))
            except (KeyError, TypeError, ValueError) as error:
                log("not done", reason=repr(error), step=line.decode(errors="replace"))

    def _use(self, application: Server) -> None:
        self._servers["application"] = application
        self._service.application_server = application.address
        self._service.relay, self._service.forward = application.relay, application.forward
        self._service.is_connected = application.is_connected

    async def _move_accounts(self) -> int:
        former = self._servers["application"]
        next = self._spare_server or Server("application", self._service, self._script)
        if not self._spare_server:
            await next.listen(former.address[0], 0)
        former.successor, next.successor = next, None
        self._spare_server = former
        self._use(next)
        for connection in (connections := list(former.connections)):
            connection.drop()
        return len(connections)

    async def _follow(self, step: Step) -> int:
        """Gives the number of connections that the step reached."""
        match step["do"]:
            case "answer":
                self._script.add_answer(step)
            case "forget":
                self._script.forget_answers()
            case "unkind":
                self._service.is_unkind = step["is"]
            case "credentials":
                self._service.accounts[0].users[0].update(email=step["email"], password=step["password"])
            case "device keys":
                self._service.makes_device_keys = step["made"]
            case "camera":
                camera = self._camera(step["camera"])
                if "address" in step:
                    await camera.come_home(step["address"])
                if "manner" in step:
                    await camera.behave(step["manner"])
            case "new camera":
                if step.get("isAccessPoint"):
                    self._joining_camera = asyncio.create_task(self._let_camera_join(step["address"]))
                else:
                    await self._unpack_camera(step["address"], step.get("hasReadCode", False))
            case "onvif camera":
                await OnvifCamera(log).listen(step["address"])
            case "z-wave hub":
                self._service.zwave_hub(self._service.accounts[0], step["address"]).behave(step["manner"])
            case "offline":
                offline = self._service.accounts[0].offline
                offline.append(step["address"]) if step["is"] else offline.remove(step["address"])
            case "storage":
                self._storage.behave(step["manner"], step.get("name", ""), step.get("times", 1 << 30))
            case "mark recordings":
                self._service.history.past.marks_pictures = True
            case "stores":
                self._stores.behave(step)
            case "tv box":
                await TvBox(log).join(step["address"])
            case "behave":
                await self._servers[step["server"]].behave(step["manner"], step.get("bytesPerSecond", 1 << 18))
            case "move accounts":
                return await self._move_accounts()
            case "new key":
                self._servers[step["server"]].key = ServerKey()
            case "push":
                check(step)
                body = contents(step, {}) or b""
                receivers = self._receivers(step)
                for connection in receivers:
                    connection.send(_push(step["command"], body), step)
                return len(receivers)
            case "send":
                receivers = self._receivers(step)
                for connection in receivers:
                    await connection.write(bytes.fromhex(step["hex"]), step.get("pieces", 0))
                return len(receivers)
            case "drop":
                is_media_only = step.get("media", False)
                connections = [
                    connection
                    for connection in self._servers[step["server"]].connections
                    if connection.session.is_media or not is_media_only
                ]
                for connection in connections:
                    connection.drop()
                return len(connections)
            case unknown:
                raise ValueError(f"can't {unknown!r}")
        return 0

    async def _unpack_camera(self, address: str, is_newcomer: bool = False) -> None:
        account = self._service.accounts[0]
        camera = OwnCamera(log, lambda members: add_camera(self._service, account, members), is_newcomer)
        await camera.join(address)

    async def _let_camera_join(self, address: str) -> None:
        await AccessPoint(log).wait_for_wifi()
        await self._unpack_camera(address, is_newcomer=True)

    def _follow_mode(self, session: Session, mode: int) -> None:
        self._rendezvous.invite(session.host, session.address_id, is_camera=mode == CAMERA)
        if mode == CAMERA:
            self._service.make_way()

    def _camera(self, id: int) -> Camera:
        return self._service.camera(home.find(self._service.accounts[0].cameras, id, "camera"))

    def _receivers(self, step: Step) -> list[Connection]:
        servers = [self._servers[step["server"]]] if "server" in step else self._servers.values()
        return [
            connection
            for server in servers
            for connection in server.connections
            if connection.session.is_media == step.get("media", False)
            and ("server" in step or connection.session.user)
        ]

    def _deliver(self, account: Account, command: int, body: Record) -> None:
        for connection in self._receivers({}):
            if connection.session.account is account:
                connection.send(_push(command, json.dumps(body).encode()), {})


def _push(command: int, body: bytes) -> Frame:
    return Frame(command, body, source=THE_SERVER, encryption=Encryption.AES)
