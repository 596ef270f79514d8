"""The storage from which clients fetch recordings, in parts, by HTTP."""

import asyncio
import re
from collections.abc import Callable
from urllib.parse import unquote_plus

from recording import Recording
from recordings import Upload

MANNERS = ("usual", "whole", "busy", "cut", "silent")
_PART = re.compile(r"^range: *bytes=(\d+)-(\d+)\r$", re.IGNORECASE | re.MULTILINE)


class Storage:
    def __init__(self, log: Callable[..., None], find: Callable[[str], Upload | Recording | None]) -> None:
        """`find` gives the recording with a file name."""
        self._log = log
        self._find = find
        # By a part of the file's name, with the number of requests that they are for; the newest last.
        self._manners: list[tuple[str, str, list[int]]] = []

    async def listen(self, host: str) -> str:
        """On a free port; gives the address with it."""
        self._server = await asyncio.start_server(self._serve, host, 0)
        return f"{host}:{self._server.sockets[0].getsockname()[1]}"

    def behave(self, manner: str, name: str, times: int) -> None:
        """When files are asked for that have `name` in theirs."""
        if manner not in MANNERS:
            raise ValueError(f"unknown manner {manner!r}")
        self._manners.append((manner, name, [times]))

    def _take_manner(self, file_name: str) -> str:
        for manner, name, left in reversed(self._manners):
            if name in file_name and left[0] > 0:
                left[0] -= 1
                return manner
        return "usual"

    async def _serve(self, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        """Until the client goes: it comes back for part after part."""
        try:
            while True:
                request = (await reader.readuntil(b"\r\n\r\n")).decode()
                # As in S3, a bare "+" stands for a blank.
                name = unquote_plus(request.split(" ", 2)[1].removeprefix("/"))
                part = _PART.search(request)
                recording = self._find(name)
                end = recording.size - 1 if recording else 0
                first, last = (int(part[1]), min(int(part[2]), end)) if part else (0, end)
                manner = self._take_manner(name)
                self._log("download", name=name, first=first, last=last, manner=manner)
                if manner == "silent":
                    await reader.read()
                elif not await self._answer(writer, recording, manner, first, last):
                    break
        except (ValueError, IndexError, ConnectionError, asyncio.IncompleteReadError, asyncio.LimitOverrunError):
            pass  # a client may change its mind
        finally:
            writer.close()

    async def _answer(
        self, writer: asyncio.StreamWriter, recording: Upload | Recording | None, manner: str, first: int, last: int
    ) -> bool:
        """Whether the connection goes on."""
        if manner == "whole":
            first, last = 0, last - first
        body = b""
        if manner == "busy":
            status = "503 Service Unavailable"
        elif not recording:
            status = "404 Not Found"
        elif first > last:
            status = "416 Range Not Satisfiable"
        elif body := await recording.read(first, last + 1):
            status = "200 OK" if manner == "whole" else "206 Partial Content"
        else:
            status = "500 Internal Server Error"  # without GStreamer
        fields = [f"HTTP/1.1 {status}", f"Content-Length: {len(body)}", "Connection: keep-alive"]
        if body:
            fields.append(f"Content-Range: bytes {first}-{last}/{recording.size}")
        if manner == "cut":
            body = body[: len(body) // 2]
        writer.write("\r\n".join([*fields, "", ""]).encode() + body)
        await writer.drain()
        return manner != "cut"
