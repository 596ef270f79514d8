"""The drawings that artwork.tsv names. Each gives the inside of an SVG of the picture's size, in pixels."""

import math
import re
from pathlib import Path

COLOURS = {
    "accent": "#2f6feb",
    "focus": "#8ab2ff",
    "alert": "#ff5a5f",  # a glyph on the dark interface
    "danger": "#d92d3a",  # a surface under a white glyph
    "answer": "#1c8a4b",  # the same for taking a call
    "white": "#ffffff",
    # surfaces of the dark interface, from far to near
    "menu": "#222c39",
    "panel": "#1b232e",
    "field": "#151b24",
    "raised": "#2c3745",
    "edge": "#66758a",
    "divider": "#465364",
    "track": "#76859a",
    # the pop-ups are white
    "pressed": "#d7e3fc",
    "hairline": "#d5dce5",
    "slate": "#5d6b7c",
    "none": "none",
}
CORNER = 12  # of panels; a nine-slice picture keeps its outer thirds, 16 pixels of the smallest

_folders = [Path(__file__).parent / "glyphs"]


def use_icon_set(folder):
    _folders.append(Path(folder))


def rectangle(x, y, width, height, fill, radius=0, stroke="none", stroke_width=0):
    return (f'<rect x="{x}" y="{y}" width="{width}" height="{height}" rx="{radius}" fill="{fill}" '
            f'stroke="{stroke}" stroke-width="{stroke_width}"/>')


def circle(x, y, radius, fill="none", stroke="none", stroke_width=0):
    return f'<circle cx="{x}" cy="{y}" r="{radius}" fill="{fill}" stroke="{stroke}" stroke-width="{stroke_width}"/>'


def line(points, colour, width):
    return (f'<polyline points="{points}" fill="none" stroke="{colour}" stroke-width="{width}" '
            'stroke-linecap="round" stroke-linejoin="round"/>')


def arc(x, y, radius, degrees, colour, width):
    """Clockwise from the top."""
    end = math.radians(degrees)
    return (f'<path d="M{x} {y - radius}A{radius} {radius} 0 {int(degrees > 180)} 1 '
            f'{x + radius * math.sin(end):.2f} {y - radius * math.cos(end):.2f}" fill="none" '
            f'stroke="{colour}" stroke-width="{width}" stroke-linecap="round"/>')


def glyph(name, x, y, scale, colour, weight=None, style="outline"):
    """Glyphs stand on a grid of 24 units, with their lines on whole ones: whole scales and even weights stay crisp."""
    files = [folder / name for folder in (_folders[0], *(folder / style for folder in _folders[1:]))]
    source = next(file for file in (file.with_name(name + ".svg") for file in files) if file.exists()).read_text()
    body = re.search(r"<svg[^>]*>(.*)</svg>", source, re.DOTALL).group(1)
    look = (f'fill="none" stroke="{colour}" stroke-width="{(weight or 2 * scale) / scale}" '
            'stroke-linecap="round" stroke-linejoin="round"' if style == "outline" else f'fill="{colour}"')
    accent = f'<style>.accent{{stroke:{COLOURS["accent"]};fill:{COLOURS["accent"]}}}</style>' if "accent" in body else ""
    return f'{accent}<g transform="translate({x - 12 * scale} {y - 12 * scale}) scale({scale})" {look}>{body}</g>'


# Signs

def icon(width, height, name, colour="white", scale=2, weight=None):
    return glyph(name, width / 2, height / 2, int(scale), COLOURS[colour], weight and int(weight))


def chevron(width, height, direction):
    return line(f"4,4 {width - 4},{height / 2} 4,{height - 4}", COLOURS["white"], 4)


def asterisk(width, height):
    x, y, reach = width / 2, height / 2, width / 2 - 2
    ends = [(reach * math.sin(math.radians(turn)), reach * math.cos(math.radians(turn))) for turn in (0, 60, 120)]
    return "".join(line(f"{x - dx:.2f},{y - dy:.2f} {x + dx:.2f},{y + dy:.2f}", COLOURS["alert"], 3) for dx, dy in ends)


def record_sign(width, height):
    return circle(24, 24, 18, "none", COLOURS["alert"], 4) + circle(24, 24, 10, COLOURS["alert"])


def record_button(width, height, sign):
    inside = circle(24, 24, 11, COLOURS["alert"]) if sign == "dot" else rectangle(15, 15, 18, 18, COLOURS["alert"], 3)
    return circle(24, 24, 18, "none", COLOURS["white"], 4) + inside


# Marks and switches. The chosen look is drawn over the other one and hides it, so it reaches one pixel further.

def check_box(width, height, state, ring="white"):
    if state == "empty":
        return rectangle(6, 6, 28, 28, "none", 6, COLOURS[ring], 4)
    if state == "blocked":
        return rectangle(3, 3, 34, 34, COLOURS["hairline"], 9) + line("13,20 27,20", COLOURS["slate"], 4)
    return rectangle(3, 3, 34, 34, COLOURS["accent"], 9) + line("12,20 18,26 28,15", COLOURS["white"], 4)


