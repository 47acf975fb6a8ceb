-- Circles: small groups with one shared habit, a question a day and goals. Their chat has a file of its own.

select amend('circles', 'since when walkie notes are kept so long',
  'alter table circles add walkie_keep_since timestamptz not null default now()');
select amend('circles', 'when they were opened to everybody', $$
  alter table circles add opened_at timestamptz;
  update circles set opened_at = now() where visibility = 'public'
$$);
select amend('circles', 'when messages went with an account', 'alter table circles add thinned_at timestamptz');
create table if not exists circles (
  id uuid primary key default gen_random_uuid(),
  name text not null check (char_length(name) between 1 and 60),
  join_code text not null unique check (join_code ~ '^[A-Z0-9]{6,10}$'),
  created_by uuid references accounts on delete set null,
  purpose text check (char_length(purpose) <= 300),
  kind text not null default 'general'
    check (kind in ('general', 'poetry', 'thoughts', 'fitness', 'study', 'support')),
  visibility text not null default 'private' check (visibility in ('private', 'public')),
  size_mode text not null default 'close' check (size_mode in ('close', 'group')),
  max_members int not null default 8 check (max_members between 1 and 50),
  walkie_keep_days int not null default 30 check (walkie_keep_days in (7, 30, 90)),
  walkie_keep_since timestamptz not null default now(),
  -- The last time, also where it is private again: whoever came in stays.
  opened_at timestamptz,
  -- When messages last went out of its chat together with their writer's account.
  thinned_at timestamptz,
  created_at timestamptz not null default now(),
  constraint support_stays_private check (kind <> 'support' or visibility = 'private')
);
create index if not exists circles_maker on circles (created_by);
create index if not exists circles_public on circles (created_at desc) where visibility = 'public';

create table if not exists circle_members (
  circle_id uuid not null references circles on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  role text not null default 'member' check (role in ('owner', 'admin', 'member')),
  joined_at timestamptz not null default now(),
  -- From when on they see the chat. Empty: all of it.
  history_from timestamptz,
  primary key (circle_id, user_id)
);
create index if not exists circle_members_user on circle_members (user_id);
-- Whoever came in by an open door sees what was said since. Where only its maker sees more, a circle was open all along.
select amend('circles', 'open from their first day', $$
  update circles c set opened_at = created_at
  where visibility = 'public' and not exists (
    select from circle_members m where m.circle_id = c.id and m.history_from is null and m.user_id is distinct from c.created_by
  )
$$);
create unique index if not exists circle_members_owner on circle_members (circle_id) where role = 'owner';

-- Up to when a member has read the chat. Nobody else learns it: one of them may be blocked.
create table if not exists circle_reads (
  circle_id uuid not null,
  user_id uuid not null,
  last_read_at timestamptz not null,
  primary key (circle_id, user_id),
  foreign key (circle_id, user_id) references circle_members on delete cascade
);
create index if not exists circle_reads_user on circle_reads (user_id);
select own_rows('circle_reads', _read_only => true);
-- It stood among the members, where older apps still ask for it. Here a new table goes without, too.
select amend('circle_members', 'when they have read is their own', $$
  insert into circle_reads
  select circle_id, user_id, (to_jsonb(m) ->> 'last_read_at')::timestamptz from circle_members m
  where to_jsonb(m) ->> 'last_read_at' is not null;
  alter table circle_members drop column if exists last_read_at
$$);

/* Read like a column of the members. Everybody finds their own there, and of others nothing. */
create or replace function last_read_at(_member circle_members) returns timestamptz language sql stable as $$
  select last_read_at from circle_reads where (circle_id, user_id) = (_member.circle_id, _member.user_id)
$$;
grant execute on function last_read_at to authenticated;

-- Whom the owner removed: the code doesn't work for them until they are let back in.
create table if not exists circle_bans (
  circle_id uuid not null references circles on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  removed_at timestamptz not null default now(),
  primary key (circle_id, user_id)
);
create index if not exists circle_bans_user on circle_bans (user_id);
alter table circle_bans enable row level security;

-- What somebody knew of a circle that they left.
select amend('circle_left', 'what it was called', 'alter table circle_left alter history_from drop not null, add name text');
create table if not exists circle_left (
  circle_id uuid not null references circles on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  -- From when on they saw its chat. Its code, which they know, doesn't open more than that.
  history_from timestamptz,
  -- Their days go on telling it.
  name text,
  primary key (circle_id, user_id)
);
create index if not exists circle_left_user on circle_left (user_id);
select shared_rows('circle_left', '{circle_id, user_id, name}');
create policy "the circles that one has left" on circle_left for select to authenticated using (user_id = (select auth.uid()));

-- Who may see what --------------------------------------------------------------------------------------------------

/* The caller's circles. Access rules ask for `circle_id in (select private.my_circles())`. */
create or replace function private.my_circles() returns setof uuid
language sql stable security definer set search_path = public as $$
  select circle_id from circle_members where user_id = auth.uid()
$$;
grant execute on function private.my_circles to authenticated;

/* The caller's circles, and from when on they may see what was said there. */
create or replace function private.my_circles_since() returns table (id uuid, since timestamptz)
language sql stable security definer set search_path = public as $$
  select circle_id, coalesce(history_from, '-infinity') from circle_members where user_id = auth.uid()
$$;
grant execute on function private.my_circles_since to authenticated;

/* The circles that the caller owns. */
create or replace function private.my_own_circles() returns setof uuid
language sql stable security definer set search_path = public as $$
  select circle_id from circle_members where user_id = auth.uid() and role = 'owner'
$$;
grant execute on function private.my_own_circles to authenticated;

select shared_rows('circles');
create policy "circles are for their members" on circles for select to authenticated
  using (id in (select private.my_circles()));

select shared_rows('circle_members', _delete => true);
create policy "members see each other" on circle_members for select to authenticated
  using (circle_id in (select private.my_circles()));
create policy "leaving, and being removed by the owner" on circle_members for delete to authenticated
  using (user_id = (select auth.uid()) or circle_id in (select private.my_own_circles()));

