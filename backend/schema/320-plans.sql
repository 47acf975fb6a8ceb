-- Plans: a number of days toward one aim, with a task a day and linked habits, alone or together. Their week steps have a
-- file of their own.

/* The rests among what was sent: [{from, to, by}]. */
create or replace function private.sound_rests(_sent jsonb) returns jsonb language sql immutable as $$
  select jsonb_path_query_array(_sent, 'strict $[*] ? (
    @.from like_regex "^[0-9]{4}-[0-9]{2}-[0-9]{2}$" && @.to like_regex "^[0-9]{4}-[0-9]{2}-[0-9]{2}$"
    && @.from.datetime("YYYY-MM-DD") <= @.to.datetime("YYYY-MM-DD")
  )')
$$;

grant execute on function private.sound_rests to authenticated;

-- Team goals, pen friends and week steps come with their own files, which say it anew there.
create or replace function private.my_visions() returns setof uuid language sql stable as $$ select null::uuid where false $$;
create or replace function private.my_pen_friends() returns setof uuid language sql stable as $$
  select null::uuid where false
$$;
create or replace function private.steps_toward(_plan uuid, _user uuid) returns setof day language sql stable as $$
  select null::day where false
$$;

select amend('plans', 'the words of all who finish it', $$
  alter table plans drop constraint plans_outcome_reflection_check,
    add constraint plans_outcome_reflection_check check (char_length(outcome_reflection) <= 50000)
$$);
select amend('plans', 'a hundred rests, each with its days', $$
  alter table plans drop constraint plans_rests_check;
  update plans set rests = jsonb_path_query_array(private.sound_rests(rests), '$[0 to 99]') where rests <> '[]';
  alter table plans add constraint plans_rests_check check (
    jsonb_typeof(rests) = 'array' and octet_length(rests::text) <= 20000 and jsonb_array_length(rests) <= 100
    and private.sound_rests(rests) = rests
  )
$$);
select amend('plans', 'when it was changed', 'alter table plans add updated_at timestamptz not null default now()');
create table if not exists plans (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null references accounts on delete cascade,
  title text not null check (char_length(title) between 1 and 80),
  description text not null default '' check (char_length(description) <= 2000),
  type text not null default 'custom' check (type in ('fitness', 'business', 'wellness', 'journaling', 'learning', 'custom')),
  duration_days int not null check (duration_days between 1 and 365),
  start_date day not null,
  is_shared boolean not null default false,
  completed_at timestamptz,
  -- The app takes 5000 from each who leads it.
  outcome_reflection text check (char_length(outcome_reflection) <= 50000),
  outcome text check (outcome in ('worked', 'partial', 'flopped', 'abandoned')),
  if_then text check (char_length(if_then) <= 200),
  obstacle_plan text check (char_length(obstacle_plan) <= 200),
  -- [{from, to, by}]: days on which the plan stands still.
  rests jsonb not null default '[]' check (
    jsonb_typeof(rests) = 'array' and octet_length(rests::text) <= 20000 and jsonb_array_length(rests) <= 100
    and private.sound_rests(rests) = rests
  ),
  -- The ready program that it was made from.
  template_id text check (template_id ~ '^[a-z0-9-]{1,40}$'),
  -- The team goals' own file makes this a link.
  vision_id uuid,
  circle_id uuid references circles on delete set null,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select keep_updated_at('plans');
create index if not exists plans_owner on plans (owner_id);
drop index if exists plans_circle;
create index if not exists plans_shared on plans (circle_id) where circle_id is not null;
create index if not exists plans_vision on plans (vision_id);

select amend('plan_members', 'without those who were blocked or removed', $$
  delete from plan_members m using plans p
  where p.id = m.plan_id and m.role <> 'owner' and (
    exists (select from blocks where (blocker_id, blocked_id) in ((p.owner_id, m.user_id), (m.user_id, p.owner_id)))
    or exists (select from circle_bans b where (b.circle_id, b.user_id) = (p.circle_id, m.user_id))
  )
$$);
create table if not exists plan_members (
  plan_id uuid not null references plans on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  role text not null default 'member' check (role in ('owner', 'co_lead', 'member', 'buddy')),
  joined_at timestamptz not null default now(),
  primary key (plan_id, user_id)
);
create index if not exists plan_members_user on plan_members (user_id);

select amend('plan_tasks', 'ticked at a time of ours', $$
  update plan_tasks set completed_at = now() where completed_at not between '2000-01-01' and now() + interval '1 day'
$$);
select amend('plan_tasks', 'ticked by others, they outlive their plan', 'alter table plan_tasks alter plan_id drop not null');
select amend('plan_tasks', 'when it was changed',
  'alter table plan_tasks add updated_at timestamptz not null default now()');
create table if not exists plan_tasks (
  id uuid primary key default gen_random_uuid(),
  plan_id uuid references plans on delete cascade,
  -- A day of the plan, not of the calendar: rests move it.
  day_number int not null check (day_number between 1 and 365),
  task_text text not null check (char_length(task_text) between 1 and 200),
  recurring_key text check (char_length(recurring_key) <= 60),
  sort_order int not null default 0,
  is_done boolean not null default false,
  completed_at timestamptz,
  completed_by_user_id uuid references accounts on delete set null,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select keep_updated_at('plan_tasks');
create index if not exists plan_tasks_day on plan_tasks (plan_id, day_number, sort_order, id);
create index if not exists plan_tasks_open on plan_tasks (plan_id, is_done, day_number);
create index if not exists plan_tasks_ticked on plan_tasks (completed_by_user_id, completed_at);

-- Who may see what --------------------------------------------------------------------------------------------------

/* The caller's plans, or those in which they have one of these roles. */
create or replace function private.my_plans(_roles text[] default null) returns setof uuid
language sql stable security definer set search_path = public as $$
  select plan_id from plan_members where user_id = auth.uid() and (_roles is null or role = any (_roles))
$$;
grant execute on function private.my_plans to authenticated;

/* The caller's plans, and from when on they read what others say of their days there. */
create or replace function private.my_plans_since() returns table (id uuid, since timestamptz)
language sql stable security definer set search_path = public as $$
  select plan_id, joined_at from plan_members where user_id = auth.uid()
$$;
grant execute on function private.my_plans_since to authenticated;

/* Plans that run and are offered to a circle of the caller's, by somebody who leads the plan and is still there. */
create or replace function private.offered_plans() returns setof uuid
language sql stable security definer set search_path = public as $$
  select p.id from plans p
  where p.circle_id in (select private.my_circles()) and p.completed_at is null
    and p.owner_id not in (select private.out_of_reach())
    and exists (
      select from plan_members m join circle_members c on c.user_id = m.user_id
      where m.plan_id = p.id and m.role in ('owner', 'co_lead') and c.circle_id = p.circle_id
    )
$$;
grant execute on function private.offered_plans to authenticated;

/*
 * True, once it is the caller's turn to change the tasks of a plan, or of a team goal. The rules ask before a row is taken: two who
 * change all of them in one request, leave the goal or delete it, would otherwise each hold what the other one waits for.
 */
create or replace function private.has_board(_of uuid) returns boolean language plpgsql as $$
begin
  perform private.take_turns('board', _of);
  return true;
end $$;
grant execute on function private.has_board to authenticated;

select shared_rows('plans',
  _update => '{is_shared,completed_at,outcome_reflection,outcome,if_then,obstacle_plan,rests,vision_id,circle_id}',
  _delete => true);
create policy "members see a plan" on plans for select to authenticated using (id in (select private.my_plans()));
create policy "who leads a plan changes it" on plans for update to authenticated
  using (id in (select private.my_plans('{owner,co_lead}')));
create policy "the owner deletes a plan" on plans for delete to authenticated
  using (case when owner_id = (select auth.uid()) then private.has_board(id) end);

select shared_rows('plan_members', _insert => '{plan_id,user_id,role}', _delete => true);
create policy "members see each other" on plan_members for select to authenticated
  using (user_id = (select auth.uid()) or plan_id in (select private.my_plans()));
-- Whoever is in it already hears that they are, also when it is no longer offered.
create policy "joining what a circle is offered" on plan_members for insert to authenticated with check (
  user_id = (select auth.uid()) and role = 'member'
  and (plan_id in (select private.offered_plans()) or plan_id in (select private.my_plans()))
);
create policy "leaving, but for the owner" on plan_members for delete to authenticated
  using (user_id = (select auth.uid()) and role <> 'owner');
create or replace trigger refuse_restricted after insert on plan_members
  for each row when (new.role = 'member') execute function refuse_restricted_writer();

/* Whoever is blocked, or removed from the circle, in the moment in which they join doesn't get in either. */
create or replace function look_again_who_joins() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.hold_blocks(new.user_id, owner_id), private.take_turns('circle', circle_id) from plans where id = new.plan_id;
  if not exists (select from private.offered_plans() id where id = new.plan_id) then
    raise exception 'not offered' using errcode = '42501';
  end if;
  return null;
end $$;
create or replace trigger look_again_who_joins after insert on plan_members
  for each row when (current_user = 'authenticated') execute function look_again_who_joins();

/* A block parts an owner from the members of their plan. */
create or replace function end_blocked_memberships() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from plan_members m using plans p
  where p.id = m.plan_id and m.role <> 'owner'
    and (p.owner_id, m.user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  return null;
end $$;
create or replace trigger end_blocked_memberships after insert on blocks
  for each row execute function end_blocked_memberships();

/* Who is removed from a circle leaves its plans as well. Who leaves it by themselves stays in them. */
create or replace function leave_circle_plans() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('circle', old.circle_id);
  delete from plan_members m using plans p
  where p.id = m.plan_id and p.circle_id = old.circle_id and m.user_id = old.user_id and m.role <> 'owner';
  return null;
end $$;
create or replace trigger leave_circle_plans after delete on circle_members
  for each row when (auth.uid() <> old.user_id) execute function leave_circle_plans();

select shared_rows('plan_tasks',
  _insert => '{id,plan_id,day_number,task_text,recurring_key,sort_order}',
  _update => '{task_text,is_done,completed_at,completed_by_user_id}', _delete => true);
-- One's own days go on telling of a plan that one has left.
create policy "members see the tasks, and everybody what they ticked" on plan_tasks for select to authenticated
  using (completed_by_user_id = (select auth.uid()) or plan_id in (select private.my_plans()));
create policy "members tick" on plan_tasks for update to authenticated
  using (case when plan_id in (select private.my_plans()) then private.has_board(plan_id) end)
  with check (plan_id in (select private.my_plans()));
create policy "who leads a plan adds tasks" on plan_tasks for insert to authenticated
  with check (plan_id in (select private.my_plans('{owner,co_lead}')));
create policy "who leads a plan deletes tasks" on plan_tasks for delete to authenticated
  using (case when plan_id in (select private.my_plans('{owner,co_lead}')) then private.has_board(plan_id) end);

/* Leaves somebody the task that they ticked, as it stands: their day tells of it, whatever becomes of the plan's own. */
create or replace function private.keep_ticked(_task plan_tasks) returns void
language sql security definer set search_path = public as $$
  insert into plan_tasks (day_number, task_text, is_done, completed_at, completed_by_user_id)
  select _task.day_number, _task.task_text, true, _task.completed_at, id from accounts where id = _task.completed_by_user_id
$$;

/* Whoever deletes a task leaves it to another who has done it. With a whole plan, that has been seen to. */
create or replace function leave_ticked_task() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.keep_ticked(old) from plans where id = old.plan_id;
  return old;
end $$;
create or replace trigger leave_ticked_task before delete on plan_tasks for each row
  when (old.is_done and old.completed_by_user_id <> auth.uid()) execute function leave_ticked_task();

/* A task belongs to who leads the plan; its ticks to all, each in their own name, as they stand in one's day. */
create or replace function keep_task_rights() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if new.task_text <> old.task_text and auth.uid() is not null
    and not exists (select from private.my_plans('{owner,co_lead}') id where id = new.plan_id)
  then
    raise exception 'only who leads the plan' using errcode = '42501';
  end if;
  -- Who has left goes on reading what they ticked, but nothing new.
  if old.is_done and (new.task_text <> old.task_text or not new.is_done) and not exists (
    select from plan_members where (plan_id, user_id) = (old.plan_id, old.completed_by_user_id)
  ) then
    perform private.keep_ticked(old);
    old.completed_by_user_id := null;
    new.completed_by_user_id := null;
  end if;
  if not new.is_done then
    new.completed_at := null;
    new.completed_by_user_id := null;
  elsif not old.is_done then
    new.completed_at := private.lately(new.completed_at);
    new.completed_by_user_id := coalesce(auth.uid(), new.completed_by_user_id);
  elsif auth.uid() is not null then
    -- Where two tick it, it stays in the day of the first. Who deletes their account takes their name off.
    new.completed_at := old.completed_at;
    new.completed_by_user_id := (select id from accounts where id = old.completed_by_user_id);
  end if;
  return new;
end $$;
create or replace trigger keep_task_rights before update on plan_tasks for each row execute function keep_task_rights();

/*
 * Whoever is in a pause goes on with their plans, but says nothing new to others in them. The argument names the column
 * with the plan's id.
 */
create or replace function refuse_words_to_members() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _plan uuid := to_jsonb(new) ->> tg_argv[0];
begin
  if exists (select from plan_members where plan_id = _plan and user_id is distinct from auth.uid())
    or exists (select from plans where id = _plan and circle_id is not null)
  then
    perform refuse_restricted();
  end if;
  return null;
end $$;
create or replace trigger refuse_words_to_members
  after update of if_then, obstacle_plan, outcome_reflection, circle_id on plans for each row
  when ((new.if_then, new.obstacle_plan, new.outcome_reflection) is distinct from (old.if_then, old.obstacle_plan, old.outcome_reflection)
    or (new.circle_id is not null and new.circle_id is distinct from old.circle_id))
  execute function refuse_words_to_members('id');
-- Procedures make a plan's tasks by the thousand, when nobody else is in it yet.
create or replace trigger refuse_words_to_members after insert or update of task_text on plan_tasks
  for each row when (current_user = 'authenticated') execute function refuse_words_to_members('plan_id');

/* A plan may only lead to a circle and a team goal of whoever links them. What was linked before is never asked again. */
create or replace function check_plan_links() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if new.circle_id is not null then new.is_shared := true; end if;
  if auth.uid() is null then return new; end if;
  if new.circle_id is not null and (tg_op = 'INSERT' or new.circle_id is distinct from old.circle_id) then
    perform private.refuse_while_opening(new.circle_id);
  end if;
  if new.circle_id is not null and (tg_op = 'INSERT' or new.circle_id is distinct from old.circle_id)
    and not exists (select from private.my_circles() id where id = new.circle_id)
    or new.vision_id is not null and (tg_op = 'INSERT' or new.vision_id is distinct from old.vision_id)
    and not exists (select from private.my_visions() id where id = new.vision_id)
  then
    raise exception 'not a member' using errcode = '42501';
  end if;
  return new;
end $$;
create or replace trigger check_plan_links before insert or update of circle_id, vision_id on plans
  for each row execute function check_plan_links();
-- Everybody in the circle finds it on their Plans page.
create or replace trigger limit_offers_a_day after update of circle_id on plans for each row
  when (new.circle_id is distinct from old.circle_id and new.circle_id is not null and current_user = 'authenticated')
  execute function count_new_row('20', 'offered_plans');

/*
 * A plan ends once. Where two who lead it finish it, the second one's words follow the first one's. The moment tells the two
 * apart: whoever corrects theirs, because the answer got lost, sends the same one. Once others have added to them it has moved
 * by less than a phone can tell, and nothing takes the place of what stands there.
 */
create or replace function keep_plan_end() returns trigger language plpgsql as $$
declare
  _stands text := coalesce(old.outcome_reflection, '');
  _more text := coalesce(new.outcome_reflection, '');
begin
  new.completed_at := old.completed_at;
  new.outcome := coalesce(old.outcome, new.outcome);
  if position(_more in _stands) > 0 then
    new.outcome_reflection := old.outcome_reflection;
  elsif _stands <> '' then
    new.outcome_reflection := _stands || e'\n\n' || _more;
    new.completed_at := old.completed_at + interval '1 microsecond';
  end if;
  return new;
end $$;
create or replace trigger keep_plan_end before update on plans
  for each row when (new.completed_at <> old.completed_at) execute function keep_plan_end();

create or replace function end_plan_lately() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  new.completed_at := private.lately(new.completed_at);
  return new;
end $$;
create or replace trigger end_plan_lately before update on plans for each row
  when (old.completed_at is null and new.completed_at is not null and current_user = 'authenticated')
  execute function end_plan_lately();

create or replace function add_plan_owner() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into plan_members (plan_id, user_id, role) values (new.id, new.owner_id, 'owner');
  return null;
end $$;
create or replace trigger add_plan_owner after insert on plans for each row execute function add_plan_owner();

-- Habits of a plan --------------------------------------------------------------------------------------------------

-- Each person links their own. A habit stays when its plan goes.
select amend('habits', 'linked to plans', $$
  update habits set plan_id = null where plan_id is not null;
  alter table habits add foreign key (plan_id) references plans on delete set null
$$);
create index if not exists habits_plan on habits (plan_id);

/* For rows with a `plan_id`: it may only name a plan of the caller's. Who has left one still edits what was linked to it. */
create or replace function check_plan_link() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _kept boolean;
begin
  if new.plan_id is null or auth.uid() is null or exists (select from private.my_plans() id where id = new.plan_id) then
    return new;
  end if;
  -- An upsert comes as an insert first.
  execute format('select exists (select from %I where (id, plan_id) = ($1, $2))', tg_table_name) into _kept using new.id, new.plan_id;
  if not _kept then raise exception 'not a member' using errcode = '42501'; end if;
  return new;
end $$;
create or replace trigger check_plan_link before insert or update of plan_id on habits
  for each row execute function check_plan_link();

/*
 * What each person's habits came to in a plan that is over, as planProgress counts it: days that weren't skipped or rested,
 * and weeks for a weekly habit. Habits go on to the next plan; the result stays.
 */
create table if not exists plan_results (
  plan_id uuid not null references plans on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  habit_done int not null,
  habit_owed int not null,
  primary key (plan_id, user_id)
);
create index if not exists plan_results_user on plan_results (user_id);
select own_rows('plan_results', _read_only => true);

create or replace function private.keep_results(_plan plans) returns void language sql as $$
  with rests as materialized (
    select (rest ->> 'from')::date as first, (rest ->> 'to')::date as last from jsonb_array_elements(_plan.rests) rest
  ), days as materialized (
    select * from (
      select day, rests, count(*) filter (where not rests) over (order by day) - (not rests)::int as before
      from (select _plan.start_date + n as day from generate_series(0, 2000) n) _, lateral (
        select exists (select from rests where day between first and last) as rests
      ) __
    ) counted where before < _plan.duration_days
  ), linked as materialized (
    select *, (created_at at time zone zone_of(user_id))::date as created from habits
    where plan_id = _plan.id and archived_at is null
  ), asked as (
    select h.id, h.user_id, bool_or(l.status = 'done') is true as done,
      bool_or(l.status = 'skipped' or rests and l.status is distinct from 'done') is true as skipped
    from linked h
    join days on days.day >= created
      and (h.frequency <> 'custom_days' or extract(dow from days.day) = any (h.custom_days))
    left join habit_logs l on (l.habit_id, l.date) = (h.id, days.day)
    group by h.id, h.user_id,
      case h.frequency when 'weekly' then days.day - extract(dow from days.day)::int else days.day end
  )
  insert into plan_results (plan_id, user_id, habit_done, habit_owed)
  select _plan.id, user_id, count(*) filter (where done), count(*) filter (where done or not skipped)
  from asked group by user_id
  on conflict do nothing
$$;

create or replace function keep_plan_results() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.keep_results(new);
  return null;
end $$;
create or replace trigger keep_plan_results after update on plans for each row
  when (old.completed_at is null and new.completed_at is not null) execute function keep_plan_results();
select amend('plan_results', 'of plans that were over before', $$
  do 'begin perform private.keep_results(p) from plans p where completed_at is not null; end'
$$);

-- Making one --------------------------------------------------------------------------------------------------------

/*
 * Makes a plan with its tasks and habits, all or nothing. Their ids are made once a form: sent again, because the answer got
 * lost, it makes the same plan anew with the newest words, unless somebody has begun it by then ("already").
 */
create or replace function create_plan(_plan jsonb, _tasks jsonb default '[]', _habits jsonb default '[]') returns text
language plpgsql security definer set search_path = public as $$
declare
  _new plans := jsonb_populate_record(null::plans, _plan);
  _old plans;
begin
  if auth.uid() is null then raise exception 'not signed in' using errcode = '42501'; end if;
  if jsonb_array_length(_tasks) > 10000 or jsonb_array_length(_habits) > 100 then raise exception 'plan:limit'; end if;
  perform private.take_turns('plan', _new.id);
  select * into _old from plans where id = _new.id;
  if found then
    if _old.owner_id <> auth.uid() then raise exception 'not yours' using errcode = '42501'; end if;
    if private.is_begun(_old) then return 'already'; end if;
    delete from habits where plan_id = _old.id;
    delete from plans where id = _old.id;
  end if;
  insert into plans (
    id, owner_id, title, description, type, duration_days, start_date, vision_id, if_then, obstacle_plan, template_id
  ) values (
    _new.id, auth.uid(), trim(_new.title), coalesce(trim(_new.description), ''), coalesce(_new.type, 'custom'),
    _new.duration_days, _new.start_date, _new.vision_id, nullif(trim(_new.if_then), ''), nullif(trim(_new.obstacle_plan), ''),
    _new.template_id
  );
  insert into plan_tasks (plan_id, day_number, task_text, recurring_key, sort_order)
  select _new.id, day_number, task_text, recurring_key, coalesce(sort_order, 0)
  from jsonb_to_recordset(_tasks) task (day_number int, task_text text, recurring_key text, sort_order int);
  insert into habits (id, user_id, name, icon, color, sort_order, plan_id)
  select coalesce(id, gen_random_uuid()), auth.uid(), name, icon, color, before.habits + place - 1, _new.id
  from (select count(*) as habits from habits where user_id = auth.uid() and archived_at is null) before,
    rows from (jsonb_to_recordset(_habits) as (id uuid, name text, icon text, color text))
      with ordinality habit (id, name, icon, color, place)
  -- One that has outlived the plan's first try comes back to it.
  on conflict (id) do update set plan_id = excluded.plan_id where habits.user_id = excluded.user_id;
  return 'made';
end $$;
grant execute on function create_plan to authenticated;

/* Whether anything has happened to a plan since it was made. Its tasks and habits were made in the same moment. */
create or replace function private.is_begun(_plan plans) returns boolean language plpgsql stable as $$
begin
  return _plan.completed_at is not null or _plan.circle_id is not null or _plan.rests <> '[]'
    or exists (select from plan_tasks where plan_id = _plan.id and (is_done or created_at <> _plan.created_at))
    or exists (select from habits where plan_id = _plan.id and created_at <> _plan.created_at)
    or exists (select from habits h join habit_logs l on l.habit_id = h.id where h.plan_id = _plan.id)
    or exists (select from plan_members where plan_id = _plan.id and user_id <> _plan.owner_id)
    or exists (select from plan_checkins where plan_id = _plan.id)
    or exists (select from plan_buddy_invites where plan_id = _plan.id)
    or exists (select from week_steps where plan_id = _plan.id);
end $$;

/* The owner begins a plan anew from a day on, with every task open. `_new` is the new one's id, made on the phone. */
create or replace function start_plan_again(_plan uuid, _new uuid, _start day) returns text
language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('plan', _new);
  if exists (select from plans where id = _new and owner_id = auth.uid()) then return 'already'; end if;
  insert into plans (
    id, owner_id, title, description, type, duration_days, start_date, vision_id, if_then, obstacle_plan, template_id
  )
  select _new, owner_id, title, description, type, duration_days, _start,
    case when vision_id in (select private.my_visions()) then vision_id end, if_then, obstacle_plan, template_id
  from plans where id = _plan and owner_id = auth.uid();
  if not found then return 'not_found'; end if;
  insert into plan_tasks (plan_id, day_number, task_text, recurring_key, sort_order)
  select _new, day_number, task_text, recurring_key, sort_order from plan_tasks where plan_id = _plan;
  return 'made';
end $$;
grant execute on function start_plan_again to authenticated;

-- When the owner leaves ---------------------------------------------------------------------------------------------

/*
 * A plan with others in it passes to whoever has been there longest. The old owner's buddies don't come with it: they were
 * asked to look at somebody else.
 */
create or replace function pass_on_plans() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _left record;
begin
  for _left in
    select distinct on (p.id) p.id, p.title, m.user_id as heir
    from plans p join plan_members m on m.plan_id = p.id
    where p.owner_id = old.id and m.user_id <> old.id
    order by p.id, m.joined_at, m.user_id
  loop
    delete from plan_buddy_invites where plan_id = _left.id;
    update plans set owner_id = _left.heir where id = _left.id;
    update plan_members set role = 'owner' where (plan_id, user_id) = (_left.id, _left.heir);
    perform private.tell_heir(_left.heir, 'plan_handed_on', _left.id, _left.title, '/plan/');
  end loop;
  return old;
end $$;
create or replace trigger pass_on_plans before delete on accounts for each row execute function pass_on_plans();

-- How a day went ----------------------------------------------------------------------------------------------------

select amend('plan_checkins', 'of others, they outlive their plan', 'alter table plan_checkins alter plan_id drop not null');
select amend('plan_checkins', 'when it was changed',
  'alter table plan_checkins add updated_at timestamptz not null default now()');
create table if not exists plan_checkins (
  id uuid primary key default gen_random_uuid(),
  plan_id uuid references plans on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  local_date day not null,
  feel smallint not null check (feel between 1 and 3),
  note text check (char_length(note) <= 500),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (plan_id, user_id, local_date)
);
select keep_updated_at('plan_checkins');
create index if not exists plan_checkins_newest on plan_checkins (plan_id, local_date);
create index if not exists plan_checkins_own on plan_checkins (user_id, local_date);
select shared_rows('plan_checkins', _insert => '{plan_id,user_id,local_date,feel,note}',
  _update => '{plan_id,user_id,local_date,feel,note}', _delete => true);
-- A circle that opens brings strangers, to whom earlier words weren't said.
create policy "members see how it goes since they came, and everybody what they said" on plan_checkins
  for select to authenticated using (
    user_id = (select auth.uid()) or user_id not in (select private.out_of_reach())
    and exists (select from private.my_plans_since() mine where mine.id = plan_id and created_at >= mine.since)
  );
create policy "members check in" on plan_checkins for insert to authenticated
  with check (user_id = (select auth.uid()) and plan_id in (select private.my_plans()));
create policy "members change their own" on plan_checkins for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()) and plan_id in (select private.my_plans()));
create policy "members take their own back" on plan_checkins for delete to authenticated
  using (user_id = (select auth.uid()));
/* What is said of days ahead would stand above all that others say. A day begins somewhere fourteen hours before it does in UTC. */
create or replace function refuse_days_ahead() returns trigger language plpgsql as $$
begin
  if new.local_date > (now() at time zone 'UTC' + interval '14 hours')::date then
    raise exception 'plan_checkins:ahead' using errcode = '23514';
  end if;
  return new;
end $$;
create or replace trigger refuse_days_ahead before insert or update of local_date on plan_checkins
  for each row execute function refuse_days_ahead();
create or replace trigger refuse_words_to_members after insert on plan_checkins
  for each row when (new.note is not null) execute function refuse_words_to_members('plan_id');
create or replace trigger refuse_new_words_to_members after update of note on plan_checkins
  for each row when (new.note <> coalesce(old.note, '')) execute function refuse_words_to_members('plan_id');

/* A plan's owner deletes what is theirs. What others did and said there stays with them, as their days tell of it. */
create or replace function leave_words_of_others() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  update plan_tasks set plan_id = null where plan_id = old.id and completed_by_user_id <> old.owner_id;
  update plan_checkins set plan_id = null where plan_id = old.id and user_id <> old.owner_id;
  return old;
end $$;
create or replace trigger leave_words_of_others before delete on plans
  for each row execute function leave_words_of_others();

/* A task that has outlived its plan goes with the account of who ticked it: nobody could read or delete it any more. */
create or replace function drop_task_of_nobody() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from plan_tasks where id = new.id;
  return null;
end $$;
create or replace trigger drop_task_of_nobody after update on plan_tasks for each row
  when (new.plan_id is null and new.completed_by_user_id is null) execute function drop_task_of_nobody();

-- Which of a ready program's weekly letters somebody has opened.
create table if not exists program_letter_opens (
  plan_id uuid not null references plans on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  week int not null check (week between 1 and 53),
  opened_at timestamptz not null default now(),
  primary key (plan_id, user_id, week)
);
create index if not exists program_letter_opens_user on program_letter_opens (user_id, opened_at);
select own_rows('program_letter_opens', _read_only => true);
grant insert (plan_id, user_id, week) on program_letter_opens to authenticated;
create policy "letters are for members" on program_letter_opens as restrictive for insert to authenticated
  with check (plan_id in (select private.my_plans()));

-- Buddies -----------------------------------------------------------------------------------------------------------

-- Asked to look on at a plan, three people at most. They see what `buddy_plan_view` tells and are no members.
select amend('plan_buddy_invites', 'without those who were blocked', $$
  delete from plan_buddy_invites b using plans p
  where p.id = b.plan_id and b.status <> 'declined' and exists (
    select from blocks where (blocker_id, blocked_id) in ((p.owner_id, b.buddy_id), (b.buddy_id, p.owner_id))
  )
$$);
create table if not exists plan_buddy_invites (
  plan_id uuid not null references plans on delete cascade,
  buddy_id uuid not null references accounts on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  answered_at timestamptz,
  created_at timestamptz not null default now(),
  primary key (plan_id, buddy_id)
);
create index if not exists plan_buddy_invites_buddy on plan_buddy_invites (buddy_id);
select shared_rows('plan_buddy_invites', '{plan_id,buddy_id,status,created_at}');
create policy "who leads a plan sees its buddies" on plan_buddy_invites for select to authenticated
  using (status <> 'declined' and plan_id in (select private.my_plans('{owner,co_lead}')));

/* A block ends it, and gives the place back. Who said no is still left in peace. */
create or replace function end_blocked_buddies() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from plan_buddy_invites b using plans p
  where p.id = b.plan_id and b.status <> 'declined'
    and (p.owner_id, b.buddy_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  return null;
end $$;
create or replace trigger end_blocked_buddies after insert on blocks
  for each row execute function end_blocked_buddies();

/* Whom the caller knows and may ask. Who blocks them is missing without a word. */
create or replace function plan_buddy_candidates()
returns table (id uuid, name text, avatar_url text, avatar_mark text, is_friend boolean)
language sql stable security definer set search_path = public as $$
  with friends as materialized (select * from private.my_pen_friends() id),
    mates as materialized (select user_id from circle_members where circle_id in (select private.my_circles()))
  select a.id, coalesce(nullif(a.display_name, ''), a.username), a.avatar_url, a.avatar_mark, a.id in (select id from friends)
  from accounts a
  where (a.id in (select id from friends) or a.id in (select user_id from mates))
    and a.id <> auth.uid() and a.id not in (select private.out_of_reach())
$$;
grant execute on function plan_buddy_candidates to authenticated;

/* Asks somebody whom the caller knows. After a refusal they are left in peace for four weeks. */
create or replace function invite_plan_buddy(_plan uuid, _buddy uuid) returns text
language plpgsql security definer set search_path = public as $$
declare
  _status text;
begin
  if not exists (select from private.my_plans('{owner,co_lead}') id where id = _plan) or _buddy = auth.uid() then
    return 'not_allowed';
  end if;
  perform refuse_restricted();
  if _buddy not in (select private.my_pen_friends())
    and not exists (select from circle_members where user_id = _buddy and circle_id in (select private.my_circles()))
  then
    return 'not_allowed';
  end if;
  perform private.hold_blocks(owner_id, _buddy) from plans where id = _plan;
  -- Of people whom the caller doesn't know it tells nothing.
  if _buddy in (select private.out_of_reach())
    or exists (select from plans where id = _plan and blocked_between(owner_id, _buddy))
  then
    return 'blocked';
  end if;
  if exists (select from plan_members where (plan_id, user_id) = (_plan, _buddy)) then return 'already'; end if;
  perform private.take_turns('plan buddies', _plan);
  delete from plan_buddy_invites
  where (plan_id, buddy_id, status) = (_plan, _buddy, 'declined') and answered_at < now() - interval '4 weeks';
  select status into _status from plan_buddy_invites where (plan_id, buddy_id) = (_plan, _buddy);
  if found then return case _status when 'declined' then 'not_now' else 'already' end; end if;
  if (select count(*) from plan_buddy_invites where plan_id = _plan and status <> 'declined') >= 3 then return 'full'; end if;
  perform private.count_today('plan_buddies', 30), private.count_today('plan_buddies', 5, _buddy);
  insert into plan_buddy_invites (plan_id, buddy_id) values (_plan, _buddy);
  return 'invited';
end $$;
grant execute on function invite_plan_buddy to authenticated;

/* Yes or no to being asked. Said again, it answers the same. */
create or replace function answer_plan_buddy(_plan uuid, _accept boolean) returns text
language plpgsql security definer set search_path = public as $$
declare
  _answer text := case when _accept then 'accepted' else 'declined' end;
begin
  perform private.hold_blocks(owner_id, auth.uid()) from plans where id = _plan;
  update plan_buddy_invites set status = _answer, answered_at = now()
  where (plan_id, buddy_id) = (_plan, auth.uid()) and status in ('pending', _answer)
    and (not _accept or exists (select from plans where id = _plan and owner_id not in (select private.out_of_reach())));
  return case when found then _answer else 'not_found' end;
end $$;
grant execute on function answer_plan_buddy to authenticated;

/* Who leads a plan takes an ask back or ends it, and buddies step back themselves. */
create or replace function remove_plan_buddy(_plan uuid, _buddy uuid) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  if _buddy is distinct from auth.uid() and not exists (select from private.my_plans('{owner,co_lead}') id where id = _plan) then
    raise exception 'only who leads the plan' using errcode = '42501';
  end if;
  delete from plan_buddy_invites where (plan_id, buddy_id) = (_plan, _buddy) and status <> 'declined';
  return true;
end $$;
grant execute on function remove_plan_buddy to authenticated;

/* The running plans on which the caller is a buddy, and those where they are asked: of one owner three at a time, until they have answered. */
create or replace function my_buddy_plans()
returns table (plan_id uuid, title text, owner_id uuid, owner_name text, owner_avatar text, owner_mark text, status text)
language sql stable security definer set search_path = public as $$
  select id, title, owner_id, owner_name, avatar_url, avatar_mark, status
  from (
    select p.id, p.title, p.owner_id, coalesce(nullif(a.display_name, ''), a.username) as owner_name, a.avatar_url, a.avatar_mark,
      b.status, b.created_at, row_number() over (partition by p.owner_id, b.status order by b.created_at, p.id) as place
    from plan_buddy_invites b join plans p on p.id = b.plan_id join accounts a on a.id = p.owner_id
    where b.buddy_id = auth.uid() and a.id not in (select private.out_of_reach())
      and b.status in ('pending', 'accepted') and p.completed_at is null
  ) mine
  where status = 'accepted' or place <= 3
  order by status desc, created_at
$$;
grant execute on function my_buddy_plans to authenticated;

/* How many days from one to another aren't rests. */
create or replace function private.days_without_rests(_rests jsonb, _from day, _to day) returns int language sql stable as $$
  select case when _from <= _to then _to - _from + 1 - coalesce((
    select sum(upper(rest) - lower(rest))::int from unnest((
      select range_agg(daterange((rest ->> 'from')::date, (rest ->> 'to')::date, '[]') * daterange(_from, _to, '[]'))
      from jsonb_array_elements(_rests) rest
    )) rest
  ), 0) else 0 end
$$;

/*
 * All that a buddy sees of a plan, and what its leaders are shown of that: how far it is, by its owner's days. No task, no
 * note and no habit's name.
 */
create or replace function buddy_plan_view(_plan uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object(
    'id', p.id, 'title', p.title, 'owner_id', a.id, 'owner_name', coalesce(nullif(a.display_name, ''), a.username),
    'if_then', p.if_then, 'start_date', p.start_date, 'duration_days', p.duration_days,
    'rests', (select coalesce(jsonb_agg(rest - 'by'), '[]') from jsonb_array_elements(p.rests) rest),
    'completed', p.completed_at is not null, 'today', (now() at time zone zone)::date,
    'task_total', (select count(*) from plan_tasks where plan_id = p.id),
    'task_done', (select count(*) from plan_tasks where plan_id = p.id and is_done),
    'done_days', (
      select coalesce(jsonb_agg(distinct done_on), '[]') from (
        select (completed_at at time zone zone)::date from plan_tasks where plan_id = p.id
        union all select local_date from plan_checkins where (plan_id, user_id) = (p.id, a.id)
        union all select * from private.steps_toward(p.id, a.id)
      ) _ (done_on)
      where done_on between current_date - 9 and current_date + 1
    ),
    'result', (
      select jsonb_build_object('done', habit_done, 'owed', habit_owed) from plan_results
      where (plan_id, user_id) = (p.id, p.owner_id) and p.completed_at is not null
    ),
    'habits', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'frequency', frequency, 'custom_days', custom_days, 'created_at', (created_at at time zone zone)::date,
        'logs', (
          select coalesce(jsonb_agg(jsonb_build_object('date', date, 'status', status)), '[]') from habit_logs
          where habit_id = h.id and date >= p.start_date
        )
      )), '[]')
      from habits h where plan_id = p.id and user_id = p.owner_id and archived_at is null
    )
  )
  from plans p join accounts a on a.id = p.owner_id cross join lateral zone_of(p.owner_id) zone
  where p.id = _plan and (
    p.id in (select private.my_plans('{owner,co_lead}'))
    or a.id not in (select private.out_of_reach())
      and exists (select from plan_buddy_invites where (plan_id, buddy_id, status) = (p.id, auth.uid(), 'accepted'))
  )
