import {Cameras} from "./cameras.js";
import {PIECE} from "./connection.js";
import {Emitter, FASTEST, Line, Particles, Trail} from "./effects.js";
import {Figures} from "./figures.js";
import {Files} from "./files.js";
import {Guard} from "./guard.js";
import {ReadMeshBytes} from "./hills.js";
import {Label} from "./labels.js";
import {Mesh} from "./meshes.js";
import {Pose} from "./poses.js";
import {Lights, surroundings, ToLight} from "./shading.js";

// The 3D scene. It consists of pieces, which the client places: figures and scenery, effects, lights.

// The values of a place: position (3), turn (4), size (3) and the progress of the motion.
const TURN = 3, SIZE = 7, PROGRESS = 10;
const FASTEST_TURN = 16;  // radians in a second
const EFFECTS = ["particles", "ribbon", "line"];
const CLEAR_AIR = {color: [0.78, 0.87, 0.94], near: 1e6, far: 2e6};

export class Scene {
    constructor(canvas) {
        this.canvas = canvas;
        const solid = new THREE.Scene(), clear = new THREE.Scene();
        solid.autoUpdate = clear.autoUpdate = false;
        this.effects = clear;
        this.figures = new Figures(solid, clear);
        this.particles = new Particles(clear);
        this.lights = new Lights();
        this.cameras = new Cameras(canvas, {solid, clear}, this.figures, this.lights);
        this.pieces = new Map();
        const looks = () => [...this.pieces.values()].map(({look}) => look);
        this.meshes = new Files(async response => new Mesh(await ReadMeshBytes(response)), () => looks().map(({mesh}) => mesh));
        this.sentMotions = new Map();  // number → name of the file: the client sends these again only after `null`
        this.motions = new Files(response => response.json(),
            () => [...this.sentMotions.values(), ...looks().map(({motion}) => motion)]);
        this.undressed = new Set();  // figures whose mesh or motion is on its way
        this.moving = new Set();  // pieces on their way to the place in the newest frame
        this.lively = new Set();  // pieces that change in each picture: effects, and whatever hangs on others
        this.now = 0;
    }

    // Pictures that cameras have drawn, by texture.
    get pictures() { return this.cameras.pictures; }

    // Takes over a frame: what has changed, and the new places of pieces. They glide there until the next frame
    // arrives. `seconds`: since the frame before.
    Take(message, {ids, values}, seconds) {
        if (message.reset) this.Reset();
        const farthest = 1 + FASTEST * seconds;
        for (const id in message.motions) this.SetMotion(id, message.motions[id]);
        for (const id in message.pieces) Guard(() => this.SetPiece(+id, message.pieces[id]));
        if (message.cameras) this.cameras.Set(message.cameras, farthest);
        if (message.fog !== undefined) this.SetFog(message.fog || CLEAR_AIR);
        if (message.resolution) this.cameras.SetResolution(message.resolution);
        if (message.shadows !== undefined) this.cameras.hasShadows = message.shadows;
        for (let i = 0; i < ids.length; i += PIECE) this.MovePiece(ids[i], values, i + 1, farthest);
    }

    Reset() {
        for (const piece of [...this.pieces.values()]) this.RemovePiece(piece);
        this.sentMotions.clear();
    }

    SetMotion(id, file) {
        if (!file) return this.sentMotions.delete(id);
        const [name, motion] = file;
        this.sentMotions.set(id, name);
        if (motion) this.motions.Put(name, motion);
    }

    // Near the ground, from the first of the `heights` down, the fog has the `lowColor`.
    SetFog({color, lowColor = color, heights = [0, 1], near, far}) {
        surroundings.fogColor.value.copy(ToLight(color));
        surroundings.lowFogColor.value.copy(ToLight(lowColor));
        surroundings.fogHeights.value.set(heights[0], Math.max(heights[1], heights[0] + 0.01));
        surroundings.fogRange.value.set(near, Math.max(far, near + 0.01));
    }

    SetPiece(id, look) {
        const known = this.pieces.get(id);
        if (!look) return known && this.RemovePiece(known);
        const piece = known || this.AddPiece(id, look);
        const before = piece.look;
        piece.look = look;
        // Its place is now relative to something else.
        if (before.on !== look.on || before.part !== look.part) piece.jumps = true;
        if (look.kind === "mesh") this.DressFigure(piece);
        if (BandOf(before) !== BandOf(look)) this.EndEffect(piece);
        if (look.kind === "light") this.lightsChanged = true;
        this.lively[look.on || EFFECTS.includes(look.kind) ? "add" : "delete"](piece);
        this.moving.add(piece);
    }

