/** The page's own start picture stands in its HTML, under everything the app draws. */
export const holdSplash = () => {}
export const hideSplash = () => {}
