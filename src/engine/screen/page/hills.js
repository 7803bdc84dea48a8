// Hills arrive as heights. This builds their mesh, in the same form as the client's mesh files (shown_files.cpp).

const ROCK = [0x8f, 0x8a, 0x80];
const STEEP = [0.55, 0.8];  // the share of a surface's normal that points up: only rock below, no rock above

// Returns the bytes of a mesh, which may be that of hills.
export async function ReadMeshBytes(response) {
    const bytes = await response.arrayBuffer();
    return response.headers.get("content-type") === "application/x-hills" ? BuildHills(bytes) : bytes;
}

// The heights lie `cell` metres apart: rows along x, one behind the other.
function BuildHills(bytes) {
    const length = new DataView(bytes).getUint32(0, true);
    const {columns, rows, cell, colors} = JSON.parse(new TextDecoder().decode(new Uint8Array(bytes, 4, length)));
    const count = columns * rows, heights = new Float32Array(bytes, 4 + length, count);
    const palette = new Uint8Array(bytes, 4 + length + count * 4, colors * 4);
    const colorOf = new Uint8Array(bytes, 4 + length + count * 4 + colors * 4, count);

    const positions = new Float32Array(count * 3), triangles = new Uint32Array((columns - 1) * (rows - 1) * 6);
    const paint = new Uint8Array(count * 4), normals = new Int8Array(count * 3);
    const HeightAt = (column, row) => {
        return heights[Math.min(Math.max(row, 0), rows - 1) * columns + Math.min(Math.max(column, 0), columns - 1)];
    };
    for (let row = 0, i = 0, corner = 0; row < rows; ++row) {
        for (let column = 0; column < columns; ++column, ++i) {
            positions.set([column * cell, heights[i], -row * cell], i * 3);
            const alongX = HeightAt(column - 1, row) - HeightAt(column + 1, row);
            const alongZ = HeightAt(column, row + 1) - HeightAt(column, row - 1);
            const size = Math.hypot(alongX, cell * 2, alongZ);
            normals.set([alongX, cell * 2, alongZ].map(value => Math.round(value / size * 127)), i * 3);
            const rock = Math.min(Math.max((STEEP[1] - cell * 2 / size) / (STEEP[1] - STEEP[0]), 0), 1);
            for (let j = 0; j < 3; ++j) paint[i * 4 + j] = palette[colorOf[i] * 4 + j] * (1 - rock) + ROCK[j] * rock;
            paint[i * 4 + 3] = 255;
            if (row === rows - 1 || column === columns - 1) continue;
            // The diagonal is that of the client's hills, on which people walk.
            triangles.set([i, i + columns + 1, i + columns, i, i + 1, i + columns + 1], corner);
            corner += 6;
        }
    }
    const parts = [{name: "", above: -1, at: [0, 0, 0]}], glowAndPart = new Uint8Array(count * 2);
    const head = JSON.stringify({vertices: count, corners: triangles.length, parts});
    return Join(head, [positions, triangles, paint, normals, glowAndPart]);
}

function Join(head, lists) {
    const text = new TextEncoder().encode(head.padEnd(Math.ceil(head.length / 4) * 4));
    const bytes = new Uint8Array(4 + text.length + lists.reduce((sum, list) => sum + list.byteLength, 0));
    new DataView(bytes.buffer).setUint32(0, text.length, true);
    bytes.set(text, 4);
    let start = 4 + text.length;
    for (const list of lists) {
        bytes.set(new Uint8Array(list.buffer), start);
        start += list.byteLength;
    }
    return bytes.buffer;
}
