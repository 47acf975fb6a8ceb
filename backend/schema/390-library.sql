-- The library: what a person watches, reads, listens to or plays, with its story, thoughts and kept lines. Nobody else sees
-- any of it; only titles that several people took from a catalogue are suggested to others.

-- Whoever knows a person and a book can work out the id that it has on their shelf, and that of its story's first line. So an
-- id is taken for its owner alone: a key of all people would answer strangers whether it is there, and could be taken first.
select amend(name, 'ids of its owner alone',
  format('alter table %1$s drop constraint %1$s_pkey, add primary key (user_id, id)', name))
from unnest('{library_items,library_events,library_moments}'::text[]) name;

create table if not exists library_items (
  id uuid not null default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  -- The shelf.
  niche text not null check (niche ~ '^[a-z0-9_]{2,30}$'),
  title text not null check (char_length(title) between 1 and 200),
  creator text check (char_length(creator) <= 200),
  status text not null default 'interested' check (status in ('interested', 'planned', 'doing', 'done', 'dropped')),
  note text check (char_length(note) <= 4000),
  cover_url text check (char_length(cover_url) <= 1000),
  year int check (year between -5000 and 2200),
  external_source text check (char_length(external_source) <= 40),
  external_id text check (char_length(external_id) <= 200),
  rating int check (rating between 1 and 5),
  started_on day,
  finished_on day,
  labels text[] not null default '{}',
  progress numeric check (progress between 0 and 99999),
  progress_total int check (progress_total between 1 and 99999),
  -- Its place among what comes next.
  up_next_pos int,
  comfort_excluded boolean not null default false,
  feel_tags text[] not null default '{}',
  heads_up text[] not null default '{}',
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_id, id),
  unique (id, user_id),
  -- The app knows these by their names.
  constraint library_dates_ok check (finished_on >= started_on),
  constraint library_labels_sane check (cardinality(labels) <= 12 and array_position(labels, null) is null
    and char_length(array_to_string(labels, '')) <= 480),
  constraint library_feel_tags_ok check (cardinality(feel_tags) <= 3 and feel_tags <@ '{comforting,hopeful,funny,light,tense,dark,sad,reflective,adventurous,informative,slow,fast}'),
  constraint library_heads_up_ok check (cardinality(heads_up) <= 6 and array_position(heads_up, null) is null
    and char_length(array_to_string(heads_up, '')) <= 240),
  constraint library_up_next_range check (up_next_pos between 1 and 5)
);
create index if not exists library_items_shelf on library_items (user_id, updated_at desc);
create unique index if not exists library_items_up_next on library_items (user_id, up_next_pos) where up_next_pos is not null;
create index if not exists library_items_titles on library_items (niche, lower(title) text_pattern_ops)
  where external_id is not null;
select own_rows('library_items', '{up_next_pos,updated_at}');
select keep_updated_at('library_items');

-- Each change of status: together they are a thing's story.
create table if not exists library_events (
  id uuid not null default gen_random_uuid(),
  item_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  from_status text check (from_status in ('interested', 'planned', 'doing', 'done', 'dropped')),
  to_status text not null check (to_status in ('interested', 'planned', 'doing', 'done', 'dropped')),
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_id, id),
  foreign key (item_id, user_id) references library_items (id, user_id) on delete cascade
);
create index if not exists library_events_item on library_events (item_id, user_id);
create index if not exists library_events_day on library_events (user_id, local_date);
select own_rows('library_events');

-- Thoughts on a thing, each of its day.
create table if not exists library_notes (
  id uuid primary key default gen_random_uuid(),
  item_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  mood text check (char_length(mood) <= 40),
  body text not null check (char_length(body) between 1 and 4000),
  created_at timestamptz not null default clock_timestamp(),
  foreign key (item_id, user_id) references library_items (id, user_id) on delete cascade
);
create index if not exists library_notes_item on library_notes (item_id, user_id);
create index if not exists library_notes_day on library_notes (user_id, local_date);
select own_rows('library_notes');

-- Lines worth keeping.
create table if not exists library_quotes (
  id uuid primary key default gen_random_uuid(),
  item_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  body text not null check (char_length(body) between 1 and 4000),
  location text check (char_length(location) <= 200),
  local_date day not null,
  mood text check (char_length(mood) <= 40),
  created_at timestamptz not null default clock_timestamp(),
  foreign key (item_id, user_id) references library_items (id, user_id) on delete cascade
);
create index if not exists library_quotes_item on library_quotes (item_id, user_id);
create index if not exists library_quotes_day on library_quotes (user_id, local_date);
select own_rows('library_quotes');

