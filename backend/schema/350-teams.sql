-- Team goals: a long-term goal that up to fifty people share, with tasks, weekly notes, milestones and a log of what happened.

select amend('team_visions', 'when it was changed',
  'alter table team_visions add updated_at timestamptz not null default now()');
create table if not exists team_visions (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null default auth.uid() references accounts on delete cascade,
  title text not null check (char_length(title) between 1 and 100),
  description text not null default '' check (char_length(description) <= 5000),
  category text not null default 'custom' check (
    category in ('family', 'co_founders', 'mastermind', 'fitness_cohort', 'study_group', 'friends', 'custom')
  ),
  target_date day,
  completed_at timestamptz,
  -- Everybody may find and join it, and sees its tasks, but nobody of those in it.
  is_public boolean not null default false,
  why text check (char_length(why) <= 500),
  -- Set beside `completed_at` when it was let go.
  let_go_at timestamptz,
  let_go_note text check (char_length(let_go_note) <= 500),
  -- The weekly question's day, Sunday 0.
  ask_weekday int check (ask_weekday between 0 and 6),
  looking_for_members boolean not null default false,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
select keep_updated_at('team_visions');
create index if not exists team_visions_owner on team_visions (owner_id);
create index if not exists team_visions_public on team_visions (created_at desc) where is_public and completed_at is null;

-- Apart from the goal's row, which every member reads.
create table if not exists team_codes (
  vision_id uuid primary key references team_visions on delete cascade,
  code text not null unique check (code ~ '^[A-Z0-9]{6,12}$'),
  created_at timestamptz not null default now()
);

create table if not exists team_members (
  vision_id uuid not null references team_visions on delete cascade,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  role text not null default 'member' check (role in ('owner', 'co_lead', 'member')),
  joined_at timestamptz not null default now(),
  primary key (vision_id, user_id)
);
create index if not exists team_members_user on team_members (user_id);
create unique index if not exists team_members_owner on team_members (vision_id) where role = 'owner';

-- Who was taken out: neither a code nor an open door lets them back in until they are invited again.
create table if not exists team_removed (
  vision_id uuid not null references team_visions on delete cascade,
  user_id uuid not null references accounts on delete cascade,
  created_at timestamptz not null default now(),
  primary key (vision_id, user_id)
);
create index if not exists team_removed_user on team_removed (user_id);

select amend('team_tasks', 'when it was changed',
  'alter table team_tasks add updated_at timestamptz not null default now()');
create table if not exists team_tasks (
  id uuid primary key default gen_random_uuid(),
  vision_id uuid not null references team_visions on delete cascade,
  title text not null check (char_length(title) between 1 and 200),
  description text not null default '' check (char_length(description) <= 10000),
  status text not null default 'not_started' check (status in ('not_started', 'in_progress', 'done', 'blocked')),
  priority text not null default 'medium' check (priority in ('low', 'medium', 'high', 'urgent')),
  due_date day,
  parent_task_id uuid,
  -- What somebody did stays with the team when they leave the app.
  created_by_user_id uuid default auth.uid() references accounts on delete set null,
  completed_at timestamptz,
  completed_by_user_id uuid references accounts on delete set null,
  sort_order int not null default 0,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (id, vision_id),
  foreign key (parent_task_id, vision_id) references team_tasks (id, vision_id) on delete cascade
);
select keep_updated_at('team_tasks');
create index if not exists team_tasks_vision on team_tasks (vision_id, sort_order);
create index if not exists team_tasks_parent on team_tasks (parent_task_id);
create index if not exists team_tasks_maker on team_tasks (created_by_user_id);
create index if not exists team_tasks_ticked on team_tasks (completed_by_user_id, completed_at);

-- Whoever leaves a goal gives back their tasks: the second link sees to it.
select amend('team_task_assignees', 'known by their person', $$
  alter table team_task_assignees add foreign key (user_id) references accounts on delete cascade
$$);
create table if not exists team_task_assignees (
  task_id uuid not null,
  user_id uuid not null references accounts on delete cascade,
  vision_id uuid not null,
  assigned_by_user_id uuid default auth.uid() references accounts on delete set null,
  created_at timestamptz not null default now(),
  primary key (task_id, user_id),
  foreign key (task_id, vision_id) references team_tasks (id, vision_id) on delete cascade,
  foreign key (vision_id, user_id) references team_members (vision_id, user_id) on delete cascade
);
create index if not exists team_task_assignees_member on team_task_assignees (vision_id, user_id);
create index if not exists team_task_assignees_user on team_task_assignees (user_id);
create index if not exists team_task_assignees_giver on team_task_assignees (assigned_by_user_id);

select amend('team_task_comments', 'when it was changed',
  'alter table team_task_comments add updated_at timestamptz not null default now()');
select amend('team_task_comments', 'of others, they outlive their task', $$
  alter table team_task_comments alter task_id drop not null, alter vision_id drop not null, add task_title text;
  update team_task_comments c set task_title = t.title from team_tasks t
  where t.id = c.task_id and exists (select from team_members m where (m.vision_id, m.user_id) = (c.vision_id, c.user_id))
$$);
create table if not exists team_task_comments (
  id uuid primary key default gen_random_uuid(),
  -- Both are empty once somebody else has deleted the task.
  task_id uuid,
  vision_id uuid,
  -- As it was called when this was said. Whoever has left goes on reading that.
  task_title text,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  content text not null check (char_length(content) between 1 and 5000),
  edited_at timestamptz,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  foreign key (task_id, vision_id) references team_tasks (id, vision_id) on delete cascade
);
select keep_updated_at('team_task_comments');
create index if not exists team_task_comments_task on team_task_comments (task_id, created_at);
create index if not exists team_task_comments_user on team_task_comments (user_id, created_at);

-- What somebody added or finished in a goal that they have left, or whose task was deleted, as they last read it. What others
-- write there later isn't theirs to read.
create table if not exists team_tasks_kept (
  user_id uuid not null references accounts on delete cascade,
  task_id uuid not null,
  vision_title text,
  title text not null,
  description text not null default '',
  -- Empty: somebody else added it, or finished it.
  added_at timestamptz,
  completed_at timestamptz,
  primary key (user_id, task_id)
);
create index if not exists team_tasks_kept_done on team_tasks_kept (user_id, completed_at);
select own_rows('team_tasks_kept', _read_only => true);

-- What happened, written by triggers alone.
create table if not exists team_activity_log (
  id uuid primary key default gen_random_uuid(),
  vision_id uuid not null references team_visions on delete cascade,
  user_id uuid references accounts on delete set null,
  action text not null,
  target_type text,
  target_id uuid,
  metadata jsonb not null default '{}',
  created_at timestamptz not null default clock_timestamp()
);
create index if not exists team_activity_log_vision on team_activity_log (vision_id, created_at desc);
create index if not exists team_activity_log_target on team_activity_log (target_id, created_at desc);
create index if not exists team_activity_log_user on team_activity_log (user_id);
-- To whom a task was given, or the goal handed on.
create index if not exists team_activity_log_named on team_activity_log (coalesce(metadata ->> 'assignee_id', metadata ->> 'heir'))
  where metadata ?| '{assignee_id,heir}';
select amend('team_activity_log', 'without those whose accounts are gone', $$
  update team_activity_log set target_id = null
  where action = 'member_left' and target_id is not null and not exists (select from accounts where id = target_id);
  update team_activity_log set metadata = metadata - 'heir'
  where metadata ? 'heir' and not exists (select from accounts where id::text = metadata ->> 'heir');
  update team_activity_log set metadata = metadata || '{"assignee_id": "gone"}'
  where metadata ? 'assignee_id' and not exists (select from accounts where id::text = metadata ->> 'assignee_id')
$$);

-- One note a week from each member. It outlives the goal for whoever wrote it, as old days tell of it.
create table if not exists team_check_ins (
  id uuid primary key default gen_random_uuid(),
  vision_id uuid references team_visions on delete set null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  week_of day not null check (extract(isodow from week_of) = 1),
  content text not null check (char_length(content) between 1 and 5000),
  -- Kept to oneself.
  only_me boolean not null default false,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (vision_id, user_id, week_of)
);
create index if not exists team_check_ins_user on team_check_ins (user_id, created_at);
select keep_updated_at('team_check_ins');

-- What staff took from everybody but its writer, who notices nothing.
create table if not exists team_words_removed (
  comment_id uuid unique references team_task_comments on delete cascade,
  note_id uuid unique references team_check_ins on delete cascade,
  removed_at timestamptz not null default now(),
  check (num_nonnulls(comment_id, note_id) = 1)
);
alter table team_words_removed enable row level security;

create table if not exists team_milestones (
  id uuid primary key default gen_random_uuid(),
  vision_id uuid not null references team_visions on delete cascade,
  title text not null,
  target_pct int not null check (target_pct between 1 and 100),
  hit_at timestamptz,
  created_at timestamptz not null default now(),
  unique (vision_id, target_pct)
);

create table if not exists team_vision_invites (
  id uuid primary key default gen_random_uuid(),
  vision_id uuid not null references team_visions on delete cascade,
  invited_user_id uuid not null references accounts on delete cascade,
  invited_by uuid default auth.uid() references accounts on delete set null,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  answered_at timestamptz,
  ends_at timestamptz not null default now() + interval '30 days',
  created_at timestamptz not null default now()
);
create unique index if not exists team_vision_invites_open on team_vision_invites (vision_id, invited_user_id)
  where status = 'pending';
create index if not exists team_vision_invites_vision on team_vision_invites (vision_id);
create index if not exists team_vision_invites_invited on team_vision_invites (invited_user_id);
create index if not exists team_vision_invites_inviter on team_vision_invites (invited_by);

-- Once a month: is it still true? The answer is for oneself, and outlives the goal.
create table if not exists vision_revisits (
  id uuid primary key default gen_random_uuid(),
  vision_id uuid references team_visions on delete set null,
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  month day not null check (extract(day from month) = 1),
  answer text not null check (answer in ('still_true', 'changed', 'resting')),
  note text check (char_length(note) <= 500),
  local_date day not null,
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (vision_id, user_id, month)
);
create index if not exists vision_revisits_user on vision_revisits (user_id, local_date);
select own_rows('vision_revisits', '{updated_at}');
-- Not when its goal goes: the day tells at what hour the answer was given.
create or replace trigger keep_updated_at before update of answer, note on vision_revisits
  for each row execute function set_updated_at();

-- Who may see and do what -------------------------------------------------------------------------------------------

drop function private.my_visions();
/* The caller's team goals, or those in which they have one of these roles, or only those that run. */
create function private.my_visions(_roles text[] default null, _running boolean default false) returns setof uuid
language sql stable security definer set search_path = public as $$
  select m.vision_id from team_members m
  where m.user_id = auth.uid() and (_roles is null or m.role = any (_roles))
    and (not _running or exists (select from team_visions v where v.id = m.vision_id and v.completed_at is null))
$$;
grant execute on function private.my_visions to authenticated;

/* The goals that the caller was taken out of. While an invitation waits for them, the door is open again. */
create or replace function private.kept_out() returns setof uuid
language sql stable security definer set search_path = public as $$
  select vision_id from team_removed r where user_id = auth.uid() and not exists (
    select from team_vision_invites i
    where (i.vision_id, i.invited_user_id, i.status) = (r.vision_id, r.user_id, 'pending') and i.ends_at > now()
  )
$$;
grant execute on function private.kept_out to authenticated;

/* Whether the caller may enter a goal by themselves: an open one that runs, whose owner and they haven't parted. */
create or replace function private.may_enter_vision(_vision uuid, _by_code boolean default false) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from team_visions v
    where v.id = _vision and v.completed_at is null and (v.is_public or _by_code)
      and v.owner_id not in (select private.out_of_reach())
      and v.id not in (select private.kept_out())
  )
