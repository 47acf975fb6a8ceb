-- Writing: poems, essays and whatever else somebody writes at length, for themselves, their circles or everybody.

select amend('writing_pieces', 'what searches compare', $$
  alter table writing_pieces add plain text not null generated always as (private.plain_letters(body)) stored
$$);
create table if not exists writing_pieces (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  kind text not null check (char_length(kind) between 1 and 20),
  title text check (char_length(title) <= 200),
  body text not null check (body ~ '\S' and char_length(body) <= 500000),
  format text not null default 'plain' check (format = 'plain'),
  visibility text not null default 'private' check (visibility in ('private', 'circles', 'public')),
  published_at timestamptz,
  local_date day not null,
  timezone text check (char_length(timezone) <= 60),
  mood text check (char_length(mood) <= 20),
  -- Written out on a hard day, a letter that won't be sent, and what comes back to nobody on its own.
  hard_day boolean not null default false,
  unsent boolean not null default false,
  unsent_to text check (char_length(unsent_to) <= 80),
  sealed boolean not null default false,
  word_count int not null generated always as (regexp_count(body, '\S+')) stored,
  -- How it begins, for lists.
  opening text not null generated always as (left(body, 400)) stored,
  -- What searches compare: made for each of them from thousands of pieces, it would take seconds.
  plain text not null generated always as (private.plain_letters(body)) stored,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (id, user_id),
  constraint closed_pieces_stay_private check (not (hard_day or unsent or sealed) or visibility = 'private')
);
create index if not exists writing_pieces_own on writing_pieces (user_id, local_date desc, created_at desc);
create index if not exists writing_pieces_published on writing_pieces (user_id, published_at desc)
  where published_at is not null;
select keep_updated_at('writing_pieces');
select remember_zones('writing_pieces');

-- Rows end with the author's membership, or with the circle.
create table if not exists writing_piece_circles (
  piece_id uuid not null,
  circle_id uuid not null,
  author_id uuid not null references accounts on delete cascade,
  shared_at timestamptz not null default now(),
  primary key (piece_id, circle_id),
  foreign key (piece_id, author_id) references writing_pieces (id, user_id) on delete cascade,
  foreign key (circle_id, author_id) references circle_members (circle_id, user_id) on delete cascade
);
create index if not exists writing_piece_circles_member on writing_piece_circles (circle_id, author_id);
create index if not exists writing_piece_circles_author on writing_piece_circles (author_id, shared_at);
create index if not exists writing_piece_circles_piece on writing_piece_circles (piece_id, author_id);

-- The words by which a piece grew on a day.
create table if not exists writing_piece_days (
  user_id uuid not null references accounts on delete cascade,
  piece_id uuid not null,
  local_date day not null,
  words_added int not null default 0,
  updated_at timestamptz not null default now(),
  primary key (piece_id, local_date),
  foreign key (piece_id, user_id) references writing_pieces (id, user_id) on delete cascade
);
create index if not exists writing_piece_days_own on writing_piece_days (user_id, local_date);
select own_rows('writing_piece_days', _read_only => true);

-- Readers don't learn where its author lives: the time zone is written, and read by nobody.
select shared_rows(
  'writing_pieces',
  _read => '{
    id, user_id, kind, title, body, format, visibility, published_at, local_date, mood, hard_day, unsent, unsent_to, sealed,
    word_count, opening, created_at, updated_at
  }',
  _insert => '{
    id, user_id, kind, title, body, format, visibility, published_at, local_date, timezone, mood, hard_day, unsent, unsent_to,
    sealed
  }',
  _update => '{id, user_id, kind, title, body, visibility, published_at, mood, unsent_to, sealed}',
  _delete => true
);
create policy "own pieces" on writing_pieces to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy "published for everybody" on writing_pieces for select to authenticated
  using (visibility = 'public' and published_at is not null);

/*
 * What others published for circles that the caller is in. Shares tell for which; a piece without any is for all who share a
 * circle with its author, but for circles that were opened to everybody since. Asked for with the owner's rights: a reader
 * doesn't see the shares with other circles.
 */
