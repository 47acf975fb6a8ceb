-- The files of chats, photos for one look, what was taken back, and what staff do with a message.

/* Files that no message shows any more, or only to those who open them: closed also to whoever sent them. */
create or replace function private.is_closed_file(_path text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from messages where media_url = _path and view_once
    union all select from circle_messages where media_url = _path and view_once
  ) or exists (select from taken_back_words where media_url = _path) and not exists (
    select from messages where media_url = _path union all select from circle_messages where media_url = _path
  )
$$;
grant execute on function private.is_closed_file to authenticated;

-- Photos for one look ----------------------------------------------------------------------------------------------

-- Who has opened which.
create table if not exists view_once_looks (
  message_id uuid not null,
  user_id uuid not null references accounts on delete cascade,
  opened_at timestamptz not null default now(),
  primary key (message_id, user_id)
);
create index if not exists view_once_looks_user on view_once_looks (user_id, opened_at);
alter table view_once_looks enable row level security;

/* The photos that the caller has opened just now. */
create or replace function private.photos_in_sight() returns setof text
language sql stable security definer set search_path = public as $$
  select said.media_url
  from view_once_looks look
  join (
    select id, media_url, removed_at from messages union all select id, media_url, removed_at from circle_messages
  ) said on said.id = look.message_id and said.removed_at is null
  where look.user_id = auth.uid() and look.opened_at > now() - interval '5 minutes'
$$;
grant execute on function private.photos_in_sight to authenticated;

/*
 * Opens a photo for one look, and says whether the caller may load its file now: for some minutes, so that a lost answer
 * doesn't cost the photo, and not again after that. It counts as seen once everybody who could open it has.
 */
create or replace function open_view_once(_kind text, _id uuid) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  _opened timestamptz;
begin
  if not exists (
    select from messages s join private.my_talks_since() mine on mine.id = s.conversation_id and s.created_at > mine.since
    where _kind = 'dm' and s.id = _id and view_once and media_url is not null and removed_at is null and user_id <> auth.uid()
    union all
    select from circle_messages s join private.my_circles_since() mine on mine.id = s.circle_id and s.created_at >= mine.since
    where _kind = 'circle' and s.id = _id and view_once and media_url is not null and removed_at is null and user_id <> auth.uid()
  ) then
    raise exception 'photo:gone' using errcode = '42501';
  end if;
  insert into view_once_looks (message_id, user_id) values (_id, auth.uid()) on conflict do nothing;
  select opened_at into _opened from view_once_looks where (message_id, user_id) = (_id, auth.uid());
  if _kind = 'dm' then
    update messages set viewed_at = now() where id = _id and viewed_at is null;
  else
    update circle_messages s set viewed_at = now()
    where id = _id and viewed_at is null and not exists (
      select from circle_members m
      where m.circle_id = s.circle_id and m.user_id <> s.user_id and coalesce(m.history_from, '-infinity') <= s.created_at
        and not exists (select from view_once_looks look where (look.message_id, look.user_id) = (s.id, m.user_id))
    );
  end if;
  return _opened > now() - interval '4 minutes';
end $$;
grant execute on function open_view_once to authenticated;

/* The phone has the whole photo: from now on nobody loads it again, as with an address that was copied meanwhile. */
create or replace function close_view_once(_id uuid) returns void
language sql security definer set search_path = public as $$
  update view_once_looks set opened_at = least(opened_at, now() - interval '5 minutes')
  where (message_id, user_id) = (_id, auth.uid())
$$;
grant execute on function close_view_once to authenticated;

create policy "chats show their files" on storage.objects for select to authenticated
  using (
    bucket_id = 'chat-media' and (
      exists (select from messages said where said.media_url = name and not said.view_once)
      or exists (select from circle_messages said where said.media_url = name and not said.view_once)
      or name in (select private.photos_in_sight())
    )
  );
-- They may have been reported: whoever sent them doesn't look at them again, and doesn't change or delete them either.
create policy "what was seen once or taken back is closed" on storage.objects as restrictive to authenticated
  using (bucket_id <> 'chat-media' or name in (select private.photos_in_sight()) or not private.is_closed_file(name))
  with check (true);

/* Whether a message or a thought names a file, or a message has named it. This language looks for the thoughts when it is called. */
create or replace function private.was_sent(_path text) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return exists (select from messages where media_url = _path) or exists (select from circle_messages where media_url = _path)
    or exists (select from taken_back_words where media_url = _path) or exists (select from thoughts where photo_url = _path);
