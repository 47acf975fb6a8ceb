-- What every feature's file stands on. See README.md here for how to use it.

-- Closed unless opened ---------------------------------------------------------------------------------------------

-- All files run in one transaction. It begins by taking away whatever they make anew: rules, grants, triggers, views and
-- procedures. So only what the files say now holds afterwards, and nothing of an older version.
do $$
declare
  _old record;
begin
  for _old in select * from pg_policies where schemaname in ('public', 'storage') loop
    execute format('drop policy %I on %I.%I', _old.policyname, _old.schemaname, _old.tablename);
  end loop;
  for _old in
    select tgname, tgrelid::regclass as on_table from pg_trigger join pg_class on pg_class.oid = tgrelid
    where relnamespace = 'public'::regnamespace and not tgisinternal
  loop
    execute format('drop trigger %I on %s', _old.tgname, _old.on_table);
  end loop;
  for _old in select * from pg_views where schemaname = 'public' and viewowner = current_user loop
    execute format('drop view if exists public.%I cascade', _old.viewname);
  end loop;
  for _old in
    select oid::regprocedure as name from pg_proc
    where pronamespace in ('public'::regnamespace, to_regnamespace('private')) and proowner = current_user::regrole
      and not exists (select from pg_depend where objid = pg_proc.oid and deptype = 'e')
  loop
    begin
      execute format('drop routine %s', _old.name);
    exception when dependent_objects_still_exist then
      -- A column or one of the platform's tables works with it. Its file replaces it.
    end;
  end loop;
end $$;

-- Functions that access rules call, but that nobody may ask directly: only `public` is reachable from outside.
create schema if not exists private;
grant usage on schema public, private to anon, authenticated, service_role;

revoke all on all tables in schema public from anon, authenticated;
revoke execute on all routines in schema public, private from public, anon, authenticated;
alter default privileges in schema public revoke all on tables from anon, authenticated;
alter default privileges in schema public revoke execute on functions from anon, authenticated;
alter default privileges revoke execute on functions from public;
grant all on all tables in schema public to service_role;
alter default privileges in schema public grant all on tables to service_role;
grant execute on all routines in schema public to service_role;
alter default privileges in schema public grant execute on functions to service_role;

-- Tables of older databases ----------------------------------------------------------------------------------------

create table if not exists private.amendments (
  table_name text not null,
  what text not null,
  primary key (table_name, what)
);

/*
 * Brings a table that was made by an earlier version to what `create table` says today, once. It stands before that
 * statement: a database without the table needs no change.
 */
create or replace function amend(_table text, _what text, _change text) returns void language plpgsql as $$
begin
  insert into private.amendments (table_name, what) values (_table, _what) on conflict do nothing;
  if found and to_regclass(_table) is not null then execute _change; end if;
end $$;

-- Days -------------------------------------------------------------------------------------------------------------

-- Every column and argument that holds a day. A plain date may be "infinity", and a loop up to there never ends.
do $$
declare
  _column record;
begin
  if to_regtype('public.day') is null then
    create domain public.day as date check (value between '1900-01-01' and '2200-12-31');
  end if;
  -- Tables made before there were such days. Days that nobody can live are emptied, or go with their row.
  for _column in
    select attrelid::regclass as of_table, attname as name, attnotnull as required
    from pg_attribute join pg_class on pg_class.oid = attrelid
    where relnamespace = 'public'::regnamespace and relkind = 'r' and atttypid = 'date'::regtype and not attisdropped
  loop
    execute format(
      case when _column.required then 'delete from %1$s' else 'update %1$s set %2$I = null' end
        || ' where %2$I not between ''1900-01-01'' and ''2200-12-31''',
      _column.of_table, _column.name);
    execute format('alter table %s alter %I type public.day', _column.of_table, _column.name);
  end loop;
end $$;

/*
 * When something was done, as a phone tells it that may have been without a network since: one of the last days, else now.
 * Whoever could name any moment would break the lists of those who see it.
 */
create or replace function private.lately(_told timestamptz) returns timestamptz language sql stable as $$
  select case when _told between now() - interval '14 days' and now() + interval '1 hour' then _told else now() end
$$;

-- The usual table --------------------------------------------------------------------------------------------------

/*
 * Gives a table the usual rule: a person sees and writes only rows whose owner column holds their id. All columns can be
 * written but `created_at`, generated ones and those in `_server_only`. Keys stay writable because an upsert sets them
 * too; the rule keeps their rows with their owner. Where `_read_only`, the app only reads.
 */
create or replace function own_rows(
  _table regclass, _server_only text[] default '{}', _owner text default 'user_id', _read_only boolean default false
) returns void language plpgsql as $$
declare
  _columns text;
  _link record;
