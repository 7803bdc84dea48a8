import {Sight} from "./figures.js";
import {MakeSky, surroundings} from "./shading.js";

// Draws what the client's cameras see: onto the screen, or into pictures for the interface.

const SMALLEST = 0.004;   // share of the picture's height; anything smaller isn't drawn
const SHADOW_REACH = 34;  // metres around the middle of the view
const LAMP = 0.45;        // light from the camera: figures in panels often have the sun behind them
const CLEAR = new THREE.Vector2(1e6, 2e6);  // no fog
const NOTHING = 0x10151d;

export class Cameras {
    // `scenes`: `solid` things, and `clear` (translucent) ones, which are drawn after them.
    constructor(canvas, scenes, figures, lights) {
        const options = {alpha: true, antialias: true, powerPreference: "high-performance"};
        const context = canvas.getContext("webgl2", options);
        if (!context) throw new Error("This browser can't draw in 3D (WebGL 2).");
        this.renderer = new THREE.WebGLRenderer({canvas, context});
        this.renderer.autoClear = false;
        this.veil = document.createElement("div");  // filters a part of the picture below it
        this.veil.id = "veil";
        canvas.after(this.veil);
        this.samples = surroundings.samples.value = Math.max(context.getParameter(context.SAMPLES), 1);
        Object.assign(this, {canvas, scenes, figures, lights});
        this.sky = MakeSky();
        scenes.solid.add(this.sky);
        this.camera = new THREE.Camera();
        this.camera.matrixAutoUpdate = false;
        this.pictures = new Map();  // texture id → a canvas with what its camera sees
        this.all = [];
        this.size = [1, 1, 1];
        this.resolution = 1;
        this.hasShadows = true;
    }

    // A camera that moves farther than `farthest` metres is cut to its new place.
    Set(cameras, farthest) {
        this.all = cameras.map((camera, index) => {
            const to = new View(camera), last = this.all[index];
            return {...camera, to, view: last && last.view.IsNear(to, farthest) ? last.view : to};
        });
        for (const texture of this.pictures.keys()) {
            if (!cameras.some(camera => camera.target === texture)) this.pictures.delete(texture);
        }
        this.canvas.style.filter = this.OnScreen().map(camera => camera.filter).join(" ").trim();
        const {maskedFilter = "", mask = ""} = this.OnScreen().find(camera => camera.mask) || {};
        this.veil.style.backdropFilter = maskedFilter;
        this.veil.style.maskImage = mask;
    }

    // Leaves out cameras whose picture another one covers: during a cutscene, the one that follows the player.
    OnScreen() {
        const onScreen = this.all.filter(camera => !camera.target);
        const covers = onScreen.map(({clear}) => clear === "sky" || clear === "color");
        return onScreen.slice(Math.max(covers.lastIndexOf(true), 0));
    }

    // The camera that shows the world; undefined before there is one.
    Main() { return this.OnScreen()[0]; }

    // `step`: see `Scene.Advance`.
    Glide(step) {
        for (const {view, to} of this.all) view.Approach(to, step);
    }

    // `wanted`: ids of the textures that the interface shows.
    Draw(wanted) {
        const main = this.Main();
        surroundings.time.value = performance.now() / 1000;
        if (main && this.hasShadows) this.DrawShadows(main.view, main.layers);
        else this.lights.DropShadows();
        for (const camera of this.all) {
            if (camera.target && wanted.has(camera.target)) this.DrawIntoPicture(camera);
        }
        this.renderer.setClearColor(NOTHING, 1);
        this.renderer.clear();
        for (const camera of this.OnScreen()) this.DrawCamera(camera);
    }

    DrawShadows(view, layers) {
        this.sky.visible = false;
        this.lights.Aim(view.Ahead(SHADOW_REACH * 0.6), SHADOW_REACH, layers);
        this.figures.Choose(new Sight(this.lights.camera, SMALLEST), true);
        this.lights.DrawShadows(this.renderer, this.scenes.solid);
    }

