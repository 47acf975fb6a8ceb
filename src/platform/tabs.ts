/**
 * Empty where this is the app's only window, and else a name of this one's own. What a window keeps under it replaces
 * nothing that another has kept. On a phone there is one.
 */
export const tabName = async (): Promise<string> => ''

/** One step after another, also where several windows share what is stored. */
export const inTurnWithTabs = <T>(_name: string, step: () => Promise<T>): Promise<T> => step()
