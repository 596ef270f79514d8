"""Writes what a camera sees and hears in one minute to the standard output.

A line on the standard input, [name, number, start], says which camera and when. The film comes in units, at the reader's
pace.
"""

import json
import signal
import sys
from collections.abc import Iterator

from encoder import Gst, Scene, pipeline, show
from units import AUDIO, FILM_SECONDS, KEY_FRAME, VIDEO, Unit

SINK = "appsink name={} sync=false max-buffers=8"


def units(sink: Gst.Element, usual_kind: int) -> Iterator[Unit]:
    """Until the minute is full."""
    while sample := sink.emit("pull-sample"):
        data = sample.get_buffer()
        time = sample.get_segment().to_running_time(Gst.Format.TIME, data.pts) // Gst.MSECOND
        end = time + data.duration // Gst.MSECOND
        if end > FILM_SECONDS * 1000:
            return
        is_key_frame = usual_kind == VIDEO and not data.has_flags(Gst.BufferFlags.DELTA_UNIT)
        yield Unit(KEY_FRAME if is_key_frame else usual_kind, time, data.extract_dup(0, data.get_size()))


def main(name: str, number: int, start: int) -> None:
    elements = Gst.parse_launch(pipeline(number, SINK.format("picture"), SINK.format("sound")))
    show(Scene(name, number), elements, float(start))
    elements.set_state(Gst.State.PLAYING)
    sound = units(elements.get_by_name("sound"), AUDIO)
    heard = next(sound)
    for seen in units(elements.get_by_name("picture"), VIDEO):
        while heard and heard.time < seen.time:
            sys.stdout.buffer.write(heard.pack())
            heard = next(sound, None)
        sys.stdout.buffer.write(seen.pack())
        sys.stdout.buffer.flush()
    elements.set_state(Gst.State.NULL)


if __name__ == "__main__":
    signal.signal(signal.SIGPIPE, signal.SIG_DFL)  # the reader may go at any time
    if order := sys.stdin.readline():
        main(*json.loads(order))