$$;
grant execute on function private.may_enter_vision to authenticated;

create or replace function private.removed_team_words() returns setof uuid
language sql stable security definer set search_path = public as $$
  select coalesce(comment_id, note_id) from team_words_removed
$$;
grant execute on function private.removed_team_words to authenticated;

select shared_rows('team_visions',
  _insert => '{id, owner_id, title, description, category, is_public}',
  _update => '{title, description, category, is_public, completed_at, why, ask_weekday, looking_for_members}',
  _delete => true);
select limit_a_day('team_visions', 20);
-- Visitors of an open goal read it by `open_vision`, without whose it is.
create policy "members see their goal" on team_visions for select to authenticated
  using (owner_id = (select auth.uid()) or id in (select private.my_visions()));
create policy "beginning one" on team_visions for insert to authenticated with check (owner_id = (select auth.uid()));
create policy "who leads a goal changes it" on team_visions for update to authenticated
  using (id in (select private.my_visions('{owner,co_lead}')));
create policy "the owner deletes a goal" on team_visions for delete to authenticated
  using (case when owner_id = (select auth.uid()) then private.has_board(id) end);

select shared_rows('team_codes', _delete => true);
create policy "who leads a goal sees and ends its code" on team_codes to authenticated
  using (vision_id in (select private.my_visions('{owner,co_lead}')));

select shared_rows('team_members', _insert => '{vision_id, user_id, role}', _update => '{role}', _delete => true);
create policy "members see each other" on team_members for select to authenticated
  using (user_id = (select auth.uid()) or vision_id in (select private.my_visions()));
select limit_a_day('team_members', 50);
-- Whoever is in it already hears that they are.
create policy "joining an open goal" on team_members for insert to authenticated with check (
  user_id = (select auth.uid()) and role = 'member'
  and (vision_id in (select private.my_visions()) or private.may_enter_vision(vision_id))
);
create policy "the owner gives roles" on team_members for update to authenticated
  using (role <> 'owner' and vision_id in (select private.my_visions('{owner}'))) with check (role <> 'owner');
create policy "leaving, and being taken out" on team_members for delete to authenticated using (
  case when role <> 'owner' and (user_id = (select auth.uid()) or vision_id in (select private.my_visions('{owner}')))
    or role = 'member' and vision_id in (select private.my_visions('{co_lead}'))
  then private.has_board(vision_id) end
);

select shared_rows('team_removed');
create policy "knowing that one was taken out" on team_removed for select to authenticated
  using (user_id = (select auth.uid()) and vision_id in (select private.kept_out()));

