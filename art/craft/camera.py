"""Draws our own models into pictures, without a graphics card: a depth buffer, three lights, a little bloom."""

import json
import struct
from pathlib import Path

import numpy as np
from PIL import Image
from scipy.ndimage import gaussian_filter

import skeleton
from clips import CLIPS

MODELS = Path(__file__).parents[2] / "assets/models"
KINDS = {5121: np.uint8, 5123: np.uint16, 5126: np.float32}
WIDTHS = {"SCALAR": 1, "VEC3": 3, "VEC4": 4, "MAT4": 16}


def read(path):
    """The document of a model and a function that gives the rows of an accessor."""
    data = (MODELS / (path + ".glb")).read_bytes()
    length = struct.unpack_from("<I", data, 12)[0]
    document, start = json.loads(data[20 : 20 + length]), 28 + length

    def rows(number):
        accessor = document["accessors"][number]
        view = document["bufferViews"][accessor["bufferView"]]
        kind, width = KINDS[accessor["componentType"]], WIDTHS[accessor["type"]]
        out = np.frombuffer(data, kind, accessor["count"] * width, start + view["byteOffset"]).reshape(-1, width)
        return out / np.iinfo(kind).max if accessor.get("normalized") else out

    return document, rows


def matrix(turned, at):
    """The matrix of a turn and a place."""
    columns = [skeleton.rotate(turned, axis) for axis in ((1, 0, 0), (0, 1, 0), (0, 0, 1))]
    out = np.eye(4)
    out[:3, :3], out[:3, 3] = np.array(columns).T, at
    return out


def bones(clip, share):
    """Where each bone and each socket is, at a share of a clip."""
    pose = next(rest[1] for name, *rest in CLIPS if name == clip)(share)
    local, world = skeleton.solve(pose), {"root": np.eye(4)}
    for name in skeleton.NAMES[1:]:
        at = skeleton.local_place(name)
        at = skeleton.add(at, pose.lift) if name == "pelvis" else at
        world[name] = world[skeleton.PARENTS[name]] @ matrix(local[name], at)
    for name, bone, at, turned in skeleton.SOCKETS:
        world[name] = world[bone] @ matrix(local.get(name, skeleton.turn(*turned)), at)
    return world


class Scene:
    """Triangles in the world."""

    def __init__(self):
        self.parts = []

    def add(self, points, normals, colours, triangles, glow=(0, 0, 0), place=None):
        place = np.eye(4) if place is None else place
        points = points @ place[:3, :3].T + place[:3, 3]
        normals = normals @ np.linalg.inv(place[:3, :3])
        normals /= np.linalg.norm(normals, axis=1, keepdims=True) + 1e-9
        self.parts.append((points, normals, colours, triangles, np.array(glow, float)))
        return self

    def model(self, path, place=None, clip=None, share=0.0, worn="", only=lambda name: not name.endswith("_lod1")):
        """A fighter takes the pose of a clip; `worn` chooses its look."""
        document, rows = read(path)
        pose = bones(clip, share) if clip else None
        for node in document["nodes"]:
            name = node.get("name", "")
            if "mesh" not in node or not only(name) or (name.startswith("look_") and not (worn and worn in name)):
                continue
            for primitive in document["meshes"][node["mesh"]]["primitives"]:
                attributes = primitive["attributes"]
                points, normals = rows(attributes["POSITION"]).astype(float), rows(attributes["NORMAL"]).astype(float)
                if pose and "JOINTS_0" in attributes:
                    joints, weights = rows(attributes["JOINTS_0"]), rows(attributes["WEIGHTS_0"])
                    moves = np.array(
                        [pose[b] @ matrix((0, 0, 0, 1), [-c for c in skeleton.PLACES[b]]) for b in skeleton.NAMES]
                    )
                    blend = np.einsum("vj,vjab->vab", weights, moves[joints])
                    points = np.einsum("vab,vb->va", blend[:, :3, :3], points) + blend[:, :3, 3]
                    normals = np.einsum("vab,vb->va", blend[:, :3, :3], normals)
                material = document["materials"][primitive["material"]]
                if "alphaMode" in material:  # light has its halo in the picture already
                    continue
                strength = (
                    material.get("extensions", {}).get("KHR_materials_emissive_strength", {}).get("emissiveStrength", 1)
                )
                glow = [c * strength for c in material.get("emissiveFactor", (0, 0, 0))]
                self.add(
                    points,
                    normals,
                    rows(attributes["COLOR_0"])[:, :3],
                    rows(primitive["indices"]).reshape(-1, 3),
                    glow,
                    place,
                )
        return self

    def held(self, item, clip, share=0.0, place=None):
        """An item in the fist of a fighter."""
        hand = bones(clip, share)["socket_hand_r"]
        return self.model("items/" + item, hand if place is None else place @ hand)