/* For procedures: refuses whoever doesn't lead a circle. Until they are done nobody else changes it or who leads it. */
create or replace function private.refuse_unless_leading(
  _circle uuid, _roles text[] default '{owner}', _refusal text default 'only the circle owner'
) returns void language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('circle', _circle);
  if not exists (select from circle_members where (circle_id, user_id) = (_circle, auth.uid()) and role = any (_roles)) then
    raise exception '%', _refusal using errcode = '42501';
  end if;
end $$;

/*
 * When an owner leaves, also with their whole account, the circle passes to whoever has been there longest, an admin
 * before others. An empty circle stays, since its members' old days still tell of it, but nobody can join it any more.
 */
create or replace function after_leaving_circle() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _heir uuid;
begin
  if auth.uid() <> old.user_id and exists (select from accounts where id = old.user_id) then
    perform private.take_turns('circle', old.circle_id);
    insert into circle_bans (circle_id, user_id) values (old.circle_id, old.user_id)
    on conflict (circle_id, user_id) do update set removed_at = now();
    -- They know the old code, and may have another account.
    update circles set join_code = private.new_join_code() where id = old.circle_id;
  end if;
  insert into circle_left (circle_id, user_id, history_from, name)
  select c.id, a.id, old.history_from, c.name from circles c, accounts a where (c.id, a.id) = (old.circle_id, old.user_id)
  on conflict (circle_id, user_id) do update
  set history_from = coalesce(excluded.history_from, circle_left.history_from), name = excluded.name;
  if old.role <> 'owner' then return null; end if;

  -- Nobody joins while it is decided. An heir who leaves at this moment is waited for, and the next one is asked.
  perform private.take_turns('circle', old.circle_id);
  while exists (select from circle_members where circle_id = old.circle_id) loop
    select user_id into _heir from circle_members where circle_id = old.circle_id
    order by role <> 'admin', joined_at, user_id limit 1 for update;
    if found then
      update circle_members set role = 'owner' where (circle_id, user_id) = (old.circle_id, _heir);
      perform private.tell_heir(_heir, 'circle_handed_on', id, name, '/circle/') from circles where id = old.circle_id;
      exit;
    end if;
  end loop;
  return null;
end $$;
create or replace trigger after_leaving_circle after delete on circle_members
  for each row execute function after_leaving_circle();

/*
 * Today is one of two or three days on earth. Whoever could name any other would send as many nudges as they like, or
 * answer the questions of a whole year at once to open what others will say.
 */
create or replace function private.is_today_somewhere(_day day) returns boolean language sql stable as $$
  select _day between (now() at time zone 'UTC' - interval '12 hours')::date and (now() at time zone 'UTC' + interval '14 hours')::date
$$;

-- Making and joining ------------------------------------------------------------------------------------------------

/* Eight letters and digits that can't be taken for one another. */
create or replace function private.new_join_code() returns text
language plpgsql security definer set search_path = public as $$
declare
  _code text;
begin
  loop
    select string_agg(substr('ABCDEFGHJKLMNPQRSTUVWXYZ23456789', 1 + get_byte(bytes, at) % 32, 1), '') into _code
    from (select uuid_send(gen_random_uuid()) as bytes) random, unnest('{0,1,2,3,4,5,9,10}'::int[]) at;
    exit when not exists (select from circles where join_code = _code);
  end loop;
  return _code;
end $$;

/*
 * Makes a circle. Sent again with the same id, because the answer got lost, it gives the one that was made, with the newest
 * words: whoever changed their mind in between must not find it open to everybody. In a pause it is made without a habit, which
 * would speak to others.
 */
create or replace function create_circle_v2(
  circle_name text, _visibility text default 'private', _id uuid default null, _kind text default 'general',
  _mode text default 'close', _habit text default null, _source text default null
) returns table (id uuid, join_code text, has_habit boolean) language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
declare
  _new uuid := coalesce(_id, gen_random_uuid());
  _most int := case _mode when 'close' then 8 else 50 end;
begin
  if auth.uid() is null then raise exception 'not signed in' using errcode = '42501'; end if;
  if coalesce(trim(circle_name), '') = '' then raise exception 'name required'; end if;
  if _visibility = 'public' and is_restricted(auth.uid()) then raise exception 'visibility:restricted'; end if;
  insert into circles (id, name, join_code, created_by, visibility, opened_at, kind, size_mode, max_members)
  values (
    _new, trim(circle_name), private.new_join_code(), auth.uid(), _visibility, case _visibility when 'public' then now() end,
    _kind, _mode, _most
  )
  on conflict (id) do nothing;
  if found then
    -- Each takes a lock when its owner deletes their account, and there is room for some thousands.
    perform private.count_today('circles', 50);
    if _visibility = 'public' then perform private.count_today('open_circles', 10); end if;
    insert into circle_members (circle_id, user_id, role) values (_new, auth.uid(), 'owner');
  elsif _new not in (select private.my_own_circles()) then
    raise exception 'not yours' using errcode = '42501';
  else
    perform private.take_turns('circle', _new);
    if exists (select from circles c where c.id = _new and c.name <> trim(circle_name)) then perform refuse_restricted(); end if;
    perform private.count_today('open_circles', 10) from circles c
    where c.id = _new and c.visibility = 'private' and _visibility = 'public'
      and not exists (select from circle_members where circle_id = _new and user_id <> auth.uid());
    update circles set name = trim(circle_name), visibility = _visibility, kind = _kind, size_mode = _mode, max_members = _most,
      opened_at = case when _visibility = 'public' then coalesce(opened_at, now()) else opened_at end
    where id = _new and not exists (select from circle_members where circle_id = _new and user_id <> auth.uid());
  end if;
  if not is_restricted(auth.uid()) and not exists (select from circle_members where circle_id = _new and user_id <> auth.uid()) then
    update circle_habits set archived_at = now()
    where circle_id = _new and archived_at is null and (name, source) is distinct from (_habit, _source);
    insert into circle_habits (circle_id, name, source, created_by) select _new, _habit, _source, auth.uid()
    where _habit <> '' and not exists (select from circle_habits where circle_id = _new and archived_at is null);
  end if;
  return query select c.id, c.join_code, exists (select from circle_habits where circle_id = c.id and archived_at is null)
    from circles c where c.id = _new;
