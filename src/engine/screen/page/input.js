// Passes on touches, the mouse, keys and typed text. Positions are pixels from the page's upper left corner.

const MOUSE = -1;
const LINE = 20;       // pixels that a mouse wheel scrolls when the browser counts lines
const SETTLED = 700;   // milliseconds without typing, until the client's text is as new as the typed one
const STEPS_BACK = 3;  // how often "back" stays on the page without another tap
const OPENING = 3000;  // milliseconds in which the client confirms that it edits a field, also on a slow page

export class Input {
    constructor(screen, send) {
        this.screen = screen;  // the interface: it shows at once what a pointer does
        this.send = send;
        this.fingers = new Map();  // pointer id → number of the finger
        this.keys = new Set();
        this.typing = new Typing(document.getElementById("typing"), send, this.fingers);
        this.ListenToPointers(screen.canvas);
        this.ListenToKeys();
        this.ListenToBack();
        addEventListener("blur", () => this.LetGo());
        document.addEventListener("visibilitychange", () => document.hidden && this.LetGo());
    }

    ListenToPointers(surface) {
        surface.addEventListener("pointerdown", event => {
            event.preventDefault();
            surface.setPointerCapture(event.pointerId);
            this.screen.Press(Id(event), event.pageX, event.pageY);
            if (event.pointerType === "mouse") this.MoveMouse(event);
            else this.Touch(event, "down");
        });
        surface.addEventListener("pointermove", event => {
            if (event.pointerType === "mouse") this.MoveMouse(event);
            else if (this.fingers.has(event.pointerId)) this.Touch(event, "move");
        });
        surface.addEventListener("pointerup", event => {
            const field = this.screen.TapField(Id(event), event.pageX, event.pageY);
            this.End(event, "up");
            this.typing.Follow(field);
            if (event.button === 0) this.RememberTap();
        });
        surface.addEventListener("pointercancel", event => this.End(event, "cancel"));
        surface.addEventListener("wheel", event => {
            const pixels = event.deltaY * [1, LINE, this.screen.height][event.deltaMode];
            this.send({wheel: [event.pageX, event.pageY, pixels]});
        });
        // Some browsers scroll, zoom or open menus in spite of `touch-action`.
        for (const name of ["touchstart", "touchmove", "wheel", "gesturestart"]) {
            surface.addEventListener(name, event => event.preventDefault(), {passive: false});
        }
        addEventListener("contextmenu", event => event.preventDefault());
    }

    End(event, phase) {
        this.screen.Release(Id(event));
        if (event.pointerType === "mouse") this.MoveMouse(event);
        else if (this.fingers.has(event.pointerId)) this.Touch(event, phase);
        this.typing.CloseKeyboard();
    }

    // Browsers number pointers upwards without end; the client wants the lowest free number for a finger.
    Touch(event, phase) {
        if (phase === "down") {
            let finger = 0;
            while ([...this.fingers.values()].includes(finger)) ++finger;
            this.fingers.set(event.pointerId, finger);
        }
        this.send({touch: [this.fingers.get(event.pointerId), phase, event.pageX, event.pageY]});
        if (phase === "up" || phase === "cancel") this.fingers.delete(event.pointerId);
    }

    // With its left button down, the mouse is a finger: it steers the joystick and turns the camera.
    MoveMouse(event) {
        this.screen.Hover(event.pageX, event.pageY);
        this.send({mouse: [event.pageX, event.pageY]});
        const wasDown = this.fingers.has(event.pointerId), isDown = (event.buttons & 1) !== 0;
        if (isDown || wasDown) this.Touch(event, !isDown ? "up" : wasDown ? "move" : "down");
    }

    ListenToKeys() {
        addEventListener("keydown", event => {
            // A key that plays types nothing until it is up, also when a field opens meanwhile.
            if (event.repeat && this.keys.has(event.code)) return event.preventDefault();
            if (this.typing.Takes(event) || event.repeat || event.ctrlKey || event.metaKey || event.altKey) return;
            this.keys.add(event.code);
            this.send({key: [event.code, "down"], letter: LetterOf(event)});
            if (!/^F\d/.test(event.key)) event.preventDefault();
        });
        addEventListener("keyup", event => {
            if (this.keys.delete(event.code)) this.send({key: [event.code, "up"]});
            if (event.key === "Meta") this.LetGoOfKeys();  // macOS doesn't report keys that went up meanwhile
        });
    }

    // The browser's "back" is the back key of a phone, which counts as Escape. Browsers skip entries of the history
    // that no tap has made.
    ListenToBack() {
        addEventListener("popstate", () => {
            if (this.typing.End("\x1b")) return;
            for (const phase of ["down", "up"]) this.send({key: ["Escape", phase]});
        });
    }

    RememberTap() {
        const steps = history.state || 0;
        if (steps < STEPS_BACK) history.pushState(steps + 1, "");
    }

