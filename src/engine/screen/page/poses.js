// How the parts of a figure are turned, moved and sized at a moment of its motion. Hundreds of figures with many parts
// move in each picture, so this file uses plain numbers and creates no objects for a picture.

const VALUES = 10;  // of each part: its turn (a quaternion), move and size
const BLEND_SECONDS = 0.15;
const REST = [0, 0, 0, 1, 0, 0, 0, 1, 1, 1];
const TRACKS = [["turns", 0, 4], ["moves", 4, 3], ["sizes", 7, 3]];  // of a motion: first value, number of values

export class Pose {
    constructor(mesh, motion) {
        this.parts = mesh.parts;
        this.rest = Float32Array.from({length: mesh.parts.length * VALUES}, (_, i) => REST[i % VALUES]);
        this.values = this.rest.slice();
        this.before = null;  // the values that the current motion blends from
        this.fade = 1;
        this.SetMotion(motion);
    }

    SetMotion(motion) {
        this.motion = motion;
        this.tracks = [];
        this.parts.forEach(({name}, part) => {
            for (const [kind, first, width] of TRACKS) {
                const samples = motion && motion[kind] && motion[kind][name];
                if (samples) this.tracks.push({samples, width, start: part * VALUES + first});
            }
        });
    }

    // Starts another motion with a short blend from what is shown now.
    Change(motion, now) {
        this.before = this.values.slice();
        this.beforeFade = this.fade;
        this.changed = now;
        this.SetMotion(motion);
    }

    // `progress`: 0 to 1 of the motion.
    Show(progress, now) {
        const {motion, tracks, values} = this;
        this.fade = motion && motion.fade ? Value(motion.fade, progress) : 1;
        values.set(this.rest);
        for (let i = 0; i < tracks.length; ++i) {
            const {samples, width, start} = tracks[i];
            Read(samples, width, progress, values, start);
        }
        if (!this.before) return;
        const share = (now - this.changed) / BLEND_SECONDS;
        if (share < 1) this.BlendFromBefore(share * share * (3 - 2 * share));
        else this.before = null;
    }

    BlendFromBefore(share) {
        const {before, values} = this;
        for (let start = 0; start < values.length; start += VALUES) {
            Mix(before, start, values, start, 4, share, values, start);
            Mix(before, start + 4, values, start + 4, VALUES - 4, share, values, start + 4);
        }
        this.fade = this.beforeFade + (this.fade - this.beforeFade) * share;
    }

    // Writes the matrices from the joints of the parts to the world, each as three rows of four numbers. `world`: that
    // of the figure.
    Write({elements}, out, start) {
        const {parts, values} = this;
        for (let i = 0; i < 12; ++i) root[i] = elements[i % 4 * 4 + (i >> 2)];
        for (let part = 0, i = 0, to = start; part < parts.length; ++part, i += VALUES) {
            const {above, at} = parts[part], outer = above >= 0 ? out : root;
            const x = values[i], y = values[i + 1], z = values[i + 2], w = values[i + 3];
            const double = 2 / (x * x + y * y + z * z + w * w || 1);
            const width = values[i + 7], height = values[i + 8], depth = values[i + 9];
            const xx = (1 - (y * y + z * z) * double) * width, xy = (x * y + w * z) * double * width;
            const xz = (x * z - w * y) * double * width, yx = (x * y - w * z) * double * height;
            const yy = (1 - (x * x + z * z) * double) * height, yz = (y * z + w * x) * double * height;
            const zx = (x * z + w * y) * double * depth, zy = (y * z - w * x) * double * depth;
            const zz = (1 - (x * x + y * y) * double) * depth;
            const right = at[0] + values[i + 4], up = at[1] + values[i + 5], near = at[2] + values[i + 6];
            for (let from = above >= 0 ? start + above * 12 : 0, end = to + 12; to < end; to += 4, from += 4) {
                const a = outer[from], b = outer[from + 1], c = outer[from + 2];
                out[to] = a * xx + b * xy + c * xz;
                out[to + 1] = a * yx + b * yy + c * yz;
                out[to + 2] = a * zx + b * zy + c * zz;
                out[to + 3] = a * right + b * up + c * near + outer[from + 3];
            }
        }
    }
}

const root = new Float32Array(12);

// Motions are sampled evenly, first and last moment included.
function Read(samples, width, progress, out, start) {
    const last = samples.length / width - 1;
    const exact = Math.min(Math.max(progress, 0), 1) * last;
    const first = Math.min(Math.floor(exact), Math.max(last - 1, 0));
    const second = Math.min(first + 1, last);
    Mix(samples, first * width, samples, second * width, width, exact - first, out, start);
}

function Value(samples, progress) {
    const out = [1];
    Read(samples, 1, progress, out, 0);
    return out[0];
}

// Quaternions (4 values) take the shorter way round.
function Mix(from, fromStart, to, toStart, width, share, out, start) {
    let sign = 1;
    if (width === 4) {
        let dot = 0;
        for (let i = 0; i < 4; ++i) dot += from[fromStart + i] * to[toStart + i];
        if (dot < 0) sign = -1;
    }
    for (let i = 0; i < width; ++i) {
        out[start + i] = from[fromStart + i] * (1 - share) + to[toStart + i] * sign * share;
    }
}
