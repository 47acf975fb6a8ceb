-- Live changes, as the server tells them to whoever listens.

create schema if not exists realtime;
grant usage on schema realtime to postgres;

-- Kept for a few minutes, until everybody who listens has heard of them.
create table if not exists realtime.changes (
  id bigint generated always as identity primary key,
  table_name text not null,
  operation text not null,
  new_row jsonb,
  old_row jsonb,
  readers uuid[] not null,
  at timestamptz not null default now()
);
create index if not exists changes_at on realtime.changes (at);

/*
 * A trigger that tells listeners about a row. Its argument names the function that takes the row and gives the ids of
 * the people who may read it (uuid[]): worked out once here, which also serves deleted rows.
 */
create or replace function realtime.tell() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _readers uuid[];
  _id bigint;
begin
  execute format('select %I($1)', tg_argv[0]) into _readers using coalesce(new, old);
  if cardinality(_readers) > 0 then
    insert into realtime.changes (table_name, operation, new_row, old_row, readers)
    values (tg_table_name, tg_op, to_jsonb(new), to_jsonb(old), _readers)
    returning id into _id;
    perform pg_notify('live', _id::text);
  end if;
  return null;
end $$;
