import asyncio
import json
import os
import socket
import struct
import time
import unittest
from typing import Any
from unittest.mock import patch

import gi

gi.require_version("Gst", "1.0")
from cryptography.hazmat.primitives.ciphers import Cipher, algorithms, modes
from gi.repository import Gst

from camera import Camera
from frames import Encryption, Frame, pack
from server_test import SIGN_IN, Client, Process
from stream import STREAM_KEY

FRONT_DOOR, DRIVEWAY, GREENHOUSE, NURSERY, BOATHOUSE = 57, 60, 64, 66, 71
FRONT_DOOR_ADDRESS = 9
LIVING_ROOM, LIVING_ROOM_ADDRESS = 58, 10
START, STOP = 1, 3
HEADER, KEY_FRAME, PIECE = 1, 2, 3
WIDTH, HEIGHT = 1280, 720
# Of this process alone, as tests run side by side.
ADDRESS = f"127.{128 + (os.getpid() >> 16 & 63)}.{os.getpid() >> 8 & 255}.{os.getpid() & 255}"

Gst.init(None)


class StreamReader:
    """Takes the messages of a stream and keeps its header and units, as (kind, time, data)."""

    def __init__(self) -> None:
        self.header = b""
        self.units: list[tuple[int, int, bytes]] = []

    def feed(self, kind: int, data: bytes) -> None:
        if kind == HEADER:
            self.header = data
            return
        if kind == KEY_FRAME:
            self._cut(self._new_chain().update(data))
            self._chain, self._pending = self._new_chain(), b""
        elif self.units:  # before the first key frame, pieces are what was left of another stream
            self._pending = self._cut(self._pending + self._chain.update(data))

    def _new_chain(self) -> Any:
        return Cipher(algorithms.AES(bytes.fromhex(STREAM_KEY)), modes.CBC(bytes(16))).decryptor()

    def _cut(self, data: bytes) -> bytes:
        while len(data) >= 9 and data[0] & 0x80:
            kind, moment, length = struct.unpack_from(">BII", data)
            if len(data) < 9 + length:
                break
            self.units.append((kind, moment, data[9 : 9 + length]))
            data = data[9 + length :]
        return data

    def pictures(self) -> list[bytes]:
        """In grey."""
        caps = "video/x-h264,stream-format=byte-stream,alignment=au"
        sink = f"avdec_h264 ! videoconvert ! video/x-raw,format=GRAY8,width={WIDTH},height={HEIGHT}"
        return decode(caps, sink, [data for kind, _, data in self.units if kind != 0x81])

    def sound(self) -> bytes:
        """Samples of 16 bits, little-endian."""
        settings = self.header[589 + struct.unpack_from(">H", self.header, 23)[0] :][:2].hex()
        caps = f"audio/mpeg,mpegversion=4,stream-format=raw,rate=8000,channels=1,codec_data=(buffer){settings}"
        sink = "aacparse ! avdec_aac ! audioconvert ! audio/x-raw,format=S16LE"
        return b"".join(decode(caps, sink, [data for kind, _, data in self.units if kind == 0x81]))


def decode(caps: str, elements: str, packets: list[bytes]) -> list[bytes]:
    pipeline = Gst.parse_launch(f'appsrc name=source caps="{caps}" ! {elements} ! appsink name=sink sync=false')
    source, sink = pipeline.get_by_name("source"), pipeline.get_by_name("sink")
    pipeline.set_state(Gst.State.PLAYING)
    for packet in packets:
        source.emit("push-buffer", Gst.Buffer.new_wrapped(packet))
    source.emit("end-of-stream")
    decoded = []
    while sample := sink.emit("pull-sample"):
        data = sample.get_buffer()
        decoded.append(data.extract_dup(0, data.get_size()))
    pipeline.set_state(Gst.State.NULL)
    return decoded


