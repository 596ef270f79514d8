"""Sends the recordings that a camera keeps itself to other devices of the account."""

import asyncio
import json
from collections.abc import Callable

from account import Record
from recording import SECONDS, Recording

COMMAND = 93
START, STOP, END, FRAMES, HEADER, PICTURE, SEND_HEADER, SEND_PICTURE, KEEP_ALIVE = range(1, 10)
# A viewer who no longer says that he is there has gone.
PATIENCE_SECONDS = 10.0
PIECE_SIZE = 16 * 1024


class Sender:
    def __init__(self, find: Callable[[str], Recording | None], send: Callable[[int, bytes], None]) -> None:
        """`send` gets the address id of the device, and the message for it."""
        self._find = find
        self._send = send
        # By the address id of the device and the file's name.
        self._tasks: dict[tuple[int, str], asyncio.Task] = {}
        self._heard: dict[int, float] = {}

    def take(self, address_id: int, request: Record) -> None:
        command, name = request["command"], request["fileName"]
        self._heard[address_id] = asyncio.get_running_loop().time()
        recording = self._find(name)
        if command == KEEP_ALIVE:
            return
        if command in (START, STOP) and (task := self._tasks.pop((address_id, name), None)):
            task.cancel()
        if command == STOP or not recording:
            self._reply(address_id, {"command": END, "fileName": name})
        elif command == START:
            play = self._play(address_id, name, recording, request["offset"], request["fastSec"])
            self._tasks[address_id, name] = asyncio.create_task(play)
        elif command == SEND_HEADER:
            self._tasks[address_id, ""] = asyncio.create_task(self._show_header(address_id, name, recording))
        elif command == SEND_PICTURE:
            picture = self._show_picture(address_id, name, recording, request["offset"])
            self._tasks[address_id, "picture"] = asyncio.create_task(picture)

    def _reply(self, address_id: int, about: Record, data: bytes = b"") -> None:
        text = json.dumps(about).encode()
        self._send(address_id, bytes([len(text)]) + text + data)

    async def _show_header(self, address_id: int, name: str, recording: Recording) -> None:
        self._reply(address_id, {"command": HEADER, "fileName": name}, await recording.header())

    async def _show_picture(self, address_id: int, name: str, recording: Recording, second: int) -> None:
        picture = await recording.key_frame(min(second, SECONDS - 1))
        self._reply(address_id, {"command": PICTURE, "fileName": name, "iskey": True}, picture)

    async def _play(self, address_id: int, name: str, recording: Recording, first: int, step: int) -> None:
        await self._show_header(address_id, name, recording)
        about = {"command": FRAMES, "fileName": name}
        for second in range(first, SECONDS, step or 1):
            if asyncio.get_running_loop().time() - self._heard[address_id] > PATIENCE_SECONDS:
                return
            if step:
                self._reply(address_id, {**about, "iskey": True}, await recording.key_frame(second))
                continue
            key_frame, run = await recording.second(second)
            self._reply(address_id, {**about, "iskey": True}, key_frame)
            for start in range(0, len(run), PIECE_SIZE):
                self._reply(address_id, {**about, "iskey": False}, run[start : start + PIECE_SIZE])
        self._reply(address_id, {**about, "iskey": False, "playend": 1})
