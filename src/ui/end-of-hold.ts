/** A phone gives the end of a touch to whatever it began on. */
export const endOfHold = () => {}
