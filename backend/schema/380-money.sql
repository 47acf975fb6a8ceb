-- Money: what was spent and received, what repeats, what is lent, and savings committees. Only their owner ever sees them.
-- Amounts are whole minor units of their own currency, and nothing adds two currencies up.

create table if not exists money_prefs (
  user_id uuid primary key default auth.uid() references accounts on delete cascade,
  -- Null until one was chosen: amounts can be hidden before that.
  currency text check (currency ~ '^[A-Z]{3}$'),
  show_mood_link boolean not null default true,
  hide_amounts boolean not null default false,
  money_in boolean not null default false,
  hidden_builtins text[] not null default '{}'
    check (cardinality(hidden_builtins) <= 20 and char_length(array_to_string(hidden_builtins, '')) <= 400),
  evening_reminder time,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select own_rows('money_prefs', '{updated_at}');
select keep_updated_at('money_prefs');

-- A person's own categories. Entries keep their id as the category's key, also once it was put away.
create table if not exists money_categories (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  name text not null check (char_length(name) between 1 and 40),
  emoji text check (char_length(emoji) between 1 and 20),
  sort_order int not null default 0,
  archived_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists money_categories_user on money_categories (user_id);
select own_rows('money_categories', '{sort_order}');

-- What falls due every week or month. It adds nothing by itself: an entry is made when its owner taps the day that is due.
create table if not exists money_recurring (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  amount_minor bigint not null check (amount_minor between 1 and 100000000000),
  currency text not null check (currency ~ '^[A-Z]{3}$'),
  category text not null default 'other' check (char_length(category) between 1 and 60),
  note text check (char_length(note) between 1 and 280),
  every text not null check (every in ('week', 'month')),
  day_of_month int check (day_of_month between 1 and 31),
  weekday int check (weekday between 0 and 6),
  starts_on day not null,
  paused_at timestamptz,
  ended_at timestamptz,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  constraint money_recurring_day check (case every when 'week' then weekday is not null and day_of_month is null
    else day_of_month is not null and weekday is null end),
  unique (id, user_id)
);
create index if not exists money_recurring_user on money_recurring (user_id);
select own_rows('money_recurring', '{updated_at}');
select keep_updated_at('money_recurring');

-- Due days that were let go.
create table if not exists money_recurring_skips (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  recurring_id uuid not null,
  local_date day not null,
  created_at timestamptz not null default now(),
  -- With the owner in the key nobody learns from a conflict what somebody else has paid.
  primary key (user_id, recurring_id, local_date),
  foreign key (recurring_id, user_id) references money_recurring (id, user_id) on delete cascade
);
create index if not exists money_recurring_skips_rule on money_recurring_skips (recurring_id, user_id);
select own_rows('money_recurring_skips');

create table if not exists money_entries (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  kind text not null default 'spent' check (kind in ('spent', 'received')),
  amount_minor bigint not null check (amount_minor between 1 and 100000000000),
  currency text not null check (currency ~ '^[A-Z]{3}$'),
  category text not null default 'other' check (char_length(category) between 1 and 60),
  note text check (char_length(note) between 1 and 280),
  paid_with text check (paid_with in ('cash', 'card', 'jazzcash', 'easypaisa', 'bank', 'other')),
  receipt_path text check (char_length(receipt_path) <= 400 and starts_with(receipt_path, user_id::text || '/')),
  recurring_id uuid,
  -- The due day that it settles, whatever day it is moved to later.
  due_on day,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default clock_timestamp(),
  unique (user_id, recurring_id, due_on),
  foreign key (recurring_id, user_id) references money_recurring (id, user_id) on delete set null (recurring_id)
);
create index if not exists money_entries_day on money_entries (user_id, local_date);
create index if not exists money_entries_rule on money_entries (recurring_id, user_id) where recurring_id is not null;
-- Tells whether anything names a photo.
create index if not exists money_entries_receipt on money_entries (receipt_path) where receipt_path is not null;
select own_rows('money_entries', '{due_on,updated_at}');
select keep_updated_at('money_entries');

create or replace function keep_due_day() returns trigger language plpgsql as $$
begin
  new.due_on := case when new.recurring_id is not null then new.local_date end;
  return new;
end $$;
create or replace trigger keep_due_day before insert on money_entries for each row execute function keep_due_day();

create table if not exists money_owe (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  person text not null check (char_length(person) between 1 and 60),
  direction text not null check (direction in ('lent', 'borrowed')),
  amount_minor bigint not null check (amount_minor between 1 and 100000000000),
  currency text not null check (currency ~ '^[A-Z]{3}$'),
  note text check (char_length(note) between 1 and 280),
  local_date day not null,
  settled_on day,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default clock_timestamp()
);
create index if not exists money_owe_user on money_owe (user_id, settled_on, local_date);
select own_rows('money_owe', '{updated_at}');
select keep_updated_at('money_owe');

-- Rotating savings committees: everybody puts in the same each turn, and one of them takes the pot.
create table if not exists money_committees (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  name text not null check (char_length(name) between 1 and 60),
  contribution_minor bigint not null check (contribution_minor between 1 and 100000000000),
  currency text not null check (currency ~ '^[A-Z]{3}$'),
  members int not null check (members between 2 and 60),
  every text not null check (every in ('week', 'month')),
  starts_on day not null,
  my_turn int check (my_turn between 1 and members),
  note text check (char_length(note) between 1 and 280),
  ended_at timestamptz,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (id, user_id)
);
create index if not exists money_committees_user on money_committees (user_id);
select own_rows('money_committees', '{updated_at}');
select keep_updated_at('money_committees');

create table if not exists money_committee_paid (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  committee_id uuid not null,
  period int not null check (period between 1 and 60),
  paid_on day not null,
  created_at timestamptz not null default now(),
  primary key (user_id, committee_id, period),
  foreign key (committee_id, user_id) references money_committees (id, user_id) on delete cascade
);
create index if not exists money_committee_paid_committee on money_committee_paid (committee_id, user_id);
select own_rows('money_committee_paid');

select make_bucket('money-receipts', false, 25_000_000, '{image/jpeg,image/png,image/webp}');
