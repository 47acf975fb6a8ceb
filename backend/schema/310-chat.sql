-- Chats: those of circles with their channels, and those of two people.

/*
 * What a message may show beside its words: a file of its writer's own, a sticker of the app, or a picture of the provider of
 * GIFs. Anything else would open others' files, or load a stranger's picture on every phone that reads along.
 */
create or replace function private.is_known_media(_media text, _writer uuid) returns boolean language sql immutable as $$
  select char_length(_media) <= 2000 and (
    _media ~ ('^' || _writer || '/[\w.-]+$')
    or _media ~ '^sticker:noto:[0-9a-f_]{2,60}$'
    or _media ~ '^(gif|sticker):klipy:[A-Za-z0-9-]{1,120}:\d{1,4}x\d{1,4}:https://static\d?\.klipy\.com/\S+$'
    -- A backend on one's own machine plays the provider's part.
    or _media ~ '^(gif|sticker):klipy:[A-Za-z0-9-]{1,120}:\d{1,4}x\d{1,4}:http://(localhost|127\.0\.0\.1|10\.[\d.]+|192\.168\.[\d.]+)(:\d+)?/gifs/\S+$'
  )
$$;
grant execute on function private.is_known_media to authenticated;

select amend('circle_channels', 'who made it', $$
  alter table circle_channels add created_by uuid references accounts on delete set null
$$);
create table if not exists circle_channels (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  name text not null check (name ~ '^[a-z0-9][a-z0-9-]{0,23}$' and name not in ('everyone', 'here', 'admin', 'system')),
  topic text check (char_length(topic) <= 140),
  position int not null default 0,
  archived_at timestamptz,
  created_by uuid references accounts on delete set null,
  created_at timestamptz not null default now(),
  unique (circle_id, name),
  unique (id, circle_id)
);
create index if not exists circle_channels_maker on circle_channels (created_by);
select shared_rows('circle_channels', _read => '{id, circle_id, name, topic, position, archived_at, created_at}');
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

select amend('circle_messages', 'changes, removals and known media', $$
  alter table circle_messages add changed_at timestamptz not null default now(), add removed_at timestamptz,
    drop constraint circle_messages_media_url_check, add constraint circle_messages_known_media check (private.is_known_media(media_url, user_id)),
    add constraint circle_messages_say_something check (
      content ~ '\S' or media_url is not null or deleted_at is not null
    )
$$);
create table if not exists circle_messages (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  channel_id uuid,
  -- Empty: the circle's host. So the messages of whoever deletes their account go with it.
  user_id uuid references accounts on delete cascade,
  content text check (char_length(content) <= 10000),
  media_url text constraint circle_messages_known_media check (private.is_known_media(media_url, user_id)),
  view_once boolean not null default false,
  -- When the last one who could open a photo for one look did.
  viewed_at timestamptz,
  reply_to_message_id uuid,
  edited_at timestamptz,
  -- Taken back by its writer: the row stays without its words. Staff hide one from everybody but its writer.
  deleted_at timestamptz,
  removed_at timestamptz,
  pinned_at timestamptz,
  -- What a post of the host asks about.
  bot_payload jsonb,
  -- Moved by every edit, unsending, pin and reaction: a phone that was away asks for what changed since.
  changed_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  constraint circle_messages_say_something check (content ~ '\S' or media_url is not null or deleted_at is not null),
  unique (id, circle_id),
  foreign key (channel_id, circle_id) references circle_channels (id, circle_id) on delete cascade,
  foreign key (reply_to_message_id, circle_id) references circle_messages (id, circle_id)
    on delete set null (reply_to_message_id)
);
create index if not exists circle_messages_newest on circle_messages (circle_id, created_at desc);
create index if not exists circle_messages_channel on circle_messages (channel_id);
create index if not exists circle_messages_writer on circle_messages (user_id);
create index if not exists circle_messages_replies on circle_messages (reply_to_message_id);
create index if not exists circle_messages_changed on circle_messages (circle_id, changed_at);
create index if not exists circle_messages_pinned on circle_messages (circle_id) where pinned_at is not null;
create index if not exists circle_messages_removed on circle_messages (circle_id) where removed_at is not null;
create index if not exists circle_messages_media on circle_messages (media_url) where media_url is not null;
-- Whoever wrote what staff took down notices nothing, so that `removed_at` isn't theirs to read.
select shared_rows('circle_messages',
  _read => '{
    id, circle_id, channel_id, user_id, content, media_url, view_once, viewed_at, reply_to_message_id, edited_at, deleted_at,
    pinned_at, bot_payload, changed_at, created_at
  }',
  _insert => '{id, circle_id, channel_id, user_id, content, media_url, view_once, reply_to_message_id}',
  _update => '{content, edited_at, deleted_at}');
