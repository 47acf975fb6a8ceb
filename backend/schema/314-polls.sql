-- Polls in the chats of circles. Each stands in the message that tells of it: who reads that reads the poll, since when they
-- came, and it goes when its writer or staff take the message away.

create table if not exists circle_polls (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  message_id uuid not null unique references circle_messages on delete cascade,
  creator_id uuid not null references accounts on delete cascade,
  question text not null check (char_length(question) between 1 and 200),
  anonymous boolean not null default false,
  -- When it ends by itself, and when somebody ended it.
  closes_at timestamptz,
  closed_at timestamptz,
  created_at timestamptz not null default now(),
  constraint closes_within_a_year check (closes_at > created_at and closes_at < created_at + interval '366 days')
);
create index if not exists circle_polls_newest on circle_polls (circle_id, created_at desc);
create index if not exists circle_polls_creator on circle_polls (creator_id);

create table if not exists circle_poll_options (
  poll_id uuid not null references circle_polls on delete cascade,
  idx int not null check (idx between 0 and 9),
  label text not null check (char_length(label) between 1 and 80),
  -- Votes in an anonymous poll whose accounts are gone.
  nameless int not null default 0,
  primary key (poll_id, idx)
);

create table if not exists circle_poll_votes (
  poll_id uuid not null references circle_polls on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  option_idx int not null,
  primary key (poll_id, user_id),
  foreign key (poll_id, option_idx) references circle_poll_options on delete cascade
);
create index if not exists circle_poll_votes_user on circle_poll_votes (user_id);
create index if not exists circle_poll_votes_option on circle_poll_votes (poll_id, option_idx);

-- Who may see what --------------------------------------------------------------------------------------------------

select shared_rows('circle_polls', _update => '{closed_at}');
create policy "a poll is for those who see its message" on circle_polls for select to authenticated
  using (
    exists (select from circle_messages said where said.id = message_id and said.deleted_at is null)
    and message_id not in (select h.message_id from message_hidden h where (h.user_id, h.scope) = ((select auth.uid()), 'circle'))
  );
create policy "its maker and those who lead the circle close it" on circle_polls for update to authenticated
  using (
    circle_id in (select private.my_led_circles())
    or creator_id = (select auth.uid()) and circle_id in (select private.my_circles())
  );

select shared_rows('circle_poll_options', _read => '{poll_id, idx, label}');
create policy "options come with their poll" on circle_poll_options for select to authenticated
  using (exists (select from circle_polls p where p.id = poll_id));

-- What others voted is told by `poll_results` alone.
select shared_rows('circle_poll_votes', _insert => '{poll_id, user_id, option_idx}', _update => '{poll_id, user_id, option_idx}',
  _delete => true);
create policy "own votes" on circle_poll_votes for select to authenticated using (user_id = (select auth.uid()));
create policy "members vote" on circle_poll_votes for insert to authenticated
  with check (
    user_id = (select auth.uid())
    and exists (select from circle_polls p where p.id = poll_id and p.circle_id in (select private.my_circles()))
  );
create policy "members change their vote" on circle_poll_votes for update to authenticated
  using (user_id = (select auth.uid()))
  with check (
    user_id = (select auth.uid())
    and exists (select from circle_polls p where p.id = poll_id and p.circle_id in (select private.my_circles()))
  );
create policy "taking back one's vote" on circle_poll_votes for delete to authenticated using (user_id = (select auth.uid()));
-- Others read who picked what.
select refuse_restricted_in('circle_poll_votes', null, 'user_id');
select limit_a_day('circle_poll_votes', 1000);

-- Voting and closing ------------------------------------------------------------------------------------------------

create or replace function private.is_open(_poll circle_polls) returns boolean language sql volatile as $$
  select _poll.closed_at is null and (_poll.closes_at is null or _poll.closes_at > clock_timestamp())
$$;