select shared_rows('team_tasks',
  _insert => '{id, vision_id, title, description, status, priority, due_date, parent_task_id, sort_order}',
  _update => '{title, description, status, priority, due_date}', _delete => true);
select limit_a_day(name::regclass, 300) from unnest('{team_tasks, team_task_assignees, team_task_comments}'::text[]) name;
-- A task names who added and who finished it. Visitors of an open goal read it without people, by `open_team_tasks`.
create policy "members see tasks" on team_tasks for select to authenticated
  using (vision_id in (select private.my_visions()));
create policy "members of a running goal add tasks" on team_tasks for insert to authenticated
  with check (vision_id in (select private.my_visions(null, true)));
create policy "members change tasks" on team_tasks for update to authenticated
  using (case when vision_id in (select private.my_visions()) then private.has_board(vision_id) end)
  with check (vision_id in (select private.my_visions()));
create policy "who leads a goal deletes tasks" on team_tasks for delete to authenticated
  using (case when vision_id in (select private.my_visions('{owner,co_lead}')) then private.has_board(vision_id) end);

select shared_rows('team_task_assignees', _insert => '{task_id, user_id}', _delete => true);
create policy "members see and change who has a task" on team_task_assignees to authenticated
  using (vision_id in (select private.my_visions()));

select shared_rows('team_task_comments', _insert => '{id, task_id, content}', _update => '{content}', _delete => true);
create policy "members read comments, and everybody their own" on team_task_comments for select to authenticated
  using (user_id = (select auth.uid())
    or vision_id in (select private.my_visions()) and user_id not in (select private.out_of_reach())
    and id not in (select private.removed_team_words()));
create policy "members comment" on team_task_comments for insert to authenticated
  with check (user_id = (select auth.uid()) and vision_id in (select private.my_visions()));
create policy "members change their comments" on team_task_comments for update to authenticated
  using (user_id = (select auth.uid()) and vision_id in (select private.my_visions()));
create policy "deleting one's comment" on team_task_comments for delete to authenticated using (user_id = (select auth.uid()));

select shared_rows('team_activity_log');
create policy "members see what happened" on team_activity_log for select to authenticated
  using (vision_id in (select private.my_visions()));

select shared_rows('team_check_ins',
  _insert => '{vision_id, user_id, week_of, content, only_me}', _update => '{vision_id, user_id, week_of, content, only_me}',
  _delete => true);
create policy "own notes, and what members show each other" on team_check_ins for select to authenticated
  using (user_id = (select auth.uid()) or not only_me and vision_id in (select private.my_visions())
    and user_id not in (select private.out_of_reach()) and id not in (select private.removed_team_words()));
create policy "writing this week's note" on team_check_ins for insert to authenticated
  with check (user_id = (select auth.uid()) and vision_id in (select private.my_visions(null, true)));
-- Whoever has left, or was taken out, may still keep theirs to themselves, or take it back.
create policy "changing one's note" on team_check_ins for update to authenticated using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and (only_me or vision_id in (select private.my_visions(null, true))));
create policy "taking back one's note" on team_check_ins for delete to authenticated using (user_id = (select auth.uid()));

select shared_rows('team_milestones');
create policy "members see milestones" on team_milestones for select to authenticated
  using (vision_id in (select private.my_visions()));

select shared_rows('team_vision_invites', _insert => '{vision_id, invited_user_id}', _delete => true);
create policy "who leads a goal sees who is asked, and takes it back" on team_vision_invites to authenticated
  using (status = 'pending' and vision_id in (select private.my_visions('{owner,co_lead}')));

create policy "revisiting one's own goals" on vision_revisits as restrictive for insert to authenticated
  with check (vision_id in (select private.my_visions()));

/*
 * Whoever is in a pause goes on with their goals, but says nothing new to others in them. The argument names the column with
 * the goal's id.
 */
create or replace function refuse_words_to_team() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _vision uuid := to_jsonb(new) ->> tg_argv[0];
begin
  if exists (select from team_members where vision_id = _vision and user_id is distinct from auth.uid())
    or exists (select from team_visions where id = _vision and is_public)
  then
    perform refuse_restricted();
  end if;
  return null;
end $$;
create or replace trigger refuse_words after insert or update of title, description, why, is_public on team_visions
  for each row execute function refuse_words_to_team('id');
-- Without words a goal may be let go, and picked up again.
create or replace trigger refuse_last_words after update of let_go_note on team_visions
  for each row when (new.let_go_note is not null) execute function refuse_words_to_team('id');
create or replace trigger refuse_words after insert or update of title, description on team_tasks
  for each row execute function refuse_words_to_team('vision_id');
create or replace trigger refuse_words after insert or update of content on team_task_comments
  for each row execute function refuse_words_to_team('vision_id');
create or replace trigger refuse_words after insert or update of content, only_me on team_check_ins
  for each row when (not new.only_me) execute function refuse_words_to_team('vision_id');

-- What happened -----------------------------------------------------------------------------------------------------

/*
 * Adds a line in the caller's name. It needs the goal to be there still: what goes with it, or with somebody's account, tells
 * nothing any more.
 */
create or replace function private.log_team(
  _vision uuid, _action text, _metadata jsonb default '{}', _task uuid default null, _other uuid default null
) returns void language sql security definer set search_path = public as $$
  insert into team_activity_log (vision_id, user_id, action, target_type, target_id, metadata)
  select v.id, (select id from accounts where id = auth.uid()), _action, case when _task is not null then 'task' end,
    coalesce(_task, _other), _metadata
  from team_visions v where v.id = _vision
$$;

/* A notice in the caller's name. One that says the same and wasn't read yet gives way to it. */
create or replace function private.tell_member(
  _to uuid, _type text, _vision uuid, _summary text, _url text default null, _target uuid default null
) returns void language plpgsql security definer set search_path = public as $$
begin
  delete from notifications where id in (
    select id from notifications
    where user_id = _to and type = _type and target_id = coalesce(_target, _vision)::text and actor_id = auth.uid()
      and not is_read
    -- One that is being read at this moment stays.
    for update skip locked
  );
  perform notify(_to, auth.uid(), _type, case when _target is null then 'vision' else 'team_task' end,
    coalesce(_target, _vision)::text, _summary,
    jsonb_build_object('vision_id', _vision, 'url', coalesce(_url, '/team/' || _vision)));
end $$;

-- The goal itself ---------------------------------------------------------------------------------------------------

create or replace function begin_vision() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into team_members (vision_id, user_id, role) values (new.id, new.owner_id, 'owner');
  insert into team_milestones (vision_id, title, target_pct) values
    (new.id, 'The first quarter', 25), (new.id, 'The halfway mark', 50),
    (new.id, 'Three quarters', 75), (new.id, 'The finish line', 100);
  return null;
end $$;
create or replace trigger begin_vision after insert on team_visions for each row execute function begin_vision();

/*
 * Who leads a goal completes it, once; only what the owner let go opens again, by a procedure. What it is called is the
 * owner's, and a goal in which others are, or have written, isn't opened to everybody over their heads.
 */
