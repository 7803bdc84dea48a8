const reported = new Set();

// Does a part of the page's work, for `thing` if it is given. When it fails, the rest goes on, and the browser's console
// lists the error once.
export function Guard(work, thing) {
    try {
        work(thing);
    } catch (error) {
        const text = String(error && error.stack || error);
        if (reported.has(text)) return;
        reported.add(text);
        setTimeout(() => { throw error; });
    }
}
