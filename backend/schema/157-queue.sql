-- What waits for staff, and each item of it with all that helps to decide.

/* Items that wait for a look before others see them. The communities' file says it anew. */
create or replace function private.held_items()
returns table (target_type text, target_id text, reasons text[], first_at timestamptz, preview text, author_id uuid)
language sql stable as $$
  select null::text, null::text, null::text[], null::timestamptz, null::text, null::uuid where false
$$;

/* Whether an item was held until lately. The communities' file says it anew. */
create or replace function private.was_held(_type text, _id text) returns boolean language sql stable as $$ select false $$;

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
    from private.open_reports() r group by 1, 2, 3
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
    where (select private.staff_may('reports.child_safety')) or not private.is_child_case(w.target_type, w.target_id)
      -- One's own stays where it was, or its absence would tell.
      or (w.target_type, w.target_id) in (select c.target_type, c.target_id from private.own_child_cases() c)
  ), turns as (
    select *, row_number() over (partition by coalesce(author::text, target_id) order by urgency, first_at) as turn_of_author
    from known
  ), chosen as (
    select * from turns order by coalesce(turn, turn_of_author), turn_of_author, urgency, first_at limit 200
  )
  select c.item_type, c.target_type, c.target_id,
    -- The same ids stand on the page of whoever reported it.
    case when c.item_type = 'report' and (c.target_type, c.target_id) in (select o.target_type, o.target_id from private.own_reported() o)
      then '{}' else c.ids end,
    c.urgency, c.reasons, c.times, c.first_at, left(c.said, 200),
    c.item_type = 'report' and c.target_type <> 'concern' and not c.is_kept
      and not exists (select from private.item_of(c.target_type, c.target_id)),
    c.author, private.name_of(c.author), private.left_to(c.target_type, c.target_id,
      case when c.item_type <> 'appeal' then private.account_behind(c.target_type, c.target_id) else c.author end, c.item_type = 'appeal')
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
  -- A pause began at the moment of its line in the log, also where its person has left since and come back.
  left join user_restrictions pause on _type = 'restriction' and pause.id::text = _id
  where case when _type = 'restriction' then a.created_at = pause.starts_at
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
    select from private.staff_now()
    where user_id <> auth.uid() and user_id is distinct from _author and private.staff_rank(user_id) >= _rank
      -- All owners of a community may be staff.
      and not private.is_also_ones_own(_type, _id, user_id)
  );
begin
  if _could and not (_is_appeal and _others and private.decider_of(_type, _id) is not distinct from auth.uid()) then return null; end if;
  return case when _could then 'somebody else' when not _others then 'nobody'
    when _rank < 3 then 'admins' when private.staff_rank(_author) = 3 then 'another owner' else 'owners' end;
end $$;

/*
 * Whether an item is there to be decided about: reported, held, or asked about again. Staff open nothing else. What was held
 * stays among them for a day, so that whoever comes back, or sends the same again, hears that it was decided.
 */
create or replace function private.is_waiting(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from reports where target_type = _type and coalesce(target_id, id::text) = _id)
    or exists (select from appeals where (target_type, target_id) = (_type, _id))
    or exists (select from private.held_items() h where (h.target_type, h.target_id) = (_type, _id))
    or private.was_held(_type, _id)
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
  if private.account_behind(_type, _id) = auth.uid() or private.is_waiting(_type, _id) is not true
    or (private.is_child_case(_type, _id) and not private.staff_may('reports.child_safety'))
  then
    raise exception 'staff:not_allowed' using errcode = '42501';
  end if;
  perform private.log_look(_type, _id, 'open: ' || left(coalesce(_why, 'review'), 40));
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
    'held', exists (select from private.held_items() h where (h.target_type, h.target_id) = (_type, _id)),
    'left_to', private.left_to(_type, _id, _author, _why = 'appeal'),
    'preserved', private.is_preserved(_type, _id),
    'kept', _type <> 'user' and exists (select from kept_records where (target_type, target_id) = (_type, _id)),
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
