// Keeps zone.js from preparing the event properties of every element, such as `onclick`, which takes long. Angular only
// uses event listeners.
Object.assign(globalThis, { __Zone_disable_on_property: true });
