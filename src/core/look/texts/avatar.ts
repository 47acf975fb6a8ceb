export const avatar = {
  'avatar.member': 'A member',
  'avatar.of': "{name}'s picture",
  'avatar.profile': 'Profile picture',
}
