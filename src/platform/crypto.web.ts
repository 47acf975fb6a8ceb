// Browsers have their own.
export {}
