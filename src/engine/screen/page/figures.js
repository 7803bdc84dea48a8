import {lightCode, surroundings} from "./shading.js";

// Draws all figures and scenery. Those that share a mesh share one draw call: a texture holds the colours of each
// figure and the matrices of its parts, and each vertex looks up that of its own part. The colours and the first
// matrix are attributes, too. These are much quicker, and most scenery has only one part.

const ROW = 1024;  // texels in a row of the texture
const COLORS = 2;  // texels before the matrices: the tint; the light that is added, and the figure's own start
const MATRIX = 3;  // texels of a matrix (its last row is always 0, 0, 0, 1)
const INSTANCE = 4 * (COLORS + MATRIX);  // numbers of a figure that are attributes
const REACH = 1.5;                       // how far motions may stretch a figure

class Store {
    constructor() {
        this.used = 0;
        this.free = new Map();  // number of texels → starts of the free places of this size
        this.Grow(64);
    }

    Grow(rows) {
        const before = this.data;
        this.data = new Float32Array(ROW * rows * 4);
        if (before) {
            this.data.set(before);
            this.texture.dispose();
        }
        this.texture = new THREE.DataTexture(this.data, ROW, rows, THREE.RGBAFormat, THREE.FloatType);
        this.texture.needsUpdate = true;
        figureUniforms.figures.value = this.texture;
    }

    Take(texels) {
        const free = this.free.get(texels);
        if (free && free.length) return free.pop();
        const start = this.used;
        this.used += texels;
        while (this.used * 4 > this.data.length) this.Grow(this.data.length / ROW / 2);
        return start;
    }

    Return(start, texels) {
        if (!this.free.has(texels)) this.free.set(texels, []);
        this.free.get(texels).push(start);
    }
}

const figureUniforms = {...surroundings, figures: {value: null}};

const vertexShader = `
    attribute float part, shine;
    attribute vec4 tint, added, rootX, rootY, rootZ;
    attribute vec4 paint;
    attribute vec3 place;
    uniform highp sampler2D figures;
    varying vec4 color;
    varying vec3 world, worldNormal, restPlace, restNormal, extra;
    varying float glow;

    vec4 Texel(int index) { return texelFetch(figures, ivec2(index % ${ROW}, index / ${ROW}), 0); }

    void main() {
        vec4 x = rootX, y = rootY, z = rootZ, joint = vec4(position, 1.0);
        for (int i = 0; i < min(int(part), 1); i++) {  // no branch: some devices run both sides
            int matrix = int(added.w) + ${COLORS} + int(part) * ${MATRIX};
            x = Texel(matrix);
            y = Texel(matrix + 1);
            z = Texel(matrix + 2);
        }
        world = vec3(dot(x, joint), dot(y, joint), dot(z, joint));
        gl_Position = projectionMatrix * viewMatrix * vec4(world, 1.0);
        #ifndef DEPTH_ONLY
        // The cross products keep it upright on its surface when the sizes of the axes differ.
        worldNormal = normalize(vec3(dot(cross(y.xyz, z.xyz), normal), dot(cross(z.xyz, x.xyz), normal),
                                     dot(cross(x.xyz, y.xyz), normal)));
        color = vec4(paint.rgb * paint.rgb * tint.rgb * tint.rgb, paint.a * tint.a);
        extra = added.rgb * added.rgb;
        glow = shine;
        restPlace = place * sqrt(x.xyz * x.xyz + y.xyz * y.xyz + z.xyz * z.xyz);
        restNormal = normal;
        #endif
    }`;

const fragmentShader = `
    varying vec4 color;
    varying vec3 world, worldNormal, restPlace, restNormal, extra;
    varying float glow;
    ${lightCode}

    // Grains and patches keep large even surfaces from looking like plastic.
    vec3 Texture() {
        vec3 facing = abs(restNormal);
        vec2 place = facing.y > max(facing.x, facing.z) ? restPlace.xz
            : facing.x > facing.z ? restPlace.zy : restPlace.xy;
        return 1.0 + (Noise(place * 0.07, distance(world, cameraPosition)) - 0.5) * vec3(0.62, 0.46, 0.3);
    }

    void main() {
        vec3 light = color.rgb * Texture() * LightAt(world, normalize(worldNormal));
        light = mix(light, color.rgb * 1.25, glow) + extra;
        gl_FragColor = vec4(Finish(light, world), color.a);
    }`;

