-- People, their notices, phones, blocks and day settings.

-- `accounts` holds a person; the app reads and writes them as `users`, below. Leaving deletes the sign-in, and with it
-- this row and everything that refers to it.
select amend('accounts', 'pictures lie in the own folder', $$
  alter table accounts drop constraint if exists accounts_avatar_url_check;
  update accounts set avatar_url = 'avatars/' || private.path_in('avatars', avatar_url);
  update accounts set avatar_url = null where avatar_url !~ ('^avatars/' || id || '(/[\w-]+)+\.\w+$');
  alter table accounts add constraint picture_in_own_folder
    check (avatar_url ~ ('^avatars/' || id || '(/[\w-]+)+\.\w+$'))
$$);
select amend('accounts', 'when the run of days ends', 'alter table accounts add streak_ends_at timestamptz');
select amend('accounts', 'a username that is no key', 'alter table accounts drop constraint if exists accounts_username_key');
select amend('accounts', 'whether they ever had a name', $$
  alter table accounts add was_named boolean not null default false;
  update accounts set was_named = display_name <> ''
$$);

create table if not exists accounts (
  id uuid primary key references auth.users on delete cascade,
  username text not null check (username ~ '^[a-z0-9_]{3,20}$'),
  display_name text not null default '' check (char_length(display_name) <= 60),
  was_named boolean not null default false,
  bio text check (char_length(bio) <= 160),
  -- "avatars/<id>/…". An address of anywhere else would tell that place who looks at the picture.
  avatar_url text constraint picture_in_own_folder check (avatar_url ~ ('^avatars/' || id || '(/[\w-]+)+\.\w+$')),
  avatar_mark text check (avatar_mark in ('lamp', 'leaf', 'moon', 'wave', 'hill')),
  is_private boolean not null default true,
  share_private_with_circles boolean not null default false,
  match_opt_in boolean not null default false,
  journey_types text[] not null default '{}' check (
    journey_types <@ '{journaling,expressing,fitness,home_exercise,weight_loss,business}'
  ),
  current_goal text check (char_length(current_goal) <= 500),
  -- The run of days with a page: its last day, its length then, when it is over, and the longest one.
  streak_last_day day,
  streak_days int not null default 0,
  streak_ends_at timestamptz,
  longest_streak int not null default 0,
  terms_accepted_at timestamptz,
  is_seed boolean not null default false,
  timezone text,
  created_at timestamptz not null default now()
);
-- With a condition it is no key: while somebody changes their username, nobody who refers to them waits, and they miss no notice.
create unique index if not exists accounts_username on accounts (username) where username is not null;
alter table accounts enable row level security;

/*
 * A text as searches compare it, however it was typed: without capitals and accents, and each keyboard has other quotes. The app
 * has the same in `core/find-words.ts`. Indexes hold what it answers: another answer needs new ones.
 */
