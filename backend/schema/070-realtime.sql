-- Live channels: which tables tell of their changes, and who may enter a room.

/*
 * Makes a table live: the app can listen to its new, changed and deleted rows. `_readers` names the feature's own
 * function that takes a row of the table and gives the ids of the people who may read it (uuid[]). With a `_column` only its
 * changes are told, and no new or deleted row.
 */
create or replace function make_live(_table regclass, _readers text, _column text default null) returns void
language plpgsql as $$
begin
  if to_regproc('realtime.tell') is not null then
    execute format('create or replace trigger tell_live after %s on %s for each row %s execute function realtime.tell(%L)',
      coalesce('update of ' || _column, 'insert or update or delete'), _table,
      'when (new.' || _column || ' is distinct from old.' || _column || ')', _readers);
  elsif not exists (select from pg_publication_rel where prrelid = _table) then
    -- The hosted platform reads the changes of published tables itself, and asks their rules who may know of them.
    execute format('alter publication supabase_realtime add table %s', _table);
  end if;
end $$;

-- In a room people see who else is there and hear each other directly. There is none without a guard.
create table if not exists private.guards (
  prefix text primary key,
  may_enter text not null
);

/*
 * Guards all topics that begin with `_prefix`. `_may_enter` names the feature's own function that takes the rest of the
 * topic and a person's id, and says whether they may enter.
 */
create or replace function guard_rooms(_prefix text, _may_enter text) returns void language sql as $$
  insert into private.guards values (_prefix, _may_enter)
  on conflict (prefix) do update set may_enter = excluded.may_enter
$$;

/* Whether somebody may enter a room; null where no guard knows the topic, which then is none. */
create or replace function private.may_enter(_topic text, _uid uuid) returns boolean
language plpgsql security definer set search_path = public, private as $$
declare
  guard private.guards;
  allowed boolean;
begin
  select * into guard from private.guards where starts_with(_topic, prefix) order by length(prefix) desc limit 1;
  if not found then return null; end if;
  execute format('select %I($1, $2)', guard.may_enter) into allowed using substr(_topic, length(guard.prefix) + 1), _uid;
  return coalesce(allowed, false);
end $$;

-- The hosted platform asks a rule of its own about channels that the app calls private.
do $$
begin
  if to_regclass('realtime.messages') is null then return; end if;
  grant execute on function private.may_enter to authenticated;
  drop policy if exists "guarded rooms" on realtime.messages;
  create policy "guarded rooms" on realtime.messages to authenticated
    using ((select private.session_stands()) and private.may_enter(realtime.topic(), (select auth.uid())))
    with check ((select private.session_stands()) and private.may_enter(realtime.topic(), (select auth.uid())));
end $$;