create or replace function keep_vision_rights() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if new.completed_at is distinct from old.completed_at then
    if old.completed_at is not null then raise exception 'completed' using errcode = '42501'; end if;
    new.completed_at := now();
  end if;
  if (new.title, new.description, new.category, new.is_public) is distinct from (old.title, old.description, old.category, old.is_public)
    and (old.owner_id <> auth.uid() or new.is_public and not old.is_public and exists (
      select from team_members where vision_id = new.id and user_id <> auth.uid()
      union all select from team_check_ins where vision_id = new.id and user_id <> auth.uid() and not only_me
      union all select from team_task_comments where vision_id = new.id and user_id <> auth.uid()
    ))
  then
    raise exception 'only the owner' using errcode = '42501';
  end if;
  return new;
end $$;
create or replace trigger keep_vision_rights before update on team_visions
  for each row when (current_user = 'authenticated') execute function keep_vision_rights();

/* What everybody finds isn't one person's alone. */
create or replace function limit_open_visions() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.take_turns('open goals', new.owner_id);
  if new.owner_id = auth.uid()
    and (select count(*) from team_visions where owner_id = new.owner_id and is_public and completed_at is null) > 20
  then
    raise exception 'open_goals:limit' using errcode = '23514';
  end if;
  return null;
end $$;
create or replace trigger limit_open_visions after insert or update of is_public, completed_at on team_visions
  for each row when (new.is_public and new.completed_at is null) execute function limit_open_visions();

create or replace function log_vision_edit() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.log_team(new.id, 'vision_edited');
  return null;
end $$;
create or replace trigger log_vision_edit after update on team_visions for each row
  when ((new.title, new.description, new.why, new.ask_weekday) is distinct from (old.title, old.description, old.why, old.ask_weekday))
  execute function log_vision_edit();

-- What stays one's own -----------------------------------------------------------------------------------------------

/* Keeps for these people what they added and finished in a goal, or what one of its tasks is to them. */
create or replace function private.keep_own_tasks(_vision uuid, _people uuid[], _task uuid default null) returns void
language sql security definer set search_path = public as $$
  insert into team_tasks_kept as k (user_id, task_id, vision_title, title, description, added_at, completed_at)
  select a.id, t.id, v.title, t.title, case t.created_by_user_id when a.id then t.description else '' end,
    case t.created_by_user_id when a.id then t.created_at end, case t.completed_by_user_id when a.id then t.completed_at end
  from team_tasks t
  join accounts a on a.id = any (_people) and a.id in (t.created_by_user_id, t.completed_by_user_id)
  left join team_visions v on v.id = t.vision_id
  where t.vision_id = _vision and (_task is null or t.id = _task)
  -- Whose account is being deleted at this moment is waited for, and left out.
  for key share of a
  -- Kept when they left before, and finished once more since.
  on conflict (user_id, task_id) do update
  set vision_title = coalesce(excluded.vision_title, k.vision_title), title = excluded.title, completed_at = excluded.completed_at
  where excluded.completed_at is distinct from k.completed_at and excluded.completed_at is not null
$$;

/*
 * Whoever deletes a goal, or a task, deletes what is theirs. What others did and said there stays with them, as their days tell
 * of it. Those who have left keep what they last read.
 */
create or replace function leave_tasks_to_others() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _vision uuid := case tg_table_name when 'team_visions' then old.id else (to_jsonb(old) ->> 'vision_id')::uuid end;
  _task uuid := case tg_table_name when 'team_tasks' then old.id end;
begin
  -- With a whole goal, that has been seen to.
  if _task is not null and not exists (select from team_visions where id = _vision) then return old; end if;
  perform private.keep_own_tasks(_vision, array(
    select user_id from team_members where vision_id = _vision and user_id is distinct from auth.uid()
  ), _task);
  update team_task_comments set task_id = null, vision_id = null
  where vision_id = _vision and (_task is null or task_id = _task) and user_id is distinct from auth.uid()
    and user_id in (select id from accounts);
  return old;
end $$;
create or replace trigger leave_tasks_to_others before delete on team_visions
  for each row execute function leave_tasks_to_others();
create or replace trigger leave_tasks_to_others before delete on team_tasks
  for each row execute function leave_tasks_to_others();

select amend('team_tasks_kept', 'of those who had left before', $$
  insert into team_tasks_kept (user_id, task_id, vision_title, title, completed_at)
  select distinct on (t.id) t.completed_by_user_id, t.id, v.title, log.metadata ->> 'title', t.completed_at
  from team_tasks t join team_visions v on v.id = t.vision_id
  -- In the words of that day: the task's own may have been changed since.
  join team_activity_log log on (log.target_id, log.user_id, log.action) = (t.id, t.completed_by_user_id, 'task_completed')
  where log.metadata ? 'title' and not exists (
    select from team_members m where (m.vision_id, m.user_id) = (t.vision_id, t.completed_by_user_id)
  )
  order by t.id, log.created_at desc
$$);

-- Members -----------------------------------------------------------------------------------------------------------

/* Fifty at most. It looks once the row is there: of two who come at the same moment, the second waits and counts both. */
create or replace function after_joining_vision() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform refuse_in_raid();
  perform private.take_turns('team goal', new.vision_id);
  if (select count(*) from team_members where vision_id = new.vision_id) > 50 then
    raise exception 'full' using errcode = '53400';
  end if;
  update team_vision_invites set status = 'accepted', answered_at = now()
  where (vision_id, invited_user_id, status) = (new.vision_id, new.user_id, 'pending');
  delete from team_removed where (vision_id, user_id) = (new.vision_id, new.user_id);
  -- They read the tasks themselves again, but for what others have finished anew since.
  delete from team_tasks_kept k using team_tasks t
  where k.user_id = new.user_id and t.id = k.task_id and t.vision_id = new.vision_id
    and (k.completed_at is null or (t.completed_by_user_id, t.completed_at) = (k.user_id, k.completed_at));
  perform private.log_team(new.vision_id, 'member_joined');
  return null;
end $$;
create or replace trigger after_joining_vision after insert on team_members
  for each row when (new.role = 'member') execute function after_joining_vision();
create or replace trigger refuse_restricted after insert on team_members
  for each row when (new.role = 'member') execute function refuse_restricted_writer();

create or replace function after_leaving_vision() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  _name text;
  _removed boolean := auth.uid() is distinct from old.user_id;
begin
  select coalesce(nullif(display_name, ''), username) into _name from accounts where id = old.user_id;
  if not found or not exists (select from team_visions where id = old.vision_id) then return null; end if;
  perform private.log_team(old.vision_id, 'member_left', jsonb_build_object('removed', _removed, 'name', _name), null, old.user_id);
  perform private.keep_own_tasks(old.vision_id, array[old.user_id]);
  if _removed then
    insert into team_removed (vision_id, user_id) values (old.vision_id, old.user_id) on conflict do nothing;
    -- They may know the code, and have another account.
    delete from team_codes where vision_id = old.vision_id;
  end if;
  return null;
end $$;
create or replace trigger after_leaving_vision after delete on team_members
  for each row execute function after_leaving_vision();

/*
 * Makes somebody else the owner and answers who: the heir that was named, or else the longest-standing co-lead, or else member.
 * One who leaves at this moment is waited for, and the next is asked. Null: nobody else is there.
 */
