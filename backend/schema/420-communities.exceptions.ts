/*
 * Opens what communities show to everybody signed in, from their tags to their posts, and leaves
 * the log of moderators' actions out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'communities: read': 'Everybody finds communities.',
    'community_flairs: read': 'The tags of posts, for everybody.',
    'community_people(uuid[]): answers': 'Names and pictures, as in the list of people.',
    'community_posts_by_id(uuid[]): answers': 'Posts of topics are for everybody signed in.',
    'is_community_mod(uuid): answers': 'It says "false".',
  },
  notCopied: {
    community_mod_actions: "The community's",
  },
} satisfies Exceptions
