#!/usr/bin/env python3
"""Creates a map's walk grid, which says where actors can walk: python3 tools/walk_grid.py SCENE GRID.bytes

SCENE is the map's .scene file. The grid begins at the origin and covers the object "Ground" with cells of one
unit. A cell is blocked when a box collider on the layer "wall" touches it.

The grid file has 12 unused bytes, the number of cells along x and z (16 bits each), the size of a cell (a float), and
a byte for each cell, row by row along x: 0 when the cell is free, 1 when it is blocked.
"""
import json
import struct
import sys


def boxes(node):
    for part in node.get("components", []):
        if part["class"] == "BoxCollider" and node.get("layer") == "wall":
            x, _, z = node["pos"]
            width, _, depth = part["fields"]["size"]
            yield x - width / 2, z - depth / 2, x + width / 2, z + depth / 2
    for child in node.get("children", []):
        yield from boxes(child)


def main(scene_file, grid_file):
    scene = json.load(open(scene_file, encoding="utf-8-sig"))
    ground = next(node for node in scene["children"] if node["name"] == "Ground")
    width, depth = map(int, ground["components"][0]["fields"]["size"])
    walls = list(boxes(scene))
    cells = bytes(
        any(left < x + 1 and x < right and front < z + 1 and z < back for left, front, right, back in walls)
        for z in range(depth)
        for x in range(width)
    )
    with open(grid_file, "wb") as out:
        out.write(bytes(12) + struct.pack("<hhf", width, depth, 1) + cells)


main(*sys.argv[1:])
