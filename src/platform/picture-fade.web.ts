/**
 * In a browser pictures are there at once: one that appears on a page which is just coming into view would fade out and in
 * once more.
 */
export const PICTURE_FADE_MS = 0
