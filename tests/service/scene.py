"""What the demonstration cameras see: a balloon over hills, in colours of each camera's own, its name and a dial whose
hand tells the second of the minute."""

import colorsys
import math
import time

import cairo

from units import FILM_SECONDS, HEIGHT, WIDTH

_FULL_TURN = 2 * math.pi
_DIAL = (WIDTH - 110, 110, 70)  # centre and radius
# The moment of a marked picture, for programs: a stripe along the lower edge with a cell for each bit of the seconds
# since 1970, the highest first; white is 1.
_CELLS, _CELL_HEIGHT = 32, 16


class Scene:
    def __init__(self, name: str, number: int, is_recorded: bool = False, is_marked: bool = False) -> None:
        """Neighbouring numbers give colours that lie far apart. Recorded pictures tell people when they were taken,
        marked ones programs."""
        self._is_recorded = is_recorded
        self._is_marked = is_marked
        self._hue = number * 0.382 % 1
        self._backdrop = self._paint_backdrop(name)
        self._surface = cairo.ImageSurface(cairo.FORMAT_RGB24, WIDTH, HEIGHT)

    def draw(self, moment: float) -> bytes:
        """At `moment`, in seconds; 4 bytes a pixel: blue, green, red and one that means nothing."""
        context = cairo.Context(self._surface)
        context.set_source_surface(self._backdrop)
        context.paint()
        turn = moment / FILM_SECONDS % 1 * _FULL_TURN
        for start, height, size in ((0.3, 150, 46), (2.4, 90, 34), (4.6, 215, 28)):
            self._draw_cloud(context, (start + turn) % _FULL_TURN / _FULL_TURN, height, size)
        self._draw_balloon(context, WIDTH * (0.45 + 0.3 * math.sin(turn)), 270 + 50 * math.sin(3 * turn))
        self._draw_dial(context, turn)
        if self._is_recorded:
            self._draw_moment(context, int(moment))
        if self._is_marked:
            self._draw_mark(context, int(moment))
        self._surface.flush()
        return bytes(self._surface.get_data())

    def _colour(self, turn: float, saturation: float, value: float) -> tuple[float, float, float]:
        return colorsys.hsv_to_rgb((self._hue + turn) % 1, saturation, value)

    def _paint_backdrop(self, name: str) -> cairo.ImageSurface:
        surface = cairo.ImageSurface(cairo.FORMAT_RGB24, WIDTH, HEIGHT)
        context = cairo.Context(surface)
        sky = cairo.LinearGradient(0, 0, 0, HEIGHT * 0.75)
        sky.add_color_stop_rgb(0, *self._colour(0, 0.55, 0.75))
        sky.add_color_stop_rgb(1, *self._colour(0.08, 0.15, 1))
        context.set_source(sky)
        context.paint()

        for layer in range(4):
            context.move_to(0, HEIGHT)
            for x in range(0, WIDTH + 1, 8):
                wave = math.sin(x / (310 - 45 * layer) + 2.1 * layer + self._hue * 9)
                context.line_to(x, HEIGHT * (0.6 + 0.1 * layer) + (46 - 7 * layer) * wave)
            context.line_to(WIDTH, HEIGHT)
            context.set_source_rgb(*self._colour(0.03 * layer, 0.3 + 0.1 * layer, 0.72 - 0.14 * layer))
            context.fill()

        context.select_font_face("sans-serif", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
        context.set_font_size(44)
        context.set_source_rgb(1, 1, 1)
        context.move_to(48, HEIGHT - 48)
        context.show_text(name)
        return surface

    def _draw_dial(self, context: cairo.Context, angle: float) -> None:
        x, y, radius = _DIAL
        context.set_source_rgba(1, 1, 1, 0.9)
        context.arc(x, y, radius, 0, _FULL_TURN)
        context.fill()
        context.set_source_rgb(0.2, 0.24, 0.3)
        for mark in range(12):
            direction = mark / 12 * _FULL_TURN
            context.set_line_width(3 if mark % 3 else 7)
            context.move_to(x + radius * 0.78 * math.sin(direction), y - radius * 0.78 * math.cos(direction))
            context.line_to(x + radius * 0.92 * math.sin(direction), y - radius * 0.92 * math.cos(direction))
            context.stroke()
        context.set_source_rgb(0.85, 0.2, 0.15)
        context.set_line_width(5)
        context.set_line_cap(cairo.LINE_CAP_ROUND)
        context.move_to(x - radius * 0.2 * math.sin(angle), y + radius * 0.2 * math.cos(angle))
        context.line_to(x + radius * 0.72 * math.sin(angle), y - radius * 0.72 * math.cos(angle))
        context.stroke()
        context.arc(x, y, 7, 0, _FULL_TURN)
        context.fill()

    @staticmethod
    def _draw_moment(context: cairo.Context, second: int) -> None:
        context.select_font_face("sans-serif", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
        context.set_font_size(44)
        context.set_source_rgb(1, 1, 1)
        text = time.strftime("%a %d %b  %H:%M:%S", time.localtime(second))
        context.move_to(WIDTH - 48 - context.text_extents(text).width, HEIGHT - 48)
        context.show_text(text)

    @staticmethod
    def _draw_mark(context: cairo.Context, second: int) -> None:
        width = WIDTH / _CELLS
        for cell in range(_CELLS):
            context.set_source_rgb(*[second >> (_CELLS - 1 - cell) & 1] * 3)
            context.rectangle(cell * width, HEIGHT - _CELL_HEIGHT, width, _CELL_HEIGHT)
            context.fill()

    def _draw_cloud(self, context: cairo.Context, way: float, y: float, size: float) -> None:
        """From beyond the left edge to beyond the right one."""
        x = way * (WIDTH + 8 * size) - 4 * size
        context.set_source_rgb(*self._colour(0.05, 0.07, 1))
        for dx, dy, radius in ((-1.3, 0.2, 0.7), (-0.4, -0.2, 1), (0.6, 0, 0.85), (1.4, 0.3, 0.6)):
            context.arc(x + dx * size, y + dy * size, radius * size, 0, _FULL_TURN)
            context.fill()

    def _draw_balloon(self, context: cairo.Context, x: float, y: float) -> None:
        for width, turn in ((1, 0.5), (0.62, 0.58), (0.22, 0.5)):  # stripes, the widest first
            context.save()
            context.translate(x, y)
            context.scale(width, 1)
            context.move_to(-18, 112)
            context.curve_to(-40, 70, -80, 50, -80, 0)
            context.arc(0, 0, 80, math.pi, 0)
            context.curve_to(80, 50, 40, 70, 18, 112)
            context.restore()
            context.set_source_rgb(*self._colour(turn, 0.75, 0.95))
            context.fill()
        context.set_source_rgb(0.35, 0.24, 0.16)
        context.set_line_width(2)
        for side in (-1, 1):
            context.move_to(x + side * 16, y + 112)
            context.line_to(x + side * 13, y + 138)
            context.stroke()
        context.rectangle(x - 15, y + 136, 30, 22)
        context.fill()
