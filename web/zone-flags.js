// Read by zone.js as it starts. Animation frames draw by themselves and need no check of the whole page.
Object.assign(globalThis, { __Zone_disable_requestAnimationFrame: true });
