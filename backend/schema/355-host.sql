-- The host of circles, which writes short posts into their chats.

/* Whether the host posts what is set below. The app offers its settings only then. */
create or replace function host_live() returns boolean language sql immutable as $$ select true $$;
grant execute on function host_live to authenticated;

/* Whether the host has such a duty, and could follow these settings of it. Without any, it keeps its own. */
create or replace function bot_config_ok(_slug text, _config jsonb) returns boolean language sql immutable as $$
  select coalesce(case
    when _config = '{}' then _slug in ('checkin', 'welcome', 'challenge', 'prayer', 'gym', 'study', 'bookclub')
    when coalesce(_config ->> 'time', '') !~ '^([01]\d|2[0-3]):[0-5]\d$' then false
    when _slug in ('prayer', 'gym', 'study') then _config - 'time' = '{}'
    when _slug = 'bookclub' then _config - '{time,day}'::text[] = '{}' and _config ->> 'day' ~ '^[0-6]$'
    when _slug = 'checkin' and jsonb_typeof(_config -> 'days') = 'array' then
      _config - '{time,days,source}'::text[] = '{}' and _config ->> 'source' in ('habit', 'prompt')
        and _config -> 'days' <@ '["0", "1", "2", "3", "4", "5", "6"]' and jsonb_array_length(_config -> 'days') between 1 and 7
  end, false)
$$;
grant execute on function bot_config_ok to authenticated;

create table if not exists circle_bot_settings (
  circle_id uuid not null references circles on delete cascade,
  bot_slug text not null,
  enabled boolean not null default false,
  config jsonb not null default '{}',
  updated_by uuid default auth.uid() references accounts on delete set null,
  updated_at timestamptz not null default now(),
  primary key (circle_id, bot_slug),
  constraint host_can_follow check (bot_config_ok(bot_slug, config))
);
create index if not exists circle_bot_settings_writer on circle_bot_settings (updated_by);
select shared_rows('circle_bot_settings', _insert => '{circle_id, bot_slug, enabled, config, updated_by, updated_at}',
  _update => '{circle_id, bot_slug, enabled, config, updated_by, updated_at}');
select keep_updated_at('circle_bot_settings');

create policy "members see what the host does" on circle_bot_settings for select to authenticated
  using (circle_id in (select private.my_circles()));
create policy "the owner and admins set the host up" on circle_bot_settings for insert to authenticated
  with check (circle_id in (select private.my_led_circles()) and updated_by = (select auth.uid()));
create policy "the owner and admins change what the host does" on circle_bot_settings for update to authenticated
  using (circle_id in (select private.my_led_circles()))
  with check (circle_id in (select private.my_led_circles()) and updated_by = (select auth.uid()));

-- Posting ----------------------------------------------------------------------------------------------------------

-- What the host has said, so that it says nothing twice: "checkin 2026-03-01", "welcome <user>", "page <page>".
select amend('host_posts', 'whose they are', $$
  alter table host_posts add about uuid references accounts on delete cascade;
  delete from host_posts where what like 'welcome %' and not exists (select from accounts a where what = 'welcome ' || a.id);
  update host_posts set about = right(what, 36)::uuid where what like 'welcome %'
$$);
select amend('host_posts', 'which message they are', $$
  alter table host_posts add message_id uuid;
  -- Each was said in the transaction that noted it.
  update host_posts p set message_id = (
    select id from circle_messages said
    where said.circle_id = p.circle_id and said.bot_payload ? 'about' and said.bot_payload ->> 'about' = p.about::text
      and said.created_at between p.created_at and p.created_at + interval '1 minute'
      and said.content like case when what like 'page %' then '% shared a page of their diary.' else '% shared something they wrote%' end
    order by said.created_at limit 1
  ) where what like 'page %' or what like 'piece %'
$$);
create table if not exists host_posts (
  circle_id uuid not null references circles on delete cascade,
  what text not null,
  -- Whom it names. It goes with their account.
  about uuid references accounts on delete cascade,
  -- Of what may be taken back, the message that tells of it.
  message_id uuid,
  created_at timestamptz not null default now(),
  primary key (circle_id, what)
);
create index if not exists host_posts_about on host_posts (about, circle_id) where about is not null;
alter table host_posts enable row level security;

