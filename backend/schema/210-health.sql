-- Health: a day's numbers and goals, the small tools (water, sleep, fasts), and everything a person did on purpose.

-- One number a day and kind. Several rows may say the same day's number; the newest that was typed counts. Of the copies from
-- phones each corrects its own, and which one counts the app decides.
select amend('health_metrics', 'the phone that it is from', $$
  alter table health_metrics
    add phone_id uuid, add measured_at timestamptz, add unique (user_id, date, metric_type, phone_id)
$$);
create table if not exists health_metrics (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  date day not null,
  metric_type text not null check (metric_type in (
    'steps', 'sleep_hrs', 'resting_heart_rate', 'weight_kg', 'water_litres', 'calories', 'screen_time_min', 'custom'
  )),
  value numeric not null check (value between 0 and 1000000),
  unit text check (char_length(unit) <= 40),
  custom_label text check (char_length(custom_label) <= 80),
  source text not null default 'manual' check (source in ('manual', 'quick_log', 'health_connect')),
  created_at timestamptz not null default now(),
  -- Of copies alone, and older apps leave both empty.
  phone_id uuid,
  measured_at timestamptz,
  unique (user_id, date, metric_type, phone_id)
);
create index if not exists health_metrics_day on health_metrics (user_id, date);
select own_rows('health_metrics');

/*
 * An older app corrects the newest copy there is, whichever phone that is from. It gets one without a phone instead, which is
 * the newest from then on, so that it has nothing more to correct. Newer apps are told by `measured_at`: they never send the
 * same with another number.
 */
create or replace function keep_copies_apart() returns trigger language plpgsql as $$
begin
  delete from health_metrics
  where user_id = new.user_id and date = new.date and metric_type = new.metric_type
    and source = 'health_connect' and phone_id is null;
  insert into health_metrics (user_id, date, metric_type, value, unit, source)
  values (new.user_id, new.date, new.metric_type, new.value, new.unit, 'health_connect');
  return null;
end $$;
create or replace trigger keep_copies_apart before update on health_metrics
  for each row
  when (old.phone_id is not null and new.value <> old.value and new.measured_at is not distinct from old.measured_at)
  execute function keep_copies_apart();

-- A number left empty means the app's own goal, and an empty `keep_hc_copies` means yes.
select amend('health_goals', 'when they were changed', $$
  alter table health_goals add updated_at timestamptz not null default now()
$$);
select amend('health_goals', 'copies that outlived their end', $$
  delete from health_metrics using health_goals
  where health_metrics.user_id = health_goals.user_id and source = 'health_connect' and not keep_hc_copies
$$);
create table if not exists health_goals (
  user_id uuid primary key default auth.uid() references accounts on delete cascade,
  steps_goal int check (steps_goal between 1 and 200000),
  sleep_goal_min int check (sleep_goal_min between 1 and 1440),
  keep_hc_copies boolean,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select own_rows('health_goals', '{updated_at}');
select keep_updated_at('health_goals');

/*
 * Whoever stopped the copies gets no more of them, also from a phone that doesn't know of it yet. Those that are there go with
 * the choice itself, which waits for the ones that are just being written.
 */
create or replace function keep_copies_only_if_wanted() returns trigger language plpgsql as $$
begin
  perform private.take_turns('copies', new.user_id);
  if exists (select from health_goals where user_id = new.user_id and not keep_hc_copies) then return null; end if;
  return new;
end $$;
create or replace trigger keep_copies_only_if_wanted before insert on health_metrics
  for each row when (new.source = 'health_connect') execute function keep_copies_only_if_wanted();

create or replace function end_copies() returns trigger language plpgsql as $$
begin
  perform private.take_turns('copies', new.user_id);
  delete from health_metrics where user_id = new.user_id and source = 'health_connect';
  return new;
end $$;
create or replace trigger end_copies before insert or update on health_goals
  for each row when (not new.keep_hc_copies) execute function end_copies();

-- Rows begin with whichever setting is touched first, so the others need their defaults here.
create table if not exists body_profile (
  user_id uuid primary key default auth.uid() references accounts on delete cascade,
  height_cm numeric(4, 1) check (height_cm between 50 and 272),
  show_bmi boolean not null default false,
  glass_ml int not null default 250 check (glass_ml between 1 and 5000),
  water_goal_ml int not null default 2000 check (water_goal_ml between 1 and 20000),
  fasting_on boolean not null default false,
  weight_on_day boolean not null default true,
  created_at timestamptz not null default now()
);
select own_rows('body_profile');

create table if not exists body_prefs (
  user_id uuid primary key default auth.uid() references accounts on delete cascade,
  show_calories boolean not null default true,
  photo_estimates_opt_in_at timestamptz,
  adult_confirmed_at timestamptz,
  updated_at timestamptz not null default now()
);
select own_rows('body_prefs');

create table if not exists water_logs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  ml int not null check (ml between 1 and 20000),
  created_at timestamptz not null default now()
);
create index if not exists water_logs_day on water_logs (user_id, local_date);
select own_rows('water_logs');

