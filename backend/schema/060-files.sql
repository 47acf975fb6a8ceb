-- Files: their buckets, and who may do what with them.

/*
 * Makes a bucket or changes its settings. People write into their own folder ("<user id>/…") and read what lies there,
 * unless `_own_folder` is false. Whoever else may read is said in a policy of its own on storage.objects; the files of
 * a public bucket can be read by everybody who knows the address.
 */
create or replace function make_bucket(
  _id text, _public boolean, _max_bytes bigint, _types text[] default null, _own_folder boolean default true
) returns void language plpgsql as $$
declare
  rule text := format('%s: own folder', _id);
begin
  insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
  values (_id, _id, _public, _max_bytes, _types)
  on conflict (id) do update set public = excluded.public, file_size_limit = excluded.file_size_limit,
    allowed_mime_types = excluded.allowed_mime_types, updated_at = now();
  if _own_folder then
    execute format(
      'create policy %I on storage.objects to authenticated using (bucket_id = %L and starts_with(name, (select auth.uid()) || ''/''))',
      rule, _id);
  end if;
end $$;

/* The hosted platform takes it for a mistake when a file's row is deleted by SQL, unless the transaction says that it's meant. */
create or replace function private.mean_to_delete_files() returns void language sql as $$
  select set_config('storage.allow_delete_query', 'true', true)
$$;

select make_bucket('avatars', true, 10_000_000, '{image/jpeg,image/png,image/webp}');
select make_bucket('journal-media', false, 25_000_000, '{image/jpeg,image/png,image/webp}');
select make_bucket('chat-media', false, 50_000_000);
select make_bucket('emoji', true, 1_000_000, '{image/webp}', _own_folder => false);

-- The app asks whether chat files need a signed address.
create or replace function public.chat_media_private() returns boolean language sql immutable as $$ select true $$;
grant execute on function public.chat_media_private to anon, authenticated;