-- Posts that name one person go with their account.
create index if not exists circle_messages_about on circle_messages ((bot_payload ->> 'about')) where bot_payload ? 'about';
-- Those that name several are written anew without them. Posts from before that was kept lose all names.
create index if not exists circle_messages_named on circle_messages using gin ((bot_payload -> 'named')) where bot_payload ? 'named';
select amend('circle_messages', 'whom the daily check in names', $$
  update circle_messages set content = regexp_replace(content, ' (Already in|Answered so far): .*$', '')
  where user_id is null and bot_payload ->> 'source' in ('habit', 'prompt')
$$);
create or replace function forget_host_posts() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _name text := coalesce(nullif(old.display_name, ''), old.username);
  _posts uuid[];
begin
  if tg_op = 'DELETE' then
    delete from circle_messages where bot_payload ? 'about' and bot_payload ->> 'about' = old.id::text;
  else
    update circle_messages set content = left(before || private.names_of(array[new.id]) || substr(content, 1 + length(before || _name)), 10000)
    from (values ('Welcome, ', '! '), ('Reminder from ', ': '), ('', ' shared ')) post (before, after)
    where bot_payload ? 'about' and bot_payload ->> 'about' = old.id::text and starts_with(content, before || _name || after);
  end if;
  -- Of two who take other names or leave at one moment, the second waits here, and then reads what the first has made of them.
  _posts := array(
    select id from circle_messages where bot_payload ? 'named' and bot_payload -> 'named' @> to_jsonb(array[old.id])
    order by id for no key update
  );
  update circle_messages set
    content = regexp_replace(content, ' (Already in|Answered so far): .*$', '') || coalesce(
      substring(content from ' (?:Already in|Answered so far): ') || private.names_of(left_in) || '.', ''),
    bot_payload = bot_payload || jsonb_build_object('named', left_in)
  from (
    select id as post, array(
      select who::uuid from jsonb_array_elements_text(bot_payload -> 'named') with ordinality n (who, place)
      where tg_op = 'UPDATE' or who <> old.id::text order by place
    ) as left_in
    -- A post names a few and counts the others. Where somebody is only counted, a new name changes nothing.
    from circle_messages where id = any (_posts) and (tg_op = 'DELETE' or position(_name in content) > 0)
  ) posts
  where id = post;
  return null;
end $$;
create or replace trigger forget_host_posts after delete on accounts for each row execute function forget_host_posts();
-- Nor does the host go on calling anybody by a name that they have taken off.
create or replace trigger rename_in_host_posts after update on accounts for each row when (
  coalesce(nullif(new.display_name, ''), new.username) <> coalesce(nullif(old.display_name, ''), old.username)
) execute function forget_host_posts();

