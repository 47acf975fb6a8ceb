-- Letters: they wait for the next post, travel for an hour, and only then can be read. One goes to somebody, to whoever keeps it
-- from a link, or to oneself on a later day.

create table if not exists letters (
  id uuid primary key default gen_random_uuid(),
  sender_id uuid not null references accounts on delete cascade,
  -- Empty: it goes by a link that nobody has kept yet, or its addressee has left.
  recipient_id uuid references accounts on delete set null,
  subject text check (char_length(subject) <= 120),
  body text not null check (char_length(body) <= 20000),
  stationery text not null default 'cream' check (char_length(stationery) <= 20),
  stamp text not null default 'lamp' check (char_length(stamp) <= 20),
  sent_at timestamptz not null default now(),
  deliver_at timestamptz not null,
  opened_at timestamptz,
  share_token text unique check (share_token ~ '^[0-9a-f]{32,128}$'),
  in_reply_to uuid references letters on delete set null,
  -- Staff took it from its addressee.
  removed_at timestamptz,
  -- Its landing was told.
  told_at timestamptz,
  -- What lists show: how it begins, and how long it is.
  opening text not null generated always as (left(body, 400)) stored,
  word_count int not null generated always as (regexp_count(body, '\S+')) stored
);
create index if not exists letters_sender on letters (sender_id, sent_at desc);
create index if not exists letters_recipient on letters (recipient_id, deliver_at desc);
create index if not exists letters_answers on letters (in_reply_to);
create index if not exists letters_landing on letters (deliver_at) where told_at is null;

select shared_rows(
  'letters',
  _read => '{
    id, sender_id, recipient_id, subject, body, stationery, stamp, sent_at, deliver_at, opened_at, share_token, in_reply_to,
    opening, word_count
  }',
  _update => '{opened_at}',
  _delete => true
);
/*
 * From whom no letter reaches the caller just now: who is on either side of a block, and who may not post to others. It waits, and
 * comes once that is over.
 */
create or replace function private.held_senders() returns setof uuid
language sql stable security definer set search_path = public as $$
  select private.out_of_reach()
  union all
  select user_id from user_restrictions
  where user_id is distinct from auth.uid() and kind <> 'warn' and lifted_at is null and starts_at <= now() and (ends_at is null or ends_at > now())
$$;
grant execute on function private.held_senders to authenticated;

-- Not even its writer reads a letter to themselves before its day.
create policy "one's own letters" on letters for select to authenticated
  using (sender_id = (select auth.uid()) and (recipient_id is distinct from (select auth.uid()) or deliver_at <= now()));
-- What somebody has opened stays with them: a letter that vanished would tell of a block.
create policy "letters that have landed" on letters for select to authenticated using (
  recipient_id = (select auth.uid()) and deliver_at <= now() and removed_at is null
  and (opened_at is not null or sender_id not in (select private.held_senders()))
);
create policy "opening a letter" on letters for update to authenticated
  using (recipient_id = (select auth.uid()) and deliver_at <= now());
create policy "unsending a letter until it lands" on letters for delete to authenticated
  using (sender_id = (select auth.uid()) and deliver_at > now());

/* The mailbox's other end, for what looks through a person's rows. */
create or replace view received_letters with (security_invoker, security_barrier) as
select id, sender_id, recipient_id, sent_at, deliver_at, opened_at from letters
where recipient_id = (select auth.uid()) and deliver_at <= now();
grant select on received_letters to authenticated;

/* That there are letters to oneself, and until when they wait: no more of them can be read before. */
create or replace view sealed_letters with (security_barrier) as
select id, sender_id, recipient_id, sent_at, deliver_at from letters
where sender_id = (select auth.uid()) and recipient_id = (select auth.uid()) and deliver_at > now();
grant select on sealed_letters to authenticated;

/* A letter is opened once, and not before it came. */
create or replace function keep_opening() returns trigger language plpgsql security definer set search_path = public as $$
begin
  new.opened_at := coalesce(old.opened_at, greatest(private.lately(new.opened_at), old.deliver_at));
  return new;
end $$;
create or replace trigger keep_opening before update of opened_at on letters
  for each row when (old.opened_at is distinct from new.opened_at and current_user = 'authenticated')
  execute function keep_opening();

/* Nothing tells of a letter that isn't there any more. */
create or replace function forget_letter_notices() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from notifications where user_id = old.recipient_id and type = 'letter_posted' and target_id = old.id::text;
  return null;
end $$;
create or replace trigger forget_letter_notices after delete on letters
  for each row when (old.told_at is null) execute function forget_letter_notices();

-- Posting -----------------------------------------------------------------------------------------------------------

/* As long as the phone counts a text: an emoji is two. */
create or replace function private.typed_length(_text text) returns int language sql immutable as $$
  select coalesce(char_length(_text) + regexp_count(_text, '[\U00010000-\U0010FFFF]'), 0)
