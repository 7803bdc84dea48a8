import {Atlas} from "./atlas.js";
import {Brush} from "./brush.js";
import {ELEMENT, FIRST_ELEMENT} from "./connection.js";
import {Copy, DrawBox, DrawEntry, DrawPicture, DrawText, DrawTile, DrawView, TextOf} from "./drawing.js";
import {Files, ReadFont, ReadPicture} from "./files.js";

// The interface above the scene: boxes, pictures, texts and live views, from back to front. It is drawn again only
// when something has changed.

const BLINK = 500;  // milliseconds in which the text cursor is there, and then isn't
const PALE = 0.5;   // opacity of disabled buttons
const JUMP = 120;  // pixels in one frame; an element that moves farther is shown there at once

export class Interface {
    constructor(canvas, scene) {
        this.canvas = canvas;
        this.brush = new Brush(canvas);
        this.scene = scene;
        this.pressed = new Map();  // pointer → id of the button or field that it holds
        this.hovered = 0;          // id of the one below the mouse
        const looks = () => [...this.elements.values()].map(({look}) => look);
        this.pictures = new Files(ReadPicture, () => looks().map(({picture}) => picture));
        this.fonts = new Files(ReadFont, () => looks().flatMap(({fonts = ""}) => fonts.split(" ")));
        this.Reset();
    }

    Reset() {
        this.elements = new Map();
        this.drawn = [];  // ids, from back to front
        this.shown = [];  // their elements
        this.textures = new Set();  // ids of those that are in view
        this.clips = new Map();
        this.moving = new Set();
        this.typed = null;  // the field that is being edited: its id and text
        this.stills = new Map();  // texture id → a blurred copy of the scene
        this.notch = [0, 0, 0, 0];
        this.changed = true;
    }

    Take(message, {ids, values}) {
        if (message.reset) this.Reset();
        for (const id in message.elements) this.SetElement(+id, message.elements[id]);
        for (const id in message.clips) {
            if (message.clips[id]) this.clips.set(+id, message.clips[id]);
            else this.clips.delete(+id);
        }
        if (message.drawn) this.drawn = message.drawn;
        if (message.drawn || message.elements) {
            this.shown = this.drawn.map(id => this.elements.get(id)).filter(Boolean);
            this.textures = new Set(this.shown.filter(({look}) => look.kind === "view").map(({look}) => look.texture));
        }
        if (message.notch) this.notch = message.notch;
        if (["elements", "drawn", "clips", "notch"].some(key => key in message)) this.changed = true;
        for (let i = 0; i < ids.length; i += ELEMENT) {
            this.MoveElement(ids[i] - FIRST_ELEMENT, values.subarray(i + 1, i + ELEMENT));
        }
    }

    SetElement(id, look) {
        const element = this.elements.get(id);
        if (!look) {
            this.elements.delete(id);
            if (element) this.moving.delete(element);
        } else if (element) Object.assign(element, {look, kept: null});
        else this.elements.set(id, {id, look, matrix: null, kept: null});
    }

    MoveElement(id, to) {
        const element = this.elements.get(id);
        if (!element) return;
        if (!element.matrix) Object.assign(element, {matrix: to.slice(), to: to.slice()});
        const {matrix} = element, glides = Math.hypot(matrix[4] - to[4], matrix[5] - to[5]) < JUMP;
        if (!glides) matrix.set(to);
        element.to.set(to);
        this.moving.add(element);
    }

    // Shows what the player types: see `Typing`.
    ShowEntry(entry) {
        if (entry?.field === this.typed?.field && entry?.text === this.typed?.text) return;
        this.typed = entry;
        this.changed = true;
    }

    // `step`: see `Scene.Advance`.
    Draw(step) {
        for (const {matrix, to} of this.moving) {
            for (let i = 0; i < 6; ++i) matrix[i] += (to[i] - matrix[i]) * step;
            this.changed = true;
        }
        if (step === 1) this.moving.clear();
        const cursor = this.typed !== null && performance.now() % (2 * BLINK) < BLINK;
        if (cursor !== this.cursor) this.changed = true;
        this.cursor = cursor;
        this.ForgetStills(this.textures);
        if (!this.changed && ![...this.textures].some(id => this.scene.pictures.has(id))) return;
        this.changed = false;
        this.touched = [this.hovered, ...this.pressed.values(), this.typed && this.typed.field].filter(Boolean);
        this.atlas.Begin();
        do {
            this.brush.Begin();
            this.shownClips = new Map();  // see `ClipsAround`
            for (const element of this.shown) if (element.matrix) this.DrawElement(element);
            this.DrawNotch();
        } while (!this.atlas.HadRoom());
        this.brush.Draw(this.ratio);
    }

