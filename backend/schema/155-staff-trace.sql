-- What staff do: they read what was reported, decide, and every look and step leaves a trace. The tables of members have no
-- rule for staff: whatever they see comes through procedures, which write down who looked.

/* Refuses whoever may not do this as staff, in the words that the app reads. Every procedure here begins with it. */
create or replace function private.need_staff(_permission text) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if private.staff_may(_permission) then return; end if;
  raise exception using errcode = '42501', message = case
    when not exists (
      select from private.staff_now() where user_id = auth.uid() and _permission = any (private.staff_permissions(role))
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

/*
 * Nobody decides about themselves, or about staff of their own rank or above, in a pause or not. About an owner another owner
 * does; admins do what is left to owners where none of these can, because the last one is in a pause.
 */
create or replace function private.rank_over(_user uuid) returns int
language sql stable security definer set search_path = public as $$
  select least(private.staff_rank(_user) + 1, case when exists (select from private.staff_now() where role = 'owner') then 3 else 2 end)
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
