import {BOX, BUTTON, EDITED, FLAT, RAISED, ROUND} from "./brush.js";

// How the elements of the interface look. Each function gets a `view`, which says how an element is shown now:
//     brush, atlas                  what draws it
//     matrix, clips                 from its own space to the canvas, and what cuts it off (see `Brush.Add`)
//     scale, ratio                  the canvas's pixels in a unit of its space, and in a pixel of the page
//     sharpness                     the pixels that its texts and pictures have in a unit
//     fonts                         the families of its texts' own fonts, each followed by a comma
//     opacity, saturation
//     pressed, hovered, edited (by the keyboard), fills (the screen)

const FONT = `"Noto Sans", "Segoe UI", Roboto, "Helvetica Neue", "DejaVu Sans", "PingFang SC", sans-serif`;
const MAX_KEPT = 1000;  // colours and measured texts
const LONGEST = 2000;   // pixels; longer images are painted smaller

// Keeps the newest results of `make`.
class Kept {
    constructor(make) {
        this.make = make;
        this.values = new Map();
    }

    Get(key, ...more) {
        let value = this.values.get(key);
        if (value === undefined) {
            if (this.values.size >= MAX_KEPT) this.values.clear();
            this.values.set(key, value = this.make(key, ...more));
        }
        return value;
    }
}

const colors = new Kept(text => [1, 3, 5, 7].map(start => parseInt(text.slice(start, start + 2) || "ff", 16) / 255));

// A box, unless `style` names a picture. The `lowerColor` is that of the lower end.
function Fill(view, rect, {color = "#ffffffff", lowerColor = color, ...style}) {
    const {canvas: picture, white: part} = view.atlas;
    view.brush.Add(view, rect, {
        picture, part, ...style, color: colors.Get(color), lowerColor: colors.Get(lowerColor)});
}

export function DrawBox(view, {rect, color, lowerColor, fill: drawn, button, raised, field}) {
    const isPlain = view.fills || Math.min(rect[2], rect[3]) * view.scale < 5 * view.ratio;
    if (isPlain) return Fill(view, rect, {color, lowerColor, drawn});
    const shading = button ? BUTTON : raised ? RAISED : field && view.edited ? EDITED : BOX;
    const light = (view.pressed ? -0.16 : 0) + (view.hovered ? 0.08 : 0);
    Fill(view, rect, {color, lowerColor, drawn, shading, light});
}

// A tile with the name of a picture that doesn't exist. The name also chooses its colour.
export function DrawTile(view, look) {
    const {rect: [x, y, width, height], name, color = "#ffffffff"} = look;
    DrawBox(view, {...look, color: Tinted(TileColor(name), colors.Get(color))});
    const size = Math.min(height * 0.3, width / Math.max(name.length, 4) * 1.7);
    if (size * view.scale < 5 * view.ratio) return;
    const runs = [{text: name, size, color: "#ffffff", bold: true}];
    DrawLine(view, {x: x + width / 2, y: y + height / 2 + size * 0.35, width: width * 0.9, align: "center", runs});
}

function TileColor(name) {
    let hash = 7;
    for (const letter of name) hash = (hash * 31 + letter.codePointAt(0)) % 360;
    const channel = shift => 105 + 55 * Math.cos((hash + shift) * Math.PI / 180);
    return [channel(0), channel(240), channel(120), 255];
}

function Tinted(base, tint) {
    return "#" + base.map((part, i) => Math.round(part * tint[i]).toString(16).padStart(2, "0")).join("");
}

// What a camera sees, or a blurred copy of the scene.
export function DrawView(view, {rect, uv: [left, bottom, across, up] = [0, 0, 1, 1], color}, picture) {
    const {width, height} = picture;
    const part = [left * width, (1 - bottom - up) * height, (left + across) * width, (1 - bottom) * height];
    Fill(view, rect, {color, picture, part, shading: view.fills ? FLAT : ROUND});
}

