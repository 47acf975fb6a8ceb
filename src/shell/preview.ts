/** A build for development, or one that this machine serves to a browser: `npm start`, `npm run preview`. */
export const isPreview = __DEV__ || 'WENDLOW' in globalThis
