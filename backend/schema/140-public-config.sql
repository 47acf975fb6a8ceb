-- What the operator sets for everybody, such as whether a costly feature runs.

create table if not exists app_config (
  key text primary key check (char_length(key) between 1 and 100),
  value jsonb not null,
  updated_at timestamptz not null default now()
);
alter table app_config enable row level security;
select keep_updated_at('app_config');

/* All of it, by key. Nothing secret belongs here: every member's phone may read it. */
create or replace function public_config() returns jsonb
language sql stable security definer set search_path = public as $$
  select coalesce(jsonb_object_agg(key, value), '{}') from app_config
$$;
grant execute on function public_config to authenticated;
