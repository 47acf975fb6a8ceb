-- Photos filed under a day, and the days that shall not come back by themselves. For nobody else's eyes, and gone with
-- their owner.

create table if not exists day_photos (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date date not null,
  -- The file's path in "day-photos". A row that is sent again because its answer got lost ends as a duplicate.
  path text not null unique check (char_length(path) <= 400 and starts_with(path, user_id::text || '/')),
  taken_at timestamptz,
  -- Whether the photo's own date put it on its day, or the person.
  date_source text not null default 'chosen' check (date_source in ('photo', 'chosen')),
  source text not null default 'phone' check (char_length(source) <= 40),
  width int check (width > 0),
  height int check (height > 0),
  bytes bigint check (bytes >= 0),
  fingerprint text check (char_length(fingerprint) <= 200),
  caption text check (char_length(caption) <= 500),
  hidden_from_resurface boolean not null default false,
  created_at timestamptz not null default now()
);
create index if not exists day_photos_day on day_photos (user_id, local_date);
select own_rows('day_photos');

/*
 * A day holds 24 photos, however they come there: one by one, at the same moment, or moved from another day. A photo that
 * is sent again isn't one more: it must end as a duplicate, or its file would be taken for one without a place.
 */
create or replace function keep_day_photos_few() returns trigger language plpgsql as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('day_photos' || new.user_id || new.local_date, 0));
  if (select count(*) from day_photos
      where user_id = new.user_id and local_date = new.local_date and path <> new.path) >= 24 then
    raise exception 'day_photos_full';
  end if;
  return new;
end $$;
create or replace trigger keep_day_photos_few before insert or update of local_date, user_id on day_photos
  for each row execute function keep_day_photos_few();

select storage.make_bucket(
  'day-photos', false, 50_000_000, '{image/jpeg,image/png,image/webp,image/heic,image/heif}');

/*
 * Removes photos that nothing names, of days and of diary pages: the app was closed between the upload and its row, or
 * couldn't remove the file of a row that went. A row comes within seconds of its file, so after a day none will. Only files
 * that are called as the app calls them are looked at: an address written into a row would hold their names as they are.
 */
create or replace function due_drop_unnamed_photos() returns void language plpgsql as $$
begin
  if not coalesce(private.is_time_for('drop unnamed photos', '1 day'), false) then return; end if;
  delete from storage.objects file
  where created_at < now() - interval '1 day' and name ~ ('^' || owner || '/[0-9-]+\.[a-z]+$') and (
    bucket_id = 'day-photos' and not exists (select from day_photos where path = file.name)
    or bucket_id = 'journal-media'
      and not exists (select from journal_media where user_id = file.owner and strpos(url, file.name) > 0)
      and not exists (select from accounts where id = file.owner and strpos(avatar_url, file.name) > 0)
  );
end $$;

create table if not exists resurface_skips (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date date not null,
  created_at timestamptz not null default now(),
  primary key (user_id, local_date)
);
select own_rows('resurface_skips');
