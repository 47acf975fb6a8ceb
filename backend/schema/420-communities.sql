-- Communities: topics that everybody reads, and peer support behind a note. Tables give members their own rows, and moderators
-- those of their community; everybody else reads through procedures, which leave out who wrote "as a member".

create table if not exists communities (
  id uuid primary key default gen_random_uuid(),
  slug text not null unique check (slug ~ '^[a-z0-9_]{3,32}$' and slug not in ('post', 'new', 'manage', 'settings')),
  name text not null check (char_length(trim(name)) between 1 and 40),
  about text not null default '' check (char_length(about) <= 500),
  welcome text not null default '' check (char_length(welcome) <= 1000),
  guidelines text not null default '' check (char_length(guidelines) <= 2000),
  -- [{title, body}], ten at most.
  rules jsonb not null default '[]' check (jsonb_typeof(rules) = 'array' and jsonb_array_length(rules) <= 10 and octet_length(rules::text) <= 20000),
  kind text not null default 'topic' check (kind in ('topic', 'support')),
  niche text check (niche ~ '^[a-z0-9_]{1,30}$'),
  require_flair boolean not null default false,
  slow_mode_s int not null default 0 check (slow_mode_s in (0, 60, 300, 900, 3600)),
  hold_first_post boolean not null default false,
  min_account_days int not null default 0 check (min_account_days in (0, 1, 7, 14, 30)),
  -- Resting: it can be read, and not posted to.
  archived_at timestamptz,
  created_at timestamptz not null default now()
);
select shared_rows('communities');
create policy "everybody finds communities" on communities for select to authenticated using (true);

create table if not exists community_members (
  community_id uuid not null references communities on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  role text not null default 'member' check (role in ('member', 'moderator', 'owner')),
  rules_accepted_at timestamptz not null default now(),
  notify_level text not null default 'replies' check (notify_level in ('all', 'replies', 'off')),
  muted_until timestamptz,
  timeout_until timestamptz,
  banned_at timestamptz,
  helper boolean not null default false,
  last_read_at timestamptz not null default now(),
  primary key (community_id, user_id)
);
create index if not exists community_members_user on community_members (user_id);
select own_rows('community_members', _read_only => true);

/* Where the caller is a member, and where they look after things: nowhere while they are in a pause. */
create or replace function private.my_communities() returns setof uuid
language sql stable security definer set search_path = public as $$
  select community_id from community_members where user_id = auth.uid() and banned_at is null
$$;
grant execute on function private.my_communities to authenticated;
create or replace function private.my_moderated() returns setof uuid
language sql stable security definer set search_path = public as $$
  select community_id from community_members
  where user_id = auth.uid() and role in ('moderator', 'owner') and banned_at is null and not private.in_pause()
$$;
grant execute on function private.my_moderated to authenticated;

create or replace function is_community_mod(_cid uuid) returns boolean language sql stable as $$
  select _cid in (select private.my_moderated())
$$;
grant execute on function is_community_mod to authenticated;

create table if not exists community_flairs (
  id uuid primary key default gen_random_uuid(),
  community_id uuid not null references communities on delete cascade,
  name text not null check (char_length(trim(name)) between 1 and 24),
  position int not null default 0,
  unique (id, community_id)
);
create index if not exists community_flairs_community on community_flairs (community_id, position);
select shared_rows('community_flairs', _insert => '{id, community_id, name, position}', _delete => true);
create policy "everybody sees the tags" on community_flairs for select to authenticated using (true);
create policy "moderators add tags" on community_flairs for insert to authenticated
  with check (community_id in (select private.my_moderated()));
create policy "moderators remove tags" on community_flairs for delete to authenticated
  using (community_id in (select private.my_moderated()) and not (select private.in_pause()));

create or replace function limit_flairs() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform refuse_restricted();
  perform private.take_turns('flairs', new.community_id);
  if (select count(*) from community_flairs where community_id = new.community_id and id <> new.id) >= 12 then
    raise exception 'community:flair_limit' using errcode = '23514';
  end if;
  return new;
end $$;
create or replace trigger limit_flairs before insert on community_flairs for each row execute function limit_flairs();

create table if not exists community_keywords (
  community_id uuid not null references communities on delete cascade,
  word text not null check (word = lower(trim(word)) and char_length(word) between 2 and 60),
  primary key (community_id, word)
);
select shared_rows('community_keywords');
create policy "moderators see the held words" on community_keywords for select to authenticated
  using (community_id in (select private.my_moderated()));

-- The one who writes the note of peer support is asked before reading: once, for all such communities.
create table if not exists community_prefs (
  user_id uuid primary key default auth.uid() references accounts on delete cascade,
  support_ok boolean not null default false,
  age_confirmed_at timestamptz,
  show_noted boolean not null default false,
  hidden_feelings text[] not null default '{}' check (cardinality(hidden_feelings) <= 20),
  updated_at timestamptz not null default now()
);
select own_rows('community_prefs');
select keep_updated_at('community_prefs');

