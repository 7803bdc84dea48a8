import {pictureCode, PictureUniforms, SpreadPicture, vertexPictureCode} from "./pictures.js";
import {lightCode, skyCode, surroundings} from "./shading.js";

// Draws all figures and scenery. Those that share a mesh share one draw call: a texture holds the matrices of each
// figure's parts, and each vertex looks up that of its own part. The colours and the first matrix are attributes. These
// are much quicker, and most scenery has only one part.
//
// Solid things are drawn first, also those that are fading: they cover only a part of each pixel (`samples`) and of
// the pixels around it. So effects behind them and inside of them stay visible. What has translucent colours is drawn
// later, from back to front.

const ROW = 1024;  // texels in a row of the texture
// What the texture holds of a figure, in texels (four numbers each):
const BALL = 1;    // the ball around it: middle and radius
const COLORS = 2;  // for each paint: the tint; the light that is added, and where the figure's matrices start
const MATRIX = 3;  // for each part (the last row is always 0, 0, 0, 1)
const INSTANCE = 4 * (COLORS + MATRIX);  // numbers of a figure that are attributes
const REACH = 1.5;                     // how far motions may stretch a figure
const LEAST = 0.004;  // opacity that one can see
const CALL_ORDER = 1e-8;  // between two calls: thousands of them still come before trails of the same order
const COVER = 0.75;  // additive figures also hide what is behind them, or pale ground would turn any colour white

