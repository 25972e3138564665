#!/usr/bin/env python3
"""makecursor.py SVG CURSOR X Y SIZE ...: draws a mouse cursor in several sizes. The hot spot is for 32 pixels."""
import struct
import subprocess
import sys

source, target, *numbers = sys.argv[1:]
hot_x, hot_y, *sizes = map(int, numbers)
images = []
for size in sizes:
    png = subprocess.run(["rsvg-convert", "-w", str(size), "-h", str(size), source], check=True, capture_output=True)
    raw = subprocess.run(["convert", "png:-", "-depth", "8", "bgra:-"], input=png.stdout, check=True, capture_output=True)
    rows = [raw.stdout[i : i + size * 4] for i in range(0, size * size * 4, size * 4)]
    # A bitmap that starts with its lowest row, and an empty mask, because the picture has an alpha channel.
    header = struct.pack("<IiiHHIIiiII", 40, size, 2 * size, 1, 32, 0, 0, 0, 0, 0, 0)
    images.append(header + b"".join(reversed(rows)) + bytes((size + 31) // 32 * 4 * size))

directory, position = struct.pack("<HHH", 0, 2, len(sizes)), 6 + 16 * len(sizes)
for size, image in zip(sizes, images):
    directory += struct.pack("<BBBBHHII", size, size, 0, 0, hot_x * size // 32, hot_y * size // 32, len(image), position)
    position += len(image)
with open(target, "wb") as file:
    file.write(directory + b"".join(images))
