-- Skincare: what stands on a person's shelf, words they want to avoid, how their skin felt, and photos of it. Only their
-- owner ever sees them.

create table if not exists skin_products (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  name text not null check (char_length(name) between 1 and 80),
  brand text check (char_length(brand) between 1 and 60),
  category text not null default 'other' check (char_length(category) between 1 and 40),
  actives text[] not null default '{}'
    check (cardinality(actives) <= 16 and char_length(array_to_string(actives, '')) <= 640),
  opened_on day,
  pao_months int check (pao_months between 1 and 60),
  expires_on day,
  -- A spot on which it is tried first.
  patch_started_on day,
  patch_status text check (patch_status in ('watching', 'fine', 'reacted')),
  note text check (char_length(note) between 1 and 500),
  -- One that is wished for and not there yet.
  to_try boolean not null default false,
  ingredients text check (char_length(ingredients) between 1 and 4000),
  -- Its label.
  photo_path text check (char_length(photo_path) <= 400 and starts_with(photo_path, user_id::text || '/products/')),
  -- Finished.
  archived_at timestamptz,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default clock_timestamp(),
  unique (id, user_id)
);
create index if not exists skin_products_shelf on skin_products (user_id, created_at desc) where archived_at is null;
create index if not exists skin_products_user on skin_products (user_id, created_at desc);
-- Tells whether anything names a photo.
create index if not exists skin_products_photo on skin_products (photo_path) where photo_path is not null;
select own_rows('skin_products', '{updated_at}');
select keep_updated_at('skin_products');

-- Steps of routines were there before the products that they use.
select amend('routine_steps', 'products of one''s own', $$
  update routine_steps set product_id = null where product_id is not null;
$$);
do $$
begin
  if not exists (select from pg_constraint where conname = 'routine_steps_product_id_user_id_fkey') then
    alter table routine_steps add foreign key (product_id, user_id)
      references skin_products (id, user_id) on delete set null (product_id);
  end if;
end $$;
create index if not exists routine_steps_product on routine_steps (product_id) where product_id is not null;

select amend('skin_avoid', 'when it was changed',
  'alter table skin_avoid add updated_at timestamptz not null default now()');
create table if not exists skin_avoid (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  word text not null check (char_length(word) between 1 and 60),
  note text check (char_length(note) between 1 and 200),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select keep_updated_at('skin_avoid');
create unique index if not exists skin_avoid_word on skin_avoid (user_id, lower(word));
select own_rows('skin_avoid', '{updated_at}');

/* 50 words a person. One that is sent again isn't one more. */
create or replace function keep_skin_avoid_few() returns trigger language plpgsql as $$
begin
  perform private.take_turns('skin_avoid', new.user_id);
  if 50 <= (select count(*) from skin_avoid where user_id = new.user_id and id <> new.id) then
    raise exception 'skin_avoid_full';
  end if;
  return new;
end $$;
create or replace trigger keep_skin_avoid_few before insert on skin_avoid
  for each row execute function keep_skin_avoid_few();

create table if not exists skin_checkins (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  feel int not null check (feel between 1 and 5),
  tags text[] not null default '{}' check (cardinality(tags) <= 12 and char_length(array_to_string(tags, '')) <= 480),
  factors text[] not null default '{}'
    check (cardinality(factors) <= 12 and char_length(array_to_string(factors, '')) <= 480),
  note text check (char_length(note) between 1 and 500),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (user_id, local_date)
);
select own_rows('skin_checkins', '{updated_at}');
select keep_updated_at('skin_checkins');

create table if not exists skin_photos (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  -- A row that is sent again because its answer got lost ends as a duplicate.
  path text not null unique check (char_length(path) <= 400 and starts_with(path, user_id::text || '/')),
  -- A copy for lists; null where none could be made.
  small_path text unique check (char_length(small_path) <= 400 and starts_with(small_path, user_id::text || '/')),
  area text not null default 'front' check (area in ('front', 'left', 'right', 'other')),
  note text check (char_length(note) between 1 and 500),
  created_at timestamptz not null default clock_timestamp()
);
create index if not exists skin_photos_day on skin_photos (user_id, local_date);
select own_rows('skin_photos');

select make_bucket('skin-photos', false, 50_000_000, '{image/jpeg,image/png,image/webp}');
