-- What a person finds in their chats: what is new, the list of them, and each one as it opens.

-- Up to where somebody has read ------------------------------------------------------------------------------------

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

/* A mark as a phone names it, the time of the newest message that it holds, never lies ahead. */
create or replace function private.read_until(_told timestamptz) returns timestamptz language sql stable as $$
  select least(coalesce(_told, now()), now())
$$;

-- When somebody last opened a circle's chat.
create table if not exists circle_visits (
  circle_id uuid primary key references circles on delete cascade,
  visited_at timestamptz not null default now()
);
alter table circle_visits enable row level security;

/* The caller has read a channel, or the whole circle, up to a message of that time. Without one: up to now. */
create or replace function mark_circle_read(_circle uuid, _channel uuid default null, _until timestamptz default null)
returns void language plpgsql security definer set search_path = public as $$
declare
  _at timestamptz := private.read_until(_until);
begin
  if _circle not in (select private.my_circles()) then raise exception 'not a member' using errcode = '42501'; end if;
  insert into circle_channel_reads as r (channel_id, user_id, circle_id, last_read_at)
  select id, auth.uid(), circle_id, _at from circle_channels where circle_id = _circle and id = coalesce(_channel, id)
  on conflict (channel_id, user_id) do update set last_read_at = greatest(r.last_read_at, _at);
  if _channel is null then
    insert into circle_reads as r (circle_id, user_id, last_read_at) values (_circle, auth.uid(), _at)
    on conflict (circle_id, user_id) do update set last_read_at = greatest(r.last_read_at, _at);
  end if;
  insert into circle_visits as v (circle_id) values (_circle)
  on conflict (circle_id) do update set visited_at = now() where v.visited_at < now() - interval '1 hour';
end $$;
grant execute on function mark_circle_read to authenticated;

/* The same for a direct chat. The notice of it is read once nothing newer is there. */
create or replace function mark_conversation_read(c_id uuid, _until timestamptz default null) returns void
language plpgsql security definer set search_path = public as $$
declare
  _at timestamptz := private.read_until(_until);
begin
  -- Who has the chat open hears of each change of this row.
  update conversation_members set last_read_at = _at
  where (conversation_id, user_id) = (c_id, auth.uid()) and coalesce(last_read_at, '-infinity') < _at;
  update notifications set is_read = true, read_at = now()
  where (user_id, type, target_id) = (auth.uid(), 'message_received', c_id::text) and not is_read
    and not exists (select from private.unread_in_talks() talk where talk.conversation_id = c_id);
end $$;
grant execute on function mark_conversation_read to authenticated;

-- What is new ------------------------------------------------------------------------------------------------------

/* What the caller hid from themselves. */
create or replace function private.hidden_by_me(_scope text) returns setof uuid
language sql stable security definer set search_path = public as $$
  select message_id from message_hidden where (user_id, scope) = (auth.uid(), _scope)
$$;

/* Up to when the caller has read each channel that is still open. What was said before they may see it is never new to them. */
create or replace function private.my_cursors()
returns table (circle_id uuid, channel_id uuid, is_general boolean, read_at timestamptz)
language sql stable security definer set search_path = public as $$
  select c.circle_id, c.id, c.name = 'general', greatest(coalesce(r.last_read_at, m.last_read_at, m.joined_at), m.history_from)
  from circle_members m
  join circle_channels c on c.circle_id = m.circle_id and c.archived_at is null
  left join circle_channel_reads r on (r.channel_id, r.user_id) = (c.id, m.user_id)
  where m.user_id = auth.uid()
$$;

/*
 * What other members wrote after the caller last read, and whether it was meant for them: it names them, or answers them.
 * Of each circle the newest thousand: nobody is told of more than a hundred, and who was away for a year comes back quickly.
 */
create or replace function private.unread_in_circles(_circle uuid default null)
returns table (circle_id uuid, channel_id uuid, for_me boolean)
language sql stable security definer set search_path = public as $$
  with cursors as materialized (select * from private.my_cursors() c where c.circle_id = coalesce(_circle, c.circle_id))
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
  where me.id = auth.uid() and said.user_id <> me.id and said.deleted_at is null and said.removed_at is null
    and said.id not in (select private.hidden_by_me('circle'))
