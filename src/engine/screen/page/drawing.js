// How the elements of the interface look.

const FONT = `"Noto Sans", "Segoe UI", Roboto, "Helvetica Neue", "DejaVu Sans", "PingFang SC", sans-serif`;
const EDITED = "#f0c65a";
const MAX_KEPT = 1000;   // colours and measured texts
const MAX_PAINTED = 16;  // sizes and tints of one picture

// Keeps the newest results of `make`.
class Kept {
    constructor(make, most = MAX_KEPT) {
        this.make = make;
        this.most = most;
        this.values = new Map();
    }

    Get(key, ...more) {
        let value = this.values.get(key);
        if (value === undefined) {
            if (this.values.size >= this.most) this.values.clear();
            this.values.set(key, value = this.make(key, ...more));
        }
        return value;
    }
}

const colors = new Kept(text => {
    const part = start => parseInt(text.slice(start, start + 2) || "ff", 16);
    return [part(1), part(3), part(5), part(7) / 255];
});

// `light`: -1 (black) to 1 (white).
function Shade([red, green, blue, alpha], light) {
    const shade = part => Math.round(light > 0 ? part + (255 - part) * light : part * (1 + light));
    return `rgba(${shade(red)}, ${shade(green)}, ${shade(blue)}, ${alpha})`;
}

const Brightness = ([red, green, blue]) => red * 0.3 + green * 0.59 + blue * 0.11;

export function RoundedPath(context, x, y, width, height, radius) {
    const r = Math.min(radius, width / 2, height / 2);
    context.beginPath();
    context.moveTo(x + r, y);
    context.arcTo(x + width, y, x + width, y + height, r);
    context.arcTo(x + width, y + height, x, y + height, r);
    context.arcTo(x, y + height, x, y, r);
    context.arcTo(x, y, x + width, y, r);
    context.closePath();
}

// The `lowerColor` of an element is that of its lower end.
function Tint(context, y, height, color, lowerColor) {
    if (!lowerColor || lowerColor === color) return color;
    return Gradient(context, y, height, [[0, color], [1, lowerColor]]);
}

function Gradient(context, y, height, stops) {
    const gradient = context.createLinearGradient(0, y, 0, y + height);
    stops.forEach(([place, color]) => gradient.addColorStop(place, color));
    return gradient;
}

// `state`: `scale` (pixels in a unit of the element's space), and whether the element is `pressed`, `hovered`,
// `edited` by the keyboard, or `fills` the screen. Edges have the same width at any scale.
export function DrawBox(context, look, state) {
    const {rect: [x, y, width, height], color = "#ffffffff", lowerColor = color, fill = 1, button, field} = look;
    const base = colors.Get(color), lower = colors.Get(lowerColor), shown = width * fill, pixel = 1 / (state.scale || 1);
    if (base[3] === 0 || shown <= 0 || height <= 0) return;
    if (state.fills || Math.min(width, height) < 5 * pixel) {
        context.fillStyle = Tint(context, y, height, color, lowerColor);
        context.fillRect(x, y, shown, height);
        return;
    }
    const radius = Math.min(Math.min(width, height) * 0.22, 12 * pixel);
    if (fill < 1) {
        context.beginPath();
        context.rect(x, y, shown, height);
        context.clip();
    }
    RoundedPath(context, x, y, width, height, radius);
    if (button) FillButton(context, base, y, height, state);
    else {
        context.fillStyle = Gradient(context, y, height, [[0, Shade(base, 0.09)], [1, Shade(lower, -0.12)]]);
        context.fill();
    }
    Edge(context, x, y, width, height, radius, pixel, button ? 0.34 : 0.16);
    if (!state.edited || !field) return;
    context.lineWidth = 2 * pixel;
    context.strokeStyle = EDITED;
    context.stroke();
}

function FillButton(context, base, y, height, {pressed, hovered}) {
    const light = (pressed ? -0.16 : 0) + (hovered ? 0.08 : 0);
    context.save();
    if (!pressed) Object.assign(context, {shadowColor: "rgba(0, 0, 0, 0.45)", shadowBlur: 6, shadowOffsetY: 2});
    const shades = [[0, 0.24], [0.48, 0.04], [0.52, -0.04], [1, -0.2]];
    const stops = shades.map(([place, shade]) => [place, Shade(base, light + shade)]);
    context.fillStyle = Gradient(context, y, height, stops);
    context.fill();
    context.restore();
}

// A dark line around the box, and light that falls on its upper edge.
function Edge(context, x, y, width, height, radius, pixel, light) {
    context.lineWidth = pixel;
    context.strokeStyle = "rgba(8, 12, 20, 0.55)";
    context.stroke();
    RoundedPath(context, x + pixel, y + pixel, width - 2 * pixel, height - 2 * pixel, radius - pixel);
    const white = alpha => `rgba(255, 255, 255, ${alpha})`;
    context.strokeStyle = Gradient(context, y, height, [[0, white(light)], [0.6, white(light * 0.25)]]);
    context.stroke();
}

