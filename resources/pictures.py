#!/usr/bin/env python3
"""Makes the pictures that images.txt lists:  pictures.py FOLDER

FOLDER receives a resource script for each program, editor-pictures.rc and recorder-pictures.rc, and beside them
a folder with the files that it names.
"""
import os
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

HERE = Path(__file__).parent
THEME = Path("/usr/share/icons/breeze")
STROKES = "#232629"  # of every drawing that can be recoloured
COLOURS = {"dark": STROKES, "light": "#eff0f1", "hot": "#7cc0ff"}
ICON_SIZES = 16, 20, 24, 32, 40, 48, 64, 256
CURSOR_SIZES = 32, 48, 64


def run(*command, given=None):
    done = subprocess.run([str(word) for word in command], input=given, capture_output=True)
    if done.returncode:
        sys.exit(f"{command[0]}: {done.stderr.decode()}")
    return done.stdout


class Drawing:
    def __init__(self, name, colour):
        self.path = (THEME / name if "/" in name else HERE / name).with_suffix(".svg")
        if not self.path.exists():
            sys.exit(f"images.txt: there is no picture {self.path}")
        svg = self.path.read_text()
        self.grid = int(re.search(r'viewBox="0 0 (\d+)', svg)[1])
        self.svg = None
        if colour in COLOURS:
            if STROKES not in svg:
                sys.exit(f"images.txt: {name} has colours of its own")
            self.svg = svg.replace(STROKES, COLOURS[colour]).encode()

    def png(self, width, height, scale=1):
        # A drawing that nearly has the size keeps the pixels that it was drawn for, with more or less room around.
        drawn = self.grid if abs(self.grid - width) <= 2 else width
        source = [] if self.svg else [self.path]
        png = run("rsvg-convert", "--keep-aspect-ratio", "--width", drawn * scale, *source, given=self.svg)
        return run("convert", "png:-", "-background", "none", "-gravity", "center",
                   "-extent", f"{width * scale}x{height * scale}", "-strip", "png32:-", given=png)


def write_icon(path, pictures):
    parts = []
    for number, picture in enumerate(pictures):
        parts.append(path.with_suffix(f".{number}.png"))
        parts[-1].write_bytes(picture)
    run("convert", *parts, f"ico:{path}")
    for part in parts:
        part.unlink()


def write_cursor(path, drawing, spot):
    # A light rim keeps it visible on any picture.
    rim = "( +clone -channel A -morphology Dilate Disk:1.5 +channel -fill white -colorize 100 ) +swap -composite"
    write_icon(path, [run("convert", "png:-", *rim.split(), "png32:-", given=drawing.png(size, size))
                      for size in CURSOR_SIZES])
    data = bytearray(path.read_bytes())
    data[2] = 2  # a cursor has the hot spot where an icon has planes and depth
    for number, size in enumerate(CURSOR_SIZES):
        place = 6 + 16 * number + 4
        data[place:place + 4] = b"".join((value * size // 32).to_bytes(2, "little") for value in spot)
    path.write_bytes(data)


def make(folder, line):
    """Writes one picture and returns its line of the resource script."""
    name, kind, size, source, colour = line.split()
    drawing = Drawing(source, colour)
    path = folder / f"{name.lower()}.{dict(png='png', icon='ico', cursor='cur')[kind]}"
    if kind == "icon":
        write_icon(path, [drawing.png(size, size) for size in ICON_SIZES])
    elif kind == "cursor":
        write_cursor(path, drawing, [int(value) for value in size.split(",")])
    else:
        width, _, height = size.partition("x")
        path.write_bytes(drawing.png(int(width), int(height or width), scale=2))
    return f'{name} {kind.upper()} "resources/{folder.name}/{path.name}"\n'


def main(target):
    programs = {}
    for line in (HERE / "images.txt").read_text().splitlines():
        if line.startswith("["):
            lines = programs[line.strip("[]")] = []
        elif line and not line.startswith("#"):
            lines.append(line)
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        for program, lines in programs.items():
            folder = target / program
            folder.mkdir(parents=True, exist_ok=True)
            script = "".join(pool.map(lambda line: make(folder, line), lines))
            (target / f"{program}-pictures.rc").write_text(script)


main(Path(sys.argv[1]))
