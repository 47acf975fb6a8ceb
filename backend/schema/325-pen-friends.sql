-- Pen friends: two people who may write letters to each other. One row a pair, which only procedures write.

create table if not exists friendships (
  id uuid primary key default gen_random_uuid(),
  -- In the order of their ids, so that two who ask each other at once meet in one row.
  user_a uuid not null references accounts on delete cascade,
  user_b uuid not null references accounts on delete cascade,
  requested_by uuid not null references accounts on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (user_a, user_b),
  check (user_a < user_b and requested_by in (user_a, user_b))
);
create index if not exists friendships_other on friendships (user_b);
create index if not exists friendships_asker on friendships (requested_by);
select keep_updated_at('friendships');

select shared_rows('friendships', _read => '{id, user_a, user_b, requested_by, status, created_at}', _delete => true);
-- Who asked never learns of a "not now": for them there is no row, and they may ask again.
create policy "the two see their friendship" on friendships for select to authenticated using (
  (select auth.uid()) in (user_a, user_b)
  and (status <> 'declined' or requested_by <> (select auth.uid()))
  and not (array[user_a, user_b] && array(select private.out_of_reach()))
);
create policy "either ends it, and who asked takes that back" on friendships for delete to authenticated
  using (status = 'accepted' or (status = 'pending' and requested_by = (select auth.uid())));

-- When somebody was last told that a certain person asks. It outlives the request, or asking anew would tell them each time.
create table if not exists friend_asks (
  from_id uuid not null references accounts on delete cascade,
  to_id uuid not null references accounts on delete cascade,
  told_at timestamptz not null default now(),
  primary key (from_id, to_id)
);
create index if not exists friend_asks_to on friend_asks (to_id);
alter table friend_asks enable row level security;

/* The caller's pen friends, but for those on either side of a block. */
create or replace function private.my_pen_friends() returns setof uuid
language sql stable security definer set search_path = public as $$
  select friend from (
    select case user_a when auth.uid() then user_b else user_a end as friend from friendships
    where auth.uid() in (user_a, user_b) and status = 'accepted'
  ) mine
  where friend not in (select private.out_of_reach())
$$;
grant execute on function private.my_pen_friends to authenticated;

/* Asks somebody to be pen friends. Who was asked by them already says yes with it. */
create or replace function request_friend(_username text) returns text
language plpgsql security definer set search_path = public as $$
declare
  _me uuid := auth.uid();
  _other uuid;
  _row friendships;
begin
  select id into _other from accounts where username = lower(trim(_username)) and id <> _me;
  if not found then return 'not_found'; end if;
  perform refuse_restricted();
  perform private.hold_blocks(_me, _other);
  if blocked_between(_me, _other) then return 'blocked'; end if;
  perform private.take_turns('pen friends', least(_me, _other));
  select * into _row from friendships where (user_a, user_b) = (least(_me, _other), greatest(_me, _other)) for update;
  if _row.status = 'accepted' then return 'already_friends'; end if;
  if _row.status = 'pending' and _row.requested_by = _me then return 'already_requested'; end if;
  if _row.status = 'pending' then
    update friendships set status = 'accepted' where id = _row.id;
    perform notify(_other, _me, 'friend_accepted', 'friendship', _row.id::text, 'is your pen friend now.');
    return 'accepted';
  end if;
  perform private.count_today('friendships', 40);
  insert into friendships (user_a, user_b, requested_by) values (least(_me, _other), greatest(_me, _other), _me)
  on conflict (user_a, user_b) do update set status = 'pending', requested_by = _me
  returning * into _row;
  insert into friend_asks (from_id, to_id) values (_me, _other)
  on conflict (from_id, to_id) do update set told_at = now() where friend_asks.told_at < now() - interval '1 week';
  if found then
    delete from notifications where (user_id, actor_id, type) = (_other, _me, 'friend_request');
    perform notify(_other, _me, 'friend_request', 'friendship', _row.id::text, 'would like to be pen friends.');
  end if;
  return 'requested';
end $$;
grant execute on function request_friend to authenticated;

