"""Shows what cameras saw and heard in the seconds that it is asked for: python3 past.py

Each line on the standard input is a JSON array: a camera's name and number, a second since 1970, how many pictures
of it are wanted, and whether they are marked with their moment. The answer is their units with the sound between them,
and one of kind 0. The first picture is a key frame; times count from the second's beginning.
"""

import functools
import json
import sys

from encoder import Gst, Scene, draw, picture_pipeline, sound_pipeline
from film import units
from units import AUDIO, FILM_SECONDS, FRAMES_PER_SECOND, KEY_FRAME, VIDEO, Unit

END = Unit(0, 0, b"")

scene = functools.cache(functools.partial(Scene, is_recorded=True))


@functools.cache
def sound(number: int) -> list[Unit]:
    """Of any minute: they all sound the same."""
    elements = Gst.parse_launch(sound_pipeline(number, "appsink name=sound sync=false max-buffers=8"))
    elements.set_state(Gst.State.PLAYING)
    heard = list(units(elements.get_by_name("sound"), AUDIO))
    elements.set_state(Gst.State.NULL)
    return heard


class Eye:
    """Encodes the pictures of all cameras."""

    def __init__(self) -> None:
        elements = Gst.parse_launch(picture_pipeline("appsink name=picture sync=false async=false"))
        elements.set_state(Gst.State.PLAYING)
        self._source, self._sink = elements.get_by_name("scene"), elements.get_by_name("picture")
        self._elements = elements
        self._frame = 0

    def see(self, scene: Scene, second: int, pictures: int) -> list[Unit]:
        structure = Gst.Structure.new_from_string("GstForceKeyUnit, all-headers=true")
        self._source.send_event(Gst.Event.new_custom(Gst.EventType.CUSTOM_DOWNSTREAM, structure))
        seen = []
        for frame in range(pictures):
            draw(scene, self._source, self._frame, second + frame / FRAMES_PER_SECOND)
            self._frame += 1
            data = self._sink.emit("pull-sample").get_buffer()
            kind = VIDEO if frame else KEY_FRAME
            seen.append(Unit(kind, frame * 1000 // FRAMES_PER_SECOND, data.extract_dup(0, data.get_size())))
        return seen


def main() -> None:
    eye = Eye()
    for line in sys.stdin:
        name, number, second, pictures, is_marked = json.loads(line)
        begin = second % FILM_SECONDS * 1000
        end = begin + pictures * 1000 // FRAMES_PER_SECOND
        heard = [Unit(AUDIO, unit.time - begin, unit.data) for unit in sound(number) if begin <= unit.time < end]
        seen = eye.see(scene(name, number, is_marked=is_marked), second, pictures)
        for unit in (*sorted(seen + heard, key=lambda unit: unit.time), END):
            sys.stdout.buffer.write(unit.pack())
        sys.stdout.buffer.flush()


if __name__ == "__main__":
    main()
