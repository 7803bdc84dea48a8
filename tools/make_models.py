#!/usr/bin/env python3
"""Makes the models of the fairground's pottery, as an artist's tool would export them: tools/make_models.py

It also makes pictures for effects. All files go into resources/. Lengths are in metres. For a viewer in front of a
model, x points right, y up, and z towards the viewer.
"""
import json
import math
import random
import struct
import zlib
from pathlib import Path

RESOURCES = Path(__file__).resolve().parent.parent / "resources"
POTTERY = RESOURCES / "Scene/Fair/Pottery"


# ---- vectors


def add(a, b):
    return tuple(x + y for x, y in zip(a, b))


def sub(a, b):
    return tuple(x - y for x, y in zip(a, b))


def times(a, factor):
    return tuple(x * factor for x in a)


def dot(a, b):
    return sum(x * y for x, y in zip(a, b))


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def unit(a):
    length = math.sqrt(dot(a, a))
    return times(a, 1 / length) if length > 1e-9 else (0.0, 1.0, 0.0)


def mix(a, b, share):
    share = min(max(share, 0), 1)
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def turn(axis, degrees):
    """Returns a quaternion."""
    half = math.radians(degrees) / 2
    return (*times(axis, math.sin(half)), math.cos(half))


def color(text):
    return tuple(int(text[i:i + 2], 16) for i in (1, 3, 5))


# ---- pictures


class Noise:
    """Soft random values from 0 to 1 that repeat after `cells`."""

    def __init__(self, seed, cells):
        self.cells, chance = cells, random.Random(seed)
        self.values = [[chance.random() for _ in range(cells)] for _ in range(cells)]

    def at(self, u, v):
        x, y = u * self.cells, v * self.cells
        column, row = math.floor(x), math.floor(y)
        right, down = (share * share * (3 - 2 * share) for share in (x - column, y - row))
        value = lambda i, k: self.values[(row + k) % self.cells][(column + i) % self.cells]
        upper = value(0, 0) * (1 - right) + value(1, 0) * right
        lower = value(0, 1) * (1 - right) + value(1, 1) * right
        return upper * (1 - down) + lower * down


class Picture:
    def __init__(self, width, height, background=(255, 255, 255, 0)):
        self.width, self.height = width, height
        self.pixels = [background] * (width * height)

    def fill(self, area, paint):
        """`paint(u, v)` returns the colour of a point; u points right and v down, both from 0 to 1 within the area."""
        left, top, width, height = area
        for y in range(height):
            for x in range(width):
                found = paint((x + 0.5) / width, (y + 0.5) / height)
                self.pixels[(top + y) * self.width + left + x] = tuple(
                    min(max(round(value), 0), 255) for value in (*found, 255)[:4])

    def png(self):
        rows = b"".join(b"\0" + b"".join(struct.pack("4B", *pixel) for pixel in
                                         self.pixels[y * self.width:(y + 1) * self.width]) for y in range(self.height))
        chunk = lambda kind, data: struct.pack(">I", len(data)) + kind + data + struct.pack(
            ">I", zlib.crc32(kind + data))
        return (b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", self.width, self.height, 8, 6, 0, 0, 0)) +
                chunk(b"IDAT", zlib.compress(rows, 9)) + chunk(b"IEND", b""))


def near(u, v, place, size):
    """Returns 1 in the middle of an ellipse, 0 at its edge, and less outside."""
    return 1 - math.hypot((u - place[0]) / size[0], (v - place[1]) / size[1])


def soft(value, width=0.15):
    """Turns `near` into how much of the ellipse covers the point."""
    return min(max(value / width, 0), 1)


# ---- .glb files


def ring(centre, across, deep, direction=(0, 1, 0), sides=12):
    """Returns the points of an ellipse round `direction`, from the back over the viewer's left side."""
    side = unit(sub((1, 0, 0), times(direction, direction[0])))
    front = cross(side, direction)
    angles = [2 * math.pi * i / sides for i in range(sides + 1)]
    return [add(centre, add(times(side, -across * math.sin(a)), times(front, -deep * math.cos(a)))) for a in angles]


