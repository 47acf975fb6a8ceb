/** A browser's back button is the browser's own: it leads through the pages. */
export const onBackButton = (_listener: () => boolean) => () => {}