    AddPiece(id, look) {
        const place = () => Float32Array.of(0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 0);
        const piece = {  // lists all fields: browsers read them much faster when all pieces have the same ones
            id, look, to: place(), shown: place(), world: new THREE.Matrix4(), placed: 0, jumps: true,
            figure: null, pose: null, stands: false, restarts: false, isTurning: false, label: null, effect: null,
            light: null,
        };
        this.pieces.set(id, piece);
        return piece;
    }

    RemovePiece(piece) {
        for (const list of [this.moving, this.lively, this.undressed]) list.delete(piece);
        this.pieces.delete(piece.id);
        if (piece.figure) this.figures.Remove(piece.figure);
        if (piece.label) piece.label.Remove();
        this.EndEffect(piece);
        if (piece.look.kind === "light") this.lightsChanged = true;
    }

    EndEffect(piece) {
        if (piece.effect) piece.effect.Remove();
        piece.effect = null;
    }

    // Until the files have arrived, the figure keeps its last mesh and motion.
    DressFigure(piece) {
        const {look} = piece;
        const mesh = this.meshes.Get(look.mesh), motion = look.motion ? this.motions.Get(look.motion) : null;
        const isDressed = mesh && motion !== undefined;
        this.undressed[isDressed ? "delete" : "add"](piece);
        // The progress is already that of the new motion. Until the figure has it, it stands still.
        piece.stands = !isDressed && piece.pose !== null && piece.pose.motion !== motion;
        if (!isDressed) return;
        if (piece.figure && piece.figure.mesh !== mesh) {
            this.figures.Remove(piece.figure);
            piece.figure = null;
        }
        if (!piece.figure) {
            piece.figure = this.figures.Add(mesh);
            piece.pose = new Pose(mesh, motion);
        } else if (piece.pose.motion !== motion) {
            piece.pose.Change(motion, this.now);
            piece.restarts = true;
        }
        this.SetLabel(piece, look.opacity === 0 ? "" : look.label);
        this.moving.add(piece);
    }

    SetLabel(piece, text) {
        if (piece.label ? piece.label.text === text : !text) return;
        if (piece.label) piece.label.Remove();
        piece.label = text ? new Label(this.effects, piece.look.layer, text) : null;
    }

    // The place's values start at `first`.
    MovePiece(id, values, first, farthest) {
        const piece = this.pieces.get(id);
        if (!piece) return;
        const {to, shown} = piece;
        for (let i = 0; i < to.length; ++i) to[i] = values[first + i];
        const distance = Math.sqrt((to[0] - shown[0]) ** 2 + (to[1] - shown[1]) ** 2 + (to[2] - shown[2]) ** 2);
        if (piece.jumps || distance > farthest) shown.set(to);
        if (piece.restarts) shown[PROGRESS] = to[PROGRESS];
        piece.jumps = piece.restarts = false;
        this.moving.add(piece);
    }

    // Brings everything nearer to its place in the newest frame. `step`: the share of the way that is left, 0 to 1.
    Advance(step, now, gameTime) {
        const seconds = now - this.now;
        Object.assign(this, {now, seconds});
        this.cameras.Glide(step);
        for (const piece of [...this.undressed]) Guard(() => this.DressFigure(piece));
        for (const piece of this.moving) Glide(piece, step, seconds);
        const place = piece => this.Place(piece), live = piece => this.Live(piece, gameTime);
        for (const piece of this.moving) {
            Guard(place, piece);
            if (step === 1 && !piece.isTurning && !(piece.pose && piece.pose.before)) this.moving.delete(piece);
        }
        for (const piece of this.lively) Guard(live, piece);
        if (this.lightsChanged) Guard(() => this.UpdateLights());
        this.particles.Upload(now);
    }

    Place(piece) {
        if (piece.placed === this.now) return;
        piece.placed = this.now;
        const {shown, world, look} = piece;
        world.compose(position.fromArray(shown), turn.fromArray(shown, TURN), size.fromArray(shown, SIZE));
        const carrier = look.on && this.pieces.get(look.on);
        if (carrier) this.HangOn(world, carrier, look.part);
        if (look.kind === "light") this.lightsChanged = true;
        if (piece.figure) this.PlaceFigure(piece);
    }