$$;
grant execute on function buddy_plan_view to authenticated;

/* Plans on which the caller is a buddy and nothing was done on the last three of their days, the longest quiet first. */
create or replace function buddy_quiet_plans() returns table (plan_id uuid, title text, owner_id uuid, owner_name text)
language sql stable security definer set search_path = public as $$
  select p.id, p.title, a.id, coalesce(nullif(a.display_name, ''), a.username)
  from plan_buddy_invites b join plans p on p.id = b.plan_id join accounts a on a.id = p.owner_id
  cross join lateral zone_of(a.id) zone
  cross join lateral (select (now() at time zone zone)::date) _ (today)
  cross join lateral (
    select greatest(
      p.start_date - 1,
      (select (max(completed_at) at time zone zone)::date from plan_tasks t where t.plan_id = p.id),
      (select max(l.date)::date from habits h join habit_logs l on l.habit_id = h.id
       where h.plan_id = p.id and h.user_id = a.id and l.status = 'done'),
      (select max(c.local_date) from plan_checkins c where (c.plan_id, c.user_id) = (p.id, a.id)),
      (select max(done_on) from private.steps_toward(p.id, a.id) done_on)
    )
  ) __ (last_done)
  where b.buddy_id = auth.uid() and b.status = 'accepted' and p.completed_at is null
    and a.id not in (select private.out_of_reach())
    and today >= p.start_date and private.days_without_rests(p.rests, p.start_date, today - 1) < p.duration_days
    and private.days_without_rests(p.rests, today, today) = 1
    and private.days_without_rests(p.rests, last_done + 1, today - 1) >= 3
  order by last_done, p.id
