-- What is to go out at a chosen time: reminders for oneself and for a circle, and messages to its chat.

create table if not exists scheduled_items (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references accounts on delete cascade,
  kind text not null check (kind in ('remind_me', 'remind_circle', 'message')),
  -- Empty for what reminds oneself: that doesn't go with a circle.
  circle_id uuid references circles on delete cascade,
  channel_id uuid,
  body text not null check (char_length(body) <= 10000 and body ~ '\S'),
  fire_at timestamptz not null,
  status text not null default 'pending' check (status in ('pending', 'sent', 'refused')),
  -- Why it was refused.
  note text,
  created_at timestamptz not null default now(),
  check ((circle_id is null) = (kind = 'remind_me')),
  foreign key (channel_id, circle_id) references circle_channels (id, circle_id) on delete cascade
);
create index if not exists scheduled_items_user on scheduled_items (user_id);
create index if not exists scheduled_items_circle on scheduled_items (circle_id);
create index if not exists scheduled_items_channel on scheduled_items (channel_id);
create index if not exists scheduled_items_due on scheduled_items (fire_at) where status = 'pending';
select own_rows('scheduled_items', _read_only => true);

/* Whether somebody may have something said in a circle: refuses where they aren't in it, or may not write to others. */
create or replace function private.need_circle_voice(_circle uuid, _user uuid) returns void
language plpgsql stable security definer set search_path = public as $$
begin
  if not exists (select from circle_members where (circle_id, user_id) = (_circle, _user)) then
    raise exception 'schedule:not_member';
  end if;
  perform refuse_restricted(_user);
  perform refuse_without_terms(_user);
end $$;

/*
 * Keeps something for later, and gives its id. The same `_id` again is the same item, with the newest words and time: its
 * answer was lost. Once it has gone out it isn't changed any more, and other words are another item. What couldn't be sent
 * waits anew.
 */
create or replace function schedule_item(
  _kind text, _circle uuid, _channel uuid, _body text, _fire_at timestamptz, _id uuid default null
) returns uuid language plpgsql security definer set search_path = public as $$
declare
  _old scheduled_items;
begin
  if auth.uid() is null then raise exception 'not signed in' using errcode = '42501'; end if;
  if _kind = 'remind_me' then
    _circle := null;
    _channel := null;
  end if;
  -- A minute, less what the request may have taken, and the year with a clock that goes wrong by as much.
  if coalesce(_fire_at < now() + interval '20 seconds', true) then raise exception 'schedule:too_soon'; end if;
  if _fire_at > now() + interval '365 days 1 minute' then raise exception 'schedule:too_far'; end if;
  if _kind is distinct from 'remind_me' then perform private.need_circle_voice(_circle, auth.uid()); end if;
  if _kind = 'remind_circle' and not host_live() then raise exception 'schedule:host_off'; end if;

  perform private.take_turns('scheduled_items', auth.uid());
  if _circle is not null then perform private.take_turns('scheduled_items', _circle); end if;
  loop
    select * into _old from scheduled_items where id = _id for update;
    if _old.user_id <> auth.uid() then raise exception 'not yours' using errcode = '42501'; end if;
    exit when _old.status is distinct from 'sent';
    if _old.body = trim(_body) then raise exception 'schedule:gone_out'; end if;
    -- Told by both, so that a lost answer doesn't double this one either.
    _id := md5(_id || trim(_body))::uuid;
  end loop;

  if _kind = 'remind_me' then
    if 10 <= (
      select count(*) from scheduled_items
      where user_id = auth.uid() and kind = 'remind_me' and status = 'pending' and id is distinct from _id
    ) then
      raise exception 'schedule:limit_me';
    end if;
  elsif 5 <= (
    select count(*) from scheduled_items
    where (circle_id, user_id) = (_circle, auth.uid()) and status = 'pending' and id is distinct from _id
  ) then
    raise exception 'schedule:limit_person_circle';
  elsif 20 <= (
    -- What people who have left had waiting is never sent, and nobody there could cancel it.
    select count(*) from scheduled_items join circle_members using (circle_id, user_id)
    where circle_id = _circle and status = 'pending' and id is distinct from _id
  ) then
    raise exception 'schedule:limit_circle';
  end if;
  if _old.id is null then perform private.count_today('scheduled_items', 200); end if;

  insert into scheduled_items as item (id, user_id, kind, circle_id, channel_id, body, fire_at)
  values (coalesce(_id, gen_random_uuid()), auth.uid(), _kind, _circle, _channel, trim(_body), _fire_at)
  on conflict (id) do update set kind = excluded.kind, circle_id = excluded.circle_id, channel_id = excluded.channel_id,
    body = excluded.body, fire_at = excluded.fire_at, status = 'pending', note = null
  where item.user_id = excluded.user_id
  returning id into _id;
  return _id;
end $$;
grant execute on function schedule_item to authenticated;

/* Takes back what still waits. What is cancelled already stays so; what has gone out is refused. */
create or replace function cancel_scheduled(_id uuid) returns void
language plpgsql security definer set search_path = public as $$
begin
  delete from scheduled_items where id = _id and user_id = auth.uid() and status = 'pending';
  if not found and exists (select from scheduled_items where id = _id and user_id = auth.uid()) then
    raise exception 'schedule:gone_out';
  end if;
end $$;
grant execute on function cancel_scheduled to authenticated;

/* Sends one item, or refuses as the chat would refuse its writer at this moment. */
create or replace function private.send_scheduled(_item scheduled_items) returns void
language plpgsql security definer set search_path = public as $$
begin
  if _item.kind = 'remind_me' then
    perform notify(_item.user_id, null, 'reminder', 'scheduled_item', _item.id::text, _item.body);
  elsif _item.kind = 'message' then
    perform private.say_in_circle(_item.circle_id, _item.channel_id, _item.user_id, _item.body);
  else
    if not host_live() then raise exception 'schedule:host_off'; end if;
    -- The host asks nobody, and says whose words these are. They go with their writer's account.
    perform private.need_circle_voice(_item.circle_id, _item.user_id);
    perform private.say_in_circle(_item.circle_id, _item.channel_id, null,
      left('Reminder from ' || private.names_of(array[_item.user_id]) || ': ' || _item.body, 10000),
      jsonb_build_object('about', _item.user_id, 'by', _item.user_id));
  end if;
end $$;

create or replace function due_scheduled() returns void language plpgsql security definer set search_path = public as $$
declare
  _item scheduled_items;
begin
  for _item in
    -- What a phone reminds of is in the inbox when it does: many tap on it at once.
    select * from scheduled_items
    where status = 'pending' and fire_at <= now() + case kind when 'remind_me' then interval '10 seconds' else '0' end
    order by fire_at, created_at limit 100 for update skip locked
  loop
    begin
      perform private.send_scheduled(_item);
      update scheduled_items set status = 'sent' where id = _item.id;
    exception
      -- Two writers were in each other's way: the next round sends it.
      when transaction_rollback then raise;
      when others then update scheduled_items set status = 'refused', note = left(sqlerrm, 200) where id = _item.id;
    end;
  end loop;

  if private.is_time_for('old reminders', '1 day') then
    delete from scheduled_items where status <> 'pending' and fire_at < now() - interval '30 days';
  end if;
end $$;
