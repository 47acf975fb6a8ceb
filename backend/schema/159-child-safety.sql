-- What was reported for a child's sake: staff deal with it apart from the queue.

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

/* What was reported of somebody's, also of an account that they had before. */
create or replace function private.reported_of(_user uuid) returns setof reported_items
language sql stable security definer set search_path = public as $$
  select * from reported_items
  where author_id = _user or address_hash = (select private.address_hash(email) from auth.users where id = _user)
$$;

/* The caller's own, as far as it was reported. Staff never learn who reported something of theirs. */
create or replace function private.own_reported() returns table (target_type text, target_id text)
language sql stable security definer set search_path = public as $$
  select target_type, target_id from private.reported_of(auth.uid())
  -- The log outlives what is kept of the item.
  union select target_type, target_id from moderation_actions where target_user_id = auth.uid() and target_id is not null
  union select * from private.also_ones_own()
$$;

/*
 * What was ever reported for a child's sake of the caller's own. Nobody sees or hears of a case about themselves, or finds
 * its traces: staff would read who said it.
 */
create or replace function private.own_child_cases() returns table (target_type text, target_id text)
language sql stable security definer set search_path = public as $$
  select target_type, target_id from private.own_reported() mine
  where exists (
    select from reports r where (r.target_type, coalesce(r.target_id, r.id::text)) = (mine.target_type, mine.target_id)
      and reason = 'child_safety'
  )
$$;
grant execute on function private.own_child_cases to authenticated;
create policy "no lines about one's own case" on moderation_actions as restrictive for select to authenticated
  using ((coalesce(target_type, ''), coalesce(target_id, '')) not in (select target_type, target_id from private.own_child_cases()));
/* Whether something was kept at a time that the caller may know of: then others' looks at it tell them nothing. */
create or replace function private.others_were_kept(_at timestamptz) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from kept_records where created_at <= _at and (filed_at is null or filed_at > _at - interval '90 days')
      and (target_type, target_id) not in (select target_type, target_id from private.own_child_cases())
  )
$$;
grant execute on function private.others_were_kept to authenticated;
create policy "no looks at one's own case" on admin_access_log as restrictive for select to authenticated
  using (
    (target_type, coalesce(target_id, '')) not in (select target_type, target_id from private.own_child_cases())
    and (target_type <> 'kept_records' or admin_id = (select auth.uid()) or not exists (select from private.own_child_cases())
      or private.others_were_kept(created_at))
  );

/* What waits, as far as the caller may know of it. */
create or replace function private.open_reports() returns setof reports
language sql stable security definer set search_path = public as $$
  select * from reports where status = 'open' and (
    reason <> 'child_safety' or (target_type, coalesce(target_id, id::text)) not in (select * from private.own_child_cases())
  )
$$;

/* Whether an item was preserved, and the tipline not told yet. */
create or replace function private.is_to_file(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from kept_records where (target_type, target_id) = (_type, _id) and filed_at is null)
$$;

/* Whether a child's case is open about something of somebody's. */
create or replace function private.has_child_case(_user uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from private.reported_of(_user)
    where private.is_about_child(target_type, target_id) or private.is_to_file(target_type, target_id)
  )
$$;

