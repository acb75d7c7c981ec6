/** Something that can't be done now. Its message tells the technician why, and is translated where it is shown. */
export class UserError extends Error {}
