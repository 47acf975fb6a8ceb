export const launch = {
  'launch.a11y': 'Wendlow is opening. Tap to skip.',
}
