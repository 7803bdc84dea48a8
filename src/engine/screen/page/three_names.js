// Newer versions of three.js have other names for some things. This gives them the names of Debian's version.
if (THREE.REVISION > 111) {
    const Rename = ({prototype}, before, now) => Object.defineProperty(prototype, before, {
        get() { return this[now]; },
        set(value) { this[now] = value; },
    });
    Rename(THREE.Quaternion, "inverse", "invert");
    Rename(THREE.Frustum, "setFromMatrix", "setFromProjectionMatrix");
    Rename(THREE.InstancedBufferGeometry, "maxInstancedCount", "instanceCount");
    Rename(THREE.Scene, "autoUpdate", "matrixWorldAutoUpdate");
    THREE.Matrix4.prototype.getInverse = function (matrix) { return this.copy(matrix).invert(); };
    THREE.ColorManagement.enabled = false;
}
