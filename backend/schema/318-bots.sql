-- Bots: programs that their makers run on servers of their own. A person opens a chat with one and writes to it; the bot answers
-- through `bot_api()` below. It knows a person by their chat and display name: an account's id or username would lead its maker
-- to their profile and pages.

create table if not exists bots (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null references accounts on delete cascade,
  username text not null unique check (username ~ '^[a-z][a-z0-9_]{1,26}bot$'),
  name text not null check (char_length(name) between 1 and 40),
  description text check (char_length(description) <= 300),
  -- What it can do, for its "/" menu: [{command, description}].
  commands jsonb not null default '[]',
  -- How its token begins. The rest is known to its maker alone.
  token_prefix text not null check (char_length(token_prefix) <= 12),
  webhook_url text,
  webhook_paused_at timestamptz,
  status text not null default 'active' check (status in ('active', 'paused', 'revoked', 'stopped')),
  stopped_reason text check (char_length(stopped_reason) <= 300),
  -- Its place in the directory: asked for, given by the operator, or turned down with a note.
  listed_requested_at timestamptz,
  listed_category text check (listed_category in ('habits', 'health', 'faith', 'study', 'books', 'money', 'tools', 'fun')),
  listed_at timestamptz,
  listing_note text check (char_length(listing_note) <= 300),
  created_at timestamptz not null default now()
);
create index if not exists bots_owner on bots (owner_id);
select own_rows('bots', _owner => 'owner_id', _read_only => true);

/*
 * What only the server knows of a bot. Whatever writes to a bot's chats holds this row first, with `private.hold_bot()`, so that
 * all of it happens one after another: no update is given a number below one that its program has read already.
 */
create table if not exists bot_keys (
  bot_id uuid primary key references bots on delete cascade,
  -- Empty: its maker revoked it.
  token_hash bytea unique,
  last_update bigint not null default 0,
  -- Calls within a second, and what was sent within a day.
  second_at timestamptz not null default now(),
  second_calls int not null default 0,
  day_at timestamptz not null default now(),
  day_messages int not null default 0,
  day_bytes bigint not null default 0
);
alter table bot_keys enable row level security;

-- Who has opened which bot.
create table if not exists bot_chats (
  chat_id uuid primary key default gen_random_uuid(),
  bot_id uuid not null references bots on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  muted boolean not null default false,
  blocked_at timestamptz,
  read_at timestamptz not null default now(),
  -- What the bot is busy with, and until when that is shown.
  action text check (char_length(action) <= 40),
  action_until timestamptz,
  -- What the person did here within a minute.
  minute_at timestamptz not null default now(),
  minute_acts int not null default 0,
  created_at timestamptz not null default now(),
  unique (bot_id, user_id),
  unique (chat_id, user_id)
);
create index if not exists bot_chats_user on bot_chats (user_id);
select own_rows('bot_chats', _read_only => true);

create or replace function private.bots_of_my_chats() returns setof uuid
language sql stable security definer set search_path = public as $$
  select bot_id from bot_chats where user_id = auth.uid()
$$;
grant execute on function private.bots_of_my_chats to authenticated;
/* Whom the caller has a chat with, for the copy of their data. Of others' bots the table itself shows nothing. */
create or replace view my_bots_met with (security_barrier) as
  select id, username, name from bots where id in (select private.bots_of_my_chats());
grant select on my_bots_met to authenticated;

create table if not exists bot_messages (
  id uuid primary key default gen_random_uuid(),
  chat_id uuid not null,
  user_id uuid not null references accounts on delete cascade,
  from_bot boolean not null,
  body text not null default '' check (char_length(body) <= 4096),
  -- Rows of {text, data}, quick replies and a file, as the app draws them.
  buttons jsonb,
  reply_keyboard jsonb,
  media jsonb,
  reply_to uuid,
  edited_at timestamptz,
  -- It stays in the chat as a deleted one, without what it said.
  deleted_at timestamptz,
  changed_at timestamptz not null default clock_timestamp(),
  created_at timestamptz not null default clock_timestamp(),
  foreign key (chat_id, user_id) references bot_chats (chat_id, user_id) on delete cascade
);
create index if not exists bot_messages_newest on bot_messages (chat_id, created_at);
create index if not exists bot_messages_changes on bot_messages (chat_id, changed_at);
create index if not exists bot_messages_user on bot_messages (user_id);
select own_rows('bot_messages', _read_only => true);