-- One's own words stay one's own after leaving.
create policy "members read what was said since they came" on circle_messages for select to authenticated
  using (
    user_id = (select auth.uid())
    or removed_at is null
    and exists (select from private.my_circles_since() mine where mine.id = circle_id and created_at >= mine.since)
  );
create policy "members write in their circles" on circle_messages for insert to authenticated
  with check (
    user_id = (select auth.uid()) and circle_id in (select private.my_circles())
    and (channel_id is null or channel_id in (select id from circle_channels where archived_at is null))
  );
create policy "changing and taking back one's own words" on circle_messages for update to authenticated
  using (user_id = (select auth.uid()));

select refuse_restricted_in('circle_messages', '{content, media_url}', 'user_id');
select refuse_without_terms_in('circle_messages', '{content, media_url}', 'user_id');
select limit_a_day('circle_messages', 3000);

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
  -- Pauses and the guidelines are asked about by the table. Several that are said in one go stand in their order.
  insert into circle_messages (circle_id, channel_id, user_id, content, bot_payload, created_at)
  values (_circle, _channel, _user, _content, _payload, clock_timestamp()) returning id into _id;
  return _id;
end $$;

/* The circles that the caller owns or helps to run. */
create or replace function private.my_led_circles() returns setof uuid
language sql stable security definer set search_path = public as $$
  select circle_id from circle_members where user_id = auth.uid() and role in ('owner', 'admin')
$$;
grant execute on function private.my_led_circles to authenticated;

-- Posts of the host have no writer who could take them back.
create policy "the owner and admins take the host's posts back" on circle_messages for update to authenticated
  using (user_id is null and circle_id in (select private.my_led_circles())) with check (deleted_at is not null);

-- Direct chats -----------------------------------------------------------------------------------------------------