$$;

create or replace function private.check_letter(_subject text, _body text, _stationery text, _stamp text) returns void
language plpgsql immutable as $$
begin
  -- What the table refuses is answered with the whole row, also with what its writer doesn't know.
  if _stationery is null or _stamp is null or greatest(char_length(_stationery), char_length(_stamp)) > 20 then
    raise exception 'no such paper or stamp';
  end if;
  if private.typed_length(trim(_body)) < 40 then raise exception 'a letter has at least 40 characters'; end if;
  if private.typed_length(_body) > 20000 then raise exception 'a letter has 20000 characters at most'; end if;
  if private.typed_length(_subject) > 120 then raise exception 'subject too long'; end if;
end $$;

/* When a letter lands that is posted now: an hour after the next round, at 8, 14 or 20 o'clock of the phone's clock. */
create or replace function private.next_landing(_tz_offset_min int) returns timestamptz language sql stable as $$
  with here as (
    select make_interval(mins => least(greatest(coalesce(_tz_offset_min, 0), -840), 840)) as shift
  ),
  clock as (select now() at time zone 'UTC' + shift as at, shift from here)
  select (min(round) + interval '1 hour' - shift) at time zone 'UTC'
  from clock, unnest(array[8, 14, 20, 32]) hour, lateral (select date_trunc('day', at) + make_interval(hours => hour) as round) _
  where round >= at
  group by shift
$$;

/*
 * Whom the caller may write to: pen friends, people of their circles, and those with whom a letter by link came together.
 * Nobody across a block.
 */
create or replace function private.my_addressees() returns setof uuid
language sql stable security definer set search_path = public as $$
  select private.my_pen_friends()
  union select id from circle_mates()
  union select case sender_id when auth.uid() then recipient_id else sender_id end from letters
  where share_token is not null and recipient_id is not null and auth.uid() in (sender_id, recipient_id)
    and case sender_id when auth.uid() then recipient_id else sender_id end not in (select private.out_of_reach())
$$;

/*
 * Posts a letter, to somebody or as a link. Sent again with the same id it is the same letter: while it travels, with the newest
 * words and addressee.
 */
create or replace function post_letter(
  _recipient uuid, _subject text, _body text, _stationery text, _stamp text, _via_link boolean, _tz_offset_min int,
  _in_reply_to uuid default null, _id uuid default null
) returns table (id uuid, deliver_at timestamptz, share_token text)
language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
declare
  _me uuid := auth.uid();
  _to uuid := case when _via_link is not true then _recipient end;
  _letter letters;
begin
  if _me is null then raise exception 'not signed in' using errcode = '42501'; end if;
  perform refuse_restricted();
  perform refuse_without_terms();
  perform refuse_when_off('feature.letters.enabled');
  perform private.check_letter(_subject, _body, _stationery, _stamp);
  if _to = _me then raise exception 'a letter cannot go to yourself'; end if;
  if _via_link is not true then
    if _to is null then raise exception 'not connected'; end if;
    perform private.hold_blocks(_me, _to);
    if blocked_between(_me, _to) then raise exception 'cannot send to this person'; end if;
    if _to not in (select private.my_addressees()) then raise exception 'not connected'; end if;
  end if;
  -- One may only answer what one has got from them.
  if not exists (
    select from letters l where l.id = _in_reply_to and l.sender_id = _to and l.recipient_id = _me and l.deliver_at <= now()
  ) then
    _in_reply_to := null;
  end if;

  select * into _letter from letters l where l.id = _id for update;
  if found then
    if _letter.sender_id <> _me or _letter.recipient_id is not distinct from _me then
      raise exception 'not your letter' using errcode = '42501';
    end if;
    if _letter.deliver_at > now() then
      if _letter.recipient_id is distinct from _to then
        -- To somebody else it is another letter.
        perform private.count_today('letters', 50);
        delete from notifications n
        where n.user_id = _letter.recipient_id and n.type = 'letter_posted' and n.target_id = _letter.id::text;
      end if;
      update letters l set recipient_id = _to, subject = nullif(trim(_subject), ''), body = _body, stationery = _stationery,
        stamp = _stamp, in_reply_to = _in_reply_to,
        share_token = case when _via_link then coalesce(l.share_token, replace(gen_random_uuid()::text, '-', '')) end
      where l.id = _id returning * into _letter;
    end if;
  else
    perform private.count_today('letters', 50);
    insert into letters (id, sender_id, recipient_id, subject, body, stationery, stamp, deliver_at, in_reply_to, share_token)
    values (coalesce(_id, gen_random_uuid()), _me, _to, nullif(trim(_subject), ''), _body, _stationery, _stamp,
      private.next_landing(_tz_offset_min), _in_reply_to,
      case when _via_link then replace(gen_random_uuid()::text, '-', '') end)
    returning * into _letter;
  end if;
  if _letter.deliver_at > now() and not exists (
    select from notifications n where n.user_id = _to and n.type = 'letter_posted' and n.target_id = _letter.id::text
  ) then
    perform notify(_to, _me, 'letter_posted', 'letter', _letter.id::text, null,
      jsonb_build_object('deliver_at', _letter.deliver_at, 'url', '/letters?tab=inbox'));
  end if;
  return query select _letter.id, _letter.deliver_at, _letter.share_token;
