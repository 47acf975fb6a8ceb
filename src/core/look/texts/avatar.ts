export const avatar = {
  'avatar.member': 'A member',
  'avatar.of': "{name}'s picture",
  'avatar.mine': 'Your picture',
  'avatar.profile': 'Profile picture',
}
