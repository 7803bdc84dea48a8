import {pictureCode, PictureUniforms, vertexPictureCode} from "./pictures.js";
import {lightCode, surroundings} from "./shading.js";

// Particles, trails and lines.

const WHITE = [1, 1, 1, 1];
const MAX_PARTICLES = 4096;  // in each layer; new ones replace the oldest
const GRAVITY = 9.81;
const TINTS = 64;            // colours of effects in a row of their texture
const CLOCK = 4096;          // seconds; the graphics card's numbers can't hold the time of a whole day exactly
const BIRTH_SECONDS = 0.5;   // an effect that has played longer doesn't repeat its first burst for a new page
// Among things with the same order, trails are drawn after meshes, and particles last. The client's steps between the
// queues of two materials are larger.
const BAND_ORDER = 5e-5, PARTICLE_ORDER = 1e-4;

function EffectMaterial(options) {
    return new THREE.ShaderMaterial({
        transparent: true,
        depthWrite: false,
        side: THREE.DoubleSide,
        // The shaders multiply colours with their opacity, so that one call draws both glowing and dull particles.
        blending: THREE.CustomBlending,
        blendSrc: THREE.OneFactor,
        blendDst: THREE.OneMinusSrcAlphaFactor,
        ...options,
    });
}

function AddToScene(scene, geometry, material, layer, order) {
    const object = new THREE.Mesh(geometry, material);
    object.frustumCulled = false;
    object.matrixAutoUpdate = false;
    object.layers.set(layer);
    object.renderOrder = order;
    scene.add(object);
    return object;
}

// The colour of each effect, which also tints its particles in flight. The first one is white, and shared when there
// are too many effects.
class Tints {
    constructor(count) {
        this.data = new Float32Array(count * 4).fill(1);
        this.texture = new THREE.DataTexture(this.data, TINTS, count / TINTS, THREE.RGBAFormat, THREE.FloatType);
        this.free = Array.from({length: count - 1}, (_, i) => i + 1);
    }

    Take() { return this.free.shift() || 0; }

    // Others take it last, so that the particles that are left keep their colour.
    Return(index) { if (index) this.free.push(index); }

    Set(index, tint) {
        if (!index || tint.every((value, i) => this.data[index * 4 + i] === Math.fround(value))) return;
        this.data.set(tint, index * 4);
        this.texture.needsUpdate = true;
    }
}
const tints = new Tints(MAX_PARTICLES);
tints.texture.needsUpdate = true;

const particleClock = {value: 0};
const particleMaterial = EffectMaterial({
    uniforms: {...surroundings, now: particleClock, tints: {value: tints.texture}},
    vertexShader: `
        attribute vec4 birth, flight;  // place and time; speed and length of the life
        attribute vec4 shape;          // size, its factor at the end, gravity, glow (0 or 1) + 2 * index of the tint
        attribute vec4 startColor, endColor;
        uniform float now;
        uniform highp sampler2D tints;
        varying vec4 color;
        varying vec2 corner;
        varying vec3 world;
        varying float glow;
        void main() {
            float age = now - birth.w, share = age / flight.w;
            world = birth.xyz + flight.xyz * age - vec3(0, 0.5 * shape.z * age * age, 0);
            float size = share >= 0.0 && share < 1.0 ? shape.x * mix(1.0, shape.y, share) : 0.0;
            glow = mod(shape.w, 2.0);
            int tint = int(shape.w) / 2;
            color = mix(startColor, endColor, share) * texelFetch(tints, ivec2(tint % ${TINTS}, tint / ${TINTS}), 0);
            corner = position.xy;
            vec4 seen = viewMatrix * vec4(world, 1.0);
            seen.xy += corner * size * 0.5;
            gl_Position = projectionMatrix * seen;
        }`,
    fragmentShader: `
        varying vec4 color;
        varying vec2 corner;
        varying vec3 world;
        varying float glow;
        ${lightCode}
        void main() {
            float distance = length(corner);
            if (distance >= 1.0) discard;
            float alpha = color.a * smoothstep(1.0, mix(0.4, 0.1, glow), distance);
            vec3 light = ToLight(color.rgb) * mix((ambient + 0.5) * daylight.x, vec3(1.15), glow);
            light = Finish(light, world) * alpha;
            gl_FragColor = vec4(light, Cover(light, alpha * (1.0 - 0.45 * glow)));
        }`,
});

// A particle is written once, at its birth; the graphics card moves it.
class ParticleLayer {
    constructor(scene, layer, order) {
        const geometry = this.geometry = new THREE.InstancedBufferGeometry();
        const corners = new Float32Array([-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, 1, 0]);
        geometry.setAttribute("position", new THREE.BufferAttribute(corners, 3));
        geometry.setIndex([0, 1, 2, 0, 2, 3]);
        for (const name of ["birth", "flight", "shape", "startColor", "endColor"]) {
            const attribute = new THREE.InstancedBufferAttribute(new Float32Array(MAX_PARTICLES * 4), 4);
            geometry.setAttribute(name, attribute.setUsage(THREE.DynamicDrawUsage));
        }
        geometry.maxInstancedCount = 0;
        this.object = AddToScene(scene, geometry, particleMaterial, layer, order + PARTICLE_ORDER);
        this.next = this.lastDeath = 0;
        this.Forget();
    }

