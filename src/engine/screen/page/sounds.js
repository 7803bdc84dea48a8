import {Files} from "./files.js";

// Plays the sounds that the client lists. Browsers allow this only after the first touch of the page.

const FADE = 0.02;     // seconds: a sound that is cut off or gets louder must not click
const LATE = 1;        // seconds
const SHORT = 0.6;     // seconds: steps and blows come often, so each time they sound a little different
const WIDEST = 0.7;    // a sound in only one ear is unpleasant

// Keeps several blows at once from distorting.
function Limiter(context) {
    const threshold = -6, ratio = 20;
    const limiter = new DynamicsCompressorNode(context, {threshold, ratio, knee: 0, attack: 0.002, release: 0.15});
    // Browsers make everything behind a compressor louder, by this many decibels. Music must stay as it is.
    const raised = 0.6 * (ratio - 1) / ratio * -threshold;
    limiter.connect(new GainNode(context, {gain: 10 ** (-raised / 20)})).connect(context.destination);
    return limiter;
}

class Voice {
    constructor(output, buffer, look) {
        const context = output.context;
        this.began = context.currentTime;
        this.source = new AudioBufferSourceNode(context, {buffer, loop: look.loop !== undefined, loopEnd: look.loop ?? 0});
        if (buffer.duration < SHORT) this.source.playbackRate.value = 0.95 + 0.1 * Math.random();
        this.gain = new GainNode(context, {gain: look.loudness});
        this.panner = new StereoPannerNode(context, {pan: (look.side ?? 0) * WIDEST});
        this.source.connect(this.gain).connect(this.panner).connect(output);
        this.source.start();
        this.Follow(look);
    }

    // A sound that was cut off lasts as long as in the game, though the page began it later.
    Follow({loudness, side = 0, lasts}) {
        const now = this.source.context.currentTime;
        this.gain.gain.setTargetAtTime(loudness, now, FADE);
        this.panner.pan.setTargetAtTime(side * WIDEST, now, FADE);
        if (lasts !== undefined) this.End(Math.max(now, this.began + lasts));
    }

    End(time = this.source.context.currentTime) {
        this.gain.gain.setTargetAtTime(0, time, FADE);
        this.source.stop(time + 5 * FADE);
    }
}

export class Sounds {
    constructor() {
        this.listed = new Map();  // number → {look, since, voice}
        this.faulty = new Set();  // files that can't be played
        this.files = new Files(response => this.Read(response), () => [...this.listed.values()].map(({look}) => look.file));
        for (const name of ["pointerdown", "pointerup", "keydown"]) addEventListener(name, () => this.Start(), true);
        document.addEventListener("visibilitychange", () => this.Hide(document.hidden));
    }

    Start() {
        if (!this.context) {
            this.context = new AudioContext();
            this.output = Limiter(this.context);
        }
        if (this.context.state !== "running") this.context.resume();
    }

    // The client doesn't update a hidden page: steps would never end there. Music goes on while another program covers
    // the page, but not on a phone in somebody's pocket.
    Hide(hidden) {
        if (!this.context) return;
        const isPhone = matchMedia("(pointer: coarse)").matches;
        if (isPhone) hidden ? this.context.suspend() : this.context.resume();
        for (const sound of this.listed.values()) {
            if (!hidden || sound.look.side === undefined) continue;
            sound.voice?.End();
            sound.voice = null;
        }
    }

    async Read(response) {
        const data = await response.arrayBuffer();
        return this.context.decodeAudioData(data).catch(() => null);
    }

    // Takes what has changed, by number: the look of a sound, or null when it is over.
    Take(sounds = {}) {
        for (const [id, look] of Object.entries(sounds)) {
            const known = this.listed.get(id);
            if (!look) {
                this.End(id);
            } else if (known) {
                known.look = look;
                known.voice?.Follow(look);
            } else {
                this.listed.set(id, {look, since: performance.now(), voice: null});
            }
        }
        if (this.context?.state === "running" && !document.hidden) this.Begin();
    }

    End(id) {
        this.listed.get(id)?.voice?.End();
        this.listed.delete(id);
    }
    EndAll() {
        for (const id of this.listed.keys()) this.End(id);
    }

    // Begins what is listed and has no voice yet. A short sound is left out when it is too late: its file took too long,
    // or the page slept.
    Begin() {
        for (const sound of this.listed.values()) {
            const {look, since, voice} = sound;
            if (voice || (look.loop === undefined && performance.now() - since > LATE * 1000)) continue;
            const buffer = this.files.Get(look.file);
            if (buffer) sound.voice = new Voice(this.output, buffer, look);
            if (buffer === null && !this.faulty.has(look.file)) {
                this.faulty.add(look.file);
                console.error(`The browser can't play the sound ${look.name}`);
            }
        }
    }
}