// Draws an image that `paint` makes in the element's own space. The atlas keeps it under its `key` and size.
function DrawImage(view, key, rect, paint, style) {
    const [x, y, width, height] = rect, scale = Math.min(view.sharpness, LONGEST / Math.max(width, height));
    const columns = Math.max(1, Math.round(width * scale)), rows = Math.max(1, Math.round(height * scale));
    const part = view.atlas.Get(`${columns} ${rows} ${key}`, columns, rows, context => {
        context.scale(columns / width, rows / height);
        context.translate(-x, -y);
        paint(context);
    });
    if (part) Fill(view, rect, {...style, part});
}

// `whole`: where the whole picture would be, if it reaches beyond the rectangle.
export function DrawPicture(view, {rect, whole, picture: id, border, size, color, lowerColor, fill: drawn}, picture) {
    const light = view.pressed ? -0.15 : view.hovered ? 0.12 : 0;
    const paint = context => {
        if (border) PaintFrame(context, picture, rect, border, size);
        else context.drawImage(picture, ...(whole || rect));
    };
    DrawImage(view, `picture ${[id, whole, border, size]}`, rect, paint, {color, lowerColor, drawn, light});
}

// Paints a picture whose left, top, right and bottom edges keep their widths. Like `size`, that of the picture, they are
// in units of the element. Where it is too small for them, they shrink.
function PaintFrame(context, picture, [x, y, width, height], [left, top, right, bottom], size) {
    const {a, d} = context.getTransform(), scale = Math.min(1, width / (left + right), height / (top + bottom));
    const copy = Copy(picture, size[0] * scale * a, size[1] * scale * d);  // its edges then need no scaling
    context.translate(x, y);
    context.scale(1 / a, 1 / d);
    const columns = Cut(left * scale * a, right * scale * a, copy.width, width * a);
    for (const [fromY, high, toY, down] of Cut(top * scale * d, bottom * scale * d, copy.height, height * d)) {
        for (const [fromX, wide, toX, across] of columns) {
            context.drawImage(copy, fromX, fromY, wide, high, toX, toY, across, down);
        }
    }
}

// Divides a picture along one axis: an edge, the middle, and the other edge. Returns the start and the length of each in
// the picture, and then in the element. They meet at whole pixels, or there would be lines between them.
function Cut(first, last, from, to) {
    const start = Math.ceil(first), end = Math.ceil(last);
    return [
        [0, start, 0, start],
        [start, Math.max(1, from - start - end), start, Math.max(0, to - start - end)],
        [from - end, end, to - end, end]];
}

export function Copy(picture, width, height) {
    const canvas = document.createElement("canvas"), context = canvas.getContext("2d");
    Object.assign(canvas, {width: Math.max(1, Math.round(width)), height: Math.max(1, Math.round(height))});
    context.imageSmoothingQuality = "high";
    context.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return canvas;
}

// `width` is the room that a line has between others, for example beside a picture. A line of its own has that of the
// whole text. All lines of the second kind are narrowed alike, or a paragraph would have letters of different widths.
export function DrawText(view, {rect, lines, outline}) {
    const isAlone = line => lines.every(other => other === line || Math.abs(other.y - line.y) > 1);
    const room = rect[2] * 0.92;
    const narrowings = lines.filter(isAlone).map(line => NarrowingOf(view, line, Math.max(line.width, room)));
    const shared = Math.min(...narrowings);
    for (const line of lines) DrawLine(view, line, outline, isAlone(line) ? shared : NarrowingOf(view, line));
}

const WidthOf = (view, runs) => runs.reduce((sum, run) => sum + Measure(view, run).width, 0);

// The factor that makes a line fit into its room.
const NarrowingOf = (view, {width, runs}, room = width) => room > 0 ? Math.min(1, room / WidthOf(view, runs)) : 1;

