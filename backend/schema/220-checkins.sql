-- How somebody felt, as often as they say so. For nobody else's eyes, and gone with its owner.

select amend('mood_checkins', 'when it was changed',
  'alter table mood_checkins add updated_at timestamptz not null default now()');
create table if not exists mood_checkins (
  -- Made on the phone before the first try, so that a repeated send ends as a duplicate.
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  at timestamptz not null default now(),
  -- A newer app may know more moods than this one: any word is kept.
  mood text not null check (char_length(mood) between 1 and 40),
  energy smallint check (energy between 1 and 3),
  -- Six words of 24 signs.
  tags text[] not null default '{}' check (cardinality(tags) <= 6 and char_length(array_to_string(tags, '')) <= 144),
  note text check (char_length(note) <= 280),
  source text not null default 'today' check (char_length(source) <= 40),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select keep_updated_at('mood_checkins');
create index if not exists mood_checkins_day on mood_checkins (user_id, local_date);
create index if not exists mood_checkins_at on mood_checkins (user_id, at);
select own_rows('mood_checkins');
