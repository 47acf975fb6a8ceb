export const toast = {
  'toast.undo': 'Undo',
  'toast.undoUnsure': 'Could not undo that. Check your connection and try again.',
  'toast.undoFailed': "Couldn't undo that. Nothing was changed.",
}
