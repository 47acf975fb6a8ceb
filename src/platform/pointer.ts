/** Whether somebody works the app with a mouse: a phone has a finger. */
export const hasMouse = false