/* Votes end with the poll. Whoever closes it waits for those that are being written, and later ones find it closed. */
create or replace function hold_open_poll() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _poll circle_polls;
begin
  if tg_op = 'UPDATE' and new.poll_id <> old.poll_id then
    raise exception 'a vote stays with its poll' using errcode = '42501';
  end if;
  select * into _poll from circle_polls where id = case when tg_op = 'DELETE' then old.poll_id else new.poll_id end for share;
  if private.is_open(_poll) is not true then raise exception 'poll:closed' using errcode = '42501'; end if;
  return case when tg_op = 'DELETE' then old else new end;
end $$;
-- What goes with an account or a poll goes from closed ones too.
create or replace trigger hold_open_poll before insert or update or delete on circle_poll_votes
  for each row when (current_user = 'authenticated') execute function hold_open_poll();

/* Counts that fell by one as somebody's account went would tell what they had picked. */
create or replace function keep_nameless_vote() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update circle_poll_options set nameless = nameless + 1
  where (poll_id, idx) = (old.poll_id, old.option_idx) and exists (select from circle_polls where id = old.poll_id and anonymous);
  return null;
end $$;
create or replace trigger keep_nameless_vote after delete on circle_poll_votes
  for each row when (current_user <> 'authenticated') execute function keep_nameless_vote();

/*
 * Others see new counts as they come: the message has changed. A vote in an anonymous poll tells nobody of its moment, or
 * whoever is in the chat just then would be known by it.
 */
create or replace function tell_vote() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update circle_messages set changed_at = now()
  where id = (
    select message_id from circle_polls
    where id = case when tg_op = 'DELETE' then old.poll_id else new.poll_id end and not anonymous
  );
  return null;
end $$;
create or replace trigger tell_vote after insert or update or delete on circle_poll_votes
  for each row when (current_user = 'authenticated') execute function tell_vote();

/* A poll is closed once, by the server's clock. */
create or replace function stamp_poll_close() returns trigger language plpgsql security definer set search_path = public as $$
begin
  new.closed_at := coalesce(old.closed_at, case when new.closed_at is not null then clock_timestamp() end);
  return new;
end $$;
create or replace trigger stamp_poll_close before update of closed_at on circle_polls
  for each row execute function stamp_poll_close();

create or replace function tell_poll_close() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update circle_messages set changed_at = now() where id = new.message_id;
  return null;
end $$;
create or replace trigger tell_poll_close after update of closed_at on circle_polls
  for each row when (new.closed_at is distinct from old.closed_at) execute function tell_poll_close();

/*
 * The counts of a poll, an option a row, for members who have voted, and for all once it is closed. An anonymous one is
 * `shown` from 3 votes on, and never says who. `mine` is the caller's own choice.
 */
create or replace function poll_results(_poll uuid)
returns table (option_idx int, votes int, voters text[], shown boolean, total int, mine boolean)
language sql stable security definer set search_path = public as $$
  with asked as (
    select p.id, p.anonymous, own.option_idx as own,
      p.closed_at is not null or p.closes_at <= now() or own.option_idx is not null as is_told,
      (select count(*) from circle_poll_votes v where v.poll_id = p.id)::int
        + (select sum(nameless) from circle_poll_options o where o.poll_id = p.id)::int as total
    from circle_polls p
    join circle_messages said on said.id = p.message_id
    join private.my_circles_since() since on since.id = p.circle_id
      and (said.created_at >= since.since or said.user_id = auth.uid())
    left join circle_poll_votes own on (own.poll_id, own.user_id) = (p.id, auth.uid())
    where p.id = _poll and said.deleted_at is null and (said.removed_at is null or said.user_id = auth.uid())
  ), allowed as (
    select *, is_told is true and (not anonymous or total >= 3) as shown from asked
  )
  select o.idx, case when a.shown then count(v.user_id)::int + o.nameless end,
    case when a.shown and not a.anonymous then
      coalesce(array_agg(private.name_of(v.user_id) order by private.name_of(v.user_id)) filter (where v.user_id is not null), '{}')
    end,
    a.shown, case when a.is_told then a.total end, coalesce(o.idx = a.own, false)
  from allowed a
  join circle_poll_options o on o.poll_id = a.id
  left join circle_poll_votes v on (v.poll_id, v.option_idx) = (o.poll_id, o.idx)
  group by o.idx, o.nameless, a.shown, a.anonymous, a.is_told, a.total, a.own
  order by o.idx
