-- Photos filed under a day, and the days that shall not come back by themselves. For nobody else's eyes, and gone with
-- their owner.

select amend('day_photos', 'when it was changed',
  'alter table day_photos add updated_at timestamptz not null default now()');
create table if not exists day_photos (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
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
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select keep_updated_at('day_photos');
create index if not exists day_photos_day on day_photos (user_id, local_date);
select own_rows('day_photos', '{updated_at}');

/*
 * A day holds 24 photos, however they come there: one by one, at the same moment, or moved from another day. A photo that
 * is sent again isn't one more: it must end as a duplicate, or its file would be taken for one without a place.
 */
create or replace function keep_day_photos_few() returns trigger language plpgsql as $$
begin
  perform private.take_turns('day_photos', new.user_id);
  if (select count(*) from day_photos
      where user_id = new.user_id and local_date = new.local_date and path <> new.path) >= 24 then
    raise exception 'day_photos_full';
  end if;
  return new;
end $$;
create or replace trigger keep_day_photos_few before insert or update of local_date, user_id on day_photos
  for each row execute function keep_day_photos_few();

select make_bucket(
  'day-photos', false, 50_000_000, '{image/jpeg,image/png,image/webp,image/heic,image/heif}');

/*
 * Removes photos that nothing names: the app was closed between the upload and its row, couldn't remove the file of a row
 * that went, or a new profile photo took the place of this one. A row comes within seconds of its file, so after a day
 * none will. Only files that are called as the app calls them are looked at.
 *
 * All files are gone through once a day, some hundreds at a time: `reached` says how far.
 */
create or replace function due_drop_unnamed_photos() returns void language plpgsql as $$
declare
  _work constant text := 'drop unnamed photos';
  _from uuid := (select reached from private.last_done where work = _work);
  _files uuid[];
begin
  if _from is null and not coalesce(private.is_time_for(_work, '1 day'), false) then return; end if;
  select array_agg(id order by id) into _files from (
    select id from storage.objects where id > coalesce(_from, '00000000-0000-0000-0000-000000000000') order by id limit 500
  ) next;
  -- Fewer than that: these were the last.
  update private.last_done set reached = _files[500] where work = _work;
  delete from storage.objects file
  where id = any (_files) and created_at < now() - interval '1 day' and not private.is_held(bucket_id, name)
    and name ~ ('^' || owner || '/([0-9-]+((-small)?-[0-9a-f-]{36})?|products/[0-9a-f-]{36}/[0-9a-f-]{36})\.[a-z]+$')
    and case bucket_id
      when 'day-photos' then not exists (select from day_photos where path = file.name)
      when 'food-photos' then not exists (select from food_logs where photo_path = file.name)
      when 'skin-photos' then not exists (select from skin_photos where file.name in (path, small_path))
        and not exists (select from skin_products where photo_path = file.name)
      when 'money-receipts' then not exists (select from money_entries where receipt_path = file.name)
      when 'journal-media' then not exists (select from journal_media where url = file.name)
      when 'avatars' then not exists (select from accounts where id = file.owner and avatar_url = 'avatars/' || file.name)
    end;
end $$;

create table if not exists resurface_skips (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  created_at timestamptz not null default now(),
  primary key (user_id, local_date)
);
select own_rows('resurface_skips');
