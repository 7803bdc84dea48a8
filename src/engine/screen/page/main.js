import {Connection} from "./connection.js";
import {AskAgain} from "./files.js";
import {Guard} from "./guard.js";
import {Input} from "./input.js";
import {Interface} from "./interface.js";
import {Scene} from "./scene.js";
import {Sounds} from "./sounds.js";

// Shows what the client sends: the scene in 3D, and the interface above it. Between two frames of the client, all
// things glide from their places in the older one to those in the newer one.

const MAX_PIXEL_RATIO = 2;
const SLOW_SECONDS = 0.028;  // a picture that takes longer on average is too slow
const CHECKED_PICTURES = 30;
const LONGEST_PICTURE = 0.5;
const PATIENCE = 3;  // seconds without a new frame before the page says so
const MOST_PATIENCE = 6;  // before it tries a new connection

function ShowNotice(text) {
    const element = document.getElementById("notice");
    if (text && text !== element.textContent) element.textContent = text;  // an empty message fades out with its text
    element.classList.toggle("shown", text !== "");
}

// Shows an address that the game names, such as that of a new application: a web site or an app store. Any other could be
// a script, which would run as a part of this page. Browsers allow new windows for some seconds after a tap.
function OpenAddress(address) {
    if (/^(https?|market|itms-apps):/i.test(address ?? "")) open(address, "_blank", "noopener");
}

function ShowIcon({title, picture}) {
    document.title = title;
    if (picture) document.querySelector("link[rel=icon]").href = `files/${picture}${location.search}`;
}

class Page {
    constructor() {
        this.scene = new Scene(document.getElementById("scene"));
        this.interface = new Interface(document.getElementById("interface"), this.scene);
        this.sounds = new Sounds();
        this.undrawn = [];       // numbers of frames that wait to be drawn
        this.arrived = 0;        // when the newest frame arrived, in seconds; 0 before the first one of a connection
        this.silence = 0;        // seconds without a new frame. A picture that takes longer counts as `PATIENCE`
        this.interval = 1 / 30;  // between two frames, on average: real time, also while the game is in slow motion
        this.gameTime = 0;
        this.drawn = 0;          // when the last picture was drawn
        this.pictures = 0;       // since `checked`
        this.checked = 0;
        this.size = [0, 0];      // the window is the device's screen
        this.isThere = null;     // whether the client is there; not known yet
        this.connection = new Connection(frame => this.Take(frame), there => this.ShowState(there));
        this.input = new Input(this.interface, message => this.connection.Send(message));
        addEventListener("resize", () => this.Resize());
        // Another window may have been in use.
        addEventListener("pointerdown", () => this.SendSize(), true);
        addEventListener("focus", () => this.SendSize());
        // Phones may take the graphics card away from a hidden page. The client sends everything to a new one.
        this.scene.canvas.addEventListener("webglcontextrestored", () => location.reload());
        this.Resize();
        requestAnimationFrame(() => this.Draw());
    }

    Take({number, time, message, pieces, elements}) {
        if (message.page) {  // a client that has just started; a newer one may have another page
            const isSame = String(message.page) === document.documentElement.dataset.version;
            if (!isSame && LoadAgain()) return;
            if (isSame && Number(window.name)) window.name = "";  // keeps a name that a link gave to the window
        }
        this.undrawn.push(number);
        const now = performance.now() / 1000;
        const seconds = Math.max(time - this.gameTime, 0);
        this.interval += (Math.min(now - this.arrived, 0.1) - this.interval) / 8;
        this.gameTime = time;
        this.arrived = now;
        Guard(() => this.scene.Take(message, pieces, seconds));
        // Another window may be in use: this one then shows the picture of the other one, stretched.
        if (message.size) this.interface.Resize(...message.size, devicePixelRatio);
        Guard(() => this.interface.Take(message, elements));
        Guard(() => this.sounds.Take(message.sounds));
        if (message.icon) ShowIcon(message.icon);
        for (const address of Object.values(message.addresses ?? {})) OpenAddress(address);
        this.input.typing.Take(message);
    }

    // A hidden page isn't drawn, and doesn't answer. The client then sends nothing until it is visible again.
    Draw() {
        requestAnimationFrame(() => this.Draw());
        const now = performance.now() / 1000;
        this.silence = this.undrawn.length ? 0 : this.silence + Math.min(now - this.drawn, PATIENCE);
        this.DrawPicture(now);
        for (const number of this.undrawn.splice(0)) this.connection.Send({seen: number});
        ShowNotice(this.Notice());
        if (this.silence >= MOST_PATIENCE) this.connection.Open();
    }

    // Says why the picture stands still. Returns an empty text while the game runs.
    Notice() {
        if (this.isThere === false) {
            return this.wasThere ? "The client has ended.\nThis page goes on as soon as it runs again."
                : "The client doesn't answer.\nPlease open the address that it has printed.";
        }
        if (!this.arrived) return "Loading…";
        return this.silence > PATIENCE ? "Waiting for the client…" : "";
    }

    DrawPicture(now) {
        this.SaveTime(now);
        const isSlow = now - this.drawn > this.interval;  // there is no time for pictures between the frames
        const start = Math.max(this.drawn, this.arrived), end = this.arrived + this.interval;
        const step = isSlow || now >= end ? 1 : (now - start) / (end - start);
        this.drawn = now;
        Guard(() => {
            this.scene.Advance(step, now, this.gameTime);
            this.scene.Draw(this.interface.textures);
        });
        Guard(() => {
            this.interface.ShowEntry(this.input.typing.entry);
            this.interface.Draw(step);
            this.input.typing.Cover(this.interface.EditedField());
        });
    }

    // Sharp screens of weak devices have more pixels than these can draw in time. The interface stays sharp.
    SaveTime(now) {
        const wasHidden = now - this.drawn > LONGEST_PICTURE;
        if (!wasHidden && ++this.pictures < CHECKED_PICTURES) return;
        const isSlow = !wasHidden && (now - this.checked) / CHECKED_PICTURES > SLOW_SECONDS;
        if (isSlow && this.pixelRatio > 1) this.SetPixelRatio(Math.max(1, this.pixelRatio * 0.8));
        this.pictures = 0;
        this.checked = now;
    }

    SetPixelRatio(ratio) {
        this.pixelRatio = ratio;
        this.scene.cameras.Resize(...this.size, ratio);
    }

    Resize() {
        if (!this.input.typing.CoversPartOf(this.size)) this.size = [innerWidth, innerHeight];
        document.body.style.height = `${this.size[1]}px`;
        this.input.typing.ScrollTo();
        this.SetPixelRatio(Math.min(devicePixelRatio, MAX_PIXEL_RATIO));
        this.interface.Resize(...this.size, devicePixelRatio);
        this.SendSize();
    }

    SendSize() { this.connection.Send({size: this.size}); }

    // Another connection begins. It counts its own frames, and sends everything again.
    Expect() {
        this.undrawn = [];
        this.arrived = 0;
        this.silence = 0;
        this.sounds.EndAll();
    }

    ShowState(there) {
        this.Expect();
        if (there) {
            AskAgain();
            this.SendSize();
            this.input.typing.Renew();
        }
        this.isThere = there;
        this.wasThere = this.wasThere || there;
        document.body.classList.toggle("ended", !there);
    }
}

try {
    window.page = new Page();  // for the developer tools and tests
} catch (error) {
    ShowNotice(error.message);
    throw error;
}
