-- Routines: their steps, each day's run with an answer a step, and breaks. All of it goes with its owner.

create table if not exists routines (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  name text not null check (char_length(name) between 1 and 60),
  part text not null default 'morning' check (part in ('morning', 'evening', 'anytime')),
  kind text not null default 'routine' check (kind in ('routine', 'skincare')),
  emoji text check (char_length(emoji) <= 16),
  anchor text check (char_length(anchor) <= 80),
  -- Sunday is 0; none is every day.
  days int[] not null default '{}' check (days <@ '{0,1,2,3,4,5,6}'),
  remind_at text check (remind_at ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  sort_order int not null default 0,
  archived_at timestamptz,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  -- Steps, runs and breaks point to both, so that nobody can hang one on a routine that isn't theirs.
  unique (id, user_id)
);
create index if not exists routines_user on routines (user_id, sort_order, created_at);
select own_rows('routines');
select keep_updated_at('routines');

create table if not exists routine_steps (
  id uuid primary key default gen_random_uuid(),
  routine_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  title text not null check (char_length(title) between 1 and 80),
  minutes int check (minutes between 1 and 120),
  note text check (char_length(note) <= 280),
  days int[] not null default '{}' check (days <@ '{0,1,2,3,4,5,6}'),
  essential boolean not null default false,
  -- The skin products' own file makes this a link.
  product_id uuid,
  habit_id uuid,
  sort_order int not null default 0,
  archived_at timestamptz,
  created_at timestamptz not null default now(),
  foreign key (routine_id, user_id) references routines (id, user_id) on delete cascade,
  foreign key (habit_id, user_id) references habits (id, user_id) on delete set null (habit_id),
  unique (id, user_id)
);
create index if not exists routine_steps_user on routine_steps (user_id, sort_order);
create index if not exists routine_steps_routine on routine_steps (routine_id, sort_order);
create index if not exists routine_steps_habit on routine_steps (habit_id);
select own_rows('routine_steps');

select amend('routine_runs', 'when it was changed',
  'alter table routine_runs add updated_at timestamptz not null default now()');
create table if not exists routine_runs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  routine_id uuid not null,
  local_date day not null,
  started_at timestamptz not null default now(),
  finished_at timestamptz,
  lighter boolean not null default false,
  note text check (char_length(note) <= 500),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (routine_id, local_date),
  unique (id, user_id),
  foreign key (routine_id, user_id) references routines (id, user_id) on delete cascade
);
create index if not exists routine_runs_user on routine_runs (user_id, local_date);
create index if not exists routine_runs_finished on routine_runs (routine_id, finished_at);
select own_rows('routine_runs', '{started_at, updated_at}');
select keep_updated_at('routine_runs');

create table if not exists routine_run_steps (
  run_id uuid not null,
  step_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  status text not null check (status in ('done', 'skipped')),
  at timestamptz not null default now(),
  ticked_habit_id uuid,
  -- No link: the answer is written before the habit's log is.
  ticked_habit_log_id uuid,
  created_at timestamptz not null default now(),
  primary key (run_id, step_id),
  foreign key (run_id, user_id) references routine_runs (id, user_id) on delete cascade,
  foreign key (step_id, user_id) references routine_steps (id, user_id) on delete cascade,
  foreign key (ticked_habit_id, user_id) references habits (id, user_id) on delete set null (ticked_habit_id)
);
create index if not exists routine_run_steps_user on routine_run_steps (user_id);
create index if not exists routine_run_steps_step on routine_run_steps (step_id);
create index if not exists routine_run_steps_habit on routine_run_steps (ticked_habit_id);
select own_rows('routine_run_steps');

-- Days on which routines rest, and stretches of Ramadan with times of their own. Without a routine it holds for all.
create table if not exists routine_away (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  routine_id uuid,
  kind text not null default 'away' check (kind in ('away', 'ramadan')),
  reason text check (reason in ('travel', 'ill', 'ramadan', 'other')),
  starts_on day not null,
  ends_on day check (ends_on >= starts_on),
  created_at timestamptz not null default now(),
  foreign key (routine_id, user_id) references routines (id, user_id) on delete cascade
);
create index if not exists routine_away_user on routine_away (user_id, starts_on);
create index if not exists routine_away_routine on routine_away (routine_id);
select own_rows('routine_away');

create table if not exists routine_ramadan_times (
  routine_id uuid primary key,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  remind_at text not null check (remind_at ~ '^([01]\d|2[0-3]):[0-5]\d$'),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  foreign key (routine_id, user_id) references routines (id, user_id) on delete cascade
);
create index if not exists routine_ramadan_times_user on routine_ramadan_times (user_id);
select own_rows('routine_ramadan_times');
