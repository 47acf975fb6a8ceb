-- How often a day one person may do what reaches others, or what everybody finds in a list.

create table if not exists daily_counts (
  user_id uuid not null references accounts on delete cascade,
  what text not null,
  -- For whom, where each recipient is counted apart.
  to_id uuid references accounts on delete cascade,
  since timestamptz not null default now(),
  times int not null default 1,
  unique nulls not distinct (user_id, what, to_id)
);
create index if not exists daily_counts_to on daily_counts (to_id);
create index if not exists daily_counts_since on daily_counts (since);
alter table daily_counts enable row level security;

/*
 * Counts one more of the caller's, and says whether there is room for it within 24 hours. What was taken back stays counted, or
 * there would be no end of it. `_to` counts for each recipient apart.
 */
create or replace function private.is_within_today(_what text, _most int, _to uuid default null) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  _times int;
begin
  if auth.uid() is null then return true; end if;
  insert into daily_counts as c (user_id, what, to_id) values (auth.uid(), _what, _to)
  on conflict (user_id, what, to_id) do update set
    times = case when c.since > now() - interval '1 day' then c.times + 1 else 1 end,
    since = case when c.since > now() - interval '1 day' then c.since else now() end
  returning times into _times;
  return _times <= _most;
end $$;

/* The same as a refusal, "<what>:limit_today", for which the app has a sentence. */
create or replace function private.count_today(_what text, _most int, _to uuid default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  if not private.is_within_today(_what, _most, _to) then raise exception '%:limit_today', _what; end if;
end $$;

/*
 * Refuses new rows of a table that the app writes into directly: `limit_a_day('reports', 50)`. Tables with the same `_what` are
 * counted together.
 */
create or replace function limit_a_day(_table regclass, _most int, _what text default null) returns void language plpgsql as $$
begin
  execute format(
    'create or replace trigger limit_a_day after insert on %1$s for each row when (current_user = ''authenticated'')
     execute function count_new_row(%2$L, %3$L)', _table, _most, coalesce(_what, ''));
end $$;

create or replace function count_new_row() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.count_today(coalesce(nullif(tg_argv[1], ''), tg_table_name), tg_argv[0]::int);
  return null;
end $$;

create or replace function due_daily_counts() returns void language plpgsql security definer set search_path = public as $$
begin
  if private.is_time_for('daily counts', '1 hour') then
    delete from daily_counts where since < now() - interval '1 day';
  end if;
end $$;
