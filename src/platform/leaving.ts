/** Only a browser can leave the app for another page and lose what isn't kept. */
export const askBeforeLeaving = () => () => {}
