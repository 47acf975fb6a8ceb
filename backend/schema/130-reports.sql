-- What people report, and what they agreed to. Staff read and decide on it with procedures of their own.

/* What can be reported. A "concern" is a worry that points at no item. */
create or replace function report_target_types() returns text[] language sql immutable as $$
  select array[
    'entry', 'comment', 'thought', 'thought_comment', 'user', 'circle_message', 'message', 'circle', 'community',
    'community_post', 'community_reply', 'restriction', 'concern', 'walkie_note', 'dm_walkie_note', 'letter', 'board_item',
    'poll', 'team_comment', 'team_note'
  ]
$$;
grant execute on function report_target_types to authenticated;

select amend('reports', 'kept without their reporter', $$
  alter table reports alter reporter_id drop not null, drop constraint reports_reporter_id_fkey,
    add foreign key (reporter_id) references accounts on delete set null
$$);

select amend('reports', 'once a reason while it is open', $$
  alter table reports drop constraint reports_reporter_id_target_type_target_id_key,
    drop constraint reports_details_check, add constraint reports_details_check check (char_length(details) <= 5000)
$$);
create table if not exists reports (
  id uuid primary key default gen_random_uuid(),
  -- Whoever deletes their account is forgotten here. What they reported may still harm others, and stays.
  reporter_id uuid default auth.uid() references accounts on delete set null,
  target_type text not null check (target_type = any (report_target_types())),
  target_id text check (char_length(target_id) between 1 and 100),
  reason text not null check (reason in ('child_safety', 'harassment', 'sexual', 'spam', 'self_harm', 'other')),
  details text check (char_length(details) <= 5000),
  status text not null default 'open' check (status in ('open', 'closed')),
  created_at timestamptz not null default now(),
  constraint only_concerns_have_no_item check ((target_type = 'concern') = (target_id is null))
);
-- Somebody has one open report of an item and reason. Concerns have no item, and each one counts.
create unique index if not exists reports_open on reports (reporter_id, target_type, target_id, reason) where status = 'open';
create index if not exists reports_reporter on reports (reporter_id);
create index if not exists reports_item on reports (target_type, target_id);
-- A concern is an item by itself.
create index if not exists reports_key on reports (target_type, coalesce(target_id, id::text));
select shared_rows('reports', _insert => '{id, reporter_id, target_type, target_id, reason, details}');
select limit_a_day('reports', 50);
select in_own_name('reports', 'reporter_id');

/*
 * Whoever reports the same again, because it goes on, adds to what they wrote. Another reason is a report of its own: a child at
 * risk isn't spam.
 */
create or replace function add_to_report() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('reports', new.reporter_id);
  if exists (select from reports where id = new.id) then return new; end if;
  update reports set details = case
    when position(coalesce(new.details, '') in coalesce(details, '')) > 0 then details
    else left(concat_ws(E'\n\n', details, new.details), 5000)
  end
  where (reporter_id, target_type, target_id, reason, status)
    = (new.reporter_id, new.target_type, new.target_id, new.reason, 'open');
  if not found then return new; end if;
  perform private.keep_item(new.target_type, new.target_id);
  return null;
end $$;
create or replace trigger add_to_report before insert on reports
  for each row when (new.target_id is not null) execute function add_to_report();
create policy "own reports" on reports for select to authenticated using (reporter_id = (select auth.uid()));
create policy "reporting for oneself" on reports for insert to authenticated with check (reporter_id = (select auth.uid()));

/* The pause that the caller is in, if any. */
create or replace function my_restriction() returns table (kind text, reason text, ends_at timestamptz, restriction_id uuid)
language sql stable security definer set search_path = public as $$
  select r.kind, r.reason, r.ends_at, r.id from private.restriction_of(auth.uid()) r
$$;
grant execute on function my_restriction to authenticated;

/* The caller agrees to the guidelines. Only the moment is read: when the guidelines change, it is cleared for everybody. */
create or replace function accept_terms(_version text) returns void
language sql security definer set search_path = public as $$
  update accounts set terms_accepted_at = now() where id = auth.uid()
$$;
grant execute on function accept_terms to authenticated;

/*
 * Refuses what would reach others until its writer has agreed to the guidelines. The app then shows them, and sends it once
 * more. For procedures: `perform refuse_without_terms()`.
 */