$$;

create or replace function circle_unread_summary() returns table (circle_id uuid, channel_id uuid, unread int, mentions int)
language sql stable security definer set search_path = public as $$
  select circle_id, channel_id, count(*)::int, (count(*) filter (where for_me))::int
  from private.unread_in_circles() group by circle_id, channel_id
$$;
grant execute on function circle_unread_summary to authenticated;

/* How many words of the other one the caller hasn't read, of each direct chat that has any. */
create or replace function private.unread_in_talks() returns table (conversation_id uuid, unread int)
language sql stable security definer set search_path = public as $$
  select m.conversation_id, said.count
  from conversation_members m
  cross join lateral (
    select count(*)::int from (
      select from messages s
      where s.conversation_id = m.conversation_id and s.created_at > greatest(m.last_read_at, m.cleared_at, '-infinity')
        and s.user_id <> m.user_id and s.deleted_at is null and s.removed_at is null
        and s.id not in (select private.hidden_by_me('dm'))
      limit 1000
    ) newest
  ) said
  where m.user_id = auth.uid() and said.count > 0
$$;

-- The list of chats ------------------------------------------------------------------------------------------------

/*
 * A row for each of the caller's chats: what it is called, its last message and how many they haven't read. A direct chat is
 * named as the caller calls it, else after whoever it is with. The host has no name here. A chat is out of the list until
 * something newer comes than when it was archived.
 */
create or replace function inbox_rows() returns table (
  id uuid, kind text, title text, peer_id uuid, username text, avatar_url text, avatar_mark text,
  last_body text, last_media_url text, last_message_at timestamptz, last_sender_id uuid, last_sender_name text, unread int,
  mentions int, muted_until timestamptz, pinned_at timestamptz, is_archived boolean, cleared_at timestamptz
) language sql stable security definer set search_path = public as $$
  with counts as (
    select circle_id, count(*)::int as unread, (count(*) filter (where for_me))::int as mentions
    from private.unread_in_circles() group by circle_id
  )
  select c.id, 'circle', c.name, null, null, null, null, said.content, said.media_url, said.created_at, said.user_id,
    coalesce(nullif(who.display_name, ''), who.username), coalesce(counts.unread, 0), coalesce(counts.mentions, 0),
    mute.muted_until, pref.pinned_at, pref.archived_at is not null and said.created_at > pref.archived_at is not true, null
  from circle_members m
  join circles c on c.id = m.circle_id
  left join circle_mutes mute on (mute.circle_id, mute.user_id) = (m.circle_id, m.user_id)
  left join chat_list_prefs pref on (pref.user_id, pref.kind, pref.target_id) = (m.user_id, 'circle', m.circle_id)
  left join lateral (
    select * from circle_messages s
    where s.circle_id = m.circle_id and s.deleted_at is null and s.created_at >= coalesce(m.history_from, '-infinity')
      and (s.removed_at is null or s.user_id = m.user_id) and s.id not in (select private.hidden_by_me('circle'))
    order by s.created_at desc limit 1
  ) said on true
  left join accounts who on who.id = said.user_id
  left join counts on counts.circle_id = m.circle_id
  where m.user_id = auth.uid()
  union all
  select mine.id, 'dm', coalesce(me.title, nullif(peer.display_name, ''), peer.username), peer.id, peer.username,
    peer.avatar_url, peer.avatar_mark, said.content, said.media_url, said.created_at, said.user_id,
    coalesce(nullif(who.display_name, ''), who.username), coalesce(talk.unread, 0), 0,
    null, pref.pinned_at, pref.archived_at is not null and said.created_at > pref.archived_at is not true, me.cleared_at
  from private.my_chats_since() mine
  join conversation_members me on (me.conversation_id, me.user_id) = (mine.id, auth.uid())
  left join chat_list_prefs pref on (pref.user_id, pref.kind, pref.target_id) = (me.user_id, 'dm', mine.id)
  left join conversation_members them on them.conversation_id = mine.id and them.user_id <> me.user_id
  left join accounts peer on peer.id = them.user_id
  left join lateral (
    select * from messages s
    where s.conversation_id = mine.id and s.deleted_at is null and s.created_at > mine.since
      and (s.removed_at is null or s.user_id = me.user_id) and s.id not in (select private.hidden_by_me('dm'))
    order by s.created_at desc limit 1
  ) said on true
  left join accounts who on who.id = said.user_id
  left join private.unread_in_talks() talk on talk.conversation_id = mine.id