-- A night is open until its `wake_at`, and belongs to the day of waking. One may be open at a time.
select amend('sleep_logs', 'which were typed', 'alter table sleep_logs add is_typed boolean not null default false');
-- Nobody taps on the whole minute, and twice. The ids of these were made of their times, and told them to whoever tried some.
select amend('sleep_logs', 'typed before that was kept', $$
  update sleep_logs set is_typed = true, id = gen_random_uuid()
  where bed_at = date_trunc('minute', bed_at) and wake_at = date_trunc('minute', wake_at)
$$);
select amend('sleep_logs', 'when it was changed',
  'alter table sleep_logs add updated_at timestamptz not null default now()');
create table if not exists sleep_logs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day,
  bed_at timestamptz not null,
  wake_at timestamptz check (wake_at > bed_at),
  quality smallint check (quality between 1 and 5),
  note text check (char_length(note) <= 2000),
  created_at timestamptz not null default now(),
  -- Afterwards, by its two times, and not tapped.
  is_typed boolean not null default false,
  updated_at timestamptz not null default now()
);
create index if not exists sleep_logs_day on sleep_logs (user_id, local_date);
create unique index if not exists one_open_night on sleep_logs (user_id) where wake_at is null;
select own_rows('sleep_logs', '{updated_at}');
select keep_updated_at('sleep_logs');

-- A fast runs until its `ended_at`, and belongs to the day on which it ended. One may run at a time.
select amend('fasts', 'no order of its times', 'alter table fasts drop constraint if exists fasts_check');
create table if not exists fasts (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  started_at timestamptz not null,
  ended_at timestamptz,
  local_date day,
  target_min int check (target_min between 720 and 1440),
  note text check (char_length(note) <= 2000),
  created_at timestamptz not null default now()
);
create index if not exists fasts_newest on fasts (user_id, started_at desc);
create unique index if not exists one_running_fast on fasts (user_id) where ended_at is null;
select own_rows('fasts');

-- Walks, workouts, breathing and whatever else a person did, typed, measured or kept from the phone's health records.
select amend('activity_sessions', 'its owner in the key', 'alter table activity_sessions add unique (id, user_id)');
select amend('activity_sessions', 'when it was changed',
  'alter table activity_sessions add updated_at timestamptz not null default now()');
create table if not exists activity_sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  timezone text check (char_length(timezone) <= 100),
  kind text not null check (kind in (
    'walk', 'run', 'cycle', 'gym', 'sport', 'stretch', 'meditation', 'diet', 'skincare', 'other'
  )),
  label text check (char_length(label) <= 80),
  started_at timestamptz,
  ended_at timestamptz,
  duration_s int check (duration_s >= 0),
  distance_m numeric check (distance_m between 0 and 10000000),
  steps int check (steps >= 0),
  note text check (char_length(note) <= 2000),
  intensity smallint check (intensity between 1 and 5),
  source text not null default 'manual' check (source in ('manual', 'health_connect', 'walk')),
  route jsonb,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  -- Exercises point to both.
  unique (id, user_id)
);
create index if not exists activity_sessions_day on activity_sessions (user_id, local_date);
create index if not exists activity_sessions_newest on activity_sessions (user_id, created_at desc);
create unique index if not exists kept_workout_once on activity_sessions (user_id, started_at)
  where source = 'health_connect';
select own_rows('activity_sessions', '{updated_at}');
select keep_updated_at('activity_sessions');
select remember_zones('activity_sessions');

create table if not exists step_rest_days (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  on_date day not null,
  created_at timestamptz not null default now(),
  primary key (user_id, on_date)
);
select own_rows('step_rest_days');

/*
 * The numbers beside one's own diary pages. This is their only reader: a page may be shared, its numbers never are. The
 * body is read when it is called, so the diary's table may be made later than this.
 */
create or replace function my_day_numbers(_from day default null, _to day default null) returns table (
  date day, weight_kg numeric, calories numeric, sleep_hrs numeric, water_litres numeric, sleep_at text, wake_at text,
  screen_chill_hrs numeric, screen_work_hrs numeric, friends_hrs numeric,
  -- The page's: whoever reads the page beside this can tell that both are of one version.
  updated_at timestamptz
) language plpgsql stable security definer set search_path = public as $$
#variable_conflict use_column
begin
  return query
    select e.date, e.weight_kg::numeric, e.calories::numeric, e.sleep_hrs::numeric, e.water_litres::numeric,
      left(e.sleep_at::text, 5), left(e.wake_at::text, 5),
      e.screen_chill_hrs::numeric, e.screen_work_hrs::numeric, e.friends_hrs::numeric, e.updated_at
    from journal_entries e
    where e.user_id = auth.uid() and (_from is null or e.date >= _from) and (_to is null or e.date <= _to)
    order by e.date;
end $$;
grant execute on function my_day_numbers to authenticated;

-- How much was drunk on each day: a year of glasses would be thousands of rows.
create or replace function water_by_day(_from day, _to day) returns table (local_date day, ml int)
language sql stable set search_path = public as $$
  select local_date, sum(ml)::int from water_logs
  where user_id = auth.uid() and local_date between _from and _to
  group by local_date order by local_date
$$;
grant execute on function water_by_day to authenticated;
