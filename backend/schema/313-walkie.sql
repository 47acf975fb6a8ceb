-- Walkie notes: short voices that a circle, or two people, send each other and hear in the order in which they were said.

create table if not exists walkie_notes (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  sender_id uuid not null default auth.uid() references accounts on delete cascade,
  duration_ms int not null check (duration_ms between 700 and 60500),
  -- Made of the row's own ids, or a note could name somebody else's file.
  path text not null unique check (path = circle_id::text || '/' || sender_id::text || '/' || id::text || '.m4a'),
  -- Staff took it from everybody but its sender.
  removed_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists walkie_notes_newest on walkie_notes (circle_id, created_at desc);
create index if not exists walkie_notes_sender on walkie_notes (sender_id);

create table if not exists dm_walkie_notes (
  id uuid primary key default gen_random_uuid(),
  conversation_id uuid not null references conversations on delete cascade,
  sender_id uuid not null default auth.uid() references accounts on delete cascade,
  duration_ms int not null check (duration_ms between 700 and 60500),
  path text not null unique check (path = 'dm/' || conversation_id::text || '/' || sender_id::text || '/' || id::text || '.m4a'),
  removed_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists dm_walkie_notes_newest on dm_walkie_notes (conversation_id, created_at desc);
create index if not exists dm_walkie_notes_sender on dm_walkie_notes (sender_id);

select shared_rows('walkie_notes', _read => '{id, circle_id, sender_id, duration_ms, path, created_at}',
  _insert => '{id, circle_id, sender_id, duration_ms, path}', _delete => true);
select shared_rows('dm_walkie_notes', _read => '{id, conversation_id, sender_id, duration_ms, path, created_at}',
  _insert => '{id, conversation_id, sender_id, duration_ms, path}', _delete => true);

create policy "members hear what was said since they came" on walkie_notes for select to authenticated
  using (
    sender_id = (select auth.uid())
    or removed_at is null
    and exists (select from private.my_circles_since() mine where mine.id = circle_id and created_at >= mine.since)
  );
create policy "the two hear what was said since they deleted it" on dm_walkie_notes for select to authenticated
  using (
    (removed_at is null or sender_id = (select auth.uid()))
    and exists (select from private.my_talks_since() mine where mine.id = conversation_id and created_at > mine.since)
  );
create policy "members speak in their circles" on walkie_notes for insert to authenticated
  with check (sender_id = (select auth.uid()) and circle_id in (select private.my_circles()));
create policy "the two speak" on dm_walkie_notes for insert to authenticated
  with check (sender_id = (select auth.uid()) and conversation_id in (select mine.id from private.my_talks_since() mine));
create policy "taking back one's own" on walkie_notes for delete to authenticated using (sender_id = (select auth.uid()));
create policy "taking back one's own" on dm_walkie_notes for delete to authenticated using (sender_id = (select auth.uid()));

select refuse_restricted_in('walkie_notes', '{path}', 'sender_id');
select refuse_restricted_in('dm_walkie_notes', '{path}', 'sender_id');
select refuse_without_terms_in('walkie_notes', '{path}', 'sender_id');
select refuse_without_terms_in('dm_walkie_notes', '{path}', 'sender_id');
select refuse_when_off_in('dm_walkie_notes', 'feature.dms.enabled', '{path}');
select limit_a_day('walkie_notes', 1000);
select limit_a_day('dm_walkie_notes', 1000);

create or replace function refuse_blocked_walkie_note() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_blocked(new.conversation_id, new.sender_id);
  return new;
end $$;
create or replace trigger refuse_blocked_walkie_note before insert on dm_walkie_notes
  for each row execute function refuse_blocked_walkie_note();

/*
 * A voice brings the chat into sight, as a written word does: whoever had none yet, or deleted it, could hear it nowhere. It goes
 * with the chat that somebody deletes.
 */
create or replace function after_walkie_note() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update conversations set last_message_at = greatest(last_message_at, new.created_at) where id = new.conversation_id;
  return null;
end $$;
create or replace trigger after_walkie_note after insert on dm_walkie_notes for each row execute function after_walkie_note();

/* What goes with an account isn't told one by one: it is gone at the next look. */
create or replace function readers_of_walkie_note(_row walkie_notes) returns uuid[]
language plpgsql stable security definer set search_path = public as $$
begin
  if not exists (select from accounts where id = _row.sender_id) then return null; end if;
  return array(
    select user_id from circle_members
    where circle_id = _row.circle_id and (
      user_id = _row.sender_id or _row.removed_at is null and _row.created_at >= coalesce(history_from, '-infinity')
    )
  );
end $$;
create or replace function readers_of_dm_walkie_note(_row dm_walkie_notes) returns uuid[]
language plpgsql stable security definer set search_path = public as $$
begin
  if not exists (select from accounts where id = _row.sender_id) then return null; end if;
  return array(
    select user_id from conversation_members
    where conversation_id = _row.conversation_id and _row.created_at > coalesce(cleared_at, '-infinity')
      and (_row.removed_at is null or user_id = _row.sender_id)
  );
end $$;
select make_live('walkie_notes', 'readers_of_walkie_note');
select make_live('dm_walkie_notes', 'readers_of_dm_walkie_note');
select private.tells_taken_down('walkie_notes');
select private.tells_taken_down('dm_walkie_notes');

-- Their files ------------------------------------------------------------------------------------------------------

-- A minute takes a quarter of a megabyte, and four times as much from a browser.
select make_bucket('walkie-notes', false, 3_000_000, '{audio/mp4}', _own_folder => false);

-- The file comes before its row. Nobody ever replaces one: what was said stays what it was.
create policy "walkie files are laid where one may speak" on storage.objects for insert to authenticated
  with check (bucket_id = 'walkie-notes' and exists (
    select from (
      select mine::text from private.my_circles() mine union all select 'dm/' || talk.id from private.my_talks_since() talk
    ) place (folder)
    where name ~ ('^' || folder || '/' || auth.uid() || '/[0-9a-f-]{36}\.m4a$')
  ));
create policy "walkie files are for those who hear the note" on storage.objects for select to authenticated
  using (bucket_id = 'walkie-notes' and (
    name ~ ('/' || (select auth.uid()) || '/[^/]+$')
    or exists (select from walkie_notes said where said.path = name)
    or exists (select from dm_walkie_notes said where said.path = name)
  ));
create policy "walkie files go after their note" on storage.objects for delete to authenticated
  using (
    bucket_id = 'walkie-notes' and name ~ ('/' || (select auth.uid()) || '/[^/]+$')
    and not exists (select from walkie_notes said where said.path = name)
    and not exists (select from dm_walkie_notes said where said.path = name)
  );

-- Files of notes that are gone. Their sender's phone removes them.
create table if not exists walkie_purge (
  path text primary key,
  sender_id uuid not null references accounts on delete cascade,
  created_at timestamptz not null default now()
);
create index if not exists walkie_purge_sender on walkie_purge (sender_id);
create index if not exists walkie_purge_old on walkie_purge (created_at);
select shared_rows('walkie_purge', _read => '{path, sender_id}', _delete => true);
create policy "one's own files" on walkie_purge to authenticated using (sender_id = (select auth.uid()));

/* The files of somebody who deletes their account go with it, and a row that names them would keep them from leaving. */
create or replace function list_walkie_file() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into walkie_purge (path, sender_id) select old.path, id from accounts where id = old.sender_id
  on conflict do nothing;
  return null;
end $$;
create or replace trigger list_walkie_file after delete on walkie_notes for each row execute function list_walkie_file();
create or replace trigger list_walkie_file after delete on dm_walkie_notes for each row execute function list_walkie_file();

-- For how long -----------------------------------------------------------------------------------------------------

/* How many days a circle keeps its notes: 7, 30 or 90. What that ends goes a day later, as a slip of the finger may choose it. */
create or replace function set_walkie_keep(_circle uuid, _days int) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle, '{owner,admin}', 'only the circle owner or an admin');
  update circles set walkie_keep_days = _days, walkie_keep_since = now() where id = _circle and walkie_keep_days <> _days;
end $$;
grant execute on function set_walkie_keep to authenticated;

/* Two people's notes are kept for 30 days. Files that no phone has come back for in a week are removed here. */
create or replace function due_old_walkie_notes() returns void language plpgsql security definer set search_path = public as $$
begin
  if not coalesce(private.is_time_for('old walkie notes', '10 minutes'), false) then return; end if;
  delete from walkie_notes where id in (
    select note.id from circles c join walkie_notes note on note.circle_id = c.id
    where note.created_at < now() - make_interval(days => c.walkie_keep_days)
      and c.walkie_keep_since < now() - interval '1 day' limit 1000
  );
  delete from dm_walkie_notes where id in (
    select id from dm_walkie_notes where created_at < now() - interval '30 days' limit 1000
  );
  with old as (
    delete from walkie_purge where path in (
      select path from walkie_purge
      where created_at < now() - interval '7 days' and not private.is_held('walkie-notes', path) limit 1000
    ) returning path
  )
  delete from storage.objects where bucket_id = 'walkie-notes' and name in (select path from old);
end $$;

/*
 * Removes files whose note never came: their sender signed out and deleted what waited, or lost their phone. A phone that still
 * has such a note after a week brings its file once more.
 */
create or replace function due_unsaid_walkie_files() returns void language plpgsql security definer set search_path = public as $$
begin
  if not coalesce(private.is_time_for('unsaid walkie files', '1 day'), false) then return; end if;
  delete from storage.objects where id in (
    select id from storage.objects file
    where bucket_id = 'walkie-notes' and created_at < now() - interval '30 days' and not private.is_held(bucket_id, name)
      and not exists (select from walkie_notes where path = file.name)
      and not exists (select from dm_walkie_notes where path = file.name) limit 1000
  );
end $$;

-- For staff --------------------------------------------------------------------------------------------------------

create or replace function private.item_walkie_note(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select sender_id, null::text, array['walkie-notes/' || path], created_at,
    case when removed_at is null then 'shown' else 'removed' end
  from walkie_notes where id = private.id_in(_id)
$$;
create or replace function private.item_dm_walkie_note(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select sender_id, null::text, array['walkie-notes/' || path], created_at,
    case when removed_at is null then 'shown' else 'removed' end
  from dm_walkie_notes where id = private.id_in(_id)
$$;
select keep_staff_author('walkie_notes', 'walkie_note', 'sender_id'), keep_staff_author('dm_walkie_notes', 'dm_walkie_note', 'sender_id');

create or replace function private.take_down_walkie_note(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update walkie_notes set removed_at = now() where id = private.id_in(_id) and removed_at is null
$$;
create or replace function private.take_down_dm_walkie_note(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update dm_walkie_notes set removed_at = now() where id = private.id_in(_id) and removed_at is null
$$;
create or replace function private.put_back_walkie_note(_id text) returns void
language sql security definer set search_path = public as $$
  update walkie_notes set removed_at = null where id = private.id_in(_id)
$$;
create or replace function private.put_back_dm_walkie_note(_id text) returns void
language sql security definer set search_path = public as $$
  update dm_walkie_notes set removed_at = null where id = private.id_in(_id)
$$;
