-- Live channels: which tables tell of their changes, and who may enter a room.

/*
 * Makes a table live: the app can listen to its new, changed and deleted rows. `_readers` names the feature's own
 * function that takes a row of the table and gives the ids of the people who may read it (uuid[]).
 */
create or replace function make_live(_table regclass, _readers text) returns void language plpgsql as $$
begin
  execute format(
    'create or replace trigger tell_live after insert or update or delete on %s for each row execute function tell_live(%L)',
    _table, _readers);
end $$;

-- In a room people see who else is there and hear each other directly, so a room of a circle or chat needs a guard.
create table if not exists realtime.guards (
  prefix text primary key,
  may_enter text not null
);

/*
 * Guards all topics that begin with `_prefix`. `_may_enter` names the feature's own function that takes the rest of the
 * topic and a person's id, and says whether they may enter.
 */
create or replace function guard_rooms(_prefix text, _may_enter text) returns void language sql as $$
  insert into realtime.guards values (_prefix, _may_enter)
  on conflict (prefix) do update set may_enter = excluded.may_enter
$$;

/* Topics without a guard are open to everybody signed in: row changes have readers of their own. */
create or replace function realtime.may_join(_topic text, _uid uuid) returns boolean language plpgsql as $$
declare
  guard realtime.guards;
  allowed boolean;
begin
  if _uid is null then return false; end if;
  select * into guard from realtime.guards where starts_with(_topic, prefix) order by length(prefix) desc limit 1;
  if not found then return true; end if;
  execute format('select %I($1, $2)', guard.may_enter) into allowed using substr(_topic, length(guard.prefix) + 1), _uid;
  return coalesce(allowed, false);
end $$;