create or replace function private.circle_pieces() returns setof uuid
language sql stable security definer set search_path = public as $$
  with mine as materialized (select id, opened_at from circles where id in (select private.my_circles()))
  select piece_id from writing_piece_circles where circle_id in (select id from mine)
  union all
  select p.id from mine
  join circle_members m on m.circle_id = mine.id
  join writing_pieces p on p.user_id = m.user_id
  where p.visibility = 'circles' and p.published_at >= coalesce(mine.opened_at, '-infinity')
    and not exists (select from writing_piece_circles s where s.piece_id = p.id)
$$;
grant execute on function private.circle_pieces to authenticated;
create policy "published for one's circles" on writing_pieces for select to authenticated
  using (visibility = 'circles' and published_at is not null and id in (select private.circle_pieces()));
create policy "no pieces past a block" on writing_pieces as restrictive for select to authenticated
  using (user_id not in (select private.out_of_reach()));

select shared_rows('writing_piece_circles');
create policy "own shares" on writing_piece_circles for select to authenticated using (author_id = (select auth.uid()));

/*
 * Nobody reads a piece that its author keeps for themselves, and who may not write to others keeps writing: it is stored, and
 * stays private. What others read already may stand, but it gets no new words.
 */
create or replace function keep_piece_private() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  if new.visibility <> 'private' and new.published_at is not null and is_restricted(new.user_id)
    and (tg_op = 'INSERT' or old.published_at is null or old.visibility = 'private'
      or (new.title, new.body) is distinct from (old.title, old.body) or new.visibility <> old.visibility)
  then
    new.visibility := 'private';
  end if;
  new.published_at := case
    when new.visibility = 'private' or new.published_at is null then null
    when tg_op = 'UPDATE' and old.published_at is not null then old.published_at
    else private.lately(new.published_at)
  end;
  return new;
end $$;
create or replace trigger keep_piece_private before insert or update on writing_pieces
  for each row execute function keep_piece_private();

/* "Only you" ends the shares too: a later choice doesn't bring the old readers back. */
create or replace function end_piece_shares() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from writing_piece_circles where piece_id = new.id;
  return null;
end $$;
create or replace trigger end_piece_shares after update on writing_pieces
  for each row when (new.visibility = 'private' and old.visibility <> 'private') execute function end_piece_shares();

/* Without its last circle a piece is its author's alone again. Otherwise everybody in their other circles would read it. */
create or replace function close_unshared_piece() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update writing_pieces p set visibility = 'private'
  where id = old.piece_id and visibility = 'circles'
    and not exists (select from writing_piece_circles s where s.piece_id = p.id);
  return null;
end $$;
create or replace trigger close_unshared_piece after delete on writing_piece_circles
  for each row execute function close_unshared_piece();

/* The host no longer tells a circle of a piece that is closed to it. */
create or replace function take_back_piece() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if exists (select from accounts where id = old.author_id) and exists (select from circles where id = old.circle_id) then
    perform private.take_back_told(old.author_id, 'piece ' || old.piece_id, old.circle_id);
  end if;
  return null;
end $$;
create or replace trigger take_back_piece after delete on writing_piece_circles for each row execute function take_back_piece();
select amend('host_posts', 'pieces that were taken back', $$
  select private.take_back_told(about, what, circle_id) from host_posts p
  where what like 'piece %' and not exists (
    select from writing_piece_circles s where (s.piece_id, s.circle_id) = (right(p.what, 36)::uuid, p.circle_id)
  )
$$);

/* Counts a day's words: by how many the piece grew that day, where its author lives. */
create or replace function count_piece_words() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _grown int := new.word_count - case when tg_op = 'UPDATE' then old.word_count else 0 end;
begin
  if _grown = 0 and tg_op = 'UPDATE' and new.body = old.body then return null; end if;
  insert into writing_piece_days as d (user_id, piece_id, local_date, words_added)
  values (new.user_id, new.id,
    case tg_op when 'INSERT' then new.local_date else (now() at time zone zone_of(new.user_id))::date end, _grown)
  on conflict (piece_id, local_date) do update set words_added = d.words_added + _grown, updated_at = now();
  return null;
end $$;
create or replace trigger count_piece_words after insert or update of body on writing_pieces
  for each row execute function count_piece_words();

-- A title would outlast "Only you" and the piece itself.
select amend('circle_messages', 'no titles of pieces', $$
  update circle_messages set content = regexp_replace(content, ' shared something they wrote: “.*”\.$', ' shared something they wrote.')
  where content ~ ' shared something they wrote: “.*”\.$' and user_id is null
$$);

