export const common = {
  'common.close': 'Close',
  'common.back': 'Back',
  'common.cancel': 'Cancel',
  'common.openMenu': 'Open menu',
}
