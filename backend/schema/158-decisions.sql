-- What staff decide about items and people, and the second look that these can ask for.

/* "paused until 3 Jan 2027, 14:00 UTC"; null without a pause. */
create or replace function private.pause_words(_pause user_restrictions) returns text language sql stable as $$
  select case _pause.kind when 'timeout' then 'paused' when 'suspend' then 'suspended' when 'ban' then 'banned' end
    || coalesce(' until ' || to_char(_pause.ends_at at time zone 'UTC', 'FMDD Mon YYYY, HH24:MI "UTC"'), '')
$$;

/* Tells somebody of their pause or warning. The reason comes first: a phone's own notices are cut. Staff are never named. */
create or replace function private.tell_restriction(_row user_restrictions) returns void
language plpgsql security definer set search_path = public as $$
begin
  if _row.is_silent then return; end if;
  perform notify(_row.user_id, null, 'restriction_notice', 'restriction', _row.id::text,
    case _row.kind
      when 'warn' then 'A warning from the people who look after Wendlow: '
      when 'ban' then 'You can no longer post to others. The reason: '
      else 'Posting to others is paused until ' || to_char(_row.ends_at at time zone zone_of(_row.user_id), 'FMDD Mon, HH24:MI')
        || '. The reason: '
    end || coalesce(_row.reason, '') || case when _row.kind <> 'warn' then
      case when _row.reason ~ '[.!?…]$' then '' else '.' end || ' Your journal and everything private keep working.' else '' end,
    jsonb_build_object('restriction_id', _row.id, 'kind', _row.kind));
end $$;

/* Pauses or warns somebody, without a word to them where `_silent`. */
create or replace function private.restrict(
  _user uuid, _kind text, _hours int, _reason text, _rule text, _silent boolean default false, _id uuid default null
) returns void language plpgsql security definer set search_path = public as $$
declare
  _row user_restrictions;
begin
  if private.staff_rank(_user) > 0 then
    -- Of two who ban each other at one moment, the second is no longer staff.
    perform private.take_turns('decisions about staff', '00000000-0000-0000-0000-000000000000');
    perform private.need_staff('members.pause');
  end if;
  -- Without a name they couldn't get past the welcome, which takes none in a pause.
  update accounts set display_name = username where id = _user and display_name = '' and was_named and _kind <> 'warn';
  insert into user_restrictions (id, user_id, kind, reason, rule, ends_at, is_silent)
  values (coalesce(_id, gen_random_uuid()), _user, _kind, _reason, _rule,
    case when _kind in ('timeout', 'suspend') then now() + make_interval(hours => _hours) end, _silent)
  returning * into _row;
  perform private.tell_restriction(_row);
end $$;

/* The account of whoever wrote an item: theirs at that time, or the one with which they came back. */
create or replace function private.account_of(_author uuid, _address_hash text) returns uuid
language sql stable security definer set search_path = public as $$
  select coalesce(
    (select id from accounts where id = _author),
    (select u.id from auth.users u join accounts using (id) where _address_hash = private.address_hash(u.email) limit 1)
  )
$$;

/* Whose account an item is about. Where it is several people's, the caller's own if they are one of them. */
create or replace function private.account_behind(_type text, _id text) returns uuid
language sql stable security definer set search_path = public as $$
  select case when private.is_also_ones_own(_type, _id) then auth.uid() else coalesce(
    private.account_of(author, (select address_hash from reported_items where (target_type, target_id) = (_type, _id))), author
  ) end from private.author_of(_type, _id) author
$$;

/* What a notice quotes of an item, so that its writer knows which one it is about. Staff read no words of a page there. */
create or replace function private.quote_item(_type text, _id text) returns text language plpgsql stable as $$
begin
  if _type = 'entry' then return private.quote_page(private.id_in(_id)); end if;
  return (select left(words, 120) from private.item_of(_type, _id));
end $$;

/*
 * Decides about an item or its author. An item is decided once: whoever comes second is told who was first. Warnings, pauses
 * and bans always count, and leave the item waiting. `_pause` is the id that the phone gives one of these: sent again, because
 * the answer got lost, it is the same one, and its person reads the newer reason.
 */
create or replace function admin_resolve(
  _type text, _id text, _action text, _reason text default null, _hours int default null, _rule text default null,
  _pause uuid default null
) returns jsonb language plpgsql security definer set search_path = public as $$
declare
  _about_person boolean := _action in ('warn', 'timeout', 'suspend', 'ban');
  _author uuid;
  _kept reported_items;
  _before moderation_actions;
  _laid user_restrictions;
