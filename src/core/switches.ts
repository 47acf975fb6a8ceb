/** Whether this build has the faith feature. Everything that belongs to it hides while it doesn't. */
export const FAITH_ENABLED: boolean = false