/* The same for a ban of whoever wrote it, also one from before. Until the tipline knows, nothing else can be done with either. */
create or replace function private.is_preserved(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select private.is_to_file(_type, _id) or exists (
    select from user_restrictions p, private.reported_of(p.user_id) k
    where _type = 'restriction' and p.id::text = _id and p.kind = 'ban' and private.is_to_file(k.target_type, k.target_id)
  )
$$;

create or replace function admin_child_safety_items() returns table (
  target_type text, target_id text, first_at timestamptz, preview text, gone boolean, notes text[], reports int,
  author_id uuid, author_name text, media int, hidden_at timestamptz, preserved_at timestamptz, banned boolean, left_to text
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
    exists (select from private.restriction_of(k.author_id) b where b.kind = 'ban'),
    private.left_to(r.target_type, r.key, private.account_behind(r.target_type, r.key), false)
  from (select *, coalesce(target_id, id::text) as key from private.open_reports() where reason = 'child_safety') r
  join chosen using (target_type, key)
  left join reported_items k on (k.target_type, k.target_id) = (r.target_type, r.key)
  left join kept_records p on (p.target_type, p.target_id) = (r.target_type, r.key)
  group by r.target_type, r.key, k.author_id
  order by 3;
end $$;
grant execute on function admin_child_safety_items to authenticated;

create or replace function admin_child_safety_holds() returns table (
  id uuid, target_type text, author_id uuid, author jsonb, content text, media text[], copies int, reports jsonb,
  keep_until timestamptz, filed_at timestamptz, cybertip_report text, left_to text
) language plpgsql security definer set search_path = public as $$
#variable_conflict use_column
begin
  perform private.need_staff('reports.child_safety');
  return query
  select k.id, k.target_type, k.author_id, k.author, k.content, k.media,
    (select count(distinct path)::int from held_files h where (h.target_type, h.target_id) = (k.target_type, k.target_id)),
    k.reports, k.keep_until, k.filed_at, k.cybertip_report,
    private.left_to(k.target_type, k.target_id, private.account_behind(k.target_type, k.target_id), false)
  from kept_records k
  where (k.filed_at is null or k.filed_at > now() - interval '90 days')
    and (k.target_type, k.target_id) not in (select c.target_type, c.target_id from private.own_child_cases() c)
  order by k.filed_at nulls first, k.created_at limit 200;
  -- The first page asks each time. Where nothing is kept, nobody has looked at anything.
  if found then perform private.log_look('kept_records', null, 'open: kept records'); end if;
end $$;
grant execute on function admin_child_safety_holds to authenticated;

/*
 * Refuses what is one's own, or what nobody reported for a child's sake. Whatever can't wait any admin does, whoever wrote it;
 * the rest goes by rank.
 */
create or replace function private.need_child_case(_type text, _id text, _can_wait boolean) returns void
language plpgsql stable security definer set search_path = public as $$
declare
  _account uuid := private.account_behind(_type, _id);
begin
  perform private.need_staff('reports.child_safety');
  -- The same answer with a case and without, or it would tell.
  if _account = auth.uid() or not private.is_about_child(_type, _id) then raise exception 'child_safety:not_reported'; end if;
  if _can_wait and _account is not null then perform private.need_rank_over(_account); end if;
end $$;

/* Takes an item and its files from everybody at once, without a word to its author. */
create or replace function admin_child_safety_hide(_type text, _id text) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  perform private.need_child_case(_type, _id, false);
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
  perform private.need_staff('reports.child_safety');
  -- Pressed again, because the answer got lost: a worry that names nobody was closed with the first press.
  if private.is_to_file(_type, _id) and not private.is_about_child(_type, _id) then return '{"ok": true, "banned": false}'; end if;
  perform private.need_child_case(_type, _id, true);
  _reason := trim(_reason);
  if coalesce(char_length(_reason), 0) < 3 then raise exception 'child_safety:reason_required'; end if;
  perform private.take_turns('decisions ' || _type || ' ' || _id, '00000000-0000-0000-0000-000000000000');
  perform private.keep_item(_type, _id);
  if private.take_down(_type, _id, null) then
    update reported_items set hidden_at = coalesce(hidden_at, now()) where (target_type, target_id) = (_type, _id);
  end if;
  -- An account can't be hidden. Its picture can, which may be what was reported.
  if _type = 'user' then update accounts set avatar_url = null where id::text = _id; end if;
  select * into _kept from reported_items where (target_type, target_id) = (_type, _id);
  _account := private.account_of(_kept.author_id, _kept.address_hash);
  -- Pressed again with other words, because the answer got lost: their author reads the newer ones.
  update user_restrictions set reason = left(_reason, 500)
  where user_id = _account and is_silent and lifted_at is null
    and reason = (select k.reason from kept_records k where (k.target_type, k.target_id) = (_type, _id));
  insert into kept_records as k (target_type, target_id, author_id, author, content, media, reports, reason)
  select _type, _id, _kept.author_id, _kept.author, _kept.words, _kept.files, jsonb_agg(jsonb_build_object('id', r.id,
    'reason', r.reason, 'created_at', r.created_at, 'reporter', (select username from accounts where id = r.reporter_id),
    'details', r.details) order by r.created_at), left(_reason, 500)
  from reports r where r.target_type = _type and coalesce(r.target_id, r.id::text) = _id
  on conflict (target_type, target_id) do update set content = excluded.content, media = excluded.media, reports = excluded.reports,
    reason = excluded.reason;
  update reported_items set keep_until = now() + interval '1 year' where (target_type, target_id) = (_type, _id);
  -- Nothing else is done with it. Whoever may hurt themselves still waits for a look.
  update reports set status = 'closed' where target_type = _type and coalesce(target_id, id::text) = _id
    and status = 'open' and reason not in ('child_safety', 'self_harm');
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
  _account uuid;
begin
  perform private.need_staff('reports.child_safety');
  if char_length(trim(_report)) not between 3 and 60 then raise exception 'child_safety:bad_number'; end if;
  select * into _row from kept_records where id = _hold for update;
  _account := private.account_behind(_row.target_type, _row.target_id);
  if _row.id is null or _account = auth.uid() then raise exception 'child_safety:not_found'; end if;
  if _account is not null then perform private.need_rank_over(_account); end if;
  update kept_records set cybertip_report = trim(_report), filed_at = coalesce(filed_at, now()) where id = _hold;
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

/*
 * A public file that was held for staff has been copied for them: the copy takes its place. The file is its owner's again, or goes
 * if they have taken it away meanwhile. Where the platform copies files by requests alone, its operator's work calls this, and may
 * do so again.
 */
create or replace function file_copied(_path text, _copy text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _owner uuid := (select id from accounts where avatar_url = _path);
begin
  if not exists (select from held_files where path = _path) then return; end if;
  -- Without it staff would have nothing once the picture is taken away.
  if not exists (select from storage.objects where bucket_id = 'kept-files' and 'kept-files/' || name = _copy) then
    raise exception 'file:not_copied';
  end if;
  update reported_items k set files = array_replace(files, _path, _copy) from held_files h
  where h.path = _path and (k.target_type, k.target_id) = (h.target_type, h.target_id);
  update kept_records k set media = array_replace(media, _path, _copy) from held_files h
  where h.path = _path and (k.target_type, k.target_id) = (h.target_type, h.target_id);
  insert into held_files (path, target_type, target_id) select _copy, target_type, target_id from held_files where path = _path
  on conflict do nothing;
  delete from held_files where path = _path;
  update storage.objects set owner = _owner where bucket_id || '/' || name = _path and bucket_id = split_part(_path, '/', 1);
  perform private.mean_to_delete_files();
  delete from storage.objects where bucket_id || '/' || name = _path and bucket_id = split_part(_path, '/', 1) and _owner is null;
end $$;
-- Pictures that were held before there were copies.
select file_copied(path, copy) from (
  select path, private.kept_file(path) as copy from (select distinct path from held_files where path like 'avatars/%') held
) copied where copy <> path;
