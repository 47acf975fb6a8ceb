-- A person's rows as the last release kept them: an update must find a place for each.
insert into auth.users (id, email) values ('11111111-1111-4111-8111-111111111111', 'ann@example.com');
insert into accounts (id, username, avatar_url, streak_last_day, timezone) values
  ('11111111-1111-4111-8111-111111111111', 'ann', 'https://example.com/me.jpg', '2026-01-05', 'Mars/Olympus');
select set_config('request.jwt.claims', '{"sub":"11111111-1111-4111-8111-111111111111"}', true);

insert into habits (id, name, paused_until) values ('22222222-2222-4222-8222-222222222222', 'Read', 'infinity');
insert into habit_logs (habit_id, date) values ('22222222-2222-4222-8222-222222222222', '2026-01-05');
insert into journal_entries (id, date, content, is_published, moderated_at) values
  ('33333333-3333-4333-8333-333333333333', '2026-01-05', '<p>Snow</p>', false, now());
insert into journal_media (entry_id, url) values (
  '33333333-3333-4333-8333-333333333333',
  'https://example.com/storage/v1/object/public/journal-media/11111111-1111-4111-8111-111111111111/1-a.jpg');
insert into day_photos (local_date, path) values ('2026-01-05', '11111111-1111-4111-8111-111111111111/2.jpg');
insert into activity_sessions (id, local_date, kind) values ('44444444-4444-4444-8444-444444444444', '2026-01-05', 'gym');
insert into activity_exercises (id, session_id, name) values
  ('55555555-5555-4555-8555-555555555555', '44444444-4444-4444-8444-444444444444', 'Squat');
insert into activity_sets (exercise_id, set_number, reps) values ('55555555-5555-4555-8555-555555555555', 1, 8);
insert into friend_pages (id, name) values ('66666666-6666-4666-8666-666666666666', 'Ben');
insert into friend_notes (friend_id, local_date, kind) select id, '2026-01-05', 'note' from friend_pages;
insert into friend_mentions (friend_id, local_date, source) select id, '2026-01-05', 'diary' from friend_pages;
insert into food_logs (local_date, meal, name) values ('2026-01-05', 'lunch', 'Soup');
insert into fasts (started_at, ended_at) values ('2026-01-05 20:00Z', '2026-01-06 12:00Z');

select set_config('request.jwt.claims', '', true);