// A tile with the name of a picture that doesn't exist. The name also chooses its colour.
export function DrawTile(context, look, state) {
    const {rect: [x, y, width, height], name, color = "#ffffffff"} = look;
    DrawBox(context, {...look, color: Tinted(TileColor(name), colors.Get(color))}, state);
    const size = Math.min(height * 0.3, width / Math.max(name.length, 4) * 1.7);
    if (size * state.scale < 5) return;
    const runs = [{text: name, size, color: "#ffffff", bold: true}];
    const middle = {x: x + width / 2, y: y + height / 2 + size * 0.35};
    DrawLine(context, {...middle, width: width * 0.9, align: "center", runs}, "");
}

function TileColor(name) {
    let hash = 7;
    for (const letter of name) hash = (hash * 31 + letter.codePointAt(0)) % 360;
    const channel = shift => 105 + 55 * Math.cos((hash + shift) * Math.PI / 180);
    return [channel(0), channel(240), channel(120)];
}

function Tinted(base, tint) {
    const hex = value => Math.round(value).toString(16).padStart(2, "0");
    return "#" + base.map((part, i) => hex(part * tint[i] / 255)).join("") + hex(tint[3] * 255);
}

// Returns a copy of the picture in this size and tint. Browsers would draw an SVG file anew each time.
function Paint(key, picture, width, height, ...tints) {
    const canvas = document.createElement("canvas");
    Object.assign(canvas, {width, height});
    const context = canvas.getContext("2d");
    context.drawImage(picture, 0, 0, width, height);
    context.globalCompositeOperation = "multiply";
    context.fillStyle = Tint(context, 0, height, ...tints);
    context.fillRect(0, 0, width, height);
    context.globalCompositeOperation = "destination-in";
    context.drawImage(picture, 0, 0, width, height);
    return canvas;
}

// `ratio`: the screen's pixels in a pixel of the page.
export function DrawPicture(context, look, picture, {scale, pressed, hovered}, ratio) {
    const {rect: [x, y, width, height], color = "#ffffffff", lowerColor = color, fill = 1, filter = ""} = look;
    if (!picture || !picture.naturalWidth || fill <= 0) return;
    const pixels = length => Math.min(Math.max(1, Math.round(length * scale * ratio)), 2048);
    const paint = [pixels(width), pixels(height), color.slice(0, 7), lowerColor.slice(0, 7)];
    picture.painted = picture.painted || new Kept(Paint, MAX_PAINTED);  // goes with the picture
    const image = picture.painted.Get(paint.join(), picture, ...paint);
    context.globalAlpha *= colors.Get(color)[3];
    if (pressed || hovered) context.filter = `${filter} ${pressed ? "brightness(0.85)" : "brightness(1.12)"}`;
    context.drawImage(image, 0, 0, image.width * fill, image.height, x, y, width * fill, height);
}

// `width` is the room that a line has between others. A line of its own has that of the whole text.
export function DrawText(context, {rect, lines, outline}) {
    for (const line of lines) {
        const isAlone = lines.every(other => other === line || Math.abs(other.y - line.y) > 1);
        DrawLine(context, {...line, width: isAlone ? Math.max(line.width, rect[2] * 0.92) : line.width}, outline);
    }
}

// The text of a field while somebody types: one line, whose end is always to be seen.
export function DrawEntry(context, {rect: [x, y, width, height], lines}, text, cursor) {
    const run = lines.length ? lines[0].runs[0] : {size: height * 0.45, color: "#ffffff"}, middle = y + height / 2;
    context.beginPath();
    context.rect(x, y, width, height);
    context.clip();
    context.font = `600 ${run.size}px ${FONT}`;
    const length = context.measureText(text).width, left = Math.min(x, x + width - length - 4);
    context.translate(left, middle + run.size * 0.35);
    DrawRun(context, {...run, text}, length);
    if (cursor) context.fillRect(length + 1, -run.size * 0.9, 2, run.size * 1.1);
}

const widths = new Kept((font, context, text) => context.measureText(text).width);

// Writes the runs one after the other, and narrows them if they are wider than their room.
function DrawLine(context, {x, y, width, align, runs}, outline) {
    const fonts = runs.map(({bold, italic, size}) => {
        return `${italic ? "italic" : "normal"} ${bold ? 700 : 600} ${size}px ${FONT}`;
    });
    const lengths = runs.map(({text}, i) => {
        context.font = fonts[i];
        return widths.Get(fonts[i] + text, context, text);
    });
    const natural = lengths.reduce((sum, length) => sum + length, 0);
    context.save();
    context.translate(x, y);
    if (natural > width && width > 0) context.scale(width / natural, 1);
    context.translate({left: 0, center: -natural / 2, right: -natural}[align], 0);
    runs.forEach((run, i) => {
        context.font = fonts[i];
        DrawRun(context, run, lengths[i], outline);
        context.translate(lengths[i], 0);
    });
    context.restore();
}

function DrawRun(context, {text, size, color, lowerColor, underlined}, length, outline) {
    const isLight = Brightness(colors.Get(color)) > 90;
    if (outline || isLight) {
        context.lineJoin = "round";
        context.lineWidth = size * (outline ? 0.2 : 0.15);
        context.strokeStyle = outline || "rgba(10, 14, 22, 0.6)";
        context.strokeText(text, 0, 0);
    }
    context.fillStyle = Tint(context, -size * 0.75, size * 0.75, color, lowerColor);
    context.fillText(text, 0, 0);
    if (underlined) context.fillRect(0, size * 0.12, length, size * 0.07);
}