class Surface:
    """Triangles with the same material."""

    def __init__(self, material):
        self.material = material
        self.places, self.normals, self.uv, self.bones, self.corners = [], [], [], [], []

    def sheet(self, rows, area=(0, 0, 1, 1), bones=0, centres=None):
        """Adds a smooth surface through rows of points. It shows its front to a viewer who sees the rows from top to
        bottom and their points from left to right, or who looks at the `centres` of the rows from outside. `area`: the
        left, upper, right and lower edge in the picture. `bones`: the number of a bone, or one for each row."""
        key = lambda point: tuple(round(value, 4) for value in point)
        first, columns, normals = len(self.places), len(rows[0]), {}
        middle = times([sum(values) for values in zip(*centres)], 1 / len(centres)) if centres else None
        for y in range(len(rows) - 1):
            for x in range(columns - 1):
                a, b, c, d = corners = rows[y][x], rows[y][x + 1], rows[y + 1][x], rows[y + 1][x + 1]
                normal = cross(sub(d, a), sub(b, c))
                isBack = False
                if centres:
                    behind = mix(times(add(centres[y], centres[y + 1]), 0.5), middle, 0.3)
                    isBack = dot(normal, sub(times(add(add(a, b), add(c, d)), 0.25), behind)) < 0
                for point in {key(corner) for corner in corners}:
                    normals[point] = add(normals.get(point, (0, 0, 0)), times(normal, -1 if isBack else 1))
                for triangle in (0, 2, 1), (1, 2, 3):
                    if len({key(corners[i]) for i in triangle}) == 3:
                        numbers = [first + (y + i // 2) * columns + x + i % 2 for i in triangle]
                        self.corners += numbers[::-1] if isBack else numbers
        for y, row in enumerate(rows):
            for x, point in enumerate(row):
                self.places.append(point)
                self.normals.append(unit(normals.get(key(point), (0, 1, 0))))
                self.uv.append((area[0] + (area[2] - area[0]) * x / (columns - 1),
                                area[1] + (area[3] - area[1]) * y / (len(rows) - 1)))
                self.bones.append(bones if isinstance(bones, int) else bones[y])

    def tube(self, rings, area=(0, 0, 1, 1), bones=0, sides=12):
        """`rings`: (centre, half of the width, half of the depth, direction) from the upper end to the lower one."""
        self.sheet([ring(*values, sides=sides) for values in rings], area, bones, [values[0] for values in rings])

    def ball(self, centre, size, area=(0, 0, 1, 1), bone=0, sides=10):
        angles = [math.pi * i / (sides // 2) for i in range(sides // 2 + 1)]
        self.tube([(add(centre, (0, size[1] * math.cos(a), 0)), size[0] * math.sin(a), size[2] * math.sin(a))
                   for a in angles], area, bone, sides)

    def box(self, centre, size, area=(0, 0, 1, 1), bone=0):
        x, y, z = times(size, 0.5)
        faces = [((-x, y, z), (2 * x, 0, 0), (0, -2 * y, 0)), ((x, y, -z), (-2 * x, 0, 0), (0, -2 * y, 0)),
                 ((x, y, z), (0, 0, -2 * z), (0, -2 * y, 0)), ((-x, y, -z), (0, 0, 2 * z), (0, -2 * y, 0)),
                 ((-x, y, -z), (2 * x, 0, 0), (0, 0, 2 * z)), ((-x, -y, z), (2 * x, 0, 0), (0, 0, -2 * z))]
        for corner, right, down in faces:
            a = add(centre, corner)
            self.sheet([[a, add(a, right)], [add(a, down), add(a, add(right, down))]], area, bone)


class Model:
    def __init__(self):
        self.data = b""
        self.json = {"asset": {"version": "2.0", "generator": "tools/make_models.py"}, "scene": 0, "nodes": [],
                     "scenes": [{"nodes": []}], "meshes": [], "materials": [], "accessors": [], "bufferViews": []}

    def store(self, data):
        self.data += b"\0" * (-len(self.data) % 4)
        self.json["bufferViews"].append({"buffer": 0, "byteOffset": len(self.data), "byteLength": len(data)})
        self.data += data
        return len(self.json["bufferViews"]) - 1

    def numbers(self, values, letter="f", kind=5126):
        rows = [value if isinstance(value, (tuple, list)) else (value,) for value in values]
        flat = [number for row in rows for number in row]
        types = {1: "SCALAR", 2: "VEC2", 3: "VEC3", 4: "VEC4", 16: "MAT4"}
        accessor = {"bufferView": self.store(struct.pack(f"<{len(flat)}{letter}", *flat)), "componentType": kind,
                    "count": len(rows), "type": types[len(rows[0])]}
        if letter == "f":
            accessor.update(min=[min(column) for column in zip(*rows)], max=[max(column) for column in zip(*rows)])
        self.json["accessors"].append(accessor)
        return len(self.json["accessors"]) - 1

    def material(self, name, picture=None, light=(1, 1, 1, 1), **more):
        base = {"baseColorFactor": light, "metallicFactor": 0, "roughnessFactor": 1}
        if picture:
            self.json.setdefault("images", []).append(
                {"name": name, "mimeType": "image/png", "bufferView": self.store(picture.png())})
            self.json.setdefault("textures", []).append({"source": len(self.json["images"]) - 1})
            base["baseColorTexture"] = {"index": len(self.json["textures"]) - 1}
        self.json["materials"].append({"name": name, "pbrMetallicRoughness": base, **more})
        return len(self.json["materials"]) - 1

    def node(self, name, above=None, **values):
        self.json["nodes"].append({"name": name, **values})
        number = len(self.json["nodes"]) - 1
        scene = self.json["scenes"][0]["nodes"]
        (scene if above is None else self.json["nodes"][above].setdefault("children", [])).append(number)
        return number

    def mesh(self, surfaces, hasBones=False):
        pieces = []
        for surface in surfaces:
            lists = {"POSITION": self.numbers(surface.places), "NORMAL": self.numbers(surface.normals),
                     "TEXCOORD_0": self.numbers(surface.uv)}
            if hasBones:
                lists["JOINTS_0"] = self.numbers([(bone, 0, 0, 0) for bone in surface.bones], "B", 5121)
                lists["WEIGHTS_0"] = self.numbers([(1.0, 0.0, 0.0, 0.0)] * len(surface.bones))
            pieces.append({"attributes": lists, "indices": self.numbers(surface.corners, "H", 5123),
                           "material": surface.material})
        self.json["meshes"].append({"primitives": pieces})
        return len(self.json["meshes"]) - 1

    def animation(self, name, seconds, tracks):
        """`tracks`: node → list of quaternions, evenly spread over the time."""
        animation = {"name": name, "channels": [], "samplers": []}
        for node, turns in tracks.items():
            animation["channels"].append(
                {"sampler": len(animation["samplers"]), "target": {"node": node, "path": "rotation"}})
            times_ = self.numbers([seconds * i / (len(turns) - 1) for i in range(len(turns))])
            animation["samplers"].append({"input": times_, "output": self.numbers(turns)})
        self.json.setdefault("animations", []).append(animation)

    def save(self, file):
        self.json["buffers"] = [{"byteLength": len(self.data)}]
        text = json.dumps(self.json, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        data = self.data + b"\0" * (-len(self.data) % 4)
        file.parent.mkdir(parents=True, exist_ok=True)
        chunks = struct.pack("<I4s", len(text), b"JSON") + text + struct.pack("<I4s", len(data), b"BIN\0") + data
        file.write_bytes(struct.pack("<4sII", b"glTF", 2, 12 + len(chunks)) + chunks)
        corners = sum(self.json["accessors"][piece["indices"]]["count"] for mesh in self.json["meshes"]
                      for piece in mesh["primitives"])
        print(f"{file.relative_to(RESOURCES)}: {corners // 3} triangles, {file.stat().st_size // 1024} KB")


# ---- the potter

POTTER_PICTURE = 512
TUNIC, HEAD, SLEEVE = (0, 0, 256, 256), (256, 0, 256, 192), (256, 192, 128, 128)
TROUSERS, SKIN, HAIR = (384, 192, 128, 128), (256, 320, 64, 64), (320, 320, 128, 64)
SHOE, BAND, APRON = (448, 320, 64, 64), (256, 384, 256, 32), (0, 256, 192, 192)


def part(area):
    """Returns the place in the potter's picture, without the pixels at the edge: they mix with those beside them."""
    left, top, width, height = area
    return tuple(value / POTTER_PICTURE for value in (left + 2, top + 2, left + width - 2, top + height - 2))


def paint_potter():
    picture, grain, folds = Picture(POTTER_PICTURE, POTTER_PICTURE), Noise(1, 64), Noise(2, 8)
    indigo, navy, linen, skin = color("#31599c"), color("#203a6b"), color("#efe6d2"), color("#eebf95")

    def cloth(base, u, v, depth=0.16):
        shade = 1 - depth * (folds.at(u, v * 0.3) - 0.3) + 0.08 * (grain.at(u, v) - 0.5)
        return times(base, shade)

    def tunic(u, v):
        x = u - 0.5  # the middle of the chest
        found = cloth(indigo, u, v)
        collar = abs(x) < 0.13 and v < 0.5
        edge = x - (0.11 - v * 0.36) if x > -0.12 else 1  # the left side lies over the right one
        other = x + (0.11 - v * 0.36)
        if collar:
            found = mix(found, times(skin, 0.94), min(-edge, other) * 150)
            band = max(0.022 - abs(edge), 0.022 - abs(other) if v < 0.3 else 0)
            found = mix(found, cloth(linen, u, v), band * 150)
        if 0.52 < v < 0.6:  # a belt
            found = times(cloth(color("#b5443a"), u, v), 0.86 if v < 0.53 or v > 0.59 else 1)
        if v > 0.95:
            found = cloth(linen, u, v)
        return times(found, 1 - 0.25 * max(v - 0.9, 0) * 10 * (v < 0.95))

    def head(u, v):
        x = u - 0.5
        found = mix(skin, color("#dd9f78"), 0.5 * soft(near(abs(x), v, (0.105, 0.62), (0.05, 0.08)), 0.9))  # cheeks
        found = mix(found, color("#c98a66"), 0.55 * soft(near(abs(x), v, (0, 0.6), (0.02, 0.05)), 0.8))
        hairline = 0.33 + 0.03 * math.sin(u * 60) * 0.4 + (0.34 if abs(x) > 0.19 else 0) * min((abs(x) - 0.19) * 14, 1)
        dark = color("#33262a")
        found = mix(found, color("#f7f4ee"), soft(near(abs(x), v, (0.07, 0.5), (0.036, 0.052)), 0.2))
        found = mix(found, color("#3a2418"), soft(near(abs(x), v, (0.068, 0.505), (0.024, 0.048)), 0.2))
        found = mix(found, (255, 255, 255), soft(near(x, v, (0.074 if x > 0 else -0.06, 0.488), (0.006, 0.01)), 0.4))
        found = mix(found, dark, soft(near(abs(x), v - abs(abs(x) - 0.07) * 0.35, (0.07, 0.415), (0.046, 0.016)), 0.4))
        found = mix(found, dark, soft(near(abs(x), v + abs(x) * -0.5, (0.03, 0.645), (0.034, 0.016)), 0.4))  # moustache
        found = mix(found, color("#a4524a"), soft(near(x, v, (0, 0.7), (0.03, 0.011)), 0.4))
        found = mix(found, dark, soft(near(x, v, (0, 0.79), (0.026, 0.04)), 0.5))
        return mix(found, times(dark, 0.9 + 0.5 * grain.at(u * 2, 0.1)), (hairline - v) * 40)

    picture.fill(TUNIC, tunic)
    picture.fill(HEAD, head)
    picture.fill(SLEEVE, lambda u, v: cloth(linen if v > 0.9 else indigo, u, v, 0.22))
    picture.fill(TROUSERS, lambda u, v: cloth(linen if v > 0.84 else color("#6b5a4c"), u, v, 0.25))
    picture.fill(SKIN, lambda u, v: skin)
    picture.fill(HAIR, lambda u, v: times(color("#33262a"), 0.85 + 0.6 * grain.at(u * 1.5, 0.1)))
    picture.fill(SHOE, lambda u, v: cloth(color("#2c2b33"), u, v))
    picture.fill(BAND, lambda u, v: cloth(linen if (u * 24 + v) % 1 > 0.3 else indigo, u, v))
    picture.fill(APRON, lambda u, v: cloth(color("#8f7350"), u, v) if not 0.04 < u < 0.96 or v > 0.97 else mix(
        cloth(color("#c9b08a"), u, v, 0.3), color("#a97f5c"), 1.6 * (folds.at(u, v) - 0.55)))
    return picture


BONES = [  # the name, the bone above, and the joint. The sample's motions for people turn parts with these names
    ("Hips", None, (0, 0.86, 0)), ("Chest", "Hips", (0, 0.96, 0)), ("Head", "Chest", (0, 1.38, 0)),
    ("ArmRight", "Chest", (-0.27, 1.29, 0)), ("ForearmRight", "ArmRight", (-0.33, 1.04, 0.02)),
    ("HandRight", "ForearmRight", (-0.395, 1.095, 0.26)),
    ("ArmLeft", "Chest", (0.27, 1.29, 0)), ("ForearmLeft", "ArmLeft", (0.33, 1.04, 0.02)),
    ("HandLeft", "ForearmLeft", (0.395, 1.095, 0.26)),
    ("LegRight", "Hips", (-0.11, 0.84, 0)), ("ShinRight", "LegRight", (-0.11, 0.43, 0)),
    ("LegLeft", "Hips", (0.11, 0.84, 0)), ("ShinLeft", "LegLeft", (0.11, 0.43, 0))]


def make_potter():
    model = Model()
    body = Surface(model.material("potter", paint_potter()))
    bone = {name: i for i, (name, _, _) in enumerate(BONES)}
    chest, hips, head = bone["Chest"], bone["Hips"], bone["Head"]

    tunic = [(1.405, 0.075, 0.07), (1.375, 0.13, 0.09), (1.33, 0.215, 0.12), (1.23, 0.222, 0.15), (1.1, 0.195, 0.14),
             (0.99, 0.175, 0.132), (0.9, 0.195, 0.15), (0.74, 0.225, 0.175), (0.6, 0.245, 0.19), (0.61, 0.01, 0.01)]
    body.tube([((0, y, 0), x, z) for y, x, z in tunic], part(TUNIC), [chest] * 6 + [hips] * 4, 16)
    apron = [[(x, y, math.sqrt(max(1 - (x / (w + 0.01)) ** 2, 0)) * d + 0.012) for x in
              [s * half for s in (-1, -0.6, -0.2, 0.2, 0.6, 1)]]
             for y, w, d, half in ((1.2, 0.222, 0.152, 0.1), (1.0, 0.178, 0.134, 0.14), (0.9, 0.197, 0.152, 0.16),
                                   (0.74, 0.227, 0.177, 0.175), (0.58, 0.252, 0.196, 0.18))]
    body.sheet(apron, part(APRON), [chest, chest, hips, hips, hips])

    body.tube([((0, 1.46, 0), 0.06, 0.06), ((0, 1.37, 0), 0.066, 0.064)], part(SKIN), head, 8)
    skull = [(0, 0.02), (0.04, 0.5), (0.14, 0.82), (0.3, 0.99), (0.48, 1), (0.64, 0.95), (0.8, 0.77), (0.92, 0.5),
             (1, 0.02)]
    body.tube([((0, 1.755 - 0.345 * down, 0.012), 0.15 * wide, 0.16 * wide) for down, wide in skull], part(HEAD),
              head, 16)
    body.ball((0, 1.545, 0.178), (0.02, 0.03, 0.024), part(SKIN), head, 6)
    for x in -0.152, 0.152:
        body.ball((x, 1.56, 0), (0.018, 0.04, 0.028), part(SKIN), head, 6)
    cap = [(1.79, 0.02, 0), (1.77, 0.085, 0), (1.7, 0.153, -0.004), (1.655, 0.166, -0.008)]
    body.tube([((0, y, z), x, x * 1.04) for y, x, z in cap], part(HAIR), head, 14)
    body.ball((0, 1.83, -0.03), (0.055, 0.055, 0.055), part(HAIR), head, 8)
    body.tube([((0, 1.68, -0.005), 0.165, 0.172), ((0, 1.635, -0.005), 0.168, 0.176)], part(BAND), head, 14)

    for side, name in (-1, "Right"), (1, "Left"):
        arm, forearm, hand = (bone[limb + name] for limb in ("Arm", "Forearm", "Hand"))
        down, bend, ahead = (-side * 0.2, 0.97, -0.05), unit((0, 0.7, -0.7)), unit((-side * 0.2, -0.1, -1))
        sleeve = [((side * 0.17, 1.335, 0), 0.02, 0.04, down), ((side * 0.235, 1.3, 0), 0.066, 0.084, down),
                  ((side * 0.295, 1.18, 0.005), 0.07, 0.08, down), ((side * 0.325, 1.07, 0.025), 0.068, 0.08, bend),
                  ((side * 0.35, 1.055, 0.12), 0.072, 0.08, ahead), ((side * 0.378, 1.075, 0.215), 0.082, 0.095, ahead),
                  ((side * 0.37, 1.075, 0.19), 0.03, 0.03, ahead)]
        body.tube(sleeve, part(SLEEVE), [arm, arm, arm, forearm, forearm, forearm, forearm], 10)
        palm = [((side * 0.375, 1.08, 0.18), 0.03, 0.03, ahead), ((side * 0.388, 1.09, 0.245), 0.034, 0.036, ahead),
                ((side * 0.396, 1.095, 0.29), 0.032, 0.05, ahead), ((side * 0.4, 1.095, 0.345), 0.026, 0.044, ahead),
                ((side * 0.4, 1.095, 0.365), 0.004, 0.01, ahead)]
        body.tube(palm, part(SKIN), [forearm, hand, hand, hand, hand], 8)
        thigh, shin = bone["Leg" + name], bone["Shin" + name]
        leg = [(0.8, 0.08, 0.09), (0.62, 0.1, 0.115), (0.46, 0.09, 0.1), (0.38, 0.088, 0.1), (0.2, 0.085, 0.095),
               (0.12, 0.052, 0.055), (0.07, 0.05, 0.055)]
        body.tube([((side * 0.11, y, 0), x, z) for y, x, z in leg], part(TROUSERS), [thigh] * 3 + [shin] * 4, 10)
        shoe = [((side * 0.11, 0.06, -0.085), 0.01, 0.01), ((side * 0.11, 0.06, -0.07), 0.05, 0.05),
                ((side * 0.112, 0.055, 0.04), 0.06, 0.055), ((side * 0.116, 0.045, 0.13), 0.054, 0.042),
                ((side * 0.116, 0.04, 0.175), 0.01, 0.01)]
        body.tube([(*values, (0, 0, -1)) for values in shoe], part(SHOE), shin, 10)

    armature, joints, places = model.node("Potter"), {}, {None: (0, 0, 0)}
    for name, above, place in BONES:
        joints[name] = model.node(name, joints.get(above, armature), translation=sub(place, places[above]))
        places[name] = place
    for name, holder, place in (("E_back", "Chest", (0, 1.2, -0.2)), ("E_Spine", "Chest", (0, 1.2, 0)),
                                ("E_Righthand", "HandRight", (-0.4, 1.1, 0.32)),
                                ("DM_R_Hand", "HandRight", (-0.4, 1.1, 0.32)),
                                ("DM_L_Hand", "HandLeft", (0.4, 1.1, 0.32))):
        model.node(name, joints[holder], translation=sub(place, places[holder]))
    binding = lambda place: (1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, *times(place, -1), 1)
    model.json["skins"] = [{"joints": list(joints.values()),
                            "inverseBindMatrices": model.numbers([binding(place) for _, _, place in BONES])}]
    model.node("Body", armature, mesh=model.mesh([body], hasBones=True), skin=0)

    def swing(axis, *degrees):
        return [turn(axis, value) for value in degrees]
    ahead, round_, aside = (1, 0, 0), (0, 1, 0), (0, 0, 1)
    model.animation("Work", 3, {
        joints["Chest"]: swing(ahead, 16, 19, 22, 18, 16), joints["Head"]: swing(ahead, 10, 8, 6, 9, 10),
        joints["ArmRight"]: swing(ahead, -18, -26, -34, -24, -18),
        joints["ArmLeft"]: swing(ahead, -18, -26, -34, -24, -18),
        joints["ForearmRight"]: swing(round_, 40, 44, 38, 42, 40),
        joints["ForearmLeft"]: swing(round_, -40, -44, -38, -42, -40),
        joints["Hips"]: swing(aside, 0, 1.5, 0, -1.5, 0)})
    model.save(POTTERY / "potter.glb")


# ---- the pottery


def paint_rows(base, gap, columns, rows, seed, isRoof=False):
    """Bricks, or the tiles of a roof. The picture repeats in both directions."""
    picture, grain, chance = Picture(256, 256), Noise(seed, 64), random.Random(seed)
    shades = [[0.86 + 0.24 * chance.random() for _ in range(columns)] for _ in range(rows)]

    def paint(u, v):
        row = int(v * rows)
        x = u * columns + (row % 2) * 0.5
        across, down = x % 1, v * rows % 1
        found = times(base, shades[row][int(x) % columns] * (0.93 + 0.14 * grain.at(u, v)))
        if isRoof:  # each tile is round, and the next row covers its upper end
            bulge = math.sin(math.pi * across)
            edge = 1.12 if down > 0.88 else 1
            return times(found, (0.5 + 0.5 * bulge ** 0.6) * (0.62 + 0.45 * min(down * 4, 1)) * edge)
        edge = min(across * 2, (1 - across) * 2, down, 1 - down)
        return mix(gap, found, (edge - 0.05) * 14) if edge < 0.14 else times(found, 1.05 - 0.12 * down)

    picture.fill((0, 0, 256, 256), paint)
    return picture


def paint_wood():
    picture, rings = Picture(128, 128), Noise(5, 16)
    picture.fill((0, 0, 128, 128), lambda u, v: times(color("#9b6b43"), 0.82 + 0.3 * rings.at(u * 0.12, v) +
                                                      0.1 * math.sin(40 * v + 5 * rings.at(u, v))))
    return picture


def paint_porcelain():
    """White, with blue waves, leaves and bands."""
    picture, white, blue = Picture(256, 256), color("#f6f7f4"), color("#2450a0")

    def paint(u, v):
        x = u * 6 % 1
        wave = abs(v - 0.8 - 0.035 * math.sin(2 * math.pi * u * 6)) < 0.012
        leaf = near(x, v, (0.5, 0.46), (0.3 - 0.5 * abs(v - 0.46), 0.17))
        vein = abs(x - 0.5) < 0.03 and leaf > 0.1 or 0 < leaf < 0.22
        small = near((x + 0.5) % 1, v, (0.5, 0.36), (0.13, 0.05)) > 0
        band = abs(v - 0.18) < 0.012 or abs(v - 0.225) < 0.006 or abs(v - 0.7) < 0.008 or v > 0.94 or v < 0.03
        return mix(white, blue, 0.92) if wave or vein or small or band else mix(white, blue, 0.28 if leaf > 0 else 0.02)

    picture.fill((0, 0, 256, 256), paint)
    return picture


def lathe(surface, place, profile, bone=0, sides=16, area=(0, 0, 1, 1)):
    """Adds a body of rotation. `profile`: (height, radius) from the upper end to the lower one."""
    surface.tube([(add(place, (0, y, 0)), radius, radius) for y, radius in profile], area, bone, sides)


VASE = [(0.46, 0.06), (0.47, 0.085), (0.44, 0.07), (0.39, 0.062), (0.34, 0.11), (0.25, 0.16), (0.15, 0.15),
        (0.05, 0.09), (0, 0.085), (0, 0.005)]
JAR = [(0.3, 0.02), (0.29, 0.1), (0.27, 0.12), (0.24, 0.17), (0.14, 0.19), (0.04, 0.13), (0, 0.12), (0, 0.005)]
BOWL = [(0.06, 0.02), (0.08, 0.1), (0.14, 0.165), (0.145, 0.18), (0.07, 0.13), (0.02, 0.07), (0, 0.07), (0, 0.005)]


def make_shelter():
    """A roof over a bench with pots."""
    model = Model()
    wood = Surface(model.material("wood", paint_wood()))
    tiles = Surface(model.material("tiles", paint_rows(color("#3f9490"), None, 8, 6, 3, isRoof=True)))
    lacquer = Surface(model.material("lacquer", light=(0.4, 0.035, 0.03, 1)))
    gold = Surface(model.material("gold", light=(0.8, 0.42, 0.05, 1)))
    stone = Surface(model.material("stone", light=(0.36, 0.35, 0.33, 1)))
    porcelain = Surface(model.material("porcelain", paint_porcelain()))
    for x in -1.9, 1.9:
        for z in -1.1, 1.1:
            lacquer.tube([((x, 2.45, z), 0.09, 0.09), ((x, 0.1, z), 0.1, 0.1)], sides=10)
            lathe(stone, (x, 0, z), [(0.16, 0.01), (0.16, 0.15), (0.05, 0.19), (0, 0.19)], sides=10)
    for z in -1.1, 1.1:
        lacquer.box((0, 2.42, z), (4.5, 0.16, 0.13))
    for x in -1.9, 1.9:
        lacquer.box((x, 2.5, 0), (0.13, 0.14, 2.9))
    slope = [(3.5, 0), (3.14, 0.36), (2.86, 0.74), (2.67, 1.12), (2.58, 1.5), (2.6, 1.72)]  # height and depth
    steps = [i / 8 - 1 for i in range(17)]
    for side in 1, -1:
        upper = [[(side * 2.5 * x, y + 0.16 * abs(x) ** 4, side * z) for x in steps] for y, z in slope]
        tiles.sheet(upper, (0, 0, 4, 2))
        under = [[(-px, py - 0.07, pz) for px, py, pz in row] for row in upper]
        wood.sheet(under, (0, 0, 6, 2))
        edge = [upper[-1], [(-px, py, pz) for px, py, pz in reversed(under[-1])]]
        gold.sheet([edge[0], [(px, py - 0.07, pz) for px, py, pz in edge[0]]])
    lacquer.box((0, 3.53, 0), (4.9, 0.14, 0.16))
    for x in -2.5, 2.5:
        gold.ball((x, 3.62, 0), (0.12, 0.16, 0.12))
    wood.box((0, 0.72, -0.75), (3.2, 0.08, 0.6), (0, 0, 3, 1))
    for x in -1.4, 0, 1.4:
        wood.box((x, 0.34, -0.75), (0.1, 0.68, 0.5))
    for x, shape in (-1.25, VASE), (-0.75, BOWL), (-0.25, JAR), (0.3, VASE), (0.8, BOWL), (1.25, JAR):
        lathe(porcelain, (x, 0.76, -0.75), shape)
    model.node("Shelter", mesh=model.mesh([wood, tiles, lacquer, gold, stone, porcelain]))
    model.save(POTTERY / "shelter.glb")


def make_kiln():
    model = Model()
    bricks = Surface(model.material("bricks", paint_rows(color("#b0583c"), color("#cfc0a8"), 8, 12, 4)))
    dark = Surface(model.material("soot", light=(0.012, 0.01, 0.01, 1)))
    dome = [(2.0, 0.25), (1.93, 0.45), (1.75, 0.75), (1.45, 1.0), (1.05, 1.18), (0.55, 1.27), (0, 1.3)]
    lathe(bricks, (0, 0, 0), dome, sides=24, area=(0, 0, 6, 3))
    chimney = [(0.75, 0.2), (0.78, 0.27), (0.62, 0.27), (0.6, 0.22), (0, 0.26)]
    lathe(bricks, (0, 1.85, 0), chimney, sides=12, area=(0, 0, 2, 1))
    lathe(dark, (0, 2.6, 0), [(0.012, 0.01), (0.01, 0.2)], sides=12)
    arch = [(math.cos(math.pi * i / 10), math.sin(math.pi * i / 10)) for i in range(10, -1, -1)]
    outline = lambda size, z: [(-size, 0, z)] + [(size * x, 0.55 + size * y, z) for x, y in arch] + [(size, 0, z)]
    bricks.sheet([outline(0.62, 0.9), outline(0.62, 1.5)], (0, 0, 3, 0.6), centres=[(0, 0.4, 0.9), (0, 0.4, 1.5)])
    bricks.sheet([outline(0.62, 1.5), outline(0.42, 1.5)], (0, 0, 3, 0.25))
    bricks.sheet([outline(0.42, 1.5), outline(0.42, 1.2)], (0, 0, 2, 0.4))
    dark.sheet([outline(0.42, 1.34), [(x * 0.02, 0, 1.34) for x, _, _ in outline(0.42, 0)]])
    model.node("Kiln", mesh=model.mesh([bricks, dark]))
    model.save(POTTERY / "kiln.glb")


def make_wheel():
    """The disc of this potter's wheel turns by an animation of the file."""
    model = Model()
    wood = Surface(model.material("wood", paint_wood()))
    clay = Surface(model.material("clay", light=(0.36, 0.17, 0.09, 1)))
    base = [(0.8, 0.01), (0.8, 0.09), (0.3, 0.09), (0.26, 0.34), (0.18, 0.36), (0, 0.3)]
    lathe(wood, (0, 0, 0), base, sides=14, area=(0, 0, 3, 1))
    disc, vase = Surface(wood.material), Surface(clay.material)
    lathe(disc, (0, 0, 0), [(0.07, 0.005), (0.07, 0.3), (0, 0.3), (0, 0.005)], sides=18, area=(0, 0, 2, 1))
    lathe(vase, (0.012, 0.07, 0), [(0.08, 0.01), (0.26, 0.07), (0.28, 0.085), (0.26, 0.08), (0.2, 0.085), (0.12, 0.13),
                                  (0.05, 0.12), (0, 0.09)], sides=14)
    vase.ball((0.14, 0.14, 0), (0.02, 0.035, 0.02))  # a lump, which shows that the vase turns
    model.node("Base", mesh=model.mesh([wood]))
    turning = model.node("Disc", translation=(0, 0.8, 0), mesh=model.mesh([disc, vase]))
    model.animation("Turn", 1.2, {turning: [turn((0, 1, 0), 90 * i) for i in range(5)]})
    model.save(POTTERY / "wheel.glb")


def paint_leaves():
    """A bunch of leaves. The picture has holes between them."""
    picture, chance = Picture(256, 256, (190, 60, 30, 0)), random.Random(7)
    shades = [color(text) for text in ("#a8281c", "#c63a1e", "#dd5a24", "#e98a2f")]
    leaves = []
    for i in range(90):
        away, angle = 0.4 * math.sqrt(chance.random()), 2 * math.pi * chance.random()
        leaves.append((0.5 + away * math.cos(angle), 0.5 + away * math.sin(angle), 2 * math.pi * chance.random(),
                       0.062 + 0.03 * chance.random(), shades[i * len(shades) // 90]))

    def paint(u, v):
        found = None
        for x, y, turned, size, shade in leaves:  # the later ones are in front
            away = math.hypot(u - x, v - y) / size
            if away > 1:
                continue
            angle = math.atan2(v - y, u - x) - turned
            reach = 0.42 + 0.58 * abs(math.cos(2.5 * angle)) ** 1.5  # five points
            if away < reach:
                found = times(shade, 0.8 + 0.3 * away + (0.15 if abs(math.sin(2.5 * angle)) < 0.12 else 0))
        return (*found, 255) if found else (190, 60, 30, 0)

    picture.fill((0, 0, 256, 256), paint)
    return picture


def make_maple():
    """Its leaves are planes with a picture that has holes."""
    model, chance = Model(), random.Random(3)
    bark = Surface(model.material("bark", light=(0.1, 0.06, 0.04, 1)))
    leaves = Surface(model.material("leaves", paint_leaves(), alphaMode="MASK", alphaCutoff=0.5, doubleSided=True))
    bark.tube([((0.1, 2.6, 0), 0.06, 0.06), ((0.05, 1.7, 0.03), 0.1, 0.1), ((0, 0.8, 0), 0.13, 0.13),
               ((0, 0, 0), 0.24, 0.22)], sides=9)
    crown = (0.1, 3.1, 0)
    for i in range(7):
        angle = 2 * math.pi * i / 7
        tip = add(crown, (1.1 * math.cos(angle), 0.3 * (i % 3) - 0.2, 1.1 * math.sin(angle)))
        start = (0.06, 1.6 + 0.1 * i, 0)
        way = unit(sub(tip, start))
        bark.tube([(tip, 0.015, 0.015, way), (start, 0.05, 0.05, way)], sides=5)
    for i in range(46):  # spread evenly over the crown
        height, angle = 1 - 2 * (i + 0.5) / 46, i * 2.39996
        flat = math.sqrt(1 - height * height)
        out = (flat * math.cos(angle), height, flat * math.sin(angle))
        place = add(crown, (1.45 * out[0], 0.95 * out[1], 1.45 * out[2]))
        look = unit(add(out, tuple(chance.uniform(-0.7, 0.7) for _ in range(3))))
        right = unit(cross((0, 1, 0.01), look))
        up = cross(look, right)
        corner = lambda x, y: add(place, add(times(right, x), times(up, y)))
        first = len(leaves.places)
        leaves.sheet([[corner(-0.62, 0.62), corner(0.62, 0.62)], [corner(-0.62, -0.62), corner(0.62, -0.62)]])
        leaves.normals[first:] = [unit(add(out, (0, 0.35, 0)))] * 4  # the crown is lit as if it were round
    model.node("Maple", mesh=model.mesh([bark, leaves]))
    model.save(POTTERY / "maple.glb")


# ---- pictures for effects


def make_flames():
    """Four moments of a fire, which `EffectMaterialScript` shows in turn."""
    picture, noise = Picture(256, 256), Noise(6, 8)
    for frame in range(4):
        def paint(u, v):
            height, flicker = 1 - v, noise.at(u * 0.6, v * 0.75 + frame / 4)
            sway = 0.09 * height * math.sin(2 * math.pi * (height * 0.9 - frame / 4))
            width = 0.36 * min(height * 9 + 0.3, 1) * max(1 - height * 1.05, 0) ** 0.75 + 0.2 * (flicker - 0.5) * height
            heat = 1 - abs(u - 0.5 - sway) / max(width, 0.001)
            if heat <= 0 or height > 0.97 or v > 0.985:
                return 255, 90, 20, 0
            light = mix(color("#e8421c"), color("#ffa12e"), heat * 2.2)
            return *mix(light, color("#fff3b0"), heat * 2 - 0.8 - height * 0.5), 255 * min(heat * 3, 1)
        picture.fill((frame % 2 * 128, frame // 2 * 128, 128, 128), paint)
    save_picture(RESOURCES / "Scene/Fair/flames.png", picture)


def make_silk():
    """Waves of light, which `UVAnimation` moves along a ribbon."""
    picture = Picture(64, 32)
    picture.fill((0, 0, 64, 32), lambda u, v: mix(
        color("#8fd0cf"), (255, 255, 255), 0.5 + 0.5 * math.sin(2 * math.pi * (u + 0.12 * math.sin(2 * math.pi * v)))))
    save_picture(RESOURCES / "Model/elder/silk.png", picture)


def save_picture(file, picture):
    file.write_bytes(picture.png())
    print(f"{file.relative_to(RESOURCES)}: {picture.width} x {picture.height} pixels")


if __name__ == "__main__":
    for make in make_potter, make_shelter, make_kiln, make_wheel, make_maple, make_flames, make_silk:
        make()
