import {DrawBox, DrawEntry, DrawPicture, DrawText, DrawTile, RoundedPath} from "./drawing.js";
import {Files, ReadPicture} from "./files.js";

// The interface above the scene: boxes, pictures, texts and live views, from back to front. It is drawn again only
// when something has changed.

const BLINK = 500;  // milliseconds in which the text cursor is there, and then isn't
const JUMP = 120;  // pixels in one frame; an element that moves farther is shown there at once

export class Interface {
    constructor(canvas, scene) {
        this.canvas = canvas;
        this.context = canvas.getContext("2d");
        this.scene = scene;
        this.pressed = new Map();  // pointer → id of the button or field that it holds
        this.pictures = new Files(response => this.ReadPicture(response), () => this.Looks().map(({picture}) => picture));
        this.Reset();
    }

    Reset() {
        this.elements = new Map();
        this.drawn = [];
        this.clips = new Map();
        this.moving = new Set();
        this.typed = null;  // the field that is being edited: its id and text
        this.stills = new Map();  // texture id → a blurred copy of the scene
        this.notch = [0, 0, 0, 0];
        this.changed = true;
    }

    Take(message, places) {
        if (message.reset) this.Reset();
        for (const id in message.elements) this.SetElement(+id, message.elements[id]);
        for (const id in message.clips) {
            if (message.clips[id]) this.clips.set(+id, message.clips[id]);
            else this.clips.delete(+id);
        }
        if (message.drawn) this.drawn = message.drawn;
        if (message.notch) this.notch = message.notch;
        if (message.typing !== undefined) this.typed = message.typing;
        if (["elements", "drawn", "clips", "typing", "notch"].some(key => key in message)) this.changed = true;
        for (const element of this.moving) element.from = element.matrix;
        for (const [id, matrix] of places) this.MoveElement(id, [...matrix]);
    }

    SetElement(id, look) {
        const element = this.elements.get(id);
        if (!look) {
            this.elements.delete(id);
            if (element) this.moving.delete(element);
        } else if (element) element.look = look;
        else this.elements.set(id, {id, look, matrix: null});
    }

    MoveElement(id, matrix) {
        const element = this.elements.get(id);
        if (!element) return;
        const before = element.matrix;
        const glides = before && Math.hypot(before[4] - matrix[4], before[5] - matrix[5]) < JUMP;
        element.from = glides ? before : matrix;
        element.to = matrix;
        element.matrix = element.from;
        this.moving.add(element);
    }

    async ReadPicture(response) {
        const picture = await ReadPicture(response);
        this.changed = true;
        return picture;
    }

    Looks() { return [...this.elements.values()].map(({look}) => look); }

    // Ids of the textures that are in view.
    ShownTextures() {
        const looks = this.drawn.map(id => this.elements.get(id)).filter(Boolean).map(({look}) => look);
        return new Set(looks.filter(({kind}) => kind === "view").map(({texture}) => texture));
    }

    Draw(share) {
        for (const element of this.moving) {
            element.matrix = element.to.map((value, i) => element.from[i] + (value - element.from[i]) * share);
            this.changed = true;
            if (share >= 1) this.moving.delete(element);
        }
        const cursor = this.typed !== null && performance.now() % (2 * BLINK) < BLINK;
        if (cursor !== this.cursor) this.changed = true;
        this.cursor = cursor;
        const textures = this.ShownTextures();
        this.ForgetStills(textures);
        if (!this.changed && ![...textures].some(id => this.scene.pictures.has(id))) return;
        this.changed = false;
        this.context.setTransform(1, 0, 0, 1, 0, 0);
        this.context.clearRect(0, 0, this.canvas.width, this.canvas.height);
        for (const id of this.drawn) {
            const element = this.elements.get(id);
            if (element && element.matrix) this.DrawElement(element);
        }
        this.DrawNotch();
    }

    // The part of a phone's screen that its camera takes up.
    DrawNotch() {
        const [left, top, right, bottom] = this.notch;
        const {context, ratio} = this;
        context.setTransform(ratio, 0, 0, ratio, 0, 0);
        context.fillStyle = "#000";
        context.fillRect(left, top, right - left, bottom - top);
    }

    DrawElement(element) {
        const {look, matrix} = element;
        const {context, ratio} = this;
        const alpha = look.alpha === undefined ? 1 : look.alpha;
        if (alpha <= 0) return;
        context.save();
        if (look.clip) this.Clip(look.clip);
        context.globalAlpha = alpha;
        context.setTransform(ratio, 0, 0, ratio, 0, 0);
        const presser = this.elements.get(look.on);  // what lies on a pressed button moves with it
        const pressed = presser && [...this.pressed.values()].includes(presser.id);
        if (pressed) Shrink(context, Area(presser));
        context.transform(...matrix);
        if (look.filter) context.filter = look.filter;
        const scale = Math.sqrt(Math.abs(matrix[0] * matrix[3] - matrix[1] * matrix[2]));
        const edited = this.typed !== null && this.typed.field === look.on;
        const state = {pressed, hovered: this.hovered === element.id, edited, scale};
        for (const copy of Copies(look)) {
            context.save();
            context.transform(...copy);
            this.DrawKind(look, state, Area(element));
            context.restore();
        }
        context.restore();
    }

