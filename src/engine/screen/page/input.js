// Passes on touches, the mouse, keys and typed text. Positions are pixels from the page's upper left corner.

const MOUSE = -1;
const LINE = 20;       // pixels that a mouse wheel scrolls when the browser counts lines
const STEPS_BACK = 3;  // how often "back" stays on the page without another tap
const ENDS = {Enter: "\n", Escape: "\x1b"};  // the keys that end an entry, and what they type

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
            if (field) this.typing.Open(field);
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
    }

    // Browsers number pointers upwards without end; the client wants the lowest free number for a finger.
    Touch(event, phase) {
        if (phase === "down") {
            let finger = 0;
            while ([...this.fingers.values()].includes(finger)) ++finger;
            this.fingers.set(event.pointerId, finger);
            this.typing.Press(this.screen.PresserAt(event.pageX, event.pageY));
        }
        const message = {touch: [this.fingers.get(event.pointerId), phase, event.pageX, event.pageY]};
        if (phase === "move") this.send(message);
        else this.typing.Do(message);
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
            this.typing.PressKey(event.code, LetterOf(event));
            if (!/^F\d/.test(event.key)) event.preventDefault();
        });
        addEventListener("keyup", event => {
            if (this.keys.delete(event.code)) this.typing.Do({key: [event.code, "up"]});
            if (event.key === "Meta") this.LetGoOfKeys();  // macOS doesn't report keys that went up meanwhile
        });
    }

    // The browser's "back" is the back key of a phone, which counts as Escape. Browsers skip entries of the history
    // that no tap has made.
    ListenToBack() {
        addEventListener("popstate", () => {
            this.typing.PressKey("Escape", ENDS.Escape);
            this.typing.Do({key: ["Escape", "up"]});
        });
    }

    RememberTap() {
        const steps = history.state || 0;
        if (steps < STEPS_BACK) history.pushState(steps + 1, "");
    }

    LetGoOfKeys() {
        for (const key of this.keys) this.typing.Do({key: [key, "cancel"]});
        this.keys.clear();
    }

    // Nobody reports the end of a press in another window.
    LetGo() {
        for (const finger of this.fingers.values()) this.typing.Do({touch: [finger, "cancel", 0, 0]});
        for (const id of [MOUSE, ...this.fingers.keys()]) this.screen.Release(id);
        this.fingers.clear();
        this.LetGoOfKeys();
    }
}

// What the key types into a field.
const LetterOf = ({key}) => ENDS[key] ?? (key === "Backspace" ? "\b" : key.length === 1 ? key : "");

const Id = event => event.pointerType === "mouse" ? MOUSE : event.pointerId;

// Typing goes through a hidden field of the browser. The client may answer seconds later, so these rules say who knows
// what:
//
// 1. While the player types, the text belongs to the browser's field: only the browser knows compositions, dead keys, the
//    caret and pasted text. Each change sends the whole text. A tap on a field of the game opens the browser's field at
//    once, because phones show their keyboard only then, and fills it with the text that the client sends with each field.
// 2. Each tap, key and text has a number, and the client returns the last one that has taken effect. The page believes what
//    the client says about the open field and its text only when this number covers all that the player has done. It never
//    changes the text during a composition, which would end it.
// 3. After a key that ends an entry, or a tap elsewhere, the page doesn't know whether a field is open. Keys then go with
//    the letters that they would type, and the client decides whether they play or type. Nor does the page know what the
//    field says if the player taps it now, because the game may have emptied it. The browser's field then begins empty, and
//    the client adds its text to what the game's field said.
// 4. A new connection sends the text again if the client hasn't confirmed it. The key that has ended it isn't repeated, or
//    the text might be said twice.
class Typing {
    constructor(input, send, fingers) {
        this.input = input;
        this.send = send;
        this.fingers = fingers;
        this.done = 0;        // the number of the player's last tap, key or text
        this.heard = 0;       // the last one that has taken effect
        this.client = null;   // the open field and its text, as the client said last; null when none is open
        this.field = 0;       // the id of the game's field for which the browser's field stands
        this.isOpen = false;  // whether the page takes it as open
        this.text = "";       // what it says, or said until the end of its entry
        this.adds = false;    // whether the game's field may say something before it: see the third rule
        this.knew = true;     // whether the client had heard everything before the latest tap
        this.sent = {number: 0};  // the last message with a text
        this.isComposing = false;
        input.addEventListener("input", () => {
            this.text = input.value;
            this.sent = this.Do({type: this.text, adds: this.adds});
        });
        input.addEventListener("blur", () => scrollTo(0, 0));
        input.addEventListener("compositionstart", () => this.isComposing = true);
        input.addEventListener("compositionend", () => this.isComposing = false);
    }

