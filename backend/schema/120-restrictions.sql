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

/* Whether somebody may not reach others just now. For procedures and triggers. */
create or replace function is_restricted(_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from user_restrictions
    where user_id = _user and kind <> 'warn' and lifted_at is null and starts_at <= now()
      and (ends_at is null or ends_at > now())
  )
$$;