    Add(values, death) {
        for (const name in values) this.geometry.attributes[name].array.set(values[name], this.next * 4);
        this.first = Math.min(this.first, this.next);
        this.end = Math.max(this.end, ++this.next);
        this.geometry.maxInstancedCount = Math.max(this.geometry.maxInstancedCount, this.next);
        this.next %= MAX_PARTICLES;
        this.lastDeath = Math.max(this.lastDeath, death);
    }

    Upload(now) {
        this.object.visible = now < this.lastDeath;
        if (!this.object.visible) this.next = this.geometry.maxInstancedCount = 0;
        if (this.first >= this.end) return;
        for (const name of ["birth", "flight", "shape", "startColor", "endColor"]) {
            const attribute = this.geometry.attributes[name];
            Object.assign(attribute.updateRange, {offset: this.first * 4, count: (this.end - this.first) * 4});
            attribute.needsUpdate = true;
        }
        this.Forget();
    }

    Forget() {
        this.first = MAX_PARTICLES;
        this.end = 0;
    }
}

export class Particles {
    constructor(scene) {
        this.scene = scene;
        this.layers = new Map();
    }

    Layer({layer = 0, order = 0}) {
        const key = `${layer} ${order}`;
        if (!this.layers.has(key)) this.layers.set(key, new ParticleLayer(this.scene, layer, order));
        return this.layers.get(key);
    }

    Upload(now) {
        particleClock.value = now % CLOCK;
        for (const layer of this.layers.values()) layer.Upload(now);
    }
}

export class Emitter {
    constructor(particles) {
        this.particles = particles;
        this.tint = tints.Take();
    }

    // `age`: seconds since the effect started, in the game's time.
    Advance(look, world, age, now, seconds) {
        const {playing, started, duration = 1, looping, rate = 0, burst = 0, tint = WHITE, opacity = 1} = look;
        tints.Set(this.tint, [...tint.slice(0, 3), tint[3] * opacity]);
        if (!playing) return;
        const round = looping && duration > 0 ? Math.floor(age / duration) : 0;
        const isNew = this.started !== started;
        if (isNew) {
            this.started = started;
            this.waiting = 0;
        }
        if (isNew ? age < BIRTH_SECONDS : round !== this.round) this.Emit(look, world, now, burst);
        this.round = round;
        if (!looping && age > duration) return;
        this.waiting += rate * Math.min(seconds, 0.1);
        this.Emit(look, world, now, Math.floor(this.waiting));
        this.waiting %= 1;
    }

    Emit(look, world, now, count) {
        const {radius = 0, size = 0.1, endSize = 1, speed = 1, life = 1, gravity = 0, color, glow} = look;
        const layer = this.particles.Layer(look);
        for (let i = 0; i < Math.min(count, MAX_PARTICLES / 4); ++i) {
            place.set(Gauss(), Gauss(), Gauss()).normalize().multiplyScalar(radius * Math.cbrt(Math.random()));
            place.applyMatrix4(world);
            const way = Direction(look.spread || 0).transformDirection(world).multiplyScalar(speed * Vary());
            const lives = life * Vary();
            layer.Add({
                birth: [place.x, place.y, place.z, now % CLOCK],
                flight: [way.x, way.y, way.z, lives],
                shape: [size * Vary(), endSize, gravity * GRAVITY, (glow ? 1 : 0) + 2 * this.tint],
                startColor: color || [1, 1, 1, 1],
                endColor: look.endColor || color || [1, 1, 1, 0],
            }, now + lives);
        }
    }

    Remove() { tints.Return(this.tint); }
}

const place = new THREE.Vector3(), direction = new THREE.Vector3();
const Vary = () => 0.8 + Math.random() * 0.4;
const Gauss = () => Math.random() + Math.random() + Math.random() - 1.5;

// A random direction within `spread` degrees around the forward axis, evenly over the cone.
function Direction(spread) {
    const cosine = 1 - Math.random() * (1 - Math.cos(Math.min(spread, 180) * Math.PI / 180));
    const sine = Math.sqrt(1 - cosine * cosine), turn = Math.random() * Math.PI * 2;
    return direction.set(sine * Math.cos(turn), sine * Math.sin(turn), -cosine);
}

