-- Pauses in reaching others. What a person keeps for themselves is never touched by them.

-- Written by staff procedures alone. A "warn" restricts nothing.
create table if not exists user_restrictions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references accounts on delete cascade,
  kind text not null check (kind in ('warn', 'timeout', 'suspend', 'ban')),
  reason text check (char_length(reason) <= 2000),
  rule text check (char_length(rule) <= 200),
  starts_at timestamptz not null default now(),
  -- Empty: until it is lifted.
  ends_at timestamptz,
  lifted_at timestamptz
);
create index if not exists user_restrictions_user on user_restrictions (user_id);
alter table user_restrictions enable row level security;

/* The pause that somebody is in just now, if any: the one that lasts longest. */
create or replace function private.restriction_of(_user uuid) returns setof user_restrictions
language sql stable security definer set search_path = public as $$
  select * from user_restrictions
  where user_id = _user and kind <> 'warn' and lifted_at is null and starts_at <= now()
    and (ends_at is null or ends_at > now())
  order by ends_at desc nulls first limit 1
$$;

/* Whether somebody may not reach others just now. For procedures and triggers. */
create or replace function is_restricted(_user uuid) returns boolean language sql stable as $$
  select exists (select from private.restriction_of(_user))
$$;

/*
 * Refuses what would reach others while its writer is in a pause, in the words that the app reads. Procedures call it
 * first: `perform refuse_restricted()`.
 */
create or replace function refuse_restricted(_user uuid default auth.uid()) returns void language plpgsql stable as $$
declare
  _pause user_restrictions;
begin
  select * into _pause from private.restriction_of(_user);
  if found then
    raise exception 'restricted:%:%', _pause.kind,
      coalesce(to_char(_pause.ends_at at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS"Z"'), 'forever');
  end if;
end $$;

/* The same for a table that the app writes into directly: nobody in a pause adds or changes rows there. */
create or replace function refuse_restricted_in(_table regclass) returns void language plpgsql as $$
begin
  execute format(
    'create or replace trigger refuse_restricted before insert or update on %s
     for each statement execute function refuse_restricted_writer()', _table);
end $$;

create or replace function refuse_restricted_writer() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform refuse_restricted();
  return null;
end $$;
