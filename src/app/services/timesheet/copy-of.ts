/** Of the same class, with all its fields; what these hold is shared. */
export const copyOf = <T extends object>(object: T): T =>
  Object.assign(Object.create(Object.getPrototypeOf(object)), object);
