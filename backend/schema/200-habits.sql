-- Habits, what was kept on which day, and the rules that tick by health numbers. All of it goes with its owner.

select amend('habits', 'when it was changed', 'alter table habits add updated_at timestamptz not null default now()');
create table if not exists habits (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  name text not null check (char_length(name) between 1 and 200),
  icon text check (char_length(icon) <= 40),
  color text check (char_length(color) <= 40),
  frequency text not null default 'daily' check (frequency in ('daily', 'weekly', 'custom_days')),
  -- Sunday is 0.
  custom_days int[] not null default '{}' check (custom_days <@ '{0,1,2,3,4,5,6}'),
  is_public boolean not null default false,
  sort_order int not null default 0,
  archived_at timestamptz,
  -- The plans' own file makes this a link, and says whose plans it may name.
  plan_id uuid,
  cue text check (char_length(cue) <= 120),
  small_version text check (char_length(small_version) <= 60),
  kind text not null default 'do' check (kind in ('do', 'count', 'avoid')),
  target_count int check (target_count between 2 and 99),
  paused_from day,
  paused_until day check (paused_until >= paused_from),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  -- Logs and rules point to both, so that nobody can hang one on a habit that isn't theirs.
  unique (id, user_id)
);
select keep_updated_at('habits');
create index if not exists habits_user on habits (user_id, sort_order);
select own_rows('habits', '{paused_from,paused_until,updated_at}');

create table if not exists habit_rules (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  habit_id uuid not null,
  metric text not null check (metric in ('steps', 'active_min', 'distance_m')),
  threshold numeric not null check (threshold > 0 and threshold < 'infinity'),
  active boolean not null default true,
  created_at timestamptz not null default now(),
  foreign key (habit_id, user_id) references habits (id, user_id) on delete cascade,
  unique (id, user_id),
  unique (id, habit_id)
);
create index if not exists habit_rules_user on habit_rules (user_id, created_at);
create index if not exists habit_rules_habit on habit_rules (habit_id);
select own_rows('habit_rules');

-- Days on which somebody took a rule's tick back: the rule leaves them alone.
create table if not exists habit_rule_skips (
  rule_id uuid not null,
  date day not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  created_at timestamptz not null default now(),
  primary key (rule_id, date),
  foreign key (rule_id, user_id) references habit_rules (id, user_id) on delete cascade
);
create index if not exists habit_rule_skips_user on habit_rule_skips (user_id);
select own_rows('habit_rule_skips');

create table if not exists habit_logs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  habit_id uuid not null,
  date day not null,
  status text not null default 'done' check (status in ('done', 'skipped', 'missed')),
  note text,
  completed_at timestamptz not null default now(),
  ticked_by_rule boolean not null default false,
  rule_id uuid,
  kept_small boolean not null default false,
  amount int check (amount between 0 and 999),
  -- Written by a pause, not by the person.
  paused boolean not null default false,
  created_at timestamptz not null default now(),
  unique (habit_id, date),
  foreign key (habit_id, user_id) references habits (id, user_id) on delete cascade,
  foreign key (rule_id, habit_id) references habit_rules (id, habit_id) on delete set null (rule_id)
);
create index if not exists habit_logs_user on habit_logs (user_id, date, id);
select own_rows('habit_logs', '{paused}');

-- How far a count habit came on a day on which it isn't done yet. What was reached in the end stands in its log.
create table if not exists habit_counts (
  habit_id uuid not null,
  date day not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  count int not null check (count between 0 and 99),
  created_at timestamptz not null default now(),
  primary key (habit_id, date),
  foreign key (habit_id, user_id) references habits (id, user_id) on delete cascade
);
create index if not exists habit_counts_user on habit_counts (user_id, date);
select own_rows('habit_counts');

/* A day only ever counts up: what a phone counted without a connection hours ago takes nothing from what another has since. */
create or replace function keep_highest_count() returns trigger language plpgsql as $$
begin
  new.count := greatest(new.count, old.count);
  return new;
end $$;
create or replace trigger keep_highest_count before update on habit_counts for each row execute function keep_highest_count();

/* Rules and pauses only insert. Whoever changes a row makes the day their own, however little they send. */
create or replace function own_habit_day() returns trigger language plpgsql as $$
begin
  -- The rule was removed, and its key takes the link away: the tick stays a rule's.
  if old.rule_id is not null and new.rule_id is null and new.ticked_by_rule then return new; end if;
  new.ticked_by_rule := false;
  new.rule_id := null;
  new.paused := false;
  if new.status <> 'done' then
    new.kept_small := false;
    new.amount := null;
  end if;
  if new.status <> old.status and new.completed_at = old.completed_at then new.completed_at := now(); end if;
  return new;
end $$;
create or replace trigger own_habit_day before update on habit_logs for each row execute function own_habit_day();

