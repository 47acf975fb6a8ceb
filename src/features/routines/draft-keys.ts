/**
 * Builds draft keys per uid; an editor without an id uses 'new'.
 */
export const draftKey = {
  runNote: (uid: string, runKey: string) => `wendlow:routine:note:${uid}:${runKey}`,
  editor: (uid: string, id?: string | null) => `wendlow:routine:edit:${uid}:${id ?? 'new'}`,
}
