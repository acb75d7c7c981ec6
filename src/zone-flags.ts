// Nothing here answers events through properties such as `onclick`, and preparing those of every element takes long.
Object.assign(globalThis, { __Zone_disable_on_property: true });