create or replace function private.pass_on_vision(_vision uuid, _from uuid, _named uuid default null) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _heir uuid;
begin
  while exists (
    select from team_members where vision_id = _vision and user_id <> _from and (_named is null or user_id = _named)
  ) loop
    select user_id into _heir from team_members
    where vision_id = _vision and user_id <> _from and (_named is null or user_id = _named)
    order by role <> 'co_lead', joined_at, user_id limit 1 for update;
    if found then
      update team_members set role = 'member' where (vision_id, user_id) = (_vision, _from);
      update team_members set role = 'owner' where (vision_id, user_id) = (_vision, _heir);
      update team_visions set owner_id = _heir where id = _vision;
      return _heir;
    end if;
  end loop;
  return null;
end $$;

/* A goal with others in it stays theirs when its owner leaves the app. Nothing goes on naming who left. */
create or replace function pass_on_visions() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.tell_heir(private.pass_on_vision(id, old.id), 'team_goal_handed_on', id, title, '/team/')
  from (select id, title from team_visions where owner_id = old.id order by id) owned;
  update team_activity_log set metadata = metadata - 'name', target_id = null where target_id = old.id;
  update team_activity_log set metadata = case when metadata ? 'heir' then metadata - 'heir' else metadata || '{"assignee_id": "gone"}' end
  where metadata ?| '{assignee_id,heir}' and coalesce(metadata ->> 'assignee_id', metadata ->> 'heir') = old.id::text;
  return old;
end $$;
create or replace trigger pass_on_visions before delete on accounts for each row execute function pass_on_visions();

/* The owner gives the goal to another member and leaves it. Asked again, because the answer got lost, it names the heir. */
create or replace function hand_on_vision(_vision_id uuid, _heir uuid default null) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _next uuid;
begin
  perform private.take_turns('team goal', _vision_id);
  if _vision_id not in (select private.my_visions('{owner}')) then
    select (metadata ->> 'heir')::uuid into _next from team_activity_log
    where vision_id = _vision_id and target_id = auth.uid() and action = 'member_left' and created_at > now() - interval '1 day'
      and _vision_id not in (select private.my_visions())
    order by created_at desc limit 1;
    if _next is null then raise exception 'only the owner' using errcode = '42501'; end if;
    return _next;
  end if;
  _next := private.pass_on_vision(_vision_id, auth.uid(), _heir);
  if _next is null then
    if _heir is not null then raise exception 'not a member' using errcode = '22023'; end if;
    return null;
  end if;
  delete from team_members where (vision_id, user_id) = (_vision_id, auth.uid());
  update team_activity_log set metadata = metadata || jsonb_build_object('heir', _next)
  where id = (
    select id from team_activity_log where (vision_id, target_id, action) = (_vision_id, auth.uid(), 'member_left')
    order by created_at desc limit 1
  );
  perform private.tell_member(_next, 'team_goal_handed_on', _vision_id,
    (select 'handed ' || title || ' on to you. You look after it now.' from team_visions where id = _vision_id));
  return _next;
end $$;
grant execute on function hand_on_vision to authenticated;

/*
 * The owner closes a goal that has run its course. True: it is let go, with the newest words; false: it was completed
 * otherwise. Each member hears of it once. Without words those that stand there stay; an empty text takes them away.
 */
create or replace function let_go_vision(_vision_id uuid, _note text default null) returns boolean
language plpgsql security definer set search_path = public as $$
declare
  _was timestamptz;
begin
  select let_go_at into _was from team_visions
  where id = _vision_id and owner_id = auth.uid() and (completed_at is null or let_go_at is not null) for update;
  if not found then return false; end if;
  update team_visions
  set completed_at = coalesce(completed_at, now()), let_go_at = coalesce(let_go_at, now()),
    let_go_note = case when _note is null then let_go_note else nullif(trim(_note), '') end
  where id = _vision_id;
  if _was is null then
    perform private.forget_notices(_vision_id, '{team_goal_let_go}');
    perform private.tell_member(m.user_id, 'team_goal_let_go', v.id, 'let go of ' || v.title || '. Its tasks are kept.')
    from team_members m join team_visions v on v.id = m.vision_id
    where m.vision_id = _vision_id;
  end if;
  return true;
end $$;
grant execute on function let_go_vision to authenticated;

/* Whoever completes a goal, or deletes it, does so for everybody in it: they hear of it. */
create or replace function tell_of_end() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.tell_member(m.user_id, case tg_op when 'DELETE' then 'team_goal_deleted' else 'team_goal_completed' end, old.id,
    case tg_op when 'DELETE' then 'deleted ' || old.title || ', with its tasks.' else 'marked ' || old.title || ' complete.' end,
    case tg_op when 'DELETE' then '/teams' end)
  from team_members m where m.vision_id = old.id and m.user_id <> auth.uid();
  return case tg_op when 'DELETE' then old else new end;
end $$;
create or replace trigger tell_of_deletion before delete on team_visions
  for each row when (current_user = 'authenticated') execute function tell_of_end();
create or replace trigger tell_of_completion before update of completed_at on team_visions
  for each row when (current_user = 'authenticated' and old.completed_at is null and new.completed_at is not null)
  execute function tell_of_end();

/* Opens a goal again that its owner had let go. */
create or replace function pick_vision_back_up(_vision_id uuid) returns boolean
language plpgsql security definer set search_path = public as $$
begin
  update team_visions set completed_at = null, let_go_at = null, let_go_note = null
  where id = _vision_id and owner_id = auth.uid() and (let_go_at is not null or completed_at is null);
  return found;
end $$;
grant execute on function pick_vision_back_up to authenticated;

-- Coming in ---------------------------------------------------------------------------------------------------------

/*
 * Who leads a running goal invites; nobody in a pause, no one on either side of a block, nobody who is in it or said no within
 * four weeks. All of it is one refusal, which tells a stranger nothing.
 */
create or replace function check_team_invite() returns trigger language plpgsql security definer set search_path = public as $$
begin
  -- Who comes in at this moment by themselves must not be left with an invitation that lets them back in later.
  perform private.take_turns('team goal', new.vision_id);
  if new.vision_id not in (select private.my_visions('{owner,co_lead}', true)) or is_restricted(auth.uid())
    or new.invited_user_id in (select private.out_of_reach())
    or exists (select from team_visions where id = new.vision_id and blocked_between(owner_id, new.invited_user_id))
    or exists (select from team_members where (vision_id, user_id) = (new.vision_id, new.invited_user_id))
    or exists (
      select from team_vision_invites
      where (vision_id, invited_user_id, status) = (new.vision_id, new.invited_user_id, 'declined')
        and answered_at > now() - interval '4 weeks'
    )
  then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  perform private.count_today('team_vision_invites', 30), private.count_today('team_vision_invites', 3, new.invited_user_id);
  delete from team_vision_invites
  where (vision_id, invited_user_id, status) = (new.vision_id, new.invited_user_id, 'pending') and ends_at <= now();
  return new;
end $$;
create or replace trigger check_team_invite before insert on team_vision_invites
  for each row when (current_user = 'authenticated') execute function check_team_invite();

