-- The logbook: the weekly report that a person asked for, and the messenger's chat that may log for them.

create table if not exists weekly_report_prefs (
  user_id uuid primary key references accounts on delete cascade,
  is_on boolean not null default false,
  weekday int not null default 0 check (weekday between 0 and 6),
  hour int not null default 19 check (hour between 0 and 23),
  timezone text not null default 'UTC' check (char_length(timezone) <= 64),
  -- When the next one is due; null while it is off.
  next_at timestamptz,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
create index if not exists weekly_report_prefs_due on weekly_report_prefs (next_at) where next_at is not null;
select own_rows('weekly_report_prefs', _read_only => true);

/* The next time that it is this weekday and hour where a person lives. */
create or replace function private.next_report(_user uuid, _weekday int, _hour int) returns timestamptz
language sql stable security definer set search_path = public as $$
  with here as (select zone_of(_user) as zone), day as (
    select zone, (now() at time zone zone)::date + ago + make_interval(hours => _hour) as at
    from here, generate_series(0, 7) ago
    where extract(dow from (now() at time zone zone)::date + ago) = _weekday
  )
  select min(at at time zone zone) from day where at at time zone zone > now()
$$;

create or replace function set_weekly_report(_on boolean, _weekday int default 0, _hour int default 19, _tz text default 'UTC')
returns void language sql security definer set search_path = public as $$
  insert into weekly_report_prefs (user_id, is_on, weekday, hour, timezone, next_at)
  select auth.uid(), _on, _weekday, _hour, coalesce(private.known_zone(_tz), zone_of(auth.uid())),
    case when _on then private.next_report(auth.uid(), _weekday, _hour) end
  where auth.uid() is not null
  on conflict (user_id) do update set is_on = excluded.is_on, weekday = excluded.weekday, hour = excluded.hour,
    timezone = excluded.timezone, next_at = excluded.next_at, updated_at = clock_timestamp()
$$;
grant execute on function set_weekly_report to authenticated;

/* Whoever has moved hears at the same hour of the same day, where they live now. */
create or replace function move_weekly_report() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update weekly_report_prefs
  set next_at = next_at at time zone coalesce(private.known_zone(old.timezone), 'UTC')
    at time zone coalesce(private.known_zone(new.timezone), 'UTC')
  where user_id = new.id and next_at is not null;
  return null;
end $$;
create or replace trigger move_weekly_report after update of timezone on accounts
  for each row when (old.timezone is distinct from new.timezone) execute function move_weekly_report();

/*
 * Tells each who asked for it that their week is ready. The statement that finds a row also moves it on, so that nobody
 * hears twice; the numbers themselves are shown in the app alone.
 */
create or replace function due_weekly_reports() returns void language plpgsql security definer set search_path = public as $$
begin
  perform notify(told.user_id, null, 'weekly_report', null, null, 'Your week in numbers is ready.',
    '{"url": "/logbook?week=1"}')
  from private.move_reports_on() told;
end $$;

create or replace function private.move_reports_on() returns table (user_id uuid)
language sql security definer set search_path = public as $$
  update weekly_report_prefs prefs set next_at = private.next_report(prefs.user_id, weekday, hour)
  where prefs.user_id in (
    select due.user_id from weekly_report_prefs due where next_at <= now() order by next_at limit 200 for update skip locked
  )
  returning prefs.user_id
$$;

-- The messenger --------------------------------------------------------------------------------------------------------

create table if not exists private.telegram_links (
  user_id uuid primary key references public.accounts on delete cascade,
  chat_id bigint not null unique,
  linked_at timestamptz not null default now()
);
create table if not exists private.telegram_codes (
  code text primary key,
  user_id uuid not null references public.accounts on delete cascade,
  used boolean not null default false,
  created_at timestamptz not null default clock_timestamp()
);
create index if not exists telegram_codes_user on private.telegram_codes (user_id, created_at);

create or replace function my_telegram_link() returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(
    (select jsonb_build_object('linked', true, 'linked_at', linked_at) from private.telegram_links where user_id = auth.uid()),
    '{"linked": false, "linked_at": null}')
$$;
grant execute on function my_telegram_link to authenticated;

/* A code to send to the bot. Only the newest one works, once, for ten minutes. */
create or replace function telegram_link_code(_consent boolean) returns text
language plpgsql volatile security definer set search_path = public as $$
declare
  _signs constant text := 'ABCDEFGHIJKLMNOPQRSTUVWXYZ23456789';
  _code text;
begin
  if _consent is distinct from true then raise exception 'telegram:consent'; end if;
  perform private.take_turns('telegram code', auth.uid());
  delete from private.telegram_codes where user_id = auth.uid() and created_at < now() - interval '1 hour';
  if 5 <= (select count(*) from private.telegram_codes where user_id = auth.uid()) then
    raise exception 'telegram:slow_down';
  end if;
  -- Of 256 values the last 18 would make some signs likelier than others.
  select string_agg(substr(_signs, byte % 34 + 1, 1), '') into _code from (
    select get_byte(bytes, at) as byte from (
      select decode(replace(gen_random_uuid()::text || gen_random_uuid()::text || gen_random_uuid()::text, '-', ''), 'hex') as bytes
    ) random, generate_series(0, 47) at
    -- These hold the version of a uuid, not chance.
    where at % 16 not in (6, 8) and get_byte(bytes, at) < 238
    limit 8
  ) signs;
  insert into private.telegram_codes (code, user_id) values (_code, auth.uid());
  return _code;
end $$;
grant execute on function telegram_link_code to authenticated;

create or replace function telegram_unlink() returns void language sql security definer set search_path = public as $$
  update private.telegram_codes set used = true where user_id = auth.uid();
  delete from private.telegram_links where user_id = auth.uid();
$$;
grant execute on function telegram_unlink to authenticated;

/*
 * For the bot, which calls with the operator's key: links the chat that a code came from, and answers whose it is now. Of
 * two chats that send it at once, one gets it.
 */
create or replace function telegram_take_code(_code text, _chat bigint) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _user uuid;
begin
  update private.telegram_codes code set used = true
  where code.code = upper(btrim(_code)) and not used and created_at > now() - interval '10 minutes'
    and not exists (select from private.telegram_codes newer where newer.user_id = code.user_id and newer.created_at > code.created_at)
  returning user_id into _user;
  if _user is null then return null; end if;
  perform private.take_turns('telegram chat', md5(_chat::text)::uuid);
  delete from private.telegram_links where chat_id = _chat;
  insert into private.telegram_links (user_id, chat_id) values (_user, _chat)
  on conflict (user_id) do update set chat_id = excluded.chat_id, linked_at = now();
  return _user;
end $$;
