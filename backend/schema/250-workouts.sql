-- The exercises of a workout and their sets. They go with their session.

/*
 * What finds the same exercise again, as the app's own `exerciseKey` has it: in small letters, and of the signs that every
 * keyboard has only letters and digits. Null for a name of nothing else.
 */
create or replace function exercise_key(_name text) returns text language sql immutable set search_path = public as $$
  select nullif(btrim(regexp_replace(lower(_name collate "und-x-icu"), '[\x01-/:-`{-\x7f]+', ' ', 'g')), '')
$$;
grant execute on function exercise_key to authenticated;

select amend('activity_exercises', 'its owner in the key', $$
  alter table activity_exercises drop constraint activity_exercises_session_id_fkey, add unique (id, user_id),
    add foreign key (session_id, user_id) references activity_sessions (id, user_id) on delete cascade
$$);
select amend('activity_exercises', 'keys in every alphabet', 'update activity_exercises set name = name');
create table if not exists activity_exercises (
  id uuid primary key default gen_random_uuid(),
  session_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  name text not null check (char_length(name) between 1 and 200),
  -- What finds the same exercise again, however it was typed.
  name_key text generated always as (exercise_key(name)) stored,
  sort_order int not null default 0,
  created_at timestamptz not null default now(),
  foreign key (session_id, user_id) references activity_sessions (id, user_id) on delete cascade,
  unique (id, user_id)
);
create index if not exists activity_exercises_session on activity_exercises (session_id);
create index if not exists activity_exercises_name on activity_exercises (user_id, name_key, created_at desc);
select own_rows('activity_exercises');

select amend('activity_sets', 'its owner in the key', $$
  alter table activity_sets drop constraint activity_sets_exercise_id_fkey,
    add foreign key (exercise_id, user_id) references activity_exercises (id, user_id) on delete cascade
$$);
create table if not exists activity_sets (
  id uuid primary key default gen_random_uuid(),
  exercise_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  set_number int not null check (set_number between 1 and 1000),
  reps int check (reps between 0 and 1000),
  weight_kg numeric check (weight_kg between 0 and 1000),
  duration_s int check (duration_s between 0 and 36000),
  is_warmup boolean not null default false,
  created_at timestamptz not null default now(),
  foreign key (exercise_id, user_id) references activity_exercises (id, user_id) on delete cascade
);
create index if not exists activity_sets_exercise on activity_sets (exercise_id);
create index if not exists activity_sets_user on activity_sets (user_id);
select own_rows('activity_sets');

/*
 * The caller's earlier loggings of an exercise, newest first. Warm-ups don't count. Each row also tells
 * the best of all times, which may lie far behind those that are asked for.
 */
create or replace function exercise_history(_name text, _limit int default 8) returns table (
  local_date day, sets int, total_reps int, volume_kg numeric, best_reps int, best_weight numeric, best_seconds int,
  ever_reps int, ever_weight numeric, ever_volume numeric
) language sql stable set search_path = public as $$
  select s.local_date, t.*, max(t.best_reps) over (), max(t.best_weight) over (), max(t.volume_kg) over ()
  from activity_exercises e
  join activity_sessions s on s.id = e.session_id
  cross join lateral (
    select count(*)::int as sets, coalesce(sum(reps), 0)::int as total_reps,
      coalesce(sum(reps * weight_kg), 0) as volume_kg, coalesce(max(reps), 0) as best_reps,
      coalesce(max(weight_kg), 0) as best_weight, coalesce(max(duration_s), 0) as best_seconds
    from activity_sets where exercise_id = e.id and not is_warmup
  ) t
  where e.user_id = auth.uid() and e.name_key = exercise_key(left(_name, 200)) and t.sets > 0
  order by e.created_at desc, e.sort_order, e.id
  limit least(greatest(coalesce(_limit, 8), 0), 200)
$$;
grant execute on function exercise_history to authenticated;