/*
 * Shares a piece of the caller with just these circles, and answers how many of them got a note in their chat: those that have
 * none of it yet. `_shown` is who read it as far as the caller was shown, "nobody", "public" or its circles: another phone may
 * have closed it since.
 */
create or replace function share_writing_to_circles(_piece uuid, _circles uuid[], _shown text default null) returns int
language plpgsql security definer set search_path = public as $$
declare
  _me uuid := auth.uid();
  _wanted uuid[] := array(
    select circle_id from circle_members where user_id = _me and circle_id = any (_circles)
  );
  _new uuid[];
begin
  if cardinality(_wanted) = 0 then raise exception 'choose at least one circle'; end if;
  perform refuse_restricted();
  perform private.refuse_while_opening(id) from (
    select id from unnest(_wanted) id
    where id not in (select circle_id from writing_piece_circles where piece_id = _piece) order by id
  ) new;
  perform private.take_turns('pieces', _piece);
  perform from writing_pieces where (id, user_id) = (_piece, _me) for update;
  if not found then raise exception 'not your piece' using errcode = '42501'; end if;
  if _shown <> (
    select case when published_at is null then 'nobody' when visibility = 'public' then 'public' else
      coalesce((select string_agg(circle_id::text, ',' order by circle_id) from writing_piece_circles s where piece_id = p.id), '')
    end from writing_pieces p where id = _piece
  ) then raise exception 'other readers by now'; end if;
  -- The new ones first: without any share for a moment it would close.
  with added as (
    insert into writing_piece_circles (piece_id, circle_id, author_id)
    select _piece, circle, _me from unnest(_wanted) circle
    on conflict do nothing returning circle_id
  )
  select coalesce(array_agg(circle_id), '{}') into _new from added;
  delete from writing_piece_circles where piece_id = _piece and circle_id <> all (_wanted);
  update writing_pieces set visibility = 'circles', published_at = coalesce(published_at, now())
  where id = _piece and (visibility, published_at is null) is distinct from ('circles', false);
  if not host_live() then return 0; end if;
  return (
    select count(*) filter (where private.tell_once(circle, 'piece ' || _piece, _me,
      'shared something they wrote.'))
    from unnest(_new) circle
  );
end $$;
grant execute on function share_writing_to_circles to authenticated;

/* How much of each kind the caller has written. Words of hard days aren't counted. */
create or replace function my_writing_counts() returns table (kind text, pieces int, words int)
language sql stable set search_path = public as $$
  select kind, count(*)::int, coalesce(sum(word_count) filter (where not hard_day), 0)::int
  from writing_pieces where user_id = auth.uid() group by kind
$$;
grant execute on function my_writing_counts to authenticated;

/* The caller's own pieces that hold a text, as it stands there: in the patterns of a request "*" would be anything. */
create or replace function my_pieces_with(_text text) returns setof writing_pieces
language sql stable security definer set search_path = public as $$
  select * from writing_pieces
  -- Nobody looks for as much as that, and it would hold others up.
  where user_id = auth.uid() and octet_length(_text) <= 1000
    and (private.plain_letters(title) like private.pattern_of(_text) or plain like private.pattern_of(_text))
$$;
grant execute on function my_pieces_with to authenticated;

/* What the people in one's circles have shared last: the five newest of each before anybody's sixth. */
create or replace function pieces_from_circles() returns table (
  id uuid, user_id uuid, author text, kind text, title text, opening text, local_date date, mood text
) language sql stable set search_path = public as $$
  with shared as (
    select p.*, coalesce(nullif(m.display_name, ''), m.username) as author,
      row_number() over (partition by p.user_id order by p.published_at desc) <= 5 as fits
    from circle_mates() m join (
      select id, user_id, kind, title, opening, local_date, mood, published_at from writing_pieces
      where published_at is not null and visibility <> 'private'
    ) p on p.user_id = m.id
  ), chosen as (select * from shared order by fits desc, published_at desc limit 30)
  select id, user_id, author, kind, title, opening, local_date, mood from chosen order by published_at desc
$$;
grant execute on function pieces_from_circles to authenticated;
