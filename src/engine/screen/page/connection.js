// The connection to the client. It comes back by itself after the client has ended.

const RETRY_SECONDS = 1;
const PIECE_VALUES = 11, ELEMENT_VALUES = 6;

export class Connection {
    // `onFrame` takes a frame (see `Decode`), `onState` whether the client is there.
    constructor(onFrame, onState) {
        this.onFrame = onFrame;
        this.onState = onState;
        this.Open();
    }

    Open() {
        const scheme = location.protocol === "https:" ? "wss:" : "ws:";
        this.socket = new WebSocket(`${scheme}//${location.host}/play${location.search}`);
        this.socket.binaryType = "arraybuffer";
        this.socket.onopen = () => this.onState(true);
        this.socket.onmessage = ({data}) => this.onFrame(Decode(data));
        this.socket.onclose = () => {
            this.onState(false);
            setTimeout(() => this.Open(), RETRY_SECONDS * 1000);
        };
    }

    Send(message) {
        if (this.socket.readyState === WebSocket.OPEN) this.socket.send(JSON.stringify(message));
    }
}

// A frame: its number, the game's time, what has changed (`message`), and the places of all pieces and elements
// that have moved (maps from ids to values).
function Decode(data) {
    const header = new DataView(data);
    const length = header.getUint32(4, true);
    const frame = {
        number: header.getUint32(0, true),
        time: header.getFloat64(8, true),
        message: JSON.parse(new TextDecoder().decode(new Uint8Array(data, 16, length))),
        pieces: new Map(),
        elements: new Map(),
    };
    const ids = new Uint32Array(data, 16 + length), values = new Float32Array(data, 16 + length);
    for (let i = 0; i < ids.length;) {
        const isElement = ids[i] >= 0x80000000;
        const end = i + 1 + (isElement ? ELEMENT_VALUES : PIECE_VALUES);
        (isElement ? frame.elements : frame.pieces).set(ids[i] & 0x7fffffff, values.subarray(i + 1, end));
        i = end;
    }
    return frame;
}