begin
  execute format('alter table %s enable row level security', _table);
  execute format(
    'create policy own_rows on %1$s to authenticated using (%2$I = (select auth.uid())) with check (%2$I = (select auth.uid()))',
    _table, _owner);
  execute format('grant select on %s to authenticated', _table);
  if _read_only then return; end if;

  select string_agg(quote_ident(attname), ', ') into _columns
  from pg_attribute
  where attrelid = _table and attnum > 0 and not attisdropped and attgenerated = ''
    and attname <> 'created_at' and attname <> all (_server_only);
  execute format('grant delete, insert (%2$s), update (%2$s) on %1$s to authenticated', _table, _columns);

  -- A unique key answers before a link does: it would tell a stranger on which days somebody's habit was logged.
  for _link in
    select k.conname, k.confrelid::regclass as parent, child.attname as child, key.attname as key
    from pg_constraint k
    cross join unnest(k.conkey, k.confkey) pair (child, key)
    join pg_attribute child on child.attrelid = k.conrelid and child.attnum = pair.child and child.attname <> _owner
    join pg_attribute key on key.attrelid = k.confrelid and key.attnum = pair.key
    where k.conrelid = _table and k.contype = 'f' and cardinality(k.conkey) = 2
      and exists (select from pg_attribute a where a.attrelid = _table and a.attname = _owner and a.attnum = any (k.conkey))
      and exists (
        select from pg_index i where i.indrelid = _table and i.indisunique and child.attnum = any (i.indkey) and not exists (
          select from pg_attribute a where a.attrelid = _table and a.attname = _owner and a.attnum = any (i.indkey)
        )
      )
  loop
    execute format(
      'create policy %I on %s as restrictive to authenticated using (true) with check (%4$I is null or %4$I in (select %5$I from %3$s))',
      'own ' || _link.conname, _table, _link.parent, _link.child, _link.key);
  end loop;
end $$;

/*
 * For tables whose rows other people see too: turns their rules on and grants columns for reading, adding and changing,
 * each apart. Which rows, the feature's own policies say. Reading covers all columns unless they are named.
 */
create or replace function shared_rows(
  _table regclass, _read text[] default null, _insert text[] default '{}', _update text[] default '{}',
  _delete boolean default false
) returns void language plpgsql as $$
declare
  _grant record;
begin
  execute format('alter table %s enable row level security', _table);
  if _read is null then execute format('grant select on %s to authenticated', _table); end if;
  if _delete then execute format('grant delete on %s to authenticated', _table); end if;
  for _grant in select * from (values ('select', _read), ('insert', _insert), ('update', _update)) v (verb, names) loop
    if cardinality(_grant.names) > 0 then
      execute format('grant %s (%s) on %s to authenticated', _grant.verb,
        (select string_agg(quote_ident(name), ', ') from unnest(_grant.names) name), _table);
    end if;
  end loop;
end $$;

/*
 * Refuses rows in another one's name before any other trigger looks at them. The access rule does so too, but comes after them: by
 * then they have told whether that person is in a pause, or changed what is theirs.
 */
create or replace function in_own_name(_table regclass, _writer text default 'user_id') returns void language plpgsql as $$
begin
  -- Triggers go by their names: "_" stands before all letters.
  execute format(
    'create or replace trigger _in_own_name before insert or update of %2$I on %1$s for each row
     when (current_user = ''authenticated'' and new.%2$I is distinct from auth.uid()) execute function refuse_other_name()',
    _table, _writer);
end $$;

create or replace function refuse_other_name() returns trigger language plpgsql as $$
begin
  raise exception 'new row violates row-level security policy for table "%"', tg_table_name using errcode = '42501';
end $$;

/*
 * Lets the writers of one thing take turns until their transactions end. Whatever looks at other rows to decide on one
 * calls it first: without it, two at the same moment don't see each other. One lock for many rows, as all of them share
 * the server's room for locks.
 */
create or replace function private.take_turns(_what text, _of uuid) returns void language sql as $$
  select pg_advisory_xact_lock(hashtextextended(_what || _of, 0))
$$;
grant execute on function private.take_turns to authenticated;

/* Keeps `updated_at` by the server's clock. It moves at every write, also at two within one transaction. */
create or replace function keep_updated_at(_table regclass) returns void language plpgsql as $$
begin
  execute format(
    'create or replace trigger keep_updated_at before update on %s for each row execute function set_updated_at()', _table);
end $$;

create or replace function set_updated_at() returns trigger language plpgsql as $$
begin
  new.updated_at := greatest(clock_timestamp(), old.updated_at + interval '1 microsecond');
  return new;
end $$;

-- Files that a row names -------------------------------------------------------------------------------------------

/*
 * A file's path in its bucket, from that path or from the address that the app was given for it. What comes from
 * elsewhere stays as it is: the column's own check refuses all that doesn't begin with the writer's folder.
 */
create or replace function private.path_in(_bucket text, _sent text) returns text language sql immutable as $$
  select regexp_replace(_sent, '^(https?://[^/?#]+/storage/v1/object/[a-z]+/)?' || _bucket || '/([^?#]*).*$', '\2')
$$;

-- Work that falls due ----------------------------------------------------------------------------------------------

create table if not exists private.last_done (work text primary key, at timestamptz not null);
-- Where long work has come to, which is done in pieces.
alter table private.last_done add column if not exists reached uuid;

/* For due work that is wanted only so often: true when it is time again, which counts it as done. */
create or replace function private.is_time_for(_work text, _every interval) returns boolean language sql as $$
  insert into private.last_done (work, at) values (_work, now())
  on conflict (work) do update set at = now() where last_done.at <= now() - _every
  returning true
$$;

/*
 * Does what has fallen due, every few seconds: it calls each function named due_…, in a transaction of its own. One that
 * fails or takes too long stops no other and rests for a minute; what went wrong is given back.
 */
create or replace procedure run_due(inout failures text[] default '{}') language plpgsql as $$
declare
  _name text;
begin
  for _name in
    select proname from pg_proc
    where pronamespace = 'public'::regnamespace and proname like 'due\_%' and pronargs = 0 and not exists (
      select from private.last_done where work = proname || ' failed' and at > now() - interval '1 minute'
    )
    order by proname
  loop
    begin
      perform private.mean_to_delete_files();
      execute format('select %I()', _name);
    exception when others or query_canceled then
      failures := failures || format('%s: %s', _name, sqlerrm);
      perform private.is_time_for(_name || ' failed', '0');
    end;
    commit;
  end loop;
end $$;
