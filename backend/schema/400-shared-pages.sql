-- Diary pages that others read: who may, what they answer, and who looked.

/* People whose diary is open to a circle that the caller is in. It ends with the switch, or with the membership of either. */
create or replace function private.open_diaries() returns setof uuid
language sql stable security definer set search_path = public as $$
  select distinct user_id from circle_diary_shares
  where circle_id in (select private.my_circles()) and user_id <> auth.uid()
$$;
grant execute on function private.open_diaries to authenticated;

create or replace function private.is_moderated(_user uuid, _date day) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (select from moderated_days where user_id = _user and date = _date)
$$;
grant execute on function private.is_moderated to authenticated;

create policy "shared pages for pen friends" on journal_entries for select to authenticated
  using (is_published and user_id in (select private.my_pen_friends()));
create policy "pages for circles that their writer opened the diary to" on journal_entries for select to authenticated
  using (user_id in (select private.open_diaries()) and not private.is_moderated(user_id, date));

/*
 * The id of a page that the caller would read but for a block, by the rules above and that of open accounts: whoever insults somebody
 * and then blocks them keeps the page from them, but not from staff.
 */
create or replace function private.page_past_block(_id text) returns uuid
language sql stable security definer set search_path = public as $$
  select page.id from journal_entries page
  where page.id = private.id_in(_id) and page.user_id in (select private.out_of_reach()) and (
    page.is_published and (
      exists (select from accounts where id = page.user_id and not is_private)
      or exists (
        select from friendships where status = 'accepted'
          and (user_a, user_b) = (least(page.user_id, auth.uid()), greatest(page.user_id, auth.uid()))
      )
    )
    or page.user_id in (select private.open_diaries()) and not private.is_moderated(page.user_id, page.date)
  )
$$;
grant execute on function private.page_past_block to authenticated;

-- Replies -----------------------------------------------------------------------------------------------------------

create table if not exists entry_comments (
  id uuid primary key default gen_random_uuid(),
  entry_id uuid not null references journal_entries on delete cascade,
  author_id uuid not null default auth.uid() references accounts on delete cascade,
  -- Answers stand one level deep. Those of others stay when whom they answered has left.
  parent_id uuid references entry_comments on delete set null,
  visibility text not null default 'public' check (visibility in ('public', 'private')),
  body text not null check (char_length(body) <= 4000 and (body ~ '\S' or deleted_at is not null)),
  -- Whose page it is, and whose reply it answers: they read it too.
  owner_id uuid not null references accounts on delete cascade,
  answers_id uuid references accounts on delete set null,
  deleted_at timestamptz,
  removed_at timestamptz,
  created_at timestamptz not null default now()
);
create index if not exists entry_comments_entry on entry_comments (entry_id, created_at);
create index if not exists entry_comments_author on entry_comments (author_id);
create index if not exists entry_comments_parent on entry_comments (parent_id);
create index if not exists entry_comments_owner on entry_comments (owner_id);
create index if not exists entry_comments_answers on entry_comments (answers_id);
select shared_rows('entry_comments',
  _read => '{id, entry_id, author_id, parent_id, visibility, body, deleted_at, created_at}',
  _insert => '{id, entry_id, author_id, parent_id, visibility, body}', _update => '{deleted_at}');

create policy "own replies" on entry_comments for select to authenticated using (author_id = (select auth.uid()));
/*
 * Public replies show where the writer takes them: not below a page that is private again, or that takes private notes alone, or
 * none. They come back with what the writer chooses next. A block between the replier and the page's writer hides a reply from
 * everybody: it would else stay under the page, where only its target doesn't see it.
 */
create policy "replies that one may read" on entry_comments for select to authenticated using (
  deleted_at is null and removed_at is null
  and case visibility
    when 'public' then exists (
      select from journal_entries page
      where page.id = entry_id and page.is_published and page.comment_mode in ('both', 'public'))
    else (select auth.uid()) in (owner_id, answers_id)
      and exists (select from journal_entries page where page.id = entry_id)
  end
  and author_id not in (select private.out_of_reach())
  and not private.are_apart(author_id, owner_id)
);
create policy "replying to a page that one may read" on entry_comments for insert to authenticated
  with check (author_id = (select auth.uid()) and exists (select from journal_entries page where page.id = entry_id));
create policy "deleting one's own reply" on entry_comments for update to authenticated using (author_id = (select auth.uid()));
select refuse_restricted_in('entry_comments', '{body}', 'author_id');
select limit_a_day('entry_comments', 300);

/* Holds a reply to what the page's writer allows, and to the one it answers. What isn't shared takes private notes alone. */
create or replace function place_reply() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _page journal_entries;
  _above entry_comments;
begin
  select * into _page from journal_entries where id = new.entry_id;
  if not found then raise exception 'reply:gone'; end if;
  perform private.hold_blocks(new.author_id, _page.user_id);
  if blocked_between(new.author_id, _page.user_id) then raise exception 'reply:gone'; end if;
  if _page.comment_mode = 'off' then raise exception 'reply:off'; end if;
  if new.parent_id is not null then
    select * into _above from entry_comments
    where id = new.parent_id and entry_id = new.entry_id and deleted_at is null and removed_at is null;
    if not found or _above.parent_id is not null then raise exception 'reply:gone'; end if;
    if _above.visibility = 'private' and new.author_id not in (_above.author_id, _above.owner_id) then raise exception 'reply:gone'; end if;
    new.visibility := _above.visibility;
    new.answers_id := _above.author_id;
  elsif not _page.is_published or _page.comment_mode = 'private' then
    new.visibility := 'private';
  elsif _page.comment_mode = 'public' and new.visibility = 'private' then
    raise exception 'reply:public_only';
  end if;
  -- Whoever answers a public reply that no longer shows.
  if new.visibility = 'public' and not (_page.is_published and _page.comment_mode in ('both', 'public')) then
    raise exception 'reply:gone';
  end if;
  new.owner_id := _page.user_id;
  return new;
