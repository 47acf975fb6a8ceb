-- What was reported, kept as it was, with its files.

/*
 * An item as its feature knows it: who wrote it, its words, its files as "bucket/path", when, and whether it is "shown",
 * "held" or "removed". Each feature brings `private.item_<type>(_id text)`, found by its name. No row: there is none.
 */
create or replace function private.item_of(_type text, _id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language plpgsql stable security definer set search_path = public as $$
begin
  if to_regprocedure(format('private.item_%s(text)', _type)) is null then return; end if;
  return query execute format('select author, words, files, written_at, state from private.item_%s($1)', _type) using _id;
end $$;

-- A bot is reported with its maker, so theirs are named. This language looks for their table, which comes later, when it is called.
create or replace function private.item_user(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language plpgsql stable security definer set search_path = public as $$
begin
  return query
    select a.id, concat_ws(E'\n', a.display_name, '@' || a.username, a.bio, (
      select string_agg(concat_ws(': ', 'Bot @' || b.username, b.name, b.description), E'\n' order by b.created_at)
      from bots b where b.owner_id = a.id
    )), array_remove(array[a.avatar_url], null), a.created_at, 'shown' from accounts a where a.id = private.id_in(_id);
end $$;

/* Asks a feature to take an item away from everybody but its author, or to give it back. False: it can't. */
create or replace function private.take_down(_type text, _id text, _reason text) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  if to_regprocedure(format('private.take_down_%s(text, text)', _type)) is null then return false; end if;
  execute format('select private.take_down_%s($1, $2)', _type) using _id, _reason;
  return true;
end $$;

create or replace function private.put_back(_type text, _id text) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  if to_regprocedure(format('private.put_back_%s(text)', _type)) is null then return false; end if;
  execute format('select private.put_back_%s($1)', _type) using _id;
  return true;
end $$;

/* Finds an address again without keeping it. */
create or replace function private.address_hash(_email text) returns text language sql immutable as $$
  select encode(sha256(convert_to(lower(trim(_email)), 'UTF8')), 'hex')
$$;

-- What was reported, as it was at that moment: whoever deletes it later, or their account, doesn't take it from staff.
create table if not exists reported_items (
  target_type text not null,
  target_id text not null,
  author_id uuid,
  author jsonb,
  address_hash text,
  words text,
  files text[] not null default '{}',
  written_at timestamptz,
  first_at timestamptz not null default now(),
  -- Taken from everybody because of a child.
  hidden_at timestamptz,
  -- From when on it is no longer needed. Empty: while nobody has decided.
  keep_until timestamptz,
  primary key (target_type, target_id)
);
create index if not exists reported_items_author on reported_items (author_id);
create index if not exists reported_items_end on reported_items (keep_until);
alter table reported_items enable row level security;

-- Files of reported items. They have no owner meanwhile, or they would go with the account.
create table if not exists held_files (
  path text not null,
  target_type text not null,
  target_id text not null,
  owner_id uuid,
  primary key (path, target_type, target_id),
  foreign key (target_type, target_id) references reported_items on delete cascade
);
create index if not exists held_files_item on held_files (target_type, target_id);
alter table held_files enable row level security;

/* Whether staff need a file. Due work that removes files asks it. */
create or replace function private.is_held(_bucket text, _name text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from held_files where path = _bucket || '/' || _name)
$$;
grant execute on function private.is_held to authenticated;

/* Whether nobody may open a file any more: what it belongs to was hidden because of a child. */
create or replace function private.is_closed(_bucket text, _name text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from held_files f join reported_items using (target_type, target_id)
    where f.path = _bucket || '/' || _name and hidden_at is not null
  )
$$;
grant execute on function private.is_closed to authenticated;
create policy "what was hidden for a child is closed" on storage.objects as restrictive for select to authenticated
  using (not private.is_closed(bucket_id, name));
create policy "what was reported isn't deleted" on storage.objects as restrictive for delete to authenticated
  using (not private.is_held(bucket_id, name));
create policy "what was reported isn't replaced" on storage.objects as restrictive for update to authenticated
  using (not private.is_held(bucket_id, name));

-- What everybody can open by its address is copied for staff: the file itself stays its owner's, and goes when they or staff take
-- it away. Nobody reads the copies but with the backend's own key.
select make_bucket('kept-files', false, 10_000_000, _own_folder => false);

/* Where staff have a file: a private one where it lies, of a public one a copy. */
create or replace function private.kept_file(_path text) returns text
language plpgsql security definer set search_path = public as $$
declare
  _file storage.objects;
  _copy text;
begin
  select o.* into _file from storage.objects o join storage.buckets b on b.id = o.bucket_id and b.public
  where o.bucket_id = split_part(_path, '/', 1) and o.name = substr(_path, strpos(_path, '/') + 1);
  -- On the hosted platform no SQL copies files: the operator's own work does, and says so by `file_copied`.
  if not found or to_regprocedure('storage.copy_file(text, text, text, text)') is null then return _path; end if;
  _copy := _file.version || '/' || _file.name;
  execute 'select storage.copy_file($1, $2, $3, $4)' using _file.bucket_id, _file.name, 'kept-files', _copy;
  return 'kept-files/' || _copy;
end $$;

-- What staff have deleted outright or no longer own, by its id alone: they would else read who reports it later, and decide about
-- it. Without links, as whatever is deleted with an account tells of it here, too.
create table if not exists staff_had (
  target_type text not null,
  target_id uuid not null,
  author_id uuid not null,
  ended_at timestamptz not null default now(),
  primary key (target_type, target_id, author_id)
);
create index if not exists staff_had_author on staff_had (author_id);
alter table staff_had enable row level security;

/* Whatever can be reported and is deleted with its row tells whose it was: `select keep_staff_author('thoughts', 'thought')`. */
create or replace function keep_staff_author(_table regclass, _type text, _author text default 'user_id') returns void
language plpgsql as $$
begin
  execute format(
    'create or replace trigger keep_staff_author after delete on %s referencing old table as gone
     for each statement execute function keep_author_of_gone(%L, %L)', _table, _type, _author);
end $$;

create or replace function keep_author_of_gone() returns trigger language plpgsql security definer set search_path = public as $$
begin
  execute format(
    'insert into staff_had (target_type, target_id, author_id) select %L, gone.id, staff.user_id
     from gone join staff on staff.user_id = gone.%I
     on conflict (target_type, target_id, author_id) do update set ended_at = now()', tg_argv[0], tg_argv[1]);
  return null;
end $$;

/* The same for whoever owned a circle or community, with its kind and the column that names it. */
create or replace function keep_former_owner() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into staff_had (target_type, target_id, author_id)
  select tg_argv[0], (to_jsonb(old) ->> tg_argv[1])::uuid, user_id from staff where user_id = old.user_id
  on conflict (target_type, target_id, author_id) do update set ended_at = now();
  return null;
end $$;

/*
 * What is the caller's besides what stands there as theirs: a circle may have come to them after it was reported. This language
 * looks for later tables when it is called.
 */
create or replace function private.also_ones_own() returns table (target_type text, target_id text)
language plpgsql stable security definer set search_path = public as $$
begin
  return query
    select 'community', m.community_id::text from community_members m where m.user_id = auth.uid() and m.role = 'owner'
    union all select 'circle', m.circle_id::text from circle_members m where m.user_id = auth.uid() and m.role = 'owner'
    union all select h.target_type, h.target_id::text from staff_had h where h.author_id = auth.uid();
end $$;
/* The same of one thing and anybody: walkie notes go by themselves, and somebody may have had thousands. */
create or replace function private.is_also_ones_own(_type text, _id text, _who uuid default auth.uid()) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return exists (select from staff_had where (target_type, target_id, author_id) = (_type, private.id_in(_id), _who))
    or _type = 'community' and exists (
      select from community_members where (community_id, user_id, role) = (private.id_in(_id), _who, 'owner')
    )
    or _type = 'circle' and exists (
      select from circle_members where (circle_id, user_id, role) = (private.id_in(_id), _who, 'owner')
    );
end $$;

/* Who wrote what is gone or was taken back. Staff would otherwise decide about their own. */
create or replace function private.wrote_once(_type text, _id text) returns uuid
language plpgsql stable security definer set search_path = public as $$
declare
  _place text := case _type
    when 'comment' then 'author_id from entry_comments' when 'thought_comment' then 'user_id from thought_comments'
    when 'community_post' then 'author_id from community_posts' when 'community_reply' then 'author_id from community_replies'
    when 'message' then 'user_id from messages' when 'circle_message' then 'user_id from circle_messages'
    when 'team_note' then 'user_id from team_check_ins'
  end;
  _who uuid;
begin
  if _place is not null then execute 'select ' || _place || ' where id = private.id_in($1)' into _who using _id; end if;
  return coalesce(_who, (
    select author_id from staff_had where (target_type, target_id) = (_type, private.id_in(_id)) order by ended_at desc limit 1
  ));
end $$;

/* Keeps an item as it is now. What was kept before stays, with what has come since below it. */
create or replace function private.keep_item(_type text, _id text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _item record;
  _is_gone boolean;
  _there int;
  _who accounts;
  _email text;
begin
  -- Its owner may just be replacing a picture: none goes before it is kept, and for one that has gone the new one is looked up.
  for _ in 1..3 loop
    select * into _item from private.item_of(_type, _id);
    _is_gone := not found;
    perform from unnest(_item.files) file
    join storage.objects o on o.bucket_id = split_part(file, '/', 1) and o.name = substr(file, strpos(file, '/') + 1)
    for key share of o;
    get diagnostics _there = row_count;
    exit when _there >= coalesce(cardinality(_item.files), 0);
  end loop;
  if _is_gone then _item.author := private.wrote_once(_type, _id); end if;
  if _is_gone and _item.author is null then
    insert into reported_items (target_type, target_id) values (_type, _id)
    on conflict (target_type, target_id) do update set keep_until = null;
    return;
  end if;
  _item.files := array(select private.kept_file(file) from unnest(_item.files) file);
  select * into _who from accounts where id = _item.author;
  select email into _email from auth.users where id = _item.author;
  insert into reported_items as k (target_type, target_id, author_id, author, address_hash, words, files, written_at)
  values (_type, _id, _item.author,
    case when _who.id is not null then jsonb_build_object('display_name', _who.display_name, 'username', _who.username,
      'email', _email, 'joined', _who.created_at) end,
    private.address_hash(_email), _item.words, coalesce(_item.files, '{}'), _item.written_at)
  on conflict (target_type, target_id) do update set
    keep_until = null,
    -- Whoever reports an id before there is anything by it, hides nobody.
    author_id = coalesce(k.author_id, excluded.author_id),
    author = coalesce(k.author, excluded.author),
    address_hash = coalesce(k.address_hash, excluded.address_hash),
    written_at = coalesce(k.written_at, excluded.written_at),
    words = case when position(coalesce(excluded.words, '') in coalesce(k.words, '')) > 0 then k.words
      else left(concat_ws(E'\n\n', k.words, excluded.words), 100000) end,
    files = array(select distinct file from unnest(k.files || excluded.files) file);
  insert into held_files (path, target_type, target_id, owner_id)
  select file, _type, _id, coalesce(o.owner, (select owner_id from held_files h where h.path = file limit 1))
  from unnest(coalesce(_item.files, '{}')) file
  join storage.objects o on o.bucket_id = split_part(file, '/', 1) and o.name = substr(file, strpos(file, '/') + 1)
  on conflict do nothing;
  update storage.objects set owner = null
  where owner is not null and bucket_id || '/' || name = any (_item.files)
    and bucket_id = any (select split_part(file, '/', 1) from unnest(_item.files) file);
end $$;

-- A safety concern points at no item. For staff it is one by itself.
create or replace function private.item_key(_report reports) returns text language sql immutable as $$
  select coalesce(_report.target_id, _report.id::text)
$$;

/* A report is never refused because something about its item can't be kept. */
create or replace function keep_reported() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  begin
    perform private.keep_item(new.target_type, private.item_key(new));
  exception when others then
    raise warning 'a reported % was not kept: %', new.target_type, sqlerrm;
  end;
  return null;
end $$;
create or replace trigger keep_reported after insert on reports for each row execute function keep_reported();

/* Lets go of what was decided long ago. A file gets its owner back, or goes when they have left. */
create or replace function due_reported_items() returns void
language plpgsql security definer set search_path = public as $$
declare
  _item reported_items;
begin
  if not coalesce(private.is_time_for('reported items', '1 hour'), false) then return; end if;
  delete from staff_had where ended_at < now() - interval '90 days';
  for _item in select * from reported_items where keep_until < now() order by keep_until limit 100 for update skip locked loop
    with freed as (
      delete from held_files f where (target_type, target_id) = (_item.target_type, _item.target_id)
      returning f.path, f.owner_id
    ),
    loose as (
      select path, owner_id from freed
      where not exists (
        select from held_files other
        where other.path = freed.path and (other.target_type, other.target_id) <> (_item.target_type, _item.target_id))
    ),
    returned as (
      update storage.objects o set owner = owner_id from loose
      where o.bucket_id || '/' || o.name = path and exists (select from auth.users where id = owner_id)
      returning o.id
    )
    delete from storage.objects o using loose
    where o.bucket_id || '/' || o.name = path and not exists (select from auth.users where id = owner_id);
    delete from reported_items where (target_type, target_id) = (_item.target_type, _item.target_id);
  end loop;
end $$;
