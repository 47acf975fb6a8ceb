-- Files. A row names a file, and the rules over rows say who may do what with it; the bytes lie in the data folder under the
-- row's `version`.

create schema if not exists storage;
grant usage on schema storage to postgres, anon, authenticated, service_role;
-- The rules for files come from `schema/`, and only a table's owner gives it rules.
do $$
begin
  if to_regrole('files') is null then create role files nologin; end if;
end $$;
grant files to postgres;
grant usage on schema storage to files;

create table if not exists storage.buckets (
  id text primary key,
  name text not null,
  public boolean not null default false,
  file_size_limit bigint,
  allowed_mime_types text[],
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
alter table storage.buckets enable row level security;
grant select on storage.buckets to anon, authenticated;
alter table storage.buckets owner to files;

create table if not exists storage.objects (
  id uuid primary key default gen_random_uuid(),
  bucket_id text not null references storage.buckets,
  name text not null check (name ~ '^[^/]' and name !~ '(^|/)\.{0,2}(/|$)' and length(name) <= 1024),
  -- A person's files go with their account.
  owner uuid default auth.uid() references auth.users on delete cascade,
  version uuid not null,
  -- mimetype, size and cacheControl, as the server found them.
  metadata jsonb not null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (bucket_id, name)
);
create index if not exists objects_owner on storage.objects (owner);
alter table storage.objects drop constraint if exists objects_version_key;
create index if not exists objects_version on storage.objects (version);
alter table storage.objects enable row level security;
alter table storage.objects owner to files;
grant select, insert, update, delete on storage.objects to authenticated;

-- Bytes that no row names: those of an upload under way until its row is written, and those of a row that is gone.
-- The server removes them from `drop_at` on, so neither a crash nor a refused upload leaves anything behind.
create table if not exists storage.loose_files (
  version uuid primary key,
  drop_at timestamptz not null default now()
);

create or replace function storage.keep_books() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if tg_op <> 'INSERT' and (tg_op = 'DELETE' or new.version <> old.version) then
    -- A copy may have the same bytes, and may just be going as well.
    perform from storage.objects where version = old.version for update;
    if not found then insert into storage.loose_files (version) values (old.version) on conflict do nothing; end if;
  end if;
  if tg_op <> 'DELETE' then
    delete from storage.loose_files where version = new.version;
  end if;
  return null;
end $$;
create or replace trigger keep_books after insert or update or delete on storage.objects
  for each row execute function storage.keep_books();

create or replace function storage.check_limits() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  bucket storage.buckets;
begin
  select * into bucket from storage.buckets where id = new.bucket_id;
  if (new.metadata ->> 'size')::bigint > bucket.file_size_limit then
    raise exception 'The object exceeded the maximum allowed size' using errcode = '54000';
  end if;
  if not (new.metadata ->> 'mimetype') = any (bucket.allowed_mime_types) then
    raise exception 'mime type % is not supported', new.metadata ->> 'mimetype' using errcode = '22023';
  end if;
  new.updated_at := now();
  return new;
end $$;
create or replace trigger check_limits before insert or update on storage.objects
  for each row execute function storage.check_limits();

/*
 * Copies a file within the transaction: two rows then name the same bytes. A hosted platform copies files by requests alone, and
 * has nothing like it.
 */
create or replace function storage.copy_file(_bucket text, _name text, _to_bucket text, _to_name text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- Nobody deletes it meanwhile.
  perform from storage.objects where bucket_id = _bucket and name = _name for key share;
  insert into storage.objects (bucket_id, name, owner, version, metadata)
  select _to_bucket, _to_name, null, version, metadata from storage.objects where bucket_id = _bucket and name = _name
  on conflict (bucket_id, name) do nothing;
end $$;
revoke execute on function storage.copy_file from public;
grant execute on function storage.copy_file to postgres;