-- Taps on a bot's buttons, and its answers to them. They hang on the chat, as what follows does: a link to each message would be
-- looked up for every one of them when a bot that wrote for years is deleted, and take too long.
create table if not exists bot_presses (
  id uuid primary key default gen_random_uuid(),
  chat_id uuid not null references bot_chats on delete cascade,
  message_id uuid not null,
  data text not null,
  answered_at timestamptz,
  text text,
  show_alert boolean not null default false,
  -- The phone was given the answer.
  told_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists bot_presses_chat on bot_presses (chat_id, created_at);
create index if not exists bot_presses_old on bot_presses (created_at);
alter table bot_presses enable row level security;

-- What a bot's program hasn't read yet.
create table if not exists bot_updates (
  bot_id uuid not null references bots on delete cascade,
  update_id bigint not null,
  kind text not null check (kind in ('message', 'edited_message', 'callback_query')),
  chat_id uuid not null references bot_chats on delete cascade,
  message_id uuid not null,
  press_id uuid references bot_presses on delete cascade,
  created_at timestamptz not null default now(),
  primary key (bot_id, update_id)
);
create index if not exists bot_updates_chat on bot_updates (chat_id);
create index if not exists bot_updates_press on bot_updates (press_id);
create index if not exists bot_updates_old on bot_updates (created_at);
alter table bot_updates enable row level security;

/* The phone asks for what changed since it last looked. */
create or replace function stamp_bot_message() returns trigger language plpgsql as $$
begin
  new.changed_at := greatest(clock_timestamp(), old.changed_at + interval '1 microsecond');
  return new;
end $$;
create or replace trigger stamp_bot_message before update on bot_messages for each row execute function stamp_bot_message();

-- Files -------------------------------------------------------------------------------------------------------------

-- They lie in the folder of whoever reads them, "<user>/<chat>/…", and go with their account. Only bots put them there.
select make_bucket(
  'bot-media', false, 10 * 1024 * 1024, '{image/jpeg,image/png,image/webp,image/gif,application/pdf}', _own_folder => false
);
create policy "files that bots sent to oneself" on storage.objects for select to authenticated
  using (bucket_id = 'bot-media' and starts_with(name, (select auth.uid()) || '/'));

create or replace function drop_bot_file() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.mean_to_delete_files();
  delete from storage.objects
  where bucket_id = 'bot-media' and name = old.media ->> 'path' and not private.is_held(bucket_id, name);
  return null;
end $$;
create or replace trigger drop_taken_back_bot_file after update of media on bot_messages
  for each row when (old.media is not null and new.media is null) execute function drop_bot_file();

-- Files of chats that are gone. They follow in pieces: a bot may have sent a hundred thousand.
create table if not exists bot_files_left (path text primary key);
alter table bot_files_left enable row level security;

create or replace function leave_bot_files() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into bot_files_left select media ->> 'path' from gone where media is not null on conflict do nothing;
  return null;
end $$;
create or replace trigger leave_bot_files after delete on bot_messages
  referencing old table as gone for each statement execute function leave_bot_files();

create or replace function due_bot_files() returns void language sql security definer set search_path = public as $$
  with left_over as (
    delete from bot_files_left where path in (select path from bot_files_left limit 2000) returning path
  )
  delete from storage.objects
  where bucket_id = 'bot-media' and name in (select path from left_over) and not private.is_held(bucket_id, name)
$$;

-- Who reaches whom --------------------------------------------------------------------------------------------------

/*
 * Lets everything about a bot happen one after another. Its own row comes first, as it does where the bot is deleted: who takes
 * the two crosswise waits for ever.
 */
create or replace function private.hold_bot(_bot uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform from bots where id = _bot for key share;
  perform from bot_keys where bot_id = _bot for update;
end $$;

/* Whether a bot may write and be written to: its maker lets it, and may reach others themselves. */
create or replace function private.bot_works(_bot bots) returns boolean
language sql stable security definer set search_path = public as $$
  select _bot.status = 'active' and not is_restricted(_bot.owner_id)
$$;

/* Who blocks a person blocks their bots too. Unblocking a bot is a step of its own, in its chat. */
create or replace function block_bots_too() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update bot_chats c set blocked_at = now() from bots b
  where b.id = c.bot_id and b.owner_id = new.blocked_id and c.user_id = new.blocker_id and c.blocked_at is null;
  return null;
end $$;
create or replace trigger block_bots_too after insert on blocks for each row execute function block_bots_too();

/* One of the caller's chats, held until all of a procedure is done. */
create or replace function private.hold_bot_chat(_chat uuid) returns bot_chats
language plpgsql security definer set search_path = public as $$
declare
  _found bot_chats;
begin
  perform from accounts where id = auth.uid() for key share;
  perform private.hold_blocks(auth.uid(), owner_id), private.hold_bot(b.id) from bot_chats c join bots b on b.id = bot_id
  where (c.chat_id, c.user_id) = (_chat, auth.uid());
  select * into _found from bot_chats where (chat_id, user_id) = (_chat, auth.uid()) for update;
  if not found then raise exception 'bot:not_found'; end if;
  return _found;
end $$;

/*
 * Refuses what a person would send to a bot that doesn't take it, and more than 30 things a minute. Whom its maker blocks still
 * writes to it: a chat that fell silent at that moment would tell the maker whose it is.
 */
create or replace function private.refuse_to_bot(_chat bot_chats) returns void
language plpgsql security definer set search_path = public as $$
declare
  _bot bots;
  _acts int;
begin
  if _chat.blocked_at is not null then raise exception 'bot:blocked'; end if;
  select * into _bot from bots where id = _chat.bot_id;
  if not private.bot_works(_bot) then raise exception 'bot:unavailable'; end if;
  update bot_chats set
    minute_acts = case when minute_at > now() - interval '1 minute' then minute_acts + 1 else 1 end,
    minute_at = case when minute_at > now() - interval '1 minute' then minute_at else now() end
  where chat_id = _chat.chat_id returning minute_acts into _acts;
  if _acts > 30 then raise exception 'bot:slow_down'; end if;
  perform private.count_today('to_bots', 3000);
end $$;

/* Tells a bot's program of something, with the next number. */
create or replace function private.tell_bot(_chat bot_chats, _kind text, _message uuid, _press uuid default null) returns void
language sql security definer set search_path = public as $$
  with next as (update bot_keys set last_update = last_update + 1 where bot_id = _chat.bot_id returning last_update)
  insert into bot_updates (bot_id, update_id, kind, chat_id, message_id, press_id)
  select _chat.bot_id, last_update, _kind, _chat.chat_id, _message, _press from next;
  -- Whoever waits for it is woken after the commit.
  select pg_notify('bot_updates', _chat.bot_id::text)
$$;

/*
 * A bot is reported with its maker, and named in the details. Staff then read what it wrote last to whoever reported it, also
 * where it takes that back. A report is never refused because of this.
 */
create or replace function keep_said_by_bot() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _said text;
begin
  select string_agg(line, E'\n' order by at) into _said from (
    select '@' || b.username || ': ' || case when m.body <> '' then m.body else coalesce(m.media ->> 'name', 'Photo') end as line,
      m.created_at as at
    from bots b join bot_chats c on (c.bot_id, c.user_id) = (b.id, new.reporter_id) join bot_messages m on m.chat_id = c.chat_id
    where b.owner_id = private.id_in(new.target_id) and 'About @' || b.username = any (string_to_array(new.details, E'\n'))
      and m.from_bot and m.deleted_at is null
    order by m.created_at desc limit 20
  ) newest;
  update reported_items set words = left(concat_ws(E'\n\n', words, _said), 100000)
  where (target_type, target_id) = (new.target_type, new.target_id) and position(_said in coalesce(words, '')) = 0;
  return null;
exception when others then
  raise warning 'what a reported bot said was not kept: %', sqlerrm;
  return null;
end $$;
create or replace trigger keep_said_by_bot after insert or update of details on reports
  for each row when (new.target_type = 'user' and new.details like '%About @%') execute function keep_said_by_bot();

-- What people do in a bot's chat ------------------------------------------------------------------------------------

/* The caller's bot chats, the one with the newest message first. */
create or replace function my_bot_chats() returns table (
  chat_id uuid, bot_id uuid, username text, name text, owner_name text, muted boolean, blocked boolean, last_body text,
  last_from_bot boolean, last_at timestamptz, unread boolean
) language sql stable security definer set search_path = public as $$
  select c.chat_id, b.id, b.username, b.name, coalesce(nullif(o.display_name, ''), o.username), c.muted,
    c.blocked_at is not null,
    case
      when last.deleted_at is not null then 'Message deleted'
      when last.body <> '' then last.body
      when last.media ->> 'kind' = 'photo' then 'Photo'
      when last.media is not null then coalesce(last.media ->> 'name', 'File')
    end,
    last.from_bot, last.created_at,
    -- The newest one alone: asking whether any is there reads them all.
    coalesce((
      select m.created_at from bot_messages m where m.chat_id = c.chat_id and m.from_bot and m.deleted_at is null
      order by m.created_at desc limit 1
    ) > c.read_at, false)
  from bot_chats c
  join bots b on b.id = c.bot_id
  join accounts o on o.id = b.owner_id
  left join lateral (select * from bot_messages m where m.chat_id = c.chat_id order by m.created_at desc limit 1) last on true
  where c.user_id = auth.uid()
  order by coalesce(last.created_at, c.created_at) desc, c.chat_id
$$;
grant execute on function my_bot_chats to authenticated;

/* What anybody can see of a bot. Across a block, whoever has a chat with it already. */
create or replace function bot_profile(_username text) returns table (
  bot_id uuid, username text, name text, description text, owner_id uuid, owner_name text, commands jsonb
) language sql stable security definer set search_path = public as $$
  select b.id, b.username, b.name, b.description, b.owner_id, coalesce(nullif(o.display_name, ''), o.username), b.commands
  from bots b join accounts o on o.id = b.owner_id
  where b.username = lower(trim(_username)) and auth.uid() is not null and (
    b.owner_id not in (select private.out_of_reach())
    or exists (select from bot_chats c where (c.bot_id, c.user_id) = (b.id, auth.uid()))
  )
$$;
grant execute on function bot_profile to authenticated;

/* The caller's chat with a bot. From then on it may write to them. */
create or replace function bot_open_chat(_username text) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _me constant uuid := auth.uid();
  _bot bots;
  _chat uuid;
begin
  if _me is null then raise exception 'not signed in' using errcode = '42501'; end if;
  select * into _bot from bots where username = lower(trim(_username));
  if not found then raise exception 'bot:not_found'; end if;
  perform private.hold_blocks(_me, _bot.owner_id);
  select chat_id into _chat from bot_chats where (bot_id, user_id) = (_bot.id, _me);
  if found then return _chat; end if;
  if blocked_between(_me, _bot.owner_id) then raise exception 'bot:not_found'; end if;
  if not private.bot_works(_bot) then raise exception 'bot:unavailable'; end if;
  perform private.count_today('bot_chats', 50);
  insert into bot_chats (bot_id, user_id) values (_bot.id, _me) returning chat_id into _chat;
  return _chat;
end $$;
grant execute on function bot_open_chat to authenticated;

/* Changes one of the caller's own messages, for 48 hours. */
create or replace function bot_edit_mine(_message uuid, _body text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _chat bot_chats;
  _said bot_messages;
  _words constant text := trim(_body, E' \t\r\n');
begin
  _chat := private.hold_bot_chat((select chat_id from bot_messages where (id, user_id) = (_message, auth.uid())));
  select * into _said from bot_messages where id = _message;
  if _said.body = _words and not _said.from_bot then return; end if;
  if _said.from_bot or _said.deleted_at is not null or _said.media is not null
    or _said.created_at < now() - interval '48 hours'
  then
    raise exception 'bot:not_editable';
  end if;
  if coalesce(char_length(_words), 0) not between 1 and 4096 then raise exception 'bot:bad_text'; end if;
  perform refuse_restricted();
  perform private.refuse_to_bot(_chat);
  update bot_messages set body = _words, edited_at = now() where id = _message;
  perform private.tell_bot(_chat, 'edited_message', _message);
end $$;
grant execute on function bot_edit_mine to authenticated;

/*
 * Writes to a bot. Sent again with the same `_id`, because the answer got lost, it is the same message, with the newest words.
 */
create or replace function bot_send(_chat uuid, _body text, _reply_to uuid default null, _id uuid default null) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _in bot_chats;
  _said uuid;
  _words constant text := trim(_body, E' \t\r\n');
begin
  _in := private.hold_bot_chat(_chat);
  if coalesce(char_length(_words), 0) not between 1 and 4096 then raise exception 'bot:bad_text'; end if;
  if exists (select from bot_messages where (id, chat_id, from_bot) = (_id, _chat, false)) then
    perform bot_edit_mine(_id, _words);
    return _id;
  end if;
  perform refuse_restricted();
  perform private.refuse_to_bot(_in);
  insert into bot_messages (id, chat_id, user_id, from_bot, body, reply_to)
  values (coalesce(_id, gen_random_uuid()), _chat, _in.user_id, false, _words,
    (select id from bot_messages where (id, chat_id) = (_reply_to, _chat)))
  returning id into _said;
  perform private.tell_bot(_in, 'message', _said);
  return _said;
end $$;
grant execute on function bot_send to authenticated;

/*
 * Taps a button under one of a bot's messages. A second tap before the bot could answer is the same one, and so is one that is
 * sent again with the same `_id`, because the answer got lost.
 */
create or replace function bot_press(_message uuid, _data text, _id uuid default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  _chat bot_chats;
  _press uuid;
begin
  _chat := private.hold_bot_chat((select chat_id from bot_messages where (id, user_id) = (_message, auth.uid())));
  if exists (select from bot_presses where (id, chat_id) = (_id, _chat.chat_id)) then return; end if;
  if not exists (
    select from bot_messages m, jsonb_array_elements(m.buttons) line, jsonb_array_elements(line) button
    where m.id = _message and m.from_bot and m.deleted_at is null and button ->> 'data' = _data
  ) then
    raise exception 'bot:bad_button';
  end if;
  if exists (
    select from bot_presses
    where (chat_id, message_id, data) = (_chat.chat_id, _message, _data) and answered_at is null
      and created_at > now() - interval '5 seconds'
  ) then
    return;
  end if;
  perform private.refuse_to_bot(_chat);
  insert into bot_presses (id, chat_id, message_id, data) values (coalesce(_id, gen_random_uuid()), _chat.chat_id, _message, _data)
  returning id into _press;
  perform private.tell_bot(_chat, 'callback_query', _message, _press);
end $$;
grant execute on function bot_press to authenticated;

/*
 * Mutes or blocks a chat, and notes that it was read: up to a message of that time, or else up to now. What is left out stays.
 */
create or replace function bot_chat_set(
  _chat uuid, _muted boolean default null, _blocked boolean default null, _read boolean default false,
  _until timestamptz default null
) returns void language plpgsql security definer set search_path = public as $$
begin
  update bot_chats set
    muted = coalesce(_muted, muted),
    blocked_at = case when _blocked is null then blocked_at when _blocked then coalesce(blocked_at, now()) end,
    read_at = case when _read then greatest(read_at, private.read_until(_until)) else read_at end
  where (chat_id, user_id) = (_chat, auth.uid());
  if not found then raise exception 'bot:not_found'; end if;
end $$;
grant execute on function bot_chat_set to authenticated;

/* What the bot is busy with, and its answers to taps: each is given once, and not when everybody has forgotten the tap. */
create or replace function bot_chat_live(_chat uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _action text;
  _answers jsonb;
begin
  select case when action_until > now() then action end into _action
  from bot_chats where (chat_id, user_id) = (_chat, auth.uid());
  if not found then return null; end if;
  with told as (
    update bot_presses set told_at = now()
    where chat_id = _chat and told_at is null and answered_at > now() - interval '10 minutes'
      and created_at > now() - interval '1 hour'
    returning *
  )
  select jsonb_agg(
    jsonb_build_object('message_id', message_id, 'data', data, 'text', text, 'show_alert', show_alert) order by answered_at
  ) into _answers from told;
  return jsonb_build_object('typing', _action, 'answers', coalesce(_answers, '[]'));
end $$;
grant execute on function bot_chat_live to authenticated;

-- What makers do ----------------------------------------------------------------------------------------------------

create or replace function private.token_hash(_token text) returns bytea language sql immutable as $$
  select sha256(convert_to(_token, 'UTF8'))
$$;

/* One of the caller's bots, held until all of a procedure is done. Nobody changes one that the service has stopped. */
create or replace function private.hold_my_bot(_bot uuid) returns bots
language plpgsql security definer set search_path = public as $$
declare
  _found bots;
begin
  if not exists (select from bots where (id, owner_id) = (_bot, auth.uid())) then raise exception 'bot:not_yours'; end if;
  select * into _found from bots where id = _bot for update;
  if not found then raise exception 'bot:not_yours'; end if;
  perform private.hold_bot(_bot);
  if _found.status = 'stopped' then raise exception 'bot:stopped'; end if;
  return _found;
end $$;

/* Gives a bot another token and ends the one before, at once. A revoked bot works again with it. */
create or replace function bot_new_token(_bot uuid) returns text
language plpgsql security definer set search_path = public as $$
declare
  _token constant text := 'wb_' || replace(gen_random_uuid()::text || gen_random_uuid()::text, '-', '');
begin
  perform private.hold_my_bot(_bot);
  update bot_keys set token_hash = private.token_hash(_token) where bot_id = _bot;
  update bots set token_prefix = left(_token, 9), status = case status when 'revoked' then 'active' else status end
  where id = _bot;
  -- A program that waits with the old one hears that it ended.
  perform pg_notify('bot_updates', _bot::text);
  return _token;
end $$;
grant execute on function bot_new_token to authenticated;

/*
 * Makes a bot with its first token. Sent again with the same `_id`, because the answer got lost, it is the same bot with the
 * newest words and a new token.
 */
create or replace function create_bot(_username text, _name text, _description text default null, _id uuid default null)
returns table (bot_id uuid, token text) language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
declare
  _me constant uuid := auth.uid();
  _handle constant text := lower(trim(_username));
  _bot uuid;
begin
  if _me is null then raise exception 'not signed in' using errcode = '42501'; end if;
  perform refuse_restricted();
  perform refuse_without_terms();
  if _handle ~ '^[a-z][a-z0-9_]{1,26}bot$' is not true then raise exception 'bot:bad_username'; end if;
  if coalesce(_name, '') !~ '\S' or char_length(trim(_name)) > 40 then raise exception 'bot:bad_name'; end if;
  if char_length(trim(_description)) > 300 then raise exception 'bot:bad_description'; end if;
  perform private.take_turns('bots', _me);
  select id into _bot from bots where (id, owner_id, username) = (_id, _me, _handle);
  if not found then
    if (select count(*) from bots where owner_id = _me) >= 5 then raise exception 'bot:too_many'; end if;
    if exists (select from bots where username = _handle) then raise exception 'bot:username_taken'; end if;
    perform private.count_today('bots', 10);
    -- Whoever gave it another name since has a second bot.
    if exists (select from bots where id = _id) then _id := null; end if;
    begin
      insert into bots (id, owner_id, username, name, description, token_prefix)
      values (coalesce(_id, gen_random_uuid()), _me, _handle, trim(_name), nullif(trim(_description), ''), '')
      returning id into _bot;
    exception when unique_violation then
      raise exception 'bot:username_taken';
    end;
    insert into bot_keys (bot_id) values (_bot);
  else
    -- What the operator looks at, or has listed, changes only through `bot_request_listing`.
    update bots set name = trim(_name), description = nullif(trim(_description), '')
    where id = _bot and coalesce(listed_requested_at, listed_at) is null;
  end if;
  return query select _bot, bot_new_token(_bot);
end $$;
grant execute on function create_bot to authenticated;

/* Pauses a bot, lets it go on, or revokes its token. Only a new token brings back a revoked one. */
create or replace function bot_set_status(_bot uuid, _status text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _was constant text := (private.hold_my_bot(_bot)).status;
begin
  if _status in ('active', 'paused', 'revoked') is not true then raise exception 'bot:bad_status'; end if;
  if _was = 'revoked' and _status <> 'revoked' then raise exception 'bot:revoked'; end if;
  update bots set status = _status where id = _bot;
  if _status = 'revoked' then update bot_keys set token_hash = null where bot_id = _bot; end if;
  perform pg_notify('bot_updates', _bot::text);
end $$;
grant execute on function bot_set_status to authenticated;

/* Deletes a bot and every chat with it. One that is gone already is no mistake. */
create or replace function bot_delete(_bot uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  if not exists (select from bots where id = _bot) then return; end if;
  perform private.hold_my_bot(_bot);
  delete from bots where id = _bot;
  perform pg_notify('bot_updates', _bot::text);
end $$;
grant execute on function bot_delete to authenticated;

-- The directory -----------------------------------------------------------------------------------------------------

/* Bots that the operator has looked at and that work, A to Z. */
create or replace function bot_directory(_category text default null) returns table (
  username text, name text, description text, owner_name text, category text
) language sql stable security definer set search_path = public as $$
  select b.username, b.name, b.description, coalesce(nullif(o.display_name, ''), o.username), b.listed_category
  from bots b join accounts o on o.id = b.owner_id
  where b.listed_at is not null and private.bot_works(b) and (_category is null or b.listed_category = _category)
    and auth.uid() is not null and b.owner_id not in (select private.out_of_reach())
  order by b.name collate "und-x-icu", b.username
$$;
grant execute on function bot_directory to authenticated;

/*
 * Asks the operator to list a bot. One that is listed leaves the directory until they have seen what changed; where nothing
 * did, it stays.
 */
create or replace function bot_request_listing(_bot uuid, _category text, _description text) returns text
language plpgsql security definer set search_path = public as $$
declare
  _words constant text := trim(_description);
  _old constant bots := private.hold_my_bot(_bot);
begin
  perform refuse_restricted();
  perform refuse_without_terms();
  if _category in ('habits', 'health', 'faith', 'study', 'books', 'money', 'tools', 'fun') is not true then
    raise exception 'bot:bad_category';
  end if;
  if coalesce(_words, '') !~ '\S' then raise exception 'bot:needs_description'; end if;
  if char_length(_words) > 300 then raise exception 'bot:bad_description'; end if;
  if _old.listed_at is not null and (_old.listed_category, _old.description) = (_category, _words) then return 'listed'; end if;
  update bots set description = _words, listed_category = _category, listed_requested_at = now(), listed_at = null,
    listing_note = null
  where id = _bot;
  return 'waiting';
end $$;
grant execute on function bot_request_listing to authenticated;

/* Takes a bot off the directory, or its request back. */
create or replace function bot_withdraw_listing(_bot uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_my_bot(_bot);
  update bots set listed_requested_at = null, listed_at = null, listing_note = null where id = _bot;
end $$;
grant execute on function bot_withdraw_listing to authenticated;

-- After some time ---------------------------------------------------------------------------------------------------

/* A program that was off for longer than a day has missed what came before. */
create or replace function due_bot_updates() returns void language plpgsql security definer set search_path = public as $$
begin
  if not coalesce(private.is_time_for('old bot updates', '1 hour'), false) then return; end if;
  delete from bot_updates where created_at < now() - interval '1 day';
  delete from bot_presses where created_at < now() - interval '1 day';
end $$;
