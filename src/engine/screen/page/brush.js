// Draws rectangles with the graphics card: boxes, and parts of pictures. Those that show the same picture and are cut
// off by the same clips take one call. All lengths are pixels of the canvas, with y down.

const VALUES = 28;     // of each rectangle: the first lines of `vertexCode`
const MOST_CLIPS = 8;  // around each other

// How a rectangle is shaded. All but the flat one have round corners.
export const FLAT = 0, ROUND = 1, BOX = 2, BUTTON = 3, EDITED = 4, RAISED = 5;  // a raised one lies on a button

const vertexCode = `#version 300 es
    layout(location = 0) in vec4 axes;   // of the space in which \`rect\` lies
    layout(location = 1) in vec4 place;  // of this space's origin; opacity, saturation
    layout(location = 2) in vec4 rect;
    layout(location = 3) in vec4 part;   // of the picture: two corners
    layout(location = 4) in vec4 color;
    layout(location = 5) in vec4 lowerColor;
    layout(location = 6) in vec4 look;   // shading, light, drawn share of the width, whether it lies on whole pixels
    uniform vec2 screen;
    uniform float ratio;
    out vec2 at;  // from the middle
    flat out vec2 reach, strength;
    flat out vec4 source, upper, lower, style;
    void main() {
        vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
        vec2 scale = max(vec2(length(axes.xy), length(axes.zw)), 1e-6);
        reach = rect.zw * scale / 2.0;
        at = corner * (reach + (look.x == ${BUTTON}.0 ? 9.0 : 1.0) * ratio);  // room for a shadow or a line
        vec2 pixel = mat2(axes) * (rect.xy + rect.zw / 2.0 + at / scale) + place.xy;
        vec2 start = mat2(axes) * rect.xy + place.xy;
        pixel += (floor(start + 0.501) - start) * look.w;  // halves are rounded up, also inexact ones
        gl_Position = vec4((pixel / screen * 2.0 - 1.0) * vec2(1, -1), 0, 1);
        strength = place.zw;
        source = part;
        upper = color;
        lower = lowerColor;
        style = look;
    }`;

const fragmentCode = `#version 300 es
    precision highp float;
    in vec2 at;
    flat in vec2 reach, strength;
    flat in vec4 source, upper, lower, style;
    uniform sampler2D picture;
    uniform mat3x2 clips[${MOST_CLIPS}];  // each turns its rectangle into a square from 0 to 1
    uniform int clipCount;
    uniform float ratio;
    out vec4 result;

    float Distance(vec2 at) {  // to the edge; negative inside
        float radius = style.x == 0.0 ? 0.0 : min(12.0 * ratio, 0.44 * min(reach.x, reach.y));
        vec2 beyond = abs(at) - reach + radius;
        return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
    }
    vec3 Shade(vec3 color, float light) {  // -1 (black) to 1 (white)
        return light > 0.0 ? mix(color, vec3(1), light) : color * (1.0 + light);
    }
    void Cover(vec4 paint) { result = result * (1.0 - paint.a) + paint; }
    // A line along the edge. Its middle lies \`inside\` pixels of the page within it.
    void Line(vec3 color, float alpha, float inside, float width) {
        float share = width * ratio / 2.0 + 0.5 - abs(Distance(at) + inside * ratio);
        Cover(vec4(color, 1) * alpha * clamp(share, 0.0, 1.0));
    }

    void main() {
        for (int i = 0; i < clipCount; i++) {
            vec2 inside = clips[i] * vec3(gl_FragCoord.xy, 1);
            if (inside != clamp(inside, 0.0, 1.0)) discard;
        }
        vec2 share = clamp(at / reach * 0.5 + 0.5, 0.0, 1.0);
        vec4 tint = mix(upper, lower, share.y);
        bool isButton = style.x == ${BUTTON}.0 || style.x == ${RAISED}.0, hasEdge = style.x >= ${BOX}.0;
        if (isButton) {
            vec3 steps = clamp((share.y - vec3(0, 0.48, 0.52)) / vec3(0.48, 0.04, 0.48), 0.0, 1.0);
            tint.rgb = Shade(upper.rgb, style.y + 0.24 - dot(steps, vec3(0.2, 0.08, 0.16)));
        } else if (hasEdge) {
            tint.rgb = mix(Shade(upper.rgb, 0.09), Shade(lower.rgb, -0.12), share.y);
        } else {
            tint.rgb *= 1.0 + style.y;
        }
        vec2 low = min(source.xy, source.zw) + 0.5, high = max(source.xy, source.zw) - 0.5;
        vec2 texel = clamp(mix(source.xy, source.zw, share), low, high);
        vec4 paint = texture(picture, texel / vec2(textureSize(picture, 0))) * vec4(tint.rgb, 1) * tint.a;
        paint.rgb = mix(vec3(dot(paint.rgb, vec3(0.2126, 0.7152, 0.0722))), paint.rgb, strength.y);
        paint.rgb = min(paint.rgb, paint.a);

        result = vec4(0);
        if (style.x == ${BUTTON}.0 && style.y >= 0.0) {  // a pressed one has no shadow
            float distance = Distance(at - vec2(0, 2.0 * ratio)) / ratio;
            result.a = 0.45 * tint.a * (1.0 - smoothstep(-6.0, 6.0, distance));
        }
        Cover(paint * clamp(0.5 - Distance(at), 0.0, 1.0));
        if (hasEdge) {  // a dark line around it, and light that falls on its upper edge
            Line(vec3(0.03, 0.05, 0.08), 0.55 * tint.a, 0.0, 1.0);
            Line(vec3(1), (isButton ? 0.34 : 0.16) * tint.a * (1.0 - min(share.y / 0.8, 0.75)), 1.0, 1.0);
        }
        if (style.x == ${EDITED}.0) Line(vec3(0.94, 0.78, 0.35), 1.0, 1.0, 2.0);
        float drawn = style.z < 1.0 ? clamp((style.z * 2.0 - 1.0) * reach.x - at.x + 0.5, 0.0, 1.0) : 1.0;
        result *= strength.x * drawn;
    }`;