end $$;
grant execute on function post_letter to authenticated;

/* Letters to the caller that still travel: from whom and how they look, never what they say. */
create or replace function letters_on_the_way() returns table (
  id uuid, sender_id uuid, sender_name text, sender_username text, sender_avatar_url text, sender_avatar_mark text,
  stationery text, stamp text, deliver_at timestamptz
) language sql stable security definer set search_path = public as $$
  select l.id, l.sender_id, coalesce(nullif(a.display_name, ''), a.username), a.username, a.avatar_url, a.avatar_mark,
    l.stationery, l.stamp, l.deliver_at
  from letters l join accounts a on a.id = l.sender_id
  where l.recipient_id = auth.uid() and l.sender_id <> auth.uid() and l.deliver_at > now() and l.removed_at is null
    and l.sender_id not in (select private.held_senders())
  order by l.deliver_at
$$;
grant execute on function letters_on_the_way to authenticated;

/*
 * Tells of letters that have landed. One that a block holds back comes without a word, and one of somebody in a pause is told of
 * after it.
 */
create or replace function due_letters() returns void language plpgsql security definer set search_path = public as $$
declare
  _letter letters;
begin
  for _letter in
    update letters set told_at = now()
    where id in (
      select id from letters
      where told_at is null and deliver_at <= now()
        and (sender_id = recipient_id or sender_id not in (select private.held_senders()))
      order by deliver_at limit 200 for update skip locked
    )
    returning *
  loop
    continue when _letter.recipient_id is null or _letter.removed_at is not null or _letter.opened_at is not null;
    delete from notifications
    where user_id = _letter.recipient_id and type = 'letter_posted' and target_id = _letter.id::text;
    perform notify(_letter.recipient_id, nullif(_letter.sender_id, _letter.recipient_id), 'letter_posted', 'letter',
      _letter.id::text, case when _letter.sender_id = _letter.recipient_id then 'A letter from you has arrived.' end,
      '{"kind": "letter_arrived", "url": "/letters?tab=inbox"}');
  end loop;
end $$;

/* With a pause, nothing tells of the sender's letters any more that nobody has opened. After it they are told of as landing then. */
create or replace function hold_letters() returns trigger language plpgsql security definer set search_path = public as $$
begin
  with held as (
    update letters set told_at = null
    where sender_id = new.user_id and recipient_id <> sender_id and opened_at is null and removed_at is null
    returning id, recipient_id
  )
  delete from notifications n using held
  where (n.user_id, n.type, n.target_id) = (held.recipient_id, 'letter_posted', held.id::text);
  return null;
end $$;
create or replace trigger hold_letters after insert on user_restrictions
  for each row when (new.kind <> 'warn') execute function hold_letters();

-- Links -------------------------------------------------------------------------------------------------------------

/* The letter of a link. Its words show once it has landed, and to its writer always. */
create or replace function letter_by_token(_token text) returns table (
  id uuid, sender_id uuid, sender_name text, sender_username text, sender_avatar_url text, sender_avatar_mark text,
  recipient_id uuid, subject text, body text, stationery text, stamp text, sent_at timestamptz, deliver_at timestamptz,
  opened_at timestamptz, arrived boolean
) language sql stable security definer set search_path = public as $$
  select l.id, l.sender_id, coalesce(nullif(a.display_name, ''), a.username), a.username, a.avatar_url, a.avatar_mark,
    case when auth.uid() in (l.sender_id, l.recipient_id) then l.recipient_id end,
    case when l.deliver_at <= now() or l.sender_id = auth.uid() then l.subject end,
    case when l.deliver_at <= now() or l.sender_id = auth.uid() then l.body end,
    l.stationery, l.stamp, l.sent_at, l.deliver_at,
    case when auth.uid() in (l.sender_id, l.recipient_id) then l.opened_at end, l.deliver_at <= now()
  from letters l join accounts a on a.id = l.sender_id
  where l.share_token = lower(_token) and auth.uid() is not null
    and (l.removed_at is null or l.sender_id = auth.uid()) and l.sender_id not in (select private.held_senders())
$$;
grant execute on function letter_by_token to authenticated;