    DrawKind(look, state, area) {
        const {context} = this;
        const fills = area.width >= this.width && area.height >= this.height;
        if (look.kind === "text" && state.edited) DrawEntry(context, look, this.typed.text, this.cursor);
        else if (look.kind === "text") DrawText(context, look);
        else if (look.kind === "view") this.DrawView(look, fills ? 0 : 8 / state.scale);
        else if (look.picture && this.pictures.Get(look.picture) !== null) {
            DrawPicture(context, look, this.pictures.Get(look.picture), state, this.ratio);
        } else if (look.name) DrawTile(context, look, state);  // also for a faulty file
        else DrawBox(context, look, {...state, fills});
    }

    Clip(id) {
        const clip = this.clips.get(id);
        if (!clip) return;
        if (clip.above) this.Clip(clip.above);
        const {context, ratio} = this;
        context.setTransform(ratio, 0, 0, ratio, 0, 0);
        context.transform(...clip.matrix);
        context.beginPath();
        context.rect(...clip.rect);
        context.clip();
    }

    DrawView({rect: [x, y, width, height], texture, uv = [0, 0, 1, 1], color = "#ffffffff"}, radius) {
        const live = this.scene.pictures.get(texture);
        const picture = live || this.Still(texture);
        const {context} = this;
        RoundedPath(context, x, y, width, height, radius);
        context.clip();
        context.imageSmoothingQuality = "high";
        const [left, bottom, across, up] = uv;
        const [wide, high] = [picture.width, picture.height];
        const part = [left * wide, (1 - bottom - up) * high, across * wide, up * high];
        context.drawImage(picture, ...part, x, y, width, height);
        if (live || color === "#ffffffff") return;
        context.globalCompositeOperation = "multiply";
        context.fillStyle = color;
        context.fillRect(x, y, width, height);
    }

    // Shrinking and enlarging a picture blurs it.
    Still(texture) {
        if (!this.stills.has(texture)) {
            const still = document.createElement("canvas");
            still.width = 96;
            still.height = Math.round(96 * this.height / this.width);
            const context = still.getContext("2d");
            context.imageSmoothingQuality = "high";
            context.drawImage(this.scene.canvas, 0, 0, still.width, still.height);
            this.stills.set(texture, still);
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

    // Returns the rectangle of an input field, which will be edited if the client agrees. A finger that comes from
    // elsewhere, for example from the joystick, doesn't count.
    TapField(pointer, x, y) {
        const field = this.PresserAt(x, y);
        if (!field || !field.look.field || this.pressed.get(pointer) !== field.id) return null;
        return Area(field);
    }

    // The rectangle of the field that is being edited; null when there is none.
    EditedField() {
        const field = this.typed && this.elements.get(this.typed.field);
        return field && field.matrix ? Area(field) : null;
    }

    // The button or field that gets a press at the position.
    PresserAt(x, y) {
        for (let i = this.drawn.length - 1; i >= 0; --i) {
            const element = this.elements.get(this.drawn[i]);
            if (!element || !element.matrix || element.look.untouchable) continue;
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

// Matrices to the places where an element is drawn. Some elements are slanted or repeated.
function Copies({copies = [1, 0, 0, 1, 0, 0]}) {
    return Array.from({length: copies.length / 6}, (_, i) => copies.slice(i * 6, i * 6 + 6));
}

// The upright rectangle around an element, in pixels of the page.
function Area({look: {rect = [0, 0, 0, 0]}, matrix: [a, b, c, d, e, f]}) {
    const [left, top, width, height] = rect;
    const corners = [[left, top], [left + width, top], [left, top + height], [left + width, top + height]];
    const xs = corners.map(([x, y]) => a * x + c * y + e), ys = corners.map(([x, y]) => b * x + d * y + f);
    const x = Math.min(...xs), y = Math.min(...ys);
    return {x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y};
}

function Covers(element, x, y) {
    const area = Area(element);
    return x >= area.x && y >= area.y && x <= area.x + area.width && y <= area.y + area.height;
}

function Shrink(context, {x, y, width, height}) {
    context.translate(x + width / 2, y + height / 2);
    context.scale(0.95, 0.95);
    context.translate(-x - width / 2, -y - height / 2);
}