$$;
grant execute on function poll_results to authenticated;

/* The same for all polls on a screen. */
create or replace function results_of_polls(_polls uuid[])
returns table (poll_id uuid, option_idx int, votes int, voters text[], shown boolean, total int, mine boolean)
language sql stable set search_path = public as $$
  select asked, told.* from (select distinct unnest(_polls[:100]) as asked) polls, poll_results(asked) told
$$;
grant execute on function results_of_polls to authenticated;

-- Making one --------------------------------------------------------------------------------------------------------

/* Whether a question asks to compare people: it speaks of them, by "who" or by a first name, and it ranks. */
create or replace function private.ranks_people(_question text, _names text[]) returns boolean language sql immutable as $$
  with asked as (
    select ' ' || regexp_replace(regexp_replace(lower(_question), '[^[:alnum:][:space:]'']', ' ', 'g'), '\s+', ' ', 'g') || ' ' as words
  )
  select words ~ ('[^a-z0-9_](most|least|best|worst|prettiest|hottest|ugliest|cutest|funniest|smartest|dumbest|stupidest|fattest'
      || '|thinnest|sexiest|nicest|meanest|weirdest|laziest|loudest|annoying|attractive|rate|rating|rank|ranking|smash'
      || '|hot or not|good looking|would you date|marry|top|better looking)[^a-z0-9_]')
    and (
      words ~ '[^a-z0-9_](who|whom|whose|which of us|which one of us|which of you|anyone here|someone here)[^a-z0-9_]'
      or exists (
        select from unnest(_names) name, substring(lower(trim(name)) from '^\S+') first
        where char_length(first) >= 3 and position(' ' || first || ' ' in words) > 0
      )
    )
  from asked
$$;

/*
 * Asks a circle something, with a message that tells of it. Sent again with the same id, because the answer got lost, there is
 * one poll with the newest words. Once others have voted, those words are a poll of their own. One that was anonymous never
 * gets names, for somebody may be voting just then: another takes its place, as it does in another channel.
 */
create or replace function create_circle_poll(
  _circle uuid, _channel uuid, _question text, _options text[], _anonymous boolean, _closes_at timestamptz, _id uuid default null
) returns uuid language plpgsql security definer set search_path = public as $$
declare
  _me constant uuid := auth.uid();
  _new constant uuid := coalesce(_id, gen_random_uuid());
  _asked constant text := regexp_replace(_question, '^\s+|\s+$', '', 'g');
  _labels constant text[] := array(
    select regexp_replace(label, '^\s+|\s+$', '', 'g') from unnest(_options[:100]) with ordinality given (label, at)
    where label ~ '\S' order by at
  );
  _there circle_polls;
  _is_said boolean;
  _is_here boolean;
  _is_same boolean;
  _is_free boolean;
  _message uuid;
