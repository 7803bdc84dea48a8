import {Files} from "./files.js";

// Plays the sounds that the client lists. Browsers allow this only after the first touch of the page.

const FADE = 0.02;     // seconds: a sound that is cut off or gets louder must not click
const LATE = 1;        // seconds
const SHORT = 0.6;     // seconds: steps and blows come often, so each time they sound a little different
const WIDEST = 0.7;    // a sound in only one ear is unpleasant
// Seconds. Decoded, a minute takes 20 MB, so longer sounds are decoded while they play. Such a loop pauses for a moment
// before it begins again.
const LONG = 120;

const TellFaulty = name => console.error(`The browser can't play the sound ${name}`);

// Keeps several blows at once from distorting.
function Limiter(context) {
    const threshold = -6, ratio = 20;
    const limiter = new DynamicsCompressorNode(context, {threshold, ratio, knee: 0, attack: 0.002, release: 0.15});
    // Browsers make everything behind a compressor louder, by this many decibels. Music must stay as it is.
    const raised = 0.6 * (ratio - 1) / ratio * -threshold;
    limiter.connect(new GainNode(context, {gain: 10 ** (-raised / 20)})).connect(context.destination);
    return limiter;
}

// A long sound. An <audio> element decodes it little by little. Otherwise it is used like a source with a buffer.
class Stream extends MediaElementAudioSourceNode {
    constructor(context, {address}, {loop, name}) {
        super(context, {mediaElement: Object.assign(new Audio(address), {loop})});
        this.mediaElement.addEventListener("error", () => TellFaulty(name));
    }
    start() {
        this.isOn = true;
        this.Pause(false);
    }
    stop(time) {
        this.isOn = false;
        setTimeout(() => this.Release(), (time - this.context.currentTime) * 1000);
    }
    // Chromium plays no more than a thousand such elements, and would keep this one for ever.
    Release() {
        this.mediaElement.pause();
        this.mediaElement.removeAttribute("src");
        this.mediaElement.load();
        this.disconnect();
    }
    // Some phones refuse to begin a sound outside of a touch. The next touch calls this again.
    Pause(paused) {
        if (paused) this.mediaElement.pause();
        else if (this.isOn && !this.mediaElement.ended) this.mediaElement.play().catch(() => {});
    }
}

class Voice {
    constructor(output, sound, look) {
        const context = output.context, {loop, length} = look;
        this.began = context.currentTime;
        this.source = sound.address ? new Stream(context, sound, look)
            : new AudioBufferSourceNode(context, {buffer: sound, loop, loopEnd: loop ? length : 0});
        if (sound.duration < SHORT) this.source.playbackRate.value = 0.95 + 0.1 * Math.random();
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

async function ReadLong(response) {
    const address = URL.createObjectURL(await response.blob());
    return {address, dispose: () => URL.revokeObjectURL(address)};
}

export class Sounds {
    constructor() {
        this.listed = new Map();  // number → {look, since, voice}
        this.faulty = new Set();  // files that can't be played
        const inUse = () => [...this.listed.values()].map(({look}) => look.file);
        this.files = new Files(response => this.Read(response), inUse);
        this.longFiles = new Files(ReadLong, inUse);
        for (const name of ["pointerdown", "pointerup", "keydown"]) addEventListener(name, () => this.Start(), true);
        document.addEventListener("visibilitychange", () => this.Hide(document.hidden));
    }

    Start() {
        if (!this.context) {
            this.context = new AudioContext();
            this.output = Limiter(this.context);
        }
        if (this.context.state !== "running") this.context.resume();
        this.PauseLong(false);
    }
    PauseLong(paused) {
        for (const {voice} of this.listed.values()) voice?.source.Pause?.(paused);
    }

    // The client doesn't update a hidden page: steps would never end there. Music goes on while another program covers
    // the page, but not on a phone in somebody's pocket.
    Hide(hidden) {
        if (!this.context) return;
        const isPhone = matchMedia("(pointer: coarse)").matches;
        if (isPhone) {
            hidden ? this.context.suspend() : this.context.resume();
            this.PauseLong(hidden);
        }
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
            if (voice || (!look.loop && performance.now() - since > LATE * 1000)) continue;
            const file = (look.length > LONG ? this.longFiles : this.files).Get(look.file);
            if (file) sound.voice = new Voice(this.output, file, look);
            if (file === null && !this.faulty.has(look.file)) {
                this.faulty.add(look.file);
                TellFaulty(look.name);
            }
        }
    }
}
