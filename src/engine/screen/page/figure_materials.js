import {figureTexture, MATRIX, PAINT, ROW} from "./figure_store.js";
import {pictureCode, vertexPictureCode} from "./pictures.js";
import {lightCode, skyCode, surroundings} from "./shading.js";

// How the graphics card draws figures and scenery.

const COVER = 0.75;  // additive figures also hide what is behind them, or pale ground would turn any colour white

const figureUniforms = {...surroundings, figures: figureTexture};

// Leaves out pixels of translucent things, evenly: any 3 x 3 pixels have all nine values.
const ditherCode = `
    float Dither() {
        ivec2 at = ivec2(gl_FragCoord) % 3;
        return (float((at.x + at.y) % 3 * 3 + at.x) + 0.5) / 9.0;
    }`;

const vertexShader = `
    attribute float part, shine;
    attribute vec4 ${Object.keys(PAINT)}, rootX, rootY, rootZ;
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
export function MakeMaterials(picture, side = THREE.FrontSide) {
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
export const plainMaterials = MakeMaterials();

// Lets the opacity of each pixel decide how many of its samples are drawn.
export function CoverSamples(object) {
    const Call = name => renderer => renderer.getContext()[name](WebGL2RenderingContext.SAMPLE_ALPHA_TO_COVERAGE);
    object.onBeforeRender = Call("enable");
    object.onAfterRender = Call("disable");
}