end $$;
grant execute on function create_circle_v2 to authenticated;

/* Takes the caller into a circle: "joined", "already", "full" or "unavailable". */
create or replace function private.enter_circle(_circle uuid, _only_public boolean) returns text
language plpgsql security definer set search_path = public as $$
declare
  _found circles;
  _members int;
begin
  perform private.take_turns('circle', _circle);
  if _circle in (select private.my_circles()) then return 'already'; end if;
  select * into _found from circles where id = _circle and (visibility = 'public' or not _only_public);
  select count(*) into _members from circle_members where circle_id = _circle;
  if _found is null or _members = 0 or exists (select from circle_bans where (circle_id, user_id) = (_circle, auth.uid()))
    -- Whom its owner has blocked doesn't come after them into their circle.
    or exists (
      select from circle_members m join blocks b on b.blocker_id = m.user_id and b.blocked_id = auth.uid()
      where m.circle_id = _circle and m.role = 'owner'
    )
  then
    return 'unavailable';
  end if;
  if _members >= _found.max_members then return 'full'; end if;
  -- Whoever found a public circle sees what is said from now on, and no more when they come back by its code later.
  insert into circle_members (circle_id, user_id, history_from)
  values (_circle, auth.uid(), case
    when _found.visibility = 'public' then now()
    else (select history_from from circle_left where (circle_id, user_id) = (_circle, auth.uid()))
  end);
  return 'joined';
end $$;

-- Wrong codes, so that nobody tries them all.
create table if not exists circle_code_tries (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references accounts on delete cascade,
  tried_at timestamptz not null default now()
);
create index if not exists circle_code_tries_user on circle_code_tries (user_id, tried_at);
alter table circle_code_tries enable row level security;

/*
 * Joins by code and gives the circle's id, or null for a wrong code: a refusal would take back that the try was counted. A code that
 * was read out may be written down in parts.
 */
create or replace function join_circle(code text) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _circle uuid;
  _outcome text;
begin
  if auth.uid() is null then raise exception 'not signed in' using errcode = '42501'; end if;
  perform refuse_restricted();
  perform refuse_in_raid();
  perform private.take_turns('circle codes', auth.uid());
  delete from circle_code_tries where user_id = auth.uid() and tried_at < now() - interval '15 minutes';
  if (select count(*) from circle_code_tries where user_id = auth.uid()) >= 10 then
    raise exception 'too many attempts';
  end if;
  select id into _circle from circles where join_code = upper(regexp_replace(code, '[\s-]', '', 'g'));
  if found then _outcome := private.enter_circle(_circle, false); end if;
  if _outcome = 'full' then raise exception 'full'; end if;
  if _outcome in ('joined', 'already') then return _circle; end if;
  insert into circle_code_tries (user_id) values (auth.uid());
  return null;
end $$;
grant execute on function join_circle to authenticated;

create or replace function join_public_circle(_circle uuid) returns text
language plpgsql security definer set search_path = public as $$
begin
  if is_restricted(auth.uid()) then return 'restricted'; end if;
  perform refuse_in_raid();
  return private.enter_circle(_circle, true);
end $$;
grant execute on function join_public_circle to authenticated;

/*
 * Public circles by a part of their name, the newest first, and of one owner three before all others' next ones. Those of people
 * on either side of a block are left out.
 */
create or replace function public_circles(_query text default '', _limit int default 20)
returns table (id uuid, name text, kind text, purpose text, size_mode text, has_room boolean, joined boolean)
language sql stable security definer set search_path = public as $$
  -- No name is as long as that, and a search for megabytes would hold others up.
  with wanted as materialized (
    select private.pattern_of(trim(coalesce(_query, ''))) as pattern where octet_length(coalesce(_query, '')) <= 1000
  )
  select c.id, c.name, c.kind, c.purpose, c.size_mode,
    (select count(*) from circle_members m where m.circle_id = c.id) < c.max_members,
    c.id in (select private.my_circles())
  from wanted, circles c
  join circle_members owner on owner.circle_id = c.id and owner.role = 'owner'
  where auth.uid() is not null and visibility = 'public' and private.plain_letters(c.name) like pattern
    and owner.user_id not in (select private.out_of_reach())
    and not exists (select from circle_bans b where (b.circle_id, b.user_id) = (c.id, auth.uid()))
  order by row_number() over (partition by owner.user_id order by c.created_at desc) > 3, c.created_at desc
  limit least(greatest(coalesce(_limit, 20), 0), 50)
$$;
grant execute on function public_circles to authenticated;

create or replace function rotate_circle_code(_circle uuid) returns text
language plpgsql security definer set search_path = public as $$
declare
  _code text := private.new_join_code();
begin
  perform private.refuse_unless_leading(_circle, '{owner,admin}');
  update circles set join_code = _code where id = _circle;
  return _code;
end $$;
grant execute on function rotate_circle_code to authenticated;

create or replace function circle_removed(_circle uuid)
returns table (user_id uuid, display_name text, username text, removed_at timestamptz)
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle, '{owner,admin}');
  return query
    select a.id, a.display_name, a.username, b.removed_at from circle_bans b join accounts a on a.id = b.user_id
    where b.circle_id = _circle order by b.removed_at desc;
end $$;
grant execute on function circle_removed to authenticated;

/* Lets the code work again for somebody who was removed. */
create or replace function circle_unban(_circle uuid, _user uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle, '{owner,admin}');
  delete from circle_bans where (circle_id, user_id) = (_circle, _user);
end $$;
grant execute on function circle_unban to authenticated;

-- What a circle is --------------------------------------------------------------------------------------------------

create or replace function rename_circle(_circle uuid, _name text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle, '{owner,admin}');
  perform refuse_restricted();
  update circles set name = trim(_name) where id = _circle;
