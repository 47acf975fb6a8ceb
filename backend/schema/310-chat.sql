-- Chats: those of circles with their messages and channels, up to where each member has read and what the host posts, and
-- which two people have one of their own.

create table if not exists circle_channels (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  name text not null check (name ~ '^[a-z0-9][a-z0-9-]{0,23}$' and name not in ('everyone', 'here', 'admin', 'system')),
  topic text check (char_length(topic) <= 140),
  position int not null default 0,
  archived_at timestamptz,
  created_at timestamptz not null default now(),
  unique (circle_id, name),
  unique (id, circle_id)
);
select shared_rows('circle_channels');
create policy "members see the channels" on circle_channels for select to authenticated
  using (circle_id in (select private.my_circles()));

/* Every circle has a general channel. What stands in no channel is shown there. */
create or replace function add_general_channel() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  insert into circle_channels (circle_id, name) values (new.id, 'general');
  return null;
end $$;
create or replace trigger add_general_channel after insert on circles
  for each row execute function add_general_channel();
insert into circle_channels (circle_id, name)
select id, 'general' from circles where id not in (select circle_id from circle_channels where name = 'general');

create table if not exists circle_messages (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  channel_id uuid,
  -- Empty: the circle's host. So the messages of whoever deletes their account go with it.
  user_id uuid references accounts on delete cascade,
  content text check (char_length(content) <= 10000),
  media_url text check (char_length(media_url) <= 2000),
  view_once boolean not null default false,
  viewed_at timestamptz,
  reply_to_message_id uuid,
  edited_at timestamptz,
  deleted_at timestamptz,
  pinned_at timestamptz,
  -- What a post of the host asks about.
  bot_payload jsonb,
  created_at timestamptz not null default now(),
  unique (id, circle_id),
  foreign key (channel_id, circle_id) references circle_channels (id, circle_id) on delete cascade,
  foreign key (reply_to_message_id, circle_id) references circle_messages (id, circle_id)
    on delete set null (reply_to_message_id)
);
create index if not exists circle_messages_newest on circle_messages (circle_id, created_at desc);
create index if not exists circle_messages_channel on circle_messages (channel_id);
create index if not exists circle_messages_writer on circle_messages (user_id);
create index if not exists circle_messages_replies on circle_messages (reply_to_message_id);
-- The app doesn't write any yet: nobody could read them, and their count would never go away.
select shared_rows('circle_messages');
-- One's own words stay one's own after leaving.
create policy "members read what was said since they came" on circle_messages for select to authenticated
  using (
    user_id = (select auth.uid())
    or exists (select from private.my_circles_since() mine where mine.id = circle_id and created_at >= mine.since)
  );

select refuse_restricted_in('circle_messages', '{content, media_url}', 'user_id');
select refuse_without_terms_in('circle_messages', '{content, media_url}', 'user_id');

/*
 * Says something in a circle for somebody, or as its host, and gives the message's id. For what is sent later or by a tool:
 * it asks whether they may speak there at this moment. Without a channel it stands in the general one.
 */
create or replace function private.say_in_circle(
  _circle uuid, _channel uuid, _user uuid, _content text, _payload jsonb default null
) returns uuid language plpgsql security definer set search_path = public as $$
declare
  _id uuid;
begin
  if _user is not null and not exists (select from circle_members where (circle_id, user_id) = (_circle, _user)) then
    raise exception 'not a member' using errcode = '42501';
  end if;
  if _channel is not null and not exists (
    select from circle_channels where (id, circle_id) = (_channel, _circle) and archived_at is null
  ) then
    raise exception 'channel closed' using errcode = '42501';
  end if;
  -- Pauses and the guidelines are asked about by the table.
  insert into circle_messages (circle_id, channel_id, user_id, content, bot_payload)
  values (_circle, _channel, _user, _content, _payload) returning id into _id;
  return _id;
end $$;

-- Up to where a member has read ------------------------------------------------------------------------------------

create table if not exists circle_channel_reads (
  channel_id uuid not null,
  user_id uuid not null,
  circle_id uuid not null,
  last_read_at timestamptz not null default now(),
  primary key (channel_id, user_id),
  foreign key (channel_id, circle_id) references circle_channels (id, circle_id) on delete cascade,
  foreign key (circle_id, user_id) references circle_members on delete cascade
);
create index if not exists circle_channel_reads_member on circle_channel_reads (circle_id, user_id);
select own_rows('circle_channel_reads', _read_only => true);

