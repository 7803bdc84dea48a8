// What a material of the client gives to the vertices of a figure, for each paint: attributes of the shaders, and how
// to make their four numbers from the paint's look. `fade`: the opacity of the figure's motion.
export const PAINT = {
    tint: ({color: [red, green, blue, opacity] = [1, 1, 1, 1]}, fade) => [red, green, blue, opacity * fade],
    added: ({glow = [0, 0, 0]}, fade, matrices) => [...glow, matrices],  // and where the figure's matrices start
};

// A texture with everything about the figures that changes. Each figure has a place in it. Such a place holds, in texels
// of four numbers:
export const BALL = 1;  // the ball around the figure: middle and radius
export const COLORS = Object.keys(PAINT).length;  // for each paint
export const MATRIX = 3;  // for each part, the matrix to the world: its last row is always 0, 0, 0, 1
export const ROW = 1024;  // texels in a row of the texture

export const figureTexture = {value: null};

export class Store {
    constructor() {
        this.used = 0;
        this.free = new Map();  // number of texels → starts of the free places of this size
        this.Grow(8);
    }

    Grow(rows) {
        const before = this.data;
        this.data = new Float32Array(ROW * rows * 4);
        if (before) {
            this.data.set(before);
            this.texture.dispose();
        }
        this.texture = new THREE.DataTexture(this.data, ROW, rows, THREE.RGBAFormat, THREE.FloatType);
        this.texture.needsUpdate = true;
        figureTexture.value = this.texture;
    }

    // Gives a figure a place of another size. 0 frees its place.
    Move(figure, texels) {
        if (figure.texels === texels) return;
        this.FreePlaces(figure.texels).push(figure.start);
        figure.texels = texels;
        figure.start = this.FreePlaces(texels).pop() ?? this.used;
        if (figure.start === this.used) this.used += texels;
        while (this.used * 4 > this.data.length) this.Grow(this.data.length / ROW / 2);
    }

    FreePlaces(texels) {
        if (!this.free.has(texels)) this.free.set(texels, []);
        return this.free.get(texels);
    }
}
