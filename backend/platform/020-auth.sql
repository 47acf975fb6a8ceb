-- Signing in. Only the server's own sign-in code reads these tables: no role of a request has a right on them.
-- A hosted backend brings its own; there this file is left out.

alter table auth.users
  add column if not exists email_confirmed_at timestamptz,
  add column if not exists password_hash text,
  add column if not exists providers text[] not null default '{email}',
  add column if not exists last_sign_in_at timestamptz,
  add column if not exists updated_at timestamptz not null default now();

-- Each counts for an hour, whatever was sent after it: anybody may ask for one more.
create table if not exists auth.codes (
  user_id uuid not null references auth.users on delete cascade,
  kind text not null check (kind in ('email', 'signup', 'recovery', 'email_change')),
  address text not null,
  code_hash text not null,
  tries int not null default 0,
  sent_at timestamptz not null default now()
);
alter table auth.codes drop column if exists password_hash, add column if not exists digits int not null default 6;
alter table auth.codes
  drop constraint if exists codes_pkey,
  -- Of a change of address, which both addresses confirm.
  add column if not exists new_address text,
  add column if not exists confirmed boolean not null default false;
create index if not exists codes_user on auth.codes (user_id, kind);
create index if not exists codes_address on auth.codes (address, kind);

-- A new account's password, until its mail is answered by somebody who knows it. So nobody can leave a password on
-- somebody else's address and wait for them to confirm it some other way.
create table if not exists auth.new_passwords (
  user_id uuid primary key references auth.users on delete cascade,
  token_hash text not null unique,
  password_hash text not null,
  sent_at timestamptz not null default now()
);

create table if not exists auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  turn int not null default 0,
  aal text not null default 'aal1' check (aal in ('aal1', 'aal2')),
  amr jsonb not null,
  created_at timestamptz not null default now(),
  refreshed_at timestamptz not null default now()
);
create index if not exists sessions_user on auth.sessions (user_id);
grant select on auth.sessions to postgres;
-- The turn whose refresh token was exchanged for the current one.
alter table auth.sessions add column if not exists turn_before int;

-- What a browser sign-in brings back to the app, to be exchanged once by whoever started it.
create table if not exists auth.browser_codes (
  code_hash text primary key,
  user_id uuid not null references auth.users on delete cascade,
  challenge text not null,
  made_at timestamptz not null default now()
);
create index if not exists browser_codes_user on auth.browser_codes (user_id);

create table if not exists auth.factors (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  friendly_name text,
  secret text not null,
  status text not null default 'unverified' check (status in ('unverified', 'verified')),
  last_step bigint not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index if not exists factors_user on auth.factors (user_id);
