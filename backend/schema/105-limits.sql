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
 * Counts one more of the caller's, and refuses those above a number within 24 hours as "<what>:limit_today", for which the app
 * has a sentence. What was taken back stays counted, or there would be no end of it. `_to` counts for each recipient apart.
 */
create or replace function private.count_today(_what text, _most int, _to uuid default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  _times int;
begin
  if auth.uid() is null then return; end if;
  insert into daily_counts as c (user_id, what, to_id) values (auth.uid(), _what, _to)
  on conflict (user_id, what, to_id) do update set
    times = case when c.since > now() - interval '1 day' then c.times + 1 else 1 end,
    since = case when c.since > now() - interval '1 day' then c.since else now() end
  returning times into _times;
  if _times > _most then raise exception '%:limit_today', _what; end if;
end $$;

/* The same for new rows of a table that the app writes into directly: `limit_a_day('reports', 50)`. */
create or replace function limit_a_day(_table regclass, _most int) returns void language plpgsql as $$
begin
  execute format(
    'create or replace trigger limit_a_day after insert on %1$s for each row when (current_user = ''authenticated'')
     execute function count_new_row(%2$s)', _table, _most);
end $$;

create or replace function count_new_row() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.count_today(tg_table_name, tg_argv[0]::int);
  return null;
end $$;

create or replace function due_daily_counts() returns void language plpgsql security definer set search_path = public as $$
begin
  if private.is_time_for('daily counts', '1 hour') then
    delete from daily_counts where since < now() - interval '1 day';
  end if;
end $$;
