#!/usr/bin/env python3
"""Creates a map's walk grid, which says where actors can walk: tools/walk_grid.py SCENE GRID.bytes

SCENE is the map's .scene file; its templates are found from the folder above "Scene". The scene needs an object "Ground"
with a GroundCollider that has a size, a HeightCollider (hills), a MeshCollider or a BoxCollider. The grid begins at the
origin and reaches to the far corner of this ground, with cells of one unit. A cell is blocked when a box collider on the
layer "wall" touches it, at any height. Objects that are switched off, and triggers, block nothing.

The grid file has 12 unused bytes, the number of cells along x and z (16 bits each), the size of a cell (a float), and
a byte for each cell, row by row along x: 0 when the cell is free, 1 when it is blocked.
"""
import itertools
import json
import math
import re
import struct
import sys
from pathlib import Path

WALL = ("wall", 7)  # the layer's name and number
TOUCH = 0.001  # a wall that reaches less far into a cell doesn't block it


def read(file):
    text = file.read_text(encoding="utf-8-sig")
    return json.loads(re.sub(r"^\s*//.*", "", text, flags=re.MULTILINE))  # without the lines that are comments


def build(entry, resources):
    """Returns an object of a scene, or a component, with all that its templates define."""
    template = entry.get("template")
    old = build(read(resources / f"{template}.sceneobject"), resources) if template else {}
    return change(old, entry, resources)


def change(old, entry, resources):
    """Entries change the template's child of the same name and component of the same class, and add others."""
    new = {**old, **entry, "fields": {**old.get("fields", {}), **entry.get("fields", {})}}
    for key, name in ("children", "name"), ("components", "class"):
        inherited = {part.get(name): i for i, part in reversed(list(enumerate(old.get(key, []))))}
        new[key] = list(old.get(key, []))
        for part in entry.get(key, []):
            i = inherited.get(part.get(name))
            if i is None:
                new[key].append(build(part, resources))
            else:
                new[key][i] = change(new[key][i], part, resources)
    return new


def place(point, node):
    """Returns where the parent has a point of the object."""
    x, y, z = (a * b for a, b in zip(point, node.get("scale", (1, 1, 1))))
    pitch, yaw, roll = map(math.radians, node.get("rot", (0, 0, 0)))
    x, y = x * math.cos(roll) - y * math.sin(roll), x * math.sin(roll) + y * math.cos(roll)
    y, z = y * math.cos(pitch) - z * math.sin(pitch), y * math.sin(pitch) + z * math.cos(pitch)
    x, z = x * math.cos(yaw) + z * math.sin(yaw), z * math.cos(yaw) - x * math.sin(yaw)
    return [a + b for a, b in zip((x, y, z), node.get("pos", (0, 0, 0)))]


def corners_of_model(file):
    """Returns corners around each object of an artist's .glb file. The game's x axis points the other way."""
    data = file.read_bytes()
    model = json.loads(data[20:20 + struct.unpack_from("<I", data, 12)[0]])
    found = []

    def visit(number, parents):
        node = model["nodes"][number]
        if "matrix" in node:
            sys.exit(f"{file}: export its objects with their place, rotation and scale instead of a matrix")
        for piece in model["meshes"][node["mesh"]]["primitives"] if "mesh" in node else []:
            numbers = model["accessors"][piece["attributes"]["POSITION"]]
            for point in itertools.product(*zip(numbers["min"], numbers["max"])):
                for above in (node, *parents):
                    point = [a * b for a, b in zip(point, above.get("scale", (1, 1, 1)))]
                    point = rotate(point, above.get("rotation", (0, 0, 0, 1)))
                    point = [a + b for a, b in zip(point, above.get("translation", (0, 0, 0)))]
                found.append([-point[0], *point[1:]])
        for child in node.get("children", []):
            visit(child, (node, *parents))

    for root in model["scenes"][model.get("scene", 0)]["nodes"]:
        visit(root, ())
    return found


