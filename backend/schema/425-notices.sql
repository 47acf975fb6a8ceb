-- What others wrote or did is told of for as long as it stands: a notice goes out of sight with it, and comes back with it as it was. So
-- nobody has to find the notices when something is taken back, taken down or put back, nor when a block comes or goes.

/*
 * Whether something stands that a notice tells of, and is open to its reader. Of replies to a thought or in a post it is one of all from
 * the notice's own moment until the next one; `_but` leaves one out. It is asked for each notice that is read, and calls no other
 * procedure, which would take most of the time.
 */
create or replace function private.still_stands(_n notifications, _but uuid default null) returns boolean
language plpgsql stable security definer set search_path = public as $$
declare
  _of uuid := private.id_in(_n.target_id);
begin
  if _of is null then return true; end if;
  if _n.type = 'post_liked' then
    return exists (select from entry_reactions where (entry_id, user_id) = (_of, _n.actor_id))
      or exists (select from thought_reactions where (thought_id, user_id) = (_of, _n.actor_id));
  elsif _n.type = 'friend_request' then
    return exists (
      select from friendships where (user_a, user_b) = (least(_n.user_id, _n.actor_id), greatest(_n.user_id, _n.actor_id))
        and (status, requested_by) = ('pending', _n.actor_id)
    );
  elsif _n.type = 'group_challenge_started' then
    -- One that was put away before anybody did something was a slip.
    return exists (select from challenges where id = _of and (archived_at is null or gone_days > 0 or gone_amount > 0))
      or exists (select from challenge_logs where challenge_id = _of);
  elsif _n.type = 'pact_accepted' then
    return exists (select from mutual_streak_members where (streak_id, user_id) = (_of, _n.actor_id));
  elsif _n.type = 'mutual_streak_partner_logged' then
    return exists (
      select from mutual_streak_logs
      where (streak_id, user_id, date::text, status) = (_of, _n.actor_id, _n.metadata ->> 'date', 'done')
    );
  elsif _n.type = 'team_goal_let_go' then
    return exists (select from team_visions where id = _of and let_go_at is not null);
  elsif _n.type = 'team_task_completed' then
    return exists (select from team_tasks where (id, status, completed_by_user_id) = (_of, 'done', _n.actor_id));
  elsif _n.target_type = 'entry' then
    return exists (
      select from entry_comments where (entry_id, created_at, author_id) = (_of, _n.created_at, _n.actor_id)
        and body <> '' and removed_at is null
        and not exists (select from blocks where (blocker_id, blocked_id) = (author_id, _n.user_id))
    );
  elsif _n.target_type = 'community_post' and not exists (
    select from community_posts p where id = _of and deleted_at is null and (author_id = _n.user_id or status = 'visible'
      and not exists (select from hidden_community_words h where h.id = p.id)
      and (is_anonymous or not exists (
        select from blocks
        where (blocker_id, blocked_id) = (author_id, _n.user_id) or (blocker_id, blocked_id) = (_n.user_id, author_id)
      )))
  ) then
    return false;
  end if;
  return _n.type = 'community_post' or exists (
    select from (
      select id, user_id as author_id, is_anonymous, created_at as told_at from thought_comments
      where thought_id = _of and body <> '' and removed_at is null
      union all
      select id, author_id, is_anonymous, created_at from community_replies where post_id = _of and body <> '' and status = 'visible'
      union all
      -- What was held is told of when it is let through.
      select id, author_id, is_anonymous, reviewed_at from community_replies where post_id = _of and body <> '' and status = 'visible'
    ) r
    where told_at >= _n.created_at and told_at < coalesce((
        select min(created_at) from notifications
        where (target_id, user_id, type) = (_n.target_id, _n.user_id, _n.type) and created_at > _n.created_at
      ), 'infinity')
      and author_id <> _n.user_id and id is distinct from _but
      and not exists (select from hidden_community_words h where h.id = r.id)
      and (is_anonymous or not exists (
        select from blocks
        where (blocker_id, blocked_id) = (author_id, _n.user_id) or (blocker_id, blocked_id) = (_n.user_id, author_id)
      ))
  );
end $$;
grant execute on function private.still_stands to authenticated;

create policy "nothing that was taken back" on notifications as restrictive for select to authenticated using (
  type <> all ('{
    post_liked, post_commented, comment_replied, community_post, community_reply, friend_request, group_challenge_started, pact_accepted,
    mutual_streak_partner_logged, team_goal_let_go, team_task_completed
  }') or private.still_stands(notifications)
);

/*
 * Whether somebody has yet to read a notice of replies: until then they are told of no other one. A notice that tells of nothing any more
 * gives way. `_but` is the new reply itself.
 */
create or replace function private.has_unread(_who uuid, _type text, _of uuid, _but uuid) returns boolean language plpgsql as $$
begin
  if exists (
    select from notifications n where (target_id, user_id, type) = (_of::text, _who, _type) and not is_read
      and not exists (select from blocks where (blocker_id, blocked_id) = (_who, n.actor_id)) and private.still_stands(n, _but)
  ) then
    return true;
  end if;
  delete from notifications where id = any (array(
    select id from notifications where (target_id, user_id, type) = (_of::text, _who, _type) and not is_read for update skip locked
  ));
  return false;
end $$;

/* Whoever takes a reply back isn't named any longer, as it may stand there again without a name. */
create or replace function unname_reply() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _row jsonb := to_jsonb(old);
begin
  delete from notifications n
  where actor_id = (_row ->> tg_argv[0])::uuid and target_id = _row ->> tg_argv[1]
    and created_at in (old.created_at, (_row ->> 'reviewed_at')::timestamptz) and type in ('post_commented', 'community_reply')
    and not private.still_stands(n);
  update notifications set actor_id = null, summary = 'A member ' || summary
  where actor_id = (_row ->> tg_argv[0])::uuid and target_id = _row ->> tg_argv[1]
    and created_at in (old.created_at, (_row ->> 'reviewed_at')::timestamptz) and type in ('post_commented', 'community_reply');
  return null;
end $$;
create or replace trigger unname_reply after update on thought_comments
  for each row when (old.deleted_at is null and new.deleted_at is not null) execute function unname_reply('user_id', 'thought_id');
create or replace trigger unname_reply after update on community_replies
  for each row when (old.deleted_at is null and new.deleted_at is not null) execute function unname_reply('author_id', 'post_id');

/* Whoever leaves takes all notices with their name along. An unread one that tells of others' replies, too, stays without it. */
create or replace function leave_notices() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from thought_comments where user_id = old.id;
  update notifications n set actor_id = null, summary = 'A member ' || summary
  where actor_id = old.id and not is_read and type in ('post_commented', 'community_reply') and target_type <> 'entry'
    and private.still_stands(n);
  return old;
end $$;
-- By its name it comes after `leave_communities`, which takes their replies there away.
create or replace trigger leave_notices before delete on accounts for each row execute function leave_notices();
