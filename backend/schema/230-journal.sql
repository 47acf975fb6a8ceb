-- The diary: one page a person and day, with its photos and numbers.

select amend('moderated_days', 'the page of each', $$
  alter table moderated_days add entry_id uuid;
  update moderated_days m set entry_id = e.id from journal_entries e where (e.user_id, e.date) = (m.user_id, m.date)
$$);
select amend('moderated_days', 'whether its writer was told', $$
  alter table moderated_days add told boolean not null default true;
  update moderated_days m set told = false from journal_entries e join reported_items r on r.target_id = e.id::text
  where r.target_type = 'entry' and r.hidden_at is not null and (m.user_id, m.date) = (e.user_id, e.date)
$$);
-- Days whose page staff made private: it can't be shared again, nor can one that is written there anew.
create table if not exists moderated_days (
  user_id uuid not null references accounts on delete cascade,
  date day not null,
  -- The page, which its writer may have deleted by the time that staff change their mind.
  entry_id uuid,
  -- What is hidden for a child's sake is hidden without a word.
  told boolean not null default true,
  primary key (user_id, date)
);
-- The phone says why a page that was to be shared stayed private.
select shared_rows('moderated_days', _read => '{user_id, date}');
create policy "one's days that one was told of" on moderated_days for select to authenticated
  using (user_id = (select auth.uid()) and told);
select amend('journal_entries', 'moderated days apart', $$
  insert into moderated_days select user_id, date, id from journal_entries where moderated_at is not null;
  alter table journal_entries drop column moderated_at
$$);

