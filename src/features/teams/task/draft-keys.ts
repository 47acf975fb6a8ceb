/** What is typed on a task's page, until it is saved. */
export const draftKey = (uid: string, taskId: string) => `wendlow:vision-task:draft:${uid}:${taskId}`
export const subtaskKey = (uid: string, taskId: string) => `wendlow:vision-task:subtask-draft:${uid}:${taskId}`
export const commentKey = (uid: string, taskId: string) => `wendlow:vision-task:comment-draft:${uid}:${taskId}`
export const commentEditKey = (uid: string, commentId: string) =>
  `wendlow:vision-task:comment-edit-draft:${uid}:${commentId}`