$$;
grant execute on function inbox_rows to authenticated;

-- One chat as it opens ---------------------------------------------------------------------------------------------

/* A person as the app draws them. */
create or replace function private.person(_who accounts) returns jsonb language sql stable as $$
  select jsonb_build_object('id', _who.id, 'username', _who.username, 'display_name', _who.display_name,
    'avatar_url', _who.avatar_url, 'avatar_mark', _who.avatar_mark)
$$;

/*
 * All that a chat shows besides its messages, in one row. None: the caller isn't in it. `removed` names messages that staff
 * took down of late, and `thinned_at` says when others last went with their writer's account: a phone may hold them still.
 * Circles have `members` with their roles, `channels` with what is unread in each, and `pins`; a direct chat has its `peer`,
 * who is missing once their account is gone. `history_from`: a phone may hold older messages, which aren't for the caller
 * any more.
 */
create or replace function chat_opening(_kind text, _id uuid) returns table (
  title text, read_at timestamptz, hidden uuid[], removed uuid[], thinned_at timestamptz,
  peer jsonb, peer_read_at timestamptz, is_blocked boolean,
  role text, history_from timestamptz, muted_until timestamptz, members jsonb, channels jsonb, pins jsonb
) language sql stable security definer set search_path = public as $$
  select c.name, coalesce(me.last_read_at, me.joined_at), array(
      select s.id from circle_messages s where s.circle_id = c.id and s.id in (select private.hidden_by_me('circle'))
    ),
    array(
      select s.id from circle_messages s
      where s.circle_id = c.id and s.removed_at > now() - interval '90 days' and s.user_id is distinct from me.user_id
        and s.created_at >= coalesce(me.history_from, '-infinity')
    ),
    c.thinned_at, null::jsonb, null::timestamptz, false,
    me.role, me.history_from,
    (select muted_until from circle_mutes mute where (mute.circle_id, mute.user_id) = (c.id, me.user_id)),
    (
      select jsonb_agg(private.person(a) || jsonb_build_object('role', m.role) order by m.joined_at, a.id)
      from circle_members m join accounts a on a.id = m.user_id where m.circle_id = c.id
    ),
    (
      select jsonb_agg(jsonb_build_object(
        'id', ch.id, 'name', ch.name, 'topic', ch.topic, 'position', ch.position, 'read_at', cursor.read_at,
        'unread', coalesce(new.unread, 0), 'mentions', coalesce(new.mentions, 0)
      ) order by ch.name <> 'general', ch.position, ch.name)
      from circle_channels ch
      join private.my_cursors() cursor on cursor.channel_id = ch.id
      left join (
        select coalesce(u.channel_id, general.id) as channel_id, count(*) as unread, count(*) filter (where for_me) as mentions
        from private.unread_in_circles(c.id) u
        left join circle_channels general on (general.circle_id, general.name) = (c.id, 'general')
        group by 1
      ) new on new.channel_id = ch.id
      where ch.circle_id = c.id
    ),
    (
      select jsonb_agg(to_jsonb(pin) order by pin.pinned_at desc) from (
        select s.id, s.channel_id, s.user_id, s.content, s.media_url, s.created_at, s.pinned_at,
          -- Whoever has left isn't among the members.
          (select private.person(a) from accounts a where a.id = s.user_id) as author
        from circle_messages s
        where s.circle_id = c.id and s.pinned_at is not null and s.deleted_at is null
          and (s.removed_at is null or s.user_id = me.user_id) and s.created_at >= coalesce(me.history_from, '-infinity')
        order by s.pinned_at desc limit 200
      ) pin
    )
  from circle_members me join circles c on c.id = me.circle_id
  where _kind = 'circle' and (me.circle_id, me.user_id) = (_id, auth.uid())
  union all
  select coalesce(me.title, nullif(who.display_name, ''), who.username),
    greatest(me.last_read_at, me.cleared_at), array(
      select s.id from messages s where s.conversation_id = _id and s.id in (select private.hidden_by_me('dm'))
    ),
    array(
      select s.id from messages s
      where s.conversation_id = _id and s.removed_at > now() - interval '90 days' and s.user_id <> me.user_id
    ),
    (select talk.thinned_at from conversations talk where talk.id = _id), case when who.id is not null then private.person(who) end,
    -- Neither of two learns it while one blocks the other.
    case when not blocked_between(me.user_id, who.id) then them.last_read_at end,
    exists (select from blocks where (blocker_id, blocked_id) = (me.user_id, who.id)),
    null, me.cleared_at, null, null, null, null
  from conversation_members me
  left join conversation_members them on them.conversation_id = me.conversation_id and them.user_id <> me.user_id
  left join accounts who on who.id = them.user_id
  where _kind = 'dm' and (me.conversation_id, me.user_id) = (_id, auth.uid())
    -- Who was only thought of doesn't learn of it.
    and (me.cleared_at is not null or _id in (select mine.id from private.my_chats_since() mine))