class CameraTest(unittest.TestCase):
    def setUp(self) -> None:
        self.process = Process()
        self.addCleanup(self.process.end)
        self.main, self.media = self.connect(), self.connect()
        socket_id = self.main.sign_in()["socketId"]
        self.media.server_key, self.media.frame_key = self.main.server_key, self.main.frame_key
        binding = {"userId": 12, "token": SIGN_IN["token"], "socketId": socket_id, "socketType": 3}
        self.assertEqual(self.media.ask(91, binding, Encryption.RSA), {"status": 1})

    def connect(self) -> Client:
        client = Client(self.process.ports["application"])
        self.addCleanup(client.socket.close)
        return client

    def control(self, camera: int, command: int) -> dict[str, Any]:
        return self.main.ask(83, {"cameraId": camera, "command": command})

    def watch(self, camera: int, count: int, reader: StreamReader | None = None) -> StreamReader:
        """Until there are so many new units."""
        reader = reader or StreamReader()
        count += len(reader.units)
        while len(reader.units) < count:
            frame = self.media.receive()
            self.assertEqual((frame.command, frame.encryption), (84, Encryption.PLAIN))
            kind, id = struct.unpack_from(">BI", frame.body)
            if id == camera:
                reader.feed(kind, frame.body[9 if kind == KEY_FRAME else 5 :])
        return reader

    def test_relayed_picture_and_sound(self) -> None:
        seen = {}
        for camera in (DRIVEWAY, NURSERY):
            self.assertEqual(self.control(camera, START), {"status": 1, "command": 1})
            reader = self.watch(camera, count=60)
            self.assertEqual(self.control(camera, STOP)["status"], 1)
            self.assertEqual((len(reader.header), struct.unpack_from(">HH", reader.header, 8)), (708, (WIDTH, HEIGHT)))
            self.assertEqual(reader.units[0][0], 0x82)
            times = [moment for _, moment, _ in reader.units]
            self.assertEqual(times, sorted(times))
            pictures = reader.pictures()
            self.assertEqual(len(pictures), sum(kind != 0x81 for kind, _, _ in reader.units))
            self.assertEqual(len(set(pictures)), len(pictures), "each one shows something new")
            samples = struct.unpack(f"<{len(reader.sound()) // 2}h", reader.sound())
            self.assertGreater(max(samples), 5000)
            seen[camera] = pictures[0]
        self.assertNotEqual(seen[DRIVEWAY], seen[NURSERY])

        self.control(NURSERY, START)
        begin = time.monotonic()
        self.watch(NURSERY, count=1)
        self.assertLess(time.monotonic() - begin, 0.5, "nobody waits for the next key frame")

    def test_refusals(self) -> None:
        self.assertEqual(self.control(BOATHOUSE, START)["code"], 144)
        self.process.follow(do="camera", camera=DRIVEWAY, manner="absent")
        self.assertEqual(self.control(DRIVEWAY, START)["code"], 144)
        self.process.follow(do="answer", command=83, refuse={"code": 7}, times=1)
        self.assertEqual(self.control(NURSERY, START)["code"], 7)
        self.process.follow(do="camera", camera=DRIVEWAY, manner="busy")
        self.main.send(83, {"cameraId": DRIVEWAY, "command": START}, Encryption.AES)
        speech = Frame(80, b"\x01\xff\xf1", source=4660, destination=FRONT_DOOR_ADDRESS)
        self.main.socket.sendall(pack(speech, b""))
        self.assertEqual(self.main.ask(49)["arm_level"], 0, "neither is answered")

    def test_a_camera_freezes_and_starts_anew(self) -> None:
        self.control(DRIVEWAY, START)
        reader = self.watch(DRIVEWAY, count=30)
        self.process.follow(do="camera", camera=DRIVEWAY, manner="frozen")
        self.media.socket.settimeout(1)
        with self.assertRaises(TimeoutError):
            self.watch(DRIVEWAY, count=100, reader=reader)
        self.media.socket.settimeout(10)
        before = reader.units[-1][1]
        self.process.follow(do="camera", camera=DRIVEWAY, manner="usual")
        self.watch(DRIVEWAY, count=2, reader=reader)  # the first was on its way
        self.assertGreater(reader.units[-1][1], before + 900)

        self.process.follow(do="camera", camera=DRIVEWAY, manner="restarted")
        while reader.units[-1][1]:
            self.watch(DRIVEWAY, count=1, reader=reader)
        self.assertEqual(reader.units[-1][0], 0x82)

    def test_switched_on_and_off(self) -> None:
        self.assertEqual(self.control(LIVING_ROOM, START)["code"], 144)
        camera = self.main.ask(35, {"cameraId": LIVING_ROOM})["info"]
        for is_on in (1, 0):
            parameters = json.dumps({**json.loads(camera["parameters"]), "is_live": is_on})
            changed = {**camera, "parameters": parameters, "cameraId": LIVING_ROOM}
            self.main.send(34, changed, destination=LIVING_ROOM_ADDRESS)
            received = {(frame := self.main.receive()).command: json.loads(frame.body) for _ in range(3)}
            self.assertEqual(received[34], {"status": 1})
            self.assertEqual((received[39]["id"], received[39]["parameters"]), (LIVING_ROOM, parameters))
            if is_on:
                self.control(LIVING_ROOM, START)
                self.watch(LIVING_ROOM, count=1)
        self.media.socket.settimeout(1)
        with self.assertRaises(TimeoutError):
            self.watch(LIVING_ROOM, count=1000)

    def test_stream_in_the_local_network(self) -> None:
        self.process.follow(do="camera", camera=FRONT_DOOR, address=ADDRESS)

        def ask() -> socket.socket:
            connection = socket.create_connection((ADDRESS, 18080), timeout=5)
            self.addCleanup(connection.close)
            connection.sendall(b"GET_VIDEO")
            return connection

        stream = ask().makefile("rb")
        reader = StreamReader()
        reader.feed(HEADER, stream.read(int.from_bytes(stream.read(2), "little")))
        while len(reader.units) < 40:
            kind, length = struct.unpack(">BI", stream.read(5))
            reader.feed(kind, stream.read(length))
        self.assertEqual(len(reader.pictures()), sum(kind != 0x81 for kind, _, _ in reader.units))

        self.process.follow(do="camera", camera=FRONT_DOOR, manner="breaking off")
        self.assertGreater(len(ask().makefile("rb").read()), 10000)
        self.process.follow(do="camera", camera=FRONT_DOOR, manner="silent")
        silent = ask()
        silent.settimeout(0.5)
        with self.assertRaises(TimeoutError):
            silent.recv(1)
        self.process.follow(do="camera", camera=FRONT_DOOR, manner="refusing")
        with self.assertRaises(ConnectionRefusedError):
            ask()
        self.control(FRONT_DOOR, START)
        self.watch(FRONT_DOOR, count=1)

    def test_ip_camera(self) -> None:
        self.process.follow(do="camera", camera=GREENHOUSE, address=ADDRESS)
        camera = self.main.ask(35, {"cameraId": GREENHOUSE})["info"]
        parameters = json.loads(camera["parameters"])
        self.assertEqual((parameters["cameraIP"], parameters["cameraPort"]), (ADDRESS, camera["rtsp_port"]))

        def play(protocol: str, password: str = camera["password"]) -> Player:
            location = f"rtsp://{ADDRESS}:{camera['rtsp_port']}{parameters['videoAddress']}"
            source = f"rtspsrc name=source location={location} protocols={protocol} latency=0"
            player = Player(f"{source} user-id={camera['username']} user-pw={password}")
            self.addCleanup(player.end)
            return player

        player = play("tcp")
        self.assertTrue(player.has("picture") and player.has("sound"))
        self.assertFalse(play("tcp", "tomatoes").has("picture"))
        self.process.follow(do="camera", camera=GREENHOUSE, manner="frozen")
        while player.has("picture"):  # what was on its way
            pass
        player.end()

        self.process.follow(do="camera", camera=GREENHOUSE, manner="UDP only")
        self.assertFalse(play("tcp").has("picture"))
        self.assertTrue(play("udp").has("picture"))
        self.process.follow(do="camera", camera=GREENHOUSE, manner="refusing")
        with self.assertRaises(ConnectionRefusedError):
            socket.create_connection((ADDRESS, camera["rtsp_port"]))


