// Light, shadows, fog and sky: what all things of the scene have in common. Colours arrive as they look on a
// screen; they are turned into amounts of light (`ToLight`), and back at the end (`Finish`). Squares and roots are
// close enough to the screen's curve, and quick.

import "./three_names.js";

const MAX_LIGHTS = 8;
const MAX_SUNS = 4;      // of these; more of them would make a map too bright
const EXPOSURE = 0.8;    // even ground in the sun has the colours that its designer chose
const DAY = 0.85;        // with weaker lights in the map, the sky is darker, too
const VIEW_REACH = 50;   // metres; the small scenes that panels show are much farther away from each other
const LAMPS_AHEAD = 8;   // metres in front of the camera, where the player usually is; the nearest lamps count
const DIMMING = 0.3;     // seconds
const SHADOW_TEXELS = 1536;
const NOISE_TEXELS = 512;

export const ToLight = ([red, green, blue]) => new THREE.Color(red * red, green * green, blue * blue);
const DARK = {color: [0, 0, 0], way: new THREE.Vector3(0, 1, 0)};
const Strength = ({color}) => Math.max(...color.slice(0, 3)) ** 2;

// Shared by all materials: a change shows everywhere.
export const surroundings = {
    // Directions to the lights, and 0 as the fourth number. Lamps have a place instead, and 1 / range².
    lightWays: {value: Array.from({length: MAX_LIGHTS}, () => new THREE.Vector4(0, 1, 0, 0))},
    lightColors: {value: Array.from({length: MAX_LIGHTS}, () => new THREE.Color(0, 0, 0))},
    lights: {value: 0},
    lamp: {value: 0},  // light from the camera
    figureWay: {value: new THREE.Vector3(0, 1, 0)},  // a light for figures alone
    figureColor: {value: new THREE.Color(0, 0, 0)},
    daylight: {value: new THREE.Vector2(1, 1)},  // how much the sky lights the scenery, and figures; 0 to 1
    ambient: {value: ToLight([0.62, 0.66, 0.74])},
    fogColor: {value: new THREE.Color(0.6, 0.75, 0.88)},
    lowFogColor: {value: new THREE.Color(0.6, 0.75, 0.88)},
    fogHeights: {value: new THREE.Vector2(0, 1)},
    fogRange: {value: new THREE.Vector2(1e6, 2e6)},
    shadowMap: {value: null},
    shadowMatrix: {value: new THREE.Matrix4()},
    noise: {value: MakeNoise(NOISE_TEXELS)},
    time: {value: 0},     // in seconds
    samples: {value: 1},  // of each pixel
};