$$;
grant execute on function buddy_quiet_plans to authenticated;

-- Circles -----------------------------------------------------------------------------------------------------------

/*
 * Plans that the caller may join, the latest to begin first, and of one owner three before all others' next ones. The phone leaves
 * out those whose days are over there; here it is those that are over everywhere.
 */
create or replace function joinable_circle_plans() returns table (
  id uuid, title text, description text, start_date day, duration_days int, rests jsonb, circle_id uuid, circle_name text,
  owner_id uuid, owner_name text
) language sql stable security definer set search_path = public as $$
  select p.id, p.title, p.description, p.start_date, p.duration_days, p.rests, c.id, c.name,
    a.id, coalesce(nullif(a.display_name, ''), a.username)
  from (
    select *, row_number() over (partition by owner_id order by start_date desc, id) > 3 as is_more from plans
    where id in (select private.offered_plans()) and id not in (select private.my_plans())
      and (
        start_date + duration_days > current_date - 2
        or private.days_without_rests(rests, start_date, current_date - 2) < duration_days
      )
  ) p join circles c on c.id = p.circle_id join accounts a on a.id = p.owner_id
  order by p.is_more, p.start_date desc, p.id limit 30
$$;
grant execute on function joinable_circle_plans to authenticated;

-- Circles of people who began the same program in the same week, Monday to Sunday.
create table if not exists program_cohorts (
  template_id text not null,
  week_start day not null,
  -- The next one opens when this is full.
  seq int not null,
  circle_id uuid not null unique references circles on delete cascade,
  created_at timestamptz not null default now(),
  primary key (template_id, week_start, seq)
);
select shared_rows('program_cohorts');
create policy "members see their cohort" on program_cohorts for select to authenticated
  using (circle_id in (select private.my_circles()));