    // `world` holds the place in the carrier's space, as if the carrier were at rest.
    HangOn(world, carrier, part) {
        this.Place(carrier);
        const {figure} = carrier, number = figure ? figure.mesh.numbers.get(part) : undefined;
        if (number === undefined) return world.premultiply(carrier.world);
        const rest = figure.mesh.rests[number];
        for (let i = 0; i < 3; ++i) world.elements[12 + i] -= rest[i];
        this.figures.ReadPart(figure, number, shift);
        world.premultiply(shift);
    }

    PlaceFigure({id, look, pose, figure, world, shown, label, stands}) {
        if (!stands) pose.Show(shown[PROGRESS], this.now);
        this.figures.Show(figure, id, look, pose.opacity, world.determinant() < 0);
        this.figures.Place(figure, world, pose);
        if (label) label.Place(shift.makeTranslation(0, figure.mesh.bounds.max.y + 0.3, 0).premultiply(world));
    }

    Live(piece, gameTime) {
        this.Place(piece);
        const {look, world} = piece, {seconds} = this;
        if (!EFFECTS.includes(look.kind)) return;
        if (!piece.effect) piece.effect = this.StartEffect(look);
        const {effect} = piece;
        if (look.kind === "particles") effect.Advance(look, world, gameTime - look.started, this.now, seconds);
        if (look.kind === "ribbon") effect.Advance(look, world, this.now, seconds);
        if (look.kind === "line") effect.Advance(look, world, this.Eye());
    }

    StartEffect(look) {
        if (look.kind === "particles") return new Emitter(this.particles);
        if (look.kind === "ribbon") return new Trail(this.effects, look);
        return new Line(this.effects, look);
    }

    Eye() {
        const main = this.cameras.Main();
        return main ? main.view.position : new THREE.Vector3();
    }

    UpdateLights() {
        const lights = [...this.pieces.values()].filter(({look}) => look.kind === "light");
        for (const piece of lights) {
            const {look: {color, range, forFigures, only}, world} = piece;
            const place = new THREE.Vector3().setFromMatrixPosition(world);
            const way = new THREE.Vector3(0, 0, 1).transformDirection(world);
            piece.light = {...piece.light, color, range, forFigures, only, place, way};
        }
        this.lights.Set(lights.map(({light}) => light));
        this.lightsChanged = false;
    }

    // `wanted`: ids of the textures that the interface shows.
    Draw(wanted) { this.cameras.Draw(wanted); }
}

// What can't change in the band of a trail or a line.
function BandOf({kind, layer, order, points = [], picture}) {
    return kind === "ribbon" || kind === "line" ? [layer, order, points.length, Boolean(picture)].join() : "";
}

const position = new THREE.Vector3(), turn = new THREE.Quaternion(), size = new THREE.Vector3();
const shift = new THREE.Matrix4();

// Brings a piece nearer to its place in the newest frame.
function Glide(piece, step, seconds) {
    const {to, shown, figure} = piece;
    for (let i = 0; i < PROGRESS; ++i) if (i < TURN || i >= SIZE) shown[i] += (to[i] - shown[i]) * step;
    // The client turns figures round at once. In the picture they take a moment, at full speed until they are there.
    const cosine = Math.abs(shown[3] * to[3] + shown[4] * to[4] + shown[5] * to[5] + shown[6] * to[6]);
    const angle = 2 * Math.acos(Math.min(cosine, 1)), most = FASTEST_TURN * seconds;
    const wanted = piece.isTurning ? 1 : step;
    piece.isTurning = figure !== null && angle * wanted > most;
    const share = piece.isTurning ? most / angle : wanted;
    THREE.Quaternion.slerpFlat(shown, TURN, shown, TURN, to, TURN, share);
    // A motion that begins again runs on over its end.
    const end = to[PROGRESS] < shown[PROGRESS] - 0.5 ? to[PROGRESS] + 1 : to[PROGRESS];
    const progress = shown[PROGRESS] + (end - shown[PROGRESS]) * step;
    shown[PROGRESS] = progress > 1 ? progress - 1 : progress;
}
