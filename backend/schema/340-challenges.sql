-- Challenges: some days with one bar to fill, alone or together with a circle.

select amend('challenges', 'numbers that can be read',
  'alter table challenges alter target type numeric(12, 3) using greatest(target, 0.001)');
select amend('challenges', 'what stays of those who left the app',
  'alter table challenges add gone_days int not null default 0, add gone_amount numeric(16, 3) not null default 0');
create table if not exists challenges (
  id uuid primary key default gen_random_uuid(),
  -- Empty: it is for its maker alone.
  circle_id uuid references circles on delete cascade,
  created_by uuid default auth.uid() references accounts on delete set null,
  title text not null check (char_length(title) between 1 and 80),
  kind text not null check (kind in ('days', 'amount')),
  unit text check (char_length(unit) <= 20),
  target numeric(12, 3) not null check (target > 0 and target <= 10000000),
  starts_on day not null,
  ends_on day not null,
  -- Put away: nobody logs any more.
  archived_at timestamptz,
  -- What people logged who have deleted their accounts: a sum without their names, so that nothing reached is undone.
  gone_days int not null default 0,
  gone_amount numeric(16, 3) not null default 0,
  created_at timestamptz not null default now(),
  constraint ends_after_start check (ends_on >= starts_on),
  constraint amounts_have_a_unit check ((kind = 'amount') = (unit is not null))
);
create index if not exists challenges_circle on challenges (circle_id, ends_on);
create index if not exists challenges_maker on challenges (created_by);

create table if not exists challenge_members (
  challenge_id uuid not null references challenges on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  -- Kept off the list of who was there today.
  private boolean not null default false,
  left_at timestamptz,
  created_at timestamptz not null default now(),
  primary key (challenge_id, user_id)
);
create index if not exists challenge_members_user on challenge_members (user_id);

select amend('challenge_logs', 'numbers that can be read',
  'alter table challenge_logs alter amount type numeric(12, 3) using greatest(amount, 0.001)');
create table if not exists challenge_logs (
  challenge_id uuid not null references challenges on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  amount numeric(12, 3) not null default 1 check (amount > 0 and amount <= 100000),
  note text check (char_length(note) <= 200),
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  primary key (challenge_id, user_id, local_date)
);
create index if not exists challenge_logs_own on challenge_logs (user_id, local_date);
select keep_updated_at('challenge_logs');

-- Who may see and do what -------------------------------------------------------------------------------------------

/* The challenges that the caller may look at: their own ones, and all of their circles. */
create or replace function private.my_challenges() returns setof uuid
language sql stable security definer set search_path = public as $$
  select id from challenges where circle_id is null and created_by = auth.uid()
  union all
  select id from challenges where circle_id in (select private.my_circles())
$$;
grant execute on function private.my_challenges to authenticated;

/* Those in which the caller takes part, with the days on which there is something to log. None is logged ahead. */
create or replace function private.my_challenge_days() returns table (id uuid, first day, last day)
language sql stable security definer set search_path = public as $$
  select c.id, c.starts_on, least(c.ends_on, (now() at time zone 'UTC' + interval '14 hours')::date)
  from challenge_members m join challenges c on c.id = m.challenge_id
  where m.user_id = auth.uid() and m.left_at is null and c.archived_at is null
$$;
grant execute on function private.my_challenge_days to authenticated;

select shared_rows(
  'challenges', _insert => '{id, circle_id, created_by, title, kind, unit, target, starts_on, ends_on}', _update => '{archived_at}'
);
select limit_a_day('challenges', 20);
-- Whoever has taken part goes on reading what it was, also when they have left its circle: nothing of it is ever written anew.
create policy "own challenges, those of one's circles, and what one took part in" on challenges for select to authenticated
  using (circle_id is null and created_by = (select auth.uid()) or circle_id in (select private.my_circles())
    or id in (select challenge_id from challenge_members where user_id = (select auth.uid())));
create policy "starting one" on challenges for insert to authenticated
  with check (created_by = (select auth.uid()) and (circle_id is null or circle_id in (select private.my_circles())));
create policy "whoever started one puts it away, or the circle's owner" on challenges for update to authenticated using (
  circle_id in (select private.my_own_circles())
  or created_by = (select auth.uid()) and (circle_id is null or circle_id in (select private.my_circles()))
);

-- Who else takes part is told by the boards alone, which leave out whoever doesn't want to be listed.
select shared_rows(
  'challenge_members', _insert => '{challenge_id, user_id, private, left_at}',
  _update => '{challenge_id, user_id, private, left_at}'
);
create policy "own memberships" on challenge_members for select to authenticated using (user_id = (select auth.uid()));
create policy "joining what one may look at" on challenge_members for insert to authenticated
  with check (user_id = (select auth.uid()) and challenge_id in (select private.my_challenges()));
create policy "leaving and joining again" on challenge_members for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and challenge_id in (select private.my_challenges()));

-- Others see sums. One's own days go on telling of a challenge that one has left.
select shared_rows(
  'challenge_logs', _insert => '{challenge_id, user_id, local_date, amount, note}',
  _update => '{challenge_id, user_id, local_date, amount, note}', _delete => true
);
create policy "own logs" on challenge_logs for select to authenticated using (user_id = (select auth.uid()));
create policy "taking back a day" on challenge_logs for delete to authenticated using (user_id = (select auth.uid()));
create policy "logging a day while taking part" on challenge_logs for insert to authenticated
  with check (user_id = (select auth.uid()) and exists (
    select from private.my_challenge_days() c where c.id = challenge_id and local_date between c.first and c.last
  ));