// Writes the runs one after the other.
function DrawLine(view, line, outline = "", narrowing = NarrowingOf(view, line)) {
    let left = line.x - WidthOf(view, line.runs) * narrowing * {left: 0, center: 0.5, right: 1}[line.align];
    for (const run of line.runs) {
        DrawRun(view, run, left, line.y, narrowing, outline);
        left += Measure(view, run).width * narrowing;
    }
}

const FontOf = ({fonts}, {bold, italic, size}) =>
    `${italic ? "italic" : "normal"} ${bold ? 700 : 600} ${size}px ${fonts}${FONT}`;

const ruler = document.createElement("canvas").getContext("2d");
const measures = new Kept((key, font, text) => {
    ruler.font = font;
    return ruler.measureText(text);
});
function Measure(view, run) {
    const font = FontOf(view, run);
    return measures.Get(font + run.text, font, run.text);
}

// `x`, `y`: where the first letter begins, on the base line.
function DrawRun(view, run, x, y, narrowing, outline) {
    const {matrix: [a, b, c, d], sharpness} = view, {text, size, color, lowerColor, underlined} = run;
    // Letters are sharp where the pixels of their image lie on those of the canvas.
    const isSharp = b === 0 && c === 0 && Math.abs(a - sharpness) + Math.abs(d - sharpness) < 1e-3;
    const measure = Measure(view, run), whole = length => Math.ceil((length + size * 0.1) * sharpness + 1) / sharpness;
    const left = whole(measure.actualBoundingBoxLeft * narrowing), up = whole(measure.actualBoundingBoxAscent);
    const right = whole(Math.max(measure.actualBoundingBoxRight, measure.width) * narrowing);
    const down = whole(Math.max(measure.actualBoundingBoxDescent, size * 0.1));
    const key = [FontOf(view, run), narrowing, color.slice(0, 7), lowerColor, outline, underlined, text].join();
    DrawImage(view, key, [x - left, y - up, left + right, up + down], context => {
        context.translate(x, y);
        context.scale(narrowing, 1);
        Write(view, context, run, outline);
    }, {color: "#ffffff" + color.slice(7), isSharp});
}

// Writes opaque letters from the origin on.
function Write(view, context, run, outline) {
    const {text, size, color, lowerColor = color, underlined} = run, [red, green, blue] = colors.Get(color);
    context.font = FontOf(view, run);
    const isLight = Math.max(red, green, blue) > 0.7;  // a dark edge would smear dark letters
    if (outline || isLight) {
        context.lineJoin = "round";
        context.lineWidth = size * (outline ? 0.2 : 0.15);
        context.strokeStyle = outline || "rgba(10, 14, 22, 0.6)";
        context.strokeText(text, 0, 0);
    }
    const gradient = context.createLinearGradient(0, -size * 0.75, 0, 0);
    [color, lowerColor].forEach((end, i) => gradient.addColorStop(i, end.slice(0, 7)));
    context.fillStyle = gradient;
    context.fillText(text, 0, 0);
    if (underlined) context.fillRect(0, size * 0.12, Measure(view, run).width, size * 0.07);
}

export const TextOf = ({lines}) => lines.flatMap(line => line.runs).map(run => run.text).join("");

// The text of a field, while somebody types or when it is too long: one line, whose end is always to be seen.
export function DrawEntry(view, {rect, lines}, text, cursor) {
    const [x, y, width, height] = rect;
    const run = {...(lines.length ? lines[0].runs[0] : {size: height * 0.45, color: "#ffffff"}), text};
    const left = Math.min(x, x + width - Measure(view, run).width - 4), base = y + height / 2 + run.size * 0.35;
    DrawImage(view, `entry ${FontOf(view, run)} ${JSON.stringify(run)}`, rect, context => {
        context.translate(left, base);
        Write(view, context, run, "");
    });
    const end = left + Measure(view, run).width;
    if (cursor) Fill(view, [end + 1, base - run.size * 0.9, 2, run.size * 1.1], {color: run.color});
}