create or replace function tell_invited() returns trigger language plpgsql security definer set search_path = public as $$
begin
  -- Until they have answered, a private goal's page would show them nothing.
  perform private.tell_member(new.invited_user_id, 'group_invite', id, 'invited you to ' || title, '/teams')
  from team_visions where id = new.vision_id;
  return null;
end $$;
create or replace trigger tell_invited after insert on team_vision_invites for each row execute function tell_invited();

/* An invitation that waits for an answer names the goal as it is called, but in nobody else's words. */
create or replace function rename_in_invitations() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update notifications set summary = 'invited you to ' || new.title
  where target_id = new.id::text and type = 'group_invite' and actor_id = auth.uid()
    and user_id in (select invited_user_id from team_vision_invites where (vision_id, status) = (new.id, 'pending'));
  return null;
end $$;
create or replace trigger rename_in_invitations after update of title on team_visions
  for each row when (new.title <> old.title) execute function rename_in_invitations();
create or replace trigger forget_invitation after delete or update of status on team_vision_invites
  for each row when (old.status = 'pending') execute function forget_invitation('group_invite', 'invited_user_id', 'vision_id');

create or replace function my_team_invites() returns table (
  id uuid, vision_id uuid, vision_title text, category text, invited_by_name text, created_at timestamptz, ends_at timestamptz
) language sql stable security definer set search_path = public as $$
  select i.id, v.id, v.title, v.category, coalesce(nullif(a.display_name, ''), a.username), i.created_at, i.ends_at
  from team_vision_invites i join team_visions v on v.id = i.vision_id left join accounts a on a.id = i.invited_by
  where i.invited_user_id = auth.uid() and i.status = 'pending' and i.ends_at > now() and v.completed_at is null
    and v.owner_id not in (select private.out_of_reach())
    and (a.id is null or a.id not in (select private.out_of_reach()))
  order by i.created_at desc, i.id
$$;
grant execute on function my_team_invites to authenticated;

/* Takes the caller in and gives the goal, also to whoever is in it already. */
create or replace function accept_team_invite(_invite_id uuid) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _vision uuid;
begin
  select vision_id into _vision from team_vision_invites where id = _invite_id and invited_user_id = auth.uid();
  if _vision in (select private.my_visions()) then return _vision; end if;
  if _vision is null or not exists (select from my_team_invites() i where i.id = _invite_id) then
    raise exception 'no open invitation' using errcode = 'P0002';
  end if;
  insert into team_members (vision_id, user_id) values (_vision, auth.uid()) on conflict do nothing;
  return _vision;
end $$;
grant execute on function accept_team_invite to authenticated;

create or replace function decline_team_invite(_invite_id uuid) returns void
language sql security definer set search_path = public as $$
  update team_vision_invites set status = 'declined', answered_at = now()
  where id = _invite_id and invited_user_id = auth.uid() and status = 'pending'
$$;
grant execute on function decline_team_invite to authenticated;

/* Makes a code with which people join a running goal. The one before ends. */
create or replace function new_team_invite_code(_vision_id uuid) returns text
language plpgsql security definer set search_path = public as $$
declare
  _code text;
begin
  if _vision_id not in (select private.my_visions('{owner,co_lead}', true)) or is_restricted(auth.uid()) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  loop
    _code := private.new_join_code();
    exit when not exists (select from team_codes where code = _code);
  end loop;
  insert into team_codes (vision_id, code) values (_vision_id, _code)
  on conflict (vision_id) do update set code = excluded.code, created_at = now();
  return _code;
end $$;
grant execute on function new_team_invite_code to authenticated;

/*
 * Joins by code and gives the goal, or null for a code that leads to none: a refusal would take back that the try was counted.
 * Ten wrong ones in a quarter of an hour, those for circles included, are enough.
 */
create or replace function join_team_vision_by_code(_code text) returns uuid
language plpgsql security definer set search_path = public as $$
declare
  _vision uuid;
begin
  if auth.uid() is null then raise exception 'not signed in' using errcode = '42501'; end if;
  perform refuse_restricted();
  perform private.take_turns('circle codes', auth.uid());
  delete from circle_code_tries where user_id = auth.uid() and tried_at < now() - interval '15 minutes';
  if (select count(*) from circle_code_tries where user_id = auth.uid()) >= 10 then raise exception 'too many attempts'; end if;
  select vision_id into _vision from team_codes where code = upper(trim(_code));
  if _vision in (select private.my_visions()) then return _vision; end if;
  if _vision is null or not private.may_enter_vision(_vision, true) then
    insert into circle_code_tries (user_id) values (auth.uid());
    return null;
  end if;
  insert into team_members (vision_id, user_id) values (_vision, auth.uid()) on conflict do nothing;
  return _vision;
end $$;
grant execute on function join_team_vision_by_code to authenticated;

/* The tasks of an open goal, or one of them with its subtasks, as everybody may see them: who does them is left out. */
create or replace function open_team_tasks(_vision_id uuid default null, _task_id uuid default null) returns table (
  id uuid, vision_id uuid, vision_title text, title text, description text, status text, priority text, due_date day,
  parent_task_id uuid, completed_at timestamptz, sort_order int, created_at timestamptz
) language sql stable security definer set search_path = public as $$
  select t.id, v.id, v.title, t.title, t.description, t.status, t.priority, t.due_date, t.parent_task_id, t.completed_at,
    t.sort_order, t.created_at
  from team_visions v join team_tasks t on t.vision_id = v.id
  where auth.uid() is not null and v.is_public and v.owner_id not in (select private.out_of_reach())
    and (t.vision_id = _vision_id or t.id = _task_id or t.parent_task_id = _task_id)
  order by t.sort_order, t.created_at
$$;
grant execute on function open_team_tasks to authenticated;

/* An open goal as everybody may see it, and whether the caller may join it. What it gave its owner is for its members. */
create or replace function open_vision(_vision_id uuid) returns table (
  id uuid, title text, description text, category text, target_date day, completed_at timestamptz, is_public boolean, why text,
  let_go_at timestamptz, ask_weekday int, looking_for_members boolean, may_join boolean
) language sql stable security definer set search_path = public as $$
  select v.id, v.title, v.description, v.category, v.target_date, v.completed_at, v.is_public, v.why, v.let_go_at,
    v.ask_weekday, v.looking_for_members, private.may_enter_vision(v.id)
  from team_visions v
  where v.id = _vision_id and v.is_public and auth.uid() is not null and v.owner_id not in (select private.out_of_reach())
$$;
grant execute on function open_vision to authenticated;

/* The newest open goals that run and aren't the caller's, with how far their boards are. */
create or replace function open_visions() returns table (
  id uuid, title text, description text, category text, target_date day, looking_for_members boolean, task_total int,
  task_done int
) language sql stable security definer set search_path = public as $$
  select v.id, v.title, v.description, v.category, v.target_date, v.looking_for_members, board.total, board.done
  from (
    -- Two of each owner at most, or a single person would fill the list.
    select * from (
      select *, row_number() over (partition by owner_id order by created_at desc, id) as place from team_visions
      where is_public and completed_at is null
    ) open_ones
    where auth.uid() is not null and place <= 2 and is_public and completed_at is null and owner_id not in (select private.out_of_reach())
      and id not in (select private.my_visions())
      and id not in (select private.kept_out())
    order by created_at desc, id limit 30
  ) v
  cross join lateral (
    select count(*)::int, (count(*) filter (where status = 'done'))::int from team_tasks
    where vision_id = v.id and parent_task_id is null
  ) board (total, done)
  order by v.created_at desc, v.id