end $$;
create or replace trigger place_reply before insert on entry_comments for each row execute function place_reply();

/* What was deleted leaves no words behind, and comes back to nobody. For all tables with `body` and `deleted_at`. */
create or replace function empty_deleted() returns trigger language plpgsql as $$
begin
  if old.deleted_at is not null then new.deleted_at := old.deleted_at; end if;
  if new.deleted_at is not null then
    new.deleted_at := coalesce(old.deleted_at, now());
    new.body := '';
  end if;
  return new;
end $$;
create or replace trigger empty_deleted before update of deleted_at on entry_comments
  for each row execute function empty_deleted();

/* Tells the writer of several pages which one a notice is about. */
create or replace function private.quote_page(_id uuid) returns text language sql stable as $$
  select left(private.page_text(opening), 120) from journal_entries where id = _id
$$;

create or replace function tell_of_reply() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform notify(new.owner_id, new.author_id, 'post_commented', 'entry', new.entry_id::text,
    case new.visibility when 'private' then 'left you a private note on your page' end,
    jsonb_build_object('entry_id', new.entry_id, 'preview', private.quote_page(new.entry_id)));
  if new.answers_id is distinct from new.owner_id then
    perform notify(new.answers_id, new.author_id, 'comment_replied', 'entry', new.entry_id::text, null,
      jsonb_build_object('entry_id', new.entry_id));
  end if;
  return null;
end $$;
create or replace trigger tell_of_reply after insert on entry_comments for each row execute function tell_of_reply();

/* A reply that goes to one person in place of everybody is told of once. */
create or replace function forget_reply() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from notifications
  where actor_id = new.author_id and type in ('post_commented', 'comment_replied') and target_id = new.entry_id::text
    and created_at = new.created_at;
  return null;
end $$;
create or replace trigger forget_reply after update on entry_comments
  for each row when (old.deleted_at is null and new.deleted_at is not null) execute function forget_reply();

-- Reactions and looks -----------------------------------------------------------------------------------------------

create table if not exists entry_reactions (
  entry_id uuid not null references journal_entries on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  kind text not null check (kind in ('felt', 'thanks')),
  created_at timestamptz not null default now(),
  primary key (entry_id, user_id, kind)
);
create index if not exists entry_reactions_user on entry_reactions (user_id);
select shared_rows('entry_reactions', _insert => '{entry_id, user_id, kind}', _delete => true);
select refuse_restricted_in('entry_reactions', null, 'user_id');
select limit_a_day('entry_reactions', 300, 'reactions');

create table if not exists entry_views (
  entry_id uuid not null references journal_entries on delete cascade,
  viewer_id uuid not null default auth.uid() references accounts on delete cascade,
  primary key (entry_id, viewer_id)
);
create index if not exists entry_views_viewer on entry_views (viewer_id);
-- Only how many looked can be read, by the page's writer.
select shared_rows('entry_views', _read => '{entry_id}', _insert => '{entry_id, viewer_id}');

create or replace function private.my_pages() returns setof uuid
language sql stable security definer set search_path = public as $$ select id from journal_entries where user_id = auth.uid() $$;
grant execute on function private.my_pages to authenticated;

create policy "own reactions" on entry_reactions for select to authenticated using (user_id = (select auth.uid()));
create policy "reactions to one's pages" on entry_reactions for select to authenticated
  using (entry_id in (select private.my_pages()) and user_id not in (select private.out_of_reach()));
create policy "reacting to others' pages" on entry_reactions for insert to authenticated with check (
  user_id = (select auth.uid())
  and exists (select from journal_entries page where page.id = entry_id and page.user_id <> (select auth.uid()))
);
create policy "taking back a reaction" on entry_reactions for delete to authenticated using (user_id = (select auth.uid()));
create policy "looks at one's pages" on entry_views for select to authenticated using (entry_id in (select private.my_pages()));
create policy "looking at others' pages" on entry_views for insert to authenticated with check (
  viewer_id = (select auth.uid())
  and exists (select from journal_entries page where page.id = entry_id and page.user_id <> (select auth.uid()))
);

/* Tells a writer of a reaction, once a person and page: taken back and sent again it is no news. */
create or replace function tell_of_reaction() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _owner uuid := (select user_id from journal_entries where id = new.entry_id);
begin
  perform private.take_turns('reactions', new.user_id);
  if not private.was_told(_owner, new.user_id, 'post_liked', new.entry_id) then
    perform notify(_owner, new.user_id, 'post_liked', 'entry', new.entry_id::text, null,
      jsonb_build_object('entry_id', new.entry_id, 'preview', private.quote_page(new.entry_id)));
  end if;
  return null;
end $$;
create or replace trigger tell_of_reaction after insert on entry_reactions for each row execute function tell_of_reaction();

create or replace trigger forget_notices after delete on journal_entries
  for each row execute function forget_notices_about('post_liked', 'post_commented', 'comment_replied');

-- For staff ---------------------------------------------------------------------------------------------------------

create or replace function private.item_comment(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select author_id, body, '{}'::text[], created_at, case when removed_at is null then 'shown' else 'removed' end
  from entry_comments where id = private.id_in(_id) and deleted_at is null
$$;
select keep_staff_author('entry_comments', 'comment', 'author_id');

create or replace function private.take_down_comment(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  update entry_comments set removed_at = coalesce(removed_at, now()) where id::text = _id
$$;
create or replace function private.put_back_comment(_id text) returns void
language sql security definer set search_path = public as $$
  update entry_comments set removed_at = null where id::text = _id
$$;
