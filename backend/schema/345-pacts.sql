-- Pacts: a daily promise between two people. The app calls them mutual streaks here, and writes them with procedures alone.

create table if not exists mutual_streaks (
  id uuid primary key default gen_random_uuid(),
  title text not null check (char_length(title) between 1 and 80),
  action text not null check (char_length(action) between 1 and 120),
  -- The direct chat that it belongs to.
  conversation_id uuid,
  created_by_user_id uuid references accounts on delete set null,
  start_date day not null,
  -- The run as it was last counted, the best one that is sure, and when one last ended.
  current_count int not null default 0,
  best_count int not null default 0,
  broken_at timestamptz,
  -- The missed day that both were told of, and when to look for the next one. Empty: there is no run to end.
  broken_on day,
  look_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists mutual_streaks_maker on mutual_streaks (created_by_user_id);
create index if not exists mutual_streaks_look on mutual_streaks (look_at);

create table if not exists mutual_streak_members (
  streak_id uuid not null references mutual_streaks on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  created_at timestamptz not null default now(),
  primary key (streak_id, user_id)
);
create index if not exists mutual_streak_members_user on mutual_streak_members (user_id);

-- Days outlive the membership: they go on telling of a pact that one has left.
create table if not exists mutual_streak_logs (
  streak_id uuid not null references mutual_streaks on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  date day not null,
  status text not null default 'done' check (status in ('done', 'skipped')),
  reason text check (char_length(reason) <= 200 and (reason is null or status = 'skipped')),
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  primary key (streak_id, user_id, date)
);
create index if not exists mutual_streak_logs_own on mutual_streak_logs (user_id, date);
select keep_updated_at('mutual_streak_logs');

create table if not exists mutual_streak_freezes (
  streak_id uuid not null references mutual_streaks on delete cascade,
  -- The day that it covers.
  date day not null,
  used_by uuid references accounts on delete set null,
  created_at timestamptz not null default now(),
  primary key (streak_id, date)
);
create index if not exists mutual_streak_freezes_user on mutual_streak_freezes (used_by);

create table if not exists mutual_streak_away (
  id uuid primary key default gen_random_uuid(),
  streak_id uuid not null references mutual_streaks on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  from_date day not null,
  until_date day not null,
  created_at timestamptz not null default now(),
  check (until_date >= from_date)
);
create index if not exists mutual_streak_away_streak on mutual_streak_away (streak_id);
create index if not exists mutual_streak_away_user on mutual_streak_away (user_id, from_date);

create table if not exists mutual_streak_invites (
  id uuid primary key default gen_random_uuid(),
  streak_id uuid not null references mutual_streaks on delete cascade,
  from_user_id uuid not null references accounts on delete cascade,
  to_user_id uuid not null references accounts on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined', 'withdrawn')),
  responded_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists mutual_streak_invites_streak on mutual_streak_invites (streak_id);
create index if not exists mutual_streak_invites_from on mutual_streak_invites (from_user_id, created_at);
create index if not exists mutual_streak_invites_to on mutual_streak_invites (to_user_id, created_at);

-- One a day and sender. The partner has a notice.
create table if not exists mutual_streak_nudges (
  streak_id uuid not null references mutual_streaks on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  date day not null,
  created_at timestamptz not null default now(),
  primary key (streak_id, user_id, date)
);
create index if not exists mutual_streak_nudges_user on mutual_streak_nudges (user_id);
alter table mutual_streak_nudges enable row level security;

-- Who may see what --------------------------------------------------------------------------------------------------

/* The caller's pacts. */
create or replace function private.own_pacts() returns setof uuid
language sql stable security definer set search_path = public as $$
  select streak_id from mutual_streak_members where user_id = auth.uid()
$$;
grant execute on function private.own_pacts to authenticated;

/* Those, whatever the caller is asked to join, and what their own past days tell of. */
create or replace function private.known_pacts() returns setof uuid
language sql stable security definer set search_path = public as $$
  select streak_id from mutual_streak_members where user_id = auth.uid()
  union select streak_id from mutual_streak_invites where to_user_id = auth.uid() and status in ('pending', 'accepted')
  union select streak_id from mutual_streak_logs where user_id = auth.uid()
  union select streak_id from mutual_streak_away where user_id = auth.uid()
$$;
grant execute on function private.known_pacts to authenticated;

select shared_rows(name::regclass) from unnest('{
  mutual_streaks, mutual_streak_members, mutual_streak_logs, mutual_streak_freezes, mutual_streak_away, mutual_streak_invites
}'::text[]) name;
create policy "pacts that one knows" on mutual_streaks for select to authenticated
  using (id in (select private.known_pacts()));
create policy "both see who is in it" on mutual_streak_members for select to authenticated
  using (streak_id in (select private.own_pacts()));
create policy "own days, and those of one's partner" on mutual_streak_logs for select to authenticated
  using (user_id = (select auth.uid()) or
    streak_id in (select private.own_pacts()) and user_id not in (select private.out_of_reach()));
create policy "freezes of one's pacts" on mutual_streak_freezes for select to authenticated
  using (used_by = (select auth.uid()) or streak_id in (select private.own_pacts()));
create policy "who is away" on mutual_streak_away for select to authenticated
  using (user_id = (select auth.uid()) or
    streak_id in (select private.own_pacts()) and user_id not in (select private.out_of_reach()));
create policy "asks to and from oneself" on mutual_streak_invites for select to authenticated
  using (from_user_id = (select auth.uid()) or to_user_id = (select auth.uid()));

-- The run -----------------------------------------------------------------------------------------------------------

/*
 * Walks a pact's days up to one and tells its run, by the rules that the app has too. The latest `_open` days may still be
 * logged and break nothing. `yesterday` is what the day before came to.
 */
create or replace function private.walk_pact(
  _streak uuid, _today day, _open int default 2, out run int, out best int, out freezes int, out broken_on date,
  out broken_run int, out yesterday text
) language plpgsql stable security definer set search_path = public as $$
declare
  _members uuid[] := array(select user_id from mutual_streak_members where streak_id = _streak);
  _first date;
  _day record;
  _verdict text;
  _kept int := 0;
begin
  run := 0; best := 0; freezes := 0; broken_run := 0;
  if cardinality(_members) < 2 then return; end if;
  select greatest(least(min(date), (select start_date from mutual_streaks where id = _streak)), _today - 3650) into _first
  from (
    select date from mutual_streak_logs where streak_id = _streak
    union all select date from mutual_streak_freezes where streak_id = _streak
  ) known;

  for _day in
    select at.day, coalesce(l.done, 0) = cardinality(_members) as kept, coalesce(l.skipped, false) as skipped,
      exists (
        select from mutual_streak_away a
        where a.streak_id = _streak and a.user_id = any (_members) and at.day between a.from_date and least(a.until_date, a.from_date + 59)
      ) as away,
      exists (select from mutual_streak_freezes f where (f.streak_id, f.date) = (_streak, at.day)) as frozen
    from (select _first + n as day from generate_series(0, _today - _first) n) at
    left join (
      select date, count(*) filter (where status = 'done') as done, bool_or(status = 'skipped' and nth <= 2) as skipped
      from (
        -- Of each person's skips two a week count. Weeks begin on Sundays.
        select date, status,
          row_number() over (partition by user_id, status, date - extract(dow from date)::int order by date) as nth
        from mutual_streak_logs where streak_id = _streak and user_id = any (_members)
      ) one_by_one
      group by date
    ) l on l.date = at.day
    order by at.day
  loop
    if _day.kept then
      _verdict := 'kept';
      run := run + 1;
      best := greatest(best, run);
      _kept := _kept + 1;
      if _kept % 7 = 0 then freezes := least(freezes + 1, 2); end if;
    elsif _day.skipped then _verdict := 'skipped';
    elsif _day.away then _verdict := 'away';
    elsif _day.day = _today then _verdict := 'pending';
    elsif _day.frozen and freezes > 0 then
      _verdict := 'frozen';
      freezes := freezes - 1;
    elsif _day.day > _today - _open then _verdict := 'pending';
    else
      _verdict := 'missed';
      if run > 0 then
        broken_on := _day.day;
        broken_run := run;
      end if;
      run := 0;
    end if;
    if _day.day = _today - 1 then yesterday := _verdict; end if;
  end loop;
end $$;

/*
 * Keeps a pact's counts. The best run is without a yesterday that may still be saved, and a tick that is taken back goes from
 * it as well. What a walk no longer tells of stays: a partner who left, and what was ten years ago.
 */
create or replace function private.count_pact(_streak uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
declare
  _run int := (select run from private.walk_pact(_streak, _today));
  _best int := (select best from private.walk_pact(_streak, _today, 1));
begin
  update mutual_streaks set current_count = _run,
    best_count = case
      when private.pact_partner(_streak) is null or start_date <= _today - 3650 then greatest(best_count, _best)
      else _best
    end,
    look_at = case when _run > 0 then coalesce(look_at, private.next_look(_streak)) else look_at end
  where id = _streak;
end $$;

/* When a day has ended for everybody in a pact. */
create or replace function private.next_look(_streak uuid) returns timestamptz
language sql stable security definer set search_path = public as $$
  select max(((now() at time zone zone)::date + 1)::timestamp at time zone zone)
  from (select zone_of(user_id) as zone from mutual_streak_members where streak_id = _streak) zones
$$;

/* Nothing is written when a run ends, so the server looks by itself, once a day for each run. Both hear of it. */
create or replace function due_broken_pacts() returns void language plpgsql security definer set search_path = public as $$
declare
  _pact mutual_streaks;
  _today day;
  _walk record;
begin
  for _pact in
    select * from mutual_streaks where look_at <= now() order by look_at limit 40 for update skip locked
  loop
    -- The day of whoever is furthest behind: until theirs has ended, a freeze may still save yesterday.
    select min((now() at time zone zone_of(user_id))::date) into _today from mutual_streak_members where streak_id = _pact.id;
    select * into _walk from private.walk_pact(_pact.id, coalesce(_today, current_date));
    if _walk.broken_on > coalesce(_pact.broken_on, _pact.start_date - 3650) then
      perform notify(a.user_id, b.user_id, 'mutual_streak_broken', 'mutual_streak', _pact.id::text,
        format('and you kept %s for %s. A new run can begin today.', _pact.title,
          case _walk.broken_run when 1 then '1 day' else _walk.broken_run || ' days in a row' end),
        jsonb_build_object('streak_id', _pact.id, 'date', _walk.broken_on))
      from mutual_streak_members a join mutual_streak_members b using (streak_id)
      where streak_id = _pact.id and a.user_id <> b.user_id;
      update mutual_streaks set broken_on = _walk.broken_on, broken_at = now() where id = _pact.id;
    end if;
    update mutual_streaks set current_count = _walk.run,
      look_at = case when _walk.run > 0 then private.next_look(_pact.id) end
    where id = _pact.id;
  end loop;

  if private.is_time_for('pacts of nobody', '1 day') then
    delete from mutual_streaks s
    where not exists (select from mutual_streak_members where streak_id = s.id)
      and not exists (select from mutual_streak_logs where streak_id = s.id)
      and not exists (select from mutual_streak_invites where streak_id = s.id);
  end if;
end $$;

-- Days --------------------------------------------------------------------------------------------------------------

/* A refusal that the app knows by its hint. */
create or replace function private.refuse_pact(_word text) returns void language plpgsql as $$
begin
  raise exception '%', _word using hint = _word;
end $$;

/*
 * For procedures on one of the caller's pacts: one change of it at a time, and only about days around now. Whoever could
 * name any other would keep a run by logging what they missed.
 */
create or replace function private.hold_pact(_streak uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('pact', _streak);
  if not exists (select from private.own_pacts() id where id = _streak) then perform private.refuse_pact('pact_not_member'); end if;
  if _today is null or abs(_today - (now() at time zone 'UTC')::date) > 1 then raise exception 'pact:not_today'; end if;
end $$;

/* The caller's partner, null while nobody has joined. */
create or replace function private.pact_partner(_streak uuid) returns uuid
language sql stable security definer set search_path = public as $$
  select user_id from mutual_streak_members where streak_id = _streak and user_id <> auth.uid()
$$;

create or replace function log_pact_day(_streak_id uuid, _status text, _reason text, _today day) returns void
language plpgsql security definer set search_path = public as $$
declare
  _partner uuid;
  _said text := case _status when 'skipped' then nullif(left(trim(_reason), 200), '') end;
  _sunday date := _today - extract(dow from _today)::int;
begin
  perform private.hold_pact(_streak_id, _today);
  _partner := private.pact_partner(_streak_id);
  if _partner is null then perform private.refuse_pact('pact_waiting'); end if;
  -- A reason speaks to the partner. A day by itself is one's own business.
  if _said is not null then perform refuse_restricted(); end if;
  if _status = 'skipped' and 2 <= (
    select count(*) from mutual_streak_logs
    where (streak_id, user_id, status) = (_streak_id, auth.uid(), 'skipped')
      and date between _sunday and _sunday + 6 and date <> _today
  ) then
    perform private.refuse_pact('pact_skip_cap');
  end if;
  insert into mutual_streak_logs (streak_id, user_id, date, status, reason)
  values (_streak_id, auth.uid(), _today, _status, _said)
  on conflict (streak_id, user_id, date) do update set status = excluded.status, reason = excluded.reason;
  perform private.count_pact(_streak_id, _today);

  -- Once a day, however often it is ticked and unticked.
  if _status = 'done' and not is_restricted(auth.uid())
    and not private.was_told(_partner, auth.uid(), 'mutual_streak_partner_logged', _streak_id, jsonb_build_object('date', _today))
  then
    perform notify(_partner, auth.uid(), 'mutual_streak_partner_logged', 'mutual_streak', _streak_id::text,
      'did their part of ' || (select title from mutual_streaks where id = _streak_id),
      jsonb_build_object('streak_id', _streak_id, 'date', _today));
  end if;
end $$;
grant execute on function log_pact_day to authenticated;

create or replace function clear_pact_day(_streak_id uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_pact(_streak_id, _today);
  delete from mutual_streak_logs where (streak_id, user_id, date) = (_streak_id, auth.uid(), _today);
  if not found then perform private.refuse_pact('pact_nothing_to_clear'); end if;
  perform private.count_pact(_streak_id, _today);
end $$;
grant execute on function clear_pact_day to authenticated;

/* Covers yesterday with one of the freezes that the two have earned. */
create or replace function use_pact_freeze(_streak_id uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_pact(_streak_id, _today);
  if exists (select from mutual_streak_freezes where (streak_id, date) = (_streak_id, _today - 1)) then return; end if;
  if (select yesterday from private.walk_pact(_streak_id, _today)) is distinct from 'pending'
    or not exists (select from private.walk_pact(_streak_id, (_today - 1)::day, 1) w where w.freezes > 0 and w.run > 0)
  then
    perform private.refuse_pact('pact_no_freeze');
  end if;
  insert into mutual_streak_freezes (streak_id, date, used_by) values (_streak_id, _today - 1, auth.uid());
  perform private.count_pact(_streak_id, _today);
end $$;
grant execute on function use_pact_freeze to authenticated;

/* Counts a pact anew. */
create or replace function recompute_mutual_streak(_streak_id uuid, _today day default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  _at day := coalesce(_today, (now() at time zone zone_of(auth.uid()))::date);
begin
  perform private.hold_pact(_streak_id, _at);
  perform private.count_pact(_streak_id, _at);
end $$;
grant execute on function recompute_mutual_streak to authenticated;

-- Away --------------------------------------------------------------------------------------------------------------

/* Ends the span that the caller is in: days until yesterday stay away days. Answers whether there was one. */
create or replace function private.end_away(_streak uuid, _today day) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  _was boolean;
begin
  delete from mutual_streak_away where (streak_id, user_id) = (_streak, auth.uid()) and from_date >= _today;
  _was := found;
  update mutual_streak_away set until_date = _today - 1
  where (streak_id, user_id) = (_streak, auth.uid()) and until_date >= _today;
  return _was or found;
end $$;

create or replace function set_pact_away(_streak_id uuid, _until day, _today day) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_pact(_streak_id, _today);
  if private.pact_partner(_streak_id) is null then perform private.refuse_pact('pact_waiting'); end if;
  if _until is null or _until not between _today and _today + 13 then perform private.refuse_pact('pact_away_range'); end if;
  -- The new span stands in place of the one before, also when it is shorter.
  perform private.end_away(_streak_id, _today);
  insert into mutual_streak_away (streak_id, user_id, from_date, until_date) values (_streak_id, auth.uid(), _today, _until);
  perform private.count_pact(_streak_id, _today);
end $$;
grant execute on function set_pact_away to authenticated;

create or replace function end_pact_away(_streak_id uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_pact(_streak_id, _today);
  if not private.end_away(_streak_id, _today) then perform private.refuse_pact('pact_not_away'); end if;
  perform private.count_pact(_streak_id, _today);
end $$;
grant execute on function end_pact_away to authenticated;

-- Nudges ------------------------------------------------------------------------------------------------------------

/* A kind word to the partner: "sent", "already", "answered", "away", "quiet" or "waiting". */
create or replace function nudge_pact_partner(_streak_id uuid, _today day) returns text
language plpgsql security definer set search_path = public as $$
declare
  _partner uuid;
  _there timestamp;
begin
  perform private.hold_pact(_streak_id, _today);
  perform refuse_restricted();
  _partner := private.pact_partner(_streak_id);
  if _partner is null then return 'waiting'; end if;
  -- Where nobody knows their zone, their day is the caller's, and it is never night.
  select now() at time zone private.known_zone(timezone) into _there from accounts where id = _partner;
  if exists (
    select from mutual_streak_logs where (streak_id, user_id, date) = (_streak_id, _partner, coalesce(_there::date, _today))
  ) then
    return 'answered';
  end if;
  if exists (
    select from mutual_streak_away
    where (streak_id, user_id) = (_streak_id, _partner) and coalesce(_there::date, _today) between from_date and until_date
  ) then
    return 'away';
  end if;
  if exists (select from mutual_streak_nudges where (streak_id, user_id, date) = (_streak_id, auth.uid(), _today)) then
    return 'already';
  end if;
  if extract(hour from _there) not between 8 and 21 then return 'quiet'; end if;
  insert into mutual_streak_nudges (streak_id, user_id, date) values (_streak_id, auth.uid(), _today);
  perform notify(_partner, auth.uid(), 'pact_nudge', 'mutual_streak', _streak_id::text,
    'sent you a kind word: ' || (select title from mutual_streaks where id = _streak_id), '{"url": "/streaks"}');
  return 'sent';
end $$;
grant execute on function nudge_pact_partner to authenticated;

-- Asking, joining and leaving ---------------------------------------------------------------------------------------

/* The caller's direct chats and with whom they are. Those that they deleted are none. */
create or replace function private.direct_chats() returns table (id uuid, partner uuid)
language sql stable security definer set search_path = public as $$
  select mine.id, them.user_id from private.my_chats_since() mine
  join conversation_members them on them.conversation_id = mine.id and them.user_id <> auth.uid()
$$;

/* A pact of two who had no chat yet belongs to it as soon as it begins. */
create or replace function take_pacts_along() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update mutual_streaks set conversation_id = new.id where conversation_id is null and id in (
    select streak_id from mutual_streak_invites
    where (from_user_id, to_user_id) in ((new.first_id, new.second_id), (new.second_id, new.first_id))
  );
  return null;
end $$;
create or replace trigger take_pacts_along after insert on conversations for each row execute function take_pacts_along();

/*
 * Asks somebody to a new pact, by their username or in a direct chat. It exists from then on and waits for their yes. Sent
 * again with its id, because the answer got lost, it gives the one that was made: within ten minutes also in newer words,
 * which take the place of the first ones. An older app sends no id, and is known by the words.
 */
create or replace function invite_to_pact(
  _title text, _action text, _username text, _conversation_id uuid, _today day, _id uuid default null
) returns uuid language plpgsql security definer set search_path = public as $$
declare
  _to uuid;
  _chat uuid;
  _pact uuid;
begin
  if auth.uid() is null then raise exception 'not signed in' using errcode = '42501'; end if;
  if _today is null or abs(_today - (now() at time zone 'UTC')::date) > 1 then raise exception 'pact:not_today'; end if;
  perform refuse_restricted();
  if _username is not null then
    select id into _to from accounts where username = lower(ltrim(trim(_username), '@'));
    if _to = auth.uid() then perform private.refuse_pact('pact_self'); end if;
    -- Also one that the caller has deleted: it comes back with its next word.
    select id into _chat from conversations
    where (first_id, second_id) = (least(auth.uid(), _to), greatest(auth.uid(), _to));
  else
    select c.id, c.partner into _chat, _to from private.direct_chats() c where c.id = _conversation_id;
  end if;
  perform private.take_turns('pact asks', auth.uid());
  perform private.hold_blocks(auth.uid(), _to);
  if _to is null or blocked_between(auth.uid(), _to) then
    perform private.refuse_pact(case when _username is null then 'pact_no_chat' else 'pact_no_person' end);
  end if;

  select s.id into _pact from mutual_streak_invites i join mutual_streaks s on s.id = i.streak_id
  where (from_user_id, to_user_id) = (auth.uid(), _to) and case status
    when 'pending' then (title, action) = (trim(_title), trim(_action)) and s.id = coalesce(_id, s.id)
    -- Their yes came before the answer.
    when 'accepted' then s.id = _id
  end;
  if found then return _pact; end if;
  select streak_id into _pact from mutual_streak_invites
  where (from_user_id, to_user_id, status) = (auth.uid(), _to, 'pending') order by created_at desc limit 1;
  if found then
    -- They may be saying yes to the first words at this moment.
    perform private.take_turns('pact', _pact);
    update mutual_streaks set title = trim(_title), action = trim(_action)
    where id = _pact and id = coalesce(_id, id) and created_at > now() - interval '10 minutes'
      and exists (select from mutual_streak_invites where (streak_id, status) = (_pact, 'pending'));
    if not found then perform private.refuse_pact('pact_already_asked'); end if;
    update notifications set summary = 'asked you to keep a pact: ' || trim(_title)
    where (user_id, type, target_id) = (_to, 'pact_invite', _pact::text);
    return _pact;
  end if;
  if exists (
    select from mutual_streak_invites
    where (from_user_id, to_user_id, status) = (auth.uid(), _to, 'declined') and responded_at > now() - interval '14 days'
  ) then
    perform private.refuse_pact('pact_said_no');
  end if;
  if 2 <= (
    select count(*) from mutual_streak_invites
    where (from_user_id, to_user_id) = (auth.uid(), _to) and created_at > now() - interval '1 day'
  ) then
    perform private.refuse_pact('pact_slow_down');
  end if;
  -- Also asks that were taken back count for a day, or there would be no end of them.
  if 10 <= (
    select count(*) from mutual_streak_invites
    where from_user_id = auth.uid() and (status = 'pending' or created_at > now() - interval '1 day')
  ) then
    perform private.refuse_pact('pact_too_many');
  end if;

  insert into mutual_streaks (id, title, action, conversation_id, created_by_user_id, start_date)
  values (coalesce(_id, gen_random_uuid()), trim(_title), trim(_action), _chat, auth.uid(), _today) returning id into _pact;
  insert into mutual_streak_members (streak_id, user_id) values (_pact, auth.uid());
  insert into mutual_streak_invites (streak_id, from_user_id, to_user_id) values (_pact, auth.uid(), _to);
  perform notify(_to, auth.uid(), 'pact_invite', 'mutual_streak', _pact::text, 'asked you to keep a pact: ' || trim(_title),
    '{"url": "/streaks"}');
  return _pact;
end $$;
grant execute on function invite_to_pact to authenticated;

create or replace trigger forget_invitation after delete or update of status on mutual_streak_invites
  for each row when (old.status = 'pending') execute function forget_invitation('pact_invite', 'to_user_id', 'streak_id');

/* The pact begins on the first day that both live. */
create or replace function accept_pact_invite(_invite_id uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
declare
  _ask mutual_streak_invites;
begin
  select * into _ask from mutual_streak_invites where (id, to_user_id) = (_invite_id, auth.uid());
  if not found then perform private.refuse_pact('pact_no_invite'); end if;
  perform private.take_turns('pact', _ask.streak_id);
  select * into _ask from mutual_streak_invites where id = _invite_id for update;
  if _ask.status = 'accepted' and _ask.streak_id in (select private.own_pacts()) then return; end if;
  if _ask.status <> 'pending'
    or not exists (select from mutual_streak_members where (streak_id, user_id) = (_ask.streak_id, _ask.from_user_id))
  then
    perform private.refuse_pact('pact_no_invite');
  end if;
  perform refuse_restricted();
  if (select count(*) from mutual_streak_members where streak_id = _ask.streak_id) >= 2 then
    perform private.refuse_pact('pact_full');
  end if;
  if _today is null or abs(_today - (now() at time zone 'UTC')::date) > 1 then raise exception 'pact:not_today'; end if;
  insert into mutual_streak_members (streak_id, user_id) values (_ask.streak_id, auth.uid());
  update mutual_streak_invites set status = 'accepted', responded_at = now() where id = _invite_id;
  update mutual_streaks set start_date = greatest(_today, (now() at time zone zone_of(_ask.from_user_id))::date)
  where id = _ask.streak_id;
  perform notify(_ask.from_user_id, auth.uid(), 'pact_accepted', 'mutual_streak', _ask.streak_id::text,
    'said yes to your pact: ' || (select title from mutual_streaks where id = _ask.streak_id), '{"url": "/streaks"}');
end $$;
grant execute on function accept_pact_invite to authenticated;

create or replace function decline_pact_invite(_invite_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  update mutual_streak_invites set status = 'declined', responded_at = now()
  where (id, to_user_id, status) = (_invite_id, auth.uid(), 'pending');
  if not found and not exists (
    select from mutual_streak_invites where (id, to_user_id, status) = (_invite_id, auth.uid(), 'declined')
  ) then
    perform private.refuse_pact('pact_no_invite');
  end if;
end $$;
grant execute on function decline_pact_invite to authenticated;

/* Leaves a pact, or takes back one that nobody has joined. */
create or replace function leave_pact(_streak_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('pact', _streak_id);
  update mutual_streak_invites set status = 'withdrawn', responded_at = now()
  where (streak_id, from_user_id, status) = (_streak_id, auth.uid(), 'pending');
  delete from mutual_streak_members where (streak_id, user_id) = (_streak_id, auth.uid());
  if not found then perform private.refuse_pact('pact_not_member'); end if;
end $$;
grant execute on function leave_pact to authenticated;

/* A run needs two. The best one is kept in the moment before one of them goes. */
create or replace function keep_best_run() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update mutual_streaks set current_count = 0, look_at = null, best_count = greatest(best_count, (
    select best from private.walk_pact(old.streak_id, (now() at time zone zone_of(old.user_id))::date::day, 1)
  ))
  where id = old.streak_id;
  return old;
end $$;
create or replace trigger keep_best_run before delete on mutual_streak_members
  for each row execute function keep_best_run();

/* Whoever deletes their account leaves while their days can still be counted. */
create or replace function leave_all_pacts() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from mutual_streak_members where user_id = old.id;
  return old;
end $$;
create or replace trigger leave_all_pacts before delete on accounts for each row execute function leave_all_pacts();

/* A block ends the pacts and the asks between two people. */
create or replace function end_blocked_pacts() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from mutual_streak_members where user_id = new.blocker_id and streak_id in (
    select streak_id from mutual_streak_invites
    where (from_user_id, to_user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id))
  );
  update mutual_streak_invites set responded_at = now(),
    status = case from_user_id when new.blocker_id then 'withdrawn' else 'declined' end
  where status = 'pending'
    and (from_user_id, to_user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  return null;
end $$;
create or replace trigger end_blocked_pacts after insert on blocks for each row execute function end_blocked_pacts();

-- All pacts at once -------------------------------------------------------------------------------------------------

/*
 * A row for each of the caller's pacts, or for those of one chat. `days` has a letter a day for each person since their
 * first one: "d" done, "s" skipped, "." neither. Reasons are those of the last week.
 */
create or replace function pacts_today(_today day, _conversation uuid default null) returns table (
  id uuid, title text, action text, conversation_id uuid, created_by uuid, start_date day, current_count int, best_count int,
  broken_at timestamptz, members uuid[], people jsonb, asks jsonb, days jsonb, freezes jsonb, away jsonb
) language sql stable security definer set search_path = public as $$
  with mine as (
    select s.*, m.created_at as joined_at from mutual_streak_members m join mutual_streaks s on s.id = m.streak_id
    where m.user_id = auth.uid() and (_conversation is null or s.conversation_id = _conversation)
  ), spans as (
    select l.streak_id, l.user_id, min(l.date) as first, max(l.date) as last
    from mutual_streak_logs l join mine on mine.id = l.streak_id
    where l.date > _today - 3650 and l.user_id not in (select private.out_of_reach())
    group by l.streak_id, l.user_id
  )
  select mine.id, mine.title, mine.action,
    -- One in which nobody has said a word is only known to whoever opened it.
    case when mine.conversation_id in (select chat.id from private.my_chats_since() chat) then mine.conversation_id end,
    mine.created_by_user_id, mine.start_date,
    mine.current_count, mine.best_count, mine.broken_at,
    array(select user_id from mutual_streak_members where streak_id = mine.id order by created_at, user_id),
    (
      select jsonb_agg(jsonb_build_object('id', a.id, 'display_name', a.display_name, 'username', a.username))
      from accounts a where a.id <> auth.uid() and a.id in (
        select user_id from mutual_streak_members where streak_id = mine.id
        union select user_id from spans where streak_id = mine.id
        union select unnest(array[from_user_id, to_user_id]) from mutual_streak_invites where streak_id = mine.id
      )
    ),
    (
      select jsonb_agg(jsonb_build_object('from', from_user_id, 'to', to_user_id, 'status', status) order by created_at desc)
      from mutual_streak_invites where streak_id = mine.id and status <> 'withdrawn'
    ),
    (
      select jsonb_agg(jsonb_build_object('id', user_id, 'from', first, 'days', (
        select string_agg(case l.status when 'done' then 'd' when 'skipped' then 's' else '.' end, '' order by n)
        from generate_series(0, last - first) n
        left join mutual_streak_logs l on (l.streak_id, l.user_id, l.date) = (mine.id, spans.user_id, first + n)
      ), 'reasons', (
        select jsonb_object_agg(l.date, l.reason) from mutual_streak_logs l
        where (l.streak_id, l.user_id) = (mine.id, spans.user_id) and l.date > _today - 8 and l.reason is not null
      )) order by first, user_id)
      from spans where streak_id = mine.id
    ),
    (
      select jsonb_agg(jsonb_build_object('date', date, 'usedBy', used_by, 'at', created_at) order by date)
      from mutual_streak_freezes where streak_id = mine.id
    ),
    (
      select jsonb_agg(jsonb_build_object('userId', user_id, 'from', from_date, 'until', until_date) order by from_date)
      from mutual_streak_away where streak_id = mine.id
    )
  from mine order by mine.joined_at, mine.id
$$;
grant execute on function pacts_today to authenticated;