    DrawCamera({view, layers, clear, background: [red, green, blue, alpha], target}) {
        view.Apply(this.camera);
        this.lights.Choose(view, target > 0 ? "view" : target < 0 ? "panels" : "map");
        this.camera.layers.mask = layers;
        this.sky.visible = clear === "sky";
        this.figures.Choose(new Sight(this.camera, SMALLEST));
        if (clear === "color") this.renderer.setClearColor(new THREE.Color(red, green, blue), target ? alpha : 1);
        this.renderer.clear(clear === "color", clear !== "nothing", false);
        this.renderer.render(this.scenes.solid, this.camera);
        this.renderer.render(this.scenes.clear, this.camera);
    }

    // Draws into a corner of the visible canvas and copies it from there. The picture for the screen comes later.
    DrawIntoPicture(camera) {
        const scale = Math.min(1, this.canvas.width / camera.size[0], this.canvas.height / camera.size[1]);
        const [width, height] = camera.size.map(length => Math.max(1, Math.floor(length * scale)));
        const ratio = this.renderer.getPixelRatio();
        const corner = [0, 0, width / ratio, height / ratio];
        this.renderer.setViewport(...corner);
        this.renderer.setScissor(...corner);
        this.renderer.setScissorTest(true);
        this.renderer.setClearColor(0, 0);
        this.renderer.clear();
        surroundings.lamp.value = LAMP;
        surroundings.samples.value = 1;  // whatever is transparent in the picture must stay so
        const fog = surroundings.fogRange.value;
        if (camera.target < 0) surroundings.fogRange.value = CLEAR;  // effects in panels are far away from their camera
        this.DrawCamera(camera);
        surroundings.fogRange.value = fog;
        surroundings.lamp.value = 0;
        surroundings.samples.value = this.samples;
        this.renderer.setScissorTest(false);
        this.renderer.setViewport(0, 0, this.canvas.width / ratio, this.canvas.height / ratio);
        this.CopyCorner(camera.target, width, height);
    }

    CopyCorner(texture, width, height) {
        if (!this.pictures.has(texture)) this.pictures.set(texture, document.createElement("canvas"));
        const picture = this.pictures.get(texture);
        if (picture.width !== width || picture.height !== height) Object.assign(picture, {width, height});
        const context = picture.getContext("2d");
        context.clearRect(0, 0, width, height);
        context.drawImage(this.canvas, 0, this.canvas.height - height, width, height, 0, 0, width, height);
    }

    Resize(width, height, ratio) {
        this.size = [width, height, ratio];
        this.renderer.setPixelRatio(ratio * this.resolution);
        this.renderer.setSize(width, height, false);
    }

    // `resolution`: 1, or less to save time.
    SetResolution(resolution) {
        this.resolution = resolution;
        this.Resize(...this.size);
    }
}

// Where a camera stands and what it sees.
class View {
    constructor({view, projection}) {
        this.position = new THREE.Vector3();
        this.turn = new THREE.Quaternion();
        const place = new THREE.Matrix4().getInverse(new THREE.Matrix4().fromArray(view));
        place.decompose(this.position, this.turn, new THREE.Vector3());
        this.projection = new THREE.Matrix4().fromArray(projection);
    }

    IsNear({position, turn}, farthest) {
        return this.position.distanceTo(position) < farthest && this.turn.angleTo(turn) < 0.5;
    }

    // Returns the place this many metres in front of the camera.
    Ahead(distance) { return new THREE.Vector3(0, 0, -distance).applyQuaternion(this.turn).add(this.position); }

    Approach({position, turn, projection}, step) {
        this.position.lerp(position, step);
        this.turn.slerp(turn, step);
        this.projection = projection;
    }

    Apply(camera) {
        camera.matrixWorld.compose(this.position, this.turn, new THREE.Vector3(1, 1, 1));
        camera.matrixWorldInverse.getInverse(camera.matrixWorld);
        camera.projectionMatrix.copy(this.projection);
        camera.projectionMatrixInverse.getInverse(this.projection);
    }
}
