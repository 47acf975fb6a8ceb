-- Thoughts: short public posts, under one's name or "as a member". Tables give a person their own rows; everybody else reads
-- through procedures, which leave out who wrote what has no name.

select amend('thoughts', 'what searches compare', $$
  alter table thoughts add plain text not null generated always as (private.plain_letters(content)) stored
$$);
create table if not exists thoughts (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  content text not null default '' check (char_length(content) <= 500),
  -- What searches compare: no index finds two letters, and all thoughts are looked through.
  plain text not null generated always as (private.plain_letters(content)) stored,
  is_public boolean not null default true,
  photo_url text,
  is_anonymous boolean not null default false,
  removed_at timestamptz,
  created_at timestamptz not null default now(),
  constraint thoughts_say_something check (content ~ '\S' or photo_url is not null),
  constraint thoughts_known_media check (private.is_known_media(photo_url, user_id)),
  -- A picture's path holds its owner's id.
  constraint members_write_words_only check (not is_anonymous or photo_url is null)
);
-- Of what staff took down its writer notices nothing, so that it is found as well.
drop index if exists thoughts_newest;
create index if not exists thoughts_public on thoughts (created_at desc) where is_public;
create index if not exists thoughts_user on thoughts (user_id, created_at desc);
create index if not exists thoughts_photo on thoughts (photo_url) where photo_url is not null;
drop index if exists thoughts_words;
drop index if exists thoughts_plain_words;
select private.index_words('thoughts_plain', 'thoughts', '{plain}');
select shared_rows('thoughts', _read => '{id, user_id, content, is_public, photo_url, is_anonymous, created_at}',
  _insert => '{id, user_id, content, is_public, photo_url, is_anonymous}', _delete => true);
create policy "own thoughts" on thoughts to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
select refuse_restricted_in('thoughts', '{content, photo_url}', 'user_id');
select refuse_without_terms_in('thoughts', '{content, photo_url}', 'user_id');
select refuse_when_off_in('thoughts', 'feature.thoughts.enabled', '{content, photo_url}');
select limit_a_day('thoughts', 30);

/* Stored as a path, whatever address the phone was given for it. */
create or replace function keep_thought_path() returns trigger language plpgsql security definer set search_path = public as $$
begin
  new.photo_url := private.path_in('chat-media', new.photo_url);
  return new;
end $$;
create or replace trigger keep_thought_path before insert on thoughts
  for each row when (new.photo_url is not null) execute function keep_thought_path();

/* Whether the caller may read a thought. A nameless one shows to whoever blocked its author, or its absence would tell. */
create or replace function private.reads_thought(_thought thoughts) returns boolean
language sql stable security definer set search_path = public as $$
  select _thought.user_id = auth.uid() or (
    _thought.is_public and _thought.removed_at is null
    and (_thought.is_anonymous or _thought.user_id not in (select private.out_of_reach()))
  )
$$;
create or replace function private.may_read_thought(_id uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from thoughts t where t.id = _id and private.reads_thought(t))
$$;
grant execute on function private.may_read_thought to authenticated;

create or replace function private.shows_in_thought(_name text) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from thoughts t where t.photo_url = _name and private.reads_thought(t))
$$;
grant execute on function private.shows_in_thought to authenticated;
create policy "thoughts show their photos" on storage.objects for select to authenticated using (
  bucket_id = 'chat-media' and private.shows_in_thought(name)
);

-- Replies, reactions, looks -----------------------------------------------------------------------------------------

