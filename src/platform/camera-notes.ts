/** What the camera noted in a photo, where the picker hasn't told it. The phone's picker always does. */
export const cameraNotes = async (_uri: string): Promise<Record<string, unknown> | null> => null