/* A paused day that is cleared, ticked or not, is left as the pause had it: an open day there would end a run. */
create or replace function keep_paused_day() returns trigger language plpgsql security definer set search_path = public as $$
begin
  -- Whoever deletes their account or the habit leaves no day behind.
  insert into habit_logs (user_id, habit_id, date, status, paused)
  select h.user_id, h.id, old.date, 'skipped', true from habits h join accounts a on a.id = h.user_id
  where h.id = old.habit_id and old.date between h.paused_from and h.paused_until
  on conflict (habit_id, date) do nothing;
  return null;
end $$;
create or replace trigger keep_paused_day after delete on habit_logs for each row execute function keep_paused_day();

/*
 * Pauses a habit for 1 to 14 days. Each of them without a log becomes a skipped day, so that streaks, rates and the day
 * page need to know nothing of pauses. A new pause takes the place of the one before.
 */
create or replace function pause_habit(_habit_id uuid, _from day, _days int) returns void
language plpgsql security definer set search_path = public as $$
declare
  _until day := _from + least(greatest(_days, 1), 14) - 1;
begin
  update habits set paused_from = _from, paused_until = _until where id = _habit_id and user_id = auth.uid();
  if not found then raise exception 'no such habit' using errcode = '42501'; end if;
  delete from habit_logs where habit_id = _habit_id and paused and date >= _from;
  insert into habit_logs (user_id, habit_id, date, status, paused)
  select auth.uid(), _habit_id, day::date, 'skipped', true from generate_series(_from, _until, interval '1 day') day
  on conflict (habit_id, date) do nothing;
end $$;
grant execute on function pause_habit to authenticated;

/* Ends a pause the day before `_today`. One that began today is forgotten. */
create or replace function resume_habit(_habit_id uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
begin
  update habits set
    paused_from = case when paused_from < _today then paused_from end,
    paused_until = case when paused_from < _today then least(paused_until, _today - 1) end
  where id = _habit_id and user_id = auth.uid();
  if not found then raise exception 'no such habit' using errcode = '42501'; end if;
  delete from habit_logs where habit_id = _habit_id and paused and date >= _today;
end $$;
grant execute on function resume_habit to authenticated;

/*
 * The caller's days between two as stretches without a gap, a row a habit and status: "{[2024-01-01,2026-03-07)}". Ten
 * years of a habit that was kept are no longer than a week of it.
 */
create or replace function habit_past(_from day, _before day, _habits uuid[] default null)
returns table (habit_id uuid, status text, days text) language sql stable as $$
  select habit_id, status, range_agg(daterange(date, date + 1))::text from habit_logs
  where user_id = (select auth.uid()) and date >= _from and date < _before and (_habits is null or habit_id = any (_habits))
  group by habit_id, status
$$;
grant execute on function habit_past to authenticated;

/*
 * The longest run that each of the caller's habits ever had, in days, or in weeks from Sunday for a weekly habit. Skipped
 * days and those that a habit doesn't ask for neither end a run nor lengthen it.
 */
create or replace function habit_bests() returns table (habit_id uuid, best int) language sql stable as $$
  with logged as (
    select h.id, h.frequency, h.custom_days, l.date - case h.frequency when 'weekly' then extract(dow from l.date)::int else 0 end as at,
      bool_or(l.status = 'done') as done
    from habits h join habit_logs l on l.habit_id = h.id
    where h.user_id = (select auth.uid()) and h.archived_at is null and l.status in ('done', 'skipped')
    group by h.id, at
  ),
  apart as (select *, at - lag(at) over (partition by id order by at) as gap from logged),
  runs as (
    select id, done, count(*) filter (where case frequency
      when 'weekly' then gap > 7
      when 'custom_days' then exists (
        select from generate_series(1, least(gap - 1, 7)) back where extract(dow from at - back)::int = any (custom_days))
      else gap > 1
    end) over (partition by id order by at) as run
    from apart
  )
  select id, max(days)::int from (select id, count(*) filter (where done) as days from runs group by id, run) _ group by id
$$;
grant execute on function habit_bests to authenticated;

/* What a person shows of their habits on their profile: nothing of a private account or across a block; oneself always. */
create or replace function private.shows_habits(_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select _user = auth.uid()
    or (exists (select from accounts where id = _user and not is_private) and not blocked_between(_user, auth.uid()))
$$;

create or replace function public_habits_of(_user_id uuid)
returns table (id uuid, name text, icon text, color text, frequency text, custom_days int[])
language sql stable security definer set search_path = public as $$
  select id, name, icon, color, frequency, custom_days from habits
  where user_id = _user_id and is_public and archived_at is null and private.shows_habits(_user_id)
  order by sort_order, created_at limit 50
$$;
grant execute on function public_habits_of to authenticated;

/* Their days since one, as stretches without a gap: see `habit_past`. */
create or replace function public_habit_days(_user_id uuid, _since day)
returns table (habit_id uuid, status text, days text) language sql stable security definer set search_path = public as $$
  select habit_id, status, range_agg(daterange(date, date + 1))::text from habit_logs
  where date >= _since and habit_id in (select id from public_habits_of(_user_id))
  group by habit_id, status
$$;
grant execute on function public_habit_days to authenticated;