select amend('conversations', 'when messages went with an account', 'alter table conversations add thinned_at timestamptz');
create table if not exists conversations (
  id uuid primary key default gen_random_uuid(),
  type text not null default 'dm' check (type = 'dm'),
  -- The two, in the order of their ids, so that they have one chat. Whoever deletes their account leaves the other's words.
  first_id uuid references accounts on delete set null,
  second_id uuid references accounts on delete set null,
  last_message_at timestamptz,
  -- When messages last went out of it together with their writer's account.
  thinned_at timestamptz,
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

/* What somebody calls their chats of two, and the channels that they made: for the copy of their data. */
create or replace view chat_names with (security_barrier) as
select conversation_id, user_id, title as name from conversation_members where user_id = (select auth.uid()) and title is not null;
grant select on chat_names to authenticated;
create or replace view channels_made with (security_barrier) as
select id, created_by, circle_id, name, topic, created_at from circle_channels where created_by = (select auth.uid());
grant select on channels_made to authenticated;

select shared_rows('conversations');
create policy "chats are for the two" on conversations for select to authenticated
  using (id in (select mine.id from private.my_chats_since() mine));

select shared_rows('conversation_members', _read => '{conversation_id, user_id, last_read_at}', _update => '{title}',
  _delete => true);
create policy "the two know up to where the other has read" on conversation_members for select to authenticated
  using (
    conversation_id in (select mine.id from private.my_chats_since() mine)
    -- Neither of two learns it while one blocks the other.
    and user_id not in (select private.out_of_reach())
  );
create policy "naming a chat for oneself" on conversation_members for update to authenticated
  using (user_id = (select auth.uid()));
create policy "deleting a chat for oneself" on conversation_members for delete to authenticated
  using (user_id = (select auth.uid()));

/*
 * Names a chat for the caller. False: it bears another name than those that they have seen, from another phone, and keeps it.
 * The row rules can't tell, as the other one of the two reads the same columns.
 */
create or replace function name_conversation(_conversation uuid, _title text, _seen text[]) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  _name constant text := btrim(_title);
begin
  if coalesce(char_length(_name), 0) not between 1 and 60 then raise exception 'name:length'; end if;
  update conversation_members set title = _name
  where (conversation_id, user_id) = (_conversation, auth.uid()) and coalesce(title = any (_seen || _name), true);
  if found then return true; end if;
  if exists (select from conversation_members where (conversation_id, user_id) = (_conversation, auth.uid())) then return false; end if;
  raise exception 'not yours' using errcode = '42501';
end $$;
grant execute on function name_conversation to authenticated;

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

/*
 * The caller's direct chats, and after when they see what was said there. Also those out of sight: they have no newer words,
 * and one's own first one brings them back.
 */
create or replace function private.my_talks_since() returns table (id uuid, since timestamptz)
language sql stable security definer set search_path = public as $$
  select conversation_id, coalesce(cleared_at, '-infinity') from conversation_members where user_id = auth.uid()
$$;
grant execute on function private.my_talks_since to authenticated;

create table if not exists messages (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references conversations on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  content text check (char_length(content) <= 10000),
  media_url text constraint messages_known_media check (private.is_known_media(media_url, user_id)),
  view_once boolean not null default false,
  viewed_at timestamptz,
  reply_to_message_id uuid,
  edited_at timestamptz,
  deleted_at timestamptz,
  removed_at timestamptz,
  changed_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  constraint messages_say_something check (content ~ '\S' or media_url is not null or deleted_at is not null),
  unique (id, conversation_id),
  foreign key (reply_to_message_id, conversation_id) references messages (id, conversation_id)
    on delete set null (reply_to_message_id)
);
create index if not exists messages_newest on messages (conversation_id, created_at desc);
create index if not exists messages_changed on messages (conversation_id, changed_at);
create index if not exists messages_writer on messages (user_id);
create index if not exists messages_replies on messages (reply_to_message_id);
create index if not exists messages_removed on messages (conversation_id) where removed_at is not null;
create index if not exists messages_media on messages (media_url) where media_url is not null;
select shared_rows('messages',
  _read => '{
    id, conversation_id, user_id, content, media_url, view_once, viewed_at, reply_to_message_id, edited_at, deleted_at,
    changed_at, created_at
  }',
  _insert => '{id, conversation_id, user_id, content, media_url, view_once, reply_to_message_id}',
  _update => '{content, edited_at, deleted_at}');
create policy "the two read what was said since they deleted it" on messages for select to authenticated
  using (
    (removed_at is null or user_id = (select auth.uid()))
    and exists (select from private.my_talks_since() mine where mine.id = conversation_id and created_at > mine.since)
  );
create policy "the two write" on messages for insert to authenticated
  with check (user_id = (select auth.uid()) and conversation_id in (select mine.id from private.my_talks_since() mine));
create policy "changing and taking back one's own words" on messages for update to authenticated
  using (user_id = (select auth.uid()));

select refuse_restricted_in('messages', '{content, media_url}', 'user_id');
select refuse_without_terms_in('messages', '{content, media_url}', 'user_id');
select refuse_when_off_in('messages', 'feature.dms.enabled', '{content, media_url}');
select limit_a_day('messages', 3000);

/*
 * Nothing new reaches somebody on the other side of a block: no message, no other words in an old one, no reaction. What came
 * first is there to be read, and to be taken back.
 */
