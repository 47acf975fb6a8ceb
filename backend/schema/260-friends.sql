-- The Friends book: one private page a person. Nobody but its owner ever sees a page, and whom it is about is never told.

select amend('friend_pages', 'its owner in the key', 'alter table friend_pages add unique (id, owner_id)');
create table if not exists friend_pages (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null default auth.uid() references accounts on delete cascade,
  client_id uuid not null unique default gen_random_uuid(),
  name text not null check (char_length(name) between 1 and 80),
  nickname text check (char_length(nickname) <= 40),
  how_met text check (char_length(how_met) <= 1000),
  met_on day,
  met_on_precision text check (met_on_precision = 'year'),
  birthday_month smallint check (birthday_month between 1 and 12),
  birthday_day smallint check (birthday_day between 1 and 31),
  birthday_year smallint check (birthday_year between 1900 and 2200),
  phone text check (char_length(phone) <= 32),
  birthday_remind text check (birthday_remind in ('day_of', 'day_before', 'week_before')),
  in_memory boolean not null default false,
  put_away_at timestamptz,
  keep_in_touch_days int check (keep_in_touch_days between 1 and 3650),
  -- The person's own account. It leaves the page as it was when they leave.
  linked_user_id uuid references accounts on delete set null,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (owner_id, linked_user_id),
  unique (id, owner_id)
);
create index if not exists friend_pages_linked on friend_pages (linked_user_id);
select own_rows('friend_pages', '{linked_user_id}', 'owner_id');
select keep_updated_at('friend_pages');

select amend('friend_notes', 'its owner in the key', $$
  alter table friend_notes drop constraint friend_notes_friend_id_fkey,
    add foreign key (friend_id, owner_id) references friend_pages (id, owner_id) on delete cascade
$$);
create table if not exists friend_notes (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null default auth.uid() references accounts on delete cascade,
  client_id uuid not null unique default gen_random_uuid(),
  friend_id uuid not null,
  kind text not null check (kind in ('talked', 'met', 'thanks', 'note')),
  body text check (char_length(body) <= 20000),
  local_date day not null,
  created_at timestamptz not null default now(),
  foreign key (friend_id, owner_id) references friend_pages (id, owner_id) on delete cascade
);
create index if not exists friend_notes_newest on friend_notes (friend_id, created_at desc);
create index if not exists friend_notes_day on friend_notes (owner_id, local_date);
select own_rows('friend_notes', _owner => 'owner_id');

select amend('friend_mentions', 'its owner in the key', $$
  alter table friend_mentions drop constraint friend_mentions_friend_id_fkey,
    add foreign key (friend_id, owner_id) references friend_pages (id, owner_id) on delete cascade
$$);
create table if not exists friend_mentions (
  owner_id uuid not null default auth.uid() references accounts on delete cascade,
  friend_id uuid not null,
  local_date day not null,
  source text not null check (source in ('day', 'diary')),
  created_at timestamptz not null default now(),
  primary key (owner_id, friend_id, local_date, source),
  foreign key (friend_id, owner_id) references friend_pages (id, owner_id) on delete cascade
);
create index if not exists friend_mentions_friend on friend_mentions (friend_id);
create index if not exists friend_mentions_day on friend_mentions (owner_id, local_date);
select own_rows('friend_mentions', _owner => 'owner_id');

/*
 * Notes which account a page is about. Nothing reaches that person, so a block is no reason to refuse, and refusing would
 * tell who blocked whom.
 */
create or replace function link_friend_page(_page_id uuid, _user_id uuid) returns text
language plpgsql security definer set search_path = public as $$
begin
  if _user_id = auth.uid() or not exists (select from accounts where id = _user_id) then return 'not_available'; end if;
  update friend_pages set linked_user_id = _user_id, updated_at = now() where id = _page_id and owner_id = auth.uid();
  return case when found then 'linked' else 'not_available' end;
exception when unique_violation then
  return 'already_linked';
end $$;
grant execute on function link_friend_page to authenticated;

create or replace function unlink_friend_page(_page_id uuid) returns text
language plpgsql security definer set search_path = public as $$
begin
  update friend_pages set linked_user_id = null, updated_at = now() where id = _page_id and owner_id = auth.uid();
  return case when found then 'unlinked' else 'not_available' end;
end $$;
grant execute on function unlink_friend_page to authenticated;