end $$;
grant execute on function private.was_sent to authenticated;
-- Otherwise others would see another picture in an old message, also one by somebody who may not write just now.
create policy "what was sent stays what it was" on storage.objects as restrictive to authenticated
  using (true) with check (bucket_id <> 'chat-media' or not private.was_sent(name));

-- After some time --------------------------------------------------------------------------------------------------

/*
 * What was taken back is kept for 30 days, as are the words before an edit. A photo for one look goes a week after the last
 * one has opened it, or with its circle's other ones after 30 days.
 */
create or replace function due_old_chat_words() returns void language plpgsql security definer set search_path = public as $$
begin
  if not coalesce(private.is_time_for('old chat words', '1 hour'), false) then return; end if;
  delete from circle_message_edits where edited_at < now() - interval '30 days';
  with gone as (delete from taken_back_words where taken_back_at < now() - interval '30 days' returning media_url)
  delete from storage.objects file
  where bucket_id = 'chat-media' and name in (select media_url from gone)
    and not exists (select from messages where media_url = file.name)
    and not exists (select from circle_messages where media_url = file.name) and not private.is_held(bucket_id, name);
  delete from storage.objects
  where bucket_id = 'chat-media' and not private.is_held(bucket_id, name) and name in (
    select media_url from messages where view_once and viewed_at < now() - interval '7 days'
    union all
    select media_url from circle_messages
    where view_once and (viewed_at < now() - interval '7 days' or created_at < now() - interval '30 days')
  );
end $$;

-- For staff --------------------------------------------------------------------------------------------------------

/*
 * A GIF or a sticker is no file that could be kept: its name stands among the words, and the address that its picture came from, as
 * the name is its sender's own.
 */
create or replace function private.words_of_media(_media text) returns text language sql immutable as $$
  select concat_ws(' ', case split_part(_media, ':', 1) when 'gif' then 'GIF: ' else 'Sticker: ' end || split_part(_media, ':', 3),
    substring(_media from 'https?://.*'))
  where _media ~ '^(gif|sticker):'
$$;

/* What somebody has reported, also where its writer has taken it back since. */
create or replace function private.item_message(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select s.user_id,
    nullif(concat_ws(E'\n', coalesce(s.content, back.content), private.words_of_media(coalesce(s.media_url, back.media_url))), ''),
    case when coalesce(s.media_url, back.media_url) like s.user_id || '/%'
      then array['chat-media/' || coalesce(s.media_url, back.media_url)] else '{}' end,
    s.created_at, case when s.deleted_at is null and s.removed_at is null then 'shown' else 'removed' end
  from messages s left join taken_back_words back on back.message_id = s.id
  where s.id = private.id_in(_id) and (s.deleted_at is null or back.message_id is not null)
$$;
/* What stands on a message's card besides its own words. The polls' file says it anew. */
create or replace function private.words_on_card(_message uuid) returns text language sql stable as $$ select null::text $$;
create or replace function private.item_circle_message(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  -- The host also says what a member wanted everybody to be reminded of.
  select coalesce(s.user_id, (s.bot_payload ->> 'by')::uuid),
    nullif(concat_ws(E'\n', coalesce(s.content, back.content), private.words_on_card(s.id),
      private.words_of_media(coalesce(s.media_url, back.media_url))), ''),
    case when coalesce(s.media_url, back.media_url) like s.user_id || '/%'
      then array['chat-media/' || coalesce(s.media_url, back.media_url)] else '{}' end,
    s.created_at, case when s.deleted_at is null and s.removed_at is null then 'shown' else 'removed' end
  from circle_messages s left join taken_back_words back on back.message_id = s.id
  where s.id = private.id_in(_id) and (s.deleted_at is null or back.message_id is not null)
$$;

-- Whoever deletes a circle takes what was said there along.
select keep_staff_author('messages', 'message'), keep_staff_author('circle_messages', 'circle_message');

/* Nobody but its writer sees it any more, and they notice nothing. Whoever gives a reason tells them of it. */
create or replace function private.take_down_message(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update messages set removed_at = now() where id = private.id_in(_id) and removed_at is null
$$;
create or replace function private.take_down_circle_message(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update circle_messages set removed_at = now(), pinned_at = null where id = private.id_in(_id) and removed_at is null
$$;
create or replace function private.put_back_message(_id text) returns void
language sql security definer set search_path = public as $$
  update messages set removed_at = null where id = private.id_in(_id)
$$;
create or replace function private.put_back_circle_message(_id text) returns void
language sql security definer set search_path = public as $$
  update circle_messages set removed_at = null where id = private.id_in(_id)
$$;
