export const toast = {
  'toast.undo': 'Undo',
  'toast.undoFailed': "Couldn't undo that. Nothing was changed.",
}