/* The caller has read a channel up to now, or the whole circle. */
create or replace function mark_circle_read(_circle uuid, _channel uuid default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  if _circle not in (select private.my_circles()) then raise exception 'not a member' using errcode = '42501'; end if;
  insert into circle_channel_reads (channel_id, user_id, circle_id)
  select id, auth.uid(), circle_id from circle_channels where circle_id = _circle and id = coalesce(_channel, id)
  on conflict (channel_id, user_id) do update set last_read_at = now();
  if _channel is null then
    update circle_members set last_read_at = now() where (circle_id, user_id) = (_circle, auth.uid());
  end if;
end $$;
grant execute on function mark_circle_read to authenticated;

/* Up to when the caller has read each channel that is still open. */
create or replace function private.my_cursors()
returns table (circle_id uuid, channel_id uuid, is_general boolean, read_at timestamptz)
language sql stable security definer set search_path = public as $$
  select c.circle_id, c.id, c.name = 'general', coalesce(r.last_read_at, m.last_read_at, m.joined_at)
  from circle_members m
  join circle_channels c on c.circle_id = m.circle_id and c.archived_at is null
  left join circle_channel_reads r on (r.channel_id, r.user_id) = (c.id, m.user_id)
  where m.user_id = auth.uid()
$$;

/*
 * What other members wrote after the caller last read, and whether it was meant for them: it names them, or answers them.
 * Of each circle the newest thousand: nobody is told of more than a hundred, and who was away for a year comes back quickly.
 */
create or replace function private.unread_in_circles() returns table (circle_id uuid, channel_id uuid, for_me boolean)
language sql stable security definer set search_path = public as $$
  with cursors as materialized (select * from private.my_cursors())
  select said.circle_id, said.channel_id,
    said.content ~* ('(^|[^a-z0-9_])@' || me.username || '(?![a-z0-9_])') is true
      or exists (select from circle_messages mine where mine.id = said.reply_to_message_id and mine.user_id = me.id)
  from accounts me
  cross join (select circle_id, min(read_at) as since from cursors group by circle_id) circle
  cross join lateral (
    select * from circle_messages s
    where s.circle_id = circle.circle_id and s.created_at > circle.since
    order by s.created_at desc limit 1000
  ) said
  join cursors on cursors.circle_id = said.circle_id and said.created_at > cursors.read_at
    and (said.channel_id = cursors.channel_id or (said.channel_id is null and cursors.is_general))
  where me.id = auth.uid() and said.user_id <> me.id and said.deleted_at is null
$$;

create or replace function circle_unread_summary() returns table (circle_id uuid, channel_id uuid, unread int, mentions int)
language sql stable security definer set search_path = public as $$
  select circle_id, channel_id, count(*)::int, (count(*) filter (where for_me))::int
  from private.unread_in_circles() group by circle_id, channel_id
$$;
grant execute on function circle_unread_summary to authenticated;

/* A row for each of the caller's chats: its last message and how many they haven't read. The host has no name here. */
create or replace function inbox_rows() returns table (
  id uuid, last_body text, last_media_url text, last_message_at timestamptz, last_sender_id uuid, last_sender_name text,
  unread int
) language sql stable security definer set search_path = public as $$
  with counts as (select circle_id, count(*)::int as unread from private.unread_in_circles() group by circle_id)
  select m.circle_id, said.content, said.media_url, said.created_at, said.user_id,
    coalesce(nullif(who.display_name, ''), who.username), coalesce(counts.unread, 0)
  from circle_members m
  left join lateral (
    select * from circle_messages s
    where s.circle_id = m.circle_id and s.deleted_at is null and s.created_at >= coalesce(m.history_from, '-infinity')
    order by s.created_at desc limit 1
  ) said on true
  left join accounts who on who.id = said.user_id
  left join counts on counts.circle_id = m.circle_id
  where m.user_id = auth.uid()
$$;
grant execute on function inbox_rows to authenticated;

-- The host ---------------------------------------------------------------------------------------------------------

/* Whether the host posts what is set below. The app offers its settings only then. */
create or replace function host_live() returns boolean language sql immutable as $$ select false $$;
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

/* The circles that the caller owns or helps to run. */
create or replace function private.my_led_circles() returns setof uuid
language sql stable security definer set search_path = public as $$
  select circle_id from circle_members where user_id = auth.uid() and role in ('owner', 'admin')
$$;
grant execute on function private.my_led_circles to authenticated;

create policy "members see what the host does" on circle_bot_settings for select to authenticated
  using (circle_id in (select private.my_circles()));
create policy "the owner and admins set the host up" on circle_bot_settings for insert to authenticated
  with check (circle_id in (select private.my_led_circles()) and updated_by = (select auth.uid()));
create policy "the owner and admins change what the host does" on circle_bot_settings for update to authenticated
  using (circle_id in (select private.my_led_circles()))
  with check (circle_id in (select private.my_led_circles()) and updated_by = (select auth.uid()));

-- Direct chats -----------------------------------------------------------------------------------------------------

create table if not exists conversations (
  id uuid primary key default gen_random_uuid(),
  type text not null default 'dm' check (type = 'dm'),
  -- The two, in the order of their ids, so that they have one chat. Whoever deletes their account leaves the other's words.
  first_id uuid references accounts on delete set null,
  second_id uuid references accounts on delete set null,
  last_message_at timestamptz,
  created_at timestamptz not null default now(),
  unique (first_id, second_id),
  check (first_id < second_id)
);
create index if not exists conversations_second on conversations (second_id);

create table if not exists conversation_members (
  conversation_id uuid not null references conversations on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  last_read_at timestamptz,
  -- What only this person knows: how they call the chat, up to when they took its words away, and whether they have it in
  -- sight. One that is out of sight comes back with the next word.
  title text check (char_length(title) between 1 and 60),
  cleared_at timestamptz,
  is_hidden boolean not null default false,
  primary key (conversation_id, user_id)
);
create index if not exists conversation_members_user on conversation_members (user_id);

/*
 * The caller's direct chats, and after when they see what was said there. Not those that they deleted, nor those in which
 * somebody has only opened the page to write to them, until there is a word.
 */
create or replace function private.my_chats_since() returns table (id uuid, since timestamptz)
language sql stable security definer set search_path = public as $$
  select c.id, coalesce(m.cleared_at, '-infinity')
  from conversation_members m join conversations c on c.id = m.conversation_id
  where m.user_id = auth.uid()
    and (not m.is_hidden or c.last_message_at > coalesce(m.cleared_at, '-infinity'))
$$;
grant execute on function private.my_chats_since to authenticated;

select shared_rows('conversations');
create policy "chats are for the two" on conversations for select to authenticated
  using (id in (select mine.id from private.my_chats_since() mine));

select shared_rows('conversation_members', _read => '{conversation_id, user_id, last_read_at}', _update => '{title}',
  _delete => true);
create policy "the two know up to where the other has read" on conversation_members for select to authenticated
  using (conversation_id in (select mine.id from private.my_chats_since() mine));
create policy "naming a chat for oneself" on conversation_members for update to authenticated
  using (user_id = (select auth.uid()));
create policy "deleting a chat for oneself" on conversation_members for delete to authenticated
  using (user_id = (select auth.uid()));

/*
 * Whoever deletes a chat stays in it, out of sight: otherwise the other one would write to nobody. Only an account that goes
 * takes its row along.
 */
create or replace function keep_in_conversation() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update conversation_members m set cleared_at = coalesce(c.last_message_at, now()), is_hidden = true
  from conversations c
  where (m.conversation_id, m.user_id) = (old.conversation_id, old.user_id) and c.id = m.conversation_id
    and exists (select from accounts where id = old.user_id);
  return case when found then null else old end;
end $$;
create or replace trigger keep_in_conversation before delete on conversation_members
  for each row execute function keep_in_conversation();

/*
 * A chat that both have left with their accounts is nobody's. Accounts are deleted one after the other, so the second one sees
 * that the first has gone; a lock for each chat would keep whoever has thousands of them from leaving.
 */
create or replace function drop_left_conversation() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from conversations c
  where id = old.conversation_id and not exists (select from conversation_members where conversation_id = c.id);
  return null;
end $$;
create or replace trigger drop_left_conversation after delete on conversation_members
  for each row execute function drop_left_conversation();

/*
 * The direct chat of two people, which `_by` now has in sight. There is one, however often and from whichever side it is
 * opened. Whether they may write to each other is asked before.
 */
create or replace function private.open_chat(_by uuid, _with uuid) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _chat uuid;
begin
  insert into conversations (first_id, second_id) values (least(_by, _with), greatest(_by, _with))
  on conflict (first_id, second_id) do nothing returning id into _chat;
  if found then
    insert into conversation_members (conversation_id, user_id, is_hidden) values (_chat, _by, false), (_chat, _with, true);
  else
    select id into _chat from conversations where (first_id, second_id) = (least(_by, _with), greatest(_by, _with));
    update conversation_members set is_hidden = false where (conversation_id, user_id) = (_chat, _by);
  end if;
  return _chat;
end $$;
