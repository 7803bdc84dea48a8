// The connection to the client. It comes back by itself after the client has ended.

const RETRY = 1000;      // milliseconds between the end of an attempt and the next one
const PATIENCE = 10000;  // until an attempt is given up. On the slowest networks, it takes 6 seconds
const SIGN = 1000;       // between two signs of life
// In a frame, the place of a piece or an element takes so many numbers: its id, then the values.
export const PIECE = 12, ELEMENT = 7;
export const FIRST_ELEMENT = 0x80000000;  // is added to the ids of elements

export class Connection {
    // `onFrame` takes a frame (see `Decode`), `onState` whether the client is there.
    constructor(onFrame, onState) {
        this.onFrame = onFrame;
        this.onState = onState;
        this.address = new URL(`/play${location.search}`, location);
        this.address.protocol = this.address.protocol.replace("http", "ws");
        this.address.searchParams.set("page", Math.random());  // the client closes its older connections
        this.socket = null;   // the open connection
        this.attempt = null;  // the one that is being opened. One at a time, because browsers would queue more of them
        this.Open();
        setInterval(() => this.Send({}), SIGN);
    }

    // Opens a connection, also a second one in place of one that seems dead: browsers keep it for minutes after a phone has
    // changed its network. The client refuses a second one while it hears the first one, which is only slow then.
    Open() {
        if (this.attempt) return;
        const address = new URL(this.address);
        if (this.socket) address.searchParams.set("second", 1);
        const socket = this.attempt = new WebSocket(address);
        const timer = setTimeout(() => socket.close(), PATIENCE);
        socket.binaryType = "arraybuffer";
        socket.onopen = () => {
            clearTimeout(timer);
            const last = this.socket;
            Object.assign(this, {socket, attempt: null});
            if (last) last.onmessage = last.onclose = null;
            last?.close();
            this.onState(true);
        };
        socket.onmessage = ({data}) => this.onFrame(Decode(data));
        socket.onclose = () => {
            clearTimeout(timer);
            if (this.socket === socket) this.socket = null;
            if (!this.socket) this.onState(false);
            setTimeout(() => this.Retry(socket), RETRY);
        };
    }

    Retry(socket) {
        if (this.attempt === socket) this.attempt = null;
        if (!this.socket) this.Open();
    }

    Send(message) {
        if (this.socket?.readyState === WebSocket.OPEN) this.socket.send(JSON.stringify(message));
    }
}

// A frame: its number, the game's time, what has changed (`message`), and the places of all pieces and elements that
// have moved. `ids` and `values` are the same numbers, read as ids and as values.
function Decode(data) {
    const header = new DataView(data);
    const length = header.getUint32(4, true);
    const ids = new Uint32Array(data, 16 + length), values = new Float32Array(data, 16 + length);
    let end = 0;  // of the pieces
    while (ids[end] < FIRST_ELEMENT) end += PIECE;
    return {
        number: header.getUint32(0, true),
        time: header.getFloat64(8, true),
        message: JSON.parse(new TextDecoder().decode(new Uint8Array(data, 16, length))),
        pieces: {ids: ids.subarray(0, end), values: values.subarray(0, end)},
        elements: {ids: ids.subarray(end), values: values.subarray(end)},
    };
}
