import {SpreadPicture} from "./pictures.js";

export const REACH = 1.5;  // how far motions may stretch a figure
let meshes = 0;

// A mesh file, ready for the graphics card. The client's shown_files.cpp describes the bytes.
export class Mesh {
    constructor(bytes) {
        const length = new DataView(bytes).getUint32(0, true);
        const text = new TextDecoder().decode(new Uint8Array(bytes, 4, length));
        const {vertices, corners, parts, surfaces} = JSON.parse(text);
        let start = 4 + length;
        const Read = (Type, count) => {
            const values = new Type(bytes, start, count);
            start += values.byteLength;
            return values;
        };
        const joints = Read(Float32Array, vertices * 3), all = Read(Uint32Array, corners);
        const uv = surfaces && Read(Float32Array, vertices * 2);
        const paint = Read(Uint8Array, vertices * 4), normals = Read(Int8Array, vertices * 3);
        const glow = Read(Uint8Array, vertices), part = Read(Uint8Array, vertices);
        this.id = ++meshes;
        this.parts = parts;
        this.steps = new WeakMap();  // motion → its steps: see poses.js
        this.numbers = new Map(parts.map(({name}, number) => [name, number]).reverse());  // by name
        this.rests = [];  // the joints' places in the figure's space at rest
        for (const {above, at} of parts) {
            const base = above >= 0 ? this.rests[above] : [0, 0, 0];
            this.rests.push(at.map((value, axis) => value + base[axis]));
        }
        const places = joints.map((value, i) => value + this.rests[part[Math.floor(i / 3)]][i % 3]);
        this.bounds = new THREE.Box3().setFromArray(places);
        this.size = this.bounds.getSize(new THREE.Vector3());
        this.ball = this.bounds.getBoundingSphere(new THREE.Sphere());
        this.ball.radius *= REACH;
        this.attributes = {
            position: new THREE.BufferAttribute(joints, 3),
            normal: new THREE.BufferAttribute(normals, 3, true),
            paint: new THREE.BufferAttribute(paint, 4, true),
            shine: new THREE.BufferAttribute(glow, 1, true),
            part: new THREE.BufferAttribute(part, 1),
            place: new THREE.BufferAttribute(places, 3),
        };
        if (uv) this.attributes.uv = new THREE.BufferAttribute(uv, 2);
        this.corners = all;
        this.isFromArtist = Boolean(surfaces);
        this.looks = surfaces || [{corners}];
        this.surfaces = new Map();  // by the number of paints
    }

    // Returns the triangles for each batch of a figure with so many paints: one for each surface. The last one also
    // covers the surfaces that are left. Those that look the same share a batch.
    SurfacesFor(paints) {
        if (!this.surfaces.has(paints)) this.surfaces.set(paints, this.Divide(paints));
        return this.surfaces.get(paints);
    }

    Divide(paints) {
        const groups = new Map();
        let first = 0;
        this.looks.forEach(({corners, ...look}, number) => {
            const paint = Math.min(number, paints - 1), key = JSON.stringify([paint, look]);
            if (!groups.has(key)) groups.set(key, {paint, look, lists: [], order: 0});
            groups.get(key).lists.push(this.corners.subarray(first, first += corners));
        });
        const found = [...groups.values()], last = found[found.length - 1];
        // Paints that are left cover the last surface again, each over the one before.
        for (let paint = this.looks.length; paint < paints; ++paint) {
            found.push({...last, paint, order: 0.5 + paint / 1000});
        }
        return found.map(({lists, ...surface}) => ({...surface, ...this.Sort(lists, surface.look)}));
    }

    // Finds the solid and the translucent triangles.
    Sort(lists, look) {
        const {array: colors} = this.attributes.paint, Index = list => new THREE.BufferAttribute(list, 1);
        const corners = Uint32Array.from(lists.flatMap(list => [...list]));
        const isClear = (_, i) => look.isClear || colors[corners[i - i % 3] * 4 + 3] < 255;
        return {
            all: Index(corners),
            solid: Index(corners.filter((corner, i) => !isClear(corner, i))),
            clear: Index(corners.filter(isClear)),
        };
    }

    // The places of the vertices in a picture. Blocks get them when a material lays one over them.
    PlacesInPicture() {
        const {attributes, corners, bounds} = this;
        if (!attributes.uv) {
            attributes.uv = new THREE.BufferAttribute(SpreadPicture(attributes.place.array, corners, bounds), 2);
        }
        return attributes.uv;
    }

    // For the corners of translucent level surfaces: 0 at their edges, 1 inside. A surface without inner corners has
    // hard edges.
    Inside() {
        const {place: {array: places}} = this.attributes, corners = this.SurfacesFor(1)[0].clear.array;
        const Key = corner => [0, 2].map(axis => Math.round(places[corner * 3 + axis] * 100)).join(" ");
        const edges = new Map();  // those of one triangle alone are at the shore
        for (let i = 0; i < corners.length; i += 3) {
            const keys = [0, 1, 2].map(k => Key(corners[i + k]));
            const [a, b, c] = [0, 1, 2].map(k => new THREE.Vector3().fromArray(places, corners[i + k] * 3));
            if (b.sub(a).cross(c.sub(a)).normalize().y < 0.5) continue;
            keys.forEach((key, k) => {
                const edge = [key, keys[(k + 1) % 3]].sort().join();
                edges.set(edge, !edges.has(edge));
            });
        }
        const shore = new Set([...edges.keys()].filter(edge => edges.get(edge)).join().split(","));
        const inside = Float32Array.from({length: places.length / 3}, (_, corner) => shore.has(Key(corner)) ? 0 : 1);
        const hasInside = corners.some(corner => inside[corner]);
        return new THREE.BufferAttribute(hasInside ? inside : inside.fill(1), 1);
    }
}