$$;
grant execute on function open_visions to authenticated;

/* Open goals whose team would like more people. */
create or replace function visions_looking_for_members()
returns table (id uuid, title text, category text, target_date day, description text)
language sql stable security definer set search_path = public as $$
  select v.id, v.title, v.category, v.target_date, v.description
  from (
    select *, row_number() over (partition by owner_id order by created_at desc, id) as place from team_visions
    where is_public and looking_for_members and completed_at is null
  ) v
  where auth.uid() is not null and v.place <= 2
    and v.owner_id not in (select private.out_of_reach()) and v.id not in (select private.kept_out())
    and (select count(*) from team_members m where m.vision_id = v.id) < 50
  order by v.created_at desc, v.id limit 100
$$;
grant execute on function visions_looking_for_members to authenticated;

-- Tasks -------------------------------------------------------------------------------------------------------------

/* Assignments and comments carry the goal of their task. */
create or replace function fill_task_vision() returns trigger language plpgsql security definer set search_path = public as $$
begin
  select vision_id into new.vision_id from team_tasks where id = new.task_id;
  if not found then raise exception 'no such task' using errcode = '42501'; end if;
  -- Before the task, as whoever deletes the goal takes them in this order.
  perform from team_visions where id = new.vision_id for key share;
  return new;
end $$;
create or replace trigger fill_task_vision before insert on team_task_assignees
  for each row execute function fill_task_vision();
create or replace trigger fill_task_vision before insert on team_task_comments
  for each row execute function fill_task_vision();

create or replace function name_commented_task() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  new.task_title := (select title from team_tasks where id = new.task_id);
  return new;
end $$;
create or replace trigger name_commented_task before insert on team_task_comments
  for each row execute function name_commented_task();

/* A task is finished once, by the first who says so. Its subtasks have none of their own. */
create or replace function keep_team_task() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if new.status <> 'done' then
    new.completed_at := null;
    new.completed_by_user_id := null;
  elsif tg_op = 'INSERT' or old.status <> 'done' then
    new.completed_at := now();
    new.completed_by_user_id := auth.uid();
  end if;
  if tg_op = 'INSERT' and exists (select from team_tasks where id = new.parent_task_id and parent_task_id is not null) then
    raise exception 'a subtask has no subtasks' using errcode = '23514';
  end if;
  return new;
end $$;
create or replace trigger keep_team_task before insert or update on team_tasks
  for each row when (current_user = 'authenticated') execute function keep_team_task();

create or replace function after_task_change() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _title jsonb := jsonb_build_object('title', new.title);
begin
  if tg_op = 'INSERT' then
    perform private.log_team(new.vision_id, 'task_created', _title, new.id);
  elsif new.status = 'done' then
    perform private.log_team(new.vision_id, 'task_completed', _title, new.id);
    perform private.tell_member(who, 'team_task_completed', new.vision_id, 'finished ' || new.title, '/team/task/' || new.id, new.id)
    from (
      select user_id from team_task_assignees where task_id = new.id
      union
      select user_id from team_members where (vision_id, user_id) = (new.vision_id, new.created_by_user_id)
    ) concerned (who);
  else
    perform private.log_team(
      new.vision_id, 'task_status_changed', _title || jsonb_build_object('from', old.status, 'to', new.status), new.id);
    perform private.forget_notices(new.id, '{team_task_completed}');
  end if;
  return null;
end $$;
create or replace trigger log_new_task after insert on team_tasks
  for each row when (new.parent_task_id is null and current_user = 'authenticated') execute function after_task_change();
create or replace trigger log_task_status after update on team_tasks for each row
  when (new.parent_task_id is null and new.status <> old.status and current_user = 'authenticated')
  execute function after_task_change();

/* Who adds a task for themselves has said so with its first line. */
create or replace function after_assigning() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _task team_tasks;
begin
  select * into _task from team_tasks where id = new.task_id;
  if new.user_id = auth.uid() and _task.created_by_user_id = auth.uid() and _task.created_at > now() - interval '10 seconds' then
    return null;
  end if;
  if new.user_id <> auth.uid() then perform refuse_restricted(); end if;
  perform private.log_team(new.vision_id, 'task_assigned',
    jsonb_build_object('title', _task.title, 'assignee_id', new.user_id), new.task_id);
  perform private.tell_member(
    new.user_id, 'team_task_assigned', new.vision_id, 'gave you ' || _task.title, '/team/task/' || new.task_id, new.task_id);
  return null;
end $$;
create or replace trigger after_assigning after insert on team_task_assignees
  for each row when (current_user = 'authenticated') execute function after_assigning();

/* Whoever has a task no more isn't told that it was given to them. */
create or replace function forget_assignment() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.forget_notices(old.task_id, '{team_task_assigned}', old.user_id);
  return null;
end $$;
create or replace trigger forget_assignment after delete on team_task_assignees for each row execute function forget_assignment();
create or replace trigger forget_notices after delete on team_tasks
  for each row execute function forget_notices_about('team_task_assigned', 'team_task_completed');

/* Notices call a task as it is called, but put nobody else's words into anybody's mouth. */
create or replace function rename_in_notices() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update notifications set summary = case type when 'team_task_assigned' then 'gave you ' else 'finished ' end || new.title
  where target_id = new.id::text and type in ('team_task_assigned', 'team_task_completed') and actor_id = auth.uid();
  return null;
end $$;
create or replace trigger rename_in_notices after update of title on team_tasks
  for each row when (new.title <> old.title) execute function rename_in_notices();
-- What was taken back before notices followed it.
select amend('notifications', 'of tasks as they are', $$
  delete from notifications n where target_type = 'team_task' and type in ('team_task_assigned', 'team_task_completed') and not exists (
    select from team_tasks t
    where t.id = private.id_in(n.target_id) and case type when 'team_task_completed' then t.status = 'done' else exists (
      select from team_task_assignees a where (a.task_id, a.user_id) = (t.id, n.user_id)
    ) end
  )
$$);

create or replace function mark_edited() returns trigger language plpgsql as $$
begin
  new.edited_at := now();
  return new;
end $$;
create or replace trigger mark_edited before update of content on team_task_comments
  for each row execute function mark_edited();

create or replace function after_team_comment() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.log_team(new.vision_id, 'task_commented', jsonb_build_object('title', title), id)
  from team_tasks where id = new.task_id;
  return null;
end $$;
create or replace trigger after_team_comment after insert on team_task_comments
  for each row when (current_user = 'authenticated') execute function after_team_comment();

/* Milestones are reached for good. Of several at once, only the highest is told. */
create or replace function private.hit_milestones(_vision uuid, _pct numeric) returns void
language plpgsql security definer set search_path = public as $$
declare
  _title text;
