// Read by zone.js as it starts. Frame loops draw by themselves: they need no look at the whole page after each frame.
Object.assign(globalThis, { __Zone_disable_requestAnimationFrame: true });