$$;
grant execute on function chat_opening to authenticated;

-- Kept on one's own day --------------------------------------------------------------------------------------------

-- Words of a circle that somebody kept on a day of theirs, as they were then.
create table if not exists saved_items (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references accounts on delete cascade,
  -- They go with the account of whoever wrote them.
  message_id uuid not null references circle_messages on delete cascade,
  circle_id uuid not null references circles on delete cascade,
  channel_id uuid,
  circle_name text not null,
  -- Empty: the circle's host.
  author_name text,
  snapshot text not null,
  local_date day not null,
  created_at timestamptz not null default now(),
  unique (user_id, local_date, message_id)
);
create index if not exists saved_items_message on saved_items (message_id);
create index if not exists saved_items_circle on saved_items (circle_id);
select own_rows('saved_items', _read_only => true);
/* Whether staff took a circle's message from the caller. */
create or replace function private.is_taken_from_me(_message uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from circle_messages where id = _message and removed_at is not null and user_id is distinct from auth.uid()
  )
$$;
grant execute on function private.is_taken_from_me to authenticated;
create policy "what staff took down isn't kept on a day either" on saved_items as restrictive for select to authenticated
  using (not private.is_taken_from_me(message_id));

/* Keeps a circle's message on a day of the caller's. Sent again, it is there already. */
create or replace function save_to_day(_message uuid, _local_date day) returns void
language plpgsql security definer set search_path = public as $$
begin
  insert into saved_items (user_id, message_id, circle_id, channel_id, circle_name, author_name, snapshot, local_date)
  select auth.uid(), s.id, c.id, s.channel_id, c.name, coalesce(nullif(a.display_name, ''), a.username),
    coalesce(nullif(trim(s.content), ''), case
      when s.media_url like 'gif:%' then 'GIF'
      when s.media_url like 'sticker:%' then 'Sticker'
      when s.media_url ~* '\.(m4a|mp3|wav|aac|caf|webm)$' then '🎤 Voice note'
      when s.media_url ~* '\.(jpe?g|png|webp|gif|heic|heif)$' then '📷 Photo'
      else '📎 File'
    end), _local_date
  from circle_messages s
  join private.my_circles_since() mine on mine.id = s.circle_id
  join circles c on c.id = s.circle_id
  left join accounts a on a.id = s.user_id
  where s.id = _message and s.deleted_at is null and (s.removed_at is null or s.user_id = auth.uid())
    and (s.created_at >= mine.since or s.user_id = auth.uid())
  on conflict (user_id, local_date, message_id) do update set snapshot = excluded.snapshot;
  if not found then raise exception 'save:not_found'; end if;
end $$;
grant execute on function save_to_day to authenticated;

create or replace function my_saved_items(_date day) returns table (
  id uuid, message_id uuid, circle_id uuid, circle_name text, author_name text, snapshot text, created_at timestamptz,
  channel_id uuid
) language sql stable security definer set search_path = public as $$
  select id, message_id, circle_id, circle_name, author_name, snapshot, created_at, channel_id
  from saved_items where (user_id, local_date) = (auth.uid(), _date) and not private.is_taken_from_me(message_id)
  order by created_at
$$;
grant execute on function my_saved_items to authenticated;