def option_mark(width, height, state, ring="white"):
    if state == "open":
        return circle(20, 20, 15, "none", COLOURS[ring], 4)
    return circle(20, 20, 18, COLOURS["accent"]) + line("12,20 18,26 28,15", COLOURS["white"], 4)


def switch_track(width, height):
    return rectangle(0, 0, width, height, COLOURS["track"], height / 2)


def switch(width, height, state):
    track, knob = ("accent", width - 26) if state == "on" else ("track", 26)
    return rectangle(6, 12, width - 12, 40, COLOURS[track], 20) + circle(knob, 32, 16, COLOURS["white"])


def dot(width, height, colour="white", radius=None):
    return circle(width / 2, height / 2, float(radius or width / 2), COLOURS[colour])


def ring(width, height, colour):
    return circle(width / 2, height / 2, width / 2 - 3, "none", COLOURS[colour], 4)


def thumb(width, height):
    return circle(20, 20, 18, COLOURS["white"]) + circle(20, 20, 8, COLOURS["accent"])


# Panels and pages

def plain(width, height, colour):
    return rectangle(0, 0, width, height, COLOURS[colour])


def panel(width, height, colour, line="none"):
    if line == "none":
        return rectangle(0, 0, width, height, COLOURS[colour], CORNER)
    return rectangle(1, 1, width - 2, height - 2, COLOURS[colour], CORNER - 1, COLOURS[line], 2)


def focus_ring(width, height):
    """Two lines: one of them stands out from every surface."""
    return (rectangle(2, 2, width - 4, height - 4, "none", CORNER - 2, COLOURS["focus"], 4)
            + rectangle(5, 5, width - 10, height - 10, "none", CORNER - 5, COLOURS["panel"], 2))


def shade(width, height):
    """Lightens dark surfaces, and darkens white ones."""
    return f'<g opacity="0.35">{rectangle(0, 0, width, height, COLOURS["track"], CORNER)}</g>'


def paper(width, height, fill="white"):
    """White surfaces of pop-ups: square, for they stand flush above one another."""
    return plain(width, height, fill) + rectangle(0, height - 2, width, 2, COLOURS["hairline"])


def card(width, height):
    """What a pop-up lies on, with a soft shadow around it."""
    sheet = f'<rect x="24" y="24" width="{width - 48}" height="{height - 48}" rx="16"'
    return ('<filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="7"/></filter>'
            f'{sheet} fill-opacity="0.5" filter="url(#soft)"/>{sheet} fill="#fff"/>')


def backdrop(width, height):
    return ('<linearGradient id="dusk" x2="0" y2="1"><stop stop-color="#1a222d"/>'
            '<stop offset="1" stop-color="#0e1319"/></linearGradient>' + rectangle(0, 0, width, height, "url(#dusk)"))


def picture_frame(width, height, name, scale=2):
    return plain(width, height, "panel") + icon(width, height, name, "track", scale)


def tile(width, height, name, fill="raised"):
    return rectangle(0, 0, width, height, COLOURS[fill], 20) + icon(width, height, name, scale=3)


# Round pictures

def round_button(width, height, name, fill="raised"):
    return circle(width / 2, height / 2, 36, COLOURS[fill]) + icon(width, height, name)


def provider(width, height, name):
    return (circle(50, 50, 48, COLOURS["raised"], COLOURS["edge"], 2)
            + glyph(name, 50, 50, 2.5, COLOURS["white"], style="filled"))


def emblem(width, height, name, colour="white", fill="panel", line="accent"):
    return (circle(150, 150, 146, COLOURS[fill], COLOURS[line], 8)
            + glyph(name, 150, 145, 8, COLOURS[colour], 12))


def hang_up(width, height):
    """Drawn much smaller, without mipmaps: soft edges keep it smooth there."""
    return ('<filter id="soft"><feGaussianBlur stdDeviation="1.2"/></filter><g filter="url(#soft)">'
            + circle(150, 150, 146, COLOURS["danger"])
            + f'<g transform="rotate(135 150 150)">{glyph("phone", 150, 150, 7, COLOURS["white"], style="filled")}</g></g>')


def spinner(width, height):
    return circle(40, 40, 30, "none", COLOURS["edge"], 8) + arc(40, 40, 30, 100, COLOURS["white"], 8)


def waiting_disc(width, height):
    return circle(150, 150, 112, COLOURS["raised"]) + circle(150, 150, 138, "none", COLOURS["raised"], 12)


def waiting_arc(width, height):
    return arc(150, 150, 138, 270, COLOURS["accent"], 12)


def circle_mask(width, height):
    return f'<path fill-rule="evenodd" d="M0 0h{width}v{height}h-{width}z M0 150a150 150 0 0 0 300 0a150 150 0 0 0 -300 0z"/>'


def logo(width, height):
    """A shield over a wave, and the name."""
    shield = "M52 14c12 10 25 14 40 14c5 34 -6 64 -40 78c-34 -14 -45 -44 -40 -78c15 0 28 -4 40 -14z"
    return (f'<path d="{shield}" fill="{COLOURS["accent"]}"/>'
            f'<path d="M28 66c8 -10 16 -10 24 0s16 10 24 0" fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round"/>'
            '<text x="110" y="84" font-family="Inter Display" font-weight="600" font-size="74" fill="#fff">Brindlemar</text>')