    // The part of a phone's screen that its camera takes up.
    DrawNotch() {
        const [left, top, right, bottom] = this.notch;
        const look = {rect: [left, top, right - left, bottom - top], color: "#000000"};
        DrawBox({...this.ViewOf({look, matrix: [1, 0, 0, 1, 0, 0]}), fills: true}, look);
    }

    // An element that has only moved since it was drawn keeps its rectangles.
    DrawElement(element) {
        const {look, matrix, kept} = element, {brush, ratio, atlas: {canvas}} = this, {count} = brush;
        const isTouched = this.touched.includes(look.on);
        if (kept && kept.canvas === canvas && !isTouched && HaveSameAxes(kept.matrix, matrix)) {
            const x = (matrix[4] - kept.matrix[4]) * ratio, y = (matrix[5] - kept.matrix[5]) * ratio;
            return brush.Append(kept.rectangles, canvas, this.ClipsAround(look.clip), x, y);
        }
        this.isFinal = true;  // unless something is missing that the next picture may have
        this.DrawCopies(this.ViewOf(element), look);
        if (!this.isFinal || this.atlas.isLate) this.changed = true;
        else if (!isTouched && look.kind !== "view") {
            element.kept = {canvas, matrix: matrix.slice(), rectangles: brush.Since(count)};
        }
    }

    DrawCopies(view, look) {
        const {copies} = look;
        if (!(view.scale > 0 && view.opacity > 0)) return;
        if (!copies) return this.DrawKind(view, look);
        for (let i = 0; i < copies.length; i += 6) {  // matrices to the places where it is drawn
            this.DrawKind({...view, matrix: Multiply(view.matrix, copies.slice(i, i + 6))}, look);
        }
    }

    // How the element is shown now: see drawing.js.
    ViewOf(element) {
        const {look, matrix} = element, {brush, atlas, ratio} = this, {alpha = 1, filter = "", disabled} = look;
        const [a, b, c, d] = matrix, scale = Math.sqrt(Math.abs(a * d - b * c)) * ratio, area = Area(element);
        const presser = this.elements.get(look.on);
        const pressed = presser !== undefined && [...this.pressed.values()].includes(presser.id);
        const [, grey = 0] = /grayscale\((.+?)\)/.exec(filter) || [];
        return {
            brush, atlas, ratio, scale, pressed,
            matrix: (pressed ? Shrunk(matrix, Area(presser)) : matrix).map(value => value * ratio),
            clips: this.ClipsAround(look.clip),
            sharpness: this.SharpnessOf(element, scale),
            fonts: this.FamiliesOf(look),
            opacity: disabled ? alpha * PALE : alpha,
            saturation: disabled ? 0 : 1 - grey,
            hovered: !disabled && this.hovered === (look.raised ? look.on : element.id),
            edited: this.typed !== null && this.typed.field === look.on,
            fills: area.width >= this.width && area.height >= this.height,
        };
    }

    // While an element grows or shrinks, its texts and pictures are only painted anew when they look coarse.
    SharpnessOf(element, scale) {
        const change = scale / element.scale, coarseness = scale / element.sharpness;
        element.scale = scale;
        if (Math.abs(change - 1) < 1e-3 || !(coarseness > 0.5 && coarseness < 1.4)) element.sharpness = scale;
        else this.isFinal = false;  // so that they are sharp as soon as it keeps its size
        return element.sharpness * this.atlas.sharpness;
    }

    // A text is written again as soon as its fonts are there.
    FamiliesOf({fonts}) {
        if (!fonts) return "";
        const found = fonts.split(" ").map(name => this.fonts.Get(name));
        if (found.includes(undefined)) this.isFinal = false;
        return found.filter(Boolean).map(({family}) => `${family}, `).join("");
    }

    // Returns the places of a clip and of those around it, as the brush needs them.
    ClipsAround(id) {
        if (!this.shownClips.has(id)) {
            const clip = this.clips.get(id);
            this.shownClips.set(id, clip ? [this.PlaceOf(clip), ...this.ClipsAround(clip.above)] : []);
        }
        return this.shownClips.get(id);
    }

    PlaceOf({matrix, rect: [x, y, width, height]}) {
        return new DOMMatrix().scale(this.ratio).multiply(new DOMMatrix(matrix)).translate(x, y).scale(width, height);
    }

