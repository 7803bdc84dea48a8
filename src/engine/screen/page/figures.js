import {CoverSamples, MakeMaterials, plainMaterials} from "./figure_materials.js";
import {BALL, COLORS, MATRIX, PAINT, Store} from "./figure_store.js";
import {REACH} from "./meshes.js";
import {PictureUniforms} from "./pictures.js";

// Draws all figures and scenery. Those that share a mesh share one draw call: a texture holds the matrices of each
// figure's parts, and each vertex looks up that of its own part. The colours and the first matrix are attributes. These
// are much quicker, and most scenery has only one part.
//
// Solid things are drawn first, also those that are fading: they cover only a part of each pixel (`samples`) and of
// the pixels around it. So effects behind them and inside of them stay visible. What has translucent colours is drawn
// later, from back to front.

const INSTANCE = 4 * (COLORS + MATRIX);  // numbers of a figure that are attributes
const LEAST = 0.004;                     // opacity that one can see
const CALL_ORDER = 1e-8;  // between two calls: thousands of them still come before trails of the same order

// Figures that can share a draw call: they have the same triangles and materials.
class Batch {
    // `kind`: see `Figures.KindsFor`
    constructor(mesh, kind) {
        Object.assign(this, kind, {mesh, figures: 0, calls: []});
        this.used = 0;  // of these calls, for this picture
        const {material, look, side} = kind, isFigure = material === "clear" && mesh.parts.length > 1;
        this.passes = !isFigure ? [material] : look ? ["depth", "clear"] : ["twice"];
        this.picture = look && new PictureUniforms();
        this.materials = look ? MakeMaterials(this.picture, side) : plainMaterials;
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
        [...Object.keys(PAINT), "rootX", "rootY", "rootZ"].forEach((name, i) => {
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

    // The values of the ball start at `at` in `data`. Plain numbers, because this looks at thousands of figures.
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
        Object.assign(figure, {look, fade, isMirrored, matrices, opacity: look.opacity ?? 1});
        paints.forEach((look, paint) => {
            const values = Object.values(PAINT).flatMap(Make => Make(look, fade, parts.length > 1 ? matrices : 0));
            this.store.data.set(values, (figure.start + BALL + COLORS * paint) * 4);
        });
        const batches = this.KindsFor(figure, paints, id).map(kind => this.Join(figure.mesh, kind));
        this.Leave(figure);
        figure.batches = batches;
        this.shown.add(figure);
    }

    // The opacity of a paint, without that of the figure's object.
    OpacityOf({start}, paint) { return this.store.data[(start + BALL + COLORS * paint) * 4 + 3]; }

    KindsFor(figure, paints, id) {
        const {mesh, isMirrored, look: {layer, noShadow, order: place = 0}} = figure, found = [];
        mesh.SurfacesFor(paints.length).forEach((surface, number) => {
            const {paint} = surface, side = surface.look.isTwoSided ? THREE.DoubleSide : THREE.FrontSide;
            const {additive, water, picture: own, isClear} = paints[paint];
            const opacity = this.OpacityOf(figure, paint), order = place + surface.order;
            if (opacity <= LEAST) return;
            const look = own ? paints[paint] : mesh.isFromArtist && surface.look;  // a material's replaces the mesh's
            const clear = water ? "water" : "clear";
            const solid = opacity * figure.opacity < 0.996 ? "fading" : "solid";
            let kinds = [["solid", solid], ["clear", clear]];  // triangles, material
            if (additive) kinds = [["all", "additive"]];
            else if (isClear) kinds = [["all", clear]];
            for (const [kind, material] of kinds) {
                const triangles = surface[kind], scene = this.scenes[kind === "solid" ? "solid" : "clear"];
                if (!triangles.count) continue;
                const owner = own ? id : "";  // because it may move
                const shared = {material, layer, order, isMirrored, noShadow};
                const key = [mesh.id, paints.length, number, kind, owner, !look, ...Object.values(shared)].join();
                found.push({...shared, key, triangles, scene, paint, look, side});
            }
        });
        return found;
    }

    Join(mesh, kind) {
        if (!this.batches.has(kind.key)) this.batches.set(kind.key, new Batch(mesh, kind));
        const batch = this.batches.get(kind.key);
        ++batch.figures;
        batch.look = kind.look;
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
                const own = this.OpacityOf(figure, batch.paint), isSolid = batch.scene === solid;
                const opacity = isSun ? own : own * figure.opacity;  // scenery that fades keeps its shadow
                if (!(sight.layers & 1 << batch.layer)) continue;
                if (isSun ? batch.noShadow || !isSolid : opacity <= LEAST) continue;
                if (!isSolid) clear.push({batch, figure, opacity, distance: sight.DistanceTo(figure)});
                else batch.OnlyCall().Add(figure, data, opacity);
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