/* The programs that have cohorts, as their circles are named, and how many days they take. */
create or replace function private.programs() returns table (template text, name text, days int) language sql immutable as $$
  values ('30-day-fitness', '30 day foundation', 30), ('75-hard', '75 Hard', 75), ('mindful-month', 'Mindful month', 30),
    ('nano-writing', '30 day writer', 30), ('learning-sprint', 'Learning sprint', 60), ('90-day-business', '90 day builder', 90)
$$;

/*
 * Takes the caller into the cohort of their plan's program and week, and gives its circle. Where there is none with room, one
 * begins, but not for a week that is over. They don't know each other, so each sees what is said from then on.
 */
create or replace function join_program_cohort(_plan_id uuid) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _plan plans;
  _name text;
  _monday day;
  _cohort record;
  _last int := 0;
  _circle uuid;
begin
  if not exists (select from private.my_plans() id where id = _plan_id) then
    raise exception 'not a member' using errcode = '42501';
  end if;
  select * into _plan from plans where id = _plan_id;
  select name into _name from private.programs() where template = _plan.template_id;
  _monday := date_trunc('week', _plan.start_date)::date;
  if _name is null or _plan.completed_at is not null then raise exception 'no cohort' using errcode = '22023'; end if;
  perform refuse_restricted();
  perform pg_advisory_xact_lock(hashtextextended('cohort' || _plan.template_id || _monday, 0));
  select circle_id into _circle from program_cohorts
  where (template_id, week_start) = (_plan.template_id, _monday) and circle_id in (select private.my_circles())
  order by seq limit 1;
  if found then return _circle; end if;
  perform refuse_in_raid();
  for _cohort in
    select * from program_cohorts where (template_id, week_start) = (_plan.template_id, _monday) order by seq
  loop
    _last := _cohort.seq;
    -- Nobody is led into the circle of somebody whom they have blocked.
    continue when exists (
      select from circle_members m
      where m.circle_id = _cohort.circle_id and m.role = 'owner' and m.user_id in (select private.out_of_reach())
    );
    if private.enter_circle(_cohort.circle_id, false) = 'joined' then
      update circle_members set history_from = coalesce(history_from, now())
      where (circle_id, user_id) = (_cohort.circle_id, auth.uid());
      return _cohort.circle_id;
    end if;
  end loop;
  if _monday + 6 < (now() at time zone zone_of(auth.uid()))::date then
    raise exception 'no cohort' using errcode = '22023';
  end if;
  -- Else one person could own every circle into which those who begin in the coming weeks are led.
  perform private.take_turns('own cohorts', auth.uid());
  if 2 <= (
    select count(*) from program_cohorts c join private.programs() p on p.template = c.template_id
    where c.circle_id in (select private.my_own_circles()) and c.week_start + 6 + p.days > current_date
  ) then
    raise exception 'cohort:limit';
  end if;
  select id into _circle from create_circle_v2(_name || ', ' || to_char(_monday::date, 'FMDD Mon'));
  update circles set size_mode = 'group', max_members = 50 where id = _circle;
  insert into program_cohorts (template_id, week_start, seq, circle_id)
  values (_plan.template_id, _monday, _last + 1, _circle);
  return _circle;
