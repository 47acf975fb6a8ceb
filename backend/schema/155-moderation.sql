-- What staff do: they read what was reported, decide, and every look and step leaves a trace. The tables of members have no
-- rule for staff: whatever they see comes through procedures, which write down who looked.

/* Refuses whoever may not do this as staff, in the words that the app reads. Every procedure here begins with it. */
create or replace function private.need_staff(_permission text) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if private.staff_may(_permission) then return; end if;
  raise exception using errcode = '42501', message = case
    when not exists (
      select from staff
      where user_id = auth.uid() and accepted_at is not null and _permission = any (private.staff_permissions(role))
    ) then 'staff:not_allowed'
    when auth.jwt() ->> 'aal' = 'aal2' then 'staff:session_ended'
    else 'staff:mfa_required'
  end;
end $$;

/* A member's place among the staff: 0 for everybody else. */
create or replace function private.staff_rank(_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select coalesce((
    select array_position('{moderator,admin,owner}', role) from staff where user_id = _user and accepted_at is not null
  ), 0)
$$;

/* Nobody decides about themselves, or about staff of their own rank or above. About an owner another owner does. */
create or replace function private.rank_over(_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select least(private.staff_rank(_user) + 1, 3)
$$;
create or replace function private.need_rank_over(_user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if _user = auth.uid() or private.staff_rank(auth.uid()) < private.rank_over(_user) then
    raise exception 'staff:not_allowed' using errcode = '42501';
  end if;
end $$;

/* Takes the invitation to be staff, having agreed to the code of conduct. */
create or replace function accept_staff(_coc_version text) returns void
language plpgsql security definer set search_path = public as $$
begin
  update staff set accepted_at = coalesce(accepted_at, now()), coc_version = left(trim(_coc_version), 40)
  where user_id = auth.uid();
  if not found then raise exception 'staff:no_invite'; end if;
end $$;
grant execute on function accept_staff to authenticated;

-- The trace -------------------------------------------------------------------------------------------------------

-- Ids without links: what was done outlives the accounts of both sides.
create table if not exists moderation_actions (
  id uuid primary key default gen_random_uuid(),
  action text not null,
  actor_id uuid,
  target_type text,
  target_id text,
  target_user_id uuid,
  reason text,
  created_at timestamptz not null default now()
);
create index if not exists moderation_actions_newest on moderation_actions (created_at desc);
create index if not exists moderation_actions_target on moderation_actions (target_type, target_id, created_at desc);
create index if not exists moderation_actions_person on moderation_actions (target_user_id, created_at desc);
select shared_rows('moderation_actions');
create policy "admins read what was decided" on moderation_actions for select to authenticated
  using ((select private.staff_may('staff.log')));

create table if not exists admin_access_log (
  id uuid primary key default gen_random_uuid(),
  admin_id uuid not null,
  target_type text not null,
  target_id text,
  action text not null,
  created_at timestamptz not null default now()
);
create index if not exists admin_access_log_newest on admin_access_log (created_at desc);
select shared_rows('admin_access_log');
create policy "admins read who looked" on admin_access_log for select to authenticated
  using ((select private.staff_may('staff.log')));

create or replace function private.log_action(_action text, _type text, _id text, _user uuid, _reason text) returns void
language sql security definer set search_path = public as $$
  insert into moderation_actions (action, actor_id, target_type, target_id, target_user_id, reason)
  values (_action, auth.uid(), _type, _id, _user, _reason)
$$;

create or replace function private.log_look(_type text, _id text, _action text) returns void
language sql security definer set search_path = public as $$
  insert into admin_access_log (admin_id, target_type, target_id, action) values (auth.uid(), _type, _id, _action)
$$;

-- Reported items --------------------------------------------------------------------------------------------------

/*
 * An item as its feature knows it: who wrote it, its words, its files as "bucket/path", when, and whether it is "shown",
 * "held" or "removed". Each feature brings `private.item_<type>(_id text)`, found by its name. No row: there is none.
 */
create or replace function private.item_of(_type text, _id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language plpgsql stable security definer set search_path = public as $$
begin
  if to_regprocedure(format('private.item_%s(text)', _type)) is null then return; end if;
  return query execute format('select author, words, files, written_at, state from private.item_%s($1)', _type) using _id;
end $$;

-- A bot is reported with its maker, so theirs are named. This language looks for their table, which comes later, when it is called.
create or replace function private.item_user(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language plpgsql stable security definer set search_path = public as $$
begin
  return query
    select a.id, concat_ws(E'\n', a.display_name, '@' || a.username, a.bio, (
      select string_agg(concat_ws(': ', 'Bot @' || b.username, b.name, b.description), E'\n' order by b.created_at)
      from bots b where b.owner_id = a.id
    )), array_remove(array[a.avatar_url], null), a.created_at, 'shown' from accounts a where a.id::text = _id;
end $$;

/* Asks a feature to take an item away from everybody but its author, or to give it back. False: it can't. */
create or replace function private.take_down(_type text, _id text, _reason text) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  if to_regprocedure(format('private.take_down_%s(text, text)', _type)) is null then return false; end if;
  execute format('select private.take_down_%s($1, $2)', _type) using _id, _reason;
  return true;
end $$;

create or replace function private.put_back(_type text, _id text) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  if to_regprocedure(format('private.put_back_%s(text)', _type)) is null then return false; end if;
  execute format('select private.put_back_%s($1)', _type) using _id;
  return true;
end $$;

/* Finds an address again without keeping it. */
create or replace function private.address_hash(_email text) returns text language sql immutable as $$
  select encode(sha256(convert_to(lower(trim(_email)), 'UTF8')), 'hex')
$$;

-- What was reported, as it was at that moment: whoever deletes it later, or their account, doesn't take it from staff.
create table if not exists reported_items (
  target_type text not null,
  target_id text not null,
  author_id uuid,
  author jsonb,
  address_hash text,
  words text,
  files text[] not null default '{}',
  written_at timestamptz,
  first_at timestamptz not null default now(),
  -- Taken from everybody because of a child.
  hidden_at timestamptz,
  -- From when on it is no longer needed. Empty: while nobody has decided.
  keep_until timestamptz,
  primary key (target_type, target_id)
);
create index if not exists reported_items_author on reported_items (author_id);
create index if not exists reported_items_end on reported_items (keep_until);
alter table reported_items enable row level security;

-- Files of reported items. They have no owner meanwhile, or they would go with the account.
create table if not exists held_files (
  path text not null,
  target_type text not null,
  target_id text not null,
  owner_id uuid,
  primary key (path, target_type, target_id),
  foreign key (target_type, target_id) references reported_items on delete cascade
);
create index if not exists held_files_item on held_files (target_type, target_id);
alter table held_files enable row level security;

/* Whether staff need a file. Due work that removes files asks it. */
create or replace function private.is_held(_bucket text, _name text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from held_files where path = _bucket || '/' || _name)
$$;
grant execute on function private.is_held to authenticated;

/* Whether nobody may open a file any more: what it belongs to was hidden because of a child. */
create or replace function private.is_closed(_bucket text, _name text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from held_files f join reported_items using (target_type, target_id)
    where f.path = _bucket || '/' || _name and hidden_at is not null
  )
$$;
grant execute on function private.is_closed to authenticated;
create policy "what was hidden for a child is closed" on storage.objects as restrictive for select to authenticated
  using (not private.is_closed(bucket_id, name));
create policy "what was reported isn't deleted" on storage.objects as restrictive for delete to authenticated
  using (not private.is_held(bucket_id, name));
create policy "what was reported isn't replaced" on storage.objects as restrictive for update to authenticated
  using (not private.is_held(bucket_id, name));

/* Keeps an item as it is now. What was kept before stays, with what has come since below it. */
create or replace function private.keep_item(_type text, _id text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _item record;
  _who accounts;
  _email text;
begin
  select * into _item from private.item_of(_type, _id);
  if not found then
    insert into reported_items (target_type, target_id) values (_type, _id)
    on conflict (target_type, target_id) do update set keep_until = null;
    return;
  end if;
  select * into _who from accounts where id = _item.author;
  select email into _email from auth.users where id = _item.author;
  insert into reported_items as k (target_type, target_id, author_id, author, address_hash, words, files, written_at)
  values (_type, _id, _item.author,
    case when _who.id is not null then jsonb_build_object('display_name', _who.display_name, 'username', _who.username,
      'email', _email, 'joined', _who.created_at) end,
    private.address_hash(_email), _item.words, coalesce(_item.files, '{}'), _item.written_at)
  on conflict (target_type, target_id) do update set
    keep_until = null,
    -- Whoever reports an id before there is anything by it, hides nobody.
    author_id = coalesce(k.author_id, excluded.author_id),
    author = coalesce(k.author, excluded.author),
    address_hash = coalesce(k.address_hash, excluded.address_hash),
    written_at = coalesce(k.written_at, excluded.written_at),
    words = case when position(coalesce(excluded.words, '') in coalesce(k.words, '')) > 0 then k.words
      else left(concat_ws(E'\n\n', k.words, excluded.words), 100000) end,
    files = array(select distinct file from unnest(k.files || excluded.files) file);
  insert into held_files (path, target_type, target_id, owner_id)
  select file, _type, _id, coalesce(o.owner, (select owner_id from held_files h where h.path = file limit 1))
  from unnest(coalesce(_item.files, '{}')) file
  join storage.objects o on o.bucket_id = split_part(file, '/', 1) and o.name = substr(file, strpos(file, '/') + 1)
  on conflict do nothing;
  update storage.objects set owner = null
  where owner is not null and bucket_id || '/' || name = any (_item.files)
    and bucket_id = any (select split_part(file, '/', 1) from unnest(_item.files) file);
end $$;

-- A safety concern points at no item. For staff it is one by itself.
create or replace function private.item_key(_report reports) returns text language sql immutable as $$
  select coalesce(_report.target_id, _report.id::text)
$$;

/* A report is never refused because something about its item can't be kept. */
create or replace function keep_reported() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  begin
    perform private.keep_item(new.target_type, private.item_key(new));
  exception when others then
    raise warning 'a reported % was not kept: %', new.target_type, sqlerrm;
  end;
  return null;
end $$;
create or replace trigger keep_reported after insert on reports for each row execute function keep_reported();

/* Lets go of what was decided long ago. A file gets its owner back, or goes when they have left. */
create or replace function due_reported_items() returns void
language plpgsql security definer set search_path = public as $$
declare
  _item reported_items;
begin
  if not coalesce(private.is_time_for('reported items', '1 hour'), false) then return; end if;
  for _item in select * from reported_items where keep_until < now() order by keep_until limit 100 for update skip locked loop
    with freed as (
      delete from held_files f where (target_type, target_id) = (_item.target_type, _item.target_id)
      returning f.path, f.owner_id
    ),
    loose as (
      select path, owner_id from freed
      where not exists (
        select from held_files other
        where other.path = freed.path and (other.target_type, other.target_id) <> (_item.target_type, _item.target_id))
    ),
    returned as (
      update storage.objects o set owner = owner_id from loose
      where o.bucket_id || '/' || o.name = path and exists (select from auth.users where id = owner_id)
      returning o.id
    )
    delete from storage.objects o using loose
    where o.bucket_id || '/' || o.name = path and not exists (select from auth.users where id = owner_id);
    delete from reported_items where (target_type, target_id) = (_item.target_type, _item.target_id);
  end loop;
end $$;

-- Pauses that outlive an account ------------------------------------------------------------------------------------

select amend('ended_pauses', 'laid without a word', 'alter table ended_pauses add is_silent boolean not null default false');
create table if not exists ended_pauses (
  id uuid primary key default gen_random_uuid(),
  address_hash text not null,
  kind text not null,
  reason text,
  rule text,
  starts_at timestamptz not null,
  ends_at timestamptz,
  is_silent boolean not null default false
);
-- Bans from before that was kept: each was laid at one moment with what staff preserved.
select amend('ended_pauses', 'bans for a child''s sake', $$
  update ended_pauses set is_silent = true
  where kind = 'ban' and starts_at in (select created_at from moderation_actions where action = 'preserve')
$$);
select amend('user_restrictions', 'bans for a child''s sake', $$
  update user_restrictions set is_silent = true
  where kind = 'ban' and starts_at in (select created_at from moderation_actions where action = 'preserve')
$$);
create index if not exists ended_pauses_address on ended_pauses (address_hash);
alter table ended_pauses enable row level security;

create or replace function keep_pauses() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  insert into ended_pauses (address_hash, kind, reason, rule, starts_at, ends_at, is_silent)
  select private.address_hash(u.email), r.kind, r.reason, r.rule, r.starts_at, r.ends_at, r.is_silent
  from user_restrictions r join auth.users u on u.id = r.user_id
  where r.user_id = old.id and u.email is not null and r.kind <> 'warn' and r.lifted_at is null
    and (r.ends_at is null or r.ends_at > now());
  return old;
end $$;
-- The rows of auth.users go first, and their addresses with them.
create or replace trigger keep_pauses before delete on auth.users for each row execute function keep_pauses();

/* Who comes back with the same address is where they were, and reads why: so they can appeal. */
create or replace function lay_pauses() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _laid user_restrictions;
begin
  for _laid in
    with known as (
      delete from ended_pauses where address_hash = private.address_hash(new.email) returning *
    )
    insert into user_restrictions (user_id, kind, reason, rule, starts_at, ends_at, is_silent)
    select new.id, kind, reason, rule, starts_at, ends_at, is_silent from known where ends_at is null or ends_at > now()
    returning *
  loop
    perform private.tell_restriction(_laid);
  end loop;
  return null;
end $$;
-- After `make_account`, by its name.
create or replace trigger make_account_pauses after insert on auth.users
  for each row when (new.email is not null) execute function lay_pauses();

-- The queue -------------------------------------------------------------------------------------------------------

/* Items that wait for a look before others see them. The communities' file says it anew. */
create or replace function private.held_items()
returns table (target_type text, target_id text, reasons text[], first_at timestamptz, preview text, author_id uuid)
language sql stable as $$
  select null::text, null::text, null::text[], null::timestamptz, null::text, null::uuid where false
$$;

create or replace function private.name_of(_user uuid) returns text
language sql stable security definer set search_path = public as $$
  select coalesce(nullif(display_name, ''), username) from accounts where id = _user
$$;

/* Whether an item was reported for a child's sake, and nobody has decided yet. */
create or replace function private.is_about_child(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from reports r
    where target_type = _type and coalesce(target_id, id::text) = _id and reason = 'child_safety' and status = 'open'
  )
$$;

/*
 * What is reported, or reported for one reason, with its turn: of each reporter one item comes before anybody's second, so that
 * nobody fills the lists of staff.
 */
create or replace function private.report_turns(_reason text default null)
returns table (target_type text, target_id text, turn bigint) language sql stable security definer set search_path = public as $$
  select target_type, item, min(turn) from (
    select target_type, coalesce(target_id, id::text) as item, row_number() over (
      partition by reporter_id order by bool_or(reason = 'self_harm') desc, min(created_at)
    ) as turn
    from reports where status = 'open' and reason = coalesce(_reason, reason) group by reporter_id, 1, 2
  ) theirs group by 1, 2
$$;

/*
 * What waits, crises first and then the oldest. Two hundred at a time, chosen by turns: one of each reporter and writer before
 * anybody's second.
 */
create or replace function admin_queue() returns table (
  item_type text, target_type text, target_id text, report_ids uuid[], priority int, reasons text[], reports int,
  first_at timestamptz, preview text, gone boolean, author_id uuid, author_name text, left_to text
) language plpgsql stable security definer set search_path = public as $$
#variable_conflict use_column
begin
  perform private.need_staff('queue.review');
  return query
  with waiting as (
    select 'report' as item_type, r.target_type, coalesce(r.target_id, r.id::text) as target_id,
      array_agg(r.id order by r.created_at) as ids, array_agg(distinct r.reason order by r.reason) as reasons,
      count(*)::int as times, min(r.created_at) as first_at, null::text as words, null::uuid as writer
    from reports r where r.status = 'open' group by 1, 2, 3
    union all
    select 'held', h.target_type, h.target_id, '{}', h.reasons, 0, h.first_at, h.preview, h.author_id from private.held_items() h
    union all
    select 'appeal', a.target_type, a.target_id, array[a.id], '{appeal}', 0, a.created_at, a.body, a.user_id
    from appeals a where a.status = 'open'
  ), known as (
    select w.*, case when w.reasons && '{self_harm,crisis}' then 0 else 1 end as urgency, coalesce(w.writer, k.author_id) as author,
      coalesce(w.words, k.words) as said, k.words is not null or coalesce(cardinality(k.files), 0) > 0 as is_kept, reported.turn
    from waiting w
    left join reported_items k on (k.target_type, k.target_id) = (w.target_type, w.target_id)
    left join private.report_turns() reported
      on w.item_type = 'report' and (reported.target_type, reported.target_id) = (w.target_type, w.target_id)
    where private.staff_may('reports.child_safety') or not private.is_child_case(w.target_type, w.target_id)
  ), turns as (
    select *, row_number() over (partition by coalesce(author::text, target_id) order by urgency, first_at) as turn_of_author
    from known
  ), chosen as (
    select * from turns order by coalesce(turn, turn_of_author), turn_of_author, urgency, first_at limit 200
  )
  select c.item_type, c.target_type, c.target_id, c.ids, c.urgency, c.reasons, c.times, c.first_at, left(c.said, 200),
    c.item_type = 'report' and c.target_type <> 'concern' and not c.is_kept
      and not exists (select from private.item_of(c.target_type, c.target_id)),
    c.author, private.name_of(c.author), private.left_to(c.target_type, c.target_id, c.author, c.item_type = 'appeal')
  from chosen c order by c.urgency, c.first_at;
end $$;
grant execute on function admin_queue to authenticated;

/* Who wrote an item: as it was kept, or as it stands. */
create or replace function private.author_of(_type text, _id text) returns uuid
language sql stable security definer set search_path = public as $$
  select coalesce(
    (select author_id from reported_items where (target_type, target_id) = (_type, _id)),
    case _type when 'restriction' then (select user_id from user_restrictions where id::text = _id)
      else (select author from private.item_of(_type, _id)) end
  )
$$;

/* Who took the decision that somebody appeals against. */
create or replace function private.decider_of(_type text, _id text) returns uuid
language sql stable security definer set search_path = public as $$
  select a.actor_id from moderation_actions a
  -- A pause was written at the same moment as its line in the log.
  left join user_restrictions pause on _type = 'restriction' and pause.id::text = _id
  where case when _type = 'restriction' then a.target_user_id = pause.user_id and a.created_at = pause.created_at
    else (a.target_type, a.target_id) = (_type, _id) end
    and a.action in ('remove', 'unpublish', 'hide', 'preserve', 'warn', 'timeout', 'suspend', 'ban')
  order by a.action in ('warn', 'timeout', 'suspend', 'ban') and _type <> 'restriction', a.created_at desc limit 1
$$;

/*
 * Whom an item is left to that the caller may not decide about; null where they may. Nobody judges their own decision while
 * another could.
 */
create or replace function private.left_to(_type text, _id text, _author uuid, _is_appeal boolean) returns text
language plpgsql stable security definer set search_path = public as $$
declare
  _rank int := greatest(
    private.rank_over(_author),
    -- Bans and children are for admins.
    case when private.is_child_case(_type, _id)
      or exists (select from user_restrictions where _type = 'restriction' and id::text = _id and kind = 'ban') then 2 else 1 end
  );
  _could boolean := _author is distinct from auth.uid() and private.staff_rank(auth.uid()) >= _rank;
  _others boolean := exists (
    select from staff where user_id <> auth.uid() and user_id is distinct from _author and private.staff_rank(user_id) >= _rank
  );
begin
  if _could and not (_is_appeal and _others and private.decider_of(_type, _id) is not distinct from auth.uid()) then return null; end if;
  return case when _could then 'somebody else' when not _others then 'nobody'
    when private.staff_rank(_author) = 3 then 'another owner' when _rank = 3 then 'owners' else 'admins' end;
end $$;

/* Whether an item is there to be decided about: reported, held, or asked about again. Staff open nothing else. */
create or replace function private.is_waiting(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from reports where target_type = _type and coalesce(target_id, id::text) = _id)
    or exists (select from appeals where (target_type, target_id) = (_type, _id))
    or exists (select from private.held_items() h where (h.target_type, h.target_id) = (_type, _id))
$$;

/* One item with all that helps to decide. Each opening is written down. */
create or replace function admin_open_item(_type text, _id text, _why text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _author uuid := private.author_of(_type, _id);
  _kept reported_items;
  _pause user_restrictions;
begin
  perform private.need_staff('queue.review');
  if _author = auth.uid() or private.is_waiting(_type, _id) is not true
    or (private.is_child_case(_type, _id) and not private.staff_may('reports.child_safety'))
  then
    raise exception 'staff:not_allowed' using errcode = '42501';
  end if;
  perform private.log_look(_type, _id, 'open: ' || left(coalesce(_why, 'review'), 40));
  delete from daily_counts where (user_id, what) = (_author, 'alerts to staff');
  select * into _kept from reported_items where (target_type, target_id) = (_type, _id);
  select * into _pause from private.restriction_of(_author);
  return jsonb_build_object(
    -- What they would put back is what it says by now.
    'content', coalesce((
        select concat_ws(E'\n\n', _kept.words, words) from private.item_of(_type, _id)
        where _type in ('message', 'circle_message', 'poll') and position(words in _kept.words) = 0
      ), _kept.words, (select words from private.item_of(_type, _id)),
      (select reason from user_restrictions where _type = 'restriction' and id::text = _id)),
    'author_id', (select id from accounts where id = _author),
    'author_name', private.name_of(_author),
    'author_username', (select username from accounts where id = _author),
    'author_joined', (select created_at from accounts where id = _author),
    'upheld', (select count(distinct (target_type, target_id)) from moderation_actions done
      where target_user_id = _author and action in ('remove', 'unpublish', 'hide', 'preserve') and not exists (
        select from moderation_actions later
        where (later.target_type, later.target_id) = (done.target_type, done.target_id) and later.created_at > done.created_at
          and (later.action in ('overturn', 'approve') or (done.action, later.action) = ('hide', 'dismiss'))
      )),
    'restriction', private.pause_words(_pause),
    'state', (select state from private.item_of(_type, _id)),
    'left_to', private.left_to(_type, _id, _author, _why = 'appeal'),
    'preserved', private.is_preserved(_type, _id),
    'child_case', private.staff_may('reports.child_safety') and private.has_child_case(_author),
    'files', coalesce(cardinality(_kept.files), 0),
    'reports', (select coalesce(jsonb_agg(jsonb_build_object('id', r.id, 'reason', r.reason, 'status', r.status,
        'details', r.details, 'created_at', r.created_at, 'reporter', private.name_of(r.reporter_id)) order by r.created_at desc), '[]')
      from reports r where r.target_type = _type and coalesce(r.target_id, r.id::text) = _id),
    'appeals', (select coalesce(jsonb_agg(jsonb_build_object('id', a.id, 'body', a.body, 'status', a.status,
        'created_at', a.created_at) order by a.created_at desc), '[]')
      from appeals a where (a.target_type, a.target_id) = (_type, _id)),
    'history', (select coalesce(jsonb_agg(jsonb_build_object('action', h.action, 'created_at', h.created_at, 'reason', h.reason)
        order by h.created_at desc), '[]')
      from (select * from moderation_actions where target_user_id = _author order by created_at desc limit 30) h)
  );
end $$;
grant execute on function admin_open_item to authenticated;

/* "paused until 3 Jan 2027, 14:00 UTC"; null without a pause. */
create or replace function private.pause_words(_pause user_restrictions) returns text language sql stable as $$
  select case _pause.kind when 'timeout' then 'paused' when 'suspend' then 'suspended' when 'ban' then 'banned' end
    || coalesce(' until ' || to_char(_pause.ends_at at time zone 'UTC', 'FMDD Mon YYYY, HH24:MI "UTC"'), '')
$$;

/* Tells somebody of their pause or warning, and why. Staff are never named. */
create or replace function private.tell_restriction(_row user_restrictions) returns void
language plpgsql security definer set search_path = public as $$
begin
  if _row.is_silent then return; end if;
  perform notify(_row.user_id, null, 'restriction_notice', 'restriction', _row.id::text,
    case _row.kind
      when 'warn' then 'A warning from the people who look after Wendlow: '
      when 'ban' then 'You can no longer post to others. Your journal and everything private keep working. The reason: '
      else 'Posting to others is paused until ' || to_char(_row.ends_at at time zone zone_of(_row.user_id), 'FMDD Mon, HH24:MI')
        || '. Your journal and everything private keep working. The reason: '
    end || coalesce(_row.reason, ''),
    jsonb_build_object('restriction_id', _row.id, 'kind', _row.kind));
end $$;

/* Pauses or warns somebody, without a word to them where `_silent`. */
create or replace function private.restrict(
  _user uuid, _kind text, _hours int, _reason text, _rule text, _silent boolean default false
) returns void language plpgsql security definer set search_path = public as $$
declare
  _row user_restrictions;
begin
  insert into user_restrictions (user_id, kind, reason, rule, ends_at, is_silent)
  values (_user, _kind, _reason, _rule, case when _kind in ('timeout', 'suspend') then now() + make_interval(hours => _hours) end,
    _silent)
  returning * into _row;
  perform private.tell_restriction(_row);
end $$;

/* The account of whoever wrote an item: theirs at that time, or the one with which they came back. */
create or replace function private.account_of(_author uuid, _address_hash text) returns uuid
language sql stable security definer set search_path = public as $$
  select coalesce(
    (select id from accounts where id = _author),
    (select u.id from auth.users u join accounts using (id) where _address_hash = private.address_hash(u.email) limit 1)
  )
$$;

/*
 * Decides about an item or its author. An item is decided once: whoever comes second is told who was first. Warnings, pauses
 * and bans always count, and leave the item waiting.
 */
create or replace function admin_resolve(
  _type text, _id text, _action text, _reason text default null, _hours int default null, _rule text default null
) returns jsonb language plpgsql security definer set search_path = public as $$
declare
  _about_person boolean := _action in ('warn', 'timeout', 'suspend', 'ban');
  _author uuid;
  _kept reported_items;
  _before moderation_actions;
begin
  perform private.need_staff(case when _action = 'ban' then 'members.ban' when _about_person then 'members.pause' else 'queue.review' end);
  if _action not in ('dismiss', 'approve', 'remove', 'unpublish', 'warn', 'timeout', 'suspend', 'ban')
    or (_action in ('timeout', 'suspend') and coalesce(_hours, 0) not between 1 and 720)
  then
    raise exception 'not a decision';
  end if;
  _reason := nullif(trim(_reason), '');
  if _action not in ('dismiss', 'approve') and coalesce(char_length(_reason), 0) not between 3 and 500 then
    raise exception 'reason required';
  end if;
  perform private.take_turns('decisions ' || _type || ' ' || _id, '00000000-0000-0000-0000-000000000000');
  select * into _kept from reported_items where (target_type, target_id) = (_type, _id);
  _author := private.author_of(_type, _id);
  _author := coalesce(private.account_of(_author, _kept.address_hash), _author);
  if _author is not null then perform private.need_rank_over(_author); end if;
  if _type <> 'user' and private.is_waiting(_type, _id) is not true then raise exception 'staff:not_allowed' using errcode = '42501'; end if;
  -- Nobody may warn the person of such a case, or act on it here: that has a lane of its own.
  if (private.is_child_case(_type, _id) and not private.staff_may('reports.child_safety'))
    or (_action <> 'dismiss' and case when _about_person then private.is_about_child(_type, _id) else private.is_child_case(_type, _id) end)
  then
    raise exception 'staff:not_allowed' using errcode = '42501';
  end if;
  -- They would be told of it. Who doesn't see the lane knows of no case, and can't give it away.
  if _about_person and private.staff_may('reports.child_safety') and private.has_child_case(_author) then
    raise exception 'staff:child_case';
  end if;
  if _action = 'dismiss' and private.is_preserved(_type, _id) then raise exception 'staff:preserved'; end if;

  if _about_person then
    if exists (select from accounts where id = _author) then
      -- Pressed again, because the answer got lost, it is the same decision.
      if exists (
        select from user_restrictions r join moderation_actions a on a.target_user_id = r.user_id and a.created_at = r.created_at
        where r.user_id = _author and (r.kind, r.reason) = (_action, _reason) and r.lifted_at is null and a.actor_id = auth.uid()
          and r.created_at > now() - interval '10 minutes'
          and (r.ends_at is null or r.ends_at = r.created_at + make_interval(hours => _hours))
      ) then
        return '{"ok": true}';
      end if;
      perform private.restrict(_author, _action, _hours, _reason, _rule);
    elsif _kept.address_hash is not null and _action <> 'warn' then
      -- They have left. It counts when they come back.
      insert into ended_pauses (address_hash, kind, reason, rule, starts_at, ends_at)
      values (_kept.address_hash, _action, _reason, _rule, now(),
        case when _action <> 'ban' then now() + make_interval(hours => _hours) end);
    else
      raise exception 'nobody to decide about';
    end if;
    perform private.log_action(_action, _type, _id, _author, _reason);
    return '{"ok": true}';
  end if;

  if not exists (select from reports where target_type = _type and coalesce(target_id, id::text) = _id and status = 'open')
    and not exists (select from private.held_items() h where (h.target_type, h.target_id) = (_type, _id))
  then
    select * into _before from moderation_actions
    where (target_type, target_id) = (_type, _id) and action in ('dismiss', 'approve', 'remove', 'unpublish', 'preserve')
    order by created_at desc limit 1;
    -- The same once more, because the answer got lost.
    if (_before.actor_id, _before.action) = (auth.uid(), _action) then return '{"ok": true}'; end if;
    return jsonb_build_object('handled_by', coalesce(private.name_of(_before.actor_id), 'somebody else'));
  end if;
  if _action in ('remove', 'unpublish') then
    -- What its author has deleted meanwhile needs no removing.
    if exists (select from private.item_of(_type, _id)) then
      if not private.take_down(_type, _id, _reason) then raise exception 'this kind stays'; end if;
      perform notify(_author, null, 'moderation_notice', null, null,
        case _action when 'unpublish' then 'A page you shared was made private again. The reason: '
          else 'Something you posted was taken down. The reason: ' end || _reason,
        jsonb_build_object('kind', 'removed', 'target_type', _type, 'target_id', _id));
    end if;
  elsif _action = 'approve' then
    perform private.put_back(_type, _id);
  elsif _kept.hidden_at is not null and not exists (select from kept_records where (target_type, target_id) = (_type, _id)) then
    -- Hidden for a child's sake, and nothing was wrong. What was taken down for another reason stays down.
    update reported_items set hidden_at = null where (target_type, target_id) = (_type, _id);
    if (
      select action from moderation_actions
      where (target_type, target_id) = (_type, _id) and action in ('remove', 'unpublish', 'approve', 'overturn')
      order by created_at desc limit 1
    ) in ('remove', 'unpublish') is not true then
      perform private.put_back(_type, _id);
    end if;
  end if;
  update reports set status = 'closed' where target_type = _type and coalesce(target_id, id::text) = _id and status = 'open';
  update reported_items set keep_until = greatest(now() + interval '90 days', keep_until)
  where (target_type, target_id) = (_type, _id);
  perform private.log_action(_action, _type, _id, _author, _reason);
  return '{"ok": true}';
end $$;
grant execute on function admin_resolve to authenticated;

/* Ends a pause early. Answers how they are restricted still, if at all. */
create or replace function admin_lift(_restriction_id uuid, _reason text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _row user_restrictions;
begin
  perform private.need_staff('members.pause');
  select * into _row from user_restrictions where id = _restriction_id for update;
  if not found then raise exception 'no such pause'; end if;
  perform private.need_rank_over(_row.user_id);
  if _row.kind = 'ban' then perform private.need_staff('members.ban'); end if;
  if _row.lifted_at is null then
    update user_restrictions set lifted_at = now() where id = _restriction_id;
    perform notify(_row.user_id, null, 'restriction_notice', 'restriction', _restriction_id::text,
      case when is_restricted(_row.user_id) then 'One of the limits on your posting was lifted.'
        else 'You can post to others again.' end,
      jsonb_build_object('restriction_id', _restriction_id, 'kind', 'lifted'));
    perform private.log_action('lift', 'restriction', _restriction_id::text, _row.user_id, nullif(trim(_reason), ''));
  end if;
  return jsonb_build_object('left', (select private.pause_words(r) from private.restriction_of(_row.user_id) r));
end $$;
grant execute on function admin_lift to authenticated;

/* Answers somebody who asked for a second look. Nobody judges their own decision while another could. */
create or replace function admin_answer_appeal(_appeal_id uuid, _overturn boolean, _note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _row appeals;
  _pause user_restrictions;
  _outcome text := case when _overturn then 'overturn' else 'uphold' end;
begin
  perform private.need_staff('queue.review');
  select * into _row from appeals where id = _appeal_id for update;
  if not found then raise exception 'no such appeal'; end if;
  perform private.need_rank_over(_row.user_id);
  if private.is_child_case(_row.target_type, _row.target_id) then perform private.need_staff('reports.child_safety'); end if;
  if _row.target_type = 'restriction' then
    select * into _pause from user_restrictions where id::text = _row.target_id;
    if _pause.kind = 'ban' then perform private.need_staff('members.ban'); end if;
  end if;
  if _row.status <> 'open' then
    -- The same once more, because the answer got lost.
    if _row.answered_by = auth.uid() and exists (
      select from moderation_actions where (target_type, target_id, action) = (_row.target_type, _row.target_id, _outcome)
        and created_at = _row.answered_at
    ) then
      return '{"ok": true}';
    end if;
    return jsonb_build_object('handled_by', coalesce(private.name_of(_row.answered_by), 'somebody else'));
  end if;
  if private.left_to(_row.target_type, _row.target_id, _row.user_id, true) is not null then raise exception 'appeal:own'; end if;
  if private.is_preserved(_row.target_type, _row.target_id) then raise exception 'staff:preserved'; end if;
  if _overturn then
    if _row.target_type = 'restriction' then
      update user_restrictions set lifted_at = now() where id::text = _row.target_id and lifted_at is null;
    elsif not private.put_back(_row.target_type, _row.target_id) then
      raise exception 'this kind stays';
    else
      update reported_items set hidden_at = null where (target_type, target_id) = (_row.target_type, _row.target_id);
    end if;
  end if;
  update appeals set status = 'closed', answered_by = auth.uid(), answered_at = now() where id = _appeal_id;
  perform notify(_row.user_id, null, case _row.target_type when 'restriction' then 'restriction_notice' else 'moderation_notice' end,
    null, null,
    case when _overturn then 'We looked again and changed the decision.' else 'We looked again and kept the decision.' end
      || coalesce(' ' || nullif(trim(_note), ''), ''),
    jsonb_build_object('kind', case when _overturn then 'lifted' else 'kept' end));
  perform private.log_action(_outcome, _row.target_type, _row.target_id,
    _row.user_id, nullif(trim(_note), ''));
  return '{"ok": true}';
end $$;
grant execute on function admin_answer_appeal to authenticated;

-- A child at risk ---------------------------------------------------------------------------------------------------

-- What must be told to the tipline: the item, the account and the reports as they were, for a year.
create table if not exists kept_records (
  id uuid primary key default gen_random_uuid(),
  target_type text not null,
  target_id text not null,
  author_id uuid,
  author jsonb,
  content text,
  media text[] not null default '{}',
  reports jsonb not null default '[]',
  reason text not null,
  keep_until timestamptz not null default now() + interval '1 year',
  filed_at timestamptz,
  cybertip_report text,
  created_at timestamptz not null default now(),
  unique (target_type, target_id)
);
create index if not exists kept_records_end on kept_records (keep_until);
alter table kept_records enable row level security;

/*
 * Whether it is about a child and more than moderators decide: reported for it just now, hidden because of it, or kept for the
 * tipline.
 */
create or replace function private.is_child_case(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select private.is_about_child(_type, _id)
    or exists (select from reported_items where (target_type, target_id) = (_type, _id) and hidden_at is not null)
    or exists (select from kept_records where (target_type, target_id) = (_type, _id))
$$;

/* Whether a child's case is open about something of somebody's, also of an account that they had before. */
create or replace function private.has_child_case(_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from reported_items k
    where (author_id = _user or address_hash = (select private.address_hash(email) from auth.users where id = _user))
      and (private.is_about_child(target_type, target_id)
        or exists (select from kept_records r where (r.target_type, r.target_id) = (k.target_type, k.target_id) and filed_at is null))
  )
$$;

/*
 * Whether an item was preserved and the tipline not told yet, or is the ban that came with that. Until then nothing else can be
 * done with it.
 */
create or replace function private.is_preserved(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from kept_records where (target_type, target_id) = (_type, _id) and filed_at is null)
    or exists (
      select from user_restrictions
      where _type = 'restriction' and id::text = _id and is_silent and private.has_child_case(user_id)
    )
$$;

create or replace function admin_child_safety_items() returns table (
  target_type text, target_id text, first_at timestamptz, preview text, gone boolean, notes text[], reports int,
  author_id uuid, author_name text, media int, hidden_at timestamptz, preserved_at timestamptz, banned boolean
) language plpgsql stable security definer set search_path = public as $$
#variable_conflict use_column
begin
  perform private.need_staff('reports.child_safety');
  return query
  with chosen as (
    select t.target_type, t.target_id as key from private.report_turns('child_safety') t
    left join reported_items k on (k.target_type, k.target_id) = (t.target_type, t.target_id)
    order by t.turn, k.first_at limit 200
  )
  select r.target_type, r.key, min(r.created_at), left(max(k.words), 600),
    r.target_type <> 'concern' and max(k.words) is null and coalesce(max(cardinality(k.files)), 0) = 0,
    array_remove(array_agg(nullif(trim(r.details), '') order by r.created_at), null), count(*)::int,
    k.author_id, private.name_of(k.author_id), coalesce(max(cardinality(k.files)), 0), max(k.hidden_at), max(p.created_at),
    exists (select from private.restriction_of(k.author_id) b where b.kind = 'ban')
  from (select *, coalesce(target_id, id::text) as key from reports where reason = 'child_safety' and status = 'open') r
  join chosen using (target_type, key)
  left join reported_items k on (k.target_type, k.target_id) = (r.target_type, r.key)
  left join kept_records p on (p.target_type, p.target_id) = (r.target_type, r.key)
  group by r.target_type, r.key, k.author_id
  order by 3;
end $$;
grant execute on function admin_child_safety_items to authenticated;

create or replace function admin_child_safety_holds() returns table (
  id uuid, target_type text, author_id uuid, author jsonb, content text, media text[], copies int, reports jsonb,
  keep_until timestamptz, filed_at timestamptz, cybertip_report text
) language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
begin
  perform private.need_staff('reports.child_safety');
  perform private.log_look('kept_records', null, 'open: kept records');
  return query
  select k.id, k.target_type, k.author_id, k.author, k.content, k.media,
    (select count(distinct path)::int from held_files h where (h.target_type, h.target_id) = (k.target_type, k.target_id)),
    k.reports, k.keep_until, k.filed_at, k.cybertip_report
  from kept_records k where k.filed_at is null or k.filed_at > now() - interval '90 days'
  order by k.filed_at nulls first, k.created_at limit 200;
end $$;
grant execute on function admin_child_safety_holds to authenticated;

/* Refuses what nobody reported for a child's sake, or what is one's own. */
create or replace function private.need_child_case(_type text, _id text) returns void
language plpgsql stable security definer set search_path = public as $$
declare
  _author uuid := private.author_of(_type, _id);
begin
  perform private.need_staff('reports.child_safety');
  if not private.is_about_child(_type, _id) then raise exception 'child_safety:not_reported'; end if;
  if _author is not null then perform private.need_rank_over(_author); end if;
end $$;

/* Takes an item and its files from everybody at once, without a word to its author. */
create or replace function admin_child_safety_hide(_type text, _id text) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform private.need_child_case(_type, _id);
  if not private.take_down(_type, _id, null) then raise exception 'child_safety:cannot_hide'; end if;
  update reported_items set hidden_at = coalesce(hidden_at, now()) where (target_type, target_id) = (_type, _id);
  perform private.log_action('hide', _type, _id, private.author_of(_type, _id), null);
  return '{"ok": true}';
end $$;
grant execute on function admin_child_safety_hide to authenticated;

/* Keeps everything for a year, and closes the author's way to others. They aren't told: the police may want it so. */
create or replace function admin_child_safety_preserve(_type text, _id text, _reason text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _kept reported_items;
  _account uuid;
  _banned boolean := false;
begin
  perform private.need_child_case(_type, _id);
  _reason := trim(_reason);
  if coalesce(char_length(_reason), 0) < 3 then raise exception 'child_safety:reason_required'; end if;
  perform private.take_turns('decisions ' || _type || ' ' || _id, '00000000-0000-0000-0000-000000000000');
  perform private.keep_item(_type, _id);
  if private.take_down(_type, _id, null) then
    update reported_items set hidden_at = coalesce(hidden_at, now()) where (target_type, target_id) = (_type, _id);
  end if;
  select * into _kept from reported_items where (target_type, target_id) = (_type, _id);
  insert into kept_records as k (target_type, target_id, author_id, author, content, media, reports, reason)
  select _type, _id, _kept.author_id, _kept.author, _kept.words, _kept.files, jsonb_agg(jsonb_build_object('id', r.id,
    'reason', r.reason, 'created_at', r.created_at, 'reporter', (select username from accounts where id = r.reporter_id),
    'details', r.details) order by r.created_at), left(_reason, 500)
  from reports r where r.target_type = _type and coalesce(r.target_id, r.id::text) = _id
  on conflict (target_type, target_id) do update set content = excluded.content, media = excluded.media, reports = excluded.reports;
  update reported_items set keep_until = now() + interval '1 year' where (target_type, target_id) = (_type, _id);
  _account := private.account_of(_kept.author_id, _kept.address_hash);
  if _account is not null then
    _banned := true;
    if not exists (select from private.restriction_of(_account) r where r.kind = 'ban') then
      perform private.restrict(_account, 'ban', null, left(_reason, 500), null, true);
    end if;
  elsif _kept.address_hash is not null then
    _banned := true;
    insert into ended_pauses (address_hash, kind, reason, starts_at, is_silent)
    select _kept.address_hash, 'ban', left(_reason, 500), now(), true
    where not exists (select from ended_pauses where address_hash = _kept.address_hash and kind = 'ban');
  else
    -- A worry that names nobody. All that is left to do with it is the kept record.
    update reports set status = 'closed'
    where target_type = _type and coalesce(target_id, id::text) = _id and reason = 'child_safety';
  end if;
  perform private.log_action('preserve', _type, _id, _kept.author_id, left(_reason, 500));
  return jsonb_build_object('ok', true, 'banned', _banned);
end $$;
grant execute on function admin_child_safety_preserve to authenticated;

/* Notes the number that the tipline gave, which closes the reports. */
create or replace function admin_child_safety_filed(_hold uuid, _report text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _row kept_records;
begin
  perform private.need_staff('reports.child_safety');
  if char_length(trim(_report)) not between 3 and 60 then raise exception 'child_safety:bad_number'; end if;
  update kept_records set cybertip_report = trim(_report), filed_at = coalesce(filed_at, now()) where id = _hold returning * into _row;
  if not found then raise exception 'child_safety:not_found'; end if;
  update reports set status = 'closed'
  where target_type = _row.target_type and coalesce(target_id, id::text) = _row.target_id and reason = 'child_safety';
  perform private.log_action('filed', _row.target_type, _row.target_id, _row.author_id, trim(_report));
  return '{"ok": true}';
end $$;
grant execute on function admin_child_safety_filed to authenticated;

create or replace function due_kept_records() returns void language plpgsql security definer set search_path = public as $$
begin
  if not coalesce(private.is_time_for('kept records', '1 hour'), false) then return; end if;
  delete from kept_records where keep_until < now();
  -- Nothing is kept of an address once its pause is over.
  delete from ended_pauses where ends_at < now();
end $$;

-- Switches and words ------------------------------------------------------------------------------------------------

/* Switches a feature off, or raid mode on for a day. Everything else is set by the operator. */
create or replace function admin_set_config(_key text, _value jsonb, _reason text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _hours numeric := (_value ->> 'hours')::numeric;
begin
  perform private.need_staff(case _key when 'safety.raid_mode' then 'safety.raid_mode' else 'config.kill_switch' end);
  if coalesce(char_length(trim(_reason)), 0) < 3 then raise exception 'config:reason_required'; end if;
  if char_length(trim(_reason)) > 500 then raise exception 'config:reason_too_long'; end if;
  perform private.take_turns('config', '00000000-0000-0000-0000-000000000000');
  if _key = 'safety.raid_mode' then
    if _value -> 'on' is distinct from 'true' or _hours is null then raise exception 'staff:not_allowed' using errcode = '42501'; end if;
    if _hours > 24 then raise exception 'raid:too_long'; end if;
    if private.raid_mode() and private.staff_rank(auth.uid()) < 2 then raise exception 'raid:moderator_cannot'; end if;
    _value := jsonb_build_object('on', true, 'until', now() + make_interval(mins => (greatest(_hours, 1) * 60)::int));
    perform notify(user_id, null, 'safety_alert', null, null, 'Raid mode is on for the next day: ' || left(trim(_reason), 200))
    from staff where role = 'owner' and accepted_at is not null and user_id <> auth.uid();
  elsif _key !~ '^feature\.(calls|communities|dms|thoughts|letters)\.enabled$|^feature\.uploads\.(chat|avatar|journal)$' or _value <> 'false' then
    raise exception 'staff:not_allowed' using errcode = '42501';
  end if;
  insert into app_config (key, value) values (_key, _value) on conflict (key) do update set value = excluded.value;
  perform private.log_action('config', 'config', _key, null, trim(_reason));
end $$;
grant execute on function admin_set_config to authenticated;

create or replace function private.uploads_off() returns text[]
language sql stable security definer set search_path = public as $$
  select array(
    select bucket from (values
      ('chat-media', 'feature.uploads.chat'), ('avatars', 'feature.uploads.avatar'), ('journal-media', 'feature.uploads.journal'),
      ('day-photos', 'feature.uploads.journal')
    ) kinds (bucket, switch)
    where private.is_off(switch)
  )
$$;
grant execute on function private.uploads_off to authenticated;
create policy "no files where that is switched off" on storage.objects as restrictive for insert to authenticated
  with check (bucket_id <> all ((select private.uploads_off())::text[]));

select shared_rows('safety_keywords', _insert => '{word, category, active}', _update => '{word, category, active}');
create policy "admins keep the word lists" on safety_keywords to authenticated
  using ((select private.staff_may('safety.words'))) with check ((select private.staff_may('safety.words')));

create or replace function log_word() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if auth.uid() is not null then
    perform private.log_action(case when new.active then 'word on' else 'word off' end, 'safety_keyword', new.category, null, new.word);
  end if;
  return null;
end $$;
create or replace trigger log_word after insert or update on safety_keywords for each row execute function log_word();

-- Members -----------------------------------------------------------------------------------------------------------

/* How many rows of a table are somebody's. 0 where the table comes with a later feature. */
create or replace function private.rows_of(_table text, _column text, _user uuid) returns int
language plpgsql stable security definer set search_path = public as $$
declare
  _count int := 0;
begin
  if to_regclass('public.' || _table) is null then return 0; end if;
  execute format('select count(*) from public.%I where %I = $1', _table, _column) into _count using _user;
  return _count;
end $$;

/* Members by a part of their name, the newest first; fifty at a time. */
create or replace function admin_users(_search text default null, _limit int default 50, _offset int default 0) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  _most int := least(greatest(coalesce(_limit, 50), 1), 100);
  _from int := greatest(coalesce(_offset, 0), 0);
  _like text := '%' || replace(replace(replace(trim(coalesce(_search, '')), '\', '\\'), '%', '\%'), '_', '\_') || '%';
  _found jsonb;
begin
  perform private.need_staff('members.read');
  select coalesce(jsonb_agg(to_jsonb(p) - 'place' || jsonb_build_object(
    'status', case
      when exists (select from appeals a where a.user_id = p.id and a.status = 'open') then 'appealed'
      when is_restricted(p.id) then 'restricted' end,
    'counts', jsonb_build_object('entries', private.rows_of('journal_entries', 'user_id', p.id),
      'thoughts', private.rows_of('thoughts', 'user_id', p.id),
      'reports', (select count(*) from reports where target_type = 'user' and target_id = p.id::text))
  ) order by place), '[]') into _found
  from (
    select id, username, display_name, created_at, avatar_url, avatar_mark, row_number() over (order by created_at desc, id) as place
    from accounts where _like = '%%' or username ilike _like or display_name ilike _like
    order by created_at desc, id limit _most + 1 offset _from
  ) p;
  return jsonb_build_object(
    'people', case when jsonb_array_length(_found) > _most then _found - _most else _found end,
    'next_offset', case when jsonb_array_length(_found) > _most then _from + _most end
  );
end $$;
grant execute on function admin_users to authenticated;

/* A member as staff see them, without anything private. */
create or replace function admin_user_profile(_user uuid) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _thoughts jsonb := '[]';
begin
  perform private.need_staff('members.read');
  if not exists (select from accounts where id = _user) then return null; end if;
  perform private.log_look('user', _user::text, 'profile_view');
  if to_regclass('public.thoughts') is not null then
    execute 'select coalesce(jsonb_agg(to_jsonb(t)), ''[]'') from (
      select id, content, is_public, created_at from public.thoughts where user_id = $1 order by created_at desc limit 10) t'
    into _thoughts using _user;
  end if;
  return jsonb_build_object(
    'profile', (select to_jsonb(u) from (
      select id, display_name, username, bio, avatar_url, avatar_mark, created_at, longest_streak, is_private,
        case when streak_ends_at > now() then streak_days else 0 end as streak_days
      from accounts where id = _user) u),
    'circles', (select coalesce(jsonb_agg(jsonb_build_object('circle_id', m.circle_id, 'name', c.name, 'joined_at', m.joined_at)
        order by m.joined_at), '[]')
      from circle_members m join circles c on c.id = m.circle_id where m.user_id = _user),
    'habits', (select coalesce(jsonb_agg(jsonb_build_object('id', id, 'name', name, 'frequency', frequency,
        'archived_at', archived_at) order by sort_order), '[]') from habits where user_id = _user and is_public),
    'thoughts', _thoughts,
    'thought_count', private.rows_of('thoughts', 'user_id', _user)
  );
end $$;
grant execute on function admin_user_profile to authenticated;

/* How a member's latest pages begin, private ones too. Each look is written down. */
create or replace function admin_user_entries(_user uuid) returns table (id uuid, date date, opening text, is_published boolean)
language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
begin
  perform private.need_staff('members.read');
  perform private.need_rank_over(_user);
  -- To decide about another owner nobody has to read their diary.
  if private.staff_rank(_user) = 3 then raise exception 'staff:not_allowed' using errcode = '42501'; end if;
  perform private.log_look('user_private_entries', _user::text, 'view: private entries list');
  return query select e.id, e.date::date, e.opening, e.is_published from journal_entries e
    where e.user_id = _user order by e.date desc limit 50;
end $$;
grant execute on function admin_user_entries to authenticated;

/* A member's pauses, what they reported, and what was reported about them. Nobody sees the last of themselves. */
create or replace function admin_user_safety(_user uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
begin
  perform private.need_staff('members.read');
  return jsonb_build_object(
    'restrictions', (select coalesce(jsonb_agg(to_jsonb(r) order by r.created_at desc), '[]') from (
      select id, kind, reason, rule, starts_at, ends_at, created_at, lifted_at from user_restrictions
      where user_id = _user order by created_at desc limit 50) r),
    'filed', (select coalesce(jsonb_agg(to_jsonb(r) order by r.created_at desc), '[]') from (
      select id, target_type, reason, status, created_at from reports where reporter_id = _user order by created_at desc limit 50) r),
    'against', case when _user <> auth.uid() then (select coalesce(jsonb_agg(to_jsonb(r) order by r.created_at desc), '[]') from (
      select id, target_type, reason, status, created_at from reports
      where target_type = 'user' and target_id = _user::text order by created_at desc limit 50) r) else '[]' end,
    -- Nobody sees that of themselves either.
    'child_case', _user <> auth.uid() and private.staff_may('reports.child_safety') and private.has_child_case(_user)
  );
end $$;
grant execute on function admin_user_safety to authenticated;

-- Figures -----------------------------------------------------------------------------------------------------------

-- Worked out every ten minutes while staff are there: counting everything takes longer than somebody waits.
create table if not exists staff_figures (what text primary key, figures jsonb not null, at timestamptz not null default now());
alter table staff_figures enable row level security;

create or replace function private.count_all(_table text, _where text default 'true') returns bigint
language plpgsql stable security definer set search_path = public as $$
declare
  _count bigint;
begin
  if to_regclass('public.' || _table) is null then return null; end if;
  execute format('select count(*) from public.%I where %s', _table, _where) into _count;
  return _count;
end $$;

create or replace function due_staff_figures() returns void language plpgsql security definer set search_path = public as $$
declare
  _week constant interval := '7 days';
begin
  -- It counts everybody's rows. While none of the staff is there, once a day is enough.
  if not coalesce(private.is_time_for('staff figures', case when exists (
    select from staff join auth.sessions s using (user_id) where s.refreshed_at > now() - interval '2 hours'
  ) then '10 minutes' else '1 day' end::interval), false) then return; end if;
  insert into staff_figures (what, figures) values
    ('stats', jsonb_build_object(
      'users', private.count_all('accounts'), 'entries', private.count_all('journal_entries'),
      'thoughts', private.count_all('thoughts'), 'circles', private.count_all('circles'),
      'messages', coalesce(private.count_all('messages'), 0) + coalesce(private.count_all('circle_messages'), 0),
      'new_users_7d', private.count_all('accounts', 'created_at > now() - interval ''7 days'''))),
    ('health', (
      with seen as (
        select a.id, a.created_at, max(s.refreshed_at) as last_seen from accounts a left join auth.sessions s on s.user_id = a.id
        group by a.id
      )
      select jsonb_build_object(
        'people_total', count(*),
        'people_new_7d', count(*) filter (where created_at > now() - _week),
        'people_new_prev_7d', count(*) filter (where created_at between now() - 2 * _week and now() - _week),
        'people_active_7d', count(*) filter (where last_seen > now() - _week),
        -- Only the last visit is known, so the week before is the last one's own figure, kept.
        'people_active_prev_7d', (select figures -> 'people_active_7d' from staff_figures where what = 'health a week ago'),
        'returning_d1_pct', round(100.0 * count(*) filter (where created_at between now() - interval '30 days' and now() - interval '2 days'
          and last_seen > created_at + interval '1 day')
          / nullif(count(*) filter (where created_at between now() - interval '30 days' and now() - interval '2 days'), 0)),
        'returning_d7_pct', round(100.0 * count(*) filter (where created_at between now() - interval '60 days' and now() - interval '8 days'
          and last_seen > created_at + interval '7 days')
          / nullif(count(*) filter (where created_at between now() - interval '60 days' and now() - interval '8 days'), 0)),
        'community_posts_7d', private.count_all('community_posts', 'created_at > now() - interval ''7 days'''),
        'communities', private.count_all('communities'),
        'answered_24h_pct', private.answered_pct(false),
        'support_answered_24h_pct', private.answered_pct(true),
        'restricted_now', (select count(distinct user_id) from user_restrictions
          where kind <> 'warn' and lifted_at is null and starts_at <= now() and (ends_at is null or ends_at > now())),
        'entries_today', private.count_all('journal_entries', 'created_at > date_trunc(''day'', now())'),
        'push_tokens', private.count_all('push_tokens'),
        'push_tokens_stale_30d', private.count_all('push_tokens', 'updated_at < now() - interval ''30 days'''),
        'actioned_pct', (select round(100.0 * count(*) filter (where action in ('remove', 'unpublish', 'preserve')) / nullif(count(*), 0))
          from moderation_actions where action in ('dismiss', 'remove', 'unpublish', 'preserve') and created_at > now() - interval '30 days'),
        'appeals_overturned_30d', (select count(*) from moderation_actions where action = 'overturn' and created_at > now() - interval '30 days'),
        'median_hours_to_action', private.median_hours(false),
        'median_hours_crisis', private.median_hours(true)
      ) from seen
    ))
  on conflict (what) do update set figures = excluded.figures, at = now();
  if private.is_time_for('staff figures of a week', '7 days') then
    insert into staff_figures (what, figures) select 'health a week ago', figures from staff_figures where what = 'health'
    on conflict (what) do update set figures = excluded.figures, at = now();
  end if;
end $$;

/* Of a month's community posts, how many were answered within a day. The communities' file says it anew. */
create or replace function private.answered_pct(_support boolean) returns numeric language sql stable as $$ select null::numeric $$;

/* How long reported items waited for a decision in the last week, the middle one of them. */
create or replace function private.median_hours(_crisis boolean) returns numeric
language sql stable security definer set search_path = public as $$
  select round((percentile_cont(0.5) within group (order by extract(epoch from a.created_at - r.first_at) / 3600))::numeric, 1)
  from moderation_actions a
  cross join lateral (
    select min(created_at) as first_at, bool_or(reason = 'self_harm') as crisis from reports
    where target_type = a.target_type and coalesce(target_id, id::text) = a.target_id
  ) r
  where a.action in ('dismiss', 'remove', 'unpublish', 'approve') and a.created_at > now() - interval '7 days'
    and r.first_at is not null and (r.crisis or not _crisis)
$$;

create or replace function admin_stats() returns jsonb language plpgsql stable security definer set search_path = public as $$
begin
  perform private.need_staff('members.read');
  return (select figures from staff_figures where what = 'stats');
end $$;
grant execute on function admin_stats to authenticated;

/* The figures, with the queue as it is at this moment. */
create or replace function admin_health() returns jsonb language plpgsql stable security definer set search_path = public as $$
begin
  perform private.need_staff('members.read');
  return coalesce((select figures from staff_figures where what = 'health'), '{}') || (
    select jsonb_build_object(
      'queue_open', (select count(distinct (target_type, coalesce(target_id, id::text))) from reports where status = 'open')
        + (select count(*) from appeals where status = 'open') + (select count(*) from private.held_items()),
      'queue_crisis', (select count(distinct (target_type, coalesce(target_id, id::text))) from reports
        where status = 'open' and reason = 'self_harm')
        + (select count(*) from private.held_items() where reasons && '{crisis}'),
      'held_waiting', (select count(*) from private.held_items()))
  );
end $$;
grant execute on function admin_health to authenticated;
