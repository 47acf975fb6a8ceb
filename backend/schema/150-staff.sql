-- Staff, and what every feature asks them or the switches they hold before words reach others.

-- Switches ---------------------------------------------------------------------------------------------------------

/* Whether staff have switched a feature off for everybody. Whatever nobody has decided about is on. */
create or replace function private.is_off(_switch text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from app_config where key = _switch and value = 'false')
$$;

/* Refuses what a switched-off feature would write. For procedures: `perform refuse_when_off('feature.dms.enabled')`. */
create or replace function refuse_when_off(_switch text) returns void language plpgsql stable as $$
begin
  if private.is_off(_switch) then raise exception 'switched_off:%', _switch; end if;
end $$;

/* The same for a table that the app writes into directly: new rows and new words stop, and what was said is taken back. */
create or replace function refuse_when_off_in(_table regclass, _switch text, _words text[] default null) returns void
language sql as $$
  select private.refuse_in(_table, 'refuse_when_off', _words, null, _switch)
$$;

create or replace function refuse_when_off_writer() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform refuse_when_off(tg_argv[1]);
  return new;
end $$;

/* Whether strangers are kept apart just now, because many came at once to do harm. It ends by itself. */
create or replace function private.raid_mode() returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from app_config
    where key = 'safety.raid_mode' and value -> 'on' = 'true'
      and coalesce((value ->> 'until')::timestamptz, 'infinity') > now()
  )
$$;

/* Refuses joining others' circles and the like while many come at once to do harm. */
create or replace function refuse_in_raid() returns void language plpgsql stable as $$
begin
  if private.raid_mode() then raise exception 'raid:paused'; end if;
end $$;

-- Who is staff -----------------------------------------------------------------------------------------------------

-- Nobody reads or writes it from outside. The operator names the first owner.
create table if not exists staff (
  user_id uuid primary key references accounts on delete cascade,
  role text not null check (role in ('owner', 'admin', 'moderator')),
  -- Empty while the invitation is open. Then with the version of the code of conduct that they agreed to.
  accepted_at timestamptz,
  coc_version text check (char_length(coc_version) between 1 and 40),
  created_at timestamptz not null default now(),
  check ((accepted_at is null) = (coc_version is null))
);
alter table staff enable row level security;

/* What a role may do. Bans, children's safety and the log are for admins. */
create or replace function private.staff_permissions(_role text) returns text[] language sql immutable as $$
  select case
    when _role in ('owner', 'admin') then
      '{
        queue.review,members.pause,safety.raid_mode,members.ban,members.read,reports.child_safety,config.kill_switch,
        communities.manage,safety.words,staff.log
      }'::text[]
    when _role = 'moderator' then '{queue.review,members.pause,safety.raid_mode}'
    else '{}'
  end
$$;

/* Whether the caller has passed the second step in this session. Its own row tells: a token may be of before or after. */
create or replace function private.passed_second_step() returns boolean
language sql stable security definer set search_path = public as $$
  select auth.jwt() ->> 'aal' = 'aal2' and exists (
    select from auth.sessions
    where id::text = auth.jwt() ->> 'session_id' and user_id = auth.uid() and aal::text = 'aal2'
  )
$$;

/* Who looks after Wendlow just now. In a pause nobody does, until it ends. */
create or replace function private.staff_now() returns setof staff language sql stable as $$
  select * from staff s where accepted_at is not null
    and not exists (select from user_restrictions r where r.user_id = s.user_id and private.is_in_force(r))
$$;

/* The one check before every procedure and read rule of staff: `if not private.staff_may('communities.manage') then …`. */
create or replace function private.staff_may(_permission text) returns boolean
language sql stable security definer set search_path = public as $$
  select private.passed_second_step() is true and exists (
    select from private.staff_now() where user_id = auth.uid() and _permission = any (private.staff_permissions(role))
  )
$$;
grant execute on function private.staff_may to authenticated;

/* The caller's role, and what the app may show them; null for everybody else, and in a pause. */
create or replace function my_staff() returns jsonb language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'role', role,
    'rank', array_position('{moderator,admin,owner}', role),
    'accepted', accepted_at is not null,
    'permissions', private.staff_permissions(role),
    'extras', '[]'::jsonb,
    'needs_mfa', private.passed_second_step() is not true,
    'coc_version', coc_version
  ) from staff where user_id = auth.uid() and not is_restricted(user_id)
$$;
grant execute on function my_staff to authenticated;

/*
 * Tells all staff of an item of the caller's that can't wait for a report. Who wrote it isn't named, and isn't told if they are
 * staff. An alert of today stands for the next ones, too, while its item waits and nobody has opened it: for whoever hasn't read
 * it. No writer brings about more than ten a day.
 */
create or replace function private.tell_staff(_type text, _id text, _summary text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _staff uuid[];
begin
  -- Hundreds sent at once are one cry, and each would look through all that waits.
  if current_setting('wendlow.told_staff', true) = 'yes' then return; end if;
  perform set_config('wendlow.told_staff', 'yes', true);
  _staff := array(
    select user_id from private.staff_now()
    where user_id is distinct from auth.uid() and user_id not in (
      select n.user_id from private.held_items() h join notifications n using (target_type, target_id)
      where h.author_id = auth.uid() and n.user_id in (select user_id from staff) and n.type = 'safety_alert'
        and not n.is_read and n.created_at > now() - interval '1 day' and not exists (
          select from admin_access_log l
          where (l.target_type, l.target_id) = (n.target_type, n.target_id) and l.created_at > n.created_at
        )
    )
  );
  if cardinality(_staff) = 0 or not private.is_within_today('crisis alerts', 10) then return; end if;
  perform notify(who, null, 'safety_alert', _type, _id, _summary, '{"url": "/admin/queue"}') from unnest(_staff) who;
end $$;

-- Words that need a look -------------------------------------------------------------------------------------------

create table if not exists safety_keywords (
  word text primary key check (word = lower(trim(word)) and char_length(word) between 2 and 60),
  category text not null check (category in ('crisis_signal', 'harm_detail', 'slur', 'spam')),
  active boolean not null default true,
  added_by uuid default auth.uid() references accounts on delete set null,
  added_at timestamptz not null default now()
);
create index if not exists safety_keywords_adder on safety_keywords (added_by);
alter table safety_keywords enable row level security;

/*
 * The lists that a text touches, such as "crisis_signal". Words count where they stand alone, also over a line's end and with
 * a phone's curly apostrophe, and their signs are plain signs: "c++" is no pattern.
 */
create or replace function private.words_in(_text text) returns text[]
language sql stable security definer set search_path = public as $$
  with said as materialized (select regexp_replace(replace(lower(_text), '’', ''''), '\s+', ' ', 'g') as text),
  -- Some were stored several at once, one to a line.
  listed as (
    select category, btrim(line, E' \r') as word
    from safety_keywords, unnest(string_to_array(replace(word, '’', ''''), E'\n')) line
    where active and char_length(btrim(line, E' \r')) > 1
  )
  select coalesce(array_agg(distinct category order by category), '{}') from said, listed
  -- Most words aren't there at all, which is told much sooner.
  where case when position(word in text) > 0 then
    text ~ ('(^|[^[:alnum:]])' || regexp_replace(word, '([^[:alnum:] ])', '\\\1', 'g') || '($|[^[:alnum:]])')
  end
$$;
