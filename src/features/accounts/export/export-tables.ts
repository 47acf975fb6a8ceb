export type ExportTable = {
  name: string
  /** The column that holds the person's id. */
  owner?: string
  columns?: string
  /**
   * One or two columns that tell a person's rows apart and never change. Rows come in their order, each page after the
   * last row of the one before, so that what is written or deleted meanwhile doubles or hides no other row.
   */
  order?: [string, string?]
}

/** What a copy of somebody's data holds, in its order. Tables that the server doesn't have are left out. */
export const EXPORT_TABLES: ExportTable[] = [
  {
    name: 'journal_entries',
    columns: 'id, date, content, mood, is_published, comment_mode, created_at, updated_at',
    order: ['date'],
  },
  { name: 'journal_media' },
  { name: 'day_photos' },
  { name: 'resurface_skips', order: ['local_date'] },
  { name: 'mood_checkins' },
  { name: 'day_settings', order: ['user_id'] },
  { name: 'habits' },
  { name: 'habit_logs', order: ['date', 'habit_id'] },
  { name: 'habit_rules' },
  { name: 'weekly_reviews', order: ['week_start'] },
  { name: 'vision_revisits', order: ['month', 'vision_id'] },
  { name: 'writing_pieces' },
  { name: 'writing_piece_days', order: ['local_date', 'piece_id'] },
  { name: 'letters', owner: 'sender_id' },
  { name: 'library_items' },
  { name: 'library_notes' },
  { name: 'library_quotes' },
  { name: 'library_moments' },
  { name: 'activity_sessions' },
  { name: 'activity_exercises' },
  { name: 'activity_sets' },
  { name: 'food_logs' },
  { name: 'water_logs' },
  { name: 'sleep_logs' },
  { name: 'fasts' },
  { name: 'health_metrics' },
  { name: 'health_goals', order: ['user_id'] },
  { name: 'body_profile', order: ['user_id'] },
  { name: 'routines' },
  { name: 'routine_steps' },
  { name: 'routine_runs', order: ['local_date', 'routine_id'] },
  { name: 'skin_checkins', order: ['local_date'] },
  { name: 'skin_products' },
  { name: 'skin_avoid' },
  { name: 'skin_photos' },
  { name: 'money_entries' },
  { name: 'todos' },
  { name: 'money_categories' },
  { name: 'posts' },
  { name: 'thoughts' },
  { name: 'entry_comments', owner: 'author_id' },
  { name: 'messages' },
  { name: 'circle_messages' },
  { name: 'circle_members', order: ['circle_id'] },
  { name: 'plans', owner: 'owner_id' },
  { name: 'team_visions', owner: 'owner_id' },
  { name: 'plan_members', order: ['plan_id'] },
  { name: 'team_members', order: ['vision_id'] },
  { name: 'team_check_ins', order: ['week_of', 'vision_id'] },
  { name: 'team_tasks', owner: 'created_by_user_id' },
  {
    name: 'plan_tasks',
    owner: 'completed_by_user_id',
    columns: 'id, plan_id, day_number, is_done, completed_at, completed_by_user_id',
    order: ['id'],
  },
  { name: 'thought_comments' },
  { name: 'circle_prompt_answers', order: ['date', 'circle_id'] },
  { name: 'streaks' },
]