-- What a day tells of a thing beside its status: half of it read, tags, a place among what comes next.
create table if not exists library_moments (
  id uuid not null default gen_random_uuid(),
  item_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  kind text not null check (char_length(kind) between 1 and 40),
  detail text check (char_length(detail) <= 400),
  created_at timestamptz not null default clock_timestamp(),
  primary key (user_id, id),
  foreign key (item_id, user_id) references library_items (id, user_id) on delete cascade
);
create index if not exists library_moments_item on library_moments (item_id, user_id);
create index if not exists library_moments_day on library_moments (user_id, local_date);
select own_rows('library_moments');

-- How often a kept line has come back on Today, and whether it may again.
create table if not exists library_resurface (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  kind text not null check (kind in ('quote', 'note')),
  ref_id uuid not null,
  weight double precision not null default 1 check (weight between 0.01 and 1),
  shown_count int not null default 0,
  last_shown_on day,
  last_shown_at timestamptz,
  muted boolean not null default false,
  created_at timestamptz not null default now(),
  primary key (user_id, kind, ref_id)
);
create index if not exists library_resurface_day on library_resurface (user_id, last_shown_on);
select own_rows('library_resurface');

/*
 * What comes next, whole and in its order: five things at most, each once, and the caller's own. Only rows whose place
 * changes are written, as the shelves are ordered by `updated_at`.
 */
create or replace function library_set_up_next(_ids uuid[]) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('library_up_next', auth.uid());
  if cardinality(_ids) > 5 then raise exception 'up_next_full'; end if;
  -- Another phone may have taken one of them off its shelf just now.
  _ids := array(
    select id from unnest(_ids) with ordinality given (id, at)
    where id in (select own.id from library_items own where own.user_id = auth.uid())
    group by id order by min(at));
  -- First those that leave a place: no two may ever hold the same.
  update library_items set up_next_pos = null
  where user_id = auth.uid() and up_next_pos is not null and up_next_pos is distinct from array_position(_ids, id);
  update library_items set up_next_pos = array_position(_ids, id)
  where user_id = auth.uid() and id = any (_ids) and up_next_pos is null;
end $$;
grant execute on function library_set_up_next to authenticated;

/* What came after a thing that was taken off its shelf moves up, one after another: no two may ever hold the same place. */
create or replace function close_up_next() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('library_up_next', old.user_id);
  for _place in old.up_next_pos + 1 .. 5 loop
    update library_items set up_next_pos = _place - 1 where user_id = old.user_id and up_next_pos = _place;
  end loop;
  return null;
end $$;
create or replace trigger close_up_next after delete on library_items
  for each row when (old.up_next_pos is not null) execute function close_up_next();

/*
 * The one kept line that comes back on a day: the last one again, or a new one, which is noted as shown. Lines that came
 * less often come sooner. `_another` asks for a new one; three are a day's most. On a hard day rest lines of things with
 * a heads-up, and those that were kept in a hard mood. `more` tells whether another one may come.
 */
create or replace function library_line(_today day, _hard boolean default false, _another boolean default false)
returns table (
  kind text, id uuid, item_id uuid, title text, niche text, cover_url text, body text, location text, local_date day,
  mood text, more boolean
) language plpgsql set search_path = public as $$
#variable_conflict use_column
declare
  _shown int;
  _kind text;
  _id uuid;
