import type { Joins } from '@/core/joins'

export default {
  tables: [
    { name: 'vision_revisits', order: ['month', 'vision_id'] },
    { name: 'team_visions', owner: 'owner_id' },
    { name: 'team_members', order: ['vision_id'] },
    { name: 'team_check_ins', order: ['week_of', 'vision_id'] },
    { name: 'team_tasks', owner: 'created_by_user_id' },
  ],
} satisfies Joins
