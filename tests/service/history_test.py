import asyncio
import json
import struct
import time
import unittest
import urllib.error
import urllib.request
from typing import Any

from cryptography.hazmat.primitives.ciphers import Cipher, algorithms, modes

from camera_test import StreamReader
from frames import Encryption
from recording import Past
from server_test import SIGN_IN, Client, Process
from stream import STREAM_KEY
from units import AUDIO, KEY_FRAME

FRONT_DOOR, DRIVEWAY, NURSERY, BOATHOUSE = 57, 60, 66, 71
NURSERY_ADDRESS, BOATHOUSE_ADDRESS = 17, 21
HOUR, DAY = 3600, 86400
BLOCK_SIZE = 708
HEADER, FRAMES = 5, 4


class HistoryTest(unittest.TestCase):
    def setUp(self) -> None:
        self.process = Process()
        self.addCleanup(self.process.end)
        self.client = Client(self.process.ports["application"])
        self.addCleanup(self.client.socket.close)
        self.login = self.client.sign_in()
        self.server_key = bytes.fromhex(self.login["accountInfo"]["server_key"])
        self.now = int(time.time())

    def recordings(self, camera: int, start: int, end: int, **more: Any) -> list[dict[str, Any]]:
        request = {"cameraId": camera, "start": start * 1000, "end": end * 1000, "ScanIndexForward": True, "tag": "t"}
        reply = self.client.ask(82, {**request, **more})
        self.assertEqual((reply["status"], reply["tag"], reply["end"]), (1, "t", end * 1000))
        return reply["data"]["Items"]

    def events(self, camera: int, start: int, end: int, **more: Any) -> list[dict[str, Any]]:
        return self.client.ask(66, {"cameraId": camera, "from": start, "to": end, "tag": "", **more})["eventList"]

    def fetch(self, file: dict[str, Any], first: int, last: int) -> Any:
        url = f"{file['protocol']}://{file['bucket']}/{file['filename']}"
        return urllib.request.urlopen(urllib.request.Request(url, headers={"Range": f"bytes={first}-{last}"}))

    def decrypt_block(self, block: bytes) -> bytes:
        decryptor = Cipher(algorithms.AES(self.server_key), modes.CBC(bytes(16))).decryptor()
        return block[:4] + decryptor.update(block[4:])

    def test_a_week_is_listed(self) -> None:
        [oldest] = self.recordings(FRONT_DOOR, 0, self.now, Limit=1)
        self.assertLess(abs(self.now - 7 * DAY - oldest["start_time"] / 1000), 3 * HOUR)
        self.assertLess(oldest["expired_time"] / 1000, self.now)
        half = self.now - DAY // 2
        whole = self.recordings(FRONT_DOOR, half, self.now)
        self.assertGreater(len(whole), 600)
        self.assertTrue(all(file["start_time"] < file["end_time"] <= self.now * 1000 for file in whole))
        self.assertEqual(whole, self.recordings(FRONT_DOOR, half, self.now))
        self.assertEqual(whole[::-1], self.recordings(FRONT_DOOR, half, self.now, ScanIndexForward=False))
        self.assertLess(len(self.recordings(DRIVEWAY, self.now - DAY, self.now)), 700, "only when something moves")
        self.assertEqual(self.recordings(BOATHOUSE, self.now - HOUR, self.now), [])

    def test_events_come_the_newest_first(self) -> None:
        events = self.events(DRIVEWAY, 0, self.now, type=["motion", "sound"])
        self.assertGreater(len(events), 300)
        times = [event["unixTimeStamp"] for event in events]
        self.assertEqual(times, sorted(times, reverse=True))
        self.assertEqual(self.events(DRIVEWAY, 0, self.now, type=["motion", "sound"], Limit=5), events[:5])
        for event in events[5:100]:
            time = event["unixTimeStamp"]
            self.assertTrue(self.recordings(DRIVEWAY, time - 59, time), event)
        [newest, *_] = self.events(BOATHOUSE, 0, self.now, type=["camera offline", "camera online"])
        self.assertEqual(newest["name"], "camera offline")

    def test_files_are_read_in_parts(self) -> None:
        file = self.recordings(FRONT_DOOR, self.now - 2 * HOUR, self.now)[-1]
        with self.fetch(file, 0, BLOCK_SIZE - 1) as response:
            self.assertEqual(response.status, 206)
            size = int(response.headers["Content-Range"].rpartition("/")[2])
            block = self.decrypt_block(response.read())
        self.assertEqual((block[:8], len(block)), (b"\xf2\0\2\x001cva", BLOCK_SIZE))
        self.assertEqual(struct.unpack_from(">H", block, 27), (59,))
        offsets, sizes = struct.unpack_from(">70I", block, 29), struct.unpack_from(">70I", block, 309)
        self.assertLess(offsets[59] + sizes[59], size)

        start = BLOCK_SIZE + offsets[7]
        reader = StreamReader()
        with self.fetch(file, start, BLOCK_SIZE + offsets[8] - 1) as response:
            data = response.read()
        reader.feed(2, data[: sizes[7]])
        reader.feed(3, data[sizes[7] :])
        self.assertEqual(len([unit for unit in reader.units if unit[0] != 0x81]), 15)
        self.assertTrue(all(7000 <= time < 8000 for _, time, _ in reader.units))

    def test_the_storage_has_its_moods(self) -> None:
        file = self.recordings(FRONT_DOOR, self.now - 2 * HOUR, self.now)[-1]
        self.process.follow(do="storage", manner="busy", times=1)
        with self.assertRaises(urllib.error.HTTPError) as error:
            self.fetch(file, 0, 99)
        self.assertEqual(error.exception.code, 503)
        self.process.follow(do="storage", manner="whole", name=file["filename"], times=1)
        self.assertEqual(self.fetch(file, 100, 199).status, 200)
        with self.assertRaises(urllib.error.HTTPError) as error:
            self.fetch({**file, "filename": "nothing.fm"}, 0, 99)
        self.assertEqual(error.exception.code, 404)

    def test_a_camera_sends_what_it_keeps_itself(self) -> None:
        file = self.recordings(NURSERY, self.now - 2 * DAY, self.now)[-1]
        self.assertEqual((file["storage_type"], file["bucket"]), ("localStrage", f"devices.localhost:{NURSERY_ADDRESS}"))
        media = Client(self.process.ports["application"])
        self.addCleanup(media.socket.close)
        media.server_key, media.frame_key = self.client.server_key, self.client.frame_key
        binding = {"userId": 12, "token": SIGN_IN["token"], "socketId": self.login["socketId"], "socketType": 3}
        self.assertEqual(media.ask(91, binding, Encryption.RSA), {"status": 1})
        request = {"command": 1, "fileName": file["filename"], "offset": 58, "fastSec": 0, "isp2p": False}
        self.client.send(86, request, Encryption.AES, destination=NURSERY_ADDRESS)
        reader = StreamReader()
        while True:
            frame = media.receive()
            self.assertEqual((frame.command, frame.is_reply, frame.source), (93, True, NURSERY_ADDRESS))
            about, data = json.loads(frame.body[1 : 1 + frame.body[0]]), frame.body[1 + frame.body[0] :]
            if about["command"] == HEADER:
                self.assertEqual(self.decrypt_block(data)[4:8], b"1cva")
            elif about.get("playend"):
                break
            else:
                reader.feed(2 if about["iskey"] else 3, data)
        self.assertEqual(len([unit for unit in reader.units if unit[0] != 0x81]), 30)

        self.client.send(86, request, Encryption.AES, destination=BOATHOUSE_ADDRESS)
        refusal = self.client.receive()
        self.assertEqual((refusal.command, refusal.source, refusal.sequence), (86, 0xFFFFFFFF, 3))

    def test_who_goes_leaves_no_pictures_to_others(self) -> None:
        async def ask() -> list[int]:
            past = Past()
            await past.show("Nursery", NURSERY, self.now, 1)
            gone = asyncio.create_task(past.show("Nursery", NURSERY, self.now, 15))
            await asyncio.sleep(0.01)
            gone.cancel()
            units = await past.show("Driveway", DRIVEWAY, self.now, 1)
            past.end()
            return [unit.kind for unit in units if unit.kind != AUDIO]

        self.assertEqual(asyncio.run(ask()), [KEY_FRAME])


if __name__ == "__main__":
    unittest.main()