    LetGoOfKeys() {
        for (const key of this.keys) this.send({key: [key, "cancel"]});
        this.keys.clear();
    }

    // Nobody reports the end of a press in another window.
    LetGo() {
        for (const finger of this.fingers.values()) this.send({touch: [finger, "cancel", 0, 0]});
        for (const id of [MOUSE, ...this.fingers.keys()]) this.screen.Release(id);
        this.fingers.clear();
        this.LetGoOfKeys();
    }
}

const ENDS = {Enter: "\n", Escape: "\x1b"};  // of an entry

// What the key types into a field.
const LetterOf = ({key}) => ENDS[key] ?? (key === "Backspace" ? "\b" : key.length === 1 ? key : "");

const HasScreenKeyboard = () => matchMedia("(pointer: coarse)").matches;

const Id = event => event.pointerType === "mouse" ? MOUSE : event.pointerId;

// Typing goes through a hidden field of the browser, which knows the phone's keyboard, dead keys, compositions and
// pasted text. Each change of its text is passed on as deletions at the end and new characters.
class Typing {
    constructor(input, send, fingers) {
        this.input = input;
        this.send = send;
        this.fingers = fingers;
        this.sent = "";
        this.edits = null;      // the client's entry: see `Show`
        this.hasEnded = false;  // true from `End` until the client confirms it: its earlier texts may still arrive
        this.settling = 0;      // a timer that runs while somebody types: the client's texts are older than the typed one
        input.addEventListener("input", () => this.SendChange());
        input.addEventListener("blur", () => scrollTo(0, 0));
    }

    // Some phones make the window lower while their keyboard is open. The screen keeps its size then.
    CoversPartOf([width, height]) {
        const hasKeyboard = document.activeElement === this.input && HasScreenKeyboard();
        return hasKeyboard && innerWidth === width && innerHeight < height;
    }

    // Moves the page so that the field is to be seen above the keyboard.
    ScrollTo() {
        if (document.activeElement === this.input) this.input.scrollIntoView({block: "center"});
    }

    // Puts the browser's field over the game's one. `field`: its rectangle, or null.
    Cover(field) {
        if (!field) return;
        Object.assign(this.input.style, {
            left: `${field.x}px`, top: `${field.y}px`, width: `${field.width}px`, height: `${field.height}px`});
    }

    // Called within the tap, because phones open their keyboard only then.
    Follow(field) {
        if (!field) return;
        this.Cover(field);
        this.input.focus();
        clearTimeout(this.opening);  // of an earlier tap
        this.opening = setTimeout(() => this.CloseKeyboard(), OPENING);
    }

    // Waits until no finger is down: the page moves when the keyboard closes, and a button would miss the end of a tap.
    // A phone also keeps its keyboard until the client confirms the end: only a tap could open it for the next entry.
    CloseKeyboard() {
        const isOver = !this.edits || (this.hasEnded && !HasScreenKeyboard());
        if (isOver && this.fingers.size === 0) this.input.blur();
    }

    // What the client says about its entry: null or {entry, field, text}. Each entry has a number, because a script may
    // begin the next one in the same field.
    Show(state) {
        const began = state && state.entry !== this.edits?.entry;
        this.edits = state;
        if (began || !state) this.hasEnded = false;
        if (!state || this.hasEnded) return this.CloseKeyboard();
        if (began) this.input.focus();
        if (began || !this.settling) this.TakeText();
    }

    // The client may refuse or shorten a text, or have got its first letters as keys.
    TakeText() {
        clearTimeout(this.settling);
        this.settling = 0;
        if (!this.edits) return;
        if (this.input.value !== this.edits.text) this.input.value = this.edits.text;
        this.sent = this.edits.text;
    }

    SendChange() {
        const before = [...this.sent], now = [...this.input.value];
        let same = 0;
        while (same < before.length && same < now.length && before[same] === now[same]) ++same;
        const change = "\b".repeat(before.length - same) + now.slice(same).join("");
        if (change) this.send({type: change});
        this.sent = this.input.value;
        clearTimeout(this.settling);
        this.settling = setTimeout(() => this.TakeText(), SETTLED);
    }

    // Returns whether the key belongs to the text. Enter and Escape may also belong to an input method: Safari ends its
    // composition before it reports the key, with the code 229.
    Takes(event) {
        if (document.activeElement !== this.input) return false;
        if (event.isComposing || event.keyCode === 229) return true;
        if (this.hasEnded) return false;
        const end = ENDS[event.key];
        if (end) {
            event.preventDefault();
            this.End(end);
        }
        return true;
    }

    // Ends the entry, and also sends it if `end` is a line end. Returns false when nobody types. The next keys play
    // again, even before the client's answer.
    End(end) {
        if (document.activeElement !== this.input) return false;
        this.send({type: end});
        this.hasEnded = true;
        this.CloseKeyboard();
        return true;
    }
}
