import hashlib
import html
import json
import re
import socket
import struct
import subprocess
import sys
import time
import unittest
from pathlib import Path
from typing import Any
from urllib.parse import parse_qsl, urlsplit
from urllib.request import urlopen

from ciphers import RSA_BLOCK, ServerKey, encrypt_rsa_block
from frames import THE_SERVER, Damaged, Encryption, Frame, Splitter, pack, unpack, wrap
from service import STREAM_KEY
from session import COMMON_FRAME_KEY

SIGN_IN = {"email": "nora@lindqvist.example", "password": "lighthouse7", "mode": 1, "token": bytes(range(16)).hex()}


class Process:
    def __init__(self) -> None:
        ports = [f"--{server}-port=0" for server in ("gateway", "application", "rendezvous")]
        command = [sys.executable, str(Path(__file__).parent), *ports]
        self.process = subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)
        listening = self.wait_for("listening")
        self.ports = {"gateway": listening["gatewayPort"], "application": listening["applicationPort"]}

    def wait_for(self, event: str) -> dict[str, Any]:
        for line in self.process.stdout:
            if (entry := json.loads(line))["event"] == event:
                return entry
        raise AssertionError(f"the log ended without {event!r}")

    def follow(self, **step: Any) -> int:
        self.process.stdin.write(json.dumps(step) + "\n")
        self.process.stdin.flush()
        return self.wait_for("done")["reached"]

    def end(self) -> int:
        self.process.stdin.close()
        code = self.process.wait(timeout=10)
        self.process.stdout.close()
        return code


class Client:
    """The least that speaks to the servers."""

    own_key = ServerKey()

    def __init__(self, port: int) -> None:
        self.socket = socket.create_connection(("127.0.0.1", port), timeout=10)
        self.frame_key = COMMON_FRAME_KEY
        self.server_key = ""
        self._splitter = Splitter()
        self._frames: list[Frame] = []

    def send(
        self, command: int, body: Any, encryption: int = Encryption.PLAIN, destination: int = THE_SERVER
    ) -> None:
        frame = Frame(command, json.dumps(body).encode(), False, 3, 4660, destination, encryption)
        if encryption == Encryption.RSA:
            payload = pack(Frame(command, frame.body, sequence=3, source=4660), b"")[6:-1]
            blocks = (payload[start : start + RSA_BLOCK] for start in range(0, len(payload), RSA_BLOCK))
            data = wrap(encryption, b"".join(encrypt_rsa_block(self.server_key, block) for block in blocks))
        else:
            data = pack(frame, self.frame_key)
        self.socket.sendall(data)

    def receive(self) -> Frame:
        while not self._frames:
            chunk = self.socket.recv(65536)
            if not chunk:
                raise EOFError
            for item in self._splitter.feed(chunk):
                if item:
                    self._frames.append(unpack(*item, self.frame_key, self.own_key))
        return self._frames.pop(0)

    def ask(self, command: int, body: dict[str, Any] = {}, encryption: int = Encryption.AES) -> dict[str, Any]:
        self.send(command, body, encryption)
        reply = self.receive()
        assert (reply.command, reply.is_reply, reply.sequence, reply.destination) == (command, True, 3, 4660), reply
        return json.loads(reply.body)

    def sign_in(self, **changes: Any) -> dict[str, Any]:
        self.server_key = self.ask(3, {"addrId": 0}, Encryption.PLAIN)["info"]["public_key"]
        self.frame_key = bytes(range(16))
        return self.ask(17, {**SIGN_IN, "publicKey": self.own_key.public_pem, **changes}, Encryption.RSA)