end $$;
grant execute on function rename_circle to authenticated;

create or replace function set_circle_kind(_circle_id uuid, _kind text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle_id);
  if _kind = 'support' and exists (select from circles where id = _circle_id and visibility = 'public') then
    raise exception 'kind:public_support';
  end if;
  update circles set kind = _kind where id = _circle_id;
end $$;
grant execute on function set_circle_kind to authenticated;

/* A close circle holds 8 people, a group 50. What came from the old switch for all circles never reaches a group. */
create or replace function set_circle_size(_circle uuid, _mode text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle, _refusal => 'size:not_owner');
  if _mode = 'close' and (select count(*) from circle_members where circle_id = _circle) > 8 then
    raise exception 'size:too_many';
  end if;
  update circles set size_mode = _mode, max_members = case _mode when 'close' then 8 else 50 end where id = _circle;
  if _mode = 'group' then delete from circle_diary_shares where circle_id = _circle and carried; end if;
end $$;
grant execute on function set_circle_size to authenticated;

/* Going public ends what the other members shared with people whom they knew: their diaries, plans, writing, and why they are away. */
create or replace function set_circle_visibility(_circle uuid, _visibility text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle, _refusal => 'visibility:not_owner');
  if _visibility = 'public' then
    if is_restricted(auth.uid()) then raise exception 'visibility:restricted'; end if;
    if exists (select from circles where id = _circle and kind = 'support') then raise exception 'visibility:support'; end if;
    if exists (select from circles where id = _circle and visibility = 'private') then
      perform private.count_today('open_circles', 10);
      delete from circle_diary_shares where circle_id = _circle and user_id <> auth.uid();
      delete from circle_away_notes where away_id in (
        select id from circle_away where circle_id = _circle and user_id <> auth.uid()
      );
      update plans set circle_id = null where circle_id = _circle and owner_id <> auth.uid();
      -- A piece without any circle closes. Its author may be changing it, and takes it first as well.
      perform from writing_pieces where user_id <> auth.uid() and id in (
        select piece_id from writing_piece_circles where circle_id = _circle
      ) for update;
      delete from writing_piece_circles where circle_id = _circle and author_id <> auth.uid();
    end if;
  end if;
  -- Whoever was let in by an open door doesn't come back with the code that they read there.
  update circles set visibility = _visibility,
    opened_at = case when visibility = 'private' and _visibility = 'public' then now() else opened_at end,
    join_code = case when visibility = 'public' and _visibility = 'private' then private.new_join_code() else join_code end
  where id = _circle;
end $$;
grant execute on function set_circle_visibility to authenticated;

/* The owner makes admins of members, and members of admins. Nobody is made an owner: that passes on by leaving. */
create or replace function set_circle_member_role(_circle uuid, _user uuid, _role text) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_unless_leading(_circle);
  if _role not in ('admin', 'member') or _user = auth.uid() then raise exception 'role:not_allowed'; end if;
  update circle_members set role = _role where (circle_id, user_id) = (_circle, _user);
  if not found then raise exception 'role:not_member'; end if;
end $$;
grant execute on function set_circle_member_role to authenticated;

-- What goes with a membership ---------------------------------------------------------------------------------------

create table if not exists circle_mutes (
  circle_id uuid not null,
  user_id uuid not null default auth.uid(),
  muted_until timestamptz,
  updated_at timestamptz not null default now(),
  primary key (circle_id, user_id),
  foreign key (circle_id, user_id) references circle_members on delete cascade
);
select own_rows('circle_mutes');

-- A row: this circle may read the pages that its owner keeps private. Whoever leaves takes them back in that moment.
create table if not exists circle_diary_shares (
  circle_id uuid not null,
  user_id uuid not null default auth.uid(),
  -- From the old switch for all circles at once, and not yet looked at.
  carried boolean not null default false,
  created_at timestamptz not null default now(),
  primary key (circle_id, user_id),
  foreign key (circle_id, user_id) references circle_members on delete cascade
);
create index if not exists circle_diary_shares_user on circle_diary_shares (user_id);
select own_rows('circle_diary_shares');

/*
 * For whatever a member shares with a circle: what was meant for people whom they know isn't taken when the circle opens to
 * everybody in that moment. What came first is there to be ended by the opening.
 */
