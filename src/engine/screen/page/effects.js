import {lightCode, surroundings} from "./shading.js";

// Particles, trails and lines.

const MAX_PARTICLES = 4096;  // in each layer; new ones replace the oldest
const GRAVITY = 9.81;
const CLOCK = 4096;          // seconds; the graphics card's numbers can't hold the time of a whole day exactly
const BIRTH_SECONDS = 0.5;   // an effect that has played longer doesn't repeat its first burst for a new page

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

const particleClock = {value: 0};
const particleMaterial = EffectMaterial({
    uniforms: {...surroundings, now: particleClock},
    vertexShader: `
        attribute vec4 birth, flight;  // place and time; speed and length of the life
        attribute vec4 shape;          // size, its factor at the end, gravity, glow
        attribute vec4 startColor, endColor;
        uniform float now;
        varying vec4 color;
        varying vec2 corner;
        varying vec3 world;
        varying float glow;
        void main() {
            float age = now - birth.w, share = age / flight.w;
            world = birth.xyz + flight.xyz * age - vec3(0, 0.5 * shape.z * age * age, 0);
            float size = share >= 0.0 && share < 1.0 ? shape.x * mix(1.0, shape.y, share) : 0.0;
            color = mix(startColor, endColor, share);
            glow = shape.w;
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
            gl_FragColor = vec4(Finish(light, world) * alpha, alpha * (1.0 - 0.45 * glow));
        }`,
});

// A particle is written once, at its birth; the graphics card moves it.
class ParticleLayer {
    constructor(scene, layer) {
        const geometry = this.geometry = new THREE.InstancedBufferGeometry();
        const corners = new Float32Array([-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, 1, 0]);
        geometry.setAttribute("position", new THREE.BufferAttribute(corners, 3));
        geometry.setIndex([0, 1, 2, 0, 2, 3]);
        for (const name of ["birth", "flight", "shape", "startColor", "endColor"]) {
            const attribute = new THREE.InstancedBufferAttribute(new Float32Array(MAX_PARTICLES * 4), 4);
            geometry.setAttribute(name, attribute.setUsage(THREE.DynamicDrawUsage));
        }
        geometry.maxInstancedCount = 0;
        this.object = AddToScene(scene, geometry, particleMaterial, layer, 1000);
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

    Layer(layer) {
        if (!this.layers.has(layer)) this.layers.set(layer, new ParticleLayer(this.scene, layer));
        return this.layers.get(layer);
    }

    Upload(now) {
        particleClock.value = now % CLOCK;
        for (const layer of this.layers.values()) layer.Upload(now);
    }
}

export class Emitter {
    constructor(particles) { this.particles = particles; }

    // `age`: seconds since the effect started, in the game's time.
    Advance(look, world, age, now, seconds) {
        const {playing, started, duration = 1, looping, rate = 0, burst = 0} = look;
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
        const layer = this.particles.Layer(look.layer || 0);
        for (let i = 0; i < Math.min(count, MAX_PARTICLES / 4); ++i) {
            place.set(Gauss(), Gauss(), Gauss()).normalize().multiplyScalar(radius * Math.cbrt(Math.random()));
            place.applyMatrix4(world);
            const way = Direction(look.spread || 0).transformDirection(world).multiplyScalar(speed * Vary());
            const lives = life * Vary();
            layer.Add({
                birth: [place.x, place.y, place.z, now % CLOCK],
                flight: [way.x, way.y, way.z, lives],
                shape: [size * Vary(), endSize, gravity * GRAVITY, glow ? 1 : 0],
                startColor: color || [1, 1, 1, 1],
                endColor: look.endColor || color || [1, 1, 1, 0],
            }, now + lives);
        }
    }