function FigureMaterial(options) {
    return new THREE.ShaderMaterial({uniforms: figureUniforms, vertexShader, fragmentShader, ...options});
}

const depthOnly = {
    defines: {DEPTH_ONLY: 1},
    fragmentShader: "void main() { gl_FragColor = vec4(1.0); }",
    colorWrite: false,
};
const materials = {
    solid: FigureMaterial({}),
    // Translucent figures first write their depth alone, or one would see the arms through the chest.
    depth: FigureMaterial({...depthOnly, transparent: true}),
    clear: FigureMaterial({transparent: true, depthFunc: THREE.LessEqualDepth}),
    additive: FigureMaterial({
        transparent: true,
        depthWrite: false,
        blending: THREE.AdditiveBlending,
        side: THREE.DoubleSide,
    }),
};
export const shadowMaterial = FigureMaterial({...depthOnly, side: THREE.DoubleSide});

let meshes = 0;

// A mesh file, ready for the graphics card. The client's shown_files.cpp describes the bytes.
export class Mesh {
    constructor(bytes) {
        const length = new DataView(bytes).getUint32(0, true);
        const {vertices, corners, parts} = JSON.parse(new TextDecoder().decode(new Uint8Array(bytes, 4, length)));
        let start = 4 + length;
        const Read = (Type, count) => {
            const values = new Type(bytes, start, count);
            start += values.byteLength;
            return values;
        };
        const joints = Read(Float32Array, vertices * 3), all = Read(Uint32Array, corners);
        const paint = Read(Uint8Array, vertices * 4), normals = Read(Int8Array, vertices * 3);
        const glow = Read(Uint8Array, vertices), part = Read(Uint8Array, vertices);
        this.id = ++meshes;
        this.parts = parts;
        this.rests = [];  // the joints' places in the figure's space at rest
        for (const {above, at} of parts) {
            const base = above >= 0 ? this.rests[above] : [0, 0, 0];
            this.rests.push(at.map((value, axis) => value + base[axis]));
        }
        const places = joints.map((value, i) => value + this.rests[part[Math.floor(i / 3)]][i % 3]);
        this.bounds = new THREE.Box3().setFromArray(places);
        this.attributes = {
            position: new THREE.BufferAttribute(joints, 3),
            normal: new THREE.BufferAttribute(normals, 3, true),
            paint: new THREE.BufferAttribute(paint, 4, true),
            shine: new THREE.BufferAttribute(glow, 1, true),
            part: new THREE.BufferAttribute(part, 1),
            place: new THREE.BufferAttribute(places, 3),
        };
        const isClear = (_, i) => paint[all[i - i % 3] * 4 + 3] < 255;
        const index = corners => new THREE.BufferAttribute(corners, 1);
        this.corners = {
            all: index(all),
            solid: index(all.filter((corner, i) => !isClear(corner, i))),
            clear: index(all.filter(isClear)),
        };
    }
}

// All figures that are drawn by one call.
class Batch {
    constructor(mesh, corners, look, layer, order) {
        this.figures = new Set();
        this.geometry = new THREE.InstancedBufferGeometry();
        this.geometry.setIndex(mesh.corners[corners]);
        for (const name in mesh.attributes) this.geometry.setAttribute(name, mesh.attributes[name]);
        this.objects = (look === "clear" ? ["depth", "clear"] : [look]).map(name => {
            const object = new THREE.Mesh(this.geometry, materials[name]);
            object.frustumCulled = false;
            object.matrixAutoUpdate = false;
            object.layers.set(layer);
            object.renderOrder = order;
            return object;
        });
    }

    // Chooses the figures that are in sight. `data`: the store's.
    Fill(sight, data) {
        const seen = [...this.figures].filter(figure => sight.Sees(figure.ball));
        if (!this.instances || this.instances.count < seen.length) this.MakeRoom(this.figures.size * 2);
        seen.forEach(({start}, i) => {
            this.instances.array.set(data.subarray(start * 4, start * 4 + INSTANCE), i * INSTANCE);
        });
        this.instances.needsUpdate = true;
        this.geometry.maxInstancedCount = seen.length;
        for (const object of this.objects) object.visible = seen.length > 0;
    }

