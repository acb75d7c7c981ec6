// Preparing the event properties of every element, such as `onclick`, takes long. Angular hears only of listeners.
Object.assign(globalThis, { __Zone_disable_on_property: true });