    Remove() {}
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

const bandMaterial = EffectMaterial({
    uniforms: {...surroundings},
    vertexShader: `
        attribute vec4 paint;
        attribute float across;
        varying vec4 color;
        varying vec3 world;
        varying float side;
        void main() {
            color = paint;
            world = position;
            side = across;
            gl_Position = projectionMatrix * viewMatrix * vec4(position, 1.0);
        }`,
    fragmentShader: `
        varying vec4 color;
        varying vec3 world;
        varying float side;
        ${lightCode}
        void main() {
            float alpha = color.a * smoothstep(1.0, 0.6, abs(side));
            gl_FragColor = vec4(Finish(ToLight(color.rgb) * 1.2, world) * alpha, alpha * 0.6);
        }`,
});

// A strip of triangles between two rows of points, in the world.
class Band {
    constructor(scene, layer, length) {
        this.length = length;
        this.geometry = new THREE.BufferGeometry();
        for (const [name, width] of [["position", 3], ["paint", 4], ["across", 1]]) {
            const attribute = new THREE.BufferAttribute(new Float32Array(length * 2 * width), width);
            this.geometry.setAttribute(name, attribute.setUsage(THREE.DynamicDrawUsage));
        }
        const corners = [];
        for (let i = 0; i < 2 * length - 2; i += 2) corners.push(i, i + 1, i + 2, i + 2, i + 1, i + 3);
        this.geometry.setIndex(corners);
        this.geometry.attributes.across.array.forEach((_, i, values) => { values[i] = i % 2 ? 1 : -1; });
        this.object = AddToScene(scene, this.geometry, bandMaterial, layer, 900);
    }

    // `a` and `b`: the points of both edges.
    Set(index, a, b, [red, green, blue, alpha]) {
        const {position, paint} = this.geometry.attributes;
        position.array.set([a.x, a.y, a.z, b.x, b.y, b.z], index * 6);
        paint.array.set([red, green, blue, alpha, red, green, blue, alpha], index * 8);
    }

    Show(count) {
        this.object.visible = count > 1;
        this.geometry.setDrawRange(0, Math.max(0, count - 1) * 6);
        this.geometry.attributes.position.needsUpdate = this.geometry.attributes.paint.needsUpdate = true;
    }

    Remove() {
        this.object.parent.remove(this.object);
        this.geometry.dispose();
    }
}

export const FASTEST = 50;  // metres in a second; whatever moves faster jumps
const MAX_TRAIL = 64;

export class Trail {
    constructor(scene, layer) {
        this.band = new Band(scene, layer, MAX_TRAIL);
        this.steps = [];  // newest first
    }

    Advance({ends, life = 0.2, color = [1, 1, 1, 1], emits}, world, now, seconds) {
        if (emits) {
            const [a, b] = [0, 3].map(start => new THREE.Vector3().fromArray(ends, start).applyMatrix4(world));
            const [last, before] = this.steps;
            if (last && last.a.distanceTo(a) > 1 + FASTEST * seconds) this.steps = [];
            // The newest step moves on until the one before it is old enough: the steps must last for the whole life.
            else if (before && last.now - before.now < life / (MAX_TRAIL - 2)) this.steps.shift();
            this.steps.unshift({a, b, now});
        }
        this.steps = this.steps.filter(step => now - step.now < life).slice(0, MAX_TRAIL);
        this.steps.forEach((step, i) => {
            const share = 1 - (now - step.now) / life;
            this.band.Set(i, step.a, step.b, [...color.slice(0, 3), color[3] * share * share]);
        });
        this.band.Show(this.steps.length);
    }

    Remove() { this.band.Remove(); }
}

// Turns its flat side to the camera.
export class Line {
    constructor(scene, layer, points) {
        this.count = points.length / 3;
        this.band = new Band(scene, layer, this.count);
    }

    Advance({points, widths = [0.1, 0.1], color = [1, 1, 1, 1]}, world, eye) {
        const places = [];
        for (let i = 0; i < this.count; ++i) {
            places.push(new THREE.Vector3().fromArray(points, i * 3).applyMatrix4(world));
        }
        places.forEach((place, i) => {
            const along = places[Math.min(i + 1, this.count - 1)].clone().sub(places[Math.max(i - 1, 0)]);
            const width = widths[0] + (widths[1] - widths[0]) * i / Math.max(this.count - 1, 1);
            const side = along.cross(eye.clone().sub(place)).setLength(width / 2);
            this.band.Set(i, place.clone().add(side), place.clone().sub(side), color);
        });
        this.band.Show(this.count);
    }

    Remove() { this.band.Remove(); }
}