/* Puts a letter by link among the caller's own. The first one has it; null for everybody after. */
create or replace function keep_link_letter(_token text) returns text
language plpgsql security definer set search_path = public as $$
declare
  _id uuid;
begin
  -- One that was opened had a keeper, also when they have left since.
  update letters set recipient_id = auth.uid(), opened_at = now()
  where share_token = lower(_token) and recipient_id is null and opened_at is null and sender_id <> auth.uid()
    and deliver_at <= now() and removed_at is null and sender_id not in (select private.held_senders())
  returning id into _id;
  if not found then
    select id into _id from letters where share_token = lower(_token) and recipient_id = auth.uid() and removed_at is null;
  end if;
  return _id;
end $$;
grant execute on function keep_link_letter to authenticated;

-- To oneself --------------------------------------------------------------------------------------------------------

create or replace function my_letters_to_self()
returns table (id uuid, stationery text, stamp text, sent_at timestamptz, deliver_at timestamptz)
language sql stable security definer set search_path = public as $$
  select id, stationery, stamp, sent_at, deliver_at from letters
  where sender_id = auth.uid() and recipient_id = auth.uid() and deliver_at > now() order by deliver_at
$$;
grant execute on function my_letters_to_self to authenticated;

/*
 * Seals a letter until the morning post of a day, there where the person lives: the offset of the day on which it is written
 * would be an hour off in the other half of the year.
 */
create or replace function post_letter_to_self(
  _subject text, _body text, _stationery text, _stamp text, _deliver_on day, _tz_offset_min int, _id uuid default null
) returns table (id uuid, deliver_at timestamptz)
language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
declare
  _me uuid := auth.uid();
  _zone text := private.known_zone((select timezone from accounts where id = _me));
  _lands timestamptz := case when _zone is not null then (_deliver_on + time '09:00') at time zone _zone
    else (_deliver_on + time '09:00' - make_interval(mins => coalesce(_tz_offset_min, 0))) at time zone 'UTC' end;
  _letter letters;
begin
  if _me is null then raise exception 'not signed in' using errcode = '42501'; end if;
  perform private.check_letter(_subject, _body, _stationery, _stamp);
  perform private.take_turns('letters to self', _me);
  select * into _letter from letters l where l.id = _id;
  if found and (_letter.sender_id <> _me or _letter.recipient_id is distinct from _me) then
    raise exception 'not your letter' using errcode = '42501';
  end if;
  if _letter.id is null or _letter.deliver_at > now() then
    -- On the phone it may be another day than where its person lives.
    if _lands < now() + interval '5 days' then raise exception 'choose a day at least a week away'; end if;
    if _lands > now() + interval '10 years 2 days' then raise exception 'choose a day within ten years'; end if;
  end if;
  if _letter.id is null then
    if (select count(*) from letters l where l.sender_id = _me and l.recipient_id = _me and l.opened_at is null) >= 50 then
      raise exception 'there are 50 unopened letters to future you';
    end if;
    insert into letters (id, sender_id, recipient_id, subject, body, stationery, stamp, deliver_at)
    values (coalesce(_id, gen_random_uuid()), _me, _me, nullif(trim(_subject), ''), _body, _stationery, _stamp, _lands)
    returning * into _letter;
  elsif _letter.deliver_at > now() then
    update letters l set subject = nullif(trim(_subject), ''), body = _body, stationery = _stationery, stamp = _stamp,
      deliver_at = _lands where l.id = _id returning * into _letter;
  end if;
  return query select _letter.id, _letter.deliver_at;
end $$;
grant execute on function post_letter_to_self to authenticated;

/* Takes back a letter to oneself, unread. */
create or replace function cancel_letter_to_self(_id uuid) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  delete from letters where id = _id and sender_id = auth.uid() and recipient_id = auth.uid() and deliver_at > now();
  return found;
end $$;
grant execute on function cancel_letter_to_self to authenticated;

-- For staff ---------------------------------------------------------------------------------------------------------

create or replace function private.item_letter(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select sender_id, concat_ws(E'\n\n', subject, body), '{}'::text[], sent_at,
    case when removed_at is null then 'shown' else 'removed' end
  from letters where id = private.id_in(_id)
$$;

create or replace function private.take_down_letter(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update letters set removed_at = coalesce(removed_at, now()) where id::text = _id;
  -- Its notice would lead to nothing.
  delete from notifications n using letters l
  where l.id::text = _id and n.user_id = l.recipient_id and n.type = 'letter_posted' and n.target_id = _id
$$;

create or replace function private.put_back_letter(_id text) returns void
language sql security definer set search_path = public as $$
  -- Unread, it is told of again as one that lands now.
  update letters set removed_at = null, told_at = case when opened_at is not null then told_at end where id::text = _id
$$;