begin
  -- Two cards that ask at once get the same line.
  perform private.take_turns('library_line', auth.uid());
  select count(*) into _shown from library_resurface where user_id = auth.uid() and last_shown_on = _today;

  if not coalesce(_another, false) then
    select last.kind, last.ref_id into _kind, _id from (
      select kind, ref_id, muted from library_resurface
      where user_id = auth.uid() and last_shown_on = _today order by last_shown_at desc nulls last limit 1
    ) last
    join private.library_lines(_hard) line on line.kind = last.kind and line.id = last.ref_id
    where not last.muted;
  end if;

  if _id is null then
    if _shown >= 3 then return; end if;
    select line.kind, line.id into _kind, _id
    from private.library_lines(_hard) line
    left join library_resurface seen on seen.user_id = auth.uid() and seen.kind = line.kind and seen.ref_id = line.id
    where not coalesce(seen.muted, false) and seen.last_shown_on is distinct from _today
    order by -ln(1 - random()) / greatest(coalesce(seen.weight, 1), 0.01) limit 1;
    if _id is null then return; end if;
    insert into library_resurface as seen (kind, ref_id, weight, shown_count, last_shown_on, last_shown_at)
    values (_kind, _id, 0.5, 1, _today, clock_timestamp())
    on conflict (user_id, kind, ref_id) do update set weight = greatest(seen.weight / 2, 0.01),
      shown_count = seen.shown_count + 1, last_shown_on = excluded.last_shown_on, last_shown_at = excluded.last_shown_at;
    _shown := _shown + 1;
  end if;

  return query
  select line.kind, line.id, line.item_id, item.title, item.niche, item.cover_url, btrim(line.body, E' \t\r\n'),
    nullif(btrim(line.location), ''), line.local_date, line.mood,
    _shown < 3 and exists (
      select from private.library_lines(_hard) next
      left join library_resurface seen on seen.user_id = auth.uid() and seen.kind = next.kind and seen.ref_id = next.id
      where not coalesce(seen.muted, false) and seen.last_shown_on is distinct from _today
    )
  from private.library_lines(_hard) line join library_items item on item.id = line.item_id
  where line.kind = _kind and line.id = _id;
end $$;
grant execute on function library_line to authenticated;

/* The caller's kept lines that may come back: all of them, or on a hard day those that don't weigh on it. */
create or replace function private.library_lines(_hard boolean)
returns table (kind text, id uuid, item_id uuid, body text, location text, local_date day, mood text)
language sql stable set search_path = public as $$
  select line.* from (
    select 'quote', id, item_id, body, location, local_date, mood from library_quotes where user_id = auth.uid()
    union all
    select 'note', id, item_id, body, null, local_date, mood from library_notes where user_id = auth.uid()
  ) line (kind, id, item_id, body, location, local_date, mood)
  where btrim(line.body, E' \t\r\n') <> '' and not (coalesce(_hard, false) and (
    coalesce(line.mood in ('tired', 'lazy', 'anxious', 'down', 'frustrated', 'overwhelmed'), false)
    or exists (select from library_items item where item.id = line.item_id and heads_up <> '{}')
  ))
$$;
grant execute on function private.library_lines to authenticated;

/*
 * Shelves that the caller shares with the people of a circle, to think of one about them; never who. The names of people's own
 * shelves are their words. Four have it there and two don't: whoever makes up fewer accounts than that learns nothing about the
 * one who isn't theirs. For the same reason it is no matter whom the caller blocks.
 */
create or replace function niche_overlap() returns table (niche text)
language sql stable security definer set search_path = public as $$
  with mates as materialized (
    select circle_id, user_id, count(*) over (partition by circle_id) as there from circle_members
    where circle_id in (select private.my_circles()) and user_id <> auth.uid()
  ), shared as (
    select m.circle_id, theirs.niche, count(distinct m.user_id) as have
    from mates m join library_items theirs on theirs.user_id = m.user_id
    where m.there >= 6 and theirs.niche in (
      select niche from library_items where user_id = auth.uid() and niche in (
        'anime', 'film', 'series', 'books', 'poetry', 'philosophy', 'mma', 'boxing', 'football', 'music', 'games', 'art',
        'manga', 'podcasts'))
    group by m.circle_id, m.there, theirs.niche having count(distinct m.user_id) between 4 and m.there - 2
  )
  select niche from shared group by niche order by max(have) desc, niche
$$;
grant execute on function niche_overlap to authenticated;

/*
 * Titles on a shelf that begin so, for whoever types one. Only what ten people have taken from a catalogue: with a few accounts
 * of one's own one could else put a sentence before everybody, or see when somebody adds a title.
 */
create or replace function library_title_suggestions(_niche text, _prefix text) returns table (title text)
language sql stable security definer set search_path = public as $$
  select min(title) from library_items
  where niche = _niche and external_id is not null and auth.uid() is not null and char_length(btrim(_prefix)) between 2 and 200
    -- As a range the index finds them. A pattern made of an argument would be held against every title of the shelf.
    and lower(title) ~>=~ lower(btrim(_prefix)) and lower(title) ~<~ (lower(btrim(_prefix)) || U&'\+10FFFF')
  group by external_source, external_id, lower(title) having count(distinct user_id) >= 10
  order by count(distinct user_id) desc, min(title) limit 8
$$;
grant execute on function library_title_suggestions to authenticated;
