/** So long a picture takes to appear once it is there. */
export const PICTURE_FADE_MS = 160
