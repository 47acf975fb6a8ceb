import type { Joins } from '@/core/joins'
import { type Notice, noticePath } from '@/core/notices'

const entry = ({ targetType, targetId }: Notice) => (targetType === 'post' ? noticePath('entry', targetId) : null)

export default {
  dayKinds: { thought: { label: 'Thoughts', counted: ['1 thought', 'thoughts'] } },
  menu: {
    '/thoughts': { section: 'together', icon: 'chatbox-ellipses-outline', text: 'sidebar.thoughts' },
    '/communities': {
      section: 'together',
      icon: 'people-circle-outline',
      text: 'sidebar.communities',
      table: 'communities',
    },
  },
  notices: {
    post_liked: { icon: 'heart', words: 'reacted to your entry', target: entry },
    comment_liked: { icon: 'heart', words: 'liked your comment' },
    post_commented: { icon: 'chatbubble-ellipses', words: 'commented on your entry', target: entry },
    comment_replied: { icon: 'arrow-undo', words: 'replied to your comment', target: entry },
    community_reply: { icon: 'chatbubbles' },
    community_post: { icon: 'people-circle' },
    community_removed: { icon: 'shield' },
  },
  tables: [
    { name: 'thoughts', columns: 'id, user_id, content, is_public, photo_url, is_anonymous, created_at' },
    {
      name: 'thought_comments',
      columns: 'id, thought_id, user_id, body, is_anonymous, deleted_at, created_at',
    },
    { name: 'thought_reactions', order: ['created_at', 'thought_id', 'kind'] },
    {
      name: 'entry_comments',
      owner: 'author_id',
      columns: 'id, entry_id, author_id, parent_id, visibility, body, deleted_at, created_at',
    },
    { name: 'entry_reactions', order: ['created_at', 'entry_id', 'kind'] },
    { name: 'community_members', columns: '*, communities(name)', order: ['community_id'] },
    { name: 'community_prefs', order: ['user_id'] },
    { name: 'community_posts', owner: 'author_id' },
    { name: 'community_replies', owner: 'author_id' },
    { name: 'community_follows', order: ['created_at', 'post_id'] },
    { name: 'community_reactions', order: ['created_at', 'target_type', 'target_id', 'kind'] },
  ],
} satisfies Joins