class ServerTest(unittest.TestCase):
    def setUp(self) -> None:
        self.process = Process()
        self.addCleanup(self.process.end)

    def connect(self, server: str = "application") -> Client:
        client = Client(self.process.ports[server])
        self.addCleanup(client.socket.close)
        return client

    def test_from_the_gateway_to_the_first_lists(self) -> None:
        gateway = self.connect("gateway")
        device = {"publicKey": Client.own_key.public_pem, "uuid": "a phone", "extra": '{"deviceName":"Phone"}'}
        registered = gateway.ask(2, device, Encryption.PLAIN)
        self.assertEqual((registered["status"], registered["addrId"]), (1, 4660))
        gateway.server_key = registered["publicKey"]
        found = gateway.ask(5, {name: SIGN_IN[name] for name in ("email", "password")}, Encryption.RSA)
        self.assertEqual(found["serverInfo"]["server_port"], self.process.ports["application"])

        client = self.connect()
        self.assertEqual(client.ask(36)["status"], 0, "lists before the sign-in")
        reply = client.sign_in()
        self.assertEqual((reply["status"], reply["userId"], reply["token"]), (1, 12, SIGN_IN["token"]))
        block = Client.own_key.decrypt(bytes.fromhex(reply["authInfo"]["auth_key"]))
        self.assertEqual(block[:64].decode(), STREAM_KEY + hashlib.md5(STREAM_KEY.encode()).hexdigest())
        for command, member in {102: "data", 36: "list", 116: "list", 131: "list", 135: "list", 179: "info"}.items():
            self.assertTrue(client.ask(command)[member], command)
        self.assertEqual(len(client.ask(8)["versions"]), 3)

        client = self.connect()
        client.own_key = ServerKey()  # the program's files were lost, and with them its old key
        self.assertNotEqual(client.sign_in()["authInfo"], reply["authInfo"])

    def test_a_web_page_vouches_for_people(self) -> None:
        gateway = self.connect("gateway")
        web = gateway.ask(3, {"addrId": 0}, Encryption.PLAIN)
        gateway.server_key = web["info"]["public_key"]
        with urlopen(f"{web['web_protocol']}://{web['web_domain']}/auth/google?state=Asia%2FTokyo") as reply:
            address = re.search('href="(.+?)"', reply.read().decode())[1]
        self.assertTrue(address.startswith("brindlemar://camera/?"), address)
        credentials = dict(parse_qsl(urlsplit(html.unescape(address)).query))
        self.assertEqual(credentials["type"], "google")
        found = gateway.ask(5, credentials, Encryption.RSA)
        self.assertEqual({name: found[name] for name in credentials}, credentials)

    def test_wrong_credentials_are_refused(self) -> None:
        self.assertEqual(self.connect().sign_in(password="lighthouse8")["status"], 0)
        client = self.connect()
        client.sign_in()
        self.assertEqual(client.ask(17, SIGN_IN)["status"], 0, "in a frame that others can read")

    def test_a_device_stays_signed_in_until_it_signs_out(self) -> None:
        client = self.connect()
        self.process.follow(do="device keys", made=False)
        reply = client.sign_in()
        self.assertEqual((reply["authInfo"], reply["pushInfo"]), (None, None))
        client.ask(30, {"userId": 12, "deviceKey": "ab" * 128})
        client.send(69, {"deviceType": "ios", "pushToken": "77"}, Encryption.AES)

        stored = {"publicKey": client.own_key.public_pem, "userId": 12, "token": SIGN_IN["token"], "mode": 1}
        again = self.connect()
        again.server_key, again.frame_key = client.server_key, client.frame_key
        self.assertIn("serverInfo", again.ask(5, stored, Encryption.RSA))
        reply = again.ask(18, stored, Encryption.RSA)
        self.assertEqual((reply["authInfo"]["auth_key"], reply["pushInfo"]["push_token"]), ("ab" * 128, "77"))

        redirect = {"server_ip": "127.0.0.9", "server_port": 18005}
        self.process.follow(do="answer", command=18, refuse=redirect, times=1)
        self.assertEqual(again.ask(18, stored, Encryption.RSA), {"status": 0, "message": "", **redirect})

        client.socket.close()
        again.ask(18, stored, Encryption.RSA)
        again.send(29, {})
        self.assertEqual(again.ask(18, stored, Encryption.RSA)["code"], 102)
        self.assertEqual(self.process.follow(do="push", command=64), 0)

    def test_a_new_account_has_an_empty_home(self) -> None:
        client = self.connect()
        client.server_key = client.ask(3, {}, Encryption.PLAIN)["info"]["public_key"]
        credentials = {"email": "new@home.example", "password": "first-key"}
        self.assertEqual(client.ask(28, credentials, Encryption.RSA)["status"], 0)
        for status in (1, 0):
            registered = client.ask(15, {**credentials, "timezone": "Asia/Tokyo"}, Encryption.RSA)
            self.assertEqual(registered["status"], status)
        reply = client.sign_in(**credentials)
        self.assertEqual((reply["userInfo"]["role"], reply["modeInfo"]["cameraList"]), ("admin", []))
        self.assertEqual(client.ask(53, {"timezone": True})["timezone"], "Asia/Tokyo")

    def test_the_home_changes_as_asked(self) -> None:
        client, other = self.connect(), self.connect()
        client.sign_in()
        other.sign_in()

        def pushes(count: int) -> list[Any]:
            received = [json.loads(other.receive().body) for _ in range(count)]
            return [(push["type"], push["info"]["id"]) if "type" in push else push for push in received]

        def do(command: int, request: dict[str, Any] = {}, **to: Any) -> dict[str, Any]:
            """Without the pushes that come to this client too."""
            client.send(command, request, **to)
            while not (frame := client.receive()).is_reply:
                pass
            return {"source": frame.source, **json.loads(frame.body)}

        camera = do(35, {"cameraId": 57})["info"]
        edited = {"cameraId": 57, "name": "Porch", "parameters": camera["parameters"]}
        self.assertEqual(do(34, edited)["status"], 1)
        self.assertEqual(pushes(1), [("camera edit", 57)])
        self.assertEqual(do(34, {**edited, "name": "Gate"}, destination=9)["source"], 9)
        self.assertEqual(pushes(1), [("camera edit", 57)])
        self.assertEqual(do(35, {"cameraId": 57})["info"]["name"], "Gate")

        self.assertEqual([do(4, {"addrId": id})["mode"] for id in (9, 21)], [2, 0])
        self.assertEqual(do(88, {"command": 1}, destination=9)["status"], 1)
        self.assertEqual(do(88, {"command": 1}, destination=21)["code"], 37)
        self.assertEqual(do(88, {"command": 2}, destination=17)["command"], 2)
        self.assertEqual(pushes(1), [("camera edit", 66)])
        self.assertIn("2.0.1", do(35, {"cameraId": 66})["info"]["parameters"])

        do(133, {"billingId": 304, "cameraId": 58})
        self.assertEqual(pushes(1), [("billing edit", 304)])
        do(51)
        self.assertEqual(pushes(1), [{"arm_level": 1, "arm_status": 0}])
        self.assertEqual(do(49)["arm_level"], 1)

        do(33, {"cameraId": 57})
        self.assertEqual(pushes(2), [("camera remove", 57), ("billing edit", 301)])
        do(113, {"hubId": 12})
        self.assertEqual(pushes(3), [("camera remove", 63), ("camera remove", 64), ("hub remove", 12)])
        self.assertEqual([camera["id"] for camera in do(36)["list"]], [60, 58, 66, 71])
        self.assertEqual(do(33, {"cameraId": 57})["message"], "There is no such camera.")

    def test_users_and_their_devices(self) -> None:
        client = self.connect()
        client.sign_in()
        names = {"firstName": "Ida", "lastName": "", "mobile": "", "phone": "", "username": "", "email": "i@i.example"}
        id = client.ask(20, {**names, "password": "ida-1", "userAuthKey": "cd"})["id"]
        self.assertEqual(client.ask(20, {**names, "password": "", "userAuthKey": ""})["status"], 0, "the same e-mail")
        client.ask(23, {**names, "userId": id, "lastName": "Berg"})
        client.ask(124, {"userId": id, "userAuthKey": "ef"})
        user = client.ask(26, {"userId": id})["userInfo"]
        self.assertEqual((user["last_name"], user["auth_key"], user["password"]), ("Berg", "ef", 1))
        self.assertEqual(len(client.ask(27)["userList"]), 4)

        client.ask(25, {"userId": id, "newPassword": "ida-2"})
        self.assertEqual(client.ask(25, {"oldPassword": "x", "newPassword": "y"})["status"], 0)
        self.assertFalse(client.ask(125, {"password": "x"})["isVerified"])
        credentials = {"email": "i@i.example", "password": "ida-2"}
        self.assertEqual(self.connect().sign_in(**credentials)["userId"], id)
        self.assertEqual([device["addr_id"] for device in client.ask(121, {"userId": id})["data"]], [4660])
        client.ask(24, {"userId": id, "isActivated": False})
        self.assertEqual(self.connect().sign_in(**credentials)["status"], 0)
        client.ask(21, {"userId": id})
        self.assertEqual(client.ask(26, {"userId": id})["status"], 0)

    def test_script_changes_answers(self) -> None:
        client = self.connect()
        client.sign_in()
        usual = client.ask(49)
        self.process.follow(do="answer", command=49, change={"arm_level": 2, "arm_status": None}, times=1)
        self.assertEqual(client.ask(49), {"status": 1, "arm_level": 2})
        self.assertEqual(client.ask(49), usual)

        self.process.follow(do="answer", command=49, silent=True)
        self.process.follow(do="answer", command=36, text="[1,", pieces=1)
        client.send(49, {}, Encryption.AES)
        client.send(36, {}, Encryption.AES)
        self.assertEqual(client.receive().body, b"[1,")
        self.process.follow(do="forget")
        self.assertEqual(client.ask(49), usual)

    def test_an_unkind_service_counts_for_itself(self) -> None:
        client = self.connect()
        client.sign_in()
        self.process.follow(do="unkind", **{"is": True})
        client.send(51, {}, Encryption.AES)
        client.send(176, {"cameraId": 57}, Encryption.AES)
        client.send(49, {}, Encryption.AES)
        armed, access, security = (client.receive() for _ in range(3))
        self.assertEqual([armed.command, access.command, security.command], [51, 176, 49], "and no push")
        self.assertEqual([armed.sequence, access.sequence, security.sequence], [0, 3, 2])
        self.assertEqual((armed.source, armed.destination), (4660, 4660))

    def test_push_reaches_those_signed_in(self) -> None:
        client, stranger = self.connect(), self.connect()
        client.sign_in()
        stranger.ask(3, {}, Encryption.PLAIN)
        body = {"type": "camera add", "info": {"id": 57}}
        self.assertEqual(self.process.follow(do="push", command=64, body=body), 1)
        push = client.receive()
        self.assertEqual((push.command, push.is_reply, json.loads(push.body)), (64, False, body))

    def test_media_travels_between_bound_connections(self) -> None:
        main = self.connect()
        socket_id = main.sign_in()["socketId"]
        binding = {"userId": 12, "token": SIGN_IN["token"], "socketId": socket_id}

        camera, viewer, stranger = (self.connect() for _ in range(3))
        for client in (camera, viewer, stranger):
            client.server_key, client.frame_key = main.server_key, main.frame_key
        self.assertEqual(camera.ask(90, {**binding, "socketType": 2}, Encryption.RSA), {"status": 1})
        self.assertEqual(viewer.ask(91, {**binding, "socketType": 3}, Encryption.RSA), {"status": 1})
        refused = stranger.ask(91, {**binding, "socketType": 3, "socketId": "s1"}, Encryption.RSA)
        self.assertEqual(refused["status"], 0)

        for sender, body in ((stranger, b"\x01no"), (camera, b"\x03yes")):
            sender.socket.sendall(pack(Frame(84, body, sequence=9, source=4660, destination=4660), b""))
        media = viewer.receive()
        self.assertEqual((media.command, media.body, media.sequence), (84, b"\x03yes", 9))
        self.assertEqual(self.process.follow(do="push", command=64), 1, "pushes go to the main connection")
        self.assertEqual(self.process.follow(do="push", command=84, hex="01", media=True), 2)

    def test_recordings_of_a_hub_are_kept(self) -> None:
        hub = self.connect()
        hub.sign_in()
        now = int(time.time() * 1000)
        times = {"startTime": now - 9000, "endTime": now}
        notice = json.dumps({"cameraId": 64, "totle": 2, **times}).encode()
        for piece, data in ((1, b"lost"), (0, notice), (1, b"\xff" * 1024), (2, b"end")):
            hub.socket.sendall(pack(Frame(67, struct.pack(">HH", 7, piece) + data, sequence=3, source=4660), b""))
        self.assertEqual(json.loads(hub.receive().body), {"status": 1, "fileId": 7, "sequence": 0})

        request = {"cameraId": 64, "start": now - 9000, "end": now, "ScanIndexForward": False, "Limit": 1}
        [file] = hub.ask(82, request)["data"]["Items"]
        self.assertEqual((file["start_time"], file["end_time"]), (now - 9000, now))
        with urlopen(f"http://{file['bucket']}/{file['filename']}") as response:
            self.assertEqual(response.read(), b"\xff" * 1024 + b"end")

    def test_damage(self) -> None:
        for damage, expected in {"cut": EOFError, "check byte": Damaged, "length": Damaged}.items():
            with self.subTest(damage):
                client = self.connect()
                client.sign_in()
                self.process.follow(do="answer", command=49, damage=damage)
                with self.assertRaises(expected):
                    client.ask(49)
                client.socket.close()

    def test_manners(self) -> None:
        client = self.connect()
        self.process.follow(do="behave", server="application", manner="refusing")
        with self.assertRaises(ConnectionRefusedError):
            self.connect()
        self.assertEqual(client.ask(3, {}, Encryption.PLAIN)["status"], 1, "an old connection lives on")

        self.process.follow(do="behave", server="application", manner="hanging")
        hanging = self.connect()
        hanging.socket.settimeout(0.3)
        with self.assertRaises(TimeoutError):
            hanging.ask(3, {}, Encryption.PLAIN)
        self.process.follow(do="behave", server="application", manner="usual")
        self.assertEqual(hanging.receive().command, 3)

        self.assertEqual(self.process.follow(do="drop", server="application"), 2)
        with self.assertRaises((EOFError, ConnectionError)):
            client.receive()

    def test_ends_with_its_owner_while_clients_are_connected(self) -> None:
        process = Process()
        client = Client(process.ports["application"])
        client.sign_in()
        self.assertEqual(process.end(), 0)
        with self.assertRaises((EOFError, ConnectionError)):
            client.receive()
        client.socket.close()


if __name__ == "__main__":
    unittest.main()