create or replace function private.refuse_while_opening(_circle uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  _seen text := (select visibility from circles where id = _circle);
begin
  perform private.take_turns('circle', _circle);
  if _seen = 'private' and exists (select from circles where id = _circle and visibility = 'public') then
    raise exception 'circle:opened';
  end if;
end $$;

create or replace function share_diary_safely() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.refuse_while_opening(new.circle_id);
  return new;
end $$;
create or replace trigger share_diary_safely before insert or update of circle_id on circle_diary_shares
  for each row execute function share_diary_safely();
-- It opens a whole diary to others. Ending it, and having looked at it, is always allowed.
create or replace trigger refuse_restricted before insert or update of circle_id on circle_diary_shares
  for each statement execute function refuse_restricted_writer();

-- Circles that were opened before that ended the others' notes.
select amend('circle_away', 'notes from before a circle was opened', $$
  update circle_away a set note = null from circles c
  where c.id = a.circle_id and c.visibility = 'public' and a.note is not null and a.from_date <= c.opened_at::date
    and not exists (
      select from circle_members m where (m.circle_id, m.user_id, m.role) = (a.circle_id, a.user_id, 'owner')
    )
$$);
create table if not exists circle_away (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null,
  user_id uuid not null,
  from_date day not null,
  -- Empty: until they are back.
  until_date day check (until_date >= from_date),
  foreign key (circle_id, user_id) references circle_members on delete cascade
);
create index if not exists circle_away_member on circle_away (circle_id, user_id);
create index if not exists circle_away_user on circle_away (user_id);
select shared_rows('circle_away');
-- What somebody told their friends of an old absence isn't for those who found the circle later.
create policy "members see who is away" on circle_away for select to authenticated
  using (exists (
    select from private.my_circles_since() mine
    where mine.id = circle_id and (until_date is null or until_date >= mine.since::date)
  ));

-- Why somebody is away. The days count for everybody; this is kept from whoever is on either side of a block with them.
create table if not exists circle_away_notes (
  away_id uuid primary key references circle_away on delete cascade,
  note text not null check (char_length(note) between 1 and 80)
);
select shared_rows('circle_away_notes');
-- One by one: `note()` asks for each absence alone, and would have the list of all people's made anew every time.
create policy "members read why, but for blocks" on circle_away_notes for select to authenticated
  using (exists (select from circle_away a where a.id = away_id and a.user_id not in (select private.out_of_reach())));
-- It stood among the days, where the app goes on asking for it. Here a new table goes without, too.
select amend('circle_away', 'why apart from when', $$
  insert into circle_away_notes select id, to_jsonb(a) ->> 'note' from circle_away a where to_jsonb(a) ->> 'note' <> '';
  alter table circle_away drop column if exists note
$$);

/* Read like a column of the days: empty for whoever may not know why. */
create or replace function note(_away circle_away) returns text language sql stable as $$
  select note from circle_away_notes where away_id = _away.id
$$;
grant execute on function note to authenticated;

/* Makes the caller away from today on, or changes the span that they are in. */
create or replace function set_circle_away(_circle uuid, _until day, _note text, _today day) returns void
language plpgsql security definer set search_path = public as $$
declare
  _away uuid;
begin
  if _circle not in (select private.my_circles()) then raise exception 'not a member' using errcode = '42501'; end if;
  -- Whoever went away on a day long past would take back what they missed, for everybody.
  if not private.is_today_somewhere(_today) or _until < _today or _until > _today + interval '1 year' then
    raise exception 'away:range';
  end if;
  if char_length(_note) > 80 then raise exception 'away:note'; end if;
  -- Being away is one's own business, but a note speaks to others.
  if _note <> '' then
    perform refuse_restricted();
    perform private.refuse_while_opening(_circle);
  end if;
  perform private.take_turns('circle away', auth.uid());
  update circle_away set until_date = _until
  where (circle_id, user_id) = (_circle, auth.uid()) and from_date <= _today and (until_date is null or until_date >= _today)
  returning id into _away;
  if not found then
    insert into circle_away (circle_id, user_id, from_date, until_date) values (_circle, auth.uid(), _today, _until)
    returning id into _away;
  end if;
  delete from circle_away_notes where away_id = _away;
  insert into circle_away_notes select _away, _note where _note <> '';
end $$;
grant execute on function set_circle_away to authenticated;

/* The caller is back: days until yesterday stay away days. */
create or replace function end_circle_away(_circle uuid, _today day) returns void
language plpgsql security definer set search_path = public as $$
begin
  if not private.is_today_somewhere(_today) then raise exception 'away:range'; end if;
  perform private.take_turns('circle away', auth.uid());
  delete from circle_away where (circle_id, user_id) = (_circle, auth.uid()) and from_date = _today;
  update circle_away set until_date = _today - 1
  where (circle_id, user_id) = (_circle, auth.uid()) and from_date < _today and (until_date is null or until_date >= _today);
end $$;
grant execute on function end_circle_away to authenticated;

-- The shared habit --------------------------------------------------------------------------------------------------

create table if not exists circle_habits (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  name text not null check (char_length(name) between 1 and 60),
  detail text check (char_length(detail) <= 140),
  source text check (source in ('walk', 'workout', 'reading', 'writing')),
  created_by uuid default auth.uid() references accounts on delete set null,
  archived_at timestamptz,
  created_at timestamptz not null default now()
);
create unique index if not exists circle_habits_active on circle_habits (circle_id) where archived_at is null;
create index if not exists circle_habits_circle on circle_habits (circle_id);
create index if not exists circle_habits_maker on circle_habits (created_by);
select shared_rows('circle_habits', _insert => '{id, circle_id, name, detail, source, created_by}', _update => '{source}');
select refuse_restricted_in('circle_habits');
-- Whoever set one goes on reading their own words, also after they have left.
create policy "members see the habit" on circle_habits for select to authenticated
  using (created_by = (select auth.uid()) or circle_id in (select private.my_circles()));
create policy "the owner sets the habit" on circle_habits for insert to authenticated
  with check (circle_id in (select private.my_own_circles()) and created_by = (select auth.uid()));
create policy "the owner says what ticks it" on circle_habits for update to authenticated
  using (archived_at is null and circle_id in (select private.my_own_circles()));

/* A new habit puts the old one away in the same moment, so that a circle is never left without one. */
create or replace function put_away_old_habit() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('circle habit', new.circle_id);
  -- One that is sent again is there already, and isn't made anew.
  if exists (select from circle_habits where id = new.id) then return new; end if;
  update circle_habits set archived_at = now() where circle_id = new.circle_id and archived_at is null;
  return new;
end $$;
create or replace trigger put_away_old_habit before insert on circle_habits
  for each row execute function put_away_old_habit();

create table if not exists circle_habit_checkins (
  habit_id uuid not null references circle_habits on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  created_at timestamptz not null default now(),
  primary key (habit_id, user_id, local_date)
);
create index if not exists circle_habit_checkins_day on circle_habit_checkins (habit_id, local_date);
create index if not exists circle_habit_checkins_own on circle_habit_checkins (user_id, local_date);

/* The habits of the caller's circles, old ones included. */
create or replace function private.my_circle_habits() returns setof uuid
language sql stable security definer set search_path = public as $$
  select id from circle_habits where circle_id in (select private.my_circles())
$$;
grant execute on function private.my_circle_habits to authenticated;

select shared_rows('circle_habit_checkins', _insert => '{habit_id, user_id, local_date}', _delete => true);
-- One's own days go on telling of a circle that one has left.
create policy "members see who did it" on circle_habit_checkins for select to authenticated
  using (user_id = (select auth.uid()) or habit_id in (select private.my_circle_habits()));
create policy "members tick for themselves" on circle_habit_checkins for insert to authenticated
  with check (user_id = (select auth.uid()) and habit_id in (select private.my_circle_habits()));
create policy "members untick their own" on circle_habit_checkins for delete to authenticated
  using (user_id = (select auth.uid()));

create policy "everybody the habits that they kept" on circle_habits for select to authenticated
  using (id in (select habit_id from circle_habit_checkins where user_id = (select auth.uid())));

/*
 * The members of a circle, the day on which each of them joined, and the day that they live in now. Nobody owes a day before
 * they were there to the end of one, and nobody has missed a day that still goes on where they live.
 */
create or replace function private.circle_member_days(_circle uuid) returns table (user_id uuid, joined date, today date)
language sql stable security definer set search_path = public as $$
  with homes as materialized (
    select m.user_id, m.joined_at, zone_of(m.user_id) as zone from circle_members m where m.circle_id = _circle
  )
  select user_id, (joined_at at time zone zone)::date, (now() at time zone zone)::date from homes
$$;

/*
 * For how many days up to one nobody has missed the habit. Away days count neither for nor against it, nor does a day that
 * isn't over for everybody. It looks back in growing steps and stops at the first day that somebody missed.
 */
create or replace function private.circle_run(_circle uuid, _habit uuid, _until day) returns int
language plpgsql stable security definer set search_path = public as $$
declare
  _first date := (select min(local_date) from circle_habit_checkins where habit_id = _habit);
  _to date := _until;
  _step int := 14;
  _run int := 0;
  _full int;
  _missed boolean;
begin
  while _to >= _first loop
    with members as materialized (
      select * from private.circle_member_days(_circle)
    ), days as materialized (
      select _to - ago as day, bool_and(tick.user_id is not null) as is_full,
        bool_or(tick.user_id is null and _to - ago < m.today) as is_missed
      from generate_series(0, least(_step - 1, _to - _first)) ago
      cross join members m
      left join circle_habit_checkins tick on (tick.habit_id, tick.user_id, tick.local_date) = (_habit, m.user_id, _to - ago)
      where (m.joined < _to - ago or tick.user_id is not null) and not exists (
        select from circle_away a
        where (a.circle_id, a.user_id) = (_circle, m.user_id) and _to - ago >= a.from_date
          and (a.until_date is null or _to - ago <= a.until_date)
      )
      group by ago
    ), missed as (select max(day) as day from days where is_missed)
    select count(*) filter (where is_full and (missed.day is null or days.day > missed.day)), bool_or(missed.day is not null)
    into _full, _missed from days, missed;
    _run := _run + _full;
    exit when _missed;
    _to := _to - _step;
    _step := least(_step * 3, 400);
  end loop;
  return _run;
end $$;

/*
 * For how many days up to yesterday each member of a circle has done its habit, and for how many nobody missed it. Today's
 * day is still open: the phone adds it.
 */
create or replace function circle_runs(_circle uuid, _today day) returns table (user_id uuid, run int, together int)
language sql stable security definer set search_path = public as $$
  with habit as materialized (
    select id, private.circle_run(_circle, id, (_today - 1)::day) as together from circle_habits
    where circle_id = _circle and archived_at is null and _circle in (select private.my_circles())
  )
  select m.user_id, count(day.local_date)::int, habit.together
  from habit
  cross join private.circle_member_days(_circle) m
  -- As long as nobody misses one, the newest tick is as old as the newest day that counts, the next one a day older, and so
  -- on. Yesterday counts once it is over where they live, or ticked.
  left join (
    select t.user_id, t.local_date, max(t.local_date) over (partition by t.user_id) as newest,
      row_number() over (partition by t.user_id order by t.local_date desc) as place
    from habit join circle_habit_checkins t on t.habit_id = habit.id and t.local_date < _today
  ) day on day.user_id = m.user_id
    and day.local_date + day.place::int - 1 = least(_today - 1, greatest(day.newest, m.today - 1))
  group by m.user_id, habit.together
$$;
grant execute on function circle_runs to authenticated;

-- Only the sender reads a nudge; the other one has a notice.
create table if not exists circle_nudges (
  circle_id uuid not null references circles on delete cascade,
  from_user uuid not null references accounts on delete cascade,
  to_user uuid not null references accounts on delete cascade,
  local_date day not null,
  created_at timestamptz not null default now(),
  primary key (from_user, to_user, local_date)
);
create index if not exists circle_nudges_to on circle_nudges (to_user, local_date);
create index if not exists circle_nudges_circle on circle_nudges (circle_id);
select own_rows('circle_nudges', _owner => 'from_user', _read_only => true);

/* A kind word to a member who hasn't done the habit yet: "sent", "already", "away", "done" or "had_one". One a day and person. */
create or replace function nudge_member(_circle uuid, _member uuid, _today day) returns text
language plpgsql security definer set search_path = public as $$
declare
  _about text;
begin
  if _circle not in (select private.my_circles()) or _member = auth.uid()
    or not exists (select from circle_members where (circle_id, user_id) = (_circle, _member))
  then
    raise exception 'not a member' using errcode = '42501';
  end if;
  if not private.is_today_somewhere(_today) then raise exception 'nudge:not_today'; end if;
  perform refuse_restricted();
  perform private.take_turns('nudges', _member);
  if exists (select from circle_nudges where (from_user, to_user, local_date) = (auth.uid(), _member, _today)) then
    return 'already';
  end if;
  if exists (
    select from circle_away where (circle_id, user_id) = (_circle, _member) and from_date <= _today
      and (until_date is null or until_date >= _today)
  ) then
    return 'away';
  end if;
  if exists (
    select from circle_habits h join circle_habit_checkins t on t.habit_id = h.id
    where h.circle_id = _circle and h.archived_at is null and (t.user_id, t.local_date) = (_member, _today)
  ) then
    return 'done';
  end if;
  -- One that never reached them, because of a block, keeps nobody else's away.
  if exists (
    select from circle_nudges
    where (circle_id, to_user, local_date) = (_circle, _member, _today) and not blocked_between(from_user, _member)
  ) then
    return 'had_one';
  end if;
  insert into circle_nudges (circle_id, from_user, to_user, local_date) values (_circle, auth.uid(), _member, _today);
  select coalesce(habit.name || ', with ', 'Thinking of you in ') || c.name into _about
  from circles c left join circle_habits habit on habit.circle_id = c.id and habit.archived_at is null where c.id = _circle;
  perform notify(_member, auth.uid(), 'circle_nudge', 'circle', _circle::text, 'sent you a kind word: ' || _about,
    jsonb_build_object('circle_id', _circle, 'url', '/circle/' || _circle));
  return 'sent';
end $$;
grant execute on function nudge_member to authenticated;

-- The question of the day -------------------------------------------------------------------------------------------

-- The app reads and writes them as `circle_prompt_answers`, below.
create table if not exists circle_answers (
  circle_id uuid not null references circles on delete cascade,
  date day not null,
  user_id uuid not null references accounts on delete cascade,
  answer text not null check (char_length(answer) between 1 and 2000),
  created_at timestamptz not null default now(),
  primary key (circle_id, date, user_id)
);
create index if not exists circle_answers_own on circle_answers (user_id, date);
alter table circle_answers enable row level security;

-- Members see who has answered since they may see what is said. The words of others stay sealed until they have answered
-- themselves.
create or replace view circle_prompt_answers with (security_barrier) as
select
  circle_id, date, user_id,
  case
    when user_id = (select auth.uid())
      or (circle_id, date) in (select mine.circle_id, mine.date from circle_answers mine where mine.user_id = (select auth.uid()))
    then answer
  end as answer,
  created_at
from circle_answers
where user_id = (select auth.uid())
  or user_id not in (select private.out_of_reach())
    and exists (select from private.my_circles_since() mine where mine.id = circle_id and created_at >= mine.since);
grant select, insert (circle_id, date, user_id, answer) on circle_prompt_answers to authenticated;

create or replace function add_circle_answer() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  new.user_id := coalesce(new.user_id, auth.uid());
  if new.user_id is distinct from auth.uid() or not exists (select from private.my_circles() id where id = new.circle_id) then
    raise exception 'not a member' using errcode = '42501';
  end if;
  perform refuse_restricted();
  -- Yesterday's question is still answered when the words were begun before midnight.
  if not (private.is_today_somewhere(new.date) or private.is_today_somewhere((new.date + 1)::day)) then
    raise exception 'answer:not_today';
  end if;
  insert into circle_answers (circle_id, date, user_id, answer) values (new.circle_id, new.date, new.user_id, new.answer)
  returning created_at into new.created_at;
  return new;
end $$;
create or replace trigger add_circle_answer instead of insert on circle_prompt_answers
  for each row execute function add_circle_answer();

-- Shared goals ------------------------------------------------------------------------------------------------------

select amend('circle_goals', 'taken away, they stay with whoever checked in', 'alter table circle_goals alter circle_id drop not null');
select amend('circle_goals', 'with whom it was', 'alter table circle_goals add circle_name text');
create table if not exists circle_goals (
  id uuid primary key default gen_random_uuid(),
  -- Empty: it was taken away, and only the days of those who checked in still tell of it.
  circle_id uuid references circles on delete cascade,
  -- Of one that was taken away: with whom it was.
  circle_name text,
  title text not null check (char_length(title) between 2 and 80),
  action text not null check (char_length(action) between 2 and 120),
  created_by uuid default auth.uid() references accounts on delete set null,
  created_at timestamptz not null default now()
);
create index if not exists circle_goals_circle on circle_goals (circle_id, created_at desc);
create index if not exists circle_goals_maker on circle_goals (created_by);
select shared_rows('circle_goals', _insert => '{id, circle_id, title, action, created_by}', _delete => true);
select refuse_restricted_in('circle_goals', _writer => 'created_by');
create policy "members see the goals, and whoever added one their own" on circle_goals for select to authenticated
  using (created_by = (select auth.uid()) or circle_id in (select private.my_circles()));
create policy "members add goals" on circle_goals for insert to authenticated
  with check (circle_id in (select private.my_circles()) and created_by = (select auth.uid()));
create policy "whoever added a goal takes it away, or the circle's owner" on circle_goals for delete to authenticated using (
  circle_id in (select private.my_own_circles())
  or created_by = (select auth.uid()) and circle_id in (select private.my_circles())
);

create or replace function limit_circle_goals() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('circle goals', new.circle_id);
  if (select count(*) from circle_goals where circle_id = new.circle_id) > 30 then
    raise exception 'circle_goals:limit' using errcode = '23514';
  end if;
  return null;
end $$;
create or replace trigger limit_circle_goals after insert on circle_goals
  for each row when (current_user = 'authenticated') execute function limit_circle_goals();

create table if not exists circle_checkins (
  goal_id uuid not null references circle_goals on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  date day not null,
  created_at timestamptz not null default now(),
  primary key (goal_id, user_id, date)
);
create index if not exists circle_checkins_day on circle_checkins (goal_id, date);
create index if not exists circle_checkins_own on circle_checkins (user_id, date);
/* The goals of the caller's circles. */
create or replace function private.my_circle_goals() returns setof uuid
language sql stable security definer set search_path = public as $$
  select id from circle_goals where circle_id in (select private.my_circles())
$$;
grant execute on function private.my_circle_goals to authenticated;

select shared_rows('circle_checkins');
create policy "members see who checked in" on circle_checkins for select to authenticated
  using (user_id = (select auth.uid()) or goal_id in (select private.my_circle_goals()));
create policy "everybody the goals on which they checked in" on circle_goals for select to authenticated
  using (id in (select goal_id from circle_checkins where user_id = (select auth.uid())));

/*
 * Whoever takes a goal away leaves it to the days of the others, and it goes with the last of them. Who has left the circle goes on
 * reading the name that it had then.
 */
create or replace function leave_goal_to_others() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _left record;
  _kept uuid;
begin
  for _left in
    select case when m.user_id is null then gone.name else c.name end as name, array_agg(who.user_id) as people
    from (select distinct user_id from circle_checkins where goal_id = old.id and user_id <> auth.uid()) who
    join circles c on c.id = old.circle_id
    left join circle_members m on (m.circle_id, m.user_id) = (c.id, who.user_id)
    left join circle_left gone on (gone.circle_id, gone.user_id) = (c.id, who.user_id)
    group by 1
  loop
    insert into circle_goals (circle_name, title, action, created_by, created_at)
    values (_left.name, old.title, old.action, null, old.created_at) returning id into _kept;
    update circle_checkins set goal_id = _kept where goal_id = old.id and user_id = any (_left.people);
  end loop;
  return old;
end $$;
create or replace trigger leave_goal_to_others before delete on circle_goals
  for each row when (old.circle_id is not null and current_user = 'authenticated') execute function leave_goal_to_others();

/* Once for all that go at a moment: somebody may have checked in for years. */
create or replace function drop_goals_of_nobody() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from circle_goals where circle_id is null and id in (select goal_id from gone)
    and not exists (select from circle_checkins where goal_id = circle_goals.id);
  return null;
end $$;
create or replace trigger drop_goals_of_nobody after delete on circle_checkins
  referencing old table as gone for each statement execute function drop_goals_of_nobody();

/* Checks the caller in for today: the phone's day, as in the evening the server may have the next one already. */
create or replace function circle_check_in(goal_id uuid, _today day default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  if not exists (
    select from circle_goals g where g.id = circle_check_in.goal_id and g.circle_id in (select private.my_circles())
  ) then
    raise exception 'not a member' using errcode = '42501';
  end if;
  insert into circle_checkins (goal_id, user_id, date)
  values (circle_check_in.goal_id, auth.uid(), coalesce(_today, (now() at time zone zone_of(auth.uid()))::date))
  on conflict do nothing;
end $$;
grant execute on function circle_check_in to authenticated;

/*
 * How many checked in on each goal of a circle, a row a day with somebody, over today and the 60 days before. `everybody`
 * tells whether all did who were members then; it is null while that day still goes on for one who hasn't.
 */
create or replace function circle_goal_days(_circle uuid, _today day)
returns table (goal_id uuid, date day, count int, mine boolean, everybody boolean)
language sql stable security definer set search_path = public as $$
  with goals as materialized (
    select id from circle_goals where circle_id = _circle and _circle in (select private.my_circles())
  ), done as materialized (
    -- Whether all have done it today is told by their number: whoever has left since isn't among them.
    select c.goal_id, c.date, (count(*) filter (
        where c.date < _today or c.user_id in (select user_id from circle_members where circle_id = _circle)
      ))::int as count,
      bool_or(c.user_id = auth.uid()) as mine, array_agg(c.user_id) as who
    from goals join circle_checkins c on c.goal_id = goals.id
    where c.date between _today - 60 and _today
    group by c.goal_id, c.date
    -- Yesterday also without anybody: it may not be over for those who were there.
    union all
    select id, (_today - 1)::day, 0, false, '{}' from goals
    where not exists (select from circle_checkins c where c.goal_id = goals.id and c.date = _today - 1)
  ), members as materialized (select * from private.circle_member_days(_circle))
  select done.goal_id, done.date, done.count, done.mine, owed.everybody
  from done cross join lateral (
    select case when bool_or(done.date < m.today) then false when count(*) = 0 then true end as everybody
    from members m where m.joined < done.date and m.user_id <> all (done.who)
  ) owed
  where done.count > 0 or owed.everybody is null
  order by done.goal_id, done.date
$$;
grant execute on function circle_goal_days to authenticated;

-- All circles at once -----------------------------------------------------------------------------------------------

/*
 * A row for each of the caller's circles: what it is and how far it has come today. `total` and `done` leave out who is
 * away. `run` goes up to yesterday, since today's day is still open: the phone adds it once everybody has ticked.
 */
create or replace function circles_today(_today day) returns table (
  id uuid, name text, kind text, purpose text, visibility text, join_code text, role text, members int,
  habit_id uuid, habit_name text, total int, done int, mine boolean, away boolean, answered boolean, run int
) language sql stable security definer set search_path = public as $$
  select c.id, c.name, c.kind, c.purpose, c.visibility, c.join_code, me.role, day.members,
    habit.id, habit.name, day.total, day.done, day.mine, day.away,
    exists (select from circle_answers a where (a.circle_id, a.date, a.user_id) = (c.id, _today, me.user_id)),
    case when habit.id is null then 0 else private.circle_run(c.id, habit.id, (_today - 1)::day) end
  from circle_members me
  join circles c on c.id = me.circle_id
  left join circle_habits habit on habit.circle_id = c.id and habit.archived_at is null
  cross join lateral (
    select count(*)::int as members, (count(*) filter (where not who.away))::int as total,
      (count(*) filter (where who.ticked and not who.away))::int as done,
      bool_or(who.ticked and who.user_id = me.user_id) as mine, bool_or(who.away and who.user_id = me.user_id) as away
    from (
      select m.user_id,
        exists (select from circle_habit_checkins t where (t.habit_id, t.user_id, t.local_date) = (habit.id, m.user_id, _today))
          as ticked,
        exists (
          select from circle_away a
          where (a.circle_id, a.user_id) = (c.id, m.user_id) and a.from_date <= _today
            and (a.until_date is null or a.until_date >= _today)
        ) as away
      from circle_members m where m.circle_id = c.id
    ) who
  ) day
  where me.user_id = auth.uid()
  order by lower(c.name), c.id
$$;
grant execute on function circles_today to authenticated;

/* For staff: a circle is its name and what it says of itself. What is said in it are items of their own. */
create or replace function private.item_circle(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select (select user_id from circle_members where circle_id = c.id and role = 'owner' limit 1), c.name, '{}'::text[], c.created_at, 'shown'
  from circles c where c.id::text = _id
$$;
create or replace trigger keep_former_owner after delete or update of role on circle_members
  for each row when (old.role = 'owner') execute function keep_former_owner('circle', 'circle_id');