begin
  perform private.need_staff(case when _action = 'ban' then 'members.ban' when _about_person then 'members.pause' else 'queue.review' end);
  if _action not in ('dismiss', 'approve', 'remove', 'unpublish', 'warn', 'timeout', 'suspend', 'ban')
    or (_action in ('timeout', 'suspend') and coalesce(_hours, 0) not between 1 and 720)
  then
    raise exception 'not a decision';
  end if;
  _reason := nullif(trim(_reason), '');
  if _action not in ('dismiss', 'approve') and coalesce(char_length(_reason), 0) not between 3 and 500 then
    raise exception 'reason required';
  end if;
  perform private.take_turns('decisions ' || _type || ' ' || _id, '00000000-0000-0000-0000-000000000000');
  select * into _kept from reported_items where (target_type, target_id) = (_type, _id);
  _author := private.account_behind(_type, _id);
  if _author is not null then perform private.need_rank_over(_author); end if;
  if _type <> 'user' and private.is_waiting(_type, _id) is not true then raise exception 'staff:not_allowed' using errcode = '42501'; end if;
  -- Nobody may warn the person of such a case, or act on it here: that has a lane of its own.
  if (private.is_child_case(_type, _id) and not private.staff_may('reports.child_safety'))
    or (_action <> 'dismiss' and case when _about_person and _type = 'user' then private.is_about_child(_type, _id)
      else private.is_child_case(_type, _id) end)
  then
    raise exception 'staff:not_allowed' using errcode = '42501';
  end if;
  -- They would be told of it. Who doesn't see the lane knows of no case, and can't give it away.
  if _about_person and private.staff_may('reports.child_safety') and private.has_child_case(_author) then
    raise exception 'staff:child_case';
  end if;
  if _action = 'dismiss' and private.is_preserved(_type, _id) then raise exception 'staff:preserved'; end if;

  if _about_person then
    if exists (select from accounts where id = _author) then
      -- Pressed again, because the answer got lost, it is the same decision. Older apps tell it by its item and words.
      select r.* into _laid
      from user_restrictions r join moderation_actions a on a.target_user_id = r.user_id and a.created_at = r.created_at
      where r.user_id = _author and r.kind = _action and a.actor_id = auth.uid() and r.lifted_at is null
        and case when r.id = _pause then r.created_at > now() - interval '1 hour' else
          r.reason = _reason and (a.target_type, a.target_id) = (_type, _id) and r.created_at > now() - interval '10 minutes'
            and (r.ends_at is null or r.ends_at = r.created_at + make_interval(hours => _hours)) end
      order by r.id = _pause desc nulls last limit 1;
      if found then
        if _laid.reason <> _reason then
          update user_restrictions set reason = _reason, rule = _rule where id = _pause returning * into _laid;
          delete from notifications where user_id = _author and type = 'restriction_notice' and target_id = _pause::text;
          perform private.tell_restriction(_laid);
          perform private.log_action('corrected', _type, _id, _author, _reason);
        end if;
        return '{"ok": true}';
      end if;
      perform private.restrict(_author, _action, _hours, _reason, _rule,
        _id => (select _pause where not exists (select from user_restrictions where id = _pause)));
    elsif _kept.address_hash is not null and _action <> 'warn' then
      -- They have left. It counts when they come back.
      insert into ended_pauses as p (id, address_hash, kind, reason, rule, starts_at, ends_at)
      values (coalesce(_pause, gen_random_uuid()), _kept.address_hash, _action, _reason, _rule, now(),
        case when _action <> 'ban' then now() + make_interval(hours => _hours) end)
      on conflict (id) do update set reason = excluded.reason, rule = excluded.rule where p.address_hash = excluded.address_hash;
    else
      raise exception 'nobody to decide about';
    end if;
    perform private.log_action(_action, _type, _id, _author, _reason);
    return '{"ok": true}';
  end if;

  if not exists (select from reports where target_type = _type and coalesce(target_id, id::text) = _id and status = 'open')
    and not exists (select from private.held_items() h where (h.target_type, h.target_id) = (_type, _id))
  then
    select * into _before from moderation_actions
    where (target_type, target_id) = (_type, _id) and action in ('dismiss', 'approve', 'remove', 'unpublish', 'preserve')
    order by created_at desc limit 1;
    -- The same once more, because the answer got lost.
    if (_before.actor_id, _before.action) = (auth.uid(), _action) then return '{"ok": true}'; end if;
    return jsonb_build_object('handled_by', coalesce(private.name_of(_before.actor_id), 'somebody else'));
  end if;
  if _action in ('remove', 'unpublish') then
    -- What its author has deleted meanwhile needs no removing.
    if exists (select from private.item_of(_type, _id)) then
      if not private.take_down(_type, _id, _reason) then raise exception 'this kind stays'; end if;
      perform notify(_author, null, 'moderation_notice', null, null,
        case _action when 'unpublish' then 'A page you shared was made private again. The reason: '
          else 'Something you posted was taken down. The reason: ' end || _reason,
        jsonb_build_object('kind', 'removed', 'target_type', _type, 'target_id', _id, 'preview', private.quote_item(_type, _id)));
    end if;
  elsif _action = 'approve' then
    perform private.put_back(_type, _id);
  elsif _kept.hidden_at is not null and not exists (select from kept_records where (target_type, target_id) = (_type, _id)) then
    -- Hidden for a child's sake, and nothing was wrong. What was taken down for another reason stays down.
    update reported_items set hidden_at = null where (target_type, target_id) = (_type, _id);
    if (
      select action from moderation_actions
      where (target_type, target_id) = (_type, _id) and action in ('remove', 'unpublish', 'approve', 'overturn')
      order by created_at desc limit 1
    ) in ('remove', 'unpublish') is not true then
      perform private.put_back(_type, _id);
    end if;
  end if;
  update reports set status = 'closed' where target_type = _type and coalesce(target_id, id::text) = _id and status = 'open';
  update reported_items set keep_until = greatest(now() + interval '90 days', keep_until)
  where (target_type, target_id) = (_type, _id);
  perform private.log_action(_action, _type, _id, _author, _reason);
  return '{"ok": true}';