create table if not exists thought_comments (
  id uuid primary key default gen_random_uuid(),
  thought_id uuid not null references thoughts on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  body text not null check (char_length(body) <= 4000 and (body ~ '\S' or deleted_at is not null)),
  is_anonymous boolean not null default false,
  deleted_at timestamptz,
  removed_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists thought_comments_thought on thought_comments (thought_id, created_at);
create index if not exists thought_comments_user on thought_comments (user_id);
select shared_rows('thought_comments', _read => '{id, thought_id, user_id, body, is_anonymous, deleted_at, created_at}',
  _insert => '{id, thought_id, user_id, body, is_anonymous}', _update => '{deleted_at}');
create policy "own replies" on thought_comments to authenticated using (user_id = (select auth.uid()));
-- Its writer takes one back whatever became of the thought.
create policy "replying to a thought that one may read" on thought_comments as restrictive for insert to authenticated
  with check (private.may_read_thought(thought_id));
create or replace trigger empty_deleted before update of deleted_at on thought_comments
  for each row execute function empty_deleted();
select refuse_restricted_in('thought_comments', '{body}', 'user_id');
select refuse_without_terms_in('thought_comments', '{body}', 'user_id');
select refuse_when_off_in('thought_comments', 'feature.thoughts.enabled', '{body}');
select limit_a_day('thought_comments', 300);

/* Whoever has no name can't be blocked. The thought's own writer answers as often as they like. */
create or replace function limit_nameless_replies() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  if not exists (select from thoughts where (id, user_id) = (new.thought_id, new.user_id)) then
    perform private.count_today('nameless replies to ' || new.thought_id, 10);
  end if;
  return null;
end $$;
create or replace trigger limit_nameless_replies after insert on thought_comments
  for each row when (new.is_anonymous) execute function limit_nameless_replies();

create table if not exists thought_reactions (
  thought_id uuid not null references thoughts on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  kind text not null check (kind in ('felt', 'thanks')),
  created_at timestamptz not null default now(),
  primary key (thought_id, user_id, kind)
);
create index if not exists thought_reactions_user on thought_reactions (user_id);
select shared_rows('thought_reactions', _insert => '{thought_id, user_id, kind}', _delete => true);
create policy "own reactions" on thought_reactions to authenticated using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and private.may_read_thought(thought_id) and thought_id not in (select id from thoughts));
select refuse_restricted_in('thought_reactions', null, 'user_id');
select limit_a_day('thought_reactions', 300, 'reactions');

create table if not exists thought_views (
  thought_id uuid not null references thoughts on delete cascade,
  viewer_id uuid not null default auth.uid() references accounts on delete cascade,
  primary key (thought_id, viewer_id)
);
create index if not exists thought_views_viewer on thought_views (viewer_id);
select shared_rows('thought_views', _read => '{thought_id}', _insert => '{thought_id, viewer_id}');
create policy "looking at others' thoughts" on thought_views for insert to authenticated
  with check (viewer_id = (select auth.uid()) and private.may_read_thought(thought_id) and thought_id not in (select id from thoughts));
create policy "looks at one's thoughts" on thought_views for select to authenticated using (thought_id in (select id from thoughts));

/*
 * Who answered or felt something: told without a name where they have none. Of answers there is one notice until it is read, as
 * many may come from one person.
 */
create or replace function tell_of_thought() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _author uuid;
  _words text;
  _is_reply boolean := tg_table_name = 'thought_comments';
  _nameless boolean := _is_reply and (to_jsonb(new) ->> 'is_anonymous')::boolean;
  _url text := '/thought/' || new.thought_id;
begin
  select user_id, left(content, 120) into _author, _words from thoughts where id = new.thought_id;
  if _is_reply then
    -- Another answer of this moment is told of before or after.
    perform from thoughts where id = new.thought_id for no key update;
    if private.has_unread(_author, 'post_commented', new.thought_id, new.id) then return null; end if;
  else
    perform private.take_turns('reactions', new.user_id);
    if private.was_told(_author, new.user_id, 'post_liked', new.thought_id) then return null; end if;
  end if;
  perform notify(_author, new.user_id, case when _is_reply then 'post_commented' else 'post_liked' end, 'thought',
    new.thought_id::text,
    case when _nameless then 'A member ' else '' end || case when _is_reply then 'replied' else 'reacted' end || ' to your thought.',
    jsonb_build_object('url', _url, 'preview', _words), _nameless);
  return null;
end $$;
create or replace trigger tell_of_thought after insert on thought_comments for each row execute function tell_of_thought();
create or replace trigger tell_of_thought after insert on thought_reactions for each row execute function tell_of_thought();

create or replace trigger forget_notices after delete on thoughts
  for each row execute function forget_notices_about('post_liked', 'post_commented');

-- Reading -----------------------------------------------------------------------------------------------------------

/*
 * The replies to a thought that the caller reads, asked for together: one after the other they would keep a lively Feed waiting.
 *
 * A block between the replier and the thought's author hides a named reply from everybody but its writer. Not where the thought
 * has no name: whoever blocks one after another would learn from it whose it is.
 */
create or replace function private.replies_to(_t thoughts) returns setof thought_comments
language sql stable security definer set search_path = public as $$
  select * from thought_comments c
  where c.thought_id = _t.id and c.deleted_at is null and (c.user_id = auth.uid() or (
    c.removed_at is null and (c.is_anonymous or (
      c.user_id not in (select private.out_of_reach()) and (_t.is_anonymous or not blocked_between(c.user_id, _t.user_id))
    ))
  ))
$$;