begin
  if _me is null or not exists (select from circle_members where (circle_id, user_id) = (_circle, _me)) then
    raise exception 'not a member' using errcode = '42501';
  end if;
  perform private.take_turns('polls', _me);
  select * into _there from circle_polls where id = _new for update;
  if _there.creator_id <> _me then raise exception 'not yours' using errcode = '42501'; end if;
  if _there.id is not null then
    -- What stands in no channel stands in the general one.
    select deleted_at is null, coalesce(channel_id, general.id) is not distinct from coalesce(_channel, general.id)
    into _is_said, _is_here
    from circle_messages said left join circle_channels general on (general.circle_id, general.name) = (_circle, 'general')
    where said.id = _there.message_id;
    _is_same := _is_said and _is_here
      and (_there.circle_id, _there.question, _there.anonymous) = (_circle, _asked, coalesce(_anonymous, false))
      and _labels = array(select label from circle_poll_options where poll_id = _new order by idx);
    _is_free := _is_said and _there.circle_id = _circle and private.is_open(_there) and _there.created_at > now() - interval '1 hour'
      and not exists (select from circle_poll_votes where poll_id = _new and user_id <> _me);
    if _is_same and not _is_free then return _new; end if;
    if _is_free and (not _is_here or _there.anonymous and _anonymous is not true) then
      update circle_messages set deleted_at = now() where id = _there.message_id;
      _is_free := false;
    end if;
    if not _is_free then
      return create_circle_poll(_circle, _channel, _question, _options, _anonymous, _closes_at, md5(_new || ' ' || _me)::uuid);
    end if;
  end if;

  perform refuse_restricted();
  perform refuse_without_terms();
  if cardinality(_labels) not between 2 and 10 then raise exception 'poll:options'; end if;
  if cardinality(_labels) > (select count(distinct regexp_replace(lower(label), '\s+', ' ', 'g')) from unnest(_labels) label) then
    raise exception 'poll:duplicate_options';
  end if;
  if private.ranks_people(_asked, array(select private.name_of(user_id) from circle_members where circle_id = _circle)) then
    raise exception 'poll:about_people';
  end if;

  if _there.id is null then
    perform private.count_today('polls', 50);
    _message := private.say_in_circle(_circle, _channel, _me, 'Poll: ' || _asked, '{"poll": true}');
    insert into circle_polls (id, circle_id, message_id, creator_id, question, anonymous, closes_at)
    values (_new, _circle, _message, _me, _asked, coalesce(_anonymous, false), _closes_at);
  else
    update circle_polls set question = _asked, anonymous = coalesce(_anonymous, false), closes_at = _closes_at where id = _new;
    update circle_messages set content = 'Poll: ' || _asked where id = _there.message_id;
    if _is_same then return _new; end if;
    delete from circle_poll_options where poll_id = _new;
  end if;
  insert into circle_poll_options (poll_id, idx, label)
  select _new, at - 1, label from unnest(_labels) with ordinality given (label, at);
  return _new;
end $$;
grant execute on function create_circle_poll to authenticated;

-- Reporting ---------------------------------------------------------------------------------------------------------

/* Who reports a poll sees neither it nor its message any more. */
create or replace function hide_reported_poll() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into message_hidden (user_id, scope, message_id)
  select new.reporter_id, 'circle', message_id from circle_polls
  where id = private.id_in(new.target_id) and circle_id in (select private.my_circles())
  on conflict do nothing;
  return null;
end $$;
create or replace trigger hide_reported_poll after insert on reports
  for each row when (new.target_type = 'poll') execute function hide_reported_poll();

/* Staff read the options, too, whether the poll was reported or its message. */
create or replace function private.words_on_card(_message uuid) returns text
language sql stable security definer set search_path = public as $$
  select string_agg('– ' || label, E'\n' order by idx) from circle_polls p join circle_poll_options on poll_id = p.id
  where message_id = _message
$$;
create or replace function private.item_poll(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select p.creator_id, concat_ws(E'\n', p.question, private.words_on_card(said.id)), '{}'::text[], p.created_at,
    case when said.deleted_at is null and said.removed_at is null then 'shown' else 'removed' end
  from circle_polls p join circle_messages said on said.id = p.message_id where p.id = private.id_in(_id)
$$;
select keep_staff_author('circle_polls', 'poll', 'creator_id');

create or replace function private.take_down_poll(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  select private.take_down_circle_message(message_id::text, _reason) from circle_polls where id = private.id_in(_id)
$$;
create or replace function private.put_back_poll(_id text) returns void
language sql security definer set search_path = public as $$
  select private.put_back_circle_message(message_id::text) from circle_polls where id = private.id_in(_id)
$$;

/* Whoever reports a poll's message means what its card says, so that nobody writes anything else below it. */
create or replace function keep_words_of_poll() returns trigger language plpgsql as $$
begin
  raise exception 'not to be edited' using errcode = '42501';
end $$;
create or replace trigger keep_words_of_poll before update of content on circle_messages
  for each row when (
    current_user = 'authenticated' and old.bot_payload ? 'poll' and new.deleted_at is null and new.content is distinct from old.content
  )
  execute function keep_words_of_poll();

/* What was taken back is kept for staff as long as its message's words. */
create or replace function forget_taken_back_poll() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from circle_polls where message_id = old.message_id;
  return null;
end $$;
create or replace trigger forget_taken_back_poll after delete on taken_back_words
  for each row execute function forget_taken_back_poll();