    DrawKind(view, look) {
        const picture = look.picture ? this.pictures.Get(look.picture) : null;
        if (look.kind === "text" && view.edited) DrawEntry(view, look, this.typed.text, this.cursor);
        else if (look.kind === "text" && look.typed && look.lines.length > 1) DrawEntry(view, look, TextOf(look), false);
        else if (look.kind === "text") DrawText(view, look);
        else if (look.kind === "view") {
            DrawView(view, look, this.scene.pictures.get(look.texture) || this.Still(look.texture));
        } else if (picture) DrawPicture(view, look, picture);
        else if (picture === null && look.name) DrawTile(view, look);  // also for a faulty file
        else if (picture === null) DrawBox(view, look);
        else this.isFinal = false;  // asks for the picture again, which is on its way
    }

    Still(texture) {
        if (!this.stills.has(texture)) {
            const {canvas} = this.scene, shape = canvas.height / canvas.width;
            const small = Copy(canvas, 96, 96 * shape);  // enlarging it blurs it
            this.stills.set(texture, Copy(small, 480, 480 * shape));
        }
        return this.stills.get(texture);
    }

    ForgetStills(shown) {
        for (const texture of this.stills.keys()) {
            if (!shown.has(texture)) this.stills.delete(texture);
        }
    }

    Resize(width, height, ratio) {
        Object.assign(this, {width, height, ratio, changed: true});
        this.atlas = new Atlas(this.brush.largest);
        this.canvas.width = Math.round(width * ratio);
        this.canvas.height = Math.round(height * ratio);
    }

    // Buttons react at once, before the client knows of the press.
    Press(pointer, x, y) {
        const presser = this.PresserAt(x, y);
        if (!presser) return;
        this.pressed.set(pointer, presser.id);
        this.changed = true;
    }

    Release(pointer) {
        if (this.pressed.delete(pointer)) this.changed = true;
    }

    Hover(x, y) {
        const presser = this.PresserAt(x, y);
        const id = presser ? presser.id : 0;
        if (id === this.hovered) return;
        this.hovered = id;
        this.changed = true;
        this.canvas.style.cursor = id ? "pointer" : "default";
    }

    // Returns the input field that the player has tapped, with its rectangle; null for anything else. A finger that comes
    // from elsewhere, for example from the joystick, doesn't count.
    TapField(pointer, x, y) {
        const field = this.PresserAt(x, y);
        if (!field || !("field" in field.look) || this.pressed.get(pointer) !== field.id) return null;
        return {...field, area: Area(field)};
    }

    // The rectangle of the field that is being edited; null when there is none.
    EditedField() {
        const field = this.typed && this.elements.get(this.typed.field);
        return field && field.matrix ? Area(field) : null;
    }

    // The button or field that gets a press at the position.
    PresserAt(x, y) {
        for (const element of [...this.shown].reverse()) {
            if (!element.matrix || element.look.untouchable) continue;
            const isHit = Covers(element, x, y) && this.IsInSight(element.look.clip, x, y);
            if (isHit) return this.elements.get(element.look.on);
        }
        return null;
    }

    // Whether the position is within a clip and those around it.
    IsInSight(id, x, y) {
        const clip = this.clips.get(id);
        return !clip || (Covers({look: clip, matrix: clip.matrix}, x, y) && this.IsInSight(clip.above, x, y));
    }
}

// The upright rectangle around an element, in pixels of the page.
function Area({look: {rect: [left, top, across, down]}, matrix: [a, b, c, d, e, f]}) {
    const width = Math.abs(a) * across + Math.abs(c) * down, height = Math.abs(b) * across + Math.abs(d) * down;
    const x = left + across / 2, y = top + down / 2;  // its middle
    return {x: a * x + c * y + e - width / 2, y: b * x + d * y + f - height / 2, width, height};
}

function HaveSameAxes(matrix, other) {
    return matrix[0] === other[0] && matrix[1] === other[1] && matrix[2] === other[2] && matrix[3] === other[3];
}

function Covers(element, x, y) {
    const area = Area(element);
    return x >= area.x && y >= area.y && x <= area.x + area.width && y <= area.y + area.height;
}

// A pressed button, and what lies on it, shrinks towards its middle.
function Shrunk(matrix, {x, y, width, height}) {
    return Multiply([0.95, 0, 0, 0.95, (x + width / 2) * 0.05, (y + height / 2) * 0.05], matrix);
}

// Applies the second matrix first.
function Multiply([a, b, c, d, e, f], [a2, b2, c2, d2, e2, f2]) {
    return [
        a * a2 + c * b2, b * a2 + d * b2, a * c2 + c * d2, b * c2 + d * d2,
        a * e2 + c * f2 + e, b * e2 + d * f2 + f];
}
