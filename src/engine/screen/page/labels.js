// A name above a thing that has no picture yet. It keeps its size on the screen.

const HEIGHT = 0.03;  // of the view's height
const FONT = "600 36px system-ui, sans-serif";

export class Label {
    constructor(scene, layer, text) {
        this.text = text;
        const canvas = Write(text);
        const map = new THREE.CanvasTexture(canvas);
        this.sprite = new THREE.Sprite(new THREE.SpriteMaterial({map, depthTest: false, sizeAttenuation: false}));
        this.sprite.matrixAutoUpdate = false;
        this.sprite.matrixWorld.makeScale(HEIGHT * canvas.width / canvas.height, HEIGHT, 1);
        this.sprite.layers.set(layer);
        this.sprite.renderOrder = 2000;
        scene.add(this.sprite);
    }

    Place(matrix) { this.sprite.matrixWorld.copyPosition(matrix); }

    Remove() {
        this.sprite.parent.remove(this.sprite);
        this.sprite.material.map.dispose();
        this.sprite.material.dispose();
    }
}

function Write(text) {
    const canvas = document.createElement("canvas");
    const context = canvas.getContext("2d");
    context.font = FONT;
    canvas.width = Math.min(1024, Math.ceil(context.measureText(text).width) + 24);
    canvas.height = 52;
    Object.assign(context, {font: FONT, textAlign: "center", textBaseline: "middle"});
    Object.assign(context, {lineJoin: "round", lineWidth: 7, strokeStyle: "#10151dd0", fillStyle: "#ffffff"});
    context.strokeText(text, canvas.width / 2, 26, 1000);
    context.fillText(text, canvas.width / 2, 26, 1000);
    return canvas;
}
