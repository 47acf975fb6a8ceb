-- What others wrote or did is told of for as long as it stands and its reader may read it: a notice goes out of sight with it, and comes
-- back with it as it was. So nobody has to find the notices when something is taken back, taken down or put back, when a page is closed,
-- when somebody leaves a group, nor when a block comes or goes.

/*
 * Whether a reaction stands, or a reply. Of replies to a thought or in a post it is one of all from the notice's own moment until the
 * next one, and one of theirs if it names somebody; `_but` leaves one out. Somebody may have thousands of such notices: it calls no
 * other procedure, which would take most of the time.
 */
create or replace function private.still_stands(_n notifications, _but uuid default null) returns boolean
language plpgsql stable security definer set search_path = public as $$
declare
  _of uuid := private.id_in(_n.target_id);
begin
  if exists (select from blocks where (blocker_id, blocked_id) = (_n.actor_id, _n.user_id)) then
    return false;
  elsif _n.type = 'post_liked' then
    return exists (select from entry_reactions where (entry_id, user_id) = (_of, _n.actor_id))
      or exists (select from thought_reactions where (thought_id, user_id) = (_of, _n.actor_id));
  elsif _n.target_type = 'entry' then
    -- It is the reader's own page. Public replies don't show there once it is closed to others.
    return exists (
      select from entry_comments c join journal_entries page on page.id = entry_id
      where (entry_id, author_id, c.created_at) = (_of, _n.actor_id, _n.created_at) and body <> '' and removed_at is null
        and (visibility = 'private' or is_published and comment_mode in ('both', 'public'))
    );
  end if;
  return exists (
    select from (
      select id, user_id as author_id, is_anonymous, created_at as told_at from thought_comments
      where thought_id = _of and body <> '' and removed_at is null
      union all
      select id, author_id, is_anonymous, told_at from community_replies where post_id = _of and body <> '' and status = 'visible'
    ) r
    where told_at >= _n.created_at and told_at < coalesce((
        select min(created_at) from notifications
        where (target_id, user_id, type) = (_n.target_id, _n.user_id, _n.type) and created_at > _n.created_at
      ), 'infinity')
      and author_id <> _n.user_id and id is distinct from _but
      and (_n.actor_id is null or author_id = _n.actor_id and not is_anonymous)
      and not exists (select from hidden_community_words h where h.id = r.id)
      and (is_anonymous or not exists (
        select from blocks
        where (blocker_id, blocked_id) = (author_id, _n.user_id) or (blocker_id, blocked_id) = (_n.user_id, author_id)
      ))
  );
end $$;
grant execute on function private.still_stands to authenticated;

/*
 * Whether what a notice tells of is there for its reader. It runs as they do, so that the tables' own rules say what is theirs to read. What
 * only procedures show, or would take long, is above.
 */
create or replace function private.is_there(_n notifications) returns boolean language plpgsql stable as $$
declare
  _of uuid := private.id_in(_n.target_id);
begin
  if _of is null then
    return true;
  elsif _n.type in ('friend_request', 'friend_accepted') then
    return exists (
      select from friendships where (user_a, user_b) = (least(_n.user_id, _n.actor_id), greatest(_n.user_id, _n.actor_id))
        and case _n.type when 'friend_request' then (status, requested_by) = ('pending', _n.actor_id) else status = 'accepted' end
    );
  elsif _n.type = 'comment_replied' then
    return exists (select from entry_comments where (entry_id, author_id, created_at) = (_of, _n.actor_id, _n.created_at));
  elsif _n.type in ('post_liked', 'post_commented', 'community_reply') then
    return private.still_stands(_n);
  elsif _n.type = 'group_challenge_started' then
    -- One that was put away before anybody did something was a slip.
    return exists (
      select from challenges where id = _of and (archived_at is null or (select total > 0 from challenge_boards(array[_of])))
    );
  elsif _n.type = 'mutual_streak_partner_logged' then
    return exists (
      select from mutual_streak_logs where (streak_id, user_id, date, status) = (_of, _n.actor_id, (_n.metadata ->> 'date')::date, 'done')
    );
  elsif _n.type in ('pact_accepted', 'mutual_streak_broken') then
    return exists (select from mutual_streak_members where (streak_id, user_id) = (_of, _n.actor_id));
  elsif _n.target_type = 'team_task' then
    return exists (select from team_tasks where id = _of);
  elsif _n.type in ('team_goal_handed_on', 'team_milestone_hit', 'team_goal_completed', 'team_goal_let_go') then
    return exists (select from team_visions where id = _of and (let_go_at is not null or _n.type <> 'team_goal_let_go'));
  elsif _n.type = 'group_invite' then
    return exists (select from team_visions where id = _of) or exists (select from my_team_invites() where vision_id = _of);
  elsif _n.type = 'circle_handed_on' then
    return exists (select from circles where id = _of);
  elsif _n.type = 'plan_handed_on' then
    return exists (select from plans where id = _of);
  end if;
  return true;
