-- Food: what was eaten, favourites, and foods typed in from a pack. Only their owner ever sees them.

select amend('food_logs', 'in the order of writing', $$
  alter table food_logs alter created_at set default clock_timestamp()
$$);
create table if not exists food_logs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  meal text not null check (meal in ('breakfast', 'lunch', 'dinner', 'snack')),
  name text not null check (char_length(name) between 1 and 500),
  brand text check (char_length(brand) <= 500),
  portion text check (char_length(portion) <= 500),
  -- The figures are those of the portion eaten.
  kcal numeric check (kcal between 0 and 1000000),
  protein_g numeric check (protein_g between 0 and 1000000),
  carbs_g numeric check (carbs_g between 0 and 1000000),
  fat_g numeric check (fat_g between 0 and 1000000),
  source text not null default 'manual' check (char_length(source) <= 40),
  external_id text check (char_length(external_id) <= 200),
  image_url text check (char_length(image_url) <= 2000),
  photo_path text check (starts_with(photo_path, user_id || '/')),
  -- What naming the dishes of a photo gave: a range, the namer's model and the dishes.
  kcal_low numeric check (kcal_low between 0 and 1000000),
  kcal_high numeric check (kcal_high between 0 and 1000000),
  est_source text check (est_source = 'photo'),
  est_model text check (char_length(est_model) <= 200),
  dishes jsonb check (jsonb_typeof(dishes) = 'array' and jsonb_array_length(dishes) <= 6),
  -- A copied meal arrives as one statement, and keeps its order by this.
  created_at timestamptz not null default clock_timestamp()
);
create index if not exists food_logs_day on food_logs (user_id, local_date);
create index if not exists food_logs_newest on food_logs (user_id, created_at desc);
-- Tells whether anything names a photo.
create index if not exists food_logs_photo on food_logs (photo_path) where photo_path is not null;
select own_rows('food_logs');
-- What was taken out by mistake goes back to its place in the day.
grant insert (created_at) on food_logs to authenticated;

create table if not exists food_favourites (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  fav_key text not null check (char_length(fav_key) between 1 and 500),
  name text not null check (char_length(name) between 1 and 200),
  brand text check (char_length(brand) <= 200),
  source text not null default 'manual' check (source in ('manual', 'openfoodfacts', 'my_food')),
  external_id text check (char_length(external_id) <= 200),
  kcal100 numeric check (kcal100 between 0 and 1000000),
  protein100 numeric check (protein100 between 0 and 1000000),
  carbs100 numeric check (carbs100 between 0 and 1000000),
  fat100 numeric check (fat100 between 0 and 1000000),
  serving text check (char_length(serving) <= 80),
  image_url text check (char_length(image_url) <= 500),
  created_at timestamptz not null default now(),
  primary key (user_id, fav_key)
);
select own_rows('food_favourites');

create table if not exists my_foods (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  name text not null check (char_length(name) between 1 and 120),
  brand text check (char_length(brand) between 1 and 120),
  kcal100 numeric check (kcal100 between 0 and 900),
  protein100 numeric check (protein100 between 0 and 100),
  carbs100 numeric check (carbs100 between 0 and 100),
  fat100 numeric check (fat100 between 0 and 100),
  serving_g numeric check (serving_g between 1 and 5000),
  created_at timestamptz not null default now(),
  unique nulls not distinct (user_id, name, brand)
);
select own_rows('my_foods');

select make_bucket('food-photos', false, 25_000_000, '{image/jpeg,image/png,image/webp}');