/* The host says something in a circle, once. */
create or replace function private.post_once(_circle uuid, _what text, _text text, _payload jsonb default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  insert into host_posts (circle_id, what, about) values (_circle, _what, (_payload ->> 'about')::uuid) on conflict do nothing;
  if found then perform private.say_in_circle(_circle, null, null, _text, _payload); end if;
end $$;

/*
 * The host tells a circle what a member has just done, "shared a page of their diary.": once, unless that was taken back, and at
 * most five times a person and day. Says whether it did.
 */
create or replace function private.tell_once(_circle uuid, _what text, _who uuid, _did text) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  if (select count(*) from host_posts where (about, circle_id) = (_who, _circle) and created_at > now() - interval '1 day') >= 5 then
    return false;
  end if;
  insert into host_posts (circle_id, what, about) values (_circle, _what, _who) on conflict do nothing;
  if not found then return false; end if;
  update host_posts set message_id = private.say_in_circle(
    _circle, null, null, private.names_of(array[_who]) || ' ' || _did, jsonb_build_object('about', _who))
  where (circle_id, what) = (_circle, _what);
  return true;
end $$;

/*
 * What somebody took back, or closed to a circle, the host told of by a slip, and its message goes: marked, as of a row that is gone
 * no phone hears. What it said still counts for that day, under another name, so that the same can be told again.
 */
create or replace function private.take_back_told(_who uuid, _what text, _circle uuid default null) returns void
language sql security definer set search_path = public as $$
  with taken as (
    update host_posts set what = what || ' taken back ' || message_id
    where about = _who and what like _what and message_id is not null and what not like '% taken back %'
      and (_circle is null or circle_id = _circle)
    returning message_id
  )
  update circle_messages set deleted_at = now() from taken where id = message_id and deleted_at is null
$$;

/* "Sara", "Sara and Daniel", "Sara, Daniel and 3 others". */
create or replace function private.names_of(_people uuid[]) returns text
language sql stable security definer set search_path = public as $$
  with named as (
    select coalesce(nullif(display_name, ''), username) as name, place from unnest(_people) with ordinality who (id, place)
    join accounts using (id)
  ), told as (
    select name, place from named where place <= case when cardinality(_people) > 5 then 4 else 5 end
    union all select cardinality(_people) - 4 || ' others', 6 where cardinality(_people) > 5
  )
  select case count(*) when 1 then min(name) else
    string_agg(name, ', ' order by place) filter (where place < (select max(place) from told)) || ' and '
      || max(name) filter (where place = (select max(place) from told)) end
  from told
$$;

/* Whether anybody was in a circle in the last three days: read, wrote, ticked or answered there. Otherwise the host is quiet. */
create or replace function private.is_visited(_circle uuid) returns boolean
language sql stable security definer set search_path = public as $$
  with lately as (select now() - interval '3 days' as at)
  select exists (select from circles c, lately where c.id = _circle and c.created_at > at)
    or exists (select from circle_visits v, lately where v.circle_id = _circle and v.visited_at > at)
    or exists (select from circle_messages s, lately where s.circle_id = _circle and s.created_at > at and s.user_id is not null)
    or exists (
      select from circle_habit_checkins t join circle_habits h on h.id = t.habit_id, lately
      where h.circle_id = _circle and t.created_at > at
    )
    or exists (select from circle_answers a, lately where a.circle_id = _circle and a.created_at > at)
$$;

/* The line of a template on a day. They take turns. */
create or replace function private.template_line(_slug text, _day day) returns text language sql immutable as $$
  select lines[1 + (_day - '2000-01-01'::date) / case _slug when 'bookclub' then 7 else 1 end % cardinality(lines)]
  from (select case _slug
    when 'prayer' then array[
      'A quiet moment for prayer, or a little Quran, for whoever would like it.',
      'Before the day ends: a prayer, or a page of Quran, if you would like one.',
      'Time to be still for a while. Prayer and Quran, for whoever joins in.',
      'A few verses tonight, or a prayer of your own. Whoever would like to.'
    ]
    when 'gym' then array[
      'Who''s moving today? Rest days count too.',
      'Gym, a walk, ten minutes on the floor, or a day of rest: what is it today?',
      'Anybody up for moving today? Say so, and somebody may come along.',
      'What does your body want today, work or rest? Both are fine here.'
    ]
    when 'study' then array[
      'The study room is open. Who''s studying now?',
      'Books out, phones away: the study room is open. What are you working on?',
      'Who''s sitting down to study now? Say hello, and then good luck.',
      'The study room is open. One small thing you want to get done?'
    ]
    when 'bookclub' then array[
      'Which line or moment of the book has stayed with you this week?',
      'How far are you, and do you want to know what comes next?',
      'Who in the book would you like to have dinner with, and who not?',
      'Did anything in this week''s pages surprise you?',
      'If you could ask the writer one thing about the book, what would it be?'
    ]
  end as lines) of_slug
$$;

/* What the daily check in says and asks about, or nothing when everybody is in. It never names who isn't. */
create or replace function private.checkin_post(_circle uuid, _source text, _today day)
returns table (said text, payload jsonb) language plpgsql stable security definer set search_path = public as $$
declare
  _habit circle_habits;
  _in uuid[];
begin
  select * into _habit from circle_habits where circle_id = _circle and archived_at is null;
  if _habit.id is null or _source = 'prompt' then
    _habit := null;
    _in := array(
      select user_id from circle_answers join circle_members using (circle_id, user_id)
      where (circle_id, date) = (_circle, _today) order by created_at, user_id
    );
  else
    _in := array(
      select user_id from circle_habit_checkins t join circle_members m using (user_id)
      where (m.circle_id, t.habit_id, t.local_date) = (_circle, _habit.id, _today) order by t.created_at, user_id
    );
  end if;
  -- Who is away owes nothing today.
  if not exists (
    select from circle_members m where m.circle_id = _circle and m.user_id <> all (_in) and not exists (
      select from circle_away a
      where (a.circle_id, a.user_id) = (_circle, m.user_id) and a.from_date <= _today
        and (a.until_date is null or a.until_date >= _today)
    )
  ) then
    return;
  end if;
  return query select
    case
      when _habit.id is null then 'Today''s question is open.' || coalesce(' Answered so far: ' || private.names_of(_in) || '.', '')
      else _habit.name || ': who''s in today?' || coalesce(' Already in: ' || private.names_of(_in) || '.', '')
    end,
    jsonb_build_object('source', case when _habit.id is null then 'prompt' else 'habit' end, 'date', _today,
      'habit_id', _habit.id, 'named', _in);
end $$;

/* One line on the circle's challenge, that which ends first: what all have done together, never who is ahead or behind. */
create or replace function private.challenge_line(_circle uuid, _today day) returns text
language sql stable security definer set search_path = public as $$
  select c.title || ': ' || case when logs.done >= c.target then 'you have done it, ' else '' end
    || trim_scale(round(logs.done, 1)) || ' of ' || trim_scale(c.target) || ' ' || coalesce(c.unit, 'days') || ' together'
    || case c.ends_on - _today when 0 then '. Today is the last day.' when 1 then ', 1 day to go.'
      else ', ' || c.ends_on - _today || ' days to go.' end
  from challenges c
  cross join lateral (
    select case c.kind when 'days' then c.gone_days + count(*) else c.gone_amount + coalesce(sum(amount), 0) end as done
    from challenge_logs where challenge_id = c.id
  ) logs
  where c.circle_id = _circle and c.archived_at is null and _today between c.starts_on and c.ends_on
  order by c.ends_on, c.created_at, c.id limit 1
$$;

/*
 * Posts what circles have set, at the time where their owner lives. What was missed by more than two hours waits for the next
 * day, and so does what was only set after its time.
 */
create or replace function due_host_posts() returns void language plpgsql security definer set search_path = public as $$
declare
  _duty record;
  _text text;
  _payload jsonb;
begin
  if not coalesce(private.is_time_for('host posts', '1 minute'), false) then return; end if;
  for _duty in
    with homes as materialized (
      select s.*, zone_of(m.user_id) as zone,
        coalesce(s.config ->> 'time', case s.bot_slug
          when 'checkin' then '20:00' when 'prayer' then '21:00' when 'gym' then '08:00' when 'study' then '19:00' else '18:00'
        end)::time as at
      from circle_bot_settings s
      join circle_members m on m.circle_id = s.circle_id and m.role = 'owner'
      where s.enabled and s.bot_slug <> 'welcome'
    ), days as (select *, (now() at time zone zone)::date as today from homes)
    select circle_id, bot_slug, config, today from days
    where (today + at) at time zone zone between greatest(updated_at, now() - interval '2 hours') and now()
      and (bot_slug <> 'checkin' or coalesce(config -> 'days' ? extract(dow from today)::text, true))
      and (bot_slug <> 'bookclub' or coalesce(config ->> 'day', '0') = extract(dow from today)::text)
      and not exists (select from host_posts p where (p.circle_id, p.what) = (days.circle_id, bot_slug || ' ' || today))
    limit 200
  loop
    _payload := null;
    if not private.is_visited(_duty.circle_id) then
      _text := null;
    elsif _duty.bot_slug = 'checkin' then
      select said, payload into _text, _payload
      from private.checkin_post(_duty.circle_id, _duty.config ->> 'source', _duty.today);
    elsif _duty.bot_slug = 'challenge' then
      _text := private.challenge_line(_duty.circle_id, _duty.today);
    else
      _text := private.template_line(_duty.bot_slug, _duty.today);
    end if;
    if _text is null then
      insert into host_posts (circle_id, what) values (_duty.circle_id, _duty.bot_slug || ' ' || _duty.today) on conflict do nothing;
    else
      perform private.post_once(_duty.circle_id, _duty.bot_slug || ' ' || _duty.today, _text, _payload);
    end if;
  end loop;
end $$;

create or replace function welcome_member() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.post_once(new.circle_id, 'welcome ' || new.user_id,
    'Welcome, ' || private.names_of(array[new.user_id]) || '! Good to have you here.', jsonb_build_object('about', new.user_id))
  from circle_bot_settings where (circle_id, bot_slug, enabled) = (new.circle_id, 'welcome', true);
  return null;
end $$;
create or replace trigger welcome_member after insert on circle_members for each row execute function welcome_member();

/*
 * A page that is shared with others is told of in its writer's small circles, and in those that they share their diary with:
 * once, and only where its members may read it.
 */
create or replace function tell_circles_of_page() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.tell_once(c.id, 'page ' || new.id, new.user_id, 'shared a page of their diary.')
  from circle_members m
  join circles c on c.id = m.circle_id
  join accounts writer on writer.id = m.user_id
  left join circle_diary_shares share on (share.circle_id, share.user_id) = (m.circle_id, m.user_id)
  where m.user_id = new.user_id and (share.user_id is not null or not writer.is_private)
    and (share.user_id is not null
      or c.size_mode = 'close' and (select count(*) from circle_members mate where mate.circle_id = c.id) <= 8)
    and exists (select from circle_members mate where mate.circle_id = c.id and mate.user_id <> new.user_id);
  return null;
end $$;
create or replace trigger tell_circles_of_new_page after insert on journal_entries
  for each row when (new.is_published) execute function tell_circles_of_page();
create or replace trigger tell_circles_of_page after update of is_published on journal_entries
  for each row when (new.is_published and not old.is_published) execute function tell_circles_of_page();

/* A page that is deleted or private again. With its writer's account, all that the host said of them goes. */
create or replace function take_back_page() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if exists (select from accounts where id = old.user_id) then perform private.take_back_told(old.user_id, 'page ' || old.id); end if;
  return null;
end $$;
create or replace trigger take_back_page after update of is_published on journal_entries
  for each row when (old.is_published and not new.is_published) execute function take_back_page();
create or replace trigger take_back_deleted_page after delete on journal_entries
  for each row when (old.is_published) execute function take_back_page();

/* A diary that is closed to a circle, by its switch or because its writer has left. An open account's pages everybody reads. */
create or replace function take_back_diary() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if exists (select from accounts where id = old.user_id and is_private) and exists (select from circles where id = old.circle_id) then
    perform private.take_back_told(old.user_id, 'page %', old.circle_id);
  end if;
  return null;
end $$;
create or replace trigger take_back_diary after delete on circle_diary_shares for each row execute function take_back_diary();

/* An account that is private again closes its pages to all circles that have no switch of their own. */
create or replace function take_back_pages() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.take_back_told(new.id, 'page %', circle_id) from (
    select distinct circle_id from host_posts where about = new.id and what like 'page %'
    except select circle_id from circle_diary_shares where user_id = new.id
  ) closed;
  return null;
end $$;
create or replace trigger take_back_pages after update of is_private on accounts
  for each row when (new.is_private and not old.is_private) execute function take_back_pages();
select amend('host_posts', 'pages that were taken back', $$
  select private.take_back_told(about, what, circle_id) from host_posts p
  where what like 'page %' and not exists (
    select from journal_entries e join accounts a on a.id = e.user_id
    where e.id = right(p.what, 36)::uuid and e.is_published and (not a.is_private or exists (
      select from circle_diary_shares s where (s.circle_id, s.user_id) = (p.circle_id, p.about)
    ))
  )
$$);
