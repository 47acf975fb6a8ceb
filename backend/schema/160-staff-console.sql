-- What staff see and set on their first page.

-- Switches and words ------------------------------------------------------------------------------------------------

/* Switches a feature off, or raid mode on for a day. Everything else is set by the operator. */
create or replace function admin_set_config(_key text, _value jsonb, _reason text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _hours numeric := (_value ->> 'hours')::numeric;
begin
  perform private.need_staff(case _key when 'safety.raid_mode' then 'safety.raid_mode' else 'config.kill_switch' end);
  if coalesce(char_length(trim(_reason)), 0) < 3 then raise exception 'config:reason_required'; end if;
  if char_length(trim(_reason)) > 500 then raise exception 'config:reason_too_long'; end if;
  perform private.take_turns('config', '00000000-0000-0000-0000-000000000000');
  -- Sent again, because the answer got lost, it is as wished.
  if (case _key when 'safety.raid_mode' then private.raid_mode() else private.is_off(_key) end) and exists (
    select from moderation_actions where (action, target_id, actor_id, reason) = ('config', _key, auth.uid(), trim(_reason))
      and created_at > now() - interval '10 minutes'
  ) then
    return;
  end if;
  if _key = 'safety.raid_mode' then
    if _value -> 'on' is distinct from 'true' or _hours is null then raise exception 'staff:not_allowed' using errcode = '42501'; end if;
    if _hours > 24 then raise exception 'raid:too_long'; end if;
    if private.raid_mode() and private.staff_rank(auth.uid()) < 2 then raise exception 'raid:moderator_cannot'; end if;
    _value := jsonb_build_object('on', true, 'until', now() + make_interval(mins => (greatest(_hours, 1) * 60)::int));
    perform notify(user_id, null, 'safety_alert', null, null, 'Raid mode is on for the next day: ' || left(trim(_reason), 200))
    from private.staff_now() where role = 'owner' and user_id <> auth.uid();
  elsif _key !~ '^feature\.(calls|communities|dms|thoughts|letters)\.enabled$|^feature\.uploads\.(chat|avatar|journal)$' or _value <> 'false' then
    raise exception 'staff:not_allowed' using errcode = '42501';
  end if;
  insert into app_config (key, value) values (_key, _value) on conflict (key) do update set value = excluded.value;
  perform private.log_action('config', 'config', _key, null, trim(_reason));
end $$;
grant execute on function admin_set_config to authenticated;

create or replace function private.uploads_off() returns text[]
language sql stable security definer set search_path = public as $$
  select array(
    select bucket from (values
      ('chat-media', 'feature.uploads.chat'), ('avatars', 'feature.uploads.avatar'), ('journal-media', 'feature.uploads.journal'),
      ('day-photos', 'feature.uploads.journal')
    ) kinds (bucket, switch)
    where private.is_off(switch)
  )
$$;
grant execute on function private.uploads_off to authenticated;
create policy "no files where that is switched off" on storage.objects as restrictive for insert to authenticated
  with check (bucket_id <> all ((select private.uploads_off())::text[]));

select shared_rows('safety_keywords', _insert => '{word, category, active}', _update => '{word, category, active}');
create policy "admins keep the word lists" on safety_keywords to authenticated
  using ((select private.staff_may('safety.words'))) with check ((select private.staff_may('safety.words')));

create or replace function log_word() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if auth.uid() is not null and (new.category, new.active) is distinct from (old.category, old.active) then
    perform private.log_action(case when new.active then 'word on' else 'word off' end, 'safety_keyword', new.category, null, new.word);
  end if;
  return null;
end $$;
create or replace trigger log_word after insert or update on safety_keywords for each row execute function log_word();

-- Members -----------------------------------------------------------------------------------------------------------

/* How many rows of a table are somebody's. 0 where the table comes with a later feature. */
create or replace function private.rows_of(_table text, _column text, _user uuid) returns int
language plpgsql stable security definer set search_path = public as $$
declare
  _count int := 0;
begin
  if to_regclass('public.' || _table) is null then return 0; end if;
  execute format('select count(*) from public.%I where %I = $1', _table, _column) into _count using _user;
  return _count;
end $$;

/* Members by a part of their name, with or without an "@" before it, the newest first; fifty at a time. */
create or replace function admin_users(_search text default null, _limit int default 50, _offset int default 0) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  _most int := least(greatest(coalesce(_limit, 50), 1), 100);
  _from int := greatest(coalesce(_offset, 0), 0);
  _like text := private.pattern_of(ltrim(trim(coalesce(_search, '')), '@'));
  _found jsonb;
begin
  perform private.need_staff('members.read');
  select coalesce(jsonb_agg(to_jsonb(p) - 'place' || jsonb_build_object(
    'status', case
      when exists (select from appeals a where a.user_id = p.id and a.status = 'open') then 'appealed'
      when is_restricted(p.id) then 'restricted' end,
    'counts', jsonb_build_object('entries', private.rows_of('journal_entries', 'user_id', p.id),
      'thoughts', private.rows_of('thoughts', 'user_id', p.id),
      -- Nobody learns how often they were reported themselves.
      'reports', (select count(*) from reports where target_type = 'user' and target_id = p.id::text and p.id <> auth.uid()))
  ) order by place), '[]') into _found
  from (
    select id, username, display_name, created_at, avatar_url, avatar_mark, row_number() over (order by created_at desc, id) as place
    from accounts where _like = '%%' or username like _like or private.plain_letters(display_name) like _like
    order by created_at desc, id limit _most + 1 offset _from
  ) p;
  return jsonb_build_object(
    'people', case when jsonb_array_length(_found) > _most then _found - _most else _found end,
    'next_offset', case when jsonb_array_length(_found) > _most then _from + _most end
  );
end $$;
grant execute on function admin_users to authenticated;

/* A member as staff see them, without anything private. */
create or replace function admin_user_profile(_user uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _thoughts jsonb := '[]';
begin
  perform private.need_staff('members.read');
  if not exists (select from accounts where id = _user) then return null; end if;
  perform private.log_look('user', _user::text, 'profile_view');
  if to_regclass('public.thoughts') is not null then
    execute 'select coalesce(jsonb_agg(to_jsonb(t)), ''[]'') from (
      select id, content, is_public, removed_at is not null as removed, created_at from public.thoughts
      where user_id = $1 order by created_at desc limit 10) t'
    into _thoughts using _user;
  end if;
  return jsonb_build_object(
    'profile', (select to_jsonb(u) from (
      select id, display_name, username, bio, avatar_url, avatar_mark, created_at, longest_streak, is_private,
        case when streak_ends_at > now() then streak_days else 0 end as streak_days
      from accounts where id = _user) u),
    'circles', (select coalesce(jsonb_agg(jsonb_build_object('circle_id', m.circle_id, 'name', c.name, 'joined_at', m.joined_at)
        order by m.joined_at), '[]')
      from circle_members m join circles c on c.id = m.circle_id where m.user_id = _user),
    'habits', (select coalesce(jsonb_agg(jsonb_build_object('id', id, 'name', name, 'frequency', frequency,
        'archived_at', archived_at) order by sort_order), '[]') from habits where user_id = _user and is_public),
    'thoughts', _thoughts,
    'thought_count', private.rows_of('thoughts', 'user_id', _user)
  );
end $$;
grant execute on function admin_user_profile to authenticated;

/* How a member's latest pages begin, private ones too. Each look is written down. */
create or replace function admin_user_entries(_user uuid) returns table (id uuid, date date, opening text, is_published boolean)
language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
begin
  perform private.need_staff('members.read');
  perform private.need_rank_over(_user);
  -- To decide about an equal nobody has to read their diary.
  if private.staff_rank(_user) >= private.staff_rank(auth.uid()) then raise exception 'staff:not_allowed' using errcode = '42501'; end if;
  perform private.log_look('user_private_entries', _user::text, 'view: private entries list');
  return query select e.id, e.date::date, e.opening, e.is_published from journal_entries e
    where e.user_id = _user order by e.date desc limit 50;
end $$;
grant execute on function admin_user_entries to authenticated;

/*
 * A member's pauses, what they reported, and what was reported about them. Nobody sees the last of themselves, and of the reports
 * that somebody made none about something of the caller's.
 */
create or replace function admin_user_safety(_user uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.need_staff('members.read');
  return jsonb_build_object(
    'restrictions', (select coalesce(jsonb_agg(to_jsonb(r) order by r.created_at desc), '[]') from (
      select id, kind, reason, rule, starts_at, ends_at, created_at, lifted_at from user_restrictions
      where user_id = _user order by created_at desc limit 50) r),
    'filed', (select coalesce(jsonb_agg(to_jsonb(r) order by r.created_at desc), '[]') from (
      select id, target_type, reason, status, created_at from reports
      where reporter_id = _user and (target_type, coalesce(target_id, id::text)) not in (select * from private.own_reported())
      order by created_at desc limit 50) r),
    'against', case when _user <> auth.uid() then (select coalesce(jsonb_agg(to_jsonb(r) order by r.created_at desc), '[]') from (
      select id, target_type, reason, status, created_at from reports
      where target_type = 'user' and target_id = _user::text order by created_at desc limit 50) r) else '[]' end,
    'left_to', case when _user <> auth.uid() then private.left_to('user', _user::text, _user, false) end,
    -- Nobody sees that of themselves either.
    'child_case', _user <> auth.uid() and private.staff_may('reports.child_safety') and private.has_child_case(_user)
  );
end $$;
grant execute on function admin_user_safety to authenticated;

-- Figures -----------------------------------------------------------------------------------------------------------

-- Worked out every ten minutes while staff are there: counting everything takes longer than somebody waits.
create table if not exists staff_figures (what text primary key, figures jsonb not null, at timestamptz not null default now());
alter table staff_figures enable row level security;

create or replace function private.count_all(_table text, _where text default 'true') returns bigint
language plpgsql stable security definer set search_path = public as $$
declare
  _count bigint;
begin
  if to_regclass('public.' || _table) is null then return null; end if;
  execute format('select count(*) from public.%I where %s', _table, _where) into _count;
  return _count;
end $$;

/* The decisions that figures are worked out from. Staff would notice one about themselves that the log keeps from them. */
create or replace function private.counted_decisions() returns setof moderation_actions language sql stable as $$
  select * from moderation_actions a where not exists (
    select from staff s join reports r on (r.target_type, coalesce(r.target_id, r.id::text)) = (a.target_type, a.target_id)
    where s.user_id = a.target_user_id and r.reason = 'child_safety'
  )
$$;

create or replace function private.count_staff_figures() returns void language plpgsql security definer set search_path = public as $$
declare
  _week constant interval := '7 days';
begin
  insert into staff_figures (what, figures) values
    ('stats', jsonb_build_object(
      'users', private.count_all('accounts'), 'entries', private.count_all('journal_entries'),
      'thoughts', private.count_all('thoughts'), 'circles', private.count_all('circles'),
      'messages', coalesce(private.count_all('messages'), 0) + coalesce(private.count_all('circle_messages'), 0),
      'new_users_7d', private.count_all('accounts', 'created_at > now() - interval ''7 days'''))),
    ('health', (
      with seen as (
        select a.id, a.created_at, max(s.refreshed_at) as last_seen from accounts a left join auth.sessions s on s.user_id = a.id
        group by a.id
      )
      select jsonb_build_object(
        'people_total', count(*),
        'people_new_7d', count(*) filter (where created_at > now() - _week),
        'people_new_prev_7d', count(*) filter (where created_at between now() - 2 * _week and now() - _week),
        'people_active_7d', count(*) filter (where last_seen > now() - _week),
        -- Only the last visit is known, so the week before is what was counted then.
        'people_active_prev_7d', (select figures -> 'people_active_7d' from staff_figures
          where what like 'health on %' and at between now() - interval '9 days' and now() - _week order by at desc limit 1),
        'returning_d1_pct', round(100.0 * count(*) filter (where created_at between now() - interval '30 days' and now() - interval '2 days'
          and last_seen > created_at + interval '1 day')
          / nullif(count(*) filter (where created_at between now() - interval '30 days' and now() - interval '2 days'), 0)),
        'returning_d7_pct', round(100.0 * count(*) filter (where created_at between now() - interval '60 days' and now() - interval '8 days'
          and last_seen > created_at + interval '7 days')
          / nullif(count(*) filter (where created_at between now() - interval '60 days' and now() - interval '8 days'), 0)),
        'community_posts_7d', private.count_all('community_posts', 'created_at > now() - interval ''7 days'''),
        'communities', private.count_all('communities'),
        'answered_24h_pct', private.answered_pct(false),
        'support_answered_24h_pct', private.answered_pct(true),
        'restricted_now', (select count(distinct user_id) from user_restrictions
          where kind <> 'warn' and lifted_at is null and starts_at <= now() and (ends_at is null or ends_at > now())),
        'entries_today', private.count_all('journal_entries', 'created_at > date_trunc(''day'', now())'),
        'push_tokens', private.count_all('push_tokens'),
        'push_tokens_stale_30d', private.count_all('push_tokens', 'updated_at < now() - interval ''30 days'''),
        'actioned_pct', (select round(100.0 * count(*) filter (where action in ('remove', 'unpublish', 'preserve')) / nullif(count(*), 0))
          from private.counted_decisions() where action in ('dismiss', 'remove', 'unpublish', 'preserve') and created_at > now() - interval '30 days'),
        'appeals_overturned_30d', (select count(*) from moderation_actions where action = 'overturn' and created_at > now() - interval '30 days'),
        'median_hours_to_action', private.median_hours(false),
        'median_hours_crisis', private.median_hours(true)
      ) from seen
    ))
  on conflict (what) do update set figures = excluded.figures, at = now();
end $$;

create or replace function due_staff_figures() returns void language plpgsql security definer set search_path = public as $$
begin
  -- It counts everybody's rows. While none of the staff is there, once a day is enough.
  if not coalesce(private.is_time_for('staff figures', case when exists (
    select from staff join auth.sessions s using (user_id) where s.refreshed_at > now() - interval '2 hours'
  ) then '10 minutes' else '1 day' end::interval), false) then return; end if;
  perform private.count_staff_figures();
  if private.is_time_for('staff figures of a day', '1 day') then
    insert into staff_figures (what, figures) select 'health on ' || current_date, figures from staff_figures where what = 'health'
    on conflict (what) do nothing;
    delete from staff_figures where what like 'health %' and at < now() - interval '9 days';
  end if;
end $$;

/* Of a month's community posts, how many were answered within a day. The communities' file says it anew. */
create or replace function private.answered_pct(_support boolean) returns numeric language sql stable as $$ select null::numeric $$;

/* How long reported items waited for a decision in the last week, the middle one of them. */
create or replace function private.median_hours(_crisis boolean) returns numeric
language sql stable security definer set search_path = public as $$
  select round((percentile_cont(0.5) within group (order by extract(epoch from a.created_at - r.first_at) / 3600))::numeric, 1)
  from private.counted_decisions() a
  cross join lateral (
    select min(created_at) as first_at, bool_or(reason = 'self_harm') as crisis from reports
    where target_type = a.target_type and coalesce(target_id, id::text) = a.target_id
  ) r
  where a.action in ('dismiss', 'remove', 'unpublish', 'approve') and a.created_at > now() - interval '7 days'
    and r.first_at is not null and (r.crisis or not _crisis)
$$;

/* On a new server the last count is soon wrong, and a new one takes no time: whoever looks there sees how it is now. */
create or replace function private.count_while_new() returns void language plpgsql security definer set search_path = public as $$
begin
  if coalesce((select (figures ->> 'users')::int from staff_figures where what = 'stats'), 0) < 300 then
    perform private.count_staff_figures();
  end if;
end $$;

create or replace function admin_stats() returns jsonb language plpgsql security definer set search_path = public as $$
begin
  perform private.need_staff('members.read');
  perform private.count_while_new();
  return (select figures from staff_figures where what = 'stats');
end $$;
grant execute on function admin_stats to authenticated;

/* The figures, with the queue as it is at this moment. */
create or replace function admin_health() returns jsonb language plpgsql security definer set search_path = public as $$
begin
  perform private.need_staff('members.read');
  perform private.count_while_new();
  return coalesce((select figures from staff_figures where what = 'health'), '{}') || (
    select jsonb_build_object(
      'queue_open', (select count(distinct (target_type, coalesce(target_id, id::text))) from private.open_reports())
        + (select count(*) from appeals where status = 'open') + (select count(*) from private.held_items()),
      'queue_crisis', (select count(distinct (target_type, coalesce(target_id, id::text))) from reports
        where status = 'open' and reason = 'self_harm')
        + (select count(*) from private.held_items() where reasons && '{crisis}'),
      'held_waiting', (select count(*) from private.held_items()))
  );
end $$;
grant execute on function admin_health to authenticated;