end $$;
grant execute on function private.is_there to authenticated;

create policy "nothing that isn't there" on notifications as restrictive for select to authenticated
  using (private.is_there(notifications));

/* The communities' posts that the caller was told of and reads: all at once, as there may be thousands. */
create or replace function private.posts_told_of() returns setof text
language sql stable security definer set search_path = public as $$
  select private.readable_posts(array(
    select private.id_in(target_id) from notifications
    where user_id = (select auth.uid()) and type in ('community_post', 'community_reply') group by target_id
  ))::text
$$;
grant execute on function private.posts_told_of to authenticated;
create policy "nothing of posts that one doesn't read" on notifications as restrictive for select to authenticated
  using (type not in ('community_post', 'community_reply') or target_id in (select private.posts_told_of()));

/*
 * Whether somebody has yet to read a notice of replies: until then they are told of no other one. A nameless notice that tells of nothing
 * any more gives way. One with a name is only out of sight, by a block or by staff, and may be news again. `_but` is the new reply itself.
 */
create or replace function private.has_unread(_who uuid, _type text, _of uuid, _but uuid) returns boolean language plpgsql as $$
begin
  if exists (
    select from notifications n where (target_id, user_id, type) = (_of::text, _who, _type) and not is_read
      and private.still_stands(n, _but)
  ) then
    return true;
  end if;
  delete from notifications where id = any (array(
    select id from notifications where (target_id, user_id, type) = (_of::text, _who, _type) and not is_read and actor_id is null
    for update skip locked
  ));
  return false;
end $$;

/*
 * Whoever takes a reply back isn't named any longer, as it may stand there again without a name. Nor is somebody whose reply was taken down
 * while others' stand.
 */
create or replace function unname_reply() returns trigger language plpgsql security definer set search_path = public as $$
declare
  -- What is hidden for a child's sake is known by its id alone.
  _row jsonb := coalesce(to_jsonb(old), (select to_jsonb(r) from community_replies r where id = new.id));
  _told notifications;
begin
  for _told in
    select * from notifications
    where actor_id = (_row ->> tg_argv[0])::uuid and target_id = _row ->> tg_argv[1] and type in ('post_commented', 'community_reply')
      and created_at = coalesce(_row ->> 'told_at', _row ->> 'created_at')::timestamptz
  loop
    _told.actor_id := null;
    if private.still_stands(_told) then
      update notifications set actor_id = null, summary = 'A member ' || summary where id = _told.id;
    elsif to_jsonb(new) ->> 'deleted_at' is not null then
      delete from notifications where id = _told.id;
    end if;
  end loop;
  return null;
end $$;
create or replace trigger unname_reply after update on thought_comments
  for each row when (num_nulls(new.deleted_at, new.removed_at) < num_nulls(old.deleted_at, old.removed_at))
  execute function unname_reply('user_id', 'thought_id');
create or replace trigger unname_reply after update on community_replies
  for each row when (old.deleted_at is null and new.deleted_at is not null or old.status = 'visible' and new.status <> 'visible')
  execute function unname_reply('author_id', 'post_id');
create or replace trigger unname_reply after insert on hidden_community_words
  for each row execute function unname_reply('author_id', 'post_id');

/*
 * Takes somebody's name from unread notices that tell of others' replies, too: without their own these are still news. What is being read
 * at this moment isn't waited for.
 */
create or replace function private.unname_notices(_by uuid, _to uuid default null) returns void
language sql security definer set search_path = public as $$
  update notifications set actor_id = null, summary = 'A member ' || summary where id in (
    select id from notifications n
    where actor_id = _by and (_to is null or user_id = _to) and not is_read
      and type in ('post_commented', 'community_reply') and target_type <> 'entry'
      and private.still_stands(jsonb_populate_record(n, '{"actor_id": null}'))
    for update skip locked
  )
$$;

create or replace function unname_blocked() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.unname_notices(new.blocked_id, new.blocker_id), private.unname_notices(new.blocker_id, new.blocked_id);
  return null;
end $$;
create or replace trigger unname_blocked after insert on blocks for each row execute function unname_blocked();

/* Whoever leaves takes all other notices with their name along. */
create or replace function leave_notices() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from thought_comments where user_id = old.id;
  perform private.unname_notices(old.id);
  return old;
end $$;
-- By its name it comes after `leave_communities`, which takes their replies there away.
create or replace trigger leave_notices before delete on accounts for each row execute function leave_notices();
