import {Files, ReadPicture} from "./files.js";

// The pictures on figures and scenery. An artist's mesh says where its vertices are in them. On blocks, a picture
// covers the whole mesh, as seen from each side.

const files = new Files(ReadTexture, () => []);  // `Files.Get` is called for each picture that is drawn
const white = new THREE.DataTexture(new Uint8Array([255, 255, 255, 255]), 1, 1, THREE.RGBAFormat);
white.needsUpdate = true;

async function ReadTexture(response) {
    const picture = await ReadPicture(response);
    if (!picture) return null;
    const texture = new THREE.Texture(picture);
    texture.wrapS = texture.wrapT = THREE.RepeatWrapping;
    texture.anisotropy = 4;
    texture.premultiplyAlpha = true;  // or the colour of transparent texels would show at the edges of holes
    texture.needsUpdate = true;
    return texture;
}

// For shaders that are compiled with PICTURE. The others have a white picture.
export const vertexPictureCode = `
    #ifdef PICTURE
    uniform mat3 picturePlace, maskPlace;
    varying vec2 pictureAt, maskAt;
    #endif
    void PlacePicture() {
        #ifdef PICTURE
        pictureAt = (picturePlace * vec3(uv, 1.0)).xy;
        maskAt = (maskPlace * vec3(uv, 1.0)).xy;
        #endif
    }`;
export const pictureCode = `
    #ifdef PICTURE
    uniform sampler2D picture, mask;
    uniform vec4 tile;
    uniform float leastOpacity, blending;
    varying vec2 pictureAt, maskAt;
    #endif

    // Returns the light and the opacity at this point, or leaves the point out.
    vec4 Picture() {
        #ifndef PICTURE
        return vec4(1.0);
        #else
        // A tile repeats, too. \`fract\` jumps there, so the level of detail has to come from the place before.
        vec4 found = textureGrad(picture, tile.xy + fract(pictureAt) * tile.zw, dFdx(pictureAt) * tile.zw,
                                 dFdy(pictureAt) * tile.zw);
        vec3 color = found.rgb / max(found.a, 0.004);
        float opacity = found.a * texture2D(mask, maskAt).r;
        if (opacity < leastOpacity) discard;
        return vec4(color * color, mix(1.0, opacity, blending));
        #endif
    }`;

// Returns the texture of a file, or `before` while it is on its way. Surfaces without a picture have a white one, and so
// do those with a damaged file.
function Find(name, before) {
    const texture = name ? files.Get(name) : null;
    return texture === undefined ? before : texture || white;
}

export class PictureUniforms {
    constructor() {
        this.picture = {value: null};
        this.mask = {value: null};
        this.picturePlace = {value: new THREE.Matrix3()};
        this.maskPlace = {value: new THREE.Matrix3()};
        this.tile = {value: new THREE.Vector4(0, 0, 1, 1)};
        this.leastOpacity = {value: 0};
        this.blending = {value: 0};
    }

    // Surfaces aren't drawn before, or they would be white for a moment.
    get areLoaded() { return Boolean(this.picture.value && this.mask.value); }

    // `look`: that of a surface, or of a piece whose material has a picture. Call it before each picture of the page.
    Set({picture, picturePlace, mask, maskPlace, hasHoles, isClear}) {
        this.picture.value = Find(picture, this.picture.value);
        this.mask.value = Find(mask, this.mask.value);
        this.leastOpacity.value = hasHoles ? 0.5 : isClear ? 0.01 : 0;
        this.blending.value = isClear ? 1 : 0;
        if (picturePlace) {
            this.picturePlace.value.set(...picturePlace.slice(0, 6), 0, 0, 1);
            this.tile.value.fromArray(picturePlace, 6);
        }
        if (maskPlace) this.maskPlace.value.set(...maskPlace, 0, 0, 1);
    }
}

// Returns the places of the vertices in a picture that covers the whole mesh, as seen from the side that each triangle
// faces. `places`: of the vertices, `corners`: three for each triangle.
export function SpreadPicture(places, corners, {min, max}) {
    const uv = new Float32Array(places.length / 3 * 2), size = max.clone().sub(min);
    const [a, b, c] = [0, 1, 2].map(() => new THREE.Vector3());
    for (let i = 0; i < corners.length; i += 3) {
        [a, b, c].forEach((corner, k) => corner.fromArray(places, corners[i + k] * 3));
        const front = b.clone().sub(a).cross(c.clone().sub(a)), [x, y, z] = front.toArray().map(Math.abs);
        for (let k = 0; k < 3; ++k) {
            const {x: right, y: up, z: near} = [a, b, c][k].sub(min).divide(size);
            let at = [front.z > 0 ? right : 1 - right, up];
            if (x > z) at = [front.x > 0 ? 1 - near : near, up];
            if (y > Math.max(x, z)) at = [right, front.y > 0 ? 1 - near : near];
            uv.set(at.map(value => value || 0), corners[i + k] * 2);  // a flat mesh has no size in one direction
        }
    }
    return uv;
}
