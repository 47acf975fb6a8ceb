/** On a phone the list's own cells will do. */
export const ListCell = undefined
