import { loadAnew } from './leaving.web'

/** Loads the page anew: the old one runs on until the new one is there, and hears no more of this. It ends where there is no page. */
export const startAnew = (): Promise<void> =>
  new Promise((goOn) => (typeof globalThis.location?.reload === 'function' ? loadAnew() : goOn()))