def rotate(point, quaternion):
    x, y, z, w = quaternion
    cross = lambda a, b: (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])
    around = cross((x, y, z), point)
    return [p + 2 * (w * a + b) for p, a, b in zip(point, around, cross((x, y, z), around))]


def corners(part, resources):
    """Returns the corners of a collider; none when it is endless, and none for other components."""
    kind, fields = part["class"], part.get("fields", {})
    if kind == "MeshCollider":
        mesh = fields["mesh"]
        if "asset" not in mesh:
            return mesh["vertices"]
        return corners_of_model(resources / f"{read(resources / (mesh['asset'] + '.asset'))['file']}.glb")
    if kind == "HeightCollider":  # its heights begin at the object
        columns, cell = fields["columns"], fields.get("cell", 1)
        sides = (0, (columns - 1) * cell), (0,), (0, (len(fields["heights"]) // columns - 1) * cell)
    elif kind == "GroundCollider" and all(fields.get("size", [0])):
        sides = [(-length / 2, length / 2) for length in (fields["size"][0], 0, fields["size"][1])]
    elif kind == "BoxCollider":
        size, center = fields.get("size", (1, 1, 1)), fields.get("center", (0, 0, 0))
        sides = [(c - length / 2, c + length / 2) for c, length in zip(center, size)]
    else:
        return []
    return list(itertools.product(*sides))


def seen_from_above(part, nodes, resources=None):
    """Returns a collider's corners as (x, z). `nodes` are its object and the objects above that."""
    points = corners(part, resources)
    for node in nodes:
        points = [place(point, node) for point in points]
    return [(x, z) for x, _, z in points]


def walls(node, parents=()):
    """Yields the corners of each wall as (x, z). Corners 1, 2 and 4 are the neighbours of corner 0."""
    if not node.get("active", True):
        return
    nodes = (node, *parents)
    for part in node.get("components", []):
        fields = part.get("fields", {})
        if (part["class"] != "BoxCollider" or node.get("layer") not in WALL or not part.get("enabled", True)
                or fields.get("isTrigger")):
            continue
        yield seen_from_above(part, nodes)
    for child in node.get("children", []):
        yield from walls(child, nodes)


def touches(wall, x, z):
    """Whether a wall reaches into the cell at x, z. Otherwise a line parallel to a side of one of them is between."""
    cell = [(x, z), (x + 1, z), (x, z + 1), (x + 1, z + 1)]
    for side_x, side_z in [(1, 0), (0, 1)] + [(wall[i][0] - wall[0][0], wall[i][1] - wall[0][1]) for i in (1, 2, 4)]:
        length = math.hypot(side_x, side_z)
        if length < TOUCH:  # this side of the box is upright
            continue
        across = lambda point: (point[1] * side_x - point[0] * side_z) / length
        own, other = [across(point) for point in wall], [across(point) for point in cell]
        if max(own) < min(other) + TOUCH or max(other) < min(own) + TOUCH:
            return False
    return True


def main(scene_file, grid_file):
    scene_file = Path(scene_file).resolve()
    resources = next(folder.parent for folder in scene_file.parents if folder.name == "Scene")
    scene = build(read(scene_file), resources)
    ground = [point for node in scene["children"] if node.get("name") == "Ground"
              for part in node.get("components", []) for point in seen_from_above(part, [node], resources)]
    if not ground:
        sys.exit('The scene needs a "Ground" with a collider that has a size: see the head of tools/walk_grid.py')
    width, depth = (math.ceil(max(side) - TOUCH) for side in zip(*ground))
    cells = bytearray(width * depth)
    for wall in walls(scene):
        left, right, front, back = (f(point[i] for point in wall) for i in (0, 1) for f in (min, max))
        for z in range(max(math.floor(front), 0), min(math.ceil(back), depth)):
            for x in range(max(math.floor(left), 0), min(math.ceil(right), width)):
                cells[z * width + x] |= touches(wall, x, z)
    with open(grid_file, "wb") as out:
        out.write(bytes(12) + struct.pack("<hhf", width, depth, 1) + cells)


main(*sys.argv[1:]) if len(sys.argv) == 3 else sys.exit(__doc__)
