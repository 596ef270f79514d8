"""An IP camera in the local network. It is a program of its own, which ends with this one."""

import asyncio
import json
import subprocess
import sys
from pathlib import Path

from account import Record


class IpCamera:
    def __init__(self, record: Record) -> None:
        self._record = record

    async def listen(self, host: str) -> None:
        """Returns when it can be reached, or has told on the standard error why it can't."""
        command = [sys.executable, "-B", str(Path(__file__).parent / "rtsp_camera.py"), host]
        self._program = subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)
        self._tell(json.dumps(self._record))
        await asyncio.to_thread(self._program.stdout.readline)

    async def behave(self, manner: str) -> None:
        """Returns when it does so."""
        self._tell(manner)
        await asyncio.to_thread(self._program.stdout.readline)

    def end_connections(self) -> None:
        pass  # it can't be switched off

    def _tell(self, line: str) -> None:
        self._program.stdin.write(line + "\n")
        self._program.stdin.flush()
