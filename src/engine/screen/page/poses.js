// How the parts of a figure are turned, moved and sized at a moment of its motion. Hundreds of figures move in each
// picture, so a pose consists of plain numbers, and a picture creates no objects.

const VALUES = 10;  // of each part: its turn (a quaternion), move and size. The figure's opacity follows the last part
const REST = [0, 0, 0, 1, 0, 0, 0, 1, 1, 1];
const BLEND_SECONDS = 0.15;
const STILL = {};  // a motion without tracks

export class Pose {
    constructor(mesh, motion) {
        this.mesh = mesh;
        this.SetMotion(motion);
        this.values = this.steps[0].slice();
        this.before = null;  // the values that the current motion blends from
    }

    get opacity() { return this.values[this.values.length - 1]; }

    SetMotion(motion) {
        const {steps} = this.mesh, key = motion || STILL;
        if (!steps.has(key)) steps.set(key, StepsOf(key, this.mesh));
        this.motion = motion;
        this.steps = steps.get(key);
    }

    // Starts another motion with a short blend from what is shown now.
    Change(motion, now) {
        this.before = this.values.slice();
        this.changed = now;
        this.SetMotion(motion);
    }

    // `progress`: 0 to 1 of the motion.
    Show(progress, now) {
        const {steps, values} = this, last = steps.length - 1, exact = Math.min(Math.max(progress, 0), 1) * last;
        const first = Math.floor(exact), share = exact - first;
        const from = steps[first], to = steps[Math.min(first + 1, last)];
        for (let i = 0; i < values.length; ++i) values[i] = from[i] + (to[i] - from[i]) * share;
        if (!this.before) return;
        const blend = (now - this.changed) / BLEND_SECONDS;
        if (blend < 1) this.BlendFromBefore(blend * blend * (3 - 2 * blend));
        else this.before = null;
    }

    BlendFromBefore(share) {
        const {before, values} = this;
        AlignTurns(before, values);
        for (let i = 0; i < values.length; ++i) values[i] = before[i] + (values[i] - before[i]) * share;
    }

    // Writes the matrices from the parts' joints to the world, each as three rows of four numbers. `world`: that of the
    // figure. It is written out, because matrix objects would take twice as long.
    Write({elements}, out, start) {
        const {mesh: {parts}, values} = this;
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

// Returns the values at each step of a motion. The steps are even, the first and last moment included.
function StepsOf({turns = {}, moves = {}, sizes = {}, fade = []}, {parts}) {
    const tracks = [[turns, 0, 4], [moves, 4, 3], [sizes, 7, 3]]  // first value and number of values
        .map(([all, ...place]) => [new Map(Object.entries(all)), ...place]);
    const counts = tracks.flatMap(([all, , width]) => [...all.values()].map(({length}) => length / width));
    const steps = Array.from({length: Math.max(1, fade.length, ...counts)}, (_, step) => {
        const values = new Float32Array(parts.length * VALUES + 1).fill(fade.length ? fade[step] : 1);
        parts.forEach(({name}, part) => {
            values.set(REST, part * VALUES);
            for (const [all, first, width] of tracks) {
                const track = all.get(name);
                if (track) values.set(track.slice(step * width, (step + 1) * width), part * VALUES + first);
            }
        });
        return values;
    });
    for (let i = 1; i < steps.length; ++i) AlignTurns(steps[i - 1], steps[i]);
    return steps;
}

// A quaternion and its negative are the same turn. This changes the signs of `values`, so that a mixture takes the
// shorter way round.
function AlignTurns(before, values) {
    for (let i = 0; i + VALUES < values.length; i += VALUES) {
        let dot = 0;
        for (let k = i; k < i + 4; ++k) dot += before[k] * values[k];
        if (dot < 0) for (let k = i; k < i + 4; ++k) values[k] = -values[k];
    }
}
