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
    { name: 'posts' },
    { name: 'thoughts' },
    { name: 'entry_comments', owner: 'author_id' },
    { name: 'thought_comments' },
  ],
} satisfies Joins