export const lightCode = `
    uniform vec4 lightWays[${MAX_LIGHTS}];
    uniform vec3 lightColors[${MAX_LIGHTS}], figureWay, figureColor, ambient;
    uniform vec3 fogColor, lowFogColor;
    uniform int lights;
    uniform float lamp;
    uniform vec2 fogRange, fogHeights, daylight;
    uniform highp sampler2D shadowMap;
    uniform mat4 shadowMatrix;
    uniform sampler2D noise;

    vec3 ToLight(vec3 color) { return color * color; }

    vec3 Finish(vec3 light, vec3 position) {
        float fog = smoothstep(fogRange.x, fogRange.y, distance(position, cameraPosition));
        vec3 air = mix(lowFogColor, fogColor, smoothstep(fogHeights.x, fogHeights.y, position.y));
        light = mix(light, air * daylight.x, fog);
        light = mix(light, 1.0 - exp(-light), smoothstep(0.6, 1.6, max(light.r, max(light.g, light.b))));
        return sqrt(light);
    }

    // Returns the opacity of a shining effect, whose colour is already multiplied with it. In pictures for panels, which
    // the lamp lights, the browser would turn colours that are brighter than their opacity into grey.
    float Cover(vec3 color, float opacity) {
        return max(opacity, lamp > 0.0 ? max(color.r, max(color.g, color.b)) : 0.0);
    }

    // A smooth value from 0 to 1, which repeats after 1 in both directions. From afar it has fewer details.
    // (Without a graphics card, a filtered texture would take much longer.)
    float Noise(vec2 place, float distance) {
        int level = int(clamp(log2(distance / 7.0), 0.0, 5.0)), last = ${NOISE_TEXELS - 1} >> level;
        vec2 texel = place * float(last + 1) - 0.5, share = fract(texel);
        ivec2 a = ivec2(floor(texel)) & last, b = (a + 1) & last;
        vec2 row0 = vec2(texelFetch(noise, a, level).r, texelFetch(noise, ivec2(b.x, a.y), level).r);
        vec2 row1 = vec2(texelFetch(noise, ivec2(a.x, b.y), level).r, texelFetch(noise, b, level).r);
        vec2 column = mix(row0, row1, share.y);
        return mix(column.x, column.y, share.x);
    }

    float Lit(ivec2 texel, float depth) { return step(depth, texelFetch(shadowMap, texel, 0).r); }

    // The lit share of 3 x 3 texels around the point, with soft steps between texels. Where the corners and
    // the middle agree, they are enough, and the loop ends at once. (Some devices run both sides of a branch, but no
    // skipped loop.) The corners alone would miss the shadow of a sword, which is as thin as a texel.
    float Sunlight(vec3 position, vec3 normal) {
        vec3 place = (shadowMatrix * vec4(position + normal * 0.15, 1.0)).xyz;
        vec2 fromCentre = abs(place.xy - 0.5);
        float edge = smoothstep(0.42, 0.5, max(fromCentre.x, fromCentre.y));
        if (edge >= 1.0 || place.z >= 1.0) return 1.0;
        vec2 texel = place.xy * ${SHADOW_TEXELS}.0 - 0.5, share = fract(texel);
        ivec2 first = ivec2(floor(texel)) - 1;
        float lit = Lit(first, place.z) + Lit(first + ivec2(3, 0), place.z) + Lit(first + ivec2(0, 3), place.z) +
            Lit(first + 3, place.z) + Lit(first + 1, place.z) + Lit(first + ivec2(2, 1), place.z) +
            Lit(first + ivec2(1, 2), place.z) + Lit(first + 2, place.z);
        int rows = lit == 0.0 || lit == 8.0 ? 0 : 4;
        lit = rows == 0 ? lit * 1.125 : 0.0;
        for (int y = 0; y < rows; y++) {
            float row = y == 0 ? 1.0 - share.y : y == 3 ? share.y : 1.0;
            for (int x = 0; x < 4; x++) {
                float column = x == 0 ? 1.0 - share.x : x == 3 ? share.x : 1.0;
                lit += row * column * Lit(first + ivec2(x, y), place.z);
            }
        }
        return max(lit / 9.0, edge);
    }

    // The last argument is 1 for figures and 0 for scenery.
    vec3 LightAt(vec3 position, vec3 normal, float figure) {
        // The sky lights from above, the ground reflects some warm light from below.
        vec3 light = ambient * mix(vec3(0.62, 0.56, 0.5), vec3(1.0, 1.06, 1.16), normal.y * 0.5 + 0.5);
        light *= mix(daylight.x, daylight.y, figure);
        light += lightColors[0] * max(dot(normal, lightWays[0].xyz), 0.0) * Sunlight(position, normal);
        light += figureColor * max(dot(normal, figureWay), 0.0) * figure;
        light += lamp * max(dot(normal, normalize(cameraPosition - position)), 0.0);
        for (int i = 1; i < lights; i++) {
            vec3 way = lightWays[i].xyz - position * sign(lightWays[i].w);
            float squared = max(dot(way, way), 1e-4), left = max(1.0 - squared * lightWays[i].w, 0.0);
            light += lightColors[i] * (left * left * inversesqrt(squared) * max(dot(normal, way), 0.0));
        }
        return light * ${EXPOSURE};
    }
`;

// What fills the background, and shows in water: a soft gradient, the sun and slow clouds.
export const skyCode = `
    uniform float time;

    vec3 SkyAt(vec3 to) {
        vec3 horizon = fogColor;
        vec3 zenith = horizon * vec3(0.22, 0.42, 0.78);
        vec3 light = mix(horizon, zenith, pow(clamp(to.y * 1.15, 0.0, 1.0), 0.6)) * daylight.x;
        float sun = max(dot(to, lightWays[0].xyz), 0.0);
        float disc = smoothstep(0.9993, 0.9997, sun);
        light += lightColors[0] * (0.1 * pow(sun, 8.0) + 0.35 * pow(sun, 120.0) + 3.0 * disc);
        if (to.y > 0.02) {
            vec2 cloud = to.xz / (to.y + 0.12) * 0.07 + time * 0.0006;
            float cover = texture2D(noise, cloud).r;
            cover = smoothstep(0.52, 0.78, cover) * smoothstep(0.02, 0.25, to.y);
            light = mix(light, (horizon * 0.35 + 0.62) * daylight.x, 0.75 * cover);
        }
        return light;
    }
`;

