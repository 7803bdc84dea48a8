// Texts and pictures, each painted once into a part of one canvas.

const FIRST_SIZE = 1024, LARGEST_SIZE = 4096;
const STEP = 8;       // images of almost the same height share a row
const MOST_NEW = 60;  // images that are painted for one picture; the others follow in the next ones

export class Atlas {
    // `largest`: the length of the device's largest texture
    constructor(largest) {
        this.largest = Math.min(largest, LARGEST_SIZE);
        this.sharpness = 1;  // less when even the largest canvas is too small
        this.Clear(FIRST_SIZE);
    }

    Clear(size) {
        this.canvas = document.createElement("canvas");
        this.canvas.width = this.canvas.height = size;
        this.context = this.canvas.getContext("2d");
        this.parts = new Map();
        this.rows = new Map();  // height → where the next image of this height goes
        this.end = 0;           // of all rows
        this.isFull = false;
        this.isOld = false;     // it may hold images that aren't shown any more
        this.canvas.newRows = {first: 0, end: 0};
        this.white = this.Get("", 3, 3, context => {
            context.fillStyle = "#fff";
            context.fillRect(0, 0, 3, 3);
        });
    }

    Begin() {
        this.allowed = MOST_NEW;
        this.isLate = false;  // whether images are missing
    }

    // Returns two corners of the image in the canvas. `paint` is called if it isn't there yet. Returns null when enough
    // were painted for this picture: hundreds of names that appear together must not hold up the game. An empty canvas
    // gets all at once, or everything would blink.
    Get(key, width, height, paint) {
        let part = this.parts.get(key);
        if (part) return part;
        this.isLate = this.isOld && --this.allowed < 0;
        if (this.isLate) return null;
        this.parts.set(key, part = this.Add(width, height, paint));
        return part;
    }

    Add(width, height, paint) {
        const {canvas, context, rows} = this;
        const rowHeight = Math.ceil((height + 1) / STEP) * STEP;
        let row = rows.get(rowHeight);
        if (!row || row.x + width > canvas.width) {
            rows.set(rowHeight, row = {x: 0, y: this.end});
            this.end += rowHeight;
        }
        const {x, y} = row;
        row.x += width + 1;
        this.isFull = this.isFull || this.end > canvas.height || width > canvas.width;
        if (this.isFull) return [0, 0, 0, 0];
        canvas.newRows.first = Math.min(canvas.newRows.first, y);
        canvas.newRows.end = Math.max(canvas.newRows.end, y + height);
        context.save();
        context.beginPath();
        context.rect(x, y, width, height);
        context.clip();
        context.translate(x, y);
        paint(context);
        context.restore();
        return [x, y, x + width, y + height];
    }

    // Called when a picture has asked for all of its images. Returns whether all had room; if not, it must ask again.
    HadRoom() {
        const {isFull, isOld, largest, canvas: {width}} = this;
        this.isOld = true;
        if (!isFull) return true;
        if (!isOld && width === largest) this.sharpness *= 0.7;
        this.Clear(isOld ? width : Math.min(width * 2, largest));
        return false;
    }
}