class View:
    """Looks from `eye` at `target`; `angle` in degrees upright, or `span` metres upright without perspective."""

    def __init__(self, eye, target, angle=30.0, span=None, up=(0, 1, 0)):
        self.eye, back = np.array(eye, float), np.array(eye, float) - np.array(target, float)
        self.back = back / np.linalg.norm(back)
        side = np.cross(up, self.back)
        self.side = side / np.linalg.norm(side)
        self.up = np.cross(self.back, self.side)
        self.scale, self.span = 1 / np.tan(np.radians(angle) / 2), span

    def project(self, points, width, height):
        """Pixels and depth."""
        seen = points - self.eye
        x, y, far = seen @ self.side, seen @ self.up, -(seen @ self.back)
        k = 2 / self.span if self.span else self.scale / np.maximum(far, 0.01)
        return np.stack([width / 2 + x * k * height / 2, height / 2 - y * k * height / 2, far], 1)


def fill(scene, view, width, height):
    """For each pixel: colour, normal, glow and depth of what is nearest."""
    depth = np.full((height, width), np.inf)
    colour, normal, glow = (np.zeros((height, width, 3)) for _ in range(3))
    for points, normals, colours, triangles, shine in scene.parts:
        seen = view.project(points, width, height)
        corners = seen[triangles]
        low = np.floor(corners[:, :, :2].min(1)).astype(int).clip(0)
        high = np.ceil(corners[:, :, :2].max(1)).astype(int) + 1
        a, b, c = corners[:, 0, :2], corners[:, 1, :2], corners[:, 2, :2]
        area = (b[:, 0] - a[:, 0]) * (c[:, 1] - a[:, 1]) - (b[:, 1] - a[:, 1]) * (c[:, 0] - a[:, 0])
        shown = (
            (np.abs(area) > 1e-9)
            & (corners[:, :, 2].min(1) > 0.05)
            & (high > low).all(1)
            & (low < (width, height)).all(1)
        )
        for t in np.nonzero(shown)[0]:
            (x0, y0), (x1, y1) = low[t], np.minimum(high[t], (width, height))
            px, py = np.meshgrid(np.arange(x0, x1) + 0.5, np.arange(y0, y1) + 0.5)
            u = ((b[t, 0] - px) * (c[t, 1] - py) - (b[t, 1] - py) * (c[t, 0] - px)) / area[t]
            v = ((c[t, 0] - px) * (a[t, 1] - py) - (c[t, 1] - py) * (a[t, 0] - px)) / area[t]
            w = 1 - u - v
            inside = (u >= 0) & (v >= 0) & (w >= 0)
            if not inside.any():
                continue
            shares = np.stack([u, v, w], -1) / corners[t, :, 2]
            shares /= shares.sum(-1, keepdims=True)
            far = shares @ corners[t, :, 2]
            near = inside & (far < depth[y0:y1, x0:x1])
            depth[y0:y1, x0:x1][near] = far[near]
            colour[y0:y1, x0:x1][near] = shares[near] @ colours[triangles[t]]
            normal[y0:y1, x0:x1][near] = shares[near] @ normals[triangles[t]]
            glow[y0:y1, x0:x1][near] = shine
    return colour, normal / (np.linalg.norm(normal, axis=2, keepdims=True) + 1e-9), glow, depth


def shoot(scene, view, width, height, ground, rim=(0.5, 0.7, 1.0), bright=1.0, finer=3):
    """A picture over `ground`, a function from x and y in 0..1 to linear colours."""
    colour, normal, glow, depth = fill(scene, view, width * finer, height * finer)
    there = np.isfinite(depth)[..., None]
    key = view.side * -0.55 + view.up * 0.75 + view.back * 0.55
    edge = view.side * 0.75 + view.up * 0.25 - view.back * 0.6
    lit = lambda way: np.clip(normal @ (way / np.linalg.norm(way)), 0, 1)[..., None]
    facing = np.clip(normal @ view.back, 0, 1)[..., None]
    sky = 0.5 + 0.5 * (normal @ np.array([0, 1.0, 0]))[..., None]
    shaded = colour * (2.2 * lit(key) * np.array([1, 0.95, 0.88]) + 0.06 + 0.3 * sky)
    shaded += np.array(rim) * (1.2 * lit(edge) ** 2 * (0.05 + colour) + 0.03 * (1 - facing) ** 3)
    x, y = np.meshgrid(
        (np.arange(width * finer) + 0.5) / (width * finer), (np.arange(height * finer) + 0.5) / (height * finer)
    )
    picture = np.where(there, shaded * bright + glow * 0.75, ground(x, y))
    halo = sum(gaussian_filter(glow * there, (s * height / 256 * finer, s * height / 256 * finer, 0)) for s in (2.5, 8))
    return tone(smaller(picture + 0.45 * halo, finer))


def smaller(picture, times):
    height, width = picture.shape[0] // times, picture.shape[1] // times
    return picture.reshape(height, times, width, times, -1).mean((1, 3))


def tone(picture):
    """Bright light fades to white; then it is encoded as sRGB."""
    picture = np.clip(picture, 0, None)
    picture = picture * (0.06 + 1.5 * picture) / (picture * (1.4 * picture + 0.62) + 0.12)
    return np.where(picture <= 0.0031308, picture * 12.92, 1.055 * np.clip(picture, 1e-9, 1) ** (1 / 2.4) - 0.055)


def save(picture, path):
    path.parent.mkdir(parents=True, exist_ok=True)
    Image.fromarray((np.clip(picture, 0, 1) * 255 + 0.5).astype(np.uint8)).save(path, optimize=True)