end $$;
grant execute on function join_program_cohort to authenticated;

/* For each of the caller's plans that isn't over: the first cohort with room that began when they did, where they are in none. */
create or replace function suggested_cohorts()
returns table (plan_id uuid, template_id text, week_start day, circle_id uuid, circle_name text)
language sql stable security definer set search_path = public as $$
  select distinct on (p.start_date, p.id) p.id, c.template_id, c.week_start, c.circle_id, circles.name
  from plans p
  join program_cohorts c on (c.template_id, c.week_start) = (p.template_id, date_trunc('week', p.start_date)::date)
  join circles on circles.id = c.circle_id
  cross join lateral (select (now() at time zone zone_of(auth.uid()))::date) _ (today)
  where p.id in (select private.my_plans()) and p.completed_at is null
    and private.days_without_rests(p.rests, p.start_date, today - 1) < p.duration_days
    and not exists (
      select from program_cohorts mine where (mine.template_id, mine.week_start) = (c.template_id, c.week_start)
        and mine.circle_id in (select private.my_circles())
    )
    and (select count(*) from circle_members m where m.circle_id = c.circle_id) between 1 and circles.max_members - 1
    and not exists (select from circle_bans b where (b.circle_id, b.user_id) = (c.circle_id, auth.uid()))
    and not exists (
      select from circle_members m
      where m.circle_id = c.circle_id and m.role = 'owner' and m.user_id in (select private.out_of_reach())
    )
  order by p.start_date desc, p.id, c.seq
$$;
grant execute on function suggested_cohorts to authenticated;