end $$;
grant execute on function admin_resolve to authenticated;

/* Ends a pause early, and with it what its person says against it. Answers how they are restricted still, if at all. */
create or replace function admin_lift(_restriction_id uuid, _reason text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _row user_restrictions;
begin
  perform private.need_staff('members.pause');
  -- Before the pause, as whoever answers an appeal does.
  perform from appeals where (target_type, target_id, status) = ('restriction', _restriction_id::text, 'open') for update;
  select * into _row from user_restrictions where id = _restriction_id for update;
  if not found then raise exception 'no such pause'; end if;
  perform private.need_rank_over(_row.user_id);
  if _row.kind = 'ban' then perform private.need_staff('members.ban'); end if;
  if private.is_preserved('restriction', _restriction_id::text) then raise exception 'staff:preserved'; end if;
  if _row.lifted_at is null then
    update user_restrictions set lifted_at = now() where id = _restriction_id;
    update appeals set status = 'closed', answered_by = auth.uid(), answered_at = now()
    where (target_type, target_id, status) = ('restriction', _restriction_id::text, 'open');
    perform notify(_row.user_id, null, 'restriction_notice', 'restriction', _restriction_id::text,
      case when is_restricted(_row.user_id) then 'One of the limits on your posting was lifted.'
        else 'You can post to others again.' end,
      jsonb_build_object('restriction_id', _restriction_id, 'kind', 'lifted'));
    perform private.log_action('lift', 'restriction', _restriction_id::text, _row.user_id, nullif(trim(_reason), ''));
  end if;
  return jsonb_build_object('left', (select private.pause_words(r) from private.restriction_of(_row.user_id) r));
end $$;
grant execute on function admin_lift to authenticated;

/*
 * Answers somebody who asked for a second look. Nobody judges their own decision while another could. "over": what they ask about
 * holds no more, so that nothing was kept, and they aren't told that it was.
 */
create or replace function admin_answer_appeal(_appeal_id uuid, _overturn boolean, _note text default null) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _row appeals;
  _pause user_restrictions;
  _outcome text := case when _overturn then 'overturn' else 'uphold' end;
  _is_over boolean;
  _done jsonb := '{"ok": true}';
begin
  perform private.need_staff('queue.review');
  select * into _row from appeals where id = _appeal_id for update;
  if not found then raise exception 'no such appeal'; end if;
  perform private.need_rank_over(_row.user_id);
  if private.is_child_case(_row.target_type, _row.target_id) then perform private.need_staff('reports.child_safety'); end if;
  if _row.target_type = 'restriction' then
    select * into _pause from user_restrictions where id::text = _row.target_id;
    if _pause.kind = 'ban' then perform private.need_staff('members.ban'); end if;
  end if;
  _is_over := not _overturn and case _row.target_type when 'restriction' then _pause.lifted_at is not null
    else exists (select from private.item_of(_row.target_type, _row.target_id) where state = 'shown') end;
  if _is_over then _done := '{"ok": true, "over": true}'; end if;
  if _row.status <> 'open' then
    -- The same once more, because the answer got lost.
    if _row.answered_by = auth.uid() and exists (
      select from moderation_actions where (target_type, target_id, action) = (_row.target_type, _row.target_id, _outcome)
        and created_at = _row.answered_at
    ) then
      return _done;
    end if;
    return jsonb_build_object('handled_by', coalesce(private.name_of(_row.answered_by), 'somebody else'));
  end if;
  if private.left_to(_row.target_type, _row.target_id, _row.user_id, true) is not null then raise exception 'appeal:own'; end if;
  if private.is_preserved(_row.target_type, _row.target_id) then raise exception 'staff:preserved'; end if;
  if _overturn then
    if _row.target_type = 'restriction' then
      update user_restrictions set lifted_at = now() where id::text = _row.target_id and lifted_at is null;
    elsif not private.put_back(_row.target_type, _row.target_id) then
      raise exception 'this kind stays';
    else
      update reported_items set hidden_at = null where (target_type, target_id) = (_row.target_type, _row.target_id);
    end if;
  end if;
  update appeals set status = 'closed', answered_by = auth.uid(), answered_at = now() where id = _appeal_id;
  if not _is_over then
    perform notify(_row.user_id, null, case _row.target_type when 'restriction' then 'restriction_notice' else 'moderation_notice' end,
      null, null,
      case when _overturn then 'We looked again and changed the decision.' else 'We looked again and kept the decision.' end
        || coalesce(' ' || nullif(trim(_note), ''), ''),
      -- Somebody may have asked about several decisions.
      jsonb_build_object('kind', case when _overturn then 'lifted' else 'kept' end, 'preview', coalesce(
        case when not _pause.is_silent then left(_pause.reason, 120) end, private.quote_item(_row.target_type, _row.target_id)
      )));
  end if;
  perform private.log_action(_outcome, _row.target_type, _row.target_id,
    _row.user_id, nullif(trim(_note), ''));
  return _done;
end $$;
grant execute on function admin_answer_appeal to authenticated;

-- Pauses that outlive an account ------------------------------------------------------------------------------------

select amend('ended_pauses', 'laid without a word', 'alter table ended_pauses add is_silent boolean not null default false');
create table if not exists ended_pauses (
  id uuid primary key default gen_random_uuid(),
  address_hash text not null,
  kind text not null,
  reason text,
  rule text,
  starts_at timestamptz not null,
  ends_at timestamptz,
  is_silent boolean not null default false
);
-- Bans from before that was kept: each was laid at one moment with what staff preserved.
select amend('ended_pauses', 'bans for a child''s sake', $$
  update ended_pauses set is_silent = true
  where kind = 'ban' and starts_at in (select created_at from moderation_actions where action = 'preserve')
$$);
select amend('user_restrictions', 'bans for a child''s sake', $$
  update user_restrictions set is_silent = true
  where kind = 'ban' and starts_at in (select created_at from moderation_actions where action = 'preserve')
$$);
create index if not exists ended_pauses_address on ended_pauses (address_hash);
alter table ended_pauses enable row level security;

create or replace function keep_pauses() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  insert into ended_pauses (address_hash, kind, reason, rule, starts_at, ends_at, is_silent)
  select private.address_hash(u.email), r.kind, r.reason, r.rule, r.starts_at, r.ends_at, r.is_silent
  from user_restrictions r join auth.users u on u.id = r.user_id
  where r.user_id = old.id and u.email is not null and r.kind <> 'warn' and r.lifted_at is null
    and (r.ends_at is null or r.ends_at > now());
  return old;
end $$;
-- The rows of auth.users go first, and their addresses with them.
create or replace trigger keep_pauses before delete on auth.users for each row execute function keep_pauses();

/* Who comes back with the same address is where they were, and reads why: so they can appeal. */
create or replace function lay_pauses() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _laid user_restrictions;
begin
  for _laid in
    with known as (
      delete from ended_pauses where address_hash = private.address_hash(new.email) returning *
    )
    insert into user_restrictions (user_id, kind, reason, rule, starts_at, ends_at, is_silent)
    select new.id, kind, reason, rule, starts_at, ends_at, is_silent from known where ends_at is null or ends_at > now()
    returning *
  loop
    perform private.tell_restriction(_laid);
  end loop;
  return null;
end $$;
-- After `make_account`, by its name.
create or replace trigger make_account_pauses after insert on auth.users
  for each row when (new.email is not null) execute function lay_pauses();
