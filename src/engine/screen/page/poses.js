// How the parts of a figure are turned, moved and sized at a moment of its motion.

const VALUES = 10;  // of each part: its turn (a quaternion), move and size
const BLEND_SECONDS = 0.15;
const REST = [0, 0, 0, 1, 0, 0, 0, 1, 1, 1];

export class Pose {
    constructor(mesh) {
        this.mesh = mesh;
        this.values = new Float32Array(mesh.parts.length * VALUES);
        this.matrices = mesh.parts.map(() => new THREE.Matrix4());  // from a part's joint to the figure's space
        this.before = null;  // the values that the current motion blends from
        this.fade = 1;
        this.Sample(null, 0);
        this.Arrange();
    }

    // Starts another motion with a short blend from what is shown now.
    Change(now) {
        this.before = this.values.slice();
        this.beforeFade = this.fade;
        this.changed = now;
    }

    // `progress`: 0 to 1 of the motion.
    Show(motion, progress, now) {
        this.Sample(motion, progress);
        if (this.before) {
            const share = (now - this.changed) / BLEND_SECONDS;
            if (share < 1) this.BlendFromBefore(share * share * (3 - 2 * share));
            else this.before = null;
        }
        this.Arrange();
    }

    Sample(motion, progress) {
        this.fade = motion && motion.fade ? Value(motion.fade, progress) : 1;
        this.mesh.parts.forEach((part, index) => {
            const start = index * VALUES;
            this.values.set(REST, start);
            if (!motion) return;
            const {turns = {}, moves = {}, sizes = {}} = motion;
            if (turns[part.name]) Read(turns[part.name], 4, progress, this.values, start);
            if (moves[part.name]) Read(moves[part.name], 3, progress, this.values, start + 4);
            if (sizes[part.name]) Read(sizes[part.name], 3, progress, this.values, start + 7);
        });
    }

    BlendFromBefore(share) {
        const {before, values} = this;
        for (let start = 0; start < values.length; start += VALUES) {
            Mix(before, start, values, start, 4, share, values, start);
            Mix(before, start + 4, values, start + 4, VALUES - 4, share, values, start + 4);
        }
        this.fade = this.beforeFade + (this.fade - this.beforeFade) * share;
    }

    Arrange() {
        this.mesh.parts.forEach(({above, at}, index) => {
            const v = this.values, i = index * VALUES;
            const length = Math.hypot(v[i], v[i + 1], v[i + 2], v[i + 3]) || 1;
            turn.set(v[i] / length, v[i + 1] / length, v[i + 2] / length, v[i + 3] / length);
            move.set(at[0] + v[i + 4], at[1] + v[i + 5], at[2] + v[i + 6]);
            size.set(v[i + 7], v[i + 8], v[i + 9]);
            const matrix = this.matrices[index].compose(move, turn, size);
            if (above >= 0) matrix.premultiply(this.matrices[above]);
        });
    }
}

const turn = new THREE.Quaternion(), move = new THREE.Vector3(), size = new THREE.Vector3();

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