class Store {
    constructor() {
        this.used = 1;             // a start of 0 says that the figure has one part, which needs no matrix from here
        this.free = new Map();  // number of texels → starts of the free places of this size
        this.Grow(8);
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

    // Gives a figure a place of another size. 0 frees its place.
    Move(figure, texels) {
        if (figure.texels === texels) return;
        this.FreePlaces(figure.texels).push(figure.start);
        figure.texels = texels;
        figure.start = this.FreePlaces(texels).pop() || this.used;
        if (figure.start === this.used) this.used += texels;
        while (this.used * 4 > this.data.length) this.Grow(this.data.length / ROW / 2);
    }

    FreePlaces(texels) {
        if (!this.free.has(texels)) this.free.set(texels, []);
        return this.free.get(texels);
    }
}

const figureUniforms = {...surroundings, figures: {value: null}};

// Leaves out pixels of translucent things, evenly: any 3 x 3 pixels have all nine values.
const ditherCode = `
    float Dither() {
        ivec2 at = ivec2(gl_FragCoord) % 3;
        return (float((at.x + at.y) % 3 * 3 + at.x) + 0.5) / 9.0;
    }`;

const vertexShader = `
    attribute float part, shine;
    attribute vec4 tint, added, rootX, rootY, rootZ;
    attribute vec4 paint;
    attribute vec3 place;
    attribute float inside;
    uniform highp sampler2D figures;
    varying vec4 color;
    varying vec3 world, worldNormal, restPlace, restNormal, extra;
    varying float glow, figure, shore;
    ${vertexPictureCode}

    vec4 Texel(int index) { return texelFetch(figures, ivec2(index % ${ROW}, index / ${ROW}), 0); }

    void main() {
        vec4 x = rootX, y = rootY, z = rootZ, joint = vec4(position, 1.0);
        for (int i = 0; i < min(int(part), 1); i++) {  // no branch: some devices run both sides
            int matrix = int(added.w) + int(part) * ${MATRIX};
            x = Texel(matrix);
            y = Texel(matrix + 1);
            z = Texel(matrix + 2);
        }
        world = vec3(dot(x, joint), dot(y, joint), dot(z, joint));
        gl_Position = projectionMatrix * viewMatrix * vec4(world, 1.0);
        color = vec4(paint.rgb * paint.rgb * tint.rgb * tint.rgb, paint.a * tint.a);
        PlacePicture();
        #ifndef DEPTH_ONLY
        // The cross products keep it upright on its surface when the sizes of the axes differ. In a mirrored figure they
        // point inwards.
        vec3 across = cross(y.xyz, z.xyz);
        worldNormal = normalize(vec3(dot(across, normal), dot(cross(z.xyz, x.xyz), normal),
                                     dot(cross(x.xyz, y.xyz), normal))) * (dot(across, x.xyz) < 0.0 ? -1.0 : 1.0);
        extra = added.rgb * added.rgb;
        glow = shine;
        figure = min(added.w, 1.0);
        restPlace = place * sqrt(x.xyz * x.xyz + y.xyz * y.xyz + z.xyz * z.xyz);
        restNormal = normal;
        shore = inside;
        #endif
    }`;

const fragmentShader = `
    varying vec4 color;
    varying vec3 world, worldNormal, restPlace, restNormal, extra;
    varying float glow, figure, shore;
    uniform float samples;
    ${lightCode}
    ${ditherCode}
    ${pictureCode}

    // Grains and patches keep large even surfaces from looking like plastic.
    vec3 Texture() {
        vec3 facing = abs(restNormal);
        vec2 place = facing.y > max(facing.x, facing.z) ? restPlace.xz
            : facing.x > facing.z ? restPlace.zy : restPlace.xy;
        return 1.0 + (Noise(place * 0.07, distance(world, cameraPosition)) - 0.5) * vec3(0.62, 0.46, 0.3);
    }

    #ifdef WATER
    ${skyCode}

    // Water mirrors the sky, moves, and gets deeper away from its shore.
    void ShowWater(inout vec3 light, inout float opacity) {
        vec3 ray = normalize(world - cameraPosition);
        float smoothness = 80.0 + distance(world, cameraPosition);
        vec2 place = world.xz * 0.09, drift = vec2(0.011, 0.008) * time;
        vec2 slope = vec2(Noise(place + drift, smoothness), Noise(place * 1.3 - drift.yx, smoothness)) - 0.5;
        vec3 normal = normalize(vec3(slope.x, 1.6, slope.y)), to = reflect(ray, normal);
        float mirrored = mix(0.12, 0.9, pow(1.0 - max(dot(-ray, normal), 0.0), 3.0));
        light = mix(light * mix(1.0, 0.7, shore), SkyAt(vec3(to.x, abs(to.y), to.z)), mirrored);
        opacity = mix(opacity, 1.0, mirrored) * smoothstep(0.0, 0.15, shore);
    }
    #endif

    void main() {
        vec4 surface = color * Picture();
        float opacity = surface.a;
        #ifdef FADING
        opacity = floor(opacity * samples + Dither()) / samples;
        if (opacity <= 0.0) discard;
        #endif
        vec3 normal = normalize(worldNormal), light = surface.rgb;
        #ifdef PICTURE
        if (!gl_FrontFacing) normal = -normal;
        #else
        light *= Texture();
        #endif
        light = mix(light * LightAt(world, normal, figure), surface.rgb * 1.25, glow) + extra;
        #ifdef WATER
        ShowWater(light, opacity);
        #endif
        gl_FragColor = vec4(Finish(light, world), opacity);
        #ifdef ADDITIVE
        gl_FragColor.rgb *= opacity;
        gl_FragColor.a = Cover(gl_FragColor.rgb, opacity * ${COVER});
        #endif
    }`;

// Returns what draws the triangles of a surface, and its shadow. `picture`: the uniforms of its picture, if it has one.
function MakeMaterials(picture, side = THREE.FrontSide) {
    const Make = ({defines, ...options}) => new THREE.ShaderMaterial({
        uniforms: {...figureUniforms, ...picture},
        defines: {...defines, ...picture && {PICTURE: 1}},
        vertexShader,
        fragmentShader,
        side,
        ...options,
    });
    const MakeDepth = ({leftOut, ...options}) => Make({
        defines: {DEPTH_ONLY: 1},
        fragmentShader: `
            varying vec4 color;
            ${ditherCode}
            ${pictureCode}
            void main() {
                if (${leftOut}) discard;
                gl_FragColor = vec4(1.0);
            }`,
        colorWrite: false,
        ...options,
    });
    const materials = {
        solid: Make({}),
        fading: Make({
            defines: {FADING: 1},
            blending: THREE.CustomBlending,  // replaces the colour, but leaves the picture opaque
            blendSrc: THREE.OneFactor,
            blendDst: THREE.ZeroFactor,
            blendSrcAlpha: THREE.OneFactor,
            blendDstAlpha: THREE.OneMinusSrcAlphaFactor,
        }),
        // Translucent surfaces of figures first write their depth alone, or one would see the arms through the chest.
        depth: MakeDepth({leftOut: "Picture().a < 0.5", transparent: true}),
        clear: Make({transparent: true, depthWrite: false}),
        // Without a picture, one call does both: it draws each figure twice, at first without opacity.
        twice: Make({transparent: true}),
        water: Make({defines: {WATER: 1}, transparent: true, depthWrite: false}),
        additive: Make({
            defines: {ADDITIVE: 1},
            transparent: true,
            depthWrite: false,
            blending: THREE.CustomBlending,
            blendSrc: THREE.OneFactor,
            blendDst: THREE.OneMinusSrcAlphaFactor,
            side: picture ? side : THREE.DoubleSide,
        }),
        shadow: MakeDepth({leftOut: "color.a * Picture().a < Dither()", side: THREE.DoubleSide}),
    };
    materials.fading.alphaToCoverage = true;  // for newer versions of three.js
    return materials;
}
const plainMaterials = MakeMaterials();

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
            if (!groups.has(key)) groups.set(key, {paint, look, lists: []});
            groups.get(key).lists.push(this.corners.subarray(first, first += corners));
        });
        const found = [...groups.values()], last = found[found.length - 1];
        // Paints that are left cover the last surface again.
        for (let paint = this.looks.length; paint < paints; ++paint) found.push({...last, paint, isCover: true});
        return found.map(({lists, ...surface}) => ({...surface, ...this.Sort(Chain(lists), surface.look)}));
    }

    // Finds the solid and the translucent triangles.
    Sort(corners, look) {
        const {array: colors} = this.attributes.paint, Index = list => new THREE.BufferAttribute(list, 1);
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

function Chain(lists) {
    const all = new Uint32Array(lists.reduce((sum, {length}) => sum + length, 0));
    let end = 0;
    for (const list of lists) {
        all.set(list, end);
        end += list.length;
    }
    return all;
}

// Lets the opacity of each pixel decide how many of its samples are drawn.
function CoverSamples(object) {
    object.onBeforeRender = renderer => {
        const gl = renderer.getContext();
        gl.enable(gl.SAMPLE_ALPHA_TO_COVERAGE);
    };
    object.onAfterRender = renderer => {
        const gl = renderer.getContext();
        gl.disable(gl.SAMPLE_ALPHA_TO_COVERAGE);
    };
}

// Figures that can share a draw call: they have the same triangles and materials.
class Batch {
    // `kind`: see `Figures.KindsFor`
    constructor(mesh, {key, triangles, scene, material, layer, order, picture, paint, isTwoSided, isMirrored, noShadow,
        keepsShadow}) {
        Object.assign(this, {key, mesh, triangles, layer, order, scene, paint, isMirrored, noShadow, keepsShadow});
        this.figures = 0;
        this.calls = [];
        this.used = 0;    // of these calls, for this picture
        const isFigure = material === "clear" && mesh.parts.length > 1;
        this.passes = !isFigure ? [material] : picture ? ["depth", "clear"] : ["twice"];
        this.materials = plainMaterials;
        if (picture) this.AddPicture(isTwoSided);
    }

    // `look`, which `Figures.Show` sets, then describes the picture on these figures.
    AddPicture(isTwoSided) {
        this.picture = new PictureUniforms();
        this.materials = MakeMaterials(this.picture, isTwoSided ? THREE.DoubleSide : THREE.FrontSide);
    }

    NextCall() {
        if (this.used === this.calls.length) this.calls.push(new Call(this));
        const call = this.calls[this.used++];
        call.values = 0;
        return call;
    }

    // Solid things need only one.
    OnlyCall() { return this.used ? this.calls[0] : this.NextCall(); }

    // Call it when all figures in sight have been added to the calls.
    Show() {
        if (this.picture) this.picture.Set(this.look);
        const isReady = !this.picture || this.picture.areLoaded;
        this.calls.forEach((call, i) => call.Show(isReady && i < this.used));
        this.used = 0;
    }

    Remove() {
        for (const {geometry, objects} of this.calls) {
            this.scene.remove(...objects);
            geometry.dispose();
        }
        if (this.picture) for (const name in this.materials) this.materials[name].dispose();
    }
}

class Call {
    constructor(batch) {
        const {mesh, triangles, materials, picture, scene, passes} = batch;
        this.batch = batch;
        this.geometry = new THREE.InstancedBufferGeometry();
        this.geometry.setIndex(triangles);
        for (const name in mesh.attributes) this.geometry.setAttribute(name, mesh.attributes[name]);
        if (passes[0] === "water") this.geometry.setAttribute("inside", mesh.Inside());
        if (picture) this.geometry.setAttribute("uv", mesh.PlacesInPicture());
        this.objects = passes.map(name => {
            const object = new THREE.Mesh(this.geometry, materials[name]);
            object.shadow = materials.shadow;
            if (name === "fading") CoverSamples(object);
            object.frustumCulled = false;
            object.matrixAutoUpdate = false;
            if (batch.isMirrored) object.matrixWorld.elements[0] = -1;  // tells three.js which sides are the fronts
            object.layers.set(batch.layer);
            object.renderOrder = batch.order;
            return object;
        });
        scene.add(...this.objects);
        this.MakeRoom(2);  // grows: most calls for translucent things draw a single one
    }

    // `data`: the store's. `shown`: the opacity in this call. Without opacity, the figure only writes its depth.
    Add({start, matrices}, data, shown) {
        if (this.values === this.instances.array.length) this.MakeRoom(this.instances.count * 2);
        const {array} = this.instances, first = this.values, colors = (start + BALL + COLORS * this.batch.paint) * 4;
        for (let i = 0; i < 4 * COLORS; ++i) array[first + i] = data[colors + i];
        for (let i = 0; i < 4 * MATRIX; ++i) array[first + 4 * COLORS + i] = data[matrices * 4 + i];
        array[first + 3] = shown;
        this.values += INSTANCE;
    }

    Show(isVisible) {
        for (const object of this.objects) object.visible = isVisible && this.values > 0;
        this.geometry.maxInstancedCount = this.values / INSTANCE;
        this.instances.updateRange.count = this.values;
        this.instances.needsUpdate = true;
    }

    MakeRoom(count) {
        const before = this.instances;
        this.geometry.dispose();
        this.instances = new THREE.InstancedInterleavedBuffer(new Float32Array(count * INSTANCE), INSTANCE);
        this.instances.setUsage(THREE.DynamicDrawUsage);
        if (before) this.instances.array.set(before.array);
        ["tint", "added", "rootX", "rootY", "rootZ"].forEach((name, i) => {
            this.geometry.setAttribute(name, new THREE.InterleavedBufferAttribute(this.instances, 4, i * 4));
        });
    }
}

// Decides what is worth drawing: figures in the camera's layers and view that are larger than `smallest`, a share of
// its height.
export class Sight {
    constructor(camera, smallest) {
        const both = new THREE.Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
        const {planes} = new THREE.Frustum().setFromMatrix(both);
        this.planes = planes.flatMap(({normal, constant}) => [...normal.toArray(), constant]);
        this.eye = new THREE.Vector3().setFromMatrixPosition(camera.matrixWorld);
        this.ahead = new THREE.Vector3(0, 0, -1).transformDirection(camera.matrixWorld);
        this.layers = camera.layers.mask;
        this.smallest = smallest / camera.projectionMatrix.elements[5];
        this.isFlat = camera.projectionMatrix.elements[15] === 1;  // distant things aren't smaller
    }

    // The values of the ball start at `at` in `data`.
    Sees(data, at) {
        const {planes, eye} = this, x = data[at], y = data[at + 1], z = data[at + 2], radius = data[at + 3];
        const distance = this.isFlat ? 1 : Math.sqrt((x - eye.x) ** 2 + (y - eye.y) ** 2 + (z - eye.z) ** 2);
        if (radius <= this.smallest * distance) return false;
        for (let i = 0; i < planes.length; i += 4) {
            if (planes[i] * x + planes[i + 1] * y + planes[i + 2] * z + planes[i + 3] < -radius) return false;
        }
        return true;
    }

    // Along the camera's view.
    DistanceTo({world: {elements}}) {
        const {x, y, z} = this.ahead;
        return x * elements[12] + y * elements[13] + z * elements[14];
    }
}

export class Figures {
    constructor(solid, clear) {
        this.scenes = {solid, clear};
        this.store = new Store();
        this.batches = new Map();
        this.shown = new Set();
    }

    Add(mesh) { return {mesh, texels: 0, start: 0, matrices: 0, batches: []}; }

    Remove(figure) {
        this.Leave(figure);
        this.store.Move(figure, 0);
        this.shown.delete(figure);
    }

    // Chooses the colours and the batches for the look of a piece. `fade`: the opacity of its motion.
    Show(figure, id, look, fade, isMirrored) {
        if (figure.look === look && figure.fade === fade && figure.isMirrored === isMirrored) return;
        const paints = look.paints || [look], {parts} = figure.mesh, first = BALL + COLORS * paints.length;
        this.store.Move(figure, first + MATRIX * parts.length);
        const matrices = figure.start + first;
        Object.assign(figure, {look, fade, isMirrored, matrices});
        paints.forEach(({color: [red, green, blue, opacity] = [1, 1, 1, 1], glow = [0, 0, 0]}, paint) => {
            const values = [red, green, blue, opacity * fade, ...glow, parts.length > 1 ? matrices : 0];
            this.store.data.set(values, (figure.start + BALL + COLORS * paint) * 4);
        });
        const batches = this.KindsFor(figure, paints, id).map(kind => this.Join(figure.mesh, kind));
        this.Leave(figure);
        figure.batches = batches;
        this.shown.add(figure);
    }

    // The opacity of a paint.
    OpacityOf({start}, paint) { return this.store.data[(start + BALL + COLORS * paint) * 4 + 3]; }

    KindsFor(figure, paints, id) {
        const {mesh, look, isMirrored} = figure, {layer, noShadow} = look, found = [];
        mesh.SurfacesFor(paints.length).forEach((surface, number) => {
            const {paint, isCover, look: {isTwoSided}} = surface;
            const {additive, water, picture: own, isClear, keepsShadow} = paints[paint];
            const opacity = this.OpacityOf(figure, paint), order = (look.order || 0) + (isCover ? 0.5 : 0);
            if (opacity <= LEAST && !keepsShadow) return;
            const picture = own ? paints[paint] : mesh.isFromArtist && surface.look;  // a material's replaces the mesh's
            const clear = water ? "water" : "clear";
            let kinds = [["solid", opacity < 0.996 ? "fading" : "solid"], ["clear", clear]];  // triangles, material
            if (additive) kinds = [["all", "additive"]];
            else if (isClear && !keepsShadow) kinds = [["all", clear]];
            for (const [kind, material] of kinds) {
                const triangles = surface[kind], scene = this.scenes[kind === "solid" ? "solid" : "clear"];
                if (!triangles.count) continue;
                const owner = own ? id : "";  // because it may move
                const key = [mesh.id, paints.length, number, kind, material, layer, order, owner, Boolean(picture),
                    isMirrored, noShadow, keepsShadow].join();
                found.push({key, triangles, scene, material, layer, order, picture, paint, isTwoSided, isMirrored, noShadow,
                    keepsShadow});
            }
        });
        return found;
    }

    Join(mesh, kind) {
        if (!this.batches.has(kind.key)) this.batches.set(kind.key, new Batch(mesh, kind));
        const batch = this.batches.get(kind.key);
        ++batch.figures;
        batch.look = kind.picture;
        return batch;
    }

    Leave({batches}) {
        for (const batch of batches) {
            if (--batch.figures) continue;
            batch.Remove();
            this.batches.delete(batch.key);
        }
    }

    // `world`: the figure's place.
    Place(figure, world, pose) {
        const {data} = this.store, {center: {x, y, z}, radius} = figure.mesh.ball, {elements} = world;
        const first = figure.start * 4;
        for (let i = 0; i < 3; ++i) {
            data[first + i] = elements[i] * x + elements[i + 4] * y + elements[i + 8] * z + elements[i + 12];
        }
        data[first + 3] = radius * world.getMaxScaleOnAxis();
        pose.Write(world, data, figure.matrices * 4);
        figure.world = world;
        this.store.changed = true;
    }

    // Sets `matrix` to that from the joint of a part to the world.
    ReadPart({matrices}, part, {elements}) {
        const first = (matrices + part * MATRIX) * 4;
        for (let i = 0; i < 12; ++i) elements[i % 4 * 4 + (i >> 2)] = this.store.data[first + i];
    }

    // Call it before each picture. `isSun`: only what casts shadows counts, and translucent things don't.
    Choose(sight, isSun = false) {
        const {store: {data}, scenes: {solid}} = this, clear = [];
        for (const figure of this.shown) {
            if (!sight.Sees(data, figure.start * 4)) continue;
            for (const batch of figure.batches) {
                const opacity = this.OpacityOf(figure, batch.paint), isSolid = batch.scene === solid;
                if (!(sight.layers & 1 << batch.layer) || (isSun ? batch.noShadow || !isSolid : opacity <= LEAST)) continue;
                if (!isSolid) clear.push({batch, figure, opacity, distance: sight.DistanceTo(figure)});
                else batch.OnlyCall().Add(figure, data, isSun && batch.keepsShadow ? 1 : opacity);
            }
        }
        this.ChooseClear(clear, sight.isFlat ? -Infinity : sight.eye.y);
        for (const batch of this.batches.values()) batch.Show();
        if (this.store.changed) this.store.texture.needsUpdate = true;
        this.store.changed = false;
    }

    // Translucent surfaces are drawn from back to front. Seen from above, lower things never cover higher ones, so they
    // may be drawn before these: the shadows below a crowd need only one call.
    ChooseClear(clear, eyeHeight) {
        const {data} = this.store, calls = [];  // in the order in which they are drawn
        clear.sort((a, b) => a.batch.order - b.batch.order || b.distance - a.distance);
        for (const {batch, figure, opacity} of clear) {
            const middle = data[figure.start * 4 + 1], reach = HalfHeight(figure) * REACH;
            let i = calls.length - 1;
            while (i >= 0 && calls[i].batch !== batch && middle + reach < Math.min(calls[i].lowest, eyeHeight)) --i;
            let call = calls[i];
            if (!call || call.batch !== batch || batch.passes.length > 1) {
                calls.push(call = batch.NextCall());
                call.lowest = Infinity;
                for (const object of call.objects) object.renderOrder = batch.order + calls.length * CALL_ORDER;
            }
            call.lowest = Math.min(call.lowest, middle - reach);
            if (batch.passes[0] === "twice") call.Add(figure, data, 0);
            call.Add(figure, data, opacity);
        }
    }
}

// Of the box around a figure.
function HalfHeight({mesh: {size}, world: {elements}}) {
    return (Math.abs(elements[1]) * size.x + Math.abs(elements[5]) * size.y + Math.abs(elements[9]) * size.z) / 2;
}
