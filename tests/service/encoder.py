"""What a camera sees and hears, encoded by GStreamer. For programs of their own: it takes its time to load, and frames
are drawn on its threads."""

import sys

try:
    import gi

    gi.require_version("Gst", "1.0")
    from gi.repository import Gst

    from scene import Scene

    Gst.init(None)
    if missing := [name for name in ("appsrc", "x264enc", "avenc_aac") if not Gst.ElementFactory.find(name)]:
        raise ImportError(f"it lacks {', '.join(missing)}")
except (ImportError, ValueError) as error:
    sys.exit(f"service: without GStreamer the cameras have no picture; tools/install-packages gets it. {error}")

from units import FRAMES_PER_SECOND, HEIGHT, SAMPLES_PER_SECOND, WIDTH

# A key frame each second, and every frame in one piece.
_PICTURE = (
    f"appsrc name=scene format=time"
    f" caps=video/x-raw,format=BGRx,width={WIDTH},height={HEIGHT},framerate={FRAMES_PER_SECOND}/1"
    f" ! videoconvert ! video/x-raw,format=I420"
    f" ! x264enc speed-preset=superfast tune=zerolatency threads=1 sliced-threads=false aud=false pass=qual"
    f" quantizer=23 key-int-max={FRAMES_PER_SECOND} ! video/x-h264,profile=high,stream-format=byte-stream"
)
_SOUND = (
    "audiotestsrc wave=ticks apply-tick-ramp=true volume=0.4 freq={pitch} sine-periods-per-tick={periods}"
    f" ! audio/x-raw,rate={SAMPLES_PER_SECOND},channels=1 ! avenc_aac bitrate=24000"
)
_PENTATONIC = (0, 2, 4, 7, 9)


def pipeline(number: int, picture_sink: str, sound_sink: str) -> str:
    return f"{picture_pipeline(picture_sink)} {sound_pipeline(number, sound_sink)}"


def picture_pipeline(sink: str) -> str:
    return f"{_PICTURE} ! {sink}"


def sound_pipeline(number: int, sink: str) -> str:
    """Each second sounds a short tone of the camera's own."""
    pitch = 440 * 2 ** (_PENTATONIC[number % 5] / 12)
    return f"{_SOUND.format(pitch=pitch, periods=int(pitch / 6))} ! {sink}"


def draw(scene: Scene, source: Gst.Element, frame: int, moment: float) -> None:
    """Gives the pipeline its frame with this number: the scene at `moment`."""
    picture = Gst.Buffer.new_wrapped(scene.draw(moment))
    picture.pts = frame * Gst.SECOND // FRAMES_PER_SECOND
    picture.duration = Gst.SECOND // FRAMES_PER_SECOND
    source.emit("push-buffer", picture)


def show(scene: Scene, elements: Gst.Bin, start: float) -> None:
    """Feeds the pipeline with the scene as it is from `start` on, in seconds, as fast as it takes it."""
    frame = 0

    def draw_next(source: Gst.Element, _: int) -> None:
        nonlocal frame
        draw(scene, source, frame, start + frame / FRAMES_PER_SECOND)
        frame += 1

    elements.get_by_name("scene").connect("need-data", draw_next)
