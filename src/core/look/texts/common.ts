export const common = {
  'common.close': 'Close',
  'common.back': 'Back',
  'common.openMenu': 'Open menu',
}