class Player:
    """Plays an RTSP stream."""

    def __init__(self, source: str) -> None:
        picture = "source. ! application/x-rtp,media=video ! rtph264depay ! avdec_h264 ! appsink name=picture"
        sound = "source. ! application/x-rtp,media=audio ! rtpmp4gdepay ! avdec_aac ! appsink name=sound"
        self._pipeline = Gst.parse_launch(f"{source} {picture} {sound}")
        self._pipeline.set_state(Gst.State.PLAYING)

    def has(self, sink: str) -> bool:
        """A new one within some seconds."""
        return self._pipeline.get_by_name(sink).emit("try-pull-sample", 3 * Gst.SECOND) is not None

    def end(self) -> None:
        self._pipeline.set_state(Gst.State.NULL)


class PatienceTest(unittest.IsolatedAsyncioTestCase):
    async def test_a_relay_ends_when_its_viewer_says_no_more(self) -> None:
        sent = []
        camera = Camera({"id": NURSERY, "name": "Nursery", "addr_id": 17}, sent.append)
        with patch("camera.PATIENCE_SECONDS", 1):
            camera.start_relay(4660)
            begin = time.monotonic()
            while not sent or time.monotonic() - begin < 1.5:
                camera.keep_relay(4660)
                await asyncio.sleep(0.1)
            count = len(sent)
            await asyncio.sleep(1.3)
            self.assertGreater(len(sent), count)
            count = len(sent)
            await asyncio.sleep(0.3)
            self.assertEqual(len(sent), count)


if __name__ == "__main__":
    unittest.main()
