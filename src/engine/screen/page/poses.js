// How the parts of a figure are turned, moved and sized at a moment of its motion. Hundreds of figures move in each
// picture, so a pose consists of plain numbers, and a picture creates no objects.

const VALUES = 10;  // of each part: its turn (a quaternion), move and size. The figure's opacity follows the last part
const REST = [0, 0, 0, 1, 0, 0, 0, 1, 1, 1];
const BLEND_SECONDS = 0.15;
const STILL = {};  // a motion without tracks

export class Pose {
    constructor(mesh, motion) {
        this.mesh = mesh;
        this.matrices = mesh.parts.map(() => new THREE.Matrix4());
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

    // Updates the matrices from the parts' joints to the world. `world`: that of the figure.
    Arrange(world) {
        const {mesh: {parts}, matrices, values} = this;
        for (let part = 0, i = 0; part < parts.length; ++part, i += VALUES) {
            const {above, at} = parts[part];
            turn.set(values[i], values[i + 1], values[i + 2], values[i + 3]).normalize();
            move.set(at[0] + values[i + 4], at[1] + values[i + 5], at[2] + values[i + 6]);
            size.set(values[i + 7], values[i + 8], values[i + 9]);
            matrices[part].compose(move, turn, size).premultiply(above >= 0 ? matrices[above] : world);
        }
    }
}

const turn = new THREE.Quaternion(), move = new THREE.Vector3(), size = new THREE.Vector3();

// Returns the values at each step of a motion. The steps are even, the first and last moment included.
function StepsOf({turns = {}, moves = {}, sizes = {}, fade = []}, {parts}) {
    const tracks = [[turns, 0, 4], [moves, 4, 3], [sizes, 7, 3]];  // first value and number of values
    const counts = tracks.flatMap(([all, , width]) => Object.values(all).map(({length}) => length / width));
    const steps = Array.from({length: Math.max(1, fade.length, ...counts)}, (_, step) => {
        const values = new Float32Array(parts.length * VALUES + 1).fill(fade.length ? fade[step] : 1);
        parts.forEach(({name}, part) => {
            values.set(REST, part * VALUES);
            for (const [all, first, width] of tracks) {
                if (all[name]) values.set(all[name].slice(step * width, (step + 1) * width), part * VALUES + first);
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