create or replace function private.plain_letters(_text text) returns text
language sql immutable parallel safe as $$
  select case when octet_length(_text) = char_length(_text) then lower(_text) else
    replace(replace(replace(translate(regexp_replace(normalize(lower(_text), nfd), '[\u0300-\u036f]', '', 'g'),
      'øłđı‘’ʼ“”„', 'oldi''''''"""'), 'ß', 'ss'), 'æ', 'ae'), 'œ', 'oe') end
$$;
grant execute on function private.plain_letters to authenticated, service_role;

/* The same as a pattern: "%" and "_" would find everything. */
create or replace function private.pattern_of(_text text) returns text
language sql immutable as $$ select '%' || regexp_replace(private.plain_letters(_text), '([\\%_])', '\\\1', 'g') || '%' $$;

-- People are found by any part of their names, and thoughts by any of their words. A hosted backend may keep the extension in a schema of its own.
create extension if not exists pg_trgm schema private;
create or replace function private.index_words(_index text, _table regclass, _columns text[]) returns void language plpgsql as $$
begin
  execute format('create index if not exists %I on %s using gin (%s)', _index, _table, (
    select string_agg(format('%s %s.gin_trgm_ops', name, extnamespace::regnamespace), ', ')
    from unnest(_columns) name, pg_extension where extname = 'pg_trgm'
  ));
end $$;
drop index if exists accounts_names;
select private.index_words('accounts_plain_names', 'accounts', '{username,private.plain_letters(display_name)}');

/* Everybody has a row from their first moment on. The empty name leads them to the welcome. */
create or replace function make_account() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _name text;
begin
  loop
    _name := 'user_' || left(md5(gen_random_uuid()::text), 8);
    exit when not exists (select from accounts where username = _name);
  end loop;
  insert into accounts (id, username) values (new.id, _name);
  return null;
end $$;
create or replace trigger make_account after insert on auth.users for each row execute function make_account();

/*
 * Accounts are deleted one by one: of two who leave at the same moment, neither may become the other's heir. One lock for
 * all, as somebody may be in thousands of groups. It has to be the first trigger by name.
 */
create or replace function await_turn_to_leave() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('leaving', '00000000-0000-0000-0000-000000000000');
  return old;
end $$;
create or replace trigger await_turn_to_leave before delete on accounts
  for each row execute function await_turn_to_leave();

/*
 * Whoever asks for a code for somebody may send anything along about them, and each of that person's tokens carries it: of
 * one that is too long, no request is read any more. Of such data a short name is kept.
 */
create or replace function keep_names_only() returns trigger language plpgsql as $$
begin
  new.raw_user_meta_data := jsonb_strip_nulls(jsonb_build_object(
    'full_name', left(new.raw_user_meta_data ->> 'full_name', 60), 'name', left(new.raw_user_meta_data ->> 'name', 60)));
  return new;
end $$;
create or replace trigger keep_names_only before insert or update of raw_user_meta_data on auth.users
  for each row when (length(new.raw_user_meta_data::text) > 2000) execute function keep_names_only();
update auth.users set raw_user_meta_data = raw_user_meta_data where length(raw_user_meta_data::text) > 2000;

/*
 * A time zone, or null where the database doesn't know its name: a single one would break every list that uses it. Nobody
 * lives by "A+167" either, which the database takes for a clock that is a week behind.
 */
create or replace function private.known_zone(_zone text) returns text language plpgsql stable as $$
begin
  return case when now() at time zone _zone - now() at time zone 'UTC' between '-14 hours' and '14 hours' then _zone end;
exception when others then
  return null;
end $$;

/*
 * A phone on which nobody is signed in any more may still hold what somebody wrote. It asks this before it forgets them:
 * their sign-in may have ended in other ways than with the account.
 */
create or replace function account_is_gone(_id uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select not exists (select from accounts where id = _id)
$$;
grant execute on function account_is_gone to anon, authenticated;

/* Where a person lives: the time zone that their phone told last. */
create or replace function zone_of(_user uuid) returns text language sql stable security definer set search_path = public
as $$
  select coalesce(private.known_zone((select timezone from accounts where id = _user)), 'UTC')
$$;

/* The phone tells its zone when the app starts. */
create or replace function tell_zone(_zone text) returns void language sql security definer set search_path = public as $$
  update accounts set timezone = _zone
  where id = auth.uid() and timezone is distinct from _zone and private.known_zone(_zone) is not null
$$;
grant execute on function tell_zone to authenticated;

/* Lets new rows of a table with `user_id` and `timezone` tell the zone as well. */
create or replace function remember_zones(_table regclass) returns void language plpgsql as $$
begin
  execute format(
    'create or replace trigger remember_zones after insert on %s referencing new table as added
     for each statement execute function remember_added_zones()', _table);
end $$;

create or replace function remember_added_zones() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update accounts set timezone = told.timezone
  from (select distinct on (user_id) user_id, timezone from added where timezone is not null) told
  where id = told.user_id and accounts.timezone is distinct from told.timezone
    and private.known_zone(told.timezone) is not null;
  return null;
end $$;

/* A run ends when a whole day has passed without a page, where the person lives. Lists only compare with now. */
create or replace function end_streak() returns trigger language plpgsql as $$
begin
  new.streak_ends_at := (new.streak_last_day + 2)::timestamp
    at time zone coalesce(private.known_zone(new.timezone), 'UTC');
  return new;
end $$;
create or replace trigger end_streak before insert or update of streak_last_day, timezone on accounts
  for each row execute function end_streak();
update accounts set streak_last_day = streak_last_day where streak_last_day is not null and streak_ends_at is null;

-- Everybody signed in sees names and pictures. Settings, goals, consents and the run of days are shown to their owner alone,
-- which a rule over rows couldn't do: a run that grows tells others in which minute somebody writes their diary.
create or replace view users as
select
  id, username, display_name, bio, avatar_url, avatar_mark, is_private,
  case when id = (select auth.uid()) then share_private_with_circles end as share_private_with_circles,
  case when id = (select auth.uid()) then match_opt_in end as match_opt_in,
  case when id = (select auth.uid()) then journey_types end as journey_types,
  case when id = (select auth.uid()) then current_goal end as current_goal,
  case when id = (select auth.uid()) then case when streak_ends_at > now() then streak_days else 0 end end as streak_days,
  case when id = (select auth.uid()) then longest_streak end as longest_streak,
  case when id = (select auth.uid()) then terms_accepted_at end as terms_accepted_at,
  is_seed, created_at
from accounts;
grant select on users to authenticated;
grant update (
  username, display_name, bio, avatar_url, avatar_mark, is_private, share_private_with_circles, match_opt_in,
  journey_types, current_goal
) on users to authenticated;

/* What a column is to hold: what was sent if that is new, else what stands there by now. */
create or replace function private.newest(_sent anyelement, _read anyelement, _stored anyelement) returns anyelement
language sql immutable as $$
  select case when _sent is distinct from _read then _sent else _stored end
$$;

/*
 * A person changes only their own row; anybody else's stays as it is, and no row comes back. The view hands over all
 * columns as they stood when the row was read, so only those that differ are written: somebody may just have made their
 * account private on another phone.
 */
create or replace function update_user() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _was_named constant boolean := (select was_named from accounts where id = old.id);
  _is_paused constant boolean := is_restricted(old.id);
  _is_renamed constant boolean := coalesce(new.display_name, '') not in ('', old.display_name);
begin
  if old.id is distinct from auth.uid() then return null; end if;
  -- Everybody sees these. In a pause they are only taken away, but for the very first name: nobody gets past the welcome
  -- without one, to what is theirs alone. The username that comes along with it isn't taken.
  if _is_renamed and _was_named or new.username <> old.username and not (_is_renamed and not _was_named)
    or new.bio not in ('', coalesce(old.bio, '')) or new.avatar_url <> coalesce(old.avatar_url, '')
  then
    perform refuse_restricted();
  end if;
  -- All that the host of a circle has said of them is written anew.
  if _was_named and (new.display_name, new.username) is distinct from (old.display_name, old.username) then
    perform private.count_today('names', 20);
  end if;
  update accounts set
    username = private.newest(case when _is_paused then old.username else new.username end, old.username, username),
    -- An empty one would send them to the welcome, which takes no second name in a pause: the username stands in.
    display_name = private.newest(
      case when new.display_name = '' and _was_named and _is_paused then username else coalesce(new.display_name, '') end,
      old.display_name, display_name),
    was_named = was_named or new.display_name <> '',
    bio = private.newest(new.bio, old.bio, bio),
    avatar_url = private.newest('avatars/' || private.path_in('avatars', new.avatar_url), old.avatar_url, avatar_url),
    avatar_mark = private.newest(new.avatar_mark, old.avatar_mark, avatar_mark),
    is_private = private.newest(coalesce(new.is_private, true), old.is_private, is_private),
    share_private_with_circles = private.newest(
      coalesce(new.share_private_with_circles, false), old.share_private_with_circles, share_private_with_circles),
    match_opt_in = private.newest(coalesce(new.match_opt_in, false), old.match_opt_in, match_opt_in),
    journey_types = private.newest(coalesce(new.journey_types, '{}'), old.journey_types, journey_types),
    current_goal = private.newest(new.current_goal, old.current_goal, current_goal)
  where id = old.id;
  select * into new from users where id = old.id;
  return new;
end $$;
create or replace trigger update_user instead of update on users for each row execute function update_user();

/* A picture that was taken away is no longer open to whoever has its address. */
create or replace function drop_old_picture() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.mean_to_delete_files();
  delete from storage.objects where bucket_id = 'avatars' and name = substr(old.avatar_url, 9) and not private.is_held(bucket_id, name);
  return null;
end $$;
create or replace trigger drop_old_picture after update of avatar_url on accounts
  for each row when (old.avatar_url <> coalesce(new.avatar_url, '')) execute function drop_old_picture();

-- Blocks: a person sees only the ones they made, never who blocked them.
create table if not exists blocks (
  blocker_id uuid not null default auth.uid() references accounts on delete cascade,
  blocked_id uuid not null references accounts on delete cascade,
  created_at timestamptz not null default now(),
  primary key (blocker_id, blocked_id),
  check (blocker_id <> blocked_id)
);
create index if not exists blocks_blocked on blocks (blocked_id);
select own_rows('blocks', _owner => 'blocker_id');

/* Whether either of two people blocks the other. For procedures only. */
create or replace function blocked_between(_a uuid, _b uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from blocks where (blocker_id, blocked_id) = (_a, _b) or (blocker_id, blocked_id) = (_b, _a)
  )
$$;

/*
 * For whatever reaches somebody or lets them in: until it is stored, neither of two people blocks the other. Ask for a block
 * after it; one that comes later finds what was stored and ends it.
 */
create or replace function private.hold_blocks(_a uuid, _b uuid) returns void language plpgsql as $$
begin
  perform private.take_turns('blocks', least(_a, _b));
  perform private.take_turns('blocks', greatest(_a, _b));
end $$;

create or replace function hold_new_block() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('blocks', new.blocker_id);
  return new;
end $$;
create or replace trigger hold_new_block before insert on blocks for each row execute function hold_new_block();

/* For access rules: whom the caller blocked and who blocked the caller. */
create or replace function private.out_of_reach() returns setof uuid
language sql stable security definer set search_path = public as $$
  select blocked_id from blocks where blocker_id = auth.uid()
  union all
  select blocker_id from blocks where blocked_id = auth.uid()
$$;
grant execute on function private.out_of_reach to authenticated;

/*
 * People whose name or username holds a text, with or without an "@" before it: whoever has just that username first. Nobody
 * finds themselves, the sample people, or whoever blocks them. Whom one has blocked oneself is found, and says so. A plan for any
 * words would read everybody: only one for these words knows that the index is faster.
 */
create or replace function find_people(_text text, _limit int default 20)
returns table (id uuid, username text, display_name text, avatar_url text, avatar_mark text)
language plpgsql stable security definer set search_path = public set plan_cache_mode = force_custom_plan as $$
declare
  -- No name is as long as that, and a search for megabytes would hold others up.
  _words text := case when octet_length(_text) <= 1000 then private.plain_letters(ltrim(trim(_text), '@')) end;
  -- Between two names there may be a third.
  _like text := regexp_replace(private.pattern_of(_words), '\s+', '%', 'g');
begin
  if auth.uid() is null or coalesce(_words, '') = '' then return; end if;
  return query
  select a.id, a.username, a.display_name, a.avatar_url, a.avatar_mark from accounts a
  where (a.username like _like or private.plain_letters(a.display_name) like _like)
    and a.id <> auth.uid() and not a.is_seed
    and a.id not in (select b.blocker_id from blocks b where b.blocked_id = auth.uid())
  order by a.username = _words desc, a.username like substr(_like, 2) desc, a.username collate "C"
  limit least(greatest(coalesce(_limit, 20), 0), 50);
end $$;
grant execute on function find_people to authenticated;

-- Notices, written by `notify` alone. They go with the person they are for, and with the one who caused them.
select amend('notifications', 'asked for, not kept', 'alter table notifications drop column if exists hidden_at');
create table if not exists notifications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references accounts on delete cascade,
  actor_id uuid references accounts on delete cascade,
  type text not null,
  target_type text,
  target_id text,
  summary text,
  metadata jsonb not null default '{}',
  is_read boolean not null default false,
  read_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists notifications_newest on notifications (user_id, created_at desc);
create index if not exists notifications_to_read on notifications (user_id, target_id) where not is_read;
create index if not exists notifications_by on notifications (actor_id, target_id);
create index if not exists notifications_about on notifications (target_id, user_id, created_at);
drop index if exists notifications_unread, notifications_actor, notifications_target, notifications_community_post;
select own_rows('notifications', _read_only => true);
grant update (is_read, read_at) on notifications to authenticated;
create policy "nothing from people whom one blocks" on notifications as restrictive for select to authenticated
  using (actor_id is null or actor_id not in (select blocked_id from blocks where blocker_id = (select auth.uid())));

/*
 * All of them, also what is out of sight just now: to look at each would take many seconds. One that is just being deleted isn't waited
 * for, or whoever leaves with all that they wrote might wait for this, too, and would have to stay.
 */
create or replace function mark_notices_read() returns void language sql security definer set search_path = public as $$
  update notifications set is_read = true, read_at = now()
  where id in (select id from notifications where user_id = auth.uid() and not is_read for update skip locked)
$$;
grant execute on function mark_notices_read to authenticated;

/*
 * Tells a person that something happened. Nobody hears of their own doings, nor of people on either side of a block. Whoever is
 * leaving at this moment isn't waited for. `_hide_actor` is for what was posted "as a member": the notice then doesn't say who it was.
 */
create or replace function notify(
  _to uuid, _actor uuid, _type text, _target_type text default null, _target_id text default null,
  _summary text default null, _metadata jsonb default '{}', _hide_actor boolean default false
) returns void language sql security definer set search_path = public as $$
  insert into notifications (user_id, actor_id, type, target_type, target_id, summary, metadata)
  select id, case when not _hide_actor then _actor end, _type, _target_type, _target_id, _summary,
    coalesce(_metadata, '{}')
  from accounts
  -- Somebody without a name may write to whoever blocked them: a notice that stays away would tell who they are.
  where id = _to and _to is distinct from _actor and (_hide_actor or not blocked_between(_to, _actor))
  for key share skip locked
$$;

/* Whether somebody was told of just that, however often it was taken back since: their notice shows again, as it was. */
create or replace function private.was_told(_to uuid, _actor uuid, _type text, _target uuid, _metadata jsonb default '{}') returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from notifications
    where (user_id, actor_id, type, target_id) = (_to, _actor, _type, _target::text) and metadata @> _metadata
  )
$$;

/*
 * Deletes the notices of such types that tell of something, everybody's or one person's. Thousands may tell of one thing, and thousands
 * of things may go at once: a notice that is being read at this moment stays, or both would wait for each other.
 */
create or replace function private.forget_notices(_about uuid, _types text[], _of uuid default null) returns void
-- In this language the plan is made once, and not for each of ten thousand things.
language plpgsql security definer set search_path = public as $$
begin
  delete from notifications where id in (
    select id from notifications
    where target_id = _about::text and type = any (_types) and (_of is null or user_id = _of) for update skip locked
  );
end $$;

/* What is deleted takes the notices along that tell of it. A table's trigger names their types. */
create or replace function forget_notices_about() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.forget_notices(old.id, tg_argv);
  return null;
end $$;

/*
 * An invitation that was taken back or refused leads nowhere any more, and its notice goes. A table's trigger gives the notice's
 * type, and the columns of whom it is for and of what it is about.
 */
create or replace function forget_invitation() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _row jsonb := to_jsonb(old);
begin
  if tg_op = 'UPDATE' and new.status = 'accepted' then return null; end if;
  delete from notifications
  where user_id = (_row ->> tg_argv[1])::uuid and type = tg_argv[0] and target_id = _row ->> tg_argv[2];
  return null;
end $$;

/* Tells somebody that what they share with others is theirs to look after, since its owner has left. */
create or replace function private.tell_heir(_heir uuid, _type text, _id uuid, _title text, _url text) returns void
language sql security definer set search_path = public as $$
  select notify(_heir, null, _type, null, _id::text, _title || ' is yours to look after now: its owner has left.',
    jsonb_build_object('url', _url || _id))
$$;

-- The phones that may be sent messages. A token belongs to whoever signed in on that phone last, for as long as they are.
select amend('push_tokens', 'they end with the session', 'alter table push_tokens add session_id uuid');
create table if not exists push_tokens (
  token text primary key check (char_length(token) between 1 and 500),
  user_id uuid not null references accounts on delete cascade,
  platform text not null check (platform in ('android', 'ios', 'web')),
  quiet boolean not null default false,
  session_id uuid,
  updated_at timestamptz not null default now()
);
create index if not exists push_tokens_user on push_tokens (user_id);
select own_rows('push_tokens', _read_only => true);

drop function if exists register_push_token(text, text);
/* Whoever doesn't say whether the phone is quiet leaves that as it is. */
create or replace function register_push_token(_token text, _platform text, _quiet boolean default null) returns void
language plpgsql security definer set search_path = public as $$
begin
  if auth.uid() is null then raise exception 'not signed in' using errcode = '42501'; end if;
  insert into push_tokens (token, user_id, platform, quiet, session_id)
  values (_token, auth.uid(), _platform, coalesce(_quiet, false), (auth.jwt() ->> 'session_id')::uuid)
  on conflict (token) do update set user_id = excluded.user_id, platform = excluded.platform,
    quiet = coalesce(_quiet, push_tokens.quiet), session_id = excluded.session_id, updated_at = now();
end $$;
grant execute on function register_push_token to authenticated;

/* A phone says that somebody has left it. By then nobody may be signed in, or already the next one. */
create or replace function forget_push_token(_token text, _user uuid) returns void
language sql security definer set search_path = public as $$
  delete from push_tokens where token = _token and user_id = _user
$$;
grant execute on function forget_push_token to anon, authenticated;

/* Phones that were signed out from elsewhere can't say so. */
create or replace function due_push_tokens() returns void language sql security definer set search_path = public as $$
  delete from push_tokens
  where session_id is not null and (select private.is_time_for('push tokens', '1 minute'))
    and not exists (select from auth.sessions where id = session_id)
$$;

create or replace function set_push_quiet(_token text, _quiet boolean) returns void
language sql security definer set search_path = public as $$
  update push_tokens set quiet = coalesce(_quiet, false), updated_at = now() where token = _token and user_id = auth.uid()
$$;
grant execute on function set_push_quiet to authenticated;

-- What the day page collects and whether Today may suggest something.
create table if not exists day_settings (
  user_id uuid primary key default auth.uid() references accounts on delete cascade,
  hidden_kinds text[] not null default '{}' check (cardinality(hidden_kinds) <= 100),
  suggestions boolean not null default true,
  support_card boolean not null default true,
  updated_at timestamptz not null default now()
);
select own_rows('day_settings');

/* Whether a block stands between two others, for row rules. `blocked_between` is no rule's to call. */
create or replace function private.are_apart(_a uuid, _b uuid) returns boolean
language sql stable security definer set search_path = public as $$ select blocked_between(_a, _b) $$;
grant execute on function private.are_apart to authenticated;