export class Brush {
    constructor(canvas) {
        this.canvas = canvas;
        const gl = this.gl = canvas.getContext("webgl2", {antialias: false});
        if (!gl) throw new Error("This browser can't draw the interface (WebGL 2).");
        // Without this, a phone that has taken the graphics card away from the page never gives it back.
        canvas.addEventListener("webglcontextlost", event => event.preventDefault());
        canvas.addEventListener("webglcontextrestored", () => location.reload());
        const program = MakeProgram(gl);
        this.uniforms = {};
        for (const name of ["screen", "ratio", "clips", "clipCount"]) {
            this.uniforms[name] = gl.getUniformLocation(program, name);
        }
        gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
        for (let i = 0; i < VALUES / 4; ++i) {
            gl.enableVertexAttribArray(i);
            gl.vertexAttribDivisor(i, 1);
        }
        gl.enable(gl.BLEND);
        gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
        gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
        this.largest = gl.getParameter(gl.MAX_TEXTURE_SIZE);
        this.textures = new Map();  // by the canvas that they show
        this.values = new Float32Array(1024 * VALUES);
    }

    Begin() {
        this.count = 0;
        this.calls = [];
    }

    // `picture`: a canvas, and `part` two corners of the part that fills the rectangle. `matrix`: from the space in
    // which `rect` lies to this canvas. `clips`: matrices from a square from 0 to 1 to the clip. `isSharp`: moves its
    // upper left corner onto the nearest pixel.
    Add({matrix, clips, opacity, saturation}, rect, {
        picture, part, color, lowerColor, shading = FLAT, light = 0, drawn = 1, isSharp = false}) {
        if (!(rect[2] > 0 && rect[3] > 0 && drawn > 0 && color[3] > 0)) return;
        this.Append([
            ...matrix, opacity, saturation, ...rect, ...part, ...color, ...lowerColor, shading, light, drawn,
            isSharp ? 1 : 0], picture, clips);
    }

    // Returns the rectangles that were added after the first `count`, for `Append`.
    Since(count) { return this.values.slice(count * VALUES, this.count * VALUES); }

