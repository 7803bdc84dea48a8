// The connection to the client. It comes back by itself after the client has ended.

const RETRY_SECONDS = 1;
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
        this.Open();
    }

    Open() {
        this.socket = new WebSocket(this.address);
        this.socket.binaryType = "arraybuffer";
        this.socket.onopen = () => this.onState(true);
        this.socket.onmessage = ({data}) => this.onFrame(Decode(data));
        this.socket.onclose = () => {
            this.onState(false);
            setTimeout(() => this.Open(), RETRY_SECONDS * 1000);
        };
    }

    // Gives up a connection on which nothing arrives. Browsers keep it for minutes after a phone has changed its network.
    Renew() {
        const {socket} = this;
        if (socket.readyState === WebSocket.CLOSED) return;  // a new one opens soon
        socket.onopen = socket.onmessage = socket.onclose = null;
        socket.close();
        this.Open();
    }

    Send(message) {
        if (this.socket.readyState === WebSocket.OPEN) this.socket.send(JSON.stringify(message));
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