/* Communities whose posts the caller may read: topics, and peer support after its note. */
create or replace function private.is_readable(_community uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select auth.uid() is not null and exists (
    select from communities c where c.id = _community and (
      c.kind = 'topic' or exists (
        select from community_members m
        where (m.community_id, m.user_id) = (c.id, auth.uid()) and m.role <> 'member' and m.banned_at is null
      )
      or exists (select from community_prefs where user_id = auth.uid() and support_ok and age_confirmed_at is not null)
    )
  )
$$;

-- Posts and replies -------------------------------------------------------------------------------------------------

-- Posts and replies that staff took from everybody for a child's sake, those who look after the community too. Their authors
-- aren't told: for them all stands as before, so that no column of theirs says it.
create table if not exists hidden_community_words (id uuid primary key, hidden_at timestamptz not null default now());
alter table hidden_community_words enable row level security;
create or replace function private.hidden_words() returns setof uuid
language sql stable security definer set search_path = public as $$ select id from hidden_community_words $$;
grant execute on function private.hidden_words to authenticated;

select amend('community_posts', 'hidden without a word', $$
  insert into hidden_community_words (id)
  select id from community_posts where status = 'removed' and hold_reason = 'staff' and removed_reason is null;
  update community_posts set status = 'visible', hold_reason = null where id in (select id from hidden_community_words)
$$);
select amend('community_replies', 'hidden without a word', $$
  insert into hidden_community_words (id)
  select id from community_replies where status = 'removed' and hold_reason = 'staff' and removed_reason is null;
  update community_replies set status = 'visible', hold_reason = null where id in (select id from hidden_community_words)
$$);
select amend('community_replies', 'when others were told', $$
  alter table community_replies add told_at timestamptz not null default now();
  update community_replies set told_at = created_at;
  update community_replies r set told_at = reviewed_at
  where reviewed_at > created_at and not exists (select from notifications n where n.target_id = post_id::text and n.created_at = r.created_at)
$$);
create table if not exists community_posts (
  id uuid primary key default gen_random_uuid(),
  community_id uuid not null references communities on delete cascade,
  -- Empty once its author has left: what others answered stays, without words.
  author_id uuid default auth.uid() references accounts on delete set null,
  title text not null check (char_length(title) <= 140),
  body text not null default '' check (char_length(body) <= 10000),
  flair_id uuid,
  feeling text check (char_length(feeling) <= 20),
  content_note text check (char_length(content_note) between 1 and 60),
  is_anonymous boolean not null default false,
  status text not null default 'visible' check (status in ('visible', 'held', 'removed')),
  hold_reason text,
  crisis_signal boolean not null default false,
  removed_reason text,
  pinned_at timestamptz,
  locked_at timestamptz,
  edited_at timestamptz,
  deleted_at timestamptz,
  last_activity_at timestamptz not null default now(),
  first_reply_at timestamptz,
  reviewed_at timestamptz,
  created_at timestamptz not null default now(),
  unique (id, community_id),
  foreign key (flair_id, community_id) references community_flairs (id, community_id) on delete set null (flair_id)
);
create index if not exists community_posts_newest on community_posts (community_id, created_at desc);
create index if not exists community_posts_active on community_posts (community_id, last_activity_at desc);
create index if not exists community_posts_author on community_posts (author_id, created_at desc);
create index if not exists community_posts_flair on community_posts (flair_id, community_id);
create index if not exists community_posts_waiting on community_posts (created_at) where reviewed_at is null and (status = 'held' or crisis_signal);

create table if not exists community_replies (
  id uuid primary key default gen_random_uuid(),
  post_id uuid not null,
  community_id uuid not null references communities on delete cascade,
  parent_id uuid references community_replies on delete set null,
  author_id uuid default auth.uid() references accounts on delete set null,
  body text not null check (char_length(body) <= 5000),
  is_anonymous boolean not null default false,
  status text not null default 'visible' check (status in ('visible', 'held', 'removed')),
  hold_reason text,
  crisis_signal boolean not null default false,
  removed_reason text,
  edited_at timestamptz,
  deleted_at timestamptz,
  reviewed_at timestamptz,
  -- What was held is told of when it is let through.
  told_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  foreign key (post_id, community_id) references community_posts (id, community_id) on delete cascade
);
create index if not exists community_replies_post on community_replies (post_id, created_at);
create index if not exists community_replies_told on community_replies (post_id, told_at);
create index if not exists community_replies_place on community_replies (post_id, community_id);
create index if not exists community_replies_community on community_replies (community_id);
create index if not exists community_replies_author on community_replies (author_id, created_at desc);
create index if not exists community_replies_parent on community_replies (parent_id);
create index if not exists community_replies_waiting on community_replies (created_at) where reviewed_at is null and (status = 'held' or crisis_signal);
drop index if exists community_replies_reviewed;

select shared_rows('community_posts',
  _insert => '{id, community_id, author_id, title, body, flair_id, feeling, content_note, is_anonymous}', _update => '{deleted_at}');
select shared_rows('community_replies',
  _insert => '{id, post_id, community_id, parent_id, author_id, body, is_anonymous}', _update => '{deleted_at}');
create policy "own posts" on community_posts to authenticated
  using (author_id = (select auth.uid())) with check (author_id = (select auth.uid()));
create policy "moderators read their community's posts" on community_posts for select to authenticated
  using (community_id in (select private.my_moderated()) and id not in (select private.hidden_words()));
create policy "own replies" on community_replies to authenticated
  using (author_id = (select auth.uid())) with check (author_id = (select auth.uid()));
create policy "moderators read their community's replies" on community_replies for select to authenticated
  using (community_id in (select private.my_moderated()) and id not in (select private.hidden_words()));

/* Refuses who may not write in a community just now, and answers it. */
create or replace function private.need_voice(_community uuid, _user uuid) returns communities
language plpgsql security definer set search_path = public as $$
declare
  _c communities;
  _m community_members;
begin
  perform refuse_restricted(_user);
  perform refuse_without_terms(_user);
  perform refuse_when_off('feature.communities.enabled');
  select * into _c from communities where id = _community;
  select * into _m from community_members where (community_id, user_id) = (_community, _user);
  if _m.user_id is null then raise exception 'community:not_member'; end if;
  if _m.banned_at is not null then raise exception 'community:banned'; end if;
  if _m.timeout_until > now() then
    raise exception 'community:timeout:%', to_char(_m.timeout_until at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS"Z"');
  end if;
  if _c.archived_at is not null then raise exception 'community:archived'; end if;
  return _c;
end $$;

/* What a text brings about: whether it waits, why, and whether somebody may need help. */
create or replace function private.weigh_words(_community uuid, _text text, out hold_reason text, out crisis boolean)
language plpgsql stable security definer set search_path = public as $$
declare
  _lists text[] := private.words_in(_text);
  _said text := regexp_replace(replace(lower(_text), '’', ''''), '\s+', ' ', 'g');
begin
  crisis := 'crisis_signal' = any (_lists);
  hold_reason := case
    when 'harm_detail' = any (_lists) then 'harm_detail'
    when _lists && '{slur,spam}' then 'keyword'
    when exists (
      select from (select replace(word, '’', '''') as word from community_keywords where community_id = _community) k
      where position(k.word in _said) > 0
        and _said ~ ('(^|[^[:alnum:]])' || regexp_replace(k.word, '([^[:alnum:] ])', '\\\1', 'g') || '($|[^[:alnum:]])')
    ) then 'keyword'
  end;
end $$;

create or replace function check_post() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _c communities;
  _last timestamptz;
  _weighed record;
begin
  -- An id that is there already is the same post again, and the key says so.
  if exists (select from community_posts where id = new.id) then return new; end if;
  _c := private.need_voice(new.community_id, new.author_id);
  perform private.take_turns('posting', new.author_id);
  new.title := trim(new.title);
  new.body := trim(new.body);
  if char_length(new.title) < 3 then raise exception 'community:title'; end if;
  if _c.slow_mode_s > 0 and new.community_id not in (select private.my_moderated()) then
    select max(created_at) into _last from community_posts where community_id = _c.id and author_id = new.author_id;
    if _last > now() - make_interval(secs => _c.slow_mode_s) then
      raise exception 'community:slow_mode:%', ceil(extract(epoch from _last - now()) + _c.slow_mode_s)::int;
    end if;
  end if;
  if _c.kind = 'support' and new.feeling is null then raise exception 'community:feeling_required'; end if;
  if _c.require_flair and new.flair_id is null and exists (select from community_flairs where community_id = _c.id) then
    raise exception 'community:flair_required';
  end if;
  _weighed := private.weigh_words(_c.id, concat_ws(' ', new.title, new.body, new.content_note));
  new.crisis_signal := _weighed.crisis;
  new.hold_reason := coalesce(_weighed.hold_reason, case
    when _c.hold_first_post and new.community_id not in (select private.my_moderated()) and not exists (
      select from community_posts where community_id = _c.id and author_id = new.author_id and status = 'visible'
    ) then 'first_post'
    when private.raid_mode() and exists (select from accounts where id = new.author_id and created_at > now() - interval '7 days') then 'held'
  end);
  new.status := case when new.hold_reason is null then 'visible' else 'held' end;
  return new;
end $$;
create or replace trigger check_post before insert on community_posts for each row execute function check_post();
select limit_a_day('community_posts', 50);
select in_own_name('community_posts', 'author_id'), in_own_name('community_replies', 'author_id');

create or replace function check_reply() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _post community_posts;
  _weighed record;
begin
  if exists (select from community_replies where id = new.id) then return new; end if;
  select * into _post from community_posts where id = new.post_id;
  -- Whom its author blocked doesn't see the post, and can't answer it "as a member" either. While it waits for a check, its
  -- author may add to it.
  if not found or _post.status = 'removed' or not private.reads_post(_post) or not private.is_readable(_post.community_id) then
    raise exception 'community:post_gone';
  end if;
  new.community_id := _post.community_id;
  perform private.need_voice(new.community_id, new.author_id);
  if _post.locked_at is not null then raise exception 'community:locked'; end if;
  new.body := trim(new.body);
  if new.body = '' then raise exception 'community:empty'; end if;
  if not exists (select from community_replies where id = new.parent_id and post_id = new.post_id) then new.parent_id := null; end if;
  _weighed := private.weigh_words(new.community_id, new.body);
  new.crisis_signal := _weighed.crisis;
  new.hold_reason := coalesce(_weighed.hold_reason, case
    when private.raid_mode() and exists (select from accounts where id = new.author_id and created_at > now() - interval '7 days') then 'held'
  end);
  new.status := case when new.hold_reason is null then 'visible' else 'held' end;
  return new;
end $$;
create or replace trigger check_reply before insert on community_replies for each row execute function check_reply();
select limit_a_day('community_replies', 300);

/* Deleting takes the words along. What others answered stays in its place without them. */
create or replace trigger empty_deleted before update of deleted_at on community_replies
  for each row execute function empty_deleted();
create or replace function empty_deleted_post() returns trigger language plpgsql as $$
begin
  if old.deleted_at is not null then new.deleted_at := old.deleted_at; end if;
  if new.deleted_at is not null then
    new.deleted_at := coalesce(old.deleted_at, now());
    new.title := '';
    new.body := '';
    new.content_note := null;
    new.pinned_at := null;
  end if;
  return new;
end $$;
create or replace trigger empty_deleted before update of deleted_at on community_posts
  for each row execute function empty_deleted_post();

/* When a member leaves Wendlow: what nobody answered goes, and the rest stays as a place in the talk. */
create or replace function leave_communities() returns trigger language plpgsql security definer set search_path = public as $$
begin
  -- An heir may be leaving just now, with what they follow here: whoever comes second waits before they hold any of it.
  perform private.take_turns('community', community_id) from (
    select community_id from community_members where user_id = old.id and role = 'owner' order by community_id
  ) theirs;
  delete from community_replies r where author_id = old.id
    and not exists (select from community_replies a where a.parent_id = r.id and a.author_id is distinct from old.id);
  delete from community_posts p where author_id = old.id
    and not exists (select from community_replies a where a.post_id = p.id and a.author_id is distinct from old.id);
  update community_replies set body = '' where author_id = old.id;
  update community_posts set title = '', body = '', content_note = null where author_id = old.id;
  -- A community without an owner goes to whoever has looked after it, or been there, longest.
  update community_members heir set role = 'owner'
  from (
    select distinct on (m.community_id) m.community_id, m.user_id from community_members m
    where m.community_id in (select community_id from community_members where user_id = old.id and role = 'owner')
      and m.user_id <> old.id and m.banned_at is null and m.role = 'moderator'
      and not exists (select from community_members o where o.community_id = m.community_id and o.role = 'owner' and o.user_id <> old.id)
    order by m.community_id, m.rules_accepted_at
  ) next
  where (heir.community_id, heir.user_id) = (next.community_id, next.user_id);
  return old;
end $$;
create or replace trigger leave_communities before delete on accounts for each row execute function leave_communities();

-- Following, news and reactions -------------------------------------------------------------------------------------

create table if not exists community_follows (
  post_id uuid not null references community_posts on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  last_read_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  primary key (post_id, user_id)
);
create index if not exists community_follows_user on community_follows (user_id);
select own_rows('community_follows'), in_own_name('community_follows');

/* Tells of a post or reply once others can see it. `_hide_actor` also keeps its writer's blocks from telling who they are. */
create or replace function private.tell_of_post(_post community_posts) returns void
language plpgsql security definer set search_path = public as $$
begin
  perform notify(m.user_id, _post.author_id, 'community_post', 'community_post', _post.id::text,
    case when _post.is_anonymous then 'A member posted in ' else 'posted in ' end || c.name || ': ' || left(_post.title, 100),
    jsonb_build_object('url', '/community/post/' || _post.id), _post.is_anonymous)
  from community_members m join communities c on c.id = m.community_id
  where m.community_id = _post.community_id and m.banned_at is null and (m.muted_until is null or m.muted_until <= now())
    and (m.notify_level = 'all' or (m.helper and c.kind = 'support' and m.notify_level <> 'off'
      -- Whoever offers to help hears of one post a day, besides those of places of which they hear everything.
      and not exists (select from notifications n join community_posts p on p.id = private.id_in(n.target_id)
        join community_members its on its.community_id = p.community_id and its.user_id = m.user_id
          and its.helper and its.notify_level <> 'all'
        where n.user_id = m.user_id and n.type = 'community_post' and n.created_at > now() - interval '1 day'
          and p.status = 'visible' and p.id not in (select private.hidden_words())
          and (p.is_anonymous or not blocked_between(p.author_id, m.user_id)))))
  order by m.rules_accepted_at limit 1000;
end $$;

/*
 * Whether a reply ends a post's waiting. One's own words are no answer, unless one of the two has no name: a post that still waits
 * would tell whose they are.
 */
create or replace function private.is_answer(_reply community_replies, _post community_posts) returns boolean language sql immutable as $$
  select (_reply.author_id = _post.author_id and _reply.is_anonymous = _post.is_anonymous) is not true
$$;

create or replace function private.tell_of_community_reply(_reply community_replies) returns void
language plpgsql security definer set search_path = public as $$
begin
  if exists (select from hidden_community_words where id in (_reply.id, _reply.post_id)) then return; end if;
  -- Now, and not when it was written: whoever has read the post while it was held finds something new there.
  update community_posts set last_activity_at = now(),
    first_reply_at = case when private.is_answer(_reply, community_posts)
      then coalesce(first_reply_at, _reply.created_at) else first_reply_at end
  where id = _reply.post_id;
  -- With `offset 0` each is asked about once: that clears away, and a join would ask again after the notice has come.
  perform notify(user_id, _reply.author_id, 'community_reply', 'community_post', _reply.post_id::text,
    case when _reply.is_anonymous then 'A member replied to ' else 'replied to ' end
      || coalesce('“' || nullif(title, '') || '”', 'a post that you follow'),
    jsonb_build_object('url', '/community/post/' || _reply.post_id), _reply.is_anonymous)
  from (
    select f.user_id, left(p.title, 100) as title from community_follows f
    join community_posts p on p.id = f.post_id
    -- One may follow a post without having joined.
    left join community_members m on (m.community_id, m.user_id) = (p.community_id, f.user_id)
    where f.post_id = _reply.post_id and m.banned_at is null and m.notify_level is distinct from 'off' and (m.muted_until is null or m.muted_until <= now())
    offset 0
  ) followers
  where not private.has_unread(user_id, 'community_reply', _reply.post_id, _reply.id)
  limit 1000;
end $$;

create or replace function after_community_words() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if tg_table_name = 'community_posts' then
    insert into community_follows (post_id, user_id) values (new.id, new.author_id) on conflict do nothing;
    if new.crisis_signal then perform private.tell_staff('community_post', new.id::text, 'Crisis words in a community post'); end if;
    if new.status = 'visible' then perform private.tell_of_post(new); end if;
  else
    insert into community_follows (post_id, user_id) values (new.post_id, new.author_id)
    on conflict (post_id, user_id) do update set last_read_at = now();
    if new.crisis_signal then perform private.tell_staff('community_reply', new.id::text, 'Crisis words in a community reply'); end if;
    if new.status = 'visible' then perform private.tell_of_community_reply(new); end if;
  end if;
  return null;
end $$;
create or replace trigger after_community_words after insert on community_posts for each row execute function after_community_words();
create or replace trigger after_community_words after insert on community_replies for each row execute function after_community_words();

/* A post whose replies were deleted or taken down waits again. Somebody's thousand go at once, with their account. */
create or replace function recount_replies() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _posts uuid[];
begin
  if tg_op = 'DELETE' then _posts := array(select distinct post_id from gone);
  else
    -- No join: its plan, made for one reply and kept, would hold each of ten thousand against all others.
    _posts := array(
      select distinct post_id from (
        select id, post_id, deleted_at is null, status from standing except select id, post_id, deleted_at is null, status from gone
      ) changed
    );
  end if;
  -- Whoever answers at this moment is counted.
  perform from community_posts where id = any (_posts) order by id for no key update;
  update community_posts p set (first_reply_at, last_activity_at) = (
    select min(r.created_at) filter (where private.is_answer(r, p)), greatest(p.created_at, max(r.told_at))
    from community_replies r where r.post_id = p.id and r.deleted_at is null and r.status = 'visible'
  ) where id = any (_posts);
  return null;
end $$;
create or replace trigger recount_deleted after delete on community_replies referencing old table as gone
  for each statement execute function recount_replies();
create or replace trigger recount_replies after update on community_replies referencing old table as gone new table as standing
  for each statement execute function recount_replies();

/* What was held is told of once somebody has let it through: staff, or who looks after the community. */
create or replace function after_letting_through() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if tg_table_name = 'community_posts' then
    perform private.tell_of_post(new);
  else
    update community_replies set told_at = now() where id = new.id;
    perform private.tell_of_community_reply(new);
  end if;
  return null;
end $$;
create or replace trigger after_letting_through after update on community_posts
  for each row when (old.status = 'held' and new.status = 'visible') execute function after_letting_through();
create or replace trigger after_letting_through after update on community_replies
  for each row when (old.status = 'held' and new.status = 'visible') execute function after_letting_through();

/* Notices quote a post's title, which goes with the post. Where only its writer has left, unread answers of others are still news. */
create or replace function forget_post_notices() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _goes_on boolean := tg_op = 'UPDATE' and new.deleted_at is null;
begin
  delete from notifications
  where target_id = old.id::text and (type = 'community_post' or type = 'community_reply' and (is_read or not _goes_on));
  update notifications set summary = replace(summary, '“' || left(old.title, 100) || '”', 'a post that you follow')
  where target_id = old.id::text and type = 'community_reply';
  return null;
end $$;
create or replace trigger forget_notices after delete on community_posts for each row execute function forget_post_notices();
create or replace trigger forget_taken_back after update on community_posts
  for each row when (new.title = '' and old.title <> '') execute function forget_post_notices();

-- What stands again was taken down by mistake, and its writer reads of that no longer.
create or replace trigger forget_removal after update on community_posts
  for each row when (old.status = 'removed' and new.status = 'visible') execute function forget_notices_about('community_removed');
create or replace trigger forget_removal after update on community_replies
  for each row when (old.status = 'removed' and new.status = 'visible') execute function forget_notices_about('community_removed');

/* What somebody reported is hidden from them, and so is what is new there. */
create or replace function leave_reported_post() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _post uuid := private.id_in(new.target_id);
begin
  delete from community_follows where (post_id, user_id) = (_post, new.reporter_id);
  perform private.forget_notices(_post, '{community_post,community_reply}', new.reporter_id);
  return null;
end $$;
create or replace trigger leave_reported_post after insert on reports
  for each row when (new.target_type = 'community_post') execute function leave_reported_post();

/* Whether the caller reads a post: their own, those of their communities as a moderator, and else what stands and whose
 * community is open to them. One without a name also shows across a block, or its absence would tell who wrote it. */
create or replace function private.reads_post(_p community_posts) returns boolean
language sql stable security definer set search_path = public as $$
  select _p.deleted_at is null and (
    _p.author_id = auth.uid() or _p.id not in (select private.hidden_words()) and (
      _p.community_id in (select private.my_moderated())
      or (_p.status = 'visible' and (_p.is_anonymous or _p.author_id is null or _p.author_id not in (select private.out_of_reach()))
        and private.is_readable(_p.community_id))
    )
  )
$$;
/* The same for many posts: what the caller is in a community is asked once there, and not for each post. */
create or replace function private.readable_posts(_ids uuid[]) returns setof uuid
language sql stable security definer set search_path = public as $$
  with posts as materialized (
    select id, community_id, author_id, is_anonymous, status from community_posts where id = any (_ids) and deleted_at is null
  ), places as materialized (
    select id, id in (select private.my_moderated()) as moderates, private.is_readable(id) as reads
    from communities where id in (select community_id from posts)
  )
  select p.id from posts p join places c on c.id = community_id
  where author_id = (select auth.uid()) or p.id not in (select private.hidden_words()) and (moderates or (status = 'visible' and reads
    and (is_anonymous or author_id is null or author_id not in (select private.out_of_reach()))))
$$;
create or replace function private.reads_reply(_r community_replies) returns boolean
language sql stable security definer set search_path = public as $$
  select _r.deleted_at is null and (
    _r.author_id = auth.uid() or _r.id not in (select private.hidden_words()) and (
      _r.community_id in (select private.my_moderated())
      or (_r.status = 'visible' and (_r.is_anonymous or _r.author_id is null or _r.author_id not in (select private.out_of_reach())))
    )
  )
$$;

create table if not exists community_reactions (
  target_type text not null check (target_type in ('post', 'reply')),
  target_id uuid not null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  kind text not null check (kind in ('hear', 'care', 'same', 'thanks')),
  created_at timestamptz not null default now(),
  primary key (target_type, target_id, user_id, kind)
);
create index if not exists community_reactions_user on community_reactions (user_id);

/* The author of an item that the caller reads; null for theirs and for any other. */
create or replace function private.may_react(_type text, _id uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select case _type
    when 'post' then exists (
      select from community_posts p where p.id = _id and p.status = 'visible' and private.reads_post(p) and p.author_id is distinct from auth.uid())
    else exists (
      select from community_replies r join community_posts p on p.id = r.post_id
      where r.id = _id and r.status = 'visible' and private.reads_post(p) and private.reads_reply(r) and r.author_id is distinct from auth.uid())
  end
$$;
grant execute on function private.may_react to authenticated;
create or replace function private.is_my_item(_type text, _id uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select case _type
    when 'post' then exists (select from community_posts where id = _id and author_id = auth.uid())
    else exists (select from community_replies where id = _id and author_id = auth.uid())
  end
$$;
grant execute on function private.is_my_item to authenticated;
select shared_rows('community_reactions', _insert => '{target_type, target_id, user_id, kind}', _delete => true);
create policy "own reactions" on community_reactions for select to authenticated using (user_id = (select auth.uid()));
create policy "reactions to what one wrote" on community_reactions for select to authenticated
  using (private.is_my_item(target_type, target_id) and user_id not in (select private.out_of_reach()));
create policy "reacting to others" on community_reactions for insert to authenticated
  with check (user_id = (select auth.uid()) and private.may_react(target_type, target_id));
create policy "taking back a reaction" on community_reactions for delete to authenticated using (user_id = (select auth.uid()));
select refuse_restricted_in('community_reactions', null, 'user_id');
select limit_a_day('community_reactions', 300, 'reactions');

/* Whoever is banned reads on, reports, and takes back what they did. They react to nothing new there, and follow nothing new. */
create or replace function refuse_banned() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _row jsonb := to_jsonb(new);
  _item uuid := coalesce(_row ->> 'target_id', _row ->> 'post_id');
begin
  if exists (
    select from community_members m where m.user_id = new.user_id and m.banned_at is not null and m.community_id = (
      select community_id from community_posts where id = _item and _row ->> 'target_type' is distinct from 'reply'
      union all select community_id from community_replies where id = _item and _row ->> 'target_type' = 'reply'
    )
  ) then
    raise exception 'community:banned';
  end if;
  return new;
end $$;
create or replace trigger refuse_banned before insert on community_reactions for each row execute function refuse_banned();
create or replace trigger refuse_banned before insert on community_follows for each row execute function refuse_banned();

/* Reactions go with what they were for. */
create or replace function drop_community_reactions() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from community_reactions where target_type = tg_argv[0] and target_id = old.id;
  delete from hidden_community_words where id = old.id;
  return null;
end $$;
create or replace trigger drop_reactions after delete on community_posts for each row execute function drop_community_reactions('post');
create or replace trigger drop_reactions after delete on community_replies for each row execute function drop_community_reactions('reply');

-- Reading -----------------------------------------------------------------------------------------------------------

/* Somebody's public face beside what they wrote; null for others' items "as a member", and for who has left. */
create or replace function private.face_of(_user uuid, _is_nameless boolean) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('id', id, 'username', username, 'display_name', display_name, 'avatar_url', avatar_url,
    'avatar_mark', avatar_mark)
  from accounts where id = _user and (not _is_nameless or id = auth.uid())
$$;

/* A post or reply as the caller may see it: who hides their name hides it from all but the moderators. */
create or replace function private.written_view(_row jsonb, _author uuid, _community uuid, _is_nameless boolean)
returns jsonb language sql stable security definer set search_path = public as $$
  select _row - '{author_id,reviewed_at,told_at,edited_at}'::text[] || jsonb_build_object(
    'author', private.face_of(_author, _is_nameless and not moderates),
    'mine', is_mine,
    'has_left', _author is null
  ) || case when is_mine or moderates then '{}'
    else '{"hold_reason": null, "crisis_signal": false, "removed_reason": null}'::jsonb end
  from (select _community in (select private.my_moderated()) as moderates,
    coalesce(_author = auth.uid(), false) as is_mine) me
$$;
create or replace function private.post_view(_p community_posts) returns jsonb
language sql stable security definer set search_path = public as $$
  select private.written_view(to_jsonb(_p), _p.author_id, _p.community_id, _p.is_anonymous)
$$;
create or replace function private.reply_view(_r community_replies) returns jsonb
language sql stable security definer set search_path = public as $$
  select private.written_view(to_jsonb(_r), _r.author_id, _r.community_id, _r.is_anonymous)
$$;

/*
 * A community's posts of a stretch of time, by what is asked for: new, active, unanswered, needs or pinned. The rule of
 * `private.reads_post` is written out, so that who the caller is there is asked once and not for each post.
 */
create or replace function community_posts_for(
  _cid uuid, _sort text, _since timestamptz default null, _until timestamptz default null, _limit int default 50
) returns setof jsonb language sql stable security definer set search_path = public as $$
  with me as materialized (
    select auth.uid() as id, _cid in (select private.my_moderated()) as moderates, private.is_readable(_cid) as reads
  ), found as materialized (
    select p from community_posts p, me
    where p.community_id = _cid and p.deleted_at is null
      and case _sort
        when 'pinned' then p.pinned_at is not null and p.status = 'visible'
        when 'new' then p.created_at >= coalesce(_since, '-infinity') and p.created_at < coalesce(_until, 'infinity')
        when 'active' then p.last_activity_at >= coalesce(_since, '-infinity') and p.last_activity_at < coalesce(_until, 'infinity')
        when 'unanswered' then p.first_reply_at is null and p.status = 'visible'
          and p.created_at >= coalesce(_since, '-infinity') and p.created_at < coalesce(_until, 'infinity')
        else p.first_reply_at is null and p.status = 'visible'
          and p.created_at between now() - interval '48 hours' and now() - interval '2 hours'
      end
      and (p.author_id = me.id or p.id not in (select private.hidden_words()) and (me.moderates or (p.status = 'visible' and me.reads
        and (p.is_anonymous or p.author_id is null or p.author_id not in (select private.out_of_reach())))))
    order by case when _sort = 'pinned' then p.pinned_at end desc, case when _sort = 'active' then p.last_activity_at end desc,
      case when _sort = 'new' then p.created_at end desc, p.created_at
    limit least(greatest(_limit, 1), 100)
  )
  select private.post_view(p) from found
$$;
grant execute on function community_posts_for to authenticated;

create or replace function community_posts_by_id(_ids uuid[]) returns setof jsonb
language sql stable security definer set search_path = public as $$
  select private.post_view(p) from community_posts p where p.id = any (_ids[1:100]) and private.reads_post(p)
$$;
grant execute on function community_posts_by_id to authenticated;

/* The newest, in the order in which they were written: what somebody has just answered is always among them. */
create or replace function community_replies_for(_post uuid) returns setof jsonb
language sql stable security definer set search_path = public as $$
  with post as materialized (
    select p.id, p.community_id in (select private.my_moderated()) as moderates from community_posts p
    where p.id = _post and private.reads_post(p)
  ), newest as materialized (
    select r from community_replies r, post
    where r.post_id = post.id and r.deleted_at is null and (
      r.author_id = auth.uid() or r.id not in (select private.hidden_words()) and (
        post.moderates
        or (r.status = 'visible' and (r.is_anonymous or r.author_id is null or r.author_id not in (select private.out_of_reach())))
      )
    )
    order by r.created_at desc limit 500
  )
  select private.reply_view(r) from newest order by (r).created_at
$$;
grant execute on function community_replies_for to authenticated;

create or replace function community_people(_ids uuid[])
returns table (id uuid, display_name text, username text, avatar_url text, avatar_mark text)
language sql stable security definer set search_path = public as $$
  select id, display_name, username, avatar_url, avatar_mark from accounts
  where id = any (_ids[1:300]) and auth.uid() is not null and id not in (select private.out_of_reach())
$$;
grant execute on function community_people to authenticated;

/*
 * For the caller's communities, whether something is new in them or in a post that they follow. As in `community_posts_for`
 * the rule is written out: behind somebody who is blocked and writes a lot all their posts have to be looked through.
 */
create or replace function community_unread() returns table (community_id uuid, has_unread boolean, followed_unread boolean)
language sql stable security definer set search_path = public as $$
  with mine as materialized (
    select m.*, m.community_id in (select private.my_moderated()) as moderates, private.is_readable(m.community_id) as reads
    from community_members m where m.user_id = auth.uid() and m.banned_at is null
  ), followed as materialized (
    select community_id from community_posts where id in (select private.readable_posts(array(
      select p.id from community_follows f join community_posts p on p.id = f.post_id
      where f.user_id = auth.uid() and p.last_activity_at > f.last_read_at
    )))
  )
  select m.community_id,
    exists (select from community_posts p where p.community_id = m.community_id and p.created_at > m.last_read_at
      and p.author_id is distinct from m.user_id and p.deleted_at is null and p.id not in (select private.hidden_words())
      and (m.moderates or (p.status = 'visible' and m.reads
        and (p.is_anonymous or p.author_id is null or p.author_id not in (select private.out_of_reach()))))),
    m.community_id in (select community_id from followed)
  from mine m
$$;
grant execute on function community_unread to authenticated;

create or replace function community_active_since(_since timestamptz) returns table (community_id uuid)
language sql stable security definer set search_path = public as $$
  select id from communities c where auth.uid() is not null
    and exists (select from community_posts p
      where p.community_id = c.id and p.status = 'visible' and p.deleted_at is null and p.last_activity_at >= _since)
$$;
grant execute on function community_active_since to authenticated;

/* The shelves of the caller's own library, each once: communities are suggested by them. */
create or replace function my_niches() returns setof text language sql stable as $$
  select distinct niche from library_items where user_id = auth.uid()
$$;
grant execute on function my_niches to authenticated;

-- Membership --------------------------------------------------------------------------------------------------------

create or replace function join_community(_cid uuid) returns void language plpgsql security definer set search_path = public as $$
declare
  _c communities;
begin
  perform refuse_restricted();
  perform refuse_without_terms();
  perform refuse_when_off('feature.communities.enabled');
  perform refuse_in_raid();
  select * into _c from communities where id = _cid;
  if not found then raise exception 'community:post_gone'; end if;
  -- They may be banned in this moment.
  perform private.take_turns('community', _cid);
  if exists (select from community_members where (community_id, user_id) = (_cid, auth.uid()) and banned_at is not null) then
    raise exception 'community:banned';
  end if;
  if _c.archived_at is not null then raise exception 'community:archived'; end if;
  if (select created_at from accounts where id = auth.uid()) > now() - make_interval(days => _c.min_account_days) then
    raise exception 'community:too_new';
  end if;
  if not private.is_readable(_cid) then raise exception 'community:support_opt_in'; end if;
  -- A pause goes on for who left during it and comes back.
  insert into community_members (community_id, user_id, timeout_until)
  values (_cid, auth.uid(), (select max(until) from community_mod_actions
    where (community_id, target_user_id) = (_cid, auth.uid()) and until > now()))
  on conflict do nothing;
end $$;
grant execute on function join_community to authenticated;

create or replace function leave_community(_cid uuid) returns void language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('community', _cid);
  if exists (select from community_members where (community_id, user_id, role) = (_cid, auth.uid(), 'owner'))
    and not exists (select from community_members where (community_id, role) = (_cid, 'owner') and user_id <> auth.uid())
  then
    raise exception 'community:owner_must_hand_over';
  end if;
  -- Who was banned stays banned.
  delete from community_members where (community_id, user_id) = (_cid, auth.uid()) and banned_at is null;
  delete from community_follows f using community_posts p where f.post_id = p.id and p.community_id = _cid and f.user_id = auth.uid();
end $$;
grant execute on function leave_community to authenticated;

/* Of one's own membership: notify_level, muted_until and helper. */
create or replace function update_my_membership(_cid uuid, _patch jsonb) returns void
language plpgsql security definer set search_path = public as $$
begin
  update community_members set
    notify_level = coalesce(_patch ->> 'notify_level', notify_level),
    muted_until = case when _patch ? 'muted_until' then (_patch ->> 'muted_until')::timestamptz else muted_until end,
    helper = coalesce((_patch ->> 'helper')::boolean, helper)
  where (community_id, user_id) = (_cid, auth.uid());
  if not found then raise exception 'community:not_member'; end if;
end $$;
grant execute on function update_my_membership to authenticated;

create or replace function mark_community_read(_cid uuid) returns void language sql security definer set search_path = public as $$
  update community_members set last_read_at = now() where (community_id, user_id) = (_cid, auth.uid())
$$;
grant execute on function mark_community_read to authenticated;

create or replace function mark_post_read(_post uuid) returns void language sql security definer set search_path = public as $$
  update community_follows set last_read_at = now() where (post_id, user_id) = (_post, auth.uid());
  update notifications set is_read = true, read_at = now()
  where user_id = auth.uid() and type = 'community_reply' and target_id = _post::text and not is_read
$$;
grant execute on function mark_post_read to authenticated;

-- Looking after one -------------------------------------------------------------------------------------------------

select amend('community_mod_actions', 'until when somebody is paused', 'alter table community_mod_actions add until timestamptz');
create table if not exists community_mod_actions (
  id uuid primary key default gen_random_uuid(),
  community_id uuid not null references communities on delete cascade,
  action text not null,
  target_type text,
  -- The post or reply. A member stands in the next column alone: this one would outlive their account.
  target_id uuid,
  target_user_id uuid references accounts on delete set null,
  actor_id uuid references accounts on delete set null,
  reason text,
  -- The end of a pause.
  until timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists community_mod_actions_newest on community_mod_actions (community_id, created_at desc);
create index if not exists community_mod_actions_target on community_mod_actions (target_user_id);
create index if not exists community_mod_actions_actor on community_mod_actions (actor_id);
select shared_rows('community_mod_actions');
create policy "moderators read the log" on community_mod_actions for select to authenticated
  using (community_id in (select private.my_moderated()));

create or replace function private.need_moderator(_cid uuid) returns void language plpgsql security definer set search_path = public as $$
begin
  perform refuse_restricted();
  if _cid not in (select private.my_moderated()) then raise exception 'community:not_allowed' using errcode = '42501'; end if;
end $$;

create or replace function private.community_rank(_cid uuid, _user uuid) returns int
language sql stable security definer set search_path = public as $$
  select coalesce((select array_position('{member,moderator,owner}', role) from community_members
    where (community_id, user_id) = (_cid, _user)), 0)
$$;

/* One step of a moderator, written into the log. Nobody acts on an equal or higher role. */
create or replace function community_mod_action(
  _cid uuid, _action text, _target_type text, _target_id uuid, _reason text default null, _hours int default null
) returns void language plpgsql security definer set search_path = public as $$
declare
  _post community_posts;
  _reply community_replies;
  _who uuid;
begin
  perform private.need_moderator(_cid);
  _reason := nullif(left(trim(_reason), 500), '');
  if _action in ('remove', 'timeout', 'ban') and _reason is null then raise exception 'community:reason_required'; end if;
  if _target_type = 'post' then
    select * into _post from community_posts where (id, community_id) = (_target_id, _cid) and private.reads_post(community_posts) for update;
    _who := _post.author_id;
  elsif _target_type = 'reply' then
    select * into _reply from community_replies where (id, community_id) = (_target_id, _cid) and private.reads_reply(community_replies) for update;
    _who := _reply.author_id;
  elsif _target_type = 'member' then
    perform private.take_turns('community', _cid);
    -- Only who has been here: a reason is a text to whoever gets it.
    select _target_id into _who where exists (select from community_members where (community_id, user_id) = (_cid, _target_id))
      or exists (select from community_posts where (community_id, author_id) = (_cid, _target_id))
      or exists (select from community_replies where (community_id, author_id) = (_cid, _target_id));
  end if;
  if _who is null and (_target_type = 'member' or coalesce(_post.id, _reply.id) is null) then raise exception 'community:post_gone'; end if;
  if _action in ('approve', 'restore') and 'staff' in (_post.hold_reason, _reply.hold_reason) then raise exception 'community:by_staff'; end if;
  if _action in ('remove', 'timeout', 'ban', 'warn') and _who is not null
    and private.community_rank(_cid, _who) >= private.community_rank(_cid, auth.uid())
  then
    raise exception 'community:higher_role' using errcode = '42501';
  end if;

  if _action in ('timeout', 'ban', 'unban', 'warn') and _target_type = 'member' then
    if _action = 'timeout' and coalesce(_hours, 0) not between 1 and 720 then raise exception 'community:not_allowed'; end if;
    -- Sent again, because the answer got lost, it is the same one, and they are told once.
    if _action <> 'warn' and exists (
      select from (
        select * from community_mod_actions where (community_id, target_type, target_user_id) = (_cid, 'member', _who)
        order by created_at desc limit 1
      ) last
      where (action, actor_id) = (_action, auth.uid()) and created_at > now() - interval '1 minute' and reason is not distinct from _reason
        and until is not distinct from case when _action = 'timeout' then created_at + make_interval(hours => _hours) end
    ) then
      return;
    end if;
    if _action = 'warn' then
      perform private.count_today('community_warnings', 3, _who);
    else
      update community_members set
        timeout_until = case when _action = 'timeout' then now() + make_interval(hours => _hours) else timeout_until end,
        banned_at = case _action when 'ban' then now() when 'unban' then null else banned_at end
      where (community_id, user_id) = (_cid, _who);
      if not found and _action = 'ban' then
        insert into community_members (community_id, user_id, banned_at) values (_cid, _who, now());
      end if;
    end if;
    perform notify(_who, null, 'community_removed', 'community', _cid::text,
      rtrim(case _action when 'timeout' then 'Posting in ' || c.name || ' is paused for you. The reason: ' when 'ban' then 'You can no longer post in ' || c.name || '. The reason: '
        when 'unban' then 'You can post in ' || c.name || ' again. ' else 'A note from those who look after ' || c.name || ': ' end || coalesce(_reason, '')),
      jsonb_build_object('url', '/community/' || c.slug))
    -- Whoever bans and lets in again without end is heard of a few times.
    from communities c where c.id = _cid
      and case when _action = 'warn' then true else private.is_within_today('community decisions', 5, _who) end;
  elsif _action in ('approve', 'restore') and _target_type = 'post' then
    update community_posts set status = 'visible', hold_reason = null, removed_reason = null, reviewed_at = now() where id = _target_id;
  elsif _action in ('approve', 'restore') and _target_type = 'reply' then
    update community_replies set status = 'visible', hold_reason = null, removed_reason = null, reviewed_at = now() where id = _target_id;
  elsif _action = 'remove' and _target_type in ('post', 'reply') then
    update community_posts set status = 'removed', removed_reason = _reason, reviewed_at = now(), pinned_at = null
    where id = _target_id and _target_type = 'post';
    update community_replies set status = 'removed', removed_reason = _reason, reviewed_at = now()
    where id = _target_id and _target_type = 'reply';
    -- Taken down and put back again and again, it is told once until that is read.
    delete from notifications where user_id = _who and type = 'community_removed' and target_id = _target_id::text and not is_read;
    perform notify(_who, null, 'community_removed', 'community_' || _target_type, _target_id::text,
      'Something you wrote in ' || c.name || ' was taken down. The reason: ' || _reason,
      jsonb_build_object('url', '/community/post/' || coalesce(_post.id, _reply.post_id)))
    from communities c where c.id = _cid;
  elsif _action in ('lock', 'unlock') and _target_type = 'post' then
    update community_posts set locked_at = case _action when 'lock' then now() end where id = _target_id;
  elsif _action in ('pin', 'unpin') and _target_type = 'post' then
    perform private.take_turns('pins', _cid);
    if _action = 'pin' and (
      select count(*) from community_posts
      where community_id = _cid and pinned_at is not null and id <> _target_id and private.reads_post(community_posts)
    ) >= 3 then
      raise exception 'community:pin_limit';
    end if;
    update community_posts set pinned_at = case _action when 'pin' then now() end where id = _target_id;
  else
    raise exception 'community:not_allowed';
  end if;
  insert into community_mod_actions (community_id, action, target_type, target_id, target_user_id, actor_id, until, reason)
  values (_cid, _action, _target_type, case when _target_type <> 'member' then _target_id end,
    -- Who wrote "as a member" stands beside the post for moderators, and nowhere else.
    case when not coalesce(_post.is_anonymous, _reply.is_anonymous, false) then _who end, auth.uid(),
    case when _action = 'timeout' then now() + make_interval(hours => _hours) end, _reason);
end $$;
grant execute on function community_mod_action to authenticated;

/*
 * What waits for those who look after a community, with its writers: crisis words first, then what has waited longest. Two hundred
 * at a time, of each writer one before anybody's second.
 */
create or replace function community_queue(_cid uuid) returns setof jsonb
language sql stable security definer set search_path = public as $$
  with waiting as (
    select p as post, null::community_replies as reply, p.author_id, p.created_at,
      p.crisis_signal or p.hold_reason is not distinct from 'harm_detail' as is_urgent
    from community_posts p
    where p.community_id = _cid and p.deleted_at is null and p.reviewed_at is null and (p.status = 'held' or p.crisis_signal)
    union all
    select p, r, r.author_id, r.created_at, r.crisis_signal or r.hold_reason is not distinct from 'harm_detail'
    from community_replies r join community_posts p on p.id = r.post_id
    where r.community_id = _cid and r.deleted_at is null and r.reviewed_at is null and (r.status = 'held' or r.crisis_signal)
  ), chosen as (
    select * from waiting where _cid in (select private.my_moderated())
      and (post).id not in (select private.hidden_words()) and coalesce((reply).id, (post).id) not in (select private.hidden_words())
    order by row_number() over (partition by author_id order by is_urgent desc, created_at), is_urgent desc, created_at limit 200
  )
  select case when (reply).id is null then private.post_view(post) || '{"type": "post"}'
    else private.reply_view(reply) || jsonb_build_object('type', 'reply', 'title', (post).title) end
  from chosen order by is_urgent desc, created_at
$$;
grant execute on function community_queue to authenticated;

/* The last 90 days of the log, with who did it and to whom. */
create or replace function community_log(_cid uuid)
returns table (id uuid, action text, target_type text, reason text, created_at timestamptz, actor jsonb, target jsonb)
language sql stable security definer set search_path = public as $$
  select a.id, a.action, a.target_type, a.reason, a.created_at, private.face_of(a.actor_id, false), private.face_of(a.target_user_id, false)
  from community_mod_actions a
  where a.community_id = _cid and a.created_at > now() - interval '90 days' and _cid in (select private.my_moderated())
  order by a.created_at desc limit 300
$$;
grant execute on function community_log to authenticated;

/* Changes a community's settings. Only staff let it rest or wake it. */
create or replace function update_community(_cid uuid, _patch jsonb) returns void
language plpgsql security definer set search_path = public as $$
begin
  if _patch ? 'archived' then perform private.need_staff('communities.manage'); end if;
  if not (_patch ? 'archived' and _patch - 'archived' = '{}') then perform private.need_moderator(_cid); end if;
  update communities set
    about = coalesce(_patch ->> 'about', about),
    welcome = coalesce(_patch ->> 'welcome', welcome),
    guidelines = coalesce(_patch ->> 'guidelines', guidelines),
    rules = coalesce(_patch -> 'rules', rules),
    slow_mode_s = coalesce((_patch ->> 'slow_mode_s')::int, slow_mode_s),
    hold_first_post = coalesce((_patch ->> 'hold_first_post')::boolean, hold_first_post),
    require_flair = coalesce((_patch ->> 'require_flair')::boolean, require_flair),
    min_account_days = coalesce((_patch ->> 'min_account_days')::int, min_account_days),
    archived_at = case when _patch ? 'archived' then case when (_patch ->> 'archived')::boolean then coalesce(archived_at, now()) end else archived_at end
  where id = _cid;
  insert into community_mod_actions (community_id, action, target_type, actor_id, reason)
  values (_cid, 'settings', 'community', auth.uid(), (
    select string_agg(case key when 'slow_mode_s' then 'slow mode' when 'require_flair' then 'tags' when 'hold_first_post' then 'first posts'
      when 'min_account_days' then 'account age' when 'archived' then 'resting' else key end, ', ' order by key)
    from jsonb_object_keys(_patch) key));
end $$;
grant execute on function update_community to authenticated;

create or replace function set_community_keywords(_cid uuid, _words text[]) returns void
language plpgsql security definer set search_path = public as $$
declare
  _list text[] := array(
    select distinct lower(trim(word)) from unnest(_words) word where char_length(trim(word)) between 2 and 60 limit 500);
  _is_changed boolean;
begin
  perform private.need_moderator(_cid);
  delete from community_keywords where community_id = _cid and word <> all (_list);
  _is_changed := found;
  insert into community_keywords (community_id, word) select _cid, word from unnest(_list) word on conflict do nothing;
  if _is_changed or found then
    insert into community_mod_actions (community_id, action, target_type, actor_id, reason)
    values (_cid, 'settings', 'community', auth.uid(), 'held words');
  end if;
end $$;
grant execute on function set_community_keywords to authenticated;

create or replace function create_community(_slug text, _name text, _about text, _kind text, _niche text default null) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _id uuid;
begin
  perform private.need_staff('communities.manage');
  insert into communities (slug, name, about, kind, niche)
  values (lower(trim(_slug)), trim(_name), coalesce(trim(_about), ''), _kind, nullif(lower(trim(_niche)), '')) returning id into _id;
  insert into community_members (community_id, user_id, role) values (_id, auth.uid(), 'owner');
  return _id;
end $$;
grant execute on function create_community to authenticated;

-- For staff ---------------------------------------------------------------------------------------------------------

create or replace function private.item_community(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select (select user_id from community_members where community_id = c.id and role = 'owner' limit 1),
    concat_ws(E'\n\n', name, about, welcome, guidelines), '{}'::text[], created_at, 'shown'
  from communities c where id = private.id_in(_id)
$$;
create or replace function private.item_community_post(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select author_id, concat_ws(E'\n\n', title, nullif(body, '')), '{}'::text[], created_at,
    case when id in (select private.hidden_words()) then 'removed' when status = 'visible' then 'shown' else status end
  from community_posts where id = private.id_in(_id) and deleted_at is null and title <> ''
$$;
create or replace function private.item_community_reply(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select author_id, body, '{}'::text[], created_at,
    case when id in (select private.hidden_words()) then 'removed' when status = 'visible' then 'shown' else status end
  from community_replies where id = private.id_in(_id) and deleted_at is null and body <> ''
$$;
select keep_staff_author('community_posts', 'community_post', 'author_id'), keep_staff_author('community_replies', 'community_reply', 'author_id');
create or replace trigger keep_former_owner after delete or update of role on community_members
  for each row when (old.role = 'owner') execute function keep_former_owner('community', 'community_id');

-- Without a reason it is for a child's sake, and its author notices nothing. Else it is marked, so that moderators don't put back what
-- staff took down.
create or replace function private.take_down_community_post(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  insert into hidden_community_words (id) select id from community_posts where id::text = _id and _reason is null on conflict do nothing;
  update community_posts set status = 'removed', hold_reason = 'staff', removed_reason = _reason, reviewed_at = now(), pinned_at = null
  where id::text = _id and _reason is not null
$$;
create or replace function private.take_down_community_reply(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  insert into hidden_community_words (id) select id from community_replies where id::text = _id and _reason is null on conflict do nothing;
  update community_replies set status = 'removed', hold_reason = 'staff', removed_reason = _reason, reviewed_at = now()
  where id::text = _id and _reason is not null
$$;
/* What was only hidden is then as it was: waiting, or taken down by those who look after the community. */
create or replace function private.put_back_community_post(_id text) returns void
language sql security definer set search_path = public as $$
  update community_posts set status = 'visible', hold_reason = null, removed_reason = null, reviewed_at = now()
  where id::text = _id and (hold_reason = 'staff' or id not in (select private.hidden_words()));
  delete from hidden_community_words where id::text = _id
$$;
create or replace function private.put_back_community_reply(_id text) returns void
language sql security definer set search_path = public as $$
  update community_replies set status = 'visible', hold_reason = null, removed_reason = null, reviewed_at = now()
  where id::text = _id and (hold_reason = 'staff' or id not in (select private.hidden_words()));
  delete from hidden_community_words where id::text = _id
$$;

/* What waits for a look, for the staff's queue. */
create or replace function private.held_items()
returns table (target_type text, target_id text, reasons text[], first_at timestamptz, preview text, author_id uuid)
language sql stable security definer set search_path = public as $$
  select 'community_post', id::text, array_remove(array[case when crisis_signal then 'crisis' end, hold_reason], null), created_at,
    title || ' ' || left(body, 200), author_id
  from community_posts where reviewed_at is null and deleted_at is null and (status = 'held' or crisis_signal)
  union all
  select 'community_reply', id::text, array_remove(array[case when crisis_signal then 'crisis' end, hold_reason], null), created_at,
    left(body, 200), author_id
  from community_replies where reviewed_at is null and deleted_at is null and (status = 'held' or crisis_signal)
$$;

/*
 * Only for a day: staff read who wrote it, also where nobody else does. Of what was let through no reason stays. What
 * moderators took down by themselves was never held.
 */
create or replace function private.was_held(_type text, _id text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from community_posts where _type = 'community_post' and id = private.id_in(_id)
      and (hold_reason is not null or crisis_signal or (reviewed_at is not null and status = 'visible'))
      and coalesce(reviewed_at, deleted_at) > now() - interval '1 day'
  ) or exists (
    select from community_replies where _type = 'community_reply' and id = private.id_in(_id)
      and (hold_reason is not null or crisis_signal or (reviewed_at is not null and status = 'visible'))
      and coalesce(reviewed_at, deleted_at) > now() - interval '1 day'
  )
$$;

create or replace function private.answered_pct(_support boolean) returns numeric
language sql stable security definer set search_path = public as $$
  select round(100.0 * count(*) filter (where first_reply_at <= p.created_at + interval '1 day') / nullif(count(*), 0))
  from community_posts p join communities c on c.id = p.community_id
  where p.created_at between now() - interval '31 days' and now() - interval '1 day' and p.status = 'visible' and p.deleted_at is null
    and (c.kind = 'support' or not _support)
$$;