create or replace function refuse_without_terms(_user uuid default auth.uid()) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if exists (select from accounts where id = _user and terms_accepted_at is null) then
    raise exception 'community:terms';
  end if;
end $$;

/* The same for a table that the app writes into directly. */
create or replace function refuse_without_terms_in(
  _table regclass, _words text[] default null, _writer text default null
) returns void language sql as $$
  select private.refuse_in(_table, 'refuse_without_terms', _words, _writer)
$$;

create or replace function refuse_without_terms_writer() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform refuse_without_terms(private.writer_of(to_jsonb(new), tg_argv[0]));
  return new;
end $$;

-- Second looks at a decision, asked for by the person whom it was about.
select amend('appeals', 'who answered', 'alter table appeals add answered_by uuid, add answered_at timestamptz');
select amend('appeals', 'none against what was lifted', $$
  update appeals set status = 'closed', answered_at = now()
  where status = 'open' and target_type = 'restriction' and target_id in (select id::text from user_restrictions where lifted_at is not null)
$$);
create table if not exists appeals (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references accounts on delete cascade,
  target_type text not null check (target_type = any (report_target_types())),
  target_id text not null,
  body text not null check (char_length(body) between 1 and 5000),
  status text not null default 'open' check (status in ('open', 'closed')),
  -- Who of the staff answered, without a link: it outlives their account.
  answered_by uuid,
  answered_at timestamptz,
  created_at timestamptz not null default now()
);
create unique index if not exists appeals_open on appeals (user_id, target_type, target_id) where status = 'open';
create index if not exists appeals_user on appeals (user_id);
select shared_rows('appeals', _read => '{id, user_id, target_type, target_id, body, status, answered_at, created_at}');
create policy "own appeals" on appeals for select to authenticated using (user_id = (select auth.uid()));

/*
 * Whether something was decided about the caller that can be appealed: a pause, or an item of theirs that was removed or is
 * held, by staff or by those who look after a community. Of what was hidden for a child's sake nobody is told, here either: then
 * only that counts which they know of.
 */
create or replace function private.was_decided(_type text, _id text) returns boolean
language plpgsql stable security definer set search_path = public as $$
begin
  return case _type
    when 'restriction' then exists (select from user_restrictions where id::text = _id and user_id = auth.uid())
    else exists (
      select from notifications
      where user_id = auth.uid() and type = 'moderation_notice' and metadata @> jsonb_build_object(
        'kind', 'removed', 'target_type', _type, 'target_id', _id)
    ) or case
      when not exists (
        select from moderation_actions where (target_type, target_id) = (_type, _id) and action in ('hide', 'preserve')
      ) then exists (select from private.item_of(_type, _id) where author = auth.uid() and state <> 'shown')
      when _type = 'community_post' then exists (
        select from community_posts where (id, author_id) = (private.id_in(_id), auth.uid()) and status <> 'visible' and deleted_at is null
      )
      when _type = 'community_reply' then exists (
        select from community_replies where (id, author_id) = (private.id_in(_id), auth.uid()) and status <> 'visible' and deleted_at is null
      )
      else false
    end
  end;
end $$;

/*
 * Asks for a second look. A decision has one open appeal: what its writer adds is put below the words before, and words
 * that are sent again, because the answer got lost, are there already.
 */
create or replace function file_appeal(_target_type text, _target_id text, _body text) returns void
language plpgsql security definer set search_path = public as $$
declare
  _words text := trim(_body);
begin
  if private.was_decided(_target_type, _target_id) is not true then
    raise exception 'not yours' using errcode = '42501';
  end if;
  if coalesce(char_length(_words), 0) not between 1 and 1000 then raise exception 'appeal:length'; end if;
  if exists (
    select from appeals a where (a.user_id, a.target_type, a.target_id, a.status) = (auth.uid(), _target_type, _target_id, 'open')
      and position(_words in a.body) = 0 and char_length(a.body) + 2 + char_length(_words) > 5000
  ) then raise exception 'appeal:full'; end if;
  insert into appeals (user_id, target_type, target_id, body) values (auth.uid(), _target_type, _target_id, _words)
  on conflict (user_id, target_type, target_id) where status = 'open' do update
  set body = appeals.body || E'\n\n' || _words where position(_words in appeals.body) = 0;
end $$;
grant execute on function file_appeal to authenticated;
