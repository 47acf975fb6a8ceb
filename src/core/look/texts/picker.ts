export const picker = {
  'picker.emoji': 'Emoji',
  'picker.gifs': 'GIFs',
  'picker.stickers': 'Stickers',
}
