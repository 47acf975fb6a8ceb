/** What is typed about somebody, until it is saved: changes to their page, and a note. */
export const pageKey = (uid: string, pageId: string) => `wendlow:friends:draft:${uid}:${pageId}`
export const noteKey = (uid: string, pageId: string) => `wendlow:friends:draft:note:${uid}:${pageId}`