begin
  with hit as (
    update team_milestones set hit_at = now()
    where vision_id = _vision and hit_at is null and target_pct <= round(_pct) returning title, target_pct
  )
  select lower(left(title, 1)) || substr(title, 2) into _title from hit order by target_pct desc limit 1;
  if not found then return; end if;
  perform private.log_team(_vision, 'milestone_hit', jsonb_build_object('title', _title));
  perform private.tell_member(m.user_id, 'team_milestone_hit', _vision, 'brought ' || v.title || ' to ' || _title)
  from team_members m join team_visions v on v.id = m.vision_id where v.id = _vision;
end $$;

/* The board moves them for everybody. */
create or replace function reach_milestones() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _vision uuid := coalesce(new.vision_id, old.vision_id);
begin
  if not exists (select from team_visions where id = _vision) then return null; end if;
  -- Two tasks that are finished at the same moment don't see each other otherwise.
  perform private.take_turns('board', _vision);
  perform private.hit_milestones(_vision, (
    select 100.0 * count(*) filter (where status = 'done') / nullif(count(*), 0)
    from team_tasks where vision_id = _vision and parent_task_id is null
  ));
  return null;
end $$;
create or replace trigger reach_milestones after insert or update of status on team_tasks
  for each row when (new.parent_task_id is null and new.status = 'done') execute function reach_milestones();
create or replace trigger reach_milestones_without after delete on team_tasks
  for each row when (old.parent_task_id is null and old.status <> 'done') execute function reach_milestones();

/* So do the plans of those who lead a running goal: how far it is with them, only their phones work out. */
create or replace function reach_milestones_with_plans(_vision_id uuid, _overall int) returns void
language plpgsql security definer set search_path = public as $$
begin
  if _vision_id not in (select private.my_visions('{owner,co_lead}', true)) then
    raise exception 'not allowed' using errcode = '42501';
  end if;
  perform refuse_restricted();
  perform private.take_turns('board', _vision_id);
  perform private.hit_milestones(_vision_id, _overall);
end $$;
grant execute on function reach_milestones_with_plans to authenticated;

-- Notes and days ----------------------------------------------------------------------------------------------------

/* The log tells of a note once, and nothing of one that is kept to oneself. */
create or replace function log_team_note() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if new.only_me then
    delete from team_activity_log where target_id = new.id and action = 'check_in_posted';
  elsif not exists (select from team_activity_log where target_id = new.id and action = 'check_in_posted') then
    perform private.log_team(new.vision_id, 'check_in_posted', '{}', null, new.id);
  end if;
  return null;
end $$;
create or replace trigger log_team_note after insert or update of only_me on team_check_ins
  for each row execute function log_team_note();

/*
 * How much happened in a goal on each day since one, in the phone's zone, and who was there: whoever did something for it.
 * Others' earlier days are nobody's to look up, so people are told of today alone.
 */
create or replace function team_days(_vision_id uuid, _from day, _zone text) returns table (day day, lines int, here uuid[])
language sql stable security definer set search_path = public as $$
  select on_day, count(*)::int, coalesce(array_agg(distinct user_id) filter (
    where user_id is not null and on_day = (now() at time zone zone)::date and action in (
      'task_created', 'task_completed', 'task_assigned', 'task_status_changed', 'task_commented', 'check_in_posted'
    )
  ), '{}')
  from (select coalesce(private.known_zone(_zone), 'UTC')) _ (zone)
  cross join lateral (
    select user_id, action, (created_at at time zone zone)::date as on_day from team_activity_log
    where vision_id = _vision_id and vision_id in (select private.my_visions())
      and created_at >= _from::timestamp at time zone zone
  ) log
  group by on_day order by on_day
$$;
grant execute on function team_days to authenticated;

-- For staff ---------------------------------------------------------------------------------------------------------

create or replace function private.item_team_comment(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select user_id, content, '{}'::text[], created_at,
    case when id in (select private.removed_team_words()) then 'removed' else 'shown' end
  from team_task_comments where id = private.id_in(_id)
$$;

create or replace function private.item_team_note(_id text)
returns table (author uuid, words text, files text[], written_at timestamptz, state text)
language sql stable security definer set search_path = public as $$
  select user_id, content, '{}'::text[], created_at,
    case when id in (select private.removed_team_words()) then 'removed' else 'shown' end
  from team_check_ins where id = private.id_in(_id) and not only_me
$$;

select keep_staff_author('team_task_comments', 'team_comment'), keep_staff_author('team_check_ins', 'team_note');

create or replace function private.take_down_team_comment(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  insert into team_words_removed (comment_id) select id from team_task_comments where id = private.id_in(_id) on conflict do nothing
$$;

create or replace function private.take_down_team_note(_id text, _reason text) returns void
language sql security definer set search_path = public as $$
  insert into team_words_removed (note_id) select id from team_check_ins where id = private.id_in(_id) on conflict do nothing
$$;

create or replace function private.put_back_team_comment(_id text) returns void
language sql security definer set search_path = public as $$
  delete from team_words_removed where comment_id = private.id_in(_id)
$$;

create or replace function private.put_back_team_note(_id text) returns void
language sql security definer set search_path = public as $$
  delete from team_words_removed where note_id = private.id_in(_id)
$$;

-- What aims at a goal -----------------------------------------------------------------------------------------------

select amend('plans', 'linked to team goals', $$
  update plans set vision_id = null where vision_id is not null;
  alter table plans add foreign key (vision_id) references team_visions on delete set null
$$);
select amend('week_steps', 'linked to team goals', $$
  update week_steps set vision_id = null, team_task_id = null where num_nonnulls(vision_id, team_task_id) > 0;
  alter table week_steps add foreign key (vision_id) references team_visions on delete set null,
    add foreign key (team_task_id) references team_tasks on delete set null
$$);
create index if not exists week_steps_task on week_steps (team_task_id);

/*
 * A step leads to a goal of one's own, or stays with one that was left. A task that is gone by now doesn't keep the step from
 * being saved.
 */
create or replace function check_vision_link() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if new.team_task_id is not null and not exists (
    select from team_tasks where (id, vision_id) = (new.team_task_id, new.vision_id)
  ) then
    new.team_task_id := null;
  end if;
  if new.vision_id is not null and auth.uid() is not null and new.vision_id not in (select private.my_visions())
    -- An upsert comes as an insert first.
    and not exists (select from week_steps where (id, vision_id, user_id) = (new.id, new.vision_id, auth.uid()))
  then
    raise exception 'not a member' using errcode = '42501';
  end if;
  return new;
end $$;
create or replace trigger check_vision_link before insert or update of vision_id, team_task_id on week_steps
  for each row execute function check_vision_link();

/* The open steps toward a goal go with it, or Today would offer them on. */
create or replace function drop_steps_to_vision() returns trigger language plpgsql security definer set search_path = public as $$
begin
  delete from week_steps where vision_id = old.id and done_on is null and let_go_on is null;
  return old;
end $$;
create or replace trigger drop_steps_to_vision before delete on team_visions
  for each row execute function drop_steps_to_vision();
create or replace trigger end_reminders_of_left after delete on team_members
  for each row execute function end_reminders_of_left();
create or replace trigger rest_step_reminders after update of completed_at on team_visions for each row
  when ((new.completed_at is null) <> (old.completed_at is null)) execute function rest_step_reminders();
