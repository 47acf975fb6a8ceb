-- Bills that a circle splits: who paid, and each one's part. No money moves here; settling only says that it has.

create table if not exists circle_bills (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references circles on delete cascade,
  -- Whoever added it. When they leave Wendlow, the others' debts stay.
  created_by uuid references accounts on delete set null,
  title text not null check (char_length(title) between 1 and 80),
  currency text not null check (currency ~ '^[A-Z]{3}$'),
  -- Whole minor units, as everywhere.
  total_minor bigint not null check (total_minor between 1 and 100000000000),
  -- Everybody owes them: without them there is nothing left to settle.
  paid_by uuid not null references accounts on delete cascade,
  -- Empty while it is on the circle's list.
  closed_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists circle_bills_circle on circle_bills (circle_id, created_at desc);
create index if not exists circle_bills_maker on circle_bills (created_by);
create index if not exists circle_bills_payer on circle_bills (paid_by);

create table if not exists circle_bill_shares (
  bill_id uuid not null references circle_bills on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  share_minor bigint not null check (share_minor between 0 and 100000000000),
  settled_at timestamptz,
  settled_by uuid references accounts on delete set null,
  primary key (bill_id, user_id)
);
create index if not exists circle_bill_shares_user on circle_bill_shares (user_id);
create index if not exists circle_bill_shares_settler on circle_bill_shares (settled_by);

-- Who has left still reads what they added or paid, and their own parts, for the copy of their data.
select shared_rows('circle_bills');
create policy "members see their circle's bills since their joining" on circle_bills for select to authenticated
  using (
    exists (select from private.my_circles_since() mine where mine.id = circle_id and created_at >= mine.since)
    or (select auth.uid()) in (created_by, paid_by)
  );
select shared_rows('circle_bill_shares');
create policy "whoever sees a bill sees its parts" on circle_bill_shares for select to authenticated
  using (user_id = (select auth.uid()) or bill_id in (select id from circle_bills));

create or replace function private.bills_of_my_parts() returns setof uuid
language sql stable security definer set search_path = public as $$
  select bill_id from circle_bill_shares where user_id = auth.uid()
$$;
grant execute on function private.bills_of_my_parts to authenticated;
/* What the caller's own parts are of, for the copy of their data: also where they have left the circle. */
create or replace view my_billed with (security_barrier) as
  select id, title, currency, total_minor, created_at from circle_bills where id in (select private.bills_of_my_parts());
grant select on my_billed to authenticated;

-- Reading -----------------------------------------------------------------------------------------------------------

/*
 * The parts that are still owed. The payer's own never is, nor one of nothing, which an amount smaller than its number of
 * people leaves to some.
 */
create or replace view private.open_bill_parts with (security_barrier) as
  select b.id as bill_id, b.circle_id, b.currency, b.paid_by, s.user_id, s.share_minor
  from circle_bills b join circle_bill_shares s on s.bill_id = b.id
  where b.closed_at is null and s.settled_at is null and s.share_minor > 0 and s.user_id <> b.paid_by;

/*
 * A circle's bills with their parts, the newest first: all on which something is owed, or it could never be settled, and of
 * those that are settled the latest. In one value, since a list of rows is cut at a thousand.
 *
 * Who found the circle in public sees of the time before that only what they are on themselves; who leads it sees all.
 */
create or replace function open_circle_bills(_circle uuid) returns jsonb
language plpgsql stable security definer set search_path = public as $$
declare
  _since timestamptz;
begin
  select case when role = 'member' then coalesce(history_from, '-infinity') else '-infinity' end into _since
  from circle_members where (circle_id, user_id) = (_circle, auth.uid());
  if not found then raise exception 'bill:not_member' using errcode = '42501'; end if;
  return (
    select coalesce(jsonb_agg(to_jsonb(b) || jsonb_build_object('parts', (
      select coalesce(jsonb_agg(to_jsonb(s) - 'bill_id'), '[]') from circle_bill_shares s where s.bill_id = b.id
    )) order by b.created_at desc, b.id), '[]')
    from circle_bills b
    where b.circle_id = _circle and b.closed_at is null and (
      b.id in (select bill_id from private.open_bill_parts where circle_id = _circle)
      or b.id in (
        select id from circle_bills where circle_id = _circle and closed_at is null order by created_at desc, id limit 30
      )
    ) and (
      b.created_at >= _since or auth.uid() in (b.created_by, b.paid_by)
      or exists (select from circle_bill_shares where (bill_id, user_id) = (b.id, auth.uid()))
    )
  );
end $$;
grant execute on function open_circle_bills to authenticated;

/* What stands open between the caller and each other one of a circle, by currency: above 0 where they owe the caller. */
create or replace function circle_balances(_circle uuid)
returns table (other_user uuid, other_name text, currency text, net_minor bigint)
language sql stable security definer set search_path = public as $$
  with owed as (
    select paid_by as other, p.currency, -share_minor as minor from private.open_bill_parts p
    where circle_id = _circle and user_id = auth.uid()
    union all
    select user_id, p.currency, share_minor from private.open_bill_parts p where circle_id = _circle and paid_by = auth.uid()
  )
  select a.id, a.display_name, owed.currency, sum(minor)::bigint from owed join accounts a on a.id = other
  where _circle in (select private.my_circles())
  group by a.id, owed.currency having sum(minor) <> 0
  order by lower(a.display_name), a.id, owed.currency
$$;
grant execute on function circle_balances to authenticated;

/* The caller's own parts of the bills from one day to another, the newest first. They stay theirs after leaving a circle. */
create or replace function my_circle_bill_shares(_from day, _to day) returns table (
  bill_id uuid, circle_id uuid, circle_name text, title text, bill_date day, share_minor bigint, currency text,
  paid_by_me boolean, settled_at timestamptz, closed boolean
) language sql stable security definer set search_path = public as $$
  select b.id, b.circle_id, case when c.id in (select private.my_circles()) then c.name end, b.title,
    (b.created_at at time zone zone)::date, s.share_minor, b.currency, b.paid_by = auth.uid(), s.settled_at,
    b.closed_at is not null
  from zone_of(auth.uid()) zone, circle_bill_shares s
  join circle_bills b on b.id = s.bill_id
  join circles c on c.id = b.circle_id
  where s.user_id = auth.uid() and (b.created_at at time zone zone)::date between _from and _to
  order by b.created_at desc, b.id
$$;
grant execute on function my_circle_bill_shares to authenticated;

-- Adding ------------------------------------------------------------------------------------------------------------

/*
 * Adds a bill and gives its id, or null where its payer and somebody who would owe them have blocked each other: no more is
 * told than that these can't share one. Others on it may well be apart, or one quarrel would end a whole circle's bills. A
 * block that comes later changes nothing about what is owed.
 *
 * Sent again with the same id, because the answer got lost, it is the same bill with the newest words.
 */
create or replace function create_circle_bill(
  _circle uuid, _title text, _currency text, _total_minor bigint, _paid_by uuid, _shares jsonb, _id uuid default null
) returns uuid language plpgsql security definer set search_path = public as $$
declare
  _new uuid := coalesce(_id, gen_random_uuid());
  _old circle_bills;
  _parts record;
begin
  if not exists (select from circle_members where (circle_id, user_id) = (_circle, auth.uid())) then
    raise exception 'bill:not_member' using errcode = '42501';
  end if;
  perform refuse_restricted();
  if coalesce(char_length(trim(_title)), 0) not between 1 and 80 or _title !~ '\S' then raise exception 'bill:title'; end if;
  if coalesce(_currency, '') !~ '^[A-Z]{3}$' then raise exception 'bill:currency'; end if;
  if coalesce(_total_minor, 0) not between 1 and 100000000000 then raise exception 'bill:total'; end if;
  if not exists (select from circle_members where (circle_id, user_id) = (_circle, _paid_by)) then
    raise exception 'bill:payer';
  end if;
  if (case jsonb_typeof(_shares) when 'array' then jsonb_array_length(_shares) else 0 end) not between 1 and 50 then
    raise exception 'bill:people';
  end if;
  select count(*) <> count(distinct m.user_id) as has_stranger,
    bool_or(coalesce(share_minor, -1) not between 0 and 100000000000 or share_minor <> trunc(share_minor)) as has_odd,
    sum(share_minor) as total, bool_or(share_minor > 0 and m.user_id <> _paid_by) as has_debt,
    bool_or(share_minor > 0 and blocked_between(m.user_id, _paid_by)) as has_block
  into _parts
  from jsonb_to_recordset(_shares) part ("user" uuid, share_minor numeric)
  left join circle_members m on (m.circle_id, m.user_id) = (_circle, part."user");
  if _parts.has_stranger then raise exception 'bill:person'; end if;
  if _parts.has_odd then raise exception 'bill:share'; end if;
  if _parts.total <> _total_minor then raise exception 'bill:sum'; end if;
  if not _parts.has_debt then raise exception 'bill:nobody_owes'; end if;
  if _parts.has_block then return null; end if;

  insert into circle_bills (id, circle_id, created_by, title, currency, total_minor, paid_by)
  values (_new, _circle, auth.uid(), trim(_title), _currency, _total_minor, _paid_by)
  on conflict (id) do nothing;
  if found then
    begin
      perform private.count_today('bills', 100);
    exception when raise_exception then
      raise exception 'bill:slow_down';
    end;
  else
    _old := private.hold_bill(_new);
    if (_old.circle_id, _old.created_by) is distinct from (_circle, auth.uid()) then
      raise exception 'bill:not_allowed' using errcode = '42501';
    end if;
    if _old.closed_at is not null then raise exception 'bill:closed'; end if;
    update circle_bills set title = trim(_title), currency = _currency, total_minor = _total_minor, paid_by = _paid_by
    where id = _new;
    -- A part that is as it was may have been settled meanwhile.
    delete from circle_bill_shares s where bill_id = _new and (
      (_old.currency, _old.paid_by) <> (_currency, _paid_by)
      or (s.user_id, s.share_minor) not in (
        select "user", share_minor from jsonb_to_recordset(_shares) part ("user" uuid, share_minor bigint)
      )
    );
  end if;
  insert into circle_bill_shares (bill_id, user_id, share_minor)
  select _new, "user", share_minor from jsonb_to_recordset(_shares) part ("user" uuid, share_minor bigint)
  on conflict (bill_id, user_id) do nothing;
  return _new;
end $$;
grant execute on function create_circle_bill to authenticated;

-- Settling, closing and deleting ------------------------------------------------------------------------------------

/* For procedures: a bill of the caller's circles. Until they are done nobody else changes it, so none is settled once closed. */
create or replace function private.hold_bill(_bill uuid) returns circle_bills
language plpgsql security definer set search_path = public as $$
declare
  _held circle_bills;
begin
  select * into _held from circle_bills where id = _bill for update;
  if not found then raise exception 'bill:not_found'; end if;
  if _held.circle_id not in (select private.my_circles()) then
    raise exception 'bill:not_member' using errcode = '42501';
  end if;
  return _held;
end $$;

/* Settles a part or opens it again, for whoever paid and whoever owes it. Twice is the same as once. */
create or replace function private.mark_share(_bill uuid, _user uuid, _is_settled boolean) returns void
language plpgsql security definer set search_path = public as $$
declare
  _held circle_bills := private.hold_bill(_bill);
begin
  if _held.closed_at is not null then raise exception 'bill:closed'; end if;
  if _user = _held.paid_by then raise exception 'bill:own_part'; end if;
  if auth.uid() not in (_held.paid_by, _user) then raise exception 'bill:not_allowed' using errcode = '42501'; end if;
  update circle_bill_shares set settled_at = case when _is_settled then now() end,
    settled_by = case when _is_settled then auth.uid() end
  where (bill_id, user_id) = (_bill, _user) and (settled_at is not null) <> _is_settled;
  if not found and not exists (select from circle_bill_shares where (bill_id, user_id) = (_bill, _user)) then
    raise exception 'bill:not_found';
  end if;
end $$;

create or replace function settle_share(_bill uuid, _user uuid) returns void language sql
security definer set search_path = public as $$ select private.mark_share(_bill, _user, true) $$;
grant execute on function settle_share to authenticated;

create or replace function unsettle_share(_bill uuid, _user uuid) returns void language sql
security definer set search_path = public as $$ select private.mark_share(_bill, _user, false) $$;
grant execute on function unsettle_share to authenticated;

/* The same, for whoever may close or delete it: who added it, and who leads the circle. */
create or replace function private.hold_own_bill(_bill uuid) returns void
language plpgsql security definer set search_path = public as $$
declare
  _held circle_bills := private.hold_bill(_bill);
begin
  if _held.created_by is distinct from auth.uid() and _held.circle_id not in (select private.my_led_circles()) then
    raise exception 'bill:not_allowed' using errcode = '42501';
  end if;
end $$;

/* Takes a bill off the list for everybody. What is still open on it no longer counts. */
create or replace function close_bill(_bill uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_own_bill(_bill);
  update circle_bills set closed_at = now() where id = _bill and closed_at is null;
end $$;
grant execute on function close_bill to authenticated;

create or replace function delete_bill(_bill uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_own_bill(_bill);
  delete from circle_bills where id = _bill;
end $$;
grant execute on function delete_bill to authenticated;
