-- What people share with everybody, in one list, and searching in it.

/*
 * What everybody reads below a page, for its card: how many replies, and the oldest. Private notes don't count, nor do answers to
 * a reply that is gone, since the page doesn't show them either.
 */
create or replace function private.replies_on_card(_entry uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  with readable as materialized (
    select c.id, c.parent_id, c.author_id, c.body, c.created_at from entry_comments c
    where c.entry_id = _entry and c.visibility = 'public' and c.deleted_at is null and c.removed_at is null
      and c.author_id not in (select private.out_of_reach()) and not blocked_between(c.author_id, c.owner_id)
  ),
  shown as (select * from readable where parent_id is null or parent_id in (select id from readable))
  select jsonb_build_object(
    'replies', (select count(*) from shown),
    'first_reply', (select jsonb_build_object('id', id, 'name', private.name_of(author_id), 'body', left(body, 200))
      from shown order by created_at limit 1)
  )
$$;

/* A page as a card shows it. Whether the caller may read it is asked before. */
create or replace function private.page_row(_id uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'id', e.id, 'opening', e.opening, 'mood', e.mood, 'created_at', e.created_at, 'date', e.date, 'mine', e.user_id = auth.uid(),
    'author', private.face_of(e.user_id, false),
    'photo', (select url from journal_media where entry_id = e.id order by sort_order limit 1),
    'my_kinds', (select coalesce(jsonb_agg(kind), '[]') from entry_reactions where entry_id = e.id and user_id = auth.uid()),
    'counts', case when e.user_id = auth.uid() then (
      select jsonb_build_object('felt', count(*) filter (where kind = 'felt'), 'thanks', count(*) filter (where kind = 'thanks'),
        'views', (select count(*) from entry_views where entry_id = e.id))
      from entry_reactions where entry_id = e.id) end
  ) || case when e.is_published and e.comment_mode in ('both', 'public') then private.replies_on_card(e.id)
    else '{"replies": 0, "first_reply": null}' end
  from journal_entries e where e.id = _id
$$;

/*
 * Shared pages and thoughts of a stretch of time, the newest first: openings alone, with the caller's own reactions, the oldest
 * reply, and for the author of each how many there are. `_circles`: only of people in the caller's circles, with the pages that
 * those opened their diary for.
 *
 * Where there are more than fit, everybody's five newest come before anybody's sixth. Thoughts without a name are taken together
 * for this: counted by writer they would soon have one. It looks back in growing steps until that much is found.
 */
create or replace function feed(_from timestamptz, _to timestamptz, _circles boolean default false, _limit int default 60)
returns setof jsonb language plpgsql stable security definer set search_path = public as $$
declare
  _me uuid := auth.uid();
  _apart uuid[] := array(select private.out_of_reach());
  _friends uuid[] := array(select private.my_pen_friends());
  _mates uuid[] := case when _circles then array(select id from circle_mates()) end;
  _open uuid[] := case when _circles then array(select private.open_diaries()) else '{}' end;
  _most int := least(greatest(coalesce(_limit, 60), 1), 100);
  _look int := 4 * _most;
  _found jsonb;
  _looked int;
  _fit int;
begin
  if _me is null then return; end if;
  loop
    with pages as (
      select e.id, e.shared_at as at, e.user_id as writer, 'entry' as kind, true as is_published
      from journal_entries e join accounts a on a.id = e.user_id
      where e.is_published and e.shared_at >= _from and e.shared_at < _to
        and not a.is_seed and (not a.is_private or a.id = _me or a.id = any (_friends) or a.id = any (_open))
        and a.id <> all (_apart) and (not _circles or a.id = any (_mates))
      order by e.shared_at desc limit _look
    ),
    opened as (
      select e.id, e.created_at as at, e.user_id as writer, 'entry' as kind, false as is_published from journal_entries e
      where not e.is_published and e.user_id = any (_open) and e.created_at >= _from and e.created_at < _to
        and e.user_id <> all (_apart) and not private.is_moderated(e.user_id, e.date)
      order by e.created_at desc limit _look
    ),
    said as (
      select t.id, t.created_at as at, case when not t.is_anonymous then t.user_id end as writer, 'thought' as kind, true as is_published
      from thoughts t join accounts a on a.id = t.user_id
      where t.is_public and (t.removed_at is null or a.id = _me) and t.created_at >= _from and t.created_at < _to and not a.is_seed
        and (t.is_anonymous or a.id <> all (_apart))
        -- A nameless one among one's circles would soon have a name.
        and (not _circles or (not t.is_anonymous and a.id = any (_mates)))
      order by t.created_at desc limit _look
    ),
    newest as (
      select *, row_number() over (partition by writer order by at desc) <= case when writer is null then 15 else 5 end as fits
      from (select * from pages union all select * from opened union all select * from said order by at desc limit _look) shared
    ),
    chosen as (select * from newest order by fits desc, at desc limit _most)
    select (select jsonb_agg(to_jsonb(c) order by c.at desc) from chosen c), count(*), count(*) filter (where fits)
    into _found, _looked, _fit from newest;
    exit when _fit >= _most or _looked < _look;
    _look := _look * 5;
  end loop;
  return query
  select case f.kind
    when 'thought' then (select private.thought_row(t) || jsonb_build_object('kind', 'thought', 'at', f.at, 'first_reply', (
      select jsonb_build_object('id', r.id, 'body', left(r.body, 200), 'name', case when not r.is_anonymous then private.name_of(r.user_id)
        when r.user_id = _me then 'You, as a member' else 'A member' end)
      from private.replies_to(t) r order by r.created_at limit 1
    )) from thoughts t where t.id = f.id)
    else private.page_row(f.id) || jsonb_build_object('kind', 'entry', 'at', f.at, 'for_circles', not f.is_published)
  end
  from jsonb_to_recordset(_found) f (id uuid, at timestamptz, kind text, is_published boolean) order by f.at desc;
end $$;
grant execute on function feed to authenticated;

/* People, one's own pages, and everybody's thoughts that hold some words; ten of each. */
create or replace function find(_text text) returns jsonb
language plpgsql stable security definer set search_path = public set plan_cache_mode = force_custom_plan as $$
declare
  -- Nobody looks for as much as that, and it would hold others up.
  _said text := case when octet_length(_text) <= 1000 then trim(_text) end;
  _whole tsquery := websearch_to_tsquery('simple', normalize(_said, nfc)) || websearch_to_tsquery('simple', normalize(_said, nfd));
  _like text := private.pattern_of(_said);
begin
  if auth.uid() is null or coalesce(char_length(_said), 0) < 2 then return '{"people": [], "pages": [], "thoughts": []}'; end if;
  return jsonb_build_object(
    'people', (select coalesce(jsonb_agg(to_jsonb(p)), '[]') from find_people(_said, 10) p),
    'pages', (select coalesce(jsonb_agg(jsonb_build_object('id', id, 'date', date, 'content', content) order by is_whole desc, date desc), '[]') from (
      select e.id, e.date, e.content, e.fts @@ _whole as is_whole from journal_entries e
      where e.user_id = auth.uid() and (e.fts @@ _whole or e.plain like _like)
      -- Whole words first: "art" is also in "started".
      order by is_whole desc, e.date desc limit 10) own),
    'thoughts', (select coalesce(jsonb_agg(private.thought_row(t) order by t.created_at desc), '[]') from (
      select t.* from thoughts t join accounts a on a.id = t.user_id
      where t.plain like _like
        and not t.is_anonymous and t.is_public and not a.is_seed
        and (t.removed_at is null or a.id = auth.uid()) and a.id not in (select private.out_of_reach())
      order by t.created_at desc limit 10) t)
  );
end $$;
grant execute on function find to authenticated;