/* A thought as the caller may see it, with what only its author learns of: how many felt it, answered and looked. */
create or replace function private.thought_row(_t thoughts) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'id', _t.id, 'content', _t.content, 'photo_url', _t.photo_url, 'created_at', _t.created_at, 'is_anonymous', _t.is_anonymous,
    'mine', _t.user_id = auth.uid(),
    'author', case when not _t.is_anonymous or _t.user_id = auth.uid() then (
      select jsonb_build_object('id', id, 'username', username, 'display_name', display_name, 'avatar_url', avatar_url,
        'avatar_mark', avatar_mark) from accounts where id = _t.user_id) end,
    'my_kinds', (select coalesce(jsonb_agg(kind), '[]') from thought_reactions where thought_id = _t.id and user_id = auth.uid()),
    'replies', (select count(*) from private.replies_to(_t)),
    'counts', case when _t.user_id = auth.uid() then (
      select jsonb_build_object(
        'felt', count(*) filter (where kind = 'felt'), 'thanks', count(*) filter (where kind = 'thanks'),
        'views', (select count(*) from thought_views where thought_id = _t.id))
      from thought_reactions where thought_id = _t.id) end
  )
$$;

/*
 * Everybody's thoughts, the newest first; those before a moment, or of one person under their name. The rule of
 * `private.reads_thought` is written out: asked for each row, it would be asked about every thought there is.
 */
create or replace function public_thoughts(_before timestamptz default null, _limit int default 60) returns setof jsonb
language sql stable security definer set search_path = public as $$
  select private.thought_row(t) from thoughts t
  where t.created_at < coalesce(_before, 'infinity') and auth.uid() is not null and t.is_public
    and (t.removed_at is null or t.user_id = auth.uid())
    and (t.is_anonymous or t.user_id not in (select private.out_of_reach()))
    and not exists (select from accounts a where a.id = t.user_id and a.is_seed)
  order by t.created_at desc limit least(greatest(_limit, 1), 100)
$$;
grant execute on function public_thoughts to authenticated;

/* What somebody said under their own name, for their profile. */
create or replace function thoughts_of(_user uuid, _limit int default 20) returns setof jsonb
language sql stable security definer set search_path = public as $$
  select private.thought_row(t) from thoughts t
  where t.user_id = _user and not t.is_anonymous and t.is_public and auth.uid() is not null and private.reads_thought(t)
  order by t.created_at desc limit least(greatest(_limit, 1), 100)
$$;
grant execute on function thoughts_of to authenticated;

create or replace function thought_for_reader(_id uuid) returns setof jsonb
language sql stable security definer set search_path = public as $$
  select private.thought_row(t) from thoughts t where t.id = _id and auth.uid() is not null and private.reads_thought(t)
$$;
grant execute on function thought_for_reader to authenticated;

/* The newest, the oldest of them first. */
create or replace function thought_replies_for(_thought uuid) returns table (
  id uuid, user_id uuid, username text, display_name text, avatar_url text, avatar_mark text, body text, created_at timestamptz,
  is_anonymous boolean, mine boolean
) language sql stable security definer set search_path = public as $$
  select newest.* from (
    select c.id, named.id as user_id, named.username, named.display_name, named.avatar_url, named.avatar_mark, c.body, c.created_at,
      c.is_anonymous, c.user_id = auth.uid() as mine
    from thoughts t
    cross join private.replies_to(t) c
    left join accounts named on named.id = c.user_id and (not c.is_anonymous or c.user_id = auth.uid())
    where t.id = _thought and auth.uid() is not null and private.reads_thought(t)
    order by c.created_at desc limit 500
  ) newest order by newest.created_at
$$;
grant execute on function thought_replies_for to authenticated;

-- For staff ---------------------------------------------------------------------------------------------------------

select keep_staff_author('thoughts', 'thought'), keep_staff_author('thought_comments', 'thought_comment');

create or replace function private.item_thought(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select user_id, concat_ws(E'\n', nullif(content, ''), private.words_of_media(photo_url)),
    case when photo_url like user_id || '/%' then array['chat-media/' || photo_url] else '{}' end, created_at,
    case when removed_at is null then 'shown' else 'removed' end
  from thoughts where id = private.id_in(_id)
$$;
create or replace function private.take_down_thought(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update thoughts set removed_at = coalesce(removed_at, now()) where id::text = _id
$$;
create or replace function private.put_back_thought(_id text) returns void
language sql security definer set search_path = public as $$ update thoughts set removed_at = null where id::text = _id $$;

create or replace function private.item_thought_comment(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select user_id, body, '{}'::text[], created_at, case when removed_at is null then 'shown' else 'removed' end
  from thought_comments where id = private.id_in(_id) and deleted_at is null
$$;
create or replace function private.take_down_thought_comment(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update thought_comments set removed_at = coalesce(removed_at, now()) where id::text = _id
$$;
create or replace function private.put_back_thought_comment(_id text) returns void
language sql security definer set search_path = public as $$ update thought_comments set removed_at = null where id::text = _id $$;
