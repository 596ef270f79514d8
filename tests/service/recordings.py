"""What a camera has recorded in the last week, and what happened before it: the same each time it is asked for."""

import functools
import heapq
import math
import random
import time
from collections.abc import Iterator
from dataclasses import dataclass

from account import Record
from recording import SECONDS, Past, Recording
from stream import STREAM_KEY

MINUTE, HOUR, DAY = 60, 3600, 86400
KEPT = 7 * DAY
# The storage is a little late in removing what has expired.
LISTED = KEPT + HOUR

IP_CAMERA = 0
OFFLINE, ONLINE = "camera offline", "camera online"


@dataclass
class Event:
    time: int
    name: str


@dataclass
class Upload:
    """A recording that a client made, with times in milliseconds since 1970."""

    start: int
    end: int
    data: bytes
    # In the S3-compatible store; empty for one that lies elsewhere.
    key: str = ""

    @property
    def size(self) -> int:
        return len(self.data)

    async def read(self, begin: int, end: int) -> bytes:
        return self.data[begin:end]


class Recordings:
    def __init__(self, past: Past, record: Record, server_key: bytes, is_always: bool, is_offline: bool) -> None:
        """One that doesn't record always does when something moves or sounds."""
        self._past = past
        self._record = record
        self._server_key = server_key
        self._is_always = is_always
        self._played_since = time.time()
        self._offline_since = int(time.time()) - 5 * HOUR if is_offline else None
        # What clients made of it, and when they did: from then on nothing else is recorded, until it goes on.
        self._uploads: dict[int, Upload] = {}
        self._client_events: list[Event] = []
        self._client_times: list[tuple[float, float]] = []
        # No two cameras begin their files at the same second.
        self._phase = record["id"] * 7 % SECONDS

    def leave_to_client(self, since: float | None = None) -> None:
        self._client_times.append((time.time() if since is None else since, math.inf))

    def go_on(self) -> None:
        since, _ = self._client_times.pop()
        self._client_times.append((since, time.time()))

    def note(self, event: str, moment: int | None = None) -> None:
        self._client_events.append(Event(int(time.time()) if moment is None else moment, event))

    def add(self, upload: Upload) -> None:
        self._uploads[upload.start] = upload

    def files(self, start: int, end: int) -> Iterator[tuple[int, int]]:
        """When they begin and end, in milliseconds since 1970, the oldest first."""
        uploads = ((upload.start, upload.end) for upload in self._uploads.values() if start <= upload.start <= end)
        made = ((second * 1000, (second + SECONDS) * 1000) for second in self._made(start / 1000, end / 1000))
        return heapq.merge(sorted(uploads), made)

    def _made(self, start: float, end: float) -> Iterator[int]:
        now = time.time()
        begin = int(max(start, now - LISTED))
        for second in range(begin + (self._phase - begin) % SECONDS, int(min(end, now - SECONDS)) + 1, SECONDS):
            if self._is_recorded(second):
                yield second

    def name(self, start: int) -> str:
        upload = self._uploads.get(start)
        return upload.key if upload and upload.key else f"{self._record['id']}_{start}.fm"

    def find_upload(self, key: str) -> Upload | None:
        return next((upload for upload in self._uploads.values() if upload.key == key), None)

    def file(self, start: int) -> Upload | Recording:
        return self._uploads.get(start) or self._made_file(start // 1000)

    @functools.lru_cache(maxsize=4)  # who plays them comes back for more of each
    def _made_file(self, start: int) -> Recording:
        key = self._server_key if self._record["type"] == IP_CAMERA else bytes.fromhex(STREAM_KEY)
        return Recording(self._past, self._record["name"], self._record["id"], start, self._server_key, key)

    def events(self, start: float, end: float, names: list[str]) -> list[Event]:
        """The newest first. All of them without names."""
        start, end = max(start, time.time() - LISTED), min(end, time.time())
        events = [event for hour in range(int(start) // HOUR, int(end) // HOUR + 1) for event in self._noticed(hour)]
        for day in range(int(start) // DAY - 1, int(end) // DAY + 1):
            begin, finish = self._absence(day)
            events += [Event(begin, OFFLINE), Event(finish, ONLINE)] if begin else []
        if self._offline_since:
            events = [event for event in events if event.time < self._offline_since]
            events.append(Event(self._offline_since, OFFLINE))
        events = [event for event in events if not self._is_left_to_client(event.time, event.time)]
        events += self._client_events
        wanted = [event for event in events if start <= event.time <= end and event.name in (names or [event.name])]
        return sorted(wanted, key=lambda event: -event.time)

    def _is_recorded(self, start: int) -> bool:
        end = start + SECONDS
        if (self._offline_since and end > self._offline_since) or self._is_left_to_client(start, end):
            return False
        if any(begin < end and finish > start for begin, finish in map(self._absence, (start // DAY - 1, start // DAY))):
            return False
        hours = range((start - MINUTE) // HOUR, end // HOUR + 1)
        return self._is_always or any(
            start - MINUTE <= event.time < end for hour in hours for event in self._noticed(hour)
        )

    def _is_left_to_client(self, start: float, end: float) -> bool:
        return any(begin < end and finish > start for begin, finish in self._client_times)

    @functools.cache
    def _absence(self, day: int) -> tuple[int, int]:
        """The camera has lost its network on some days, but not lately: who looks at it now finds what it should record."""
        chance = random.Random(f"{self._record['id']} away {day}")
        if chance.random() < 0.6:
            return 0, 0
        begin = day * DAY + chance.randrange(DAY)
        end = begin + chance.randrange(4 * MINUTE, 50 * MINUTE)
        return (begin, end) if end < self._played_since - 3 * HOUR else (0, 0)

    @functools.cache
    def _noticed(self, hour: int) -> list[Event]:
        chance = random.Random(f"{self._record['id']} {hour}")
        is_night = not 6 <= time.localtime(hour * HOUR).tm_hour < 23
        names = ["sound"] if self._record["id"] % 11 == 0 else ["motion", "motion", "sound"]
        events = [
            Event(hour * HOUR + chance.randrange(HOUR), chance.choice(names))
            for _ in range(chance.randrange(2 if is_night else 12))
        ]
        return [event for event in events if not self._is_away(event.time)]

    def _is_away(self, second: int) -> bool:
        return any(begin <= second <= end for begin, end in map(self._absence, (second // DAY - 1, second // DAY)))
