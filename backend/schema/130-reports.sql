-- What people report, and what they agreed to. Staff read and decide on it with procedures of their own.

/* What can be reported. A "concern" is a worry that points at no item. */
create or replace function report_target_types() returns text[] language sql immutable as $$
  select array[
    'entry', 'comment', 'thought', 'thought_comment', 'user', 'circle_message', 'message', 'circle', 'community',
    'community_post', 'community_reply', 'restriction', 'concern', 'walkie_note', 'dm_walkie_note', 'letter', 'board_item',
    'poll'
  ]
$$;
grant execute on function report_target_types to authenticated;

create table if not exists reports (
  id uuid primary key default gen_random_uuid(),
  reporter_id uuid not null default auth.uid() references accounts on delete cascade,
  target_type text not null check (target_type = any (report_target_types())),
  target_id text check (char_length(target_id) between 1 and 100),
  reason text not null check (reason in ('child_safety', 'harassment', 'sexual', 'spam', 'self_harm', 'other')),
  details text check (char_length(details) <= 1000),
  status text not null default 'open' check (status in ('open', 'closed')),
  created_at timestamptz not null default now(),
  -- An item is reported once by each. Concerns have none, and each one counts.
  unique (reporter_id, target_type, target_id),
  constraint only_concerns_have_no_item check ((target_type = 'concern') = (target_id is null))
);
select shared_rows('reports', _insert => '{id, reporter_id, target_type, target_id, reason, details}');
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