    // The entry that the interface shows: {field, text}, or null.
    get entry() {
        const isNewer = this.isOpen || this.heard < this.sent.number;  // than what the client has said
        return isNewer ? {field: this.field, text: this.text} : this.client;
    }

    // Sends a tap, a key or a text.
    Do(message) {
        const sent = {...message, number: ++this.done};
        this.send(sent);
        return sent;
    }

    // Takes what a frame says.
    Take({typing = this.client, heard = this.heard}) {
        Object.assign(this, {client: typing, heard});
        this.Believe();
    }

    Believe() {
        if (this.heard < this.done) return;
        this.isOpen = this.client !== null;
        this.field = this.isOpen ? this.client.field : 0;
        if (!this.isOpen) return this.CloseKeyboard();
        if (!this.isComposing) this.Fill(this.client.text, false);
        if (document.activeElement !== this.input) this.input.focus();
    }

    Fill(text, adds) {
        Object.assign(this, {text, adds});
        if (this.input.value !== text) this.input.value = text;  // moves the caret to the end
    }

    // Waits until no finger is down: the page moves when the keyboard closes, and a button would miss the end of a tap.
    CloseKeyboard() {
        if (this.fingers.size === 0) this.input.blur();
    }

    // Called when a finger goes down on a button or field, or on nothing (null).
    Press(presser) {
        this.knew = this.heard === this.done;
        if (presser?.id !== this.field) this.End();
    }

    // Called when a key goes down that the browser doesn't type. In an open field, it only ends the entry: if the client has
    // just closed the field, "Enter" would open the chat.
    PressKey(code, letter) {
        this.Do({key: [this.isOpen ? "" : code, "down"], letter});
        if (Object.values(ENDS).includes(letter)) this.End();
    }

    // Opens the field that the player has tapped.
    Open({id, look, area}) {
        this.Cover(area);
        if (!this.isOpen) this.Fill(this.knew ? look.field : "", !this.knew);
        Object.assign(this, {field: id, isOpen: true});
        this.input.focus();
    }

    // Returns whether the browser types the key. Enter and Escape may also belong to an input method: Safari ends its
    // composition before it reports the key, with the code 229.
    Takes(event) {
        if (document.activeElement !== this.input) return false;
        return event.isComposing || event.keyCode === 229 || (this.isOpen && !(event.key in ENDS));
    }

    // What is typed from now on is for the next entry. Emptying the browser's field ends its composition. Firefox reports
    // that, Chromium doesn't.
    End() {
        Object.assign(this, {isOpen: false, adds: true, isComposing: false});
        this.input.value = "";
    }

    // Called when a new connection begins. It counts its own messages.
    Renew() {
        const {sent, heard} = this;
        Object.assign(this, {done: 0, heard: 0, sent: {number: 0}});
        if (heard < sent.number) this.sent = this.Do(sent);
    }

    // Some phones make the window lower while their keyboard is open. The screen keeps its size then.
    CoversPartOf([width, height]) {
        const hasKeyboard = document.activeElement === this.input && matchMedia("(pointer: coarse)").matches;
        return hasKeyboard && innerWidth === width && innerHeight < height;
    }

    // Moves the page so that the field is to be seen above the keyboard.
    ScrollTo() {
        if (document.activeElement === this.input) this.input.scrollIntoView({block: "center"});
    }

    // Puts the browser's field over the game's one, because phones scroll to it. `area`: a rectangle, or null.
    Cover(area) {
        if (!area) return;
        Object.assign(this.input.style, {
            left: `${area.x}px`, top: `${area.y}px`, width: `${area.width}px`, height: `${area.height}px`});
    }
}