/* What somebody reads on a page, without what marks its paragraphs. */
create or replace function private.page_text(_content text) returns text
language sql immutable as $$
  select replace(replace(replace(replace(replace(replace(replace(regexp_replace(_content, '<[^<>]*>', ' ', 'g'),
    '&nbsp;', ' '), '&lt;', '<'), '&gt;', '>'), '&quot;', '"'), '&#39;', ''''), '&apos;', ''''), '&amp;', '&')
$$;
grant execute on function private.page_text to authenticated, service_role;

select amend('journal_entries', 'its owner in the key', 'alter table journal_entries add unique (id, user_id)');
select amend('journal_entries', 'words counted', $$
  alter table journal_entries add words int not null generated always as
    (regexp_count(regexp_replace(content, '<[^<>]*>|&[a-zA-Z]+;', ' ', 'g'), '\S+')) stored
$$);
select amend('journal_entries', 'its beginning apart', $$
  alter table journal_entries add opening text not null generated always as (left(regexp_replace(regexp_replace(
    left(content, 4000), '</p>\s*<p[^<>]*>|<br\s*/?>|\s+', ' ', 'gi'), '</?[a-z!][^<>]*>', '', 'gi'), 600)) stored
$$);
select amend('journal_entries', 'what searches compare', $$
  alter table journal_entries add plain text not null generated always as (private.plain_letters(private.page_text(content))) stored
$$);

select amend('journal_entries', 'when it was first shared', $$
  alter table journal_entries add shared_at timestamptz;
  update journal_entries set shared_at = created_at where is_published;
  drop index if exists journal_entries_shared
$$);
create table if not exists journal_entries (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  date day not null,
  -- HTML, a paragraph a line. No length is too long: words that were refused would be lost.
  content text not null default '',
  mood text check (char_length(mood) <= 40),
  is_published boolean not null default false,
  comment_mode text not null default 'both' check (comment_mode in ('both', 'public', 'private', 'off')),
  weight_kg numeric check (weight_kg > 0 and weight_kg < 500),
  calories numeric check (calories between 0 and 20000),
  sleep_hrs numeric check (sleep_hrs between 0 and 24),
  water_litres numeric check (water_litres between 0 and 20),
  sleep_at time,
  wake_at time,
  screen_chill_hrs numeric check (screen_chill_hrs between 0 and 24),
  screen_work_hrs numeric check (screen_work_hrs between 0 and 24),
  friends_hrs numeric check (friends_hrs between 0 and 24),
  -- Of a very long page only the beginning is found, as an index entry has a greatest size. The pattern can't run past
  -- the next "<", or a page full of them would take minutes.
  fts tsvector generated always as (
    to_tsvector('simple', regexp_replace(left(content, 200000), '<[^<>]*>|&(nbsp|amp|lt|gt|quot|apos|#0?39);', ' ', 'g'))
  ) stored,
  -- How many words it has, so that a year of pages can be counted without being read.
  words int not null generated always as
    (regexp_count(regexp_replace(content, '<[^<>]*>|&[a-zA-Z]+;', ' ', 'g'), '\S+')) stored,
  -- How it begins, without tags: lists of pages show no more than that.
  opening text not null generated always as (left(regexp_replace(regexp_replace(
    left(content, 4000), '</p>\s*<p[^<>]*>|<br\s*/?>|\s+', ' ', 'gi'), '</?[a-z!][^<>]*>', '', 'gi'), 600)) stored,
  -- What searches compare: made for each of them from thousands of pages, it would take seconds.
  plain text not null generated always as (private.plain_letters(private.page_text(content))) stored,
  -- The first time: what was written last winter and shared today is news today.
  shared_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (user_id, date),
  -- A page's photos point to both.
  unique (id, user_id)
);
-- Words are searched for among one person's pages. Access rules would keep an index over all words from being used.
drop index if exists journal_entries_words;
create index if not exists journal_entries_shared on journal_entries (shared_at desc) where is_published;
select keep_updated_at('journal_entries');

-- Pages are read by many, their numbers by nobody: `my_day_numbers` gives them to their owner.
select shared_rows(
  'journal_entries',
  _read => '{id, user_id, date, content, mood, is_published, comment_mode, fts, words, opening, shared_at, created_at, updated_at}',
  _insert => '{
    id, user_id, date, content, mood, is_published, comment_mode,
    weight_kg, calories, sleep_hrs, water_litres, sleep_at, wake_at, screen_chill_hrs, screen_work_hrs, friends_hrs
  }',
  _update => '{
    user_id, date, content, mood, is_published, comment_mode,
    weight_kg, calories, sleep_hrs, water_litres, sleep_at, wake_at, screen_chill_hrs, screen_work_hrs, friends_hrs
  }',
  _delete => true
);
select in_own_name('journal_entries');

create policy "own pages" on journal_entries to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Pages of a private account are for people whom the writer approved: the features that know them add rules of their own.
-- One's own are left out, or reading these would first gather all open accounts.
create policy "shared pages of open accounts" on journal_entries for select to authenticated
  using (is_published and user_id <> (select auth.uid()) and exists (select from users where users.id = user_id and not users.is_private));

-- Holds beside every other rule, so that no way of sharing reaches past a block.
create policy "no pages past a block" on journal_entries as restrictive for select to authenticated
  using (user_id not in (select private.out_of_reach()));

create or replace function make_day_private() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('pages', new.user_id);
  update journal_entries set is_published = false where (user_id, date) = (new.user_id, new.date);
  return null;
end $$;
create or replace trigger make_day_private after insert on moderated_days
  for each row execute function make_day_private();

/*
 * Who may not share keeps writing: the page is stored, and stays private. So are more pages than somebody shares by hand in a
 * day. Only a bare attempt to share a page that staff made private, and told of it, is refused, because nothing but
 * the switch is lost then.
 */
create or replace function keep_page_private() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _moderated boolean;
  _told boolean;
begin
  if not new.is_published then return new; end if;
  if tg_op = 'INSERT' then
    perform private.take_turns('pages', new.user_id);
    -- An upsert over a page that is there comes by once more as an update. Locked, so that nobody deletes it meanwhile.
    perform from journal_entries where (user_id, date) = (new.user_id, new.date) for update;
    if found then return new; end if;
  end if;
  select told into _told from moderated_days where (user_id, date) = (new.user_id, new.date);
  _moderated := found;
  if tg_op = 'UPDATE' then
    if _told and (new.content, new.mood, new.comment_mode) is not distinct from (old.content, old.mood, old.comment_mode)
    then
      raise exception 'moderated:private';
    end if;
    -- What others read already may stand, but it gets no new words.
    if old.is_published and (new.content, new.mood, new.date) is not distinct from (old.content, old.mood, old.date) then
      return new;
    end if;
  end if;
  new.is_published := not (_moderated or is_restricted(new.user_id))
    -- One that was shared before stands where it stood.
    and (new.shared_at is not null or private.is_within_today('shared_pages', 20));
  return new;
end $$;
create or replace trigger keep_page_private before insert or update on journal_entries
  for each row execute function keep_page_private();

create or replace function note_first_sharing() returns trigger language plpgsql as $$
begin
  new.shared_at := now();
  return new;
end $$;
-- After `keep_page_private`, by its name.
create or replace trigger note_first_sharing before insert or update of is_published on journal_entries
  for each row when (new.is_published and new.shared_at is null) execute function note_first_sharing();

/* The run of days with a page up to the latest one, and the best run there ever was. */
create or replace function count_writing_days() returns trigger language plpgsql security definer set search_path = public as $$
begin
  -- Of two pages that come at once, the second is counted when the first can be seen.
  perform from accounts where id in (select user_id from changed) order by id for no key update;
  update accounts set
    streak_last_day = latest.last_day,
    streak_days = coalesce(latest.days, 0),
    longest_streak = greatest(longest_streak, latest.best)
  from (
    select writer, last_day, days, best
    from (select distinct user_id as writer from changed) writers
    left join lateral (
      select max(date) as last_day, count(*) as days, max(count(*)) over () as best
      -- Days in a row lie equally far from their places in the row.
      from (
        select date, date - (row_number() over (order by date))::int as run from journal_entries
        -- A page written ahead counts when its day has come. Somewhere it is tomorrow already.
        where user_id = writer and date <= (now() at time zone 'UTC')::date + 1
      ) pages
      group by run order by last_day desc limit 1
    ) runs on true
  ) latest
  where id = latest.writer;
  return null;
end $$;
create or replace trigger count_new_day after insert on journal_entries
  referencing new table as changed for each statement execute function count_writing_days();
create or replace trigger count_gone_day after delete on journal_entries
  referencing old table as changed for each statement execute function count_writing_days();

-- A page's photos. They go with the page; the files are the app's to remove.
select amend('journal_media', 'its owner in the key', $$
  alter table journal_media drop constraint journal_media_entry_id_fkey,
    add foreign key (entry_id, user_id) references journal_entries (id, user_id) on delete cascade
$$);
select amend('journal_media', 'paths, not addresses', $$
  update journal_media set url = private.path_in('journal-media', url)
$$);
create table if not exists journal_media (
  id uuid primary key default gen_random_uuid(),
  entry_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  -- The file's path in "journal-media".
  url text not null check (char_length(url) between 1 and 1000),
  sort_order int not null default 0,
  created_at timestamptz not null default now(),
  foreign key (entry_id, user_id) references journal_entries (id, user_id) on delete cascade
);
create index if not exists journal_media_entry on journal_media (entry_id, sort_order);
create index if not exists journal_media_user on journal_media (user_id);
create index if not exists journal_media_url on journal_media (url);
select shared_rows(
  'journal_media', _insert => '{id, entry_id, user_id, url, sort_order}', _update => '{url, sort_order}', _delete => true
);
create policy "own photos" on journal_media to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
-- Others get the writer's own files alone: an address of anywhere else would tell that place who looks.
create policy "photos of pages that one may read" on journal_media for select to authenticated
  using (starts_with(url, user_id || '/') and exists (select from journal_entries page where page.id = entry_id));

/* A photo is a file of its writer's own, and nobody in a pause shows others a new one. */
create or replace function check_page_photo() returns trigger language plpgsql security definer set search_path = public as $$
begin
  new.url := private.path_in('journal-media', new.url);
  if new.url !~ ('^' || new.user_id || '(/[\w-]+)+\.\w+$') then
    raise exception 'A photo has to lie in the folder of its owner' using errcode = '23514';
  end if;
  if exists (select from journal_entries where id = new.entry_id and is_published) then
    perform refuse_restricted();
  end if;
  return new;
end $$;
create or replace trigger check_page_photo before insert or update of url on journal_media
  for each row execute function check_page_photo();

-- A page shows the files of its own writer alone.
create policy "pages show their photos" on storage.objects for select to authenticated
  using (
    bucket_id = 'journal-media'
    and exists (select from journal_media photo where photo.url = name and starts_with(name, photo.user_id || '/'))
  );

/* Whether the caller, while in a pause, would put another picture under the name of one that others see. */
create or replace function private.changes_shown_photo(_name text) returns boolean
language sql stable security definer set search_path = public as $$
  select is_restricted(auth.uid()) and exists (
    select from journal_media photo join journal_entries page on page.id = photo.entry_id
    where photo.url = _name and page.is_published
  )
$$;
grant execute on function private.changes_shown_photo to authenticated;
create policy "no new pictures on shared pages in a pause" on storage.objects as restrictive to authenticated
  using (true) with check (bucket_id <> 'journal-media' or not private.changes_shown_photo(name));

/* A page that staff made private stays so on another day. */
create or replace function move_moderated_day() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into moderated_days (user_id, date, entry_id, told)
  select user_id, new.date, entry_id, told from moderated_days where (user_id, date) = (old.user_id, old.date) on conflict do nothing;
  return null;
end $$;
create or replace trigger move_moderated_day after update of date on journal_entries
  for each row when (old.date <> new.date) execute function move_moderated_day();

/*
 * Whoever once saw a page knows its id for good. So it is noted under their own rules whether they read it at this moment, or would
 * but for a block, in which its words are kept for staff. Before `add_to_report`, by its name.
 */
create or replace function add_page_that_is_read() returns trigger language plpgsql as $$
begin
  perform set_config('private.page_that_is_read',
    coalesce((select id from journal_entries where id = private.id_in(new.target_id)), private.page_past_block(new.target_id))::text,
    true);
  return new;
end $$;
create or replace trigger add_page_that_is_read before insert on reports
  for each row when (new.target_type = 'entry') execute function add_page_that_is_read();

-- For staff: a page with its photos, as whoever reports it reads it just then. At any other time, and of a page that they don't
-- read, its words are nobody's. Taking it down makes its day private, and giving it back lets it be shared again.
create or replace function private.item_entry(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language plpgsql stable security definer set search_path = public as $$
declare
  _page journal_entries;
  _is_read boolean := _id = current_setting('private.page_that_is_read', true) is true;
begin
  select * into _page from journal_entries where id = private.id_in(_id);
  if not found then return; end if;
  return query select _page.user_id, case when _is_read then _page.content end,
    array(select 'journal-media/' || url from journal_media where entry_id = _page.id and _is_read order by sort_order),
    _page.created_at,
    case when exists (select from moderated_days m where (m.user_id, m.date) = (_page.user_id, _page.date)) then 'removed' else 'shown' end;
end $$;

select keep_staff_author('journal_entries', 'entry');

create or replace function private.take_down_entry(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  insert into moderated_days (user_id, date, entry_id, told)
  select user_id, date, id, _reason is not null from journal_entries where id::text = _id
  on conflict (user_id, date) do update set told = true where excluded.told
$$;

create or replace function private.put_back_entry(_id text) returns void
language sql security definer set search_path = public as $$
  delete from moderated_days m where m.entry_id::text = _id
    or (m.user_id, m.date) in (select user_id, date from journal_entries where id::text = _id)
$$;
