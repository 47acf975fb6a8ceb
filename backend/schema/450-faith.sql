-- Faith: what a person notes of their prayers and of Ramadan. It is for them alone: no notice, live channel or procedure tells of
-- it. Rows are found by their date; which night of the month that was is worked out when it is shown.

create table if not exists faith_settings (
  user_id uuid primary key default auth.uid() references accounts on delete cascade,
  ramadan_on boolean not null default false,
  hijri_on boolean not null default false,
  moon_shift int not null default 0 check (moon_shift between -1 and 1),
  shab_e_barat boolean not null default false,
  prayer_on boolean not null default false,
  qaza_on boolean not null default false,
  jumuah_on boolean not null default true,
  -- A city of the app's list, or a place by its coordinates.
  city_key text check (char_length(city_key) <= 60),
  city_lat numeric check (city_lat between -90 and 90),
  city_lon numeric check (city_lon between -180 and 180),
  city_tz text check (char_length(city_tz) <= 64),
  -- Empty: as usual in the city's country.
  method text check (char_length(method) <= 30),
  hanafi_asr boolean,
  high_lat text check (high_lat in ('recommended', 'middle', 'seventh', 'twilight', 'none')),
  offsets jsonb not null default '{}' check (jsonb_typeof(offsets) = 'object' and octet_length(offsets::text) <= 300),
  remind text[] not null default '{}' check (remind <@ '{fajr,dhuhr,asr,maghrib,isha}' and cardinality(remind) <= 5),
  fajr_in_quiet boolean not null default false,
  updated_at timestamptz not null default now()
);
select own_rows('faith_settings', '{updated_at}');
select keep_updated_at('faith_settings');

create table if not exists ramadan_years (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  hijri_year int not null check (hijri_year between 1300 and 1600),
  first_fast_on day not null,
  eid_on day check (eid_on - first_fast_on in (29, 30)),
  updated_at timestamptz not null default now(),
  primary key (user_id, hijri_year)
);
select own_rows('ramadan_years', '{updated_at}');
select keep_updated_at('ramadan_years');

create table if not exists ramadan_days (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  on_date day not null,
  fasting text check (fasting in ('fasted', 'not_today')),
  taraweeh boolean not null default false,
  quran_pages int check (quran_pages between 0 and 99),
  updated_at timestamptz not null default now(),
  primary key (user_id, on_date)
);
select own_rows('ramadan_days', '{updated_at}');
select keep_updated_at('ramadan_days');

create table if not exists ramadan_answers (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  written_on day not null,
  question_id int not null check (question_id between 1 and 1000),
  body text not null check (body ~ '\S' and char_length(body) <= 4000),
  updated_at timestamptz not null default now(),
  primary key (user_id, written_on)
);
select own_rows('ramadan_answers', '{updated_at}');
select keep_updated_at('ramadan_answers');

create table if not exists prayer_log (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  on_date day not null,
  prayer text not null check (prayer in ('fajr', 'dhuhr', 'asr', 'maghrib', 'isha')),
  state text not null default 'prayed' check (state in ('prayed', 'not_today')),
  primary key (user_id, on_date, prayer)
);
select own_rows('prayer_log');

-- Prayers to make up.
create table if not exists prayer_qaza (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  prayer text not null check (prayer in ('fajr', 'dhuhr', 'asr', 'maghrib', 'isha', 'witr')),
  owed_on day,
  made_up_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists prayer_qaza_user on prayer_qaza (user_id, created_at);
select own_rows('prayer_qaza');