create policy "changing a day while taking part" on challenge_logs for update to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (
    select from private.my_challenge_days() c where c.id = challenge_id and local_date between c.first and c.last
  ));

create or replace function put_away_lately() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  new.archived_at := private.lately(new.archived_at);
  return new;
end $$;
create or replace trigger put_away_lately before update on challenges for each row
  when (new.archived_at is distinct from old.archived_at and new.archived_at is not null) execute function put_away_lately();

/* Whoever starts a challenge takes part in it, and their circle hears of it. */
create or replace function begin_challenge() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into challenge_members (challenge_id, user_id) values (new.id, new.created_by);
  if new.circle_id is not null then
    perform refuse_restricted();
    perform notify(m.user_id, new.created_by, 'group_challenge_started', 'challenge', new.id::text,
      'started a challenge: ' || new.title, jsonb_build_object('circle_id', new.circle_id, 'challenge_id', new.id))
    from circle_members m where m.circle_id = new.circle_id;
  end if;
  return null;
end $$;
create or replace trigger begin_challenge after insert on challenges for each row execute function begin_challenge();

/* Whoever leaves a circle, or is removed, leaves its challenges. What they logged stays in the total. */
create or replace function leave_circle_challenges() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update challenge_members set left_at = now()
  where user_id = old.user_id and left_at is null
    and challenge_id in (select id from challenges where circle_id = old.circle_id);
  return null;
end $$;
create or replace trigger leave_circle_challenges after delete on circle_members
  for each row execute function leave_circle_challenges();

/*
 * A circle's challenge goes on without whoever started it, and keeps what somebody brought to it. One for a single person goes
 * with them.
 */
create or replace function delete_own_challenges() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from challenges where circle_id is null and created_by = old.id;
  update challenges c set gone_days = gone_days + logs.days, gone_amount = gone_amount + logs.amount
  from (
    select challenge_id, count(*) as days, sum(amount) as amount from challenge_logs where user_id = old.id group by challenge_id
  ) logs
  where c.id = logs.challenge_id;
  return old;
end $$;
create or replace trigger delete_own_challenges before delete on accounts
  for each row execute function delete_own_challenges();

-- Boards ------------------------------------------------------------------------------------------------------------

/*
 * How far challenges have come. Who was there is told of today alone, whatever day somebody asks about: others' days are
 * nobody's to look up.
 */
create or replace function challenge_boards(_ids uuid[], _today day default null) returns table (
  id uuid, total numeric, target numeric, here_today uuid[], days_left int, my_total numeric, my_days int
) language sql stable security definer set search_path = public as $$
  select c.id, case c.kind when 'days' then c.gone_days + logs.days else c.gone_amount + logs.amount end, c.target,
    array(
      select l.user_id from challenge_logs l join challenge_members m using (challenge_id, user_id)
      where (l.challenge_id, l.local_date) = (c.id, at.today) and private.is_today_somewhere(at.today)
        and m.left_at is null and not m.private and l.user_id not in (select private.out_of_reach())
      order by l.created_at, l.user_id
    ),
    greatest(c.ends_on - at.today, 0), logs.my_amount, logs.my_days
  from (select coalesce(_today, (now() at time zone zone_of(auth.uid()))::date)::day as today) at
  join challenges c on c.id = any (_ids) and c.id in (select private.my_challenges())
  cross join lateral (
    select count(*) as days, coalesce(sum(amount), 0) as amount,
      (count(*) filter (where user_id = auth.uid()))::int as my_days,
      coalesce(sum(amount) filter (where user_id = auth.uid()), 0) as my_amount
    from challenge_logs where challenge_id = c.id
  ) logs
$$;
grant execute on function challenge_boards to authenticated;

create or replace function challenge_board(_id uuid, _today day default null) returns table (
  total numeric, target numeric, here_today uuid[], days_left int, my_total numeric, my_days int
) language sql stable set search_path = public as $$
  select total, target, here_today, days_left, my_total, my_days from challenge_boards(array[_id], _today)
$$;
grant execute on function challenge_board to authenticated;

-- Cheers ------------------------------------------------------------------------------------------------------------

create table if not exists cheers (
  challenge_id uuid not null references challenges on delete cascade,
  from_id uuid not null references accounts on delete cascade,
  to_id uuid not null references accounts on delete cascade,
  local_date day not null,
  created_at timestamptz not null default now(),
  primary key (challenge_id, from_id, to_id, local_date)
);
create index if not exists cheers_from on cheers (from_id);
create index if not exists cheers_to on cheers (to_id, local_date);
select shared_rows('cheers');
create policy "cheers that one sent or got" on cheers for select to authenticated
  using (from_id = (select auth.uid()) or to_id = (select auth.uid()) and from_id not in (select private.out_of_reach()));

/* Cheers somebody on who was there today: "cheered", "already" or "not_allowed". */
create or replace function cheer(_to uuid, _challenge uuid, _today day) returns text
language plpgsql security definer set search_path = public as $$
begin
  if _to = auth.uid() or is_restricted(auth.uid())
    or not exists (select from private.my_challenge_days() mine where mine.id = _challenge)
    or not exists (select from challenge_board(_challenge, _today) board where _to = any (board.here_today))
  then
    return 'not_allowed';
  end if;
  insert into cheers (challenge_id, from_id, to_id, local_date) values (_challenge, auth.uid(), _to, _today)
  on conflict do nothing;
  return case when found then 'cheered' else 'already' end;
end $$;
grant execute on function cheer to authenticated;
