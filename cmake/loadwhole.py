"""Marks programs and libraries so that Windows loads them completely when they start from a stick or a server.
Otherwise, it reads their code when it is first needed, and a program ends without a word if its disk is away then."""
import struct
import sys

LOAD_WHOLE = 0x0400 | 0x0800  # from a removable disk, and over a network
for path in sys.argv[1:]:
    with open(path, 'r+b') as file:
        file.seek(0x3C)
        header = struct.unpack('<I', file.read(4))[0]
        file.seek(header + 22)
        flags = struct.unpack('<H', file.read(2))[0]
        file.seek(header + 22)
        file.write(struct.pack('<H', flags | LOAD_WHOLE))
        file.seek(header + 88)
        file.write(bytes(4))  # no checksum, because the old one is wrong now