// `picture`: the uniforms of a picture on it.
const MakeBandMaterial = picture => EffectMaterial({
    uniforms: {...surroundings, ...picture},
    defines: picture ? {PICTURE: 1} : {},
    vertexShader: `
        attribute vec4 paint;
        varying vec4 color;
        varying vec3 world;
        varying float across;
        ${vertexPictureCode}
        void main() {
            color = paint;
            world = position;
            across = uv.y;
            PlacePicture();
            gl_Position = projectionMatrix * viewMatrix * vec4(position, 1.0);
        }`,
    fragmentShader: `
        varying vec4 color;
        varying vec3 world;
        varying float across;
        ${lightCode}
        ${pictureCode}
        void main() {
            vec4 surface = vec4(ToLight(color.rgb), color.a) * Picture();
            #ifndef PICTURE
            surface.a *= smoothstep(0.0, 0.2, 0.5 - abs(across - 0.5));
            #endif
            vec3 light = Finish(surface.rgb * 1.2, world) * surface.a;
            gl_FragColor = vec4(light, Cover(light, surface.a * 0.6));
        }`,
});
const plainBandMaterial = MakeBandMaterial();

// A strip of triangles between two rows of points, in the world. `Trail` and `Line` derive from it.
class Band {
    constructor(scene, {layer, order = 0, picture}, length) {
        this.geometry = new THREE.BufferGeometry();
        for (const [name, width] of [["position", 3], ["paint", 4], ["uv", 2]]) {
            const attribute = new THREE.BufferAttribute(new Float32Array(length * 2 * width), width);
            this.geometry.setAttribute(name, attribute.setUsage(THREE.DynamicDrawUsage));
        }
        const corners = [];
        for (let i = 0; i < 2 * length - 2; i += 2) corners.push(i, i + 1, i + 2, i + 2, i + 1, i + 3);
        this.geometry.setIndex(corners);
        this.picture = picture && new PictureUniforms();
        this.material = picture ? MakeBandMaterial(this.picture) : plainBandMaterial;
        this.object = AddToScene(scene, this.geometry, this.material, layer, order + BAND_ORDER);
    }

    // `a` and `b`: the points of both edges. `along`: how far they are on the way to its end, from 0 to 1.
    Set(index, a, b, along, [red, green, blue, alpha]) {
        const {position, paint, uv} = this.geometry.attributes;
        position.array.set([a.x, a.y, a.z, b.x, b.y, b.z], index * 6);
        paint.array.set([red, green, blue, alpha, red, green, blue, alpha], index * 8);
        uv.array.set([along, 0, along, 1], index * 4);
    }

    Show(count, look) {
        if (this.picture) this.picture.Set(look);
        this.object.visible = count > 1 && (!this.picture || this.picture.areLoaded);
        this.geometry.setDrawRange(0, Math.max(0, count - 1) * 6);
        for (const name in this.geometry.attributes) this.geometry.attributes[name].needsUpdate = true;
    }

    Remove() {
        this.object.parent.remove(this.object);
        this.geometry.dispose();
        if (this.picture) this.material.dispose();
    }
}

export const FASTEST = 50;  // metres in a second; whatever moves faster jumps
const MAX_TRAIL = 64;
const Between = ([start, end], along) => start + (end - start) * along;

export class Trail extends Band {
    constructor(scene, look) {
        super(scene, look, MAX_TRAIL);
        this.steps = [];  // newest first
    }

    Advance(look, world, now, seconds) {
        const {ends, widths = [1, 1], life = 0.2, color = WHITE, opacity: most = 1, emits} = look;
        if (emits) {
            const [a, b] = [0, 3].map(start => new THREE.Vector3().fromArray(ends, start).applyMatrix4(world));
            const [last, before] = this.steps;
            if (last && last.a.distanceTo(a) > 1 + FASTEST * seconds) this.steps = [];
            // The newest step moves on until the one before it is old enough: the steps must last for the whole life.
            else if (before && last.now - before.now < life / (MAX_TRAIL - 2)) this.steps.shift();
            this.steps.unshift({a, b, now});
        }
        this.steps = this.steps.filter(step => now - step.now < life).slice(0, MAX_TRAIL);
        this.steps.forEach(({a, b, now: then}, i) => {
            const along = (now - then) / life, cut = (1 - Between(widths, along)) / 2;
            const opacity = most * color[3] * (1 - along) * (1 - along);
            this.Set(i, a.clone().lerp(b, cut), b.clone().lerp(a, cut), along, [...color.slice(0, 3), opacity]);
        });
        this.Show(this.steps.length, look);
    }
}

// Turns its flat side to the camera.
export class Line extends Band {
    constructor(scene, look) {
        super(scene, look, look.points.length / 3);
        this.count = look.points.length / 3;
    }

    Advance(look, world, eye) {
        const {points, widths = [0.1, 0.1], color = WHITE, opacity = 1} = look, places = [];
        for (let i = 0; i < this.count; ++i) {
            places.push(new THREE.Vector3().fromArray(points, i * 3).applyMatrix4(world));
        }
        places.forEach((place, i) => {
            const way = places[Math.min(i + 1, this.count - 1)].clone().sub(places[Math.max(i - 1, 0)]);
            const along = i / Math.max(this.count - 1, 1);
            const side = way.cross(eye.clone().sub(place)).setLength(Between(widths, along) / 2);
            const shown = [...color.slice(0, 3), color[3] * opacity];
            this.Set(i, place.clone().add(side), place.clone().sub(side), along, shown);
        });
        this.Show(this.count, look);
    }
}