// Noise that repeats without seams, from broad patches to fine grains.
function MakeNoise(size) {
    const sum = new Float32Array(size * size);
    for (let cells = 4, weight = 1; cells <= size; cells *= 2, weight *= 0.72) {
        const values = new Float32Array(cells * cells).map(Math.random);
        for (let y = 0; y < size; ++y) {
            for (let x = 0; x < size; ++x) {
                sum[y * size + x] += weight * (Between(values, cells, x * cells / size, y * cells / size) - 0.5);
            }
        }
    }
    const grey = new Uint8ClampedArray(sum.map(value => value * 110 + 128));
    const texture = new THREE.DataTexture(grey, size, size, THREE.RedFormat);
    texture.wrapS = texture.wrapT = THREE.RepeatWrapping;
    texture.magFilter = THREE.LinearFilter;
    texture.minFilter = THREE.LinearMipmapNearestFilter;
    texture.generateMipmaps = true;
    texture.needsUpdate = true;
    return texture;
}

function Between(values, cells, x, y) {
    const column = Math.floor(x), row = Math.floor(y);
    const ease = share => share * share * (3 - 2 * share);
    const right = ease(x - column), down = ease(y - row);
    const at = (dx, dy) => values[(row + dy) % cells * cells + (column + dx) % cells];
    const row0 = at(0, 0) * (1 - right) + at(1, 0) * right, row1 = at(0, 1) * (1 - right) + at(1, 1) * right;
    return row0 * (1 - down) + row1 * down;
}

// The strongest light of the map is the sun, which casts shadows.
export class Lights {
    constructor() {
        this.camera = new THREE.OrthographicCamera(-1, 1, 1, -1, 0, 1);
        this.target = new THREE.WebGLRenderTarget(SHADOW_TEXELS, SHADOW_TEXELS, {
            minFilter: THREE.NearestFilter,
            magFilter: THREE.NearestFilter,
            depthTexture: new THREE.DepthTexture(SHADOW_TEXELS, SHADOW_TEXELS, THREE.FloatType),
        });
        this.target.depthTexture.minFilter = this.target.depthTexture.magFilter = THREE.NearestFilter;
        surroundings.shadowMap.value = this.target.depthTexture;
        this.dimmed = 0;  // when lamps were dimmed last, in seconds
        this.Set([]);
    }

    // `lights`: {color, place, way (the direction to the light), range (of a lamp), forFigures, only}
    Set(lights) {
        const sorted = [...lights].sort((a, b) => Strength(b) - Strength(a));
        this.near = sorted.filter(({range, only}) => range || only);
        const far = sorted.filter(light => !this.near.includes(light));
        // The light for figures lights everything when it is the only one.
        this.suns = far.some(({forFigures}) => !forFigures) ? far.filter(({forFigures}) => !forFigures) : far;
        this.forFigures = far.find(light => !this.suns.includes(light));
    }

    // Chooses the lights for what a camera shows: the suns, then the nearest lamps. `shows`: the "map", the effects in
    // "panels", or a "view" for a panel.
    Choose(view, shows) {
        const centre = view.Ahead(LAMPS_AHEAD), Distance = ({place}) => place.distanceTo(centre);
        const near = this.near.filter(light => {
            const {only = "map"} = light;
            return shows === "view" ? only !== "panels" && Distance(light) < VIEW_REACH : only === shows;
        }).sort((a, b) => Distance(a) - Distance(b));
        const suns = this.suns.length ? this.suns.slice(0, MAX_SUNS) : [DARK], {forFigures = DARK} = this;
        const lamps = shows === "map" ? this.Dim(near, MAX_LIGHTS - suns.length) : near;
        const shining = [...suns, ...lamps].slice(0, MAX_LIGHTS);
        shining.forEach(({color, way, place, range, share = 1}, i) => {
            surroundings.lightColors.value[i].copy(ToLight(color)).multiplyScalar(range ? share : 1);
            surroundings.lightWays.value[i].set(...(range ? place : way).toArray(), range ? 1 / range ** 2 : 0);
        });
        surroundings.lights.value = shining.length;
        surroundings.figureColor.value.copy(ToLight(forFigures.color));
        surroundings.figureWay.value.copy(forFigures.way);
        const day = shows !== "map" || !this.suns.length ? 1 : this.suns.reduce((sum, sun) => sum + Strength(sun), 0) / DAY;
        surroundings.daylight.value.set(day, Math.max(day, Strength(forFigures) / DAY)).clampScalar(0, 1);
    }

