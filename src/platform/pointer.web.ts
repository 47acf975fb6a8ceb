/** Whether somebody works the app with a mouse, or something as fine. */
export const hasMouse = globalThis.matchMedia?.('(pointer: fine)').matches ?? false