create or replace function private.refuse_blocked(_conversation uuid, _by uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  _to uuid;
begin
  -- A stranger is refused by the table's rules, as for a chat that isn't there.
  if not exists (select from conversation_members where (conversation_id, user_id) = (_conversation, _by)) then return; end if;
  select user_id into _to from conversation_members where conversation_id = _conversation and user_id <> _by;
  perform private.hold_blocks(_by, _to);
  if blocked_between(_by, _to) then raise exception 'dm:blocked'; end if;
  -- Who is just deleting their account is waited for before anything of the chat is held, or both would wait for each other.
  perform from accounts where id = _to for key share;
end $$;

create or replace function refuse_blocked_message() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_blocked(new.conversation_id, new.user_id);
  return new;
end $$;
create or replace trigger refuse_blocked_message before insert on messages
  for each row execute function refuse_blocked_message();
create or replace trigger refuse_blocked_words before update on messages
  for each row when (new.content is distinct from old.content and new.content is not null)
  execute function refuse_blocked_message();

/*
 * A new word brings the chat back into sight, and tells of it once: the notice stays one until it is read. The chat's row is
 * held from here on, so that two words of one moment don't make two notices.
 */
create or replace function after_message() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _to uuid;
begin
  update conversations set last_message_at = greatest(last_message_at, new.created_at) where id = new.conversation_id;
  update conversation_members set is_hidden = false where (conversation_id, user_id) = (new.conversation_id, new.user_id) and is_hidden;
  select user_id into _to from conversation_members where conversation_id = new.conversation_id and user_id <> new.user_id;
  update notifications set created_at = now()
  where (user_id, type, target_id) = (_to, 'message_received', new.conversation_id::text) and not is_read;
  if not found then
    perform notify(_to, new.user_id, 'message_received', 'conversation', new.conversation_id::text, null,
      jsonb_build_object('conversation_id', new.conversation_id));
  end if;
  return null;
end $$;
create or replace trigger after_message after insert on messages for each row execute function after_message();

/* Whoever has no new words any more, since these were taken back or taken down, isn't told of any either. */
create or replace function after_taking_back() returns trigger language plpgsql security definer set search_path = public as $$
begin
  -- Another word of this moment keeps the notice.
  perform from conversations where id = new.conversation_id for update;
  delete from notifications n using conversation_members m
  where m.conversation_id = new.conversation_id and m.user_id <> new.user_id
    and (n.user_id, n.type, n.target_id) = (m.user_id, 'message_received', new.conversation_id::text) and not n.is_read
    and not exists (
      select from messages s
      where s.conversation_id = m.conversation_id and s.created_at > greatest(m.last_read_at, m.cleared_at, '-infinity')
        and s.user_id <> m.user_id and s.deleted_at is null and s.removed_at is null
    );
  return null;
end $$;
create or replace trigger after_taking_back after update on messages
  for each row when (num_nulls(new.deleted_at, new.removed_at) < num_nulls(old.deleted_at, old.removed_at))
  execute function after_taking_back();

-- Changing and taking back -----------------------------------------------------------------------------------------

-- What circle messages said before they were edited, for their writers.
create table if not exists circle_message_edits (
  id uuid primary key default gen_random_uuid(),
  message_id uuid not null references circle_messages on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  old_content text,
  edited_at timestamptz not null default now()
);
create index if not exists circle_message_edits_message on circle_message_edits (message_id, edited_at desc);
create index if not exists circle_message_edits_user on circle_message_edits (user_id);
create index if not exists circle_message_edits_old on circle_message_edits (edited_at);
select own_rows('circle_message_edits', _read_only => true);

-- The words and files that were taken back. Only staff see them, where something was reported, and for 30 days.
create table if not exists taken_back_words (
  message_id uuid primary key,
  user_id uuid not null references accounts on delete cascade,
  content text,
  media_url text,
  taken_back_at timestamptz not null default now()
);
create index if not exists taken_back_words_user on taken_back_words (user_id);
create index if not exists taken_back_words_media on taken_back_words (media_url) where media_url is not null;
create index if not exists taken_back_words_old on taken_back_words (taken_back_at);
alter table taken_back_words enable row level security;

/*
 * A message's row before it is written. The server says when it was edited or taken back, keeps what it said until then, and
 * empties what was taken back: whoever reads the row reads all of it. Circles can change their words for a day.
 */
create or replace function write_message() returns trigger language plpgsql security definer set search_path = public as $$
begin
  new.media_url := private.path_in('chat-media', new.media_url);
  if tg_op = 'INSERT' then return new; end if;

  new.changed_at := greatest(clock_timestamp(), old.changed_at + interval '1 microsecond');
  new.edited_at := old.edited_at;
  if old.deleted_at is not null then
    new.deleted_at := old.deleted_at;
    new.content := null;
  elsif new.deleted_at is not null then
    insert into taken_back_words (message_id, user_id, content, media_url)
    select old.id, old.user_id, old.content, old.media_url where old.user_id is not null;
    new.deleted_at := now();
    new.content := null;
    new.media_url := null;
  elsif new.content is distinct from old.content and old.user_id is not null then
    -- What the host has said is changed by the server alone, and counts as said so.
    new.edited_at := now();
    if tg_table_name = 'circle_messages' then
      -- Whoever has left takes their words back, and says nothing more.
      if not exists (select from circle_members m where (m.circle_id, m.user_id) = (old.circle_id, old.user_id)) then
        raise exception 'not a member' using errcode = '42501';
      end if;
      if old.created_at < now() - interval '24 hours' then raise exception 'edit:window'; end if;
      if (select count(*) from circle_message_edits where message_id = old.id) >= 50 then raise exception 'edit:limit'; end if;
      insert into circle_message_edits (message_id, user_id, old_content) values (old.id, old.user_id, old.content);
    end if;
  end if;
  return new;
end $$;
create or replace trigger a_write_message before insert or update on messages for each row execute function write_message();
create or replace trigger a_write_message before insert or update on circle_messages
  for each row execute function write_message();

-- Reactions --------------------------------------------------------------------------------------------------------

create table if not exists message_emoji_reactions (
  message_id uuid not null references messages on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  emoji text not null check (char_length(emoji) between 1 and 24 and emoji !~ '[A-Za-z[:space:]]'),
  created_at timestamptz not null default now(),
  primary key (message_id, user_id, emoji)
);
create index if not exists message_emoji_reactions_user on message_emoji_reactions (user_id);
create table if not exists circle_message_reactions (
  message_id uuid not null references circle_messages on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  emoji text not null check (char_length(emoji) between 1 and 24 and emoji !~ '[A-Za-z[:space:]]'),
  created_at timestamptz not null default now(),
  primary key (message_id, user_id, emoji)
);
create index if not exists circle_message_reactions_user on circle_message_reactions (user_id);

select shared_rows('message_emoji_reactions', _insert => '{message_id, user_id, emoji}', _delete => true);
select shared_rows('circle_message_reactions', _insert => '{message_id, user_id, emoji}', _delete => true);
-- Who reads a message reads its reactions: the rules of the messages are asked here.
create policy "reactions are for those who read the message" on message_emoji_reactions for select to authenticated
  using (exists (select from messages said where said.id = message_id));
create policy "reactions are for those who read the message" on circle_message_reactions for select to authenticated
  using (exists (select from circle_messages said where said.id = message_id));
create policy "reacting to what one reads" on message_emoji_reactions for insert to authenticated
  with check (user_id = (select auth.uid()) and exists (select from messages said where said.id = message_id));
create policy "reacting to what one reads" on circle_message_reactions for insert to authenticated
  with check (user_id = (select auth.uid()) and exists (
    select from circle_messages said where said.id = message_id and said.circle_id in (select private.my_circles())
  ));
create policy "taking back one's own" on message_emoji_reactions for delete to authenticated
  using (user_id = (select auth.uid()));
create policy "taking back one's own" on circle_message_reactions for delete to authenticated
  using (user_id = (select auth.uid()));
select refuse_restricted_in('message_emoji_reactions', null, 'user_id');
select refuse_restricted_in('circle_message_reactions', null, 'user_id');

create or replace function refuse_blocked_reaction() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _chat uuid;
begin
  -- An edit of the message holds its row before it asks for a block: each would wait for the other.
  select conversation_id into _chat from messages where id = new.message_id for no key update;
  perform private.refuse_blocked(_chat, new.user_id);
  return new;
end $$;
create or replace trigger refuse_blocked_reaction before insert on message_emoji_reactions
  for each row execute function refuse_blocked_reaction();

/* A reaction moves its message's `changed_at`. */
create or replace function touch_message() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _count int;
begin
  execute format('update %I set changed_at = now() where id = $1', tg_argv[0]) using coalesce(new.message_id, old.message_id);
  if tg_op = 'INSERT' then
    -- Everybody who reads the message loads all of them.
    execute format('select count(*) from %I where (message_id, user_id) = ($1, $2)', tg_table_name)
    into _count using new.message_id, new.user_id;
    if _count > 20 then raise exception 'reactions:limit'; end if;
  end if;
  return null;
end $$;
create or replace trigger touch_message after insert or delete on message_emoji_reactions
  for each row execute function touch_message('messages');
create or replace trigger touch_message after insert or delete on circle_message_reactions
  for each row execute function touch_message('circle_messages');

-- What one keeps for oneself ---------------------------------------------------------------------------------------

-- Messages that somebody hid from themselves.
create table if not exists message_hidden (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  scope text not null check (scope in ('circle', 'dm')),
  message_id uuid not null,
  created_at timestamptz not null default now(),
  primary key (user_id, scope, message_id)
);
select own_rows('message_hidden');

-- Chats at the top of somebody's list, or out of it.
create table if not exists chat_list_prefs (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  kind text not null check (kind in ('circle', 'dm')),
  target_id uuid not null,
  pinned_at timestamptz,
  archived_at timestamptz,
  primary key (user_id, kind, target_id)
);
select own_rows('chat_list_prefs'), in_own_name('chat_list_prefs');

/*
 * A chat is pinned by the server's clock. It is archived as of the newest word that its reader saw, and never ahead of now.
 * Five stand at the top; those of chats that one has left don't count.
 */
create or replace function stamp_chat_prefs() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _old chat_list_prefs;
begin
  perform private.take_turns('pinned chats', new.user_id);
  select * into _old from chat_list_prefs where (user_id, kind, target_id) = (new.user_id, new.kind, new.target_id);
  if new.archived_at > now() then new.archived_at := now(); end if;
  if new.pinned_at is null then return new; end if;
  new.pinned_at := coalesce(_old.pinned_at, now());
  if 5 <= (
    select count(*) from chat_list_prefs p
    where user_id = new.user_id and pinned_at is not null and (kind, target_id) <> (new.kind, new.target_id) and case kind
      when 'circle' then exists (select from circle_members m where (m.circle_id, m.user_id) = (p.target_id, p.user_id))
      else target_id in (select mine.id from private.my_chats_since() mine)
    end
  ) then
    raise exception 'too_many_pins';
  end if;
  return new;
end $$;
create or replace trigger stamp_chat_prefs before insert or update on chat_list_prefs
  for each row execute function stamp_chat_prefs();

-- Live changes and rooms -------------------------------------------------------------------------------------------

-- Thousands of messages may go with an account, and telling of each would hold everybody up: they are gone at the next look.
-- In this language a function keeps its plans from one row to the next.
create or replace function readers_of_message(_row messages) returns uuid[]
language plpgsql stable security definer set search_path = public as $$
begin
  if not exists (select from accounts where id = _row.user_id) then return null; end if;
  return array(
    select user_id from conversation_members
    where conversation_id = _row.conversation_id and _row.created_at > coalesce(cleared_at, '-infinity')
      and (_row.removed_at is null or user_id = _row.user_id)
  );
end $$;
create or replace function readers_of_circle_message(_row circle_messages) returns uuid[]
language plpgsql stable security definer set search_path = public as $$
begin
  if _row.user_id is not null and not exists (select from accounts where id = _row.user_id) then return null; end if;
  return array(
    select user_id from circle_members
    where circle_id = _row.circle_id and (
      user_id = _row.user_id or _row.removed_at is null and _row.created_at >= coalesce(history_from, '-infinity')
    )
  );
end $$;
create or replace function readers_of_reaction(_row message_emoji_reactions) returns uuid[]
language sql stable security definer set search_path = public as $$
  select readers_of_message(said) from messages said where id = _row.message_id
$$;
create or replace function readers_of_circle_reaction(_row circle_message_reactions) returns uuid[]
language sql stable security definer set search_path = public as $$
  select readers_of_circle_message(said) from circle_messages said where id = _row.message_id
$$;
/* A block hides from each of the two up to where the other has read. Whoever doesn't see the chat isn't told of it. */
create or replace function readers_of_conversation_member(_row conversation_members) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array_agg(m.user_id) from conversation_members m join conversations c on c.id = m.conversation_id
  where c.id = _row.conversation_id and (not m.is_hidden or c.last_message_at > coalesce(m.cleared_at, '-infinity'))
    and not blocked_between(m.user_id, _row.user_id)
$$;
select make_live('messages', 'readers_of_message');
select make_live('circle_messages', 'readers_of_circle_message');
select make_live('message_emoji_reactions', 'readers_of_reaction');
select make_live('circle_message_reactions', 'readers_of_circle_reaction');
select make_live('conversation_members', 'readers_of_conversation_member', 'last_read_at');

-- What staff took down or gave back within a day. Its readers are told of no change to a row that they may read no longer, so
-- they are told of this one, and their phones ask anew.
create table if not exists taken_down (
  item_id uuid primary key,
  circle_id uuid references circles on delete cascade,
  conversation_id uuid references conversations on delete cascade,
  -- Whoever wrote it notices nothing.
  author_id uuid references accounts on delete cascade,
  changed_at timestamptz not null default now()
);
create index if not exists taken_down_circle on taken_down (circle_id);
create index if not exists taken_down_conversation on taken_down (conversation_id);
create index if not exists taken_down_author on taken_down (author_id);
create index if not exists taken_down_old on taken_down (changed_at);
select shared_rows('taken_down', _read => '{item_id, circle_id, conversation_id, changed_at}');
create policy "others in the chat hear of it" on taken_down for select to authenticated
  using (author_id is distinct from (select auth.uid()) and (
    circle_id in (select private.my_circles()) or conversation_id in (select mine.id from private.my_talks_since() mine)
  ));
create or replace function readers_of_taken_down(_row taken_down) returns uuid[]
language sql stable security definer set search_path = public as $$
  select array_agg(user_id) from (
    select user_id from circle_members where circle_id = _row.circle_id
    union all select user_id from conversation_members where conversation_id = _row.conversation_id
  ) there where user_id is distinct from _row.author_id
$$;
select make_live('taken_down', 'readers_of_taken_down');

create or replace function tell_taken_down() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _row constant jsonb := to_jsonb(new);
begin
  insert into taken_down (item_id, circle_id, conversation_id, author_id)
  values (new.id, (_row ->> 'circle_id')::uuid, (_row ->> 'conversation_id')::uuid,
    coalesce(_row ->> 'user_id', _row ->> 'sender_id')::uuid)
  on conflict (item_id) do update set changed_at = now();
  return null;
end $$;
/* Tells of it for a table of what is said in chats. */
create or replace function private.tells_taken_down(_table regclass) returns void language plpgsql as $$
begin
  execute format('create or replace trigger tell_taken_down after update of removed_at on %s for each row
    when ((new.removed_at is null) <> (old.removed_at is null)) execute function tell_taken_down()', _table);
end $$;
select private.tells_taken_down('messages');
select private.tells_taken_down('circle_messages');

/*
 * An account takes its messages along, and phones that hold them ask for changes, of which a row that is gone is none. So each
 * chat has the moment. Whoever looks at one hears of it as of something taken down, once for all that went.
 */
create or replace function tell_thinned() returns trigger language plpgsql security definer set search_path = public as $$
begin
  execute format('with thinned as (
      update %1$I set thinned_at = now() where id in (select %2$I from gone where deleted_at is null) returning id
    )
    insert into taken_down (item_id, %2$I) select id, id from thinned
    on conflict (item_id) do update set changed_at = now()', tg_argv[0], tg_argv[1]);
  return null;
end $$;
create or replace trigger tell_thinned after delete on messages referencing old table as gone
  for each statement execute function tell_thinned('conversations', 'conversation_id');
create or replace trigger tell_thinned after delete on circle_messages referencing old table as gone
  for each statement execute function tell_thinned('circles', 'circle_id');

create or replace function due_taken_down() returns void language plpgsql security definer set search_path = public as $$
begin
  if not coalesce(private.is_time_for('told removals', '1 hour'), false) then return; end if;
  delete from taken_down where changed_at < now() - interval '1 day';
end $$;

/* The id that a text is, if it is one. */
create or replace function private.id_in(_text text) returns uuid language sql immutable as $$
  select case when _text ~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then _text::uuid end
$$;
grant execute on function private.id_in to authenticated;

/* Who may enter the room of a chat, in which people see each other typing: none of two when one blocks the other. */
create or replace function may_enter_direct_chat(_id text, _user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from conversation_members where (conversation_id, user_id) = (private.id_in(_id), _user))
    and not exists (
      select from conversation_members
      where conversation_id = private.id_in(_id) and user_id <> _user and blocked_between(user_id, _user)
    )
$$;
create or replace function may_enter_circle_chat(_id text, _user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from circle_members where (circle_id, user_id) = (private.id_in(_id), _user))
$$;
select guard_rooms('room:messages:', 'may_enter_direct_chat');
select guard_rooms('room:circle_messages:', 'may_enter_circle_chat');

-- Beginning and leading --------------------------------------------------------------------------------------------

/* Whether somebody has been writing lately: three days of the last two weeks. */
create or replace function private.writes_regularly(_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select count(*) >= 3 from journal_entries where user_id = _user and date > (now() - interval '14 days')::date and words > 0
$$;

/*
 * The caller's chat with somebody. A new one is for two who both write regularly; one that is there opens always. A block
 * closes it for both.
 */
create or replace function start_dm(_peer uuid) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _me constant uuid := auth.uid();
begin
  if _me is null then raise exception 'not signed in' using errcode = '42501'; end if;
  if _peer = _me then raise exception 'dm:self'; end if;
  perform private.hold_blocks(_me, _peer);
  if blocked_between(_me, _peer) then raise exception 'dm:blocked'; end if;
  if not exists (
    select from conversations where (first_id, second_id) = (least(_me, _peer), greatest(_me, _peer))
  ) then
    if not exists (select from accounts where id = _peer and not is_seed)
      or not private.writes_regularly(_me) or not private.writes_regularly(_peer)
    then
      raise exception 'dm:not_allowed';
    end if;
    perform refuse_restricted();
    perform refuse_when_off('feature.dms.enabled');
    -- Many came at once to do harm. Who talks already goes on.
    perform refuse_in_raid();
    perform private.count_today('new_chats', 30);
  end if;
  return private.open_chat(_me, _peer);
end $$;
grant execute on function start_dm to authenticated;

/*
 * Adds a channel to a circle, under the name that a typed text becomes. Sent again, because the answer got lost, it gives the
 * one that was made.
 */
create or replace function create_circle_channel(_circle uuid, _name text, _topic text default null) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _plain constant text := rtrim(left(trim(both '-' from regexp_replace(lower(left(_name, 1000)), '[^a-z0-9]+', '-', 'g')), 24), '-');
  _id uuid;
begin
  perform private.refuse_unless_leading(_circle);
  perform refuse_restricted();
  if coalesce(_plain, '') = '' then raise exception 'give the channel a name'; end if;
  select id into _id from circle_channels
  where (circle_id, name) = (_circle, _plain) and topic is not distinct from nullif(trim(_topic), '')
    and created_at > now() - interval '10 minutes' and archived_at is null and name <> 'general';
  if found then return _id; end if;
  if exists (select from circle_channels where (circle_id, name) = (_circle, _plain)) then
    raise exception 'already a channel';
  end if;
  perform private.count_today('channels', 50);
  insert into circle_channels (circle_id, name, topic, created_by, position)
  select _circle, _plain, nullif(trim(_topic), ''), auth.uid(), 1 + coalesce(max(position), 0) from circle_channels where circle_id = _circle
  returning id into _id;
  return _id;
end $$;
grant execute on function create_circle_channel to authenticated;

/* Keeps a message at the top of its channel for everybody, or takes it from there. */
create or replace function set_circle_message_pin(_message uuid, _pinned boolean) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(
    (select circle_id from circle_messages where id = _message), '{owner,admin}', 'only the circle owner or an admin');
  update circle_messages set pinned_at = case when _pinned then coalesce(pinned_at, now()) end
  where id = _message and deleted_at is null and removed_at is null;
  if not found then raise exception 'pin:gone'; end if;
end $$;
grant execute on function set_circle_message_pin to authenticated;