    MakeRoom(count) {
        this.geometry.dispose();
        this.instances = new THREE.InstancedInterleavedBuffer(new Float32Array(count * INSTANCE), INSTANCE);
        this.instances.setUsage(THREE.DynamicDrawUsage);
        ["tint", "added", "rootX", "rootY", "rootZ"].forEach((name, i) => {
            this.geometry.setAttribute(name, new THREE.InterleavedBufferAttribute(this.instances, 4, i * 4));
        });
    }
}

// Decides what is worth drawing: figures in the camera's view that are larger than `smallest`, a share of its
// height.
export class Sight {
    constructor(camera, smallest) {
        const both = new THREE.Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
        this.frustum = new THREE.Frustum().setFromMatrix(both);
        this.eye = new THREE.Vector3().setFromMatrixPosition(camera.matrixWorld);
        this.smallest = smallest / camera.projectionMatrix.elements[5];
        this.isFlat = camera.projectionMatrix.elements[15] === 1;  // distant things aren't smaller
    }

    Sees(ball) {
        const distance = this.isFlat ? 1 : this.eye.distanceTo(ball.center);
        return ball.radius > this.smallest * distance && this.frustum.intersectsSphere(ball);
    }
}

export class Figures {
    constructor(solid, clear) {
        this.scenes = {solid, clear};
        this.store = new Store();
        this.batches = new Map();
    }

    Add(mesh) {
        const texels = COLORS + MATRIX * mesh.parts.length;
        return {mesh, texels, start: this.store.Take(texels), batches: [], ball: new THREE.Sphere()};
    }

    Remove(figure) {
        this.Leave(figure);
        this.store.Return(figure.start, figure.texels);
    }

    // Chooses the draw calls for the figure's look; call it when one of these values has changed.
    Show(figure, {id, layer, order, additive, opacity}) {
        let looks = [["solid", "solid"], ["clear", "clear"]];  // triangles, material
        if (additive) looks = [["all", "additive"]];
        else if (opacity < 0.996) looks = [["all", "clear"]];
        const {mesh} = figure;
        looks = looks.filter(([corners]) => opacity > 0.004 && mesh.corners[corners].count > 0);
        // Translucent figures are drawn from back to front, so each needs a call of its own.
        const keys = looks.map(look => [mesh.id, ...look, layer, order, look[1] === "solid" ? "" : id].join());
        if (keys.join(";") === figure.batches.join(";")) return;
        this.Leave(figure);
        looks.forEach((look, i) => {
            const key = keys[i];
            if (!this.batches.has(key)) this.AddBatch(key, new Batch(mesh, ...look, layer, order), look[1]);
            this.batches.get(key).figures.add(figure);
        });
        figure.batches = keys;
    }

    AddBatch(key, batch, look) {
        batch.scene = this.scenes[look === "solid" ? "solid" : "clear"];
        batch.scene.add(...batch.objects);
        this.batches.set(key, batch);
    }

    Leave(figure) {
        for (const key of figure.batches) {
            const batch = this.batches.get(key);
            batch.figures.delete(figure);
            if (batch.figures.size) continue;
            batch.scene.remove(...batch.objects);
            batch.geometry.dispose();
            this.batches.delete(key);
        }
        figure.batches = [];
    }

    Paint(figure, tint, added) {
        this.store.data.set(tint, figure.start * 4);
        this.store.data.set([...added, figure.start], figure.start * 4 + 4);
        this.store.changed = true;
    }

    // `world`: the figure's place; `matrices`: those of its parts.
    Place(figure, world, matrices) {
        const {data} = this.store;
        let texel = (figure.start + COLORS) * 4;
        for (const part of matrices) {
            const {elements} = product.multiplyMatrices(world, part);
            for (let row = 0; row < 3; ++row) {
                for (let column = 0; column < 4; ++column) data[texel++] = elements[column * 4 + row];
            }
        }
        figure.mesh.bounds.getBoundingSphere(figure.ball).applyMatrix4(world);
        figure.ball.radius *= REACH;
        for (const key of figure.batches) {  // three.js sorts translucent objects by their places
            for (const object of this.batches.get(key).objects) object.matrixWorld.copyPosition(world);
        }
        this.store.changed = true;
    }

    // Call it before each picture.
    Choose(sight) {
        for (const batch of this.batches.values()) batch.Fill(sight, this.store.data);
        if (this.store.changed) this.store.texture.needsUpdate = true;
        this.store.changed = false;
    }
}

const product = new THREE.Matrix4();
