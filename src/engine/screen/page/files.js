// Files that the client offers: meshes, motions, pictures. Their names depend only on their content, so the browser
// keeps them, also when the client starts again.

const UNUSED_SECONDS = 60;
const RETRY_SECONDS = 1;

let requests = new AbortController();

// Called when a new connection begins. After a phone has changed its network, the old requests would hang for minutes and
// hold up new ones. Their files are fetched again.
export function AskAgain() {
    requests.abort();
    requests = new AbortController();
}

// Files of one kind. `read` turns a response into the value, or into null for a faulty file. `namesInUse` returns the
// names of the files that must not be forgotten.
export class Files {
    constructor(read, namesInUse) {
        this.read = read;
        this.namesInUse = namesInUse;
        this.entries = new Map();
    }

    // Returns the value of the file; undefined while it is on its way. The first call fetches it.
    Get(name) {
        if (!this.entries.has(name)) this.Load(name);
        const entry = this.entries.get(name);
        entry.used = performance.now();
        return entry.value;
    }

    // Takes a value that didn't have to be fetched. One that is there stays, because figures may be showing it.
    Put(name, value) {
        if (!this.entries.get(name)?.value) this.entries.set(name, {value, used: 0});
    }

    async Load(name) {
        this.ForgetUnused();
        const entry = {value: undefined, used: 0};
        this.entries.set(name, entry);
        try {
            const response = await fetch(`files/${name}${location.search}`, {signal: requests.signal});
            if (!response.ok) throw new Error(response.statusText);
            entry.value = await this.read(response);
        } catch {  // the client has ended, or doesn't need the file any more
            setTimeout(() => this.entries.delete(name), RETRY_SECONDS * 1000);
        }
    }

    // The browser still has the file if it is needed again.
    ForgetUnused() {
        const oldest = performance.now() - UNUSED_SECONDS * 1000, inUse = new Set(this.namesInUse());
        for (const [name, {value, used}] of this.entries) {
            if (value === undefined || used >= oldest || inUse.has(name)) continue;
            this.entries.delete(name);
            if (value && value.dispose) value.dispose();  // a texture, which the graphics card would keep
        }
    }
}

let fonts = 0;  // read so far

export async function ReadFont(response) {
    const family = `font${++fonts}`;
    // Texts have the weight 600. For a font of less weight, the browser would thicken their letters.
    const face = new FontFace(family, await response.arrayBuffer(), {weight: "1 600"});
    try {
        document.fonts.add(await face.load());
    } catch {
        return null;
    }
    return {family, dispose: () => document.fonts.delete(face)};
}

// Chromium lets no canvas draw an SVG with a `foreignObject`, which some drawing programs write, unless the address
// itself contains the picture.
function ReadAddress(blob) {
    return new Promise(resolve => {
        const reader = new FileReader();
        reader.onload = () => resolve(reader.result);
        reader.readAsDataURL(blob);
    });
}

export async function ReadPicture(response) {
    const picture = new Image(), blob = await response.blob();
    picture.src = blob.type === "image/svg+xml" ? await ReadAddress(blob) : URL.createObjectURL(blob);
    const isRead = await new Promise(resolve => {
        picture.onload = () => resolve(true);
        picture.onerror = () => resolve(false);
    });
    URL.revokeObjectURL(picture.src);
    return isRead ? picture : null;
}