    // Returns the lamps that shine, at most `most`. Those that are no longer the nearest ones dim before others take
    // over. `share`: of a lamp's brightness.
    Dim(lamps, most) {
        const now = surroundings.time.value, step = (now - this.dimmed) / DIMMING;
        this.dimmed = now;
        let free = most - lamps.filter(({share}) => share).length;
        lamps.forEach((lamp, i) => {
            const {share = 0} = lamp, mayShine = i < most && (share > 0 || free-- > 0);
            lamp.share = Math.min(Math.max(share + (mayShine ? step : -step), 0), 1);
        });
        return lamps.filter(({share}) => share);
    }

    // Lets the sun look at everything around `centre`, within `radius`.
    Aim(centre, radius, layers) {
        const {camera, suns: [{way: sun} = DARK]} = this;
        camera.left = camera.bottom = -radius;
        camera.right = camera.top = radius;
        camera.near = 0;
        camera.far = radius * 2 + 120;
        camera.updateProjectionMatrix();
        camera.up.set(0, Math.abs(sun.y) > 0.99 ? 0 : 1, Math.abs(sun.y) > 0.99 ? 1 : 0);
        camera.position.set(0, 0, 0);
        camera.lookAt(-sun.x, -sun.y, -sun.z);
        camera.position.copy(this.OnWholeTexel(centre, radius)).addScaledVector(sun, radius + 100);
        camera.updateMatrixWorld();
        camera.layers.mask = layers;
        surroundings.shadowMatrix.value.set(0.5, 0, 0, 0.5, 0, 0.5, 0, 0.5, 0, 0, 0.5, 0.5, 0, 0, 0, 1)
            .multiply(camera.projectionMatrix).multiply(camera.matrixWorldInverse);
    }

    // Moves everything out of the shadow map's reach: all of it is in the sun.
    DropShadows() { surroundings.shadowMatrix.value.multiplyScalar(0); }

    // Draws the depths that the sun sees. Each object has a material for it, its `shadow`.
    DrawShadows(renderer, scene) {
        surroundings.shadowMap.value = null;  // a texture can't be read while it is drawn
        const objects = scene.children.filter(({shadow}) => shadow), materials = objects.map(({material}) => material);
        for (const object of objects) object.material = object.shadow;
        renderer.setRenderTarget(this.target);
        renderer.clear(false, true, false);
        renderer.render(scene, this.camera);
        renderer.setRenderTarget(null);
        objects.forEach((object, i) => { object.material = materials[i]; });
        surroundings.shadowMap.value = this.target.depthTexture;
    }

    // Moves the centre in steps of texels, or the edges of all shadows would flicker when the camera moves.
    OnWholeTexel(centre, radius) {
        const step = radius * 2 / SHADOW_TEXELS;
        const place = centre.clone().applyQuaternion(this.camera.quaternion.clone().inverse());
        place.x = Math.round(place.x / step) * step;
        place.y = Math.round(place.y / step) * step;
        return place.applyQuaternion(this.camera.quaternion);
    }
}

// Fills what nothing else covers.
export function MakeSky() {
    const triangle = new THREE.BufferGeometry();
    const corners = new Float32Array([-1, -1, 1, 3, -1, 1, -1, 3, 1]);
    triangle.setAttribute("position", new THREE.BufferAttribute(corners, 3));
    const material = new THREE.ShaderMaterial({
        depthWrite: false,
        uniforms: {...surroundings, fromScreen: {value: new THREE.Matrix4()}},
        vertexShader: `
            uniform mat4 fromScreen;
            varying vec3 ray;
            void main() {
                vec4 far = fromScreen * vec4(position.xy, 1.0, 1.0);
                ray = far.xyz / far.w - cameraPosition;
                gl_Position = vec4(position.xy, 1.0, 1.0);
            }`,
        fragmentShader: `
            varying vec3 ray;
            ${lightCode}
            ${skyCode}
            void main() {
                gl_FragColor = vec4(sqrt(min(SkyAt(normalize(ray)), 1.0)), 1.0);
            }`,
    });
    const sky = new THREE.Mesh(triangle, material);
    sky.frustumCulled = false;
    sky.renderOrder = 1e6;  // after all solid things, because they cover most of it
    sky.layers.mask = -1;
    sky.onBeforeRender = (renderer, scene, camera) => {
        material.uniforms.fromScreen.value.multiplyMatrices(camera.matrixWorld, camera.projectionMatrixInverse);
    };
    return sky;
}