/* Yes or "not now" to being asked. Said again, it answers the same. */
create or replace function respond_friend(_friendship_id uuid, _accept boolean) returns text
language plpgsql security definer set search_path = public as $$
declare
  _answer text := case when _accept then 'accepted' else 'declined' end;
  _row friendships;
begin
  select * into _row from friendships
  where id = _friendship_id and auth.uid() in (user_a, user_b) and requested_by <> auth.uid() for update;
  if not found or _row.status not in ('pending', _answer) then return 'not_found'; end if;
  if _accept and blocked_between(_row.user_a, _row.user_b) then return 'not_found'; end if;
  if _row.status = 'pending' then
    update friendships set status = _answer where id = _row.id;
    if _accept then
      perform notify(_row.requested_by, auth.uid(), 'friend_accepted', 'friendship', _row.id::text, 'is your pen friend now.');
    end if;
  end if;
  return _answer;
end $$;
grant execute on function respond_friend to authenticated;

/* A request that was answered isn't news any more, nor a friendship that has ended. One that was taken back is if it comes again. */
create or replace function forget_friend_notices() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from notifications
  where (user_id, actor_id) in ((old.user_a, old.user_b), (old.user_b, old.user_a))
    and type = case old.status when 'pending' then 'friend_request' else 'friend_accepted' end;
  -- Whoever said yes to being asked is told when it happens again.
  if old.status = 'accepted' then
    delete from friend_asks where (from_id, to_id) in ((old.user_a, old.user_b), (old.user_b, old.user_a));
  end if;
  return null;
end $$;
create or replace trigger forget_request after update of status on friendships
  for each row when (old.status = 'pending') execute function forget_friend_notices();
create or replace trigger forget_friend after delete on friendships
  for each row when (old.status = 'accepted') execute function forget_friend_notices();

/* The people in the caller's circles, for features that write to them. */
create or replace function circle_mates()
returns table (id uuid, username text, display_name text, avatar_url text, avatar_mark text)
language sql stable security definer set search_path = public as $$
  select a.id, a.username, a.display_name, a.avatar_url, a.avatar_mark from accounts a
  where a.id in (select user_id from circle_members where circle_id in (select private.my_circles()))
    and a.id <> auth.uid() and a.id not in (select private.out_of_reach())
$$;
grant execute on function circle_mates to authenticated;

/* Buddies of a plan are people whom its owner knows. Two who are neither pen friends nor in one circle any more are none. */
create or replace function part_buddies() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _one uuid;
  _others uuid[];
  _buddy record;
begin
  if tg_table_name = 'friendships' then
    _one := old.user_a;
    _others := array[old.user_b];
  else
    _one := old.user_id;
    -- Whoever is taken out together with them has left already.
    _others := array(
      select user_id from circle_members where circle_id = old.circle_id
      union select user_id from circle_left where circle_id = old.circle_id
    );
  end if;
  -- Each may be leaving another circle just now: whoever comes second waits here, and then sees what is left between them.
  for _buddy in
    select b.plan_id, b.buddy_id, p.owner_id from plan_buddy_invites b join plans p on p.id = b.plan_id
    where b.status <> 'declined'
      and (p.owner_id = _one and b.buddy_id = any (_others) or b.buddy_id = _one and p.owner_id = any (_others))
    order by b.plan_id, b.buddy_id for update of b
  loop
    delete from plan_buddy_invites
    where (plan_id, buddy_id) = (_buddy.plan_id, _buddy.buddy_id)
      and not exists (
        select from friendships where status = 'accepted'
          and (user_a, user_b) = (least(_buddy.owner_id, _buddy.buddy_id), greatest(_buddy.owner_id, _buddy.buddy_id))
      )
      and not exists (
        select from circle_members m join circle_members o on o.circle_id = m.circle_id
        where m.user_id = _buddy.owner_id and o.user_id = _buddy.buddy_id
      );
  end loop;
  return null;
end $$;
create or replace trigger part_buddies after delete on friendships
  for each row when (old.status = 'accepted') execute function part_buddies();
create or replace trigger part_buddies after delete on circle_members for each row execute function part_buddies();