    // Adds rectangles that show parts of the same picture, `x` and `y` away from their places.
    Append(rectangles, picture, clips, x = 0, y = 0) {
        if (!rectangles.length) return;
        const last = this.calls[this.calls.length - 1], start = this.count * VALUES, end = start + rectangles.length;
        if (!last || last.picture !== picture || last.clips !== clips) {
            this.calls.push({picture, clips, first: this.count});
        }
        if (end > this.values.length) {
            const before = this.values;
            this.values = new Float32Array(end * 2);
            this.values.set(before);
        }
        this.values.set(rectangles, start);
        for (let i = start; i < end; i += VALUES) {
            this.values[i + 4] += x;
            this.values[i + 5] += y;
        }
        this.count = end / VALUES;
    }

    // `ratio`: the canvas's pixels in a pixel of the page.
    Draw(ratio) {
        const {gl, canvas, uniforms, calls, count} = this;
        this.Upload(new Set(calls.map(({picture}) => picture)));
        gl.viewport(0, 0, canvas.width, canvas.height);
        gl.clear(gl.COLOR_BUFFER_BIT);
        gl.uniform2f(uniforms.screen, canvas.width, canvas.height);
        gl.uniform1f(uniforms.ratio, ratio);
        gl.bufferData(gl.ARRAY_BUFFER, this.values.subarray(0, count * VALUES), gl.STREAM_DRAW);
        calls.forEach(({picture, clips, first}, i) => {
            const end = i + 1 < calls.length ? calls[i + 1].first : count;
            gl.bindTexture(gl.TEXTURE_2D, this.textures.get(picture));
            this.SetClips(clips.slice(0, MOST_CLIPS));
            for (let i = 0; i < VALUES / 4; ++i) {
                gl.vertexAttribPointer(i, 4, gl.FLOAT, false, VALUES * 4, first * VALUES * 4 + i * 16);
            }
            gl.drawArraysInstanced(gl.TRIANGLE_STRIP, 0, 4, end - first);
        });
    }

    SetClips(clips) {
        const {gl, canvas, uniforms} = this;
        const upwards = new DOMMatrix([1, 0, 0, -1, 0, canvas.height]);  // the shader counts rows from below
        gl.uniform1i(uniforms.clipCount, clips.length);
        const values = clips.flatMap(clip => {
            const {a, b, c, d, e, f} = upwards.multiply(clip).inverse();
            return [a, b, c, d, e, f];
        });
        if (clips.length > 0) gl.uniformMatrix3x2fv(uniforms.clips, false, values);
    }

    // Copies the pictures to the graphics card, and deletes those there that aren't shown any more.
    Upload(pictures) {
        const {gl, textures} = this;
        for (const [picture, texture] of textures) {
            if (pictures.has(picture)) continue;
            gl.deleteTexture(texture);
            textures.delete(picture);
        }
        for (const picture of pictures) {
            const isNew = !textures.has(picture), {newRows} = picture;
            if (isNew) textures.set(picture, gl.createTexture());
            gl.bindTexture(gl.TEXTURE_2D, textures.get(picture));
            if (isNew || !newRows) {
                gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
                gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
            } else if (newRows.first < newRows.end) {
                const {first, end} = newRows;
                gl.pixelStorei(gl.UNPACK_SKIP_ROWS, first);
                gl.texSubImage2D(
                    gl.TEXTURE_2D, 0, 0, first, picture.width, end - first, gl.RGBA, gl.UNSIGNED_BYTE, picture);
                gl.pixelStorei(gl.UNPACK_SKIP_ROWS, 0);
            }
            if (newRows) picture.newRows = {first: Infinity, end: 0};
        }
    }
}

function MakeProgram(gl) {
    const program = gl.createProgram();
    for (const [type, code] of [[gl.VERTEX_SHADER, vertexCode], [gl.FRAGMENT_SHADER, fragmentCode]]) {
        const shader = gl.createShader(type);
        gl.shaderSource(shader, code);
        gl.compileShader(shader);
        gl.attachShader(program, shader);
    }
    gl.linkProgram(program);
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(program));
    gl.useProgram(program);
    return program;
}
